#include "core/scriptSection.h"

int ReadScriptValue(QGM_Parser& parser, int& value) {
    int read;
    if (parser.GetNextToken(QGM_TOKEN_INTEGER, read) != QGM_TOKEN_INTEGER)
        return parser.ReportUnexpected("a whole number or its name");
    value = read;
    return 1;
}

int ReadScriptValue(QGM_Parser& parser, float& value) {
    float read;
    if (!parser.GetNextToken(QGM_TOKEN_FLOAT, read)) return parser.ReportUnexpected("a number");
    value = read;
    return 1;
}

int ReadScriptValue(QGM_Parser& parser, std::string& value) {
    std::string read;
    const int kind = parser.GetNextToken(QGM_TOKEN_UNKNOWN, read);
    if (kind != QGM_TOKEN_STRING && kind != QGM_TOKEN_IDENTIFIER) return parser.ReportUnexpected("a text");
    value = read;
    return 1;
}

int OpenSection(QGM_Parser& parser) {
    return parser.GetNextToken(QGM_KEYWORD_OPEN) || parser.ReportUnexpected("'{'");
}

void SkipSection(QGM_Parser& parser) {
    if (parser.GetLastToken() != "}") parser.ReadAheadUntilTokenReached(QGM_TOKEN_KEYWORD, QGM_KEYWORD_CLOSE);
}
