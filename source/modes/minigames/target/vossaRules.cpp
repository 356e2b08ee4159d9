/*
 * Decides the game: which boards rise, where cursors and rockets go, who hits what, and who has
 * how many points. A step clears m_now, raises at most one board, moves the boards on, and then
 * takes the seats in turn: their rockets fly, the pad or a computer's Think gives a press and a
 * push, and Fire and Steer carry them out. A computer thus plays by the same way as a person,
 * through a pad made up for it. Others read m_now, m_cursors and m_hits after the step, and tell
 * the places of the robots through PlaceRobot.
 */
#include "vossaRules.h"

#include <algorithm>
#include <cmath>

#include "bMaths/random.h"
#include "bMaths/vector.h"

using Point = QGM_VossaTarget::Point;

QGM_VossaRules::QGM_VossaRules(const QGM_Seats& seats, int variant, int difficulty)
    : m_seats(seats), m_variant(variant), m_difficulty(difficulty) {
    for (int i = 0; i < kVossaRobots; ++i) PlaceRobot(i, kVossaGallery[i].place);
    for (int seat = 0; seat < kSeats; ++seat) {
        const Point muzzle = GetMuzzle(seat);
        m_cursors[seat].x = muzzle[0];
        m_cursors[seat].y = muzzle[1];
    }
}

void QGM_VossaRules::PlaceRobot(int robot, const std::array<float, 3>& place) {
    const auto& board = kVossaGallery[robot].board;
    // For example, robot13 stands at y -441 and its board is 175 higher, at -266, level with the
    // places of its neighbours in the row.
    m_targets[robot].SetPlace({place[0] + board[0], place[1] + board[1], place[2], 1});
}

// A player's cursor begins at the pixel of the same numbers.
Point QGM_VossaRules::GetMuzzle(int seat) {
    constexpr float kX[] = {-200, -100, 100, 200}, kY = -80;
    return {kX[seat], kY, 0, 1};
}

bool QGM_VossaRules::IsOver() const {
    if (!HasFriends()) return m_hits.size() == kVossaGoal;
    // Equality is enough, as Score never lets points go beyond the goal: 29 and a good hit make
    // 30, not 31.
    return std::ranges::any_of(m_cursors, [](const QGM_VossaCursor& c) { return c.points == kVossaGoal; });
}

QGM_PerSeat<int> QGM_VossaRules::GetPoints() const { return OfEach(m_cursors, &QGM_VossaCursor::points); }

void QGM_VossaRules::Step(const QGM_SeatPads& pads) {
    m_now = {};
    RaiseOne();
    for (QGM_VossaTarget& target : m_targets) target.Step();
    // With four seats, the order is 0 1 2 3 in one step, then 1 0 3 2, 2 3 0 1 and 3 2 1 0. Each
    // seat still gets exactly one turn in a step.
    for (unsigned i = 0; i < kSeats; ++i) {
        // When rockets arrive in the same step, the first one counts. This order is fair for each two seats.
        const int seat = int(i ^ (m_steps % kSeats));
        if (!m_seats[seat].plays) continue;
        QGM_VossaCursor& cursor = m_cursors[seat];
        // Before firing, so that a rocket which ends in this step can be fired again at once, and
        // a new one waits at the muzzle until the next.
        Fly(seat);
        const bool isAI = m_seats[seat].isAI;
        const QGM_SeatPad pad = isAI ? Think(cursor) : pads[seat];
        // False too if the button is pressed while all rockets are in the air, so nothing sounds
        // or rumbles then.
        cursor.hasFired = pad.Pressed(QGM_BUTTON_A) && Fire(seat);
        if (cursor.hasFired) cursor.ai.target = -1;
        // After firing: the shot goes to where the cursor was when the button was pressed, not to
        // where this push takes it.
        Steer(cursor, pad, isAI);
    }
    ++m_steps;
}

void QGM_VossaRules::RaiseOne() {
    constexpr unsigned kFirst = 2, kMost = 6, kStepsPerMore = 300;
    // With friends, two boards may be up at first, three from step 300 on, and six from step 1200
    // on.
    const unsigned allowed = HasFriends() ? std::min(kFirst + m_steps / kStepsPerMore, kMost) : 1;
    if (std::ranges::count_if(m_targets, &QGM_VossaTarget::IsUp) >= allowed) return;
    // One try in a step. If it falls on a robot that may not rise, or on a sliding one in the
    // second variant, nothing rises until a later step, which makes the pauses uneven.
    const int robot = bmRand() % kVossaRobots;
    if (!HasFriends() && robot >= kVossaStanding) return;
    if (!m_targets[robot].MayRise()) return;
    m_targets[robot].Raise(robot == kVossaSpinner, HasFriends());
    m_now.raised = robot;
}

// ---- Rockets

bool QGM_VossaRules::Fire(int seat) {
    constexpr float kSpeed = 200;
    constexpr int kMostSteps = 120;
    QGM_VossaCursor& cursor = m_cursors[seat];
    // A rocket without steps left is free.
    const auto rocket = std::ranges::find(cursor.rockets, 0, &QGM_VossaRocket::steps);
    if (rocket == cursor.rockets.end()) return false;
    const Point aim = Aim(cursor);
    rocket->place = GetMuzzle(seat);
    rocket->steps = kMostSteps;
    // The rocket starts at the muzzle, not at the eye, so it needs a point in space to go to. At
    // 200 in a step, a board at a depth of 3000 is about 15 steps away.
    for (int axis = 0; axis < 3; ++axis) rocket->way[axis] = aim[axis] - rocket->place[axis];
    bmVectorScaleToLength(rocket->way.data(), rocket->way.data(), kSpeed);
    ++cursor.shots;
    return true;
}

