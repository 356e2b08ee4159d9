// Everything is found by the CRC of its name: files, resources, events, nodes, script words.
// NameCRC is a type of its own, so that a number or a text never passes for one: NameCRC{0x2C17398C},
// uint32_t(crc).
#pragma once

#include <array>
#include <cstdint>

enum class NameCRC : uint32_t {};

constexpr std::array<uint32_t, 256> bInitCRCTable() {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < 256; ++i) {
        uint32_t r = i << 24;
        for (int bit = 0; bit < 8; ++bit) r = (r & 0x80000000u) ? (r << 1) ^ 0x04C11DB7u : r << 1;
        table[i] = r;
    }
    return table;
}

inline constexpr std::array<uint32_t, 256> bCRCtable = bInitCRCTable();

// Continues a CRC: the CRC of "ab" is that of "b" started from the CRC of "a".
constexpr NameCRC bkCRC32(const char* bytes, int length, NameCRC start) {
    uint32_t crc = uint32_t(start);
    for (int i = 0; i < length; ++i) crc = (crc << 8) ^ bCRCtable[(crc >> 24) ^ uint8_t(bytes[i])];
    return NameCRC{crc};
}

constexpr NameCRC bkStringCRC(const char* text) {
    int length = 0;
    while (text[length]) ++length;
    return bkCRC32(text, length, NameCRC{});
}

// Fold ASCII letters only.
NameCRC bkStringLwrCRC(const char* text);
NameCRC bkStringUprCRC(const char* text);
