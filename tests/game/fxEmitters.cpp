// Effects that throw things out: what is seen of them, and when they end.
#include "effects.h"

namespace {

constexpr char kScript[] =
    "\"puff\" { SMOKE } "
    "\"sparks\" { SPARKS 20 \"t\" 0.2 0.1 0, 0.05 5, 1 0 1, 0.1 0, 1 1 0 0, 1 1 1 1 } "
    "\"jet\" { JET 20 \"t\" 0.3 0, 0.05 2, 1 0 0 0, 0.1 } "
    "\"bubbles\" { BUBBLES 20 \"t\" 0.3 0, 0.05 2, 1 0 0 0, 0.1 } "
    "\"omrahrobot2\" { OMRAH 20 \"t\" 0.3 0, 0.05 2, 0 0 0 0, 0.2 0 0, 0 0 0 0, 1 1 1 1 } "
    // Arcs of no reach of their own find others that are near enough.
    "\"conductor\" { ELECTRICITYCONDUCTOR 4 0.05 0, 0.05 0.05 0.05 0, 0.001 0, 0 0, 0 0 0, 0 0 0 0 0, 8 0 0 1 "
    "\"t\" "
    "2 2 2 2, 2 2 2 2, 2 2 2 2, \"t\" 0, 2000 }";

constexpr float kAhead[4] = {0, 0, 500, 1};

using Emitters = Effects;

}  // namespace

// A lifetime of 0.2 seconds is over after 12 frames. At frame 20 the effect still counts as
// running because of what it threw out, and by frame 80 that has gone too.
TEST_F(Emitters, EndWithTheLastThatTheyThrewOut) {
    StartWith(kScript);
    for (const char* name : {"sparks", "jet", "bubbles", "omrahrobot2"}) {
        SCOPED_TRACE(name);
        StartAt(name, kAhead, 0.2f);
        Frames(20);
        EXPECT_EQ(Running(), 1);
        Frames(60);
        EXPECT_EQ(Running(), 0);
    }
}

TEST_F(Emitters, GoOnWhenTheyAreStartedAgain) {
    StartWith(kScript);
    QGM_FxInstance* const omrah = StartAt("omrahrobot2", kAhead, 0.2f);
    Frames(50);
    // It has stopped by itself but still exists, which is the moment in which a new start has to
    // revive it.
    EXPECT_EQ(omrah->m_state, QGM_FXSTATE_SHUTDOWN);
    omrah->m_lifetime = 10;
    // The same instance comes back, not a second one beside it. Left alone it would have ended by
    // frame 80, as in the test above; at frame 110 it still shines.
    EXPECT_EQ(StartAt("omrahrobot2", kAhead, 0.2f), omrah);
    Frames(60);
    EXPECT_TRUE(Shines());
}

TEST_F(Emitters, LightningJoinsConductorsOfTheSameValue) {
    StartWith(kScript);
    // They lie 300 apart with the point straight ahead in their middle, where an arc between them
    // has to pass.
    constexpr float kLeft[4] = {-150, 0, 500, 1}, kRight[4] = {150, 0, 500, 1};
    StartAt("conductor", kLeft, kUntilStopped, 1);
    EXPECT_FALSE(Shines());
    // As near as the later partner, so the value 2 instead of 1 is what prevents the arc.
    QGM_FxInstance* const stranger = StartAt("conductor", kRight, kUntilStopped, 2);
    EXPECT_FALSE(Shines());
    m_effects->StopEffect(stranger);
    QGM_FxInstance* const partner = StartAt("conductor", kRight, kUntilStopped, 1);
    EXPECT_TRUE(Shines());
    m_effects->StopEffect(partner);
    Frames(3);
    EXPECT_FALSE(Shines());
}
