/*
 * Loads or creates textures, binds them to the graphics processor's texture stages, and lets
 * callers change their texels, frames and scrolling. A loaded texture points into its file instead
 * of copying it; its image field is set only when the texture itself must free the memory. Binding
 * goes through bSetTexture to Bind or Unbind, which compare the request with the stage's record in
 * bRenderState and skip settings that still hold. Changes of texels or of the shown frame raise
 * the version, which makes the next bind upload again. bTextureInit brings record and hardware to
 * a common starting state.
 */
#include "bDisplay/texture.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

#include "bActor/actor.h"
#include "bActor/light.h"
#include "bActor/stages.h"
#include "bDisplay/display.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reader.h"
#include "bMaths/matrix.h"
#include "console/os.h"

constexpr int kMaxTextureSize = 1024;

struct FormatRow {
    GXTexFmt format;
    int bitsPerPixel;
    // 0 marks a format without a palette; loading, uploading and unlocking depend on it.
    int paletteEntries = 0;
    GXTlutFmt paletteFormat = {};
};

// Indexed by format minus BTEXFORMAT_RGBA8, so the rows must keep the order of the enum. The
// assertion below checks only their number.
constexpr FormatRow kFormats[] = {
    {GX_TF_RGBA8, 32},                 // BTEXFORMAT_RGBA8
    {GX_TF_RGB5A3, 16},                // BTEXFORMAT_RGB5A3
    {GX_TF_C8, 8, 256, GX_TL_RGB565},  // BTEXFORMAT_C8_RGB565
    {GX_TF_C8, 8, 256, GX_TL_RGB5A3},  // BTEXFORMAT_C8_RGB5A3
    {GX_TF_C4, 4, 16, GX_TL_RGB565},   // BTEXFORMAT_C4_RGB565
    {GX_TF_C4, 4, 16, GX_TL_RGB5A3},   // BTEXFORMAT_C4_RGB5A3
    {GX_TF_CMPR, 4},                   // BTEXFORMAT_CMPR
    {GX_TF_I4, 4},                     // BTEXFORMAT_I4
    {GX_TF_RGB565, 16},                // BTEXFORMAT_RGB565
};
static_assert(std::size(kFormats) == BTEXFORMAT_RGB565 - BTEXFORMAT_RGBA8 + 1);

static const FormatRow* FindFormat(int format) {
    // A format below the first wraps to a large unsigned number, so one comparison refuses both
    // sides of the range.
    const unsigned row = format - BTEXFORMAT_RGBA8;
    return row < std::size(kFormats) ? &kFormats[row] : nullptr;
}

static int Levels(const _TBTexture* texture) { return std::max<int>(texture->mipLevels, 1); }

static uint32_t FrameBytes(const _TBTexture* texture, const FormatRow& row) {
    // Frames lie this far apart. 4096 pixels of 4 bits take 2048 bytes.
    return uint64_t(texture->pixelsPerFrame) * row.bitsPerPixel / 8;
}

// What the graphics processor reads of one frame.
static uint32_t ReadBytes(const _TBTexture* texture, const FormatRow& row) {
    const int levels = Levels(texture);
    return GXGetTexBufferSize(texture->width, texture->height, row.format, levels > 1, levels - 1);
}

// Of all frames. Tiles may reach beyond the pixels of the last one.
static uint64_t PixelBytes(const _TBTexture* texture, const FormatRow& row) {
    const uint32_t frame = FrameBytes(texture, row);
    // Three I4 frames of 4 by 4 pixels, stored without padding, take 8 bytes each, but the last is
    // read as a whole 32-byte tile: 2 * 8 + 32 = 48 bytes.
    return uint64_t(texture->frames - 1) * frame + std::max(frame, ReadBytes(texture, row));
}

static uint32_t PaletteBytes(const FormatRow& row) { return row.paletteEntries * 2; }

// ---- Loading and deleting

static bool HasSoundSizes(const _TBTexture* texture) {
    // Other code relies on frames being above 0: bdSetTextureFrame divides by it and PixelBytes
    // takes 1 off. A side of 1024 halves down to 1 in 11 levels.
    return texture->width > 0 && texture->width <= kMaxTextureSize && texture->height > 0 &&
           texture->height <= kMaxTextureSize && Levels(texture) <= 11 && texture->frames > 0 &&
           texture->pixelsPerFrame >= 0;
}

