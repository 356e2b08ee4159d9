/*
 * Works out where the eight pictures of a frame lie around a board, picks their files by character
 * and adds them to the caller's overlay set.
 */
#include "boardFrame.h"

#include "characters.h"
#include "overlays/pieces.h"

void AddBoardFrame(QGM_OverlaySet* set, QGM_EMinigamePak package, const char* folder, int character,
                   const QGM_BoardFrame& frame) {
    const auto& [x, y, width, height, edgeWidth, edgeHeight] = frame;
    // Pieces are placed by their top-left corner and y grows upwards, so bottom is the upper edge
    // of the lower pieces. A 140 by 140 board at (-238, 199) with edges of 12 and 16 gives left
    // -250, right -98, top 215 and bottom 59.
    const float left = x - edgeWidth, right = x + width, top = y + edgeHeight, bottom = y - height;
    const struct {
        const char* file;
        float x, y, width, height;
    } kPieces[] = {{"tl.tga", left, top, edgeWidth, edgeHeight},  {"t.bmp", x, top, width, edgeHeight},
                   {"tr.tga", right, top, edgeWidth, edgeHeight}, {"l.bmp", left, y, edgeWidth, height},
                   {"r.bmp", right, y, edgeWidth, height},        {"bl.tga", left, bottom, edgeWidth, edgeHeight},
                   {"b.bmp", x, bottom, width, edgeHeight},       {"br.tga", right, bottom, edgeWidth, edgeHeight}};
    for (const auto& piece : kPieces) {
        const std::string file = std::string(folder) + "{frame}_" + piece.file;
        AddPicture(set, LoadForCharacter(MinigamePackageName(package), file.c_str(), character),
                   {piece.x, piece.y, piece.width, piece.height, kUntinted, kFromTopLeft});
    }
}
