/*
 * Runs a tournament of eight entrants as a chain of steps. The way goes from the intro through
 * choosing the entrants and a confirmation to the bracket; from there each match is announced,
 * then fought or drawn by lot, and leads back to the bracket until the matches are used up and the
 * winner is shown. Rows ties each step to its methods, and Update drives them through m_steps.
 * What has been decided stands in g_tournament and the overlays are filled from it, so a newly
 * made state can go straight to the bracket.
 */
#include "tournamentGameState.h"

#include <algorithm>
#include <string>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/transformInfo.h"
#include "overlays/loadingScreen.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "progress/battleInfo.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "states/battles.h"

namespace {

constexpr float kSplashSeconds = 4, kCalculationSeconds = 2, kWinnerSeconds = 2.5f;
constexpr int kComputersRobots = 10;
constexpr uint32_t kPromptStyle = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW;

// The entrants, the same beaten, and nobody.
constexpr const char* g_characterIconNames[] = {
    "char_halden", "char_lorna", "char_pikkel", "char_sazzo", "char_marit", "char_ebbert",
    "char_ulmo",   "char_vossa", "out_halden",  "out_lorna",  "out_pikkel", "out_sazzo",
    "out_marit",   "out_ebbert", "out_ulmo",    "out_vossa",  "char_empty"};
// kUndecided is the index of the empty face at the end. An entrant's beaten face stands eight
// after the normal one, as ShowFace and DrawLots expect.
static_assert(std::size(g_characterIconNames) == kUndecided + 1);

// Of the bracket's places: the first round on both sides, and inwards from there.
constexpr float g_positions[][2] = {{-210, 150}, {-210, 50},  {-210, -50}, {-210, -150}, {210, 150},
                                    {210, 50},   {210, -50},  {210, -150}, {-140, 100},  {-140, -100},
                                    {140, 100},  {140, -100}, {-70, 0},    {70, 0},      {0, 0}};

// Paired by index with kFireworks, so both need the same number of entries.
constexpr float g_fireworkPos[][3] = {{0, 900, -1600}, {-800, 500, -1600}, {800, 500, -1600}};
constexpr const char* kFireworks[] = {"garnostarburstpurple", "garnostarburstgreen", "garnostarburstred"};

constexpr const char* kItemTexts[] = {"STR_TOURNAMENT_CONTROL_HUMAN", "STR_TOURNAMENT_ENTERNAME",
                                      "STR_TOURNAMENT_LOADGARAGE"};

// Entrants 0 to 3 stand on the left and 4 to 7 on the right; the sign turns one distance into both
// sides' x.
constexpr float Aside(int entrant) { return entrant < kEntrants / 2 ? -1.0f : 1.0f; }

// Everybody may go on between the matches.
bool IsAccepted() {
    // The sound comes with the yes, so callers check their own conditions before they ask.
    if (!IsPressed(QGM_BUTTON_A, 0) && !IsPressed(QGM_BUTTON_A, 1)) return false;
    PlayPresetSfx(QGM_SFX_SELECT);
    return true;
}

}  // namespace

std::span<const QGM_StepRow<QGM_TournamentGameState>> QGM_TournamentGameState::Rows() {
    using T = QGM_TournamentGameState;
    // After the step come the method that begins it, the one that runs while it lasts and, for two
    // of the steps, one for leaving it.
    static constexpr QGM_StepRow<T> kRows[] = {{INTRO, &T::ShowIntro, &T::AwaitIntro, &T::LeaveIntro},
                                               {BROWSE, &T::Browse, &T::ChooseEntrant},
                                               {EDIT, &T::Edit, &T::ChooseItem, &T::EndEdit},
                                               {CONFIRMQUIT, &T::AskForQuit, &T::AwaitQuit},
                                               {CONFIRMSTART, &T::AskForStart, &T::AwaitStart},
                                               {BRACKET, &T::ShowBracket, &T::AwaitBracket},
                                               {ANNOUNCE, &T::Announce, &T::AwaitMatch},
                                               {BATTLE, &T::BeginBattle, &T::TakeResult},
                                               {CALCULATE, &T::Calculate, &T::AwaitCalculation},
                                               {WINNER, &T::ShowWinner, &T::AwaitEnd}};
    return kRows;
}

