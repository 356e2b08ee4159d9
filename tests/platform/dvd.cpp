/*
 * Tests the disc functions on a temporary folder that plays the disc, with a host started anew for
 * each test. Reads finish later, in a callback: File starts one into its own buffer, Done stores
 * the outcome through userData, and Await polls that place until it changes or a second is over. A
 * result that stays at kPending is thus a finding of its own, that of a read still waiting.
 */
#include "console/dvd.h"

#include <numeric>

#include "console/host.h"
#include "console/os.h"
#include "console/vi.h"
#include "temporaryFolder.h"

namespace {

// Must differ from any real outcome; the reads here give at most 131 bytes.
constexpr int kPending = 12345;

struct Disc : testing::Test {
    void SetUp() override {
        std::string bytes(100, 0);
        // The byte at offset n is n + 1, so the file holds no 0 and zeros after its end can be
        // told apart.
        std::iota(bytes.begin(), bytes.end(), 1);
        folder.Write("disc/data/file.bin", bytes);
        // Lies beside the disc's folder, for paths that try to leave it.
        folder.Write("secret", "secret");
        Start({});
    }
    void TearDown() override { HostStop(); }

    void Start(HostOptions options) {
        options.disc = folder / "disc";
        HostStart(options);
        DVDInit();
    }

    // The result once it is there, or kPending when it doesn't come within a second.
    static int32_t Await(const DVDFileInfo& file) {
        const auto* result = static_cast<const int32_t*>(file.userData);
        for (const OSTime start = OSGetTime(); *result == kPending && OSGetTime() - start < OSGetBusClock() / 4;) {
        }
        return *result;
    }

    static void Done(int32_t result, DVDFileInfo* file) { *static_cast<int32_t*>(file->userData) = result; }

    struct File : DVDFileInfo {
        File() {
            // Open must leave userData alone, as Done reads it later.
            userData = &result;
            EXPECT_TRUE(DVDOpen("data/file.bin", this));
        }
        bool Read(int32_t length, int32_t offset, int32_t priority = 2) {
            // Both are reset before the call, so no early callback is overwritten; the marks show
            // how far a read wrote.
            result = kPending;
            bytes.assign(256, '#');
            return DVDReadAsyncPrio(this, bytes.data(), length, offset, Done, priority);
        }
        int32_t result = kPending;
        std::string bytes;
    };

