#include "bDisplay/font.h"

#include <algorithm>
#include <new>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"

constexpr char16_t kFirstUnit = 32;
constexpr char16_t kStandIn = 160;  // drawn for every character that the font lacks
constexpr float kMaxHeight = 1024;

// Every record that is empty becomes the stand-in's.
static void ReadRecords(Reader in, std::span<_TBFontGlyphRecord> records) {
    for (_TBFontGlyphRecord& record : records) {
        record.u = in.I16();
        record.v = in.I16();
        record.width = in.I16();
        record.height = in.I16();
    }
    const _TBFontGlyphRecord standIn = records[kStandIn - kFirstUnit];
    for (_TBFontGlyphRecord& record : records) {
        if (record.width == 0) record = standIn;
    }
}

static _TBFont* ReadFont(std::span<const uint8_t> image) {
    constexpr uint32_t kRecords = 48, kRecordBytes = 8;
    Reader in(image);
    in.Skip(36);
    const uint32_t page = in.U32();
    const float height = in.F32();
    in.Skip(4);
    // The records fill the space between the header and the page: a page at 1840 gives (1840 - 48)
    // / 8 = 224 records, for the codes 32 to 255.
    const uint32_t count = page > kRecords ? (page - kRecords) / kRecordBytes : 0;
    if (count <= kStandIn - kFirstUnit || page > image.size()) return nullptr;
    // Written as a negation so that a NaN is refused too.
    if (!(height >= 1 && height <= kMaxHeight)) return nullptr;

    void* memory = bkHeapAlloc(sizeof(_TBFont) + count * sizeof(_TBFontGlyphRecord), BHEAP_DISPLAY);
    if (!memory) return nullptr;
    auto* font = new (memory) _TBFont;
    auto* records = reinterpret_cast<_TBFontGlyphRecord*>(font + 1);
    ReadRecords(in, {records, count});
    font->height = height;
    font->glyphRecords = records;
    font->glyphCount = int32_t(count);
    if (bReadTextureImage(&font->texture, image.subspan(page))) return font;
    bkHeapFree(font, "font");
    return nullptr;
}

_TBFont* bLoadFontByCRC(_TBPackageIndex* package, NameCRC nameCRC) {
    int length = 0;
    uint8_t* file = bkLoadFileByCRC(package, nameCRC, nullptr, &length);
    if (!file) return nullptr;
    const _TBPackageID packageId = bkGetPackageID(package);
    _TBFont* font = ReadFont({file, size_t(length)});
    if (!font) {
        bkPrintf("bLoadFontByCRC: *** Font 0x%08x is damaged ***\n", uint32_t(nameCRC));
        bkFreeFile(packageId, file);
        return nullptr;
    }
    if (!bIsHeldWhole(packageId)) font->texture.image = file;
    return font;
}

void bDeleteFont(_TBFont* font) {
    // The texture is part of the font's block, so it has to go first.
    bReleaseTexture(&font->texture);
    bkHeapFree(font, "font");
}

const _TBFontGlyphRecord& bGetFontGlyph(const _TBFont* font, char16_t unit) {
    const int record = unit - kFirstUnit;
    return font->glyphRecords[record >= 0 && record < font->glyphCount ? record : kStandIn - kFirstUnit];
}
