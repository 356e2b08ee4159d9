#include "states/screens.h"

#include <iterator>

#include "app/nextStates.h"
#include "bMaths/random.h"
#include "modes/battle/challengeGameState.h"
#include "modes/battle/fight/battle.h"
#include "modes/battle/teams/teamSelect.h"
#include "modes/battle/tournamentGameState.h"
#include "modes/explore/between/deathGameState.h"
#include "modes/explore/between/nextLevel.h"
#include "modes/frontend/creditsGameState.h"
#include "modes/frontend/frontEnd.h"
#include "modes/frontend/helpGameState.h"
#include "modes/frontend/nameEntryGameState.h"
#include "modes/frontend/optionsGameState.h"
#include "modes/frontend/videoGameState.h"
#include "modes/minigames/miniGamesGameState.h"
#include "modes/saves/loadSave.h"
#include "modes/tools/modelViewer.h"
#include "progress/battleInfo.h"
#include "states/gameStateStack.h"

namespace {

template <class State, class... Arguments>
QGM_GameState* Push(Arguments... arguments) {
    return g_gameStateStack->PushState<State>(arguments...);
}

using StateBuilder = QGM_GameState* (*)();

constexpr StateBuilder g_nextStates[] = {
    [] { return static_cast<QGM_GameState*>(nullptr); },
    [] { return Push<QGM_FrontEnd>("Front End"); },
    CreateExplore,
    [] { return OpenBattle(QGM_BATTLE_DEMO, "Battle"); },
    [] { return OpenBattle(QGM_BATTLE_STORY, "Battle"); },
    [] { return Push<QGM_ModelView>("Model Viewer"); },
    [] { return Push<QGM_DeathGameState>("Death"); },
    [] { return Push<QGM_TournamentGameState>("Tournament"); },
    [] { return Push<QGM_CreditsGameState>("Credits"); },
    [] { return Push<QGM_NextLevel>("Next Level"); },
};
static_assert(std::size(g_nextStates) == QGM_NEXT_COUNT);

}  // namespace

QGM_GameState* OpenNextState(QGM_ENextState state) { return g_nextStates[state](); }

QGM_GameState* OpenBattle(QGM_EBattleType type, const char* name, int tutorial, const int* robots,
                          const char* entrantA, const char* entrantB) {
    return Push<QGM_Battle>(type, tutorial, robots, entrantA, entrantB, name);
}

QGM_GameState* OpenLoadSave(QGM_ELoadSaveType type, const char* name, QGM_GarageData* garage, int askFirst) {
    return Push<QGM_LoadSaveGameState>(type, garage, askFirst, name);
}

QGM_GameState* OpenGarage() {
    PlayWithStoryGarage();
    return Push<QGM_BattleTeamSelect>(QGM_BATTLE_STORY, 0, 0);
}

QGM_GameState* OpenNameEntry(char* name) { return Push<QGM_NameEntryGameState>(name, "Name Entry Screen"); }
QGM_GameState* OpenOptions() { return Push<QGM_OptionsGameState>("Options"); }
QGM_GameState* OpenPadHelp(const _QGM_PadHelpText* texts) { return Push<QGM_PadHelpGameState>("Pad Help", texts); }
QGM_GameState* OpenRobotCardHelp() { return Push<QGM_RobotCardHelpGameState>("Robot Card Help"); }
QGM_GameState* OpenVideo(const char* file) { return Push<QGM_VideoGameState>(file, "Video Playback"); }

QGM_GameState* OpenCutscene(int district, int number) {
    return Push<QGM_CutScene>(1, district, number, "CutScene");
}
QGM_GameState* OpenMinigames(SG_Player_States* players, int onlyGame) {
    return Push<QGM_MiniGamesGameState>("MasterMiniGame", players, onlyGame);
}

QGM_GameState* StartBattle(QGM_EBattleType type, int arena, int variant) {
    g_gameData.m_garage = g_gameSave.m_garage;
    g_battleInfo->m_garageA = g_battleInfo->m_garageB = &g_gameSave.m_garage;
    g_battleInfo->m_battleKind = type;
    g_battleInfo->m_arena = arena;
    g_battleInfo->m_arenaVariant = variant;
    g_battleInfo->m_spectators = 1;
    if (type != QGM_BATTLE_STORY) g_battleInfo->m_opponent = QGM_ROBOT_COUNT;  // whom the winner would capture
    return OpenBattle(type, "Battle");
}

QGM_GameState* StartTutorial(int number, int lastWords) {
    constexpr int kEnemies[] = {QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY};
    g_battleInfo->m_characterA = 1 - (bmRand() & 1);
    g_battleInfo->m_opponent = kEnemies[number - 1];
    auto* battle = static_cast<QGM_Battle*>(OpenBattle(QGM_BATTLE_STORY, "Battle", number));
    if (battle) battle->m_teacher->m_endsWithWords = lastWords;
    return battle;
}

QGM_GameState* StartChallenge(int ladder) { return Push<QGM_ChallengeGameState>(ladder, "Challenge Mode"); }

QGM_GameState* StartTournament() {
    g_tournament->Reset();
    return Push<QGM_TournamentGameState>("Tournament");
}

void ShowFrontEndMainPage(QGM_GameState* frontEnd) {
    static_cast<QGM_FrontEnd*>(frontEnd)->ShowPage(QGM_PAGE_MAIN);
}
