/*
 * Builds the record of a package from its header and index, either through an open file or from an
 * image in memory, and then answers searches by name CRC. bkOpenPackage and bFixupPackage differ
 * in where the bytes lie, but both go through ReadIndex, which fetches them with bReadPackage and
 * makes the entries native in place. The positions and sizes in the header are checked before they
 * are used to allocate or read. Release undoes either kind, and BPACKAGE_STATIC decides whether
 * the record's memory goes too.
 */
#include "bKernel/package.h"

#include <algorithm>
#include <cstring>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"
#include "bKernel/resource.h"
#include "bKernel/timer.h"
#include "bSound/aram.h"

constexpr int kStoredEntryBytes = 32;
static_assert(sizeof(_TBPackageEntry) == kStoredEntryBytes);  // entries become native where they were read

_TBPackageID bkGetPackageID(const _TBPackageIndex* package) { return package->packageId; }

int bReadPackage(const _TBPackageIndex* package, int64_t offset, void* out, int size) {
    // The sum is taken in 64 bits, so it can't wrap. As fileBytes is an int32_t, an offset that
    // passes also fits the int that the seek takes.
    if (offset < 0 || size < 0 || offset + size > package->fileBytes) return 0;
    if (package->base) {
        std::memcpy(out, package->base + offset, size);
        return 1;
    }
    bkSeekFile(package->handle, int(offset), BSEEK_START);
    return bkReadFromFile(package->handle, out, size) == size;
}

struct StoredHeader {
    int64_t index = 0;
    int64_t tags = 0;
    int32_t tagWords = 0;
};

static StoredHeader ReadHeader(_TBPackageIndex* package, const uint8_t (&bytes)[kPackageHeaderBytes]) {
    Reader in(bytes);
    StoredHeader stored;
    package->packageId = in.U32() & ~1u;
    package->granularity = in.U32();
    // Positions are stored in units of the granularity, which must therefore be read first: 3 with
    // a granularity of 32 means byte 96.
    const auto place = [&] { return int64_t(uint64_t{in.U32()} * package->granularity); };
    package->flags = in.U32() & ~BPACKAGE_STATIC;
    package->files = in.I32();
    stored.index = place();
    stored.tags = place();
    in.Skip(4);
    stored.tagWords = in.I32();
    in.Skip(8);
    package->nameTableOffset = place();
    package->nameTableBytes = package->nameTableOffset ? in.I32() : 0;
    // An absolute seek, because the name table's size is read only when there is a table: the
    // reader stands at 44 or at 48 here.
    in.Seek(56);
    package->build = in.I32();
    return stored;
}

// Subtracts instead of adding, so a huge size can't overflow. In 1000 bytes, offset 990 with size
// 20 fails as only 10 are left, while offset 1000 with size 0 passes. The offset must not be
// negative, which ReadIndex ensures by bounding the granularity.
static bool LiesInside(const _TBPackageIndex* package, int64_t offset, int64_t size) {
    return size >= 0 && offset <= package->fileBytes && size <= package->fileBytes - offset;
}

// Turns entries and tags, which lie as stored in one block, into native ones. False when an entry leads out of the
// package.
static bool ReadEntries(const _TBPackageIndex* package, int32_t tagWords) {
    auto* tags = reinterpret_cast<uint32_t*>(package->index + package->files);
    Reader words(tags, size_t(tagWords) * 4);
    // Each word is read completely before it is overwritten, so the conversion needs no second
    // buffer.
    for (int i = 0; i < tagWords; ++i) tags[i] = words.U32();

    for (int i = 0; i < package->files; ++i) {
        Reader in(package->index + i, kStoredEntryBytes);
        // The fields are gathered in a local entry, because the assignment at the end overwrites
        // the very bytes that the reader reads.
        _TBPackageEntry entry;
        entry.offset = in.U32();
        entry.name = in.CRC();
        entry.length = in.I32();
        entry.nameOffset = in.U32();
        const int32_t tagCount = in.I32();
        // The position is stored in bytes, but tags are counted in words: 12 becomes word 3.
        const uint32_t firstTag = in.U32() / 4;
        if (!LiesInside(package, int64_t(entry.offset) * package->granularity, entry.length)) return false;
        if (package->nameTableBytes && entry.nameOffset >= uint32_t(package->nameTableBytes)) return false;
        if (tagWords) {
            if (tagCount < 0 || int64_t(firstTag) + tagCount > tagWords) return false;
            entry.tags = {tags + firstTag, tagCount};
        }
        package->index[i] = entry;
    }
    return true;
}

