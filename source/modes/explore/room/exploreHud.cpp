// No counters yet. This file goes when they are written.
#include "room/exploreHud.h"

QGM_LifeCounter::QGM_LifeCounter(QGM_Explore*) {}
void QGM_LifeCounter::Update() {}
void QGM_LifeCounter::Show() {}
void QGM_LifeCounter::Hide() {}
QGM_RobotCounter::QGM_RobotCounter(QGM_Explore*) {}
void QGM_RobotCounter::Update() {}
void QGM_RobotCounter::Show(float) {}
void QGM_RobotCounter::Hide(float) {}
QGM_BatteryMeter::QGM_BatteryMeter(QGM_Explore*) {}
void QGM_BatteryMeter::Update() {}
void QGM_BatteryMeter::Show(float) {}
void QGM_BatteryMeter::Hide(float) {}
void QGM_BatteryMeter::Poing() {}
int QGM_BatteryMeter::PowerUp() { return 0; }
