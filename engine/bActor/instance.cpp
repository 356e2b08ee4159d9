/*
 * Creates, poses, draws and frees placed copies of actors. bInitActorInstance puts the node
 * instances, their queues and the matrix palette into one block and links the instance into a
 * list, through which bReleaseActorAnimation later finds those that play the tracks of an actor
 * about to go. baPrepActorInstance derives the matrices from position, scale and orientation;
 * drawing, visibility tests and the conversions between node and world space rely on what it left
 * behind. Nodes form rings of siblings with links to their first children, which the searches and
 * flag changes walk.
 */
#include "bActor/instance.h"

#include <algorithm>
#include <memory>

#include "bActor/camera.h"
#include "bActor/extra.h"
#include "bActor/light.h"
#include "bActor/set.h"
#include "bDisplay/renderState.h"
#include "bDisplay/renderTarget.h"
#include "bDisplay/texture.h"
#include "bKernel/log.h"
#include "bMaths/quaternion.h"

// ---- The layer

constexpr struct {
    // Returns 0 on failure. The modules start in the order of the table and stop in reverse.
    int (*start)();
    void (*stop)();
} kActorModules[] = {
    {bInitActorPlatformSpecific, bShutdownActorPlatformSpecific},
    {bInitLights, bShutdownLights},
    {bInitSet, bShutdownSet},
    {bInitCamera, bShutdownCamera},
    {bInitExtras, bShutdownExtras},
};

static void StopModules(int count) {
    while (count > 0) kActorModules[--count].stop();
}

int bInitActor() {
    for (int i = 0; i < int(std::size(kActorModules)); ++i) {
        if (kActorModules[i].start()) continue;
        // The one that failed isn't stopped, only those before it: when bInitCamera fails at 3,
        // the modules 2, 1 and 0 are stopped.
        StopModules(i);
        return 0;
    }
    return 1;
}

void bShutdownActor() { StopModules(std::size(kActorModules)); }

// ---- Creating and freeing

static _TBActorInstance* g_firstInstance;

// Puts it in front, so the first of the list has no prev, by which Unlink recognises it. Expects a
// record whose links are still NULL.
static void Link(_TBActorInstance* instance) {
    instance->next = g_firstInstance;
    if (g_firstInstance) g_firstInstance->prev = instance;
    g_firstInstance = instance;
}

static void Unlink(_TBActorInstance* instance) {
    (instance->prev ? instance->prev->next : g_firstInstance) = instance->next;
    if (instance->next) instance->next->prev = instance->prev;
}

static uint16_t StartFlags(const _TBActorNode& node) {
    uint16_t flags = node.channels;
    if (node.morph && node.morph->flags & BMORPH_TRACK) flags |= BNODE_MORPHS | BNODE_MORPHSNORMALS;
    return flags;
}

// Without keys a channel has its neutral value.
static void PoseAtStart(_TBActorNodeInstance* node) {
    // Goes by trackNode, so InitNodes has to set that before the call.
    const _TBActorNode& tracks = *node->trackNode;
    bRow(node->translation) = bRow(bIdentityVector);
    bRow(node->scale) = bmRow{1, 1, 1, 0};
    bRow(node->orientation) = bRow(bIdentityQuaternion);
    if (!tracks.translation.keys.empty()) baEvalAnimTrack3(node->translation, &tracks.translation, 0);
    if (!tracks.scale.keys.empty()) baEvalAnimTrack3(node->scale, &tracks.scale, 0);
    if (!tracks.rotation.keys.empty()) baEvalAnimTrack4(node->orientation, &tracks.rotation, 0);
}

// The instances lie in the order of the nodes, so a link leads as far along them as it does along the nodes.
static void InitNodes(_TBActorInstance* instance, _TBAnimQueueEntry* queues, uint8_t queueLength) {
    const std::span<_TBActorNode> nodes = instance->actor->nodes;
    const auto instanceOf = [&](const _TBActorNode* node) {
        return node ? instance->rootNodeInstance + (node - nodes.data()) : nullptr;
    };
    for (const _TBActorNode& node : nodes) {
        _TBActorNodeInstance* const n = instanceOf(&node);
        n->node = n->trackNode = &node;
        n->queue = queues;
        n->queueLength = queueLength;
        // Each node takes the next queueLength entries: with 4, the node at index 3 owns entries
        // 12 to 15.
        queues += queueLength;
        n->flags = StartFlags(node);
        if (n->flags & BNODE_MORPHS) n->morphTrack = &node.morph->track;
        n->next = instanceOf(node.next);
        n->prev = instanceOf(node.prev);
        n->parent = instanceOf(node.parent);
        n->firstChild = instanceOf(node.firstChild);
        bmMatTranslate(n->additional, 0, 0, 0);
        PoseAtStart(n);
    }
}

