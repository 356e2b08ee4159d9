/*
 * Runs the game with a copied memory card and works the options screen by button presses, checking
 * what is seen, heard, felt and saved. Each test calls Open first, which starts the game and
 * leaves the screen on top of a plain state. End followed by another Open acts as a new start with
 * the same card, because the folder lives as long as the fixture. Sound is gathered in one growing
 * buffer that Listen measures from its current end.
 */
#include <cmath>

#include "bDisplay/display.h"
#include "bInput/pad.h"
#include "core/controller.h"
#include "gameTest.h"
#include "overlays/loadingScreen.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "states/screens.h"

namespace fs = std::filesystem;

class Options : public GameTest {
  protected:
    // The members are ready before this body runs. m_card is built from m_cards and must stay
    // declared after it.
    Options() { fs::copy_file(fs::path(SAMPLE_DISC) / "../savedcard/slot-a.card", m_card); }

    // Over another state, once the memory card was read.
    void Open() {
        Start({.disc = SAMPLE_DISC, .cards = m_cards.Path(), .sound = &m_sound});
        ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded && g_packageManager->FinishedLoadingNeeded(); }));
        g_gameStateStack->PushState<QGM_ResourceGameState>("Below");
        OpenOptions();
        Frames(2);
        AwaitOptions();
    }
    void AwaitOptions() {
        ASSERT_TRUE(RunUntil([] { return HeadIs("Options") && !g_loadingScreen->IsActive(); }));
    }

    // How loud it was while the button was held.
    double Listen(const char* button, int frames) {
        // Takes the root mean square of what is added from here on, so earlier sound does not
        // count. Samples of 3 and -4 would give the root of 12.5, about 3.5. At least one sample
        // has to arrive, or the division has no meaning.
        const size_t begin = m_sound.size();
        Hold(button, frames);
        double sum = 0;
        for (size_t i = begin; i < m_sound.size(); ++i) sum += double(m_sound[i]) * m_sound[i];
        return std::sqrt(sum / double(m_sound.size() - begin));
    }
    static std::pair<int, int> PicturePlace() {
        return {bDisplayInfo.renderMode.viXOrigin, bDisplayInfo.renderMode.viYOrigin};
    }

    const TemporaryFolder m_cards;
    const fs::path m_card = m_cards / "slot-a.card";
    std::vector<int16_t> m_sound;
};

TEST_F(Options, AreThereAgainAfterANewStart) {
    Open();
    const auto [x, y] = PicturePlace();
    Press(QGM_BUTTON_A);
    Hold("left", 60);
    // Sixty frames move the picture by 50 only, where it stops. Below, 20 frames to the right give
    // 20, which is one step a frame.
    EXPECT_EQ(PicturePlace(), std::pair(x - 50, y));
    Press(QGM_BUTTON_B);
    EXPECT_EQ(PicturePlace(), std::pair(x, y));
    Press(QGM_BUTTON_A);
    Hold("right", 20);
    Hold("up", 10);
    Press(QGM_BUTTON_A);

    // A copy, since the options themselves change in the next lines and are read again from the
    // card later.
    const QGM_GameOptionsData before = g_gameSave.m_options;
    // Goes down through the volumes of effects, speech and music. Five frames change each by 10,
    // as the checks after the new start show.
    for (const char* button : {"left", "right", "left"}) {
        Press(QGM_BUTTON_DOWN);
        Hold(button, 5);
    }
    Press(QGM_BUTTON_DOWN);
    Press(QGM_BUTTON_RIGHT);
    Press(QGM_BUTTON_B);
    ASSERT_TRUE(HeadIs("Save Global Data"));
    ASSERT_TRUE(RunUntil([] { return HeadIs("Below"); }));
    End();

    Open();
    const QGM_GameOptionsData& options = g_gameSave.m_options;
    EXPECT_EQ(options.m_screenOffsetX, 20);
    EXPECT_EQ(options.m_screenOffsetY, -10);
    EXPECT_EQ(PicturePlace(), std::pair(x + 20, y - 10));
    EXPECT_EQ(options.m_sfxVolume, before.m_sfxVolume - 10);
    EXPECT_EQ(options.m_speechVolume, before.m_speechVolume + 10);
    EXPECT_EQ(options.m_musicVolume, before.m_musicVolume - 10);
    EXPECT_EQ(options.m_rumble, 0);

    Press(QGM_BUTTON_B);  // nothing was changed
    Frames(1);
    EXPECT_TRUE(HeadIs("Below"));
}

TEST_F(Options, AreHeardAndFeltAtOnce) {
    Open();
    g_musicManager->SetCurrentTrack("frontendmusic.wav", 0, 0, 255);
    // Silences the music, which would otherwise be heard while the first two volumes are measured.
    g_gameSave.m_options.m_musicVolume = 0;
    Frames(120);
    for (const char* volume : {"sounds", "voices", "music"}) {
        SCOPED_TRACE(volume);
        Press(QGM_BUTTON_DOWN);
        Hold("left", 160);
        Frames(60);
        EXPECT_LT(Listen("left", 60), 1);
        Hold("right", 130);
        EXPECT_GT(Listen("right", 60), 300);
        // Compares the text, as two pointers to equal literals need not be the same.
        if (volume == std::string("music")) break;
        Frames(60);
    }
    Press(QGM_BUTTON_DOWN);
    // The first press turns the rumble off, so the motor must rest for 15 frames; the second turns
    // it on again.
    for (const int on : {0, 1}) {
        Press(QGM_BUTTON_A);
        EXPECT_EQ(RunUntil([] { return padInfo[0].motorPeriod != 0; }, 15), on);
    }
}

TEST_F(Options, FollowACardThatIsPutIn) {
    const fs::path first = m_cards / "first", second = m_cards / "second";
    // Copied before anything is changed, so this card keeps the old options while the one in the
    // slot is saved with an offset of 20.
    fs::copy_file(m_card, first);
    Open();
    Press(QGM_BUTTON_A);
    Hold("right", 20);
    Press(QGM_BUTTON_A);
    Press(QGM_BUTTON_B);
    ASSERT_TRUE(RunUntil([] { return HeadIs("Below"); }));
    End();
    fs::rename(m_card, second);
    fs::rename(first, m_card);

    Open();
    // Renaming the file takes the card out. The pause lets the game run without one before the
    // other goes in.
    fs::rename(m_card, first);
    Frames(30);
    fs::rename(second, m_card);
    ASSERT_TRUE(RunUntil([] { return HeadIs("Load Global Data"); }));
    AwaitOptions();
    for (int i = 0; i < 2; ++i) Press(QGM_BUTTON_A);  // the picture stays where it is
    EXPECT_EQ(g_gameSave.m_options.m_screenOffsetX, 20);
}
