// Read-only packages of files, found by the CRC of their names.
// A package is either opened on the disc, where each file is read on demand, or held whole in memory; then pointers
// into it are valid until bkClosePackage, which first deletes all resources loaded from it.
// Package ids denote the same package when they are equal without bit 0, which tells a package held whole.
#pragma once

#include <cstdint>
#include <string>

#include "bKernel/file.h"

using _TBPackageID = uint32_t;
inline constexpr _TBPackageID bNULLPackageId = 0;

constexpr bool bIsSamePackage(_TBPackageID a, _TBPackageID b) { return (a | 1) == (b | 1); }
constexpr bool bIsHeldWhole(_TBPackageID id) { return id & 1; }

struct _TBPackageEntry {
    uint32_t offset = 0;  // in units of the package's granularity
    NameCRC name{};
    int32_t length = 0;
    uint32_t nameOffset = 0;
    _TBFileTagInfo tags;
};

enum {
    BPACKAGE_STATIC = 1,     // the memory is the caller's and never freed here
    BPACKAGE_RELEASABLE = 2  // the resources live elsewhere, so the memory may go before them
};

constexpr int kCallersMemory = 0x100;  // flag of loads: the buffer is the caller's and never freed here

inline std::string bPackageFileName(const char* name) { return std::string(name) + ".gcp"; }
inline std::string bWithoutExtension(const std::string& name) { return name.substr(0, name.rfind('.')); }

constexpr int kPackageHeaderBytes = 320;
constexpr int kPackageBuild = 67;  // of packages that fit this engine

// Stands where the file's header was when a package is held whole, so its address is the package's for good.
struct alignas(32) _TBPackageIndex {
    _TBPackageID packageId = 0;
    uint32_t granularity = 0;
    uint32_t flags = 0;
    int32_t files = 0;
    int32_t build = 0;
    int32_t pendingTransfers = 0;         // sound uploads that still read the package's memory
    _TBPackageEntry* index = nullptr;     // sorted by name CRC, in one block with the tags
    _TBFileHandleType* handle = nullptr;  // of a package on the disc
    uint8_t* base = nullptr;              // of a package held whole
    int64_t nameTableOffset = 0;
    int32_t nameTableBytes = 0;
    int32_t fileBytes = 0;
    char path[256] = "";  // without extension
};
static_assert(sizeof(_TBPackageIndex) == kPackageHeaderBytes);

// Names are without extension. bkLoadPackage takes the package from an outer one that is open on the disc, or from
// a loose file.
_TBPackageIndex* bkOpenPackage(const char* name);
_TBPackageIndex* bkLoadPackage(_TBPackageIndex* outer, const char* name, uint8_t* buffer);
void bkClosePackage(_TBPackageIndex* package);

// Returns 0 while transfers still read the package: call it again later. Keeps the package's resources.
int bkFreePackageMemory(_TBPackageIndex** package);

int bkPackageFileLength(const char* name, int flags);
int bkPackageFileLength(_TBPackageIndex* package, const char* name, int flags);

// Makes a package of an image that was loaded whole. Returns NULL for an empty or damaged package, whose memory is
// then freed unless it is the caller's.
_TBPackageIndex* bFixupPackage(const char* name, int flags, uint8_t* image, int size);

// Whether packages may be loaded out of this one; logs when not.
bool bCanHoldPackages(const _TBPackageIndex* outer, const char* fileName);

// Copies a part of the package's file, wherever it lies. 1 when all of it came.
int bReadPackage(const _TBPackageIndex* package, int64_t offset, void* out, int size);

_TBPackageID bkGetPackageID(const _TBPackageIndex* package);
_TBPackageEntry* bGetPackageIndexEntry(_TBPackageIndex* package, int index);
_TBPackageEntry* bFindIndexFile(_TBPackageIndex* package, const char* name);
_TBPackageEntry* bFindIndexFileByCRC(_TBPackageIndex* package, NameCRC name);

int bkGetPakFileTags(_TBPackageIndex* package, const char* name, _TBFileTagInfo* tags);
int bkGetPakFileTagsByCRC(_TBPackageIndex* package, NameCRC name, _TBFileTagInfo* tags);

// Finds the next file with the tag (0 for any). Start at position 0 and pass each result on; 0 ends the walk.
int bkEnumPackageContents(_TBPackageIndex* package, int position, uint32_t tag, NameCRC* name,
                          _TBFileTagInfo* tags);

// File names for listings, counted by package id. An id of 0 or 1 means every package.
int bkLoadFilenameTable(_TBPackageIndex* package, const char* fileName);
int bkFilenameTableAddRef(_TBPackageID id);
int bkDeleteFilenameTable(_TBPackageID id);
// Name CRC 0 asks for the package's own file name. NULL when unknown.
const char* bkFindFilenameByCRC(_TBPackageID id, NameCRC name);