// The texels that an offset leads to, NULL for offset 0. Sets sound to false when they don't lie within the image.
static const uint8_t* At(const Reader& image, uint32_t offset, uint64_t size, bool& sound) {
    if (offset == 0) return nullptr;
    const uint8_t* data = image.At(offset).Bytes(size).data();
    if (!data) sound = false;
    return data;
}

// Fills the handle from a texture file in memory and keeps pointers into it, so the file must stay
// there as long as the texture uses them. Returns 0 for damaged data. An unknown format is logged
// and accepted without setting the pixels; Upload and bdLockTexture refuse such a texture later.
int bReadTextureImage(_TBTexture* texture, std::span<const uint8_t> image) {
    constexpr size_t kHeadBytes = 32;
    Reader in(image);
    in.Skip(kHeadBytes);
    texture->width = in.I32();
    texture->height = in.I32();
    texture->format = EBTextureFormat(in.I32());
    texture->flags = in.U16();
    texture->mipLevels = in.U8();
    texture->frames = in.U8();
    texture->totalTime = in.I32();
    texture->blendMode = in.U8();
    in.Skip(3);
    texture->pixelsPerFrame = in.I32();
    in.Skip(4 + 32 + 12);
    const uint32_t palette = in.U32(), pixels = in.U32(), durations = in.U32();
    in.Skip(16);
    texture->scrollU = in.F32();
    texture->scrollV = in.F32();
    if (in.Failed() || !HasSoundSizes(texture)) return 0;

    const FormatRow* row = FindFormat(texture->format);
    if (!row) {
        bkPrintf("Unsupported Texture format: %d\n", texture->format);
        return 1;
    }
    // Pixels are required, and so is a palette where the format has one. Durations are optional:
    // without them bdGetTextureFrameByTime stays at the current frame.
    bool sound = pixels != 0 && (palette != 0 || row->paletteEntries == 0);
    texture->pixels = At(in, pixels, PixelBytes(texture, *row), sound);
    texture->palette = At(in, palette, PaletteBytes(*row), sound);
    texture->durations = At(in, durations, texture->frames * sizeof(int32_t), sound);
    DCStoreRange(image.data(), image.size());  // another texture may have been drawn from this memory
    return sound;
}

_TBTexture* bLoadTextureByCRC(_TBPackageIndex* package, NameCRC nameCRC) {
    int length = 0;
    uint8_t* file = bkLoadFileByCRC(package, nameCRC, nullptr, &length);
    if (!file) {
        bkPrintf("failed\n");
        return nullptr;
    }
    const _TBPackageID packageId = bkGetPackageID(package);
    auto* texture = bkHeapNew<_TBTexture>(BHEAP_DISPLAY);
    if (texture && bReadTextureImage(texture, {file, size_t(length)})) {
        // The memory of a package that is held whole is not the texture's to free, so image stays
        // unset and bReleaseTexture leaves it alone. Otherwise the texture takes over the file.
        if (!bIsHeldWhole(packageId)) texture->image = file;
        return texture;
    }
    if (texture) bkPrintf("bLoadTextureByCRC: *** Texture 0x%08x is damaged ***\n", uint32_t(nameCRC));
    // Handle and file are separate allocations, so each is given back. A failed allocation of the
    // handle ends here too, without the message.
    bkHeapFree(texture, "handle");
    bkFreeFile(packageId, file);
    return nullptr;
}

static void Unbind(int stage, uint32_t channel, int force);

void bReleaseTexture(_TBTexture* texture) {
    // The order matters: the stages let go of the texture, then the processor finishes what is
    // queued, and only then is the memory freed. Without a command queue the hardware steps are
    // left out.
    if (bDisplayInfo.fifoQueue) {
        for (int stage = 0; stage < kTextureStages; ++stage) {
            if (bRenderState.stage[stage].texture != texture) continue;
            Unbind(stage, bMainColourChannel, 0);  // also where the stage is off and ignores binds
            bRenderState.stage[stage].texture = nullptr;
        }
        bBlockUntilIdle();
    }
    if (texture->image) bkHeapFree(texture->image, "image");
    texture->image = nullptr;
}

