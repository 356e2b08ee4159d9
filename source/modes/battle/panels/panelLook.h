// The look of the battle's panels. Each is a table with a row for every picture and text.
#pragma once

#include "overlays/pieces.h"

class QGM_BattleTextures;

constexpr _QGM_OverlayInfo kTeamColours[2] = {{0, 0.5f, 0.9f, 1}, {1, 0.6f, 0, 1}};
constexpr _QGM_OverlayInfo kTeamTextColours[2] = {{0.4f, 0.8f, 1, 1}, {1, 0.8f, 0.4f, 1}};

struct QGM_PanelPicture {
    float x, y, width, height;
    int texture;  // QGM_EBattleTexture
    _QGM_OverlayInfo colour = kUntinted;
    uint32_t style = kFromTopLeft;
};
QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                               const QGM_PanelPicture& picture);
