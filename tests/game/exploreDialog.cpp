/*
 * Checks the dialog box of a room by what DisplayNextDialog and DisplayPrevDialog return, whether
 * the box is shown and which speaker's picture the resource manager holds. Lines are added first,
 * then ResetDialog goes to the beginning; each DisplayNextDialog shows a line and returns 1, or
 * closes the box and returns 0 after the last. A line with a voice stays up while the speech
 * manager still seeks its sound.
 */
#include "overlays/exploreDialog.h"

#include "gameTest.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/speechManager.h"

class Dialog : public GameTest {
  protected:
    void SetUp() override {
        Start({.disc = SAMPLE_DISC});
        ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
        g_gameStateStack->PushState<QGM_ResourceGameState>("Talk", 0, 0);
        m_dialog = std::make_unique<QGM_ExploreDialog>();
    }
    void TearDown() override {
        // The dialog goes first, while the game it was made in is still there.
        m_dialog.reset();
        GameTest::TearDown();
    }
    void Add(const char16_t* text, NameCRC speech = {}, int icon = 0) {
        m_dialog->AddDialog(text, -75, 1, 0, 0, 0.5f, speech, 0, icon);
    }
    // Of the speaker that is shown.
    static std::string Portrait() {
        for (QGM_Resource* resource : g_resourceManager->m_resources) {
            // A picture that is listed but not loaded yet gets an answer of its own, so a failure
            // tells it from no speaker.
            if (resource->m_name.starts_with("help_")) return resource->m_loaded ? resource->m_name : "not loaded";
        }
        return "";
    }

    std::unique_ptr<QGM_ExploreDialog> m_dialog;
};

TEST_F(Dialog, ShowsWhoSpeaksAndWhatIsAsked) {
    // A single letter before the colon can name the speaker. Q, which belongs to nobody, and the
    // two letters AB leave the choice to the icon; icons 0 and 9 give no picture.
    const struct {
        const char16_t* text;
        int icon;
        const char* portrait;
        int question;
    } cases[] = {
        {u"R:I am Marit.", 0, "help_marit.bmp", 0}, {u"Nobody speaks.", 0, "", 0},
        {u"V:Fight? @(?)", 1, "help_vexlo.bmp", 1}, {u"Q:Not a speaker.", 2, "help_strunn.bmp", 0},
        {u"AB: no tag", 4, "help_lorna.bmp", 0},    {u"", 9, "", 0},
    };
    for (const auto& c : cases) Add(c.text, {}, c.icon);
    m_dialog->ResetDialog();
    for (const auto& c : cases) {
        EXPECT_EQ(m_dialog->DisplayNextDialog(), 1);
        EXPECT_EQ(Portrait(), c.portrait) << &c - cases;
        EXPECT_EQ(m_dialog->IsQuestion(), c.question) << &c - cases;
        Frames(1);
    }
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 0);
    EXPECT_FALSE(m_dialog->IsShown());
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 1);
    EXPECT_EQ(Portrait(), "help_marit.bmp") << "begins again";
    EXPECT_EQ(m_dialog->DisplayPrevDialog(), 0);
    m_dialog->DisplayNextDialog();
    EXPECT_EQ(m_dialog->DisplayPrevDialog(), 1);
    EXPECT_EQ(Portrait(), "help_marit.bmp");
}

TEST_F(Dialog, WaitsForTheVoiceToBegin) {
    Add(u"D:Hello.", bkStringCRC("hello.wav"));
    m_dialog->ResetDialog();
    m_dialog->DisplayNextDialog();
    ASSERT_TRUE(RunUntil([] { return g_speechManager->IsSeeking(); }));
    // During the seek the call returns 1 without going on. Once the voice has been found, the same
    // call closes the box, as there is no second line.
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 1);
    EXPECT_TRUE(m_dialog->IsShown());
    ASSERT_TRUE(RunUntil([] { return !g_speechManager->IsSeeking(); }));
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 0);
}

TEST_F(Dialog, WithoutLinesSaysSo) {
    EXPECT_FALSE(m_dialog->DialogReadyToGo());
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 1);
    EXPECT_TRUE(m_dialog->IsShown());
    EXPECT_EQ(m_dialog->DisplayNextDialog(), 0);
}
