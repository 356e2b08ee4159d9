#include <cstdio>
#include <exception>

#include "cutscenes/cutsceneFiles.h"

int main(int argc, char** argv) {
    if (argc != 4) {
        std::fprintf(stderr, "usage: makecutscenes SOURCES DISC RESULTS\n");
        return 2;
    }
    try {
        MakeCutscenes(argv[1], argv[2], argv[3]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
