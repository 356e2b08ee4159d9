/*
 * Decides everything that counts in the game, in fixed steps and separately for each seat. A step
 * takes the input of a player or computer, moves the robot towards its target height and the
 * magnet, checks whether it has come down, and last tests what blocks or hurts it. The blocks
 * found there hold for the next step's move. Events are left in now for one step, for the game
 * state and the models to act on. Both variants share this path and differ in what the cells or
 * the barrier and jets do.
 */
#include "tolvarRules.h"

#include <algorithm>
#include <cmath>

#include "bMaths/random.h"

constexpr float kHalfCell = kTolvarCell / 2;

// One row beyond the last is possible here; TolvarMazeCell answers '.' for it.
int QGM_TolvarPlayer::Row() const { return std::clamp(int((kTolvarRobotStart - y) / kTolvarCell), 0, kTolvarRows); }

// Half a cell is added to round to the nearest column: x = 11 is still column 0, x = 12 is column
// 1.
int QGM_TolvarPlayer::Column() const { return std::clamp(int((x + kHalfCell) / kTolvarCell), 0, kTolvarColumns); }

void QGM_TolvarPlayer::Lower() {
    if (stun) return;
    // Counted from where the robot is, not from the old target, so quick presses don't add up to a
    // longer fall.
    targetY = y - kTolvarCell;
    now.pulled = true;
}

QGM_TolvarRules::QGM_TolvarRules(const QGM_Seats& seats, int variant) : m_seats(seats), m_variant(variant) {
    constexpr int kFishers[] = {3, 2, 3, 2}, kMazeRunners[] = {2, 2, 1, 3};
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_TolvarPlayer& player = m_players[seat];
        player.ai.strength = (IsMaze() ? kMazeRunners : kFishers)[seat];
        player.ai.wait = bmRand() & 0x7F;
        // Must come first, since the magnet and the computer's column start from the robot's x.
        PutAtTheTop(player);
        player.magnetX = player.x;
        player.ai.column = player.Column();
        FillLane(player);
    }
}

// What comes down in a field's first column would be caught by the laser's post there.
void QGM_TolvarRules::PutAtTheTop(QGM_TolvarPlayer& player) const {
    player.x = IsMaze() ? 0 : kTolvarCell;
    player.y = player.targetY = kTolvarRobotStart;
    player.stun = player.shield = 0;
}

void QGM_TolvarRules::FillLane(QGM_TolvarPlayer& player) const {
    if (IsMaze()) return;
    // New jets begin their cycles at the steps given in the table, whatever the old ones were
    // doing.
    std::ranges::transform(g_tolvarFields[player.layout].nozzles, player.jets.begin(),
                           [](const QGM_TolvarNozzle& nozzle) { return QGM_TolvarSteamJet(nozzle); });
}

void QGM_TolvarRules::Step(const QGM_SeatPads& pads) {
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        QGM_TolvarPlayer& player = m_players[seat];
        // Cleared even for a player who has finished, or the last events would be acted on again
        // in each step.
        player.now = {};
        if (!IsMaze())
            for (QGM_TolvarSteamJet& jet : player.jets) player.now.steam |= jet.Update();
        // Who has a place is left as is, but the jets above go on blowing.
        if (player.place) continue;
        // Before the start and after the end nobody gives input, yet the robots still drift and
        // can be hit.
        if (m_started && !IsOver()) m_seats[seat].isAI ? Think(player) : Steer(player, pads[seat]);
        Recover(player);
        Move(player, m_seats[seat].isAI);
        Arrive(player);
        // Last, so that it tests the place where the robot ends up, even if Arrive has just put it
        // back at the top.
        Collide(player);
    }
    // After all the seats, so that they face the same laser within one step.
    SwitchBarriers();
    if (m_started && !IsOver()) ++m_steps;
}

void QGM_TolvarRules::Steer(QGM_TolvarPlayer& player, const QGM_SeatPad& pad) {
    constexpr float kSpeed = 1.5f, kLeft = 0, kRight = 95;
    constexpr int kFollowSteps = 30;
    player.follows = std::max(player.follows - 1, 0);
    player.magnetX = std::clamp(player.magnetX + kSpeed * pad.x, kLeft, kRight);
    if (!pad.Pressed(QGM_BUTTON_A) || player.stun) return;
    player.Lower();
    // For 30 steps the robot goes after the magnet sideways, at most 30 pixels for one press.
    // Without a new press it then hangs at its x while the magnet moves on.
    player.follows = kFollowSteps;
}

