// A door that opens for who comes near, and closes behind him.
#pragma once

#include "bMaths/vector3.h"

class QGM_CollisionBlock;
class QGM_StoryRoom;

struct QGM_NearDoorRow {
    struct Move {
        const char *anim, *sound;
    };
    const char* block = nullptr;
    _TBVector3 middle = {};  // of the place where it opens, from the block
    float radius = 0;
    Move opens = {}, closes = {};
    float speed = 1, pitch = 1;
};

class QGM_NearDoor {
  public:
    QGM_NearDoor(QGM_StoryRoom* room, const QGM_NearDoorRow& row) : m_room(room), m_row(row) {}

    void Init();
    void Update();

  private:
    QGM_StoryRoom* m_room;
    const QGM_NearDoorRow& m_row;
    QGM_CollisionBlock* m_door = nullptr;
    bool m_isOpen = false;
};
