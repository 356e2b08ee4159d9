/*
 * Runs short scripts through the parser and checks the kind, text and value of what it reads. The
 * tests share the Script type, which sets up a parser with one list of keywords, one list of named
 * numbers and a file name for messages. Calls build on each other, as each one goes on where the
 * last one stopped.
 */
#include "core/parser.h"

#include "engine/logOf.h"

namespace {

// A keyword's value is its index in this list, so END gives 1.
constexpr const char* kKeywords[] = {"EFFECT", "END"};
// The two flags have different bits, so a joined value shows which of them went in. _LOW is read
// as a number, while an unlisted word with an underscore in front, such as _x, is unknown.
constexpr _QGM_EnumDef kNames[] = {{"FLAG_A", 4}, {"FLAG_B", 16}, {"_LOW", -3}};

struct Script : QGM_Parser {
    explicit Script(std::string_view text) { Init(kKeywords, kNames, text, "test.fxs"); }
};

}  // namespace

TEST(Parser, TellsTokensApart) {
    const struct {
        const char* text;
        int wanted, kind;
        const char* token;
        float value;        // of numbers and keywords
        const char* after;  // the token that follows
    } cases[] = {
        {"", 0, QGM_TOKEN_EOF, "", 0, ""},
        {" ,\t\r\n", 0, QGM_TOKEN_EOF, "", 0, ""},
        {"fx_name.fxs,b", 0, QGM_TOKEN_IDENTIFIER, "fx_name.fxs", 0, "b"},
        {"{x}", 0, QGM_TOKEN_UNKNOWN, "{", 0, "x"},
        {"_x", 0, QGM_TOKEN_UNKNOWN, "_x", 0, ""},
        {"7", 0, QGM_TOKEN_INTEGER, "7", 7, ""},
        {"7", QGM_TOKEN_FLOAT, QGM_TOKEN_FLOAT, "7", 7, ""},
        {"-12.5abc", 0, QGM_TOKEN_FLOAT, "-12.5", -12.5f, "abc"},
        {"5-3", 0, QGM_TOKEN_INTEGER, "5", 5, "-3"},
        {"-", 0, QGM_TOKEN_INTEGER, "-", 0, ""},
        {"99999999999", 0, QGM_TOKEN_INTEGER, "99999999999", 2147483648.0f, ""},
        {".5", 0, QGM_TOKEN_UNKNOWN, ".5", 0, ""},
        {"END", 0, QGM_TOKEN_KEYWORD, "END", 1, ""},
        {"end", 0, QGM_TOKEN_IDENTIFIER, "end", 0, ""},
        {"_LOW", 0, QGM_TOKEN_INTEGER, "_LOW", -3, ""},
        {"\"two words\"3", 0, QGM_TOKEN_STRING, "\"two words\"", 0, "3"},
    };
    for (const auto& c : cases) {
        Script script(c.text);
        std::string text;
        EXPECT_EQ(script.GetNextToken(c.wanted, text), c.kind) << c.text;
        EXPECT_EQ(script.GetLastToken(), c.token) << c.text;
        int integer;
        float real;
        // Neither variable has a start value, so GetValue has to write 0 for tokens without a
        // number, such as "{".
        script.GetValue(integer);
        script.GetValue(real);
        // 99999999999 stops at the largest int, 2147483647, which becomes 2147483648 as a float.
        EXPECT_EQ(c.kind == QGM_TOKEN_FLOAT ? real : float(integer), c.value) << c.text;
        // The text comes without its quotes, while GetLastToken keeps them.
        EXPECT_EQ(c.kind == QGM_TOKEN_STRING, text == "two words") << c.text;
        // Reading on shows where the first token ended: "5-3" gives 5 and then -3.
        script.GetNextToken(0, text);
        EXPECT_EQ(script.GetLastToken(), c.after) << c.text;
    }
}

TEST(Parser, JoinsFlags) {
    // A bar joins and a space alone does not: 4 | 16 is 20, and the next FLAG_A starts a new
    // value, 4 | 8, which is 12.
    Script script("FLAG_A | FLAG_B FLAG_A|8 typo FLAG_A");
    int flags;
    EXPECT_EQ(script.GetNextToken(QGM_TOKEN_INTEGER, flags), QGM_TOKEN_INTEGER);
    EXPECT_EQ(flags, 20);
    script.GetNextToken(QGM_TOKEN_INTEGER, flags);
    EXPECT_EQ(flags, 12);
    EXPECT_EQ(script.GetNextToken(QGM_TOKEN_INTEGER, flags), QGM_TOKEN_IDENTIFIER);
    // An unknown word clears the result and is used up, so the next call reads the FLAG_A after
    // it.
    EXPECT_EQ(flags, 0);
    script.GetNextToken(QGM_TOKEN_INTEGER, flags);
    EXPECT_EQ(flags, 4);
}

TEST(Parser, LooksAhead) {
    Script script("1 2\nEND 3 EFFECT 4");
    EXPECT_EQ(script.GetLookAheadToken(), QGM_TOKEN_INTEGER);
    EXPECT_EQ(script.ReadAheadUntilTokenTypeReached(QGM_TOKEN_KEYWORD), 1);
    EXPECT_EQ(script.GetCurrLine(), 2);
    // Reading ahead passes over 1 and 2 but stops in front of the keyword.
    EXPECT_EQ(script.GetNextToken(1), 1) << "END is still to come";
    EXPECT_EQ(script.ReadAheadUntilTokenReached(QGM_TOKEN_KEYWORD, 0), 1);
    float number;
    EXPECT_EQ(script.GetNextToken(QGM_TOKEN_STRING, number), 0) << "a number isn't a text";
    EXPECT_EQ(script.ReadAheadUntilTokenTypeReached(QGM_TOKEN_KEYWORD), 0);
    // No keyword follows EFFECT, so the search runs to the end, where the share that has been read
    // is 1.
    EXPECT_EQ(script.GetPercentComplete(), 1);
}

TEST(Parser, SurvivesWhatIsTooLongOrNotClosed) {
    const std::string name(5000, 'n'), open = "1\n\"" + name;
    std::string text;
    Script(name).GetNextToken(QGM_TOKEN_IDENTIFIER, text);
    EXPECT_EQ(text, name);

    const std::string log = LogOf([&] {
        Script script(open);
        script.GetNextToken(0, text);
        // Looks at the unclosed text first; the call after it must still get all 5000 characters.
        script.GetLookAheadToken();
        EXPECT_EQ(script.GetNextToken(QGM_TOKEN_STRING, text), QGM_TOKEN_STRING);
        EXPECT_EQ(text, name);
        Script quote("\"");
        EXPECT_EQ(quote.GetNextToken(QGM_TOKEN_STRING, text), QGM_TOKEN_STRING);
        // A lone quote gives an empty text and overwrites the long one from before.
        EXPECT_EQ(text, "");
    });
    EXPECT_TRUE(Contains(log, "test.fxs, line 2: a text in quotes isn't closed")) << log;
}
