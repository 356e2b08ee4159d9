/*
 * Opens game states through plain functions, so that callers needn't include the classes behind
 * them. Each Open or Start function pushes one state on g_gameStateStack and hands back what the
 * stack returns; two of them prepare shared data first. ShowFrontEndMainPage pushes nothing but
 * turns the page of a front end that is already there.
 */
#include "states/screens.h"

#include "modes/battle/teams/teamSelect.h"
#include "modes/challenge/challengeGameState.h"
#include "modes/cutscenes/cutScene.h"
#include "modes/frontend/frontEnd.h"
#include "modes/frontend/helpGameState.h"
#include "modes/frontend/nameEntryGameState.h"
#include "modes/frontend/optionsGameState.h"
#include "modes/frontend/videoGameState.h"
#include "modes/minigames/miniGamesGameState.h"
#include "modes/saves/loadSave.h"
#include "modes/tournament/tournamentGameState.h"
#include "progress/battleInfo.h"
#include "states/gameStateStack.h"

namespace {

// Takes its arguments by value, so that a literal name reaches the stack as a const char*.
template <class State, class... Arguments>
QGM_GameState* Push(Arguments... arguments) {
    return g_gameStateStack->PushState<State>(arguments...);
}

}  // namespace

QGM_GameState* OpenLoadSave(QGM_ELoadSaveType type, const char* name, QGM_GarageData* garage, int askFirst) {
    return Push<QGM_LoadSaveGameState>(type, garage, askFirst, name);
}

QGM_GameState* OpenGarage() {
    // Has to come first, so that the garage is settled before the team select is pushed.
    PlayWithStoryGarage();
    return Push<QGM_BattleTeamSelect>(QGM_BATTLE_STORY, 0, 0);
}

QGM_GameState* OpenNameEntry(char* name) { return Push<QGM_NameEntryGameState>(name, "Name Entry Screen"); }
QGM_GameState* OpenOptions() { return Push<QGM_OptionsGameState>("Options"); }
QGM_GameState* OpenPadHelp(const _QGM_PadHelpText* texts) { return Push<QGM_PadHelpGameState>("Pad Help", texts); }
QGM_GameState* OpenRobotCardHelp() { return Push<QGM_RobotCardHelpGameState>("Robot Card Help"); }
QGM_GameState* OpenVideo(const char* file) { return Push<QGM_VideoGameState>(file, "Video Playback"); }

QGM_GameState* OpenCutscene(int district, int number) { return Push<QGM_CutScene>(district, number, "CutScene"); }
QGM_GameState* OpenMinigames(SG_Player_States* players, int onlyGame) {
    return Push<QGM_MiniGamesGameState>("MasterMiniGame", players, onlyGame);
}

QGM_GameState* StartChallenge(int ladder) { return Push<QGM_ChallengeGameState>(ladder, "Challenge Mode"); }

QGM_GameState* StartTournament() {
    // Resets the tournament before the new state can read it.
    g_tournament->Reset();
    return Push<QGM_TournamentGameState>("Tournament");
}

void ShowFrontEndMainPage(QGM_GameState* frontEnd) {
    // The cast isn't checked: frontEnd has to be a QGM_FrontEnd.
    static_cast<QGM_FrontEnd*>(frontEnd)->ShowPage(QGM_PAGE_MAIN);
}
