/*
 * Lets plain shapes be drawn over a finished scene: the first call pushes a screen projection and
 * the states of one table, and the second pops the same ones, so the two must be paired. The
 * object matrix and the texture of stage 0 are set outright and not restored.
 */
#include "bDisplay/debugDraw.h"

#include "bDisplay/renderState.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"

constexpr _TBRenderStateSetting kStates[] = {
    {BRENDERSTATE_BLENDING, 1},
    {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA},
    {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
    {BRENDERSTATE_DEPTHWRITE, 0},
    {BRENDERSTATE_LIGHTING, 0},
    {BRENDERSTATE_FOG, 0},
    {BRENDERSTATE_CULL, BCULL_NONE},
};

void bBeginDebugPicture() {
    bdPushProjectionMode(BPROJECTION_SCREEN);
    for (const auto& [state, value] : kStates) bdPushRenderState(state, value);
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
}

void bEndDebugPicture() {
    for (const auto& [state, value] : kStates) bdPopRenderState(state);
    bdPopProjectionMode();
}
