// The console's graphics processor.
//
// A draw takes everything at the call: vertices, state and texels may change or go right after it. GXEnd is what
// draws; a primitive without it is lost. Texture and frame-buffer copies have written their memory on return.
// Numbers of stages, coordinates, maps, matrices and channels are plain integers, so that they can be counted; a
// number that does not exist is ignored. Matrices are in column form: a row times a column vector (x, y, z, 1).
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

enum { GX_FALSE, GX_TRUE, GX_DISABLE = 0, GX_ENABLE };

struct GXColor {
    uint8_t r = 0, g = 0, b = 0, a = 0;
};

// ---- start and order ----

struct GXFifoObj {
    void* base = nullptr;
    uint32_t size = 0;
};

// Puts every state back to its start. The memory is only kept in the result: draws queue in memory of our own.
GXFifoObj* GXInit(void* base, uint32_t size);
void GXDrawDone();  // returns when everything is drawn
void GXFlush();
void GXPixModeSync();
void GXSetDrawSync(uint16_t token);
uint16_t GXReadDrawSync();  // finishes all drawing first, so the answer is the last token set
void GXInvalidateVtxCache();
void GXInvalidateTexAll();  // the next use of a texture looks whether its texels have changed

// ---- vertices ----

enum GXPrimitive { GX_QUADS, GX_TRIANGLES, GX_TRIANGLESTRIP, GX_TRIANGLEFAN, GX_LINES, GX_LINESTRIP, GX_POINTS };

// Attributes are sent in this order. An index picks the matrix for one vertex in place of the set one.
enum GXAttr {
    GX_VA_PNMTXIDX,
    GX_VA_TEX0MTXIDX,
    GX_VA_TEX1MTXIDX,
    GX_VA_TEX2MTXIDX,
    GX_VA_TEX3MTXIDX,
    GX_VA_TEX4MTXIDX,
    GX_VA_TEX5MTXIDX,
    GX_VA_TEX6MTXIDX,
    GX_VA_TEX7MTXIDX,
    GX_VA_POS,
    GX_VA_NRM,
    GX_VA_CLR0,
    GX_VA_CLR1,
    GX_VA_TEX0,
    GX_VA_TEX1,
    GX_VA_TEX2,
    GX_VA_TEX3,
    GX_VA_TEX4,
    GX_VA_TEX5,
    GX_VA_TEX6,
    GX_VA_TEX7,
    GX_VA_COUNT,
    GX_POS_MTX_ARRAY = GX_VA_PNMTXIDX
};
enum GXAttrType { GX_NONE, GX_DIRECT, GX_INDEX8, GX_INDEX16 };
enum GXVtxFmt {
    GX_VTXFMT0,
    GX_VTXFMT1,
    GX_VTXFMT2,
    GX_VTXFMT3,
    GX_VTXFMT4,
    GX_VTXFMT5,
    GX_VTXFMT6,
    GX_VTXFMT7,
    GX_VTXFMT_COUNT
};
enum GXCompCnt {
    GX_POS_XY = 2,
    GX_POS_XYZ = 3,
    GX_NRM_XYZ = 3,
    GX_CLR_RGB = 3,
    GX_CLR_RGBA = 4,
    GX_TEX_S = 1,
    GX_TEX_ST = 2
};
enum GXCompType { GX_U8, GX_S8, GX_U16, GX_S16, GX_F32, GX_RGBA8 = GX_U8 };

void GXClearVtxDesc();
void GXSetVtxDesc(GXAttr attribute, GXAttrType type);
// fraction: how many bits of an integer component lie behind the point.
void GXSetVtxAttrFmt(GXVtxFmt format, GXAttr attribute, GXCompCnt count, GXCompType type, uint8_t fraction);
// Arrays are in the host's byte order, at any alignment. An indexed attribute without an array draws nothing.
void GXSetArray(GXAttr attribute, const void* array, uint8_t stride);

void GXBegin(GXPrimitive primitive, GXVtxFmt format, uint16_t vertices);
void GXEnd();

// The room for the vertices that GXBegin announced; what is sent beyond it is dropped.
struct GXVertexRoom {
    uint8_t* at = nullptr;
    uint8_t* end = nullptr;
};
extern GXVertexRoom g_gxVertexRoom;

