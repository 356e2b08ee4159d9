/*
 * Cuts a script into tokens and gives each a kind and a value. GetString finds the next stretch of
 * characters and moves the cursor behind it, TranslateToken classifies it and stores its value,
 * and Read joins the two. The look-ahead and the search for "|" call GetString themselves and put
 * the cursor back. Init has to come first, as it sets the text and the CRC tables in which names
 * are looked up.
 */
#include "core/parser.h"

#include <algorithm>
#include <cstdlib>

#include "bKernel/log.h"
#include "bMaths/random.h"

namespace {

constexpr char kSeparators[] = " ,\t\n\r";
constexpr char kNumber[] = "0123456789.";
constexpr char kLetters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_";
// Digits and the point may follow a letter, so a file name such as robot1.tga stays one token.
constexpr char kWord[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_0123456789.";

bool IsOneOf(char character, std::string_view set) { return set.find(character) != set.npos; }

NameCRC CRCOf(std::string_view text) { return bkCRC32(text.data(), int(text.size()), NameCRC{}); }

// The index of the first equal CRC, or -1.
int Find(const std::vector<NameCRC>& names, NameCRC name) {
    const auto found = std::ranges::find(names, name);
    return found == names.end() ? -1 : int(found - names.begin());
}

}  // namespace

void QGM_Parser::Init(std::span<const char* const> keywords, std::span<const _QGM_EnumDef> enumerations,
                      std::string_view text, const char* scriptName) {
    m_keywords = keywords;
    m_enumerations = enumerations;
    m_keywordCRC.clear();
    m_enumerationCRC.clear();
    for (const char* keyword : keywords) m_keywordCRC.push_back(bkStringCRC(keyword));
    for (const _QGM_EnumDef& row : enumerations) m_enumerationCRC.push_back(bkStringCRC(row.name));
    m_text = text.substr(0, text.find('\0'));
    m_cursor = 0;
    m_textIsOpen = false;
    m_scriptName = scriptName;
}

// ---- Tokens

std::string_view QGM_Parser::GetString() {
    m_cursor = std::min(m_text.find_first_not_of(kSeparators, m_cursor), m_text.size());
    if (m_cursor == m_text.size()) return {};
    const size_t start = m_cursor;
    const char first = m_text[start];
    size_t end = start + 1;
    if (first == '"') {
        end = m_text.find('"', end);
        // npos + 1 would wrap to 0, so a text without its closing quote keeps npos and runs to the
        // script's end.
        if (end != m_text.npos) ++end;
    } else if (first == '-' || IsOneOf(first, kNumber)) {
        end = m_text.find_first_not_of(kNumber, end);
    } else if (IsOneOf(first, kLetters)) {
        end = m_text.find_first_not_of(kWord, end);
    }
    m_cursor = std::min(end, m_text.size());
    return m_text.substr(start, m_cursor - start);
}

// Sets the one value that goes with the kind; the others keep what earlier tokens left.
int QGM_Parser::TranslateToken(int wantedKind, std::string_view token) {
    if (token.empty()) return QGM_TOKEN_EOF;
    const char first = token[0];
    if (first == '-' || (first >= '0' && first <= '9')) {
        const double number = std::atof(std::string(token).c_str());
        // The point decides unless a float is wanted: 5 is an integer, or a float for a reader
        // that wants one, but 5.0 is a float even where an integer is wanted.
        if (wantedKind == QGM_TOKEN_FLOAT || IsOneOf('.', token)) {
            m_float = float(number);
            return QGM_TOKEN_FLOAT;
        }
        m_integer = bmFloatToInt(number);
        return QGM_TOKEN_INTEGER;
    }
    if (first == '"') {
        token.remove_prefix(1);
        if (token.ends_with('"')) token.remove_suffix(1);
        m_string = token;
        return QGM_TOKEN_STRING;
    }
    const NameCRC name = CRCOf(token);
    // Keywords come first, so a name in both tables is a keyword. Signs get here as well as words,
    // which is how "{" can be a keyword.
    if (const int keyword = Find(m_keywordCRC, name); keyword >= 0) {
        m_integer = keyword;
        return QGM_TOKEN_KEYWORD;
    }
    if (const int row = Find(m_enumerationCRC, name); row >= 0) {
        m_integer = m_enumerations[size_t(row)].value;
        return QGM_TOKEN_INTEGER;
    }
    m_string = token;
    return first != '_' && IsOneOf(first, kLetters) ? QGM_TOKEN_IDENTIFIER : QGM_TOKEN_UNKNOWN;
}

static bool IsClosed(std::string_view text) { return text.size() > 1 && text.ends_with('"'); }

int QGM_Parser::Read(int wantedKind) {
    m_token = GetString();
    if (m_token.starts_with('"') && !IsClosed(m_token)) {
        m_textIsOpen = true;
        // The token reaches to the script's end, so its size is taken off to name the line where
        // the quote opens.
        bkPrintf("QGM_Parser: *** %s, line %d: a text in quotes isn't closed ***\n", m_scriptName,
                 LineAt(m_cursor - m_token.size()));
    }
    return m_kind = TranslateToken(wantedKind, m_token);
}

int QGM_Parser::GetNextToken(int wantedKind, std::string& text) {
    Read(wantedKind);
    text = m_string;
    return Matching(wantedKind);
}

int QGM_Parser::GetNextToken(int wantedKind, float& number) {
    Read(wantedKind);
    number = m_float;
    return Matching(wantedKind);
}

int QGM_Parser::GetNextToken(int wantedKind, int& flags) {
    flags = 0;
    while (true) {
        Read(wantedKind);
        // With names worth 1 and 4, "A | B" gives 5. A keyword's index goes the same way, which is
        // how ReadSection gets its keyword.
        if (m_kind == QGM_TOKEN_INTEGER || m_kind == QGM_TOKEN_KEYWORD) flags |= m_integer;
        const size_t next = m_cursor;
        if (GetString() == "|") continue;
        // GetString leaves m_token alone, so after this peek the last token is still the value,
        // and a message names that.
        m_cursor = next;
        return m_kind;
    }
}

int QGM_Parser::GetNextToken(int keyword) { return Read(0) == QGM_TOKEN_KEYWORD && m_integer == keyword; }

int QGM_Parser::GetNextToken(std::string_view text) { return Read(0) != QGM_TOKEN_EOF && m_token == text; }

int QGM_Parser::GetLookAheadToken() {
    const size_t next = m_cursor;
    m_kind = TranslateToken(0, GetString());
    m_cursor = next;
    return m_kind;
}

// ---- Skipping

template <class Matches>
int QGM_Parser::ReadAheadUntil(Matches matches) {
    // No kind is asked for, so whole numbers come as integers: a search for the float 5 stops at
    // 5.0 but not at 5.
    while (Read(0) != QGM_TOKEN_EOF) {
        if (matches()) return 1;
    }
    return 0;
}

int QGM_Parser::ReadAheadUntilTokenTypeReached(int kind) {
    if (!ReadAheadUntil([=, this] { return m_kind == kind; })) return 0;
    // The cursor stands right behind the token, so this puts it back at the token's front for the
    // next read.
    m_cursor -= m_token.size();
    return 1;
}

int QGM_Parser::ReadAheadUntilTokenReached(int kind, int value) {
    return ReadAheadUntil([=, this] { return m_kind == kind && m_integer == value; });
}

int QGM_Parser::ReadAheadUntilTokenReached(int kind, float value) {
    return ReadAheadUntil([=, this] { return m_kind == kind && m_float == value; });
}

int QGM_Parser::ReadAheadUntilTokenReached(int kind, std::string_view value) {
    return ReadAheadUntil([=, this] { return m_kind == kind && m_string == value; });
}

// ---- For messages

int QGM_Parser::ReportUnexpected(const char* wanted) const {
    // The open quote swallowed the rest of the script, so a further complaint would just follow
    // from it.
    if (m_textIsOpen) return 0;
    const std::string found =
        m_kind == QGM_TOKEN_EOF ? "the script ends" : "there is '" + std::string(m_token) + "'";
    bkPrintf("QGM_Parser: *** %s, line %d: %s where %s should be ***\n", m_scriptName, GetCurrLine(), found.c_str(),
             wanted);
    return 0;
}

const char* QGM_Parser::TokenCodeToString(int kind) {
    constexpr const char* kWords[] = {"unknown", "identifier", "integer",    "float",
                                      "string",  "keyword",    "end of file"};
    // Guards the count but not the order, which has to follow QGM_ETokenKind.
    static_assert(std::size(kWords) == QGM_TOKEN_EOF + 1);
    return kWords[kind >= 0 && kind <= QGM_TOKEN_EOF ? kind : QGM_TOKEN_UNKNOWN];
}

int QGM_Parser::LineAt(size_t position) const {
    return 1 + int(std::ranges::count(m_text.substr(0, position), '\n'));
}

float QGM_Parser::GetPercentComplete() const { return m_text.empty() ? 1 : float(m_cursor) / float(m_text.size()); }
