/*
 * Works out the rounds of a battle: health, damage, wild cards and the choices of the computer.
 * TakeChoice stores what a side wants and queues its card. ResolveRound then takes the wheel's
 * winner and runs the queued cards stage by stage around CalculateDamage and DealDamage, so that
 * each card acts while the value it changes still matters. m_attacker, m_damage and the stances
 * are shared by all these steps, which makes their order part of the rules. PickMeAWinner
 * estimates who will attack next and ends in TakeChoice like a player's choice.
 */
#include "fight/rules.h"

#include <algorithm>
#include <optional>

#include "bMaths/random.h"
#include "states/screens.h"

// Both tables are indexed by stance. What a stance gains in defence it loses in attack: stance 0
// strikes with full force and blocks nothing, stance 2 strikes with half and blocks half.
const std::array<float, QGM_STANCE_COUNT> g_battleAttackPower = {1, 0.75f, 0.5f};
const std::array<float, QGM_STANCE_COUNT> g_battleDefensePower = {0, 0.25f, 0.5f};

// Attackers in rows; defenders in columns: power, fire, water, electric, radiation.
static constexpr QGM_EClash W = QGM_CLASH_WEAK, N = QGM_CLASH_NORMAL, S = QGM_CLASH_STRONG;
// Row and column aren't interchangeable. Fire against water, row 1 and column 2, is weak, while
// water against fire, row 2 and column 1, is strong.
const QGM_EClash g_battleAttackEffectivnessLUT[][QGM_TYPE_COUNT] = {
    {N, N, N, W, W}, {N, W, W, W, S}, {N, S, W, S, N}, {S, S, W, S, W}, {S, W, N, S, S}};
static_assert(std::size(g_battleAttackEffectivnessLUT) == QGM_TYPE_COUNT);

// Indexed by QGM_EClash, like the flags below, so both must keep the order weak, normal, strong.
static constexpr float g_clashFactors[] = {0.5f, 1, 1.5f};
static constexpr int g_clashFlags[] = {QGM_DAMAGE_WEAKTYPE, 0, QGM_DAMAGE_STRONGTYPE};

static constexpr QGM_EWildCardStage g_wildCardStages[] = {
    QGM_CARDSTAGE_DAMAGE,        // double damage
    QGM_CARDSTAGE_STOPPED,       // invert wheel
    QGM_CARDSTAGE_DAMAGE,        // steal health
    QGM_CARDSTAGE_BEFOREDAMAGE,  // health
    QGM_CARDSTAGE_DAMAGE,        // shield
    QGM_CARDSTAGE_SPIN,          // virus
    QGM_CARDSTAGE_BEFOREDAMAGE,  // unblockable
};
// This catches a card without a stage, but not two stages in the wrong order.
static_assert(std::size(g_wildCardStages) == QGM_CARD_COUNT);

constexpr int kMostBonus = 3;
constexpr int kCardHealth = 25;
constexpr float kMeterGrowth = 0.3f;

// This and the next function reach their full range, and stay within it, if bmRand returns 0 to
// 32767.
static float ZeroToOne() { return float(bmRand()) / 32767; }
static float MinusOneToOne() { return float(bmRand()) * 2 / 32767 - 1; }

template <size_t kCount>
static QGM_EBattleWildCard DrawCard(const QGM_EBattleWildCard (&cards)[kCount]) {
    return cards[size_t(bmRand()) % kCount];
}

static QGM_EClash Clash(int attacker, int defender) {
    return g_battleAttackEffectivnessLUT[g_robotData->GetType(attacker)][g_robotData->GetType(defender)];
}

static void Heal(_QGM_BattleRobotCombatData& robot, int health) {
    // Healing stops at maxHealth: 25 points for a robot with 90 of 100 give it 10.
    robot.health = std::min(robot.health + health, robot.maxHealth);
}

// ---- Teams

