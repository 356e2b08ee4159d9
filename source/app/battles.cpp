/*
 * Starts the battles of the story, the menu, the lessons, the demo, the challenges and the
 * tournaments. Each start clears the shared record g_battleInfo, fills in who fights, with which
 * garages and where, and then pushes a state onto the game's stack. The order matters: BeginRecord
 * wipes what was entered before it, and OpenBattle reads the type of battle back from the record.
 * What a start leaves out keeps its default value.
 */
#include "states/battles.h"

#include "bMaths/random.h"
#include "modes/battle/fight/battle.h"
#include "modes/battle/teams/teamSelect.h"
#include "modes/explore/room/explore.h"
#include "states/gameStateStack.h"

namespace {

QGM_BattleInfo& BeginRecord(QGM_EBattleType type) {
    *g_battleInfo = {};
    g_battleInfo->m_battleKind = type;
    return *g_battleInfo;
}

// Takes the type from the record, so BeginRecord must have run. Lesson 0 stands for a battle
// without one, and null for robots or names that the caller doesn't prescribe.
QGM_Battle* OpenBattle(int lesson = 0, const QGM_ERobot* robots = nullptr, const char* entrantA = nullptr,
                       const char* entrantB = nullptr, const char* name = "Battle") {
    return g_gameStateStack->PushState<QGM_Battle>(QGM_EBattleType(g_battleInfo->m_battleKind), lesson, robots,
                                                   entrantA, entrantB, name);
}

// Only Vossa's base has another arena inside.
int ArenaOfRoom() { return g_gameData.m_district == QGM_LEVEL_VOSSABASE && g_gameData.m_room > 0; }

// Looks through the whole stack for rooms being explored. If one has an area with the number for
// the return from battle, that becomes the respawn; otherwise the respawn stays as it was.
void RememberPlaceInRoom() {
    for (QGM_GameState* state : std::span(g_gameStateStack->m_states, size_t(g_gameStateStack->m_count))) {
        const auto* room = dynamic_cast<QGM_Explore*>(state);
        // The cast gives null for states of another kind.
        if (!room) continue;
        for (const auto& area : room->m_respawnAreas)
            if (area && area->number == kRespawnAfterBattle) g_gameData.m_respawn = kRespawnAfterBattle;
    }
}

}  // namespace

QGM_GameState* StartStoryBattle(int enemy, int lesson, int arenaVariant) {
    RememberPlaceInRoom();
    QGM_BattleInfo& info = BeginRecord(QGM_BATTLE_STORY);
    // Comes after BeginRecord, so that nothing it may enter in the record is wiped.
    PlayWithStoryGarage();
    info.m_opponent = enemy;
    info.m_arena = g_gameData.m_district;
    // kRoomsArena leaves the choice to the room: variant 1 in the rooms of Vossa's base above
    // number 0, and 0 elsewhere. Another value is taken as it is.
    info.m_arenaVariant = arenaVariant == kRoomsArena ? ArenaOfRoom() : arenaVariant;
    return OpenBattle(lesson);
}

QGM_GameState* StartMenuBattle(const QGM_MenuBattle& battle) {
    QGM_BattleInfo& info = BeginRecord(battle.type);
    // Both sides fight from the one saved garage.
    info.m_garageA = info.m_garageB = &g_gameSave.m_garage;
    info.m_characterA = battle.characterA;
    info.m_characterB = battle.characterB;
    info.m_opponent = battle.enemy;
    info.m_arena = battle.arena;
    info.m_arenaVariant = battle.arenaVariant;
    return OpenBattle();
}

// Lessons count from 1 to 3, and the number picks the enemy: 1 takes the first of the list, 3 the
// last. Another number would read outside it.
QGM_GameState* StartLesson(int number, int lastWords) {
    constexpr int kEnemies[] = {QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY};
    QGM_BattleInfo& info = BeginRecord(QGM_BATTLE_STORY);
    info.m_garageA = info.m_garageB = &g_gameSave.m_garage;
    // The lowest bit of the random number decides: odd gives Halden, even gives Lorna.
    info.m_characterA = bmRand() & 1 ? QGM_PLAYER_HALDEN : QGM_PLAYER_LORNA;
    info.m_opponent = kEnemies[number - 1];
    QGM_Battle* battle = OpenBattle(number);
    // The teacher belongs to the battle, so this can be set only once the battle has been made,
    // and is left out if there is none.
    if (battle) battle->m_teacher->m_endsWithWords = lastWords;
    return battle;
}

QGM_GameState* StartDemoBattle(int arena, int arenaVariant, const QGM_ERobot* robots) {
    QGM_BattleInfo& info = BeginRecord(QGM_BATTLE_DEMO);
    info.m_arena = arena;
    info.m_arenaVariant = arenaVariant;
    return OpenBattle(0, robots);
}

// ---- Challenges

static void BeginChallengeRecord(QGM_GarageData& garage, int enemy) {
    // Shared by the choice of the team and the battle, so both see the same garage, character and
    // enemy.
    QGM_BattleInfo& info = BeginRecord(QGM_BATTLE_STORY);
    info.m_garageA = info.m_garageB = &garage;
    info.m_characterA = BattlePlayerOf(g_gameData.m_character);
    info.m_opponent = enemy;
    info.m_challenge = 1;
}

QGM_GameState* ChooseChallengeTeam(QGM_GarageData& garage, int enemy, QGM_ChosenTeams& team) {
    BeginChallengeRecord(garage, enemy);
    // Hands over the address of team, which must therefore live as long as the pushed state uses
    // it.
    return g_gameStateStack->PushState<QGM_BattleTeamSelect>(QGM_BATTLE_STORY, 0, GetTeamSize(QGM_BATTLE_STORY),
                                                             &team);
}

QGM_GameState* StartChallengeBattle(QGM_GarageData& garage, int enemy, int arena, const QGM_ChosenTeams& team) {
    // Filled anew instead of relying on what ChooseChallengeTeam left, since the record is shared
    // and may have changed in between. The arena has to be set after this.
    BeginChallengeRecord(garage, enemy);
    g_battleInfo->m_arena = arena;
    return OpenBattle(0, team.robots, nullptr, nullptr, "Challenge Battle");
}

// ---- Tournaments

// Only who fights against the computer is called by name.
QGM_GameState* StartTournamentBattle(int arena, int arenaVariant) {
    const auto [first, second] = g_tournament->GetFighters();
    // Looks at the second fighter alone, so it counts on GetFighters to put a computer opponent
    // there.
    const bool isAgainstComputer = g_tournament->m_computer[second];
    QGM_BattleInfo& info = BeginRecord(isAgainstComputer ? QGM_BATTLE_ONEPLAYER : QGM_BATTLE_TWOPLAYERS);
    info.m_garageA = &g_tournament->m_garages[first];
    info.m_garageB = &g_tournament->m_garages[second];
    // A fighter's number serves as index of the garage and as character alike.
    info.m_characterA = first;
    info.m_characterB = second;
    info.m_arena = arena;
    info.m_arenaVariant = arenaVariant;
    info.m_spectators = 0;
    // Between two players the names stay null.
    if (!isAgainstComputer) return OpenBattle();
    QGM_EntrantName names[2];
    g_tournament->GetName(first, names[0]);
    g_tournament->GetName(second, names[1]);
    return OpenBattle(0, nullptr, names[0], names[1]);
}
