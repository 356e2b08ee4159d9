/*
 * Takes vertices through the position matrix and the projection to clip space, flags the limits
 * they break, and gives those that can be divided by w a place on the screen. Texture coordinates
 * are generated into the same corner. The Transform constructor lays the matrices out as columns
 * once, so that Apply can multiply four lanes at a time. It keeps references to the state and the
 * layout, which must outlive it and stay unchanged.
 */
#include "gx/transform.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace gx {
namespace {

using Vector = std::array<float, 3>;

float Dot(const Vector& a, const Vector& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

Vector Normalised(const Vector& v) {
    float length = std::sqrt(Dot(v, v));
    // A vector of length 0 stays 0 instead of becoming NaN.
    return length > 0 ? Vector{v[0] / length, v[1] / length, v[2] / length} : Vector{};
}

float Row(const std::array<float, 4>& row, const Vector& v, float last) {
    return row[0] * v[0] + row[1] * v[1] + row[2] * v[2] + row[3] * last;
}
Vector Multiply(const Matrix& m, const Vector& v, float last) {
    return {Row(m[0], v, last), Row(m[1], v, last), Row(m[2], v, last)};
}

// ---- texture coordinates ----

Vector SourceOf(GXTexGenSrc source, const SentVertex& vertex) {
    if (source == GX_TG_POS) return {vertex.position[0], vertex.position[1], vertex.position[2]};
    if (source == GX_TG_NRM) return {vertex.normal[0], vertex.normal[1], vertex.normal[2]};
    const float* sent = vertex.coordinates[std::clamp<int>(source - GX_TG_TEX0, 0, GX_TEXCOORD_COUNT - 1)];
    return {sent[0], sent[1], 1};
}

// The order matters: texture matrix, normalising, post matrix. GX_PTTEXMTX_COUNT means no post
// matrix.
Vector Generate(const TransformState& state, const CoordinateGenerator& generator, int matrix,
                const SentVertex& vertex) {
    Vector result = Multiply(state.textureMatrices[matrix], SourceOf(generator.source, vertex), 1);
    if (generator.type == GX_TG_MTX2x4) result[2] = 1;
    if (generator.normalise) result = Normalised(result);
    if (generator.postMatrix == GX_PTTEXMTX_COUNT) return result;
    return Multiply(state.postMatrices[generator.postMatrix], result, 1);
}

// Tells whether the sent pair can be copied as it is; GX_TEXMTX_COUNT counts as a matrix that
// changes nothing.
bool IsPlain(const CoordinateGenerator& generator, int coordinate) {
    return generator.source == GX_TG_TEX0 + coordinate && generator.matrix == GX_TEXMTX_COUNT &&
           !generator.normalise && generator.postMatrix == GX_PTTEXMTX_COUNT;
}

void Store(float* to, Floats4 value) { std::memcpy(to, &value, sizeof value); }

// Rounds to the nearest whole number, halves upwards. Conversion cuts towards zero, so negative
// values may need one less: -2.7 becomes -2.2, is cut to -2, which is greater, and ends as -3. The
// values must fit an int.
Floats4 Rounded(Floats4 value) {
    value += 0.5f;
    Floats4 whole = __builtin_convertvector(__builtin_convertvector(value, Ints4), Floats4);
    return whole - (whole > value ? Floats4{} + 1 : Floats4{});
}

}  // namespace

uint8_t OutsideOf(Floats4 at) {
    float w = at[3], guard = kGuard * w;
    // A comparison sets all bits of a lane or none, and the mask leaves that lane's flag. A w
    // below kNearestW, so also zero or a negative one, counts as kFarAside and is never divided
    // by.
    Ints4 outside = (at < Floats4{-w, -w, -w, kNearestW}) & Ints4{kLeft, kBelow, kNear, kFarAside};
    outside |= (at > Floats4{w, w, 0, w}) & Ints4{kRight, kAbove, kFar, 0};
    // With w = 1, x = 2 is only kRight, while x = 9 is kFarAside too. The z and w lanes are
    // compared with themselves and add nothing.
    outside |= ((at < Floats4{-guard, -guard, at[2], w}) | (at > Floats4{guard, guard, at[2], w})) & +kFarAside;
    // Infinity or NaN less itself is NaN, which differs from 0. The comparisons above are false
    // for NaN and would let it through.
    outside |= (at - at != 0) & +kBroken;
    return static_cast<uint8_t>(outside[0] | outside[1] | outside[2] | outside[3]);
}

// The scale of y is negative because y points up in clip space and down on the screen. A z/w of -1
// lands on nearZ, 0 on farZ.
Projection::Projection(const Viewport& to) {
    float halfWidth = to.width / 2, halfHeight = to.height / 2;
    m_scale = Floats4{halfWidth * kSubpixels, -halfHeight * kSubpixels, (to.farZ - to.nearZ) * kFarDepth, 0};
    m_offset =
        Floats4{(to.left + halfWidth) * kSubpixels, (to.top + halfHeight) * kSubpixels, to.farZ * kFarDepth, 0};
}

void Projection::Apply(Floats4 at, float* corner) const {
    float inverse = 1 / at[3];
    // Only x and y are snapped to whole subpixels; depth keeps its fraction.
    Floats4 place = at * inverse * m_scale + m_offset, rounded = Rounded(place);
    Store(corner, Floats4{rounded[0], rounded[1], place[2], inverse});
}

Transform::Transform(const TransformState& state, const VertexStream& stream, const Layout& layout)
    : m_state(state), m_layout(layout), m_toScreen(state.viewport) {
    const bool ownMatrix = stream.Has(GX_VA_PNMTXIDX);
    for (int column = 0; column < 4; column++) {
        for (int i = 0; i < GX_PNMTX_COUNT; i++) {
            const Matrix& m = m_state.positionMatrices[i];
            // Without a matrix index in the vertices only the current matrix is filled in, and
            // vertex.matrix has to name that one.
            if (!ownMatrix && i != m_state.currentMatrix) continue;
            m_position[i][column] = Floats4{m[0][column], m[1][column], m[2][column], column == 3 ? 1.0f : 0.0f};
        }
        auto& p = m_state.projection;
        m_projection[column] = Floats4{p[0][column], p[1][column], p[2][column], p[3][column]};
    }
    for (int i = 0; i < GX_TEXCOORD_COUNT; i++) {
        m_ownTextureMatrix[i] = stream.Has(static_cast<GXAttr>(GX_VA_TEX0MTXIDX + i));
        m_plain[i] = IsPlain(state.generators[i], i) && !m_ownTextureMatrix[i];
        // One past the last coordinate in use: with 0 and 2 it is 3, and SetCoordinates skips 1.
        if (m_layout.coordinates[i] >= 0) m_coordinateCount = i + 1;
    }
}

ClipPoint Transform::Apply(const SentVertex& vertex, float* corner) const {
    auto multiply = [](const Floats4* m, float x, float y, float z, float w) {
        return m[0] * x + m[1] * y + m[2] * z + m[3] * w;
    };
    const float* sent = vertex.position;
    Floats4 view = multiply(m_position[vertex.matrix], sent[0], sent[1], sent[2], 1);
    ClipPoint point{multiply(m_projection, view[0], view[1], view[2], view[3]), 0};
    point.outside = OutsideOf(point.at);
    // A point beyond the left, right, upper or lower side is still projected as long as it is
    // within the guard.
    if (!(point.outside & (kNear | kFar | kFarAside | kBroken))) m_toScreen.Apply(point.at, corner);
    // The layout's offsets count from the third float of the corner, its depth. Coordinates are
    // set even for points that were not projected.
    SetCoordinates(vertex, corner + 2);
    return point;
}

void Transform::SetCoordinates(const SentVertex& vertex, float* values) const {
    for (int i = 0; i < m_coordinateCount; i++) {
        if (m_layout.coordinates[i] < 0) continue;
        float* out = values + m_layout.coordinates[i];
        const CoordinateGenerator& generator = m_state.generators[i];
        if (m_plain[i]) {
            std::memcpy(out, vertex.coordinates[i], 2 * sizeof *out);
        } else if (generator.type == GX_TG_SRTG) {
            // Read from the corner itself, so the colours must have been written before.
            const float* color = values + m_layout.raster[generator.source == GX_TG_COLOR1];
            out[0] = color[0] / 256;  // so that full red is the last texel, not the first one again
            out[1] = color[1] / 256;
        } else {
            int own = std::min<int>(vertex.textureMatrices[i], GX_TEXMTX_COUNT);
            Vector result = Generate(m_state, generator, m_ownTextureMatrix[i] ? own : generator.matrix, vertex);
            std::copy_n(result.begin(), m_layout.projected[i] ? 3 : 2, out);
        }
    }
}

}  // namespace gx