static bool IsBossForm(int robot) { return robot >= QGM_ROBOT_BOSSFORMS && robot < QGM_ROBOT_DARNO; }

// The span must not be empty, as its first robot decides whether this is a boss's team, and must
// fit into m_robots. A side starts with one card slot per robot; GiveDefaultWildCards may change
// that.
void QGM_BattleSide::SetupRobots(std::span<const QGM_ERobot> robots) {
    m_robots = {};
    m_robotCount = m_cardSlots = int(robots.size());
    m_cardMeter = 0;
    if (robots[0] >= QGM_ROBOT_CALAMOR && robots[0] <= QGM_ROBOT_CHIEFLY) m_flags |= QGM_TEAM_BOSS;
    for (size_t i = 0; i < robots.size(); ++i) {
        const int health = g_robotData->GetMaxHealth(robots[i]);
        m_robots[i] = {.robot = robots[i],
                       .maxHealth = health,
                       .health = health,
                       .maxDamage = g_robotData->GetMaxDamage(robots[i]),
                       .card = QGM_EBattleWildCard(g_robotData->GetWildCard(robots[i])),
                       .cardUsed = 0};
    }
}

int QGM_BattleSide::SwitchToSelected() {
    // A boss's further forms never become the current robot, so m_current stays where it was and
    // the caller is told with 0.
    if (IsBossForm(Selected().robot)) return 0;
    m_current = m_selected;
    return 1;
}

int QGM_BattleSide::HowManyRobotsAreDead() const {
    return int(std::ranges::count_if(m_robots, [](const auto& robot) { return robot.health <= 0; }));
}

void QGM_BattleRules::CalculateInitialHealth() {
    QGM_BattleSide& enemy = *m_sides[1];
    if (!IsAgainstRobot() || enemy.IsFlagSet(QGM_TEAM_BOSS)) return;
    _QGM_BattleRobotCombatData& robot = enemy.m_robots[0];
    // One robot has to stand up to a whole team, so its health is multiplied by the team's size:
    // 50 points against three robots become 150. As the start is the robot's data, a second call
    // gives the same result.
    robot.health = robot.maxHealth = g_robotData->GetMaxHealth(robot.robot) * std::min(m_robotsPerTeam, kTeamSize);
}

// Of a boss only its own form counts. A side without any such robot has no share.
void QGM_BattleRules::CalculateWhosWinning() {
    float shares[2] = {};
    for (int team = 0; team < 2; ++team) {
        int health = 0, maxHealth = 0;
        for (const _QGM_BattleRobotCombatData& robot : m_sides[team]->m_robots) {
            if (IsBossForm(robot.robot)) continue;
            health += robot.health;
            maxHealth += robot.maxHealth;
        }
        if (maxHealth > 0) shares[team] = float(health) / float(maxHealth);
    }
    const float sum = shares[0] + shares[1];
    // The two shares add up to 1 unless both are 0. With 60 of 100 points against 30 of 100, the
    // shares 0.6 and 0.3 become about 0.67 and 0.33.
    for (int team = 0; team < 2; ++team) m_sides[team]->m_healthShare = sum > 0 ? shares[team] / sum : 0;
}

// ---- Cards

void QGM_WildCardHolder::PushCardInfo(QGM_EBattleWildCard card, int team) {
    // A card that finds the holder full is dropped.
    if (m_count < int(m_cards.size())) m_cards[m_count++] = {card, team};
}

int QGM_WildCardHolder::PopCardInfo(_QGM_WildCardInfo* out, QGM_EWildCardStage stage) {
    for (int i = 0; i < m_count; ++i) {
        // A card whose stage is lower than the requested one is taken too, so none is lost if its
        // own stage went by. Cards of the same stage come out in the order in which they were
        // pushed.
        if (g_wildCardStages[m_cards[i].card] > stage) continue;
        *out = m_cards[i];
        std::copy(m_cards.begin() + i + 1, m_cards.begin() + m_count, m_cards.begin() + i);
        --m_count;
        return 1;
    }
    return 0;
}

