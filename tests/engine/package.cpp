/*
 * Writes packages to a test disc and reads them back through the package functions. A package is
 * either opened, with its files read from the disc on demand, or loaded whole into memory, and
 * both ways must give the same answers. Tests put their files on the disc before Start, then open,
 * use and close packages. Names are registered under the package's id, not its pointer, so two
 * openings of one package share them.
 */
#include "packing/package.h"

#include "bKernel/heap.h"
#include "bKernel/reader.h"
#include "bKernel/text.h"
#include "console/dvd.h"
#include "discTest.h"
#include "packing/bytes.h"

constexpr uint32_t kOuterId = 8, kInnerId = 6;

static std::vector<DiscFile> Files() {
    // The second file is longer than a disc sector of 2048 bytes, and only the third has a tag to
    // search for.
    return {{"a.txt", "", BytesOf("first")},
            {"folder\\b.txt", "", std::vector<uint8_t>(5000, 'b')},
            {"c.wav", "SAMP", BytesOf("third")}};
}

class Package : public DiscTest {
  protected:
    void Put(const std::string& name, std::vector<uint8_t> package) { DiscTest::Put(name + ".gcp", package); }
    // The same files in a package of its own and in one that lies in another.
    void StartWithFiles() {
        Put("loose", WritePackage(2, Files()));
        Put("outer", WritePackage(kOuterId, {{"dir\\inner.gcp", "", WritePackage(kInnerId, Files())}}));
        Start();
    }
};

static std::string TextOf(_TBPackageIndex* package, const char* name) {
    int length = 0;
    uint8_t* file = bkLoadFile(package, name, nullptr, &length);
    // A failed load gives null, which turns into an empty text here, so callers see a missing file
    // as "".
    const std::string text(reinterpret_cast<char*>(file), file ? length : 0);
    bkFreeFile(package->packageId, file);
    return text;
}

TEST_F(Package, GivesTheSameFilesFromDiscAndMemory) {
    StartWithFiles();
    _TBPackageIndex* outer = bkOpenPackage("outer");
    _TBPackageIndex* const packages[] = {bkOpenPackage("loose"), bkLoadPackage(outer, "dir\\inner", nullptr)};
    for (_TBPackageIndex* package : packages) {
        ASSERT_NE(package, nullptr);
        EXPECT_EQ(TextOf(package, "a.txt"), "first");
        EXPECT_EQ(TextOf(package, "folder\\b.txt"), std::string(5000, 'b'));
        EXPECT_EQ(bkFileLength(package, "folder\\b.txt", 0), 5000);
        // Names are case-sensitive.
        EXPECT_EQ(bkLoadFile(package, "A.txt"), nullptr);
        EXPECT_STREQ(bkFindFilenameByCRC(package->packageId, bkStringCRC("c.wav")), "c.wav");

        NameCRC name{};
        _TBFileTagInfo tags;
        // Returns the place to go on from, or 0 when nothing further has the tag. The second call
        // starts behind c.wav and so finds nothing.
        const int next = bkEnumPackageContents(package, 0, bkTag("SAMP"), &name, &tags);
        EXPECT_EQ(name, bkStringCRC("c.wav"));
        EXPECT_EQ(tags.count, 1);
        EXPECT_EQ(bkEnumPackageContents(package, next, bkTag("SAMP"), &name, nullptr), 0);
    }
    EXPECT_STREQ(bkFindFilenameByCRC(kInnerId, NameCRC{}), "dir\\inner.gcp");
    EXPECT_STREQ(packages[1]->path, "dir\\inner");
    EXPECT_EQ(bkLoadPackage(packages[1], "dir\\inner", nullptr), nullptr) << "no package out of one in memory";
    // Closes the inner package before the outer one it was loaded from.
    for (_TBPackageIndex* package : packages) bkClosePackage(package);
    bkClosePackage(outer);
}

