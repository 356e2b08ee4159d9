// Who may fight, and who does when no player chose.
#pragma once

#include <bitset>

#include "fight/rules.h"
#include "progress/garage.h"

using QGM_RobotSet = std::bitset<QGM_ROBOT_BOSSFORMS>;

// Those of the garage that a battle of that type allows; all of them when it would allow none.
QGM_RobotSet OfferedRobots(const QGM_GarageData& garage, int type);
int GetTeamSize(int type);  // 1 to 3, which every team of g_battleInfo's next battle can fill

// For the story's next battle, unless an enemy is set: the first robot of the town that the garage lacks, in its
// own district's arena.
void ChooseOpponent();

void GenerateRandomTeams(QGM_ERobot* teamA, QGM_ERobot* teamB);  // three each, for a demo
void FillBossTeam(QGM_ERobot* team, int boss);                   // with its other forms
