// The stored form of an actor, as the engine reads it.
// Nodes stand depth first, each with the number of its parent. Frames are whole.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "bDisplay/primitive.h"
#include "packing/bytes.h"

struct ActorKey {
    int frame = 0;
    std::array<float, 4> value = {};  // x, y, z, and w of a rotation
};

struct ActorEvent {
    int frame = 0;
    std::string name = "", text = "";
};

struct ActorOffset {
    std::array<float, 3> position = {}, normal = {};
};

struct ActorPull {
    int bone = 0;  // by palette entry
    float weight = 1;
};

struct ActorVertex : _TBPrimVertex {
    std::vector<ActorOffset> targets = {};  // what each morph target adds
    std::vector<ActorPull> pulls = {};      // of a skin: 1 to 3
};

struct ActorPrim {
    EBPrimKind kind = BPRIMKIND_TRIANGLES;
    int flags = 0;  // 1 repeats the texture across, 2 down; of a skin: 4 isn't outlined
    std::vector<ActorVertex> vertices = {};
};
constexpr int kSkinPrimBones = 10;  // that the vertices of a skin's primitive can use together

struct ActorBatch {
    std::string texture = "", secondTexture = "";  // names of files; none when empty
    std::vector<ActorPrim> prims = {};
    int pass = 1;  // 1 and 2 opaque, 4 translucent
};

struct ActorNode {
    std::string name;
    int parent = -1;
    std::vector<ActorKey> translation = {}, scale = {}, rotation = {};  // a channel with keys is animated
    std::vector<ActorEvent> events = {};
    std::vector<ActorBatch> batches = {};  // a node without is no mesh
    int palette = -1;                      // the number of a bone
    std::array<std::array<float, 4>, 4> bind = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
};

struct ActorSegment {
    std::string name;
    int start = 0, end = 0;
    int speed = 0;  // 1024 plays one frame per frame
};

struct ActorSource {
    std::vector<ActorNode> nodes;
    std::vector<ActorSegment> segments = {};
    std::vector<ActorBatch> skin = {};                             // replaces the meshes of the nodes
    std::array<float, 6> box = {-100, 100, -100, 100, -100, 100};  // from and to on each axis, in every pose
};

std::vector<uint8_t> StoreActor(const ActorSource& actor);

// Where a node begins in the image.
constexpr size_t ActorNodeOffset(size_t number) { return 224 + 296 * number; }

void WriteVertex(Bytes& out, const _TBPrimVertex& vertex);
