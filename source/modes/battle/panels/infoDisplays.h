// The card that introduces an enemy, and the page of awards at the end of a battle between two people.
#pragma once

#include "core/gameObject.h"

class QGM_BatteryOverlay;
class QGM_Battle;
class QGM_BattleTextures;
class QGM_OverlayManager;
class QGM_OverlaySet;
struct QGM_BattleStats;

class QGM_BattleDisplayIntro : public QGM_Object {
  public:
    QGM_BattleDisplayIntro(QGM_OverlayManager* manager,
                           const QGM_BattleTextures& textures);  // of g_battleInfo's enemy

    void Show(int health);
    void Hide();

  private:
    QGM_OverlaySet* m_batterySet;  // on top, and drawn from its first part to the last
    QGM_OverlaySet* m_set;
    QGM_BatteryOverlay* m_battery;
};

class QGM_BattleDisplayResults : public QGM_Object {
  public:
    QGM_BattleDisplayResults(QGM_OverlayManager* manager, QGM_Battle* battle);

    void Show();
    void Hide();
    int Update();  // 1 when the player goes on
    int IsActive() const { return m_shown; }

  private:
    const QGM_BattleStats* FindWinner(int (*value)(const QGM_BattleStats&), int least) const;
    void ShowRobot(int team, int slot);

    QGM_Battle* m_battle;
    QGM_OverlaySet* m_set;
    bool m_shown = false;
};
