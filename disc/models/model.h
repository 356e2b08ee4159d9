// Models, written as text: modelText.h explains lines and options. They stand on y = 0 and face -z; +x is on their
// left. A tile of the game's rooms is 250 wide. Sizes are whole ones, and turns are degrees (placement.h).
//     colour NAME COLOUR [OTHER]    names a colour of picture.h, from here on; a model may come in other colours
//     place NAME X,Y,Z              a name for at=
//     part NAME                     what is indented below can be copied
//     node NAME                     moves by itself, with all that is indented below
//     camera NAME look=X,Y,Z        a node that looks at a point, over 75 degrees times its zoom=FACTOR
//     group                         solids and nodes that are placed together
//     copy PART
//     box W,H,D | ball D or W,H,D | can D,H | lathe X,Y X,Y...          lathes turn half an outline, upwards
//     slab DEPTH SYMBOL W,H | slab DEPTH text=SOME_WORDS HEIGHT | slab DEPTH X,Y X,Y...
//     hose D or D1,D2 X,Y,Z X,Y,Z...
// All but the first two may have at=X,Y,Z turn=X,Y,Z size=FACTOR and the word mirror, which adds its twin on the
// other side: "left" and "right" change places in the names of nodes, or "l" and "r" at their start.
// Solids have a colour and may have round=RADIUS, picture=FILE, which lies on them from the front, with around, on
// each side with sides, or with tile=SIZE, and the words flat (facets) and thin (seen from both sides). Colours
// with alpha are translucent. A solid with the word soft bends with the nodes near it. Below a solid, "target N
// at=X,Y,Z turn=X,Y,Z size=X,Y,Z" gives it another shape, which the game can blend in. Animations are explained in
// moves.h.
#pragma once

#include "models/modelText.h"
#include "models/placement.h"
#include "models/solid.h"
#include "pictures/picture.h"

// A node that moves a point, and where the point lies in that node's space.
struct ModelPull {
    int node = 0;
    float weight = 1;
    Vector position = {};
};

struct ModelPiece {
    Solid solid;  // in the node's space
    Colour colour;
    std::string picture = "";
    bool repeats = false;
    bool thin = false;
    bool soft = false;
    std::vector<std::vector<SolidPoint>> targets = {};  // the points in other shapes; none for a skipped number
    std::vector<float> light = {};                      // of each point, from 0 to 1
    std::vector<std::vector<ModelPull>> pulls = {};     // on each point, once tied
};

struct ModelNode {
    std::string name;
    int parent = -1;
    Placement rest;
    float zoom = 1;
    std::vector<ModelPiece> pieces = {};
};

struct Model {
    std::vector<ModelNode> nodes;  // depth first
    std::vector<TextLine> animations;
};

Model ReadModel(const std::filesystem::path& file, bool alternative = false);  // in its other colours
Model ReadModel(const std::vector<TextLine>& lines, bool alternative = false);

Placement InModel(const Model& model, int node);  // at rest

// Ties the points of soft pieces to the nodes near them, and all others to their own.
void TieModel(Model& model);
constexpr int kPulls = 3;  // on each point

// How much of the sky each point sees in the rest pose, above a floor.
void LightModel(Model& model);