template <class T, size_t N>
inline void GXSend(const T (&values)[N]) {
    if (static_cast<size_t>(g_gxVertexRoom.end - g_gxVertexRoom.at) < sizeof values) return;
    std::memcpy(g_gxVertexRoom.at, values, sizeof values);
    g_gxVertexRoom.at += sizeof values;
}
inline void GXMatrixIndex1x8(uint8_t index) { GXSend({index}); }
inline void GXPosition3f32(float x, float y, float z) { GXSend({x, y, z}); }
inline void GXPosition3s16(int16_t x, int16_t y, int16_t z) { GXSend({x, y, z}); }
inline void GXPosition2f32(float x, float y) { GXSend({x, y}); }
inline void GXPosition1x16(uint16_t index) { GXSend({index}); }
inline void GXPosition1x8(uint8_t index) { GXSend({index}); }
inline void GXNormal3f32(float x, float y, float z) { GXSend({x, y, z}); }
inline void GXNormal1x16(uint16_t index) { GXSend({index}); }
inline void GXNormal1x8(uint8_t index) { GXSend({index}); }
inline void GXColor4u8(uint8_t r, uint8_t g, uint8_t b, uint8_t a) { GXSend({r, g, b, a}); }
inline void GXColor1x16(uint16_t index) { GXSend({index}); }
inline void GXColor1x8(uint8_t index) { GXSend({index}); }
inline void GXTexCoord2f32(float s, float t) { GXSend({s, t}); }
inline void GXTexCoord2s16(int16_t s, int16_t t) { GXSend({s, t}); }
inline void GXTexCoord1x16(uint16_t index) { GXSend({index}); }
inline void GXTexCoord1x8(uint8_t index) { GXSend({index}); }

// Stored display lists are translated by whoever loads them: recording gives an empty list, calling one does
// nothing.
inline void GXBeginDisplayList(void*, uint32_t) {}
inline uint32_t GXEndDisplayList() { return 0; }
inline void GXCallDisplayList(const void*, uint32_t) {}

// ---- transform ----

enum GXProjectionType { GX_PERSPECTIVE, GX_ORTHOGRAPHIC };
enum GXCullMode { GX_CULL_NONE, GX_CULL_FRONT, GX_CULL_BACK };  // front faces run clockwise on the screen
enum GXTexMtxType { GX_MTX3x4, GX_MTX2x4 };

// A matrix number is its first row of three: matrix i of a kind is the first one's number + 3 i.
enum {
    GX_PNMTX0 = 0,
    GX_PNMTX1 = 3,
    GX_PNMTX_COUNT = 10,
    GX_TEXMTX0 = 30,
    GX_TEXMTX1 = 33,
    GX_TEXMTX_COUNT = 10,
    GX_IDENTITY = 60,
    GX_PTTEXMTX0 = 64,
    GX_PTTEXMTX1 = 67,
    GX_PTTEXMTX_COUNT = 20,
    GX_PTIDENTITY = 125
};

void GXLoadPosMtxImm(const float (*matrix)[4], uint32_t id);
void GXLoadNrmMtxImm(const float (*matrix)[4], uint32_t id);  // uses the left 3 x 3
// Also loads post matrices. A 2x4 matrix has two rows, and its third result is 1.
void GXLoadTexMtxImm(const float (*matrix)[4], uint32_t id, GXTexMtxType type);
void GXSetCurrentMtx(uint32_t id);
// Clip space is x and y from -w to w and z from -w, near, to 0, far.
void GXSetProjection(const float (*matrix)[4], GXProjectionType type);
void GXSetViewport(float left, float top, float width, float height, float nearZ, float farZ);
void GXSetViewportJitter(float left, float top, float width, float height, float nearZ, float farZ, uint32_t field);
void GXSetScissor(uint32_t left, uint32_t top, uint32_t width, uint32_t height);
void GXSetCullMode(GXCullMode mode);
void GXSetPointSize(uint8_t sixths);  // of a pixel

// ---- texture coordinates ----

enum { GX_TEXCOORD0, GX_TEXCOORD_COUNT = 8, GX_TEXCOORD_NULL = 0xFF };
enum GXTexGenType { GX_TG_MTX3x4, GX_TG_MTX2x4, GX_TG_SRTG };  // SRTG: red and green of a colour channel
enum GXTexGenSrc {
    GX_TG_POS,
    GX_TG_NRM,
    GX_TG_TEX0,
    GX_TG_TEX1,
    GX_TG_TEX2,
    GX_TG_TEX3,
    GX_TG_TEX4,
    GX_TG_TEX5,
    GX_TG_TEX6,
    GX_TG_TEX7,
    GX_TG_COLOR0,
    GX_TG_COLOR1
};
void GXSetNumTexGens(int count);
void GXSetTexCoordGen2(uint32_t coordinate, GXTexGenType type, GXTexGenSrc source, uint32_t matrix, bool normalise,
                       uint32_t postMatrix);