// Reads header and index of a package whose file is at hand; logs why it can't. The caller releases the package.
static bool ReadIndex(_TBPackageIndex* package, const char* caller, const char* name) {
    alignas(32) uint8_t bytes[kPackageHeaderBytes];
    const auto refuse = [&](const char* reason) {
        bkPrintf("%s: *** Package '%s' %s ***\n", caller, name, reason);
        return false;
    };
    if (!bReadPackage(package, 0, bytes, sizeof bytes)) return refuse("has no header");
    const StoredHeader stored = ReadHeader(package, bytes);
    if (package->files == 0) {
        bkPrintf("%s: Package is empty! '%s'\n", caller, name);
        return false;
    }
    // A different build is only reported; the package is still used if it passes the checks that
    // follow.
    if (package->build != kPackageBuild)
        bkPrintf(
            "%s%s: *** WARNING : package '%s' from build %d used with build %d (package should be rebuilt) ***\n\n",
            package->base ? "" : "\n", caller, name, package->build, kPackageBuild);

    // A negative count gives a negative size, which LiesInside refuses below; 64 bits keep the
    // products exact.
    const int64_t indexBytes = int64_t(package->files) * kStoredEntryBytes;
    const int64_t tagBytes = int64_t(stored.tagWords) * 4;
    // A granularity up to INT32_MAX times a 32-bit position stays below 2^63, so no offset turns
    // negative in int64_t.
    if (bIsSamePackage(package->packageId, bNULLPackageId) || package->granularity > INT32_MAX ||
        !LiesInside(package, stored.index, indexBytes) || !LiesInside(package, stored.tags, tagBytes) ||
        !LiesInside(package, package->nameTableOffset, package->nameTableBytes))
        return refuse("is damaged");

    // Both parts passed the check against fileBytes, so each is below 2^31 and their sum fits 32
    // bits. The tags follow the last entry directly, where ReadEntries expects them.
    const uint32_t wanted = uint32_t(indexBytes + tagBytes);
    auto* block = static_cast<uint8_t*>(bkHeapAlloc(wanted, BHEAP_KERNEL));
    package->index = reinterpret_cast<_TBPackageEntry*>(block);
    if (!block) {
        const int available = bkHeapFreeSpace();
        bkPrintf("%s: Out of memory for index '%s' (wanted %d bytes)\n", caller, name, wanted);
        bkPrintf("%s: (only %d bytes available: %d more required) ***\n", caller, available,
                 int(wanted) - available);
        return false;
    }
    if (!bReadPackage(package, stored.index, block, int(indexBytes)) ||
        !bReadPackage(package, stored.tags, block + indexBytes, int(tagBytes)))
        return refuse("could not be read");
    return ReadEntries(package, stored.tagWords) || refuse("is damaged");
}

// For a package held whole, the record lies at the start of the image, so freeing the record frees
// the image with it. The index is a block of its own and goes first, while the record that points
// to it still exists; it is freed even when the rest is the caller's.
static void Release(_TBPackageIndex* package) {
    if (package->handle) bkCloseFile(package->handle);
    bkHeapFree(package->index, "index");
    if (!(package->flags & BPACKAGE_STATIC)) bkHeapFree(package, "package");
}

