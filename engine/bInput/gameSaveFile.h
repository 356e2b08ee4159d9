// The file of a save: what the console's menu shows of it, a header with checksums, and the data. It is whole
// sectors long, and all but the data lies in the first.
#pragma once

#include <cstdint>
#include <span>

#include "bInput/gameSave.h"
#include "bKernel/crc.h"
#include "console/card.h"

constexpr int kSectorBytes = 8192;
using CardSector = std::span<uint8_t, kSectorBytes>;

constexpr int bGameSaveFileBytes(int dataOffset, int dataBytes) {
    return (dataOffset + dataBytes + kSectorBytes - 1) / kSectorBytes * kSectorBytes;
}

// Fills the sector up to the data and tells the card's record of the file how. Returns where the data begins; 0
// when the pictures can't be stored.
int bGameSavePrepareHeader(CardSector sector, const _TBGameSaveInfo& info, std::span<const uint8_t> data,
                           CARDStat* stat);

struct _TBGameSaveHeader {
    int dataOffset = 0;
    int length = 0;
    NameCRC dataCRC = {};
};
// Returns BSTATUS_IDLE, or the status of a file that can't be loaded.
int bGameSaveReadHeader(CardSector sector, const CARDStat& stat, int capacity, _TBGameSaveHeader* header);
NameCRC bGameSaveCRC(std::span<const uint8_t> bytes);
