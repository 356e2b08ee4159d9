/*
 * Carries a board of a shooting gallery through its moves and tells where it is. Raise sets its
 * state, Step then moves it on until it falls or Lower is called, and Corner turns the angles into
 * points for drawing and aiming. Lowered boards need Step as well, since that is where the pause
 * runs down that MayRise waits for. IsHit works with a fixed box instead of the corners.
 */
#include "vossaTarget.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bMaths/random.h"

constexpr float kHalf = kVossaBoardSize / 2;
constexpr float kLies = 90, kStands = 180, kHasFallen = 270;

void QGM_VossaTarget::Raise(bool spins, bool maybeFriend) {
    const int chance = bmRand();
    const bool isFriend = maybeFriend && !spins && (chance & 3) == 0;
    m_isUp = true;
    m_spins = spins;
    // The two lowest bits of chance make one board in four a friend, where that is allowed.
    // Another bit then picks one of two neighbouring kinds: 0 or 1 to be hit, 2 or 3 to be
    // avoided.
    m_kind = (isFriend ? QGM_VOSSA_HEART : QGM_VOSSA_RINGS) + (bmRand() & 1);
    m_steps = 0;
    m_angle = spins ? kStands : kLies;
    m_speed = 0;
    m_swingsBack = false;
    m_turn = 0;
}

void QGM_VossaTarget::Lower() { m_isUp = false; }

void QGM_VossaTarget::Step() {
    constexpr int kRestSteps = 120, kStandSteps = 180;
    constexpr float kTurn = 4 * std::numbers::pi_v<float> / 180, kFall = 6;
    if (!m_isUp) {
        m_rest = std::max(m_rest - 1, 0);
        return;
    }
    // Set anew in each step while it is up, so the 120 steps count from its coming down.
    m_rest = kRestSteps;
    ++m_steps;
    if (m_spins)
        m_turn += kTurn;
    else if (m_steps < kStandSteps)
        Swing();
    else if ((m_angle += kFall) >= kHasFallen)
        Lower();
}

// Like a spring that comes to rest where the board stands.
void QGM_VossaTarget::Swing() {
    constexpr float kDamping = 0.7f, kStill = 3;
    const bool isBeyond = m_swingsBack ? m_angle < kStands : m_angle > kStands;
    // From 90 the speed grows by 1 a step, so after 13 steps the angle is 90 + 91 = 181. Being
    // past 180 cuts the speed to 9.1 and turns the pull round. It stops only just past 180, on a
    // forward swing slower than 3.
    if (isBeyond) {
        m_speed *= kDamping;
        if (!m_swingsBack && m_speed < kStill) return;
        m_swingsBack = !m_swingsBack;
    } else {
        m_speed += m_swingsBack ? -1 : 1;
    }
    m_angle += m_speed;
}

// ---- Where it is

// From the hinge, while it lies folded down below it.
QGM_VossaTarget::Point QGM_VossaTarget::Corner(float x, float y) const {
    const float angle = m_angle * std::numbers::pi_v<float> / 180;
    // Points of the board have a negative y: at 180 degrees, -350 gives a height of +350 above the
    // hinge.
    return {m_place[0] + x * std::cos(m_turn), m_place[1] + y * std::cos(angle),
            m_place[2] + y * std::sin(angle) + x * std::sin(m_turn), 1};
}

std::array<QGM_VossaTarget::Point, 4> QGM_VossaTarget::GetCorners() const {
    const float left = m_spins ? 0 : -kHalf, right = left + kVossaBoardSize;
    return {Corner(left, -kVossaBoardSize), Corner(right, -kVossaBoardSize), Corner(right, 0), Corner(left, 0)};
}

std::array<float, 2> QGM_VossaTarget::GetMiddle() const { return kVossaView.PixelOf(Corner(0, -kHalf)); }

// The pixel then lies on the same side of all edges.
bool QGM_VossaTarget::Covers(float x, float y) const {
    if (!m_isUp) return false;
    std::array<std::array<float, 2>, 4> pixels;
    std::ranges::transform(GetCorners(), pixels.begin(), [](const Point& p) { return kVossaView.PixelOf(p); });
    // Ends at 0 or 4 for a pixel inside, depending on whether the board shows its front or its
    // back, as the spinner does in turn.
    int onTheRight = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        const auto& [x1, y1] = pixels[i];
        const auto& [x2, y2] = pixels[(i + 1) % pixels.size()];
        onTheRight += (x2 - x1) * (y - y1) < (y2 - y1) * (x - x1);
    }
    return onTheRight % int(pixels.size()) == 0;
}

// The box around the board is deep, since the board moves on while something flies towards it.
bool QGM_VossaTarget::IsHit(const Point& from, const Point& to) const {
    constexpr float kDepth = 300;
    // The spinner's board hangs on its axis by one edge and so sweeps its whole width to both
    // sides.
    const float reach = m_spins ? kVossaBoardSize : kHalf;
    const float lowest[] = {m_place[0] - reach, m_place[1], m_place[2] - kDepth};
    const float highest[] = {m_place[0] + reach, m_place[1] + kVossaBoardSize, m_place[2] + kDepth};
    float enters = 0, leaves = 1;  // shares of the way
    for (int axis = 0; axis < 3; ++axis) {
        const float way = to[axis] - from[axis];
        // Without movement along this axis there is nothing to divide by: the path is either
        // between the two faces all the way or misses.
        if (way == 0) {
            if (from[axis] <= lowest[axis] || from[axis] >= highest[axis]) return false;
            continue;
        }
        const float a = (lowest[axis] - from[axis]) / way, b = (highest[axis] - from[axis]) / way;
        // The path is inside the box only while it is between the faces of all three axes. If it
        // is so from 0.2 to 0.6 on one axis and from 0.5 to 0.9 on another, 0.5 to 0.6 remains.
        enters = std::max(enters, std::min(a, b));
        leaves = std::min(leaves, std::max(a, b));
    }
    return m_isUp && enters < leaves;
}
