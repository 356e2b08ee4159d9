/*
 * Puts a team's robots on the field and turns the events of a battle into their animations.
 * SetupTeam comes first and takes effect once: it fills in health, damage and actors. After that
 * the Anim methods work on m_actor, the one body on stage, and on the selected robot, while
 * m_isDown, m_introAnim and m_lastAttack carry over what one call leaves for the next. A missing
 * actor is allowed for, so a fight can go on where there is nothing to show. QGM_BattleStats adds
 * up a robot's deeds round by round.
 */
#include "teams/battleTeam.h"

#include <algorithm>

#include "bMaths/random.h"
#include "core/frameInfo.h"
#include "progress/battleInfo.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

constexpr float kGround = 2.5f;
constexpr float kDistance = 750;  // from the middle of the arena
constexpr uint32_t kOnStage = QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_SHADOW;
constexpr float kHurtHealth = 0.25f;

// The other boss forms get no actor of their own; SwitchToSelectedRobot shows them with the body
// in place 0.
bool HasPackage(const _QGM_BattleRobotCombatData& robot) {
    return robot.robot < QGM_ROBOT_BOSSFORMS || robot.robot == QGM_ROBOT_DARNO;
}

}  // namespace

// ---- Set-up

void QGM_BattleTeam::SetupTeam(std::span<const QGM_ERobot> robots, const uint8_t* variants, QGM_GarageData* garage,
                               int writeBack, int side) {
    if (m_setUp) return;
    m_setUp = 1;
    m_garage = garage;
    m_writeBack = writeBack;
    m_introAnim = IsFlagSet(QGM_TEAM_WILD) ? QGM_RANIM_BREATHEVIRUS : QGM_RANIM_INTOBATTLE;
    SetupRobots(robots);
    for (int i = 0; i < m_robotCount; ++i) {
        m_stats[i].m_team = side;
        m_stats[i].m_robot = i;
        _QGM_BattleRobotCombatData& robot = m_robots[i];
        robot.variant = variants[i];
        if (m_garage) robot.maxDamage += m_garage->m_bonusDamage[robot.robot];
        // Needs a garage. kFullCharge is a mark and not an amount: it is replaced by the robot's
        // full health, in the garage too, before the charge is capped at maxHealth.
        if (m_writeBack) {
            uint8_t& charge = m_garage->m_charge[robot.robot];
            if (charge == kFullCharge) charge = uint8_t(robot.maxHealth);
            robot.health = std::min<int>(charge, robot.maxHealth);
        }
        if (HasPackage(robot)) m_actors[i] = MakeActor(robot, side);
    }
    SwitchToSelectedRobot();
}

QGM_BattleRobotResource* QGM_BattleTeam::MakeActor(const _QGM_BattleRobotCombatData& robot, int side) const {
    const auto id = QGM_ERobot(robot.robot);
    auto* actor = g_resourceManager->AddResource(new QGM_BattleRobotResource(
        PackageCRC(RobotPackageName(id, robot.variant)), (std::string(g_robotNames[id]) + ".obe").c_str(), id));
    const int shadowSize = IsFlagSet(QGM_TEAM_BOSS) ? 448 : 256;
    actor->SetupShadow(shadowSize, shadowSize);
    actor->SetupOutlineRender(3, 1.4f, 1.8f, 1.3f, 1);
    actor->m_flags &= ~kOnStage;
    actor->m_flags |= QGM_ACTOR_LIT | QGM_ACTOR_EVENTS;
    for (float* position : {actor->m_position, actor->m_nextPosition}) {
        position[1] = kGround;
        position[2] = side == 0 ? kDistance : -kDistance;
    }
    constexpr float kMiddle[4] = {0, 0, 0, 1};
    actor->YRotateToFace(kMiddle);
    return actor;
}

void QGM_BattleTeam::SetAllPackagePriorities() {
    SetSoundPackagePriorities();
    SetRobotPackagePriorities();
}

void QGM_BattleTeam::SetSoundPackagePriorities() {
    for (const _QGM_BattleRobotCombatData& robot : m_robots)
        if (HasPackage(robot))
            g_packageManager->SetRobotSpeechPackagePriority(QGM_ERobot(robot.robot), QGM_PRIORITY_NEEDED);
}

void QGM_BattleTeam::SetRobotPackagePriorities() {
    for (const _QGM_BattleRobotCombatData& robot : m_robots)
        if (HasPackage(robot))
            g_packageManager->SetRobotPackagePriority(QGM_ERobot(robot.robot), robot.variant, QGM_PRIORITY_NEEDED);
}

void QGM_BattleTeam::StoreCharge() const {
    // Only the selected robot is stored, so this has to be called before another one is selected.
    if (m_writeBack) m_garage->m_charge[Selected().robot] = uint8_t(Selected().health);
}

