// Small helpers.
#pragma once

#include <cstring>

// Ends the text at its first blank and returns what follows, or NULL when there is no blank.
inline char* utilGetNextParam(char* text) {
    char* blank = std::strchr(text, ' ');
    if (!blank) return nullptr;
    *blank = 0;
    return blank + 1;
}
