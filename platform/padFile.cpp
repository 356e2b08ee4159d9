/*
 * Reads the pad file's text into lines and answers what a port does at a given picture.
 * PadFile::Parse cuts out each line, drops its comment and passes the rest to ParseLine, which
 * takes it apart word by word with Cut and NextWord. PluggedIn and Input then go through the
 * stored lines at each question and pick those that match. Ports count from 1 in the text and from
 * 0 in the code.
 */
#include "padFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "console/pad.h"

namespace {

struct ButtonName {
    std::string_view name;
    PADButton button;
};
constexpr ButtonName kButtonNames[] = {
    {"a", PAD_BUTTON_A},   {"b", PAD_BUTTON_B},       {"x", PAD_BUTTON_X},       {"y", PAD_BUTTON_Y},
    {"l", PAD_TRIGGER_L},  {"r", PAD_TRIGGER_R},      {"z", PAD_TRIGGER_Z},      {"start", PAD_BUTTON_START},
    {"up", PAD_BUTTON_UP}, {"down", PAD_BUTTON_DOWN}, {"left", PAD_BUTTON_LEFT}, {"right", PAD_BUTTON_RIGHT},
};

// The text up to the separator, which is taken out with it.
std::string_view Cut(std::string_view& text, char separator) {
    const size_t end = text.find(separator);
    const std::string_view part = text.substr(0, end);
    // Without a separator the part is the whole text, and nothing remains.
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
    return part;
}

std::string_view NextWord(std::string_view& text) {
    // Several blanks in a row give empty parts, which are skipped; an empty result therefore means
    // the end.
    std::string_view word;
    while (word.empty() && !text.empty()) word = Cut(text, ' ');
    return word;
}

template <class Number>
bool ParseNumber(std::string_view text, Number low, Number high, Number& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The number has to fill the text, so "1x" is refused. So is "nan", which fails both
    // comparisons with the limits.
    return error == std::errc{} && end == text.data() + text.size() && number >= low && number <= high;
}

bool ParseStick(std::string_view text, PadStick& stick) {
    const std::string_view x = Cut(text, ',');
    return ParseNumber(x, -1.0f, 1.0f, stick.x) && ParseNumber(text, -1.0f, 1.0f, stick.y);
}

bool ParseInput(std::string_view word, PadInput& input) {
    const auto named = std::find_if(std::begin(kButtonNames), std::end(kButtonNames),
                                    [word](const ButtonName& row) { return row.name == word; });
    if (named != std::end(kButtonNames)) {
        input.buttons |= named->button;
        return true;
    }
    const std::string_view name = Cut(word, '=');
    return (name == "stick" && ParseStick(word, input.stick)) ||
           (name == "cstick" && ParseStick(word, input.substick));
}

void JoinStick(PadStick& stick, const PadStick& other) {
    // A stick is taken whole, so X and Y come from the same source; at equal length the first
    // stays.
    if (std::hypot(other.x, other.y) > std::hypot(stick.x, stick.y)) stick = other;
}

}  // namespace

void PadInput::Join(const PadInput& other) {
    buttons |= other.buttons;
    JoinStick(stick, other.stick);
    JoinStick(substick, other.substick);
    triggerLeft = std::max(triggerLeft, other.triggerLeft);
    triggerRight = std::max(triggerRight, other.triggerRight);
}

bool PadInput::Parse(std::string_view words) {
    for (std::string_view word; !(word = NextWord(words)).empty();)
        if (!ParseInput(word, *this)) return false;
    return true;
}

bool PadFile::ParseLine(std::string_view text, Line& line) {
    std::string_view pictures = NextWord(text);
    const std::string_view from = Cut(pictures, '-');
    // A single picture is written "20-20": the end is required and may not lie before the start.
    if (!ParseNumber(from, 1, INT32_MAX, line.from) || !ParseNumber(pictures, line.from, INT32_MAX, line.to) ||
        !ParseNumber(NextWord(text), 1, PAD_PORTS, line.port))
        return false;
    --line.port;
    for (std::string_view word; !(word = NextWord(text)).empty();) {
        if (word == "off")
            line.off = true;
        else if (!ParseInput(word, line.input))
            return false;
    }
    return true;
}

std::string PadFile::Parse(std::string_view text) {
    m_lines.clear();
    for (int number = 1; !text.empty(); ++number) {
        const std::string_view whole = Cut(text, '\n');
        std::string words(whole.substr(0, whole.find('#')));
        // Words part only at blanks, so tabs and the carriage return of a Windows line end become
        // blanks.
        std::replace_if(
            words.begin(), words.end(), [](char c) { return c == '\t' || c == '\r'; }, ' ');
        if (words.find_first_not_of(' ') == words.npos) continue;
        Line line;
        // The number counts empty and comment lines too, as in an editor.
        if (!ParseLine(words, line)) return "line " + std::to_string(number) + ": " + std::string(whole);
        m_lines.push_back(line);
    }
    return {};
}

bool PadFile::PluggedIn(int port, int picture) const {
    bool named = port == 0;
    for (const Line& line : m_lines) {
        if (line.port != port) continue;
        // A line makes its port plugged in for all pictures, not just its own: "20-30 2 off" alone
        // gives port 1 a pad up to 19 and from 31 on.
        named = true;
        if (line.off && picture >= line.from && picture <= line.to) return false;
    }
    return named;
}

PadInput PadFile::Input(int port, int picture) const {
    PadInput input;
    for (const Line& line : m_lines)
        if (line.port == port && picture >= line.from && picture <= line.to) input.Join(line.input);
    return input;
}
