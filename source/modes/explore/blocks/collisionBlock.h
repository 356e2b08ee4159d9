// Everything that takes up space in a room: crates, platforms, doors, people. A block is a box with four places:
// where it is, where it will be after this step, where it is heading, and one for probing. Positions are those of
// the box's centre, in units of the world; 250 of them make a tile. At rest a box begins 0.25 above a tile's edge
// on each axis, exactly: rooms compare such positions with ==. A block that leaves the room is marked by Remove().
// Everybody skips it from then on, and the collision system frees it at the end of the step, when all that may
// point to it has let go.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "bMaths/vector3.h"
#include "core/gameObject.h"

class QGM_ActorResource;
class QGM_CollisionSystem;
class QGM_SfxResource;
struct QGM_BlockSwitchType;

constexpr float kTile = 250;
constexpr float kTileGap = 0.25f;  // between a resting block and the edges of its tile
constexpr int kRoomTiles = 32;     // on each axis

// Room scripts hold these numbers, and those of the enumerations below.
enum QGM_EBlockType {
    QGM_BLOCK_NORMAL,
    QGM_BLOCK_PLAYER,
    QGM_BLOCK_NPC,
    QGM_BLOCK_ROBOT,
    QGM_BLOCK_HAZARD,
    QGM_BLOCK_WATER,
    QGM_BLOCK_ENTRANCE,
    QGM_BLOCK_EXIT,
    QGM_BLOCK_COLLECTIBLE,
    QGM_BLOCK_FLOOR,
    QGM_BLOCK_BUTTERFLY,
    QGM_BLOCK_REMOVED = 99
};

enum QGM_EBlockPos { QGM_POS_CURRENT, QGM_POS_NEXT, QGM_POS_DESIRED, QGM_POS_SCRATCH, QGM_POS_COUNT };

enum QGM_EFaces { XMIN, XMAX, YMIN, YMAX, ZMIN, ZMAX, QGM_FACE_NONE };  // YMIN is what a block stands on

enum QGM_ECollisionType { QGM_COLLIDE_FULL, QGM_COLLIDE_BLOCKS, QGM_COLLIDE_PLAYER, QGM_COLLIDE_NONE };
enum QGM_EDestructType { QGM_DESTRUCT_NONE, QGM_DESTRUCT_STOMP, QGM_DESTRUCT_CRUMBLE, QGM_DESTRUCT_CRUMBLEBLOCK };
enum QGM_EConveyor {
    QGM_CONVEYOR_NONE,
    QGM_CONVEYOR_NORTH,
    QGM_CONVEYOR_EAST,
    QGM_CONVEYOR_SOUTH,
    QGM_CONVEYOR_WEST
};
enum QGM_EMaterial {
    QGM_MATERIAL_NONE,
    QGM_MATERIAL_WOOD,
    QGM_MATERIAL_PLASTIC,
    QGM_MATERIAL_METAL,
    QGM_MATERIAL_CARDBOARD,
    QGM_MATERIAL_COUNT
};
enum QGM_EDirection { QGM_DIRECTION_STOPPED, QGM_DIRECTION_FORWARD, QGM_DIRECTION_REVERSE };  // along the waypoints

enum QGM_ECollectible {
    QGM_COLLECT_LIFE,
    QGM_COLLECT_CHARGE5,
    QGM_COLLECT_CHARGE10,
    QGM_COLLECT_CHARGE25,
    QGM_COLLECT_ROBOTPART,
    QGM_COLLECT_BATTERY,
    QGM_COLLECT_CHARGE50,
    QGM_COLLECT_COUNT
};

// Which colours a rolling cube shows on top and towards +z. Half of the number is the colour on top.
enum QGM_ERollState {
    QGM_ROLL_REDTOP_BLUEZ,
    QGM_ROLL_REDTOP_YELLOWZ,
    QGM_ROLL_YELLOWTOP_REDZ,
    QGM_ROLL_YELLOWTOP_BLUEZ,
    QGM_ROLL_BLUETOP_REDZ,
    QGM_ROLL_BLUETOP_YELLOWZ,
    QGM_ROLL_COUNT
};

struct QGM_TileIndex {
    int x, y, z;
};

struct QGM_BlockPlace {
    _TBVector3 position, movement;
    _TBVector3 boxMin, boxMax;
    std::vector<QGM_TileIndex> tiles;          // that the box covers, at most 12
    uint32_t xMask = 0, yMask = 0, zMask = 0;  // the same on each axis, and one tile more on the low side
};

struct QGM_Waypoint {
    _TBVector3 position;
    float delay = 0;  // seconds that the block waits there
    float speed = 0;  // tiles a second on the way there; 0 keeps the speed it has
};

struct QGM_BlockAnim {
    std::string name;
    int spare = 0;
    float speed = 1;
    int count = -1;  // -1: for ever
    int queued = 0;
};

class QGM_CollisionBlock : public QGM_Object {
  public:
    QGM_CollisionBlock(QGM_CollisionSystem* system, QGM_EBlockType kind);  // joins the system's list
    QGM_CollisionBlock(const QGM_CollisionBlock&) = delete;
    virtual ~QGM_CollisionBlock();

    virtual void CalculateNewPosition();                                             // goes to its next place
    virtual void CalculateMovement();                                                // proposes one
    virtual void CopyMovement(const QGM_CollisionBlock* other, QGM_EBlockPos slot);  // is taken along
    virtual int Action() { return 0; }  // the player uses it; 1 while that goes on
    virtual int CancelAction() { return 1; }

    void Remove();
    bool IsRemoved() const { return m_kind == QGM_BLOCK_REMOVED; }

