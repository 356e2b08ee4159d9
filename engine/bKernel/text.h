// All text shown to the player is 16-bit text, char16_t units up to a 0 unit, from string tables.
// Output sizes count units, the terminator included; longer text is cut.
#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <type_traits>

#include "bKernel/resource.h"

struct _TBSample;

struct _TBStringEntry {
    const char16_t* text = nullptr;
    int32_t length = 0;
    const char* sampleName = nullptr;  // of the line's speech, or NULL
};

struct _TBStringTable : _TBResourceInfo {
    const _TBStringEntry* entries = nullptr;
    int32_t count = 0;
};

// A table's file is named for its language: "menu.txt" in US English is "menu.txt.us".
NameCRC bkFixStringTableCRC(NameCRC name);
_TBStringTable* bLoadStringTableByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteStringTable(_TBStringTable* table);
// The loaded sample of an entry, or NULL.
_TBSample* bkGetStringSample(const _TBStringTable* table, int index);
void bkGetStringSampleFileName(const _TBStringTable* table, int index, char* out, int size);

void bkString16to8(char* out, int size, const char16_t* text);
void bkString8to16(char16_t* out, int size, const char* text);
void bkStringCopy16(char16_t* out, int size, const char16_t* text);
int bkStringLength16(const char16_t* text);
// A count of 0 or less compares the whole texts.
int bkStringCompare16(const char16_t* a, const char16_t* b, int count);
const char16_t* bkStringFindLetter16(const char16_t* text, char16_t letter);
const char16_t* bkStringFindLetterReverse16(const char16_t* text, char16_t letter);

// One argument of a format.
struct _TBFormatArgument {
    enum Kind { INTEGER, REAL, TEXT8, TEXT16 };

    template <class T>
    requires std::integral<T> || std::is_enum_v<T> _TBFormatArgument(T value)
        : kind(INTEGER), integer(int64_t(value)) {}
    _TBFormatArgument(std::floating_point auto value) : kind(REAL), real(float(value)) {}
    _TBFormatArgument(const char* value) : kind(TEXT8), text8(value) {}
    _TBFormatArgument(const char16_t* value) : kind(TEXT16), text16(value) {}

    Kind kind;
    union {
        int64_t integer;
        float real;
        const char* text8;
        const char16_t* text16;
    };
};

// Conversions: %d %i %u %f %e %g %c %%, and %s or %S for text of either width. The sign stands before the fill,
// outside the width. An unknown conversion ends the text there with result 0; one without a fitting argument prints
// nothing.
int bkStringVSprintf16(char16_t* out, int size, const char16_t* format,
                       std::span<const _TBFormatArgument> arguments);
int bkStringVSprintf16(char16_t* out, int size, const char* format, std::span<const _TBFormatArgument> arguments);

template <class Unit, class... T>
int bkStringSprintf16(char16_t* out, int size, const Unit* format, const T&... arguments) {
    if constexpr (sizeof...(T) == 0)
        return bkStringVSprintf16(out, size, format, {});
    else {
        const _TBFormatArgument list[] = {_TBFormatArgument(arguments)...};
        return bkStringVSprintf16(out, size, format, list);
    }
}
