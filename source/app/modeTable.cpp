/*
 * Holds one table of the modes and tools that can be started, with a function that opens each. The
 * command line finds a row by its word, the debug menu by its position if it has a label, and
 * OpenNextState by its code; a row leaves out the ways that don't lead to it. Each function gets
 * the same settings, takes what it needs and ignores the rest. Where a mode needs a certain state
 * of the story or garage, its function sets that up in g_gameData before it opens anything.
 */
#include "app/modeTable.h"

#include <algorithm>

#include "debug/gui.h"
#include "modes/cutscenes/cutSceneTesting.h"
#include "modes/explore/between/deathGameState.h"
#include "modes/explore/between/nextLevel.h"
#include "modes/frontend/creditsGameState.h"
#include "modes/frontend/frontEnd.h"
#include "modes/tools/autoTest.h"
#include "modes/tools/battleScriptEditor.h"
#include "modes/tools/fxEditorGameState.h"
#include "modes/tools/lipSyncEditor.h"
#include "modes/tools/modelViewer.h"
#include "modes/tools/rumbleEditor.h"
#include "modes/tools/testLoad.h"
#include "modes/tools/textureBrowser.h"
#include "modes/tournament/tournamentGameState.h"
#include "progress/minigames.h"
#include "states/battles.h"
#include "states/gameStateStack.h"

namespace {

// Fixes the state's class at compile time, so that a row needs no more than a lambda without
// captures.
template <class State>
QGM_GameState* Push(const char* name) {
    return g_gameStateStack->PushState<State>(name);
}

// A development tool. What it can't do with the pad is in the debug menus.
template <class State>
QGM_GameState* Tool(const char* name) {
    g_gui->SwitchOn();
    return Push<State>(name);
}

// Uses the garage's own maximum, so it fits whatever battery the player has at that moment.
void FillBattery() { g_gameData.m_garage.m_battery = g_gameData.m_garage.m_batteryMax; }

// With a full battery, as if the player had explored.
QGM_GameState* MeetRobot(const QGM_ModeSettings& settings) {
    FillBattery();
    return StartStoryBattle(settings.enemy);
}

// The type is a template parameter because the rows need functions with one common signature.
// Character and arena come from g_gameData and not from the settings, so a match from the debug
// menu also uses the current district and character.
template <QGM_EBattleType type>
QGM_GameState* Match(const QGM_ModeSettings&) {
    return StartMenuBattle(
        {.type = type, .characterA = BattlePlayerOf(g_gameData.m_character), .arena = g_gameData.m_district});
}

template <int ladder>
QGM_GameState* Challenge(const QGM_ModeSettings&) {
    return StartChallenge(ladder);
}

template <int number>
QGM_GameState* Lesson(const QGM_ModeSettings&) {
    return StartLesson(number, 1);
}

// With a team to be chosen, and energy for those that were hurt the last time.
QGM_GameState* TeamLesson(const QGM_ModeSettings&) {
    FillBattery();
    // Cleared on each pass, because the row repeats and g_gameData keeps what the pass before left
    // behind.
    g_gameData.SetFlag(QGM_STORY_TEAMSEXPLAINED, 0);
    // Puts four robots into the garage, so that there is a team to choose from even with fresh
    // game data.
    for (int robot : {QGM_ROBOT_GARNO, QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY})
        g_gameData.m_garage.CollectRobot(robot, 1);
    return StartStoryBattle(QGM_ROBOT_GRUBBET, 4);
}

// The story asks for these by its flags.
template <uint32_t flag>
QGM_GameState* GarageLesson(const QGM_ModeSettings&) {
    FillBattery();
    g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO] = 1;  // as after a victory
    g_gameData.SetFlag(flag, 1);
    return OpenGarage();
}

QGM_GameState* NameEntry(const QGM_ModeSettings&) {
    // Static, because OpenNameEntry gets a bare pointer that has to stay valid after this function
    // has returned. There are six letters and no closing zero, so it can't be used as a C string.
    static char name[] = {'L', 'C', 'N', 'Z', 'F', 'T'};
    return OpenNameEntry(name);
}