QGM_TournamentGameState::QGM_TournamentGameState(const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_TOURNAMENT),
      m_splash(g_resourceManager->AddResource(
          new QGM_SplashResource(PackageCRC(SplashPackageName(QGM_SPLASH_TOURNAMENT)), "battle_tournament.bmp"))) {
    for (int i = 0; i <= kUndecided; ++i) {
        const std::string file = std::string("charselect\\") + g_characterIconNames[i] + ".tga";
        m_faces[i] = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_FRONTEND, file.c_str());
    }
    // The overlays come before the first Begin, because the steps write into them: ShowBracket,
    // for one, needs the prompts and the bracket.
    MakePrompts();
    MakeNextMatch();
    MakeBracket();
    if (g_tournament->m_settingUp) {
        g_tournament->m_currentMatch = 0;
        m_steps.Begin(INTRO);
    } else {
        // LeaveIntro does not run on this way, so the swirl is started here.
        m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
        m_steps.Begin(BRACKET);
    }
}

int QGM_TournamentGameState::Activate() {
    const int result = QGM_ResourceGameState::Activate();
    g_packageManager->SetMiscPackagePriority(QGM_MISC_FRONTEND, QGM_PRIORITY_NEEDED);
    // The splash package is wanted for the intro alone; LeaveIntro gives it up again.
    if (m_steps.GetStep() == INTRO) {
        g_packageManager->SetSplashPackagePriority(QGM_SPLASH_TOURNAMENT, QGM_PRIORITY_NEEDED);
        g_loadingScreen->HideLoading();
    }
    return result;
}

void QGM_TournamentGameState::Draw() {
    if (m_steps.GetStep() == INTRO) m_splash->Draw();
    // Looks level along negative z from height 200, so the fireworks at z -1600 are in front.
    constexpr float kEye[4] = {0, 200, 0, 1}, kTarget[4] = {0, 200, -1000, 1};
    const QGM_OwnView view(kEye, kTarget);
    QGM_ResourceGameState::Draw();
}

void QGM_TournamentGameState::Update() {
    QGM_ResourceGameState::Update();
    if (!m_paused) m_steps.Update(g_frame.m_frameTime);
}

// ---- Who takes part

void QGM_TournamentGameState::ShowIntro() {
    m_pauseEnabled = false;
    m_introSet = AddSet(*m_overlayManager, "Intro");
    QGM_StringOverlay* title =
        AddText(m_introSet, {0, -350, QGM_TEXT_SHADOW, kUntinted, 1.15f, 1.15f}, "STR_TOURNAMENT");
    title->AlterToIdx(QGM_INFO_POSITION, QGM_Y, -170, 1.5f, 0.5f, 0, QGM_TASK_EASEOUT);
}

void QGM_TournamentGameState::AwaitIntro() {
    // Both must hold: a quick load still leaves the splash up for its four seconds, and a slow one
    // keeps it longer.
    if (m_timer > kSplashSeconds && !g_packageManager->IsLoading()) m_steps.Begin(BROWSE);
}

void QGM_TournamentGameState::LeaveIntro() {
    g_packageManager->SetSplashPackagePriority(QGM_SPLASH_TOURNAMENT, QGM_PRIORITY_NOTNEEDED);
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
    m_introSet->AlphaFade(0, 0.3f, 0);
    // The steps from the bracket on do not use these panels, so a state that starts there can do
    // without them.
    for (int i = 0; i < kEntrants; ++i) MakeEntrant(i);
    // From now on the constructor begins with the bracket instead of the intro.
    g_tournament->m_settingUp = 0;
    m_promptSet->AlphaFade(1, 0.3f, 0);
}

void QGM_TournamentGameState::Browse() {
    SetPrompts("STR_HELP_TEXT_SELECT", "STR_HELP_TEXT_SELBACK", "STR_HELP_TEXT_STARTCONTINUE");
    // Sets all panels, not just the chosen one, because AskYesNo may have dimmed them all.
    for (int i = 0; i < kEntrants; ++i) Highlight(i, i == m_entrant);
}

