/*
 * Edits the values of one rumble, draws the strength they give over time and plays them on the
 * first pad. The rows of m_list change m_rumble in place, so the graph and the next play both work
 * from the new values. The curve is this code's own sum: StrengthAt builds the rise, the level
 * part and the fall, and Styled lays the waveform over them. A play starts m_playClock, which
 * drawing, not updating, moves on.
 */
#include "rumbleEditor.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "bDisplay/texture.h"
#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/screenSpace.h"
#include "debug/debugDisplay.h"

namespace {

constexpr int kStrongest = 32767;
constexpr int kStep = 100;  // of the strength, and milliseconds
// Indexed by r.style itself, so the order has to follow the engine's style numbers.
constexpr const char* kStyles[] = {"SMOOTH", "ABSSIN", "SQUARE", "SAWTOOTH", "RANDOM"};

// Percent that two parts of a rumble share: the other gives way.
void ChangeShare(int& share, int& other, int change) {
    // Keeps the sum of both at 100 or less, so that the fall in StrengthAt can't turn negative.
    // From 60 and 40, a step up gives 61 and 39; a step back gives 60 and 39, as nothing is handed
    // back.
    share = std::clamp(share + change, 0, 100);
    other = std::min(other, 100 - share);
}

// The rows keep references to r, which must outlive the list that holds them. Duration stops at 1
// because StrengthAt divides by it: ten steps down from 1001 give exactly 1.
std::vector<QGM_DebugRow> Rows(_TBRumbleBatchEffect& r) {
    return {
        {[&r] { return FormatText("Amplitude: %.2f", double(r.strength) / kStrongest); },
         [&r](int step) { r.strength = std::clamp(r.strength + kStep * step, 0, kStrongest); }, true},
        {[&r] { return FormatText("Duration:  %.2f secs", r.duration / 1000.0); },
         [&r](int step) { r.duration = std::max(r.duration + kStep * step, 1); }, true},
        {[&r] { return FormatText("Attack:    %d", r.attack); },
         [&r](int step) { ChangeShare(r.attack, r.sustain, step); }, true},
        {[&r] { return FormatText("Sustain:   %d", r.sustain); },
         [&r](int step) { ChangeShare(r.sustain, r.attack, step); }, true},
        {[&r] { return FormatText("Delay:     %.2f secs", r.delay / 1000.0); },
         [&r](int step) { r.delay = std::max(r.delay + kStep * step, 0); }, true},
        {[&r] { return FormatText("Style:     %s", kStyles[r.style]); },
         [&r](int step) { r.style = Wrapped(r.style + step, int(std::size(kStyles))); }},
    };
}

float Styled(int style, float strength, float progress) {
    constexpr float kCycles = 5;
    // Five waves fit into the duration, whatever its length. At progress 0.25, cycle is 0.25 too:
    // the triangle gives half the strength, the sine about 0.71 of it and the pulse nothing.
    const float cycle = std::fmod(kCycles * progress, 1.0f);
    switch (style) {
        case BRUMBLE_SINE: return strength * std::abs(std::sin(std::numbers::pi_v<float> * cycle));
        case BRUMBLE_PULSE: return cycle > 0.5f ? strength : 0;
        case BRUMBLE_TRIANGLE: return strength * 2 * std::min(cycle, 1 - cycle);
        case BRUMBLE_RANDOM: return strength * bmRandShare();
        default: return strength;
    }
}

struct Point {
    float x, y;
};

void DrawLines(std::span<const Point> points, QGM_Colour colour) {
    std::vector<_TBPrimVertex> vertices;
    for (const auto& [x, y] : points)
        vertices.push_back({.x = x, .y = y, .r = colour.r, .g = colour.g, .b = colour.b, .a = colour.a});
    bdDrawPrimitive(BPRIMKIND_LINESTRIP, vertices.data(), int(vertices.size()));
}

}  // namespace

QGM_RumbleEditor::QGM_RumbleEditor(const char* name)
    : QGM_ResourceGameState(name), m_list(-200, -20, 200, Rows(m_rumble)) {}

void QGM_RumbleEditor::Update() {
    QGM_ResourceGameState::Update();
    if (m_paused) return;
    m_list.Update();
    if (IsPressed(QGM_BUTTON_A)) PlayRumbleEffect();
}

void QGM_RumbleEditor::PlayRumbleEffect() {
    const auto& [device, strength, duration, attack, sustain, delay, style] = m_rumble;
    m_playClock = 0;
    // Taken at the press, so later edits change the curve but not the pace of the running marker.
    m_playLength = float(duration + delay) / 1000;
    g_controller[0].AddRumble(strength, duration, attack, sustain, delay, style);
}

void QGM_RumbleEditor::Draw() {
    DrawRumbleGraph();
    Print(-200, 200, {120, 120, 120}, "Rumble Editor");
    m_list.Draw();
}

float QGM_RumbleEditor::StrengthAt(float milliseconds) const {
    const auto& [device, strength, duration, attack, sustain, delay, style] = m_rumble;
    // Past this line progress is above 0, so an attack of 0 skips the rise and nothing is divided
    // by 0.
    if (milliseconds <= float(delay)) return 0;
    const float progress = (milliseconds - float(delay)) / float(duration);
    const float rise = float(attack) / 100, fall = float(100 - attack - sustain) / 100;
    const float full = float(strength) / kStrongest;
    if (progress < rise) return Styled(style, full * progress / rise, progress);
    // With attack 20 and sustain 50 the fall takes the last 0.3, so progress 0.85 gives half of
    // full. With 0 and 0 it takes the whole duration.
    if (progress > 1 - fall) return Styled(style, full * (1 - progress) / fall, progress);
    return Styled(style, full, progress);
}

void QGM_RumbleEditor::DrawRumbleGraph() {
    constexpr float kLeft = -200, kWidth = 400, kHeight = 100, kBeyond = 10;
    constexpr int kSamples = 200;  // enough to see every swing
    const QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawLines(std::array<Point, 3>{{{kLeft + kWidth, 0}, {kLeft, 0}, {kLeft, kHeight}}}, {128, 128, 128, 128});

    if (m_playClock >= 0) {
        m_playClock += g_frame.m_frameTime;
        const float x = kLeft + kWidth * m_playClock / m_playLength;
        DrawLines(std::array<Point, 2>{{{x, -kBeyond}, {x, kHeight + kBeyond}}}, {0, 0, 128, 128});
        // The marker has been drawn by now, so its last frame may lie a little beyond the right
        // end.
        if (m_playClock > m_playLength) m_playClock = -1;
    }

    const float length = float(m_rumble.duration + m_rumble.delay);
    std::vector<Point> curve;
    for (int i = 0; i <= kSamples; ++i) {
        const float share = float(i) / kSamples;
        curve.push_back({kLeft + kWidth * share, kHeight * StrengthAt(length * share)});
    }
    DrawLines(curve, {128, 0, 64, 128});
}