void QGM_BattleTeam::AwardBonusDamage() {
    for (int i = 0; i < m_robotCount; ++i) g_gameData.m_garage.GainBonusDamage(m_robots[i].robot);
}

// ---- The robot on the field

void QGM_BattleTeam::Update() {
    if (!m_actor) return;
    if (m_showRequested) m_actor->ShowMe();
    m_showRequested = 0;
    // The timer runs only while no animation plays, so a long animation holds it up but doesn't
    // use it up.
    if (!m_idleAllowed || !AnimEnded()) return;
    m_idleTimer -= g_frame.m_frameTime;
    if (m_idleTimer <= 0) AnimIdle();
}

void QGM_BattleTeam::SwitchToSelectedRobot() {
    if (!SwitchToSelected()) return;
    // The old body leaves the stage before m_actor changes, as nothing else would hide it later.
    // The new one stays hidden until ShowActiveRobot.
    HideActiveRobot();
    m_actor = m_actors[m_selected] ? m_actors[m_selected] : m_actors[0];
}

void QGM_BattleTeam::HideActiveRobot() {
    if (m_actor) m_actor->m_flags &= ~kOnStage;
}

// It appears with its next update, in the pose that it has by then.
void QGM_BattleTeam::ShowActiveRobot() {
    if (m_actor) m_actor->m_flags |= QGM_ACTOR_UPDATED;
    m_showRequested = 1;
}

void QGM_BattleTeam::SetVolume(float volume) {
    for (QGM_BattleRobotResource* actor : m_actors)
        if (actor) actor->SetSpeechVolume(volume);
}

// No actor counts as finished, so nobody waits for an animation that can't come.
int QGM_BattleTeam::AnimEnded() const { return !m_actor || !m_actor->IsAnimPlaying(); }

// ---- Coming, going and waiting

void QGM_BattleTeam::AnimIntro() {
    ShowActiveRobot();
    m_isDown = 0;
    if (m_actor) m_actor->PlayAnimAndSpeech(m_introAnim, 0, 0);
    m_introAnim = QGM_RANIM_INTOBATTLE;  // for whoever replaces it when it is knocked out
}

int QGM_BattleTeam::AnimOutro() {
    const int from = m_robots[m_current].robot, to = Selected().robot;
    // m_current is the robot on the field and m_selected the one to come, so this works only while
    // the two still differ. A boss's other form keeps the same body; AnimStateChanged plays that
    // change.
    if (!m_actor || m_current == m_selected || to >= QGM_ROBOT_BOSSFORMS) return 0;

    // Garno only changes his shape.
    QGM_ERobotAnimations outro = QGM_RANIM_OUTOFBATTLE;
    m_introAnim = QGM_RANIM_INTOBATTLE;
    // Relies on Garno's shapes having the lowest robot numbers. From QGM_ROBOT_GARNOJET to
    // QGM_ROBOT_GARNOHOV he explodes and reforms; from QGM_ROBOT_GARNOPLUS to QGM_ROBOT_GARNO he
    // powers down and the new shape just breathes.
    if (from <= QGM_ROBOT_GARNOPLUS && to <= QGM_ROBOT_GARNOPLUS) {
        outro = QGM_RANIM_EXPLODE;
        m_introAnim = QGM_RANIM_REFORM;
        if (from == QGM_ROBOT_GARNO && to == QGM_ROBOT_GARNOPLUS) outro = QGM_RANIM_POWERUP;
        if (from == QGM_ROBOT_GARNOPLUS && to == QGM_ROBOT_GARNO) {
            outro = QGM_RANIM_POWERDOWN;
            m_introAnim = QGM_RANIM_BREATHE;
        }
    }
    m_actor->m_flags |= QGM_ACTOR_DRAWN;
    m_actor->PlayAnimAndSpeech(outro, 0, 0);
    return 1;
}

int QGM_BattleTeam::AnimStateChanged() {
    if (!m_actor || m_selected == m_form) return 0;
    m_form = m_selected;
    m_isDown = 0;
    // These animations lie in the order of the forms: form 1 plays the one after
    // QGM_RANIM_STATECHANGEA.
    m_actor->PlayAnimAndSpeech(QGM_ERobotAnimations(QGM_RANIM_STATECHANGEA + m_form), 0, 0);
    return 1;
}

void QGM_BattleTeam::AnimBreathe(int flush) {
    if (!m_actor) return;
    if (flush) m_actor->FlushAnimsAndSpeech();
    if (IsKnockedOut() && !IsFlagSet(QGM_TEAM_BOSS)) return;
    // Hurt is less than a quarter: of a maxHealth of 40, 9 is hurt and 10 is not.
    const bool isHurt = float(Selected().health) < kHurtHealth * float(Selected().maxHealth);
    m_actor->SetDefaultAnimAndSpeech(isHurt ? QGM_RANIM_BREATHEHURT : QGM_RANIM_BREATHE, 0);
}

