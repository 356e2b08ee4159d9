/*
 * Sends arrays of vertex records to the graphics processor through GX, using a table of record
 * layouts so that one set of routines serves several vertex types. Each public draw passes Draw a
 * mask of accepted types, the exact number of vertices and a callback that writes them. Draw
 * updates matrix and texture stage state, checks the type, describes the vertex and brackets the
 * callback with GXBegin and GXEnd. Helpers between them reorder quads, move positions along
 * normals or turn faces into edges.
 */
#include "bDisplay/primitive.h"

#include <cstring>
#include <iterator>

#include "bActor/light.h"
#include "bActor/stages.h"
#include "bDisplay/display.h"
#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/log.h"

float bNormalLength = 20;
uint8_t bLineColour[4];

struct VertexRow {
    const char* name;
    int size;
    // Positions in the record; -1: the type has none. Types that can't be drawn leave them out.
    int matrix = -1, position = 0, normal = -1, colour = 0, uv = 0;
};

template <class Record>
constexpr VertexRow Row(const char* name, int matrix, int normal) {
    return {name, sizeof(Record), matrix, offsetof(Record, x), normal, offsetof(Record, r), offsetof(Record, u)};
}

// Indexed by EBVertexType, so the rows must keep the order of the enum. The packed rows begin with
// a one-byte matrix index, which puts the position at 1, the normal at 1 + 12 = 13 and the colour
// at 25. In the last row the texture coordinates start at 33 rather than 29, and the draws skip
// the four bytes between.
constexpr VertexRow kTypes[] = {
    Row<_TBPrimVertex>("BVERTTYPE_SINGLE", -1, offsetof(_TBPrimVertex, nx)),
    Row<_TBPrimVertex2D>("BVERTTYPE_SINGLE2D", -1, -1),
    {"BVERTTYPE_DUAL", 44},
    {"BVERTTYPE_DUAL2D", 40},
    {"BVERTTYPE_TRI", 52},
    {"BVERTTYPE_TRI2D", 48},
    {"BVERTTYPE_QUAD", 60},
    {"BVERTTYPE_QUAD2D", 56},
    Row<_TBBlendedPrimVertex>("BVERTTYPE_BLENDEDSINGLE", offsetof(_TBBlendedPrimVertex, matrix),
                              offsetof(_TBBlendedPrimVertex, nx)),
    {"BVERTTYPE_BLENDEDDUAL", 64},
    {"BVERTTYPE_BLENDEDTRI", 72},
    {"BVERTTYPE_BLENDEDQUAD", 80},
    {"BVERTTYPE_POINTSPRITE", 16},
    {"UNKNOWN", 37, 0, 1, 13, 25, 29},  // BVERTTYPE_DLSKIN, packed as it stands in display lists
    {"UNKNOWN", 41, 0, 1, 13, 25, 33},  // BVERTTYPE_DLSKIN2COLOUR
};
// Catches a type added without a row, but not rows in the wrong order.
static_assert(std::size(kTypes) == size_t(BVERTTYPE_DLSKIN2COLOUR) + 1);

constexpr uint32_t Types(std::initializer_list<EBVertexType> types) {
    uint32_t mask = 0;
    for (EBVertexType type : types) mask |= 1u << type;
    return mask;
}
constexpr uint32_t kSolidTypes = Types({BVERTTYPE_SINGLE, BVERTTYPE_BLENDEDSINGLE});

constexpr GXPrimitive kPrimitives[] = {GX_POINTS,        GX_LINES,       GX_LINESTRIP, GX_TRIANGLES,
                                       GX_TRIANGLESTRIP, GX_TRIANGLEFAN, GX_QUADS};

// The cast turns a negative type into a huge number, so it gives 0 as well. The two display list
// types also give 0, although their rows hold a size for the draws.
int bGetVertexSize(int type) { return uint32_t(type) <= BVERTTYPE_POINTSPRITE ? kTypes[type].size : 0; }

// ---- One primitive

namespace {

struct Primitive {
    const uint8_t* vertices;
    const VertexRow& row;
    bool twoColours;