void bDeleteTexture(_TBTexture* texture) {
    bForgetTexture(texture);
    bReleaseTexture(texture);
    bkHeapFree(texture, "handle");
}

void* bAllocatePixels(uint32_t bytes) {
    void* pixels = bkHeapCalloc(bytes, 0, BHEAP_DISPLAY);
    if (pixels) DCStoreRange(pixels, bytes);  // another texture may have been drawn from this memory
    return pixels;
}

_TBTexture* bdCreateTexture(int width, int height, int mipLevels, int frames, uint32_t flags) {
    // Built on the stack, so that a refused size or a failed pixel allocation leaves no handle to
    // clean up. The heap handle comes last; if that fails, the pixels are freed.
    _TBTexture texture;
    texture.width = width;
    texture.height = height;
    texture.format = BTEXFORMAT_RGBA8;
    texture.flags = flags;
    texture.mipLevels = std::max(mipLevels, 1);
    texture.frames = std::max(frames, 1);
    if (!HasSoundSizes(&texture)) return nullptr;
    // RGBA8 has 4 bytes per pixel. Taking the count from the buffer size includes the padding to
    // whole tiles: a 2 by 2 texture is read as one 64-byte tile and counts as 16 pixels.
    texture.pixelsPerFrame = ReadBytes(&texture, kFormats[0]) / 4;

    const uint32_t size = FrameBytes(&texture, kFormats[0]) * texture.frames;
    texture.image = bAllocatePixels(size);
    if (!texture.image) return nullptr;
    texture.pixels = static_cast<uint8_t*>(texture.image);

    auto* created = bkHeapNew<_TBTexture>(BHEAP_DISPLAY);
    if (created)
        *created = texture;
    else
        bkHeapFree(texture.image, "image");
    return created;
}

// ---- Stages

static void ShowVertexColour() { bSetStageColour(0, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_RASC); }

int bTextureInit() {
    for (int stage = 0; stage < kStages; ++stage) {
        bDisableTextureGeneration(stage);
        _TBTextureStage& s = bRenderState.stage[stage];
        // Clears what is on record about the bound texture and its upload, so the next bind sends
        // everything. Whether the stage is enabled and how it wraps survive the reset.
        const _TBTextureStage old = std::exchange(s, {});
        s.enabled = old.enabled;
        s.wrap = old.wrap;
        s.coordinate = stage;
        GXSetTevKColorSel(stage, GX_TEV_KCSEL_K1);
        // Gives GX_CA_KONST the value 1, which bSetAlphaEnable uses for opaque output.
        GXSetTevKAlphaSel(stage, GX_TEV_KASEL_1);
    }
    GXSetTevKColor(GX_KCOLOR1, GXColor{255, 255, 255, 255});
    GXSetTevOrder(0, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, GX_COLOR0A0);
    ShowVertexColour();
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA);
    GXSetNumTexGens(1);
    GXSetNumTevStages(1);
    return 1;
}

void bTextureShutdown() { bDeleteResourceGroup(1u << BRES_TEXTURE, kAnyResourceGroup); }

// Chooses the alpha formula by whether there is a texture and whether blending is on. The doubled
// forms let a vertex alpha of 128 stand for about 1, so a texture alpha of 200 comes out at about
// 200. Stages that are off or whose alpha is not managed here are left alone.
void bSetAlphaEnable(int stage, const _TBTexture* texture, uint32_t blending) {
    const _TBTextureStage& s = bRenderState.stage[stage];
    if (!s.enabled || !s.alphaManaged) return;
    if (texture && blending)
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_TEXA, GX_CA_RASA, GX_CA_ZERO, GX_TEV_ADD, GX_CS_SCALE_2);
    else if (texture)  // solid where there is any alpha; the alpha test cuts out the rest
        bSetStageAlpha(stage, GX_CA_TEXA, GX_CA_ZERO, GX_CA_KONST, GX_CA_ZERO, GX_TEV_COMP_A8_GT);
    else if (blending)
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA, GX_TEV_ADD, GX_CS_SCALE_2);
    else
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_KONST);
}

