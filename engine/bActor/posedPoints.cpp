/*
 * Gathers the vertices of a posed actor as points: first those of the visited nodes' meshes, then
 * those of the skin, moved by the matrix palette. The walk notes which palette entries belong to
 * visited nodes, and the skin pass leaves out vertices of other bones.
 */
#include "bActor/posedPoints.h"

#include <array>

std::vector<_TBVector3> baFindPosedPoints(const _TBActorInstance* instance, _TBActorNodeInstance* top) {
    std::vector<_TBVector3> points;
    std::array<const _TBActorNodeInstance*, UINT8_MAX + 1> bones = {};
    bForEachNode(instance, top, 1, [&](const _TBActorNodeInstance* node) {
        bones[node->node->paletteIndex & UINT8_MAX] = node;
        const _TBVertexBuffer* vertices = node->node->mesh ? node->node->mesh->vertices : nullptr;
        for (int i = 0; vertices && i < vertices->count; ++i) {
            const auto& vertex = static_cast<const _TBPrimVertex*>(vertices->data)[i];
            const float inNode[4] = {vertex.x, vertex.y, vertex.z, 1};
            float point[4];
            baGetNodesWorldPosition(instance, node, point, inNode);
            points.emplace_back(point);
        }
    });
    const _TBVertexBuffer* skin = instance->actor->skin.vertices;
    for (int i = 0; skin && i < skin->count; ++i) {
        const auto& vertex = static_cast<const _TBBlendedPrimVertex*>(skin->data)[i];
        // Only the first matrix of a blended vertex counts, both for choosing and for placing it,
        // so points near a joint are approximate.
        if (!bones[vertex.matrix[0]]) continue;
        const _TBPaletteMatrix& matrix = instance->matrixPalette[vertex.matrix[0]];
        const _TBVector3 p(&vertex.x);
        const auto row = [&](int r) { return bDot(_TBVector3(matrix[r]), p) + matrix[r][3]; };
        points.push_back({row(0), row(1), row(2)});
    }
    return points;
}
