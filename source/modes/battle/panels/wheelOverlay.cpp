/*
 * Runs a pointer round a ring of two-coloured sections and tells whose slice it is on. Reset
 * begins a spin, IncrSpin moves it once a frame, and StopSpin or StopAt starts the braking;
 * IncrSpin is still needed after that until it returns 1, and then GetWinner gives the result. The
 * pointer's angle and the ring's offset are kept apart, and their sum is the place on the ring.
 * Drawing shifts both by SpinnersMiddle, which doesn't touch the result, and also ages the flash
 * and the marker, so a call of Draw counts as a frame.
 */
#include "panels/wheelOverlay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"
#include "bMaths/random.h"
#include "core/colour.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "panels/battleTextures.h"
#include "resources/fileResources.h"

namespace {

constexpr int kSections = 6;
constexpr float kSection = 1.0f / kSections;
constexpr float kLeastBias = 0.15f, kMostBias = 0.85f;
constexpr float kBackwardSpeed = 0.25f;  // turns a second
constexpr float kStopSpeed = 0.9875f, kBrake = 0.5f, kStanding = 0.001f;
constexpr float kReadingDelay = 0.008f;  // turns that the pointer runs, beside a frame's, until a press is read

constexpr int kStepsInSection = 6;
constexpr float kInnerRadius = 0.75f, kPointerRadius = 1.16f, kPointerSize = 0.24f;  // of the ring's
constexpr uint8_t kSpinning[4] = {117, 127, 25, 127}, kStopping[4] = {117, 50, 50, 127};
constexpr int kFlashFrames = 20;

float Fraction(float turns) { return turns - std::floor(turns); }

struct Place {
    float x, y;
};
Place OnRing(float turns, float radius) {
    const float angle = turns * 2 * std::numbers::pi_v<float>;
    return {radius * std::sin(angle), radius * std::cos(angle)};
}

void Bind(const QGM_TextureResource* texture) { bdSetTexture(0, texture ? texture->m_texture : nullptr); }

}  // namespace

QGM_WoFOverlay::QGM_WoFOverlay(float x, float y, float width, float height, const QGM_BattleTextures& textures,
                               uint32_t style)
    : m_textures(textures) {
    Init(x, y, width, height, 1, 0.25f, 0.25f, 0.75f, style);
}

// ---- Spins

void QGM_WoFOverlay::Reset(float speed, int spinner) {
    // m_bias is left alone, so a change in the slices' widths lasts from spin to spin until
    // ResetBias, while a swap of their owners does not.
    m_speed = speed;
    m_spinner = spinner;
    m_offset = m_spinTime = m_markerAlpha = 0;
    m_backwards = m_inverted = m_stopping = false;
    m_angle = m_lastAngle = float(bmRand()) / 32767;
}

int QGM_WoFOverlay::IncrSpin() {
    if (m_speed == 0) return 1;
    const float seconds = g_frame.m_frameTime;
    if (m_backwards) m_offset = Fraction(m_offset + kBackwardSpeed * seconds);
    m_lastAngle = m_angle;
    m_angle = Fraction(m_angle + seconds * m_speed);
    m_spinTime += seconds;
    // The pointer has already moved at the speed from before this braking; the starting speed in
    // StopSpin allows for that.
    if (m_stopping) m_speed = std::max(m_speed - kBrake * seconds, 0.0f);
    return m_speed < kStanding;
}

// The pointer stops somewhere on the way of the last frame: nobody can aim better than that.
// It runs 0.975 turns from there, however long the frames are.
void QGM_WoFOverlay::StopSpin(int noMarker) {
    m_stopping = true;
    // With a braking of 0.5 the way is about v * v, plus v * frame / 2 because a frame moves
    // before it brakes. Taking a quarter of the frame time off v cancels the second part: at 1/60
    // second v is 0.9833, and 0.9669 + 0.0082 makes 0.975.
    m_speed = kStopSpeed - g_frame.m_frameTime / 4;
    m_angle = Fraction(m_lastAngle + Fraction(m_angle - m_lastAngle) * float(bmRand()) / 32767);
    if (!m_markerEnabled || noMarker) return;
    m_markerAngle = Fraction(m_angle - g_frame.m_frameTime - kReadingDelay);
    m_markerSize = kPointerSize;
    m_markerAlpha = 1;
}

void QGM_WoFOverlay::StopAt(float angle) {
    StopSpin(1);
    // Has to come after StopSpin, which sets a random angle. The last run begins here: from 0.2
    // the pointer comes to rest near 0.175.
    m_angle = angle;
}

int QGM_WoFOverlay::HasPassed(float angle) const {
    // Both ways are measured forwards from the last angle, so the wrap at a full turn does no
    // harm: between 0.95 and 0.05, 0.02 is passed (0.07 <= 0.1) and 0.9 is not (0.95).
    return Fraction(angle - m_lastAngle) <= Fraction(m_angle - m_lastAngle);
}

int QGM_WoFOverlay::GetWinner() const {
    // At 0.3 with an even bias, 0.3 - 0.1667 = 0.1333 is more than 0.0833: the second slice, so
    // the winner is 1, or 0 once the owners are swapped.
    const bool onSecondSlice = std::fmod(Fraction(m_angle + m_offset), kSection) > m_bias * kSection;
    return m_inverted != onSecondSlice;
}

