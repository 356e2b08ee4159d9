/*
 * Lets a large package load as needed and checks that the loading screen shows meanwhile and goes
 * away soon after.
 */
#include "overlays/loadingScreen.h"

#include "gameTest.h"
#include "resources/packageManager.h"

class LoadingScreen : public GameTest {};

TEST_F(LoadingScreen, CoversThePictureWhileSomethingNeededLoads) {
    // Eight megabytes are enough to be still loading two frames later, when the screen is looked
    // at.
    PutPackages({{"big", {{"data", "", std::vector<uint8_t>(8 << 20)}}}});
    Start();
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded() && !g_loadingScreen->IsActive(); }));

    g_packageManager->SetPackagePriority("big", QGM_PRIORITY_NEEDED);
    g_loadingScreen->ShowLoading(1);
    Frames(2);
    EXPECT_EQ(g_loadingScreen->IsActive(), QGM_LOADING_SHOWN);
    ASSERT_TRUE(RunUntil([] { return g_packageManager->IsPackageLoaded("big") != 0; }));
    EXPECT_TRUE(RunUntil([] { return !g_loadingScreen->IsActive(); }, 60));
}
