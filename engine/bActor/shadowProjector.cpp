/*
 * Draws an actor in one colour onto a white picture and lays that picture over other geometry as a
 * shadow. DrawActorInstance fills the render target from the projector's own view. Enable then
 * binds it to a texture stage with a matrix from world space to the picture, and the receivers are
 * drawn before Disable takes it off. Enable locks and pushes render states that Disable has to
 * give back, and bActiveProjector records which projector holds a stage.
 */
#include <algorithm>
#include <iterator>

#include "bActor/camera.h"
#include "bActor/instance.h"
#include "bActor/projector.h"
#include "bActor/stages.h"
#include "bDisplay/display.h"
#include "bDisplay/renderTarget.h"
#include "bMaths/matrix.h"

CBShadowProjector::CBShadowProjector(EBProjectorControl control, int width, int height, uint32_t flags,
                                     int colourBits)
    : CBProjector(control, flags) {
    const uint32_t unfiltered = flags & BPROJECTOR_FILTERPICTURE ? 0 : uint32_t(BTARGET_NOFILTER);
    // The width is rounded up to a multiple of 32: 100 becomes 128, and 128 stays. When no target
    // can be made, drawing and Enable do nothing.
    m_target = bdCreateRenderTarget((width + 31) & ~31, height, colourBits ? colourBits : 4, 0,
                                    BTARGET_OWNBITS | unfiltered);
}

CBShadowProjector::~CBShadowProjector() {
    // Before the target goes, since a stage could still have it bound as its texture. Stages of
    // other projectors are left alone.
    for (int stage = 0; stage < int(std::size(bActiveProjector)); ++stage) Disable(stage);
    if (m_target) bdDeleteRenderTarget(m_target);
}

// The picture is multiplied into what lies below, so a lower density gives a darker shadow.
void CBShadowProjector::SetShadowDensity(int density) { m_density = {density, density, density}; }

// ---- The picture: white, and of the shadow's colour where the actor is

static void DrawShadowOf(_TBActorInstance* instance, uint32_t passes, _TBColourData* colour) {
    EBActRenderMode modes[kRenderModeSlots];
    void* data[kRenderModeSlots];
    std::ranges::copy(instance->renderMode, modes);
    std::ranges::copy(instance->renderModeData, data);
    baSetActorRenderMode(instance, 0, BRENDERMODE_SHADOW, colour);
    // The other slots are emptied, or the actor would be drawn into the picture once more for each
    // mode they hold.
    for (int slot = 1; slot < kRenderModeSlots; ++slot) {
        baSetActorRenderMode(instance, slot, BRENDERMODE_NONE, nullptr);
    }
    baDrawActorInstance(instance, int(passes), BPREP_IFVISIBLE | BPREP_TESTNOW);
    for (int slot = 0; slot < kRenderModeSlots; ++slot) {
        baSetActorRenderMode(instance, slot, modes[slot], data[slot]);
    }
}

static void SetView(const float* eye, const float (*orientation)[4], float fovX, float fovY, float nearPlane,
                    float farPlane) {
    bdSetViewPosition(eye[0], eye[1], eye[2]);
    bdSetViewMatrix(orientation);
    bdSetFOV(fovX, fovY);
    bdSetViewClipPlanes(nearPlane, farPlane);
    bdSetupView();
}

// Without BSHADOWDRAW_INTOTARGET it draws into the current target. Several actors can so share a
// picture: the first call selects and clears it, the last one goes back to the screen.
void CBShadowProjector::DrawActorInstance(_TBActorInstance* instance, uint32_t passes, uint32_t flags) {
    if (!instance) instance = m_actor;
    if (!m_target || !instance) return;
    if (flags & BSHADOWDRAW_INTOTARGET) {
        const uint32_t clear = flags & BSHADOWDRAW_CLEAR ? BCLEAR_COLOUR | BCLEAR_DEPTH : 0;
        bdSetRenderTarget(m_target, 255, 255, 255, 255, 1, clear);
    }
    // A copy, because SetView changes bViewInfo, and the caller's view is rebuilt from it at the
    // end.
    const _TBViewInfo view = bViewInfo;
    _TBCameraInstance* const camera = baSetCameraInstance(nullptr);
    SetView(m_eye, m_viewRotation, m_fovX, m_fovY, m_near, m_far);
    // The white rim ends the shadow of an actor that doesn't fit into the picture.
    const bool intoPicture = bCurrentRenderTarget == m_target;
    // Of a picture 128 wide, columns 1 to 126 are drawn, and columns 0 and 127 keep the white of
    // the clear.
    if (intoPicture) bdSetClipRectangle(1, 1, m_target->width - 2, m_target->height - 2);
    DrawShadowOf(instance, passes, &m_density);
    if (intoPicture) bdSetClipRectangle(0, 0, m_target->width, m_target->height);
    if (flags & BSHADOWDRAW_BACKTOSCREEN) bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, 0);
    baSetCameraInstance(camera);
    SetView(view.position, view.orientation, view.fovX, view.fovY, view.nearPlane, view.farPlane);
}

