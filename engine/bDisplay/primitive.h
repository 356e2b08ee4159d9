// Vertex records and the draws that turn an array of them into one primitive.
// Object matrix, projection mode, render states and textures apply as they stand. The vertices are taken at the
// call. The four vertices of a quad are given in strip order: the first and the fourth are opposite corners.
#pragma once

#include <cstdint>

enum EBVertexType : uint32_t {
    BVERTTYPE_SINGLE,
    BVERTTYPE_SINGLE2D,
    BVERTTYPE_DUAL,
    BVERTTYPE_DUAL2D,
    BVERTTYPE_TRI,
    BVERTTYPE_TRI2D,
    BVERTTYPE_QUAD,
    BVERTTYPE_QUAD2D,
    BVERTTYPE_BLENDEDSINGLE,
    BVERTTYPE_BLENDEDDUAL,
    BVERTTYPE_BLENDEDTRI,
    BVERTTYPE_BLENDEDQUAD,
    BVERTTYPE_POINTSPRITE,
    BVERTTYPE_DLSKIN,
    BVERTTYPE_DLSKIN2COLOUR
};

enum EBPrimKind : uint32_t {
    BPRIMKIND_POINTS,
    BPRIMKIND_LINES,
    BPRIMKIND_LINESTRIP,
    BPRIMKIND_TRIANGLES,
    BPRIMKIND_TRISTRIP,
    BPRIMKIND_TRIFAN,
    BPRIMKIND_QUADS
};

struct _TBPrimVertex {
    float x = 0, y = 0, z = 0;
    float nx = 0, ny = 0, nz = 0;
    uint8_t r = 0, g = 0, b = 0, a = 0;
    float u = 0, v = 0;
};

struct _TBPrimVertex2D {
    float x = 0, y = 0, z = 0;
    float w = 0;  // 1 / w of the projected point; not drawn with
    uint8_t r = 0, g = 0, b = 0, a = 0;
    uint32_t fog = 0;  // fog factor in the top byte; not drawn with
    float u = 0, v = 0;
};

struct _TBBlendedPrimVertex {
    float x = 0, y = 0, z = 0;
    float weight[3] = {};
    uint8_t matrix[3] = {};  // the first one is drawn with
    uint8_t spare = 0;
    float nx = 0, ny = 0, nz = 0;
    uint8_t r = 0, g = 0, b = 0, a = 0;
    float u = 0, v = 0;
};

static_assert(sizeof(_TBPrimVertex) == 36 && sizeof(_TBPrimVertex2D) == 32 && sizeof(_TBBlendedPrimVertex) == 52);

// Known by name and size only: nothing draws them.
struct _TBDualPrimVertex;
struct _TBDualPrimVertex2D;
struct _TBTriPrimVertex;
struct _TBTriPrimVertex2D;
struct _TBQuadPrimVertex;
struct _TBQuadPrimVertex2D;

extern float bNormalLength;     // of the lines that bDrawPrimitiveNormalVector draws
extern uint8_t bLineColour[4];  // of bDrawPrimitiveLineMode

void bdSetPointSize(int pixels);  // 1, until it is set

int bGetVertexSize(int type);  // 0 for a type without a size

void bdDrawPrimitive(uint32_t kind, const void* vertices, int count, uint32_t type);
inline void bdDrawPrimitive(uint32_t kind, const _TBPrimVertex* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_SINGLE);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBPrimVertex2D* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_SINGLE2D);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBDualPrimVertex* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_DUAL);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBDualPrimVertex2D* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_DUAL2D);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBTriPrimVertex* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_TRI);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBTriPrimVertex2D* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_TRI2D);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBQuadPrimVertex* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_QUAD);
}
inline void bdDrawPrimitive(uint32_t kind, const _TBQuadPrimVertex2D* v, int count) {
    bdDrawPrimitive(kind, v, count, BVERTTYPE_QUAD2D);
}

// Positions moved along their normals by the three scales.
void bDrawPrimitiveScaled(uint32_t kind, const void* vertices, int count, uint32_t type, const float* scale);
void bDrawDLPrimitiveScaled(uint32_t kind, const void* vertices, int count, uint32_t type, const float* scale);

void bDrawPrimitiveNormalVector(uint32_t kind, const void* vertices, int count, uint32_t type);
void bDrawPrimitiveLineMode(uint32_t kind, const void* vertices, int count, uint32_t type);
// The graphics processor reads the vertices from memory.
void bdDrawPrimitiveIndex(uint32_t kind, const void* vertices, int count, uint32_t type);

int bPrimCount(uint32_t kind, int count);
int bdGetPolyCount();
