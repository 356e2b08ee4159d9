// GXBegin to GXEnd gather draws. Later the vertices become corners, the corners primitives, and these go to the
// tiles that they touch.
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "gx/capture.h"
#include "gx/fetch.h"
#include "gx/paint.h"
#include "gx/transform.h"
#include "service.h"

// The span still free for the vertices of the open draw. GXBegin points it at the gathering bytes,
// and GXEnd takes the distance that its start has moved as the amount sent, then empties it.
GXVertexRoom g_gxVertexRoom;

namespace gx {
namespace {

constexpr int kFetchedTogether = 256;  // vertices; they stay in the nearest cache
// Of a long draw, so that threads can share it: whole points, lines, triangles and quads.
constexpr int kDrawPart = 1536;

// Holds one draw between GXBegin and GXEnd. The bytes only grow and are used again by the next
// draw, so a small draw after a large one needs no allocation.
struct Begun {
    GXPrimitive primitive = GX_POINTS;
    VertexStream stream;
    std::vector<uint8_t> sent;
} s_begun;

// Draws in a row with unchanged pixel state share one record. A new one is captured for the first
// draw of a batch, after a state change, or when the texture version has moved on. Callers get an
// index rather than a pointer, because the vector may move its records as it grows.
uint32_t StateIndex() {
    static uint32_t version;
    std::vector<PixelState>& states = CurrentBatch().states;
    if (states.empty() || g_pixelStateChanged || version != TextureVersion()) {
        Capture(&states.emplace_back());
        g_pixelStateChanged = false;
        version = TextureVersion();
    }
    return static_cast<uint32_t>(states.size() - 1);
}

// Turns one draw into corners, primitives and tile entries, all appended to one part. Corners lie
// in a flat array of floats and are named by the index of their first float, which stays valid
// when clipping makes the array grow; pointers into it don't. The draw, the layout and the painter
// are held by reference and must outlive the object.
class Assembler {
  public:
    Assembler(const Draw& draw, const PixelState& state, const Painter& painter, Part* part)
        : m_draw(draw),
          m_painter(painter),
          m_layout(state.layout),
          m_bounds(state.bounds),
          m_pointSize(state.pointSize),
          m_part(*part) {
        // A corner is x and y followed by the layout's values, of which the first two are depth
        // and 1/w. Hence the offset 4 and the count less 2 wherever the rest is copied.
        m_stride = 2 + m_layout.values;
    }

    void Assemble() {
        Convert();
        int count = m_draw.count;
        switch (m_draw.primitive) {
            case GX_POINTS:
                for (int i = 0; i < count; i++) Point(i);
                break;
            case GX_LINES:
                // Each case starts at the last vertex of its first primitive, so leftover vertices
                // that complete none are ignored.
                for (int i = 1; i < count; i += 2) Line(i - 1, i);
                break;
            case GX_LINESTRIP:
                for (int i = 1; i < count; i++) Line(i - 1, i);
                break;
            case GX_TRIANGLES:
                for (int i = 2; i < count; i += 3) Triangle(i - 2, i - 1, i);
                break;
            case GX_TRIANGLESTRIP:
                // Every second triangle swaps its first two vertices to keep the winding: i = 2
                // gives 0, 1, 2 and i = 3 gives 2, 1, 3. Culling depends on this.
                for (int i = 2; i < count; i++) Triangle(i - 2 + i % 2, i - 1 - i % 2, i);
                break;
            case GX_TRIANGLEFAN:
                for (int i = 2; i < count; i++) Triangle(0, i - 1, i);
                break;
            case GX_QUADS:
                // A quad 0 to 3 becomes the triangles 0, 1, 2 and 0, 2, 3, with the same winding.
                for (int i = 3; i < count; i += 4) Triangle(i - 3, i - 2, i - 1), Triangle(i - 3, i - 1, i);
                break;
        }
    }

