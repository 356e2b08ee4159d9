/*
 * Works off an actor's queue of tasks. The head of m_tasks is the one in progress: its row in
 * kTaskRows starts it, Update asks that row whether it goes on, and if not, drops it and starts
 * the next. A start that gives false leaves nothing to wait for. PlayAnim, FlushAnims and
 * OnAnimEnded keep m_animEnded, which animation tasks wait on, while a turn runs in m_turn, apart
 * from the queue. Moves and looks share m_secondsAtRest to give up after a while.
 */
#include "cutSceneActor.h"

#include <algorithm>
#include <cfloat>

#include "bMaths/pi.h"
#include "bMaths/quaternion.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "sound/speechManager.h"
#include "spiderActor.h"

constexpr float kNearSquared = 6.25f;  // of a goal
constexpr float kLongestRest = 0.5f;   // seconds after which nothing more comes of a walk or a look
constexpr float kTurnedHeadRate = 0.15f;

static uint32_t FlagsOf(QGM_ECutSceneActorType kind) {
    if (kind == QGM_CUTSCENE_SCENERY) return QGM_ACTOR_DRAWN | QGM_ACTOR_FOGGED;
    return QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ROOTMOTION | QGM_ACTOR_LIT;
}

QGM_CutSceneActor::QGM_CutSceneActor(NameCRC package, const char* mesh, const char* defaultAnim,
                                     const char* initialAnim, QGM_CutSceneSpiderActor* skeleton, int node,
                                     QGM_ECutSceneActorType kind)
    : QGM_ActorResource(package, mesh, defaultAnim, FlagsOf(kind)),
      m_node(node),
      m_headNode(bkStringCRC("head")),
      m_focusNode(m_headNode),
      m_skeleton(skeleton),
      m_initialAnim(bkStringCRC(initialAnim ? initialAnim : "")) {}

void QGM_CutSceneActor::AfterLoaded() {
    QGM_ActorResource::AfterLoaded();
    if (m_initialAnim == NameCRC{}) return;
    FlushAnims(0);
    PlayAnim(std::exchange(m_initialAnim, {}), 0, 0, 1);  // not again when its package comes back
}

int QGM_CutSceneActor::PlayAnim(const _TBActorAnimSegment* segment, int loop, int blend, float speed) {
    if (!QGM_ActorResource::PlayAnim(segment, loop, blend, speed)) return 0;
    m_animEnded = false;
    return 1;
}

// Whoever waits for what was broken off goes on.
void QGM_CutSceneActor::FlushAnims(int fromEntry) {
    QGM_ActorResource::FlushAnims(fromEntry);
    m_animEnded = true;
}

void QGM_CutSceneActor::OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context) {
    m_animEnded = true;
    QGM_ActorResource::OnAnimEnded(node, segment, context);
}

// ---- Tasks

struct QGM_CutSceneActor::TaskRow {
    QGM_ECutSceneTask kind;
    const char* label;
    bool (QGM_CutSceneActor::*start)(Task& task);
    bool (QGM_CutSceneActor::*goesOn)(const Task& task);
};

// Indexed by the task's kind, so the rows keep the order of QGM_ECutSceneTask: QGM_TASK_LOOK is 4
// and its row is the fifth. QGM_TASK_ANY has no functions and must not be queued.
const QGM_CutSceneActor::TaskRow QGM_CutSceneActor::kTaskRows[] = {
    {QGM_TASK_ANY, " [????]", nullptr, nullptr},
    {QGM_TASK_ANIM, " [ANIM]", &QGM_CutSceneActor::StartAnim, &QGM_CutSceneActor::GoesOnAnimating},
    {QGM_TASK_MOVE, " [MOVE]", &QGM_CutSceneActor::StartMove, &QGM_CutSceneActor::GoesOnMoving},
    {QGM_TASK_TURN, " [TURN]", &QGM_CutSceneActor::StartTurn, &QGM_CutSceneActor::GoesOnTurning},
    {QGM_TASK_LOOK, " [LOOK]", &QGM_CutSceneActor::StartLook, &QGM_CutSceneActor::GoesOnLooking},
    {QGM_TASK_SPEECH, " [SPEECH]", &QGM_CutSceneActor::StartSpeech, &QGM_CutSceneActor::GoesOnSpeaking},
};

void QGM_CutSceneActor::AddTask(const Task& task) {
    m_tasks.push_back(task);
    // With others ahead of it the head is already running, and to start that again would play its
    // animation from the beginning.
    if (m_tasks.size() == 1) StartHeadTask();
}

// Those that end as they start make way for the next.
void QGM_CutSceneActor::StartHeadTask() {
    // The task is passed as it lies in the queue, since StartSpeech writes the stream into it.
    while (!m_tasks.empty() && !(this->*kTaskRows[m_tasks.front().kind].start)(m_tasks.front()))
        m_tasks.pop_front();
}

