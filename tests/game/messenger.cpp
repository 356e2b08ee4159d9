/*
 * Tests when the messenger and his sign can be seen, judged by the pixels of the picture alone.
 * The fixture puts him over an otherwise black room state and waits for his packages, since he
 * would stay unseen without them. Each test then calls his methods in a row and lets 90 frames
 * pass before it looks.
 */
#include "room/messenger.h"

#include <algorithm>

#include "gameTest.h"
#include "resources/packageManager.h"

class Messenger : public GameTest {
  protected:
    void SetUp() override {
        Start({.disc = SAMPLE_DISC});
        g_gameStateStack->DeleteAll();
        m_wimbo = std::make_unique<QGM_Messenger>(g_gameStateStack->PushState<QGM_ResourceGameState>("Room", 0, 0));
        g_packageManager->SetMiscPackagePriority(QGM_MISC_EXPLORE, QGM_PRIORITY_NEEDED);
        g_packageManager->SetCharPackagePriority(QGM_CHAR_WIMBO, QGM_PRIORITY_NEEDED);
        ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    }
    void TearDown() override {
        // He was made with a state of the running game, so he goes before the game does.
        m_wimbo.reset();
        GameTest::TearDown();
    }

    std::unique_ptr<QGM_Messenger> m_wimbo;
};

// Camera cases have the screen to themselves, but for what he says.
TEST_F(Messenger, WaitsUnseenWhileACameraCaseRuns) {
    const auto beginCase = [](QGM_Messenger& wimbo) { wimbo.Show(0, 1); };
    const auto endCase = [](QGM_Messenger& wimbo) { wimbo.Show(1, 1); };
    const auto come = [](QGM_Messenger& wimbo) { wimbo.Come(); };
    const auto speak = [](QGM_Messenger& wimbo) { wimbo.Speak(); };
    const auto leave = [](QGM_Messenger& wimbo) { wimbo.Leave(); };
    const struct {
        void (*happens)(QGM_Messenger&);
        bool isSeen;
    } cases[] = {{beginCase, false}, {come, false},   {endCase, true},    {beginCase, false}, {speak, true},
                 {come, true},       {endCase, true}, {beginCase, false}, {leave, false},     {endCase, false}};
    // The rows are one story, each going on from the one before. Speaking shows him even during a
    // case, but after he has left, the end of a case doesn't bring him back.
    for (const auto& row : cases) {
        row.happens(*m_wimbo);
        Frames(90);
        EXPECT_EQ(std::ranges::max(HostShownPicture().rgb) > 0, row.isSeen) << &row - cases;
    }
}

TEST_F(Messenger, ShowsTheSignWheneverXLetsHimSpeak) {
    const auto hasSign = [this] {
        Frames(90);
        const HostPicture& picture = HostShownPicture();
        // A point of the sign, 185 pixels right of the middle and 160 above it. Three bytes make a
        // pixel, and its red one is enough to tell the sign from black.
        const int x = picture.width / 2 + 185, y = picture.height / 2 - 160;
        return picture.rgb[size_t(y * picture.width + x) * 3] > 0;
    };
    m_wimbo->Come();
    EXPECT_TRUE(hasSign());
    m_wimbo->Speak();
    EXPECT_FALSE(hasSign());
    m_wimbo->Come();  // for another hint
    EXPECT_FALSE(hasSign());
    m_wimbo->EndSpeech();
    m_wimbo->Spin();
    EXPECT_TRUE(hasSign());
}