// The index runs down the left column and then down the right one, and moves up or down wrap
// within a column. With four rows, down from 3 gives 0, up from 0 gives 3, and left or right from
// 3 both give 7.
void QGM_TournamentGameState::ChooseEntrant() {
    constexpr int kRows = kEntrants / 2;
    const int column = m_entrant / kRows, row = m_entrant % kRows;
    int next = m_entrant;
    if (IsPressed(QGM_BUTTON_UP)) next = column * kRows + (row + kRows - 1) % kRows;
    if (IsPressed(QGM_BUTTON_DOWN)) next = column * kRows + (row + 1) % kRows;
    if (IsPressed(QGM_BUTTON_LEFT) || IsPressed(QGM_BUTTON_RIGHT)) next = (1 - column) * kRows + row;
    if (next != m_entrant) {
        PlayPresetSfx(QGM_SFX_MOVE);
        Highlight(m_entrant, false);
        Highlight(m_entrant = next, true);
    }
    // Start goes before B and A, and the return keeps a second step from beginning in the same
    // frame.
    if (IsPressed(QGM_BUTTON_START)) return m_steps.Begin(CONFIRMSTART);
    if (IsPressed(QGM_BUTTON_B)) {
        PlayPresetSfx(QGM_SFX_BACK);
        m_steps.Begin(CONFIRMQUIT);
    } else if (IsPressed(QGM_BUTTON_A)) {
        PlayPresetSfx(QGM_SFX_SELECT);
        m_steps.Begin(EDIT);
    }
}

// Editing begins at CONTROL, the one item that a computer entrant can use.
void QGM_TournamentGameState::Edit() { FocusItem(CONTROL); }
void QGM_TournamentGameState::EndEdit() { DefocusText(m_entrants[m_entrant].items[m_item]); }

void QGM_TournamentGameState::ChooseItem() {
    m_entrants[m_entrant].name->SetString(g_tournament->GetName(m_entrant));  // as the last screen left it
    if (IsPressed(QGM_BUTTON_START)) return m_steps.Begin(CONFIRMSTART);
    if (IsPressed(QGM_BUTTON_B)) {
        PlayPresetSfx(QGM_SFX_BACK);
        return m_steps.Begin(BROWSE);
    }
    if (IsPressed(QGM_BUTTON_A)) {
        PlayPresetSfx(QGM_SFX_SELECT);
        return UseItem();
    }
    // One step up is the same as ITEMS - 1 steps down once the remainder is taken below: with
    // three items, up from 0 gives 2.
    const int step = IsPressed(QGM_BUTTON_UP) ? ITEMS - 1 : IsPressed(QGM_BUTTON_DOWN);
    // As Edit starts at CONTROL, a computer entrant's focus stays there and the faded items cannot
    // be used.
    if (!step || g_tournament->m_computer[m_entrant]) return;
    PlayPresetSfx(QGM_SFX_MOVE);
    DefocusText(m_entrants[m_entrant].items[m_item]);
    FocusItem((m_item + step) % ITEMS);
}

void QGM_TournamentGameState::FocusItem(int item) {
    m_item = item;
    FocusText(m_entrants[m_entrant].items[item], 1.1f);
}

void QGM_TournamentGameState::UseItem() {
    switch (m_item) {
        case CONTROL:
            g_tournament->m_computer[m_entrant] ^= 1;
            ShowControl(m_entrant);
            break;
        // Gets the tournament's own storage, which is why ChooseItem reads the name again in each
        // frame.
        case ENTERNAME: OpenNameEntry(g_tournament->m_names[m_entrant]); break;
        default: OpenLoadSave(QGM_LOAD_GARAGE, "Load Garage", &g_tournament->m_garages[m_entrant], 1);
    }
}

// The computer has no name and brings its own robots.
void QGM_TournamentGameState::ShowControl(int entrant) {
    const int computer = g_tournament->m_computer[entrant];
    const Entrant& panel = m_entrants[entrant];
    panel.items[CONTROL]->SetString(
        g_strings->String(computer ? "STR_TOURNAMENT_CONTROL_AI" : kItemTexts[CONTROL]));
    for (int item : {ENTERNAME, LOADGARAGE}) SetAlpha(panel.items[item], computer ? 0.4f : 1, 0.2f);
    panel.name->SetString(g_tournament->GetName(entrant));
}

