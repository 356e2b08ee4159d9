/*
 * Finds files by search path or in a package and loads them whole, into the caller's buffer or a
 * new heap block. Loose files are opened through the home directory and the search path; packaged
 * ones are looked up by name CRC and read through the package. Both ways meet in LoadInto, which
 * gets the memory, runs the read and cleans up after a failure. A package held in memory can skip
 * this and return an address inside itself, so results are released with bkFreeFile, which knows
 * the difference.
 */
#include "bKernel/file.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/package.h"

EBLanguageID bLanguage = BLANG_UK;
char bHomeDirectory[256] = "";
char bHomeSuffix[8] = "";

enum { HOME_FIRST, HOME_LAST };
// Only the pointers are kept, so the strings must outlive their use here.
static const char* bFileSearchPath[4];
static int bFileSearchPaths = 0;
static int bFileSearchFlags = HOME_FIRST;

bool bHasTag(const _TBFileTagInfo& tags, uint32_t tag) {
    return std::find(tags.tags, tags.tags + tags.count, tag) != tags.tags + tags.count;
}

void bkSetLanguage(EBLanguageID language) {
    // The unsigned comparison turns away negative values as well; an invalid language leaves the
    // old one in place.
    if (uint32_t(language) < BLANG_COUNT) bLanguage = language;
}

void bkSetFileSearchPath(int mode, std::initializer_list<const char*> paths) {
    bFileSearchFlags = mode;
    // Paths beyond the fourth are dropped.
    bFileSearchPaths = int(std::min(paths.size(), std::size(bFileSearchPath)));
    std::copy_n(paths.begin(), bFileSearchPaths, bFileSearchPath);
}

static bool IsDrivePath(const char* path) { return path[0] && path[1] == ':'; }

// A drive path is tried as it stands and a leading backslash means the home directory only. Other
// names go through the search path, with home tried before or after it according to the mode. The
// first file that opens wins.
int bkOpenFileReadOnlyWithSearch(const char* name, _TBFileHandleType** handle, char* path, int pathSize,
                                 int flags) {
    const auto opens = [&](const char* home, const char* directory) {
        char whole[256];
        // Home is joined without a separator and must bring its own: "C:\game\", "data" and
        // "a.txt" give "C:\game\data\a.txt" when the suffix is empty.
        const int length = std::snprintf(whole, sizeof whole, "%s%s%s%s%s", home, directory, *directory ? "\\" : "",
                                         name, bHomeSuffix);
        // A path that does not fit counts as not found, rather than opening a file with a cut
        // name.
        if (length >= int(sizeof whole) || !bkOpenFileReadOnly(whole, handle)) return false;
        // Flag 1 asks for the search directory in which the file was found instead of its whole
        // path.
        if (path) std::snprintf(path, pathSize, "%s", flags & 1 ? directory : whole);
        return true;
    };

    if (IsDrivePath(name)) return opens("", "");
    if (name[0] == '\\') return opens(bHomeDirectory, "");
    if (bFileSearchFlags == HOME_FIRST && opens(bHomeDirectory, "")) return 1;
    for (int i = 0; i < bFileSearchPaths; ++i)
        if (opens(IsDrivePath(bFileSearchPath[i]) ? "" : bHomeDirectory, bFileSearchPath[i])) return 1;
    return bFileSearchFlags == HOME_LAST && opens(bHomeDirectory, "");
}

uint8_t* bEnsureAlloc(const char* caller, uint8_t* buffer, int64_t size) {
    // The buffer must be a heap block, since its size is asked of the heap. One that is too small
    // fails and is not replaced.
    if (buffer) return bkHeapGetBlockSize(buffer) >= size ? buffer : nullptr;

    const uint32_t group = bGetCurrentGroup() == kDefaultHeapGroup ? bHeapGroup("Package") : bGetCurrentGroup();
    void* memory =
        size <= INT32_MAX ? bkHeapAllocEx(uint32_t(size), __FILE__, __LINE__, BHEAP_DATA, group) : nullptr;
    // Sizes above INT32_MAX get here without trying the heap and end in the same report.
    if (memory) return static_cast<uint8_t*>(memory);

    int largest = 0;
    const int available = bkHeapFreeSpace(&largest);
    bkPrintf("%s: *** Out of memory on Ambit heap for file (need %lld bytes) ***\n", caller, (long long)size);
    bkPrintf("%s: (only %d bytes available: %lld more required, max %d bytes (%lld short)) ***\n", caller,
             available, (long long)size - available, largest, (long long)size - largest);
    return nullptr;
}

