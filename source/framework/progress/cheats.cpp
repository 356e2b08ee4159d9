/*
 * Recognises button sequences on the first pad and applies their effects to the running game and
 * the saved record. Each new press becomes a letter at the end of a short history, and the end of
 * that history is compared with the table of sequences. A match goes through ActionCheatCombo,
 * which the debug menu also calls directly. Held lives and battery are flags that Update applies
 * again each time, while most other effects are written once.
 */
#include "progress/cheats.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "core/controller.h"
#include "debug/gui.h"
#include "progress/gameData.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kForgottenAfter = 10;  // seconds without any input
constexpr int kHeldLives = 5;
constexpr int kMinigames = 16;

// The letter stands for the button in the sequences, while the picture is the code that a text
// shows for it. The two differ: A is shown as "@(X)".
struct ComboButton {
    char letter;
    QGM_EButton button;
    const char* picture;
};
constexpr ComboButton kComboButtons[] = {{'A', QGM_BUTTON_A, "@(X)"},
                                         {'Y', QGM_BUTTON_Y, "@(T)"},
                                         {'X', QGM_BUTTON_X, "@(C)"},
                                         {'L', QGM_BUTTON_L, "@(L)"},
                                         {'R', QGM_BUTTON_R, "@(R)"}};
constexpr char kOtherButton = '.';  // it breaks a sequence

// ---- What the cheats do

void Collect(int robot) {
    // Both the collection of the saved record and the garage of the running story get the robot.
    g_gameSave.m_garage.CollectRobot(robot, 1);
    g_gameData.m_garage.CollectRobot(robot, 1);
}

void CollectRange(int first, int last) {
    for (int robot = first; robot <= last; ++robot) Collect(robot);
}

// The district is a template argument so that each instance is a function without parameters, as
// the table's effect pointer needs.
template <QGM_ELevel district>
void CollectDistrict() {
    for (const int robot : g_robotLocations[district]) {
        // The robot for completing the district can also stand in one of its rooms, as 33 does in
        // the last row; this cheat leaves it to CollectBosses.
        if (robot != g_districtCompletionRobots[district]) Collect(robot);
    }
}

template <int character>
void FinishStory() {
    for (int district = 0; district < QGM_LEVEL_COUNT; ++district)
        g_gameSave.m_bonus.CompleteDistrict(district, character);
}

void CollectBosses() {
    for (const int robot : g_districtCompletionRobots) {
        // A district without such a robot has -1.
        if (robot >= 0) Collect(robot);
    }
}

void UnlockAll(int count, void (QGM_BonusData::*unlock)(int)) {
    for (int n = 0; n < count; ++n) (g_gameSave.m_bonus.*unlock)(n);
}

void ShowAllCheats() {
    // Starts at 1 because sequence 0 is the one that switches the others on.
    for (int cheat = 1; cheat < kCheats; ++cheat) g_gameSave.m_bonus.UnlockCheat(cheat);
}

struct Cheat {
    const char* combo;
    void (*effect)();
};
// The position is the cheat's number: NotePress accepts 0 at any time, and kAllRobots refers to 3,
// so reordering changes their meaning. A sequence can't be longer than the kPresses letters of the
// history.
constexpr Cheat g_cheatCombos[] = {
    {"LRLRYXA", [] { g_cheat.AllowAllCheats(1); }},
    {"AXYAALA", ShowAllCheats},
    {"YLAAYRL", [] { g_gui->SwitchOn(); }},
    {"LYXLXRA", [] { CollectRange(0, QGM_ROBOT_COUNT - 1); }},
    {"LYXXRXA", CollectDistrict<QGM_LEVEL_PLUMBROOKDAY>},
    {"RYYARLL", CollectDistrict<QGM_LEVEL_CONSTRUCTION>},
    {"YLAYYRX", CollectDistrict<QGM_LEVEL_PLUMBROOKNIGHT>},
    {"YXYXLRY", CollectDistrict<QGM_LEVEL_VOSSABASE>},
    {"RALRXLR", [] { CollectRange(QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOPLUS); }},
    {"XAAYRXA", CollectBosses},
    {"YRLYYLA", [] { g_cheat.m_livesHeld = 1; }},
    {"RYALRLR", [] { g_cheat.m_batteryHeld = 1; }},
    {"ARAXLRR", [] { g_gameSave.m_bonus.m_mascotFootball = 1; }},
    {"YYAAXLY", [] { UnlockAll(kMinigames, &QGM_BonusData::UnlockMinigame); }},
    {"RXALRLX", [] { UnlockAll(kChallenges, &QGM_BonusData::UnlockChallenge); }},
    {"XXLRYYAY", FinishStory<1>},
    {"RLXRYALL", FinishStory<0>},
};
static_assert(std::size(g_cheatCombos) == kCheats);