static void Upload(int stage, const _TBTexture* texture, uint32_t filter, uint32_t wrap) {
    constexpr struct {
        GXTexFilter minify, magnify;
    } kFilters[] = {
        {GX_LINEAR, GX_LINEAR},       {GX_NEAR, GX_NEAR},  // BFILTER_NEAR
        {GX_LINEAR, GX_LINEAR},                            // BFILTER_LINEAR
        {GX_NEAR_MIP_NEAR, GX_NEAR},                       // BFILTER_NEARMIPNEAR
        {GX_LIN_MIP_NEAR, GX_LINEAR},                      // BFILTER_LINEARMIPNEAR
        {GX_LIN_MIP_LIN, GX_LINEAR},                       // BFILTER_LINEARMIPLINEAR
    };
    const FormatRow* row = FindFormat(texture->format);
    if (!row) {
        bkPrintf("Unsupported Texture format: %d\n", texture->format);
        return;
    }
    // The frame number decides the address handed to the hardware, which is why bdSetTextureFrame
    // must raise the version.
    const uint8_t* data = texture->pixels + FrameBytes(texture, *row) * texture->frame;
    const GXTexWrapMode wrapS = wrap & BWRAP_REPEATS ? GX_REPEAT : GX_CLAMP;
    const GXTexWrapMode wrapT = wrap & BWRAP_REPEATT ? GX_REPEAT : GX_CLAMP;
    const int levels = Levels(texture);
    GXTexObj object;
    if (row->paletteEntries) {
        GXTlutObj palette;
        GXInitTlutObj(&palette, texture->palette, row->paletteFormat, row->paletteEntries);
        // The palette slot has the number of the stage, and the texture object refers to it by
        // that number. Stages therefore don't overwrite each other's palettes.
        GXLoadTlut(&palette, stage);
        GXInitTexObjCI(&object, data, texture->width, texture->height, row->format, wrapS, wrapT, levels > 1,
                       stage);
    } else {
        GXInitTexObj(&object, data, texture->width, texture->height, row->format, wrapS, wrapT, levels > 1);
    }
    // Filter values beyond the table use its first row.
    const auto& filters = kFilters[filter < std::size(kFilters) ? filter : 0];
    GXInitTexObjLOD(&object, filters.minify, filters.magnify, 0, levels - 1, bRenderState.mipBias, false, true,
                    GX_ANISO_1);
    GXLoadTexObj(&object, stage);
}

static void SetTevOrder(int stage, uint32_t channel) {
    GXSetTevOrder(stage, bRenderState.stage[stage].coordinate, stage, channel);
}

static void Unbind(int stage, uint32_t channel, int force) {
    const _TBTextureStage& s = bRenderState.stage[stage];
    if (s.scrolls) bDisableTextureGeneration(stage);
    GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, channel);
    // Stages above 0 just lose their texture map. Stage 0 also returns to vertex colour and alpha
    // and tells the old texture's callback. If nothing was bound this is skipped, unless force
    // asks for the colours to be set anyway.
    if (stage != 0 || (!s.texture && !force)) return;
    ShowVertexColour();
    _TBTexture* old = s.texture;
    if (old && old->callback[BTEXCALLBACK_UNBIND]) {
        old->callback[BTEXCALLBACK_UNBIND](old, 0, old->callbackContext[BTEXCALLBACK_UNBIND]);
    }
    bSetAlphaEnable(0, nullptr, bdGetRenderState(BRENDERSTATE_BLENDING));
}

