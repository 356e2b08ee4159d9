// How the kinds of effects draw. What shares a texture and states goes to the renderer in one piece.
#pragma once

#include <algorithm>

#include "bDisplay/primitive.h"
#include "bDisplay/sprite.h"
#include "bDisplay/texture.h"
#include "bMaths/vector.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"

// Blended, without writing depth. What adds or subtracts takes no fog, which would fill its whole rectangle.
struct QGM_FxBlending : QGM_RenderStates {
    explicit QGM_FxBlending(EBBlendMode mode)
        : QGM_RenderStates({{BRENDERSTATE_BLENDING, 1},
                            {BRENDERSTATE_BLENDMODE, mode},
                            {BRENDERSTATE_DEPTHWRITE, 0},
                            {BRENDERSTATE_FOG, mode == BBLEND_ALPHA ? bdGetRenderState(BRENDERSTATE_FOG) : 0}}) {}
};

// For drawing flat on the screen.
struct QGM_FxScreenStates : QGM_RenderStates {
    explicit QGM_FxScreenStates(int blending, EBBlendMode mode = BBLEND_ALPHA)
        : QGM_RenderStates({{BRENDERSTATE_LIGHTING, 0},
                            {BRENDERSTATE_FOG, 0},
                            {BRENDERSTATE_BLENDING, uint32_t(blending)},
                            {BRENDERSTATE_BLENDMODE, mode},
                            {BRENDERSTATE_DEPTHWRITE, 0},
                            {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                            {BRENDERSTATE_WRAP, BWRAP_CLAMP}}) {}
};

// Subtraction takes the whole colour away whatever its alpha, so the alpha scales the colour instead.
inline QGM_Colour fxBlendedColour(QGM_Colour colour, EBBlendMode mode) {
    if (mode != BBLEND_SUBTRACT) return colour;
    const auto scaled = [&](uint8_t channel) { return uint8_t(std::min(channel * colour.a / kFullColour.a, 255)); };
    return {scaled(colour.r), scaled(colour.g), scaled(colour.b), colour.a};
}

// Moves a sprite towards the viewer by its size, so that floors and robots that it touches don't cut it. Returns by
// how much it must shrink to look the same.
inline float fxBringForward(float* position, float size) {
    const float distance = bmVectorDistance(position, bViewInfo.position);
    const float share = distance > 0 ? std::clamp(size / distance, 0.f, 0.5f) : 0;
    bmVectorLerp(position, position, bViewInfo.position, share);
    return 1 - share;
}

inline void fxDrawGlow(const float* position, float size, _TBTexture* texture, QGM_Colour colour) {
    float nearer[4] = {position[0], position[1], position[2], 1};
    size *= fxBringForward(nearer, size);
    bdDrawFlatSprite(nearer, size, size, 0, texture, 0, 0, colour.r, colour.g, colour.b, colour.a, nullptr, 0);
}

constexpr _TBPrimVertex fxVertex(float x, float y, float z, QGM_Colour colour, float u, float v) {
    return {.x = x, .y = y, .z = z, .r = colour.r, .g = colour.g, .b = colour.b, .a = colour.a, .u = u, .v = v};
}

// The whole screen, from one colour at the top to another at the bottom.
inline void fxDrawScreenGradient(QGM_Colour top, QGM_Colour bottom) {
    const float x = float(g_displaySettings.m_width) / 2, y = float(g_displaySettings.m_height) / 2;
    const _TBPrimVertex corners[] = {fxVertex(-x, y, 0, top, 0, 0), fxVertex(-x, -y, 0, bottom, 0, 1),
                                     fxVertex(x, y, 0, top, 1, 0), fxVertex(x, -y, 0, bottom, 1, 1)};
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

// Collects quads (four corners, in strip order), triangles or points and draws them together, with the texture,
// states, object matrix and projection that stand when it is flushed: at its end at the latest.
template <class Vertex, int kCorners>
class QGM_FxBatch {
  public:
    QGM_FxBatch() = default;
    QGM_FxBatch(const QGM_FxBatch&) = delete;
    ~QGM_FxBatch() { Flush(); }

    // Fill it, then Keep it.
    Vertex* Next() {
        if (m_count == kMost) Flush();
        return s_vertices + m_count * kCorners;
    }
    void Keep() { ++m_count; }

    void Add(const Vertex* corners) {
        std::copy_n(corners, kCorners, Next());
        Keep();
    }
    // A triangle strip, as streaks are built.
    void AddStrip(const Vertex* vertices, int count) requires(kCorners == 4) {
        for (int i = 0; i + 2 < count; i += 2) {
            Vertex* const quad = Next();
            for (int corner = 0; corner < 4; ++corner) quad[corner] = vertices[std::min(i + corner, count - 1)];
            Keep();
        }
    }

    void Flush() {
        constexpr EBPrimKind kKinds[] = {
            {}, BPRIMKIND_POINTS, BPRIMKIND_LINES, BPRIMKIND_TRIANGLES, BPRIMKIND_QUADS};
        if (m_count) bdDrawPrimitive(kKinds[kCorners], s_vertices, m_count * kCorners);
        m_count = 0;
    }

  private:
    static constexpr int kMost = 1024;
    static inline Vertex s_vertices[kMost * kCorners];  // one batch is filled at a time
    int m_count = 0;
};

using QGM_FxSpriteBatch = QGM_FxBatch<_TBPrimVertex2D, 4>;  // in projection mode 2
using QGM_FxQuadBatch = QGM_FxBatch<_TBPrimVertex, 4>;
using QGM_FxTriangleBatch = QGM_FxBatch<_TBPrimVertex, 3>;
using QGM_FxLineBatch = QGM_FxBatch<_TBPrimVertex, 2>;
using QGM_FxPointBatch = QGM_FxBatch<_TBPrimVertex, 1>;

// The captured picture as a net of cells over the screen. The kind moves each point, which comes with its place on
// the screen and in the picture: move(vertex).
template <class Move>
void fxDrawScreenGrid(int columns, int rows, QGM_Colour colour, Move move) {
    const float width = float(g_displaySettings.m_width), height = float(g_displaySettings.m_height);
    const auto point = [&](int column, int row) {
        const float u = float(column) / float(columns), v = float(row) / float(rows);
        _TBPrimVertex vertex = fxVertex((u - 0.5f) * width, (0.5f - v) * height, 0, colour, u, v);
        move(vertex);
        return vertex;
    };
    QGM_FxQuadBatch batch;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const _TBPrimVertex corners[] = {point(column, row), point(column, row + 1), point(column + 1, row),
                                             point(column + 1, row + 1)};
            batch.Add(corners);
        }
    }
}
