/*
 * Tests what is shown while the drive has an error, and what the reset button does afterwards. An
 * error holds the game inside a single mainFrame, or inside Start when the disc is missing, so the
 * tests act from the onPicture callback: at the 20th picture it measures the yellow text and then
 * mends the drive, which lets the held call return. The counters are members because the callback
 * is still used after Start has returned.
 */
#include "states/resetAndDisc.h"

#include "console/dvd.h"
#include "gameTest.h"

class DiscErrors : public GameTest {
  protected:
    // Yellow text of the picture that is shown.
    static int TextPixels() {
        const HostPicture picture = HostShownPicture();
        int count = 0;
        for (size_t i = 0; i + 2 < picture.rgb.size(); i += 3) {
            // Three bytes make a pixel. Red and green above 150 with blue below 100 count as
            // yellow; white fails by its blue.
            count += picture.rgb[i] > 150 && picture.rgb[i + 1] > 150 && picture.rgb[i + 2] < 100;
        }
        return count;
    }

    int m_shown = 0;
    int m_textPixels = 0;
};

TEST_F(DiscErrors, ShowTheirMessageUntilTheDriveIsReady) {
    const DVDState states[] = {DVD_STATE_COVER_OPEN, DVD_STATE_NO_DISK, DVD_STATE_WRONG_DISK, DVD_STATE_RETRY,
                               DVD_STATE_FATAL_ERROR};
    Start({.onPicture = [this](int) {
        if (++m_shown != 20) return;
        m_textPixels = TextPixels();
        DVDForceState(DVD_STATE_IDLE);
    }});
    Frames(5);
    for (DVDState state : states) {
        m_shown = m_textPixels = 0;
        DVDForceState(state);
        mainFrame();
        EXPECT_GE(m_shown, 20) << state;
        EXPECT_GT(m_textPixels, 300) << state;
    }
    Frames(2);
    EXPECT_EQ(TextPixels(), 0);
    EXPECT_EQ(g_diskErrorDetected, 0);
}

TEST_F(DiscErrors, TheStartAsksForAMissingDisc) {
    const std::string late = m_disc / "late";
    Start({.disc = late, .onPicture = [&](int picture) {
               if (picture != 20) return;
               m_textPixels = TextPixels();
               std::filesystem::create_directory(late);
           }});
    EXPECT_GT(m_textPixels, 300);
    Frames(5);
    EXPECT_EQ(TextPixels(), 0);
}

TEST_F(DiscErrors, ClosingEndsThem) {
    Start({.frames = 100});
    DVDForceState(DVD_STATE_COVER_OPEN);
    mainFrame();
    EXPECT_TRUE(HostClosing());
}

// A reset is soft once the game has started, but not soon after a disc error.
TEST_F(DiscErrors, ResetSoonAfterwardsRestartsTheConsole) {
    Start();
    Frames(1);
    // The limit lies somewhere between 5 and 9 seconds after the error.
    const struct {
        float secondsSinceError;
        bool soft;
    } cases[] = {{100, true}, {9, true}, {5, false}};
    for (const auto& c : cases) {
        g_timeSinceError = c.secondsSinceError;
        // EXPECT_EXIT runs this in a process of its own. If the callback returns, 0 or 1 tells
        // whether it asked for a soft reset; a restart of the console has ended the process before
        // that with HOST_EXIT_RESET.
        auto reset = [] {
            ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
            std::_Exit(g_requestReset ? 0 : 1);
        };
        EXPECT_EXIT(reset(), testing::ExitedWithCode(c.soft ? 0 : HOST_EXIT_RESET), "");
    }
}