static void Bind(int stage, _TBTexture* texture, uint32_t channel, int force) {
    _TBTextureStage& s = bRenderState.stage[stage];
    // With force the old texture is ignored, so order, stage colours and texels are set again
    // whatever the record says.
    const _TBTexture* previous = force ? nullptr : s.texture;
    const bool scrolls = texture->scrollU != 0 || texture->scrollV != 0;
    if (s.scrolls && !scrolls) {
        // This also takes the texture map out of the stage's order, so the order must be set again
        // right after it.
        bDisableTextureGeneration(stage);
        SetTevOrder(stage, channel);
    } else if (!previous || s.channel != channel) {
        SetTevOrder(stage, channel);
    }
    // When one texture follows another, stage 0 already has these settings. Colour is texture
    // times vertex colour times 2, so a vertex component of 128 leaves the texture about as it is.
    if (stage == 0 && !previous) {
        bSetStageColour(0, GX_CC_ZERO, GX_CC_TEXC, GX_CC_RASC, GX_CC_ZERO, GX_TEV_ADD, GX_CS_SCALE_2);
        bSetAlphaEnable(0, texture, bdGetRenderState(BRENDERSTATE_BLENDING));
    }
    if (scrolls) {
        float matrix[4][4];
        bmMatTranslate(matrix, texture->scrollU, texture->scrollV, 0);
        // Enabling a matrix clears the scrolls flag, so the flag is set only afterwards. If the
        // stage already has a matrix type, that type is kept and just the matrix is replaced.
        if (s.matrixType == BTEXMATRIX_NONE) bdEnableTextureMatrix(stage, BTEXMATRIX_TEXCOORD);
        bdSetTextureMatrix(stage, matrix, nullptr);
        s.scrolls = 1;
    }
    // A scrolling texture must repeat, or its offset would move it into the clamped edge. The
    // version reveals new texels, a new palette or another frame in a texture that is still bound.
    const _TBTextureUpload wanted = {bdGetRenderState(BRENDERSTATE_FILTER),
                                     scrolls ? uint32_t(BWRAP_REPEAT) : s.wrap & BWRAP_REPEAT, texture->version};
    if (texture != previous || s.uploaded != wanted) {
        Upload(stage, texture, wanted.filter, wanted.wrap);
        s.uploaded = wanted;
    }
    texture->flipStamp = bFlipCount;
    if (texture->callback[BTEXCALLBACK_BIND]) {
        texture->callback[BTEXCALLBACK_BIND](texture, stage, texture->callbackContext[BTEXCALLBACK_BIND]);
    }
}

int bSetTexture(int stage, _TBTexture* texture, uint32_t channel, int force) {
    if (texture == kKeepTexture) return 1;
    _TBTextureStage& s = bRenderState.stage[stage];
    if (!s.enabled || stage >= kTextureStages) return 0;
    if (texture)
        Bind(stage, texture, channel, force);
    else
        Unbind(stage, channel, force);
    // Recorded last, because Bind and Unbind compare with the previous texture and channel.
    // Callbacks that they run still find the old texture on record.
    s.texture = texture;
    s.channel = channel;
    return 1;
}

void bdSetTexture(int stage, _TBTexture* texture) { bSetTexture(stage, texture, bMainColourChannel, 0); }

// ---- Texture coordinates

static void UpdateGeneratorCount() {
    // Generators are switched on by number from 0 up, so a matrix on stage 2 alone still needs 3
    // of them. At least one stays on for plain texture coordinates.
    int count = 1;
    for (int stage = 0; stage < kTextureStages; ++stage) {
        if (bRenderState.stage[stage].matrixType != BTEXMATRIX_NONE) count = stage + 1;
    }
    GXSetNumTexGens(count);
}

