// An animated model of the game. Its placement, flags, animation, attachments and looks survive while its package
// is away, so that the scene goes on where it was. Move an actor by m_nextPosition: its next update takes it there.
// Pointers to nodes are valid while it is loaded.
#pragma once

#include <array>
#include <list>
#include <memory>
#include <vector>

#include "bActor/instance.h"
#include "bActor/projector.h"
#include "bSound/lipSync.h"
#include "resources/animEvents.h"
#include "resources/resource.h"
#include "sound/lipSyncData.h"

enum QGM_EActorFlag : uint32_t {
    QGM_ACTOR_ANIMATED = 0x1,  // counts when its package arrives
    QGM_ACTOR_DRAWN = 0x2,
    QGM_ACTOR_UPDATED = 0x4,
    QGM_ACTOR_ROOTMOTION = 0x8,  // goes where its animation goes
    QGM_ACTOR_ATTACHED = 0x10,   // to a node of another actor, which draws it
    QGM_ACTOR_TEMPORARY = 0x20,  // attached until the other's animation ends
    QGM_ACTOR_PERMANENT = 0x40,
    QGM_ACTOR_SCALED = 0x80,  // attached with the node's scale
    QGM_ACTOR_COLLISIONNODES = 0x100,
    QGM_ACTOR_SHADOW = 0x200,
    QGM_ACTOR_RECEIVESHADOW = 0x400,
    QGM_ACTOR_SHADOWDRAWN = 0x800,
    QGM_ACTOR_LIT = 0x1000,
    QGM_ACTOR_ENVIRONMENT = 0x2000,
    QGM_ACTOR_FOGGED = 0x4000,
    QGM_ACTOR_OUTLINED = 0x8000,
    QGM_ACTOR_EVENTS = 0x10000,  // hears its events while it is not drawn
    QGM_ACTOR_VALIDACTION = 0x20000,
    QGM_ACTOR_SCENERY = 0x40000,  // left out while an effect fills the background
};

// Radians, as baNodeLookAt takes them.
struct _QGM_LookLimits {
    float pitchMin = 0, pitchMax = 0, pitchOffset = 0;
    float yawMin = 0, yawMax = 0, yawOffset = 0;
};

class QGM_ActorResource;

struct _QGM_LookingNode {
    NameCRC node{};
    float point[4] = {0, 0, 0, 1};  // the target, unless it is one of these
    const float* trackedPoint = nullptr;
    QGM_ActorResource* actor = nullptr;
    NameCRC actorNode{};

    _QGM_LookLimits limits;
    float rate = 0;
    float weight = 0;                    // how far the node is turned, 0 to 1
    float lastTarget[4] = {0, 0, 0, 1};  // a new target is glided to from here
    float rest[4] = {}, turned[4] = {};  // the node's orientation before and after it was turned
    bool glides = false;
    bool clearing = false;
};

class QGM_ActorResource : public QGM_Resource {
  public:
    // Plays the default animation, which may be NULL, whenever nothing else plays. With an animation source it
    // plays that actor's animations.
    QGM_ActorResource(NameCRC package, const char* file, const char* defaultAnim, uint32_t flags,
                      const char* animSource = nullptr);
    ~QGM_ActorResource() override;

    int Load(_TBPackageIndex* package) override;
    void Unload() override;
    void AfterLoaded() override;
    bool IsPlaying(const _TBPackageIndex* package) const override;

    virtual int Update();
    virtual int Prepare();  // once for every step of the owner's clock
    virtual int Draw();
    virtual int DrawAlpha();
    void EnableRenderModes(int on);  // its outline or environment, around drawing the instance directly

    void HideMe() { m_flags &= ~(QGM_ACTOR_DRAWN | QGM_ACTOR_SHADOW); }  // its animation runs on
    void ShowMe() { m_flags |= QGM_ACTOR_DRAWN | QGM_ACTOR_SHADOW; }