// Nodes, their queues and the matrix palette share a block.
static bool AllocateNodes(_TBActorInstance* instance, int queueLength, const char* file, int line) {
    const size_t nodes = instance->actor->nodes.size(), entries = nodes * queueLength;
    const size_t palette = instance->actor->paletteEntries;
    const size_t size = nodes * sizeof(_TBActorNodeInstance) + entries * sizeof(_TBAnimQueueEntry) +
                        palette * sizeof(_TBPaletteMatrix);
    // The size is a size_t, so one beyond 32 bits is refused here instead of being cut down to a
    // block that is too small.
    void* const memory = size > UINT32_MAX ? nullptr : bkHeapAlloc(uint32_t(size), file, line, BHEAP_ACTOR);
    if (!memory) return false;
    instance->rootNodeInstance = static_cast<_TBActorNodeInstance*>(memory);
    std::uninitialized_value_construct_n(instance->rootNodeInstance, nodes);
    auto* const queues = reinterpret_cast<_TBAnimQueueEntry*>(instance->rootNodeInstance + nodes);
    std::uninitialized_value_construct_n(queues, entries);
    if (palette) instance->matrixPalette = reinterpret_cast<_TBPaletteMatrix*>(queues + entries);
    InitNodes(instance, queues, uint8_t(queueLength));
    return true;
}

_TBActorInstance* bInitActorInstance(_TBActorInstance* instance, _TBActor* actor, int queueLength, const char* file,
                                     int line) {
    bkAssert(queueLength >= 0 && queueLength <= UINT8_MAX);
    // Kept aside because the construction below resets the whole record, flags included.
    uint16_t flags = 0;
    if (!instance) {
        void* const memory = bkHeapAlloc(sizeof(_TBActorInstance), file, line, BHEAP_ACTOR);
        if (!memory) return nullptr;
        instance = static_cast<_TBActorInstance*>(memory);
        flags = BINSTANCE_ALLOCATED;
    }
    // A record of the caller's is overwritten without a look at its contents, so it must not be a
    // live instance, which would lose its nodes while still in the list.
    new (instance) _TBActorInstance;
    instance->flags = flags;
    instance->actor = actor;
    instance->segments = actor->segments;
    bRow(instance->position) = bRow(bIdentityVector);
    bRow(instance->scale) = bmRow{1, 1, 1, 0};
    bRow(instance->orientation) = bRow(bIdentityQuaternion);
    instance->renderMode[0] = BRENDERMODE_PLAIN;
    if (!AllocateNodes(instance, queueLength, file, line)) {
        if (flags & BINSTANCE_ALLOCATED) bkHeapFree(instance, "actorInstance");
        return nullptr;
    }
    instance->motionNode = baFindNode(instance->rootNodeInstance, "motion");
    // Linked only now, so an instance that got no nodes never enters the list.
    Link(instance);
    return instance;
}

// A NULL rootNodeInstance marks a record that was freed or never got its nodes, so a second call
// for a caller's record does nothing. The nodes' vertex buffers go first, as the pointers to them
// lie in the block freed afterwards, together with the queues and the palette.
void baFreeActorInstance(_TBActorInstance* instance) {
    if (!instance->rootNodeInstance) return;
    Unlink(instance);
    for (_TBActorNodeInstance& node : bNodesOf(instance)) {
        if (node.morphed) bdVertexBufferDestroy(node.morphed);
    }
    if (instance->skinned) bdVertexBufferDestroy(instance->skinned);
    instance->skinned = nullptr;
    bkHeapFree(instance->rootNodeInstance, "actorInstance->rootNodeInstance");
    instance->rootNodeInstance = nullptr;
    instance->matrixPalette = nullptr;
    if (instance->flags & BINSTANCE_ALLOCATED) bkHeapFree(instance, "actorInstance");
}

// ---- Animations of another actor

// For nodes that the other actor doesn't have: they hold their pose.
static const _TBActorNode g_still;

// The flags are replaced, not merged: what was set on the node before is dropped.
static void PlayTracksOf(const _TBActorNode* source, _TBActorNodeInstance* node) {
    node->trackNode = source;
    node->flags = source->channels;
}

