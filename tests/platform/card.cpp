/*
 * Tests the memory card calls against an image file on disk: saving, errors, damage, exchanged
 * cards and loss of power. The helpers start asynchronous calls and hand them to Await, which
 * polls until Done has left the result in g_result. The write, fsync and rename defined here take
 * the place of the C library's in the whole test program. They pass straight through until
 * g_stepsToLive is set, which happens in a forked child; from then on they count down to its
 * death.
 */
#include "console/card.h"

#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <functional>
#include <iterator>

#include "console/host.h"
#include "console/os.h"
#include "temporaryFolder.h"

namespace {

constexpr int kSector = 8192;
constexpr int kSlotA = 0;

// A machine that dies at a chosen step loses what it had written but not flushed.
int g_stepsToLive = -1;
// A duplicate of the descriptor that was written first since the last fsync, or -1 when nothing is
// waiting to be flushed.
int g_unflushed = -1;

// With g_stepsToLive at 2, two steps pass and the third kills the process. A negative number
// switches the counting off.
void Step() {
    if (g_stepsToLive < 0 || g_stepsToLive-- > 0) return;
    // Emptying the file stands for the lost data. Should that fail, 99 makes the child look as if
    // it had exited by itself with an error, and the test fails on that.
    if (g_unflushed >= 0 && ftruncate(g_unflushed, 0) != 0) _exit(99);
    // SIGKILL leaves no chance to tidy up, and the parent can tell it from a normal exit.
    raise(SIGKILL);
}

}  // namespace

