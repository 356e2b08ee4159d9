// Whom the player steers. In each step the room calls, in this order: the collision system's Update,
// CheckOverlapCollision, SetAction and DoControls. A press counts in the first step of a picture only.
// On the ground he goes as far as his animation does, also while he pushes a block.
#pragma once

#include <string>
#include <vector>

#include "blocks/collisionBlock.h"

class QGM_Explore;

enum QGM_EPlayerAction {
    QGM_PLAYER_NOACTION,
    QGM_PLAYER_PUSH,
    QGM_PLAYER_SLIDE,
    QGM_PLAYER_TALK,
    QGM_PLAYER_STACK,
    QGM_PLAYER_ROLL,
    QGM_PLAYER_PUSHFAIL,
    QGM_PLAYER_ACTIONS
};

enum QGM_ETriggerZone { QGM_ZONE_NONE, QGM_ZONE_HELP, QGM_ZONE_BOSS };
enum QGM_EHurt { QGM_HURT_NOT, QGM_HURT_HIT, QGM_HURT_DROWNING, QGM_HURT_FALLINGAWAY };
enum QGM_EMoveState { QGM_MOVE_STANDING, QGM_MOVE_WALKING, QGM_MOVE_RUNNING, QGM_MOVE_LANDED };
constexpr int kNoExit = 99;

// A block that stands exactly there can't be pushed that way.
struct QGM_BarredPush {
    _TBVector3 position;
    QGM_EFaces face;
};

class QGM_PlayerBlock : public QGM_CollisionBlock {
  public:
    QGM_PlayerBlock(QGM_CollisionSystem* system, QGM_Explore* explore, QGM_EBlockType kind);

    void CalculateMovement() override;
    void CalculateNewPosition() override;

    void CheckOverlapCollision();  // doors, hazards, robots, pickups, floors
    void SetAction();              // what B would do
    void DoControls(bool firstStep);
    void CheckForThingsToLookAt();  // once a picture
    void NothingToSeeHere();
    void SetBlockSliding();
    void Bar(const std::vector<QGM_BarredPush>& pushes) { m_barredPushes = pushes; }
    void RemoveBarredAreas() { m_barredPushes.clear(); }
    int CheckDestinationValid() const;

    void SetShadowHeight();                     // and whether he has a simple shadow
    void PlayOnly(const char* anim, int loop);  // at once, in place of what plays
    void LetGoOf(const QGM_CollisionBlock* removed);

    QGM_Explore* const m_explore;
    QGM_CollisionBlock* m_target = nullptr;
    int m_action = QGM_PLAYER_NOACTION;
    int m_exitRoom = kNoExit;  // where a door, or a hazard, leads
    int m_triggerZone = QGM_ZONE_NONE, m_previousTriggerZone = QGM_ZONE_NONE;
    QGM_EFaces m_facingFace = QGM_FACE_NONE;
    float m_cameraYaw = 0;
    float* m_shake = nullptr;  // the camera's
    float m_stick = 0;
    float m_idleTime = 0;
    std::string m_soundFolder;  // of his voice

    // Whoever sets one of these clears it.
    int m_busy = 1;            // an action's animation plays
    int m_talking = 0;         // in any dialog or prompt: no block moves
    int m_frozen = 0;          // by a help marker or the boss trigger while they talk
    int m_controlsLocked = 0;  // until the room's fade has ended
    int m_restartPromptOpen = 0;
    int m_nearHelpMarker = 0;
    int m_inFadeArea = 0;
    int m_hurtState = QGM_HURT_NOT;
    int m_jumping = 0;

  private:
    void ProcessFallingBlock() override;
    void PlaceFigure();

    // Walking
    float StickHeading() const;
    float GetSpeed() const;
    void TurnTowardsStick();
    _TBVector3 FindWay() const;
    _TBVector3 FindWayRoundCorner(const _TBVector3& ahead) const;
    void SlideOffPost();

    // Controls
    bool IsActing() const;  // plays anything but its default animation
    void CountIdleTime();
    void Use();
    void KeepPushing();
    void PushSwitchesBelow();
    void HearCarriedBlock();
    int PerformAction();
    void PlayAction(int action);
    void Talk();
    void TurnPages();
    int Jump();
    int Stomp();
    void ContinueStomp();
    void ChooseMove();
    void ChooseStep();
    void PlayVoice(const char* sound, float volume = 1, float pitch = 1) const;

    // What B does
    QGM_CollisionBlock* GetFacingBlock();
    QGM_CollisionBlock* GetListener() const;
    int ChooseAction();
    int CanStack() const;
    int SnapToTileCenter(char testOnly);
    int Push();
    int Slide();
    int Stack();
    int Roll();
    int PushFail();
    void TurnTargetOver();

    // What he touches
    void EnterDoor(const QGM_CollisionBlock* door);
    void MeetRobot(QGM_CollisionBlock* robot);
    void HitCollectible(QGM_CollisionBlock* item);
    void HitHazard(QGM_CollisionBlock* hazard);

    float m_targetFacing = 0;
    int m_moveState = QGM_MOVE_STANDING;
    _TBVector3 m_figureOffset;               // from the block, after that has jumped to its place for an action
    float m_fallOffset = 0, m_fallStep = 0;  // of the figure alone, while it falls away
    QGM_CollisionBlock* m_lookTarget = nullptr;
    float m_lookTime = 0;
    std::vector<QGM_BarredPush> m_barredPushes;
};
