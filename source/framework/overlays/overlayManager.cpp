/*
 * Steps and draws the sets of one list, whose order decides what covers what and what a pause
 * stops. Update advances the fades and overlays of the active sets. Draw sets up the projection
 * and hands each visible set to DrawSet, which fixes the render states and dims. DrawSet in turn
 * hands each overlay to DrawOverlay, which places it and chooses its blending. The set's alpha
 * travels down that path into the overlay's own Draw.
 */
#include "overlays/overlayManager.h"

#include <algorithm>
#include <optional>

#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "core/ownView.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "effects/screenFx.h"

// A set's destructor takes it out of m_sets through the m_manager that AddOverlaySet stored, which
// is what ends the loop.
QGM_OverlayManager::~QGM_OverlayManager() {
    while (!m_sets.empty()) delete m_sets.front();
}

QGM_OverlaySet* QGM_OverlayManager::AddOverlaySet(QGM_OverlaySet* set) {
    m_sets.push_front(set);
    set->m_manager = this;
    return set;
}

// The set must already be in the list: splice needs a real element, not the end that find returns
// otherwise.
void QGM_OverlayManager::ForceSetToFront(QGM_OverlaySet* set) {
    m_sets.splice(m_sets.end(), m_sets, std::ranges::find(m_sets, set));
}

int QGM_OverlayManager::ContainsVisibleScreenFxTerminator() const {
    return std::ranges::any_of(m_sets,
                               [](QGM_OverlaySet* set) { return set->m_screenFxTerminator && set->IsVisible(); });
}

void QGM_OverlayManager::Update() {
    bool moves = !m_paused;
    for (QGM_OverlaySet* set : m_sets) {
        // Stays true for the sets that follow. Paused with A, B, C and B the terminator, A stands
        // still while B and C move; an inactive B still lets C move.
        moves |= set->m_screenFxTerminator != 0;
        if (!moves || !(set->m_flags & QGM_SET_ACTIVE)) continue;
        set->Update();
        for (QGM_Overlay* overlay : set->m_overlays) overlay->Update();
    }
}

// ---- Drawing

void QGM_OverlayManager::Draw() {
    bdPushProjectionMode(m_projectionMode);
    std::optional<QGM_OwnView> view;
    constexpr float kEye[4] = {0, 0, 0, 1}, kTarget[4] = {0, 0, 1, 1};
    if (m_projectionMode == BPROJECTION_PERSPECTIVE) view.emplace(kEye, kTarget);
    bdSetIdentityObjectMatrix();
    for (QGM_OverlaySet* set : m_sets) {
        if (set->IsVisible()) DrawSet(*set);
    }
    bdPopProjectionMode();
}

void QGM_OverlayManager::DrawSet(const QGM_OverlaySet& set) {
    if (set.m_screenFxTerminator) g_screenFx->DrawEnd();
    const QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0},
                                   {BRENDERSTATE_FOG, 0},
                                   {BRENDERSTATE_OBJECTMATRIX, 1},
                                   {BRENDERSTATE_DEPTHWRITE, 0},
                                   {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                                   {BRENDERSTATE_BLENDING, 0},
                                   {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA},
                                   {BRENDERSTATE_WRAP, BWRAP_CLAMP}});
    if (set.m_dimAlpha > 0) {
        bdSetRenderState(BRENDERSTATE_BLENDING, 1);
        // The matrix may still be that of the last overlay of the set before.
        bdSetIdentityObjectMatrix();
        DrawScreenPoly(set.m_dimAlpha * set.m_alpha);
    }
    const auto draw = [&](QGM_Overlay* overlay) { DrawOverlay(*overlay, set.m_alpha); };
    if (set.m_flags & QGM_SET_REVERSE)
        std::for_each(set.m_overlays.rbegin(), set.m_overlays.rend(), draw);
    else
        std::for_each(set.m_overlays.begin(), set.m_overlays.end(), draw);
}

void QGM_OverlayManager::DrawOverlay(QGM_Overlay& overlay, float alpha) {
    // A leeching overlay takes the other's matrix but keeps its own style and content; where the
    // other has nothing to draw, it isn't drawn either.
    if (!(overlay.m_leech ? *overlay.m_leech : overlay).SetObjectMatrix()) return;
    const auto draw = [&](float drawnAlpha) {
        const uint32_t style = overlay.m_style;
        constexpr uint32_t kBlended = QGM_STYLE_BLENDED | QGM_STYLE_ADDITIVE | QGM_STYLE_SUBTRACTIVE;
        // In a fading set even overlays without a blend style need blending.
        bdSetRenderState(BRENDERSTATE_BLENDING, style & kBlended || drawnAlpha < 1);
        bdSetRenderState(BRENDERSTATE_BLENDMODE, style & QGM_STYLE_SUBTRACTIVE ? BBLEND_SUBTRACT
                                                 : style & QGM_STYLE_ADDITIVE  ? BBLEND_ADD
                                                                               : BBLEND_ALPHA);
        // A single picture that repeated would show its bottom row along its top. A model leaves its own setting.
        bdSetRenderState(BRENDERSTATE_WRAP, BWRAP_CLAMP);
        overlay.Draw(drawnAlpha);
    };
    draw(alpha);
    if (!(overlay.m_style & QGM_STYLE_ECHO)) return;
    overlay.SetObjectMatrixTranslationOnly();
    // At full alpha this is 0.5, which turns blending on.
    draw(alpha / 2);
}

void QGM_OverlayManager::DrawScreenPoly(float alpha) {
    bdSetTexture(0, nullptr);
    DrawWholeScreen(0, MakeColour(0, 0, 0, alpha));
}
