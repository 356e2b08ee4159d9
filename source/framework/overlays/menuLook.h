// How the player's menus look: items are red, and the one in focus is white, on a dark plate, and swells.
#pragma once

#include "overlays/pieces.h"

constexpr _QGM_OverlayInfo kMenuRed = {0.76f, 0.14f, 0, 1}, kMenuWhite = kUntinted;

// The buttons and what they do, as far to the left and to the right of the middle.
struct QGM_HelpLine {
    QGM_StringOverlay* left;
    QGM_StringOverlay* right;
};
QGM_HelpLine AddHelpLine(QGM_OverlaySet* set, float distance, float y, uint32_t extStyle,
                         const char* leftKey = "STR_HELP_TEXT_SELECT",
                         const char* rightKey = "STR_HELP_TEXT_SELBACK");

// Texts take the colour and the plate too; pictures only swell and come to rest.
void FocusText(QGM_StringOverlay* text, float swollen = 1.2f);
void DefocusText(QGM_Overlay* text, float seconds = 0.3f);
void Swell(QGM_Overlay* overlay, float from, float to, float seconds = 0.3f);  // to and fro
void Rest(QGM_Overlay* overlay, float scale, float seconds = 0.3f);

void DrawMenuGround(const QGM_TextureResource* picture);  // behind all else
