// Type charts: how strong the attacks of what stands in the rows are against what stands in the columns.
#pragma once

#include "core/gameObject.h"
#include "fight/rules.h"

class QGM_BattleTextures;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_TextureOverlay;

class QGM_BattleDisplayTypeHelp : public QGM_Object {
  public:
    // Of all types, or with InitTable of the robots of two teams.
    QGM_BattleDisplayTypeHelp(QGM_OverlaySet* set, const QGM_BattleTextures& textures, int side,
                              int count = QGM_TYPE_COUNT);

    void InitTable(const QGM_BattleSide& attackers, const QGM_BattleSide& defenders);

  private:
    const QGM_BattleTextures& m_textures;
    QGM_TextureOverlay* m_attackers[QGM_TYPE_COUNT];
    QGM_TextureOverlay* m_defenders[QGM_TYPE_COUNT];
    QGM_TextureOverlay* m_clashes[QGM_TYPE_COUNT][QGM_TYPE_COUNT];
};
