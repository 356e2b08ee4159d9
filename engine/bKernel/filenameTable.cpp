/*
 * Turns the CRC of a file name in a package back into its text. Tables stand in a linked list that
 * begins at filenameTable, at most one for a package id, with a count of references. Loading a
 * listed package only adds a reference; deleting takes one away, and the last one frees the table.
 * Lookups walk the list from the oldest table and return pointers into its block, which end with
 * the table.
 */
#include <cstdio>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/package.h"

struct NamedFile {
    NameCRC name;
    uint32_t offset;
};

// One heap block: this, the files in index order, then the texts.
struct FilenameTable {
    FilenameTable* next = nullptr;
    _TBPackageID packageId = 0;
    int32_t references = 1;
    char fileName[256] = "";
    int32_t files = 0;

    NamedFile* Files() { return reinterpret_cast<NamedFile*>(this + 1); }
    char* Texts() { return reinterpret_cast<char*>(Files() + files); }
};

static FilenameTable* filenameTable = nullptr;  // the oldest

static bool IsEvery(_TBPackageID id) { return bIsSamePackage(id, bNULLPackageId); }

// The link that leads to the table, or the empty one at the end.
static FilenameTable** FindLink(_TBPackageID id) {
    // Giving back the link and not the table lets one walk serve appending and removal, with no
    // special case for the first table.
    FilenameTable** link = &filenameTable;
    while (*link && !bIsSamePackage((*link)->packageId, id)) link = &(*link)->next;
    return link;
}

int bkLoadFilenameTable(_TBPackageIndex* package, const char* fileName) {
    // A package that is already listed gains a reference here and still gets 0; only a newly read
    // table gives 1.
    if (package->nameTableBytes == 0 || bkFilenameTableAddRef(package->packageId)) return 0;

    const uint32_t size = sizeof(FilenameTable) + package->files * sizeof(NamedFile) + package->nameTableBytes + 1;
    void* memory = bkHeapAllocEx(size, __FILE__, __LINE__, BHEAP_DATA, bHeapGroup("Filename Table"));
    if (!memory) {
        bkPrintf("bkLoadFilenameTable: Out of memory!\n");
        return 0;
    }
    auto* table = new (memory) FilenameTable;
    table->packageId = package->packageId;
    table->files = package->files;
    std::snprintf(table->fileName, sizeof table->fileName, "%s", fileName);
    for (int i = 0; i < table->files; ++i)
        table->Files()[i] = {package->index[i].name, package->index[i].nameOffset};
    // The extra byte of the block ends the last text even when the package's bytes do not.
    table->Texts()[package->nameTableBytes] = 0;
    if (!bReadPackage(package, package->nameTableOffset, table->Texts(), package->nameTableBytes)) {
        bkPrintf("bkLoadFilenameTable: *** Could not read the names of '%s' ***\n", fileName);
        bkHeapFree(table);
        return 0;
    }
    *FindLink(package->packageId) = table;
    return 1;
}

int bkFilenameTableAddRef(_TBPackageID id) {
    FilenameTable* table = *FindLink(id);
    return table ? ++table->references : 0;
}

static void Unlink(FilenameTable** link) {
    FilenameTable* table = *link;
    *link = table->next;
    bkHeapFree(table);
}

int bkDeleteFilenameTable(_TBPackageID id) {
    // The null id empties the list, whatever the counts are.
    if (IsEvery(id)) {
        while (filenameTable) Unlink(&filenameTable);
        return 0;
    }
    FilenameTable** link = FindLink(id);
    if (!*link) return -1;
    const int references = --(*link)->references;
    if (references == 0) Unlink(link);
    return references;
}

const char* bkFindFilenameByCRC(_TBPackageID id, NameCRC name) {
    for (FilenameTable* table = filenameTable; table; table = table->next) {
        if (!IsEvery(id) && !bIsSamePackage(table->packageId, id)) continue;
        // An empty CRC asks for the file name that was given at loading.
        if (name == NameCRC{}) return table->fileName;
        for (int i = 0; i < table->files; ++i)
            if (table->Files()[i].name == name) return table->Texts() + table->Files()[i].offset;
    }
    return nullptr;
}
