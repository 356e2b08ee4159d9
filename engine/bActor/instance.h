// Placed and animated copies of actors.
// Each frame: update animations, set position, scale and orientation, baPrepActorInstance, then draw.
// An instance must be freed before its actor goes. Main thread only.
#pragma once

#include <cstdint>
#include <source_location>
#include <span>

#include "bActor/actor.h"
#include "bActor/animQueue.h"
#include "bActor/controller.h"
#include "bActor/morph.h"
#include "bActor/nodeMatrix.h"
#include "bActor/renderMode.h"
#include "bDisplay/view.h"

enum EBNodeFlag : uint16_t {
    BNODE_TRANSLATES = 0x0001,  // animated channels
    BNODE_ROTATES = 0x0002,
    BNODE_SCALES = 0x0004,
    BNODE_HIDDEN = 0x0010,      // its own mesh only
    BNODE_APART = 0x0020,       // queueing and flushing on its parent or on all nodes leave it out
    BNODE_TRANSLATED = 0x0040,  // written in this update
    BNODE_ROTATED = 0x0080,
    BNODE_SCALED = 0x0100,
    BNODE_MORPHS = 0x0200,  // has a track of morph targets
    BNODE_MORPHED = 0x0400,
    BNODE_MORPHSNORMALS = 0x0800,
};
constexpr uint16_t kWrittenNodeFlags = BNODE_TRANSLATED | BNODE_ROTATED | BNODE_SCALED | BNODE_MORPHED;

struct _TBActorNodeInstance {
    const _TBActorNode* trackNode = nullptr;  // whose tracks and events are played: another actor's when retargeted
    const _TBActorNode* node = nullptr;       // its own
    _TBAnimQueueEntry* queue = nullptr;
    uint8_t queueHead = 0, queueLength = 0;
    uint16_t flags = 0;  // EBNodeFlag

    float translation[4] = {};
    float scale[4] = {};
    float orientation[4] = {};
    float savedTranslation[4] = {}, savedScale[4] = {}, savedOrientation[4] = {};  // what a blend starts from
    float blend = 0;
    int32_t time = 0;  // of the last pose, in 1/1024 frame

    float world[4][4] = {};       // in the actor's space
    float child[4][4] = {};       // the parent matrix of its children, without its scale
    float additional[4][4] = {};  // applied before the animated rotation; its translation is added

    _TBActorNodeInstance* next = nullptr;
    _TBActorNodeInstance* prev = nullptr;
    _TBActorNodeInstance* parent = nullptr;
    _TBActorNodeInstance* firstChild = nullptr;

    _TBNodeController controller = nullptr;
    void* controllerContext = nullptr;
    void* user = nullptr;

    const _TBAnimTrackTarget3* morphTrack = nullptr;
    float morphWeight[kMaxMorphTargets] = {};  // from the track
    uint8_t morphTarget[kMaxMorphTargets] = {};
    _TBMorphList morphList;              // what is drawn
    bool morphChanged = false;           // since the vertices were blended
    _TBVertexBuffer* morphed = nullptr;  // this instance's own vertices; NULL while the mesh's are drawn
};

enum EBActorInstanceFlag : uint16_t {
    BINSTANCE_ALLOCATED = 1,
    BINSTANCE_SKINNED = 2,  // neither prepared nor morphed since
};

constexpr int kRenderModeSlots = 3;

struct _TBActorInstance {
    float world[4][4] = {};  // scale, rotation, translation
    float unscaled[4][4] = {};
    float rotation[4][4] = {};
    float position[4] = {};
    float scale[4] = {};
    float orientation[4] = {};
    _TBActor* actor = nullptr;
    _TBActorNodeInstance* rootNodeInstance = nullptr;  // all nodes, in the order of the actor's
    _TBActorNodeInstance* motionNode = nullptr;        // its way moves the instance; NULL when there is none
    uint16_t flags = 0;
    int16_t visibility = 0;                         // EBVisibility at the last test
    std::span<const _TBActorAnimSegment> segments;  // another actor's after retargeting
    EBActRenderMode renderMode[kRenderModeSlots] = {};
    void* renderModeData[kRenderModeSlots] = {};
    _TBPaletteMatrix* matrixPalette = nullptr;
    _TBVertexBuffer* skinned = nullptr;  // this instance's own vertices of the skin
    _TBActorInstance* next = nullptr;
    _TBActorInstance* prev = nullptr;
};

int bInitActor();
void bShutdownActor();

// Without a record of the caller's one is allocated. NULL when memory is short. Every node gets a queue of that
// length, 0 to 255.
_TBActorInstance* bInitActorInstance(_TBActorInstance* instance, _TBActor* actor, int queueLength, const char* file,
                                     int line);
