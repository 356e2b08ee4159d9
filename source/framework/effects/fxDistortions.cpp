/*
 * Redraws the captured scene in distorted form. Each distortion registers itself with g_screenFx
 * when it is made and again at every Update, and withdraws when destroyed. The base class keeps a
 * clock of its own in frame time, from which Progress and the end of timed effects follow. Blur
 * and twist average whole copies of the picture, while the ripple, vortex and warp pass DrawGrid a
 * function that shifts the points of a net or their texture coordinates.
 */
#include "effects/fxDistortions.h"

#include <cmath>
#include <numbers>

#include "bDisplay/texture.h"
#include "bMaths/matrix.h"
#include "core/frameInfo.h"
#include "effects/fxDrawing.h"
#include "effects/fxManager.h"
#include "effects/screenFx.h"

namespace {

constexpr int kMostCells = 64;  // across and down

constexpr QGM_Colour Grey(float brightness, float alpha = 1) {
    return MakeColour(brightness, brightness, brightness, alpha, kEvenColour);
}

// Copies blended over each other with these alphas all count the same, whatever lay on the screen before.
constexpr float AverageAlpha(int copy) { return 1 / float(copy + 1); }

// The captured picture, or plain grey. Where a shifted copy ends, its last pixels go on.
void DrawFullScreenPoly(EBBlendMode mode, QGM_Colour colour, float xOffset, float yOffset, int picture) {
    const float width = float(g_displaySettings.m_width), height = float(g_displaySettings.m_height);
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        const float right = float(i >> 1), bottom = float(i & 1);
        // Offsets are in pixels, to the right and upwards. On a screen 640 wide, an offset of 64
        // makes u run from -0.1 to 0.9, which moves the picture right by a tenth.
        corners[i] = fxVertex((right - 0.5f) * width, (0.5f - bottom) * height, 0, colour, right - xOffset / width,
                              bottom + yOffset / height);
    }
    if (picture)
        g_screenFx->SetAsTexture();
    else
        bdSetTexture(0, nullptr);
    bdSetRenderState(BRENDERSTATE_BLENDMODE, mode);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

void DrawRotatedPoly(float alpha, float angle, float scale) {
    const float x = float(g_displaySettings.m_width) / 2 * scale, y = float(g_displaySettings.m_height) / 2 * scale;
    float matrix[4][4];
    bmMatZRotation(matrix, angle);
    // Takes effect through the object matrix state that the twist's Draw switches on.
    bdSetObjectMatrix(matrix);
    DrawScreenQuad(-x, y, x, -y, 0, Grey(1, alpha));
}

}  // namespace

// ---- All of them

QGM_FxDistortion::QGM_FxDistortion(QGM_FxStart& start, int durationParameter)
    : QGM_FxInstance(start, durationParameter < 0 ? 0 : uint32_t(QGM_FX_SHUTSDOWN)),
      m_durationParameter(durationParameter) {
    // An effect with a duration ends by its own clock in Update, not by the lifetime of its base
    // class.
    if (durationParameter >= 0) m_lifetime = 0;
    ComeForward();
}

QGM_FxDistortion::~QGM_FxDistortion() {
    // Another distortion may have registered since, and its entry must stay. Without this, the
    // pointer would outlive the effect.
    if (g_screenFx && g_screenFx->m_effect == this) g_screenFx->m_effect = nullptr;
}

// Unless another state is drawn.
void QGM_FxDistortion::ComeForward() {
    // The last one to call wins, so among several distortions of this manager the one updated last
    // is shown.
    if (g_screenFx && g_currFxManager == m_manager) g_screenFx->m_effect = this;
}