// A hit robot can't be pulled for a second, and after that it has a moment to get away.
void QGM_TolvarRules::Recover(QGM_TolvarPlayer& player) const {
    constexpr int kShieldSteps = 75;
    if (player.stun > 0) {
        --player.stun;
        // Loaded again in each stunned step, so the shield only starts to run out once the stun is
        // over.
        player.shield = kShieldSteps;
        // A computer in the field variant waits up to 63 steps more after a hit.
        if (!IsMaze()) player.ai.wait = bmRand() & 0x3F;
    }
    player.shield = std::max(player.shield - 1, 0);
}

void QGM_TolvarRules::Move(QGM_TolvarPlayer& player, bool isAI) {
    constexpr float kSpeed = 1, kLowest = -160;
    // A computer's magnet covers an eighth of the way to its column in each step, so it slows down
    // as it gets there.
    if (isAI) player.magnetX += (kTolvarCell * float(player.ai.column) - player.magnetX) / 8;
    const float sideways = std::clamp(player.magnetX - player.x, -kSpeed, kSpeed);
    const bool isFree = sideways < 0 ? !player.blocked.left : !player.blocked.right;
    // Computers' robots follow the magnet without a press.
    if (!player.stun && (player.follows || isAI) && isFree) player.x += sideways;

    // The target climbs back by 1 while the robot sinks by 1, so the 24 pixels of a press close by
    // 2 a step: it sinks 12 pixels in 12 steps and then rises again. Presses must come faster than
    // that to keep it going down. Stunned, the target climbs twice as fast.
    if (player.targetY < kTolvarRobotHover)
        player.targetY += player.stun ? 2 * kSpeed : kSpeed;
    else if (player.targetY > kTolvarRobotHover)
        player.targetY -= kSpeed;
    player.targetY = std::max(player.targetY, kLowest);
    const float upwards = std::clamp(player.targetY - player.y, -kSpeed, kSpeed);
    // The flags come from the last Collide. The target moves on even when the robot itself is held
    // by a wall.
    if (upwards < 0 ? !player.blocked.down : !player.blocked.up) player.y += upwards;
}

void QGM_TolvarRules::Arrive(QGM_TolvarPlayer& player) {
    constexpr float kFoot = -64;
    if (player.y >= kFoot) return;
    player.now.robotDown = true;
    // Places are given in the order of finishing; in the same step the lower seat comes first. The
    // robot isn't put back, so it stays at the magnet.
    if (++player.robots == kRobots) {
        player.place = ++m_finished;
        return;
    }
    // After robots 2 and 4 the layout goes from 0 to 1 and on to 2, where it stays.
    if (player.robots % 2 == 0 && player.layout < kTolvarLayouts - 1) {
        ++player.layout;
        player.now.newLayout = true;
        FillLane(player);
    }
    PutAtTheTop(player);
}

void QGM_TolvarRules::SwitchBarriers() {
    constexpr int kBarrierSteps = 90;
    // The 91st step switches, so the laser is on for 91 steps and then off for 91.
    if (++m_barrierSteps <= kBarrierSteps) return;
    m_barrierSteps = 0;
    m_barrierOn = !m_barrierOn;
}

// As soon as the last place is settled.
bool QGM_TolvarRules::IsOver() const {
    // With four players the third to finish ends the round, as the fourth place is then known.
    // With two, both must finish.
    return GetSeconds() >= kSeconds || m_finished >= std::min(CountPlaying(m_seats), kSeats - 1);
}

QGM_PerSeat<int> QGM_TolvarRules::GetPoints() const {
    QGM_PerSeat<int> points;
    // Places 1 to 4 bring 3, 2, 1 and 0 points, and no place brings 0 as well.
    std::ranges::transform(m_players, points.begin(),
                           [](const QGM_TolvarPlayer& player) { return player.place ? kSeats - player.place : 0; });
    return points;
}

