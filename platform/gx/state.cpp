/*
 * Stores what the GX calls set in g_state, from which draws take their copies. Numbers that become
 * indices are checked or masked first, so that a call with one out of range is dropped or lands on
 * a valid entry. Calls that bear on pixels also set g_pixelStateChanged; those for cull mode,
 * projection, lights and position matrices do not, as each draw carries its own copy of the
 * transform state. Matrix numbers go through MatrixIndex and channel numbers through ForChannel.
 */
#include "gx/state.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "gx/paint.h"

namespace gx {

State g_state;
bool g_pixelStateChanged = true;

State::State() {
    for (auto& format : formats) {
        format[GX_VA_CLR0] = format[GX_VA_CLR1] = {GX_CLR_RGBA, GX_RGBA8, 0};
        for (int i = GX_VA_TEX0; i <= GX_VA_TEX7; i++) format[i] = {GX_TEX_ST, GX_F32, 0};
    }
    // The texture and post matrices have one entry more than can be loaded; filling them all makes
    // that last one the identity that generators use by default.
    positionMatrices.fill(kIdentity);
    normalMatrices.fill(kIdentity);
    textureMatrices.fill(kIdentity);
    postMatrices.fill(kIdentity);
    for (int i = 0; i < GX_TEXCOORD_COUNT; i++) generators[i].source = static_cast<GXTexGenSrc>(GX_TG_TEX0 + i);
}

namespace {

void SetPixels() { g_pixelStateChanged = true; }

// The place of a matrix number among its kind, or -1.
int MatrixIndex(uint32_t id, uint32_t first, int count) {
    // Each matrix takes up three numbers, so first + 6 to first + 8 all give index 2. An id below
    // first wraps round to a large number here, which is why the next line compares the two as
    // well.
    uint32_t index = (id - first) / 3;
    return id >= first && index < static_cast<uint32_t>(count) ? static_cast<int>(index) : -1;
}

void LoadMatrix(Matrix* matrix, const float (*rows)[4], int rowCount) {
    for (int i = 0; i < rowCount; i++) std::copy_n(rows[i], 4, (*matrix)[i].begin());
    // A two-row matrix leaves the third coordinate alone, so this row makes it 1 for any input
    // whose fourth component is 1. Without it the third row of an earlier load would remain.
    if (rowCount == 2) (*matrix)[2] = {0, 0, 0, 1};
}

// The channels' colour and alpha halves that a channel number names.
template <class Set>
void ForChannel(uint32_t channel, Set set) {
    for (int i = 0; i < 2; i++) {
        // A combined number reaches both halves, in two calls of set with true for colour and then
        // false for alpha. A number that names neither channel makes no call at all, so the
        // setters ignore it.
        bool both = channel == static_cast<uint32_t>(GX_COLOR0A0 + i);
        if (both || channel == static_cast<uint32_t>(GX_COLOR0 + i)) set(g_state.channels[i], true);
        if (both || channel == static_cast<uint32_t>(GX_ALPHA0 + i)) set(g_state.channels[i], false);
    }
}

void SetHalf(GXColor* color, GXColor value, bool colorHalf) {
    // Only the named half changes: the colour half keeps the old alpha, and the alpha half keeps
    // the old red, green and blue.
    if (colorHalf) *color = {value.r, value.g, value.b, color->a};
    if (!colorHalf) color->a = value.a;
}

void SetOp(StageOp* op, GXTevOp function, GXTevBias bias, GXTevScale scale, GXTevRegID out) {
    op->op = static_cast<uint8_t>(function);
    op->bias = static_cast<uint8_t>(bias);
    op->scale = static_cast<uint8_t>(scale);
    // The mask keeps the register number from 0 to 3.
    op->out = static_cast<uint8_t>(out & 3);
    SetPixels();
}

// A comparison's number says for which of less, equal and greater it holds.
bool Holds(GXCompare function, int a, int b) { return function >> (a < b ? 0 : a == b ? 1 : 2) & 1; }

bool Joined(GXAlphaOp join, bool first, bool second) {
    // The default case is the fourth way to join, true when both tests agree.
    switch (join) {
        case GX_AOP_AND: return first && second;
        case GX_AOP_OR: return first || second;
        case GX_AOP_XOR: return first != second;
        default: return first == second;
    }
}

}  // namespace
}  // namespace gx

