/*
 * Checks how overlays change their values over time, take colours from a parent and fade as a set,
 * all by numbers and without drawing. Tasks started on an overlay move its values at each update
 * by the time in the global g_frame, which the fixture fixes and clears again. A test therefore
 * sets a value, starts a task, runs some updates and compares the result with one worked out by
 * hand.
 */
#include "overlays/overlay.h"

#include <numbers>

#include "core/frameInfo.h"
#include "overlays/overlaySet.h"

namespace {

// A quarter has an exact binary form, so sums of steps carry no rounding error and many checks can
// ask for equality.
constexpr float kStep = 0.25f;  // of every update, in seconds

class Overlay : public testing::Test {
  protected:
    Overlay() { g_frame.m_frameTime = kStep; }
    ~Overlay() { g_frame = {}; }

    void Update(int count) {
        for (int i = 0; i < count; ++i) m_overlay.Update();
    }
    float X() const { return m_overlay.GetInfoIdx(QGM_INFO_POSITION, 0); }

    QGM_Overlay m_overlay{0, 0};
};

}  // namespace

TEST_F(Overlay, TasksTakeTheirWay) {
    // Four updates make 1 second, which is 1.25 times a duration of 0.8: a loop stands at 0.25 and
    // a ping-pong, on its way back, at 0.75. Easing in gives 1 - cos(45°) = 0.2929 at half time,
    // and easing out sin(45°) = 0.7071. Half eased is the mean of that and the plain 0.5.
    const struct {
        uint32_t flags;
        // In seconds, but for exponential tasks the duration is the share of the remaining way
        // covered by each update: 0.5 gives 0.5, then 0.75. After seven updates the rest is below
        // 0.01 and the task has ended; a share of 2 arrives at once.
        float duration, delay;
        int updates;
        float x;  // on the way from 0 to 1
        int active;
    } cases[] = {
        {0, 1, 0, 1, 0.25f, 1},
        {0, 1, 0, 4, 1, 0},
        {0, 1, 0.5f, 2, 0, 1},
        {0, 1, 0.5f, 3, 0.25f, 1},
        {QGM_TASK_LOOP, 0.8f, 0, 4, 0.25f, 1},
        {QGM_TASK_PINGPONG, 0.8f, 0, 4, 0.75f, 1},
        {QGM_TASK_PINGPONG, 0.8f, 0, 7, 0.1875f, 1},
        {QGM_TASK_LOOP, 0.1f, 0, 1, 0.5f, 1},  // several times round in one step
        {QGM_TASK_EXPONENTIAL, 0.5f, 0, 2, 0.75f, 1},
        {QGM_TASK_EXPONENTIAL, 0.5f, 0, 7, 1, 0},
        {QGM_TASK_EXPONENTIAL, 2, 0, 1, 1, 0},
        {QGM_TASK_REBOUND, 1, 0, 2, 0.5f, 1},
        {QGM_TASK_EASEIN, 1, 0, 2, 0.2929f, 1},
        {QGM_TASK_EASEINOUT, 1, 0, 1, 0.1464f, 1},
        {QGM_TASK_EASEOUT, 1, 0, 2, 0.7071f, 1},
        {QGM_TASK_EASEOUT | QGM_TASK_HALFEASED, 1, 0, 2, 0.6036f, 1},
        {QGM_TASK_OVERSHOOT, 1, 0, 3, 1.0772f, 1},
        {QGM_TASK_FLASH, 1, 0, 1, 0.8536f, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        // One overlay serves all cases, and looping tasks do not end by themselves, so the start
        // is set by hand.
        m_overlay.SetInfo(QGM_INFO_POSITION, 0, 0, 0, 0);
        m_overlay.AlterTo(QGM_INFO_POSITION, 1, 0, 0, 0, c.duration, c.delay, 0, c.flags);
        Update(c.updates);
        EXPECT_NEAR(X(), c.x, 1e-4f);
        EXPECT_EQ(m_overlay.IsActive(QGM_INFO_POSITION), c.active);
    }
}

TEST_F(Overlay, TasksStartFromWhatIsThere) {
    m_overlay.SetInfo(QGM_INFO_POSITION, 10, 5, 0, 0);
    m_overlay.AlterToIdx(QGM_INFO_POSITION, 0, 4, 1, 0, QGM_ALTER_RELATIVE);
    Update(4);
    EXPECT_EQ(X(), 14);
    // With no duration the way back from 2 is over at once, and the value is again what it was.
    m_overlay.AlterFrom(QGM_INFO_POSITION, 2, 0, 0, 0, 0);
    EXPECT_EQ(X(), 14);
    // Without a duration the value is taken as it stands, relative or not: 20 and not 34.
    m_overlay.AlterToIdx(QGM_INFO_POSITION, 0, 20, 0, 0, QGM_ALTER_RELATIVE);
    EXPECT_EQ(X(), 20);
    EXPECT_EQ(m_overlay.GetInfoIdx(QGM_INFO_POSITION, 1), 5);

    m_overlay.AlterToIdx(QGM_INFO_POSITION, 0, 100, 1);
    m_overlay.AlterFromIdx(QGM_INFO_POSITION, 0, 0, 1);  // to where the other task was going
    EXPECT_EQ(X(), 0);
    Update(2);
    EXPECT_EQ(X(), 50);
    // Cancelling leaves the value halfway, whereas ClearAllTasks in the next test brings running
    // tasks to their end.
    m_overlay.CancelAllTasks();
    Update(2);
    EXPECT_EQ(X(), 50);
}

TEST_F(Overlay, TasksEndInOrder) {
    m_overlay.AlterToIdx(QGM_INFO_POSITION, 0, 1, 1, 0, 0, QGM_TASK_PINGPONG);
    m_overlay.AlterToIdx(QGM_INFO_SCALE, 0, 3, 1, 2 * kStep);
    Update(1);
    // The ping-pong ends at its target. The scale has waited for one of its two steps; when the
    // delay is over it jumps straight to 3 without using its duration.
    m_overlay.ClearAllTasks();
    EXPECT_EQ(X(), 1);
    EXPECT_EQ(m_overlay.GetInfoIdx(QGM_INFO_SCALE, 0), 1);  // still waits
    Update(1);
    EXPECT_EQ(m_overlay.GetInfoIdx(QGM_INFO_SCALE, 0), 3);

    // 7 is brought back by one full turn to about 0.717, while 150, more than 23 turns, becomes 0.
    m_overlay.AlterTo(QGM_INFO_ROTATION, 7, 150, 0, 0, kStep);
    Update(1);
    EXPECT_NEAR(m_overlay.GetInfoIdx(QGM_INFO_ROTATION, 0), 7 - 2 * std::numbers::pi, 1e-5);
    EXPECT_EQ(m_overlay.GetInfoIdx(QGM_INFO_ROTATION, 1), 0);
    EXPECT_FALSE(m_overlay.IsActive(QGM_INFO_ANY));
}

TEST_F(Overlay, CornersTakeTheirColours) {
    QGM_Overlay parent(0, 0);
    parent.SetInfo(QGM_INFO_COLOUR, 0.5f, 1, 1, 0.5f);
    parent.SetInfo(QGM_INFO_COLOUR2, 0.25f, 1, 1, 0.25f);
    m_overlay.SetParent(&parent);
    m_overlay.SetInfo(QGM_INFO_COLOUR2, 0.8f, 1, 1, 0.8f);
    // Own and parent's colours are multiplied, the second with the second: 0.8 * 0.25 = 0.2. With
    // its own colour the overlay ignores the parent, unless the parent's alpha is asked for.
    const struct {
        uint32_t style;
        float red[4], alpha;  // of the first corner
    } cases[] = {
        {0, {0.5f, 0.5f, 0.5f, 0.5f}, 0.5f},
        {QGM_STYLE_GRADIENTX, {0.5f, 0.2f, 0.5f, 0.2f}, 0.5f},
        {QGM_STYLE_GRADIENTY, {0.5f, 0.5f, 0.2f, 0.2f}, 0.5f},
        {QGM_STYLE_GRADIENTX | QGM_STYLE_OWNCOLOUR, {1, 0.8f, 1, 0.8f}, 1},
        {QGM_STYLE_OWNCOLOUR | QGM_STYLE_PARENTALPHA, {1, 1, 1, 1}, 0.5f},
    };
    for (const auto& c : cases) {
        m_overlay.SetStyle(c.style);
        for (int corner = 0; corner < 4; ++corner) {
            EXPECT_NEAR(m_overlay.GetColour(0, QGM_EOverlayCorner(corner)), c.red[corner], 1e-6f)
                << c.style << ' ' << corner;
        }
        EXPECT_EQ(m_overlay.GetColour(3, QGM_CORNER_TOPLEFT), c.alpha) << c.style;
    }
}

TEST_F(Overlay, SetsFade) {
    // Fading in shows the set at once; fading out hides it when the time is over, as 0.4 seconds
    // are after two updates. With neither duration nor delay no update is needed.
    const struct {
        int visibleBefore;
        float target, duration, delay;
        int updates;
        int visible, active;
    } cases[] = {
        {0, 1, 1, 0, 1, 1, 1},    {0, 1, 1, 0, 4, 1, 0},         {1, 0, 0.5f, 0, 1, 1, 1},
        {1, 0, 0.4f, 0, 2, 0, 0}, {1, 0, 0, 2 * kStep, 2, 1, 1}, {1, 0, 0, 2 * kStep, 3, 0, 0},
        {0, 1, 0, 0, 0, 1, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        QGM_OverlaySet set(0, nullptr, QGM_SET_ACTIVE);
        set.SetVisible(c.visibleBefore);
        set.AlphaFade(c.target, c.duration, c.delay);
        for (int i = 0; i < c.updates; ++i) set.Update();
        EXPECT_EQ(set.IsVisible(), c.visible);
        // Tells whether a fade is still running or waiting, since it becomes 0 although the set
        // was made with QGM_SET_ACTIVE.
        EXPECT_EQ(set.IsActive(), c.active);
    }
}
