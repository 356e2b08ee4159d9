/*
 * Puts packages of chosen sizes on a made-up disc and checks which of them get loaded, kept or
 * dropped when the heap is too small for all. A test that needs packages lists them with PutImages
 * before StartGame, then cuts the heap down with FillHeap. After that it changes priorities and
 * lets LoadAll or Need do the loading, or drives Update itself where it looks at a load half done.
 * Results are read from IsPackageLoaded and from the log that LoadAll returns: without "Loaded
 * package" in it, nothing was read.
 */
#include "resources/packageManager.h"

#include "engine/actorTest.h"
#include "managerTest.h"
#include "memoryUse.h"
#include "models/actorImage.h"

// Goes on one character after each hit, so hits may overlap: "aa" is found twice in "aaa".
static int CountOf(const std::string& text, const std::string& part) {
    int count = 0;
    for (size_t place = 0; (place = text.find(part, place)) != text.npos; ++place) ++count;
    return count;
}

// A package with so many bytes of data.
static std::vector<uint8_t> Image(uint32_t id, int megabytes) {
    // The extra byte keeps Image(id, 0) from being empty and makes three packages of 3 MB a little
    // more than 9 MB.
    return WritePackage(id, {{"data", "", std::vector<uint8_t>((size_t(megabytes) << 20) + 1)}});
}

class PackageManager : public ManagerTest {
  protected:
    // Leaves so much of the heap.
    void FillHeap(int megabytes) {
        m_held.Leave(megabytes << 20);
        // A failed ASSERT_TRUE leaves only this helper; the test that called it runs on, marked as
        // failed.
        ASSERT_TRUE(m_held.IsHeld());
    }

    bool IsLoaded(const char* name) { return g_packageManager->IsPackageLoaded(name); }

  private:
    // Belongs to the fixture, because a local of FillHeap would be gone before the test loads
    // anything.
    HeldMemory m_held;
};

TEST_F(PackageManager, NothingWaitsForWhatCannotBeUsed) {
    std::vector<uint8_t> otherBuild = Image(6, 0), cut = Image(8, 1);
    // One changed byte in an otherwise whole image is enough to keep this package out.
    otherBuild[59] = 66;
    cut.resize(cut.size() / 2);
    PutImages({{"good.gcp", "", Image(4, 0)},
               {"otherbuild.gcp", "", otherBuild},
               {"cut.gcp", "", cut},
               {"damaged.gcp", "", std::vector<uint8_t>(5000, 0xAB)},
               {"large.gcp", "", Image(10, 9)}});
    StartGame();
    FillHeap(8);
    // "missing" has no image on the disc, and "large" has over 9 MB of data for the 8 MB that are
    // left.
    for (const char* name : {"otherbuild", "cut", "damaged", "large", "missing"}) {
        const auto raise = [&] {
            g_packageManager->SetPackagePriority(name, QGM_PRIORITY_NEEDED);
            g_packageManager->SetPackagePriority("good", QGM_PRIORITY_NEEDED);
            return LoadAll();
        };
        const std::string report = "*** Package '" + std::string(name) + "' ";
        // The logs of two rounds are joined, so a count of 1 means that asking again doesn't
        // repeat the report.
        EXPECT_EQ(CountOf(raise() + raise(), "QGM_PackageManager: " + report), 1) << name;
        // A needed package that can't be loaded still counts as dealt with, or whoever waits for
        // the needed ones would wait forever.
        EXPECT_TRUE(g_packageManager->FinishedLoadingNeeded()) << name;
        EXPECT_TRUE(IsLoaded("good") && !IsLoaded(name)) << name;
    }
}

// No images are put in here, and still LoadAll has to return and nothing needed may be left
// waiting.
TEST_F(PackageManager, WithoutADiscNothingIsLoaded) {
    StartGame();
    g_packageManager->CreatePackageInfo();
    g_packageManager->ResetPackagePriorities(QGM_PRIORITY_NEEDED);
    LoadAll();
    EXPECT_TRUE(g_packageManager->FinishedLoadingNeeded());
}

