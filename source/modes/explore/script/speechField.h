// SPEECH: the first of a run of texts, and how many. Texts that are empty are left out.
#pragma once

#include "core/scriptSection.h"
#include "resources/stringTable.h"

struct QGM_Speech {
    int text = -1, count = -1;  // a negative count: the section has no such field
};

inline int ReadSpeech(QGM_Parser& parser, QGM_Speech& speech) {
    constexpr int kMostLines = 50;
    std::string key;
    const int kind = parser.GetNextToken(QGM_TOKEN_UNKNOWN, key);
    if (kind == QGM_TOKEN_INTEGER)
        parser.GetValue(speech.text);
    else if (kind == QGM_TOKEN_STRING)
        speech.text = g_strings->StringNameToIndex(key.c_str());
    else
        return parser.ReportUnexpected("the key of a text");
    return ReadScriptValue(parser, speech.count, 0, kMostLines);
}

// Two sides take turns. A key that is unknown shows as one.
template <class Speaker>
void AddSpeech(Speaker& speaker, const QGM_Speech& speech) {
    constexpr int kUsualText = 1;
    if (speech.count < 0) return;
    if (speech.count == 0) speaker.AddDialog(kUsualText, 1);
    for (int i = 0; i < speech.count; ++i) {
        const int text = speech.text < 0 ? -1 : speech.text + i;
        if (text < 0 || g_strings->StrLen(text) > 0) speaker.AddDialog(text, i % 2 == 0);
    }
    speaker.SetFinalDialog();
}