// copy() returns how many characters it took, at most 255, and the terminator goes right behind
// them; a longer path is cut.
static void SetPath(_TBPackageIndex* package, const std::string& path) {
    package->path[path.copy(package->path, sizeof package->path - 1)] = 0;
}

static bool OpenOnDisc(_TBPackageIndex* package, const char* name, const char* fileName) {
    char directory[256];
    if (!bkOpenFileReadOnlyWithSearch(fileName, &package->handle, directory, sizeof directory, 1)) {
        bkPrintf("bkOpenPackage: Could not open file '%s'\n", fileName);
        return false;
    }
    package->fileBytes = bFileLength(package->handle);
    SetPath(package, *directory ? std::string(directory) + "\\" + name : name);
    return ReadIndex(package, "bkOpenPackage", fileName);
}

_TBPackageIndex* bkOpenPackage(const char* name) {
    auto* package = bkHeapNew<_TBPackageIndex>(BHEAP_KERNEL);
    if (!package) {
        const int available = bkHeapFreeSpace();
        bkPrintf("bkOpenPackage: Out of memory '%s' (%d bytes wanted)\n", name, kPackageHeaderBytes);
        bkPrintf("bkOpenPackage: (only %d bytes available: %d more required) ***\n", available,
                 kPackageHeaderBytes - available);
        return nullptr;
    }
    const std::string fileName = bPackageFileName(name);
    if (!OpenOnDisc(package, name, fileName.c_str())) {
        Release(package);
        return nullptr;
    }
    bkLoadFilenameTable(package, fileName.c_str());
    bkPrintf("Opened package '%s' OK (%d files)\n", name, package->files);
    return package;
}

bool bCanHoldPackages(const _TBPackageIndex* outer, const char* fileName) {
    if (!outer->base) return true;
    bkPrintf("bkLoadPackage: *** Package '%s' lies in '%s', which is held whole ***\n", fileName, outer->path);
    return false;
}

_TBPackageIndex* bkLoadPackage(_TBPackageIndex* outer, const char* name, uint8_t* buffer) {
    const std::string fileName = bPackageFileName(name);
    if (outer && !bCanHoldPackages(outer, fileName.c_str())) return nullptr;
    int size = 0;
    uint8_t* image = bkLoadFile(outer, fileName.c_str(), buffer, &size);
    if (!image) {
        bkPrintf("bkLoadPackage: Could not load file '%s'\n", fileName.c_str());
        return nullptr;
    }
    return bFixupPackage(fileName.c_str(), buffer ? kCallersMemory : 0, image, size);
}

// Works on a local record, and only the last step writes it over the image's first 320 bytes, so a
// failed call leaves the caller's buffer unchanged. The image must be aligned to 32 bytes, as the
// record's type demands. A shorter image never gets that far, because reading its header fails.
_TBPackageIndex* bFixupPackage(const char* name, int flags, uint8_t* image, int size) {
    // The record takes the place of the header, but not before that has been read.
    _TBPackageIndex package;
    package.base = image;
    package.fileBytes = size;
    const bool sound = ReadIndex(&package, "bFixupPackage", name);
    package.packageId |= 1;
    if (flags & kCallersMemory) package.flags |= BPACKAGE_STATIC;
    if (!sound) {
        bkHeapFree(package.index, "index");
        if (!(flags & kCallersMemory)) bkHeapFree(image, "package");
        return nullptr;
    }
    SetPath(&package, bWithoutExtension(name));
    bkLoadFilenameTable(&package, name);
    bkPrintf("bFixupPackage: Loaded package '%s' OK (%d files, %s buffer)\n", name, package.files,
             flags & kCallersMemory ? "Static" : "Dynamic");
    return new (image) _TBPackageIndex(package);
}

