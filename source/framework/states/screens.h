// How one mode opens another's screen without seeing it; app/screens.cpp connects them. The new screen becomes the
// head of the stack. NULL when the stack is full.
#pragma once

class QGM_GameState;
class QGM_GarageData;
struct SG_Player_States;
struct _QGM_PadHelpText;

// What g_gameStateStack->m_nextState asks for.
enum QGM_ENextState {
    QGM_NEXT_NONE,
    QGM_NEXT_FRONTEND,
    QGM_NEXT_EXPLORE,
    QGM_NEXT_DEMOBATTLE,
    QGM_NEXT_STORYBATTLE,
    QGM_NEXT_MODELVIEWER,
    QGM_NEXT_DEATH,
    QGM_NEXT_TOURNAMENT,
    QGM_NEXT_CREDITS,
    QGM_NEXT_DISTRICT,
    QGM_NEXT_COUNT
};

enum QGM_EBattleType {
    QGM_BATTLE_STORY,      // against a robot of the town
    QGM_BATTLE_ONEPLAYER,  // both teams are chosen, the second by the computer
    QGM_BATTLE_DEBUG,      // the same, from the debug menu
    QGM_BATTLE_TWOPLAYERS,
    QGM_BATTLE_DEMO,      // computer against computer
    QGM_BATTLE_DEMOTEAMS  // the same with chosen teams, from the debug menu
};

enum QGM_ELoadSaveType {
    QGM_LOAD_STORY,
    QGM_SAVE_STORY,
    QGM_LOAD_GLOBAL,
    QGM_SAVE_GLOBAL,
    QGM_LOAD_TOURNAMENT,
    QGM_SAVE_TOURNAMENT,
    QGM_LOAD_GARAGE,
    QGM_READ_CARD,
    QGM_LOADSAVE_NONE
};

QGM_GameState* OpenNextState(QGM_ENextState state);
QGM_GameState* CreateExplore();  // the room of g_gameData
QGM_GameState* OpenLoadSave(QGM_ELoadSaveType type, const char* name, QGM_GarageData* garage = nullptr,
                            int askFirst = 0);
QGM_GameState* OpenGarage();               // to look at the player's robots and charge them
QGM_GameState* OpenNameEntry(char* name);  // six characters, filled up with blanks
QGM_GameState* OpenOptions();
QGM_GameState* OpenPadHelp(const _QGM_PadHelpText* texts);
QGM_GameState* OpenRobotCardHelp();
QGM_GameState* OpenVideo(const char* file);
QGM_GameState* OpenCutscene(int district, int number);
// An evening, or one game (its number) again and again. The record must outlive it.
QGM_GameState* OpenMinigames(SG_Player_States* players, int onlyGame = -1);

QGM_GameState* StartChallenge(int ladder);  // 0 to 5
QGM_GameState* StartTournament();           // from its beginning

void ShowFrontEndMainPage(QGM_GameState* frontEnd);  // in place of the page that is open