    TemporaryFolder folder;
};

TEST_F(Disc, ReadsWhatTheFileHolds) {
    // A read that ends less than 32 bytes behind the file counts in full and is filled with zeros:
    // 0 + 131 gives 131. One byte more gives just the 100 that are there, and from offset 200
    // nothing.
    const struct {
        int32_t offset, length, result;
    } reads[] = {{0, 100, 100}, {3, 5, 5},     {64, 64, 64}, {0, 131, 131},
                 {0, 132, 100}, {100, 31, 31}, {200, 32, 0}, {0, 0, 0}};
    File file;
    ASSERT_EQ(file.length, 100);
    for (const auto& read : reads) {
        SCOPED_TRACE(read.length);
        ASSERT_TRUE(file.Read(read.length, read.offset));
        EXPECT_EQ(Await(file), read.result);
        for (int i = 0; i < read.result; ++i)
            EXPECT_EQ(file.bytes[i], read.offset + i < 100 ? read.offset + i + 1 : 0) << i;
        EXPECT_EQ(file.bytes[read.result], '#');
    }
    EXPECT_FALSE(file.Read(32, -32));
    EXPECT_FALSE(file.Read(-32, 0));
}

TEST_F(Disc, PathsStayOnTheDisc) {
    namespace fs = std::filesystem;
    fs::create_symlink(folder / "secret", folder / "disc/link");
    fs::create_directory_symlink(folder.Path(), folder / "disc/up");
    // The target is relative to the link's own folder, so this one stays on the disc.
    fs::create_symlink("data/file.bin", folder / "disc/inside");
    const std::string outside = folder / "secret";
    const struct {
        std::string path;
        int found;
    } paths[] = {{"data/file.bin", 1},
                 {"/data/file.bin", 1},
                 {"inside", 1},
                 {"data", 0},
                 {"", 0},
                 {"missing", 0},
                 {"../secret", 0},
                 {"data/../../secret", 0},
                 {outside, 0},
                 {"link", 0},
                 {"up/secret", 0},
                 {"//" + outside, 0}};
    for (const auto& row : paths) {
        DVDFileInfo file;
        EXPECT_EQ(DVDOpen(row.path.c_str(), &file), row.found) << row.path;
    }

    DVDDir dir;
    EXPECT_FALSE(DVDOpenDir("..", &dir));
    ASSERT_TRUE(DVDOpenDir("", &dir));
    std::string names;
    for (DVDDirEntry entry; DVDReadDir(&dir, &entry);) names += entry.name + std::string(entry.isDir ? "/ " : " ");
    // Links that lead outside aren't listed.
    EXPECT_EQ(names, "data/ inside ");
    DVDCloseDir(&dir);
}

TEST_F(Disc, CompletesLaterAndOnlyWithInterruptsEnabled) {
    File first, low, high;
    const bool interrupts = OSDisableInterrupts();
    ASSERT_TRUE(first.Read(32, 0));
    ASSERT_TRUE(low.Read(32, 0, 3));
    ASSERT_TRUE(high.Read(32, 0, 1));
    EXPECT_FALSE(DVDSeekAsyncPrio(&high, 0, Done, 1)) << "a record takes one call at a time";
    // Waits its whole second in vain while interrupts are off.
    EXPECT_EQ(Await(first), kPending);
    OSRestoreInterrupts(interrupts);
    EXPECT_EQ(Await(high), 32);
    // The first read was under way before the others, so it ends before high; low, with the larger
    // number, comes last.
    EXPECT_EQ(first.result, 32);
    EXPECT_EQ(low.result, kPending);
    EXPECT_EQ(Await(low), 32);
}

TEST_F(Disc, ReadsWaitForThePlayerToMendAnError) {
    File file;
    for (const DVDState state : {DVD_STATE_COVER_OPEN, DVD_STATE_NO_DISK, DVD_STATE_WRONG_DISK, DVD_STATE_RETRY}) {
        DVDForceState(state);
        ASSERT_TRUE(file.Read(32, 0));
        EXPECT_EQ(Await(file), kPending);
        EXPECT_EQ(DVDGetDriveStatus(), state);
        EXPECT_EQ(DVDGetCommandBlockStatus(&file), state);
        EXPECT_FALSE(DVDCheckDisk());
        // The waiting read goes on by itself; nobody asks again.
        DVDForceState(DVD_STATE_IDLE);
        EXPECT_EQ(Await(file), 32);
    }

    DVDForceState(DVD_STATE_FATAL_ERROR);
    ASSERT_TRUE(file.Read(32, 0));
    EXPECT_EQ(Await(file), DVD_RESULT_FATAL_ERROR);
    DVDForceState(DVD_STATE_IDLE);

    // Fails one read and not the drive: the next one succeeds.
    DVDFailReads(1);
    ASSERT_TRUE(file.Read(32, 0));
    EXPECT_EQ(Await(file), DVD_RESULT_FATAL_ERROR);
    EXPECT_EQ(DVDGetCommandBlockStatus(&file), -1);
    ASSERT_TRUE(file.Read(32, 0));
    EXPECT_EQ(Await(file), 32);
}

TEST_F(Disc, ADiscThatIsTakenOutMayComeBack) {
    File file;
    std::filesystem::rename(folder / "disc", folder / "gone");
    ASSERT_TRUE(file.Read(32, 0));
    EXPECT_EQ(Await(file), kPending);
    EXPECT_EQ(DVDGetDriveStatus(), DVD_STATE_NO_DISK);
    std::filesystem::rename(folder / "gone", folder / "disc");
    EXPECT_EQ(Await(file), 32);
    EXPECT_EQ(DVDGetDriveStatus(), DVD_STATE_IDLE);
}

TEST_F(Disc, ClosingCancels) {
    File file, other;
    ASSERT_TRUE(file.Read(32, 0));
    ASSERT_TRUE(other.Read(32, 0));
    DVDClose(&file);
    // Set without an Await: closing calls the callback before it returns.
    EXPECT_EQ(file.result, DVD_RESULT_CANCELED);
    EXPECT_EQ(file.bytes[0], '#');
    EXPECT_EQ(Await(other), 32);
    EXPECT_FALSE(file.Read(32, 0));

    // Asks for a new read even when canceled, through the record's callback as a lambda can't name
    // itself. Closing must still come to an end and leave the drive idle.
    const DVDCallback readAgain = [](int32_t, DVDFileInfo* info) {
        static char byte;
        DVDReadAsyncPrio(info, &byte, 1, 0, info->callback, 2);
    };
    ASSERT_TRUE(DVDReadAsyncPrio(&other, other.bytes.data(), 32, 0, readAgain, 2));
    DVDClose(&other);
    EXPECT_EQ(DVDGetDriveStatus(), DVD_STATE_IDLE);
}

TEST_F(Disc, TheOrderlyEndEndsErrorsAndOpenReads) {
    // The host of SetUp is replaced by one that closes after a single picture.
    HostStop();
    Start({.frames = 1});
    File file;
    DVDForceState(DVD_STATE_COVER_OPEN);
    ASSERT_TRUE(file.Read(32, 0));

    static uint16_t picture[640 * 480];
    VIInit();
    VIConfigure(&GXNtsc480IntDf);
    VISetNextFrameBuffer(picture);
    VIFlush();
    VIWaitForRetrace();
    ASSERT_TRUE(HostClosing());

    EXPECT_EQ(Await(file), DVD_RESULT_CANCELED);
    EXPECT_EQ(DVDGetDriveStatus(), DVD_STATE_IDLE);
    // Closing ends the open read, yet new ones still work.
    ASSERT_TRUE(file.Read(32, 0));
    EXPECT_EQ(Await(file), 32);
}

}  // namespace
