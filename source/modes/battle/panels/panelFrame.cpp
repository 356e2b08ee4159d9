/*
 * Puts frames together from pictures that are cut into pieces: corners keep their size, edges are
 * stretched and a grid is tiled behind them. Both functions just add overlays to the set and keep
 * nothing themselves. What is added earlier lies in front, so the rim comes first, then the grid
 * and, for the panel, its shadows.
 */
#include "panels/panelFrame.h"

#include "overlays/textureOverlay.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"

namespace {

constexpr float kRight = 256;  // of the screen
constexpr float kHeight = 192;
constexpr float kCornerWidth = 64, kEdge = 16;
constexpr float kBorder = 6, kGridTile = 32;
constexpr _QGM_OverlayInfo kShadowColour = {1, 1, 1, 0.5f};

// From the frame's top-left corner.
constexpr QGM_PanelPicture kShadows[] = {{-8, 12, 128, 128, QGM_BT_FRAMESHADOW},
                                         {120, 12, 256, 32, QGM_BT_FRAMESHADOW + 1},
                                         {-8, -116, 128, 128, QGM_BT_FRAMESHADOW + 3},
                                         {120, -164, 256, 32, QGM_BT_FRAMESHADOW + 4}};

}  // namespace

void AddPanelFrame(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, int side) {
    // Eight pieces for each side, so side 1 starts at QGM_BT_FRAMES + 8. The loops must add them
    // in the textures' order.
    int piece = QGM_BT_FRAMES + 8 * side;
    // The corners reach down to the middle; the edges are stretched.
    const float columns[] = {left, left + kCornerWidth, left + 3 * kCornerWidth, kRight - kEdge, kRight};
    for (const auto& [cornerY, cornerHeight, edgeY] : {std::array{0.0f, 128.0f, 0.0f}, {128, 64, 180}}) {
        AddPicture(set, textures, {left, kPanelTop - cornerY, kCornerWidth, cornerHeight, piece++});
        // The third column runs from left + 192 to 240, so left has to be below 48. With left at
        // -100 it is 148 wide.
        for (int i = 1; i < 4; ++i)
            AddPicture(set, textures, {columns[i], kPanelTop - edgeY, columns[i + 1] - columns[i], kEdge, piece++});
    }

    // No border is taken off at the right, where the panel is open. The tiling follows from the
    // size, 180 / 32 = 5.625 downwards, so that the grid's cells stay the same at any width.
    const float width = kRight - left - kBorder, height = kHeight - 2 * kBorder;
    AddPicture(set, textures, {left + kBorder, kPanelTop - kBorder, width, height, QGM_BT_GRIDS + side})
        ->SetTile(width / kGridTile, height / kGridTile);
    for (QGM_PanelPicture shadow : kShadows) {
        shadow.x += left, shadow.y += kPanelTop;
        shadow.colour = kShadowColour;
        AddPicture(set, textures, shadow);
    }
}

void AddBoxFrame(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, float right, int side) {
    constexpr float kBoxTop = 210, kBoxBottom = 32, kCorner = 16, kRim = 4;
    const float columns[] = {left, left + kCorner, right - kCorner, right};
    const float rows[] = {kBoxTop, kBoxTop - kCorner, kBoxBottom + kCorner, kBoxBottom};
    for (int piece = 0; piece < 9; ++piece) {
        const int column = piece % 3, row = piece / 3;
        // The grid fills the middle. The piece is skipped but still counted, so that the one to
        // its right stays QGM_BT_BOXFRAME + 5.
        if (column == 1 && row == 1) continue;
        AddPicture(set, textures,
                   {columns[column], rows[row], columns[column + 1] - columns[column], rows[row] - rows[row + 1],
                    QGM_BT_BOXFRAME + piece, kTeamColours[side]});
    }
    const float width = right - left - 2 * kRim, height = kBoxTop - kBoxBottom - 2 * kRim;
    AddPicture(set, textures, {left + kRim, kBoxTop - kRim, width, height, QGM_BT_GRIDS + side})
        ->SetTile(width / kGridTile, height / kGridTile);
}
