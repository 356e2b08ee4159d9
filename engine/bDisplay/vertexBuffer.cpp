/*
 * Vertex buffers are kept in a ring and handed to the primitive functions in ranges. An indexed
 * draw has its vertices read from memory after the call, so it stamps the buffer with bFlipCount,
 * and locking or destroying a buffer stamped in the current frame first waits for the graphics
 * processor. Buffers over a caller's BVERTTYPE_SINGLE vertices also get a bounding box for each
 * run of 256, with which indexed draws in perspective leave out what is out of sight. Vertices are
 * written between lock and unlock, as the unlock brings them from the cache to memory.
 */
#include "bDisplay/vertexBuffer.h"

#include <algorithm>
#include <cfloat>
#include <span>

#include "bActor/renderMode.h"
#include "bDisplay/display.h"
#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "console/os.h"

_TBVertexBuffer bVertexBufferList = {.next = &bVertexBufferList, .prev = &bVertexBufferList};
_TBIndexBuffer bIndexBufferList = {.next = &bIndexBufferList, .prev = &bIndexBufferList};

// The head is itself a link of the ring, so an empty ring needs no special case. Going in just
// before the head keeps the oldest first.
template <class Buffer>
static void Append(Buffer& head, Buffer* buffer) {
    buffer->next = &head;
    buffer->prev = head.prev;
    head.prev->next = buffer;
    head.prev = buffer;
}

template <class Buffer>
static void Unlink(Buffer* buffer) {
    buffer->prev->next = buffer->next;
    buffer->next->prev = buffer->prev;
}

// ---- What is out of sight

constexpr int kRunVertices = 256;

// Rounds up, so the last run may be short: 600 vertices make 3 runs, the last of 88.
static int RunCount(int vertices) { return (vertices + kRunVertices - 1) / kRunVertices; }

// Each box takes in two more vertices on either side, so a triangle with any corner in a run lies
// wholly within that run's box. Of 600 vertices, run 1 measures 254 to 513.
static void MeasureRuns(const _TBVertexBuffer* vb) {
    constexpr int kShared = 2;  // vertices of the last triangle
    const std::span vertices(static_cast<const _TBPrimVertex*>(vb->data), size_t(vb->count));
    for (int run = 0; run < RunCount(vb->count); ++run) {
        const int first = std::max(run * kRunVertices - kShared, 0);
        const int end = std::min((run + 1) * kRunVertices + kShared, vb->count);
        auto& [least, most] = vb->runs[run];
        std::ranges::fill(least, FLT_MAX);
        std::ranges::fill(most, -FLT_MAX);
        for (const _TBPrimVertex& vertex : vertices.subspan(size_t(first), size_t(end - first))) {
            const float at[] = {vertex.x, vertex.y, vertex.z};
            for (int i = 0; i < 3; ++i) {
                least[i] = std::min(least[i], at[i]);
                most[i] = std::max(most[i], at[i]);
            }
        }
    }
}

static bool IsOutOfSight(const _TBVertexRun& run) {
    const auto& [least, most] = run;
    return bdTestBBVisibility(bViewInfo.object, least[0], most[0], least[1], most[1], least[2], most[2]) ==
           BVISIBILITY_OUTSIDE;
}

// Calls draw(first, count) for all triangles that may be in the picture. No triangle of a run out of sight is.
template <class Draw>
static void ForEachSeen(uint32_t kind, const _TBVertexBuffer* vb, int first, int count, const Draw& draw) {
    // A part has to begin where a triangle begins, and in a strip at an even distance from first,
    // or its triangles would face the other way.
    const int step = kind == BPRIMKIND_TRIANGLES ? 3 : 2;  // a strip's triangles are turned round in turns
    const int end = first + count;
    int from = first;
    // With triangles from 0 and run 0 hidden, from is 256 and steps back to 255, so that the
    // triangle of 255 to 257 stays whole. Fewer than 3 vertices draw nothing, nor does an end
    // before from; this covers hidden runs in a row and ranges that start or end within one.
    const auto drawUpTo = [&](int to) {
        from -= (from - first) % step;
        if (to - from >= 3) draw(from, to - from);
    };
    for (int run = first / kRunVertices; run * kRunVertices < end; ++run) {
        if (!IsOutOfSight(vb->runs[run])) continue;
        drawUpTo(run * kRunVertices);
        from = (run + 1) * kRunVertices;
    }
    drawUpTo(end);
}

// ---- Buffers

static int Create(_TBVertexBuffer** out, int count, uint32_t type, uint32_t flags, void* data) {
    if (!bDisplayInfo.started) return 0;
    count = std::max(count, 1);
    const int vertexSize = bGetVertexSize(type);
    // The boxes are measured by reading the data as _TBPrimVertex, so other vertex types go
    // without.
    const bool hasRuns = data && type == BVERTTYPE_SINGLE;
    // Header and boxes, or header and own vertices, share one block that a single free releases.
    // The sum is made in 64 bits so that a large count is refused below instead of wrapping round.
    const uint64_t size = sizeof(_TBVertexBuffer) + (hasRuns ? RunCount(count) * sizeof(_TBVertexRun)
                                                     : data  ? 0
                                                             : uint64_t(count) * vertexSize);
    if (size > UINT32_MAX) return 0;
    void* block = bkHeapAlloc(uint32_t(size), BHEAP_DISPLAY);
    if (!block) return 0;

    auto* vb = new (block) _TBVertexBuffer;
    vb->data = data ? data : vb + 1;
    vb->count = count;
    vb->vertexSize = vertexSize;
    vb->flags = flags;
    vb->type = type;
    // Any stamp but the current one means unread, so a new buffer can be locked without a wait.
    vb->flipStamp = bFlipCount - 1;
    if (hasRuns) {
        vb->runs = reinterpret_cast<_TBVertexRun*>(vb + 1);
        MeasureRuns(vb);
    }
    Append(bVertexBufferList, vb);
    *out = vb;
    return 1;
}