TEST_F(Package, FillsOnlyBuffersWithRoom) {
    StartWithFiles();
    _TBPackageIndex* loose = bkOpenPackage("loose");
    // The buffer must be a heap block, as the loader isn't told its size and has to ask the heap
    // for it.
    auto* buffer = static_cast<uint8_t*>(bkHeapAlloc(64, BHEAP_DATA));
    EXPECT_EQ(bkLoadFile(loose, "a.txt", buffer), buffer);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(buffer), 5), "first");
    // Starting at 60 leaves 4 of the 64 bytes, one too few for "first".
    EXPECT_EQ(bkLoadFile(loose, "a.txt", buffer, nullptr, nullptr, 60), nullptr);
    EXPECT_EQ(bkLoadFile(loose, "folder\\b.txt", buffer), nullptr);
    bkHeapFree(buffer);
    bkClosePackage(loose);
}

TEST_F(Package, LeavesTheCallersMemoryAlone) {
    StartWithFiles();
    auto* buffer = static_cast<uint8_t*>(bkHeapAlloc(bkPackageFileLength("loose", 0), BHEAP_DATA));
    _TBPackageIndex* package = bkLoadPackage(nullptr, "loose", buffer);
    // The package is used where it was loaded, so its index is the start of the buffer, and the
    // buffer must outlive it.
    ASSERT_EQ(static_cast<void*>(package), buffer);
    bkClosePackage(package);
    // A block size above 0 shows that closing didn't free the block, which remains the caller's to
    // free.
    EXPECT_GT(bkHeapGetBlockSize(buffer), 0u);
    bkHeapFree(buffer);
}

TEST_F(Package, RefusesDamage) {
    const std::vector<uint8_t> sound = WritePackage(2, Files());
    // Overwrites one 32-bit field in a copy, so each case has a single fault and the refusal can
    // be traced to it.
    const auto damaged = [&](size_t at, uint32_t value) {
        Bytes bytes;
        bytes.Data(sound);
        bytes.SetU32(at, value);
        return bytes.Take();
    };
    const auto cut = [&](size_t size) { return std::vector<uint8_t>(sound.begin(), sound.begin() + size); };
    // The index starts here. In an entry the file's offset comes first, its length at 8 and its
    // name's offset at 12. In the header the number of files is at 12, the index offset at 16,
    // tags at 20 and 28, and names at 40 and 44.
    constexpr uint32_t kIndex = 2048;
    // The header is its index as well, and leads to places before the file.
    Bytes overflowing;
    overflowing.Data(sound);
    for (const size_t at : {0, 4, 40}) overflowing.SetU32(at, 0xFFFFFFFE);
    // An index offset of 0 makes the header double as the only entry, whose file offset is then
    // the 0xFFFFFFFE at 0. Adding a small number to that wraps round in 32 bits and would pass a
    // careless range check.
    for (const size_t at : {16, 20, 28}) overflowing.SetU32(at, 0);
    overflowing.SetU32(12, 1);
    const struct {
        const char* what;
        std::vector<uint8_t> package;
    } cases[] = {
        {"no package id", damaged(0, 0)},
        {"offsets that overflow", overflowing.Take()},
        {"no files", damaged(12, 0)},
        {"fewer than no files", damaged(12, 0xFFFFFFFF)},
        {"too many files", damaged(12, 0x08000001)},
        {"index outside", damaged(16, 0x00200001)},
        {"tags outside", damaged(20, 0xFFFFFFFF)},
        {"too many tags", damaged(28, 0x40000001)},
        {"names outside", damaged(40, 0x7FFFFFFF)},
        {"too many names", damaged(44, 0x7FFFFFFF)},
        {"file outside", damaged(kIndex, 0x00200000)},
        {"file too long", damaged(kIndex + 8, 0x7FFFFFFF)},
        {"file of negative length", damaged(kIndex + 8, 0x80000000)},
        {"name outside", damaged(kIndex + 12, 0x1000)},
        {"cut in the header", cut(100)},
        {"cut in the index", cut(2100)},
        {"cut in the files", cut(9000)},
        {"nothing", {}},
    };
    // The description doubles as the file name, so it must be unique among the cases.
    for (const auto& [what, package] : cases) Put(what, package);
    Start();
    for (const auto& [what, package] : cases) {
        EXPECT_EQ(bkOpenPackage(what), nullptr) << what;
        EXPECT_EQ(bkLoadPackage(nullptr, what, nullptr), nullptr) << what;
    }
}

