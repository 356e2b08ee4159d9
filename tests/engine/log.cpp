/*
 * Checks where log text goes and what it looks like on the way. Text printed without naming a
 * stream goes to the current one, and a null stream stands for the default, whose output the tests
 * capture from stdout. Streams with a file name write below the host folder instead, which must be
 * set before they can save. Stream flags, init flags and the verbose level are global, so one
 * test's settings can reach the next.
 */
#include "bKernel/log.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <string>

#include "bKernel/kernel.h"
#include "console/host.h"
#include "logOf.h"
#include "temporaryFolder.h"

namespace {

TEST(Log, StampsAndSelectsStreams) {
    _TBDebugStream* stream = bkCreateDebugStream(nullptr, "script", 0);
    bkSetDebugStream(stream);
    testing::internal::CaptureStdout();
    bkPrintf("unseen");
    // Deleting the current stream makes the default one current again, so the later lines are seen
    // although "unseen" was not.
    bkDeleteDebugStream(stream);
    bkSetDebugStreamFlags(nullptr, BSTREAM_REPORT | BSTREAM_STAMP, BSTREAM_REPORT | BSTREAM_STAMP);
    bkPrintf("100%% of %s", "it");
    bkSetDebugStreamFlags(nullptr, BSTREAM_STAMP, 0);
    bkPrintf("%s", std::string(5000, 'x').c_str());
    std::string log = testing::internal::GetCapturedStdout();
    // The stamp is 18 characters long. Turning its digits into 9 makes the comparison independent
    // of the clock.
    std::replace_if(
        log.begin(), log.begin() + 18, [](char c) { return c >= '0' && c <= '9'; }, '9');
    // One call prints at most 2047 characters, so the 5000 are cut.
    EXPECT_EQ(log, "99/99/99 99:99:99 100% of it" + std::string(2047, 'x'));
}

TEST(Log, SavesStreamsOnTheHostOnly) {
    const TemporaryFolder folder;
    const auto save = [](const char* name) {
        _TBDebugStream* stream = bkCreateDebugStream(nullptr, name, BSTREAM_FILE);
        const int saved = bkStreamPrintf(stream, "%s ", "one") && bkStreamPrintf(stream, "%d", 2);
        bkDeleteDebugStream(stream);
        return saved;
    };
    HostStart({});
    EXPECT_FALSE(save("c:\\garno\\a.txt")) << "there is no folder";
    HostStop();
    HostStart({.host = folder / "host"});
    EXPECT_TRUE(save("c:\\garno\\Effects\\New Smoke.fxs"));
    // The drive and first folder are dropped, the rest is put in lower case, and missing folders
    // are created.
    EXPECT_EQ(folder.Read("host/effects/new smoke.fxs"), "one 2");
    for (const char* name : {"", "debugLog.txt", "c:\\garno\\effects\\..\\..\\a.txt", "c:\\garno\\\\a.txt",
                             "c:\\garno\\effects", "c:\\garno\\effects\\new smoke.fxs\\a"})
        EXPECT_FALSE(save(name)) << name;
    // A stream creates its file at the first write, so this one leaves nothing and the count stays
    // at host, effects and the one file.
    _TBDebugStream* unused = bkCreateDebugStream(nullptr, "c:\\garno\\unused.txt", BSTREAM_FILE);
    bkDeleteDebugStream(unused);
    EXPECT_EQ(std::distance(begin(std::filesystem::recursive_directory_iterator(folder.Path())), {}), 3);
    HostStop();
}

TEST(Log, IsSilentOnRequest) {
    for (uint32_t flags : {0u, uint32_t{BINIT_SILENT_LOG}}) {
        bBkInitFlags = flags;
        testing::internal::CaptureStdout();
        bInitDebug();
        std::string log = testing::internal::GetCapturedStdout();
        EXPECT_EQ(Contains(log, "  Ambit 67.05 \n"), flags == 0) << log;
        bShutdownDebug();
    }
}

TEST(Log, MakesDataPrintable) {
    char text[32];
    // The fifth byte is the string's terminator, which becomes a dot like the tab and the line
    // break.
    EXPECT_STREQ(bkDataToSafeString("a\tb\n", 5, text, sizeof(text)), "a.b..");
    EXPECT_EQ(std::strlen(bkDataToSafeString(std::string(40, 'x').data(), 40, text, sizeof(text))), 31u);
    EXPECT_STREQ(bkDataToSafeString(nullptr, 40, text, sizeof(text)), "");
}

TEST(Log, FiltersTraces) {
    // Holds only while nothing in the process has changed the level before.
    EXPECT_TRUE(bIsVerbose(BVERBOSE_FILE));
    bkSetVerboseLevel(1, BVERBOSE_DISPLAY);
    EXPECT_FALSE(bIsVerbose(BVERBOSE_FILE));
    // Level 0 silences even the kind that the mask names.
    bkSetVerboseLevel(0, BVERBOSE_FILE);
    EXPECT_FALSE(bIsVerbose(BVERBOSE_FILE));
}

}  // namespace