void QGM_TournamentGameState::AskForQuit() { AskYesNo("STR_CONFIRMEXT"); }

void QGM_TournamentGameState::AwaitQuit() {
    if (IsPressed(QGM_BUTTON_A)) {
        PlayPresetSfx(QGM_SFX_SELECT);
        RequestShutdown();
    } else if (IsPressed(QGM_BUTTON_B)) {
        PlayPresetSfx(QGM_SFX_BACK);
        m_steps.Begin(BROWSE);
    }
}

void QGM_TournamentGameState::AskForStart() {
    PlaySfx("centraldisplayengage.wav");
    AskYesNo("STR_TOURNAMENT_SELECTCOMPLETE");
}

void QGM_TournamentGameState::AwaitStart() {
    if (IsPressed(QGM_BUTTON_B)) {
        PlaySfx("centraldisplaydisengage.wav");
        return m_steps.Begin(BROWSE);
    }
    if (!IsPressed(QGM_BUTTON_A)) return;
    PlayPresetSfx(QGM_SFX_SELECT);
    for (int i = 0; i < kEntrants; ++i) {
        // Back out to where MakeEntrant first placed the panels.
        m_entrants[i].set->AlterToIdx(QGM_INFO_POSITION, QGM_X, 450 * Aside(i), 0.4f);
        m_entrants[i].set->AlphaFade(0, 0.5f, 0);
        // Computers get their robots only now, when the choice is final, so switching to and fro
        // before costs nothing. Humans keep the garages they have.
        if (!g_tournament->m_computer[i]) continue;
        g_tournament->m_garages[i].Reset(QGM_GARAGE_GLOBAL);
        g_tournament->m_garages[i].GenerateRandomRobotCollection(kComputersRobots);
    }
    m_steps.Begin(BRACKET);
}

// ---- The matches

void QGM_TournamentGameState::ShowBracket() {
    EnablePause(1);
    SetPrompts(nullptr, nullptr, "STR_HELP_TEXT_CONTINUE");
    m_promptSet->AlphaFade(1, 0.2f, 0);
    // Read anew on each visit, as the match before may have changed the places.
    for (int i = 0; i < kPlaces; ++i) ShowFace(m_bracket[i], g_tournament->m_bracket[i]);
    m_bracketSet->AlphaFade(1, 0.2f, 0);
    // The set starts at 0.01 from MakeBracket and is not shrunk again, so it grows on the first
    // visit alone.
    m_bracketSet->AlterTo(QGM_INFO_SCALE, 1, 1, 1, 1, 0.6f, 0, 0, QGM_TASK_EASEOUT);
}

void QGM_TournamentGameState::AwaitBracket() {
    if (!g_packageManager->FinishedLoadingNeeded() || !IsAccepted()) return;
    m_bracketSet->AlphaFade(0, 0.5f, 0);
    m_steps.Begin(g_tournament->m_currentMatch < kMatches ? ANNOUNCE : WINNER);
}

void QGM_TournamentGameState::Announce() {
    EnablePause(0);
    m_arena = bmRand() % QGM_LEVEL_COUNT;
    // On average one match in six goes to QGM_LEVEL_VOSSABASE in its variant, whatever level was
    // drawn before.
    m_arenaVariant = bmRand() % 6 == 0;
    if (m_arenaVariant) m_arena = QGM_LEVEL_VOSSABASE;
    // Asked for already here, so that loading goes on while the match is on show; AwaitMatch holds
    // the prompts back until it is done.
    g_packageManager->SetMiscPackagePriority(QGM_MISC_BATTLERES, QGM_PRIORITY_NEEDED);
    g_packageManager->SetArenaPackagePriority(QGM_ELevel(m_arena), m_arenaVariant, QGM_PRIORITY_NEEDED);
    m_promptSet->AlphaFade(0, 0.1f, 0);
    // The match before may have left its remark.
    m_remark->SetString(nullptr);
    m_isMatchReady = false;
    const auto fighters = g_tournament->GetFighters();
    for (int i : {0, 1}) ShowFace(m_fighters[i], fighters[size_t(i)]);
    const auto& isComputer = g_tournament->m_computer;
    const bool hasOtherPlayers = std::ranges::count(isComputer, 0) > 1;  // who may hold the first pad
    // Remarks on the pad just when a human meets a computer and there are other humans. Two humans
    // who meet get no remark, and neither does a lone human among computers.
    if (hasOtherPlayers && !isComputer[fighters[0]] && isComputer[fighters[1]])
        Remark("STR_TOURNAMENT_FIRSTPAD", fighters[0]);
    m_matchSet->AlphaFade(1, 0.5f, 0);
}

