// Sections of a text script: a heading that the reader knows, then "{", fields and "}". Both braces are the first
// two keywords of every such script. A reader lists its fields as rows of a keyword and what takes the values
// behind it:
//     constexpr QGM_ScriptField<Robot> kFields[] = {{KEYWORD_TYPE, &Robot::type}, {KEYWORD_LUCK, &Robot::luck}};
// What doesn't fit is logged with file and line, and the result is 0. The reader then goes on at the next section,
// behind SkipSection, or gives the script up.
#pragma once

#include <cfloat>
#include <climits>
#include <span>
#include <type_traits>
#include <variant>

#include "core/parser.h"

enum { QGM_KEYWORD_OPEN, QGM_KEYWORD_CLOSE };

// A number without its point will do where a float is wanted, a bare word where a text is. What finds its place in
// a table has limits: a number beyond them doesn't fit.
int ReadScriptValue(QGM_Parser& parser, int& value, int least = INT_MIN, int most = INT_MAX);
int ReadScriptValue(QGM_Parser& parser, float& value, float least = -FLT_MAX, float most = FLT_MAX);
int ReadScriptValue(QGM_Parser& parser, std::string& value);
template <size_t kCount>
int ReadScriptValue(QGM_Parser& parser, float (&values)[kCount]) {
    for (float& value : values)
        if (!ReadScriptValue(parser, value)) return 0;
    return 1;
}

template <class Record>
struct QGM_ScriptField {
    int keyword;
    std::variant<int Record::*, float Record::*, float (Record::*)[3], float (Record::*)[4], std::string Record::*,
                 int (*)(QGM_Parser& parser, Record& record)>
        target;
    int least = INT_MIN, most = INT_MAX;  // of a whole number
};

int OpenSection(QGM_Parser& parser);
void SkipSection(QGM_Parser& parser);  // what is left of it, with its end

// Up to the section's end, which it takes.
template <class Record, class Fields>
int ReadSection(QGM_Parser& parser, const Fields& fields, Record& record) {
    while (true) {
        int keyword = 0;
        const bool isKeyword = parser.GetNextToken(QGM_TOKEN_KEYWORD, keyword) == QGM_TOKEN_KEYWORD;
        if (isKeyword && keyword == QGM_KEYWORD_CLOSE) return 1;
        const QGM_ScriptField<Record>* found = nullptr;
        for (const QGM_ScriptField<Record>& field : fields)
            if (isKeyword && field.keyword == keyword) found = &field;
        if (!found) return parser.ReportUnexpected("a field of this section");
        const auto read = [&](auto target) {
            if constexpr (std::is_same_v<decltype(target), int Record::*>)
                return ReadScriptValue(parser, record.*target, found->least, found->most);
            else if constexpr (std::is_member_pointer_v<decltype(target)>)
                return ReadScriptValue(parser, record.*target);
            else
                return target(parser, record);
        };
        if (!std::visit(read, found->target)) return 0;
    }
}
