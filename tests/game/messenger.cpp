#include "room/messenger.h"

#include <algorithm>

#include "gameTest.h"
#include "resources/packageManager.h"

class Messenger : public GameTest {};

// Camera cases have the screen to themselves, but for what he says.
TEST_F(Messenger, WaitsUnseenWhileACameraCaseRuns) {
    Start({.disc = SAMPLE_DISC});
    g_gameStateStack->DeleteAll();
    QGM_Messenger messenger(g_gameStateStack->PushState<QGM_ResourceGameState>("Room", 0, 0));
    g_packageManager->SetMiscPackagePriority(QGM_MISC_EXPLORE, QGM_PRIORITY_NEEDED);
    g_packageManager->SetCharPackagePriority(QGM_CHAR_WIMBO, QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));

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
    for (const auto& row : cases) {
        row.happens(messenger);
        Frames(90);
        EXPECT_EQ(std::ranges::max(HostShownPicture().rgb) > 0, row.isSeen) << &row - cases;
    }
}