void baRetargetActorAnimation(const _TBActor* source, _TBActorInstance* instance) {
    instance->segments = source->segments;
    // All nodes stand still first, since the pairs below need not reach each of them: 5 siblings
    // here and 3 in the source give 3 pairs, and the other 2 keep g_still. Nodes are matched by
    // their place in the tree, not by name.
    for (_TBActorNodeInstance& node : bNodesOf(instance)) PlayTracksOf(&g_still, &node);
    bForEachPair(source->nodes.data(), instance->rootNodeInstance, 1, PlayTracksOf);
}

void bReleaseActorAnimation(const _TBActor* source) {
    for (_TBActorInstance* instance = g_firstInstance; instance; instance = instance->next) {
        // The root is enough to tell, because retargeting pairs the first nodes of both actors.
        // Instances of the source itself match too.
        if (instance->rootNodeInstance->trackNode != source->nodes.data()) continue;
        for (_TBActorNodeInstance& node : bNodesOf(instance)) {
            baFlushNodeQueue(instance, &node, 0, 0);
            node.trackNode = node.node;
            // The channels are those of its own actor again, while hiding and setting apart were
            // done to the instance and remain.
            node.flags = StartFlags(*node.node) | (node.flags & (BNODE_HIDDEN | BNODE_APART));
        }
        instance->segments = instance->actor->segments;
    }
}

// ---- Preparing and drawing

static int16_t TestVisibility(const _TBActorInstance* instance) {
    // The box is in the actor's space, so instance->world must be up to date. When drawing, it is
    // that of the last baPrepActorInstance.
    const _TBActor& a = *instance->actor;
    return int16_t(bdTestBBVisibility(instance->world, a.minX, a.maxX, a.minY, a.maxY, a.minZ, a.maxZ));
}

// Without one of the two flags visibility doesn't matter: BPREP_NODES alone prepares an instance
// that is outside, BPREP_NODES | BPREP_IFVISIBLE doesn't.
static bool IsWanted(const _TBActorInstance* instance, int flags) {
    return instance->visibility != BVISIBILITY_OUTSIDE || !(flags & (BPREP_IFVISIBLE | BPREP_TESTNOW));
}

void baPrepActorInstance(_TBActorInstance* instance, int flags) {
    const float* const p = instance->position;
    const float* const s = instance->scale;
    bmQuatToMatrix(instance->rotation, instance->orientation);
    bmMatTransOr(instance->unscaled, p[0], p[1], p[2], instance->rotation);
    bmMatTransOrScale(instance->world, p[0], p[1], p[2], instance->rotation, s[0], s[1], s[2]);
    // Comes after the world matrix, which the test uses, and before the nodes, which it may spare.
    if (flags & BPREP_TESTNOW) instance->visibility = TestVisibility(instance);
    if (!(flags & BPREP_NODES) || !IsWanted(instance, flags)) return;
    constexpr float kUnscaled[] = {1, 1, 1, 0};
    // Identity as the parent leaves the nodes in the actor's space. The way on to the world is
    // multiplied in where it is needed, as in GetNodeToWorld.
    bPrepActorNodeList(instance->rootNodeInstance, bIdentityMatrix, kUnscaled, instance);
}

int baDrawActorInstance(_TBActorInstance* instance, int passes, int flags) {
    if (flags & BPREP_TESTNOW) instance->visibility = TestVisibility(instance);
    if (!IsWanted(instance, flags)) return 0;
    for (_TBActorNodeInstance& node : bNodesOf(instance)) {
        if (!(node.flags & BNODE_MORPHS)) continue;
        // Nodes with a morph track get their targets set anew at each draw, from what the track
        // left in morphTarget and morphWeight.
        baSetMorphTargetList(instance, &node, kMaxMorphTargets, node.morphTarget, node.morphWeight,
                             node.flags & BNODE_MORPHSNORMALS ? uint32_t(BMORPHCALL_NORMALS) : 0);
    }
    if (instance->actor->flags & BACTOR_SOFTSKIN)
        bDrawSoftSkin(instance, passes);
    else
        bSetupActorNodeList(instance->rootNodeInstance, instance, passes);
    return 1;
}