int bdVertexBufferCreate(_TBVertexBuffer** out, int count, uint32_t type, uint32_t flags, int) {
    return Create(out, count, type, flags, nullptr);
}

int bVertexBufferCreateCopy(_TBVertexBuffer** out, int count, uint32_t type, uint32_t flags, void* data, int) {
    return Create(out, count, type, flags, data);
}

static void WaitUntilUnread(const _TBVertexBuffer* vb) {
    if (vb->flipStamp == bFlipCount) bBlockUntilIdle();
}

void bdVertexBufferDestroy(_TBVertexBuffer* vb) {
    WaitUntilUnread(vb);
    Unlink(vb);
    bkHeapFree(vb, "vbPtr");
}

// Boxes in runs are not measured again after a lock, so vertices that have them must keep their
// positions.
void* bdVertexBufferLock(_TBVertexBuffer* vb, uint32_t) {
    WaitUntilUnread(vb);
    return vb->data;
}

void bdVertexBufferUnlock(_TBVertexBuffer* vb) { DCStoreRange(vb->data, vb->vertexSize * vb->count); }

int bdVertexBufferGetSize(const _TBVertexBuffer* vb) { return vb->count; }

using PrimitiveDraw = void (*)(uint32_t kind, const void* vertices, int count, uint32_t type);

static bool DrawRange(PrimitiveDraw draw, uint32_t kind, const _TBVertexBuffer* vb, int first, int count) {
    // Subtracting avoids the overflow that first + count could have. In a buffer of 100, 20
    // vertices from 90 on are refused, since 90 > 80.
    if (first < 0 || count < 0 || first > vb->count - count) return false;
    draw(kind, static_cast<uint8_t*>(vb->data) + size_t(first) * vb->vertexSize, count, vb->type);
    return true;
}

// The vertices were taken at the call; an indexed draw of the same frame still protects the buffer.
static void DrawCopied(PrimitiveDraw draw, uint32_t kind, _TBVertexBuffer* vb, int first, int count) {
    if (DrawRange(draw, kind, vb, first, count) && vb->flipStamp != bFlipCount) vb->flipStamp = bFlipCount - 1;
}

void bdDrawPrimitiveVB(uint32_t kind, _TBVertexBuffer* vb, int first, int count) {
    DrawCopied(bdDrawPrimitive, kind, vb, first, count);
}

// Whatever kind the caller names, the vertices are drawn as points.
void bDrawPrimitiveVBNormalVector(uint32_t, _TBVertexBuffer* vb, int first, int count) {
    DrawCopied(bDrawPrimitiveNormalVector, BPRIMKIND_POINTS, vb, first, count);
}

void bDrawPrimitiveVBLineDraw(uint32_t kind, _TBVertexBuffer* vb, int first, int count) {
    DrawCopied(bDrawPrimitiveLineMode, kind, vb, first, count);
}

void bDrawPrimitiveVBShaderScaled(uint32_t kind, _TBVertexBuffer* vb, int first, int count) {
    DrawCopied(bdDrawPrimitiveShaderScaled, kind, vb, first, count);
}

void bDrawPrimitiveVBIndexed(uint32_t kind, _TBVertexBuffer* vb, int first, int count) {
    // The stamp is set only if something was drawn; when every run is hidden, a later lock needn't
    // wait for this call.
    const auto draw = [=](int from, int part) {
        if (DrawRange(bdDrawPrimitiveIndex, kind, vb, from, part)) vb->flipStamp = bFlipCount;
    };
    const bool isSolid = kind == BPRIMKIND_TRIANGLES || kind == BPRIMKIND_TRISTRIP;
    // Checked before ForEachSeen, which would otherwise look up runs beyond the last one. A range
    // that fails goes to the plain draw, where DrawRange refuses it.
    const bool isWhole = first >= 0 && count >= 0 && first <= vb->count - count;
    if (vb->runs && isSolid && isWhole && bViewInfo.projectionMode == BPROJECTION_PERSPECTIVE)
        ForEachSeen(kind, vb, first, count, draw);
    else
        draw(first, count);
}

void bdDrawPointSpriteVB(_TBVertexBuffer* vb, int first, int count, float) {
    bdDrawPrimitiveVB(BPRIMKIND_POINTS, vb, first, count);
}

void bSetVertexShader(int, _TBVertexBuffer*) {}

int bdIndexBufferCreate(_TBIndexBuffer** out, int count, uint32_t) {
    if (!bDisplayInfo.started) return 0;
    auto* ib = bkHeapNew<_TBIndexBuffer>(BHEAP_DISPLAY);
    if (!ib) return 0;
    ib->count = std::max(count, 1);
    ib->indexWidth = 16;
    Append(bIndexBufferList, ib);
    *out = ib;
    return 1;
}

// There is no wait as with vertices, because an index buffer has no data that could still be read.
void bdIndexBufferDestroy(_TBIndexBuffer* ib) {
    Unlink(ib);
    bkHeapFree(ib, "ibPtr");
}

void* bdIndexBufferLock(_TBIndexBuffer*, uint32_t) { return nullptr; }
void bdIndexBufferUnlock(_TBIndexBuffer*) {}
int bdIndexBufferGetSize(const _TBIndexBuffer* ib) { return ib->count; }