int bEnableTextureGeneration(int stage, EBTextureMatrixType type, int coordinate) {
    if (stage >= kTextureStages) return 0;
    const auto source = GXTexGenSrc(GX_TG_TEX0 + stage);
    // Matrix memory is addressed by rows and each matrix takes three, hence the step of 3 per
    // stage. bdSetTextureMatrix must load into the same slots.
    const uint32_t matrix = GX_TEXMTX0 + 3 * stage, post = GX_PTTEXMTX0 + 3 * stage;
    const struct {
        EBTextureMatrixType type;
        GXTexGenType generation;
        GXTexGenSrc source;
        uint32_t matrix;
        bool normalise;
        uint32_t post;
    } rows[] = {
        {BTEXMATRIX_POSITION, GX_TG_MTX3x4, GX_TG_POS, matrix, false, GX_PTIDENTITY},
        {BTEXMATRIX_NORMAL, GX_TG_MTX3x4, GX_TG_NRM, matrix, false, GX_PTIDENTITY},
        {BTEXMATRIX_POSITIONPOST, GX_TG_MTX3x4, GX_TG_POS, matrix, true, post},
        {BTEXMATRIX_NORMALPOST, GX_TG_MTX3x4, GX_TG_NRM, matrix, true, post},
        {BTEXMATRIX_TEXCOORD, GX_TG_MTX3x4, source, matrix, false, GX_PTIDENTITY},
        {BTEXMATRIX_TEXCOORDPOST, GX_TG_MTX3x4, source, matrix, true, post},
        {BTEXMATRIX_IDENTITY, GX_TG_MTX2x4, source, GX_IDENTITY, false, GX_PTIDENTITY},
        {BTEXMATRIX_COLOUR, GX_TG_SRTG, GX_TG_COLOR0, GX_IDENTITY, false, GX_PTIDENTITY},
    };
    const auto* row = std::find_if(std::begin(rows), std::end(rows), [&](auto& r) { return r.type == type; });
    // A type without a row, such as BTEXMATRIX_NONE, changes nothing.
    if (row == std::end(rows)) return 0;

    _TBTextureStage& s = bRenderState.stage[stage];
    s.coordinate = coordinate;
    s.matrixType = type;
    s.scrolls = 0;
    s.channel = type == BTEXMATRIX_COLOUR ? uint32_t(GX_COLOR0A0) : bMainColourChannel;
    GXSetTexCoordGen2(coordinate, row->generation, row->source, row->matrix, row->normalise, row->post);
    UpdateGeneratorCount();
    SetTevOrder(stage, s.channel);
    return 1;
}

int bDisableTextureGeneration(int stage) {
    if (stage >= kTextureStages) return 0;
    _TBTextureStage& s = bRenderState.stage[stage];
    s.matrixType = BTEXMATRIX_NONE;
    s.scrolls = 0;
    s.coordinate = stage;
    s.channel = bMainColourChannel;
    GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, bMainColourChannel);
    // The identity matrix passes the vertex's own texture coordinates through.
    GXSetTexCoordGen2(stage, GX_TG_MTX2x4, GXTexGenSrc(GX_TG_TEX0 + stage), GX_IDENTITY, false, GX_PTIDENTITY);
    UpdateGeneratorCount();
    return 1;
}

int bdEnableTextureMatrix(int stage, EBTextureMatrixType type) {
    return bEnableTextureGeneration(stage, type, stage);
}
int bdDisableTextureMatrix(int stage) { return bDisableTextureGeneration(stage); }

int bdSetTextureMatrix(int stage, const float (*matrix)[4], const float (*postMatrix)[4]) {
    // GX takes three rows of four with the translation in the last column. Transposing gives that
    // layout, and the fourth column of the engine's matrix is dropped.
    float columns[4][4];
    bmMatTranspose(columns, matrix);
    GXLoadTexMtxImm(columns, GX_TEXMTX0 + 3 * stage, GX_MTX3x4);
    if (postMatrix) {
        bmMatTranspose(columns, postMatrix);
        GXLoadTexMtxImm(columns, GX_PTTEXMTX0 + 3 * stage, GX_MTX3x4);
    }
    return 1;
}

// Upload reads this, so a stage gets the new bias with its next upload.
void bdSetMipBias(float bias) { bRenderState.mipBias = bias; }

// ---- Contents

// A texture that uses its package's texels gets its own.
static bool OwnTexels(_TBTexture* texture, const FormatRow& row) {
    if (texture->image) return true;
    const uint32_t pixelBytes = PixelBytes(texture, row), paletteBytes = PaletteBytes(row);
    // The palette goes behind the pixels in one block, so that freeing image frees both.
    auto* image = static_cast<uint8_t*>(bkHeapAlloc(pixelBytes + paletteBytes, BHEAP_DISPLAY));
    if (!image) return false;
    std::copy_n(texture->pixels, pixelBytes, image);
    std::copy_n(texture->palette, paletteBytes, image + pixelBytes);
    DCStoreRange(image, pixelBytes + paletteBytes);
    if (paletteBytes) texture->palette = image + pixelBytes;
    texture->pixels = image;
    texture->image = image;
    // The address has changed, so a stage that still has the texture bound must load it again.
    ++texture->version;
    return true;
}

