/*
 * Shows the cursors and the rockets, which it reads from the rules and never changes. Step follows
 * each step of the rules: it lets the trails fade, adds a spark behind every rocket in flight and
 * moves the player's light along. Draw puts trails and rockets into the gallery and then the
 * cursors flat on the screen. Once the rules are no longer stepped, End has to put out the lights,
 * which otherwise stay as the last Step left them.
 */
#include "vossaShots.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bMaths/random.h"
#include "effects/fxDrawing.h"
#include "effects/light.h"
#include "minigameFile.h"
#include "resources/fileResources.h"

static QGM_TextureResource* Load(const char* file) {
    return LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_VOSSATARGET, file);
}

QGM_VossaShots::QGM_VossaShots(QGM_LightManager& lights, const QGM_Seats& seats)
    : m_seats(seats),
      m_trails(kSeats * kVossaRockets, {16, 0}),
      m_cursor(Load("textures\\target.bmp")),
      m_rocket(Load("textures\\rocket.bmp")),
      m_glow(Load("textures\\glow.bmp")) {
    constexpr float kFull = 127;
    for (int seat = 0; seat < kSeats; ++seat) {
        const auto& [red, green, blue] = kVossaColours[seats[seat].character];
        m_lights[seat] = lights.AddLightSource(new QGM_LightSource(QGM_LIGHT_KEEP));
        m_lights[seat]->SetColour(int(red * kFull), int(green * kFull), int(blue * kFull));
    }
}

void QGM_VossaShots::Step(const QGM_VossaRules& rules) {
    constexpr float kRange = 250;
    ++m_steps;
    for (int seat = 0; seat < kSeats; ++seat) {
        // Out unless a rocket below turns it on again. A player has one light for both rockets; if
        // both fly, it goes with the second of the array.
        m_lights[seat]->Disable();
        for (int i = 0; i < kVossaRockets; ++i) {
            // Two for each seat: the second rocket of seat 3 has trail 7.
            QGM_VossaSparks& trail = m_trails[seat * kVossaRockets + i];
            const QGM_VossaRocket& rocket = rules.m_cursors[seat].rockets[i];
            // Even without a rocket, so that its trail fades after it has hit.
            trail.Step();
            if (!rocket.steps) continue;
            const float x = 2 * bmRandShare() - 1, y = -bmRandShare(), z = 2 * bmRandShare() - 1;
            trail.Add(rocket.place, {x, y, z}, m_seats[seat].character);
            m_lights[seat]->SetAsPositional(rocket.place.data(), kRange);
            m_lights[seat]->Enable();
        }
    }
}

void QGM_VossaShots::End() {
    for (QGM_LightSource* light : m_lights) light->Disable();
}

void QGM_VossaShots::Draw(const QGM_VossaRules& rules) const {
    // First, while places still mean points in the gallery; the screen space below is for the
    // cursors.
    DrawRockets(rules);
    const QGM_FxScreenStates states(1, BBLEND_ADD);
    const QGM_ScreenSpace space;
    bdSetTexture(0, m_cursor->m_texture);
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) DrawCursor(rules.m_cursors[seat], m_seats[seat].character);
}

void QGM_VossaShots::DrawRockets(const QGM_VossaRules& rules) const {
    constexpr float kHalf = 32, kTurn = 0.1f;  // radians in a step
    const QGM_FxBlending blending(BBLEND_ADD);
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_glow->m_texture);
    // With the glow set above. The rockets bring their own texture.
    for (const QGM_VossaSparks& trail : m_trails) trail.Draw();
    const auto [r, g, b, a] = kFullColour;
    // The steps left to fly give the angle, so a rocket turns by 0.1 as each step is used up and
    // needs no angle of its own.
    for (const QGM_VossaCursor& cursor : rules.m_cursors)
        for (const QGM_VossaRocket& rocket : cursor.rockets)
            if (rocket.steps)
                bdDrawFlatSprite(rocket.place.data(), kHalf, kHalf, kTurn * float(rocket.steps),
                                 m_rocket->m_texture, 0, 0, r, g, b, a, nullptr, 0);
}

// The picture is its upper left quarter. Each has a size of its own, or nobody would find theirs when all aim at
// the same board.
void QGM_VossaShots::DrawCursor(const QGM_VossaCursor& cursor, int character) const {
    constexpr float kSizes[] = {16, 19, 22, 13};                   // by character
    constexpr float kPulse = 8 * std::numbers::pi_v<float> / 180;  // radians in a step
    // Swells and shrinks by one pixel, once in 45 steps of 8 degrees.
    const float size = kSizes[character] + std::sin(kPulse * float(m_steps));
    // The cursor's y counts in a picture 448 high: on a screen of 896, 100 becomes 200. The x is
    // taken as it is.
    const float middleY = cursor.y * float(g_displaySettings.m_height) / 448;
    // Four quads, each from an outer corner to the middle, mirror the quarter into a whole.
    for (const float x : {-size, size})
        for (const float y : {-size, size})
            DrawScreenQuad(cursor.x + x, middleY + y, cursor.x, middleY, 0, VossaColour(character));
}
