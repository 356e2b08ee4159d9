// Whom the player steers. In each step the room calls, in this order: the collision system's Update,
// CheckOverlapCollision, SetAction and DoControls. A press counts in the first step of a picture only.
#pragma once

#include <array>
#include <string>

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
constexpr int kNoExit = 99;

class QGM_PlayerBlock : public QGM_CollisionBlock {
  public:
    QGM_PlayerBlock(QGM_CollisionSystem* system, QGM_Explore* explore, QGM_EBlockType kind);

    void CalculateMovement() override;
    void CalculateNewPosition() override;
    void CopyMovement(const QGM_CollisionBlock* other, QGM_EBlockPos slot) override;

    void CheckOverlapCollision();  // doors, hazards, robots, pickups, floors
    void SetAction();              // what B would do
    void DoControls(bool firstStep);
    void CheckForThingsToLookAt();
    void NothingToSeeHere();
    void SetBlockSliding();
    void RemoveBarredAreas();
    int CheckDestinationValid() const;

    void SetShadowHeight();
    void DrawSimpleShadow();
    void PlayOnly(const char* anim, int loop);  // at once, in place of what plays
    void LetGoOf(const QGM_CollisionBlock* removed);

    QGM_Explore* const m_explore;
    QGM_CollisionBlock* m_target = nullptr;
    int m_action = QGM_PLAYER_NOACTION;
    int m_exitRoom = kNoExit;  // where a door, or a hazard, leads
    int m_triggerZone = QGM_ZONE_NONE, m_previousTriggerZone = QGM_ZONE_NONE;
    int m_facingFace = QGM_FACE_NONE;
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
};