    void SetupShadow(int width, int height);
    void DeleteShadow();
    void SetupOutlineRender(float width, float red, float green, float blue, float alpha);
    void RegisterPreDrawCallback(int (*callback)(void* context, void* actor), void* context);

    // Nodes. Positions are four floats; a local point of NULL is the node's origin.
    _TBActorNodeInstance* FindNode(const char* name);
    _TBActorNodeInstance* FindNode(NameCRC name);
    int GetNodePosition(const _TBActorNodeInstance* node, float* out, const float* local = nullptr);
    int GetNodeMatrix(const _TBActorNodeInstance* node, float (*out)[4]);  // from the node to the world
    int GetCameraNodeInfo(float* position, float* quaternion);             // also takes over its field of view
    int ResetCameraNode();
    void YRotateToFace(const float* point);
    void YRotateToFace(const QGM_ActorResource* other);

    // Animations. A new one waits until the one that plays ends, and a loop never does: call FlushAnims(0) first to
    // begin at once. One may wait; the next is refused. With blend the pose flows into it. A fraction tells where
    // to start, 0 to 1. A new default animation takes over at once from the old one, but waits for any other.
    const _TBActorAnimSegment* FindAnim(const char* name);
    const _TBActorAnimSegment* FindAnim(NameCRC name);
    int PlayAnim(const char* name, int loop, int blend, float speed);
    int PlayAnim(NameCRC name, int loop, int blend, float speed);
    virtual int PlayAnim(const _TBActorAnimSegment* segment, int loop, int blend, float speed);
    virtual int PlayDefaultAnim(int blend, float startFraction);  // 1 when it started
    int SetDefaultAnim(const char* name, int blend, float startFraction);
    int SetDefaultAnim(NameCRC name, int blend, float startFraction);
    int SetDefaultAnim(const _TBActorAnimSegment* segment, int blend, float startFraction);
    void ClearDefaultAnim();
    virtual void FlushAnims(int fromEntry);
    virtual void OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context);
    int IsAnimPlaying(const _TBActorAnimSegment* segment = nullptr);  // other than the default one
    bool IsPlayingDefault() const;  // nothing that PlayAnim started plays; also answers while the package is away
    void MoveToEndOfAnim(const _TBActorAnimSegment* segment);
    void SetAnimSpeed(float speed) { m_animSpeed = speed; }
    float GetAnimProgress();  // 0 to 1
    float GetAnimTimeElapsed();
    float GetAnimTimeRemaining();

    // Non-zero when it handled the event. The arguments are written to.
    virtual int HandleAnimEvent(_TBActorNodeInstance* node, uint32_t event, char* arguments);

    // Attachments. A node carries one actor: another one takes its place.
    void AttachTo(QGM_ActorResource* parent, NameCRC nodeCRC, _TBActorNodeInstance* node = nullptr);
    int IsAttachmentSetUp() const { return m_parent && m_parentNode; }
    QGM_ActorResource* GetAttachedActor(const _TBActorNodeInstance* node) const;
    QGM_ActorResource* DetachActor(const _TBActorNodeInstance* node);  // returns it
    void DetachMe();
    void RemoveAttachments(uint32_t mask);  // deletes those that have a flag of the mask

    // Looks: nodes that turn towards something. The rate is the part of the way that they turn with each update;
    // above 1 they jump. A tracked point stays its owner's.
    void SetupStaticLookingNode(NameCRC node, const float* point, float rate, const _QGM_LookLimits& limits);
    void SetupTrackingLookingNode(NameCRC node, const float* point, float rate, const _QGM_LookLimits& limits);
    void SetupActorLookingNode(NameCRC node, QGM_ActorResource* target, NameCRC targetNode, float rate,
                               const _QGM_LookLimits& limits);
    int ClearLookingNode(NameCRC node, float rate);  // 0 when it wasn't looking
    void ClearAllLookingNodes();
    int IsNodeLookingAtTarget(NameCRC node) const;

    uint32_t m_flags;  // QGM_EActorFlag
    float m_position[4] = {0, 0, 0, 1};
    float m_nextPosition[4] = {0, 0, 0, 1};
    float m_motion[4] = {0, 0, 0, 1};  // where its animation went in the last update, in the world
    float m_scale[4] = {1, 1, 1, 1};
    float m_orientation[4] = {0, 0, 0, 1};
    int m_animMarkers[2] = {-1, -1};  // for the game's use; -1 again whenever an animation starts or ends
    bool m_faded = false;             // drawn with m_alpha
    int m_alpha = 255;
    bool m_wobble = false;

    _TBActorInstance m_instance;
    int m_loads = 0;  // so far: nodes that were found in an earlier one are gone
    _TBActorNodeInstance* m_rootNode = nullptr;
    _TBActorNodeInstance* m_cameraNode = nullptr;
    _TBLipSyncController m_lipSyncControllers[kLipSyncNodes];  // for QGM_LipSyncData
    std::vector<std::array<float, 4>> m_collisionNodes;        // where the nodes are, with QGM_ACTOR_COLLISIONNODES

    std::unique_ptr<CBShadowProjector> m_shadowProjector;
    float m_shadowLightDistance = 1500;
    float m_shadowViewAngle = 0.4f;

  private:
    // What goes on when the package returns.
    struct SavedAnim {
        NameCRC name{};
        int32_t frame = 1024;  // -1: its start
        float speed = 1;
        bool loops = false;
        bool resumes = false;
    };

    void PlaceInstance();
    void PlaceNodes();
    void DrawFaded();
    void UpdateCollisionNodes();
    void Wobble();

    void QueueAnim(const _TBActorAnimSegment* segment, EBAnimQueueKind kind, float speed, int32_t start, bool loops,
                   _TBAnimQueueCallback callback);
    bool ResumeAnim();
    void ResetAnimMarkers() { m_animMarkers[0] = m_animMarkers[1] = -1; }
    const _TBAnimQueueEntry* PlayingEntry() const;
    static int AnimCallback(EBQueueCallbackReason reason, _TBActorInstance* instance, _TBActorNodeInstance* node,
                            const _TBActorAnimSegment* segment, void* context);

    void Attach(_TBActorNodeInstance* node, const char* model, uint32_t flags);
    void Detach(const _TBActorNodeInstance* node);
    int PlayAttachedAnim(const _TBActorNodeInstance* node, const char* arguments);
    void SwitchFace(int frame);
    void PlayFootstep(int right);

    void SetupAttachment();
    bool IsDrawnByParent() const;
    template <class Action>
    void ForEachDrawn(Action action);  // for its own instance and those that it carries
    void PlaceAttached();
    void DrawAttached();
    void PlaceOnParent();

    _QGM_LookingNode& SetupLookingNode(NameCRC node, float rate, const _QGM_LookLimits& limits);
    void UpdateAllLookingNodes();
    bool UpdateLookingNode(_QGM_LookingNode& looking);
    void StopLooksAtMe();

    int (*m_preDraw)(void* context, void* actor) = nullptr;
    void* m_preDrawContext = nullptr;
    float m_prepareTime = -1;  // by the owner's clock; -1 when an update came since
    bool m_nodesPlaced = false;

    NameCRC m_animSource;
    _TBPackageID m_animPackage = bNULLPackageId;  // whose animations it plays
    int m_updates = 0;                            // under way
    NameCRC m_defaultAnim;
    NameCRC m_faceTexture{};
    SavedAnim m_savedAnim;
    float m_animSpeed = 1;

    _TBEnvironmentData m_environment;
    _TBOutlineData m_outline;

    QGM_ActorResource* m_parent = nullptr;
    _TBActorNodeInstance* m_parentNode = nullptr;  // NULL until the parent is there
    NameCRC m_parentNodeCRC{};
    std::vector<QGM_ActorResource*> m_attached;

    std::list<_QGM_LookingNode> m_lookingNodes;
};

inline int g_currFloorMaterial = 0;  // under the player; chooses the sound of steps