void QGM_BattleRules::GiveDefaultWildCards(int team) {
    QGM_BattleSide& side = *m_sides[team];
    side.m_cardSlots = std::min(m_robotsPerTeam, kTeamSize);
    for (int slot = 0; slot < side.m_cardSlots; ++slot) {
        _QGM_BattleRobotCombatData& robot = side.m_robots[slot];
        // Only used slots are dealt a new card, so a robot keeps the one it brought along.
        if (!robot.cardUsed) continue;
        const std::span lower(side.m_robots.data(), size_t(slot));
        // Draws again until no lower slot holds the same card. The lower slots must therefore
        // always leave one of the five kinds free, or the loop wouldn't end.
        do {
            robot.card = DrawCard({QGM_CARD_DOUBLEDAMAGE, QGM_CARD_STEALHEALTH, QGM_CARD_SHIELD, QGM_CARD_VIRUS,
                                   QGM_CARD_UNBLOCKABLE});
        } while (std::ranges::count(lower, robot.card, &_QGM_BattleRobotCombatData::card));
        robot.cardUsed = 0;
    }
}

static QGM_EBattleWildCard DealCard(float healthShare) {
    // The share comes from CalculateWhosWinning. A side that is far behind can draw the cards that
    // turn the wheel or restore health; one that is ahead can't draw these or the unblockable one.
    if (healthShare < 0.4f)
        return DrawCard({QGM_CARD_DOUBLEDAMAGE, QGM_CARD_INVERTWHEEL, QGM_CARD_STEALHEALTH, QGM_CARD_HEALTH,
                         QGM_CARD_UNBLOCKABLE});
    if (healthShare < 0.6f)
        return DrawCard({QGM_CARD_DOUBLEDAMAGE, QGM_CARD_SHIELD, QGM_CARD_VIRUS, QGM_CARD_UNBLOCKABLE});
    return DrawCard({QGM_CARD_DOUBLEDAMAGE, QGM_CARD_SHIELD, QGM_CARD_VIRUS});
}

void QGM_BattleRules::ReplenishWildCards() {
    for (int team = 0; team < 2; ++team) {
        QGM_BattleSide& side = *m_sides[team];
        side.m_newCard = QGM_CARD_NONE;
        // The meter grows by 0.3 times the attack power of the stance in TakeChoice. A side that
        // stays with stance 0 gets past 1 in its fourth round, with stance 2 only in its seventh.
        if (side.m_cardMeter < 1) continue;
        const std::span slots(side.m_robots.data(), size_t(side.m_cardSlots));
        const auto free = std::ranges::find_if(slots, [](const auto& robot) { return robot.cardUsed; });
        // With no used slot the full meter is kept, and the card comes as soon as one is free.
        if (free == slots.end()) continue;
        const bool isPupilsEnemy = m_tutorial && team == 1;
        free->card =
            isPupilsEnemy ? DrawCard({QGM_CARD_DOUBLEDAMAGE, QGM_CARD_SHIELD}) : DealCard(side.m_healthShare);
        free->cardUsed = 0;
        side.m_newCard = free->card;
        // What the meter holds beyond 1 is lost, so 1.2 starts again from 0 as well.
        side.m_cardMeter = 0;
    }
}

void QGM_BattleRules::ActionWildCardHolder(QGM_EWildCardStage stage) {
    // Each card is removed before it acts, so it acts once, and the result is reported even when
    // it had no effect.
    for (_QGM_WildCardInfo card; m_cards.PopCardInfo(&card, stage);) OnCardActed(card, ActionWildCard(card));
}

