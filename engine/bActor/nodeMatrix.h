// Matrices of node instances in the actor's space, and the palette that skins are drawn with.
// A node's scale shapes its own mesh and moves its children, but doesn't scale them.
#pragma once

struct _TBActorInstance;
struct _TBActorNodeInstance;

// Row r gives component r of the result; the last column is the translation.
using _TBPaletteMatrix = float[3][4];

void bPrepActorNodeList(_TBActorNodeInstance* first, const float (*parent)[4], const float* parentScale,
                        _TBActorInstance* instance);
// One node as its animation has it, without its additional matrix.
void bPrepActorNode(_TBActorInstance* instance, _TBActorNodeInstance* node, int recurse);
void bSetMatrixPaletteEntry(_TBActorInstance* instance, const _TBActorNodeInstance* node);

// The first rows of the transposed product that applies b first and a after.
void bMatMultiplyTranspose(float (*out)[4], const float (*a)[4], const float (*b)[4], int rows);
void bMatCopyTranspose(float (*out)[4], const _TBPaletteMatrix& in);