  private:
    void Convert() {
        // Kept for each thread to save allocations. m_points refers to this storage, so it holds
        // only until the next Convert on the same thread; each Assembler has to finish before the
        // next one starts.
        thread_local std::vector<ClipPoint> points;
        thread_local std::vector<SentVertex> vertices;
        int count = m_draw.count;
        points.resize(count);
        // Rounded up to whole groups, so there is room for a full last group. The mask needs a
        // power of two: with groups of 8, 13 vertices would get room for 16.
        const int room = (std::min(count, kFetchedTogether) + kVerticesTogether - 1) & -kVerticesTogether;
        // Filled once before the loop. An attribute that the stream lacks keeps these defaults for
        // the entire draw, as Fetch leaves it alone.
        vertices.assign(room, {.matrix = static_cast<uint8_t>(m_draw.transform.currentMatrix)});
        m_first = static_cast<uint32_t>(m_part.corners.size());
        // Grown to the full size before the loop, because pointers to the corners are handed out
        // inside it.
        m_part.corners.resize(m_first + static_cast<size_t>(count) * m_stride);
        Transform transform(m_draw.transform, m_draw.stream, m_layout);
        const uint8_t* sent = &m_part.vertices[m_draw.start];
        for (int done = 0; done < count; done += kFetchedTogether) {
            int part = std::min(count - done, kFetchedTogether);
            m_draw.stream.Fetch(sent + static_cast<size_t>(done) * m_draw.stream.Bytes(), part, vertices.data());
            m_painter.light(m_draw.transform, m_layout, vertices.data(), part, &m_part.corners[CornerOf(done)]);
            for (int i = 0; i < part; i++)
                points[done + i] = transform.Apply(vertices[i], &m_part.corners[CornerOf(done + i)]);
        }
        m_points = points;
    }

    uint32_t CornerOf(int vertex) const { return m_first + static_cast<uint32_t>(vertex) * m_stride; }

    void Point(int a) {
        // Points are never clipped: one is either dropped whole or kept.
        if (!(m_points[a].outside & (kSides | kBroken))) AddPoint(CornerOf(a));
    }

    void Line(int a, int b) { Connect(std::array{a, b}); }
    void Triangle(int a, int b, int c) { Connect(std::array{a, b, c}); }

    template <size_t kCount>
    void Connect(const std::array<int, kCount>& vertices) {
        int all = ~0, any = 0;
        for (int i : vertices) all &= m_points[i].outside, any |= m_points[i].outside;
        // If all vertices lie outside of one common side, nothing can show. A single broken vertex
        // drops the primitive, as it has no usable place.
        if (all & kSides || any & kBroken) return;
        std::array<uint32_t, kCount> corners;
        for (size_t i = 0; i < kCount; i++) corners[i] = CornerOf(vertices[i]);
        // Only these cases need new corners. What merely crosses another side goes on whole, and
        // AddToTiles limits it to the bounds.
        if (any & (kNear | kFar | kFarAside)) return Clip(vertices);
        Add(corners);
    }

    // ---- clipping ----

    struct Clipped {
        Floats4 at;
        float values[kMostValues];  // those after depth and 1/w
    };

    // What is left inside of each side in turn. A line counts as a polygon there and back.
    template <size_t kCount>
    void Clip(const std::array<int, kCount>& vertices) {
        // A position is inside of a plane if their dot product isn't negative. The first two keep
        // z between -w and 0: z = -2 with w = 1 gives -1 for the first and is outside. The others
        // limit x and y to kGuard times w.
        constexpr Floats4 kPlanes[] = {{0, 0, 1, 1},       {0, 0, -1, 0},     {1, 0, 0, kGuard},
                                       {-1, 0, 0, kGuard}, {0, 1, 0, kGuard}, {0, -1, 0, kGuard}};
        std::vector<Clipped>&polygon = m_polygon, &rest = m_rest;
        polygon.clear();
        for (int i : vertices) {
            Clipped& corner = polygon.emplace_back(Clipped{m_points[i].at, {}});
            std::copy_n(&m_part.corners[CornerOf(i) + 4], m_layout.values - 2, corner.values);
        }
        for (Floats4 plane : kPlanes) {
            rest.clear();
            auto inside = [&](const Clipped& c) {
                Floats4 product = c.at * plane;
                return product[0] + product[1] + product[2] + product[3];
            };
            // Each edge gives its start if that is inside, and the cut if it crosses the plane. A
            // triangle A, B, C with only C outside becomes A, B, the cut on BC and the cut on CA.
            for (size_t i = 0; i < polygon.size(); i++) {
                const Clipped &here = polygon[i], &next = polygon[(i + 1) % polygon.size()];
                float from = inside(here), to = inside(next);
                if (from >= 0) rest.push_back(here);
                if ((from >= 0) != (to >= 0))
                    rest.push_back(from >= 0 ? Between(here, next, from, to) : Between(next, here, to, from));
            }
            // The edge back cuts a line at the same point again. With a inside and b outside the
            // list is a, cut, cut, and the last one must go.
            if (kCount == 2 && rest.size() > 2) rest.resize(2);
            if (rest.size() < kCount) return;
            std::swap(polygon, rest);
        }
        AddClipped(kCount);
    }

