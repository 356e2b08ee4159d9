// Blocks that finish the room once they lie in their places, whichever lies where. What the plate behind them does
// for whoever gets there is done then, too.
#pragma once

#include <vector>

#include "bMaths/vector3.h"

class QGM_CollisionBlock;
class QGM_StoryRoom;

struct QGM_PlacedRow {
    std::vector<const char*> blocks;
    std::vector<_TBVector3> places = {};  // of their middles
    const char* plate = nullptr;
    bool inAnyColumn = false;      // all of them may lie further east or west
    const char* marker = nullptr;  // the only one that speaks from then on
};

class QGM_PlacedBlocks {
  public:
    QGM_PlacedBlocks(QGM_StoryRoom* room, const QGM_PlacedRow& row)
        : m_room(room), m_row(row), m_blocks(row.blocks.size()) {}

    void Init();
    void Update();

  private:
    bool AreInPlace() const;
    void UsePlate() const;

    QGM_StoryRoom* m_room;
    const QGM_PlacedRow& m_row;
    std::vector<QGM_CollisionBlock*> m_blocks;
};
