#include "panels/panelLook.h"

#include "bKernel/text.h"
#include "overlays/overlaySet.h"
#include "overlays/textOverlay.h"
#include "overlays/textureOverlay.h"
#include "panels/battleTextures.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                               const QGM_PanelPicture& picture) {
    const auto [r, g, b, a] = picture.colour;
    return set->AddOverlay(new QGM_TextureOverlay(picture.x, picture.y, picture.width, picture.height,
                                                  textures.BattleTexture(picture.texture), r, g, b, a,
                                                  picture.style, 0));
}

QGM_StringOverlay* AddText(QGM_OverlaySet* set, const QGM_PanelText& text, const char* key) {
    const auto [r, g, b, a] = text.colour;
    auto* overlay = set->AddOverlay(new QGM_StringOverlay(text.x, text.y, key ? g_strings->String(key) : nullptr,
                                                          g_font, r, g, b, a, text.style, text.extStyle));
    overlay->SetInfo(QGM_INFO_SCALE, text.scaleX, text.scaleY, 0, 0);
    return overlay;
}

void SetNumber(QGM_StringOverlay* text, const char* format, int number) {
    char16_t out[32];
    bkStringSprintf16(out, std::size(out), format, number);
    text->SetString(out);
}

void SetAlpha(QGM_Overlay* overlay, float alpha, float seconds, float delay) {
    overlay->AlterToIdx(QGM_INFO_COLOUR, 3, alpha, seconds, delay);
}
