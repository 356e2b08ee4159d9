/*
 * Runs waves over a grid of points and draws it as textured quads. Update pulls each inner point
 * towards the mean of its four neighbours, and splashes set depths directly for later updates to
 * spread. Rim points keep depth 0 and an upright normal, because the loops and SetDepth leave them
 * out. Depths are stored unscaled, and kHeightScale comes in only where a height is drawn or
 * reported. Both public draw methods share one private Draw and differ only in their texture
 * coordinates.
 */
#include "effects/water.h"

#include "bMaths/matrix.h"
#include "effects/fxValues.h"

constexpr float kHeightScale = 1.5f;  // what is seen of a depth

// Columns and rows count points, so there is one cell fewer: a width of 10 with 11 columns gives
// cells 1 wide. Both counts must be at least 2 for the division, and at least 3 for any point to
// move. The later vectors take their size from m_points, which must stay declared before them.
CWater3::CWater3(const float* position, float width, float length, int columns, int rows)
    : m_position{position[0], position[1], position[2], 1},
      m_width(width),
      m_length(length),
      m_columns(columns),
      m_rows(rows),
      m_cellWidth(width / float(columns - 1)),
      m_cellLength(length / float(rows - 1)),
      m_points(size_t(columns * rows)),
      m_nextDepths(m_points.size()),
      m_vertices(m_points.size()) {}

// ---- Waves

void CWater3::Update(float damping) {
    constexpr float kStiffness = 0.07f;
    // A damping of 0.1 keeps 0.9 of the speed. No time enters the step, so the waves run faster
    // when Update is called more often.
    const float kept = std::clamp(1 - damping, 0.f, 1.f);
    for (int row = 1; row < m_rows - 1; ++row) {
        for (int column = 1; column < m_columns - 1; ++column) {
            Point& point = At(column, row);
            const float around = (At(column - 1, row).depth + At(column + 1, row).depth +
                                  At(column, row - 1).depth + At(column, row + 1).depth) /
                                 4;
            // A lone point of depth 1 among flat neighbours, undamped, gets the velocity -0.07 and
            // the next depth 0.93, while each inner neighbour rises to 0.0175.
            point.velocity = ((around - point.depth) * kStiffness + point.velocity) * kept;
            // New depths wait in a second buffer, since writing them at once would make the result
            // depend on the order of the loops.
            m_nextDepths[size_t(row * m_columns + column)] = point.depth + point.velocity;
        }
    }
    // The rim entries of the buffer are never written and stay 0, so copying everything keeps the
    // rim flat.
    for (size_t i = 0; i < m_points.size(); ++i) m_points[i].depth = m_nextDepths[i];
    CalculateNormals();
}

void CWater3::CalculateNormals() {
    for (int row = 1; row < m_rows - 1; ++row) {
        for (int column = 1; column < m_columns - 1; ++column) {
            const float slopeX = (At(column + 1, row).depth - At(column - 1, row).depth) / m_cellWidth;
            const float slopeZ = (At(column, row + 1).depth - At(column, row - 1).depth) / m_cellLength;
            // The normal leans away from the rising side: a slopeX of 0.2 gives (-0.2, 1, 0)
            // before it is normalised.
            const float normal[3] = {-slopeX, 1, -slopeZ};
            bmVectorNorm(At(column, row).normal, normal);
        }
    }
}

// ---- Splashes

void CWater3::SetDepth(int column, int row, float depth) {
    // Every splash passes through here, so this check guards the vector's bounds as well as the
    // still rim.
    if (column < 1 || column > m_columns - 2 || row < 1 || row > m_rows - 2) return;
    At(column, row).depth = depth;
    // The point starts from rest, so the wave comes from its depth alone.
    At(column, row).velocity = 0;
}

void CWater3::RandomSplash(float depth) {
    // Drawn in a statement of its own, because the order in which arguments are evaluated isn't
    // fixed. A hit on the rim is dropped by SetDepth.
    const int column = bmRand() % m_columns;
    SetDepth(column, bmRand() % m_rows, depth);
}

void CWater3::Splash(float x, float z, float depth) {
    SetDepth(bmFloatToInt((x - m_position[0]) / m_cellWidth), bmFloatToInt((z - m_position[2]) / m_cellLength),
             depth);
}

void CWater3::Splash(float x, float z, float depth, float radius) {
    const int centreColumn = bmFloatToInt((x - m_position[0]) / m_cellWidth);
    const int centreRow = bmFloatToInt((z - m_position[2]) / m_cellLength);
    // The shorter cell side decides: with cells of 1 by 2, a radius of 4 means 4 cells both ways,
    // which is 8 units along the longer side. The limit itself is outside, so a radius of 0
    // changes nothing.
    const float cells = std::max(radius / m_cellWidth, radius / m_cellLength);
    for (int row = 1; row < m_rows - 1; ++row) {
        for (int column = 1; column < m_columns - 1; ++column) {
            if (std::hypot(float(column) - float(centreColumn), float(row) - float(centreRow)) >= cells) continue;
            const float old = At(column, row).depth;
            // Whichever lies further in the splash's direction wins: 2 over an old 3 leaves 3, and
            // -1 over 0.5 gives -1. The velocity is cleared in both cases.
            SetDepth(column, row, depth > 0 ? std::max(old, depth) : std::min(old, depth));
        }
    }
}

