/*
 * Loads packages in the running game and checks that the needed ones arrive and that dropped ones
 * give their memory back. The fixture starts the game, waits for its texts and pushes the load
 * test's state; LoadAll then runs frames until the package manager has nothing left to do. That
 * idle point matters, because pressing on or measuring earlier would catch packages half loaded.
 * One test walks through the stages with little memory, the other takes the packages one at a
 * time.
 */
#include "modes/tools/testLoad.h"

#include "gameTest.h"
#include "memoryUse.h"
#include "resources/packageManager.h"
#include "resources/stringTable.h"

class LoadTest : public GameTest {
  protected:
    void StartTest() {
        Start({.disc = SAMPLE_DISC, .blind = true});
        ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
        m_test = g_gameStateStack->PushState<QGM_TestLoad>("Test Load");
        LoadAll();
    }
    static bool IsIdle() { return g_packageManager->FinishedLoading(); }
    void LoadAll() { ASSERT_TRUE(RunUntil(IsIdle)) << "something waits for ever"; }

    // Those that lie in the one of all packages, and the loose ones.
    static std::vector<std::string> ListPackages() {
        std::vector<std::string> names;
        _TBPackageIndex* all = g_packageManager->m_allPackages;
        for (int i = 0; i < all->files; ++i)
            names.push_back(bkFindFilenameByCRC(all->packageId, bGetPackageIndexEntry(all, i)->name));
        for (const auto& file : std::filesystem::recursive_directory_iterator(SAMPLE_DISC)) {
            std::string name = std::filesystem::relative(file.path(), SAMPLE_DISC);
            std::ranges::replace(name, '/', '\\');
            // Only packages in a folder are taken: levels/a.gcp has become levels\a.gcp and stays,
            // while a file at the top has no backslash and is passed over.
            if (name.find('\\') != name.npos && name.ends_with(".gcp")) names.push_back(name);
        }
        // The manager is asked for names without their ending, so robots\garno.gcp becomes
        // robots\garno. Each name needs a dot, or resize would throw.
        for (std::string& name : names) name.resize(name.rfind('.'));
        return names;
    }

    QGM_TestLoad* m_test = nullptr;
};

TEST_F(LoadTest, LoadsAllThatIsNeededWhereTheWholeListHasNoRoom) {
    constexpr int kRoom = 24 << 20;  // of the 52 MB that the list would take
    constexpr const char* kNeeded[] = {
        "robots\\garnoplus", "robots\\garnoplus_sound", "levels\\plumbrookday\\fitness_ext",
        "robots\\parrow",    "robots\\parrow_sound",    "levels\\plumbrookday\\pizza_int",
        "robots\\bramble",   "robots\\bramble_sound",   "levels\\plumbrookday\\verrin_int",
        "robots\\mowlet"};
    StartTest();
    // Set up only after the first loading has finished, so that the limit applies to the stages
    // that follow.
    HeldMemory held;
    held.Leave(kRoom);
    for (int press = 0; press < 13; ++press) {
        Press("a");
        Frames(10);
    }
    EXPECT_EQ(m_test->m_stage, 37);
    LoadAll();
    for (const char* name : kNeeded) EXPECT_TRUE(g_packageManager->IsPackageLoaded(name)) << name;
    EXPECT_FALSE(g_packageManager->IsPackageLoaded("levels\\plumbrookday\\car_park"));
}

// Alone, and dropped again.
TEST_F(LoadTest, EveryPackageOfTheDiscLoadsAndLeavesNothing) {
    StartTest();
    for (const std::string& name : ListPackages()) {
        const bool isHeld = g_packageManager->IsPackageLoaded(name) || name == "lipsync";  // by who speaks
        // A package that is already in has a user, and dropping it would take it away from there.
        // It would also be part of the first measurement, and the two could not match.
        if (isHeld) continue;
        const MemoryUse before = MeasureMemory();
        g_packageManager->SetPackagePriority(name, QGM_PRIORITY_NEEDED);
        LoadAll();
        EXPECT_TRUE(g_packageManager->IsPackageLoaded(name)) << name;
        g_packageManager->SetPackagePriority(name, QGM_PRIORITY_NOTNEEDED, 1);
        // No frame runs between dropping and measuring, so both kinds of memory have to be back by
        // the time SetPackagePriority returns.
        const MemoryUse after = MeasureMemory();
        EXPECT_EQ(after.heap, before.heap) << name;
        EXPECT_EQ(after.sound, before.sound) << name;
    }
    const std::string log = End();
    EXPECT_EQ(log.find("***"), log.npos) << log;
}
