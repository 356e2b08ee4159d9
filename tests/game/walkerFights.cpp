// The test player's battles and robots. Only with WALK_FIGHTS=1 does he really fight.
#include <algorithm>
#include <cstdlib>
#include <map>
#include <ranges>

#include "modes/battle/teams/teamChoice.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "states/gameStateStack.h"
#include "walker.h"

void Walker::Fight(bool won) {
    for (const int end = m_picture + kPatience; !IsHead("Battle"); ReadOn())
        if (m_picture > end) throw std::runtime_error("nobody fights");
    if (won && std::getenv("WALK_FIGHTS")) return PlayBattle();
    Picture();
    if (won) g_gameData.m_garage.CollectRobot(g_battleInfo->m_opponent, 1);
    for (; IsHead("Battle"); Picture()) {  // also the choice of a team
        g_battleInfo->m_result = won ? 1 : 2;
        g_gameStateStack->m_head->RequestShutdown();
    }
    for (int i = 0; i < 2; ++i) Picture();  // until the room has taken the result
    AwaitWalk();
}

// Chooses this and that, and turns the wheel.
void Walker::PlayBattle() {
    constexpr const char* kButtons[] = {"a", "y", "a", "x"};
    constexpr int kBetween = 12, kHeld = 2, kLongest = 20 * 3600;
    for (const int end = m_picture + kLongest; IsHead("Battle");) {
        if (m_picture > end) throw std::runtime_error("the battle doesn't end");
        if (IsHead("Battle Team Select")) {
            // Whoever has won may look at his robots.
            g_battleInfo->m_result == 1 ? VisitGarage() : ChooseTeam();
            continue;
        }
        Picture(m_picture % kBetween < kHeld ? kButtons[m_picture / kBetween % std::size(kButtons)] : "");
    }
    const bool isLost = g_battleInfo->m_result != 1;
    AwaitWalk();
    if (isLost)
        throw LostBattle(std::string("the battle is lost against ") + g_robotNames[g_battleInfo->m_opponent]);
}

// ---- In the garage

void Walker::Tap(const char* button, int times) {
    constexpr int kBetween = 4, kHeld = 2;
    for (int i = 0; i < kBetween * times; ++i) Picture(i % kBetween < kHeld ? button : "");
}

// It lets nobody go who hasn't charged Garno.
void Walker::VisitGarage() {
    constexpr int kCharging = 180, kTalking = 60, kHeld = 2;
    const int time = m_picture % (kCharging + kTalking) - kCharging;
    const char* const button = time / 12 % 2 ? "b" : "a";  // what is said ends with a
    Picture(time < 0 ? "x" : time % 12 < kHeld ? button : "");
}

// How hard a robot hits the next enemy, and how hard it is hit.
static float Promise(int robot) {
    const int type = g_robotData->GetType(robot), enemyType = g_robotData->GetType(g_battleInfo->m_opponent);
    const auto effect = [](int from, int to) { return 1 + float(g_battleAttackEffectivnessLUT[from][to]); };
    return float(g_robotData->GetMaxDamage(robot)) * effect(type, enemyType) / effect(enemyType, type);
}

// Before a battle he takes the strongest robots, and charges them. What is explained to him may swallow some of
// that: then he does it again.
void Walker::ChooseTeam() {
    constexpr int kColumns = 5, kRows = 7, kOpening = 90;  // pictures
    for (int i = 0; i < kOpening; ++i) Picture();
    const QGM_GarageData& garage = g_gameData.m_garage;
    const QGM_RobotSet offer = OfferedRobots(garage, QGM_BATTLE_STORY);
    std::multimap<float, int, std::greater<>> robots;  // by how much they can do against this enemy
    for (int robot = 0; robot < int(offer.size()); ++robot) {
        const int health =
            std::min(garage.m_charge[robot] + garage.m_battery / kTeamSize, g_robotData->GetMaxHealth(robot));
        if (offer[size_t(robot)]) robots.emplace(float(health) * Promise(robot), robot);
    }
    for (const auto& [strength, robot] : robots | std::views::take(kTeamSize)) {
        Tap("up", kRows);
        Tap("left", kColumns);
        Tap("down", robot / kColumns);
        Tap("right", robot % kColumns);
        const int missing = g_robotData->GetMaxHealth(robot) - garage.m_charge[robot];
        for (int i = std::min(missing, int(garage.m_battery)); i > 0; --i) Picture("x");
        Tap("a", 1);
    }
    Tap("a", 2);
}

// After a lost battle. What lies in the room charges the battery, and that his robots; and then there is more of
// it, since he begins the room anew.
void Walker::Recover() {
    constexpr int kVisits = 4;
    for (int visit = 0; visit < kVisits; ++visit) {
        std::vector<std::string> energy;
        for (const auto& block : RoomNow()->m_collision.m_blocks)
            if (block->m_kind == QGM_BLOCK_COLLECTIBLE && block->m_collectibleType == QGM_COLLECT_CHARGE50)
                energy.push_back(block->m_name);
        for (const std::string& name : energy)
            if (RoomNow() && CanReach(name)) Go(name);
        if (!CanWalkNow()) AwaitWalk();
        if (!RoomNow() || RoomNow()->IsBattleStarting()) Fight(false);  // the robot was in his way
        Press("y");
        if (IsHead("Battle Team Select")) ChooseTeam();  // who isn't about to fight only charges them there
        while (IsHead("Battle Team Select")) VisitGarage();
        BeginAnew();
    }
}