// What is seen under the cursor: a board, or the air before the gallery.
Point QGM_VossaRules::Aim(const QGM_VossaCursor& cursor) const {
    constexpr float kAir = 2500;
    // Kept if no board is under the cursor. It lies just before the first row of standing robots,
    // at 2600.
    float z = kAir;
    for (const QGM_VossaTarget& target : m_targets)
        if (target.Covers(cursor.x, cursor.y)) z = target.GetPlace()[2];
    return kVossaView.PointAt(cursor.x, cursor.y, z);
}

void QGM_VossaRules::Fly(int seat) {
    constexpr float kEnd = 7000;
    for (QGM_VossaRocket& rocket : m_cursors[seat].rockets) {
        if (!rocket.steps) continue;
        const Point before = rocket.place;
        for (int axis = 0; axis < 3; ++axis) rocket.place[axis] += rocket.way[axis];
        --rocket.steps;
        // Looks at the whole way of this step, not just its end: 200 at once could carry a rocket
        // past a board between two places.
        const auto target = std::ranges::find_if(
            m_targets, [&](const QGM_VossaTarget& t) { return t.IsHit(before, rocket.place); });
        if (target != m_targets.end()) Score(seat, int(target - m_targets.begin()));
        // Past the gallery it is given back early, after some 35 steps instead of 120, so that a
        // miss doesn't cost the player a rocket for long.
        if (target != m_targets.end() || rocket.place[2] > kEnd) rocket.steps = 0;
    }
}

void QGM_VossaRules::Score(int seat, int target) {
    constexpr int kGood = 2, kBad = -1;
    QGM_VossaCursor& cursor = m_cursors[seat];
    const bool isGood = IsToBeHit(m_targets[target].GetKind());
    ++(isGood ? cursor.goodHits : cursor.badHits);
    const int gain = !HasFriends() ? 1 : isGood ? kGood : kBad;
    // A friend hit at 0 points costs nothing, and the goal is never passed.
    cursor.points = std::clamp(cursor.points + gain, 0, kVossaGoal);
    if (!HasFriends()) m_hits.push_back(seat);
    m_targets[target].Lower();
    m_now.hits.push_back({seat, target, isGood});
}

// ---- Cursors

void QGM_VossaRules::Steer(QGM_VossaCursor& cursor, const QGM_SeatPad& pad, bool isAI) {
    constexpr float kLeft = -254, kRight = 254, kBottom = -118, kTop = 226;
    const float fastest = isAI ? 16 : 24, friction = isAI ? 1 / 16.f : 1 / 6.f;
    auto& [x, y] = cursor.speed;
    x += pad.x;
    y -= pad.y;
    // Limits the way of this step only, in its direction; the speed itself is held down by
    // friction. A steady push settles at push / friction: a computer's 0.6 at 9.6 pixels in a
    // step.
    const float speed = std::hypot(x, y), share = speed > fastest ? fastest / speed : 1;
    cursor.x = std::clamp(cursor.x + x * share, kLeft, kRight);
    cursor.y = std::clamp(cursor.y + y * share, kBottom, kTop);
    x -= x * friction;
    y -= y * friction;
}

// A computer fires once it is where it saw its target, and chooses again.
QGM_SeatPad QGM_VossaRules::Think(QGM_VossaCursor& cursor) const {
    constexpr struct {
        float push, jitter;
    } kSkills[] = {{0.2f, 0.8f}, {0.2f, 0.6f}, {0.5f, 0.4f}, {0.6f, 0.2f}};  // by difficulty
    constexpr float kNear = 5;
    constexpr int kStepsOfPatience = 256;  // on average

    auto& [target, place] = cursor.ai;
    // Giving up now and then keeps a computer from chasing a board it can't get to. One that has
    // gone down is dropped at once.
    if (bmRand() % kStepsOfPatience == 0 || (target >= 0 && !m_targets[target].IsUp())) target = -1;
    // This may find nothing. The target is then still -1, and the cursor goes on toward the last
    // place without firing.
    if (target < 0) Choose(cursor);

    const auto [push, jitter] = kSkills[m_difficulty];
    const auto toward = [&](float from, float to) {
        const float chance = 2 * bmRandShare() - 1;
        // At difficulty 0 this gives -0.6 to 1 toward the target, so it often strays; at
        // difficulty 3 it gives 0.4 to 0.8, always the right way.
        return (from < to ? push : from > to ? -push : 0) + chance * jitter;
    };
    const bool fires =
        target >= 0 && std::abs(place[0] - cursor.x) < kNear && std::abs(place[1] - cursor.y) < kNear;
    const float x = toward(cursor.x, place[0]), y = toward(cursor.y, place[1]);
    // Steer subtracts the pad's y, so it is turned round here.
    return {.x = x, .y = -y, .pressed = uint32_t(fires) << QGM_BUTTON_A};
}

// It looks here and there, and only now and then at a board that is up. Friends it takes by mistake.
void QGM_VossaRules::Choose(QGM_VossaCursor& cursor) const {
    constexpr int kLooks = 16;
    for (int look = 1; look <= kLooks; ++look) {
        const int robot = bmRand() % kVossaStanding;
        const QGM_VossaTarget& target = m_targets[robot];
        // A friend is passed over, except at the last look. A board that is down ends the search
        // with no choice: with two good ones up among the 18, a call succeeds once in nine, and
        // Think calls again in the next step.
        if (target.IsUp() && !IsToBeHit(target.GetKind()) && look < kLooks) continue;
        if (target.IsUp()) cursor.ai = {robot, target.GetMiddle()};
        return;
    }
}
