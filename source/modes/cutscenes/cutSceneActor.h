// Who or what is in a scene. Its tasks are done one after the other; the scene's events add them. A task that can't
// go on ends, so that nothing waits for it in vain.
#pragma once

#include <deque>

#include "core/timeSpan.h"
#include "resources/actorResource.h"
#include "scene/cutsceneWords.h"

struct _TBAudioStream;
class QGM_CutSceneSpiderActor;

enum QGM_ECutSceneActorType { QGM_CUTSCENE_ACTOR, QGM_CUTSCENE_SCENERY };
enum QGM_EMoveMethod { QGM_MOVE_WALK, QGM_MOVE_RUN, QGM_MOVE_SNAP };
enum QGM_ECutSceneTask {
    QGM_TASK_ANY,  // in questions
    QGM_TASK_ANIM,
    QGM_TASK_MOVE,
    QGM_TASK_TURN,
    QGM_TASK_LOOK,
    QGM_TASK_SPEECH,
    QGM_TASK_COUNT
};

class QGM_CutSceneActor : public QGM_ActorResource {
  public:
    // Places are nodes of the skeleton, by their numbers. Who is on none has -1.
    QGM_CutSceneActor(NameCRC package, const char* mesh, const char* defaultAnim, const char* initialAnim,
                      QGM_CutSceneSpiderActor* skeleton, int node, QGM_ECutSceneActorType kind);

    void AfterLoaded() override;
    int Update() override;
    int PlayAnim(const _TBActorAnimSegment* segment, int loop, int blend, float speed) override;
    void FlushAnims(int fromEntry) override;
    void OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context) override;
    using QGM_ActorResource::PlayAnim;

    void AddAnimateTask(const char* anim, int blend);
    void AddMoveToTask(QGM_EMoveMethod method);  // to where its node is now
    void AddTurnTask(int node, float seconds);   // 0: at once
    void AddLookTask(int node);                  // -1: no more
    void AddSpeechTask(const char* sample, const char* lipSync);
    int HasTasks(QGM_ECutSceneTask kind = QGM_TASK_ANY) const;
    void ClearQueue();  // what it is doing goes on
    int HasAnimEnded() const { return m_animEnded; }
    std::string DescribeTasks() const;

    int m_node;
    int m_group = 1;
    bool m_isShadowMesh = false;      // shows only the shadows that fall on it
    NameCRC m_headNode, m_focusNode;  // what turns to look, and what others look at
    int m_shadowKind = QGM_SHADOW_NONE;
    float m_shadowWidth = 125, m_shadowLength = 62.5f;

  private:
    struct Task {
        QGM_ECutSceneTask kind = QGM_TASK_ANY;
        NameCRC name{}, lipSync{};  // of an animation or a sample
        int blend = 0;
        QGM_EMoveMethod method = QGM_MOVE_WALK;
        float target[4] = {};
        int node = -1;
        float seconds = 0;
        _TBAudioStream* speech = nullptr;
    };
    struct TaskRow;
    static const TaskRow kTaskRows[];

    void AddTask(const Task& task);
    void StartHeadTask();

    // Each is false when there is nothing to wait for.
    bool StartAnim(Task& task);
    bool StartMove(Task& task);
    bool StartTurn(Task& task);
    bool StartLook(Task& task);
    bool StartSpeech(Task& task);

    bool GoesOnAnimating(const Task& task);
    bool GoesOnMoving(const Task& task);
    bool GoesOnTurning(const Task& task);
    bool GoesOnLooking(const Task& task);
    bool GoesOnSpeaking(const Task& task);

    void PutAt(const float* position);
    bool TurnToFace(const float* target, float seconds);
    int PlayAnimWithAdjustedSpeed(const char* name, float seconds);

    QGM_CutSceneSpiderActor* m_skeleton;
    NameCRC m_initialAnim;
    std::deque<Task> m_tasks;
    bool m_animEnded = true;  // since one was played last
    QGM_TimeSpan m_turn;
    float m_turnStart[4] = {}, m_turnTarget[4] = {};
    float m_lastDistance = 0;  // squared, over the ground
    float m_secondsAtRest = 0;
};
