// The story's battles without pictures, thousands for each enemy: how a player fares who aims well.
// Prints the figures that battlescript.txt is tuned by.
#include <algorithm>
#include <cmath>
#include <map>

#include "bMaths/random.h"
#include "gameTest.h"
#include "modes/battle/fight/rules.h"

namespace {

// Up to this size the whole garage is ready to fight. Beyond it each robot but Garno has an even
// chance to be left out of a battle.
constexpr size_t kAlwaysCharged = 5;

// How often who turns the wheel hits his colour, in percent, by the wins in a row that made its slices smaller.
using HitRates = std::array<int, 4>;
// The index is m_streak: 83 for a first spin, 36 after one repeated win, and the last entry for
// three or more.
constexpr HitRates kPlayersHits = {83, 36, 19, 17};  // of somebody who presses within 50 ms of his aim
constexpr struct {
    float accuracy;
    HitRates hits;
} kRobotsHits[] = {{0.35f, {86, 33, 0, 0}}, {0.4f, {82, 29, 0, 0}}, {0.45f, {78, 25, 0, 0}},
                   {0.5f, {75, 23, 0, 0}},  {0.6f, {63, 19, 0, 7}}, {0.7f, {54, 17, 4, 7}}};

const HitRates& HitsOf(int robot) {
    return std::ranges::min_element(
               kRobotsHits, {},
               [&](const auto& row) { return std::abs(row.accuracy - g_robotData->GetAccuracy(robot)); })
        ->hits;
}

// What a player sees in a robot that is to meet this enemy, who knows the types but doesn't calculate.
float Promise(int robot, float health, int enemy) {
    const int type = g_robotData->GetType(robot), enemyType = g_robotData->GetType(enemy);
    // Table entries are offsets around zero, and adding 1 makes factors of them: an entry of 0.5
    // would count as 1.5.
    const float given = 1 + float(g_battleAttackEffectivnessLUT[type][enemyType]);
    const float taken = 1 + float(g_battleAttackEffectivnessLUT[enemyType][type]);
    // The random factor runs from 100 to 199, so a robot may look almost twice as good as its
    // equal and the choice isn't always the best one. The scale doesn't matter, since promises are
    // only compared with each other.
    return health * float(g_robotData->GetMaxDamage(robot)) * given / taken * float(bmRand() % 100 + 100);
}

struct Battle : QGM_BattleRules {
    // The base is built before the two sides, so at this point its constructor can bind the
    // references but must not use what they refer to.
    Battle() : QGM_BattleRules(m_player, m_enemy) {}

    // Plays one battle to its end and tells whether the enemy's side fell. The streak, the round
    // count and the cards live in this object, so a second call would inherit them; each battle
    // needs a new one.
    bool IsWon(const std::vector<QGM_ERobot>& garage, QGM_ERobot enemy) {
        // Of a larger garage only some are charged.
        std::map<float, QGM_ERobot, std::greater<>> promises;
        for (QGM_ERobot robot : garage)
            if (garage.size() <= kAlwaysCharged || bmRand() % 2 || robot == QGM_ROBOT_GARNO)
                promises[Promise(robot, float(g_robotData->GetMaxHealth(robot)), enemy)] = robot;
        std::vector<QGM_ERobot> team;
        // The map is sorted by falling promise, so the first kTeamSize entries are the most
        // promising robots.
        for (const auto& [promise, robot] : promises)
            if (team.size() < kTeamSize) team.push_back(robot);
        // Has to be set before CalculateInitialHealth, which uses it to make up for an enemy who
        // fights alone.
        m_robotsPerTeam = int(team.size());
        m_player.SetupRobots(team);
        // The further forms of bosses lie in pairs: a boss numbered 30 would have 35 and 36, and
        // number 31 would have 37 and 38. For other enemies the span ends after the first entry
        // and the two computed values are not used.
        const QGM_ERobot forms[] = {enemy, QGM_ERobot(2 * enemy - 25), QGM_ERobot(2 * enemy - 24)};
        m_enemy.SetupRobots(std::span(forms, IsBoss(enemy) ? 3 : 1));
        for (QGM_BattleSide* side : {&m_player, &m_enemy}) side->SwitchToSelected();
        if (!IsBoss(enemy)) GiveDefaultWildCards(1);
        CalculateInitialHealth();
        while (!m_player.IsEverybodyDeadYet() && !m_enemy.IsEverybodyDeadYet()) PlayRound();
        return m_enemy.IsEverybodyDeadYet();
    }

  private:
    // The player picks before the computer does, so his choice rests on the enemy as it stood
    // after the last round. Both switch only when both have picked, and cards of the spin stage
    // act before the wheel is turned.
    void PlayRound() {
        m_cards.ClearCardInfo();
        PickForPlayer();
        PickMeAWinner(1);
        ReplenishWildCards();
        ++m_round;
        m_player.SwitchToSelected();
        m_enemy.SwitchToSelected();
        ActionWildCardHolder(QGM_CARDSTAGE_SPIN);
        ResolveRound(SpinWheel());
        CalculateWhosWinning();
        // Compared after ResolveRound, which settles who attacked. Three wins in a row make the
        // streak 0, 1, 2 and the speed factor 1, 1.15, 1.3225; a change of winner puts both back.
        const bool wonAgain = m_attacker == m_previousAttacker;
        m_streak = wonAgain ? m_streak + 1 : 0;
        m_wheelSpeedFactor = wonAgain ? m_wheelSpeedFactor * 1.15f : 1;
    }

