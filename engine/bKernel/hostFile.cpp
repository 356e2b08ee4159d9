/*
 * Passes the engine's file calls on to the development host, with plain integers as handles. The
 * opening functions turn the host's single result into a success flag and a handle.
 */
#include "bKernel/file.h"
#include "console/hostFiles.h"

// The handle is written on failure too and is then negative, which bkStreamPrintf takes as not yet
// open.
static int Opened(int file, int* handle) {
    *handle = file;
    return file >= 0;
}

int bkHostOpenFileReadOnly(const char* path, int* handle) {
    return Opened(HostFileOpen(path, HOST_FILE_READ), handle);
}
int bkHostCreateFile(const char* path, int* handle) { return Opened(HostFileOpen(path, HOST_FILE_CREATE), handle); }
int bkHostReadFromFile(int handle, void* buffer, int size) { return HostFileRead(handle, buffer, size); }
int bkHostWriteToFile(int handle, const void* buffer, int size) { return HostFileWrite(handle, buffer, size); }

void bkHostSeekFile(int handle, int offset, EBHostSeekMode mode) {
    constexpr HostFileSeek kFrom[] = {HOST_SEEK_START, HOST_SEEK_CURRENT, HOST_SEEK_END};
    // The mode is the index into the table, so the table must follow the enum's order. Other modes
    // do nothing.
    if (mode >= BSEEK_START && mode <= BSEEK_END) HostFileSeekTo(handle, offset, kFrom[mode]);
}

// A seek by 0 from the current place moves nothing and yields the position.
int bkHostTellFile(int handle) { return HostFileSeekTo(handle, 0, HOST_SEEK_CURRENT); }
void bkHostCloseFile(int handle) { HostFileClose(handle); }
