// The edge of a player's board, in their colour: four corners and four sides, each a picture of the game's package.
#pragma once

#include "resources/packageNames.h"

class QGM_OverlaySet;

struct QGM_BoardFrame {
    float x, y;                   // the top-left corner of the board within
    float width, height;          // of the board
    float edgeWidth, edgeHeight;  // how far the frame reaches out to the sides, and up and down
};

// The folder ends with a backslash, or is "" for none.
void AddBoardFrame(QGM_OverlaySet* set, QGM_EMinigamePak package, const char* folder, int character,
                   const QGM_BoardFrame& frame);
