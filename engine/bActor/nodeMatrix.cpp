/*
 * Turns the translation, orientation and scale of nodes into two matrices: world, which carries
 * the node's own scale, and child, which leaves it out and is where the children start. The list
 * walk finishes a node before it goes down, because the children read its child matrix and scale.
 * Bones get their palette entry on the way.
 */
#include "bActor/nodeMatrix.h"

#include "bActor/instance.h"
#include "bMaths/quaternion.h"

void bMatMultiplyTranspose(float (*out)[4], const float (*a)[4], const float (*b)[4], int rows) {
    // The local product lets out be as short as rows, such as the three rows of a palette entry.
    float product[4][4];
    bmMatMultiply(product, a, b);
    bmMatTranspose(product, product);
    for (int i = 0; i < rows; ++i) bRow(out[i]) = bRow(product[i]);
}

void bMatCopyTranspose(float (*out)[4], const _TBPaletteMatrix& in) {
    const float rows[4][4] = {{in[0][0], in[0][1], in[0][2], in[0][3]},
                              {in[1][0], in[1][1], in[1][2], in[1][3]},
                              {in[2][0], in[2][1], in[2][2], in[2][3]},
                              {0, 0, 0, 1}};
    bmMatTranspose(out, rows);
}

void bSetMatrixPaletteEntry(_TBActorInstance* instance, const _TBActorNodeInstance* node) {
    bMatMultiplyTranspose(instance->matrixPalette[node->node->paletteIndex], node->world, node->node->bindMatrix,
                          3);
    instance->flags &= uint16_t(~BINSTANCE_SKINNED);
}

// Places a node that is turned by `rotation` and moved by `way`, before its parent's scale.
static void PlaceNode(_TBActorInstance* instance, _TBActorNodeInstance* node, const float (*rotation)[4],
                      const float* way, const float (*parent)[4], const float* parentScale) {
    // Only the offset is stretched: 10 along x under a parent scaled by 2 becomes 20, while the
    // node keeps its size.
    const float x = way[0] * parentScale[0], y = way[1] * parentScale[1], z = way[2] * parentScale[2];
    float local[4][4];
    bmMatTransOrScale(local, x, y, z, rotation, node->scale[0], node->scale[1], node->scale[2]);
    bmMatMultiply(node->world, parent, local);
    if (node->node->type == BNODETYPE_BONE) bSetMatrixPaletteEntry(instance, node);

    if (!node->firstChild) return;
    // The children of the motion node start from the identity, so its movement doesn't reach them;
    // its scale still spreads them.
    if (node == instance->motionNode) {
        bmMatTranslate(node->child, 0, 0, 0);
        return;
    }
    bmMatTransOr(local, x, y, z, rotation);
    bmMatMultiply(node->child, parent, local);
}

void bPrepActorNodeList(_TBActorNodeInstance* first, const float (*parent)[4], const float* parentScale,
                        _TBActorInstance* instance) {
    bForEachSibling(first, [&](_TBActorNodeInstance* node) {
        float rotation[4][4];
        bmQuatToMatrix(rotation, node->orientation);
        bmMatMultiply(rotation, rotation, node->additional);
        float way[4];
        // The additional offset is added as it is, not turned by the node's orientation.
        bRow(way) = bRow(node->translation) + bRow(node->additional[3]);
        PlaceNode(instance, node, rotation, way, parent, parentScale);
        bPrepActorNodeList(node->firstChild, node->child, node->scale, instance);
    });
}

// Reads the parent's child matrix, so the parent has to be prepared before. With recurse, the
// nodes below do get their additional matrices.
void bPrepActorNode(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse) {
    constexpr float kUnscaled[] = {1, 1, 1};
    float rotation[4][4];
    bmQuatToMatrix(rotation, node->orientation);
    const _TBActorNodeInstance* const parent = node->parent;
    PlaceNode(instance, node, rotation, node->translation, parent ? parent->child : bIdentityMatrix,
              parent ? parent->scale : kUnscaled);
    if (recurse) bPrepActorNodeList(node->firstChild, node->child, node->scale, instance);
}
