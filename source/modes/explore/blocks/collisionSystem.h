// The physics of a room: which tiles are solid, and all blocks. In each step every block proposes a place, the
// proposals are settled against tiles and each other, and then the blocks go there. Nobody enters a wall or another
// block: who can't be settled stays where it is.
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

// In units: how far what touches may be apart. The player turns along a wall before he hits it.
constexpr float kTouching = 2, kPlayerTouching = 25;
constexpr float kRounding = 0.01f;

// The index of the tile in which a coordinate lies.
inline int TileAt(float coordinate) { return int(coordinate / kTile) - (coordinate < 0); }

// The tiles that a box covers, from low to high on each axis; with a margin also those that are so near.
struct QGM_TileRange {
    explicit QGM_TileRange(const QGM_BlockPlace& box, float margin = 0);

    int low[3], high[3];
};

class QGM_CollisionSystem : public QGM_Object {
  public:
    explicit QGM_CollisionSystem(QGM_Explore* explore);  // NULL: without sounds and effects
    QGM_CollisionSystem(const QGM_CollisionSystem&) = delete;
    ~QGM_CollisionSystem();

    void SetTileData(const QGM_DataResource* data);
    void SetTile(int x, int y, int z, int solid);
    void Update(float seconds);  // one step, of at most a 50th of a second
    void DrawSimpleShadows();    // round ones, under those who have no other
    float FindGroundBelow(const QGM_BlockPlace& place) const;
    void StopHazards(int stop);

    // Solid are also all tiles outside the room.
    int GetTile(int x, int y, int z) const;
    int GetTile(_TBVector3 point) const;
    bool HasSolidTile(const QGM_TileRange& tiles) const;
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
    void PlaySfx(const char* sample, float volume = 1);  // each time a little different

    QGM_Explore* const m_explore;
    QGM_PlayerBlock* m_player = nullptr;
    float m_stepTime = 1.0f / 60;                               // seconds of the step that runs
    std::vector<std::unique_ptr<QGM_CollisionBlock>> m_blocks;  // the newest first
    std::unique_ptr<QGM_BlockSwitch> m_switches;
    std::array<QGM_FxWater*, 5> m_waterAreas = {};
    QGM_CollisionBlock* m_pendingRobot = nullptr;  // whose battle runs
    QGM_TextureResource* m_glowTexture = nullptr;
    int m_hazardsStopped = 0;

  private:
    struct Pair {
        QGM_CollisionBlock *a, *b;
    };

    void CheckBattleResult();
    void FindNeighbours();
    void SettleProposals();
    bool KeepApart(const Pair& pair, bool pushes);
    void HoldTheRest();
    void DisturbWater(const QGM_CollisionBlock& block);
    void FreeRemoved();
    void Free(size_t index);

    std::array<uint32_t, kRoomTiles* kRoomTiles> m_tiles = {};  // z x 32 + x; bit y
    std::vector<Pair> m_pairs;                                  // of neighbours
};