using namespace gx;

// ---- vertices ----

void GXClearVtxDesc() {
    for (int i = 0; i < GX_VA_COUNT; i++) GXSetVtxDesc(static_cast<GXAttr>(i), GX_NONE);
}

void GXSetVtxDesc(GXAttr attribute, GXAttrType type) {
    // A type that is already set returns here, so that repeating a descriptor does not mark the
    // pixel state as changed.
    if (attribute < 0 || attribute >= GX_VA_COUNT || g_state.descriptor[attribute] == type) return;
    g_state.descriptor[attribute] = type;
    if (attribute >= GX_VA_TEX0MTXIDX && attribute <= GX_VA_TEX7MTXIDX) SetPixels();  // as a texture matrix does
}

void GXSetVtxAttrFmt(GXVtxFmt format, GXAttr attribute, GXCompCnt count, GXCompType type, uint8_t fraction) {
    if (format < 0 || format >= GX_VTXFMT_COUNT || attribute < GX_VA_POS || attribute >= GX_VA_COUNT) return;
    // The limit depends on where the attribute stands in the enumeration: 2 components for texture
    // coordinates, 4 for colours, 3 for what comes before them. A texture coordinate given 3 is
    // thus stored with 2.
    int most = attribute >= GX_VA_TEX0 ? 2 : attribute >= GX_VA_CLR0 ? 4 : 3;
    g_state.formats[format][attribute] = {std::clamp<int>(count, 1, most), type, std::min<int>(fraction, 31)};
}

void GXSetArray(GXAttr attribute, const void* array, uint8_t stride) {
    if (attribute < 0 || attribute >= GX_VA_COUNT) return;
    // Only the pointer is kept, not the data behind it.
    g_state.arrays[attribute] = {static_cast<const uint8_t*>(array), stride};
}

// ---- transform ----

void GXLoadPosMtxImm(const float (*matrix)[4], uint32_t id) {
    int index = MatrixIndex(id, GX_PNMTX0, GX_PNMTX_COUNT);
    if (index >= 0) LoadMatrix(&g_state.positionMatrices[index], matrix, 3);
}

void GXLoadNrmMtxImm(const float (*matrix)[4], uint32_t id) {
    int index = MatrixIndex(id, GX_PNMTX0, GX_PNMTX_COUNT);
    if (index >= 0) LoadMatrix(&g_state.normalMatrices[index], matrix, 3);
}

void GXLoadTexMtxImm(const float (*matrix)[4], uint32_t id, GXTexMtxType type) {
    int rows = type == GX_MTX2x4 ? 2 : 3;
    // The same id is tried against both ranges, and one in neither loads nothing. The counts leave
    // out the extra last entry, so no load can overwrite the identity there.
    if (int index = MatrixIndex(id, GX_TEXMTX0, GX_TEXMTX_COUNT); index >= 0)
        LoadMatrix(&g_state.textureMatrices[index], matrix, rows);
    if (int index = MatrixIndex(id, GX_PTTEXMTX0, GX_PTTEXMTX_COUNT); index >= 0)
        LoadMatrix(&g_state.postMatrices[index], matrix, rows);
    SetPixels();  // a matrix decides whether coordinates are divided
}

void GXSetCurrentMtx(uint32_t id) {
    if (int index = MatrixIndex(id, GX_PNMTX0, GX_PNMTX_COUNT); index >= 0) g_state.currentMatrix = index;
}

void GXSetProjection(const float (*matrix)[4], GXProjectionType) {
    for (int i = 0; i < 4; i++) std::copy_n(matrix[i], 4, g_state.projection[i].begin());
}