TEST_F(Package, ReportsReadsThatFail) {
    StartWithFiles();
    _TBPackageIndex* loose = bkOpenPackage("loose");
    // Makes just the next read fail. Each of the three calls below uses up one failure, so the
    // last load succeeds and shows that the open package survived.
    DVDFailReads(1);
    EXPECT_EQ(bkLoadFile(loose, "a.txt"), nullptr);
    DVDFailReads(1);
    EXPECT_EQ(bkLoadFile(nullptr, "loose.gcp"), nullptr);
    DVDFailReads(1);
    EXPECT_EQ(bkOpenPackage("loose"), nullptr);
    EXPECT_EQ(TextOf(loose, "a.txt"), "first");
    bkClosePackage(loose);
}

TEST_F(Package, CountsTheNamesOfTwoOpenPackages) {
    StartWithFiles();
    _TBPackageIndex* first = bkOpenPackage("loose");
    _TBPackageIndex* second = bkOpenPackage("loose");
    bkClosePackage(first);
    EXPECT_STREQ(bkFindFilenameByCRC(2, bkStringCRC("a.txt")), "a.txt");
    bkClosePackage(second);
    // The names go only with the last package that uses them.
    EXPECT_EQ(bkFindFilenameByCRC(2, bkStringCRC("a.txt")), nullptr);
}

TEST_F(Package, ReleasesItsMemoryBeforeItsResources) {
    std::vector<uint8_t> package = WritePackage(4, {{"menu.txt.us", "STAB", Texts("STR_A = Continue")}});
    package[11] |= BPACKAGE_RELEASABLE;
    Put("menu", package);
    Start();
    // Must come before the resources are loaded: the text for this language, menu.txt.us, is then
    // found as menu.txt.
    bkSetLanguage(BLANG_US);
    _TBPackageIndex* menu = bkLoadPackage(nullptr, "menu", nullptr);
    EXPECT_EQ(bLoadPackageResources(menu, kAllResourceTypes, kDefaultResourceGroup, 0), 1);

    const _TBPackageIndex* before = menu;
    menu->pendingTransfers = 1;
    // Refused while a transfer may still use the memory.
    EXPECT_EQ(bkFreePackageMemory(&menu), 0);
    menu->pendingTransfers = 0;
    EXPECT_EQ(bkFreePackageMemory(&menu), 1);
    // Releasing moves the index, so the call updates the caller's pointer, and copies of the old
    // one must not be used any more.
    EXPECT_NE(menu, before);
    auto* table =
        static_cast<_TBStringTable*>(bLoadResource(nullptr, "menu.txt", BRES_STRINGTABLE, kDefaultResourceGroup));
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->entries[0].text, std::u16string(u"Continue"));
    // The string table outlived the package's memory, but closing the package removes it as well.
    bkClosePackage(menu);
    EXPECT_EQ(bkWalkGlobalResourceList(nullptr), nullptr);
}

TEST_F(Package, KeepsAStreamBehindItsFile) {
    std::vector<DiscFile> files = Files();
    for (const char* name : {"music.wav", "twin.wav"})
        files.push_back({name, "ASTR", std::vector<uint8_t>(64), std::vector<uint8_t>(3000, 's'), 36});
    Put("music", WritePackage(2, files));
    Start();
    _TBPackageIndex* music = bkOpenPackage("music");
    EXPECT_EQ(TextOf(music, "c.wav"), "third");
    const std::string header = TextOf(music, "music.wav");
    ASSERT_EQ(header.size(), 64u);
    // Equal headers mean equal stream places, so the two identical streams are stored once.
    EXPECT_EQ(TextOf(music, "twin.wav"), header);  // the same sound
    Reader in(header.data(), header.size());
    in.Seek(36);
    std::string stream(3000, ' ');
    // The place counts in units of the granularity. It is widened before multiplying, as the
    // product may not fit in 32 bits.
    EXPECT_TRUE(bReadPackage(music, int64_t(in.U32()) * music->granularity, stream.data(), 3000));
    EXPECT_EQ(stream, std::string(3000, 's'));
    bkClosePackage(music);
}
