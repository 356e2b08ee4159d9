// Actors: models with a tree of nodes, their animations and their geometry, shared by all instances.
// Siblings form a ring. An actor is read-only once loaded, except for its textures, and must outlive its instances.
#pragma once

#include <cstdint>
#include <span>

#include "bActor/mesh.h"
#include "bActor/skin.h"
#include "bActor/track.h"
#include "bKernel/arena.h"
#include "bKernel/heap.h"
#include "bKernel/resource.h"

struct _TBGeometryBlock;
struct _TBMorphHeader;

enum EBActorFlag : uint32_t {
    BACTOR_SOFTSKIN = 0x01,  // drawn from its skin, not from the meshes of its nodes
};

enum EBActorNodeType : uint8_t { BNODETYPE_BONE = 1, BNODETYPE_MESH = 2, BNODETYPE_ASYNCMESH = 4 };

struct _TBActorAnimSegment {
    NameCRC name{};
    int32_t start = 0, end = 0;  // 1/1024 frame; the end is played too
    int32_t speed = 0;           // by default: 1024 plays one frame per frame, and so does 0
    const char* text = nullptr;  // its name for people, if the model has one
};

struct _TBAnimEvent {
    int32_t frame = 0;
    const char* name = "";
    const char* text = "";
};

struct _TBActorNode {
    _TBAnimTrack3 translation, scale;
    _TBAnimTrack4 rotation;
    _TBActorNode* next = nullptr;
    _TBActorNode* prev = nullptr;
    _TBActorNode* parent = nullptr;
    _TBActorNode* firstChild = nullptr;
    NameCRC name{};
    EBActorNodeType type = {};
    uint8_t channels = 0;  // animated ones: the low three bits of EBNodeFlag
    std::span<const _TBAnimEvent> events;
    _TBMorphHeader* morph = nullptr;
    _TBMesh* mesh = nullptr;               // of mesh nodes
    _TBGeometryBlock* geometry = nullptr;  // of mesh nodes of both types
    float bindMatrix[4][4] = {};           // of bones: from the skin's space to the bone's
    uint32_t paletteIndex = 0;
};

struct _TBActor : _TBResourceInfo {
    std::span<_TBActorNode> nodes;  // depth first; the first one begins the ring of root nodes
    uint32_t flags = 0;
    std::span<const _TBActorAnimSegment> segments;
    int32_t animLength = 0;  // 1/1024 frame
    float minX = 0, maxX = 0, minY = 0, maxY = 0, minZ = 0, maxZ = 0;
    uint8_t paletteEntries = 0;
    uint8_t vertexFormat = 0;
    _TBSoftSkin skin;
    HeapArena arena{BHEAP_ACTOR};
};

_TBActor* bLoadActorByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteActor(_TBActor* actor);

// The first segment of that name, or NULL. An instance may play the segments of another actor: instance.h has these
// for instances.
const _TBActorAnimSegment* baFindAnimSegmentByCRC(const _TBActor* actor, NameCRC name);
const _TBActorAnimSegment* baFindAnimSegment(const _TBActor* actor, const char* name);

// Clears a texture that is about to go in every actor and set.
void bForgetTexture(const _TBTexture* texture);