void GXSetViewport(float left, float top, float width, float height, float nearZ, float farZ) {
    // The order matters for a value that is not a number: its comparison is false, which gives
    // -4096, whereas std::min alone would hand it on. Infinities end at the two limits.
    auto bound = [](float value) { return value > -4096 ? std::min(value, 4096.0f) : -4096; };  // also not a number
    g_state.viewport = {bound(left), bound(top), bound(width), bound(height), bound(nearZ), bound(farZ)};
    SetPixels();
}

void GXSetViewportJitter(float left, float top, float width, float height, float nearZ, float farZ,
                         uint32_t field) {
    // Field 0 moves the viewport up by half a pixel; any other field leaves it where it was given.
    GXSetViewport(left, field ? top : top - 0.5f, width, height, nearZ, farZ);
}

void GXSetScissor(uint32_t left, uint32_t top, uint32_t width, uint32_t height) {
    // Each number is bounded before the sums, so right and bottom are at most 2048 and neither the
    // conversion to int nor the addition can overflow.
    auto bound = [](uint32_t value) { return static_cast<int>(std::min<uint32_t>(value, 1024)); };
    g_state.scissor = {bound(left), bound(top), bound(left) + bound(width), bound(top) + bound(height)};
    SetPixels();
}

void GXSetCullMode(GXCullMode mode) { g_state.cull = mode; }

void GXSetPointSize(uint8_t sixths) {
    // The division drops the remainder, so 13 gives 2 pixels; anything below 6 would give 0 and is
    // raised to 1.
    g_state.pointSize = std::max(sixths / 6, 1);
    g_pixelStateChanged = true;
}

// ---- texture coordinates ----

void GXSetNumTexGens(int) {}  // the stages say which coordinates are wanted

void GXSetTexCoordGen2(uint32_t coordinate, GXTexGenType type, GXTexGenSrc source, uint32_t matrix, bool normalise,
                       uint32_t postMatrix) {
    // One more than the loadable count is allowed here, since a generator may name the identity
    // behind the last matrix. If either matrix or the coordinate is out of range, the generator
    // keeps all its old settings.
    int index = MatrixIndex(matrix, GX_TEXMTX0, GX_TEXMTX_COUNT + 1);
    int post = MatrixIndex(postMatrix, GX_PTTEXMTX0, GX_PTTEXMTX_COUNT + 1);
    if (coordinate >= GX_TEXCOORD_COUNT || index < 0 || post < 0) return;
    g_state.generators[coordinate] = {type, source, static_cast<uint8_t>(index), static_cast<uint8_t>(post),
                                      normalise};
    SetPixels();
}

// ---- lights and colour channels ----

void GXInitLightColor(GXLightObj* light, GXColor color) { light->color = color; }

void GXInitLightPos(GXLightObj* light, float x, float y, float z) {
    light->position[0] = x, light->position[1] = y, light->position[2] = z;
}

void GXInitLightDir(GXLightObj* light, float x, float y, float z) {
    // The direction is stored reversed, unlike the half vector that GXInitSpecularDir writes to
    // the same field.
    light->direction[0] = -x, light->direction[1] = -y, light->direction[2] = -z;
}

void GXInitSpecularDir(GXLightObj* light, float x, float y, float z) {
    constexpr float kFar = 1048576;
    // A light far away against its direction stands in for a parallel one. For the direction (0,
    // 0, -1) the position is (0, 0, 1048576), and the half vector (0, 0, 2) is scaled to (0, 0,
    // 1).
    GXInitLightPos(light, -x * kFar, -y * kFar, -z * kFar);
    float half[3] = {-x, -y, 1 - z};  // between the ways to the light and to the viewer
    float length = std::sqrt(half[0] * half[0] + half[1] * half[1] + half[2] * half[2]);
    // The direction (0, 0, 1) makes the half vector zero; it then stays zero instead of being
    // divided by a length of 0.
    for (int i = 0; i < 3; i++) light->direction[i] = length > 0 ? half[i] / length : 0;
}

