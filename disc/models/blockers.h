// Pieces of models as rays meet them.
#pragma once

#include "models/model.h"

struct Triangle {
    Vector corner, side1, side2;
};

struct Blocker {
    Vector centre;  // of the sphere around it
    float radius = 0;
    std::vector<Triangle> triangles;
};

Blocker MakeBlocker(const ModelPiece& piece, const Placement& place);  // the place of its node in the model
std::vector<Blocker> MakeBlockers(const Model& model);                 // of all that can't be seen through

// How far along the ray the blocker lies, or the reach when it is missed. inside tells whether it was hit from
// behind.
float Hit(const Blocker& blocker, const Vector& start, const Vector& way, float reach, bool& inside);