    const uint8_t* Record(int i) const { return vertices + size_t(i) * row.size; }
};

}  // namespace

// The attributes enabled here must match what the callbacks send, vertex by vertex. The matrix
// index is direct even when the other attributes are indexed.
static void DescribeVertex(const VertexRow& row, bool twoColours, GXAttrType type) {
    GXClearVtxDesc();
    if (row.matrix >= 0) GXSetVtxDesc(GX_VA_PNMTXIDX, GX_DIRECT);
    GXSetVtxDesc(GX_VA_POS, type);
    GXSetVtxDesc(GX_VA_NRM, type);
    GXSetVtxDesc(GX_VA_CLR0, type);
    if (twoColours) GXSetVtxDesc(GX_VA_CLR1, type);
    GXSetVtxDesc(GX_VA_TEX0, type);
}

// Brings the graphics processor up to date and lets `send` write the vertices that `sent` announces.
template <class Send>
static void Draw(const char* function, const void* vertices, uint32_t type, uint32_t accepted,
                 GXPrimitive primitive, int sent, GXAttrType attributes, Send send) {
    bCalcTotalMatrix();
    bSetNumberOfActiveStages(bRenderState.textureStages, 0);
    // The range test must come first, as it protects both the shift and the table lookup. The
    // matrix and stage updates above take effect even if the type is refused.
    if (type >= std::size(kTypes) || !(accepted >> type & 1)) {
        bkPrintf("%s: Vertex type %d [%s] not yet supported\n", function, type,
                 type < std::size(kTypes) ? kTypes[type].name : "UNKNOWN");
        return;
    }
    // GXBegin announces a fixed number of vertices, and `send` must write exactly that many. Empty
    // input and unknown kinds end here.
    if (sent <= 0) return;
    const Primitive p = {static_cast<const uint8_t*>(vertices), kTypes[type], bColourChannels >= 2};
    DescribeVertex(p.row, p.twoColours, attributes);
    GXBegin(primitive, p.twoColours ? GX_VTXFMT1 : GX_VTXFMT0, sent);
    send(p);
    GXEnd();
}

// GX counts point sizes in sixths of a pixel, in one byte: 42 pixels give 252, the largest that
// fits, while 43 would wrap from 258 to 2.
void bdSetPointSize(int pixels) { GXSetPointSize(uint8_t(6 * pixels)); }

template <class T, size_t n>
struct Values {
    T value[n];
    // Copies bytes instead of casting the pointer, because packed records hold their floats at odd
    // offsets such as 1 and 13.
    explicit Values(const uint8_t* from) { std::memcpy(value, from, sizeof value); }
};
using Vector3 = Values<float, 3>;

// Writes the attributes in the order GX expects: matrix index, position, normal, colours, texture
// coordinates. The descriptor always includes a normal, so records without one send a fixed
// vector. With two colour channels, the same colour goes out twice.
static void SendVertex(const Primitive& p, const uint8_t* record, const float* position, const uint8_t* colour) {
    constexpr float kFacingViewer[] = {0, 0, -1};
    if (p.row.matrix >= 0) GXMatrixIndex1x8(record[p.row.matrix]);
    GXPosition3f32(position[0], position[1], position[2]);
    if (p.row.normal >= 0)
        GXSend(Vector3(record + p.row.normal).value);
    else
        GXSend(kFacingViewer);
    for (int i = 0; i <= p.twoColours; ++i) GXColor4u8(colour[0], colour[1], colour[2], colour[3]);
    GXSend(Values<float, 2>(record + p.row.uv).value);
}

// Needs a row with a normal, so the callers' masks leave out BVERTTYPE_SINGLE2D. The position is a
// copy; the caller's record stays unchanged.
static void SendMoved(const Primitive& p, const uint8_t* record, const float* scale) {
    Vector3 position(record + p.row.position);
    const Vector3 normal(record + p.row.normal);
    for (int i = 0; i < 3; ++i) position.value[i] += normal.value[i] * scale[i];
    SendVertex(p, record, position.value, record + p.row.colour);
}