inline void GXSetTexCoordGen(uint32_t coordinate, GXTexGenType type, GXTexGenSrc source, uint32_t matrix) {
    GXSetTexCoordGen2(coordinate, type, source, matrix, false, GX_PTIDENTITY);
}

// ---- lights and colour channels ----

// COLOR0A0 and COLOR1A1 set a channel's colour and alpha together.
enum { GX_COLOR0, GX_COLOR1, GX_ALPHA0, GX_ALPHA1, GX_COLOR0A0, GX_COLOR1A1, GX_COLOR_ZERO, GX_COLOR_NULL = 0xFF };
enum GXColorSrc { GX_SRC_REG, GX_SRC_VTX };
enum GXDiffuseFn { GX_DF_NONE, GX_DF_SIGN, GX_DF_CLAMP };
enum GXAttnFn { GX_AF_NONE, GX_AF_SPEC, GX_AF_SPOT };
enum : uint32_t {
    GX_LIGHT_NULL = 0,
    GX_LIGHT0 = 0x01,
    GX_LIGHT1 = 0x02,
    GX_LIGHT2 = 0x04,
    GX_LIGHT3 = 0x08,
    GX_LIGHT4 = 0x10,
    GX_LIGHT5 = 0x20,
    GX_LIGHT6 = 0x40,
    GX_LIGHT7 = 0x80
};

// Positions and directions are in view space. Attenuation = clamp(a0 + a1 c + a2 c^2) / (k0 + k1 d + k2 d^2), with
// c the cosine between the light's direction and the ray to the vertex (spot) or between half vector and normal
// (specular, which takes c for d too), and d the distance.
struct GXLightObj {
    GXColor color;
    float position[3] = {};
    float direction[3] = {};  // against the light's own; of a specular light: its half vector
    float angle[3] = {1, 0, 0};
    float distance[3] = {1, 0, 0};
};
void GXInitLightColor(GXLightObj* light, GXColor color);
void GXInitLightPos(GXLightObj* light, float x, float y, float z);
void GXInitLightDir(GXLightObj* light, float x, float y, float z);
void GXInitSpecularDir(GXLightObj* light, float x, float y, float z);  // where the light shines to
void GXInitLightAttn(GXLightObj* light, float a0, float a1, float a2, float k0, float k1, float k2);
void GXLoadLightObjImm(const GXLightObj* light, uint32_t lights);

void GXSetNumChans(int count);
void GXSetChanCtrl(uint32_t channel, bool lit, GXColorSrc ambient, GXColorSrc material, uint32_t lights,
                   GXDiffuseFn diffuse, GXAttnFn attenuation);
void GXSetChanAmbColor(uint32_t channel, GXColor color);
void GXSetChanMatColor(uint32_t channel, GXColor color);

// ---- textures ----

enum { GX_TEXMAP0, GX_TEXMAP_COUNT = 8, GX_TEXMAP_NULL = 0xFF, GX_TLUT0 = 0, GX_TLUT_COUNT = 20 };
enum GXTexFmt {
    GX_TF_I4,
    GX_TF_RGB565,
    GX_TF_RGB5A3,
    GX_TF_RGBA8,
    GX_TF_C4,
    GX_TF_C8,
    GX_TF_CMPR,
    GX_TF_Z8,
    GX_TF_Z16,
    GX_TF_Z24X8,
    GX_CTF_R4  // copies only: red, as an I4 texture
};
enum GXTlutFmt { GX_TL_RGB565, GX_TL_RGB5A3 };
enum GXTexWrapMode { GX_CLAMP, GX_REPEAT };
enum GXTexFilter { GX_NEAR, GX_LINEAR, GX_NEAR_MIP_NEAR, GX_LIN_MIP_NEAR, GX_NEAR_MIP_LIN, GX_LIN_MIP_LIN };
enum GXAnisotropy { GX_ANISO_1, GX_ANISO_2, GX_ANISO_4 };

// Texels and palettes stay the caller's and are read when something is drawn with them.
struct GXTlutObj {
    const void* colors = nullptr;
    GXTlutFmt format = GX_TL_RGB565;
    uint16_t entries = 0;
};
struct GXTexObj {
    const void* texels = nullptr;
    uint16_t width = 0, height = 0;
    GXTexFmt format = GX_TF_I4;
    GXTexWrapMode wrapS = GX_CLAMP, wrapT = GX_CLAMP;
    GXTexFilter minFilter = GX_LINEAR, magFilter = GX_LINEAR;
    bool mipmap = false;
    float minLod = 0, maxLod = 0, lodBias = 0;
    uint32_t tlut = 0;
};
void GXInitTexObj(GXTexObj* texture, const void* texels, uint16_t width, uint16_t height, GXTexFmt format,
                  GXTexWrapMode wrapS, GXTexWrapMode wrapT, bool mipmap);