// Between 4 and 10 seconds.
void QGM_BattleTeam::DrawIdleTimer() { m_idleTimer = 4 + float(bmRand()) / 32767 * 6; }

void QGM_BattleTeam::AllowIdle(int on) {
    if (on) DrawIdleTimer();
    m_idleAllowed = on;
}

void QGM_BattleTeam::AnimIdle() {
    const auto anim = QGM_ERobotAnimations(QGM_RANIM_IDLE1 + m_idleIndex);
    // Moves on to the other animation even if this one turns out to be missing. The timer then
    // stays run out, so the next update tries the other at once.
    m_idleIndex = !m_idleIndex;
    if (!m_actor->HasAnim(anim)) return;
    if (m_actor->IsBreathing()) m_actor->PlayAnimAndSpeech(anim, 0, 1);
    DrawIdleTimer();
}

// ---- Attacks

// Of its name among those of all robots.
static int AttackName(int robot, int attack) {
    // Four names a robot: attack 2 of robot 5 is 22. QGM_ROBOT_DARNO shares those of
    // QGM_ROBOT_GARNOPLUS.
    return 4 * (robot == QGM_ROBOT_DARNO ? int{QGM_ROBOT_GARNOPLUS} : robot) + attack;
}

static QGM_ERobotAnimations AttackAnim(int robot, int attack) {
    const bool isForm = robot >= QGM_ROBOT_BOSSFORMS && robot != QGM_ROBOT_DARNO;
    // The two forms of a boss have neighbouring numbers and share a body, so odd and even choose
    // between two sets of attacks.
    const int first = !isForm ? QGM_RANIM_ATTACK1 : robot % 2 ? QGM_RANIM_ATTACK1B : QGM_RANIM_ATTACK1C;
    return QGM_ERobotAnimations(first + attack);
}

// The strongest first. Not the last one again, but the one that is nearest in strength.
static int PickAttack(float strength, int last) {
    const int attack = strength >= 1 ? 0 : strength >= 0.66f ? 1 : strength >= 0.33f ? 2 : 3;
    // The limits below lie about halfway between the thresholds above: after attack 1, a strength
    // of 0.7 is nearer to 0.66 than to 1 and gives 2, while 0.9 gives 0.
    if (attack != last) return attack;
    switch (attack) {
        case 0: return 1;
        case 1: return strength >= 0.825f ? 0 : 2;
        case 2: return strength >= 0.495f ? 1 : 3;
        default: return 2;
    }
}

int QGM_BattleTeam::AnimAttack(int damage, int kills) {
    const float strength = float(damage) / float(Selected().maxDamage);
    if (m_actor) m_actor->ClearDefaultAnimAndSpeech();
    // A kill gets the strongest attack, even twice running. Otherwise 30 of 60 is a strength of
    // 0.5 and gives 2, or 1 if 2 was the last.
    return AnimAttackForce(kills ? 0 : PickAttack(strength, m_lastAttack));
}

int QGM_BattleTeam::AnimAttackForce(int index) {
    m_lastAttack = index;
    if (m_actor) m_actor->PlayAnimAndSpeech(AttackAnim(Selected().robot, index), 0, 1);
    return AttackName(Selected().robot, index);
}

void QGM_BattleTeam::AnimAfterAttack(int happy) {
    if (!m_actor) return;
    m_actor->PlayAnimAndSpeech(happy ? QGM_RANIM_RESULTSHAPPY : QGM_RANIM_RESULTSUNHAPPY, 0, 0);
    m_actor->SetDefaultAnimAndSpeech(QGM_RANIM_BREATHE, 1);
}

// ---- Hits

// A boss with another form left only goes dark.
QGM_ERobotAnimations QGM_BattleTeam::DeathAnim(QGM_ERobotAnimations last) const {
    return IsFlagSet(QGM_TEAM_BOSS) && !IsEverybodyDeadYet() ? QGM_RANIM_STATEDEAD : last;
}

