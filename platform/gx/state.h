// What the GX calls have set. A draw takes copies of all that it needs (paint.h).
#pragma once

#include <algorithm>
#include <array>

#include "console/gx.h"

namespace gx {

using Matrix = std::array<std::array<float, 4>, 3>;
constexpr Matrix kIdentity = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};

// Without a call, which the processors that we build for would need for the rounding functions.
inline int Floor(float value) {
    int whole = static_cast<int>(value);
    return whole - (static_cast<float>(whole) > value);
}

// As a pixel and a texel are stored.
inline uint32_t Pack(GXColor color) {
    return color.r | color.g << 8 | color.b << 16 | static_cast<uint32_t>(color.a) << 24;
}

struct Rectangle {
    int left = 0, top = 0, right = 0, bottom = 0;  // right and bottom lie outside
    Rectangle And(const Rectangle& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    bool Empty() const { return left >= right || top >= bottom; }
};

struct AttributeFormat {
    int count = 3;
    GXCompType type = GX_F32;
    int fraction = 0;
};
struct AttributeArray {
    const uint8_t* start = nullptr;
    uint8_t stride = 0;
};

struct Viewport {
    float left = 0, top = 0, width = 640, height = 480, nearZ = 0, farZ = 1;
};

struct CoordinateGenerator {
    GXTexGenType type = GX_TG_MTX2x4;
    GXTexGenSrc source = GX_TG_TEX0;
    uint8_t matrix = GX_TEXMTX_COUNT;  // the one after the last is the identity, here and in the post matrices
    uint8_t postMatrix = GX_PTTEXMTX_COUNT;
    bool normalise = false;
};

struct LightControl {
    bool lit = false;
    GXColorSrc ambientSource = GX_SRC_REG, materialSource = GX_SRC_VTX;
    uint8_t lights = 0;
    GXDiffuseFn diffuse = GX_DF_NONE;
    GXAttnFn attenuation = GX_AF_NONE;
    bool operator==(const LightControl&) const = default;
};
struct Channel {
    LightControl color, alpha;
    GXColor ambient, material = {255, 255, 255, 255};
};

struct StageOp {
    bool operator==(const StageOp&) const = default;
    uint8_t in[4] = {};
    uint8_t op = GX_TEV_ADD, bias = GX_TB_ZERO, scale = GX_CS_SCALE_1, out = GX_TEVPREV;
};
struct Stage {
    StageOp color{.in = {GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_RASC}};
    StageOp alpha{.in = {GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA}};
    uint8_t coordinate = GX_TEXCOORD_NULL, map = GX_TEXMAP_NULL, channel = GX_COLOR0A0;
    uint8_t constantColor = GX_TEV_KCSEL_1, constantAlpha = GX_TEV_KASEL_1;
};

struct AlphaTest {
    int least = 0;            // alpha that passes, with all above it; -1 when the bits have to say it for each
    uint32_t passes[8] = {};  // a bit for each alpha
};

struct Fog {
    GXFogType type = GX_FOG_NONE;
    float start = 0, end = 0, nearZ = 0, farZ = 0;
    GXColor color;
};

// What vertices go through on their way to the painter.
struct TransformState {
    std::array<Matrix, GX_PNMTX_COUNT> positionMatrices, normalMatrices;
    std::array<Matrix, GX_TEXMTX_COUNT + 1> textureMatrices;
    std::array<Matrix, GX_PTTEXMTX_COUNT + 1> postMatrices;
    int currentMatrix = 0;
    std::array<std::array<float, 4>, 4> projection = {};
    Viewport viewport;
    GXCullMode cull = GX_CULL_BACK;
    std::array<CoordinateGenerator, GX_TEXCOORD_COUNT> generators;
    std::array<Channel, 2> channels;
    std::array<GXLightObj, 8> lights;
};

struct State : TransformState {
    // Vertices
    std::array<GXAttrType, GX_VA_COUNT> descriptor = {};
    std::array<std::array<AttributeFormat, GX_VA_COUNT>, GX_VTXFMT_COUNT> formats;
    std::array<AttributeArray, GX_VA_COUNT> arrays;

    // Pixels
    Rectangle scissor = {0, 0, 640, 480};
    int stageCount = 1;
    std::array<Stage, GX_TEVSTAGE_COUNT> stages;
    std::array<GXColor, GX_TEVREG_COUNT> registers;
    std::array<GXColor, GX_KCOLOR_COUNT> constants;
    std::array<GXTexObj, GX_TEXMAP_COUNT> textures;
    AlphaTest alphaTest;
    bool depthTest = true, depthWrite = true, depthFirst = true;
    GXCompare depthCompare = GX_LEQUAL;
    GXZTexOp depthTextureOp = GX_ZT_DISABLE;
    uint32_t depthTextureBias = 0;
    Fog fog;
    GXBlendMode blend = GX_BM_NONE;
    GXBlendFactor sourceFactor = GX_BL_ONE, destinationFactor = GX_BL_ZERO;
    bool colorWrite = true, alphaWrite = true;
    int pointSize = 1;  // pixels

    State();
    bool WritesDepth() const { return depthTest && depthWrite; }
    uint32_t WriteMask() const { return (colorWrite ? 0x00FFFFFF : 0) | (alphaWrite ? 0xFF000000 : 0); }
};

extern State g_state;

// Set by every call that changes what the painter copies.
extern bool g_pixelStateChanged;

}  // namespace gx