void QGM_WoFOverlay::ChangeBias(float towards) {
    // Goes half the way each time, within limits that keep both slices on the ring: towards 1, 0.5
    // becomes 0.75 and then 0.85 instead of 0.875.
    m_bias = std::clamp(std::lerp(m_bias, towards, 0.5f), kLeastBias, kMostBias);
}

int QGM_WoFOverlay::InvertBias() {
    m_inverted = !m_inverted;
    return GetWinner();
}

// ---- Drawing

// Of a section's part that belongs to the one who turns the wheel. It stands at the top.
float QGM_WoFOverlay::SpinnersMiddle() const {
    return (m_spinner == 0 ? m_bias / 2 : m_bias + (1 - m_bias) / 2) * kSection;
}

void QGM_WoFOverlay::Draw(float alpha) {
    const QGM_RenderStates states({{BRENDERSTATE_WRAP, BWRAP_CLAMP}});
    if (++m_flashFrame > kFlashFrames) m_flashFrame = 0;
    for (int slice : {1 - m_spinner, m_spinner}) {
        for (int section = 0; section < kSections; ++section) DrawSlice(section, slice, alpha);
    }
    DrawPointer(m_angle, kPointerSize, m_stopping ? kStopping : kSpinning);
    if (m_markerAlpha > 0) DrawMarker(alpha);
}

void QGM_WoFOverlay::DrawSlice(int section, int slice, float alpha) const {
    const bool isSpinners = slice == m_spinner;
    Bind(m_textures.BattleTexture(isSpinners ? QGM_BT_OWNSLICE : QGM_BT_OTHERSLICE));

    const float pointer = Fraction(m_angle + m_offset) * kSections;
    // The same test as in GetWinner, but it asks for the slice and not for its owner, so
    // m_inverted stays out of it.
    const bool isUnderPointer = int(pointer) == section && (pointer - std::floor(pointer) > m_bias) == slice;
    float brightness = isUnderPointer ? 2 : 1;
    if (m_flash && isSpinners && m_spinner == 0)
        brightness = m_flashFrame > kFlashFrames / 2 ? 2 / (1 + float(m_flashFrame) / 50) : 2;
    // The owner decides the colour: team 1 gets the overlay's own, team 0 the same with red and
    // blue exchanged.
    const int team = slice ^ int(m_inverted);
    const float r = GetInfoIdx(QGM_INFO_COLOUR, 0), g = GetInfoIdx(QGM_INFO_COLOUR, 1),
                b = GetInfoIdx(QGM_INFO_COLOUR, 2);
    const QGM_Colour colour = MakeColour(brightness * (team == 1 ? r : b), brightness * g,
                                         brightness * (team == 1 ? b : r), alpha * (isSpinners ? 0.86f : 0.63f));

    const float start = (float(section) + (slice ? m_bias : 0)) * kSection - SpinnersMiddle() - m_offset;
    const float width = (slice ? 1 - m_bias : m_bias) * kSection;
    _TBPrimVertex band[2 * (kStepsInSection + 1)];
    for (int i = 0; i < int(std::size(band)); ++i) {
        const float way = float(i / 2) / kStepsInSection;
        // Points alternate between the inner and the outer edge, seven pairs for the six steps.
        const auto [x, y] = OnRing(start + way * width, m_halfHeight * (i % 2 ? 1 : kInnerRadius));
        band[i] = {.x = x,
                   .y = y,
                   .r = colour.r,
                   .g = colour.g,
                   .b = colour.b,
                   .a = colour.a,
                   .u = way,
                   .v = float(i % 2 == 0)};
    }
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, band, int(std::size(band)));
}

// A square that shows one side to the centre.
void QGM_WoFOverlay::DrawPointer(float angle, float size, const uint8_t (&colour)[4]) const {
    Bind(m_textures.BattleTexture(QGM_BT_POINTER));
    const float turns = angle - SpinnersMiddle();
    const auto [middleX, middleY] = OnRing(turns, kPointerRadius * m_halfHeight);
    _TBPrimVertex corners[4];
    constexpr float kCorners[4] = {-0.125f, -0.375f, 0.125f,
                                   0.375f};  // top left, bottom left, top right, bottom right
    for (int i = 0; i < 4; ++i) {
        const auto [x, y] = OnRing(turns + kCorners[i], size * m_halfHeight);
        corners[i] = {.x = middleX + x,
                      .y = middleY + y,
                      .r = colour[0],
                      .g = colour[1],
                      .b = colour[2],
                      .a = colour[3],
                      .u = float(i / 2),
                      .v = float(i % 2)};
    }
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

void QGM_WoFOverlay::DrawMarker(float alpha) {
    const uint8_t colour[4] = {kSpinning[0], kSpinning[1], kSpinning[2], ColourByte(alpha * m_markerAlpha, 128)};
    DrawPointer(m_markerAngle, m_markerSize, colour);
    m_markerSize *= 1.05f;
    m_markerAlpha *= 0.9f;
}
