// What lies below a single team that is chosen: its enemy, or the workshop when there is none, the robot under the
// cursor, which can be charged, the battery, and the robot parts that the player has found in the district.
#pragma once

#include "core/gameObject.h"

class QGM_ActorOverlay;
class QGM_ActorResource;
class QGM_BatteryOverlay;
class QGM_StringOverlay;
class QGM_BattleTextures;
class QGM_GarageData;
class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;

class QGM_BattleGaragePanel : public QGM_Object {
  public:
    static constexpr int kNoEnemy = -1;

    QGM_BattleGaragePanel(QGM_OverlayManager* manager, const QGM_BattleTextures& textures,
                          const QGM_GarageData& garage, int enemy);  // kNoEnemy: the workshop

    void SetPackagePriorities() const;  // of its models
    void Show();
    // The robot that it shows, or -1, and whether X charges it here.
    void Update(int robot, int canCharge, int isCharging);
    int IsTired(int robot) const;  // it should be charged before it fights

  private:
    QGM_OverlaySet* AddSet(const char* name);
    void MakeEnemy();
    void MakeWorkshop();
    void MakeRecharge();
    void MakeParts();
    QGM_ActorOverlay* AddModel(QGM_OverlaySet* set, float x, float y, float width, float height);
    void ShowModel(int robot);
    void ShowChargeText(int canCharge);

    QGM_OverlayManager* m_manager;
    const QGM_BattleTextures& m_textures;
    const QGM_GarageData& m_garage;
    int m_enemy;
    QGM_OverlaySet* m_left;
    QGM_OverlaySet* m_right;
    QGM_OverlaySet* m_batterySet;
    QGM_StringOverlay* m_chargeText;
    QGM_ActorOverlay* m_model;
    QGM_BatteryOverlay* m_battery;
    QGM_Overlay* m_chargeBar;
    int m_robot = -1;  // to be shown
    int m_shownRobot = -1;
    float m_restSeconds = 0;  // since the cursor came to it
    bool m_isCharging = false;
};
