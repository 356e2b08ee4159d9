// Who fights when no player chose.
#pragma once

#include "rules.h"
#include "states/resourceGameState.h"

// For the story's next battle, unless an enemy is set: the first robot of the town that the garage lacks, in its
// own district's arena.
void ChooseOpponent();

void GenerateRandomTeams(QGM_ERobot* teamA, QGM_ERobot* teamB);  // three each, for a demo
void FillBossTeam(QGM_ERobot* team, int boss);                   // with its other forms

// Stands in until players can choose their teams: it takes the last robots of each garage, so that new ones fight,
// and ends at once.
class QGM_BattleTeamSelect : public QGM_ResourceGameState {
  public:
    // robots, variants: places for two teams. NULL: the player only visits the garage.
    QGM_BattleTeamSelect(int kind, int robot, int count, QGM_ERobot* robots, uint8_t* variants, int* firstAttacker,
                         const char* name, int character, const char* entrantA, const char* entrantB);
};
