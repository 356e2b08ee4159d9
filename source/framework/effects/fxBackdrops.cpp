/*
 * Draws effects that fill the screen behind everything else: a turning gradient, rays around a
 * point, drifting streaks and a sky with clouds. They work in screen space with the origin in the
 * middle and y upwards, and read the numbered parameters of their definition at each drawing.
 * Gradient and streaks follow from the age alone, whereas the rays keep an angle and the clouds
 * their positions, which Update moves on. What is drawn first lies at the back, so each starts
 * with its backdrop.
 */
#include "effects/fxBackdrops.h"

#include <cmath>

#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

namespace {

float HalfDiagonal() { return std::hypot(float(g_displaySettings.m_width), float(g_displaySettings.m_height)) / 2; }

struct TextureArea {
    float u = 0, v = 0, width = 0, height = 0;
};

// Covers the screen at any angle, which counts clockwise. The first colour is at the top of an unturned one.
void DrawTurnedSquare(float angle, QGM_Colour first, QGM_Colour opposite, const TextureArea& area) {
    // The corners lie further out by the root of 2, so that the edges are half a diagonal away
    // from the middle. At 640 by 480 the edges are 400 away and the corners about 566, which
    // covers the screen however the square is turned.
    const float radius = HalfDiagonal() * std::numbers::sqrt2_v<float>;
    const auto corner = [&](float eighths, QGM_Colour colour, float u, float v) {
        const float at = angle + eighths * kFullTurn / 8;
        return fxVertex(radius * std::sin(at), radius * std::cos(at), 0, colour, u, v);
    };
    const float right = area.u + area.width, bottom = area.v + area.height;
    // In the order of a triangle strip: top left, top right, bottom left, bottom right, when
    // unturned.
    const _TBPrimVertex corners[] = {corner(-1, first, area.u, area.v), corner(1, first, right, area.v),
                                     corner(-3, opposite, area.u, bottom), corner(3, opposite, right, bottom)};
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

}  // namespace

// ---- GRADIENT

void QGM_FxBackdrop::Draw() {
    const QGM_FxScreenStates states(1);
    const QGM_RenderStates repeated({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    const QGM_ScreenSpace space;
    bdSetTexture(0, m_texture);
    DrawTurnedSquare(m_age * Number(6), Colour(0, 1, kEvenColour), Colour(3, 1, kEvenColour),
                     {.u = Number(8) + std::fmod(m_age * Number(12), 1.f),
                      .v = Number(9) + std::fmod(m_age * Number(13), 1.f),
                      .width = Number(10),
                      .height = Number(11)});
}

// ---- BANZAI

QGM_FxBackdropBanzai::QGM_FxBackdropBanzai(QGM_FxStart& start)
    : QGM_FxInstance(start), m_rays(Count(12, 0, 256)), m_rayTexture(Name(13)), m_backdropTexture(Name(14)) {}

int QGM_FxBackdropBanzai::Update(float seconds) {
    // The parameter counts hundredths of a radian per sixtieth of a second: 5 makes 3 radians a
    // second.
    m_angle = std::fmod(m_angle + 60 * seconds * Number(11) / 100, kFullTurn);
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxBackdropBanzai::Draw() {
    const float x = float(g_displaySettings.m_width) / 2, y = float(g_displaySettings.m_height) / 2;
    const QGM_FxScreenStates states(1);
    const QGM_RenderStates repeated({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    const QGM_ScreenSpace space;
    // A backdrop without alpha isn't drawn at all.
    if (const QGM_Colour colour = Colour(7, Number(10), kEvenColour); colour.a > 0) {
        const float u = Number(18), v = Number(19);
        const _TBPrimVertex corners[] = {fxVertex(-x, -y, 0, colour, 0, 0), fxVertex(-x, y, 0, colour, u, 0),
                                         fxVertex(x, -y, 0, colour, 0, v), fxVertex(x, y, 0, colour, u, v)};
        bdSetTexture(0, m_backdropTexture);
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    }

    const QGM_Colour inside = Colour(0, Number(6), kEvenColour), outside = Colour(3, Number(6), kEvenColour);
    const float centreX = Number(15), centreY = Number(16), length = Number(17);
    const auto end = [&](int edge, float u) {
        // Two edges for each ray, so that the gaps are as wide as the rays: 8 rays make 16 steps
        // of 22.5 degrees. Without rays the loop below never gets here, and nothing is divided by
        // 0.
        const float angle = m_angle + float(edge) * kFullTurn / float(2 * m_rays);
        return fxVertex(centreX + std::sin(angle) * length, centreY + std::cos(angle) * length, 0, outside, u, 0);
    };
    bdSetTexture(0, m_rayTexture);
    QGM_FxTriangleBatch batch;
    for (int ray = 0; ray < m_rays; ++ray) {
        const _TBPrimVertex corners[] = {fxVertex(centreX, centreY, 0, inside, 0, 1), end(2 * ray, 0),
                                         end(2 * ray + 1, 1)};
        batch.Add(corners);
    }
}

// ---- STREAKS

QGM_FxBackdropStreaks::QGM_FxBackdropStreaks(QGM_FxStart& start)
    : QGM_FxInstance(start), m_streaks(Count(12, 0, 64)), m_streakTexture(Name(13)), m_backdropTexture(Name(7)) {}

void QGM_FxBackdropStreaks::Draw() {
    const float angle = Number(6);
    const QGM_FxScreenStates states(1);
    const QGM_RenderStates repeated({{BRENDERSTATE_WRAP, BWRAP_REPEAT}, {BRENDERSTATE_CULL, BCULL_NONE}});
    const QGM_ScreenSpace space;
    // The first colour lies on its left.
    bdSetTexture(0, m_backdropTexture);
    // The negative width mirrors the texture: u runs from the parameter down to 0, before the
    // shift by age.
    DrawTurnedSquare(angle - kFullTurn / 4, Colour(0), Colour(3),
                     {.u = Number(8) - std::fmod(m_age * Number(10), 1.f),
                      .v = -std::fmod(m_age * Number(11), 1.f),
                      .width = -Number(8),
                      .height = Number(9)});

    const float radius = HalfDiagonal(), halfAngle = Number(14), alpha = Number(16);
    const QGM_Colour first = Colour(21, alpha), far = Colour(24, alpha);
    bdSetTexture(0, m_streakTexture);
    bdSetRenderState(BRENDERSTATE_BLENDMODE, BBLEND_ADD);
    QGM_FxQuadBatch batch;
    for (int i = 0; i < m_streaks; ++i) {
        // Neighbours differ in speed and distance.
        const float speed = std::fmod(float(i), 1.7f) + 1;
        const float u = std::fmod(Number(19) * m_age * speed, 1.f), v = std::fmod(Number(20) * m_age * speed, 1.f);
        // Spreads the streaks to both sides of the middle, a little unevenly. With 0.2 as the
        // parameter, four streaks lie at -40, -21.6, 0 and about 21.4.
        const float aside = (Number(15) * 100 + std::fmod(float(5 * i), 1.7f)) * (float(i) - float(m_streaks) / 2);
        const auto corner = [&](float at, QGM_Colour colour, float cornerU, float cornerV) {
            // The shift by aside is at right angles to the streak. Its ends lie on the circle
            // around the screen, at the angle and opposite to it, and halfAngle sets how wide it
            // is.
            return fxVertex(std::cos(angle) * aside + radius * std::sin(at),
                            -std::sin(angle) * aside + radius * std::cos(at), 0, colour, cornerU, cornerV);
        };
        const float back = angle + kFullTurn / 2;
        const _TBPrimVertex corners[] = {corner(angle - halfAngle, first, u, v),
                                         corner(angle + halfAngle, first, u, v + Number(18)),
                                         corner(back + halfAngle, far, u + Number(17), v),
                                         corner(back - halfAngle, far, u + Number(17), v + Number(18))};
        batch.Add(corners);
    }
}

// ---- SKY

QGM_FxSky::QGM_FxSky(QGM_FxStart& start)
    : QGM_FxInstance(start),
      m_clouds(size_t(Count(6, 0, 64))),
      m_textures{QGM_FxTexture(Name(7)), QGM_FxTexture(Name(8)), QGM_FxTexture(Name(9))} {
    // Chosen once, so a cloud keeps its look as long as the effect lives. Its u is a direction
    // around the viewer, where 1 is a full turn.
    for (Cloud& cloud : m_clouds) {
        cloud.u = fxRandom();
        cloud.height = std::lerp(Number(14), Number(15), fxRandom());
        cloud.drift = fxVary(Number(16), Number(17));
        cloud.halfWidth = fxVary(Number(10), Number(11));
        cloud.halfHeight = fxVary(Number(12), Number(13));
        cloud.texture = bmRand() % 3;
    }
}

int QGM_FxSky::Update(float seconds) {
    for (Cloud& cloud : m_clouds) {
        cloud.u += cloud.drift * seconds;
        // Brings u back to between 0 and 1 for either direction of drift: -0.2 becomes 0.8, where
        // fmod would leave it negative.
        cloud.u -= std::floor(cloud.u);
    }
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxSky::Draw() {
    constexpr QGM_Colour kHalfClear = {kFullColour.r, kFullColour.g, kFullColour.b, kFullColour.a / 2};
    const float halfWidth = float(g_displaySettings.m_width) / 2,
                halfHeight = float(g_displaySettings.m_height) / 2;
    const QGM_FxScreenStates states(1);
    const QGM_ScreenSpace space;
    fxDrawScreenGradient(Colour(0), Colour(3));

    // The columns of the view are the camera's axes in the world.
    const auto& view = bViewInfo.orientation;
    const float yaw = std::atan2(view[0][2], view[2][2]) / kFullTurn;
    // In half turns, as is a cloud's height: straight up is 0.5, and 30 degrees up about 0.17.
    // Rounding can take the element slightly past 1, where asin has no result, hence the clamp.
    const float pitch = 2 * std::asin(std::clamp(view[1][2], -1.f, 1.f)) / kFullTurn;
    const float level = std::hypot(view[1][0], view[1][1]);
    // How far the camera is tilted sideways, from the world's up direction as it lies on the
    // screen. Looking straight up or down leaves no such direction, and then the clouds stay
    // untilted.
    const float sine = level > 0 ? view[1][0] / level : 0, cosine = level > 0 ? view[1][1] / level : 1;

    // The part of a full turn that fills the width of the screen. At 0.25 a cloud an eighth of a
    // turn aside lies right at the edge. The lower limit keeps the division below from meeting 0.
    const float shown = std::max(Number(18), 0.01f);
    for (int texture = 0; texture < 3; ++texture) {
        // The texture is set once for all clouds that use it, so each texture gets its own batch.
        bdSetTexture(0, m_textures[texture]);
        QGM_FxQuadBatch batch;
        for (const Cloud& cloud : m_clouds) {
            if (cloud.texture != texture) continue;
            const float aside = cloud.u - yaw, w = cloud.halfWidth * halfWidth, h = cloud.halfHeight * halfHeight;
            // Takes the shorter way round: u 0.95 seen from yaw 0.05 is 0.9 aside, which becomes
            // -0.1.
            const float x = (aside - std::round(aside)) * 2 * halfWidth / shown;
            const float y = (cloud.height - pitch) * halfHeight;
            // x is measured before the tilt, so the limit is half the diagonal and not half the
            // width; a tilted screen reaches that far.
            if (std::abs(x) - w > HalfDiagonal()) continue;
            const auto corner = [&](float u, float v) {
                const float px = x + (2 * u - 1) * w, py = y + (1 - 2 * v) * h;
                // Turns the cloud about the middle of the screen, position and shape together, so
                // that it stays level with the horizon.
                return fxVertex(px * cosine + py * sine, py * cosine - px * sine, 0, kHalfClear, u, v);
            };
            const _TBPrimVertex corners[] = {corner(0, 0), corner(0, 1), corner(1, 0), corner(1, 1)};
            batch.Add(corners);
        }
    }
}
