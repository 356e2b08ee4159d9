// From vertices as they were sent to corners as the painter wants them: positions and texture coordinates.
#pragma once

#include "gx/fetch.h"
#include "gx/paint.h"

namespace gx {

using Floats4 = float __attribute__((vector_size(16)));
using Ints4 = int32_t __attribute__((vector_size(16)));

// Clip space: x and y from -w to w, z from -w to 0. Which sides of it a point lies outside of, and what else bars
// it from being drawn as it is.
enum Outside : uint8_t {
    kLeft = 1,
    kRight = 2,
    kAbove = 4,
    kBelow = 8,
    kNear = 16,
    kFar = 32,
    kSides = 63,
    kFarAside = 64,  // too far for the painter's numbers: to be clipped though it is nothing but out of sight
    kBroken = 128,   // not a number, or infinite
};

struct ClipPoint {
    Floats4 at;  // x, y, z, w
    uint8_t outside;
};

constexpr float kGuard = 8;  // the painter takes x and y up to this times w
constexpr float kNearestW = 1e-15f;

uint8_t OutsideOf(Floats4 at);

// From clip space to the screen.
class Projection {
  public:
    explicit Projection(const Viewport& to);
    void Apply(Floats4 at, float* corner) const;  // writes its first four floats: x, y, depth and 1/w

  private:
    Floats4 m_scale, m_offset;
};

class Transform {
  public:
    Transform(const TransformState& state, const VertexStream& stream, const Layout& layout);

    // Writes a corner, whose colours are there; its first four floats only when the point is in front of the
    // viewer.
    ClipPoint Apply(const SentVertex& vertex, float* corner) const;

  private:
    void SetCoordinates(const SentVertex& vertex, float* values) const;

    const TransformState& m_state;
    const Layout& m_layout;
    Projection m_toScreen;
    Floats4 m_position[GX_PNMTX_COUNT][4];  // columns
    Floats4 m_projection[4];
    int m_coordinateCount = 0;
    bool m_ownTextureMatrix[GX_TEXCOORD_COUNT];
    bool m_plain[GX_TEXCOORD_COUNT];  // the coordinates are those sent
};

}  // namespace gx
