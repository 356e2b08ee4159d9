/*
 * Catches the scene in a render target of the display's size and puts it back on the screen,
 * through the effect waiting in m_effect or else unchanged. DrawStart and DrawEnd bracket the
 * scene, and both read g_useRenderTarget, so the mode has to stay the same between them. Without a
 * target both do nothing, and the scene goes straight to the screen.
 */
#include "effects/screenFx.h"

#include <utility>

#include "bDisplay/display.h"
#include "bDisplay/renderTarget.h"
#include "core/displaySettings.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "effects/fxManager.h"

namespace {

constexpr uint32_t kTargetFlags = BTARGET_OWNBITS | BTARGET_NOFILTER;
constexpr QGM_Colour kBlack = {0, 0, 0, 128};

// Adds nothing to the colours, but gives the whole picture one alpha.
void DrawAlphaPolyToClearScreen() {
    QGM_RenderStates states(
        {{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ADD}, {BRENDERSTATE_DEPTHWRITE, 0}});
    QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawWholeScreen(0, kBlack);
}

}  // namespace

QGM_ScreenFx::QGM_ScreenFx()
    : m_target(bdCreateRenderTarget(g_displaySettings.m_width, g_displaySettings.m_height, 32, 0, kTargetFlags)) {}

QGM_ScreenFx::~QGM_ScreenFx() {
    if (m_target) bdDeleteRenderTarget(m_target);
}

void QGM_ScreenFx::DrawStart(const float* colour) {
    if (m_target && g_useRenderTarget == QGM_CAPTURE_DRAW)
        bdSetRenderTarget(m_target, int(colour[0]), int(colour[1]), int(colour[2]), 255, 1,
                          BCLEAR_COLOUR | BCLEAR_DEPTH);
}

void QGM_ScreenFx::DrawEnd() {
    // In this early return m_effect keeps its value; it is emptied only when a picture is really
    // drawn.
    if (!m_target || g_useRenderTarget == QGM_CAPTURE_NONE) return;
    if (g_useRenderTarget == QGM_CAPTURE_COPY)
        bdSetRenderTarget(m_target, 0, 0, 0, 255, 1, 0);  // takes the picture along when it is left
    else
        DrawAlphaPolyToClearScreen();
    // The target has to be left before SetAsTexture reads it. The last 0 asks for no clearing.
    bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, 0);
    SetAsTexture();
    // Emptying the slot before the call means that an effect has to enter itself again to be drawn
    // next time.
    if (QGM_FxInstance* effect = std::exchange(m_effect, nullptr))
        effect->Draw();
    else
        DefaultDraw();
    bdSetTexture(0, nullptr);
}

void QGM_ScreenFx::SetAsTexture() { bdSetRenderTargetAsTexture(m_target, 0); }

void QGM_ScreenFx::DefaultDraw() {
    QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0},
                             {BRENDERSTATE_FOG, 0},
                             {BRENDERSTATE_BLENDING, 0},
                             {BRENDERSTATE_DEPTHWRITE, 0},
                             {BRENDERSTATE_WRAP, BWRAP_CLAMP}});
    QGM_ScreenSpace space;
    DrawWholeScreen(0, kEvenColour);
}