int QGM_BattleTeam::AnimRecoil(int bigHit, int weak) {
    if (!m_actor) return 0;
    // With weak set, even a robot without health only recoils and isn't marked as down.
    const int isKnockedOut = IsKnockedOut() && !weak;
    QGM_ERobotAnimations anim = QGM_RANIM_RECOILWEAK2;
    if (isKnockedOut)
        anim = DeathAnim(QGM_RANIM_KNOCKEDOUT);
    else if (bigHit)
        anim = QGM_RANIM_RECOILSTRONG;
    else if (m_weakAlternation || !m_actor->HasAnim(QGM_RANIM_RECOILWEAK2))
        anim = QGM_RANIM_RECOILWEAK;
    // Makes the weak recoils take turns: QGM_RANIM_RECOILWEAK2 sets this, and the next weak hit
    // plays QGM_RANIM_RECOILWEAK and clears it.
    m_weakAlternation = anim == QGM_RANIM_RECOILWEAK2;
    m_isDown = isKnockedOut;

    // After a big hit or a knock-out no breathing follows by itself; a later call has to set it
    // again.
    const bool staysThere = bigHit || isKnockedOut;
    if (staysThere) m_actor->ClearDefaultAnimAndSpeech();
    m_actor->PlayAnimAndSpeech(anim, 0, 1);
    if (!staysThere) m_actor->SetDefaultAnimAndSpeech(QGM_RANIM_BREATHE, 1);
    return isKnockedOut;
}

void QGM_BattleTeam::AnimRecoilLoop(int strong) {
    m_strongRecoilLoop = strong;
    m_flags |= QGM_TEAM_RECOILS;
    if (!m_actor) return;
    m_actor->ClearDefaultAnimAndSpeech();
    m_actor->PlayAnimAndSpeech(strong ? QGM_RANIM_RECOILINTOLOOPSTRONG : QGM_RANIM_RECOILINTOLOOPWEAK, 0, 1);
    m_actor->SetDefaultAnimAndSpeech(strong ? QGM_RANIM_RECOILLOOPSTRONG : QGM_RANIM_RECOILLOOPWEAK, 1);
}

int QGM_BattleTeam::AnimRecoilLoopEnd() {
    if (!m_actor) return 0;
    m_actor->FlushAnimsAndSpeech();
    // Health is judged only now that the loop ends, so all damage dealt while it ran counts.
    m_isDown = IsKnockedOut();
    if (m_isDown) {
        m_actor->ClearDefaultAnimAndSpeech();
        m_actor->PlayAnimAndSpeech(DeathAnim(QGM_RANIM_KNOCKEDOUTLOOP), 0, 1);
    } else {
        m_actor->PlayAnimAndSpeech(
            m_strongRecoilLoop ? QGM_RANIM_RECOILOUTOFLOOPSTRONG : QGM_RANIM_RECOILOUTOFLOOPWEAK, 0, 1);
        m_actor->SetDefaultAnimAndSpeech(QGM_RANIM_BREATHE, 0);
    }
    return m_isDown;
}

void QGM_BattleTeam::FinishUpRecoil() {
    if (!IsFlagSet(QGM_TEAM_RECOILS)) return;
    // Cleared at once, so a second call does nothing.
    m_flags &= ~QGM_TEAM_RECOILS;
    AnimRecoilLoopEnd();
}

void QGM_BattleTeam::AttackSkippedRecoil() {
    // A robot that is still falling doesn't lie there yet: its fall is cut short at the end pose,
    // just as for one that never began to fall.
    const bool liesThere = m_isDown && AnimEnded();
    if (!m_actor || !IsKnockedOut() || liesThere) return;
    m_isDown = 1;
    m_actor->ClearDefaultAnimAndSpeech();
    m_actor->FlushAnimsAndSpeech();
    m_actor->JumpToEndOf(DeathAnim(QGM_RANIM_KNOCKEDOUT));
}

// ---- Deeds

void QGM_BattleStats::UpdateStats(const QGM_BattleRules& battle) {
    const QGM_BattleSide& team = battle.GetSide(m_team);
    const bool won = battle.m_attacker == m_team;
    ++m_rounds;
    m_caution += QGM_STANCE_COUNT - team.m_stance;
    m_stanceSum += team.m_stance;
    if (battle.m_previousAttacker == m_team) {  // which turned the wheel
        ++m_spins;
        ++(won ? m_hits : m_misses);
    } else if (won) {
        ++m_counterHits;
        m_counterDamage += battle.m_damageDealt;
    }
    if (won) {
        m_damage += battle.m_damageDealt;
        m_bestHit = std::max(m_bestHit, battle.m_damageDealt);
    }
    // Counted whoever won the round, by the health of the robot that the other team has selected,
    // so the update has to come before that team changes robots.
    m_knockDowns += battle.GetSide(1 - m_team).Selected().health == 0;
}

void QGM_BattleStats::FinaliseStats() {
    // In percent: 3 hits in 4 spins make 75. Without spins it is 0, which also avoids a division
    // by zero.
    m_accuracy = m_spins > 0 ? m_hits * 100 / m_spins : 0;
    m_hitRatio = m_damage > 0 ? (m_counterHits + m_hits) / m_damage : 0;
}