void CWater3::GetWaterInfo(float x, float z, float* height, float (*normal)[4]) const {
    const float across = (x - m_position[0]) / m_cellWidth, along = (z - m_position[2]) / m_cellLength;
    float depth = 0, up[4] = {0, 1, 0, 1};
    // The upper limits are exclusive so that the next column and row exist. Negative values must
    // be caught before the cast, which would turn -0.5 into 0.
    if (across >= 0 && along >= 0 && across < float(m_columns - 1) && along < float(m_rows - 1)) {
        const int column = int(across), row = int(along);
        const float u = across - float(column), v = along - float(row);
        const Point* const corners[] = {&At(column, row), &At(column + 1, row), &At(column, row + 1),
                                        &At(column + 1, row + 1)};
        // The shares add up to 1: u = 0.25 and v = 0.5 give 0.375, 0.125, 0.375 and 0.125.
        const float shares[] = {(1 - u) * (1 - v), u * (1 - v), (1 - u) * v, u * v};
        // The upright default is only for points outside; here the sum of the normals has to start
        // from 0.
        up[1] = 0;
        for (int i = 0; i < 4; ++i) {
            depth += corners[i]->depth * shares[i];
            bmVectorCombine(up, up, 1, corners[i]->normal, shares[i]);
        }
        bmVectorNorm(up, up);
    }
    if (height) *height = kHeightScale * depth;
    if (normal) std::copy_n(up, 4, *normal);
}

// ---- Drawing

// place(column and row from 0 to 1, normal, vertex) sets the vertex's u and v.
template <class Place>
void CWater3::Draw(_TBTexture* texture, QGM_Colour colour, Place place) {
    constexpr float kShine = 72;
    for (int row = 0; row < m_rows; ++row) {
        for (int column = 0; column < m_columns; ++column) {
            const Point& point = At(column, row);
            // Flat water has a normal y of 1 and gets no shine; at 0.9 the shine is 29. The cap of
            // 127 then turns a channel of 100 into 127, and it also lowers channels that were
            // above it on flat water. Alpha is raised in the same way.
            const int shine = int(kShine - kShine * std::pow(point.normal[1], 5.f));
            const auto lit = [&](uint8_t channel) { return uint8_t(std::min(channel + shine, 127)); };
            _TBPrimVertex& vertex = m_vertices[size_t(row * m_columns + column)];
            vertex = fxVertex(m_position[0] + m_cellWidth * float(column),
                              m_position[1] + kHeightScale * point.depth, m_position[2] + m_cellLength * float(row),
                              {lit(colour.r), lit(colour.g), lit(colour.b), lit(colour.a)}, 0, 0);
            place(float(column) / float(m_columns - 1), float(row) / float(m_rows - 1), point.normal, vertex);
        }
    }
    bdSetTexture(0, texture);
    QGM_FxQuadBatch batch;
    for (int row = 0; row < m_rows - 1; ++row) {
        for (int column = 0; column < m_columns - 1; ++column) {
            const _TBPrimVertex* const corner = &m_vertices[size_t(row * m_columns + column)];
            // Strip order: this point, the one in the next row, the one in the next column, and
            // the one across.
            const _TBPrimVertex corners[] = {corner[0], corner[m_columns], corner[1], corner[m_columns + 1]};
            batch.Add(corners);
        }
    }
}

void CWater3::DrawEnvironmentMap(_TBTexture* texture, QGM_Colour colour) {
    constexpr float kBend = 3;  // how far waves shift the reflection
    // The first term keeps only the fraction of the position in widths. The second slides the
    // picture against the viewer's movement, by one whole texture for every three widths.
    const float offsetU = std::fmod(m_position[0] / m_width, 1.f) - bViewInfo.position[0] / (3 * m_width);
    const float offsetV = std::fmod(m_position[2] / m_length, 1.f) - bViewInfo.position[2] / (3 * m_length);
    Draw(texture, colour, [&](float across, float along, const float* normal, _TBPrimVertex& vertex) {
        vertex.u = across + offsetU + kBend * normal[0];
        vertex.v = along + offsetV + kBend * normal[2];
    });
}

void CWater3::DrawCaustics(_TBTexture* texture, QGM_Colour colour, float scroll, float scale) {
    Draw(texture, colour, [&](float across, float along, const float*, _TBPrimVertex& vertex) {
        vertex.u = across * scale;
        vertex.v = along * scale + scroll;
    });
}
