// The type chart: how strong the attacks of a team's robots, one a row, are against the others', one a column.
#pragma once

#include "core/gameObject.h"
#include "rules.h"

class QGM_BattleTextures;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_TextureOverlay;

class QGM_BattleDisplayTypeHelp : public QGM_Object {
  public:
    QGM_BattleDisplayTypeHelp(QGM_OverlaySet* set, const QGM_BattleTextures& textures, int side);

    void InitTable(const QGM_BattleSide& attackers, const QGM_BattleSide& defenders);

  private:
    const QGM_BattleTextures& m_textures;
    QGM_TextureOverlay* m_attackers[kTeamSize];
    QGM_TextureOverlay* m_defenders[kTeamSize];
    QGM_TextureOverlay* m_clashes[kTeamSize][kTeamSize];
};
