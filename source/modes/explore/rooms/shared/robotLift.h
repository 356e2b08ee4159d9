// A lift that runs only for a player with certain robots. Whoever steps on it hears how many he lacks.
#pragma once

#include <vector>

#include "resources/packageNames.h"

class QGM_CollisionBlock;
class QGM_HelpMarker;
class QGM_StoryRoom;

struct QGM_RobotLiftRow {
    const char* block = nullptr;
    std::vector<QGM_ERobot> robots = {};
    std::vector<std::vector<const char*>> lines = {};  // what is said when one is missing, when two are, and so on
};

class QGM_RobotLift {
  public:
    QGM_RobotLift(QGM_StoryRoom* room, const QGM_RobotLiftRow& row) : m_room(room), m_row(row) {}

    void Init();
    void Update();

  private:
    size_t CountMissing() const;
    void UseSwitches(int times);

    QGM_StoryRoom* m_room;
    const QGM_RobotLiftRow& m_row;
    QGM_CollisionBlock* m_lift = nullptr;
    QGM_HelpMarker* m_marker = nullptr;
    size_t m_told = 0;  // how many were missing then
};
