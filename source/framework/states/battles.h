// How battles begin. Each of these sets g_battleInfo anew, so that nothing of the battle before is left in it, and
// makes the battle the head of the stack (NULL when that is full). When it has gone, the record's m_result tells
// who won.
#pragma once

#include "progress/battleInfo.h"
#include "states/screens.h"

constexpr int kRoomsArena = -1;

// The player's team meets a robot, a boss or the robot of a lesson (1 to 4) in the room of g_gameData. Its
// district's arena may have two variants, of which the room has one.
QGM_GameState* StartStoryBattle(int enemy, int lesson = 0, int arenaVariant = kRoomsArena);

// What the menu's pages choose. The teams come from the collection of all stories.
struct QGM_MenuBattle {
    QGM_EBattleType type = QGM_BATTLE_ONEPLAYER;
    int characterA = QGM_PLAYER_HALDEN;
    int characterB = QGM_PLAYER_VOSSA;
    int enemy = QGM_ROBOT_COUNT;  // of a story battle
    int arena = QGM_LEVEL_RESIDENTIAL;
    int arenaVariant = 0;
};
QGM_GameState* StartMenuBattle(const QGM_MenuBattle& battle);

// A lesson outside the story, 1 to 3, whose robots are given. lastWords: also after a victory.
QGM_GameState* StartLesson(int number, int lastWords);

// robots: three of each side, or NULL for any.
QGM_GameState* StartDemoBattle(int arena, int arenaVariant, const QGM_ERobot* robots = nullptr);

// One team fights all battles of a challenge, and comes from a garage of its own that keeps their damage.
QGM_GameState* ChooseChallengeTeam(QGM_GarageData& garage, int enemy, QGM_ChosenTeams& team);
QGM_GameState* StartChallengeBattle(QGM_GarageData& garage, int enemy, int arena, const QGM_ChosenTeams& team);

// The next match of g_tournament, which a person must fight.
QGM_GameState* StartTournamentBattle(int arena, int arenaVariant);
