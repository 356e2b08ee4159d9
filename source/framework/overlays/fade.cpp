/*
 * Runs a fade as a small state machine and paints its black over the finished scene. StartFade
 * rewinds the time that SetFade has prepared. Update then goes from delayed through in or out to
 * the last frame, to finished and to idle, while Draw turns the way covered so far into an amount
 * of black for one of the patterns.
 */
#include "overlays/fade.h"

#include <algorithm>

#include "bDisplay/texture.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"

// The way and the state stay as they are, so calling this during a fade changes its course at
// once.
void QGM_FadeManager::SetFade(QGM_EFadeKind kind, float seconds, QGM_EFadeDirection direction, float delay) {
    m_kind = kind;
    m_time.seconds = seconds;
    m_time.delay = delay;
    m_direction = direction;
}

void QGM_FadeManager::StartFade() {
    m_state = QGM_FADESTATE_DELAYED;
    // With the way at 0, a delayed fade in shows full black and a delayed fade out shows none.
    m_time.way = 0;
}

void QGM_FadeManager::FadeIn(float seconds, float delay) {
    SetFade(QGM_FADE_OPACITY, seconds, QGM_FADE_IN, delay);
    StartFade();
}

void QGM_FadeManager::FadeOut(float seconds) {
    SetFade(QGM_FADE_OPACITY, seconds, QGM_FADE_OUT, 0);
    StartFade();
}

QGM_EFadeState QGM_FadeManager::Update() {
    if (m_state == QGM_FADESTATE_IDLE) return m_state;
    if (m_state == QGM_FADESTATE_FINISHED) return m_state = QGM_FADESTATE_IDLE;
    if (m_state == QGM_FADESTATE_LASTFRAME) return m_state = QGM_FADESTATE_FINISHED;
    // Read before the step, which may use up the delay; that frame still counts as delayed.
    const bool waits = m_time.delay > 0;
    m_time.Step(g_frame.m_frameTime);
    if (waits) return m_state = QGM_FADESTATE_DELAYED;

    // Looks one frame ahead, so that the last frame shows the exact end. A fade of 1 s with frames
    // of 0.4 s ends on its second step, at 0.8, because the next would reach 1.2.
    QGM_TimeSpan next = m_time;
    next.Step(g_frame.m_frameTime);
    if (!next.IsOver()) return m_state = QGM_EFadeState(m_direction);
    m_time.End();
    return m_state = QGM_FADESTATE_LASTFRAME;
}

int QGM_FadeManager::Draw() {
    if (m_state == QGM_FADESTATE_IDLE) return m_state;
    const float amount = m_direction == QGM_FADE_OUT ? m_time.Way() : 1 - m_time.Way();
    switch (m_kind) {
        case QGM_FADE_OPACITY: OpacityFade(amount); break;
        case QGM_FADE_WIPESIDEWAYS:
        case QGM_FADE_WIPEUPDOWN: WipeFade(m_kind, amount); break;
        case QGM_FADE_SQUARES: SquareFade(amount); break;
        default: return 2;
    }
    return m_direction;
}

// ---- Patterns

namespace {

// Both must be even, as SquareFade halves them in whole numbers to centre the grid.
constexpr int kSquareColumns = 8, kSquareRows = 6;

// Each pattern gives this object a name so that it lives until the quads are drawn; an unnamed one
// would be gone before.
class OverEverything {
  public:
    OverEverything() { bdSetTexture(0, nullptr); }

  private:
    QGM_RenderStates m_states{{BRENDERSTATE_BLENDING, 1},
                              {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA},
                              {BRENDERSTATE_DEPTHWRITE, 0},
                              {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}};
    QGM_ScreenSpace m_space;
};

}  // namespace

void QGM_FadeManager::OpacityFade(float amount) {
    OverEverything drawing;
    DrawWholeScreen(1, MakeColour(0, 0, 0, std::min(amount, 1.0f)));
}

void QGM_FadeManager::WipeFade(QGM_EFadeKind kind, float amount) {
    OverEverything drawing;
    amount = std::clamp(amount, 0.0f, 1.0f);
    // On a display 640 wide, a sideways wipe at 0.25 reaches from -80 to 80.
    const float x = float(g_displaySettings.m_width) / 2 * (kind == QGM_FADE_WIPESIDEWAYS ? amount : 1);
    const float y = float(g_displaySettings.m_height) / 2 * (kind == QGM_FADE_WIPEUPDOWN ? amount : 1);
    DrawScreenQuad(-x, -y, x, y, 0, {});
}

void QGM_FadeManager::SquareFade(float amount) {
    OverEverything drawing;
    amount = std::clamp(amount, 0.0f, 1.0f);
    const float width = float(g_displaySettings.m_width) / kSquareColumns;
    const float height = float(g_displaySettings.m_height) / kSquareRows;
    // Each square grows from the corner of its cell with the lowest x and y. At 640 by 480 the
    // cells measure 80 by 80: square 10 is in column 2 and row 1, starts at -160, -160 and at
    // amount 0.5 reaches -120, -120.
    for (int i = 0; i < kSquareColumns * kSquareRows; ++i) {
        const float x = float(i % kSquareColumns - kSquareColumns / 2) * width;
        const float y = float(i / kSquareColumns - kSquareRows / 2) * height;
        DrawScreenQuad(x, y, x + amount * width, y + amount * height, 0, {});
    }
}
