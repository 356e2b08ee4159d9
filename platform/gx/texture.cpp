/*
 * Turns textures in console memory into images that can be sampled, and keeps them for as long as
 * they match that memory. FetchTexture makes a Source key from the texture object and the loaded
 * palettes, finds its entry in s_cache and decodes only if a hash of the memory has changed.
 * Stores drop the entries they touch, and an invalidation has the others compared again.
 * StoreTexture goes the other way, from pixels to memory, and puts an RGBA8 copy straight into the
 * cache. Cache, palettes and counters are shared without a lock, so calls must not overlap.
 */
#include "gx/texture.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "gx/texels.h"
#include "gx/workers.h"
#include "service.h"

namespace gx {
namespace {

constexpr int kLargestSize = 1 << (kMaxLevels - 1);
constexpr size_t kCacheBytes = 256 << 20;
constexpr uint64_t kFactor = 0x9E3779B97F4A7C15;  // odd, with its bits well mixed

// A size of 640 by 480 has 10 levels down to 1 by 1; a maxLod of 2.5 rounds up to 3 and leaves
// levels 0 to 3. The inner min keeps a huge maxLod within an int.
int LevelCount(int width, int height, float maxLod) {
    int all = std::bit_width(static_cast<unsigned>(std::max(width, height)));
    return maxLod > 0 ? std::min(all, static_cast<int>(std::ceil(std::min<float>(maxLod, kMaxLevels))) + 1) : 1;
}

size_t LevelBytes(GXTexFmt format, int width, int height, int levels) {
    size_t bytes = 0;
    for (int i = 0; i < levels; i++) bytes += TexelBytes(format, std::max(width >> i, 1), std::max(height >> i, 1));
    return bytes;
}

// ---- decoding ----

// Everything that an image depends on, but for what the memory holds.
struct Source {
    const uint8_t* texels = nullptr;
    GXTexFmt format = GX_TF_I4;
    int width = 0, height = 0, levels = 1;
    const uint8_t* colors = nullptr;  // the palette, where the format has one
    GXTlutFmt colorFormat = GX_TL_RGB565;
    int colorCount = 0;

    size_t Bytes() const { return LevelBytes(format, width, height, levels); }
    size_t ColorBytes() const { return colorCount * sizeof(uint16_t); }
    // Compares addresses and sizes, not the bytes behind them; Hash finds changed contents.
    bool operator==(const Source&) const = default;
};

// Sources with the same texels but another format or palette share a bucket, and operator== tells
// them apart.
struct SourceHash {
    size_t operator()(const Source& source) const { return std::hash<const void*>()(source.texels); }
};

// Holds the palette objects, not their colours, which are read from the caller's memory at each
// Hash and Decode.
std::array<GXTlutObj, GX_TLUT_COUNT> s_palettes;

Source SourceOf(const GXTexObj& texture) {
    Source source;
    source.texels = static_cast<const uint8_t*>(texture.texels);
    source.format = texture.format;
    source.width = texture.width;
    source.height = texture.height;
    if (texture.mipmap) source.levels = LevelCount(texture.width, texture.height, texture.maxLod);
    if (int entries = PaletteEntries(texture.format); entries && texture.tlut < GX_TLUT_COUNT) {
        const GXTlutObj& palette = s_palettes[texture.tlut];
        source.colors = static_cast<const uint8_t*>(palette.colors);
        source.colorFormat = palette.format;
        // Entries beyond those the format can index are neither hashed nor decoded.
        source.colorCount = palette.colors ? std::min<int>(palette.entries, entries) : 0;
    }
    return source;
}

int RoundToTiles(int texels) { return (texels + kLargestTile - 1) / kLargestTile * kLargestTile; }

// The start of each level's texels comes back beside the image, for writing.
struct NewImage {
    std::shared_ptr<TextureImage> image = std::make_shared<TextureImage>();
    uint32_t* texels[kMaxLevels] = {};
};

// All starts are found first, because one block of memory holds all levels. The added texel makes
// room for the repeated column and row: a width of 63 gets a stride of 64, a width of 64 one of
// 72. The memory is not cleared, so the caller has to fill it.
NewImage MakeImage(int width, int height, int levels) {
    NewImage made;
    TextureImage& image = *made.image;
    size_t starts[kMaxLevels], count = 0;
    for (int i = 0; i < levels; i++) {
        int levelWidth = std::max(width >> i, 1), levelHeight = std::max(height >> i, 1);
        image.levels[i] = {nullptr, levelWidth, levelHeight, RoundToTiles(levelWidth + 1)};
        starts[i] = count;
        count += static_cast<size_t>(image.levels[i].stride) * RoundToTiles(levelHeight + 1);
    }
    image.levelCount = levels;
    image.memory = std::make_unique_for_overwrite<uint32_t[]>(count);
    for (int i = 0; i < levels; i++) image.levels[i].texels = made.texels[i] = image.memory.get() + starts[i];
    return made;
}

// The column goes first: the row copy takes width + 1 texels and so brings the corner along. Must
// run after the texels are written, since whole decoded tiles can cover the same places.
void RepeatFirstTexels(const TextureLevel& level, uint32_t* texels) {
    for (int y = 0; y < level.height; y++) texels[y * level.stride + level.width] = texels[y * level.stride];
    std::copy_n(texels, level.width + 1, texels + level.height * level.stride);
}

std::shared_ptr<const TextureImage> Decode(const Source& source) {
    std::array<uint32_t, 256> palette{};
    DecodePalette(source.colorFormat, source.colors, source.colorCount, palette.data());
    NewImage made = MakeImage(source.width, source.height, source.levels);
    const uint8_t* stored = source.texels;
    for (int i = 0; i < source.levels; i++) {
        const TextureLevel& level = made.image->levels[i];
        DecodeTexels(source.format, stored, level.width, level.height, palette.data(), made.texels[i],
                     level.stride);
        RepeatFirstTexels(level, made.texels[i]);
        // The levels lie one after another, each in whole tiles.
        stored += TexelBytes(source.format, level.width, level.height);
    }
    return made.image;
}

// Eight sums, so that the processor can work on them side by side.
struct Sums {
    uint64_t values[8];

