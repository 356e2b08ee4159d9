/*
 * Gives menu items their look by starting tasks on overlays, and draws the picture behind a menu.
 * FocusText and DefocusText combine a change of colour with Swell or Rest; each new task replaces
 * the one that ran on the same value.
 */
#include "overlays/menuLook.h"

#include "bDisplay/texture.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "overlays/loadingScreen.h"
#include "resources/fileResources.h"

constexpr float kColourSeconds = 0.2f;

static void ColourTo(QGM_Overlay* text, const _QGM_OverlayInfo& colour) {
    const auto [r, g, b, a] = colour;
    text->AlterTo(QGM_INFO_COLOUR, r, g, b, a, kColourSeconds);
}

QGM_HelpLine AddHelpLine(QGM_OverlaySet* set, float distance, float y, uint32_t extStyle, const char* leftKey,
                         const char* rightKey) {
    return {AddText(set, {-distance, y, extStyle}, leftKey), AddText(set, {distance, y, extStyle}, rightKey)};
}

void FocusText(QGM_StringOverlay* text, float swollen) {
    text->AddExtendedStyle(QGM_TEXT_PLATE);
    ColourTo(text, kMenuWhite);
    Swell(text, 1, swollen);
}

void DefocusText(QGM_Overlay* text, float seconds) {
    ColourTo(text, kMenuRed);
    Rest(text, 1, seconds);
}

// Setting the scale first drops a running task and fixes the start. The swelling has no end of its
// own: from 1 to 1.2 and back takes 0.6 s, until Rest or another change of scale replaces it.
void Swell(QGM_Overlay* overlay, float from, float to, float seconds) {
    overlay->SetInfo(QGM_INFO_SCALE, from, from, 0, 0);
    overlay->AlterTo(QGM_INFO_SCALE, to, to, 0, 0, seconds, 0, 0, QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
}

// Starts from the scale of the moment, so a swollen item shrinks without a jump.
void Rest(QGM_Overlay* overlay, float scale, float seconds) {
    overlay->AlterTo(QGM_INFO_SCALE, scale, scale, 0, 0, seconds, 0, 0, QGM_TASK_EASEINOUT);
}

void DrawMenuGround(const QGM_TextureResource* picture) {
    const QGM_RenderStates states({{BRENDERSTATE_WRAP, BWRAP_CLAMP},
                                   {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                                   {BRENDERSTATE_DEPTHWRITE, 0},
                                   {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    const QGM_ScreenSpace screen;
    bdSetTexture(0, picture->m_texture);
    DrawWholeScreen(1, kEvenColour);
}