    // Who won it last turns it.
    int SpinWheel() const {
        const HitRates& hits =
            m_attacker == 0 ? kPlayersHits : HitsOf(m_enemy.m_robots[size_t(m_enemy.m_current)].robot);
        // A miss hands the round to the other side, so there is no draw. The index is held at the
        // last column, so a streak of 9 still reads entry 3.
        return bmRand() % 100 < hits[std::min(m_streak, hits.size() - 1)] ? m_attacker : 1 - m_attacker;
    }

    // Any stance, and one of the cards every other time.
    void PickForPlayer() {
        std::array<float, kTeamSize> promises;
        // Weighs the health that is left, not the maximum. A robot that is knocked out promises 0,
        // so any living one with a positive promise is preferred to it.
        std::ranges::transform(m_player.m_robots, promises.begin(), [&](const auto& robot) {
            return robot.health > 0 ? Promise(robot.robot, float(robot.health), m_enemy.Selected().robot) : 0;
        });
        const int best = int(std::ranges::max_element(promises) - promises.begin());
        // With three slots the number runs from 0 to 5: 0 to 2 name a slot, 3 to 5 become -1,
        // which plays no card.
        const int card = bmRand() % (2 * m_player.m_cardSlots);
        TakeChoice(0, best, bmRand() % QGM_STANCE_COUNT, card < m_player.m_cardSlots ? card : -1);
    }

    QGM_BattleSide m_player, m_enemy;
    size_t m_streak = 0;
};

}  // namespace

class BattleBalance : public GameTest {};

TEST_F(BattleBalance, APlayerWinsMostStoryBattlesInGoodTime) {
    constexpr QGM_ERobot kEnemies[] = {// in the story's order
                                       QGM_ROBOT_STRUNN,  QGM_ROBOT_MOWLET,  QGM_ROBOT_OSSARY,  QGM_ROBOT_PIMBLY,
                                       QGM_ROBOT_GRUBBET, QGM_ROBOT_WADELL,  QGM_ROBOT_MRTULLY, QGM_ROBOT_HOPLIN,
                                       QGM_ROBOT_CALAMOR, QGM_ROBOT_HEMMET,  QGM_ROBOT_PARROW,  QGM_ROBOT_LINDEL,
                                       QGM_ROBOT_RIVVET,  QGM_ROBOT_BRAMBLE, QGM_ROBOT_GRAPPEN, QGM_ROBOT_BLIGHTER,
                                       QGM_ROBOT_COINLEY, QGM_ROBOT_TEMBRY,  QGM_ROBOT_ZINDLE,  QGM_ROBOT_ORLICK,
                                       QGM_ROBOT_GIZMOTH, QGM_ROBOT_FENNET,  QGM_ROBOT_DOUSEY,  QGM_ROBOT_TOLVAR,
                                       QGM_ROBOT_SAVORO,  QGM_ROBOT_GORRAK,  QGM_ROBOT_DARNO,   QGM_ROBOT_VASTOR};
    // Applies to garages of one to three robots, that is to Strunn, Mowlet and Ossary; from Pimbly
    // on the garage is larger and battles may take 20 rounds.
    constexpr size_t kFirstDistrict = 3;
    // More than 1800 wins are needed. At this number chance moves the share by about one
    // percentage point, so a figure close to 60 can tip over after a small change.
    constexpr int kBattles = 3000;
    Start({.disc = SAMPLE_DISC});
    // Promise, HitsOf and the setup of both sides read the robots' data, so no battle may begin
    // before it is loaded.
    ASSERT_TRUE(RunUntil([] { return g_robotData->m_loaded; }));

    // The seed makes the figures repeatable. It is set once for the whole list, so a change to one
    // enemy also shifts the random numbers of those after him.
    bmSRand(1);
    std::vector<QGM_ERobot> garage = {QGM_ROBOT_GARNO};
    for (const QGM_ERobot enemy : kEnemies) {
        int won = 0, rounds = 0;
        for (int i = 0; i < kBattles; ++i) {
            Battle battle;
            won += battle.IsWon(garage, enemy);
            rounds += battle.m_round;
        }
        const double length = double(rounds) / kBattles;
        fprintf(stderr, "%-8s won %2d %%  %4.1f rounds\n", g_robotNames[enemy], won * 100 / kBattles, length);
        EXPECT_GT(won, kBattles * 6 / 10) << g_robotNames[enemy];
        EXPECT_LE(length, garage.size() <= kFirstDistrict ? 9 : 20) << g_robotNames[enemy];
        EXPECT_GE(length, 5) << g_robotNames[enemy];
        if (enemy == QGM_ROBOT_GIZMOTH) std::erase(garage, QGM_ROBOT_GARNO);  // Vossa has him until Darno falls
        // Beaten enemies join before the next one is met, which makes the order of the list part
        // of the test. Bosses don't join, and Darno's place is taken by Garno.
        if (!IsBoss(enemy)) garage.push_back(enemy == QGM_ROBOT_DARNO ? QGM_ROBOT_GARNO : enemy);
    }
}