void QGM_TournamentGameState::AwaitMatch() {
    if (!g_packageManager->FinishedLoadingNeeded()) return;
    // The flag lets the prompts fade in once instead of starting again in each frame.
    if (!m_isMatchReady) m_promptSet->AlphaFade(1, 0.2f, 0);
    m_isMatchReady = true;
    if (!IsAccepted()) return;
    // Looks at the first fighter alone, so it relies on GetFighters to put a human there if the
    // match has one.
    const bool isShown = !g_tournament->m_computer[g_tournament->GetFighters()[0]];
    // A calculated match goes on with the same picture, so the set stays up for it.
    if (isShown) m_matchSet->AlphaFade(0, 0.2f, 0);
    m_steps.Begin(isShown ? BATTLE : CALCULATE);
}

void QGM_TournamentGameState::BeginBattle() { StartTournamentBattle(m_arena, m_arenaVariant); }

void QGM_TournamentGameState::TakeResult() {
    g_musicManager->SetCurrentTrackVolume(1);  // who leaves while attacks are chosen leaves it low
    // 1 and 2 name the winning side, which EndMatch takes as 0 and 1. With any other result the
    // state ends and the match is not recorded.
    if (g_battleInfo->m_result != 1 && g_battleInfo->m_result != 2) return RequestShutdown();
    g_tournament->EndMatch(g_battleInfo->m_result - 1);
    m_steps.Begin(BRACKET);
}

// Nobody wants to see two computers fight.
void QGM_TournamentGameState::Calculate() {
    m_promptSet->AlphaFade(0, 0.1f, 0);
    m_remark->SetString(g_strings->String("STR_TOURNAMENT_CALCULATING"));
    // From here the flag means that the lots have been drawn, so that AwaitCalculation does it
    // once.
    m_isMatchReady = false;
}

void QGM_TournamentGameState::AwaitCalculation() {
    if (m_steps.GetTime() < kCalculationSeconds) return;
    if (!m_isMatchReady) DrawLots();
    m_isMatchReady = true;
    if (!IsAccepted()) return;
    m_matchSet->AlphaFade(0, 0.2f, 0);
    m_steps.Begin(BRACKET);
}

void QGM_TournamentGameState::DrawLots() {
    const size_t winner = bmRand() & 1, loser = 1 - winner;
    // Fetched before EndMatch, after which the tournament may already name the next pair.
    const auto fighters = g_tournament->GetFighters();
    // Has to come before ShowFace, which asks whether the loser is defeated and would otherwise
    // show the faint face of somebody who has moved on. If entrant 2 loses, the place is 10, the
    // beaten version of face 2.
    g_tournament->EndMatch(int(winner));
    ShowFace(m_fighters[loser], fighters[loser] + kEntrants);
    Remark("STR_ATTACKRESULT_TOURNAMENTWINNER", fighters[winner]);
    m_promptSet->AlphaFade(1, 0.2f, 0);
}

void QGM_TournamentGameState::ShowWinner() {
    EnablePause(1);
    m_promptSet->AlphaFade(0, 0.1f, 0);
    auto* set = AddHiddenSet(*m_overlayManager, "Results");
    const Face winner = MakeFace(set, 0, 0, 110);
    winner.portrait->SetInfo(QGM_INFO_SCALE, 2, 2, 0, 0);
    // The last place of the bracket is the one that the final leads to.
    ShowFace(winner, g_tournament->m_bracket[kPlaces - 1]);
    AddText(set, {0, 74, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f}, "STR_MINIGAMES_TOURNAMENT_WINNER");
    set->AlphaFade(1, 0.3f, 0);
    for (size_t i = 0; i < std::size(kFireworks); ++i) {
        const auto [x, y, z] = g_fireworkPos[i];
        const float place[4] = {x, y, z, 1};
        m_fxManager->StartEffect(kFireworks[i], std::make_unique<QGM_VectorTransformInfo>(place), kUntilStopped, 0);
    }
}

