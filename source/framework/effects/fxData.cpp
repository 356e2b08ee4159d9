/*
 * Keeps the table of effect definitions and fills it from scripts. The constructor registers one
 * resource per script. When such a resource loads, its parser reads definition after definition
 * into a scratch record, which is copied to a free slot and stamped with the script's CRC;
 * unloading frees the slots with that stamp. Parameters are raw 32-bit words, and the accessors of
 * the record decide from the value whether a word is a whole number or a float.
 */
#include "effects/fxData.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>

#include "bKernel/log.h"
#include "bMaths/random.h"
#include "core/scriptSection.h"
#include "effects/fxTypes.h"
#include "resources/resourceManager.h"

namespace {

constexpr const char* kScripts[] = {"scripts\\pelt.fxs",  "scripts\\brim.fxs",  "scripts\\cobalt.fxs",
                                    "scripts\\dune.fxs",  "scripts\\fern.fxs",  "scripts\\gorse.fxs",
                                    "scripts\\heath.fxs", "scripts\\ivory.fxs", "scripts\\main.fxs"};

constexpr const char* kKeywords[] = {"{", "}"};

// Several words share a number, such as NONE, SMOOTH and LS_HALDEN for 0, so a number can't be
// turned back into its word.
constexpr _QGM_EnumDef kWords[] = {
    {"NONE", 0},       {"TRUE", 1},     {"FALSE", 0},                                         // switches
    {"GEOSPHERE", 22},                                                                        // as tools print it
    {"SMOOTH", 0},     {"ABSSIN", 1},   {"SQUARE", 2},    {"SAWTOOTH", 3}, {"RANDOM", 4},     // rumble styles
    {"LS_HALDEN", 0},  {"LS_LORNA", 1}, {"LS_EBBERT", 2}, {"LS_SAZZO", 3}, {"LS_PIKKEL", 4},  // characters
    {"LS_VOSSA", 5},   {"LS_MARIT", 6}, {"LS_GARNO", 7},  {"LS_STRUNN", 8}};

// The words that a script may write in place of whole numbers: the types and those above.
const std::vector<_QGM_EnumDef>& Enumerations() {
    // Built at the first call and kept until the program ends, so the reference stays valid for
    // each parser.
    static const std::vector<_QGM_EnumDef> enumerations = [] {
        std::vector<_QGM_EnumDef> words(std::begin(kWords), std::end(kWords));
        for (int type = 0; type < QGM_FX_COUNT; ++type) words.push_back({g_fxTypes[type].word, type});
        return words;
    }();
    return enumerations;
}

// ---- Words of 32 bits
// Seen as floats, whole numbers below 2^23 are smaller than any float that a script writes, or no number at all.

constexpr int kLargestInteger = (1 << 23) - 1;
constexpr float kLargestNumber = 1e9f;  // its square is still a float

// Widened to 64 bits because the least 32-bit number has no positive counterpart. The word 24
// passes; the float 1.0, seen as 1065353216, does not.
bool IsInteger(uint32_t word) { return std::abs(int64_t(int32_t(word))) <= kLargestInteger; }

}  // namespace

float _QGM_Fx::Number(int parameter) const {
    const uint32_t word = parameters[parameter];
    const float number = IsInteger(word) ? float(int32_t(word)) : std::bit_cast<float>(word);
    // Infinities and words that are no number count as 0, so callers can calculate without checks
    // of their own.
    return std::isfinite(number) ? std::clamp(number, -kLargestNumber, kLargestNumber) : 0;
}

// Goes through Number, so a float in the script also works here. The limit of 1e9 still fits an
// int.
int _QGM_Fx::Integer(int parameter) const { return bmFloatToInt(Number(parameter)); }

int _QGM_Fx::Count(int parameter, int least, int most) const { return std::clamp(Integer(parameter), least, most); }

void _QGM_Fx::Set(int parameter, float number) { parameters[parameter] = std::bit_cast<uint32_t>(number); }

void _QGM_Fx::Set(int parameter, int number) {
    // A larger number stored as it is would be read back as a float's bits. 10000000 is therefore
    // stored as a float, and beyond 2^24 the last digits may be rounded.
    if (IsInteger(uint32_t(number)))
        parameters[parameter] = uint32_t(number);
    else
        Set(parameter, float(number));
}

// ---- The table

QGM_FxData::QGM_FxData() {
    const NameCRC package = bkStringCRC(kFxPackage);
    for (const char* script : kScripts)
        g_resourceManager->AddResource(new QGM_FxScriptResource(this, package, script));
}

_QGM_Fx* QGM_FxData::FindEffect(NameCRC name) {
    // Free records have the name 0, so a search for 0 would return one of them as an effect.
    if (name == NameCRC{}) return nullptr;
    const auto found = std::ranges::find(m_effects, name, &_QGM_Fx::nameCRC);
    return found == std::end(m_effects) ? nullptr : found;
}

