/*
 * Runs a game on turning wheels from the flight of the camera over the countdown to the play
 * itself. In play, Step hands the pads to the rules, and Follow then lets each lane, the sounds
 * and the messages answer to what the rules have noted for its runner. Show brings the lasting
 * sounds and the strip up to date from the same runners, and Draw renders the scene from the
 * camera with the shadows. The rules know nothing of the rest.
 */
#include "wheelGameState.h"

#include <algorithm>

#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigameTable.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "wheelFile.h"

namespace {

// Can be called for each frame, because a sound that is playing goes on instead of starting again.
void Loop(QGM_SfxResource* sound, bool on) {
    if (!on)
        sound->StopSample();
    else if (!sound->IsPlaying())
        sound->PlaySfx(1, 1, 0, 1, nullptr, 0);
}

}  // namespace

QGM_WheelGameState::QGM_WheelGameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant),
      m_countdown(*m_overlayManager, m_row.announcer),
      m_hud(*m_overlayManager, m_seats, m_rules.IsRace()),
      m_shadow(LoadWheelFile<QGM_TextureResource>("cheese_shadow.tga")),
      m_rolling(LoadWheelFile<QGM_SfxResource>("soundfx\\wheelspinloop.wav")),
      m_cheers(LoadWheelFile<QGM_SfxResource>("soundfx\\winloop.wav")),
      m_sighs(LoadWheelFile<QGM_SfxResource>("soundfx\\lose.wav")) {
    constexpr float kLight[] = {1, 5, 0, 0};
    constexpr float kAmbient[] = {0.5f, 0.5f, 0.5f};
    m_lightManager->AddSun(kLight, 100, 100, 100);
    std::ranges::copy(kAmbient, m_ambientColour);
    SetEnvironmentMap("general\\mgames1", "briskoenvir01.bmp");

    constexpr uint32_t kRoomFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    LoadWheelFile<QGM_ActorResource>("models\\bwx3.obe", nullptr, kRoomFlags);
    const QGM_WheelPictures pictures = {LoadWheelFile<QGM_TextureResource>("wheel_blue_chev.gif"),
                                        LoadWheelFile<QGM_TextureResource>("wheel_blue_main.gif")};
    // Absent seats get a lane too: their wheel turns up in the scene, while the lane hides the
    // runner.
    for (int seat = 0; seat < kSeats; ++seat)
        m_lanes[seat] = std::make_unique<QGM_WheelLane>(m_rules, seat, m_seats[seat], pictures);
}

void QGM_WheelGameState::Begin() { m_steps.Begin(FLIGHT); }

std::span<const QGM_StepRow<QGM_WheelGameState>> QGM_WheelGameState::Rows() {
    using State = QGM_WheelGameState;
    // PLAY has no functions of its own here, since Step does its work directly.
    static constexpr QGM_StepRow<State> kRows[] = {
        {FLIGHT, nullptr, &State::Fly, &State::Arrive}, {COUNTDOWN, nullptr, &State::CountDown}, {PLAY}};
    return kRows;
}

void QGM_WheelGameState::Step(const QGM_SeatPads& pads) {
    m_steps.Update(kStepSeconds);
    // Until the countdown is over, the pads don't reach the rules and the lanes stand still.
    if (m_steps.GetStep() != PLAY) return;
    m_rules.Step(pads);
    // Has to follow each step of the rules: runner.now tells only of the last one, so a jump or a
    // bite would otherwise be missed or heard twice.
    for (int seat = 0; seat < kSeats; ++seat) Follow(seat);
    if (m_rules.IsDecided()) SetResult(m_rules.GetPoints());  // it counts even for those who don't wait
    if (m_rules.IsOver()) RequestShutdown();
}

void QGM_WheelGameState::Follow(int seat) {
    constexpr float kCrumbSeconds = 1;
    const QGM_WheelRunner& runner = m_rules.m_runners[seat];
    m_lanes[seat]->Step();
    if (runner.now.jumped) PlaySeatSfx("soundfx\\jump 0", seat);
    if (runner.now.gate >= 0) PlaySfx("soundfx\\mousetrip.wav");
    if (runner.now.cheese >= 0) {
        PlaySeatSfx("soundfx\\eatfood 0", seat);
        m_fxManager->StartEffect("garnocheese",
                                 std::make_unique<QGM_VectorTransformInfo>(m_lanes[seat]->GetBite().data()),
                                 kCrumbSeconds, 0);
    }
    if (!runner.now.placed) return;
    PlaySfx("soundfx\\slow_to_halt.wav");
    m_hud.ShowPlace(seat, runner.place);
    // Only those who ran out of health are dimmed, and the winner isn't, even with none left.
    if (!runner.health && runner.place > 1) m_hud.PutOut(seat);
}

void QGM_WheelGameState::Show(float) {
    // One sample serves all the runners and sounds as long as the condition holds for at least one
    // of them.
    const auto anyone = [this](auto does) { return std::ranges::any_of(m_rules.m_runners, does); };
    Loop(m_rolling, anyone([](const QGM_WheelRunner& runner) { return runner.speed > 0; }));
    Loop(m_cheers, anyone([](const QGM_WheelRunner& runner) { return runner.HasStopped() && runner.place == 1; }));
    Loop(m_sighs, anyone([](const QGM_WheelRunner& runner) { return runner.HasStopped() && runner.place > 1; }));
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        if (m_rules.IsRace())
            m_hud.ShowLap(seat, m_lanes[seat]->GetLapsDone());
        else
            m_hud.ShowHealth(seat, m_rules.m_runners[seat].health);
    }
}

void QGM_WheelGameState::Draw() {
    // Not used by name, but it lives until the end of Draw and so throughout RenderScene.
    const QGM_OwnView view(m_camera.m_eye, QGM_WheelCamera::kTarget);
    RenderScene([this] { DrawShadows(); });
}

void QGM_WheelGameState::DrawShadows() const {
    const QGM_FxBlending blending(BBLEND_ALPHA);
    // The lanes reckon the corners in the coordinates of the scene, so no object's matrix may
    // apply.
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_shadow->m_texture);
    // Shared by all lanes, which use the same texture. Declared after blending, it is destroyed
    // before it.
    QGM_FxQuadBatch batch;
    for (const auto& lane : m_lanes) lane->AddShadows(batch);
}

// ---- The stages, in order

void QGM_WheelGameState::Fly() {
    // The camera is asked first, so it moves on even in the step in which somebody presses the
    // button.
    if (!m_camera.Update(kStepSeconds) || AnyPressed(QGM_BUTTON_A)) m_steps.Begin(COUNTDOWN);
}

void QGM_WheelGameState::Arrive() {
    constexpr float kFlashSeconds = 3;
    // Needed after a full flight too: that ends at about x -393 and z 256, not behind the runners,
    // and a button can end it anywhere on the way.
    m_camera.Arrive();
    m_fxManager->StartEffect("briskoflash", nullptr, kFlashSeconds, 0);
}

void QGM_WheelGameState::CountDown() {
    if (m_countdown.Step()) m_steps.Begin(PLAY);
}