// The graphics processor wants the corners of a quad around its rim.
template <class Send>
static void ForEachVertex(uint32_t kind, int count, Send send) {
    // Records 4 to 7 go out as 5, 7, 6, 4. The count must be a multiple of four, or this would
    // reach past the last record.
    constexpr int kRim[] = {1, 3, 2, 0};
    for (int i = 0; i < count; ++i) send(kind == BPRIMKIND_QUADS ? (i & ~3) + kRim[i & 3] : i);
}

// What makes no whole quad is left out.
static int UsableCount(uint32_t kind, int count) {
    return kind >= std::size(kPrimitives) ? 0 : kind == BPRIMKIND_QUADS ? count & ~3 : count;
}

template <class Send>
static void DrawKind(const char* function, uint32_t kind, const void* vertices, int count, uint32_t type,
                     uint32_t accepted, GXAttrType attributes, Send send) {
    const int usable = UsableCount(kind, count);
    // UsableCount gives 0 for an unknown kind, so the table is read only with a valid index.
    // GX_POINTS is a mere filler then, since Draw returns before GXBegin.
    const GXPrimitive primitive = usable ? kPrimitives[kind] : GX_POINTS;
    Draw(function, vertices, type, accepted, primitive, usable, attributes,
         [&](const Primitive& p) { ForEachVertex(kind, usable, [&](int i) { send(p, i); }); });
}

// ---- The draws

void bdDrawPrimitive(uint32_t kind, const void* vertices, int count, uint32_t type) {
    constexpr uint32_t kAccepted = kSolidTypes | Types({BVERTTYPE_SINGLE2D});
    DrawKind("bdDrawPrimitive", kind, vertices, count, type, kAccepted, GX_DIRECT, [](const Primitive& p, int i) {
        const uint8_t* record = p.Record(i);
        SendVertex(p, record, Vector3(record + p.row.position).value, record + p.row.colour);
    });
}

static void DrawScaled(const char* function, uint32_t accepted, uint32_t kind, const void* vertices, int count,
                       uint32_t type, const float* scale) {
    DrawKind(function, kind, vertices, count, type, accepted, GX_DIRECT,
             [&](const Primitive& p, int i) { SendMoved(p, p.Record(i), scale); });
}

void bDrawPrimitiveScaled(uint32_t kind, const void* vertices, int count, uint32_t type, const float* scale) {
    DrawScaled("bDrawPrimitiveScaled", kSolidTypes, kind, vertices, count, type, scale);
}

void bDrawDLPrimitiveScaled(uint32_t kind, const void* vertices, int count, uint32_t type, const float* scale) {
    constexpr uint32_t kAccepted = Types({BVERTTYPE_DLSKIN, BVERTTYPE_DLSKIN2COLOUR});
    DrawScaled("bDrawDLPrimitiveScaled", kAccepted, kind, vertices, count, type, scale);
}

void bDrawPrimitiveNormalVector(uint32_t, const void* vertices, int count, uint32_t type) {
    // A zero scale leaves the start of each line on the vertex. With length 20, position (1, 2, 3)
    // and normal (0, 1, 0) give a line to (1, 22, 3). The kind plays no part.
    const float base[3] = {}, tip[3] = {bNormalLength, bNormalLength, bNormalLength};
    Draw("bDrawPrimitiveNormalVector", vertices, type, kSolidTypes, GX_LINES, 2 * count, GX_DIRECT,
         [&](const Primitive& p) {
             for (int i = 0; i < count; ++i) {
                 SendMoved(p, p.Record(i), base);
                 SendMoved(p, p.Record(i), tip);
             }
         });
}

