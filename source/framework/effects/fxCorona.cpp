/*
 * Draws glows on top of the scene. The corona projects its place onto the screen, fades near the
 * edges, and lays its layers along the line through the screen's centre. The sparkle puts one
 * fixed glow on each position of its place.
 */
#include "effects/fxCorona.h"

#include "bDisplay/texture.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

// ---- CORONA

QGM_FxCoronaSpriteSystem::QGM_FxCoronaSpriteSystem(QGM_FxStart& start) : QGM_FxInstance(start) {
    // Each layer takes four parameters from 5 on: texture, size, position and alpha. Layer 2 has
    // 13 to 16.
    const int layers = Count(0, 0, 8);
    for (int layer = 0; layer < layers; ++layer) m_textures.emplace_back(Name(5 + 4 * layer));
}

void QGM_FxCoronaSpriteSystem::Draw() {
    constexpr float kMargin = 50;  // pixels beyond the edge of the screen, in which it fades
    constexpr float kUnitDepth = 32000, kLeastDepth = 250;
    const QGM_Place* const place = Place();
    if (!place) return;
    float light[4];
    bdProjectVertices(light, place->position, 1);
    const auto [x, y, z, reciprocalDepth] = light;
    if (reciprocalDepth <= 0) return;  // behind the viewer

    const auto fade = [](float extent, float at) {
        // On a screen 640 wide, a light at 340 is 20 pixels outside and keeps 0.6 of its
        // brightness; at 370 nothing is left.
        return std::clamp((float(extent) / 2 - std::abs(at) + kMargin) / kMargin, 0.f, 1.f);
    };
    const float bright = fade(float(g_displaySettings.m_width), x) * fade(float(g_displaySettings.m_height), y);
    if (bright == 0) return;

    // Sizes hold for a depth of 32000 and grow as the light comes closer, up to 128 times at a
    // depth of 250 or less.
    const float scale = kUnitDepth / std::max(1 / reciprocalDepth, kLeastDepth);
    const QGM_FxScreenStates states(1, BBLEND_ADD);
    const QGM_ScreenSpace space;
    for (int layer = 0; const QGM_FxTexture& texture : m_textures) {
        const int first = 6 + 4 * layer++;
        // A position of 0 lies on the light, -1 on the screen's centre and -2 as far beyond it.
        const float size = Number(first) * scale, along = 1 + Number(first + 1);
        const float alpha = Number(first + 2) * bright * 255 / kFullColour.a;
        bdSetTexture(0, texture);
        DrawScreenQuad(x * along - size, y * along + size, x * along + size, y * along - size, 1, Colour(2, alpha));
    }
}

// ---- SPARKLE

QGM_FxSparkle::QGM_FxSparkle(QGM_FxStart& start) : QGM_FxInstance(start), m_texture(bkStringCRC("glow.bmp")) {}

void QGM_FxSparkle::Draw() {
    constexpr float kSize = 100;
    const QGM_FxBlending states(BBLEND_ADD);
    const auto draw = [this](const QGM_Place& place) {
        fxDrawGlow(place.position, kSize, m_texture, {128, 64, 32, 64});
    };
    // Only a place made of nodes is walked through position by position; others give one, or none.
    if (!m_where || m_where->GetType() != QGM_TRANSFORM_NODES) {
        if (const QGM_Place* place = Place()) draw(*place);
        return;
    }
    for (QGM_Place place; m_where->GetPlace(&place);) draw(place);
}