TEST_F(PackageManager, WhatIsWantedMostIsKept) {
    PutImages({{"a.gcp", "", Image(4, 3)}, {"b.gcp", "", Image(6, 3)}, {"c.gcp", "", Image(8, 3)}});
    StartGame();
    FillHeap(8);  // for two of them
    g_packageManager->SetPackagePriority("b", QGM_PRIORITY_LOW);
    // Set as "A" but checked as "a" below: the case of a name makes no difference.
    g_packageManager->SetPackagePriority("A", QGM_PRIORITY_HIGH);
    LoadAll();
    EXPECT_TRUE(IsLoaded("a") && IsLoaded("b"));

    g_packageManager->SetPackagePriority("missing", QGM_PRIORITY_NEEDED);
    LoadAll();
    EXPECT_TRUE(IsLoaded("a") && IsLoaded("b"));

    // Only two of the three fit, so "b" with the low priority gives way and "a" with the high one
    // stays.
    Need("c");
    EXPECT_TRUE(IsLoaded("a") && IsLoaded("c") && !IsLoaded("b"));

    // Three that don't fit together: what is there stays, and nothing is loaded over and over.
    g_packageManager->ResetPackagePriorities(QGM_PRIORITY_NEEDED);
    // The second round would show packages that take turns in pushing each other out.
    const std::string log = LoadAll() + LoadAll();
    EXPECT_TRUE(IsLoaded("a") && IsLoaded("c") && !IsLoaded("b"));
    EXPECT_FALSE(Contains(log, "Loaded package")) << log;
    EXPECT_TRUE(g_packageManager->FinishedLoadingNeeded());
}

// The player has gone from the room "before" into "here", which lies between the two gaps that are left.
TEST_F(PackageManager, NothingIsReadAgainForARoomThatHasNoPlace) {
    // The first two fill a little over 9 of 16 MB. Without "before" about 12 MB are free, but in
    // pieces of about 5 and 7 on both sides of "here", and "next" needs more than 8.
    PutImages({{"before.gcp", "", Image(4, 5)}, {"here.gcp", "", Image(6, 4)}, {"next.gcp", "", Image(8, 8)}});
    StartGame();
    FillHeap(16);
    Need("before");
    Need("here");
    g_packageManager->SetPackagePriority("before", QGM_PRIORITY_LOW);
    g_packageManager->SetPackagePriority("next", QGM_PRIORITY_MEDIUM);
    const std::string log = LoadAll();
    EXPECT_FALSE(Contains(log, "Loaded package")) << log;
    EXPECT_TRUE(IsLoaded("here") && !IsLoaded("next"));

    g_packageManager->SetPackagePriority("next", QGM_PRIORITY_NOTNEEDED);
    LoadAll();
    EXPECT_TRUE(IsLoaded("here") && IsLoaded("before"));
}

TEST_F(PackageManager, NothingWaitsForAGapThatIsJustTooSmall) {
    PutImages({{"a.gcp", "", Image(4, 2)}});
    StartGame();
    const int length = bkPackageFileLength(g_packageManager->m_allPackages, "a", 0);
    void* gap = bkHeapAlloc(length - 32, BHEAP_DATA);
    // Keeps the gap, once it is freed, from joining the free memory next to it.
    void* wall = bkHeapAlloc(32, BHEAP_DATA);
    FillHeap(2);
    // Freed only after FillHeap, which leaves 2 MB. The package is bigger than that and 32 bytes
    // longer than the gap, so it fits in neither.
    bkHeapFree(gap);
    Need("a");
    EXPECT_TRUE(g_packageManager->FinishedLoadingNeeded());
    bkHeapFree(wall);
}

TEST_F(PackageManager, WhatIsNeededFitsBetweenOthersThatAreNeeded) {
    PutImages({{"a.gcp", "", Image(4, 2)}, {"b.gcp", "", Image(6, 2)}, {"c.gcp", "", Image(8, 4)}});
    StartGame();
    FillHeap(8);
    for (const char* name : {"a", "b"}) Need(name);
    g_packageManager->SetPackagePriority("a", QGM_PRIORITY_NOTNEEDED);
    // About 2 MB are free where "a" was and less than 4 on the other side, too little for "c". So
    // "b" can't stay where it is.
    Need("c");  // enough is free, but above and below b
    EXPECT_TRUE(IsLoaded("b") && IsLoaded("c"));
    EXPECT_FALSE(Contains(LoadAll(), "Loaded package"));
}