QGM_PerSeat<int> QGM_TolvarRules::GetStrengths() const {
    QGM_PerSeat<int> strengths;
    std::ranges::transform(m_players, strengths.begin(), [](const auto& player) { return player.ai.strength; });
    return strengths;
}

// ---- What blocks and what hits

QGM_TolvarBox TolvarRobotBox(const QGM_TolvarPlayer& player, bool maze) {
    constexpr float kInset = 1, kWidth = 16;
    // y is the upper edge of the robot's cell. In a maze the box is 14 by 22 pixels, otherwise 14
    // by 14 at the foot of the cell: x = 24 gives 31 to 45.
    const float left = player.x + (maze ? 4 : 6), bottom = player.y - kTolvarCell, height = maze ? 24 : 16;
    return {left + kInset, left + kWidth - kInset, bottom + kInset, bottom + height - kInset};
}

// The laser of a barrier hits; its emitters, in the first and the last column, are solid.
static bool IsInBarrier(const QGM_TolvarPlayer& player, float x, float y, bool laser) {
    constexpr float kLaserHalf = 5.6f, kEmitterHalf = 9.6f;
    const float distance = std::abs(y - TolvarRowMiddle(g_tolvarFields[player.layout].barrierRow));
    const bool isBetween = x > kHalfCell && x < kTolvarLaneWidth - kHalfCell;
    // The comparison ties each question to its own part of the row: the laser counts just between
    // the emitters, the emitters just outside that span.
    return laser == isBetween && distance < (laser ? kLaserHalf : kEmitterHalf);
}

bool QGM_TolvarRules::BlocksAt(const QGM_TolvarPlayer& player, float x, float y) const {
    if (IsMaze()) return IsTolvarWall(TolvarMazeCellAt(player.layout, x, y));
    return IsInBarrier(player, x, y, false) ||
           std::ranges::any_of(player.jets, [=](const QGM_TolvarSteamJet& jet) { return jet.BlocksAt(x, y); });
}

bool QGM_TolvarRules::HurtsAt(const QGM_TolvarPlayer& player, float x, float y) const {
    if (IsMaze()) return IsTolvarSpike(TolvarMazeCellAt(player.layout, x, y));
    // The laser hurts only while it is on, but its emitters block at any time.
    return (m_barrierOn && IsInBarrier(player, x, y, true)) ||
           std::ranges::any_of(player.jets, [=](const QGM_TolvarSteamJet& jet) { return jet.BlowsAt(x, y); });
}

// Spikes hit at the box itself, steam and laser a little beyond it.
void QGM_TolvarRules::Collide(QGM_TolvarPlayer& player) const {
    constexpr float kReach = 2;
    constexpr int kStunSteps = 60;
    const auto [left, right, bottom, top] = TolvarRobotBox(player, IsMaze());
    // Each probe shifts a corner 2 pixels one way and holds the flag for that way. As Move goes 1
    // pixel a step at most, a wall is noticed before the box enters it.
    const struct {
        float x, y;
        bool& blocked;
    } probes[] = {{0, -kReach, player.blocked.down},
                  {kReach, 0, player.blocked.right},
                  {0, kReach, player.blocked.up},
                  {-kReach, 0, player.blocked.left}};
    // The probes refer to these flags, so they are cleared before the loop and then only gathered.
    player.blocked = {};
    bool hurt = false;
    // The corners are enough in a maze: the box is smaller than a cell, so no wall or spike fits
    // between them.
    for (const auto& [x, y] : {std::pair(left, bottom), {right, bottom}, {right, top}, {left, top}}) {
        if (IsMaze()) hurt |= HurtsAt(player, x, y);
        for (const auto& probe : probes) {
            probe.blocked |= BlocksAt(player, x + probe.x, y + probe.y);
            if (!IsMaze()) hurt |= HurtsAt(player, x + probe.x, y + probe.y);
        }
    }
    // A robot that stays in the steam or on a spike is hit once, then not again until stun and
    // shield have run out.
    if (!hurt || player.stun || player.shield) return;
    player.stun = kStunSteps;
    player.now.hit = true;
}
