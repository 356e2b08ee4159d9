#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "run.h"
#include "service.h"

namespace {

namespace fs = std::filesystem;

struct Option {
    const char* name;
    int values;
    void (*take)(HostOptions& options, char** values);
};

int Count(const char* option, const char* text) {
    int count = 0;
    const char* const end = text + std::strlen(text);
    const auto [rest, error] = std::from_chars(text, end, count);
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
    std::getline(file, text, '\0');
    if (!file.is_open() || file.bad()) EndForOption("--pads: the file \"%s\" cannot be read", path);
    return text;
}

constexpr Option kOptions[] = {
    {"--disc", 1, [](HostOptions& options, char** values) { options.disc = Folder(values[0]); }},
    {"--cards", 1, [](HostOptions& options, char** values) { options.cards = values[0]; }},
    {"--headless", 0, [](HostOptions& options, char**) { options.headless = true; }},
    {"--frames", 1, [](HostOptions& options, char** values) { options.frames = Count("--frames", values[0]); }},
    {"--pads", 1, [](HostOptions& options, char** values) { options.pads = Contents(values[0]); }},
    {"--shot", 2,
     [](HostOptions& options, char** values) {
         options.shots.push_back({Count("--shot", values[0]), values[1]});
     }},
    {"--wav", 1, [](HostOptions& options, char** values) { options.wav = values[0]; }},
};

bool IsOption(const char* argument) { return std::strncmp(argument, "--", 2) == 0; }

// The disc lies beside the program's folder, where the build makes it.
std::string DefaultDisc() {
    std::error_code error;
    const fs::path program = fs::read_symlink("/proc/self/exe", error);
    const fs::path disc = program.parent_path().parent_path() / "sampledisc";
    return fs::is_directory(disc, error) ? disc.string() : "";
}

std::string DefaultCards() {
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    const fs::path folder = data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share";
    return folder / "garnovantle";
}

}  // namespace

HostOptions TakeOptions(std::vector<char*>& arguments) {
    HostOptions options{.disc = DefaultDisc(), .cards = DefaultCards(), .headless = false};
    auto next = arguments.begin() + std::min<size_t>(1, arguments.size());
    while (next != arguments.end() && IsOption(*next)) {
        const char* const name = *next++;
        const auto option =
            std::ranges::find_if(kOptions, [&](const Option& o) { return !std::strcmp(o.name, name); });
        if (option == std::end(kOptions)) EndForOption("There is no option %s", name);
        if (arguments.end() - next < option->values)
            EndForOption("%s needs %d value%s", name, option->values, option->values == 1 ? "" : "s");
        option->take(options, &*next);
        next += option->values;
    }
    const auto late = std::find_if(next, arguments.end(), IsOption);
    if (late != arguments.end()) EndForOption("%s must stand before the program's own arguments", *late);
    arguments.erase(arguments.begin() + std::min<size_t>(1, arguments.size()), next);
    return options;
}