// 0 when the card has no effect, because its owner attacks or doesn't.
int QGM_BattleRules::ActionWildCard(const _QGM_WildCardInfo& card) {
    const bool attacks = card.team == m_attacker;
    switch (card.card) {
        case QGM_CARD_DOUBLEDAMAGE:
            if (attacks) m_damage *= 2;
            return attacks;
        case QGM_CARD_INVERTWHEEL: m_attacker = InvertWheel(); return 1;
        case QGM_CARD_STEALHEALTH:
            // This heals by m_damage as it stands at this moment, before DealDamage limits it to
            // the health that the defender has left.
            if (attacks) Heal(m_sides[card.team]->Selected(), m_damage);
            return attacks;
        case QGM_CARD_HEALTH: Heal(m_sides[card.team]->Selected(), kCardHealth); return 1;
        case QGM_CARD_SHIELD:
            // Whole numbers are halved, so 7 becomes 3. The minimum of 1 was applied earlier, so a
            // damage of 1 becomes 0 here.
            if (!attacks) m_damage /= 2;
            return !attacks;
        case QGM_CARD_VIRUS: VirusWheel(); return 1;
        case QGM_CARD_UNBLOCKABLE:
            // Acts through the defender's stance, and so has to come before CalculateDamage reads
            // it.
            if (attacks) m_sides[1 - card.team]->m_stance = QGM_STANCE_AGGRESSIVE;
            return attacks;
        default: return 0;
    }
}

// ---- Rounds

void QGM_BattleRules::TakeChoice(int team, int robot, int stance, int cardSlot) {
    QGM_BattleSide& side = *m_sides[team];
    // Has to be compared before m_selected is overwritten. ResolveRound ends the winner's run of
    // bonuses if it has changed robots.
    side.m_switched = side.m_selected != robot;
    side.m_selected = robot;
    side.m_stance = stance;
    side.m_cardMeter += kMeterGrowth * g_battleAttackPower[stance];
    side.m_card = QGM_CARD_NONE;
    // A negative slot means that no card is played. A used one is refused, so a card can't be
    // played twice.
    if (cardSlot < 0 || side.m_robots[cardSlot].cardUsed) return;
    side.m_robots[cardSlot].cardUsed = 1;
    side.m_card = side.m_robots[cardSlot].card;
    m_cards.PushCardInfo(side.m_card, team);
}

void QGM_BattleRules::ResolveRound(int wheelWinner) {
    m_previousAttacker = m_attacker;
    m_attacker = wheelWinner;
    // The cards of this stage can still change the attacker, so the bonus and the reactions below
    // are decided by the final one.
    ActionWildCardHolder(QGM_CARDSTAGE_STOPPED);
    if (m_attacker != m_previousAttacker || m_sides[m_attacker]->m_switched) m_consecutiveBonus = 0;
    OnWheelStopped();
    ActionWildCardHolder(QGM_CARDSTAGE_BEFOREDAMAGE);

    // Taken after the health card and before any damage, so that card's gain is already included
    // while stolen health isn't.
    for (QGM_BattleSide* side : m_sides) side->m_healthBefore = side->Selected().health;
    CalculateDamage();
    // Raised only after the damage has been calculated: the first win in a row gets no bonus, the
    // next ones 1, 2 and then 3 each time. The line below keeps the computer from building one up.
    m_consecutiveBonus = std::min(m_consecutiveBonus + 1, kMostBonus);
    if (IsAgainstComputer() && m_attacker == 1) m_consecutiveBonus = 0;
    ActionWildCardHolder(QGM_CARDSTAGE_DAMAGE);
    DealDamage();
    // Both sides are reported, because stolen health changes the attacker as well.
    for (int team = 0; team < 2; ++team) OnHealthChanged(team);
}

