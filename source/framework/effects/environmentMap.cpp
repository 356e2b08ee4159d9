/*
 * Adds a reflection as a second texture stage that uses the normals as texture coordinates. Both
 * setters only differ in the matrix they hand to ReflectThrough. The stage stays on for later
 * drawing until ClearEnvironmentMap takes it away.
 */
#include "effects/environmentMap.h"

#include "bActor/instance.h"
#include "bActor/light.h"
#include "bActor/stages.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"

constexpr int kStage = 1;  // behind the surface's own texture

static void ReflectThrough(_TBTexture* texture, const float (*turn)[4]) {
    float matrix[4][4];
    bmMatMultiply(matrix, bViewMatrix, turn);
    // Only the turn may count: the third column and the shift are cleared, and the 1 below makes
    // the division change nothing.
    for (auto& row : matrix) row[2] = 0;
    matrix[3][0] = matrix[3][1] = 0;
    matrix[3][2] = 1;  // divides the other two
    bdEnableTextureMatrix(kStage, BTEXMATRIX_NORMAL);
    bdSetTextureMatrix(kStage, matrix, nullptr);

    bSetWrapMode(kStage, BWRAP_REPEAT);
    bSetTexture(kStage, texture, bMainColourChannel, 1);
    // The texture is added to the colour of the stage before, whose alpha passes through
    // unchanged.
    bSetStageColour(kStage, GX_CC_CPREV, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC);
    bSetStageAlpha(kStage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_APREV);
    bSwitchStage(kStage, 0);
    bRenderState.textureStages = kStage + 1;
}

void SetEnvironmentMap(_TBTexture* texture, const _TBActorNodeInstance* node) {
    ReflectThrough(texture, node ? node->world : bIdentityMatrix);
}

// Unlike the other one, this needs a node.
void SetEnvironmentMap(_TBTexture*, _TBTexture* texture, const _TBActorNodeInstance* node) {
    float back[4][4];
    bmMatInverse(back, node->world);
    ReflectThrough(texture, back);
}

void ClearEnvironmentMap() {
    bRenderState.textureStages = kStage;
    bSwitchStage(kStage, 1);
    bdDisableTextureMatrix(kStage);
    bdSetTexture(kStage, nullptr);
}