TEST_F(PackageManager, ModelsGetTheRoomThatTheyNeed) {
    ActorSource model = {.nodes = {{.name = "root"}}};
    for (int box = 0; box < 400; ++box) model.nodes[0].batches.push_back(ActorBox(1, 1, 1, {0, 200, 0}));
    const std::vector<uint8_t> image = StoreActor(model);
    std::vector<DiscFile> models;
    // Rounds down, so the models together come to 3 MB at most.
    for (size_t i = 0; i < (3 << 20) / image.size(); ++i)
        models.push_back({"model" + std::to_string(i), "ACTR", image});
    PutImages(
        {{"models.gcp", "", WritePackage(4, models)}, {"a.gcp", "", Image(6, 2)}, {"b.gcp", "", Image(8, 2)}});
    StartGame();
    FillHeap(9);
    for (const char* name : {"a", "b"}) g_packageManager->SetPackagePriority(name, QGM_PRIORITY_LOW);
    LoadAll();
    EXPECT_TRUE(IsLoaded("a") && IsLoaded("b"));
    Need("models");
    EXPECT_TRUE(IsLoaded("models"));
    // Looks up each model by its name, since a package marked as loaded doesn't prove that its
    // contents can be found.
    for (const DiscFile& file : models)
        EXPECT_TRUE(bkFindResourceByCRC(BRES_ACTOR, bkStringCRC(file.name.c_str()), 4, kDefaultResourceGroup, 1));
}

TEST_F(PackageManager, APackageThatIsNoLongerWantedGoesOnArrival) {
    PutImages({{"a.gcp", "", Image(4, 1)}});
    StartGame();
    QGM_Package* package = g_packageManager->SetPackagePriority("a", QGM_PRIORITY_NEEDED);
    // A single Update starts the load and leaves it unfinished, so the priority drops while data
    // is still on its way.
    g_packageManager->Update();
    EXPECT_TRUE(g_packageManager->IsLoading() && !g_packageManager->FinishedLoadingNeeded());
    package->SetPriority(QGM_PRIORITY_NOTNEEDED);
    LoadAll();
    EXPECT_FALSE(package->m_loaded || package->m_index);

    Need("a");
    package->SetPriority(QGM_PRIORITY_NOTNEEDED);
    EXPECT_TRUE(package->m_loaded);  // until its memory is needed
    package->SetPriority(QGM_PRIORITY_NOTNEEDED, 1);
    // The 1 as second argument lets the package go at once instead of when memory runs short.
    EXPECT_FALSE(package->m_loaded);
}

// Expects nothing itself: the fixture has to come down cleanly while a load is under way.
TEST_F(PackageManager, EndsDuringALoad) {
    PutImages({{"a.gcp", "", Image(4, 1)}});
    StartGame();
    g_packageManager->SetPackagePriority("a", QGM_PRIORITY_NEEDED);
    g_packageManager->Update();
}

TEST_F(PackageManager, ProgressNeverGoesBack) {
    PutImages({{"a.gcp", "", Image(4, 2)}, {"b.gcp", "", Image(6, 4)}});
    StartGame();
    for (const char* name : {"a", "b"}) g_packageManager->SetPackagePriority(name, QGM_PRIORITY_NEEDED);
    g_packageManager->Update();
    float progress = 0;
    while (g_packageManager->IsLoading()) {
        EXPECT_GE(g_packageManager->m_progress, progress);
        EXPECT_LE(g_packageManager->m_progress, 1);
        progress = g_packageManager->m_progress;
        // Stands in for LoadAll, which would hide the steps between: files move on here, and
        // Update then takes in what has arrived.
        bkUpdate(BUPDATE_FILES);
        bkSleep(10, 1);
        g_packageManager->Update();
    }
    // The last value seen during the load, so a progress that stays at 0 fails here although it
    // never goes back.
    EXPECT_GT(progress, 0.5f);
    EXPECT_EQ(g_packageManager->m_progress, 0);
}
