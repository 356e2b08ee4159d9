// The rules of a battle's rounds on plain records. They know no screen, so that battles can be run by the thousand.
// Every random choice is a draw of the engine's generator, in an order that belongs to the rules.
#pragma once

#include <array>
#include <span>

#include "progress/battleInfo.h"
#include "progress/robotData.h"
#include "states/screens.h"

enum QGM_EStance { QGM_STANCE_AGGRESSIVE, QGM_STANCE_STANDARD, QGM_STANCE_DEFENSIVE, QGM_STANCE_COUNT };

// When a played card acts.
enum QGM_EWildCardStage {
    QGM_CARDSTAGE_SPIN,     // the wheel begins to turn
    QGM_CARDSTAGE_STOPPED,  // the wheel has chosen
    QGM_CARDSTAGE_BEFOREDAMAGE,
    QGM_CARDSTAGE_DAMAGE
};

enum QGM_EClash : uint8_t { QGM_CLASH_WEAK, QGM_CLASH_NORMAL, QGM_CLASH_STRONG };

enum QGM_EDamageFlag { QGM_DAMAGE_WEAKTYPE = 1, QGM_DAMAGE_STRONGTYPE = 2, QGM_DAMAGE_BIGHIT = 4 };

enum QGM_EBattleTeamFlag : uint32_t {
    QGM_TEAM_BOSS = 1,
    QGM_TEAM_WILD = 2,  // one robot of the town, without a player
    QGM_TEAM_HUMAN = 4,
    QGM_TEAM_RECOILS = 8  // in a loop, until the attack's last hit
};

extern const std::array<float, QGM_STANCE_COUNT> g_battleAttackPower;
extern const std::array<float, QGM_STANCE_COUNT> g_battleDefensePower;
extern const QGM_EClash g_battleAttackEffectivnessLUT[][QGM_TYPE_COUNT];  // attacker, defender

struct _QGM_BattleRobotCombatData {
    int robot = kNoRobot;
    int variant = 0;  // not 0: its other colours
    int maxHealth = 0;
    int health = 0;
    int maxDamage = 0;
    QGM_EBattleWildCard card = QGM_CARD_NONE;
    int cardUsed = 1;
};

// One side of a battle as the rules see it.
struct QGM_BattleSide {
    void SetupRobots(std::span<const QGM_ERobot> robots);  // with all their health
    int SwitchToSelected();                                // 0 for a boss's other forms: it stays on the field
    uint32_t IsFlagSet(uint32_t flags) const { return m_flags & flags; }
    const _QGM_BattleRobotCombatData& Selected() const { return m_robots[m_selected]; }
    _QGM_BattleRobotCombatData& Selected() { return m_robots[m_selected]; }
    int HowManyRobotsAreDead() const;  // places that hold no robot count too
    int IsEverybodyDeadYet() const { return HowManyRobotsAreDead() == kTeamSize; }

    std::array<_QGM_BattleRobotCombatData, kTeamSize> m_robots;
    int m_robotCount = 0;
    int m_cardSlots = 0;
    int m_current = -1;  // the robot on the field
    int m_selected = 0;  // the robot of the coming round
    int m_stance = QGM_STANCE_AGGRESSIVE;
    int m_switched = 0;  // another robot than in the last round
    int m_healthBefore = 0;
    QGM_EBattleWildCard m_card = QGM_CARD_NONE;     // played this round
    QGM_EBattleWildCard m_newCard = QGM_CARD_NONE;  // dealt after the last choice
    float m_cardMeter = 0;                          // 1 deals a card
    float m_healthShare = 0.5f;                     // of both teams' health
    uint32_t m_flags = 0;                           // QGM_EBattleTeamFlag
};

struct _QGM_WildCardInfo {
    QGM_EBattleWildCard card = QGM_CARD_NONE;
    int team = 0;
};

// The cards that were played in a round, first come first served.
class QGM_WildCardHolder {
  public:
    void PushCardInfo(QGM_EBattleWildCard card, int team);
    int PopCardInfo(_QGM_WildCardInfo* out, QGM_EWildCardStage stage);  // also those of earlier stages
    void ClearCardInfo() { *this = {}; }

  private:
    std::array<_QGM_WildCardInfo, 6> m_cards;
    int m_count = 0;
};

class QGM_BattleRules {
  public:
    QGM_BattleRules(QGM_BattleSide& a, QGM_BattleSide& b) : m_sides{&a, &b} {}
    virtual ~QGM_BattleRules() = default;

    const QGM_BattleSide& GetSide(int team) const { return *m_sides[size_t(team)]; }

    void CalculateInitialHealth();  // a wild robot's grows with the team that it meets
    void GiveDefaultWildCards(int team);
    void TakeChoice(int team, int robot, int stance, int cardSlot);  // cardSlot -1: no card
    void PickMeAWinner(int team);                                    // the computer's own TakeChoice
    void ReplenishWildCards();
    void ActionWildCardHolder(QGM_EWildCardStage stage);
    void CalculateDamage();
    void ResolveRound(int wheelWinner);  // all that follows when the wheel has stopped
    void CalculateWhosWinning();

    // The type of a battle never changes; the rules and screens ask it these questions.
    bool IsDemo() const { return m_type == QGM_BATTLE_DEMO || m_type == QGM_BATTLE_DEMOTEAMS; }
    bool HasTwoPlayers() const { return m_type == QGM_BATTLE_TWOPLAYERS; }
    bool IsAgainstComputer() const { return !IsDemo() && !HasTwoPlayers(); }
    bool IsAgainstRobot() const { return m_type == QGM_BATTLE_STORY; }  // which the player sees first, and wins

    int m_type = QGM_BATTLE_STORY;
    int m_tutorial = 0;  // its number
    bool m_enemyDoesNoDamage = false;
    int m_robotsPerTeam = 1;
    int m_round = 0;
    int m_attacker = 0;
    int m_previousAttacker = 0;
    int m_damage = 0;
    int m_damageDealt = 0;  // no more than the defender had left
    int m_damageFlags = 0;  // QGM_EDamageFlag
    int m_consecutiveBonus = 0;
    float m_typeMultiplier = 1;
    float m_wheelSpeedFactor = 1;  // the wheel's; grows while one team goes on winning it
    QGM_WildCardHolder m_cards;

  protected:
    // What cards do to the wheel and the screen, and what happens between the steps of a round.
    virtual int InvertWheel() { return 1 - m_attacker; }  // the winner from then on
    virtual void VirusWheel() {}
    virtual void OnCardActed(const _QGM_WildCardInfo&, int /*tookEffect*/) {}
    virtual void OnWheelStopped() {}
    virtual void OnHealthChanged(int /*team*/) {}

    std::array<QGM_BattleSide*, 2> m_sides;

  private:
    int ActionWildCard(const _QGM_WildCardInfo& card);
    void DealDamage();
    void PickAnything(QGM_BattleSide& side);
    int PickStance(float caution, float whim) const;
    int PickCard(int team, const _QGM_BattleRobotCombatData& fighter, float attacks, float whim) const;
};
