/*
 * Draws two backdrops in camera space and carries them into the world with the inverse of the view
 * matrix. The swirl picks random rates for its bands once, turns the bands in Update, and derives
 * their height, size and colour from the same rates. Its Draw lays down a gradient, then the
 * strips, then a light at one end of each. The tunnel holds no state of its own: each Draw works
 * out its rings from the effect's age and joins them from far to near.
 */
#include "effects/fxCameraBackdrops.h"

#include <cmath>

#include "bDisplay/sprite.h"
#include "bMaths/quaternion.h"
#include "core/utilities.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

namespace {

// Around the camera instead of the world's origin.
void FollowCamera(float (*matrix)[4]) {
    float camera[4][4];
    // The inverse of the view leads from camera space to the world. If the view has no inverse,
    // the matrix stays as it was.
    if (bmMatInverse(camera, bViewMatrix)) bmMatMultiply(matrix, camera, matrix);
}

}  // namespace

// ---- SWIRL

QGM_FxBackdropSwirl::QGM_FxBackdropSwirl(QGM_FxStart& start) : QGM_FxInstance(start) {
    for (Band& band : m_bands) {
        for (float& rate : band.rates) rate = fxRandomSigned();
        // The axis is longer than 1 and makes tilted bands larger.
        const float turn[4] = {0, 1, band.rates[1], band.rates[0] * kFullTurn / 2};
        bmRotationToQuat(band.orientation, turn);
        // The scale takes the sign of the first rate, so a band with a negative rate is mirrored.
        band.scale = band.rates[0] * bmQuatDot(band.orientation, band.orientation);
    }
}

int QGM_FxBackdropSwirl::Update(float seconds) {
    for (Band& band : m_bands) {
        float step[4];
        // The sign of the rate sets the direction, so bands circle both ways.
        bmQuatYRotation(step, band.rates[0] * Number(4) * seconds);
        bmQuatMultiply(band.orientation, step, band.orientation);
    }
    return QGM_FxInstance::Update(seconds);
}

QGM_Colour QGM_FxBackdropSwirl::ColourOf(const Band& band, float alpha) const {
    float colour[3];
    // The size of a rate counts, not its sign: a third rate of -0.5 gives a blue halfway between
    // parameters 7 and 10.
    for (int i = 0; i < 3; ++i) colour[i] = std::lerp(Number(5 + i), Number(8 + i), std::abs(band.rates[i]));
    return MakeColour(colour[0], colour[1], colour[2], alpha, kEvenColour);
}

// From the band to the world.
void QGM_FxBackdropSwirl::GetMatrix(const Band& band, float (*matrix)[4]) const {
    // The signed rate spreads the bands above and below the viewer. With a rate of 0.5, a screen
    // 480 high and a parameter of 1, the band lies at 240.
    const float height = band.rates[0] * float(g_displaySettings.m_height) * Number(2);
    bmQuatToMatrix(matrix, band.orientation);
    bmMatTransOrScale(matrix, 0, height, 0, matrix, band.scale, band.scale, band.scale);
    FollowCamera(matrix);
}

void QGM_FxBackdropSwirl::Draw() {
    {
        const QGM_FxScreenStates states(0);
        const QGM_ScreenSpace space;
        fxDrawScreenGradient(Colour(18), Colour(15));
    }
    const QGM_FxBlending states(BBLEND_ADD);
    // The distance at which the view is as wide as the screen has pixels: 640 pixels and 90
    // degrees give 320.
    const float radius = float(g_displaySettings.m_width) / 2 / std::tan(g_displaySettings.m_fovX / 2);
    DrawBands(radius);
    DrawHeads(radius);
}

// Half a circle each.
void QGM_FxBackdropSwirl::DrawBands(float radius) const {
    constexpr int kSteps = 16;
    // Mirrored bands have their corners in the opposite order, so culling would drop some of them.
    const QGM_RenderStates open({{BRENDERSTATE_CULL, BCULL_NONE}, {BRENDERSTATE_WRAP, BWRAP_CLAMP}});
    bdSetTexture(0, utilTextureInAHurry(Name(0)));
    for (const Band& band : m_bands) {
        const QGM_Colour colour = ColourOf(band, Number(11));
        _TBPrimVertex strip[2 * (kSteps + 1)];
        for (int i = 0; i <= kSteps; ++i) {
            // Runs from straight ahead at step 0, past the side at step 8, to straight behind at
            // step 16.
            const float u = float(i) / kSteps, angle = u * kFullTurn / 2;
            const float x = radius * std::sin(angle), z = radius * std::cos(angle);
            strip[2 * i] = fxVertex(x, -Number(1), z, colour, u, 1);
            strip[2 * i + 1] = fxVertex(x, Number(1), z, colour, u, 0);
        }
        float matrix[4][4];
        GetMatrix(band, matrix);
        bdSetObjectMatrix(matrix);
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, int(std::size(strip)));
    }
    // What is drawn next would otherwise inherit the matrix of the last band.
    bdSetIdentityObjectMatrix();
}

