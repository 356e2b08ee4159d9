// The pictures of a battle's screen, by the numbers of g_battleTextureName.
#pragma once

#include "core/gameObject.h"

class QGM_ResourceGameState;
class QGM_TextureResource;

// Stands in until the pictures are drawn.
class QGM_BattleTextures : public QGM_Object {
  public:
    explicit QGM_BattleTextures(QGM_ResourceGameState*) {}
    QGM_TextureResource* BattleTexture(int) const { return nullptr; }
};