void GXInitLightAttn(GXLightObj* light, float a0, float a1, float a2, float k0, float k1, float k2) {
    light->angle[0] = a0, light->angle[1] = a1, light->angle[2] = a2;
    light->distance[0] = k0, light->distance[1] = k1, light->distance[2] = k2;
}

void GXLoadLightObjImm(const GXLightObj* light, uint32_t lights) {
    // The lights are a bit mask: 5 copies the light to places 0 and 2, and bits above the eighth
    // do nothing. Since it is a copy, a later change to the object has no effect until it is
    // loaded again.
    for (size_t i = 0; i < g_state.lights.size(); i++)
        if (lights >> i & 1) g_state.lights[i] = *light;
}

void GXSetNumChans(int) {}  // the stages say which channels are wanted

void GXSetChanCtrl(uint32_t channel, bool lit, GXColorSrc ambient, GXColorSrc material, uint32_t lights,
                   GXDiffuseFn diffuse, GXAttnFn attenuation) {
    LightControl control = {lit, ambient, material, static_cast<uint8_t>(lights), diffuse, attenuation};
    // One control serves both halves when the channel number names both.
    ForChannel(channel, [&](Channel& which, bool color) { (color ? which.color : which.alpha) = control; });
}

void GXSetChanAmbColor(uint32_t channel, GXColor color) {
    ForChannel(channel, [&](Channel& which, bool half) { SetHalf(&which.ambient, color, half); });
}

void GXSetChanMatColor(uint32_t channel, GXColor color) {
    ForChannel(channel, [&](Channel& which, bool half) { SetHalf(&which.material, color, half); });
}

// ---- combiner ----

void GXLoadTexObj(const GXTexObj* texture, uint32_t map) {
    if (map >= GX_TEXMAP_COUNT) return;
    g_state.textures[map] = *texture;
    SetPixels();
}

void GXSetNumTevStages(int count) {
    // At least one stage remains, and the count stays within the array of stages.
    g_state.stageCount = std::clamp<int>(count, 1, GX_TEVSTAGE_COUNT);
    SetPixels();
}

void GXSetTevOrder(uint32_t stage, uint32_t coordinate, uint32_t map, uint32_t channel) {
    if (stage >= GX_TEVSTAGE_COUNT) return;
    Stage& target = g_state.stages[stage];
    // Any coordinate or map out of range is stored as the null value, so that readers have just
    // one to test for. The plus turns the enumerator into a plain integer, like the other operand.
    target.coordinate = static_cast<uint8_t>(coordinate < GX_TEXCOORD_COUNT ? coordinate : +GX_TEXCOORD_NULL);
    target.map = static_cast<uint8_t>(map < GX_TEXMAP_COUNT ? map : +GX_TEXMAP_NULL);
    target.channel = static_cast<uint8_t>(channel);
    SetPixels();
}

void GXSetTevColorIn(uint32_t stage, _GXTevColorArg a, _GXTevColorArg b, _GXTevColorArg c, _GXTevColorArg d) {
    if (stage >= GX_TEVSTAGE_COUNT) return;
    int i = 0;
    // Four bits hold a colour input; the alpha inputs below have only three.
    for (_GXTevColorArg input : {a, b, c, d}) g_state.stages[stage].color.in[i++] = input & 15;
    SetPixels();
}

void GXSetTevAlphaIn(uint32_t stage, _GXTevAlphaArg a, _GXTevAlphaArg b, _GXTevAlphaArg c, _GXTevAlphaArg d) {
    if (stage >= GX_TEVSTAGE_COUNT) return;
    int i = 0;
    for (_GXTevAlphaArg input : {a, b, c, d}) g_state.stages[stage].alpha.in[i++] = input & 7;
    SetPixels();
}