// These stand in front of the C library's own.
extern "C" ssize_t write(int file, const void* bytes, size_t count) {
    // The system call is made directly, since calling write here would call this function again.
    if (g_stepsToLive < 0) return syscall(SYS_write, file, bytes, count);
    Step();
    // A duplicate stays valid when the writer closes its own descriptor before the machine dies.
    if (g_unflushed < 0) g_unflushed = dup(file);
    // Short writes give more places to die and make the caller go on with the rest: 524288 bytes
    // handed over at once take three calls, of 200000, 200000 and 124288.
    return syscall(SYS_write, file, bytes, std::min<size_t>(count, 200'000));
}

// The step comes before the flush, so dying here still loses the data; afterwards there is nothing
// left to lose.
extern "C" int fsync(int file) {
    Step();
    const int result = static_cast<int>(syscall(SYS_fsync, file));
    g_unflushed = -1;
    return result;
}

// One step on either side: the machine can die with the old name still in place, or just after the
// new file has taken it.
extern "C" int rename(const char* from, const char* to) noexcept {
    Step();
    const int result = static_cast<int>(syscall(SYS_rename, from, to));
    Step();
    return result;
}

namespace {

int32_t g_result;
// Counts over the whole run and isn't reset, so a test that takes out a mounted card shifts the
// numbers for those after it.
int g_detached;

void Done(int32_t, int32_t result) { g_result = result; }
void Detached(int32_t, int32_t) { ++g_detached; }

// The final result of an asynchronous call.
int32_t Await(int32_t accepted) {
    // Must differ from any final result, or the loop below would not end.
    constexpr int32_t kPending = 1;
    // A call that was refused brings no callback, so waiting for one would hang.
    if (accepted != CARD_RESULT_READY) return accepted;
    // The callback has to arrive during OSGetTime. It must not come before this loop starts,
    // because g_result is reset here, after the call was accepted.
    for (g_result = kPending; g_result == kPending;) OSGetTime();
    // The machine may also die between two card calls.
    Step();
    return g_result;
}

int32_t Mount() { return Await(CARDMountAsync(kSlotA, nullptr, Detached, Done)); }

int32_t Create(const std::string& name, int32_t size) {
    CARDFileInfo file;
    return Await(CARDCreateAsync(kSlotA, name.c_str(), size, &file, Done));
}

// Saves as the game does: in place of the old file, which is deleted first.
int32_t Save(const std::string& text) {
    std::string bytes = text;
    // Fills up two sectors with dots, which Load strips again; a text that ends in a dot would
    // therefore come back shorter.
    bytes.resize(2 * kSector, '.');
    CARDFileInfo file;
    CARDStat stat;
    stat.iconAddr = 64;
    stat.bannerFormat = stat.iconFormat[0] = CARD_PICTURE_C8;
    stat.iconSpeed[0] = CARD_SPEED_MIDDLE;

    int32_t result = Mount();
    // Having no old file is no error: the result stays ready and the new file is created.
    if (result == CARD_RESULT_READY && CARDOpen(kSlotA, "save", &file) == CARD_RESULT_READY)
        result = Await(CARDFastDeleteAsync(kSlotA, file.fileNo, Done));
    if (result == CARD_RESULT_READY) result = Await(CARDCreateAsync(kSlotA, "save", 2 * kSector, &file, Done));
    if (result == CARD_RESULT_READY) result = Await(CARDWriteAsync(&file, bytes.data(), kSector, 0, Done));
    if (result == CARD_RESULT_READY)
        result = Await(CARDWriteAsync(&file, bytes.data() + kSector, kSector, kSector, Done));
    if (result == CARD_RESULT_READY) result = Await(CARDSetStatusAsync(kSlotA, file.fileNo, &stat, Done));
    if (result == CARD_RESULT_READY) result = CARDClose(&file);
    // Changes last only once the card is unmounted, so that result decides about the save. After
    // an earlier error the card stays mounted, and its changes are dropped by the next mount.
    return result == CARD_RESULT_READY ? CARDUnmount(kSlotA) : result;
}

// What Save wrote, or why it can't be had.
std::string Load() {
    std::string bytes(2 * kSector, 0);
    CARDFileInfo file;
    int32_t result = Mount();
    if (result == CARD_RESULT_READY) result = CARDOpen(kSlotA, "save", &file);
    if (result == CARD_RESULT_READY) result = Await(CARDReadAsync(&file, bytes.data(), 2 * kSector, 0, Done));
    // Unmounts after errors too, and ignores the result so that the first error is the one
    // reported.
    CARDUnmount(kSlotA);
    if (result != CARD_RESULT_READY) return "result " + std::to_string(result);
    // If there are only dots, find_last_not_of gives npos, and adding 1 wraps to 0: the whole text
    // is erased.
    bytes.erase(bytes.find_last_not_of('.') + 1);
    return bytes;
}

struct Card : testing::Test {
    void SetUp() override { Start(); }
    void TearDown() override { HostStop(); }

    void Start() {
        HostStart({.cards = folder / "cards"});
        CARDInit();
    }
    std::string ReadImage() const {
        std::ifstream file(image, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void WriteImage(const std::string& bytes) const { folder.Write("cards/slot-a.card", bytes); }

    TemporaryFolder folder;
    // Has to stand after folder, because members are initialised in the order of their
    // declaration.
    std::filesystem::path image = folder / "cards/slot-a.card";
};

TEST_F(Card, KeepsASaveAcrossRuns) {
    int32_t size = 0, sector = 0, freeBytes = 0, freeFiles = 0;
    EXPECT_EQ(CARDProbeEx(1, &size, &sector), CARD_RESULT_NOCARD);
    ASSERT_EQ(CARDProbeEx(kSlotA, &size, &sector), CARD_RESULT_READY);
    EXPECT_EQ(size, 4);
    EXPECT_EQ(sector, kSector);
    ASSERT_EQ(Save("progress"), CARD_RESULT_READY);
    const int32_t transferred = CARDGetXferredBytes(kSlotA);
    EXPECT_EQ(transferred, 2 * kSector);
    // Stopping and starting the host stands for a second run of the program, so what is read below
    // must come from the disk.
    HostStop();

    Start();
    EXPECT_EQ(Load(), "progress");
    ASSERT_EQ(Mount(), CARD_RESULT_READY);
    CARDStat stat;
    ASSERT_EQ(CARDGetStatus(kSlotA, 0, &stat), CARD_RESULT_READY);
    EXPECT_STREQ(stat.fileName, "save");
    EXPECT_EQ(stat.length, 2 * kSector);
    EXPECT_EQ(stat.dataOffset, 4160u + 1024u);
    OSCalendarTime saved, now;
    // The time is in seconds, and a quarter of the bus clock is the ticks in one. It is widened
    // first, since the product doesn't fit in 32 bits.
    OSTicksToCalendarTime(OSTime{stat.time} * (OSGetBusClock() / 4), &saved);
    OSTicksToCalendarTime(OSGetTime(), &now);
    EXPECT_EQ(saved.year, now.year);
    ASSERT_EQ(CARDFreeBlocks(kSlotA, &freeBytes, &freeFiles), CARD_RESULT_READY);
    // The card has 4 * 131072 / 8192 = 64 sectors. Two hold the save and four are not for files,
    // which leaves 58.
    EXPECT_EQ(freeBytes, size * 131072 - 6 * kSector);
    EXPECT_EQ(freeFiles, 126);
}

TEST_F(Card, MountingAgainDropsTheChanges) {
    ASSERT_EQ(Save("old"), CARD_RESULT_READY);
    ASSERT_EQ(Mount(), CARD_RESULT_READY);
    ASSERT_EQ(Await(CARDFastDeleteAsync(kSlotA, 0, Done)), CARD_RESULT_READY);
    EXPECT_EQ(Load(), "old");
}

TEST_F(Card, TellsWhatIsWrong) {
    CARDFileInfo file;
    CARDStat stat;
    char bytes[32];
    EXPECT_EQ(Create("early", kSector), CARD_RESULT_NOCARD);
    // Deliberately not awaited: the next two calls must meet a mount still under way. Await
    // further down then waits for this one.
    ASSERT_EQ(CARDMountAsync(kSlotA, nullptr, Detached, Done), CARD_RESULT_READY);
    EXPECT_EQ(CARDCheckAsync(kSlotA, Done), CARD_RESULT_BUSY);
    EXPECT_EQ(CARDUnmount(kSlotA), CARD_RESULT_BUSY);
    ASSERT_EQ(Await(CARD_RESULT_READY), CARD_RESULT_READY);

    const std::string longest(CARD_NAME_LENGTH, 'n');
    EXPECT_EQ(Create(longest + "n", kSector), CARD_RESULT_NAMETOOLONG);
    EXPECT_EQ(Create(longest, kSector), CARD_RESULT_READY);
    EXPECT_EQ(Create(longest, kSector), CARD_RESULT_EXIST);
    // The file made above has taken one of the 60 sectors for files, so 59 are left and this is
    // one too many.
    EXPECT_EQ(Create("big", 60 * kSector), CARD_RESULT_INSSPACE);
    // The existing name begins with this one, which must not be enough for a match.
    EXPECT_EQ(CARDOpen(kSlotA, "n", &file), CARD_RESULT_NOFILE);
    EXPECT_EQ(CARDGetStatus(kSlotA, 1, &stat), CARD_RESULT_NOFILE);
    EXPECT_EQ(Await(CARDFastDeleteAsync(kSlotA, 1, Done)), CARD_RESULT_NOFILE);
    ASSERT_EQ(CARDOpen(kSlotA, longest.c_str(), &file), CARD_RESULT_READY);
    // From 8161, 32 bytes reach to 8193, one past the end of the file.
    EXPECT_EQ(Await(CARDReadAsync(&file, bytes, 32, kSector - 31, Done)), CARD_RESULT_LIMIT);
    EXPECT_EQ(Await(CARDWriteAsync(&file, bytes, 32, -1, Done)), CARD_RESULT_LIMIT);
    CARDClose(&file);
    EXPECT_EQ(Await(CARDWriteAsync(&file, bytes, 32, 0, Done)), CARD_RESULT_NOFILE);
}

TEST_F(Card, ADamagedCardIsMendedOrFormatted) {
    ASSERT_EQ(Save("progress"), CARD_RESULT_READY);
    const std::string sound = ReadImage();
    const auto mountChanged = [&](std::initializer_list<int> places) {
        std::string damaged = sound;
        // Flips a single bit, starting from the sound image each time, so that the damages don't
        // add up.
        for (const int place : places) damaged[place] ^= 1;
        WriteImage(damaged);
        return Mount();
    };

    constexpr int kEncoding = 8, kEntry = 100, kSecondDirectory = 2 * kSector;
    // Damage in one copy of the directory: the mount reports it and other calls are refused, until
    // the check mends it from the second copy.
    EXPECT_EQ(mountChanged({kEntry}), CARD_RESULT_BROKEN);
    EXPECT_EQ(Create("early", kSector), CARD_RESULT_BROKEN);
    EXPECT_EQ(Await(CARDCheckAsync(kSlotA, Done)), CARD_RESULT_READY);
    EXPECT_EQ(CARDUnmount(kSlotA), CARD_RESULT_READY);
    EXPECT_EQ(Load(), "progress");

    // With both copies damaged there is nothing to mend from, and the check fails too.
    EXPECT_EQ(mountChanged({kEntry, kSecondDirectory + kEntry}), CARD_RESULT_BROKEN);
    EXPECT_EQ(Await(CARDCheckAsync(kSlotA, Done)), CARD_RESULT_BROKEN);

    EXPECT_EQ(mountChanged({kEncoding}), CARD_RESULT_ENCODING);
    EXPECT_EQ(Await(CARDCheckAsync(kSlotA, Done)), CARD_RESULT_ENCODING);
    EXPECT_EQ(Await(CARDFormatAsync(kSlotA, Done)), CARD_RESULT_READY);
    EXPECT_EQ(CARDUnmount(kSlotA), CARD_RESULT_READY);
    EXPECT_EQ(Save("new"), CARD_RESULT_READY);
    EXPECT_EQ(Load(), "new");

    WriteImage("no card");
    EXPECT_EQ(CARDProbeEx(kSlotA, nullptr, nullptr), CARD_RESULT_WRONGDEVICE);
    EXPECT_EQ(Mount(), CARD_RESULT_WRONGDEVICE);
}

TEST_F(Card, ALargeCardTakesAllFiles) {
    // 16 * 131072 bytes make 256 sectors, so with files of one sector the entries run out before
    // the space does, and the last result is about entries.
    WriteImage(std::string(16 * 131072, 0));
    ASSERT_EQ(Mount(), CARD_RESULT_ENCODING) << "never formatted";
    ASSERT_EQ(Await(CARDFormatAsync(kSlotA, Done)), CARD_RESULT_READY);
    for (int i = 0; i < CARD_MAX_FILES; ++i) ASSERT_EQ(Create(std::to_string(i), kSector), CARD_RESULT_READY);
    EXPECT_EQ(Create("one more", kSector), CARD_RESULT_NOENT);
}

TEST_F(Card, ACardMayBeTakenOutAndExchanged) {
    ASSERT_EQ(Save("first card"), CARD_RESULT_READY);
    const std::string first = ReadImage();
    ASSERT_EQ(Mount(), CARD_RESULT_READY);
    std::filesystem::rename(image, folder / "drawer");
    EXPECT_EQ(Create("late", kSector), CARD_RESULT_NOCARD);
    // Gives the host the chance to call Detached.
    OSGetTime();
    EXPECT_EQ(g_detached, 1);
    EXPECT_EQ(CARDUnmount(kSlotA), CARD_RESULT_NOCARD);
    EXPECT_EQ(Load(), "result " + std::to_string(CARD_RESULT_NOCARD));

    // The bytes are those of the first card, but it is a new file: equal contents must not make it
    // pass for the same card.
    WriteImage(first);
    ASSERT_EQ(Mount(), CARD_RESULT_READY);
    ASSERT_EQ(Await(CARDFastDeleteAsync(kSlotA, 0, Done)), CARD_RESULT_READY);
    std::filesystem::rename(folder / "drawer", image);
    // The deletion was made on the other card, so it must not reach this one; the save is still
    // there below.
    EXPECT_EQ(CARDUnmount(kSlotA), CARD_RESULT_NOCARD) << "this is another card";
    EXPECT_EQ(Load(), "first card");

    ASSERT_EQ(Mount(), CARD_RESULT_READY);
    std::filesystem::remove(image);
    EXPECT_EQ(CARDProbeEx(kSlotA, nullptr, nullptr), CARD_RESULT_NOCARD);
    EXPECT_EQ(g_detached, 2);

    WriteImage(first);
    EXPECT_EQ(CARDProbeEx(kSlotA, nullptr, nullptr), CARD_RESULT_NOCARD) << "the slot was empty in between";
    EXPECT_EQ(CARDProbeEx(kSlotA, nullptr, nullptr), CARD_RESULT_READY);

    const int32_t accepted = CARDMountAsync(kSlotA, nullptr, Detached, Done);
    std::filesystem::remove(image);
    WriteImage(first);
    // The exchange happens while the mount is under way. The mount itself still succeeds, and the
    // next probe is the one that tells.
    ASSERT_EQ(Await(accepted), CARD_RESULT_READY);
    EXPECT_EQ(CARDProbeEx(kSlotA, nullptr, nullptr), CARD_RESULT_NOCARD) << "exchanged during the call";
}

TEST_F(Card, AFullDiskIsNoSuccess) {
    ASSERT_EQ(Save("old"), CARD_RESULT_READY);
    // A directory of this name blocks the file in which the new image would be written before it
    // replaces the old one.
    std::filesystem::create_directory(image.string() + ".new");  // nothing can be written aside
    EXPECT_EQ(Save("new"), CARD_RESULT_IOERROR);
    EXPECT_EQ(Load(), "old");
}

TEST(CardPower, ASaveHappensOrDoesNotWheneverTheMachineDies) {
    const TemporaryFolder folder;
    // Runs a program in a child with its own host and its own copy of the globals, so a countdown
    // set there doesn't touch the test. The raw wait status comes back: 0 means that it ended by
    // itself and returned 0.
    const auto run = [&](const std::function<int()>& program) {
        const pid_t child = fork();
        if (child == 0) {
            HostStart({.cards = folder.Path()});
            CARDInit();
            // Leaves without destructors, so the child neither goes on with the test nor clears
            // away the parent's folder.
            _exit(program());
        }
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    };
    ASSERT_EQ(run([] { return Save("old"); }), 0);
    const std::filesystem::path image = folder / "slot-a.card", kept = folder / "kept";
    std::filesystem::copy_file(image, kept);

    int died[2] = {};  // before the save happened, after it
    // Lets the machine live one step longer in each round, until a save gets through before its
    // steps are used up.
    for (int steps = 0;; ++steps) {
        const int status = run([steps] {
            g_stepsToLive = steps;
            return Save("new");
        });
        // Loads in fresh processes, as after switching on again, with nothing left in memory from
        // the one that died.
        const bool isNew = run([] { return Load() == "new" ? 0 : 1; }) == 0;
        const bool isOld = run([] { return Load() == "old" ? 0 : 1; }) == 0;
        ASSERT_TRUE(isNew || isOld) << "after " << steps << " steps";
        if (WIFEXITED(status)) {
            EXPECT_EQ(status, 0);
            EXPECT_TRUE(isNew);
            break;
        }
        ++died[isNew];
        // The next round must start from the old save again, also when this one has already put
        // the new one in place.
        std::filesystem::copy_file(kept, image, std::filesystem::copy_options::overwrite_existing);
    }
    // Shows that the deaths really fell on both sides of the moment at which the save takes
    // effect; otherwise the loop would prove little.
    EXPECT_GE(died[0], 10);
    EXPECT_GE(died[1], 1);
}

}  // namespace
