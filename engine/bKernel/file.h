// Files on the disc, read only. Names use backslashes; nothing is logged for a missing file that is only opened.
// Reads and seeks block, but keep disc errors, the reset check and the other threads going while they wait.
// Main thread only.
#pragma once

#include <cstdint>
#include <initializer_list>

#include "bKernel/crc.h"

struct _TBFileHandleType;
struct _TBFindFileInfo;
struct _TBPackageIndex;

enum EBLanguageID {
    BLANG_UK,
    BLANG_F,
    BLANG_D,
    BLANG_E,
    BLANG_IT,
    BLANG_NL,
    BLANG_SW,
    BLANG_FIN,
    BLANG_N,
    BLANG_DK,
    BLANG_US,
    BLANG_JP,
    BLANG_COUNT
};

enum EBHostSeekMode { BSEEK_START, BSEEK_CURRENT, BSEEK_END };

// A file's type tags, such as bkTag("TEXR"). They stay its package's.
struct _TBFileTagInfo {
    const uint32_t* tags = nullptr;
    int32_t count = 0;
};

constexpr uint32_t bkTag(const char (&code)[5]) {
    uint32_t tag = 0;
    for (int i = 0; i < 4; ++i) tag = (tag << 8) | uint8_t(code[i]);
    return tag;
}

bool bHasTag(const _TBFileTagInfo& tags, uint32_t tag);

extern EBLanguageID bLanguage;
extern char bHomeDirectory[256];
extern char bHomeSuffix[8];

void bInitFile();
void bPrepareDiskEvents();
void bShutdownFile();

// Ignores a language that the engine doesn't have, which bkGetSystemLanguage may give.
void bkSetLanguage(EBLanguageID language);
// Mode 0 looks in the home directory first, 1 last, any other only in the paths. At most 4; the caller keeps the
// texts.
void bkSetFileSearchPath(int mode, std::initializer_list<const char*> paths);

// Handles. bkOpenFileReadOnly allocates one; bkCloseFile frees it.
int bkOpenFileReadOnly(const char* path, _TBFileHandleType** handle);
void bkCloseFile(_TBFileHandleType* handle);
// With flags bit 0 the path buffer gets the search path that matched, otherwise the whole path.
int bkOpenFileReadOnlyWithSearch(const char* name, _TBFileHandleType** handle, char* path, int pathSize, int flags);
// The same with a handle of the caller's when allocate (or free) is 0.
int bOpenFileReadOnly(const char* path, _TBFileHandleType** handle, int allocate);
void bCloseFile(_TBFileHandleType* handle, int free);

// Returns the bytes read, which are fewer than asked at the end of the file and after a failure.
int bkReadFromFile(_TBFileHandleType* handle, void* buffer, int size);
void bkSeekFile(_TBFileHandleType* handle, int offset, EBHostSeekMode mode);
int bkTellFile(const _TBFileHandleType* handle);
int bFileLength(const _TBFileHandleType* handle);

char bDriveError();  // as the text of _DiskError has it, from 1; 0 for a drive that works

// Stays until the drive reports no error, raising _DiskError on every pass. Returns at once inside an event
// callback.
void bHandleDVDErrors();

// Whole files. Without a package the name is that of a loose file. A buffer must be a heap block with room for the
// file and the extra bytes. Without a buffer a file of a package held whole is not copied: the result points into
// the package and is read only; otherwise it is a new heap block. bkFreeFile knows the difference.
uint8_t* bkLoadFile(_TBPackageIndex* package, const char* name, uint8_t* buffer = nullptr, int* length = nullptr,
                    _TBFileTagInfo* tags = nullptr, int extraBytes = 0);
uint8_t* bkLoadFileByCRC(_TBPackageIndex* package, NameCRC name, uint8_t* buffer = nullptr, int* length = nullptr,
                         _TBFileTagInfo* tags = nullptr, int extraBytes = 0);
uint8_t* bLoadSingleFile(const char* path, uint8_t* buffer, int* length, int extraBytes);
void bkFreeFile(uint32_t packageId, const void* file);
// Room for a file: the buffer when its heap block is large enough, or a new block; NULL otherwise.
uint8_t* bEnsureAlloc(const char* caller, uint8_t* buffer, int64_t size);

// 0 when there is no such file. Flags bit 0: look for a loose file in the search paths.
int bkFileLength(const char* name, int flags);
int bkFileLength(_TBPackageIndex* package, const char* name, int flags);

// Lists the files of a disc directory. The name is cut to its buffer.
int bkFileFindFirst(_TBFindFileInfo* find, const char* directory, char* name, int nameSize);
int bkFileFindNext(_TBFindFileInfo* find, char* name, int nameSize);
void bkFileFindClose(_TBFindFileInfo* find);

// Files on the development host.
int bkHostOpenFileReadOnly(const char* path, int* handle);
int bkHostCreateFile(const char* path, int* handle);
int bkHostReadFromFile(int handle, void* buffer, int size);
int bkHostWriteToFile(int handle, const void* buffer, int size);
void bkHostSeekFile(int handle, int offset, EBHostSeekMode mode);
int bkHostTellFile(int handle);
void bkHostCloseFile(int handle);
