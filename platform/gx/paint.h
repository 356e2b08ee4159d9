// What becomes of the draws. They gather in a batch; then many threads turn its parts into primitives sorted into
// tiles, and paint the tiles, in submission order.
//
// A corner is a row of floats: x and y in 1/256 pixel (whole numbers), then its values: depth from 0 to 0xFFFFFF,
// 1/w, and what the state's layout names. Only depth and 1/w are linear on the screen.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "gx/fetch.h"
#include "gx/state.h"
#include "gx/texture.h"

namespace gx {

constexpr int kBufferWidth = 640, kBufferHeight = 574;
constexpr int kTileWidth = 64, kTileHeight = 32;
constexpr int kTilesAcross = kBufferWidth / kTileWidth;
constexpr int kTilesDown = (kBufferHeight + kTileHeight - 1) / kTileHeight;

// The embedded frame buffer. Colours are laid out like texels.
struct alignas(64) EmbeddedBuffer {
    uint32_t color[kBufferHeight][kBufferWidth], depth[kBufferHeight][kBufferWidth];
};
extern EmbeddedBuffer g_buffer;

constexpr uint32_t kFarDepth = 0xFFFFFF;
constexpr int kSubpixels = 256;
inline int PixelOf(float position) { return Floor(position / kSubpixels); }

// The pixels of a point.
inline Rectangle PointArea(const float* corner, int size) {
    const int left = PixelOf(corner[0]) - size / 2, top = PixelOf(corner[1]) - size / 2;
    return {left, top, left + size, top + size};
}

// ---- state ----

// What a combiner stage may read, in the order of the alpha inputs.
enum Input : uint8_t {
    kPrevious,
    kRegister0,
    kRegister1,
    kRegister2,
    kTexel,
    kRaster,
    kConstant,
    kZero,
    kOne,
    kHalf,
    kInputCount,
    kAlphaOf = 0x10  // the input's alpha in all components
};

struct StageSetup {
    StageOp color, alpha;  // their inputs are Inputs
    int8_t raster = -1;    // a colour channel; -1 reads 0
    bool textured = false;
    bool operator==(const StageSetup&) const = default;
};

// What the stages do, apart from all values. What is drawn often has a painter made for it (frequent.h).
struct Combiner {
    int stageCount = 0;
    StageSetup stages[GX_TEVSTAGE_COUNT];
    bool operator==(const Combiner&) const = default;
};

constexpr int kValuesTogether = 8, kMostValues = 40;  // of a corner

// Where a corner's values stand; -1 for those that no stage uses.
struct Layout {
    int8_t raster[2] = {-1, -1};
    int8_t coordinates[GX_TEXCOORD_COUNT] = {-1, -1, -1, -1, -1, -1, -1, -1};
    bool projected[GX_TEXCOORD_COUNT] = {};  // s and t are followed by their divisor
    int values = 2;                          // of a corner, a multiple of kValuesTogether
};

struct Sampler {
    std::shared_ptr<const TextureImage> image;
    int coordinate = 0;  // the place of s among the values
    bool projected = false, repeatS = false, repeatT = false;
    bool linear = false, mipmapped = false, blendLevels = false;
    float minLod = 0, maxLod = 0, bias = 0;
};

struct PixelState {
    Combiner combiner;
    int frequent = -1;  // the number of its own painter
    Layout layout;
    Rectangle bounds;
    int pointSize = 1;  // pixels
    uint32_t registers[GX_TEVREG_COUNT] = {};
    uint32_t constants[GX_TEVSTAGE_COUNT] = {};
    Sampler samplers[GX_TEVSTAGE_COUNT];
    AlphaTest alphaTest;
    GXCompare depthCompare = GX_ALWAYS;
    bool depthUsed = false;  // for anything
    bool depthWrite = false, depthFirst = false;
    bool depthTexture = false, addDepthTexture = false;
    uint32_t depthTextureBias = 0;
    bool fogged = false;
    uint32_t fogColor = 0;
    float fog[4] = {};  // amount = fog[0] / (fog[1] - depth x fog[2]) - fog[3]
    GXBlendMode blend = GX_BM_NONE;
    GXBlendFactor sourceFactor = GX_BL_ONE, destinationFactor = GX_BL_ZERO;
    uint32_t writeMask = 0;  // of the colour buffer
};

// ---- primitives ----

constexpr uint32_t kNoCorner = ~0u;

// Where its corners start. A line has no third one, a point no second one.
struct Primitive {
    uint32_t state = 0;
    uint32_t corners[3] = {kNoCorner, kNoCorner, kNoCorner};
};

struct Draw {
    GXPrimitive primitive = GX_POINTS;
    uint32_t state = 0;
    TransformState transform;
    VertexStream stream;
    size_t start = 0;  // into the part's vertices
    int count = 0;
};

// Draws in a row, and the primitives that one thread makes of them.
struct Part {
    std::vector<Draw> draws;
    GatheredBytes vertices;
    std::vector<float, Uncleared<float>> corners;
    std::vector<Primitive> primitives;
    std::vector<uint32_t> tiles[kTilesAcross * kTilesDown];  // the primitives that touch each
    void Clear();
};

struct Batch {
    std::vector<PixelState> states;
    std::vector<Part> parts;  // those after partCount keep their memory for later
    size_t partCount = 0;

    Part& PartToFill();
};

// ---- painting ----

Batch& CurrentBatch();

// Has the batch painted when it has grown large; the rest is painted by FinishPainting.
void PaintIfLarge();
void FinishPainting();

// One for each kind of processor, with the same results; all NULL where such a processor cannot be.
struct Painter {
    void (*paintTile)(const Batch& batch, int tile);
    // Writes the colours of corners. It reads on to the next multiple of kVerticesTogether.
    void (*light)(const TransformState& state, const Layout& layout, const SentVertex* vertices, int count,
                  float* corners);
};
constexpr int kVerticesTogether = 16;
extern const Painter kBaselinePainter, kAvx2Painter, kAvx512Painter;

std::vector<Painter> Painters();  // those that work here, the fastest one last

void MakePrimitives(const Batch& batch, const Painter& painter, Part* part);

// For tests. Without own painters every combiner goes the general way.
void SetPainter(const Painter& painter, bool ownPainters);

}  // namespace gx
