// What screens are made of: sets, pictures, texts and boxes, each described by a row of a table. What a row leaves
// out has its usual value, so most rows are short:
//     constexpr QGM_TextRow kScore = {180, 200, QGM_TEXT_SHADOW};
//     m_set = AddSet(*m_overlayManager, "Score");
//     SetNumber(AddText(m_set, kScore), "%d", score);
//     AddPicture(m_set, board, {0, -20, 256, 128});
// What is added first lies on top, unless the set draws in reverse.
#pragma once

#include "overlays/overlaySet.h"
#include "overlays/textOverlay.h"
#include "overlays/textureOverlay.h"

class QGM_BatteryOverlay;
class QGM_BoxOverlay;
class QGM_OverlayManager;
class QGM_TextureResource;

constexpr _QGM_OverlayInfo kUntinted = {1, 1, 1, 1}, kUnseen = {1, 1, 1, 0};

// Styles for a place that names an edge or a corner in place of the middle.
constexpr uint32_t kFromLeft = QGM_STYLE_BLENDED | QGM_STYLE_LEFT, kFromRight = QGM_STYLE_BLENDED | QGM_STYLE_RIGHT;
constexpr uint32_t kFromTopLeft = kFromLeft | QGM_STYLE_TOP;

// Dimming darkens what lies under the set, from 0 to 1. A hidden one waits for AlphaFade or SetVisible.
QGM_OverlaySet* AddSet(QGM_OverlayManager& manager, const char* name, float dimming = 0);
QGM_OverlaySet* AddHiddenSet(QGM_OverlayManager& manager, const char* name, float dimming = 0);

struct QGM_PictureRow {
    float x, y;
    float width = 0, height = 0;  // 0: the texture's own
    _QGM_OverlayInfo colour = kUntinted;
    uint32_t style = QGM_STYLE_BLENDED;
    uint32_t extStyle = 0;  // QGM_EPictureStyle
};
// Without a texture it is a plain rectangle.
QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, QGM_TextureResource* texture, const QGM_PictureRow& picture);

// A light frame with a shadow, for texts: those that aren't red want QGM_TEXT_INK. It has a size of its own, too.
QGM_BoxOverlay* AddBox(QGM_OverlaySet* set, const QGM_PictureRow& box);

// A bar between two caps, with "value/maximum" on it, for a set that draws in reverse.
struct QGM_BatteryTextures {
    QGM_TextureResource *leftCap, *middle, *rightCap, *fill;
};
QGM_BatteryOverlay* AddBattery(QGM_OverlaySet* set, const QGM_BatteryTextures& textures,
                               const QGM_PictureRow& battery, int value = 0, int max = 0);

// Texts are given by their key or as they stand; without one the label or the box is filled later.
struct QGM_TextRow {
    float x, y;
    uint32_t extStyle = 0;  // QGM_ETextStyle
    _QGM_OverlayInfo colour = kUntinted;
    float scaleX = 1, scaleY = 1;
    uint32_t style = QGM_STYLE_BLENDED;
};
QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_TextRow& text, const char* key = nullptr);
QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_TextRow& text, const char16_t* string);

// Wraps its text.
struct QGM_TextBoxRow {
    float x, y;
    float width, height;
    uint32_t extStyle = 0;  // QGM_ETextStyle
    _QGM_OverlayInfo colour = kUntinted;
    uint32_t align = 0;  // QGM_ETextBoxAlign; 0: in the middle
    float spacing = 0;   // added between lines
    uint32_t style = QGM_STYLE_BLENDED;
};
QGM_StringOverlay* AddTextBox(QGM_OverlaySet* set, const QGM_TextBoxRow& box, const char* key = nullptr);
QGM_StringOverlay* AddTextBox(QGM_OverlaySet* set, const QGM_TextBoxRow& box, const char16_t* string);

void SetNumber(QGM_StringOverlay* text, const char* format, int number);
void SetAlpha(QGM_Overlay* overlay, float alpha, float seconds = 0, float delay = 0);
