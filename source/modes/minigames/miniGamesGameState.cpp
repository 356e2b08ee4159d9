/*
 * Leads through an evening by a table of steps, each with a function for its beginning, one for
 * while it lasts and for some a last one. After the title come choice, instructions, game, results
 * and standings, and then the choice again until the rounds are used up; with a single game the
 * evening starts at the instructions and returns there. The game is a state of its own that writes
 * into m_scores through a pointer, so this state has to outlive it. Without valid scores the game
 * is either restarted or the evening is given up.
 */
#include "miniGamesGameState.h"

#include <algorithm>
#include <utility>

#include "bKernel/text.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/transformInfo.h"
#include "minigameTable.h"
#include "overlays/loadingScreen.h"
#include "overlays/pieces.h"
#include "pixelPoint.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"

namespace {

constexpr float kTitleSeconds = 4;
// WantCharacter picks from these by the number of a seat's character, so their order counts and
// not just their length.
constexpr QGM_ECharacter kPackages[] = {QGM_CHAR_SAZZO, QGM_CHAR_HALDEN, QGM_CHAR_PIKKEL, QGM_CHAR_LORNA};
static_assert(std::size(kPackages) == kMinigamePlayers);

bool IsAccepted() {
    if (!AnyPressed(QGM_BUTTON_A)) return false;
    PlayPresetSfx(QGM_SFX_SELECT);
    return true;
}

// Who still hammers the button of the last game shall see the results, too.
void AwaitCalmHands() {
    constexpr float kSeconds = 1;
    for (QGM_Controller& pad : g_controller) pad.IgnoreButton(QGM_BUTTON_A, kSeconds);
}

}  // namespace

std::span<const QGM_StepRow<QGM_MiniGamesGameState>> QGM_MiniGamesGameState::Rows() {
    using M = QGM_MiniGamesGameState;
    // Results have no last function, because the standings use the same board and hide it when
    // they end.
    static constexpr QGM_StepRow<M> kRows[] = {
        {TITLE, &M::ShowTitle, &M::AwaitTitle, &M::LeaveTitle},
        {CHOICE, &M::OpenRing, &M::Choose, &M::CloseRing},
        {INSTRUCTIONS, &M::Explain, &M::AwaitStart, &M::EndExplaining},
        {GAME, &M::Play, &M::TakeResult},
        {RESULTS, &M::ShowResults, &M::AwaitResultsSeen},
        {STANDINGS, &M::ShowStandings, &M::AwaitStandingsSeen, &M::HideStandings}};
    return kRows;
}

// What is made first lies on top.
QGM_MiniGamesGameState::QGM_MiniGamesGameState(const char* name, SG_Player_States* players, int onlyGame)
    : QGM_ResourceGameState(name, QGM_STATE_MINIGAME),
      m_players(players),
      m_seats(SeatsOf(*players)),
      m_onlyGame(onlyGame),
      m_splash(g_resourceManager->AddResource(
          new QGM_SplashResource(PackageCRC(SplashPackageName(QGM_SPLASH_MINIGAMES)), "minigame_tournament.bmp"))),
      m_titleSet(AddSet(*m_overlayManager, "Title")),
      m_ring(*m_overlayManager),
      m_instructions(*m_overlayManager, m_seats),
      m_board(*m_overlayManager, m_seats) {
    // A pause is possible only while the ring is open: OpenRing allows it and CloseRing forbids it
    // again.
    EnablePause(0);
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
    // Turn takes a distance, as in Choose, so the number counts from the place where the ring
    // begins.
    if (onlyGame != kAnyGame) m_ring.Turn(onlyGame);
}

int QGM_MiniGamesGameState::Activate() {
    constexpr float kFadeOut = 0.5f, kFadeIn = 2.5f;
    QGM_ResourceGameState::Activate();
    // Begins only if no step has been taken yet. When the state comes back after a game, the step
    // is still GAME and has to stay so for TakeResult to find the scores.
    if (m_steps.GetStep() < 0) m_steps.Begin(m_onlyGame == kAnyGame ? TITLE : INSTRUCTIONS);
    WantOwnPackages();
    g_musicManager->SetCurrentTrack("minigame_menu.wav", kFadeOut, kFadeIn, 255);
    return 1;
}

void QGM_MiniGamesGameState::WantOwnPackages() const {
    g_packageManager->SetPackagePriority(kMinigameIcons, QGM_PRIORITY_NEEDED);
    for (const QGM_EMiscPackage package : {QGM_MISC_FRONTEND, QGM_MISC_PLAYERICONS})
        g_packageManager->SetMiscPackagePriority(package, QGM_PRIORITY_NEEDED);
}