void GXInitTexObjCI(GXTexObj* texture, const void* texels, uint16_t width, uint16_t height, GXTexFmt format,
                    GXTexWrapMode wrapS, GXTexWrapMode wrapT, bool mipmap, uint32_t tlut);
// Inside a level the magnification filter counts, whatever the size.
void GXInitTexObjLOD(GXTexObj* texture, GXTexFilter minFilter, GXTexFilter magFilter, float minLod, float maxLod,
                     float lodBias, bool biasClamp, bool edgeLod, GXAnisotropy anisotropy);
GXTexWrapMode GXGetTexObjWrapS(const GXTexObj* texture);
GXTexWrapMode GXGetTexObjWrapT(const GXTexObj* texture);
void GXInitTlutObj(GXTlutObj* palette, const void* colors, GXTlutFmt format, uint16_t entries);
void GXLoadTlut(const GXTlutObj* palette, uint32_t tlut);
void GXLoadTexObj(const GXTexObj* texture, uint32_t map);
// Levels 0 to maxLod, or the first alone without mipmaps.
uint32_t GXGetTexBufferSize(uint16_t width, uint16_t height, GXTexFmt format, bool mipmap, uint8_t maxLod);

// ---- combiner ----

enum { GX_TEVSTAGE0, GX_TEVSTAGE_COUNT = 16 };
enum GXTevRegID { GX_TEVPREV, GX_TEVREG0, GX_TEVREG1, GX_TEVREG2, GX_TEVREG_COUNT };
enum GXTevKColorID { GX_KCOLOR0, GX_KCOLOR1, GX_KCOLOR2, GX_KCOLOR3, GX_KCOLOR_COUNT };
enum _GXTevColorArg {
    GX_CC_CPREV,
    GX_CC_APREV,
    GX_CC_C0,
    GX_CC_A0,
    GX_CC_C1,
    GX_CC_A1,
    GX_CC_C2,
    GX_CC_A2,
    GX_CC_TEXC,
    GX_CC_TEXA,
    GX_CC_RASC,
    GX_CC_RASA,
    GX_CC_ONE,
    GX_CC_HALF,
    GX_CC_KONST,
    GX_CC_ZERO
};
enum _GXTevAlphaArg { GX_CA_APREV, GX_CA_A0, GX_CA_A1, GX_CA_A2, GX_CA_TEXA, GX_CA_RASA, GX_CA_KONST, GX_CA_ZERO };
// The comparisons add c where a is greater than b, or equal to b; else 0. R8 compares red and A8 alpha; RGB8
// compares each component with its own. Bias and scale don't apply to them.
enum GXTevOp {
    GX_TEV_ADD,
    GX_TEV_SUB,
    GX_TEV_COMP_R8_GT,
    GX_TEV_COMP_R8_EQ,
    GX_TEV_COMP_RGB8_GT,
    GX_TEV_COMP_RGB8_EQ,
    GX_TEV_COMP_A8_GT = GX_TEV_COMP_RGB8_GT,
    GX_TEV_COMP_A8_EQ = GX_TEV_COMP_RGB8_EQ
};
enum GXTevBias { GX_TB_ZERO, GX_TB_ADDHALF, GX_TB_SUBHALF };
enum GXTevScale { GX_CS_SCALE_1, GX_CS_SCALE_2, GX_CS_SCALE_4, GX_CS_DIVIDE_2 };
enum GXTevKColorSel { GX_TEV_KCSEL_1, GX_TEV_KCSEL_K0, GX_TEV_KCSEL_K1, GX_TEV_KCSEL_K2, GX_TEV_KCSEL_K3 };
enum GXTevKAlphaSel { GX_TEV_KASEL_1, GX_TEV_KASEL_K0_A, GX_TEV_KASEL_K1_A, GX_TEV_KASEL_K2_A, GX_TEV_KASEL_K3_A };