    void Add(const uint8_t* data) {
        uint64_t block[8];
        std::memcpy(block, data, sizeof block);
        for (int i = 0; i < 8; i++) {
            // Multiplying carries a change only to higher bits, and the shift brings it back down
            // for the next round. Both steps can be undone, so a single changed word always
            // changes its sum.
            values[i] = (values[i] ^ block[i]) * kFactor;
            values[i] ^= values[i] >> 32;
        }
    }
};

// The rest is padded with zeros and added even when empty: 100 bytes make one full block, then 36
// bytes and 28 zeros. The length goes in as well because the padding alone would not show where
// the data ended.
uint64_t Hash(const uint8_t* data, size_t bytes, uint64_t seed) {
    Sums sums;
    std::fill_n(sums.values, 8, seed);
    size_t at = 0;
    for (; at + sizeof sums <= bytes; at += sizeof sums) sums.Add(data + at);
    uint8_t rest[sizeof sums] = {};
    std::copy_n(data + at, bytes - at, rest);
    sums.Add(rest);
    uint64_t hash = bytes;
    for (uint64_t value : sums.values) hash = (std::rotl(hash, 23) ^ value) * kFactor;
    return hash;
}

// The hash of the texels seeds that of the palette, so one number covers both.
uint64_t Hash(const Source& source) {
    return Hash(source.colors, source.ColorBytes(), Hash(source.texels, source.Bytes(), 0));
}

// ---- the cache ----

struct Cached {
    std::shared_ptr<const TextureImage> image;
    uint64_t hash = 0;      // of the memory it was decoded from; 0 when that was not looked at
    uint32_t lookedAt = 0;  // the invalidation after which the memory was compared last
};

std::unordered_map<Source, Cached, SourceHash> s_cache;
size_t s_bytes = 0;  // decoded, of everything in the cache
uint32_t s_invalidations = 0;
uint32_t s_version = 0;

// How many cached sources touch a page of memory. Most stores are of vertices, and end here.
std::array<uint16_t, 1 << 14> s_pages;

// The counters repeat after 16384 pages of 4 KB, or 64 MB. Addresses that share one only cost a
// needless search. Two bytes from 0x1FFF touch pages 1 and 2. An empty range has to return early,
// as its last byte would lie before its first.
template <typename Visit>
void VisitPages(const void* start, size_t bytes, Visit visit) {
    if (!bytes) return;
    auto first = reinterpret_cast<uintptr_t>(start);
    for (uintptr_t page = first >> 12; page <= (first + bytes - 1) >> 12; page++)
        visit(s_pages[page % s_pages.size()]);
}

// Each source is counted once with 1 and once with -1, over the same pages, or its counters would
// not return to their former values.
void CountPages(const Source& source, int step) {
    auto count = [&](uint16_t& users) { users = static_cast<uint16_t>(users + step); };
    VisitPages(source.texels, source.Bytes(), count);
    VisitPages(source.colors, source.ColorBytes(), count);
}

// An estimate without padding, where smaller levels add a third: 64 by 64 gives 16384 bytes, or
// 21845 with levels. It depends on the key alone, so Forget takes off exactly what Remember added.
size_t DecodedBytes(const Source& source) {
    return sizeof(uint32_t) * source.width * source.height * (source.levels > 1 ? 4 : 3) / 3;
}

template <typename Which>
void Forget(Which which) {
    for (auto at = s_cache.begin(); at != s_cache.end();) {
        if (!which(at->first, at->second)) {
            ++at;
            continue;
        }
        // The key is still needed here, so this comes before the erase. An image in use elsewhere
        // lives on through its other references.
        CountPages(at->first, -1);
        s_bytes -= DecodedBytes(at->first);
        at = s_cache.erase(at);
        s_version++;
    }
}

// A new entry has no image, and the caller must supply one. Over the limit, entries not looked at
// since the last invalidation go; the others stay, so the total can exceed kCacheBytes. Room is
// made before the insertion, or the new entry, whose lookedAt is 0, could be dropped too.
Cached& Remember(const Source& source) {
    if (auto at = s_cache.find(source); at != s_cache.end()) return at->second;
    if (s_bytes + DecodedBytes(source) > kCacheBytes)
        Forget([](const Source&, const Cached& cached) { return cached.lookedAt != s_invalidations; });
    s_bytes += DecodedBytes(source);
    CountPages(source, 1);
    return s_cache[source];
}

void ForgetStored(const void* start, uint32_t bytes) {
    bool watched = false;
    VisitPages(start, bytes, [&](uint16_t users) { watched |= users != 0; });
    if (!watched) return;
    auto from = static_cast<const uint8_t*>(start), to = from + bytes;
    // The ranges are half open: a store that ends where the texels begin leaves them alone. A
    // source without a palette has a null range of no bytes, which overlaps nothing.
    auto overlaps = [&](const uint8_t* data, size_t size) { return data < to && from < data + size; };
    Forget([&](const Source& source, const Cached&) {
        return overlaps(source.texels, source.Bytes()) || overlaps(source.colors, source.ColorBytes());
    });
}

// The images of the last copies. Pictures are copied again and again: one that nobody draws any more is written
// anew, which spares the system the clearing of new memory.
std::array<NewImage, 4> s_copies;
size_t s_nextCopy = 0;

// A count of 1 means that neither the cache nor a drawing holds the image. Unused slots have size
// 0 and match no copy. If nothing fits, the slots are replaced in turn.
const NewImage& ImageForCopy(int width, int height) {
    for (const NewImage& copy : s_copies) {
        const TextureLevel& level = copy.image->levels[0];
        if (copy.image.use_count() > 1 || level.width != width || level.height != height) continue;
        std::atomic_thread_fence(std::memory_order_acquire);  // after the last look at it
        return copy;
    }
    return s_copies[s_nextCopy++ % s_copies.size()] = MakeImage(width, height, 1);
}

void Start() {
    // Going through Forget also brings the page counters and s_bytes back to 0.
    Forget([](const Source&, const Cached&) { return true; });
    s_palettes = {};
    s_copies = {};
}

// A row keeps its number on both sides, so bands can run at the same time without sharing rows.
void CopyRows(const PixelRectangle& source, int from, int to, int width, uint32_t* out, int stride) {
    for (int y = from; y < to; y++) std::copy_n(source.pixels + y * source.stride, width, out + y * stride);
}

// The fields left alone match what SourceOf gives for a texture without mipmaps or palette, so
// FetchTexture finds this entry. The hash stays 0, so the first fetch after an invalidation
// normally decodes from memory again.
void Keep(const void* texels, int width, int height, const NewImage& copy) {
    RepeatFirstTexels(copy.image->levels[0], copy.texels[0]);
    Source source;
    source.texels = static_cast<const uint8_t*>(texels);
    source.format = GX_TF_RGBA8;
    source.width = width;
    source.height = height;
    Remember(source) = {.image = copy.image, .lookedAt = s_invalidations};
    s_version++;
}

const Device s_device{{.start = Start, .stored = ForgetStored}};

}  // namespace

std::shared_ptr<const TextureImage> FetchTexture(const GXTexObj& texture) {
    if (!texture.texels || !texture.width || !texture.height) return nullptr;
    // The size limit also bounds the levels: 1024 gives 11, as many as an image has room for.
    if (texture.width > kLargestSize || texture.height > kLargestSize || !TexelBytes(texture.format, 1, 1))
        return nullptr;
    Source source = SourceOf(texture);
    Cached& cached = Remember(source);
    // Until the next invalidation the memory is not read again; reported stores have already
    // removed the entries they touch.
    if (cached.image && cached.lookedAt == s_invalidations) return cached.image;
    uint64_t hash = Hash(source);
    // A changed texture gets a new image instead of being written over, since a drawing may still
    // hold the old one.
    if (!cached.image || hash != cached.hash) cached.image = Decode(source);
    cached.hash = hash;
    cached.lookedAt = s_invalidations;
    return cached.image;
}

uint32_t TextureVersion() { return s_version; }

void StoreTexture(void* texels, int width, int height, GXTexFmt format, const PixelRectangle& source) {
    if (!texels || width <= 0 || height <= 0 || width > kLargestSize || height > kLargestSize) return;
    if (source.width < width || source.height < height) {
        // What the rectangle does not cover becomes 0: 480 rows from a rectangle of 448 end in 32
        // rows of zeros. The second call has a rectangle of full size and does not come here
        // again.
        std::vector<uint32_t> whole(static_cast<size_t>(width) * height);
        CopyRows(source, 0, std::min(source.height, height), std::min(source.width, width), whole.data(), width);
        return StoreTexture(texels, width, height, format, {whole.data(), width, height, width});
    }
    // Comes before ImageForCopy: dropping the old entry ends the cache's hold on its image, which
    // can then be written anew.
    ForgetStored(texels, static_cast<uint32_t>(TexelBytes(format, width, height)));
    // A copy is mostly drawn at once, and its pixels are its texels already.
    const bool kept = format == GX_TF_RGBA8;
    const NewImage copy = kept ? ImageForCopy(width, height) : NewImage{};
    // Bands start at multiples of 8 rows, where a row of tiles begins, so the size of the rows
    // above is the band's offset in memory.
    RunInBands(height, width, [&](int from, int to) {
        EncodeTexels(format, source.pixels + from * source.stride, source.stride, width, to - from,
                     static_cast<uint8_t*>(texels) + TexelBytes(format, width, from));
        if (kept) CopyRows(source, from, to, width, copy.texels[0], copy.image->levels[0].stride);
    });
    if (kept) Keep(texels, width, height, copy);
}

}  // namespace gx

