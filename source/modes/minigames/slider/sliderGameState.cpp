/*
 * Leads a match of sliding pictures from stage to stage and shows what the rules have decided.
 * Each step lets m_rules advance while a round is played, turns the marks it left on each player
 * into sounds, messages and changes to that seat's board, and then runs the current row of the
 * stage table. A round goes from INTRODUCTION through SHUFFLE, COUNTDOWN and PLAY to ROUNDEND and
 * back, until Introduce finds the match over. Places, points and time belong to the rules and are
 * only read here.
 */
#include "sliderGameState.h"

#include <algorithm>
#include <numeric>
#include <string>

#include "bKernel/text.h"
#include "bKernel/timer.h"
#include "bMaths/random.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "minigameFile.h"
#include "minigameTable.h"
#include "overlays/menuLook.h"
#include "pixelPoint.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"

namespace {

// m_order holds the numbers 0 to kPictures - 1 and picks rows here, so the table needs at least
// kPictures of them.
constexpr struct {
    const char* name;  // of the picture and of the robot's package
    const char* model;
} kRobots[] = {{"lindel", "lindel.obe"}, {"gorrak", "gorrak.obe"}, {"orlick", "orlick_mini.obe"},
               {"pimbly", "pimbly.obe"}, {"fennet", "fennet.obe"}, {"strunn", "strunn.obe"}};

constexpr float kPause = 2;           // before a round, and before its boards are shuffled
constexpr float kRoundEnd = 3;        // seconds
constexpr float kLeastToRead = 1.5f;  // whoever is out still taps A
constexpr float kBoxY = 50, kMessageY = 70, kPromptY = 25;

QGM_TextureResource* LoadPicture(const std::string& file) {
    return LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES2, file.c_str());
}

template <class Resource>
void Replace(Resource*& resource, Resource* next) {
    if (resource) g_resourceManager->RemoveResource(resource);
    resource = next;
}

}  // namespace

// What is made first lies on top.
QGM_SliderGameState::QGM_SliderGameState(const char* name, int variant, SG_Player_States* players,
                                         SG_Scores* scores)
    : QGM_MinigameState(name, variant, players, scores),
      m_rules(m_seats, variant),
      m_messageSet(AddHiddenSet(*m_overlayManager, "Message")),
      m_message(AddText(m_messageSet, {0, kMessageY, 0, kMenuRed})),
      m_prompt(AddText(m_messageSet, {0, kPromptY, QGM_TEXT_COLOURBUTTONS, kMenuRed}, "STR_HELP_TEXT_CONTINUE")),
      m_countdown(*m_overlayManager, m_row.announcer),
      m_clock(*m_overlayManager, {QGM_MINIGAME_MGAMES2, "soundfx"}, 30),
      m_strip(*m_overlayManager, m_seats) {
    constexpr float kGoalY = 100, kGoalSize = 60, kGoalFrame = 70;
    AddBox(m_messageSet, {0, kBoxY, 300, 150});
    m_clock.m_set->SetVisible(0);
    QGM_OverlaySet* goal = AddSet(*m_overlayManager, "Goal");
    // The picture is made before its frame and so covers it; the frame is 10 units larger and
    // shows only at the edge.
    m_goal = AddPicture(goal, nullptr, {0, kGoalY, kGoalSize, kGoalSize});
    AddPicture(goal, LoadPicture("picbox.tga"), {0, kGoalY, kGoalFrame, kGoalFrame});
    for (int seat = 0; seat < kSeats; ++seat)
        m_views[seat] = std::make_unique<QGM_SliderBoardView>(*m_overlayManager, seat, m_seats[seat]);
    SetEnvironmentMap("general\\effects", "envir01.bmp");

    std::iota(m_order.begin(), m_order.end(), 0);
    bmShuffle(m_order);
}

// The first picture is loaded here so that the goal is there during the opening pause. The first
// round wants the same one, and ShowNextPicture then leaves it alone.
void QGM_SliderGameState::Begin() {
    m_fxManager->StartEffect("YellowSwirl", nullptr, kUntilStopped, 0);
    ShowNextPicture();
    m_steps.Begin(INTRODUCTION);
}

std::span<const QGM_StepRow<QGM_SliderGameState>> QGM_SliderGameState::Rows() {
    using State = QGM_SliderGameState;
    static constexpr QGM_StepRow<State> kRows[] = {
        {INTRODUCTION, nullptr, &State::Introduce},
        {MESSAGE, nullptr, &State::AwaitMessageSeen, &State::HideMessage},
        {SHUFFLE, nullptr, &State::Shuffle},
        {COUNTDOWN, &State::RevealBoards, &State::CountDown},
        {PLAY, &State::StartClock, &State::Play},
        {ROUNDEND, &State::EndRound, &State::AwaitRoundEnd},
        {SHAREOUT, &State::ShareOut, &State::AwaitOver},
        {OVER, &State::EndRound, &State::AwaitOver}};
    return kRows;
}

