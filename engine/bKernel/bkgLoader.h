// Loads files and packages while the game draws frames. The outcome comes only with the completion event, raised on
// the main thread: parameter text the file's name, parameter data a _TBBkgLoadResult.
// Until then the buffer must stay alive and untouched.
#pragma once

#include <cstdint>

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

enum {
    BKGLOAD_PACKAGE = 1,           // make a package of it on arrival
    BKGLOAD_CALLER_BUFFER = 0x100  // never freed by the loader
};

struct _TBBkgLoadResult {
    int32_t status = BKGSTATUS_LOADED;
    NameCRC name{};
    uint32_t unused[2] = {};
};

int bKernelInitBkgLoad();
void bKernelShutdownBkgLoad();
void bUpdateBkgLoad();

// The address at which the file will arrive, or NULL when nothing was queued. A file of a package held whole is
// there already, and its event has been raised.
uint8_t* bkLoadFileBkg(_TBPackageIndex* package, const char* name, uint8_t* buffer, int* length,
                       _TBFileTagInfo* tags, const char* event);
// The address is the package's for good, but the package can be used only after the event.
_TBPackageIndex* bkLoadPackageBkg(_TBPackageIndex* outer, const char* name, const char* event, int* length,
                                  uint8_t* buffer);
// A read of part of a file. Returns 0 when the list is full.
int bQueueBackgroundLoad(EBBkgChannel channel, uint8_t* buffer, _TBFileHandleType* handle, const char* path,
                         const char* fileName, NameCRC name, int offset, int size, int mode, const char* event,
                         int flags);

int bIsBkgChannelBusy(EBBkgChannel channel);
int bIsBkgChannelQueueEmpty(EBBkgChannel channel);
// 0 lifts the limit.
void bkSetBkgLoadSpeed(int kilobytesPerSecond);
