/*
 * Turns the names of colours, or their hexadecimal digits, into four parts from 0 to 1.
 * ReadPalette fills one table for the whole program, and FindColour and SumOfColour look into it
 * without a lock, so it must not run beside them.
 */
#include "pictures/palette.h"

#include <map>
#include <stdexcept>

#include "packing/sources.h"
#include "packing/words.h"

static std::map<std::string, uint32_t> g_colours;

// Red first. Returns false when the text is no colour.
static bool ReadHexadecimal(const std::string& text, uint32_t* colour) {
    if (text.find_first_not_of("0123456789abcdef") != std::string::npos) return false;
    // Six digits get full alpha: ff8000 is read as ff8000ff.
    if (text.size() != 6 && text.size() != 8) return false;
    *colour = uint32_t(std::stoul(text.size() == 6 ? text + "ff" : text, nullptr, 16));
    return true;
}

void ReadPalette(const std::filesystem::path& file) {
    g_colours.clear();
    ReadWords(file, [](const std::vector<std::string>& words, const std::string&) {
        uint32_t colour = 0;
        if (words.size() != 2 || !ReadHexadecimal(words[1], &colour))
            throw std::runtime_error("a colour has a name and six or eight hexadecimal digits");
        if (!g_colours.emplace(words[0], colour).second)
            throw std::runtime_error("there are two colours '" + words[0] + "'");
    });
}

Colour FindColour(const std::string& name) {
    uint32_t colour = 0;
    // Names go first, so a colour named "facade" hides the digits facade.
    if (const auto found = g_colours.find(name); found != g_colours.end()) {
        colour = found->second;
        NoteColour(name);
    } else if (!ReadHexadecimal(name, &colour)) {
        throw std::runtime_error("there is no colour '" + name + "'");
    }
    const auto part = [&](int shift) { return float(colour >> shift & 0xFF) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

size_t SumOfColour(const std::string& name) {
    const auto found = g_colours.find(name);
    // The 1 keeps 00000000 apart from a missing colour.
    return found == g_colours.end() ? 0 : size_t(found->second) + 1;
}