int QGM_FxDistortion::Update(float seconds) {
    ComeForward();
    // Adds the frame's time instead of the seconds passed in, which may be slowed down. The state
    // is set before the base class runs, so that its Update already sees it.
    m_elapsed += g_frame.m_frameTime;
    if (m_durationParameter >= 0 && m_elapsed > Duration()) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

// After 0.5 of 2 seconds this is 0.25. Without a duration it is 1, which also avoids dividing by
// 0.
float QGM_FxDistortion::Progress() const { return Duration() > 0 ? std::min(m_elapsed / Duration(), 1.f) : 1; }

// ---- BLUR

// Four copies alone would be seen as four, so others lie between them.
void QGM_FxScreenBlur::Draw() {
    constexpr float kShifts[][2] = {{-1, 0},        {0, -1},       {1, 0},       {0, 1},
                                    {-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
    const float ramp = Number(0), brightness = 4 * std::abs(Number(2));
    // The copies move apart over the ramp's seconds; a ramp of 0 or less gives the full offset at
    // once.
    const float offset = Number(1) * (ramp > 0 ? std::min(m_elapsed / ramp, 1.f) : 1);
    const QGM_FxScreenStates states(1);
    const QGM_ScreenSpace space;
    for (int copy = 0; const auto& [x, y] : kShifts)
        DrawFullScreenPoly(BBLEND_ALPHA, Grey(brightness, AverageAlpha(copy++)), x * offset, y * offset, 1);
    // Each pass has two parameters: a strength, whose sign chooses between adding and subtracting,
    // and a switch between the picture and plain grey.
    for (const int tint : {3, 5, 7}) {
        const float strength = Number(tint);
        if (strength == 0) continue;
        DrawFullScreenPoly(strength > 0 ? BBLEND_ADD : BBLEND_SUBTRACT, Grey(std::abs(strength)), 0, 0,
                           Integer(tint + 1));
    }
}

// ---- TWIST

QGM_FxScreenTwist::QGM_FxScreenTwist(QGM_FxStart& start) : QGM_FxDistortion(start, 3), m_copies(Count(0, 0, 16)) {}

void QGM_FxScreenTwist::Draw() {
    const float twist = std::lerp(Number(1), Number(2), Progress());
    const QGM_FxScreenStates states(1);
    const QGM_RenderStates turned({{BRENDERSTATE_OBJECTMATRIX, 1}});
    const QGM_ScreenSpace space;
    // With 4 copies and a twist of 0.4, the angles are 0, 0.1, 0.2 and 0.3, and each copy is
    // enlarged 1.4 times. With no copies the division is never reached.
    for (int i = 0; i < m_copies; ++i)
        DrawRotatedPoly(AverageAlpha(i), float(i) * twist / float(m_copies), 1 + twist);
}

// ---- The nets

QGM_FxScreenGrid::QGM_FxScreenGrid(QGM_FxStart& start, int durationParameter, int colourParameter)
    : QGM_FxDistortion(start, durationParameter),
      m_columns(Count(0, 1, kMostCells)),
      m_rows(Count(1, 1, kMostCells)),
      m_colourParameter(colourParameter) {}

template <class Move>
void QGM_FxScreenGrid::DrawGrid(Move move) const {
    const QGM_FxScreenStates states(0);
    const QGM_ScreenSpace space;
    fxDrawScreenGrid(m_columns, m_rows, Colour(m_colourParameter), move);
}

// The wave shifts the picture along the way from the centre, but never across it.
void QGM_FxScreenRipple::Draw() {
    const float phase = m_elapsed * Number(3) * 5, waves = Number(4) * 0.02f;
    const float height = Number(5) * (1 - Progress()) * 10;
    DrawGrid([=](_TBPrimVertex& point) {
        const float distance = std::max(std::hypot(point.x, point.y), 0.01f);
        // The lower limit keeps the divisor at half the distance or more, so the factor never
        // exceeds 2. A distance of 100 and a shift of 25 give 0.8: the point shows what lies at
        // 80% of its way from the centre.
        const float shift = std::max(1 + height * std::sin(distance * waves + phase), -distance / 2);
        const float factor = distance / (distance + shift);
        point.u = 0.5f + (point.u - 0.5f) * factor;
        point.v = 0.5f + (point.v - 0.5f) * factor;
    });
}

void QGM_FxScreenVortex::Draw() {
    const float x = Number(2) * float(g_displaySettings.m_width) / 2;
    const float y = Number(3) * float(g_displaySettings.m_height) / 2;
    float pull = Number(5) * (1 - Progress()) * 50;
    // With the switch on, the pull swings between inwards and outwards. A swing time of 0 gives no
    // pull instead of a division by 0.
    if (Integer(6)) pull *= Number(7) != 0 ? std::sin(m_elapsed / Number(7)) : 0;
    if (pull < 0) pull *= 0.3f;
    DrawGrid([=](_TBPrimVertex& point) {
        if (point.u == 0 || point.u == 1 || point.v == 0 || point.v == 1) return;  // pinned to the screen's edges
        const float dx = point.x - x, dy = point.y - y, distance = std::max(std::hypot(dx, dy), 0.01f);
        // A pull of 50 gives 0.55 at a distance of 100 and 1 at 1000. At 40 it would fall below 0,
        // which would throw the point out on the far side, so it stops at the centre.
        const float factor = std::max(0.f, 1 + pull / 1000 - pull / distance);
        point.x = x + dx * factor;
        point.y = y + dy * factor;
    });
}

void QGM_FxScreenWarp::Draw() {
    const auto bend = [](float t) {
        // Leaves 0, 0.5 and 1 in place and takes 0.25 to about 0.15. The curve is flat at both
        // ends and steepest in the middle, and time plays no part in it.
        const float sine = std::sin(t * std::numbers::pi_v<float> / 2);
        return sine * sine;
    };
    DrawGrid([=](_TBPrimVertex& point) {
        point.u = bend(point.u);
        point.v = bend(point.v);
    });
}