// The rules move only during PLAY. Follow has to come after each step of theirs, as the next one
// clears the marks in player.now, and before m_steps.Update, where Play may leave the stage.
void QGM_SliderGameState::Step(const QGM_SeatPads& pads) {
    if (m_steps.GetStep() == PLAY) {
        m_rules.Step(pads);
        for (int seat = 0; seat < kSeats; ++seat) Follow(seat);
    }
    m_steps.Update(kStepSeconds);
}

void QGM_SliderGameState::Follow(int seat) {
    const QGM_SliderPlayer& player = m_rules.m_players[seat];
    QGM_SliderBoardView& view = *m_views[seat];
    // A board stops following the rules once its player has a place or is out; from then on
    // Celebrate or KnockOut decides what it shows.
    if (player.isIn && !player.place) view.Show(player.board, kSliderGlideSteps * kStepSeconds);
    if (player.now.slid) PlaySeatSfx("soundfx\\slidetile", seat, 0.5f);
    if (player.now.finished) {
        view.Celebrate();
        if (player.place == 1) PlaySfx("soundfx\\wingame.wav", 0.9f);
    }
    if (!player.now.out) return;
    char16_t text[64];
    bkStringSprintf16(text, std::size(text), g_strings->String("STR_SLIDER_PLAYEROUT"), seat + 1);
    // If this knockout ends the match, there is no prompt: Play then goes to OVER, which doesn't
    // wait for A.
    ShowMessage(text, !m_rules.IsOver());
    m_awaitsConfirm = true;
    view.KnockOut();
    m_strip.Dim(seat, 0.3f, 1);
}

void QGM_SliderGameState::Show(float) {
    for (int seat = 0; seat < kSeats; ++seat) m_strip.SetScore(seat, m_rules.m_players[seat].points);
    if (m_steps.GetStep() == PLAY) m_clock.Show(m_rules.GetSeconds());
}

void QGM_SliderGameState::Draw() {
    const QGM_OwnView view(kMinigameView.eye, kMinigameView.target);
    m_fxManager->DrawBackgroundFx();
}

template <class Action>
void QGM_SliderGameState::ForEachIn(Action action) {
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_rules.m_players[seat].isIn) action(*m_views[seat]);
}

// With a prompt below it the text stands at 70; alone it stands at 50, the height of the box
// itself.
void QGM_SliderGameState::ShowMessage(const char16_t* text, bool prompts) {
    m_message->SetString(text);
    m_message->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, prompts ? kMessageY : kBoxY);
    SetAlpha(m_prompt, prompts);
    m_messageSet->AlphaFade(1, 0.5f, 0);
}

void QGM_SliderGameState::HideMessage() { m_messageSet->AlphaFade(0, 0.2f, 0); }

// A knockout keeps its picture. The races begin with two of the same.
void QGM_SliderGameState::ShowNextPicture() {
    // In the races, rounds 0 and 1 give entry 0, round 2 gives 1 and round 6 gives 5, so seven
    // races get by with six pictures.
    const int picture = m_order[m_rules.IsKnockout() ? 0 : std::max(m_rules.GetRound() - 1, 0)];
    if (std::exchange(m_picture, picture) == picture) return;
    const auto& [name, model] = kRobots[picture];
    const std::string package = std::string("robots\\") + name;
    Replace(m_texture, LoadPicture(std::string("sld_") + name + ".bmp"));
    Replace(m_goalTexture, LoadPicture(std::string("completedpics\\final_") + name + ".bmp"));
    m_goal->SetTexture(m_goalTexture, 0);
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        constexpr uint32_t kFlags =
            QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT;
        auto* robot =
            g_resourceManager->AddResource(new QGM_ActorResource(PackageCRC(package), model, "breathe", kFlags));
        m_views[seat]->SetPicture(m_texture, robot);
        Replace(m_robots[seat], robot);
    }
}

// ---- The stages, in order

void QGM_SliderGameState::Introduce() {
    if (m_steps.GetTime() < kPause) return;
    if (m_rules.IsOver()) return HandBack(m_rules.GetPoints());
    // Asked after IsOver, so points are shared out only while some remain; in the later rounds
    // IsOver has already handed back the result.
    if (m_rules.IsLeftToComputers()) return m_steps.Begin(SHAREOUT);
    PrepareRound();
}