int QGM_CutSceneActor::Update() {
    if (!QGM_ActorResource::Update()) return 0;
    // Stepped before the tasks are asked, so that the orientation has reached its goal when
    // GoesOnTurning says the turn is over. As it doesn't depend on the queue, a turn outlasts
    // ClearQueue.
    if (!m_turn.IsOver()) {
        m_turn.Step(g_frame.m_gameFrameTime);
        bmQuatSlerp(m_orientation, m_turnStart, m_turnTarget, m_turn.Way());
    }
    if (!m_tasks.empty() && !(this->*kTaskRows[m_tasks.front().kind].goesOn)(m_tasks.front())) {
        m_tasks.pop_front();
        StartHeadTask();
    }
    return 1;
}

void QGM_CutSceneActor::ClearQueue() {
    // StartMove loops the walk, and the task that would flush it is dropped here, so whoever asks
    // HasAnimEnded would be kept waiting.
    if (!m_tasks.empty() && m_tasks.front().kind == QGM_TASK_MOVE) m_animEnded = true;  // he walks on for ever
    m_tasks.clear();
}

int QGM_CutSceneActor::HasTasks(QGM_ECutSceneTask kind) const {
    return std::ranges::any_of(m_tasks,
                               [=](const Task& task) { return kind == QGM_TASK_ANY || task.kind == kind; });
}

std::string QGM_CutSceneActor::DescribeTasks() const {
    std::string text;
    for (const Task& task : m_tasks) text += kTaskRows[task.kind].label;
    return text.empty() ? " <None>" : text;
}

// ---- Animations

void QGM_CutSceneActor::AddAnimateTask(const char* anim, int blend) {
    AddTask({.kind = QGM_TASK_ANIM, .name = bkStringCRC(anim), .blend = blend});
}

bool QGM_CutSceneActor::StartAnim(Task& task) {
    const _TBActorAnimSegment* const segment = FindAnim(task.name);
    if (!segment) return false;
    // In the other order the flush would set m_animEnded again, and the task would be over as soon
    // as it was asked.
    FlushAnims(0);
    return PlayAnim(segment, 0, task.blend, 1);
}

bool QGM_CutSceneActor::GoesOnAnimating(const Task&) { return !m_animEnded; }

// ---- Ways

void QGM_CutSceneActor::AddMoveToTask(QGM_EMoveMethod method) {
    Task task = {.kind = QGM_TASK_MOVE, .method = method};
    // The place is read now and kept in the task, so a node that moves on while the task is queued
    // doesn't change the goal. If the node has no place, no task is added.
    if (m_skeleton->GetSpiderNodeInfo(m_node, task.target, nullptr)) AddTask(task);
}

void QGM_CutSceneActor::PutAt(const float* position) {
    std::copy_n(position, 4, m_position);
    std::copy_n(position, 4, m_nextPosition);
}

// Animations carry it over the ground, straight on: a turn comes before. Who has none is put there.
bool QGM_CutSceneActor::StartMove(Task& task) {
    const _TBActorAnimSegment* const steps =
        task.method == QGM_MOVE_SNAP ? nullptr : FindAnim(task.method == QGM_MOVE_RUN ? "run" : "walk");
    if (!steps) {
        PutAt(task.target);
        return false;
    }
    // So the first distance measured counts neither as rest nor as growing.
    m_lastDistance = FLT_MAX;
    m_secondsAtRest = 0;
    FlushAnims(0);
    return PlayAnim(steps, 1, 1, 1);
}

// A walk ends closer than 2.5 units, farther off than in the last update, or after more than half
// a second at the very same distance. Squared distances of 30, 9 and 16 end it at 16, since he has
// walked past. Only when stuck is he put on the exact place; otherwise he stays where his steps
// brought him.
bool QGM_CutSceneActor::GoesOnMoving(const Task& task) {
    const float distance = utilVectorXZSquaredDistance(m_position, task.target);
    m_secondsAtRest = distance == m_lastDistance ? m_secondsAtRest + g_frame.m_gameFrameTime : 0;
    const bool isStuck = m_secondsAtRest > kLongestRest;
    if (isStuck) PutAt(task.target);
    const bool isThere = isStuck || distance < kNearSquared || distance > m_lastDistance;
    m_lastDistance = distance;
    if (!isThere) return true;
    FlushAnims(0);
    PlayDefaultAnim(1, 0);
    return false;
}

// ---- Turns

void QGM_CutSceneActor::AddTurnTask(int node, float seconds) {
    AddTask({.kind = QGM_TASK_TURN, .node = node, .seconds = seconds});
}