// Both kinds of file end here: in the caller's buffer or a new block, whole or not at all.
template <class Read>
static uint8_t* LoadInto(uint8_t* buffer, int length, int extraBytes, Read read) {
    // Added in 64 bits, so that a large length plus the extra bytes cannot wrap to a small size.
    uint8_t* data = bEnsureAlloc("EnsureAlloc", buffer, int64_t(length) + extraBytes);
    if (!data || read(data)) return data;
    // Only a block allocated here is freed; the caller's buffer stays the caller's, though a
    // failed read may have changed it.
    if (data != buffer) bkHeapFree(data);
    return nullptr;
}

uint8_t* bkLoadFile(_TBPackageIndex* package, const char* name, uint8_t* buffer, int* length, _TBFileTagInfo* tags,
                    int extraBytes) {
    if (!package) return bLoadSingleFile(name, buffer, length, extraBytes);
    return bkLoadFileByCRC(package, bkStringCRC(name), buffer, length, tags, extraBytes);
}

uint8_t* bkLoadFileByCRC(_TBPackageIndex* package, NameCRC name, uint8_t* buffer, int* length, _TBFileTagInfo* tags,
                         int extraBytes) {
    const _TBPackageEntry* entry = bFindIndexFileByCRC(package, name);
    if (!entry) return nullptr;
    // Length and tags are set once the entry is found, even if the load then fails.
    if (length) *length = entry->length;
    if (tags) *tags = entry->tags;

    // Entry offsets count units of the granularity: 3 with a granularity of 2048 is byte 6144.
    const int64_t offset = int64_t(entry->offset) * package->granularity;
    // The address points into the package's own memory, lasts only as long as that does, and has
    // no room added for extraBytes.
    if (package->base && !buffer) return package->base + offset;
    return LoadInto(buffer, entry->length, extraBytes, [&](uint8_t* data) {
        if (bReadPackage(package, offset, data, entry->length)) return true;
        bkPrintf("bkLoadFile: *** Could not read 0x%08x from package '%s' ***\n", uint32_t(name), package->path);
        return false;
    });
}

uint8_t* bLoadSingleFile(const char* path, uint8_t* buffer, int* length, int extraBytes) {
    _TBFileHandleType* handle = nullptr;
    if (!bkOpenFileReadOnlyWithSearch(path, &handle, nullptr, 0, 0)) {
        bkPrintf("LoadSingleFile: *** Could not load file '%s' ***\n", path);
        return nullptr;
    }
    const int size = bFileLength(handle);
    uint8_t* data = LoadInto(buffer, size, extraBytes, [&](uint8_t* into) {
        const int read = bkReadFromFile(handle, into, size);
        if (read == size)
            bkPrintf("LoadSingleFile: Loaded file '%s' of %d bytes OK\n", path, size);
        else
            bkPrintf("LoadSingleFile: *** Read only %d of %d bytes of file '%s' ***\n", read, size, path);
        // A short read fails the load, so LoadInto gives back the new block and returns NULL.
        return read == size;
    });
    bkCloseFile(handle);
    // Unlike a packaged load, a failed one leaves the length untouched.
    if (length && data) *length = size;
    return data;
}

void bkFreeFile(uint32_t packageId, const void* file) {
    // Files of a package held whole are parts of its memory, not heap blocks of their own.
    if (!bIsHeldWhole(packageId)) bkHeapFree(const_cast<void*>(file), "file");
}

// Flag 1 uses the search path; otherwise the name is opened as it is. A missing file and an empty
// one both give 0.
int bkFileLength(const char* name, int flags) {
    _TBFileHandleType* handle = nullptr;
    const int opened =
        flags & 1 ? bkOpenFileReadOnlyWithSearch(name, &handle, nullptr, 0, 0) : bkOpenFileReadOnly(name, &handle);
    if (!opened) return 0;
    const int length = bFileLength(handle);
    bkCloseFile(handle);
    return length;
}

int bkFileLength(_TBPackageIndex* package, const char* name, int flags) {
    if (!package) return bkFileLength(name, flags);
    const _TBPackageEntry* entry = bFindIndexFile(package, name);
    return entry ? entry->length : 0;
}