uint8_t* bdLockTexture(_TBTexture* texture, int frame, int* width, int* height, int* pitch, int* format,
                       uint8_t** palette) {
    const FormatRow* row = FindFormat(texture->format);
    if (!row || frame < 0 || frame >= texture->frames) return nullptr;
    // Bind stamps the texture with the flip count. An equal count means that drawing queued since
    // the last flip may still read the texels, so wait before the caller writes.
    if (texture->flipStamp == bFlipCount) bBlockUntilIdle();
    if (!OwnTexels(texture, *row)) return nullptr;
    if (width) *width = texture->width;
    if (height) *height = texture->height;
    if (pitch) *pitch = texture->width * row->bitsPerPixel / 8;
    if (format) *format = texture->format;
    if (palette) *palette = const_cast<uint8_t*>(texture->palette);
    return const_cast<uint8_t*>(texture->pixels) + FrameBytes(texture, *row) * frame;
}

void bdUnlockTexture(_TBTexture* texture, int frame, uint32_t flags) {
    const FormatRow* row = FindFormat(texture->format);
    if (!row) return;
    const uint32_t frameBytes = FrameBytes(texture, *row);
    // The graphics processor reads main memory, not the CPU's cache, so the written bytes must be
    // stored first. Passing no flags after mere reading avoids both the store and a new upload.
    if (flags & BUNLOCK_PIXELS) DCStoreRange(texture->pixels + frameBytes * frame, frameBytes);
    if (flags & BUNLOCK_PALETTE && row->paletteEntries) DCStoreRange(texture->palette, PaletteBytes(*row));
    if (flags & (BUNLOCK_PIXELS | BUNLOCK_PALETTE)) ++texture->version;
}

void bdGetTextureInfo(const _TBTexture* texture, int* width, int* height, int* format, int* frames,
                      int* currentFrame) {
    if (width) *width = texture->width;
    if (height) *height = texture->height;
    if (format) *format = texture->format;
    if (frames) *frames = texture->frames;
    if (currentFrame) *currentFrame = texture->frame;
}

int bdSetTextureFrame(_TBTexture* texture, int frame) {
    // Wraps both ways: of 4 frames, 5 gives 1, while -1 keeps a remainder of -1 and becomes 3.
    frame %= texture->frames;
    if (frame < 0) frame += texture->frames;
    if (frame != texture->frame) {
        texture->frame = frame;
        ++texture->version;
    }
    return frame;
}

int bdSetTextureFrameByTime(_TBTexture* texture, int milliseconds) {
    return bdSetTextureFrame(texture, bdGetTextureFrameByTime(texture, milliseconds));
}

int bdGetTextureFrameByTime(const _TBTexture* texture, int milliseconds) {
    if (texture->totalTime <= 0 || texture->frames <= 1) return 0;
    if (!texture->durations) return texture->frame;
    int64_t time = milliseconds % texture->totalTime;
    if (time < 0) time += texture->totalTime;
    Reader durations(texture->durations, texture->frames * sizeof(int32_t));
    for (int frame = 0; frame < texture->frames; ++frame) {
        // With durations of 100, 50 and 50 and a total of 200, time 120 leaves 20 after frame 0
        // and -30 after frame 1, so the result is frame 1. If the durations add up to too little,
        // the current frame is returned.
        time -= durations.I32();
        if (time < 0) return frame;
    }
    return texture->frame;
}

void bdScrollTexture(_TBTexture*, _TBTexture* target, float u, float v) {
    // Only stored here: the next bind loads the matrix, or ends the scrolling if both are 0.
    target->scrollU = u;
    target->scrollV = v;
}

void bdSetTextureCallback(_TBTexture* texture, int which, _TBTextureCallback callback, void* context) {
    if (which != BTEXCALLBACK_BIND && which != BTEXCALLBACK_UNBIND) return;
    texture->callback[which] = callback;
    texture->callbackContext[which] = context;
}

// Returns once the graphics processor has finished the commands queued so far. Needed before
// texels that it may be reading are freed or rewritten.
void bBlockUntilIdle() { GXDrawDone(); }