bool QGM_CutSceneActor::StartTurn(Task& task) {
    float target[4];
    if (!m_skeleton->GetSpiderNodeInfo(task.node, target, nullptr)) return false;
    if (task.seconds > 0) return TurnToFace(target, task.seconds);
    // A turn still running would write over the new orientation in the next update.
    m_turn.End();
    YRotateToFace(target);
    return false;
}

bool QGM_CutSceneActor::GoesOnTurning(const Task&) { return !m_turn.IsOver(); }

bool QGM_CutSceneActor::TurnToFace(const float* target, float seconds) {
    // YRotateToFace turns the actor itself, so the goal is read from m_orientation after the call
    // and the old orientation is put back, or he would jump.
    std::ranges::copy(m_orientation, m_turnStart);
    YRotateToFace(target);
    std::ranges::copy(m_orientation, m_turnTarget);
    std::ranges::copy(m_turnStart, m_orientation);
    m_turn.Begin(seconds);
    ClearLookingNode(m_headNode, kTurnedHeadRate);
    const float way = utilGetYDirectionFromAngles(utilGetAngleAroundYFromQuat(m_turnTarget),
                                                  utilGetAngleAroundYFromQuat(m_turnStart));
    if (way != 0) PlayAnimWithAdjustedSpeed(way < 0 ? "turnleft" : "turnright", seconds);
    return true;
}

// So that it lasts that long.
int QGM_CutSceneActor::PlayAnimWithAdjustedSpeed(const char* name, float seconds) {
    const _TBActorAnimSegment* const segment = FindAnim(name);
    if (!segment) return 0;
    FlushAnims(0);
    // A segment from 0 to 9600 with speed 160 has 60 frames, one second at 60 frames a second. To
    // last 2 seconds it is played at speed 0.5.
    const float frames =
        float(segment->end - segment->start) / float(segment->speed ? segment->speed : kTimePerFrame);
    return PlayAnim(segment, 0, 1, frames / 60 / seconds);
}

// ---- Looks

void QGM_CutSceneActor::AddLookTask(int node) { AddTask({.kind = QGM_TASK_LOOK, .node = node}); }

bool QGM_CutSceneActor::StartLook(Task& task) {
    constexpr float kNoMoreRate = 1, kPlaceRate = 0.4f, kActorRate = 0.25f;
    constexpr _QGM_LookLimits kLimits = {-kPi / 4, kPi / 4, kPi / 10, -kPi / 2, kPi / 2, 0};
    m_secondsAtRest = 0;
    if (task.node < 0) ClearLookingNode(m_headNode, kNoMoreRate);
    float target[4];
    if (!FindNode(m_headNode) || !m_skeleton->GetSpiderNodeInfo(task.node, target, nullptr)) return false;

    QGM_CutSceneActor* const other = m_skeleton->GetActorOnNode(task.node);
    // Whoever stands on the node is looked at by his focus node. An actor sent to look at his own
    // node falls through to the place itself.
    if (other && other != this) {
        SetupActorLookingNode(m_headNode, other, other->m_focusNode, kActorRate, kLimits);
        return true;
    }
    _TBActorNodeInstance* const eyes = FindNode(m_focusNode);
    float position[4];
    GetNodePosition(eyes ? eyes : FindNode(m_headNode), position);
    // Raised by the height of the eyes over the actor's position: with eyes at 170 and the actor
    // at 10, a place at height 10 becomes 170, so on level ground he looks straight ahead.
    target[1] += position[1] - m_position[1];
    SetupStaticLookingNode(m_headNode, target, kPlaceRate, kLimits);
    return true;
}

// Heads turn only while they are drawn, and not on whoever is carried by somebody unseen.
bool QGM_CutSceneActor::GoesOnLooking(const Task&) {
    // Counts from the start of the look here, so the queue waits about half a second at most,
    // though the look itself stays set.
    m_secondsAtRest += g_frame.m_gameFrameTime;
    const bool canTurn = m_flags & QGM_ACTOR_DRAWN && m_loaded && m_secondsAtRest < kLongestRest;
    return canTurn && !IsNodeLookingAtTarget(m_headNode);
}

// ---- Speech

void QGM_CutSceneActor::AddSpeechTask(const char* sample, const char* lipSync) {
    AddTask({.kind = QGM_TASK_SPEECH, .name = bkStringLwrCRC(sample), .lipSync = bkStringCRC(lipSync)});
}

bool QGM_CutSceneActor::StartSpeech(Task& task) {
    // Kept in the queued task for GoesOnSpeaking. Without a stream the task ends at once.
    task.speech = g_speechManager->PlaySpeechAndLipSync(task.name, this, task.lipSync);
    return task.speech;
}

bool QGM_CutSceneActor::GoesOnSpeaking(const Task& task) {
    return !g_speechManager->HasSpeechFinished(task.speech);
}