    // Always from the inside out, so that neighbours are cut at the same point.
    Clipped Between(const Clipped& in, const Clipped& out, float inside, float outside) const {
        // The share of the way from the inner to the outer corner: distances 3 and -1 give 3 / 4.
        // The divisor is above zero, because one distance is at least 0 and the other below it.
        float part = inside / (inside - outside);
        Clipped result;
        result.at = in.at + (out.at - in.at) * part;
        for (int i = 0; i < m_layout.values - 2; i++)
            result.values[i] = in.values[i] + (out.values[i] - in.values[i]) * part;
        return result;
    }

    void AddClipped(size_t kind) {
        uint32_t first = static_cast<uint32_t>(m_part.corners.size());
        Projection projection(m_draw.transform.viewport);
        for (const Clipped& corner : m_polygon) {
            // Gives up the whole primitive before the projection divides by too small a w. Corners
            // added so far stay in the part, but no primitive names them.
            if (corner.at[3] < kNearestW) return;
            size_t start = m_part.corners.size();
            m_part.corners.resize(start + m_stride);
            projection.Apply(corner.at, &m_part.corners[start]);
            std::copy_n(corner.values, m_layout.values - 2, &m_part.corners[start + 4]);
        }
        if (kind == 2) return Add(std::array{first, first + m_stride});
        // The polygon is convex, so a fan from its first corner covers it; five corners give three
        // triangles.
        for (uint32_t i = 2; i < m_polygon.size(); i++)
            Add(std::array{first, first + (i - 1) * m_stride, first + i * m_stride});
    }

    // ---- to the tiles ----

    const float* At(uint32_t corner) const { return &m_part.corners[corner]; }

    void AddPoint(uint32_t a) { AddToTiles({a, kNoCorner, kNoCorner}, PointArea(At(a), m_pointSize)); }

    // Both end pixels are included, hence the 1 added to the exclusive right and bottom.
    void Add(const std::array<uint32_t, 2>& line) {
        const float *a = At(line[0]), *b = At(line[1]);
        AddToTiles({line[0], line[1], kNoCorner},
                   {PixelOf(std::min(a[0], b[0])), PixelOf(std::min(a[1], b[1])), PixelOf(std::max(a[0], b[0])) + 1,
                    PixelOf(std::max(a[1], b[1])) + 1});
    }

    void Add(const std::array<uint32_t, 3>& triangle) {
        const float *a = At(triangle[0]), *b = At(triangle[1]), *c = At(triangle[2]);
        // Twice the signed area. The products are taken in double, so that thin triangles keep
        // their sign and aren't mistaken for empty ones.
        double area =
            static_cast<double>(b[0] - a[0]) * (c[1] - a[1]) - static_cast<double>(c[0] - a[0]) * (b[1] - a[1]);
        bool front = area > 0;  // clockwise, as y runs down
        if (area == 0 || m_draw.transform.cull == (front ? GX_CULL_FRONT : GX_CULL_BACK)) return;
        // If a pixel had 16 subpixels, this would be 7: an edge at 8, the centre, still gives
        // pixel 0, and one at 9 gives pixel 1. The same rounding serves the exclusive right and
        // bottom, so an edge shared by two triangles splits the pixels between them.
        constexpr float kToCentre = kSubpixels / 2 - 1;  // a pixel belongs to the triangle by its centre
        auto first = [](float edge) { return PixelOf(edge + kToCentre); };
        std::array<uint32_t, 3> corners = triangle;
        // From here on all triangles have the same winding, whichever side they show.
        if (!front) std::swap(corners[1], corners[2]);
        AddToTiles(corners, {first(std::min({a[0], b[0], c[0]})), first(std::min({a[1], b[1], c[1]})),
                             first(std::max({a[0], b[0], c[0]})), first(std::max({a[1], b[1], c[1]}))});
    }

