// A wild robot whose battle is a lesson. It begins by itself once the row says so. Whoever loses finds the room as
// it was before, robot and all.
#pragma once

#include "resources/packageNames.h"

class QGM_CollisionBlock;
class QGM_StoryRoom;

struct QGM_LessonRow {
    const char* block = nullptr;  // the robot's in the room's script
    QGM_ERobot robot{};
    int number = 0;
    bool (*begins)(const QGM_StoryRoom& room, const QGM_CollisionBlock& robot) = nullptr;
    bool finishesRoom = false;    // won, the room is finished and built again; else it goes on as it is
    int wonAt = -1, lostAt = -1;  // the respawn areas where the player finds himself then; -1: where he came in
};

class QGM_Lesson {
  public:
    QGM_Lesson(QGM_StoryRoom* room, const QGM_LessonRow& row) : m_room(room), m_row(row) {}

    void Init();
    void Update();
    void TakeResult();                                     // whenever the room is activated
    QGM_CollisionBlock* Robot() const { return m_robot; }  // NULL when it is won

  private:
    void Begin();

    QGM_StoryRoom* m_room;
    const QGM_LessonRow& m_row;
    QGM_CollisionBlock* m_robot = nullptr;
    bool m_fought = false;
};
