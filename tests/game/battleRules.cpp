/*
 * Checks the rules of a fight with no game running: robots come from a short script in the
 * fixture, and the tests set sides, cards and health by hand before they call single steps of a
 * round. The fixture is itself the rules object, so it can reach their inner state and hear their
 * callbacks. One object serves all the cases of a test, so whatever a round leaves behind, such as
 * health, attacker or bonus, has to be set again where it matters.
 */
#include "modes/battle/fight/rules.h"

#include "bMaths/random.h"
#include "states/screens.h"

// The overridden callbacks append to m_log, which turns the order of cards and wheel into a string
// that can be compared.
class BattleRules : public testing::Test, public QGM_BattleRules {
  protected:
    // The base receives references to sides that are built after it. The body runs when all
    // members exist, so the script can be parsed here and made known through the global that the
    // rules read.
    BattleRules() : QGM_BattleRules(m_a, m_b) {
        g_robotData = &m_script;
        m_script.Parse(
            "STRUNN { TYPE POWER HEALTH 60 MAXDAMAGE 10 WILDCARD CARD_HEALTH INTELLEGENCE 0 }"
            "MOWLET { TYPE FIRE HEALTH 50 MAXDAMAGE 20 WILDCARD CARD_DOUBLEDAMAGE INTELLEGENCE 0 }"
            "DOUSEY { TYPE WATER HEALTH 40 MAXDAMAGE 16 WILDCARD CARD_SHIELD INTELLEGENCE 0 }"
            "HOPLIN { TYPE ELECTRIC HEALTH 30 MAXDAMAGE 12 WILDCARD CARD_INVERTWHEEL INTELLEGENCE 1 }"
            "CALAMOR { HEALTH 44 } CALAMOR_2 { HEALTH 48 } CALAMOR_3 { HEALTH 52 }");
        bmSRand(1);
    }
    // The script dies with the fixture, so the global must not go on pointing to it.
    ~BattleRules() override { g_robotData = nullptr; }

    // Writes the card's number and whether it worked: "4+" is card 4 with an effect, "4-" the same
    // card without one.
    void OnCardActed(const _QGM_WildCardInfo& card, int tookEffect) override {
        m_log += std::to_string(card.card) + (tookEffect ? "+" : "-");
    }
    void OnWheelStopped() override { m_log += "wheel "; }
    void VirusWheel() override { m_log += "virus "; }

    QGM_BattleScriptResource m_script{NameCRC{}, "battlescript.txt"};
    QGM_BattleSide m_a, m_b;
    std::string m_log;
};

static constexpr QGM_ERobot kPower = QGM_ROBOT_STRUNN, kFire = QGM_ROBOT_MOWLET, kWater = QGM_ROBOT_DOUSEY,
                            kElectric = QGM_ROBOT_HOPLIN;

TEST_F(BattleRules, DamageDependsOnStancesTypesAndRepeatedAttacks) {
    // Attack and defence are stances, 0 to 2. Water's 16 against fire becomes 24, half as much
    // again. Fire's 20 falls to 10 when it attacks in stance 2, to 11 with a bonus of 3, and to 7
    // if the defender takes stance 1 without that bonus. Garno isn't in the script, and still his
    // hit counts 1 and not 0.
    const struct {
        QGM_ERobot attacker, defender;
        int attack, defence, bonus, damage, flags;
    } cases[] = {
        {kPower, kFire, 0, 0, 0, 10, QGM_DAMAGE_BIGHIT},
        {kPower, kElectric, 0, 2, 0, 2, QGM_DAMAGE_WEAKTYPE},
        {kWater, kFire, 0, 0, 0, 24, QGM_DAMAGE_STRONGTYPE | QGM_DAMAGE_BIGHIT},
        {kWater, kFire, 1, 1, 0, 13, QGM_DAMAGE_STRONGTYPE | QGM_DAMAGE_BIGHIT},
        {kFire, kPower, 2, 0, 0, 10, QGM_DAMAGE_BIGHIT},
        {kFire, kPower, 2, 0, 3, 11, QGM_DAMAGE_BIGHIT},
        {kFire, kPower, 2, 1, 0, 7, 0},
        {QGM_ROBOT_GARNO, kElectric, 2, 2, 0, 1, QGM_DAMAGE_WEAKTYPE | QGM_DAMAGE_BIGHIT},
    };
    // Taken by reference, because the messages work out the number of a failed case from its
    // address.
    for (const auto& c : cases) {
        m_a.SetupRobots({{c.attacker}});
        m_b.SetupRobots({{c.defender}});
        m_a.m_stance = c.attack;
        m_b.m_stance = c.defence;
        m_consecutiveBonus = c.bonus;
        CalculateDamage();
        EXPECT_EQ(m_damage, c.damage) << &c - cases;
        EXPECT_EQ(m_damageFlags, c.flags) << &c - cases;
    }
}