// The last record stays free.
_QGM_Fx* QGM_FxData::FindFreeEffectSlot(int* index) {
    const auto last = std::end(m_effects) - 1;
    // Stops before the last record, so 579 of the 580 can be filled. The index is written only if
    // a slot is found.
    const auto found = std::ranges::find(std::begin(m_effects), last, NameCRC{}, &_QGM_Fx::nameCRC);
    if (found == last) return nullptr;
    if (index) *index = int(found - m_effects);
    return found;
}

_QGM_Fx* QGM_FxData::ClearEffect(int index) {
    // A zero name alone frees the record; its other fields keep their old values until it is
    // filled again.
    m_effects[index].nameCRC = {};
    return &m_effects[index];
}

void QGM_FxData::ClearScriptFx(NameCRC script) {
    for (_QGM_Fx& fx : m_effects)
        if (fx.scriptCRC == script) fx.nameCRC = {};
}

// ---- Scripts

QGM_ParserFx::QGM_ParserFx(std::string_view text, const char* scriptName) {
    Init(kKeywords, Enumerations(), text, scriptName);
}

int QGM_ParserFx::ReadDefinition(_QGM_Fx* fx) {
    while (GetLookAheadToken() != QGM_TOKEN_EOF) {
        *fx = {};
        const int hasName = ReadName(fx);
        const size_t start = GetPosition();
        const bool hasType = hasName && OpenSection(*this) && ReadScriptValue(*this, fx->type);
        // A definition whose type was read still counts if its values go wrong: it keeps those
        // read so far, and the rest are 0. Without a name or type it is skipped. Either way the
        // search resumes behind the name, since the failed reading may have run into the next
        // definition.
        if (!hasType || !ReadParameters(fx)) {
            SetPosition(start);
            FindNextDefinition();
        }
        if (hasType) return 1;
    }
    return 0;
}

// A text that "{" follows.
void QGM_ParserFx::FindNextDefinition() {
    while (ReadAheadUntilTokenTypeReached(QGM_TOKEN_STRING)) {
        const size_t name = GetPosition();
        std::string text;
        GetNextToken(QGM_TOKEN_STRING, text);
        // Starts as "}", so a text followed by something other than a keyword, such as a texture's
        // name among the values, is passed over.
        int keyword = QGM_KEYWORD_CLOSE;
        if (GetLookAheadToken() == QGM_TOKEN_KEYWORD) GetValue(keyword);
        // Back to the name, which ReadDefinition has yet to read.
        if (keyword == QGM_KEYWORD_OPEN) return SetPosition(name);
    }
}

int QGM_ParserFx::ReadName(_QGM_Fx* fx) {
    std::string name;
    if (!GetNextToken(QGM_TOKEN_STRING, name) || name.empty()) return ReportUnexpected("the name of an effect");
    std::snprintf(fx->name, sizeof fx->name, "%s", name.c_str());
    // Taken from the stored copy, which holds at most 31 characters, so that name and CRC agree.
    fx->nameCRC = bkStringCRC(fx->name);
    return 1;
}

int QGM_ParserFx::ReadParameters(_QGM_Fx* fx) {
    // Values count by position, and the kind of token decides how each is stored. A "}" may come
    // early; the remaining values stay 0 from the reset in ReadDefinition.
    for (int parameter = 0; parameter < kFxParameters; ++parameter) {
        float number = 0;
        int integer = 0;
        std::string text;
        switch (GetLookAheadToken()) {
            case QGM_TOKEN_FLOAT:
                GetNextToken(QGM_TOKEN_FLOAT, number);
                fx->Set(parameter, number);
                break;
            case QGM_TOKEN_INTEGER:
                if (!ReadScriptValue(*this, integer)) return 0;
                fx->Set(parameter, integer);
                break;
            case QGM_TOKEN_STRING:
                GetNextToken(QGM_TOKEN_STRING, text);
                fx->Set(parameter, bkStringCRC(text.c_str()));
                break;
            default: return GetNextToken(QGM_KEYWORD_CLOSE) || ReportUnexpected("a value or '}'");
        }
    }
    return GetNextToken(QGM_KEYWORD_CLOSE) || ReportUnexpected("'}' after 82 values");
}

int QGM_FxScriptResource::Load(_TBPackageIndex* package) {
    if (!QGM_ScriptResource::Load(package)) return 0;
    QGM_ParserFx parser(m_text, m_name.c_str());
    _QGM_Fx fx;
    while (parser.ReadDefinition(&fx)) {
        _QGM_Fx* const slot = m_data->FindFreeEffectSlot();
        // A full table ends the reading but not the load: the definitions already stored stay in
        // use.
        if (!slot) {
            bkPrintf("QGM_FxScriptResource: *** %s: no room for '%s' and what follows ***\n", m_name.c_str(),
                     fx.name);
            break;
        }
        // Set only now because ReadDefinition resets the whole record. Unload finds the script's
        // effects by this mark.
        fx.scriptCRC = m_nameCRC;
        *slot = fx;
    }
    return 1;
}

void QGM_FxScriptResource::Unload() {
    m_data->ClearScriptFx(m_nameCRC);
    QGM_ScriptResource::Unload();
}
