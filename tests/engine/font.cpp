/*
 * Checks text from layout to pixels: alignment, wrapping and escapes, measuring, both print
 * functions, the refusal of damaged fonts, and the console's own font. Layout is watched through a
 * callback that turns glyph vertices into a string of line extents, so it needs no picture. The
 * drawing tests call Show to end the frame and then read the picture it keeps. Screen coordinates
 * start at the centre with y upwards, so x -200 is pixel column 256 - 200 = 56 and y 200 is row
 * 224 - 200 = 24.
 */
#include "bDisplay/font.h"

#include "bDisplay/romFont.h"
#include "pictures/fonts.h"
#include "textTest.h"

namespace {

using Fonts = TextTest;

constexpr float kBoxWidth = 40, kBoxHeight = 50;

// The lines that are laid out, each as "LEFT-RIGHT at TOP; " of its characters.
struct Layout {
    std::string lines;
    int left = 0, right = 0, top = 0, count = 0;

    // Serves two reasons. For a glyph the text leaves to the callback it sets a width of one unit
    // per character of the name, so "1234" is 4 wide; for a drawn glyph it extends the current
    // line.
    static int Note(EBFontCallbackReason reason, _TBFontCallbackInfo* info) {
        auto& layout = *static_cast<Layout*>(info->context);
        if (reason == BFONT_CALLBACKGLYPH) {
            info->glyph->width = float(std::strlen(info->text));
            info->glyph->height = 10;
        }
        if (reason != BFONT_GLYPHDRAWN) return 1;
        // The count runs on over the whole text, while the index starts again at 0 with each line.
        EXPECT_EQ(info->count, ++layout.count);
        // The line before has to be written out before left and top are overwritten.
        if (info->index == 0) layout.EndLine();
        if (info->index == 0)
            layout.left = int(info->glyphVertices[0].x), layout.top = int(info->glyphVertices[1].y);
        layout.right = int(info->glyphVertices[3].x);
        return 1;
    }
    // Skips a line without extent, so the very first glyph doesn't write an empty one. Nothing
    // follows the last line, so the test must call this once more after printing.
    void EndLine() {
        if (right != left)
            lines += std::to_string(left) + "-" + std::to_string(right) + " at " + std::to_string(top) + "; ";
        left = right = 0;
    }
};

TEST_F(Fonts, LayTextOut) {
    // The name is cut to 63 characters: 10 for the "a" and 63 for the callback's glyph make the 73
    // expected below.
    const std::u16string longName(200, u'n');
    std::u16string manyLines;
    for (int i = 0; i < 70; ++i) manyLines += u"a\\n";
    std::string allLines;
    // Of the 70 lines in the text, 64 are laid out and the rest are dropped.
    for (int i = 0; i < 64; ++i) allLines += "0-10 at " + std::to_string(-10 * i) + "; ";

    constexpr _TBFontFormatting kPlain, kWrapped = {.wrap = 1}, kSpaced = {.spacing = 5};
    constexpr _TBFontFormatting kCentred = {.horizontal = BALIGN_CENTRE, .vertical = BALIGN_CENTRE};
    constexpr _TBFontFormatting kFarCorner = {.horizontal = BALIGN_RIGHT, .vertical = BALIGN_BOTTOM, .wrap = 1};
    constexpr _TBFontFormatting kJustified = {.horizontal = BALIGN_JUSTIFIED};
    // Letters are 10 by 10. A doubled @ or backslash draws one, a lone one at the end draws
    // itself, and an unknown escape vanishes with its letter. Centring "ab" in the box of 40 by 50
    // gives x (40 - 20) / 2 = 10 and y -(50 - 10) / 2 = -20. An unclosed @( reaches to the end of
    // the text. A word wider than the box breaks after the letter that crosses the edge, so
    // "abcdefg" has a first line of 50.
    const struct {
        std::u16string text;
        _TBFontFormatting formatting;
        std::string lines;
    } cases[] = {
        {u"ab", kPlain, "0-20 at 0; "},
        {u"a@@b", kPlain, "0-30 at 0; "},
        {u"a\\\\b", kPlain, "0-30 at 0; "},
        {u"\1\2", kPlain, "0-20 at 0; "},
        {u"ab@", kPlain, "0-30 at 0; "},
        {u"ab\\", kPlain, "0-30 at 0; "},
        {u"a@qb\\q", kPlain, "0-20 at 0; "},
        {u"a\\n\\nb", kPlain, "0-10 at 0; 0-10 at -20; "},
        {u"a\\nb", kSpaced, "0-10 at 0; 0-10 at -15; "},
        {u"z\u4E00\n", kPlain, "0-18 at 0; "},  // none of them in the font
        {u"ab cd", kWrapped, "0-20 at 0; 0-20 at -10; "},
        {u"abcdefg", kWrapped, "0-50 at 0; 0-20 at -10; "},  // one word
        {u"ab", kCentred, "10-30 at -20; "},
        {u"ab", kFarCorner, "20-40 at -40; "},
        {u"abcde", kFarCorner, "-10-40 at -30; "},  // an empty line follows
        {u"a b c", kJustified, "0-40 at 0; "},
        {u"ab c", kJustified, "0-34 at 0; "},
        {u"a@[picture]", kPlain, "0-26 at -5; "},
        {u"a@[none]", kPlain, "0-22 at 0; "},
        {u"a@(1234)b", kPlain, "0-24 at 0; "},
        {u"a@(" + longName + u")", kPlain, "0-73 at 0; "},
        {u"a@(1234", kPlain, "0-14 at 0; "},
        {manyLines, kPlain, allLines},
        {u"", kWrapped, ""},
    };
    // Taken by value, since the formatting still gets the size of the box.
    for (auto [text, formatting, lines] : cases) {
        formatting.width = kBoxWidth, formatting.height = kBoxHeight;
        Layout layout;
        LogOf([&] {
            bdPrintFont(m_font, text.data(), int(text.size()), &formatting, 128, 128, 128, 128, Layout::Note,
                        &layout);
        });
        layout.EndLine();
        EXPECT_EQ(layout.lines, lines) << std::string(text.begin(), text.end());
    }
}

TEST_F(Fonts, MeasureText) {
    const struct {
        std::u16string text;
        int found;
        float width, height;
    } cases[] = {{u"ab\\nc", 1, 20, 20}, {u"a@(gone)b", 1, 20, 10}, {u"@(gone)", 0, 0, 0}, {u"", 0, 0, 0}};
    // The width is that of the widest line, the height the sum of the lines: "ab" over "c" is 20
    // by 20. Without a callback, @(gone) takes no room. Starting at -1 shows that zeros are really
    // written, even when nothing is found.
    for (const auto& [text, found, width, height] : cases) {
        float w = -1, h = -1;
        EXPECT_EQ(bdFontExtent(m_font, text.data(), int(text.size()), &w, &h), found);
        EXPECT_EQ(w, width);
        EXPECT_EQ(h, height);
    }
    float width = -1;
    const std::u16string endless(1100, u'a');
    const std::string log = LogOf([&] { bdFontExtent(m_font, endless.data(), 1100, &width, nullptr); });
    EXPECT_EQ(width, 1024 * 10);
    EXPECT_TRUE(Contains(log, "truncated to 1024 chars"));
    EXPECT_EQ(bdFontExtent(nullptr, u"a", 1, &width, nullptr), 0);
    EXPECT_EQ(width, 0);
}

// The x has stripes one pixel wide, which any shift of its texture would smear.
TEST_F(Fonts, DrawTextPixelForPixel) {
    const _TBFontFormatting formatting = {.x = -200, .y = 200};
    for (const bool formatted : {true, false}) {
        if (formatted)
            bdPrintFont(m_font, u"xa@[picture]x", 13, &formatting, 64, 128, 128, 128);
        else
            bdPrintFontLite(m_font, u"xa", 2, -200, 195, 64, 128, 128, 128);
        Show();
        // A colour of 128 is full strength: 64 comes out as 128, and 128 as 255.
        const Rgb ink = {128, 255, 255};
        for (int i = 0; i < 10; ++i) EXPECT_TRUE(Near(Pixel(56 + i, 30), i % 2 ? Rgb{} : ink)) << i;
        EXPECT_TRUE(Near(Pixel(70, 30), ink));
        // The two letters end at column 56 + 20 = 76, so column 80 lies in the red picture, or on
        // black without it.
        EXPECT_TRUE(Near(Pixel(80, 26), formatted ? Rgb{128, 0, 0} : Rgb{}));
    }
}

TEST_F(Fonts, RefuseDamagedFiles) {
    const std::vector<uint8_t> sound = StoredFont();
    std::vector<uint8_t> wrongPage = sound, flat = sound, cut = sound;
    wrongPage[36] = 0x7F;
    std::fill_n(flat.begin() + 40, 4, uint8_t(0));
    cut.resize(1300);
    // The package has to be on the disc before bkOpenPackage looks for it. Its fonts are each
    // spoilt in another way, and "missing" isn't in it at all; loading must give null for all of
    // them.
    Put("damaged.gcp", WritePackage(4, {{"short", "", StoredFont(150)},
                                        {"page", "", wrongPage},
                                        {"flat", "", flat},
                                        {"cut", "", cut},
                                        {"empty", "", {0}}}));
    LogOf([] {
        _TBPackageIndex* package = bkOpenPackage("damaged");
        for (const char* name : {"short", "page", "flat", "cut", "empty", "missing"}) {
            EXPECT_EQ(bLoadResource(package, name, BRES_FONT, kDefaultResourceGroup), nullptr) << name;
        }
        bkClosePackage(package);
    });
}

// The typeface has every character.
TEST_F(Fonts, OfTheGameAreComplete) {
    const auto stored = MakeFont({{}, {"opentype/league-spartan/LeagueSpartan-Bold.otf", "24"}}).bytes;
    Put("game.gcp", WritePackage(4, {{"game", "FONT", stored}}));
    _TBPackageIndex* package = nullptr;
    LogOf([&] { package = bkOpenPackage("game"); });
    auto* font = static_cast<_TBFont*>(bLoadResource(package, "game", BRES_FONT, kDefaultResourceGroup));
    ASSERT_TRUE(font);
    // Starts after the space, which has no ink. Each character gets a frame of its own, so ink of
    // the one before can't count for it.
    for (char16_t c = '!'; c <= '~'; ++c) {
        const _TBFontGlyphRecord& glyph = bGetFontGlyph(font, c);
        bdPrintFontLite(font, &c, 1, -200, 200, 128, 128, 128, 128);
        Show();
        int ink = 0;
        for (int y = 0; y < glyph.height; ++y) {
            for (int x = 0; x < glyph.width; ++x) ink += Pixel(56 + x, 24 + y).r > 100;
        }
        // The bound is low because the smallest marks cover few pixels.
        EXPECT_GT(ink, 2) << char(c);
    }
    bDeleteResource(font);
    LogOf([&] { bkClosePackage(package); });
}

TEST_F(Fonts, OfTheConsoleNeedNoFile) {
    const auto inkRows = [this](int from, int to) {
        int rows = 0;
        for (int y = from; y < to; ++y) rows += InkInRow(y) > 0;
        return rows;
    };
    int lineHeight = 0;
    // The zero character ends the text although the count of 10 reaches beyond it. The width
    // returned is that of the last line, a single H.
    const int width = bdPrintROMFont(u"HHH\nH\0HHHH", 10, -200, 100, 255, 255, 255, 255, 16, &lineHeight);
    DrawRectangle(0, 0, 8, 8, {0, 0, 200});  // the console's combiner is gone again
    Show();
    EXPECT_EQ(lineHeight, 16);
    EXPECT_GT(width, 5);
    EXPECT_LT(width, 16);
    EXPECT_TRUE(Near(Pixel(4, 4), {0, 0, 200}));
    // The search starts 4 rows above y 100, so that a window of 16 rows holds one line of text.
    const int top = 224 - 100 - 4;
    const int capital = inkRows(top, top + 16);
    EXPECT_GT(capital, 8);
    EXPECT_EQ(inkRows(top + 16, top + 32), capital);  // a line feed moves down
    EXPECT_EQ(inkRows(0, kHeight), 2 * capital);

    bdFreeROMFont();
    // The font was just freed, so this print has to fetch it again, and it must show in spite of
    // the fog, lighting and culling set here.
    LeaveSceneStates();
    const int twice = bdPrintROMFont(u"H", 1, -200, 100, 255, 255, 255, 255, 32, nullptr);
    EXPECT_NEAR(twice, 2 * width, 2);
    Show();
    // Doubling the size may round the edges differently, hence the tolerance.
    EXPECT_NEAR(inkRows(0, kHeight), 2 * capital, 2);
    bdFreeROMFont();
}

}  // namespace