// ---- The shadow

static bool DarkensFrameBuffer(int stage, EBShadowProjectorStyle style) {
    return stage == 0 && style != BSHADOWSTYLE_SURFACE;
}

// What the receivers would set is locked, so that only their shape counts.
static void BeginDarkening() {
    // The stage passes on the picture's colour alone, and the blend mode multiplies it with the
    // frame buffer: white changes nothing, while 128 turns a 200 into about 100.
    bSetStageColour(0, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC);
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_KONST);
    bdPushRenderState(BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LEQUAL);
    GXSetBlendMode(GX_BM_BLEND, GX_BL_DSTCLR, GX_BL_ZERO, GX_LO_NOOP);
    bdLockRenderState(BRENDERSTATE_BLENDING);
    bdLockRenderState(BRENDERSTATE_BLENDMODE);
}

static void EndDarkening() {
    // Unlocked first, so that the new blend mode can take effect. The mode from before
    // BeginDarkening isn't kept; BBLEND_ALPHA follows in any case.
    bdUnlockRenderState(BRENDERSTATE_BLENDMODE);
    bdUnlockRenderState(BRENDERSTATE_BLENDING);
    bdSetRenderState(BRENDERSTATE_BLENDMODE, BBLEND_ALPHA);
    bdPopRenderState(BRENDERSTATE_DEPTHCOMPARE);
}

void CBShadowProjector::Enable(int stage, EBShadowProjectorStyle style) {
    if (!m_target) return;
    // This may be the same projector. Disabling it first keeps pushes and locks in pairs.
    if (bActiveProjector[stage]) bActiveProjector[stage]->Disable(stage);
    float view[4][4];
    GetView(view);
    // The view is applied first, then the projection. Receivers in world space can use this matrix
    // as it is.
    bmMatMultiply(m_worldToTexture, m_projection, view);
    if (m_flags & BPROJECTOR_SHOWMASK) DrawMaskFrustum(view);

    m_stage = stage;
    m_style[stage] = style;
    // Beyond the picture the white rim is repeated, which leaves receivers unchanged there. The
    // mode is set before the lock, and Disable unlocks before it sets the mode back.
    bSetWrapMode(stage, BWRAP_CLAMP);
    if (stage == 0) bdLockRenderState(BRENDERSTATE_WRAP);
    bdSetRenderTargetAsTexture(m_target, stage);
    if (DarkensFrameBuffer(stage, style)) {
        BeginDarkening();
    } else if (style != BSHADOWSTYLE_FRAMEBUFFER) {
        // Multiplies the colour of the stage before with the picture; its alpha passes through.
        bSetStageColour(stage, GX_CC_ZERO, GX_CC_CPREV, GX_CC_TEXC, GX_CC_ZERO);
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_APREV);
    }
    bdEnableTextureMatrix(stage, BTEXMATRIX_POSITION);
    bdSetTextureMatrix(stage, m_worldToTexture, nullptr);
    bRenderState.textureStages = stage + 1;
    bSwitchStage(stage, 0);
    bActiveProjector[stage] = this;
}

// For receivers in a space of their own: the matrix takes them to world space. Call it after
// Enable, which sets the stage and the matrix used here.
void CBShadowProjector::SetRecievingGeometryMatrix(const float (*matrix)[4]) {
    float toTexture[4][4];
    bmMatMultiply(toTexture, m_worldToTexture, matrix);
    bdSetTextureMatrix(m_stage, toTexture, nullptr);
}

void CBShadowProjector::Disable(int stage) {
    if (bActiveProjector[stage] != this) return;
    bActiveProjector[stage] = nullptr;
    bRenderState.textureStages = 1;
    bdDisableTextureMatrix(stage);
    if (DarkensFrameBuffer(stage, m_style[stage])) EndDarkening();
    if (stage == 0) bdUnlockRenderState(BRENDERSTATE_WRAP);
    bSwitchStage(stage, 1);
    bSetWrapMode(stage, BWRAP_REPEAT);
    bdSetTexture(stage, nullptr);
}