void baDrawActorBoundingBox(_TBActorInstance* instance, int r, int g, int b, int a) {
    const _TBActor& actor = *instance->actor;
    _TBPrimVertex lines[24];
    int count = 0;
    // From each corner along each axis, once: a corner's bits tell the axes on which it is the upper one.
    for (int corner = 0; corner < 8; ++corner) {
        for (int axis = 1; axis < 8; axis *= 2) {
            // Corner 0 draws three edges, corner 3 only the one along z to 7, and corner 7 none.
            // That makes 12 edges, or 24 vertices.
            if (corner & axis) continue;
            for (const int end : {corner, corner | axis}) {
                lines[count++] = {.x = end & 1 ? actor.maxX : actor.minX,
                                  .y = end & 2 ? actor.maxY : actor.minY,
                                  .z = end & 4 ? actor.maxZ : actor.minZ,
                                  .r = uint8_t(r),
                                  .g = uint8_t(g),
                                  .b = uint8_t(b),
                                  .a = uint8_t(a)};
            }
        }
    }
    bdSetObjectMatrix(instance->world);
    bdSetTexture(0, nullptr);
    bdPushRenderState(BRENDERSTATE_LIGHTING, 0);
    bdDrawPrimitive(BPRIMKIND_LINES, lines, count);
    bdPopRenderState(BRENDERSTATE_LIGHTING);
}

// The slot must be 0 to 2. Only the pointer to the data is kept, so what it points to has to last
// as long as the mode is in use.
void baSetActorRenderMode(_TBActorInstance* instance, int slot, EBActRenderMode mode, void* data) {
    instance->renderMode[slot] = mode;
    instance->renderModeData[slot] = data;
}

void baSetGlobalAlpha(int alpha) {
    bGlobalActorAlphaScale = alpha;
    bSetGlobalAlpha(alpha);
}

// ---- Nodes

_TBActorNodeInstance* baFindNodeByCRC(_TBActorNodeInstance* ring, NameCRC name) {
    // Any node of the ring will do as a start; the search ends when it is back there. Names come
    // from node->node, so retargeting doesn't change what is found.
    _TBActorNodeInstance* node = ring;
    if (!node) return nullptr;
    do {
        if (node->node->name == name) return node;
        if (_TBActorNodeInstance* const below = baFindNodeByCRC(node->firstChild, name)) return below;
        node = node->next;
    } while (node != ring);
    return nullptr;
}

_TBActorNodeInstance* baFindNode(_TBActorNodeInstance* ring, const char* name) {
    return baFindNodeByCRC(ring, bkStringCRC(name));
}

void baHideNode(_TBActorNodeInstance* node, int recurse) {
    bForEachNode(node, recurse, [](auto* n) { n->flags |= BNODE_HIDDEN; });
}
void baShowNode(_TBActorNodeInstance* node, int recurse) {
    bForEachNode(node, recurse, [](auto* n) { n->flags &= ~BNODE_HIDDEN; });
}

void baSetActorNodeFlags(_TBActorInstance* instance, _TBActorNodeInstance* node, uint32_t set, uint32_t clear,
                         int recurse) {
    // Clears before it sets, so a bit in both ends up set: 0x0011 with clear 0x0010 and set 0x0030
    // becomes 0x0031.
    bForEachNode(instance, node, recurse, [&](auto* n) { n->flags = uint16_t((n->flags & ~clear) | set); });
}

static void GetNodeToWorld(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float (*out)[4]) {
    // From the node to the actor, then to the world. Both matrices are as of the last preparation,
    // and one without BPREP_NODES renews only the instance's.
    bmMatMultiply(out, instance->world, node->world);
}

void baGetNodesWorldPosition(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float* out,
                             const float* point) {
    float toWorld[4][4];
    GetNodeToWorld(instance, node, toWorld);
    bmMatMultiplyVector2(out, toWorld, point ? point : bIdentityVector);
}

void baGetPositionInNodeSpace(const _TBActorInstance* instance, const _TBActorNodeInstance* node, float* point) {
    float matrix[4][4];
    GetNodeToWorld(instance, node, matrix);
    // Scaled to nothing, the matrix has no inverse, and the point stays as it was.
    if (bmMatInverse(matrix, matrix)) bmMatMultiplyVector(matrix, point);
}

void baGetNodesLocalPosition(const _TBActorInstance*, const _TBActorNodeInstance* node, float* out) {
    // Row 3 of a matrix holds its translation. The result is in the actor's space, so the instance
    // isn't needed.
    bRow(out) = bRow(node->world[3]);
}

int baGetInverseInstanceMatrix(const _TBActorInstance* instance, float (*out)[4]) {
    return bmMatInverse(out, instance->world);
}