// Else one sequence would enter another one with it.
constexpr bool NoneEndsWithAnother() {
    for (const Cheat& longer : g_cheatCombos) {
        for (const Cheat& cheat : g_cheatCombos) {
            // With a sequence XLR in the table, for example, entering RALRXLR would set off both.
            if (&cheat != &longer && std::string_view(longer.combo).ends_with(cheat.combo)) return false;
        }
    }
    return true;
}
static_assert(NoneEndsWithAnother());

}  // namespace

void QGM_CheatControl::ResetCombo() { std::ranges::fill(m_presses, kOtherButton); }

void QGM_CheatControl::Update() {
    const QGM_Controller& pad = g_controller[0];
    // A sequence left half entered is dropped after the pause.
    if (pad.m_idleTime > kForgottenAfter) ResetCombo();
    // This precedes the presses, so a battery cheat entered now first refills at the next update,
    // whereas held lives already count in this one.
    if (m_batteryHeld) g_gameData.m_garage.m_battery = g_gameData.m_garage.m_batteryMax;
    for (int button = 0; button < QGM_BUTTON_COUNT; ++button) {
        if (pad.m_buttons[button].edge) NotePress(button);
    }
    if (m_livesHeld) g_gameData.m_lives = kHeldLives;
}

void QGM_CheatControl::NotePress(int button) {
    const auto* known = std::ranges::find(kComboButtons, button, &ComboButton::button);
    // Rotating moves the oldest letter to the last place, where the new one overwrites it.
    std::ranges::rotate(m_presses, m_presses + 1);
    m_presses[kPresses - 1] = known == std::end(kComboButtons) ? kOtherButton : known->letter;
    const std::string_view presses(m_presses, kPresses);
    for (int cheat = 0; cheat < kCheats; ++cheat) {
        // Only the end is compared, so whatever was pressed before a sequence does no harm. The
        // check at compile time ensures that at most one cheat matches.
        if ((cheat == 0 || m_enabled) && presses.ends_with(g_cheatCombos[cheat].combo)) ActionCheatCombo(cheat);
    }
}

void QGM_CheatControl::ActionCheatCombo(int cheat) {
    PlaySfx("collectnewrobot.wav");
    m_lastCheat = int8_t(cheat);
    g_gameSave.m_bonus.UnlockCheat(cheat);
    g_cheatCombos[cheat].effect();
}

bool QGM_CheatControl::IsComboPressed() const {
    return std::ranges::any_of(kComboButtons, [](const ComboButton& button) { return IsPressed(button.button); });
}

std::string QGM_CheatControl::GetComboString(int cheat) const {
    std::string text;
    // The search result is used untested, so sequences must be made of the letters in
    // kComboButtons. AXYAALA starts with "@(X)@(C)@(T)".
    for (const char letter : std::string_view(g_cheatCombos[cheat].combo))
        text += std::ranges::find(kComboButtons, letter, &ComboButton::letter)->picture;
    return text;
}

// ---- Debug menu

namespace {

// The place in g_cheatCombos of the sequence that collects the whole range of robots.
constexpr int kAllRobots = 3;

constexpr struct {
    const char* label;
    void (*choose)();
} g_menuItems[] = {{"Unlock All Robots", [] { g_cheat.ActionCheatCombo(kAllRobots); }},
                   {"Charge Battery", [] { g_cheat.m_batteryHeld = 1; }},
                   {"DVD Cutscenes", [] { t_debugCutscene = 1; }}};

int GuiCallback_Cheat(_QGM_GuiItem item, void*) {
    g_menuItems[item.id].choose();
    return 1;
}

}  // namespace

void QGM_CheatControl::CreateGUI() {
    // The items find their callback by the name "cheat", and their id is the index that the
    // callback looks up in g_menuItems.
    g_gui->RegisterCallback("cheat", GuiCallback_Cheat, nullptr);
    g_gui->AddMenu("Cheat", nullptr);
    for (int i = 0; i < int(std::size(g_menuItems)); ++i) g_gui->AddItem(g_menuItems[i].label, i, "cheat", "Cheat");
}