void QGM_MiniGamesGameState::Update() {
    QGM_ResourceGameState::Update();
    if (!m_paused) m_steps.Update(g_frame.m_frameTime);
}

void QGM_MiniGamesGameState::Draw() {
    const QGM_OwnView view(kMinigameView.eye, kMinigameView.target);
    m_fxManager->DrawBackgroundFx();
    const int step = m_steps.GetStep();
    if (step == TITLE) m_splash->Draw();
    if ((step == RESULTS || step == STANDINGS) && m_board.GetWinner())
        SetupShadowProjectorForActor(m_board.GetWinner());
}

// ---- The steps, in order

void QGM_MiniGamesGameState::ShowTitle() {
    g_packageManager->SetSplashPackagePriority(QGM_SPLASH_MINIGAMES, QGM_PRIORITY_NEEDED);
    g_loadingScreen->HideLoading();
    auto* title = AddText(m_titleSet, {0, -350, QGM_TEXT_SHADOW, kUntinted, 1.15f, 1.15f},
                          "STR_MINIGAMES_TOURNAMENT_TOURNAMENT");
    // The slide from -350 to -150 takes two of the title's four seconds; then it stands still.
    title->AlterToIdx(QGM_INFO_POSITION, QGM_Y, -150, 2, 0, 0, QGM_TASK_EASEOUT);
}

void QGM_MiniGamesGameState::AwaitTitle() {
    // Four seconds are the least; slow loading makes the title stay longer.
    if (m_timer > kTitleSeconds && g_packageManager->FinishedLoading()) m_steps.Begin(CHOICE);
}

void QGM_MiniGamesGameState::LeaveTitle() {
    g_packageManager->SetSplashPackagePriority(QGM_SPLASH_MINIGAMES, QGM_PRIORITY_NOTNEEDED);
    m_titleSet->AlphaFade(0, 0.2f, 0);
}

void QGM_MiniGamesGameState::OpenRing() {
    m_ring.Open(m_roundsPlayed + 1);
    EnablePause(1);
}

void QGM_MiniGamesGameState::Choose() {
    // Right wins if both are pressed. A button A in the same picture already counts for the game
    // that the ring has just turned to.
    const int way = AnyPressed(QGM_BUTTON_RIGHT) ? 1 : AnyPressed(QGM_BUTTON_LEFT) ? -1 : 0;
    if (way) {
        PlayPresetSfx(QGM_SFX_MOVE);
        m_ring.Turn(way);
    }
    if (!AnyPressed(QGM_BUTTON_A)) return;
    const bool open = IsMinigameOpen(m_ring.GetGame());
    PlayPresetSfx(open ? QGM_SFX_SELECT : QGM_SFX_BACK);
    // A game that is not open only gives the other sound, and the ring stays.
    if (open) m_steps.Begin(INSTRUCTIONS);
}

void QGM_MiniGamesGameState::CloseRing() {
    m_ring.Close();
    EnablePause(0);
}

// The game loads while the players read.
void QGM_MiniGamesGameState::Explain() {
    const int game = m_ring.GetGame();
    m_instructions.Show(game, m_ring.GetIcon());
    g_speechManager->PlaySpeech(bkStringLwrCRC(g_minigameVariants[game].spokenTitle));
    // Medium is enough here, as the game itself asks for the same packages as needed once it is
    // activated.
    WantMinigamePackages(game, QGM_PRIORITY_MEDIUM);
}

void QGM_MiniGamesGameState::AwaitStart() {
    const bool ready = g_packageManager->FinishedLoading();
    if (ready) m_instructions.ShowPrompt();
    // Readiness is asked first, since IsAccepted plays its sound as soon as it sees the button,
    // even if the game could not start yet.
    if (ready && IsAccepted()) return m_steps.Begin(GAME);
    if (!AnyPressed(QGM_BUTTON_B)) return;
    PlayPresetSfx(QGM_SFX_BACK);
    WantMinigamePackages(m_ring.GetGame(), QGM_PRIORITY_NOTNEEDED);
    // A single game has no ring to go back to, so leaving its instructions ends the evening.
    if (m_onlyGame == kAnyGame)
        m_steps.Begin(CHOICE);
    else
        RequestShutdown();
}

void QGM_MiniGamesGameState::EndExplaining() { m_instructions.Hide(); }

void QGM_MiniGamesGameState::Play() {
    BuildMinigame(m_ring.GetGame(), m_players, &m_scores);
    // The last round's scores would otherwise still be valid, and TakeResult would count them
    // again if this game were broken off.
    m_scores = {};
}

