// Blocks that were pushed where a puzzle can't be solved any more: the messenger says so, and while he speaks, Z
// begins the room anew.
#pragma once

#include <string_view>
#include <vector>

#include "bMaths/vector3.h"

class QGM_CollisionBlock;
class QGM_HelpMarker;
class QGM_StoryRoom;

class QGM_RestartOffer {
  public:
    void Init(QGM_StoryRoom* room, float radius);
    void Make(_TBVector3 place);
    void Update();

  private:
    QGM_StoryRoom* m_room = nullptr;
    QGM_HelpMarker* m_marker = nullptr;
};

// Where the middle of a block's foot must not come to rest: above a point of the map, or at a height anywhere.
struct QGM_HopelessRow {
    struct Point {
        float x, z;
    };
    std::vector<const char*> blocks;
    std::vector<Point> points = {};
    std::vector<float> heights = {};
    float usedUp = 0;  // the height at which they have found their place: all there, and the room isn't finished
    std::vector<_TBVector3> stacked = {};  // places on top of another block
    float pit = 0;  // its height: heights count once a block lies there, since it is no step to them any more
    const char* gate = nullptr;  // once it has opened, the puzzle can do without one of them
};

// From a picture of tiles, north up, with an x for each point.
std::vector<QGM_HopelessRow::Point> ReadPoints(int west, int north, std::string_view picture);

class QGM_HopelessBlocks {
  public:
    QGM_HopelessBlocks(QGM_StoryRoom* room, const QGM_HopelessRow& row)
        : m_room(room), m_row(row), m_blocks(row.blocks.size()) {}

    void Init();
    void Update();

  private:
    bool IsHopeless(const QGM_CollisionBlock* block) const;
    bool IsAnyAt(float height) const;
    bool IsGateOpen() const;
    bool AreUsedUp() const;

    QGM_StoryRoom* m_room;
    const QGM_HopelessRow& m_row;
    std::vector<QGM_CollisionBlock*> m_blocks;
    QGM_RestartOffer m_offer;
};