// A stage gives (d + or - ((1 - c) a + c b) + bias) x scale, clamped to 0 to 255.
void GXSetNumTevStages(int count);
void GXSetTevOrder(uint32_t stage, uint32_t coordinate, uint32_t map, uint32_t channel);
void GXSetTevColorIn(uint32_t stage, _GXTevColorArg a, _GXTevColorArg b, _GXTevColorArg c, _GXTevColorArg d);
void GXSetTevAlphaIn(uint32_t stage, _GXTevAlphaArg a, _GXTevAlphaArg b, _GXTevAlphaArg c, _GXTevAlphaArg d);
void GXSetTevColorOp(uint32_t stage, GXTevOp op, GXTevBias bias, GXTevScale scale, GXTevRegID out);
void GXSetTevAlphaOp(uint32_t stage, GXTevOp op, GXTevBias bias, GXTevScale scale, GXTevRegID out);
void GXSetTevColor(GXTevRegID id, GXColor color);
void GXSetTevKColor(GXTevKColorID id, GXColor color);
void GXSetTevKColorSel(uint32_t stage, GXTevKColorSel selection);
void GXSetTevKAlphaSel(uint32_t stage, GXTevKAlphaSel selection);

// ---- pixels ----

enum GXCompare { GX_NEVER, GX_LESS, GX_EQUAL, GX_LEQUAL, GX_GREATER, GX_NEQUAL, GX_GEQUAL, GX_ALWAYS };
enum GXAlphaOp { GX_AOP_AND, GX_AOP_OR, GX_AOP_XOR, GX_AOP_XNOR };
enum GXBlendMode { GX_BM_NONE, GX_BM_BLEND, GX_BM_SUBTRACT };
enum GXBlendFactor {
    GX_BL_ZERO,
    GX_BL_ONE,
    GX_BL_SRCCLR,
    GX_BL_INVSRCCLR,
    GX_BL_SRCALPHA,
    GX_BL_INVSRCALPHA,
    GX_BL_DSTALPHA,
    GX_BL_INVDSTALPHA,
    GX_BL_DSTCLR = GX_BL_SRCCLR,
    GX_BL_INVDSTCLR = GX_BL_INVSRCCLR  // the other side's colour
};
enum GXLogicOp { GX_LO_NOOP };
enum GXZTexOp { GX_ZT_DISABLE, GX_ZT_ADD, GX_ZT_REPLACE };
enum GXFogType { GX_FOG_NONE, GX_FOG_PERSP_LIN };

void GXSetAlphaCompare(GXCompare first, uint8_t firstValue, GXAlphaOp join, GXCompare second, uint8_t secondValue);
void GXSetZMode(bool compare, GXCompare function, bool update);
void GXSetZCompLoc(bool beforeTexturing);
void GXSetZTexture(GXZTexOp op, GXTexFmt format, uint32_t bias);  // the last stage's texture gives the depth
void GXSetFog(GXFogType type, float start, float end, float nearZ, float farZ, GXColor color);
void GXSetBlendMode(GXBlendMode mode, GXBlendFactor source, GXBlendFactor destination, GXLogicOp op);
void GXSetColorUpdate(bool update);
void GXSetAlphaUpdate(bool update);

// ---- copies out of the embedded frame buffer (640 x 574) ----

enum GXPixelFmt { GX_PF_RGB8_Z24, GX_PF_RGBA6_Z24, GX_PF_RGB565_Z16 };  // the buffer keeps 8 bits and 24 in each
enum GXZFmt16 { GX_ZC_LINEAR, GX_ZC_NEAR, GX_ZC_MID, GX_ZC_FAR };
enum GXGamma { GX_GM_1_0, GX_GM_1_7, GX_GM_2_2 };

void GXSetPixelFmt(GXPixelFmt format, GXZFmt16 depthFormat);
void GXSetFieldMode(bool fields, bool halfAspect);
void GXSetCopyFilter(bool antiAliased, const uint8_t samplePattern[12][2], bool vertical, const uint8_t vFilter[7]);
void GXSetDispCopyGamma(GXGamma gamma);

// A copy that clears leaves this colour and depth behind, as far as colour, alpha and depth update are on.
void GXSetCopyClear(GXColor color, uint32_t depth);
void GXSetDispCopySrc(uint16_t left, uint16_t top, uint16_t width, uint16_t height);
void GXSetDispCopyDst(uint16_t width, uint16_t height);
uint32_t GXSetDispCopyYScale(float scale);  // gives the number of lines that a copy writes
void GXCopyDisp(void* frameBuffer, bool clear);
void GXSetTexCopySrc(uint16_t left, uint16_t top, uint16_t width, uint16_t height);
void GXSetTexCopyDst(uint16_t width, uint16_t height, GXTexFmt format);
void GXCopyTex(void* texels, bool clear);
