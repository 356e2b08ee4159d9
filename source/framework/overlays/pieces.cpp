/*
 * Turns rows of a table into overlays and hands them to a set, and sets to the manager. The adding
 * functions unpack a row, pass its fields to a constructor in the order it wants and return what
 * the set gives back, so that a caller can change the overlay later. A text given by its key is
 * looked up first and then goes through the overload for finished strings.
 */
#include "overlays/pieces.h"

#include "bKernel/text.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

// Null without a key or before there is a string table; the text overlay turns null into an empty
// text.
static const char16_t* TextOf(const char* key) { return key && g_strings ? g_strings->String(key) : nullptr; }

QGM_OverlaySet* AddSet(QGM_OverlayManager& manager, const char* name, float dimming) {
    return manager.AddOverlaySet(new QGM_OverlaySet(dimming, name, QGM_SET_VISIBLE | QGM_SET_ACTIVE));
}

QGM_OverlaySet* AddHiddenSet(QGM_OverlayManager& manager, const char* name, float dimming) {
    return manager.AddOverlaySet(new QGM_OverlaySet(dimming, name, QGM_SET_ACTIVE));
}

QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, QGM_TextureResource* texture, const QGM_PictureRow& picture) {
    const auto& [x, y, width, height, colour, style, extStyle] = picture;
    const auto [r, g, b, a] = colour;
    return set->AddOverlay(new QGM_TextureOverlay(x, y, width, height, texture, r, g, b, a, style, extStyle));
}

QGM_BoxOverlay* AddBox(QGM_OverlaySet* set, const QGM_PictureRow& box) {
    const auto [r, g, b, a] = box.colour;
    return set->AddOverlay(new QGM_BoxOverlay(set, box.x, box.y, box.width, box.height, r, g, b, a, box.style));
}

QGM_BatteryOverlay* AddBattery(QGM_OverlaySet* set, const QGM_BatteryTextures& textures,
                               const QGM_PictureRow& battery, int value, int max) {
    const auto& [leftCap, middle, rightCap, fill] = textures;
    const auto [r, g, b, a] = battery.colour;
    // The set goes in twice: the constructor adds the parts to it, and AddOverlay then adds the
    // battery itself, after its parts.
    return set->AddOverlay(new QGM_BatteryOverlay(set, leftCap, middle, rightCap, fill, battery.x, battery.y,
                                                  battery.width, battery.height, value, max, r, g, b, a,
                                                  battery.style));
}

QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_TextRow& text, const char* key) {
    return AddText(set, text, TextOf(key));
}

QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_TextRow& text, const char16_t* string) {
    const auto [r, g, b, a] = text.colour;
    auto* overlay = set->AddOverlay(
        new QGM_StringOverlay(text.x, text.y, string, g_font, r, g, b, a, text.style, text.extStyle));
    // The constructor takes no scale, so the row's is set afterwards.
    overlay->SetInfo(QGM_INFO_SCALE, text.scaleX, text.scaleY, 0, 0);
    return overlay;
}

QGM_StringOverlay* AddTextBox(QGM_OverlaySet* set, const QGM_TextBoxRow& box, const char* key) {
    return AddTextBox(set, box, TextOf(key));
}

QGM_StringOverlay* AddTextBox(QGM_OverlaySet* set, const QGM_TextBoxRow& box, const char16_t* string) {
    const auto [r, g, b, a] = box.colour;
    // QGM_TEXT_BOX goes in whatever the row says: without it the next SetString would set the size
    // back to 0, and the text wouldn't wrap.
    return set->AddOverlay(new QGM_StringOverlay(box.x, box.y, box.width, box.height, box.spacing, string, g_font,
                                                 r, g, b, a, box.style, box.align, box.extStyle | QGM_TEXT_BOX));
}

void SetNumber(QGM_StringOverlay* text, const char* format, int number) {
    char16_t out[32];
    bkStringSprintf16(out, std::size(out), format, number);
    text->SetString(out);
}

void SetAlpha(QGM_Overlay* overlay, float alpha, float seconds, float delay) {
    // Changes the alpha alone, so red, green and blue stay as they are.
    overlay->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, alpha, seconds, delay);
}
