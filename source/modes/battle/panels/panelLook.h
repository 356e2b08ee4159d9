// What the battle's panels are made of. Each is a table with a row for every picture and text.
#pragma once

#include "overlays/overlay.h"

class QGM_BattleTextures;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

constexpr uint32_t kFromTopLeft = QGM_STYLE_BLENDED | QGM_STYLE_LEFT | QGM_STYLE_TOP;
constexpr _QGM_OverlayInfo kUntinted = {1, 1, 1, 1};
constexpr _QGM_OverlayInfo kTeamColours[2] = {{0, 0.5f, 0.9f, 1}, {1, 0.6f, 0, 1}};
constexpr _QGM_OverlayInfo kTeamTextColours[2] = {{0.4f, 0.8f, 1, 1}, {1, 0.8f, 0.4f, 1}};

struct QGM_PanelPicture {
    float x, y, width, height;
    int texture;  // QGM_EBattleTexture
    _QGM_OverlayInfo colour = kUntinted;
    uint32_t style = kFromTopLeft;
};

// What is added first lies on top.
QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                               const QGM_PanelPicture& picture);

struct QGM_PanelText {
    float x, y;
    float scaleX = 1, scaleY = 1;
    _QGM_OverlayInfo colour = kUntinted;
    uint32_t style = QGM_STYLE_BLENDED;
    uint32_t extStyle = 0;  // QGM_ETextStyle
};
QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_PanelText& text, const char* key = nullptr);

void SetNumber(QGM_StringOverlay* text, const char* format, int number);

void SetAlpha(QGM_Overlay* overlay, float alpha, float seconds = 0, float delay = 0);
