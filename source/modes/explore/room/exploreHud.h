// Lives, the robots of the district, and the battery, at the lower edge of the screen. The overlays are the room's.
#pragma once

#include <array>
#include <memory>

#include "core/gameObject.h"

class QGM_BatteryOverlay;
class QGM_Explore;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_LifeCounter : public QGM_Object {
  public:
    explicit QGM_LifeCounter(QGM_Explore* explore);

    void Update();
    void Show();
    void Hide();

  private:
    QGM_OverlaySet* m_set;
    std::array<QGM_TextureOverlay*, 5> m_icons;
    int m_lives;  // that it shows
};

// Comes with the room's name whenever another robot has been won, and soon leaves again.
class QGM_RobotCounter : public QGM_Object {
  public:
    explicit QGM_RobotCounter(QGM_Explore* explore);

    void Update();
    void Show(float seconds);  // only before it has left by itself
    void Hide(float seconds);

  private:
    struct Slot {
        int robot;
        QGM_TextureOverlay *tick, *icon, *frame;
    };

    void AddSlot(int robot);
    int CountWon() const;
    void MoveTo(float nameX, float slotsY, float alpha, float seconds);

    QGM_OverlaySet* m_set;
    std::array<Slot, 8> m_slots;
    size_t m_count = 0;
    QGM_StringOverlay* m_roomName;
    int m_won = -1;  // that it shows
    bool m_hasLeft = false;
    float m_time = 0;  // on the screen
};

class QGM_BatteryMeter : public QGM_Object {
  public:
    explicit QGM_BatteryMeter(QGM_Explore* explore);

    void Update();
    void Show(float seconds);
    void Hide(float seconds);
    void Poing();   // jumps up once
    int PowerUp();  // a battery piece of this room; 1 when the battery has grown

  private:
    void GrowCap(int pieces, float seconds);

    QGM_Explore* m_explore;
    QGM_OverlaySet* m_set;
    QGM_BatteryOverlay* m_battery;
    QGM_TextureOverlay* m_cap;  // grows with each piece
    float m_charge;             // that it shows
    float m_fullCapTime = 0;    // seconds until a full cap is empty again
};

struct QGM_ExploreHud {
    std::unique_ptr<QGM_LifeCounter> lives;
    std::unique_ptr<QGM_RobotCounter> robots;
    std::unique_ptr<QGM_BatteryMeter> battery;  // NULL in the first district
};
