/*
 * Looks a row's texture up among the battle's pictures and hands it with the other values to the
 * general AddPicture.
 */
#include "panels/panelLook.h"

#include "panels/battleTextures.h"

QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                               const QGM_PanelPicture& picture) {
    const auto& [x, y, width, height, texture, colour, style] = picture;
    return AddPicture(set, textures.BattleTexture(texture), {x, y, width, height, colour, style});
}
