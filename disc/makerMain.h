// The programs that make a part of the disc: they do it, or say what is wrong.
#pragma once

#include <cstdio>
#include <exception>
#include <filesystem>

using Path = std::filesystem::path;

inline int RunMaker(int argc, char** argv,
                    void (*make)(const Path& sources, const Path& disc, const Path& results)) {
    if (argc != 4) {
        std::fprintf(stderr, "usage: %s SOURCES DISC RESULTS\n", Path(argv[0]).filename().c_str());
        return 2;
    }
    try {
        make(argv[1], argv[2], argv[3]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
