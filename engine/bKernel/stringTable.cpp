/*
 * Turns a stored string table into one heap block and serves the speech samples of its entries.
 * bLoadStringTableByCRC reads the image twice: MeasureTable checks the entries and adds up their
 * space, then BuildTable copies them with the same ReadEntry and relies on those checks. The image
 * is freed afterwards, so the table must hold no pointer into it.
 */
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"
#include "bKernel/text.h"
#include "bSound/sample.h"

constexpr size_t kEntriesOffset = 48;
constexpr size_t kEntryBytes = 16;

static constexpr const char* kLanguageCodes[] = {"uk", "f",   "d", "e",  "it", "nl",
                                                 "sw", "fin", "n", "dk", "us", "jp"};
static_assert(std::size(kLanguageCodes) == BLANG_COUNT);

// Carries the CRC of the plain name on over "." and the language code, which gives the CRC of the
// full file name without needing its text. bLanguage must be below BLANG_COUNT.
NameCRC bkFixStringTableCRC(NameCRC name) {
    const char* code = kLanguageCodes[bLanguage];
    return bkCRC32(code, int(std::strlen(code)), bkCRC32(".", 1, name));
}

struct StoredEntry {
    Reader text;
    int32_t length;
    const char* sampleName;
};

// The next entry, or one with a failed text when it leads out of the image.
static StoredEntry ReadEntry(Reader& in) {
    Reader text = in.At(in.U32());
    const int32_t length = in.I32();
    const uint32_t nameOffset = in.U32();
    in.Skip(4);
    const char* name = nameOffset ? in.TextAt(nameOffset) : nullptr;
    // The text reader carries the failure of the sample name as well; a skip past its end sets it.
    if (!text.Fits(length, 2) || (nameOffset && !name)) text.Skip(text.Size() + 1);
    return {text, length, name};
}

struct Measure {
    bool sound = false;
    int32_t count = 0;
    int64_t units = 0;
    int64_t letters = 0;
    int64_t Bytes() const {
        // Worked in 64 bits so that BuildTable can refuse a sum above INT32_MAX. Texts of 5 and 3
        // units and one sample name of 4 letters take (6 + 4) * 2 + 5 = 25 bytes beside the table
        // and its two entries.
        return int64_t(sizeof(_TBStringTable)) + count * int64_t(sizeof(_TBStringEntry)) + units * 2 + letters;
    }
};

static Measure MeasureTable(Reader in) {
    Measure measure;
    in.Seek(36);
    measure.count = in.I32();
    in.Seek(kEntriesOffset);
    if (!in.Fits(measure.count, kEntryBytes)) return measure;
    for (int i = 0; i < measure.count; ++i) {
        const StoredEntry entry = ReadEntry(in);
        if (entry.text.Failed()) return measure;
        measure.units += entry.length + 1;
        if (entry.sampleName) measure.letters += int64_t(std::strlen(entry.sampleName)) + 1;
    }
    measure.sound = true;
    return measure;
}

// Table, entries, texts and sample names go into one block, in this order.
static _TBStringTable* BuildTable(Reader in, const Measure& measure) {
    void* block = measure.Bytes() <= INT32_MAX ? bkHeapAlloc(uint32_t(measure.Bytes()), BHEAP_DATA) : nullptr;
    if (!block) return nullptr;
    auto* table = new (block) _TBStringTable;
    auto* entries = reinterpret_cast<_TBStringEntry*>(table + 1);
    auto* units = reinterpret_cast<char16_t*>(entries + measure.count);
    // Letters come last: they need no alignment, and placed earlier they could leave the units at
    // an odd address.
    auto* letters = reinterpret_cast<char*>(units + measure.units);

    in.Seek(kEntriesOffset);
    for (int i = 0; i < measure.count; ++i) {
        StoredEntry stored = ReadEntry(in);
        const char* sampleName = nullptr;
        if (stored.sampleName) {
            sampleName = letters;
            letters = std::strcpy(letters, stored.sampleName) + std::strlen(stored.sampleName) + 1;
        }
        // Takes the start of the text before the loop below moves units on.
        new (entries + i) _TBStringEntry{units, stored.length, sampleName};
        for (int32_t unit = 0; unit < stored.length; ++unit) *units++ = stored.text.U16();
        *units++ = 0;
    }
    table->entries = entries;
    table->count = measure.count;
    return table;
}

// Returns NULL for a file that did not load, a damaged table or a lack of memory; the image is
// freed in the last two cases as well.
_TBStringTable* bLoadStringTableByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    uint8_t* image = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!image) return nullptr;
    const Reader in(image, length);
    const Measure measure = MeasureTable(in);
    _TBStringTable* table = measure.sound ? BuildTable(in, measure) : nullptr;
    if (!measure.sound) bkPrintf("bLoadStringTableByCRC: *** String table 0x%08x is damaged ***\n", uint32_t(name));
    bkFreeFile(package->packageId, image);
    return table;
}

// One free is enough, as entries, texts and sample names share the table's block.
void bDeleteStringTable(_TBStringTable* table) { bkHeapFree(table, "string table"); }

static const char* SampleName(const _TBStringTable* table, int index) {
    return index >= 0 && index < table->count ? table->entries[index].sampleName : nullptr;
}

_TBSample* bkGetStringSample(const _TBStringTable* table, int index) {
    const char* name = SampleName(table, index);
    if (!name) return nullptr;
    return static_cast<_TBSample*>(bLoadResource(nullptr, name, BRES_SAMPLE, kDefaultResourceGroup));
}

void bkGetStringSampleFileName(const _TBStringTable* table, int index, char* out, int size) {
    const char* name = SampleName(table, index);
    std::snprintf(out, size, "%s", name ? name : "");
}
