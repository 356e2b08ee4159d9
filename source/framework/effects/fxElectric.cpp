/*
 * Keeps a set of tendrils that turn about a common centre, and draws them as additive strips with
 * a glow over their root. Update ages and turns each tendril, and makes it anew once its time is
 * up. Draw then rebuilds two vertex lists in world space, one for the core and one for the glow
 * around it, so nothing of the shape is kept between frames but the turns, widths and time left.
 */
#include "effects/fxElectric.h"

#include "bDisplay/texture.h"
#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "effects/fxDrawing.h"
#include "effects/fxManager.h"
#include "effects/fxValues.h"
#include "states/resourceGameState.h"

constexpr int kMostTendrils = 64, kMostPoints = 32;

// At least two points a tendril, because BuildStrips divides by m_points - 1 and a strip needs two
// pairs of vertices to give one quad.
QGM_FxElectric::QGM_FxElectric(QGM_FxStart& start)
    : QGM_FxInstance(start),
      m_tendrils(size_t(Count(0, 0, kMostTendrils))),
      m_points(Count(1, 2, kMostPoints)),
      m_coreTexture(Name(2)),
      m_glowTexture(Name(3)),
      m_centreTexture(Name(11)) {}

int QGM_FxElectric::Update(float seconds) {
    // A new Tendril has no time left, so the first Update fills in its values. One that runs out
    // here stays undrawn until the next Update makes it anew.
    for (Tendril& tendril : m_tendrils) {
        if (tendril.timeLeft > 0) {
            tendril.turnX = utilAabs(tendril.turnX + tendril.speed * seconds);
            tendril.turnZ = utilAabs(tendril.turnZ + tendril.speed * seconds);
            tendril.timeLeft -= seconds;
        } else {
            tendril = {.turnZ = fxRandom() * kFullTurn,
                       .turnX = fxRandom() * kFullTurn,
                       .speed = fxRandomSigned() * kFullTurn * Number(14),
                       .timeLeft = fxRandom() * Number(13),
                       .rootWidth = fxVary(Number(16), Number(19)),
                       .tipWidth = fxVary(Number(17), Number(19))};
        }
    }
    return QGM_FxInstance::Update(seconds);
}

// ---- Drawing

void QGM_FxElectric::Draw() {
    const QGM_Place* const place = Place();
    if (!place) return;
    // Clearing keeps the memory, so the lists are not allocated again each frame.
    m_core.clear();
    m_glow.clear();
    for (const Tendril& tendril : m_tendrils) {
        if (tendril.timeLeft > 0) BuildStrips(tendril, *place);
    }
    const QGM_FxBlending states(BBLEND_ADD);
    DrawStrips(m_glowTexture, m_glow);
    DrawStrips(m_coreTexture, m_core);

    fxDrawGlow(place->position, Number(15) * kFxUnit * Number(12), m_centreTexture, Colour(8, Number(7)));
}

// A tendril runs up the y axis from 0 to 1 before it is turned and scaled.
void QGM_FxElectric::BuildStrips(const Tendril& tendril, const QGM_Place& place) {
    // Scale, turn, then move: the root lies at the origin while the tendril turns, so it stays
    // fixed at the place.
    const float radius = Number(15) * kFxUnit;
    float matrix[4][4];
    bmMatScale(matrix, radius, radius, radius);
    bmMatCombineXYZRotation(matrix, tendril.turnX, 0, tendril.turnZ);
    bmMatCombineTranslate(matrix, place.position[0], place.position[1], place.position[2]);

    // At 0 the random parts drop out, so that a paused game shows the same picture in each frame.
    const float flicker = m_manager->m_state->m_paused ? 0 : 1;
    for (int point = 0; point < m_points; ++point) {
        // With 4 points t runs 0, 0.25, 0.5, 0.75 and next runs 0.25 to 1. So the colour reaches
        // its tip value at the last point, while the width stops one step short of it.
        const float t = float(point) / float(m_points), next = float(point + 1) / float(m_points);
        const float width = std::lerp(tendril.rootWidth, tendril.tipWidth, t);
        // Drawn once for each point and shared by both edges and both strips, so the core and its
        // glow bend together and keep their widths.
        const float aside = flicker * fxRandomSigned() * Number(20);
        const auto channel = [&](int root) { return std::lerp(Number(root), Number(root + 4), next); };
        const auto add = [&](std::vector<_TBPrimVertex>& strip, float side, float halfWidth, float alpha) {
            const float at[4] = {side * halfWidth + aside, t, 0, 1};
            float world[4];
            bmMatMultiplyVector2(world, matrix, at);
            const auto [r, g, b, a] = MakeColour(channel(4), channel(5), channel(6), alpha);
            strip.push_back({.x = world[0],
                             .y = world[1],
                             .z = world[2],
                             .r = r,
                             .g = g,
                             .b = b,
                             .a = a,
                             .u = (side + 1) / 2,
                             .v = float(point) / float(m_points - 1)});
        };
        for (const float side : {-1.f, 1.f}) {
            add(m_core, side, width, Number(7) * (1 + flicker * fxRandomSigned() / 4));
            add(m_glow, side, width * Number(18), Number(7) / 2);
        }
    }
}

// Each tendril owns 2 * m_points vertices in the list. Cutting there keeps a quad from joining the
// tip of one to the root of the next: 8 points give 16 vertices and 7 quads. The batch draws when
// it goes out of scope, with the texture set above.
void QGM_FxElectric::DrawStrips(_TBTexture* texture, std::span<const _TBPrimVertex> vertices) const {
    bdSetTexture(0, texture);
    QGM_FxQuadBatch batch;
    const int each = 2 * m_points;
    for (size_t i = 0; i < vertices.size(); i += size_t(each)) batch.AddStrip(&vertices[i], each);
}
