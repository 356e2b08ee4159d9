// The physics of a room: which tiles are solid, and all blocks. In each step every block proposes a place, the
// proposals are settled against tiles and each other, and then the blocks go there.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "blocks/collisionBlock.h"

class QGM_BlockSwitch;
class QGM_DataResource;
class QGM_Explore;
class QGM_FxWater;
class QGM_PlayerBlock;
class QGM_TextureResource;

class QGM_CollisionSystem : public QGM_Object {
  public:
    explicit QGM_CollisionSystem(QGM_Explore* explore);
    QGM_CollisionSystem(const QGM_CollisionSystem&) = delete;
    ~QGM_CollisionSystem();

    void SetTileData(const QGM_DataResource* data);
    void Update(float seconds);  // one step, of at most a 50th of a second
    void DrawSimpleShadows();
    void StopHazards(int stop);

    // Solid are also all tiles outside the room.
    int GetTile(int x, int y, int z) const;
    int GetTile(_TBVector3 point) const;
    int CheckPositionValid(_TBVector3 position, const QGM_CollisionBlock* mover,
                           const QGM_CollisionBlock* ignore) const;
    QGM_CollisionBlock* BlockFinder(const char* name) const;  // NULL when there is none
    QGM_CollisionBlock* BlockFinder(_TBVector3 next) const;
    QGM_CollisionBlock* FindClosestMostInterestingBlock(const QGM_CollisionBlock* viewer,
                                                        QGM_CollisionBlock* current, int keepOnly) const;
    static int CompareColTypes(const QGM_CollisionBlock* a, const QGM_CollisionBlock* b);
    static int CheckCollision(const QGM_CollisionBlock* a, QGM_EBlockPos placeOfA, const QGM_CollisionBlock* b,
                              QGM_EBlockPos placeOfB);

    int SwitchFunction(QGM_BlockSwitchType* action);
    void GenerateDustCloud(_TBVector3 position, int stomp);

    QGM_Explore* const m_explore;
    QGM_PlayerBlock* m_player = nullptr;
    float m_stepTime = 1.0f / 60;                               // seconds of the step that runs
    std::vector<std::unique_ptr<QGM_CollisionBlock>> m_blocks;  // the newest first counts first
    std::unique_ptr<QGM_BlockSwitch> m_switches;
    std::array<QGM_FxWater*, 5> m_waterAreas = {};
    QGM_CollisionBlock* m_pendingRobot = nullptr;  // whose battle runs
    QGM_TextureResource* m_glowTexture;
    int m_hazardsStopped = 0;

  private:
    std::array<uint32_t, kRoomTiles* kRoomTiles> m_tiles = {};  // z x 32 + x; bit y
};
