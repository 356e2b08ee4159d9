/*
 * Reads files from a disc folder through the engine's file calls. The fixture writes its files
 * before Start and keeps one of them open for the whole test. The tests then check positions and
 * bytes, reads that wait while the drive reports an error, the order of search paths and the
 * listing of a folder. Drive errors are forced by setting the drive's state, and a callback clears
 * them again while the engine waits.
 */
#include "bKernel/event.h"
#include "bKernel/file.h"
#include "bKernel/fileHandle.h"
#include "bKernel/heap.h"
#include "console/dvd.h"
#include "console/vi.h"
#include "discTest.h"

class Disc : public DiscTest {
  protected:
    Disc() {
        // i * 7 alone repeats every 256 bytes; adding i / 256 shifts each block by one, so data
        // from a neighbouring block is noticed.
        for (size_t i = 0; i < m_bytes.size(); ++i) m_bytes[i] = uint8_t(i * 7 + i / 256);
        Put("file", m_bytes);
        for (const char* name : {"first/same", "second/same", "first/file"}) Put(name, BytesOf(name));
        Start();
        bkOpenFileReadOnly("file", &m_file);
    }
    ~Disc() override { bkCloseFile(m_file); }

    std::vector<uint8_t> m_bytes = std::vector<uint8_t>(0x18010);
    _TBFileHandleType* m_file = nullptr;
};

TEST_F(Disc, ReadsWhatLiesAtThePosition) {
    const struct {
        int offset;
        EBHostSeekMode mode;
        int misalignment;
        int size;
        int read;
    } cases[] = {
        {0, BSEEK_START, 0, 0x40, 0x40},
        {-0x20, BSEEK_CURRENT, 0, 100, 100},
        {3, BSEEK_START, 1, 0x18000, 0x18000},  // more than the bounce block holds
        {-0x10, BSEEK_END, 0, 0x20, 0x10},      // past the end
        {0, BSEEK_END, 0, 0x20, 0},
    };
    auto* buffer = static_cast<uint8_t*>(bkHeapAlloc(0x18020, BHEAP_DATA));
    // The cases share one handle and depend on their order: the first read ends at 0x40, so going
    // back 0x20 starts the second at 0x20. From 0x10 before the end only 0x10 of the 0x20 bytes
    // are left.
    for (const auto& [offset, mode, misalignment, size, read] : cases) {
        bkSeekFile(m_file, offset, mode);
        const int position = bkTellFile(m_file);
        EXPECT_EQ(bkReadFromFile(m_file, buffer + misalignment, size), read);
        EXPECT_EQ(bkTellFile(m_file), position + read);
        EXPECT_TRUE(
            std::equal(m_bytes.begin() + position, m_bytes.begin() + position + read, buffer + misalignment));
    }
    bkHeapFree(buffer);
}

// The game's disc-error screen draws frames, which handle disc errors again, and may read the very file that waits.
TEST_F(Disc, RaisesAnErrorUntilItIsGone) {
    struct Seen {
        _TBFileHandleType* file;
        std::string codes;
        int read = 0;
    } seen{m_file, ""};
    const auto callback = [](const char*, const char* text, const _TBEventData*, void* context) {
        auto* seen = static_cast<Seen*>(context);
        seen->codes += char('0' + text[0]);
        // The first two calls see the open cover, code 1, and the third the wrong disc, code 3,
        // which gives "113". The third frees the drive before it reads, as its own read would
        // otherwise wait too.
        if (seen->codes.size() == 2) DVDForceState(DVD_STATE_WRONG_DISK);
        if (seen->codes.size() == 3) {
            DVDForceState(DVD_STATE_IDLE);
            alignas(32) uint8_t bytes[32];
            seen->read = bkReadFromFile(seen->file, bytes, 32);
        }
        bkUpdate(BUPDATE_ALL);
    };
    bkTrapEventCallback("_DiskError", callback, &seen);
    DVDForceState(DVD_STATE_COVER_OPEN);
    std::vector<uint8_t> bytes(0x10001);  // two transfers
    EXPECT_EQ(bkReadFromFile(m_file, bytes.data(), 0x10001), 0x10001);
    EXPECT_TRUE(std::equal(bytes.begin(), bytes.end(), m_bytes.begin()));
    // The read inside the callback used the same handle, yet the outer one must end at its own
    // position and with its own bytes.
    EXPECT_EQ(bkTellFile(m_file), 0x10001);
    EXPECT_EQ(seen.codes, "113");
    EXPECT_EQ(seen.read, 32);
}

TEST_F(Disc, WaitsFrameByFrameWhenNobodyHearsOfAnError) {
    // Static because the callback captures nothing. The third retrace ends the error, so a wait
    // that lets no frames pass would never finish.
    static int retraces;
    VISetPostRetraceCallback([](uint32_t) {
        if (++retraces == 3) DVDForceState(DVD_STATE_IDLE);
    });
    DVDForceState(DVD_STATE_RETRY);
    bHandleDVDErrors();
    EXPECT_EQ(retraces, 3);

    // The wait must work the same when the event does not exist at all.
    bkDeleteEvent("_DiskError");
    DVDForceState(DVD_STATE_RETRY);
    retraces = 0;
    bHandleDVDErrors();
    EXPECT_EQ(retraces, 3);
}

TEST_F(Disc, SearchesItsPathsInOrder) {
    const auto foundIn = [](const char* name) -> std::string {
        char path[16] = "";
        _TBFileHandleType* file = nullptr;
        if (!bkOpenFileReadOnlyWithSearch(name, &file, path, sizeof path, 1)) return "nowhere";
        bkCloseFile(file);
        return path;
    };
    // "same" lies only in folders, so it needs a search path. "file" lies in the root and in
    // "first": with 0 the plain name is tried before the paths, with 1 after them. A leading
    // backslash keeps to the root.
    EXPECT_EQ(foundIn("same"), "nowhere");
    bkSetFileSearchPath(0, {"none", "first", "second"});
    EXPECT_EQ(foundIn("same"), "first");
    EXPECT_EQ(foundIn("file"), "");
    bkSetFileSearchPath(1, {"first"});
    EXPECT_EQ(foundIn("file"), "first");
    EXPECT_EQ(foundIn("\\file"), "");
}

TEST_F(Disc, ListsTheFilesOfAFolder) {
    Put("first/folder/deep", {});
    _TBFindFileInfo find;
    // Just room for four characters and the terminator. The subfolder must not be listed, or a
    // third name would appear.
    char name[5];
    std::string names;
    for (int found = bkFileFindFirst(&find, "\\first", name, sizeof name); found;
         found = bkFileFindNext(&find, name, sizeof name))
        names += std::string(name) + " ";
    bkFileFindClose(&find);
    EXPECT_EQ(names, "file same ");
    EXPECT_FALSE(bkFileFindFirst(&find, "none", name, sizeof name));
    EXPECT_TRUE(bkFileFindFirst(&find, "first\\folder", name, sizeof name));
    bkFileFindClose(&find);
}
