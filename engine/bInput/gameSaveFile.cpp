/*
 * Builds and checks the first sector of a save file. Saving zeroes the sector and fills it from
 * the front: two comments, the banner, the icons, then a header with its own checksum, each part
 * beginning where the one before ended. Loading starts from the header and works out where the
 * data lies, how long it is and which checksum it must have. The data itself is neither copied nor
 * compared here: its checksum goes into the header on saving and is handed to the caller on
 * loading.
 */
#include "bInput/gameSaveFile.h"

#include <cstdio>
#include <cstring>

#include "bDisplay/texture.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"

namespace {

constexpr uint32_t kVersion = 3;
constexpr int kHeaderBytes = 32;  // version, length, their checksum, that of the data; the rest is free
constexpr int kCommentBytes = 32, kPicturesStart = 2 * kCommentBytes;
constexpr int kPaletteBytes = 512;
// With three frames the header begins at 64 + (3072 + 512) + (3 * 1024 + 512) = 7232 and the data
// at 7264 of 8192. A fourth frame would move the data to 8288.
constexpr int kMostIcons = 3;  // more don't fit in the first sector

struct Size {
    int width, height;
};
constexpr Size kBanner = {96, 32}, kIcon = {32, 32};

// The text is cut to 31 characters so that the newline always fits. "AB" gives A, B, a newline and
// 29 zeros; a text of 31 characters ends in the newline with no zero after it.
void StoreComment(uint8_t* out, const char* text) {
    char line[kCommentBytes + 1] = {};
    std::snprintf(line, sizeof line, "%.*s\n", kCommentBytes - 1, text);
    std::memcpy(out, line, kCommentBytes);
}

// StorePictures relies on this: 8-bit colours make width * height the bytes of a frame, and at
// least one frame means that a palette is fetched.
bool Fits(const _TBTexture* texture, Size size, int mostFrames) {
    return texture && texture->width == size.width && texture->height == size.height && texture->frames > 0 &&
           texture->frames <= mostFrames &&
           (texture->format == BTEXFORMAT_C8_RGB565 || texture->format == BTEXFORMAT_C8_RGB5A3);
}

// Stores the frames and the last one's palette. Returns the end, or NULL.
uint8_t* StorePictures(uint8_t* out, _TBTexture* texture, int frames) {
    const int frameBytes = texture->width * texture->height;
    uint8_t* palette = nullptr;
    for (int frame = 0; frame < frames; ++frame) {
        const uint8_t* texels = bdLockTexture(texture, frame, nullptr, nullptr, nullptr, nullptr, &palette);
        if (!texels) return nullptr;
        std::memcpy(out, texels, frameBytes);
        bdUnlockTexture(texture, frame, 0);
        out += frameBytes;
    }
    std::memcpy(out, palette, kPaletteBytes);
    return out + kPaletteBytes;
}

// Highest byte first, whatever the processor's own order: 3 becomes 00 00 00 03.
uint8_t* StoreU32(uint8_t* out, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) *out++ = uint8_t(value >> shift);
    return out;
}

}  // namespace

NameCRC bGameSaveCRC(std::span<const uint8_t> bytes) {
    return bkCRC32(reinterpret_cast<const char*>(bytes.data()), int(bytes.size()), NameCRC{});
}

int bGameSavePrepareHeader(CardSector sector, const _TBGameSaveInfo& info, std::span<const uint8_t> data,
                           CARDStat* stat) {
    std::memset(sector.data(), 0, sector.size());
    if (!Fits(info.banner, kBanner, UINT8_MAX) || !Fits(info.icon, kIcon, kMostIcons)) {
        bkPrintf("bGameSavePrepareHeader: banner or icon is missing or can't be stored, nothing is saved\n");
        return 0;
    }
    StoreComment(&sector[0], info.comment1);
    StoreComment(&sector[kCommentBytes], info.comment2);
    uint8_t* out = StorePictures(&sector[kPicturesStart], info.banner, 1);
    if (out) out = StorePictures(out, info.icon, info.icon->frames);
    if (!out) return 0;

    const uint8_t* const header = out;
    out = StoreU32(out, kVersion);
    out = StoreU32(out, uint32_t(data.size()));
    // Covers the 8 bytes stored so far, version and length. bGameSaveReadHeader sums the same 8,
    // so both must change together.
    out = StoreU32(out, uint32_t(bGameSaveCRC({header, out})));
    StoreU32(out, uint32_t(bGameSaveCRC(data)));

    *stat = {.commentAddr = 0, .iconAddr = kPicturesStart, .bannerFormat = CARD_PICTURE_C8};
    // One entry for each frame; the entries after them keep the 0 from the assignment above.
    std::memset(stat->iconFormat, CARD_PICTURE_C8, info.icon->frames);
    std::memset(stat->iconSpeed, CARD_SPEED_MIDDLE, info.icon->frames);
    return int(header - sector.data()) + kHeaderBytes;
}

// stat.dataOffset is where the header lies; the dataOffset handed out is 32 bytes further on.
int bGameSaveReadHeader(CardSector sector, const CARDStat& stat, int capacity, _TBGameSaveHeader* header) {
    if (stat.dataOffset > kSectorBytes - kHeaderBytes) {
        bkPrintf("bGameSaveLoad: the data can't begin at %u\n", stat.dataOffset);
        return BSTATUS_LOAD_FAILED;
    }
    Reader in(sector.subspan(stat.dataOffset, kHeaderBytes));
    const uint32_t version = in.U32(), length = in.U32();
    const NameCRC headerCRC = in.CRC(), dataCRC = in.CRC();

    // Checked before the version and length are trusted, so a damaged header is reported as damage
    // and not as another version.
    if (headerCRC != bGameSaveCRC(sector.subspan(stat.dataOffset, 8))) return BSTATUS_DAMAGED;
    if (version != kVersion) {
        bkPrintf("bGameSaveCommon: Version check failed this %u!= saved %u\n", kVersion, version);
        return BSTATUS_LOAD_FAILED;
    }
    // The comparison is unsigned, so a length too large for an int is refused here instead of
    // turning negative below.
    if (length > uint32_t(capacity)) {
        bkPrintf("bGameSaveLoad: data size larger than the destination buffer size: %u > %d\n", length, capacity);
        return BSTATUS_LOAD_FAILED;
    }
    *header = {int(stat.dataOffset) + kHeaderBytes, int(length), dataCRC};
    // A header at 7232 with 1000 bytes of data ends at 8264, so the file must have two sectors,
    // 16384 bytes.
    if (header->dataOffset + header->length <= stat.length) return BSTATUS_IDLE;
    bkPrintf("bGameSaveLoad: the file ends before its %u bytes of data\n", length);
    return BSTATUS_LOAD_FAILED;
}
