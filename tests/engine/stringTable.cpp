/*
 * Tests that stored string tables give back their texts and sample file names, and that tables
 * with damaged fields are not loaded. The fixture writes a package, picks the language and opens
 * the package, so StartWith has to run before Load; the destructor closes it again. A last test
 * runs a reader over seven bytes and past their end.
 */
#include "bKernel/reader.h"
#include "bKernel/text.h"
#include "discTest.h"
#include "packing/bytes.h"

class StringTable : public DiscTest {
  protected:
    void StartWith(std::vector<DiscFile> files) {
        Put("tables.gcp", WritePackage(2, std::move(files)));
        Start();
        bkSetLanguage(BLANG_US);
        // The files end in .us and are loaded without it, so the US texts must still be found
        // after this call.
        bkSetLanguage(EBLanguageID(14));  // a console's that the engine doesn't have
        m_package = bkLoadPackage(nullptr, "tables", nullptr);
    }
    ~StringTable() override { bkClosePackage(m_package); }

    _TBStringTable* Load(const char* name) {
        return static_cast<_TBStringTable*>(bLoadResource(m_package, name, BRES_STRINGTABLE, 0));
    }
    _TBPackageIndex* m_package = nullptr;
};

TEST_F(StringTable, HoldsTextsAndTheirSpeech) {
    StartWith(
        {{"menu.txt.us", "STAB", Texts("# menus\nSTR_A = Hello, world \nSTR_B [say.wav] = Again\n\nSTR_C =\n")}});
    for (int time = 0; time < 2; ++time) {  // loading leaves the stored table as it was
        const _TBStringTable* table = Load("menu.txt");
        ASSERT_NE(table, nullptr);
        ASSERT_EQ(table->count, 3);
        EXPECT_EQ(table->entries[0].text, std::u16string(u"Hello, world"));
        EXPECT_EQ(table->entries[0].length, 12);
        EXPECT_EQ(table->entries[2].text, std::u16string());

        // Room for four characters and the terminator, so say.wav is cut to "say.".
        char name[5];
        bkGetStringSampleFileName(table, 1, name, sizeof name);
        EXPECT_STREQ(name, "say.");
        bkGetStringSampleFileName(table, 0, name, sizeof name);
        EXPECT_STREQ(name, "");
        EXPECT_EQ(bkGetStringSample(table, 0), nullptr);
    }
}

TEST_F(StringTable, RefusesDamage) {
    const std::vector<uint8_t> sound = Texts("STR_A [say.wav] = Hello");
    const struct {
        const char* name;
        size_t at;
        uint32_t value;
    } cases[] = {
        {"count", 36, 0x10000000},
        {"negative", 36, 0xFFFFFFFF},
        {"text", 48, 0x7FFFFFFF},
        {"length", 52, 0x7FFFFFFF},
        {"below", 52, 0x80000000},
        {"sample", 56, 0xFFFFFFFF},
        {"endless", 56, uint32_t(sound.size() - 1)},
    };
    std::vector<DiscFile> files{{"short.us", "STAB", BytesOf("STR")}};
    for (const auto& [name, at, value] : cases) {
        Bytes bytes;
        bytes.Data(sound);
        bytes.SetU32(at, value);
        // The sample's name starts at the last byte; letters in the last four bytes take away the
        // terminator that would end it inside the file.
        if (std::string(name) == "endless") bytes.SetU32(sound.size() - 4, 0x41414141);
        files.push_back({std::string(name) + ".us", "STAB", bytes.Take()});
    }
    StartWith(files);
    for (const auto& [name, at, value] : cases) EXPECT_EQ(Load(name), nullptr) << name;
    EXPECT_EQ(Load("short"), nullptr);
}

TEST(Reader, StaysInsideItsImage) {
    const uint8_t image[] = {0x80, 1, 2, 3, 0xFF, 0xFE, 'a'};
    Reader in(image, sizeof image);
    EXPECT_EQ(in.U32(), 0x80010203u);
    EXPECT_EQ(in.I16(), -2);
    EXPECT_TRUE(in.Fits(1, 1));
    EXPECT_FALSE(in.Fits(-1, 1));
    // 2^62 items of 8 bytes make 2^65, which wraps to 0 in 64 bits and would seem to fit.
    EXPECT_FALSE(in.Fits(int64_t(1) << 62, 8));
    // Offset 6 holds the a, and the image ends before any terminator.
    EXPECT_EQ(in.TextAt(6), nullptr);
    EXPECT_EQ(in.U16(), 0);
    EXPECT_EQ(in.U8(), 0) << "a failed reader stays failed";
    EXPECT_TRUE(in.Failed());
}
