// Everything that takes up space in a room: crates, platforms, doors, people. A block is a box with four places:
// where it is, where it will be after this step, where it is heading, and one for probing. Positions are those of
// the box's centre, in units of the world; 250 of them make a tile. At rest a box begins 0.25 above a tile's edge
// on each axis, exactly, and one that is narrower than a tile stands in its middle: rooms compare such positions
// with ==. A block that leaves the room is marked by Remove(). Everybody skips it from then on, and the collision
// system frees it at the end of the step, when all that may point to it has let go.
#pragma once

#include <algorithm>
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
constexpr float kBlockGap = 0.5f;  // between two of them
constexpr int kRoomTiles = 32;     // on each axis
constexpr float kGravity = 16.4f;  // tiles a second, each second

// The coordinates, for what is alike on each axis.
constexpr float _TBVector3::*kAxes[3] = {&_TBVector3::x, &_TBVector3::y, &_TBVector3::z};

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

struct QGM_BlockPlace {
    _TBVector3 position;
    _TBVector3 movement;  // from the current place; that of the current one is the last step
    _TBVector3 boxMin, boxMax;

    // Negative: how far they are apart.
    float Overlap(const QGM_BlockPlace& other, float _TBVector3::*axis) const {
        return std::min(boxMax.*axis, other.boxMax.*axis) - std::max(boxMin.*axis, other.boxMin.*axis);
    }
    bool Overlaps(const QGM_BlockPlace& other, float tolerance = 0) const {  // less than that apart
        for (const auto axis : kAxes)
            if (Overlap(other, axis) < -tolerance) return false;
        return true;
    }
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
    QGM_CollisionBlock(QGM_CollisionSystem* system, QGM_EBlockType kind);  // joins the system's list, which owns it
    QGM_CollisionBlock(const QGM_CollisionBlock&) = delete;
    virtual ~QGM_CollisionBlock();

    virtual void CalculateNewPosition();                                             // goes to its next place
    virtual void CalculateMovement();                                                // proposes one
    virtual void CopyMovement(const QGM_CollisionBlock* other, QGM_EBlockPos slot);  // is taken along
    virtual int Action() { return 0; }  // the player uses it; 1 while that goes on
    virtual int CancelAction() { return 1; }

    void Remove();
    bool IsRemoved() const { return m_kind == QGM_BLOCK_REMOVED; }
    void LetGo(const QGM_CollisionBlock* removed);  // forgets it

    // Places and sizes. A point of tiles is where the block begins, or the tile in whose middle a narrow one
    // stands.
    void SetPosition(_TBVector3 position, QGM_EBlockPos slot,
                     int all = 1);  // all: a current place is also the others
    void SetPosition(float tileX, float tileY, float tileZ, QGM_EBlockPos slot);
    _TBVector3 GetPosition() const;  // the middle of its foot
    void SetSize(_TBVector3 size);
    void SetSize(float tilesX, float tilesY, float tilesZ);  // without a side it is a fence
    void SetActor(QGM_ActorResource* actor);

    // Ways
    void SetMovement(_TBVector3 tiles, QGM_EBlockPos from, QGM_EBlockPos to);
    void SetMovement(QGM_EFaces face, QGM_EBlockPos from, QGM_EBlockPos to);  // one tile; a slider: until it hits
    void ApplyMovement(_TBVector3 delta);
    void AddWaypoint(int tileX, int tileY, int tileZ, float delay, float speed);
    void AddWaypoint(_TBVector3 position, float delay, float speed);  // the first one places the block
    void CalculateNewDirection();                                     // to the next waypoint
    void TurnBack();                                                  // to the last one
    bool Travels() const { return m_waypoints.size() >= 2; }          // a platform, a lift, or a moving hazard

    // Tiles
    int CoveringSolidTile(QGM_EBlockPos slot, _TBVector3* tileCentre = nullptr) const;
    float FindMaxOfCoveredTile(QGM_EBlockPos slot) const;  // the top of the highest solid one
    void CheckTouchingTiles();
    bool StopAtTiles();  // shortens the next step, on each axis for itself; true when it did