void QGM_TournamentGameState::AwaitEnd() {
    if (m_steps.GetTime() < kWinnerSeconds) return;
    m_promptSet->AlphaFade(1, 0.4f, 0);
    if (IsAccepted()) RequestShutdown();
}

// ---- Overlays

void QGM_TournamentGameState::MakePrompts() {
    m_promptSet = AddHiddenSet(*m_overlayManager, "Prompts");
    m_left = AddText(m_promptSet, {-70, -200, kPromptStyle});
    m_right = AddText(m_promptSet, {70, -200, kPromptStyle});
    m_title = AddText(m_promptSet, {0, -176, kPromptStyle});
}

void QGM_TournamentGameState::SetPrompts(const char* left, const char* right, const char* title) {
    const auto show = [](QGM_StringOverlay* text, const char* key) {
        // A null key empties the text, which is how ShowBracket clears the left and right prompts.
        text->SetString(key ? g_strings->String(key) : nullptr);
    };
    show(m_left, left);
    show(m_right, right);
    show(m_title, title);
}

void QGM_TournamentGameState::AskYesNo(const char* question) {
    const auto show = [](QGM_StringOverlay* prompt, const char* format, const char* key) {
        char16_t text[kLongestText + 1];
        bkStringSprintf16(text, std::size(text), format, g_strings->String(key));
        prompt->SetString(text);
    };
    show(m_left, "@(Y) %S", "STR_YES");
    show(m_right, "@(N) %S", "STR_NO");
    m_title->SetString(g_strings->String(question));
    m_title->SetInfo(QGM_INFO_SCALE, 1.3f, 1.3f, 0, 0);
    Rest(m_title, 1);
    // Dims the chosen panel as well; if the answer is no, Browse sets them all right again.
    for (const Entrant& entrant : m_entrants) {
        entrant.set->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0.5f, 0.3f);
        entrant.set->AlterTo(QGM_INFO_SCALE, 0.9f, 0.9f, 1, 1, 0.3f);
    }
}

void QGM_TournamentGameState::Highlight(int entrant, bool on) {
    const float scale = on ? 1 : 0.9f;
    m_entrants[entrant].set->AlterTo(QGM_INFO_SCALE, scale, scale, 1, 1, 0.2f, 0, 0, QGM_TASK_OVERSHOOT);
    m_entrants[entrant].set->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, on ? 1 : 0.75f, 0.3f);
}

void QGM_TournamentGameState::MakeEntrant(int entrant) {
    Entrant& panel = m_entrants[entrant];
    panel.set = AddSet(*m_overlayManager, "Entrant");
    // The panel starts far out and slides in to 120. Rows lie 88 apart: entrants 0 to 3 get y 158,
    // 70, -18 and -106, and 4 to 7 the same on the other side.
    panel.set->SetInfo(QGM_INFO_POSITION, 450 * Aside(entrant), 158 - 88 * float(entrant % 4), 0, 0);
    panel.set->AlterToIdx(QGM_INFO_POSITION, QGM_X, 120 * Aside(entrant), 1, 0, 0, QGM_TASK_EASEOUT);

    panel.name = AddText(panel.set, {-75, -27, QGM_TEXT_SHADOW, kUntinted, 0.75f, 1});
    auto* face = m_faces[g_tournament->m_order[entrant]];
    AddPicture(panel.set, face, {-75, 10, 52, 52});
    for (int i = 0; i < ITEMS; ++i)
        panel.items[i] = AddText(panel.set, {36, 24 - 24 * float(i), 0, kMenuRed}, kItemTexts[i]);
    auto* box = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_FRONTEND,
                                                                        "charselect\\tournament_box.bmp");
    AddPicture(panel.set, box, {0, 0, 230, 82});
    // Comes last because it writes into the name and the items made above.
    ShowControl(entrant);
}

