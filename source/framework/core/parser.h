// Reads the tokens of a text script; the grammar is up to the reader that derives from it. Blanks, commas and line
// ends separate tokens. Keywords and names of enumerations count in the case in which they are written.
// The text and both tables must outlive the parser.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "bKernel/crc.h"
#include "core/enumDef.h"
#include "core/gameObject.h"

enum QGM_ETokenKind {
    QGM_TOKEN_UNKNOWN,  // as a wanted kind: any
    QGM_TOKEN_IDENTIFIER,
    QGM_TOKEN_INTEGER,  // also the name of an enumeration's value
    QGM_TOKEN_FLOAT,    // when wanted, integers too
    QGM_TOKEN_STRING,
    QGM_TOKEN_KEYWORD,  // its index is the integer value
    QGM_TOKEN_EOF
};

class QGM_Parser : public QGM_Object {
  public:
    QGM_Parser() = default;
    virtual ~QGM_Parser() = default;

    // The log calls the script by its name.
    void Init(std::span<const char* const> keywords, std::span<const _QGM_EnumDef> enumerations,
              std::string_view text, const char* scriptName);

    // Take a token and return its kind, or 0 when it isn't the wanted one. A token without a value of that type
    // gives the last one that had.
    int GetNextToken(int wantedKind, std::string& text);
    int GetNextToken(int wantedKind, float& number);
    int GetNextToken(int wantedKind, int& flags);  // values joined by "|"; the kind of the last one, whatever it is

    int GetNextToken(int keyword);            // 1 when it is this keyword
    int GetNextToken(std::string_view text);  // 1 when it reads like this
    int GetLookAheadToken();                  // the kind of the next one, which stays; the values are its own

    // Skip tokens, up to the front of the one that is found or behind it. 0 when the text ends before.
    int ReadAheadUntilTokenTypeReached(int kind);
    int ReadAheadUntilTokenReached(int kind, int value);
    int ReadAheadUntilTokenReached(int kind, float value);
    int ReadAheadUntilTokenReached(int kind, std::string_view value);

    // Of the last token.
    void GetValue(int& value) const { value = m_integer; }
    void GetValue(float& value) const { value = m_float; }
    void GetValue(std::string& value) const { value = m_string; }
    std::string_view GetLastToken() const { return m_token; }

    // Logs the last token with file and line, unless a text that isn't closed has been logged; returns 0.
    int ReportUnexpected(const char* wanted) const;

    static const char* TokenCodeToString(int kind);
    const char* KeywordCodeToString(int keyword) const { return m_keywords[size_t(keyword)]; }
    int GetCurrLine() const { return LineAt(m_cursor); }
    float GetPercentComplete() const;  // 0 to 1

  protected:
    size_t GetPosition() const { return m_cursor; }  // behind the last token
    void SetPosition(size_t position) { m_cursor = position; }

  private:
    int Read(int wantedKind);
    std::string_view GetString();
    int LineAt(size_t position) const;
    int TranslateToken(int wantedKind, std::string_view token);
    int Matching(int wantedKind) const { return !wantedKind || wantedKind == m_kind ? m_kind : 0; }
    template <class Matches>
    int ReadAheadUntil(Matches matches);

    std::span<const char* const> m_keywords;
    std::span<const _QGM_EnumDef> m_enumerations;
    std::vector<NameCRC> m_keywordCRC, m_enumerationCRC;
    std::string_view m_text;
    size_t m_cursor = 0;
    const char* m_scriptName = "";
    bool m_textIsOpen = false;  // one in quotes, up to the end of the script

    std::string_view m_token;
    int m_kind = QGM_TOKEN_UNKNOWN;
    int m_integer = 0;
    float m_float = 0;
    std::string m_string;
};
