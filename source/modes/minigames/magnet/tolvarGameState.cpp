/*
 * Runs one round of the magnet game and ties the rules to the models, lanes, overlays and sounds.
 * Each step goes to the rules first, which leave what has just happened to a seat in its player's
 * now; sounds, rumble, robot icons and barriers then follow from that. The stages lead from a
 * short wait through the countdown and play to the results. The rules are stepped in all of them,
 * so steam and lasers already work before anyone may pull.
 */
#include "tolvarGameState.h"

#include <algorithm>

#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigameFile.h"
#include "minigameTable.h"
#include "pixelPoint.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"

constexpr float kStripY = -180, kClockY = -132;

QGM_TolvarGameState::QGM_TolvarGameState(const char* name, int variant, SG_Player_States* players,
                                         SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant),
      m_countdown(*m_overlayManager, m_row.announcer),
      m_hud(*m_overlayManager, m_seats),
      m_strip(*m_overlayManager, m_seats, kStripY),
      m_clock(*m_overlayManager, {QGM_MINIGAME_TOLVAR, "sfx", "textures\\"}, kClockY),
      m_lanes(m_seats),
      m_hum(LoadMinigameFile<QGM_SfxResource>(QGM_MINIGAME_TOLVAR, "sfx\\tolvarmagnt loop.wav")) {
    constexpr float kLights[][4] = {{1, 0, -1, 1}, {-1, -1, -1, 1}, {0, 1, -1, 1}};
    for (const auto& direction : kLights) m_lightManager->AddSun(direction, 40, 40, 40);
    // Seats that don't play keep a null pair, which is why every loop over m_pairs tests for one.
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) m_pairs[seat] = std::make_unique<QGM_TolvarPair>(seat);
}

void QGM_TolvarGameState::Begin() {
    for (int seat = 0; seat < kSeats; ++seat) PlaceBarrier(seat);
    m_steps.Begin(WAIT);
}

std::span<const QGM_StepRow<QGM_TolvarGameState>> QGM_TolvarGameState::Rows() {
    using State = QGM_TolvarGameState;
    // The first function of a row sets its stage up, the second watches for its end. WAIT and
    // COUNTDOWN have nothing to set up.
    static constexpr QGM_StepRow<State> kRows[] = {{WAIT, nullptr, &State::Wait},
                                                   {COUNTDOWN, nullptr, &State::CountDown},
                                                   {PLAY, &State::Start, &State::Play},
                                                   {RESULTS, &State::ShowResults, &State::AwaitResultsSeen}};
    return kRows;
}

void QGM_TolvarGameState::Step(const QGM_SeatPads& pads) {
    // The rules clear and refill each player's now, so Follow must run after them in the same
    // step, or events are lost.
    m_rules.Step(pads);
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_pairs[seat]) Follow(seat);
    if (!m_rules.IsMaze() && m_rules.BarrierStarts()) PlaySfx("sfx\\laserbarrier start.wav");
    // Comes last, so that Play already sees a round that has ended in this step.
    m_steps.Update(kStepSeconds);
}

void QGM_TolvarGameState::Follow(int seat) {
    const QGM_TolvarPlayer& player = m_rules.m_players[seat];
    const auto& now = player.now;
    m_pairs[seat]->Step(player, m_rules.IsMaze());
    if (now.steam) PlaySfx("sfx\\jetsteam.wav");
    if (now.hit) {
        PlaySfx(bmRand() & 1 ? "sfx\\orlickhit01.wav" : "sfx\\orlickhit02.wav");
        if (!m_seats[seat].isAI) m_fxManager->StartRumbleEffect("stomprumble", seat);
    }
    // The rules have moved the player on to the next layout by now, so the barrier lands in its
    // new row.
    if (now.newLayout) PlaceBarrier(seat);
    if (!now.robotDown) return;
    // The count already includes the robot that has just come down.
    m_hud.TakeRobot(seat, player.robots);
    // The place is set together with the last robot, so it tells the finish from any robot before
    // it.
    PlaySfx(player.place ? "pressstart.wav" : "sfx\\win game.wav");
    if (player.place) m_pairs[seat]->Cheer();
}