QGM_TournamentGameState::Face QGM_TournamentGameState::MakeFace(QGM_OverlaySet* set, float x, float portraitY,
                                                                float nameY) const {
    Face face;
    face.name = AddText(set, {x, nameY, QGM_TEXT_SHADOW});
    // The portrait has no texture until ShowFace gives it one.
    face.portrait = AddPicture(set, nullptr, {x, portraitY, 48, 48});
    return face;
}

// Where a winner stood before, a faint face stays; only the beaten are crossed out. Open places are faint, too.
void QGM_TournamentGameState::ShowFace(const Face& face, int place) const {
    // Places 0 to 7 are entrants whose match from there is still open, 8 to 15 the same entrants
    // after it, and other numbers are open places. So 10 shows beaten face 10 if that entrant is
    // defeated, or else face 2 at half alpha; 16 and -1 show the empty face at half alpha.
    const bool decided = place >= 0 && place < kUndecided;
    const bool movedOn = decided && place >= kEntrants && !g_tournament->IsPlayerDefeated(place);
    face.name->SetString(g_tournament->GetName(place));
    face.portrait->SetTexture(m_faces[movedOn ? place - kEntrants : decided ? place : kUndecided], 0);
    face.portrait->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, movedOn || !decided ? 0.5f : 1);
}

void QGM_TournamentGameState::Remark(const char* key, int entrant) {
    QGM_EntrantName name;
    g_tournament->GetName(entrant, name);
    char16_t text[kLongestText + 1];
    bkStringSprintf16(text, std::size(text), g_strings->String(key), name);
    m_remark->SetString(text);
}

// Two lines join the places of a match, and one leads on to its winner's.
static void CreateIconLink(QGM_OverlaySet* set, int match) {
    // Match m joins places 2m and 2m + 1, and its winner goes to place 8 + m. Match 0 joins (-210,
    // 150) and (-210, 50), and its second line runs from their middle at (-210, 100) to place 8 at
    // (-140, 100). In match 6, the final, the middle and the winner's place are both (0, 0).
    const auto &a = g_positions[2 * match], &b = g_positions[2 * match + 1],
               &winner = g_positions[kEntrants + match];
    const float x = (a[0] + b[0]) / 2, y = (a[1] + b[1]) / 2;
    const auto add = [&](float fromX, float fromY, float toX, float toY) {
        // Passes the middle of the line and its extents, which keep their sign: a line that runs
        // down has a negative height.
        set->AddOverlay(new QGM_LineOverlay((fromX + toX) / 2, (fromY + toY) / 2, toX - fromX, toY - fromY, 1, 1, 1,
                                            1, QGM_STYLE_BLENDED));
    };
    add(a[0], a[1], b[0], b[1]);
    add(x, y, winner[0], winner[1]);
}

void QGM_TournamentGameState::MakeBracket() {
    m_bracketSet = AddHiddenSet(*m_overlayManager, "Bracket");
    m_bracketSet->SetInfo(QGM_INFO_SCALE, 0.01f, 0.01f, 1, 1);
    for (int i = 0; i < kPlaces; ++i) {
        const auto [x, y] = g_positions[i];
        m_bracket[i] = MakeFace(m_bracketSet, x, y + 6, y - 28);
        m_bracket[i].name->SetInfo(QGM_INFO_SCALE, 0.75f, 0.75f, 0, 0);
    }
    for (int match = 0; match < kMatches; ++match) CreateIconLink(m_bracketSet, match);
}

// One set serves all matches: Announce fills in the faces and clears the remark each time.
void QGM_TournamentGameState::MakeNextMatch() {
    m_matchSet = AddHiddenSet(*m_overlayManager, "Next Match");
    for (int i : {0, 1}) {
        m_fighters[i] = MakeFace(m_matchSet, i ? 100 : -100, 30, -20);
        m_fighters[i].portrait->SetInfo(QGM_INFO_SCALE, 1.5f, 1.5f, 0, 0);
    }
    AddText(m_matchSet, {0, 25, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f}, "STR_BATTLE_VERSUS");
    m_remark = AddText(m_matchSet, {0, -70, QGM_TEXT_SHADOW});
}