// Calls line(a, b) for each edge; quads are in strip order.
template <class Line>
static void ForEachEdge(uint32_t kind, int count, Line line) {
    // Walks around the rim, so a quad gives the edges 0-1, 1-3, 3-2 and 2-0 without a diagonal.
    constexpr int kQuad[] = {0, 1, 3, 2};
    if (kind == BPRIMKIND_QUADS) {
        for (int i = 0; i < count; ++i) line((i & ~3) + kQuad[i & 3], (i & ~3) + kQuad[(i + 1) & 3]);
    } else if (kind == BPRIMKIND_TRIANGLES) {
        for (int i = 0; i < count; ++i) line(i, i % 3 == 2 ? i - 2 : i + 1);
    } else {
        // Each further vertex of a strip adds two edges: four vertices give 0-1, then 1-2 and 2-0,
        // then 2-3 and 3-1. This needs at least two vertices, which holds because Draw skips the
        // callback when EdgeCount is 0.
        line(0, 1);
        for (int i = 0; i < count - 2; ++i) line(i + 1, i + 2), line(i + 2, i);
    }
}

// Must agree with the number of calls ForEachEdge makes, as it sets the count given to GXBegin. A
// strip of four has (4 - 2) * 2 + 1 = 5 edges. Kinds not listed draw nothing.
static int EdgeCount(uint32_t kind, int count) {
    switch (kind) {
        case BPRIMKIND_QUADS: return count & ~3;
        case BPRIMKIND_TRIANGLES: return count - count % 3;
        case BPRIMKIND_TRISTRIP: return count < 2 ? 0 : (count - 2) * 2 + 1;
        default: return 0;
    }
}

void bDrawPrimitiveLineMode(uint32_t kind, const void* vertices, int count, uint32_t type) {
    const int edges = EdgeCount(kind, count);
    Draw("bDrawPrimitiveLineMode", vertices, type, kSolidTypes, GX_LINES, 2 * edges, GX_DIRECT,
         [&](const Primitive& p) {
             const auto send = [&](int i) {
                 const uint8_t* record = p.Record(i);
                 SendVertex(p, record, Vector3(record + p.row.position).value, bLineColour);
             };
             // Quads and triangles have as many edges as usable vertices, so `edges` also drops an
             // incomplete last face; a strip needs its real vertex count.
             ForEachEdge(kind, kind == BPRIMKIND_TRISTRIP ? count : edges, [&](int a, int b) { send(a), send(b); });
         });
}

void bdDrawPrimitiveIndex(uint32_t kind, const void* vertices, int count, uint32_t type) {
    if (type < std::size(kTypes)) {
        const VertexRow& row = kTypes[type];
        const auto* base = static_cast<const uint8_t*>(vertices);
        // The arrays point into the caller's records with the record size as stride. The records
        // must therefore be written back from the data cache and stay unchanged until the graphics
        // processor has read them. Both colour arrays share one address.
        GXSetArray(GX_VA_POS, base + row.position, row.size);
        GXSetArray(GX_VA_NRM, base + row.normal, row.size);
        GXSetArray(GX_VA_CLR0, base + row.colour, row.size);
        GXSetArray(GX_VA_CLR1, base + row.colour, row.size);
        GXSetArray(GX_VA_TEX0, base + row.uv, row.size);
    }
    DrawKind("bdDrawPrimitiveIndex", kind, vertices, count, type, kSolidTypes, GX_INDEX16,
             [](const Primitive& p, int i) {
                 if (p.row.matrix >= 0) GXMatrixIndex1x8(p.Record(i)[p.row.matrix]);
                 // Indices have 16 bits, so a draw can address records 0 to 65535 only.
                 const uint16_t index = i;
                 GXSend({index, index, index, index});
                 if (p.twoColours) GXSend({index});
             });
}

// Separate primitives drop an incomplete remainder, so 7 triangle vertices count as 2. Strips
// share vertices: 5 give 4 lines or 3 triangles.
int bPrimCount(uint32_t kind, int count) {
    switch (kind) {
        case BPRIMKIND_POINTS: return count;
        case BPRIMKIND_LINES: return count / 2;
        case BPRIMKIND_LINESTRIP: return count - 1;
        case BPRIMKIND_TRIANGLES: return count / 3;
        default: return count - 2;
    }
}

int bdGetPolyCount() { return bDisplayInfo.polyCount; }
