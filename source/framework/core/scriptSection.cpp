/*
 * Takes values from the parser for the readers of sections, checks their kind and range, and logs
 * what doesn't fit. A value is read into a local first, so the caller's variable changes only on
 * success.
 */
#include "core/scriptSection.h"

#include <cstdio>

// Logs a number that isn't between the limits.
template <class Number>
static int TakeWithin(const QGM_Parser& parser, Number read, Number& value, Number least, Number most) {
    if (read < least || read > most) {
        char wanted[64];
        std::snprintf(wanted, sizeof wanted, "a number from %g to %g", double(least), double(most));
        return parser.ReportUnexpected(wanted);
    }
    value = read;
    return 1;
}

int ReadScriptValue(QGM_Parser& parser, int& value, int least, int most) {
    int read;
    if (parser.GetNextToken(QGM_TOKEN_INTEGER, read) != QGM_TOKEN_INTEGER)
        return parser.ReportUnexpected("a whole number or its name");
    return TakeWithin(parser, read, value, least, most);
}

int ReadScriptValue(QGM_Parser& parser, float& value, float least, float most) {
    float read;
    if (!parser.GetNextToken(QGM_TOKEN_FLOAT, read)) return parser.ReportUnexpected("a number");
    return TakeWithin(parser, read, value, least, most);
}

int ReadScriptValue(QGM_Parser& parser, std::string& value) {
    std::string read;
    // Lets any kind in, as two will do. A bare word that is also a keyword is neither of them and
    // needs quotes.
    const int kind = parser.GetNextToken(QGM_TOKEN_UNKNOWN, read);
    if (kind != QGM_TOKEN_STRING && kind != QGM_TOKEN_IDENTIFIER) return parser.ReportUnexpected("a text");
    value = read;
    return 1;
}

int OpenSection(QGM_Parser& parser) {
    return parser.GetNextToken(QGM_KEYWORD_OPEN) || parser.ReportUnexpected("'{'");
}

void SkipSection(QGM_Parser& parser) {
    // When the "}" has just been taken, reading on would swallow the next section.
    if (parser.GetLastToken() != "}") parser.ReadAheadUntilTokenReached(QGM_TOKEN_KEYWORD, QGM_KEYWORD_CLOSE);
}
