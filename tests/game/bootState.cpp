/*
 * Boots the whole game and checks which state heads the stack: the boot state first, then the mode
 * that the command line names. The tests advance a game until a predicate about the head holds.
 * Some then ask for a reset or a shutdown and watch the boot state come back or the stack run
 * empty.
 */
#include "app/bootState.h"

#include <filesystem>

#include "gameTest.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"
#include "sound/musicManager.h"
#include "states/resetAndDisc.h"

namespace {

bool BootIsHead() { return HeadIs("Boot"); }
bool MenuIsHead() { return HeadIs("Front End"); }
bool ViewerIsHead() { return HeadIs("Model Viewer"); }
const std::vector<std::string> kViewer = {"mode", "modelview"};

}  // namespace

class BootState : public GameTest {};

// Whatever the disc holds, the logos run and the first mode starts.
TEST_F(BootState, StartsFromAnyDisc) {
    const std::string whole = [] {
        std::ifstream file(SAMPLE_DISC "/allpaks.gcp", std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    }();
    std::string damaged = whole;
    // The first 4096 bytes stay whole. Behind them one byte in 997 becomes the low eight bits of
    // its offset: 0 at 4096, 0xE5 at 5093.
    for (size_t i = 4096; i < damaged.size(); i += 997) damaged[i] = char(i);
    const struct {
        const char* what;
        std::string allPackages;
    } cases[] = {{"nothing", ""},
                 {"a stump", whole.substr(0, 100)},
                 {"half", whole.substr(0, whole.size() / 2)},
                 {"damage", damaged}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The disc is shared by the cases, so the one without a file has to come first.
        if (!c.allPackages.empty()) m_disc.Write("allpaks.gcp", c.allPackages);
        Start();
        EXPECT_TRUE(PressUntil(MenuIsHead, 400));
        Frames(60);
        End();
    }
}

TEST_F(BootState, SoftResetStartsAgainFromTheLogos) {
    auto musicPlays = [] { return !g_safeToPlayMusic; };
    Start({.disc = SAMPLE_DISC}, kViewer);
    ASSERT_TRUE(PressUntil(ViewerIsHead));
    ASSERT_TRUE(RunUntil(musicPlays));
    ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
    ASSERT_TRUE(RunUntil(BootIsHead, 10));
    // Gives the old music time to stop. If it still played, the wait below would end at once,
    // before the viewer is back.
    Frames(40);
    EXPECT_TRUE(PressUntil([&] { return ViewerIsHead() || musicPlays(); }));
    EXPECT_TRUE(ViewerIsHead());  // the logos are silent
}

// The end waits for a package that still arrives.
TEST_F(BootState, ResetStopsTheEnd) {
    // Eight megabytes, so that the package is still arriving after the two frames below.
    PutPackages({{"big", {{"data", "", std::vector<uint8_t>(8 << 20)}}}});
    Start({}, kViewer);
    ASSERT_TRUE(PressUntil(ViewerIsHead, 300));
    g_gameStateStack->m_head->RequestShutdown();
    ASSERT_TRUE(RunUntil(BootIsHead, 10));
    g_packageManager->SetPackagePriority("big", QGM_PRIORITY_LOW);
    Frames(2);
    ASSERT_TRUE(BootIsHead());
    ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
    EXPECT_TRUE(PressUntil(ViewerIsHead));
}

TEST_F(BootState, EndsWithItsMode) {
    Start({}, kViewer);
    ASSERT_TRUE(PressUntil(ViewerIsHead, 300));
    g_gameStateStack->m_head->RequestShutdown();
    EXPECT_TRUE(RunUntil([] { return !g_gameStateStack->m_head; }, 60));
}

TEST_F(BootState, ReadsTheCommandLine) {
    // Words go in pairs of name and value. Room 9 ends as 0, the package is found under another
    // case, and the last "mode", which has no value, leaves "explore" in force.
    Start({},
          {"district", "3", "room", "9", "player", "halden", "package", "test\\Models", "mode", "explore", "mode"});
    EXPECT_EQ(g_gameData.m_district, 3);
    EXPECT_EQ(g_gameData.m_room, 0);
    EXPECT_EQ(g_gameData.m_character, 1);
    EXPECT_EQ(g_battleInfo->m_characterA, 0);
    EXPECT_EQ(g_packageManager->GetPackageHandle("test\\models")->GetPriority(), QGM_PRIORITY_NEEDED);
    EXPECT_TRUE(PressUntil([] { return HeadIsRoom(); }));
}