void GXSetTevColorOp(uint32_t stage, GXTevOp op, GXTevBias bias, GXTevScale scale, GXTevRegID out) {
    if (stage < GX_TEVSTAGE_COUNT) SetOp(&g_state.stages[stage].color, op, bias, scale, out);
}

void GXSetTevAlphaOp(uint32_t stage, GXTevOp op, GXTevBias bias, GXTevScale scale, GXTevRegID out) {
    if (stage < GX_TEVSTAGE_COUNT) SetOp(&g_state.stages[stage].alpha, op, bias, scale, out);
}

void GXSetTevColor(GXTevRegID id, GXColor color) {
    // The mask wraps the number instead of refusing it: 5 would set register 1. The constants
    // below do the same.
    g_state.registers[id & 3] = color;
    SetPixels();
}

void GXSetTevKColor(GXTevKColorID id, GXColor color) {
    g_state.constants[id & 3] = color;
    SetPixels();
}

void GXSetTevKColorSel(uint32_t stage, GXTevKColorSel selection) {
    if (stage >= GX_TEVSTAGE_COUNT) return;
    g_state.stages[stage].constantColor = static_cast<uint8_t>(selection);
    SetPixels();
}

void GXSetTevKAlphaSel(uint32_t stage, GXTevKAlphaSel selection) {
    if (stage >= GX_TEVSTAGE_COUNT) return;
    g_state.stages[stage].constantAlpha = static_cast<uint8_t>(selection);
    SetPixels();
}

// ---- pixels ----

void GXSetAlphaCompare(GXCompare first, uint8_t firstValue, GXAlphaOp join, GXCompare second, uint8_t secondValue) {
    // Works out the whole test in advance by trying every alpha from 255 down. 256 as the least
    // means that none passes, and it remains if the loop never gets beyond the continue.
    AlphaTest test{.least = 256};
    int count = 0;
    for (int alpha = 255; alpha >= 0; alpha--) {
        if (!Joined(join, Holds(first, alpha, firstValue), Holds(second, alpha, secondValue))) continue;
        // Alpha 200 is bit 8 of word 6, as 200 = 6 x 32 + 8.
        test.passes[alpha / 32] |= 1u << alpha % 32;
        // Going downwards, the last alpha to pass is the smallest one.
        test.least = alpha;
        count++;
    }
    // The least value is enough only if everything above it passes too, which the count shows. "At
    // least 128" passes 128 values, and 256 - 128 is 128, so it stays. "Equal to 128" passes just
    // one, so it becomes -1 and the bits decide. When none passes, 0 equals 256 - 256 and 256
    // stays.
    if (count != 256 - test.least) test.least = -1;
    g_state.alphaTest = test;
    SetPixels();
}

void GXSetZMode(bool compare, GXCompare function, bool update) {
    g_state.depthTest = compare;
    g_state.depthCompare = function;
    g_state.depthWrite = update;
    SetPixels();
}

void GXSetZCompLoc(bool beforeTexturing) {
    g_state.depthFirst = beforeTexturing;
    SetPixels();
}

void GXSetZTexture(GXZTexOp op, GXTexFmt, uint32_t bias) {
    g_state.depthTextureOp = op;
    // Only the low 24 bits are kept, the range of a depth.
    g_state.depthTextureBias = bias & kFarDepth;
    SetPixels();
}

void GXSetFog(GXFogType type, float start, float end, float nearZ, float farZ, GXColor color) {
    g_state.fog = {type, start, end, nearZ, farZ, color};
    SetPixels();
}

void GXSetBlendMode(GXBlendMode mode, GXBlendFactor source, GXBlendFactor destination, GXLogicOp) {
    g_state.blend = mode;
    g_state.sourceFactor = source;
    g_state.destinationFactor = destination;
    SetPixels();
}

void GXSetColorUpdate(bool update) {
    g_state.colorWrite = update;
    SetPixels();
}

void GXSetAlphaUpdate(bool update) {
    g_state.alphaWrite = update;
    SetPixels();
}