inline _TBActorInstance* bInitActorInstance(_TBActorInstance* instance, _TBActor* actor, int queueLength,
                                            std::source_location place = std::source_location::current()) {
    return bInitActorInstance(instance, actor, queueLength, place.file_name(), int(place.line()));
}
void baFreeActorInstance(_TBActorInstance* instance);

enum EBActorPrepFlag {
    BPREP_NODES = 1,
    BPREP_IFVISIBLE = 2,
    BPREP_TESTNOW = 4  // otherwise the last test counts
};
void baPrepActorInstance(_TBActorInstance* instance, int flags);
// 0 when it is out of sight and the flags ask for visible ones only.
int baDrawActorInstance(_TBActorInstance* instance, int passes, int flags);
void baDrawActorBoundingBox(_TBActorInstance* instance, int r, int g, int b, int a);

// Search the ring and all below it, a node's children before its next sibling.
_TBActorNodeInstance* baFindNodeByCRC(_TBActorNodeInstance* ring, NameCRC name);
_TBActorNodeInstance* baFindNode(_TBActorNodeInstance* ring, const char* name);
void baHideNode(_TBActorNodeInstance* node, int recurse);
void baShowNode(_TBActorNodeInstance* node, int recurse);
void baSetActorNodeFlags(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t set, uint32_t clear,
                         int recurse);  // without a node: every root node

const _TBActorAnimSegment* baFindAnimSegmentByCRC(const _TBActorInstance* instance, NameCRC name);
const _TBActorAnimSegment* baFindAnimSegment(const _TBActorInstance* instance, const char* name);
// Plays another actor's animations. The trees must have the same shape; nodes beyond it keep their pose.
void baRetargetActorAnimation(const _TBActor* source, _TBActorInstance* instance);
// An actor is about to go: instances that play its animations get their own back, and empty queues.
void bReleaseActorAnimation(const _TBActor* source);

void baSetActorRenderMode(_TBActorInstance* instance, int slot, EBActRenderMode mode, void* data);
void baSetGlobalAlpha(int alpha);  // 256: opaque

// Four floats each. A point is in the node's space; NULL is its origin.
void baGetNodesWorldPosition(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float* out,
                             const float* point);
void baGetPositionInNodeSpace(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float* point);
void baGetNodesLocalPosition(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float* out);
// From the world to the actor's space. 0 when the instance is scaled to nothing.
int baGetInverseInstanceMatrix(const _TBActorInstance* instance, float (*out)[4]);

inline std::span<_TBActorNodeInstance> bNodesOf(const _TBActorInstance* instance) {
    return {instance->rootNodeInstance, instance->actor->nodes.size()};
}

// For a node and, when asked, all below it.
template <typename Apply>
void bForEachNode(_TBActorNodeInstance* node, int recurse, const Apply& apply) {
    apply(node);
    _TBActorNodeInstance* child = recurse ? node->firstChild : nullptr;
    if (!child) return;
    do {
        bForEachNode(child, recurse, apply);
        child = child->next;
    } while (child != node->firstChild);
}

// For each render mode of the instance, which is set up during the call.
template <typename Draw>
void bForEachRenderMode(_TBActorInstance* instance, const Draw& draw) {
    for (int slot = 0; slot < kRenderModeSlots; ++slot) {
        if (instance->renderMode[slot] == BRENDERMODE_NONE || !baShaderSelect(instance, slot)) continue;
        draw(instance->renderMode[slot]);
        baShaderDeselect(instance, slot);
    }
}

// For the nodes of a ring.
template <typename Node, typename Apply>
void bForEachSibling(Node* first, const Apply& apply) {
    if (!first) return;
    Node* node = first;
    do {
        apply(node);
        node = node->next;
    } while (node != first);
}

// Without a node: for every root node.
template <typename Apply>
void bForEachNode(const _TBActorInstance* instance, _TBActorNodeInstance* node, int recurse, const Apply& apply) {
    if (node) return bForEachNode(node, recurse, apply);
    bForEachSibling(instance->rootNodeInstance, [&](auto* root) { bForEachNode(root, recurse, apply); });
}

// For the nodes that two rings, and all below them when asked, have in common.
template <typename A, typename B, typename Apply>
void bForEachPair(A* firstA, B* firstB, int recurse, const Apply& apply) {
    if (!firstA || !firstB) return;
    A* a = firstA;
    B* b = firstB;
    do {
        apply(a, b);
        if (recurse) bForEachPair(a->firstChild, b->firstChild, recurse, apply);
        a = a->next;
        b = b->next;
    } while (a != firstA && b != firstB);
}