// Fire starts at 20 and power at 30, so a bare hit leaves 20 and 10. Doubled and shielded it is 20
// again. Stolen health lifts the attacker from 20 to 40. The health card leaves its owner at 35,
// which is 25 above the bare hit. An inverted wheel makes B the attacker, whose 10 takes A from 20
// to 10.
TEST_F(BattleRules, CardsActInTheirTurnAndForTheRightSide) {
    // Fire hits power for 20; both have lost 30 before. The cards of the attacker, A, come first.
    const struct {
        std::vector<int> cardsA, cardsB;
        const char* log;
        int attacker, healthA, healthB;
    } cases[] = {
        {{}, {}, "wheel ", 0, 20, 10},
        {{QGM_CARD_DOUBLEDAMAGE}, {QGM_CARD_SHIELD}, "wheel 0+4+", 0, 20, 10},
        {{QGM_CARD_STEALHEALTH}, {QGM_CARD_DOUBLEDAMAGE}, "wheel 2+0-", 0, 40, 10},
        {{QGM_CARD_SHIELD}, {QGM_CARD_HEALTH}, "wheel 3+4-", 0, 20, 35},
        {{QGM_CARD_VIRUS}, {QGM_CARD_UNBLOCKABLE}, "virus 5+wheel 6-", 0, 20, 10},
        {{QGM_CARD_UNBLOCKABLE}, {QGM_CARD_INVERTWHEEL}, "1+wheel 6-", 1, 10, 30},
    };
    for (const auto& c : cases) {
        m_a.SetupRobots({{kFire}});
        m_b.SetupRobots({{kPower}});
        m_a.Selected().health -= 30;
        m_b.Selected().health -= 30;
        // A bonus left from the case before would raise the damage of repeated attacks and spoil
        // the expected health.
        m_attacker = m_consecutiveBonus = 0;
        m_log.clear();
        for (int card : c.cardsA) m_cards.PushCardInfo(QGM_EBattleWildCard(card), 0);
        for (int card : c.cardsB) m_cards.PushCardInfo(QGM_EBattleWildCard(card), 1);
        // Cards of this stage act before the wheel stops, which is why "1+" and "virus 5+" stand
        // in front of "wheel" in the log. The other cards follow in ResolveRound, and not simply
        // side by side: health, card 3, comes before A's shield, card 4.
        ActionWildCardHolder(QGM_CARDSTAGE_SPIN);
        ResolveRound(0);
        EXPECT_EQ(m_log, c.log);
        EXPECT_EQ(m_attacker, c.attacker) << c.log;
        EXPECT_EQ(m_a.Selected().health, c.healthA) << c.log;
        EXPECT_EQ(m_b.Selected().health, c.healthB) << c.log;
    }

    // A defensive stance would lower the hit; with the unblockable card the full 20 has to arrive.
    m_b.m_stance = QGM_STANCE_DEFENSIVE;
    m_cards.PushCardInfo(QGM_CARD_UNBLOCKABLE, 0);
    ResolveRound(0);
    EXPECT_EQ(m_damage, 20);
}

TEST_F(BattleRules, OnlyThePlayersAttacksGrow) {
    m_a.SetupRobots({{kPower, kPower}});
    m_b.SetupRobots({{kFire}});
    std::vector<int> damages;
    // Side 0 rises from 10 by one for each repeated win and stops at 13. Side 1 stays at 20 when
    // it repeats, and after its wins side 0 begins at 10 again.
    for (int winner : {0, 0, 0, 0, 0, 1, 1, 0}) {
        // Refilled in each round, so that nobody is knocked out and the damage depends on the
        // streak alone.
        m_a.Selected().health = m_b.Selected().health = 50;
        ResolveRound(winner);
        damages.push_back(m_damage);
    }
    EXPECT_EQ(damages, (std::vector{10, 11, 12, 13, 13, 20, 20, 10}));

    // Both robots of side 0 are of the same kind, so the switch is the only difference: staying
    // would have given 11 after the win before.
    TakeChoice(0, 1, QGM_STANCE_AGGRESSIVE, -1);
    m_b.Selected().health = 4;
    ResolveRound(0);
    EXPECT_EQ(m_damage, 10) << "from another robot";
    // m_damage keeps the full strength of the hit, while m_damageDealt stops at the 4 health that
    // were left.
    EXPECT_EQ(m_damageDealt, 4);
    EXPECT_TRUE(m_b.IsEverybodyDeadYet());
}

