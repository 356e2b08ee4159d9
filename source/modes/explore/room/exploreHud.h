// Lives, the robots of the district, and the battery.
#pragma once

#include <memory>

#include "core/gameObject.h"

class QGM_Explore;

class QGM_LifeCounter : public QGM_Object {
  public:
    explicit QGM_LifeCounter(QGM_Explore* explore);
    void Update();
    void Show();
    void Hide();
};

class QGM_RobotCounter : public QGM_Object {
  public:
    explicit QGM_RobotCounter(QGM_Explore* explore);
    void Update();
    void Show(float seconds);
    void Hide(float seconds);
};

class QGM_BatteryMeter : public QGM_Object {
  public:
    explicit QGM_BatteryMeter(QGM_Explore* explore);
    void Update();
    void Show(float seconds);
    void Hide(float seconds);
    void Poing();   // jumps up once
    int PowerUp();  // a battery piece of this room; 1 when the battery has grown
};

struct QGM_ExploreHud {
    std::unique_ptr<QGM_LifeCounter> lives;
    std::unique_ptr<QGM_RobotCounter> robots;
    std::unique_ptr<QGM_BatteryMeter> battery;  // NULL in the first district
};