    // Other blocks
    float Overlap(const QGM_CollisionBlock* other, int axis, QGM_EBlockPos slot = QGM_POS_CURRENT) const {
        return m_at[slot].Overlap(other->m_at[QGM_POS_CURRENT], kAxes[axis]);
    }
    bool Touches(QGM_EFaces face) const { return m_touchBits >> face & 1; }
    int CanBePushed() const;
    void AttachToBlock(QGM_CollisionBlock* carrier);
    void Detach();
    void StandOnSwitch(int switchIndex, int belowIndex);
    void StandOnSwitch(QGM_BlockSwitchType* record);
    int GetTopColour() const { return m_rollState / 2; }  // 0 red, 1 yellow, 2 blue

    // For the collision system
    void Propose();                            // once in a step
    void RunInto(int axis, float coordinate);  // something stops it there on its way to the next place
    void StayHere() { SetPosition(m_at[QGM_POS_CURRENT].position, QGM_POS_NEXT); }
    void HangOnCarrier();
    void PlayOwnAnim();
    void PlayWaiting();

    QGM_CollisionSystem* const m_system;
    std::string m_name = "No block";
    QGM_EBlockType m_kind;

    std::array<QGM_BlockPlace, QGM_POS_COUNT> m_at;
    _TBVector3 m_halfSize;
    float m_soundPosition[4] = {0, 0, 0, 1};
    float m_topCentre[4] = {0, 0, 0, 1};  // what others look at

    // Contacts, for one step
    std::array<std::vector<QGM_CollisionBlock*>, 6> m_touching;  // by face
    uint32_t m_touchBits = 0;                                    // faces, also those that touch tiles
    std::vector<QGM_CollisionBlock*> m_near;                     // less than a tile away
    int m_restingOnTile = 0;
    QGM_CollisionBlock* m_carrier = nullptr;  // what it stands on, when that takes it along

    std::vector<QGM_Waypoint> m_waypoints;  // at most 30
    int m_currentWaypoint = 0;
    int m_holdAtWaypoints = 0;
    float m_waitTime = 0;

    QGM_CollisionBlock* m_attachedChild = nullptr;
    QGM_CollisionBlock* m_attachedTo = nullptr;  // whose animation carries this one's mesh

    // What it is like
    int m_fence = 0;  // an invisible wall or flat: never the player's target
    int m_cylinder = 0;
    int m_rollable = 0;
    int m_sliding = 0;
    int m_pusher = 0;
    int m_pushable = 1;
    int m_gravity = 1;
    int m_waterReactive = 0;  // scripts may say so, but all that moves stirs up water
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
    float m_facing = 0;                // radians: 0 looks towards -z, a quarter turn towards +x
    _TBVector3 m_speedRatio{1, 1, 1};  // on its way; who was stopped goes on gently
    float m_fallTime = 0;              // seconds; negative while it rises
    int m_falling = 0, m_wasFalling = 0;
    int m_stomping = 0;
    int m_moving = 0;
    int m_collided = 0;
    int m_decaying = 0;
    int m_slideActive = 0;

    int m_useOnceBit = -1;
    std::vector<std::unique_ptr<QGM_BlockSwitchType>> m_switches;  // at most 20
    std::vector<QGM_BlockAnim> m_anims;                            // at most 6; the first is its own
    QGM_ActorResource* m_actor = nullptr;
    QGM_SfxResource* m_movingSound = nullptr;
    QGM_SfxResource* m_stoppedSound = nullptr;

  protected:
    virtual void ProcessFallingBlock();

  private:
    // At rest
    float RestingPlace(int axis, float tile) const;
    _TBVector3 FindPlaceToRest() const;
    bool StandsOnTheWay() const;
    void StayOnTile();

    // On its way
    void StepAlongWay();
    float StopOnTile(int axis, float next) const;
    void StopSliding();
    void StopShort(int axis, float coordinate);
    void TakeWayAlong(_TBVector3 step);
    void TravelWaypoints();

    void CalculateFallingStatus();
    void Land();
    void Decay();

    // What is below, and above
    void CheckForSpecialBlocksBelow();
    void SetOffSwitches(int belowIndex);
    void StepOnto(const QGM_CollisionBlock& platform);
    bool IsLeftBehindBy(const QGM_CollisionBlock& carrier) const;
    void RideOn(QGM_CollisionBlock* carrier);
    void Crumble(const QGM_CollisionBlock* above);
    void Smash();
    void RearmSwitches();

    void PlaceMesh();
    void TurnTowardsWay();

    _TBVector3 m_ownStep;  // without what takes it along
    bool m_proposed = false;
    bool m_wasCarried = false;
    bool m_landed = false;   // stopped by what is below
    float m_attachTime = 0;  // of the picture in which the carrier's animation began
};
