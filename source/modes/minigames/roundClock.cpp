/*
 * Turns the seconds that a game passes in into a picture and a sound; the clock measures no time
 * itself. Start stores the round and begins the ticking, Show hands the share that has passed to
 * the subclass's Fill and calls Hurry once near the end, and Stop silences both sounds. The bar
 * shows the share as a horizontal scale, the ring as a number of filled segments.
 */
#include "roundClock.h"

#include <algorithm>
#include <string>

#include "minigameFile.h"
#include "overlays/pieces.h"
#include "overlays/shapeOverlay.h"
#include "resources/fileResources.h"
#include "sound/sfxResource.h"

namespace {

constexpr float kVolume = 0.8f;
constexpr float kBlinkSeconds = 0.4f;
constexpr float kRingRadius = 30;
constexpr float kBarWidth = 450, kBarHeight = 22;

QGM_TextureResource* LoadPicture(const QGM_ClockFiles& files, const char* name) {
    return LoadMinigameFile<QGM_TextureResource>(files.package, (std::string(files.pictures) + name).c_str());
}

// Without a sound folder this gives NULL, which Loop and Silence both accept.
QGM_SfxResource* LoadSound(const QGM_ClockFiles& files, const char* name) {
    if (!files.sounds) return nullptr;
    return LoadMinigameFile<QGM_SfxResource>(files.package, (std::string(files.sounds) + "\\" + name).c_str());
}

void Loop(QGM_SfxResource* sound) {
    if (sound) sound->PlaySfx(kVolume, 1, 0, 1, nullptr, 0);
}

void Silence(QGM_SfxResource* sound) {
    if (sound) sound->StopSample();
}

}  // namespace

QGM_RoundClock::QGM_RoundClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files)
    : m_set(AddSet(manager, "Clock")),
      m_tick(LoadSound(files, "ticktocloop.wav")),
      m_hurry(LoadSound(files, "countdown.wav")) {}

void QGM_RoundClock::Start(const QGM_ClockRound& round) {
    m_round = round;
    m_runs = true;
    m_hurries = false;
    m_set->SetInfo(QGM_INFO_COLOUR, 1.0f, 1.0f, 1.0f, 1.0f);
    Loop(m_tick);
}

void QGM_RoundClock::Show(float seconds) {
    // In a round of 30 seconds that hurries for 9, 15 seconds give a share of 0.5, and Hurry comes
    // once 21 are passed. The length is a divisor and must not be 0; the default of 1 serves until
    // the first Start.
    Fill(std::clamp(seconds / m_round.seconds, 0.0f, 1.0f));
    if (m_runs && !m_hurries && seconds > m_round.seconds - m_round.hurrySeconds) Hurry();
}

void QGM_RoundClock::Hurry() {
    // Keeps Show from starting the loop and the blinking again at each call.
    m_hurries = true;
    Silence(m_tick);
    Loop(m_hurry);
    if (m_round.blinks)
        m_set->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0.0f, kBlinkSeconds, 0.0f, 0, QGM_TASK_PINGPONG);
}

void QGM_RoundClock::Stop() {
    m_runs = false;
    Silence(m_tick);
    Silence(m_hurry);
    // The blinking moves the set's alpha, so it is set back to full.
    m_set->SetInfo(QGM_INFO_COLOUR, 1.0f, 1.0f, 1.0f, 1.0f);
}

// ---- Bar

QGM_BarClock::QGM_BarClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files, float y)
    : QGM_RoundClock(manager, files) {
    constexpr float kHeight = 30, kCap = 200, kMiddle = 336;
    const auto add = [&](const char* file, const QGM_PictureRow& row) {
        return AddPicture(m_set, LoadPicture(files, file), row);
    };
    add("time_border1.tga", {-kCap, y, 0, kHeight});
    add("time_border2.tga", {kCap, y, 0, kHeight});
    add("time_border3.tga", {0, y, kMiddle, kHeight});
    // It hangs at its left end, x = -225, so that scaling makes it grow to the right: a share of
    // 0.5 reaches x = 0.
    m_bar = add("bluetimer.bmp", {-kBarWidth / 2, y, kBarWidth, kBarHeight, kUntinted, kFromLeft});
    add("back_yellow.bmp", {0, y, kBarWidth, kHeight - 5});
    // Named with its class, since a virtual call from a constructor goes no further than this
    // class anyway.
    QGM_BarClock::Fill(0);
}

void QGM_BarClock::Fill(float share) { m_bar->SetInfoIdx(QGM_INFO_SCALE, QGM_X, share); }

// ---- Ring

// The rings stand at the set's origin, and the set at its place.
QGM_RingClock::QGM_RingClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files, int segments, float y)
    : QGM_RoundClock(manager, files), m_segments(segments) {
    const auto add = [&](const char* file, int filled) {
        return m_set->AddOverlay(new QGM_CircleTextureOverlay(
            0, 0, kRingRadius, m_segments, filled, LoadPicture(files, file), 1, 1, 1, 1, QGM_STYLE_BLENDED));
    };
    m_ring = add("timer_on.tga", 0);
    add("timer_off.tga", m_segments);
    m_set->SetInfo(QGM_INFO_POSITION, 0.0f, y, 0.0f, 0.0f);
}

// Rounded down: of 30 segments a share of 0.5 fills 15, and 0.99 fills 29.
void QGM_RingClock::Fill(float share) { m_ring->SetNoOfSegmentsFilled(int(share * m_segments)); }
