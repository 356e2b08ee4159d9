/*
 * Checks the debug log, the debug pages with their menu, the debug camera and the frame timers.
 * The log and the timers are tried on objects that the test makes itself, while pages, menu and
 * camera go through the global g_debug in a started game. As that object, the display and the time
 * scale are shared, the tests undo such changes as the slow motion, the PAL mode and the camera
 * before they end.
 */
#include "debug/debugDisplay.h"

#include <cmath>

#include "bKernel/timer.h"
#include "cameras/flyAroundCamera.h"
#include "core/camera.h"
#include "core/frameInfo.h"
#include "debug/debugPages.h"
#include "debug/gui.h"
#include "debug/profile.h"
#include "engine/logOf.h"
#include "engine/textTest.h"
#include "gameTest.h"
#include "resources/packageManager.h"

TEST(DebugLog, KeepsTheLastLines) {
    QGM_DebugControl debug;
    const std::string text(200, 'x');
    const std::string log = LogOf([&] {
        debug.PrintMessage("%s\n", text.c_str());
        for (int i = 0; i < 23; ++i) debug.PrintWarning("%d%%d\n\n", i);
        debug.PrintError("last");
    });
    EXPECT_TRUE(Contains(log, text));
    EXPECT_STREQ(debug.GetLogLine(0).text, "0%d");
    EXPECT_EQ(debug.GetLogLine(0).level, QGM_LOG_WARNING);
    EXPECT_STREQ(debug.GetLogLine(23).text, "last");
    EXPECT_STREQ(debug.m_lastError, "last");

    LogOf([&] { debug.PrintMessage("%s", text.c_str()); });
    // A kept line holds 127 of the 200 characters, although the log above got the whole text.
    EXPECT_EQ(debug.GetLogLine(23).text, text.substr(0, 127));
    EXPECT_STREQ(debug.m_lastError, "last");
}

class DebugDisplay : public GameTest {};

TEST_F(DebugDisplay, ShowsItsPages) {
    PutPackages({{"general\\boot", {{"debug.ttf", "FONT", StoredFont()}}}});
    Start();
    // Only a bare resource state is left on the stack, so that what a game state draws isn't
    // counted as ink of a page.
    g_gameStateStack->DeleteAll();
    g_gameStateStack->PushState<QGM_ResourceGameState>("Test");
    ASSERT_TRUE(RunUntil([] { return g_packageManager->IsPackageLoaded("general\\boot"); }));
    g_debug.PrintError("a line");
    Frames(60);

    auto ink = [] {
        mainFrame();
        const HostPicture picture = HostShownPicture();
        // Counts bright colour bytes, not pixels: a white pixel counts three times. Only zero or
        // more than zero matters.
        return std::ranges::count_if(picture.rgb, [](uint8_t value) { return value > 50; });
    };
    // With no page shown the picture has to be dark, or the counts below would prove nothing.
    EXPECT_EQ(ink(), 0);
    for (int page = 0; page < QGM_DEBUG_COUNT; ++page) {
        g_debug.ShowPage(g_debugPages[page].Word());
        const bool empty = page == QGM_DEBUG_HEAP;
        EXPECT_EQ(ink() > 0, !empty) << g_debugPages[page].name;
    }
    g_debug.m_show = false;
}

TEST_F(DebugDisplay, ItsMenuChooses) {
    // This pad input is what moves the debug camera further down.
    Start({.pads = "1-999 1 cstick=0,1"});
    auto choose = [](int id) { EXPECT_EQ(QGM_DebugControl::GuiCallback_Debug({.id = id}, nullptr), 1); };
    choose(kDebugItemPages + QGM_DEBUG_LIGHTS);
    EXPECT_EQ(g_debug.m_page, QGM_DEBUG_LIGHTS);
    choose(kDebugItemSpeeds + 2);
    EXPECT_EQ(g_frame.m_timeScale, 0.25f);
    choose(kDebugItemSpeeds);
    EXPECT_EQ(g_frame.m_timeScale, 1);
    // The item switches back and forth, hence the second choice, which takes the display out of
    // PAL mode again.
    choose(QGM_DEBUGITEM_PALMODE);
    EXPECT_EQ(bDisplayInfo.height, 512);
    choose(QGM_DEBUGITEM_PALMODE);

    _TBCameraInstance* before = baGetCurrentCameraInstance();
    choose(QGM_DEBUGITEM_CAMERA);
    const auto* camera = static_cast<CBFlyAroundCamera*>(baGetCurrentCameraInstance());
    // The cast above holds only if the current camera is the debug camera, so this has to stop the
    // test before the position is read.
    ASSERT_NE(camera, before);
    Frames(30);
    EXPECT_GT(std::hypot(camera->position[0], camera->position[2]), 500) << "the stick moves it";
    choose(QGM_DEBUGITEM_CAMERA);
    EXPECT_EQ(baGetCurrentCameraInstance(), before);
    EXPECT_EQ(QGM_DebugControl::GuiCallback_Debug({.id = 999}, nullptr), 0);
}

struct Filmed : QGM_ResourceGameState {
    Filmed() : QGM_ResourceGameState("Filmed") { camera.Activate(); }
    QGM_Camera camera{QGM_AIM_POINT};
};

TEST_F(DebugDisplay, TheDebugCameraEndsWithTheState) {
    Start();
    auto* state = g_gameStateStack->PushState<Filmed>();
    g_debug.ToggleDebugCamera();
    // The second state activates a camera of its own, which ends the debug camera that was
    // switched on over the first state.
    auto* above = g_gameStateStack->PushState<Filmed>();
    EXPECT_FALSE(g_debug.m_debugCameraOn);
    g_debug.ToggleDebugCamera();
    above->RequestShutdown();
    state->RequestShutdown();
    mainFrame();
    EXPECT_FALSE(g_debug.m_debugCameraOn);
    EXPECT_EQ(baGetCurrentCameraInstance(), nullptr);
}

TEST(FrameTimes, CountTwoIntervalsOfTwoTimers) {
    HostStart({});
    bInitTimer();
    QGM_TimerProfile timers;
    timers.StartFrame();
    bkSleep(25, 0);
    timers.StopFrame();
    // Times are counted in frames of a sixtieth of a second: 25 ms / 16.67 ms = 1.5.
    EXPECT_NEAR(timers.GetFrameTime(), 1.5f, 0.1f);

    timers.StartFrame();
    // Single timers count in thousandths of a frame, so 10 ms are 600. The third interval of the
    // same timer within a frame gives 0, although it sleeps just as long.
    for (int expected : {600, 600, 0}) {
        timers.StartTimer("a");
        bkSleep(10, 0);
        EXPECT_NEAR(timers.StopTimer("a"), expected, 60);
    }
    EXPECT_EQ(timers.StartTimer("b"), 1);
    EXPECT_LT(timers.StopTimer("b"), 60);
    EXPECT_EQ(timers.StopTimer("b"), 0) << "it wasn't started again";
    // Both timers are taken by "a" and "b", so a third name gets -1 until the next StartFrame
    // frees them.
    EXPECT_EQ(timers.StartTimer("c"), -1);
    EXPECT_EQ(timers.StopTimer("c"), 0);
    timers.StartFrame();
    EXPECT_EQ(timers.StartTimer("c"), 0);
    HostStop();
}