void QGM_SliderGameState::PrepareRound() {
    constexpr const char* kMessages[] = {"STR_SLIDER_PRACTICE", "STR_SLIDER_REAL_THING"};
    _TBClock clock;
    bkReadClock(&clock);
    // Seeded before BeginRound, which already shuffles the times when the computers turn back.
    bmSRand(clock.second);
    m_rules.BeginRound();
    ForEachIn([](QGM_SliderBoardView& view) { view.PutBack(); });
    ShowNextPicture();
    const bool isKnockout = m_rules.IsKnockout();
    // In a knockout the whole picture fades in now, and everybody can watch the shuffling. In a
    // race the board stays unseen until RevealBoards, and only a text tells what goes on.
    ForEachIn([=](QGM_SliderBoardView& view) { isKnockout ? view.Fade(1, 0.5f) : view.ShowShuffling(true); });
    // Only the first two rounds of a knockout have a message; kMessages has no entry for later
    // ones.
    if (!isKnockout || m_rules.GetRound() >= int(std::size(kMessages))) return m_steps.Begin(SHUFFLE);
    ShowMessage(g_strings->String(kMessages[m_rules.GetRound()]), true);
    m_steps.Begin(MESSAGE);
}

void QGM_SliderGameState::AwaitMessageSeen() {
    if (AnyPressed(QGM_BUTTON_A)) m_steps.Begin(SHUFFLE);
}

void QGM_SliderGameState::Shuffle() {
    if (m_steps.GetTime() < kPause) return;
    if (m_rules.Shuffle()) m_steps.Begin(COUNTDOWN);
    for (int seat = 0; seat < kSeats; ++seat)
        m_views[seat]->Show(m_rules.m_players[seat].board, m_rules.GetShuffleSeconds());
}

void QGM_SliderGameState::RevealBoards() {
    m_countdown.Restart();
    ForEachIn([](QGM_SliderBoardView& view) {
        view.ShowShuffling(false);
        view.Fade(1, 0.5f);
        view.ShowCursor(1, 1);
    });
}

void QGM_SliderGameState::CountDown() {
    if (m_countdown.Step()) m_steps.Begin(PLAY);
}

void QGM_SliderGameState::StartClock() {
    constexpr float kHurrySeconds = 9;
    m_awaitsConfirm = false;
    m_clock.Start({m_rules.GetRoundSeconds(), kHurrySeconds, true});
    m_clock.m_set->AlphaFade(1, 1, 0);
}

void QGM_SliderGameState::Play() {
    if (!m_rules.IsRoundOver()) return;
    // The announcer speaks only if the time ran out, not when the round was decided sooner.
    if (m_rules.GetSeconds() >= m_rules.GetRoundSeconds())
        g_speechManager->PlaySpeech(bkStringLwrCRC((std::string(m_row.announcer) + "_timeup.wav").c_str()));
    // A knockout can be over here, once fewer than two are in. After the seventh race m_round is
    // still 6, so that match goes through ROUNDEND, where it becomes 7, and Introduce hands back
    // the points.
    m_steps.Begin(m_rules.IsOver() ? OVER : ROUNDEND);
}

void QGM_SliderGameState::EndRound() {
    m_clock.Stop();
    m_clock.m_set->AlphaFade(0, 0.5f, 0);
    // Finished boards stay in sight. The places still hold here, as only the next BeginRound
    // clears them.
    for (int seat = 0; seat < kSeats; ++seat)
        if (!m_rules.m_players[seat].place) m_views[seat]->Fade(0, 0.25f);
}

// A knockout waits until it was seen who is out.
void QGM_SliderGameState::AwaitRoundEnd() {
    if (m_awaitsConfirm) {
        // A press in the first 1.5 seconds is ignored. A at 2 seconds hides the message and the
        // stage lasts until 3; A at 5 seconds ends it in the same step.
        if (m_steps.GetTime() < kLeastToRead || !AnyPressed(QGM_BUTTON_A)) return;
        m_awaitsConfirm = false;
        HideMessage();
    }
    if (m_steps.GetTime() < kRoundEnd) return;
    m_rules.EndRound();
    m_steps.Begin(INTRODUCTION);
}

void QGM_SliderGameState::ShareOut() {
    ShowMessage(g_strings->String("STR_SLIDER_CALCULATING_SCORES"), false);
    m_rules.ShareOutPoints();
}

void QGM_SliderGameState::AwaitOver() {
    if (m_steps.GetTime() >= kRoundEnd) HandBack(m_rules.GetPoints());
}