void QGM_FxBackdropSwirl::DrawHeads(float radius) const {
    _TBTexture* const texture = utilTextureInAHurry(Name(12));
    bdPushProjectionMode(BPROJECTION_SPRITE);
    bdSetTexture(0, texture);
    {
        QGM_FxSpriteBatch batch;
        for (const Band& band : m_bands) {
            // The light sits on the end of the strip where u is 0 for a positive rate, and where u
            // is 1 for the others.
            float matrix[4][4], head[4] = {0, 0, band.rates[0] > 0 ? radius : -radius, 1};
            GetMatrix(band, matrix);
            bmMatMultiplyVector(matrix, head);
            const auto [r, g, b, a] = ColourOf(band, Number(14));
            const float size = Number(13) * std::abs(band.scale);
            // The sprite's vertices go straight into the batch's next place, which is kept only if
            // the sprite was drawn.
            if (bdDrawFlatSprite(head, size, size, 0, texture, 0, 0, r, g, b, a, batch.Next(), 0)) batch.Keep();
        }
    }
    bdPopProjectionMode();
}

// ---- TUNNEL

constexpr int kRings = 16, kSides = 16;

QGM_FxTunnel::Ring QGM_FxTunnel::MakeRing(int index) const {
    const float along = float(index) / kRings, halfTurn = kFullTurn / 2;
    const float across = std::sin(m_age * Number(7) + along * Number(5) * halfTurn);
    const float up = std::sin(m_age * Number(8) + along * Number(6) * halfTurn);
    // With the switch on, the tube narrows from 15/16 of its width at ring 0 to a point at ring
    // 15.
    const float taper = Integer(23) ? 1 - float(index + 1) / kRings : 1;
    const float light = 1 - float(index) / (kRings - 1);
    float colour[4];
    // The two sines add up to -2 to 2, which becomes 0 to 1: sines of 1 and 0 give 0.75.
    for (int i = 0; i < 4; ++i) colour[i] = std::lerp(Number(9 + i), Number(13 + i), (across + up + 2) / 4);
    return {.halfWidth = (Number(1) * kFxUnit + across * Number(3)) * taper,
            .halfHeight = (Number(2) * kFxUnit + up * Number(4)) * taper,
            .z = along * Number(0) * kFxUnit,
            .colour = MakeColour(colour[0] * light, colour[1] * light, colour[2] * light, colour[3], kEvenColour)};
}

void QGM_FxTunnel::Draw() {
    const QGM_FxBlending states(BBLEND_ALPHA);
    const QGM_RenderStates open({{BRENDERSTATE_CULL, BCULL_NONE}, {BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    float matrix[4][4];
    bmMatYRotation(matrix, (Number(22) + 0.5f) * kFullTurn);
    FollowCamera(matrix);
    bdSetObjectMatrix(matrix);
    bdSetTexture(0, utilTextureInAHurry(Name(17)));

    // The texture repeats, so whole turns of the scroll can be dropped, which keeps the
    // coordinates small and exact at a great age.
    const float scrollU = std::fmod(m_age * Number(20), 1.f), scrollV = std::fmod(m_age * Number(21), 1.f);
    const auto point = [&](const Ring& ring, int index, int side) {
        const float angle = float(side) * kFullTurn / kSides;
        return fxVertex(std::sin(angle) * ring.halfWidth, std::cos(angle) * ring.halfHeight, ring.z, ring.colour,
                        float(side) / kSides * Number(18) + scrollU, float(index) / kRings * Number(19) + scrollV);
    };
    QGM_FxQuadBatch batch;
    Ring beyond = MakeRing(kRings - 1);
    // Blending needs the far segments first. Each ring serves two segments but is made once, as
    // the near end of one and then the far end of the next.
    for (int index = kRings - 2; index >= 0; --index) {
        const Ring ring = MakeRing(index);
        for (int side = 0; side < kSides; ++side) {
            const _TBPrimVertex corners[] = {point(ring, index, side), point(beyond, index + 1, side),
                                             point(ring, index, side + 1), point(beyond, index + 1, side + 1)};
            batch.Add(corners);
        }
        beyond = ring;
    }
}
