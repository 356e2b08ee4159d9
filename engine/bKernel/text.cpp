/*
 * Copies, measures, compares and searches text that ends with a 0 unit; the copies share one loop
 * and differ only in how they convert a unit.
 */
#include "bKernel/text.h"

#include <algorithm>

// The one way in which every copy of text ends: at its terminator or at the end of the output.
template <class Out, class In, class Convert>
static void Copy(Out* out, int size, const In* text, Convert convert) {
    // With no room even for the terminator nothing is written.
    if (size <= 0) return;
    for (; *text && size > 1; --size) *out++ = convert(*text++);
    *out = 0;
}

void bkString16to8(char* out, int size, const char16_t* text) {
    Copy(out, size, text, [](char16_t unit) { return char(unit); });
}

void bkString8to16(char16_t* out, int size, const char* text) {
    // Through uint8_t, since a signed char would turn letter 0xE9 into 0xFFE9 instead of 0x00E9.
    Copy(out, size, text, [](char letter) { return char16_t(uint8_t(letter)); });
}

void bkStringCopy16(char16_t* out, int size, const char16_t* text) {
    Copy(out, size, text, [](char16_t unit) { return unit; });
}

int bkStringLength16(const char16_t* text) {
    int length = 0;
    while (text[length]) ++length;
    return length;
}

int bkStringCompare16(const char16_t* a, const char16_t* b, int count) {
    for (int i = 0; count <= 0 || i < count; ++i) {
        // A text that is the start of the other sorts first, as its 0 unit is the smallest.
        if (a[i] != b[i]) return a[i] < b[i] ? -1 : 1;
        if (!a[i]) break;
    }
    return 0;
}

const char16_t* bkStringFindLetter16(const char16_t* text, char16_t letter) {
    // Stops before the terminator is compared, so a letter of 0 gives NULL.
    for (; *text; ++text)
        if (*text == letter) return text;
    return nullptr;
}

const char16_t* bkStringFindLetterReverse16(const char16_t* text, char16_t letter) {
    const char16_t* last = nullptr;
    for (; *text; ++text)
        if (*text == letter) last = text;
    return last;
}
