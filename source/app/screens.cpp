#include "states/screens.h"

#include <iterator>

#include "app/nextStates.h"
#include "modes/battle/battle.h"
#include "modes/frontend/videoGameState.h"
#include "modes/saves/loadSave.h"
#include "modes/tools/modelViewer.h"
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
    [] { return Push<QGM_TournamentGameState>(0, "Tournament"); },
    [] { return Push<QGM_CreditsGameState>("Credits"); },
    [] { return Push<QGM_NextLevel>("Next Level"); },
};
static_assert(std::size(g_nextStates) == QGM_NEXT_COUNT);

}  // namespace

QGM_GameState* OpenNextState(QGM_ENextState state) { return g_nextStates[state](); }

QGM_GameState* CreateExplore() { return Push<QGM_Explore>("Explore"); }

QGM_GameState* OpenBattle(QGM_EBattleType type, const char* name, int tutorial, const int* robots,
                          const char* entrantA, const char* entrantB) {
    return Push<QGM_Battle>(type, tutorial, robots, entrantA, entrantB, name);
}

QGM_GameState* OpenLoadSave(QGM_ELoadSaveType type, const char* name, QGM_GarageData* garage, int askFirst) {
    return Push<QGM_LoadSaveGameState>(type, garage, askFirst, name);
}

QGM_GameState* OpenOptions() { return Push<QGM_OptionsGameState>("Options"); }
QGM_GameState* OpenPadHelp(const _QGM_PadHelpText* texts) { return Push<QGM_PadHelpGameState>("Pad Help", texts); }
QGM_GameState* OpenRobotCardHelp() { return Push<QGM_RobotCardHelpGameState>("Robot Card Help"); }
QGM_GameState* OpenVideo(const char* file) { return Push<QGM_VideoGameState>(file, "Video Playback"); }

void ShowFrontEndMainPage(QGM_GameState* frontEnd) { static_cast<QGM_FrontEnd*>(frontEnd)->ShowMainPage(); }