void QGM_BattleRules::CalculateDamage() {
    const QGM_BattleSide &attacker = *m_sides[m_attacker], &defender = *m_sides[1 - m_attacker];
    const int base = attacker.Selected().maxDamage + m_consecutiveBonus;
    const float stances = g_battleAttackPower[attacker.m_stance] * (1 - g_battleDefensePower[defender.m_stance]);
    const QGM_EClash clash = Clash(attacker.Selected().robot, defender.Selected().robot);
    m_typeMultiplier = g_clashFactors[clash];
    // With a maximum damage of 20, a bonus of 2, stances that give 0.75 and a strong clash, this
    // is 22 * 1.125, cut from 24.75 to 24. Even the weakest hit starts out with 1 point.
    m_damage = std::max(int(float(base) * (stances * m_typeMultiplier)), 1);
    m_damageFlags = g_clashFlags[clash] | (m_damage >= base / 2 ? QGM_DAMAGE_BIGHIT : 0);
}

void QGM_BattleRules::DealDamage() {
    m_damageDealt = m_damage;
    // The health stays untouched in this case, but m_damageDealt keeps the full damage.
    if (m_enemyDoesNoDamage && m_attacker == 1) return;
    int& health = m_sides[1 - m_attacker]->Selected().health;
    // Limited to what is left, so health never drops below 0 here: 24 points against a health of
    // 10 deal 10.
    m_damageDealt = std::min(m_damage, health);
    health -= m_damageDealt;
}

// ---- The computer's choice

namespace {

constexpr float kCardNoise = 0.5f;

// A robot's worth, more or less: the more a side expects to attack, the less its health matters.
float Worth(const _QGM_BattleRobotCombatData& robot, float attacks, float whim) {
    if (robot.health <= 0) return -1;
    const float health = float(robot.health) / float(robot.maxHealth);
    // When attacks is 1, health makes no difference and every living robot is worth 1; when it is
    // 0, a robot is worth just its share of health. In between, a robot at 0.4 with attacks at 0.5
    // is worth 0.7, before the random part.
    return (1 - health) * attacks + health + MinusOneToOne() * whim;
}

// The living robot of the highest worth; the selected or first living one when none is worth more than -1.
int FindBest(const QGM_BattleSide& side, const float (&worth)[kTeamSize]) {
    std::optional<int> best;
    for (int i = 0; i < kTeamSize; ++i) {
        if (side.m_robots[i].health > 0 && worth[i] > (best ? worth[*best] : -1)) best = i;
    }
    if (best) return *best;
    if (side.Selected().health > 0) return side.m_selected;
    const auto living = std::ranges::find_if(side.m_robots, [](const auto& robot) { return robot.health > 0; });
    return living != side.m_robots.end() ? int(living - side.m_robots.begin()) : side.m_selected;
}

}  // namespace

void QGM_BattleRules::PickMeAWinner(int team) {
    if (IsDemo()) return PickAnything(*m_sides[team]);

    QGM_BattleSide &own = *m_sides[team], &enemy = *m_sides[1 - team];
    // This value scales the random part of every decision below, so 0 makes the choice of robot
    // and stance fully predictable. m_current may still be negative before the first entry, when
    // slot 0 stands in for it.
    const float whim = g_robotData->GetIntelligence(own.m_robots[std::max(own.m_current, 0)].robot);
    // The winner of the last wheel turns the next one, but that turns the faster the more it won.
    const float aim = std::max(0.0f, 1 - (m_wheelSpeedFactor - 1));
    // A speed factor of 1 gives an aim of 1, 1.25 gives 0.75, and from 2 on it is 0. The side that
    // didn't win last expects the remainder.
    const float attacks = team == m_attacker ? aim : 1 - aim;  // how much it expects to

    float worth[kTeamSize], enemyWorth[kTeamSize];
    for (int i = 0; i < kTeamSize; ++i) {
        worth[i] = Worth(own.m_robots[i], attacks, whim);
        enemyWorth[i] = Worth(enemy.m_robots[i], 1 - attacks, whim);
    }
    const int expected = enemy.m_robots[FindBest(enemy, enemyWorth)].robot;
    for (int i = 0; i < own.m_robotCount; ++i) {
        const int robot = own.m_robots[i].robot;
        worth[i] *= g_clashFactors[attacks <= 0.5f ? Clash(robot, expected) : Clash(expected, robot)];
    }
    const int best = FindBest(own, worth);

    int stance = PickStance(1 - attacks, whim);
    int card = -1;
    if (m_tutorial != 1) {
        card = PickCard(team, own.m_robots[best], attacks, whim);
        // This card swaps the roles after the wheel has stopped, so the stance is picked again
        // with the opposite expectation.
        if (card >= 0 && own.m_robots[card].card == QGM_CARD_INVERTWHEEL && stance != QGM_STANCE_AGGRESSIVE)
            stance = PickStance(attacks, whim);
    }
    TakeChoice(team, best, stance, card);
}