// From its left emitter to the right one. An effect may not start; the laser hits all the same.
void QGM_TolvarGameState::PlaceBarrier(int seat) {
    if (m_rules.IsMaze() || !m_seats[seat].plays) return;
    // A new layout replaces the barrier; without this the old one would go on showing in its
    // former row.
    if (m_barriers[seat]) m_fxManager->StopEffect(m_barriers[seat]);
    // Layout 0 has its barrier in row 7, so y is 220 - 24 * 7.5 = 40.
    const float y = TolvarRowMiddle(g_tolvarFields[m_rules.m_players[seat].layout].barrierRow);
    float acrossTheLane[4];
    bmQuatYRotation(acrossTheLane, -3.14159265f / 2);
    m_barriers[seat] =
        m_fxManager->StartEffect("TolvarBarrier",
                                 std::make_unique<QGM_VectorTransformInfo>(
                                     PointAtPixel(TolvarLaneLeft(seat) + kTolvarCell / 2, y).data(), acrossTheLane),
                                 kUntilStopped, 0);
    if (m_barriers[seat]) m_barriers[seat]->m_flags |= QGM_FX_KINDSWITCH;
}

void QGM_TolvarGameState::Show(float seconds) {
    m_seconds += seconds;
    // The effect runs on through the round and is just enabled and disabled, in time with the
    // laser that hits.
    for (QGM_FxInstance* barrier : m_barriers)
        if (barrier) barrier->m_enabled = m_rules.IsBarrierOn();
    if (m_steps.GetStep() == PLAY) m_clock.Show(m_rules.GetSeconds());
    Hum();
}

// The more magnets pull, the louder.
void QGM_TolvarGameState::Hum() {
    const auto pulling = std::ranges::count_if(m_pairs, [](const auto& pair) { return pair && pair->IsPulling(); });
    if (!pulling) return m_hum->StopSample();
    // Started only when it is silent, or the loop would begin again in each call.
    if (!m_hum->IsPlaying()) m_hum->PlaySfx(1, 1, 0, 1, nullptr, 0);
    // One magnet gives a sixth of the volume, all four give two thirds.
    m_hum->SetChannelVolume(float(pulling) / 6);
}

void QGM_TolvarGameState::Draw() {
    m_lanes.DrawBackdrop();
    m_lanes.DrawLevel(m_rules, m_seconds);
    {
        // The view is held for this block alone, so the mask below is drawn without it.
        const QGM_OwnView view(kMinigameView.eye, kMinigameView.target);
        RenderScene([] {});
        for (const auto& pair : m_pairs)
            if (pair) pair->Draw();
    }
    // Must come after the models, since it covers them as well as the lanes.
    m_lanes.DrawBackdropMask();
}

// ---- The stages, in order

void QGM_TolvarGameState::Wait() {
    constexpr float kSeconds = 2;
    if (m_steps.GetTime() >= kSeconds) m_steps.Begin(COUNTDOWN);
}

void QGM_TolvarGameState::CountDown() {
    if (m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_TolvarGameState::Start() {
    constexpr float kHurrySeconds = 10;
    m_rules.Start();
    m_clock.Start({QGM_TolvarRules::kSeconds, kHurrySeconds});
}

void QGM_TolvarGameState::Play() {
    if (m_rules.IsOver()) m_steps.Begin(RESULTS);
}

// Who is late when the time is up has no place.
void QGM_TolvarGameState::ShowResults() {
    m_clock.Stop();
    // If the round ended before its time, three of four players have a place and the one left over
    // is fourth. With fewer players all of them must finish, so nobody is left over.
    const bool isTimeUp = m_rules.GetSeconds() >= QGM_TolvarRules::kSeconds;
    for (int seat = 0; seat < kSeats; ++seat) {
        const int place = m_rules.m_players[seat].place;
        if (m_seats[seat].plays && (place || !isTimeUp)) m_hud.ShowPlace(seat, place ? place : kSeats);
    }
}

void QGM_TolvarGameState::AwaitResultsSeen() {
    constexpr float kSeen = 250 * kStepSeconds, kEnd = 500 * kStepSeconds;
    const float time = m_steps.GetTime();
    // True just in the step that crosses the mark, so the fade isn't started again in each later
    // step.
    if (time < kSeen && time + kStepSeconds >= kSeen) m_hud.HidePlaces();
    if (time >= kEnd) HandBack(m_rules.GetPoints());
}