// Comes to its turn when the game has gone.
void QGM_MiniGamesGameState::TakeResult() {
    if (m_scores.valid) {
        // Asked again in each picture until the winner's model is there; the scores stay valid
        // meanwhile.
        WantCharacter(RankSeats(m_seats, Points()), QGM_PRIORITY_NEEDED);
        if (g_packageManager->FinishedLoadingNeeded()) m_steps.Begin(RESULTS);
    } else if (std::exchange(m_players->restart, 0)) {
        // Reading the request has also cleared it, so it restarts the game once. The round is not
        // counted, since only ShowResults does that.
        m_steps.Begin(GAME);
    } else {
        m_players->abandoned = 1;
        RequestShutdown();
    }
}

QGM_PerSeat<int> QGM_MiniGamesGameState::Points() const {
    QGM_PerSeat<int> points;
    std::ranges::copy(m_scores.points, points.begin());
    return points;
}

// All who share the first place have won the round. Who leads the evening then is loaded while they are looked at.
void QGM_MiniGamesGameState::ShowResults() {
    AwaitCalmHands();
    const QGM_Ranking ranking = RankSeats(m_seats, Points());
    // Counted before the standings, whose IsOver compares this number with the rounds agreed on.
    ++m_roundsPlayed;
    // The leaders stand first in the ranking: if seats 1 and 3 share the first place, both get a
    // round.
    for (int i = 0; i < ranking.leaders; ++i) ++m_roundsWon[ranking.seats[i]];
    // The first seat has the most points, so if it has none, nobody has.
    const bool anyPoints = Points()[ranking.seats[0]] > 0;
    m_board.Show(g_strings->String(anyPoints ? "STR_MINIGAMES_MASTER_RESULTS" : "STR_MINIGAMES_MASTER_NOPOINTS"),
                 ranking, Points(), {"STR_MINIGAMES_POINT", "STR_MINIGAMES_POINTS"});
    WantCharacter(RankSeats(m_seats, m_roundsWon), QGM_PRIORITY_NEEDED);
}

void QGM_MiniGamesGameState::AwaitResultsSeen() {
    if (IsAccepted()) m_steps.Begin(STANDINGS);
}

void QGM_MiniGamesGameState::ShowStandings() {
    AwaitCalmHands();
    const QGM_Ranking ranking = RankSeats(m_seats, m_roundsWon);
    // Kept in a variable, because the board gets only a pointer to its characters.
    const std::u16string title =
        IsOver() ? NameWinners(ranking) : g_strings->String("STR_MINIGAMES_TOURNAMENT_TITLE");
    m_board.Show(title.c_str(), ranking, m_roundsWon,
                 {"STR_MINIGAMES_TOURNAMENT_ROUND", "STR_MINIGAMES_TOURNAMENT_ROUNDS"});
}

void QGM_MiniGamesGameState::AwaitStandingsSeen() {
    if (!IsAccepted()) return;
    if (IsOver()) return RequestShutdown();
    m_steps.Begin(m_onlyGame == kAnyGame ? CHOICE : INSTRUCTIONS);
}

void QGM_MiniGamesGameState::HideStandings() {
    m_board.Hide();
    // All of them, since the winner of the round and the leader of the evening may be two
    // different characters.
    for (const QGM_ECharacter character : kPackages)  // their room is the next game's
        g_packageManager->SetCharPackagePriority(character, QGM_PRIORITY_NOTNEEDED);
}

// ---- What the steps need

void QGM_MiniGamesGameState::WantCharacter(const QGM_Ranking& ranking, QGM_EPakPriority priority) const {
    // Only the first of the ranking is loaded, even if several share the lead.
    g_packageManager->SetCharPackagePriority(kPackages[m_seats[ranking.seats[0]].character], priority);
}

// "Player 1 and player 3 share the victory".
std::u16string QGM_MiniGamesGameState::NameWinners(const QGM_Ranking& ranking) const {
    if (ranking.leaders == kSeats) return g_strings->String("STR_MINIGAMES_TOURNAMENT_DRAW");
    std::u16string names;
    for (int i = 0; i < ranking.leaders; ++i) {
        // For seats 0, 1 and 3 the names become "Player 1, Player 2 and player 4", the words
        // coming from the string table. A single winner is never the last of a list and gets no
        // "and".
        const bool last = i > 0 && i == ranking.leaders - 1;
        char16_t name[64];
        bkStringSprintf16(
            name, std::size(name), "%S %d",
            g_strings->String(last ? "STR_MINIGAMES_MASTER_ANDPLAYER" : "STR_MINIGAMES_MASTER_PLAYER"),
            ranking.seats[i] + 1);
        if (i > 0) names += last ? u" " : u", ";
        names += name;
    }
    return names + u" " +
           g_strings->String(ranking.leaders == 1 ? "STR_MINIGAMES_TOURNAMENT_WINNER"
                                                  : "STR_MINIGAMES_TOURNAMENT_DRAWN");
}