    // The primitive is stored once, and its index goes to each tile that its rectangle touches,
    // even if the shape itself misses the tile. Indices are appended in drawing order, so each
    // tile's list keeps that order. Nothing is stored if the bounds leave no pixel.
    void AddToTiles(const std::array<uint32_t, 3>& corners, Rectangle touched) {
        touched = touched.And(m_bounds);
        if (touched.Empty()) return;
        auto index = static_cast<uint32_t>(m_part.primitives.size());
        m_part.primitives.push_back({m_draw.state, {corners[0], corners[1], corners[2]}});
        // Bottom and right are exclusive, so 1 is taken off; otherwise a rectangle ending on a
        // tile's edge would enter the next tile too.
        for (int y = touched.top / kTileHeight; y <= (touched.bottom - 1) / kTileHeight; y++)
            for (int x = touched.left / kTileWidth; x <= (touched.right - 1) / kTileWidth; x++)
                m_part.tiles[y * kTilesAcross + x].push_back(index);
    }

    const Draw& m_draw;
    const Painter& m_painter;
    const Layout& m_layout;
    const Rectangle m_bounds;
    const int m_pointSize;
    Part& m_part;
    uint32_t m_stride, m_first = 0;
    std::span<const ClipPoint> m_points;
    std::vector<Clipped> m_polygon, m_rest;
};

// Vertices that the next part of a draw needs again. Of a strip's triangles each second one is turned round, so its
// parts have an even number of them.
int Shared(GXPrimitive primitive) { return primitive == GX_TRIANGLESTRIP ? 2 : primitive == GX_LINESTRIP ? 1 : 0; }

}  // namespace

void MakePrimitives(const Batch& batch, const Painter& painter, Part* part) {
    for (const Draw& draw : part->draws) Assembler(draw, batch.states[draw.state], painter, part).Assemble();
}

}  // namespace gx

using namespace gx;

void GXBegin(GXPrimitive primitive, GXVtxFmt format, uint16_t vertices) {
    s_begun.primitive = primitive;
    // Descriptor, formats and arrays are read now, so changing them before GXEnd doesn't alter how
    // this draw's bytes are understood.
    s_begun.stream = VertexStream(format);
    size_t bytes = static_cast<size_t>(s_begun.stream.Bytes()) * vertices;
    if (s_begun.sent.size() < bytes) s_begun.sent.resize(bytes);
    g_gxVertexRoom = {s_begun.sent.data(), s_begun.sent.data() + bytes};
}

void GXEnd() {
    const uint8_t* sent = s_begun.sent.data();
    ptrdiff_t bytes = g_gxVertexRoom.at - sent;
    g_gxVertexRoom = {};
    const VertexStream& stream = s_begun.stream;
    // A stream without attributes has no bytes either and leaves here, before the division by its
    // size.
    if (bytes <= 0 || !stream.Complete() || Options().blind) return;
    // Counts what was really sent, not what GXBegin announced; an unfinished last vertex is
    // dropped.
    int count = static_cast<int>(bytes / stream.Bytes());
    const int shared = Shared(s_begun.primitive);
    // All triangles of a fan need vertex 0, so a fan stays in one piece.
    const int part = s_begun.primitive == GX_TRIANGLEFAN ? count : kDrawPart;
    // A part starts again at the shared vertices. A strip of 2000 gives vertices 0 to 1535, then
    // 1534 to 1999; the even step of 1534 keeps the turning of its triangles. Once only shared
    // vertices are left, no primitive remains and the loop ends.
    for (const int step = part - shared; count > shared; count -= step, sent += size_t(step) * stream.Bytes()) {
        // Asked anew for each part, so that the index belongs to the batch that is current then.
        uint32_t state = StateIndex();
        if (CurrentBatch().states[state].bounds.Empty()) return;
        Part& to = CurrentBatch().PartToFill();
        size_t start = to.vertices.size();
        int taken = std::min(part, count);
        // Copies indexed values out of the program's arrays now, so the program may change them
        // after GXEnd although the primitives are made later.
        VertexStream gathered = stream.Gather(sent, taken, &to.vertices);
        to.draws.push_back({s_begun.primitive, state, g_state, gathered, start, taken});
        PaintIfLarge();
    }
}
