#include "states/battles.h"

#include "progress/battleInfo.h"

// Only Vossa's base has another arena inside.
static int ArenaOfRoom() { return g_gameData.m_district == QGM_LEVEL_VOSSABASE && g_gameData.m_room > 0; }

QGM_GameState* StartStoryBattle(int enemy, int lesson, int arenaVariant) {
    *g_battleInfo = {};
    PlayWithStoryGarage();
    g_battleInfo->m_opponent = enemy;
    g_battleInfo->m_arena = g_gameData.m_district;
    g_battleInfo->m_arenaVariant = arenaVariant == kRoomsArena ? ArenaOfRoom() : arenaVariant;
    return OpenBattle(QGM_BATTLE_STORY, "Battle", lesson);
}
