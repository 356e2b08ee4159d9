/*
 * Computes name CRCs as if the text had been folded to one case first, feeding bkCRC32 letter by
 * letter so that no copy is needed.
 */
#include "bKernel/crc.h"

static NameCRC FoldedCRC(const char* text, char first, char last, char distance) {
    NameCRC crc{};
    for (; *text; ++text) {
        const char letter = *text >= first && *text <= last ? char(*text + distance) : *text;
        crc = bkCRC32(&letter, 1, crc);
    }
    return crc;
}

NameCRC bkStringLwrCRC(const char* text) { return FoldedCRC(text, 'A', 'Z', 'a' - 'A'); }
NameCRC bkStringUprCRC(const char* text) { return FoldedCRC(text, 'a', 'z', 'A' - 'a'); }