QGM_GameState* Minigames(const QGM_ModeSettings& settings) {
    // Played when no minigame was chosen, which is a negative number. A chosen one gets
    // kEndlessRounds.
    constexpr int kRounds = 5;
    static SG_Player_States players;  // the evening needs it until its end
    const int people = settings.people;
    // Assigns the whole struct, which also clears the isAI marks of the last evening. Switching
    // computers off counts only if at least two people play and a pad is left over: with four
    // pads, 2 people and "off" give false, while 1 or 4 people give true in any case.
    players = {.aiPlayersOn = settings.computers || people < 2 || people == kMinigamePlayers,
               .numHumans = people,
               .numRounds = settings.minigame < 0 ? kRounds : kEndlessRounds};
    // The people have the first pads and the computer the rest. With four pads, one person leaves
    // pads 1, 2 and 3 to it, and four people leave none.
    for (int pad = people; pad < kMinigamePlayers; ++pad) players.isAI[pad] = 1;
    return OpenMinigames(&players, settings.minigame);
}

// The first row is the default of QGM_StartRequest and so starts when no mode is named. The order
// also gives the debug menu its ids, but both sides count through this same table, so rows may be
// added anywhere behind the first. For the boot state, repeats means that the mode is opened again
// when it ends, and needsCard that the global data is loaded before it.
constexpr QGM_ModeRow kModes[] = {
    {.word = "frontend", .code = QGM_NEXT_FRONTEND, .open = [](auto&) { return Push<QGM_FrontEnd>("Front End"); }},
    {.word = "modelview",
     .label = "Model Viewer",
     .code = QGM_NEXT_MODELVIEWER,
     .open = [](auto&) { return Push<QGM_ModelView>("Model Viewer"); }},
    {.word = "credits",
     .label = "Credits",
     .code = QGM_NEXT_CREDITS,
     .open = [](auto&) { return Push<QGM_CreditsGameState>("Credits"); }},
    {.word = "options", .open = [](auto&) { return OpenOptions(); }},
    {.label = "Name Entry", .open = NameEntry},
    {.label = "Pad explanation",
     .open = [](auto&) { return OpenPadHelp(g_gameStateStack->m_head->m_padHelp.get()); }},
    {.label = "Robot Card explanation", .open = [](auto&) { return OpenRobotCardHelp(); }},

    {.word = "explore",
     .label = "Explore",
     .code = QGM_NEXT_EXPLORE,
     .open = [](auto&) { return CreateExplore(); }},
    {.label = "Next Level State",
     .code = QGM_NEXT_DISTRICT,
     .open = [](auto&) { return Push<QGM_NextLevel>("Next Level"); }},
    {.code = QGM_NEXT_DEATH, .open = [](auto&) { return Push<QGM_DeathGameState>("Death"); }},

    {.word = "cutscene",
     .open = [](auto& settings) { return OpenCutscene(g_gameData.m_district, settings.scene); },
     .repeats = true},
    {.label = "Cutscene Testing", .open = [](auto&) { return Push<QGM_CutSceneTesting>("Cutscene Testing"); }},

    {.word = "battle",
     .code = QGM_NEXT_DEMOBATTLE,
     .open = [](auto&) { return StartDemoBattle(g_gameData.m_district, 0); },
     .repeats = true},
    {.word = "wild", .code = QGM_NEXT_STORYBATTLE, .open = MeetRobot, .repeats = true},
    {.word = "oneplayer", .open = Match<QGM_BATTLE_ONEPLAYER>, .repeats = true, .needsCard = true},
    {.word = "twoplayers",
     .label = "Battle (Multiplayer)",
     .open = Match<QGM_BATTLE_TWOPLAYERS>,
     .repeats = true,
     .needsCard = true},
    {.label = "Battle (Singleplayer)", .open = Match<QGM_BATTLE_DEBUG>},
    {.label = "Battle (Auto play)", .open = Match<QGM_BATTLE_DEMOTEAMS>},
    {.word = "garage", .label = "Robot's Garage", .open = [](auto&) { return OpenGarage(); }, .repeats = true},
    {.label = "Save Game State", .open = [](auto&) { return OpenLoadSave(QGM_SAVE_GLOBAL, "Save Global"); }},

    {.word = "challenge0", .open = Challenge<0>, .repeats = true, .needsCard = true},
    {.word = "challenge1", .open = Challenge<1>, .repeats = true, .needsCard = true},
    {.word = "challenge2", .open = Challenge<2>, .repeats = true, .needsCard = true},
    {.word = "challenge3", .open = Challenge<3>, .repeats = true, .needsCard = true},
    {.word = "challenge4", .open = Challenge<4>, .repeats = true, .needsCard = true},
    {.word = "challenge5", .open = Challenge<5>, .repeats = true, .needsCard = true},
    {.word = "minigames", .open = Minigames, .repeats = true, .needsCard = true},
    {.word = "tournament", .open = [](auto&) { return StartTournament(); }, .repeats = true, .needsCard = true},
    {.word = "continue",
     .open = [](auto&) { return OpenLoadSave(QGM_LOAD_TOURNAMENT, "Load Tournament"); },
     .repeats = true},
    {.code = QGM_NEXT_TOURNAMENT, .open = [](auto&) { return Push<QGM_TournamentGameState>("Tournament"); }},

    {.word = "textures",
     .label = "Texture Browser",
     .open = [](auto&) { return Tool<QGM_TextureBrowser>("Texture Browser"); }},
    {.word = "effects",
     .label = "Effects Editor",
     .open = [](auto&) { return Tool<QGM_FxEditorGameState>("Effects Editor"); }},
    {.word = "lips",
     .label = "Lip-sync Editor",
     .open = [](auto&) { return Tool<QGM_LipSyncEditor>("Lip Sync Editor"); }},
    {.word = "rumble",
     .label = "Rumble Editor",
     .open = [](auto&) { return Tool<QGM_RumbleEditor>("Rumble Editor"); }},
    {.word = "battlescript",
     .label = "BattleScript Editor",
     .open = [](auto&) { return Tool<QGM_BattleScriptEditor>("Battle Script Editor"); }},
    {.word = "loadtest", .label = "Test Load", .open = [](auto&) { return Tool<QGM_TestLoad>("Test Load"); }},
    {.word = "walkthrough", .label = "Auto Test", .open = [](auto&) { return Tool<QGM_AutoTest>("Auto Test"); }},

    {.word = "tutorial1", .open = Lesson<1>, .repeats = true},
    {.word = "tutorial2", .open = Lesson<2>, .repeats = true},
    {.word = "tutorial3", .open = Lesson<3>, .repeats = true},
    {.word = "tutorial4", .open = TeamLesson, .repeats = true},
    {.word = "tutorial5", .open = GarageLesson<QGM_STORY_EXPLAINBATTERY>, .repeats = true},
    {.word = "tutorial6", .open = GarageLesson<QGM_STORY_EXPLAINEXPERIENCE>, .repeats = true},
};

// Runs at compile time and wants exactly one row for each code between QGM_NEXT_NONE and
// QGM_NEXT_COUNT. Without a row OpenNextState would use the end of the table, and of two rows it
// would only ever find the first. Rows that name no code don't disturb the count.
consteval bool EachCodeHasARow() {
    for (int code = QGM_NEXT_NONE + 1; code < QGM_NEXT_COUNT; ++code)
        if (std::ranges::count(kModes, code, &QGM_ModeRow::code) != 1) return false;
    return true;
}
static_assert(EachCodeHasARow());

}  // namespace

// The rows live as long as the program, so callers may keep pointers to them, as QGM_StartRequest
// does.
std::span<const QGM_ModeRow> ModeTable() { return kModes; }

QGM_GameState* OpenNextState(QGM_ENextState state) {
    // The search may find nothing for QGM_NEXT_NONE, so the next line tests for that code before
    // it touches the row. For the other codes the assertion above promises a hit.
    const auto row = std::ranges::find(kModes, state, &QGM_ModeRow::code);
    // Opens with default settings: enemy, scene or minigame from the command line don't reach a
    // mode that is opened this way, but what was put into g_gameData does.
    return state == QGM_NEXT_NONE ? nullptr : row->open({});
}
