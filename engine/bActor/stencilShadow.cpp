/*
 * Builds the side walls of a shadow volume as quads in world space. The same walk over the
 * silhouette edges runs twice, first to count vertices and then to write them, so pose, visibility
 * and light must not change in between. The vertices are fixed at creation and don't follow an
 * instance that moves later.
 */
#include "bActor/stencilShadow.h"

#include <algorithm>

#include "bActor/instance.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bMaths/matrix.h"
#include "bMaths/vector.h"
#include "bMaths/vector3.h"

// Calls apply(toWorld, a, b) with the ends of every edge between a lit and an unlit face.
template <typename Apply>
static void ForEachSilhouetteEdge(const _TBShadowVolume& volume, const Apply& apply) {
    for (const _TBActorNodeInstance& node : bNodesOf(volume.instance)) {
        const _TBMesh* const mesh = node.node->mesh;
        if (!mesh || node.flags & BNODE_HIDDEN) continue;
        float toWorld[4][4], toNode[4][4], light[4];
        bmMatMultiply(toWorld, volume.instance->world, node.world);
        // The light is brought into node space once, which saves transforming every face. A matrix
        // without an inverse drops the node in both passes alike.
        if (!bmMatInverse(toNode, toWorld)) continue;
        bmMatMultiplyVector2(light, toNode, volume.light);

        const auto isLit = [&](uint16_t face) {
            const _TBVolumeFace& f = mesh->volumeFaces[face];
            const _TBVector3 corner(mesh->volumePositions[f.vertex].data());
            // For a position (w 1) this is the vector from the face to the light, for a direction
            // (w 0) the corner drops out. A face at height 2 with its normal up is lit from height
            // 5 (3 >= 0) but not from height 1. Edge-on counts as lit.
            return bDot(_TBVector3(light) - corner * light[3], _TBVector3(f.normal)) >= 0;
        };
        for (const _TBVolumeEdge& edge : mesh->volumeEdges) {
            const bool lit = isLit(edge.face[0]);
            if (lit == isLit(edge.face[1])) continue;
            const float* const ends[] = {mesh->volumePositions[edge.vertex[0]].data(),
                                         mesh->volumePositions[edge.vertex[1]].data()};
            // The ends swap when the second face is the lit one, so that the order of the ends
            // depends on which side is lit.
            apply(toWorld, ends[!lit], ends[lit]);
        }
    }
}

static void WriteVolume(const _TBShadowVolume& volume) {
    auto* out = static_cast<_TBPrimVertex*>(bdVertexBufferLock(volume.vertices));
    const auto write = [&](const float* p) { *out++ = {.x = p[0], .y = p[1], .z = p[2], .r = 80}; };
    const auto drawOut = [&](const float* from, float* to) {
        // Gives the direction away from the light. With a light at height 10, a point at height 4
        // below it and an extrusion of 5, the difference -6 is cut to -5 and the point lands at
        // height -1.
        bmVectorCombine(to, from, volume.light[3], volume.light, -1);
        bmVectorScaleToLength(to, to, volume.extrusion);
        bmVectorCombine(to, to, 1, from, 1);
    };
    ForEachSilhouetteEdge(volume, [&](const float(*toWorld)[4], const float* start, const float* end) {
        float a[4] = {start[0], start[1], start[2], 1}, b[4] = {end[0], end[1], end[2], 1}, farA[4], farB[4];
        bmMatMultiplyVector(toWorld, a);
        bmMatMultiplyVector(toWorld, b);
        drawOut(a, farA);
        drawOut(b, farB);
        for (const float* p : {a, farA, farB, b}) write(p);
    });
    bdVertexBufferUnlock(volume.vertices);
}

_TBShadowVolume* baCreateShadowVolume(_TBActorInstance* instance, _TBShadowVolume* volume, const float* light,
                                      float extrusion, uint32_t flags) {
    const bool owned = !volume;
    if (owned) volume = bkHeapNew<_TBShadowVolume>(BHEAP_ACTOR);
    if (!volume) return nullptr;
    *volume = {.extrusion = extrusion, .flags = flags, .instance = instance, .owned = owned};
    if (flags & BSHADOWVOLUME_DIRECTIONAL) {
        // The w stays 0 from the reset, which marks the light as a direction.
        bmVectorNorm(volume->light, light);
    } else {
        std::copy_n(light, 3, volume->light);
        volume->light[3] = 1;
    }
    // Four per edge has to match what WriteVolume writes, since the buffer gets exactly this size.
    ForEachSilhouetteEdge(*volume, [&](const auto&...) { volume->vertexCount += 4; });
    if (!bdVertexBufferCreate(&volume->vertices, volume->vertexCount, BVERTTYPE_SINGLE, 0)) {
        bkPrintf("baCreateShadowVolume: could not create vertex buffer for %d vertices (memory is leaking...)\n",
                 volume->vertexCount);
        baDeleteShadowVolume(volume);
        return nullptr;
    }
    WriteVolume(*volume);
    return volume;
}

// The volume must not be NULL. A caller's record survives with its buffer pointer cleared, an
// owned one is gone afterwards.
void baDeleteShadowVolume(_TBShadowVolume* volume) {
    if (volume->vertices) bdVertexBufferDestroy(volume->vertices);
    volume->vertices = nullptr;
    if (volume->owned) bkHeapFree(volume, "shadowVolume");
}

void baRenderShadowVolume(_TBShadowVolume*) { bkPrintf("STUB: baRenderShadowVolume\n"); }
void baFillStencilShadows(int, int, int, int) { bkPrintf("STUB: baFillStencilShadows\n"); }
