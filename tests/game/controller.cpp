/*
 * Feeds four controllers from a script of pad input and checks presses, repeats, sticks and times.
 * Play binds each controller to its port, and Frames then advances all of them together while it
 * collects the presses of one. Frame numbers in the script run on over several calls of Frames,
 * whereas the numbers it returns start at 0 in each call.
 */
#include "core/controller.h"

#include <numbers>

#include "engine/displayTest.h"
#include "near.h"

// Four pads that follow a text.
class Controllers : public DisplayTest {
  protected:
    void Play(const char* pads) {
        StartDisplay(pads);
        for (int port = 0; port < 4; ++port) {
            m_pads[port].CreateInputChannels();
            m_pads[port].BindInputChannels(port);
        }
    }

    // Returns the presses of that pad, each with its frame.
    std::vector<std::pair<int, int>> Frames(int count, int port = 0) {
        std::vector<std::pair<int, int>> presses;
        for (int frame = 0; frame < count; ++frame) {
            // The devices have to be read before the controllers are updated, or these would work
            // on the input of the frame before.
            biReadDevices();
            for (QGM_Controller& pad : m_pads) pad.UpdateController();
            for (int button = 0; button < QGM_BUTTON_COUNT; ++button) {
                if (m_pads[port].m_buttons[button].edge) presses.push_back({button, frame});
            }
            Show();
        }
        return presses;
    }

    QGM_Controller m_pads[4];
    QGM_Controller& m_pad = m_pads[0];
};

TEST_F(Controllers, APressCountsOnce) {
    // Each line gives first and last frame, port and input. Ports count from 1 here but from 0 in
    // m_pads.
    Play("5-64 1 a\n80-99 1 start z x y b l r");
    const auto presses = Frames(62);
    ASSERT_EQ(presses.size(), 1u);
    EXPECT_EQ(presses[0].first, QGM_BUTTON_A);
    EXPECT_NEAR(m_pad.m_buttons[QGM_BUTTON_A].heldTime, 1, 0.1f);
    EXPECT_EQ(m_pad.m_idleTime, 0);

    std::vector<int> buttons;
    for (const auto& [button, frame] : Frames(30)) buttons.push_back(button);
    // All seven go down in the same frame, so they come in the order of the button numbers and not
    // in that of the script.
    EXPECT_EQ(buttons, std::vector<int>({QGM_BUTTON_Y, QGM_BUTTON_X, QGM_BUTTON_B, QGM_BUTTON_L, QGM_BUTTON_R,
                                         QGM_BUTTON_Z, QGM_BUTTON_START}));
    EXPECT_EQ(m_pad.m_buttons[QGM_BUTTON_A].heldTime, 0);
    EXPECT_GT(m_pad.m_buttons[QGM_BUTTON_A].releasedTime, 0.3f);
    // This makes 160 frames in all. The last button was let go after frame 99, which leaves about
    // 60 idle frames, or one second.
    Frames(68);
    EXPECT_NEAR(m_pad.m_idleTime, 1, 0.1f);
}

TEST_F(Controllers, ADirectionRepeatsWhileItIsHeld) {
    Play("1-90 1 left\n1-90 3 stick=0,-1");
    const struct { int port, button; } cases[] = {{0, QGM_BUTTON_LEFT}, {2, QGM_BUTTON_DOWN}};
    std::vector<std::pair<int, int>> presses[2];
    // Frames returns the presses of one port only, so both are watched by stepping a single frame
    // at a time.
    for (int frame = 0; frame < 88; ++frame) {
        Frames(1);
        for (int i = 0; i < 2; ++i) {
            const QGM_Button& button = m_pads[cases[i].port].m_buttons[cases[i].button];
            if (button.edge) presses[i].push_back({cases[i].button, frame});
        }
    }
    for (const auto& times : presses) {
        ASSERT_EQ(times.size(), 5u);
        // After the first press the repeats come at about frames 48, 60, 72 and 84. The next would
        // fall behind the 88 frames played.
        for (int i = 1; i < 5; ++i) EXPECT_NEAR(times[size_t(i)].second, 36 + 12 * i, 2) << i;
    }
}

TEST_F(Controllers, SticksHaveADirection) {
    constexpr float kQuarter = std::numbers::pi_v<float> / 2;
    Play("1-9 1 stick=1,0\n1-9 2 stick=0,0.5\n1-9 3 down\n1-9 4 up left cstick=-1,0");
    Frames(2);
    // The angle is 0 at y = 1, which is down, and grows by way of x = 1. The script counts y
    // upwards, so its 0.5 becomes -0.5. Up and left together give a vector of length 1, not 1.41.
    const struct {
        const QGM_Stick& stick;
        float x, y, magnitude, angle;
    } cases[] = {{m_pads[0].m_sticks[0], 1, 0, 1, kQuarter},
                 {m_pads[1].m_sticks[0], 0, -0.5f, 0.5f, 2 * kQuarter},
                 {m_pads[2].m_sticks[0], 0, 1, 1, 0},
                 {m_pads[3].m_sticks[0], -0.7071f, -0.7071f, 1, 2.5f * kQuarter},
                 {m_pads[3].m_sticks[1], -1, 0, 1, 3 * kQuarter}};
    for (const auto& c : cases) {
        const float actual[] = {c.stick.x, c.stick.y, c.stick.magnitude, c.stick.angle};
        EXPECT_TRUE(Near(actual, {c.x, c.y, c.magnitude, c.angle}, 0.02f)) << &c - cases;
    }
}

TEST_F(Controllers, IgnoreAButtonForAWhile) {
    Play("1-99 1 start\n50-99 1 off");
    Frames(5);
    // 0.2 seconds are 12 frames: after 11 the button is still ignored, after 16 it is back. Its
    // held time starts only then, although it was down throughout.
    m_pad.IgnoreButton(QGM_BUTTON_START, 0.2f);
    Frames(11);
    EXPECT_EQ(m_pad.m_buttons[QGM_BUTTON_START].level, 0);
    Frames(5);
    EXPECT_NE(m_pad.m_buttons[QGM_BUTTON_START].level, 0);
    EXPECT_LT(m_pad.m_buttons[QGM_BUTTON_START].heldTime, 0.1f);

    EXPECT_TRUE(m_pad.IsConnected());
    Frames(40);
    EXPECT_FALSE(m_pad.IsConnected());
    // The script holds the button until frame 99, but the pad has been off since frame 50.
    EXPECT_EQ(m_pad.m_buttons[QGM_BUTTON_START].level, 0);
}
