// One side of a battle: what the rules know of it, its robots' actors, and the animations that tell what happens.
#pragma once

#include "fight/battleRobot.h"
#include "fight/rules.h"
#include "progress/garage.h"

// The deeds of one robot.
struct QGM_BattleStats {
    void UpdateStats(const QGM_BattleRules& battle);  // after each round, for the robot that fought
    void FinaliseStats();

    int m_team = 0;
    int m_robot = 0;  // its place in the team
    int m_rounds = 0;
    int m_accuracy = 0;  // percent
    int m_spins = 0;
    int m_hits = 0;  // spins that its team won
    int m_misses = 0;
    int m_counterHits = 0;  // won spins of the other team
    int m_hitRatio = 0;
    int m_knockDowns = 0;
    int m_damage = 0;
    int m_bestHit = 0;
    int m_counterDamage = 0;
    int m_caution = 0;
    int m_stanceSum = 0;
};

class QGM_BattleTeam : public QGM_BattleSide {
  public:
    // Ignored when the team is set up already. The garage, which may be NULL, adds to their damage; with writeBack
    // health comes from it and returns to it.
    void SetupTeam(std::span<const QGM_ERobot> robots, const uint8_t* variants, QGM_GarageData* garage,
                   int writeBack, int side);
    void SetAllPackagePriorities();
    void SetSoundPackagePriorities();
    void SetRobotPackagePriorities();
    void Update();
    void StoreCharge() const;  // the selected robot's health, into the garage that it came from

    void SwitchToSelectedRobot();
    void HideActiveRobot();
    void ShowActiveRobot();
    QGM_BattleRobotResource* GetCurrentRobotResource() const { return m_actor; }
    void SetVolume(float volume);

    void AnimIntro();
    int AnimOutro();         // 0: the same robot stays
    int AnimStateChanged();  // a boss takes its next form; 0 when it has it already
    void AnimBreathe(int flush);
    int AnimAttack(int damage, int kills);  // which of the robots' attacks, for its name
    int AnimAttackForce(int index);
    void AnimAfterAttack(int happy);
    int AnimRecoil(int bigHit, int weak);  // 1 for a knock-out, here and below
    void AnimRecoilLoop(int strong);
    int AnimRecoilLoopEnd();
    void AttackSkippedRecoil();  // lays a beaten robot down; also after attacks that never showed a hit
    void FinishUpRecoil();
    void AllowIdle(int on);
    int AnimEnded() const;
    void AwardBonusDamage();

    std::array<QGM_BattleRobotResource*, kTeamSize> m_actors = {};  // NULL for a boss's other forms
    std::array<QGM_BattleStats, kTeamSize> m_stats;
    int m_character = QGM_PLAYER_HALDEN;  // whose team
    int m_setUp = 0;
    int m_writeBack = 0;
    int m_lastAttack = -1;  // 0 to 3, the strongest first

  private:
    QGM_BattleRobotResource* MakeActor(const _QGM_BattleRobotCombatData& robot, int side) const;
    void AnimIdle();
    void DrawIdleTimer();
    int IsKnockedOut() const { return Selected().health <= 0; }
    QGM_ERobotAnimations DeathAnim(QGM_ERobotAnimations last) const;

    QGM_GarageData* m_garage = nullptr;
    QGM_BattleRobotResource* m_actor = nullptr;  // on the field
    float m_idleTimer = 0;                       // seconds until it does something for itself
    int m_idleAllowed = 0;
    int m_idleIndex = 0;
    int m_form = -1;
    int m_showRequested = 0;
    int m_strongRecoilLoop = 0;
    int m_weakAlternation = 0;
    int m_isDown = 0;  // it was seen to fall
    QGM_ERobotAnimations m_introAnim = QGM_RANIM_INTOBATTLE;
};
