// Runs a program as the host does, and shows pictures from it.
#pragma once

#include <string>
#include <vector>

#include "console/host.h"
#include "console/vi.h"

inline int RunHost(std::vector<std::string> arguments, HostProgram program,
                   const std::vector<HostSetting>& settings = {}) {
    arguments.insert(arguments.begin(), "program");
    // Taken only after the insertion, which may move the strings. They point into this function's
    // own copy, which lives until HostMain returns.
    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    return HostMain(int(pointers.size()), pointers.data(), program, settings);
}

inline void ShowPictures(int count) {
    // Static because 614400 bytes are a lot for a stack; nothing writes to it, so it stays zero.
    static uint16_t picture[640 * 480];
    VIConfigure(&GXNtsc480IntDf);
    for (int i = 0; i < count; i++) {
        VISetNextFrameBuffer(picture);
        VIFlush();
        VIWaitForRetrace();
    }
}
