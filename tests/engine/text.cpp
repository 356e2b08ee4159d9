/*
 * Tests the 16-bit text functions: formatting, conversion between widths, comparing and searching.
 * One test runs a table of cases through Formatted; the others call the functions directly and
 * look at return values and at the units behind the end.
 */
#include "bKernel/text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

static std::u16string Formatted(const char* format, std::initializer_list<_TBFormatArgument> arguments) {
    char16_t out[64];
    bkStringVSprintf16(out, 64, format, {arguments.begin(), arguments.size()});
    return out;
}

TEST(Text16, Formats) {
    // The sign comes before padding of either kind, and exponents have three digits. 2.675 is
    // stored as a double just below it, hence 2.67. The argument's own type decides whether %s
    // reads narrow or wide text; an argument that is lacking or doesn't suit its conversion adds
    // nothing. An unknown conversion such as %x ends the text.
    const struct {
        const char* format;
        std::initializer_list<_TBFormatArgument> arguments;
        std::u16string text;
    } cases[] = {
        {"%d%%", {42}, u"42%"},
        {"%5d", {-42}, u"-   42"},
        {"%05d", {-42}, u"-00042"},
        {"%.3d|%.0d", {7, 0}, u"007|"},
        {"%d", {std::numeric_limits<int>::min()}, u"-2147483648"},
        {"%u", {-1}, u"4294967295"},
        {"%.2f", {2.675}, u"2.67"},
        {"%5.2f", {3.25}, u"3.25"},
        {"%.1f", {2.3f}, u"2.3"},
        {"%f", {-0.5f}, u"-0.500000"},
        {"%.0f", {1000.0f}, u"1000."},
        {"%f %e", {HUGE_VALF, -HUGE_VALF}, u"inf -inf"},
        {"%e", {1.5}, u"1.500000e+000"},
        {"%.2E", {0.0025}, u"2.50E-003"},
        {"%.3e %e", {0.01f, 1e-30f}, u"1.000e-002 1.000000e-030"},
        {"%e", {0.0}, u"0.000000e+000"},
        {"%g %g %g %g", {3.25, 100.0, 1234567.0, 0.0}, u"3.25 100 1.234567e+006 0"},
        {"%s %S", {u"wide", "narrow"}, u"wide narrow"},
        {"%.2s%ls", {"pqr", u"x"}, u"pqx"},
        {"%s", {"\xE9"}, u"\u00E9"},
        {"\xE9", {}, u"\uFFE9"},
        {"%c%lC", {'a', u'\u0416'}, u"a\u0416"},
        {"%d-%d", {1}, u"1-"},
        {"%d-%s-%f", {"text", 1, 1}, u"--"},
        {"a%xb", {255}, u"a"},
        {"a%", {}, u"a"},
    };
    for (const auto& [format, arguments, text] : cases) EXPECT_EQ(Formatted(format, arguments), text) << format;
}

TEST(Text16, FormatsWideTextByWholeUnits) {
    char16_t out[16];
    // Both letters have 0x25, the code of %, as their low byte, so a comparison by bytes would
    // take them for conversions.
    EXPECT_EQ(bkStringSprintf16(out, 16, u"\u0425%d\u2525", 7), 3);
    EXPECT_EQ(out, std::u16string(u"\u04257\u2525"));
    EXPECT_EQ(bkStringSprintf16(out, 16, u"ab%x", 7), 0);
}

TEST(Text16, NeverWritesPastTheOutput) {
    char16_t wide[6] = u"?????";
    EXPECT_EQ(bkStringSprintf16(wide, 4, "%d", 123456), 3);
    EXPECT_EQ(std::u16string(wide, 5), std::u16string(u"123\0?", 5));
    bkString8to16(wide, 3, "xyz");
    EXPECT_EQ(std::u16string(wide, 4), std::u16string(u"xy\0\0", 4));
    char narrow[4] = "???";
    // The low byte is what is kept: 0x0141 becomes 0x41, an A.
    bkString16to8(narrow, 2, u"\u0141bc");
    EXPECT_EQ(std::string(narrow, 3), std::string("A\0?", 3));
}

TEST(Text16, ComparesAndFinds) {
    // A limit of 0 means no limit; with 2 the r is not reached.
    EXPECT_EQ(bkStringCompare16(u"pq", u"pqr", 0), -1);
    EXPECT_EQ(bkStringCompare16(u"pq", u"pqr", 2), 0);
    EXPECT_EQ(bkStringCompare16(u"\uFFFF", u"a", 9), 1);
    EXPECT_EQ(bkStringCompare16(u"a", u"a", 9), 0);
    const char16_t* text = u"abca";
    EXPECT_EQ(bkStringFindLetter16(text, 'a'), text);
    EXPECT_EQ(bkStringFindLetterReverse16(text, 'a'), text + 3);
    // Unlike strchr, a search for 0 doesn't find the terminator.
    EXPECT_EQ(bkStringFindLetter16(text, 0), nullptr);
}