TEST_F(BattleRules, CardsAreDealtForBoldness) {
    m_a.SetupRobots({{kFire, kPower}});
    m_b.SetupRobots({{kPower}});
    m_robotsPerTeam = 3;
    CalculateInitialHealth();
    GiveDefaultWildCards(1);
    // One robot stands against teams of three, so its 60 are multiplied by 3.
    EXPECT_EQ(m_b.Selected().health, 180);
    EXPECT_EQ(m_b.m_robots[0].card, QGM_CARD_HEALTH) << "its own";
    // Card places exist without a robot in them: this side has one robot but is dealt cards for
    // three places.
    EXPECT_NE(m_b.m_robots[1].card, m_b.m_robots[2].card);

    int rounds = 0;
    // Marking the card as used frees a place; without one a new card would have nowhere to go. The
    // 20 only keeps the loop from running on if no card comes.
    for (m_a.m_robots[1].cardUsed = 1; m_a.m_newCard == QGM_CARD_NONE && rounds < 20; ++rounds) {
        TakeChoice(0, 0, QGM_STANCE_AGGRESSIVE, -1);
        ReplenishWildCards();
    }
    EXPECT_EQ(rounds, 4);
    EXPECT_EQ(m_a.m_robots[1].card, m_a.m_newCard);
    EXPECT_LT(m_a.m_cardMeter, 0.1f);

    TakeChoice(0, 1, QGM_STANCE_DEFENSIVE, 0);
    EXPECT_EQ(m_a.m_card, QGM_CARD_DOUBLEDAMAGE);
    TakeChoice(0, 1, QGM_STANCE_DEFENSIVE, 0);
    EXPECT_EQ(m_a.m_card, QGM_CARD_NONE) << "it is used up";
    for (int i = 0; i < 10; ++i) TakeChoice(0, 0, QGM_STANCE_AGGRESSIVE, -1);
    // Makes the first card unused again, so both places are taken. The meter, filled by ten bold
    // choices, then has to stay above 1 and not be spent.
    m_a.m_robots[0].cardUsed = 0;
    ReplenishWildCards();
    EXPECT_GT(m_a.m_cardMeter, 1) << "waits for a free place";
}

TEST_F(BattleRules, TheComputerPlaysWithWhatLives) {
    m_a.SetupRobots({{kFire, kFire, kFire}});
    m_robotsPerTeam = 3;
    for (int type : {QGM_BATTLE_STORY, QGM_BATTLE_DEMO}) {
        m_type = type;
        // The three places, five healths and two attackers make 30 combinations, and 300 passes
        // meet each of them ten times. The repeats are there because the computer's choice may
        // depend on random numbers.
        for (int i = 0; i < 300; ++i) {
            m_b.SetupRobots({{kPower, kElectric, kFire}});
            const int living = i % 3;
            for (int k = 0; k < 3; ++k) m_b.m_robots[k].health = k == living ? 1 + i % 5 : 0;
            m_attacker = i / 3 % 2;
            m_cards.ClearCardInfo();
            PickMeAWinner(1);
            ASSERT_EQ(m_b.m_selected, living);
        }
    }

    // The loop ends with the demo type, so the story's has to be set again.
    m_type = QGM_BATTLE_STORY;
    // Without whims it attacks when it turns the wheel, and hides when it doesn't.
    m_b.SetupRobots({{kPower}});
    m_attacker = 1;
    PickMeAWinner(1);
    EXPECT_EQ(m_b.m_stance, QGM_STANCE_AGGRESSIVE);
    m_attacker = 0;
    PickMeAWinner(1);
    EXPECT_EQ(m_b.m_stance, QGM_STANCE_DEFENSIVE);

    // A shield for the hit that it expects.
    m_b.SetupRobots({{kWater}});
    // Side 0 still turns the wheel here, so the computer has a hit to expect, and the shield is
    // the card that water brings along.
    PickMeAWinner(1);
    EXPECT_EQ(m_b.m_card, QGM_CARD_SHIELD);
}

TEST_F(BattleRules, SharesOfHealthAreNumbers) {
    m_a.SetupRobots({{kFire, kPower}});
    m_b.SetupRobots({{QGM_ROBOT_CALAMOR, QGM_ROBOT_CALAMOR2, QGM_ROBOT_CALAMOR3}});
    EXPECT_TRUE(m_b.IsFlagSet(QGM_TEAM_BOSS));
    CalculateWhosWinning();
    EXPECT_FLOAT_EQ(m_a.m_healthShare, 0.5f);
    // Shares weigh how full each side is, not its points: a half against a full side gives 0.5 /
    // 1.5, a third.
    m_a.m_robots[1].health = 5;  // 55 of 110
    CalculateWhosWinning();
    EXPECT_FLOAT_EQ(m_a.m_healthShare, 1 / 3.0f);
    for (auto& robot : m_a.m_robots) robot.health = 0;
    // With both sides at zero the share would be 0 / 0; it has to come out as 0 and not as NaN.
    // Emptying the first form is enough for the boss, though the later ones keep their health.
    m_b.m_robots[0].health = 0;
    CalculateWhosWinning();
    EXPECT_EQ(m_a.m_healthShare, 0);
    EXPECT_EQ(m_b.m_healthShare, 0);
}