// Demo battles never hurt anyone: it only has to look lively.
void QGM_BattleRules::PickAnything(QGM_BattleSide& side) {
    constexpr float kStays = 0.35f;
    // The range is tested first, because Selected may only be used with a valid slot.
    side.m_switched = side.m_selected >= kTeamSize || side.Selected().health <= 0;
    if (side.m_switched || ZeroToOne() > kStays) {
        // This ends only if at least one robot of the side is alive.
        do {
            side.m_selected = bmRand() % kTeamSize;
        } while (side.Selected().health <= 0);
    }
    side.m_stance = bmRand() % QGM_STANCE_COUNT;
}

int QGM_BattleRules::PickStance(float caution, float whim) const {
    const float defence = MinusOneToOne() * whim + caution;
    const bool isLesson = (m_tutorial == 1 || m_tutorial == 2) && m_attacker == 0;
    // The sum is rounded to a stance: without a random part, a caution of 0.2 gives 0, 0.5 gives 1
    // and 1 gives 2. The clamp catches random parts that lead beyond either end.
    return isLesson ? int{QGM_STANCE_DEFENSIVE} : std::clamp(int(2 * defence + 0.5f), 0, QGM_STANCE_COUNT - 1);
}

// The slot of the card to be played, or -1.
int QGM_BattleRules::PickCard(int team, const _QGM_BattleRobotCombatData& fighter, float attacks,
                              float whim) const {
    const QGM_BattleSide& own = *m_sides[team];
    const bool wonLast = team == m_attacker;
    // isHurt is 1 or 0, so healing cards score fully for the slightest damage.
    const float isHit = 1 - attacks, isHurt = fighter.health < fighter.maxHealth;

    int best = -1;
    float highest = 0;
    bool virusSeen = false;
    for (int slot = 0; slot < own.m_cardSlots; ++slot) {
        if (own.m_robots[slot].cardUsed) continue;
        float score = 0;
        switch (own.m_robots[slot].card) {
            case QGM_CARD_DOUBLEDAMAGE: score = attacks; break;
            case QGM_CARD_INVERTWHEEL:
                // Squaring makes the card attractive only to a side that is fairly sure to be hit:
                // 0.9 scores 0.81, but 0.5 only 0.25.
                if (whim > ZeroToOne() || ZeroToOne() > 0.6f) score = isHit * isHit;
                break;
            case QGM_CARD_STEALHEALTH: score = wonLast ? isHurt : 0; break;
            case QGM_CARD_HEALTH: score = isHurt; break;
            case QGM_CARD_SHIELD: score = isHit * isHit; break;
            case QGM_CARD_VIRUS:
                score = m_round > 1 && !wonLast ? isHit : 0;
                virusSeen = true;
                break;
            case QGM_CARD_UNBLOCKABLE: score = attacks * 1.25f; break;
            default: break;
        }
        score += (virusSeen ? -ZeroToOne() : MinusOneToOne()) * whim * kCardNoise;
        if (score > highest) {
            highest = score;
            best = slot;
        }
    }
    // Without a random part a card needs a score of 0.5. At attacks of 0.5, double damage just
    // reaches that and a shield with 0.25 stays in hand.
    const float threshold = MinusOneToOne() * whim * kCardNoise + 0.5f;
    return highest >= threshold ? best : -1;
}
