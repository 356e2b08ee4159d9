// Loads files and packages while the game draws frames. The outcome comes only with the completion event, raised on
// the main thread: its text is the file's name, its data the EBBkgStatus and the name CRC.
// Until then the buffer must stay alive and untouched. Main thread only.
#pragma once

#include <cstdint>
#include <string>

#include "bKernel/package.h"

enum EBBkgChannel { BKGCHANNEL_DATA, BKGCHANNEL_AUDIO1, BKGCHANNEL_AUDIO2, BKGCHANNEL_COUNT };

enum EBBkgStatus {
    BKGSTATUS_LOADED,
    BKGSTATUS_NOT_FOUND,
    BKGSTATUS_NO_ROOM,
    BKGSTATUS_NOT_STARTED,
    BKGSTATUS_BAD_PACKAGE,
    BKGSTATUS_READ_FAILED
};

constexpr int BKGLOAD_PACKAGE = 1;  // flag: make a package of it on arrival

// A read of a file or a part of it.
struct _TBBkgLoadCmd {
    EBBkgChannel channel = BKGCHANNEL_DATA;
    uint8_t* buffer = nullptr;
    _TBFileHandleType* handle = nullptr;  // the caller's open file; otherwise the path is opened
    std::string path = "";
    int32_t offset = 0;
    int32_t size = 0;  // 0: the whole file, for which the buffer must be a heap block
    std::string event = "";
    std::string fileName = "";  // both are passed on with the event
    NameCRC name{};
    int flags = kCallersMemory;
};

int bKernelInitBkgLoad();
void bKernelShutdownBkgLoad();
void bUpdateBkgLoad();

// The address at which the file will arrive, or NULL when nothing was queued. A file of a package held whole is
// there already, and its event has been raised.
uint8_t* bkLoadFileBkg(_TBPackageIndex* package, const char* name, uint8_t* buffer, int* length,
                       _TBFileTagInfo* tags, const char* event);
// The address is the package's for good, but it is no package before the event.
_TBPackageIndex* bkLoadPackageBkg(_TBPackageIndex* outer, const char* name, const char* event, int* length,
                                  uint8_t* buffer);
// Returns 0 when the list is full.
int bQueueBackgroundLoad(_TBBkgLoadCmd command);

int bIsBkgChannelBusy(EBBkgChannel channel);
int bIsBkgChannelQueueEmpty(EBBkgChannel channel);
// 0 lifts the limit.
void bkSetBkgLoadSpeed(int kilobytesPerSecond);