// ---- the console's calls ----

void GXInitTexObj(GXTexObj* texture, const void* texels, uint16_t width, uint16_t height, GXTexFmt format,
                  GXTexWrapMode wrapS, GXTexWrapMode wrapT, bool mipmap) {
    *texture = {};
    texture->texels = texels;
    texture->width = width;
    texture->height = height;
    texture->format = format;
    texture->wrapS = wrapS;
    texture->wrapT = wrapT;
    texture->mipmap = mipmap;
    if (!mipmap) return;
    texture->minFilter = GX_LIN_MIP_LIN;
    texture->maxLod = gx::kMaxLevels - 1;
}

void GXInitTexObjCI(GXTexObj* texture, const void* texels, uint16_t width, uint16_t height, GXTexFmt format,
                    GXTexWrapMode wrapS, GXTexWrapMode wrapT, bool mipmap, uint32_t tlut) {
    GXInitTexObj(texture, texels, width, height, format, wrapS, wrapT, mipmap);
    // Only the number is kept; the palette loaded there is looked up at each fetch.
    texture->tlut = tlut;
}

void GXInitTexObjLOD(GXTexObj* texture, GXTexFilter minFilter, GXTexFilter magFilter, float minLod, float maxLod,
                     float lodBias, bool, bool, GXAnisotropy) {
    texture->minFilter = minFilter;
    texture->magFilter = magFilter;
    texture->minLod = minLod;
    texture->maxLod = maxLod;
    texture->lodBias = lodBias;
}

GXTexWrapMode GXGetTexObjWrapS(const GXTexObj* texture) { return texture->wrapS; }
GXTexWrapMode GXGetTexObjWrapT(const GXTexObj* texture) { return texture->wrapT; }

void GXInitTlutObj(GXTlutObj* palette, const void* colors, GXTlutFmt format, uint16_t entries) {
    *palette = {colors, format, entries};
}

void GXLoadTlut(const GXTlutObj* palette, uint32_t tlut) {
    if (tlut >= GX_TLUT_COUNT) return;
    gx::s_palettes[tlut] = *palette;
    gx::s_version++;
}

// Drops no image: each is compared with its memory when it is next fetched.
void GXInvalidateTexAll() {
    gx::s_invalidations++;
    gx::s_version++;
}

uint32_t GXGetTexBufferSize(uint16_t width, uint16_t height, GXTexFmt format, bool mipmap, uint8_t maxLod) {
    // A maxLod of 3 counts 4 levels, one of 0 only the first.
    int levels = mipmap ? gx::LevelCount(width, height, maxLod) : 1;
    return static_cast<uint32_t>(gx::LevelBytes(format, width, height, levels));
}
