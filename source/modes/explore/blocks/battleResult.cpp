// What a battle against a wild robot leaves behind in the room.
#include <utility>

#include "blocks/collisionSystem.h"
#include "player/playerBlock.h"
#include "progress/battleInfo.h"
#include "room/explore.h"

constexpr int kWon = 1;
constexpr float kStepUp = 50;  // units: he comes down on the robot's place

// Does nothing unless a battle is pending. The exchange empties m_pendingRobot, so that one result
// is handled once, and the robot is removed whether the battle was won or lost. Its position is
// still read after that.
void QGM_CollisionSystem::CheckBattleResult() {
    if (!m_pendingRobot) return;
    QGM_CollisionBlock& robot = *std::exchange(m_pendingRobot, nullptr);
    robot.Remove();
    if (g_battleInfo->m_result != kWon) return m_explore->Restart();

    m_player->SetPosition(robot.m_at[QGM_POS_CURRENT].position + _TBVector3(0, kStepUp, 0), QGM_POS_CURRENT);
    m_player->m_talking = 0;
    m_player->m_stick = 0;
    m_player->m_controlsLocked = 1;
    m_player->PlayOnly("breathe", 0);
    m_explore->FadeIn();

    const int district = m_explore->m_district;
    // Vossabase is tested first, so none of these tables is read for it.
    if (district == QGM_LEVEL_VOSSABASE || g_battleInfo->m_opponent != g_districtCompletionRobots[district]) return;
    g_gameData.m_districtOpen[district] = 1;
    g_gameData.m_garage.CollectRobot(g_awardedRobot[district], 1);
    m_explore->m_bossTrigger.DistrictFinished();
}