void bkClosePackage(_TBPackageIndex* package) {
    if (!package) return;
    // Nothing may be freed while a transfer still reads the memory, so this waits, calling
    // bUpdateARAM on each turn.
    while (package->pendingTransfers > 0) {
        bUpdateARAM();
        bkSleep(0, 1);
    }
    // Resources go before the memory they may point into. This also works after
    // bkFreePackageMemory, since the kept record has the same id with bit 0 set.
    if (bIsHeldWhole(package->packageId)) bDeletePackageResources(package->packageId, kAllResourceTypes);
    bkDeleteFilenameTable(package->packageId);
    Release(package);
}

// Swaps the record inside the image for one of its own on the heap, then frees the old memory, or
// just the index when the rest is the caller's. The result is also 1 when nothing was freed: for a
// package on the disc, one not marked releasable, or a full heap. The new record has no files, so
// later searches find nothing. Only *package is switched to it; other copies of the old pointer
// must no longer be used.
int bkFreePackageMemory(_TBPackageIndex** package) {
    _TBPackageIndex* old = *package;
    if (!old) return 1;
    if (old->pendingTransfers > 0) return 0;
    if (!old->base || !(old->flags & BPACKAGE_RELEASABLE)) return 1;
    auto* kept = bkHeapNew<_TBPackageIndex>(BHEAP_KERNEL);
    if (!kept) return 1;

    // The resources stay with the id, and so do the names of their files.
    kept->packageId = old->packageId;
    kept->granularity = old->granularity;
    kept->build = old->build;
    std::memcpy(kept->path, old->path, sizeof kept->path);
    Release(old);
    *package = kept;
    return 1;
}

int bkPackageFileLength(const char* name, int flags) { return bkFileLength(bPackageFileName(name).c_str(), flags); }
int bkPackageFileLength(_TBPackageIndex* package, const char* name, int flags) {
    return bkFileLength(package, bPackageFileName(name).c_str(), flags);
}

// Does no range check: the index must lie from 0 to files - 1.
_TBPackageEntry* bGetPackageIndexEntry(_TBPackageIndex* package, int index) { return package->index + index; }

// A binary search, which needs the entries in ascending order of CRC as stored, since nothing here
// sorts them. With no files the range is empty and the result is NULL.
_TBPackageEntry* bFindIndexFileByCRC(_TBPackageIndex* package, NameCRC name) {
    _TBPackageEntry* end = package->index + package->files;
    _TBPackageEntry* entry = std::lower_bound(package->index, end, name,
                                              [](const _TBPackageEntry& e, NameCRC crc) { return e.name < crc; });
    if (entry != end && entry->name == name) return entry;
    bkPrintf("bkLoadFile: Could not find 0x%08x in package\n", uint32_t(name));
    return nullptr;
}

_TBPackageEntry* bFindIndexFile(_TBPackageIndex* package, const char* name) {
    _TBPackageEntry* entry = bFindIndexFileByCRC(package, bkStringCRC(name));
    if (!entry) bkPrintf("Could not find '%s' in package\n", name);
    return entry;
}

static int GetTags(const _TBPackageEntry* entry, _TBFileTagInfo* tags) {
    // On a miss, *tags stays as it was.
    if (entry) *tags = entry->tags;
    return entry != nullptr;
}

int bkGetPakFileTags(_TBPackageIndex* package, const char* name, _TBFileTagInfo* tags) {
    return GetTags(bFindIndexFile(package, name), tags);
}

int bkGetPakFileTagsByCRC(_TBPackageIndex* package, NameCRC name, _TBFileTagInfo* tags) {
    return GetTags(bFindIndexFileByCRC(package, name), tags);
}

int bkEnumPackageContents(_TBPackageIndex* package, int position, uint32_t tag, NameCRC* name,
                          _TBFileTagInfo* tags) {
    for (; position < package->files; ++position) {
        const _TBPackageEntry& entry = package->index[position];
        if (tag && !bHasTag(entry.tags, tag)) continue;
        *name = entry.name;
        if (tags) *tags = entry.tags;
        // One past the match, so that a match at 0 differs from the end: a hit at index 4 returns
        // 5, where the next call goes on.
        return position + 1;
    }
    return 0;
}
