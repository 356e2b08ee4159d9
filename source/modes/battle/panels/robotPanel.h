// The card of a robot, with its picture, health, attack and type: a group whose parts go into the set that it is
// given. Add the overlay itself to the same set, too.
#pragma once

#include "fight/rules.h"
#include "overlays/overlay.h"

class QGM_BattleTextures;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureOverlaySubset;

class QGM_RobotPanelOverlay : public QGM_Overlay {
  public:
    QGM_RobotPanelOverlay(QGM_OverlaySet* set, float x, float y, const QGM_BattleTextures& textures);

    // What a round adds to the attack is 0 to 3. What won battles have added is shown apart, outside of battles.
    void SetupPanel(const _QGM_BattleRobotCombatData& robot, int bonusDamage, int wonDamage = 0);
    void SetPurpleBarFlasher(int on);  // the bonus damage
    void SetTypeFlasher(int on);
    void Update() override;

  private:
    static constexpr int kMostBonus = 3;

    bool IsNoisy();

    const QGM_BattleTextures& m_textures;
    QGM_StringOverlay* m_name;
    QGM_StringOverlay* m_attack;
    QGM_StringOverlay* m_wonAttack;
    QGM_StringOverlay* m_health;
    QGM_TextureOverlay* m_type;
    QGM_TextureOverlay* m_bonus[kMostBonus];
    QGM_TextureOverlay* m_lostHealth;
    QGM_TextureOverlaySubset* m_noise;
    QGM_TextureOverlay* m_picture;

    float m_damage = 0;      // the part of its health that the robot has lost
    int m_clearUpdates = 0;  // until its picture gets noisy, and a few for which it stays so
};