    // Places and sizes. In tiles a block stands in the tile's middle, on its floor.
    void SetPosition(_TBVector3 position, QGM_EBlockPos slot,
                     int all = 1);  // all: the current place sets next, desired
    void SetPosition(float tileX, float tileY, float tileZ, QGM_EBlockPos slot);
    _TBVector3 GetPosition() const;  // the middle of its foot
    void SetSize(_TBVector3 size);
    void SetSize(float tilesX, float tilesY, float tilesZ);
    void SetActor(QGM_ActorResource* actor);

    // Ways
    void SetMovement(_TBVector3 tiles, QGM_EBlockPos from, QGM_EBlockPos to);
    void SetMovement(QGM_EFaces face, QGM_EBlockPos from,
                     QGM_EBlockPos to);  // one tile; a slider goes on until it hits
    void ApplyMovement(_TBVector3 delta);
    void SnapPosition(QGM_EBlockPos slot, int force, int yOnly);
    void AddWaypoint(int tileX, int tileY, int tileZ, float delay, float speed);
    void AddWaypoint(_TBVector3 position, float delay, float speed);  // the first one places the block
    void CalculateNewDirection();                                     // to the next waypoint

    // Tiles and boxes
    void CalcTilesCovered(QGM_EBlockPos slot);
    int CoveringSolidTile(QGM_EBlockPos slot, _TBVector3* tileCentre = nullptr) const;
    float FindMaxOfCoveredTile(QGM_EBlockPos slot) const;
    void CalcCollisionBox();
    float Overlap(const QGM_CollisionBlock* other, int axis, QGM_EBlockPos slot = QGM_POS_CURRENT) const;
    int CheckTouchingTiles();
    int CheckRestingOnTile();
    bool Touches(QGM_EFaces face) const { return m_touchBits >> face & 1; }

    int CanBePushed() const;
    void AttachToBlock(QGM_CollisionBlock* carrier);
    void Detach();
    void StandOnSwitch(int switchIndex, int belowIndex);
    void StandOnSwitch(QGM_BlockSwitchType* record);
    int GetTopColour() const { return m_rollState / 2; }  // 0 red, 1 yellow, 2 blue
    void LetGo(const QGM_CollisionBlock* removed);        // forgets it

    QGM_CollisionSystem* const m_system;
    std::string m_name = "No block";
    QGM_EBlockType m_kind;

    std::array<QGM_BlockPlace, QGM_POS_COUNT> m_at;
    _TBVector3 m_halfSize;
    _TBVector3 m_sweepMin, m_sweepMax;  // both the current and the next box
    float m_soundPosition[4] = {0, 0, 0, 1};
    float m_topCentre[4] = {0, 0, 0, 1};  // what others look at

    // Contacts, for one step
    std::array<std::vector<QGM_CollisionBlock*>, 6> m_touching;  // by face, at most 9
    uint32_t m_touchBits = 0;                                    // faces, also those that touch tiles
    int m_touchTotal = 0;
    std::vector<QGM_CollisionBlock*> m_near, m_possible;  // at most 48
    int m_restingOnTile = 0;
    int m_dirtyFrames = 2;
    int m_dirty = 1;

    std::vector<QGM_Waypoint> m_waypoints;  // at most 30
    int m_currentWaypoint = 0;
    int m_holdAtWaypoints = 0;
    float m_waitTime = 0;

    QGM_CollisionBlock* m_attachedChild = nullptr;
    QGM_CollisionBlock* m_attachedTo = nullptr;  // whose animation carries this one
    int m_carryFrames = 0;                       // since it was attached

    // What it is like
    int m_fence = 0;  // an invisible wall or flat: never snapped, never the player's target
    int m_cylinder = 0;
    int m_rollable = 0;
    int m_sliding = 0;
    int m_pusher = 0;
    int m_pushable = 1;
    int m_gravity = 1;
    int m_waterReactive = 0;
    int m_simpleShadow = 0;
    int m_motionBone = 0;  // its speed is that of its actor's animation
    int m_conveyor = QGM_CONVEYOR_NONE;
    int m_collisionType = QGM_COLLIDE_FULL;
    int m_material = QGM_MATERIAL_NONE;
    int m_destructType = QGM_DESTRUCT_NONE;
    float m_crumbleTime = 0;
    int m_doorNumber = 0;
    int m_locked = 0;
    int m_collectibleNumber = 0;
    int m_collectibleType = QGM_COLLECT_LIFE;
    int m_rollState = QGM_ROLL_BLUETOP_REDZ, m_nextRollState = QGM_ROLL_BLUETOP_REDZ;

    // What it does
    float m_speed = 2;  // tiles a second
    float m_savedSpeed = 0;
    int m_direction = QGM_DIRECTION_STOPPED;
    float m_facing = 0;  // radians: 0 looks towards -z, a quarter turn towards +x
    _TBVector3 m_speedRatio;
    float m_fallTime = 0;  // seconds; negative while it rises
    int m_falling = 0, m_wasFalling = 0;
    int m_stomping = 0;
    int m_moving = 0;
    int m_collided = 0;
    int m_decaying = 0;
    int m_movePending = 0;
    int m_slideActive = 0;
    int m_slideSnapped = 0;

    int m_useOnceBit = -1;
    std::vector<std::unique_ptr<QGM_BlockSwitchType>> m_switches;  // at most 20
    std::vector<QGM_BlockAnim> m_anims;                            // at most 6; the first is its own
    QGM_ActorResource* m_actor = nullptr;
    QGM_SfxResource* m_movingSound = nullptr;
    QGM_SfxResource* m_stoppedSound = nullptr;

  protected:
    void CheckForSpecialBlocksBelow();
    void CalculateFallingStatus();
    virtual void ProcessFallingBlock();
};
