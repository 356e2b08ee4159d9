// A player who says yes to all that a card operation of the game asks.
#pragma once

#include "progress/cardControl.h"
#include "resources/fileResources.h"
#include "resources/shared.h"

// Whether a save has the pictures that it needs.
inline bool CanSave() {
    const QGM_TextureResource* icon = g_textures[QGM_TEXTURE_CARDICON];
    return g_cardControl && icon && icon->m_texture;
}

// To be called once a picture. Returns the status.
inline int SayYes() {
    const int status = g_cardControl->GetStatus();
    if (status == BSTATUS_CARD_READY || status == BSTATUS_CONFIRM_SAVE || status == BSTATUS_CHOOSE_LOAD)
        g_cardControl->ResponseOK();
    return status;
}
