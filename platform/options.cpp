/*
 * Turns the command line into HostOptions and checks the settings that follow the options.
 * TakeOptions starts from defaults, looks each leading option up in kOptions and lets that row's
 * function store its values. It then removes these arguments, so that the caller's list holds the
 * program name and its own arguments, which CheckSettings compares, as pairs of name and value,
 * with what the program declares. Bad input is reported through EndForOption, and --help prints
 * both tables and exits.
 */
#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>
#include <string>

#include "run.h"
#include "service.h"

namespace {

namespace fs = std::filesystem;

struct Option {
    const char* name;
    const char* valueNames;
    // TakeOptions makes sure that so many arguments follow before it calls take, which reads them
    // without a check.
    int values;
    const char* help;
    void (*take)(HostOptions& options, char** values);
};

int Count(const char* option, const char* text) {
    int count = 0;
    const char* const end = text + std::strlen(text);
    const auto [rest, error] = std::from_chars(text, end, count);
    // The whole text has to be the number: "10x" stops before its end, and an overflowing one sets
    // the error.
    if (error != std::errc{} || rest != end || count < 1)
        EndForOption("%s needs a number from 1 on, not \"%s\"", option, text);
    return count;
}

std::string Folder(const char* path) {
    std::error_code error;
    if (!fs::is_directory(path, error)) EndForOption("--disc: there is no folder \"%s\"", path);
    return path;
}

std::string Contents(const char* path) {
    std::ifstream file(path);
    std::string text;
    // With a zero byte as the delimiter one call reads all lines. An empty file sets only the fail
    // bit, so it passes and gives an empty text.
    std::getline(file, text, '\0');
    if (!file.is_open() || file.bad()) EndForOption("--pads: the file \"%s\" cannot be read", path);
    return text;
}

constexpr Option kOptions[] = {
    {"--disc", "FOLDER", 1, "plays this disc",
     [](HostOptions& options, char** values) { options.disc = Folder(values[0]); }},
    {"--cards", "FOLDER", 1, "where the memory cards lie",
     [](HostOptions& options, char** values) { options.cards = values[0]; }},
    {"--host", "FOLDER", 1, "where development tools save; never that of the disc's sources",
     [](HostOptions& options, char** values) { options.host = values[0]; }},
    {"--headless", "", 0, "plays without window, speakers and pads, as fast as it goes",
     [](HostOptions& options, char**) { options.headless = true; }},
    {"--frames", "COUNT", 1, "ends after so many pictures",
     [](HostOptions& options, char** values) { options.frames = Count("--frames", values[0]); }},
    {"--pads", "FILE", 1, "plays the pads as its lines say, such as: 20-30 1 a stick=0,1",
     [](HostOptions& options, char** values) { options.pads = Contents(values[0]); }},
    {"--shot", "NUMBER FILE", 2, "saves the picture of that number as PNG; may be given again",
     [](HostOptions& options, char** values) {
         options.shots.push_back({Count("--shot", values[0]), values[1]});
     }},
    {"--wav", "FILE", 1, "saves the sound", [](HostOptions& options, char** values) { options.wav = values[0]; }},
};

void PrintHelp(const std::string& what, const std::string& help) {
    std::printf("  %-44s %s\n", what.c_str(), help.c_str());
}

std::string Joined(const std::vector<std::string>& words) {
    std::string all;
    for (const std::string& word : words) all += (all.empty() ? "" : "|") + word;
    return all;
}

[[noreturn]] void Help(const std::vector<HostSetting>& settings) {
    std::puts("Options, which come first:");
    for (const Option& option : kOptions)
        PrintHelp(std::string(option.name) + " " + option.valueNames, option.help);
    if (!settings.empty()) std::puts("Settings:");
    for (const HostSetting& setting : settings) PrintHelp(setting.name + " " + Joined(setting.words), setting.help);
    std::exit(EXIT_SUCCESS);
}

bool Takes(const HostSetting& setting, const std::string& word) {
    return std::ranges::any_of(setting.words, [&](const std::string& known) {
        // Capitals at the start of a known word stand for free text: "FILE.txt" takes any word
        // that ends in ".txt", and "NUMBER" takes any word, as nothing is left to compare. Without
        // them, or when the setting is exact, the word must be the same.
        const size_t capitals = setting.exact ? 0 : std::ranges::find_if_not(known, isupper) - known.begin();
        return capitals ? word.ends_with(known.substr(capitals)) : word == known;
    });
}

void CheckSettings(std::span<char* const> arguments, const std::vector<HostSetting>& settings) {
    for (; !arguments.empty(); arguments = arguments.subspan(2)) {
        const char* const name = arguments[0];
        const auto setting = std::ranges::find(settings, name, &HostSetting::name);
        if (setting == settings.end()) EndForOption("\"%s\" isn't understood; --help lists what is", name);
        const std::string words = Joined(setting->words);
        // Tested before arguments[1] is read, since the last name may stand alone.
        if (arguments.size() < 2) EndForOption("%s needs a value: %s", name, words.c_str());
        if (!Takes(*setting, arguments[1]))
            EndForOption("%s can't be \"%s\", only %s", name, arguments[1], words.c_str());
    }
}

bool IsOption(const char* argument) { return std::strncmp(argument, "--", 2) == 0; }

// The disc lies beside the program's folder, where the build makes it.
std::string DefaultDisc() {
    std::error_code error;
    // A failed read leaves the path empty, and the result is then relative to the working
    // directory. Otherwise /a/build/game leads to /a/sampledisc.
    const fs::path program = fs::read_symlink("/proc/self/exe", error);
    return program.parent_path().parent_path() / "sampledisc";
}

std::string DefaultCards() {
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    // An empty XDG_DATA_HOME counts as unset; without HOME the working directory stands in.
    const fs::path folder = data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share";
    return folder / "garnovantle";
}

}  // namespace

HostOptions TakeOptions(std::vector<char*>& arguments, const std::vector<HostSetting>& settings) {
    HostOptions options{.disc = DefaultDisc(), .cards = DefaultCards(), .headless = false};
    // The first argument is the program's name and stays; min keeps the iterator valid for an
    // empty list.
    auto next = arguments.begin() + std::min<size_t>(1, arguments.size());
    while (next != arguments.end() && IsOption(*next)) {
        const char* const name = *next++;
        if (!std::strcmp(name, "--help")) Help(settings);
        const auto option =
            std::ranges::find_if(kOptions, [&](const Option& o) { return !std::strcmp(o.name, name); });
        if (option == std::end(kOptions)) EndForOption("There is no option %s; --help lists them", name);
        if (arguments.end() - next < option->values)
            EndForOption("%s needs %d value%s", name, option->values, option->values == 1 ? "" : "s");
        option->take(options, &*next);
        next += option->values;
    }
    // An option behind the first plain argument would otherwise pass as one of the program's own.
    const auto late = std::find_if(next, arguments.end(), IsOption);
    if (late != arguments.end()) EndForOption("%s must stand before the program's own arguments", *late);
    // With "game --frames 10 level 3" this leaves "game level 3". It comes before the check, which
    // expects only pairs after the name.
    arguments.erase(arguments.begin() + std::min<size_t>(1, arguments.size()), next);
    if (!settings.empty()) CheckSettings(std::span(arguments).subspan(1), settings);
    return options;
}
