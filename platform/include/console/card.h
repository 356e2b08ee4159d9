// Memory cards in two slots, each an image file in the folder of the cards: slot-a.card and slot-b.card.
//
// A card comes and goes with its image, also while the program runs. Leave the slot empty for half a second when
// you exchange one for another, or nobody notices. In a window F9 takes out the card of the first slot and puts it
// back, F10 exchanges it for that of the second.
//
// Everything done to a mounted card reaches its image as a whole in CARDUnmount, or not at all: mounting again
// without that drops it. Asynchronous calls return CARD_RESULT_READY when accepted and give their result to the
// callback, which runs at interrupt level; a slot takes one at a time. Buffers must live until then.
#pragma once

#include <cstdint>

enum CARDResult : int32_t {
    CARD_RESULT_READY = 0,
    CARD_RESULT_BUSY = -1,
    CARD_RESULT_WRONGDEVICE = -2,
    CARD_RESULT_NOCARD = -3,
    CARD_RESULT_NOFILE = -4,
    CARD_RESULT_IOERROR = -5,
    CARD_RESULT_BROKEN = -6,
    CARD_RESULT_EXIST = -7,
    CARD_RESULT_NOENT = -8,  // no free directory entry
    CARD_RESULT_INSSPACE = -9,
    CARD_RESULT_NOPERM = -10,
    CARD_RESULT_LIMIT = -11,
    CARD_RESULT_NAMETOOLONG = -12,
    CARD_RESULT_ENCODING = -13,
    CARD_RESULT_CANCELED = -14,
    CARD_RESULT_FATAL_ERROR = -128,
};

constexpr int CARD_SLOTS = 2;
constexpr int CARD_MAX_FILES = 127;
constexpr int CARD_NAME_LENGTH = 32;        // the longest
constexpr int CARD_WORK_AREA_SIZE = 40960;  // bytes that the caller of a mount sets aside
constexpr int CARD_ICON_FRAMES = 8;

enum CARDPicture : uint8_t { CARD_PICTURE_NONE = 0, CARD_PICTURE_C8 = 1 };
enum CARDSpeed : uint8_t { CARD_SPEED_NONE = 0, CARD_SPEED_MIDDLE = 2 };

using CARDCallback = void (*)(int32_t slot, int32_t result);

struct CARDFileInfo {
    int32_t slot = 0;
    int32_t fileNo = 0;  // 0 to CARD_MAX_FILES - 1
    int32_t length = 0;
};

struct CARDStat {
    // Set by the card.
    char fileName[CARD_NAME_LENGTH + 1] = {};
    int32_t length = 0;
    uint32_t time = 0;        // seconds on the console's clock
    uint32_t dataOffset = 0;  // first byte after the comment, the banner and the icon
    // Set by the file's owner.
    uint32_t commentAddr = 0;
    uint32_t iconAddr = 0;
    uint8_t bannerFormat = CARD_PICTURE_NONE;
    uint8_t iconFormat[CARD_ICON_FRAMES] = {};
    uint8_t iconSpeed[CARD_ICON_FRAMES] = {};
};

void CARDInit();

// Cheap enough to ask every frame. Size in megabits, sector size in bytes.
int32_t CARDProbeEx(int32_t slot, int32_t* size, int32_t* sectorSize);

// A blank image, all zeros, gives CARD_RESULT_ENCODING: it was never formatted.
//
// After CARD_RESULT_BROKEN and CARD_RESULT_ENCODING the card counts as mounted, so that it can be checked or
// formatted. A card that is removed while mounted ends a call in flight with CARD_RESULT_NOCARD and then calls
// detached.
int32_t CARDMountAsync(int32_t slot, void* workArea, CARDCallback detached, CARDCallback callback);
// CARD_RESULT_IOERROR: the image could not be written and is as it was. The card is unmounted either way, unless a
// call is in flight (CARD_RESULT_BUSY).
int32_t CARDUnmount(int32_t slot);
int32_t CARDCheckAsync(int32_t slot, CARDCallback callback);
int32_t CARDFormatAsync(int32_t slot, CARDCallback callback);

int32_t CARDFreeBlocks(int32_t slot, int32_t* freeBytes, int32_t* freeFiles);
int32_t CARDGetStatus(int32_t slot, int32_t fileNo, CARDStat* stat);
int32_t CARDSetStatusAsync(int32_t slot, int32_t fileNo, const CARDStat* stat, CARDCallback callback);

// A file is made of whole sectors. A created one is open when the callback runs.
int32_t CARDCreateAsync(int32_t slot, const char* name, int32_t size, CARDFileInfo* file, CARDCallback callback);
int32_t CARDFastDeleteAsync(int32_t slot, int32_t fileNo, CARDCallback callback);
int32_t CARDOpen(int32_t slot, const char* name, CARDFileInfo* file);
int32_t CARDClose(CARDFileInfo* file);
int32_t CARDReadAsync(CARDFileInfo* file, void* buffer, int32_t length, int32_t offset, CARDCallback callback);
int32_t CARDWriteAsync(CARDFileInfo* file, const void* buffer, int32_t length, int32_t offset,
                       CARDCallback callback);

// Bytes that reads and writes have moved since CARDInit.
int32_t CARDGetXferredBytes(int32_t slot);
