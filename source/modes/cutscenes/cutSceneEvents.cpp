// What the skeleton's events do.
#include <algorithm>
#include <cstdlib>

#include "core/frameInfo.h"
#include "core/utilities.h"
#include "cutScene.h"
#include "cutSceneActor.h"
#include "resources/fileResources.h"
#include "sound/speechManager.h"
#include "spiderActor.h"

namespace {

using Scene = QGM_CutScene;
using Actor = QGM_CutSceneActor;  // on the event's node

// The word comes off the front of the text, so successive calls walk through the arguments in the
// order they are written. Only a missing word gives the fallback; a word that is no number gives
// 0, as std::atoi does.
int TakeInt(char*& arguments, int fallback) {
    const char* const word = utilTakeWord(arguments);
    return *word ? std::atoi(word) : fallback;
}

// The turn towards the actor's own node is queued before the move. A snap gets no turn, so its
// argument text isn't even read.
template <QGM_EMoveMethod method>
void Go(Scene&, Actor* actor, char* arguments) {
    if (method != QGM_MOVE_SNAP) actor->AddTurnTask(actor->m_node, utilTakeNumber(arguments, 1));
    actor->AddMoveToTask(method);
}

// The node is taken in a statement of its own because C++ leaves open which argument of a call is
// worked out first, and both reads eat from the same text. "3 2" turns to node 3 with the number
// 2, "3" alone with 1.
void FaceNode(Scene&, Actor* actor, char* arguments) {
    const int node = TakeInt(arguments, 0);
    actor->AddTurnTask(node, utilTakeNumber(arguments, 1));
}

void Animate(Scene&, Actor* actor, char* arguments) {
    const char* const anim = utilTakeWord(arguments);
    actor->AddAnimateTask(anim, TakeInt(arguments, 1));
}

// The name has to be taken before the number behind it, which is 1 when left out. The queued
// animations are flushed before the new default is set.
void SetDefaultAnim(Scene&, Actor* actor, char* arguments) {
    const char* const anim = utilTakeWord(arguments);
    actor->FlushAnims(0);
    actor->SetDefaultAnim(anim, TakeInt(arguments, 1), 0);
}

// The script gives the sample without its suffix: "hello" asks for "hello.wav" and, as no second
// word follows, for "defaultlips".
void Speak(Scene&, Actor* actor, char* arguments) {
    const std::string sample = std::string(utilTakeWord(arguments)) + ".wav";
    const char* const lips = utilTakeWord(arguments);
    actor->AddSpeechTask(sample.c_str(), *lips ? lips : "defaultlips");
}

}  // namespace

// Where needsActor is set, HandleAnimEvent calls act only with an actor. The other rows may be
// handed null and must leave that parameter alone.
struct QGM_CutScene::EventRow {
    QGM_EAnimEvent event;
    bool needsActor;
    void (*act)(Scene& scene, Actor* actor, char* arguments);
};

// Each lambda turns into a plain function pointer and so can capture nothing: whatever a row works
// on has to come through scene, actor or arguments. The search takes the first row with a matching
// event, so a second row for the same one would stay unused.
const QGM_CutScene::EventRow QGM_CutScene::kEvents[] = {
    {QGM_ANIMEVENT_FACENODE, true, FaceNode},
    {QGM_ANIMEVENT_LOOKATNODE, true,
     [](Scene&, Actor* actor, char* arguments) { actor->AddLookTask(TakeInt(arguments, 0)); }},
    {QGM_ANIMEVENT_STOPLOOKING, true, [](Scene&, Actor* actor, char*) { actor->AddLookTask(-1); }},
    {QGM_ANIMEVENT_ANIM, true, Animate},
    {QGM_ANIMEVENT_DEFAULTANIM, true, SetDefaultAnim},
    {QGM_ANIMEVENT_WALKTO, true, Go<QGM_MOVE_WALK>},
    {QGM_ANIMEVENT_RUNTO, true, Go<QGM_MOVE_RUN>},
    {QGM_ANIMEVENT_SNAPTO, true, Go<QGM_MOVE_SNAP>},
    {QGM_ANIMEVENT_SPEECH, true, Speak},
    {QGM_ANIMEVENT_CLEARQUEUE, true, [](Scene&, Actor* actor, char*) { actor->ClearQueue(); }},
    {QGM_ANIMEVENT_ATTACHTOCHAR, true, [](Scene& scene, Actor* actor, char* args) { scene.Attach(actor, args); }},
    {QGM_ANIMEVENT_DETACHFROMCHAR, true, [](Scene&, Actor* actor, char*) { actor->DetachMe(); }},

    {QGM_ANIMEVENT_WAIT, false,
     [](Scene& scene, Actor*, char* arguments) { scene.WaitFor(TakeInt(arguments, 0), WAIT_TASKS); }},
    {QGM_ANIMEVENT_WAITVALID, false,
     [](Scene& scene, Actor*, char* arguments) { scene.WaitFor(TakeInt(arguments, 0), WAIT_VALIDACTION); }},
    {QGM_ANIMEVENT_CAMERACUT, false, [](Scene& scene, Actor*, char* arguments) { scene.Cut(arguments); }},
    {QGM_ANIMEVENT_CAMERAPAN, false, [](Scene& scene, Actor*, char* arguments) { scene.Pan(arguments); }},
    {QGM_ANIMEVENT_HIDEGROUP, false,
     [](Scene& scene, Actor*, char* arguments) { scene.HideGroup(TakeInt(arguments, 0)); }},
    {QGM_ANIMEVENT_SHOWGROUP, false,
     [](Scene& scene, Actor*, char* arguments) { scene.ShowGroup(TakeInt(arguments, 0)); }},
    {QGM_ANIMEVENT_SETGROUP, false,
     [](Scene& scene, Actor*, char* arguments) { scene.SetGroup(TakeInt(arguments, 0)); }},

    {QGM_ANIMEVENT_WIMBOBELLY_ANIM, false, [](Scene& scene, Actor*, char*) { scene.m_faceTime = 0; }},
    {QGM_ANIMEVENT_WIMBOBELLY_RESET, false, [](Scene& scene, Actor*, char*) { scene.StopFace(); }},
};

// Models have events of their own, which only the mascot's belly shares with the skeleton.
int QGM_CutScene::HandleAnimEvent(QGM_ActorResource* model, _TBActorNodeInstance* node, uint32_t event,
                                  char* arguments) {
    // An event of a model has no actor, so rows that need one are passed by and the event goes on
    // to the base class. For the skeleton the node must not be null, because its user pointer is
    // read.
    QGM_CutSceneActor* const actor = model ? nullptr : m_skeleton->GetActorOnNode(node);
    const auto row = std::ranges::find(kEvents, event, &EventRow::event);
    if (row != std::end(kEvents) && (actor || !row->needsActor)) {
        row->act(*this, actor, arguments);
        return 1;
    }
    // Speech gets this far only when no actor stands on the node. The base class still receives
    // the event afterwards, and its answer is the one returned.
    if (!model && event == QGM_ANIMEVENT_SPEECH) PlayVoiceOver(arguments);
    return QGM_ResourceGameState::HandleAnimEvent(model, node, event, arguments);
}

// Nobody is seen to say it.
void QGM_CutScene::PlayVoiceOver(char* arguments) {
    const std::string sample = std::string(utilTakeWord(arguments)) + ".wav";
    // The sound is looked up by a hash of the whole file name, suffix included. What comes back
    // replaces the handle of any earlier voice-over.
    m_voiceOver = g_speechManager->PlaySpeech(bkStringLwrCRC(sample.c_str()));
}

// An empty or unknown node starts no wait, since there would be nobody to wait for. There is room
// for one wait only: a later call replaces both the actor and the kind.
void QGM_CutScene::WaitFor(int node, WaitKind kind) {
    QGM_CutSceneActor* const actor = m_skeleton->GetActorOnNode(node);
    if (!actor) return;
    m_waitedActor = actor;
    m_waitKind = kind;
    m_skeleton->Wait();
}

// "4 hand" hangs the actor on the node "hand" of whoever stands on skeleton node 4; without a name
// an empty NameCRC is passed. An actor is never attached to itself.
void QGM_CutScene::Attach(QGM_CutSceneActor* actor, char* arguments) {
    QGM_CutSceneActor* const parent = m_skeleton->GetActorOnNode(TakeInt(arguments, 0));
    const char* const node = utilTakeWord(arguments);
    if (parent && parent != actor) actor->AttachTo(parent, *node ? bkStringCRC(node) : NameCRC{});
}

// ---- The camera. What it does is given up for the new task, unless that is to wait.

void QGM_CutScene::Cut(char* arguments) {
    // "3" drops the camera's tasks and cuts to camera 3, while "3 1" puts the cut behind them. The
    // camera is looked up first, so an unknown number leaves the running tasks as they are.
    float position[4], orientation[4];
    if (!m_skeleton->GetCameraNodeInfo(TakeInt(arguments, 0), position, orientation)) return;
    if (!TakeInt(arguments, 0)) m_camera.ClearTasks();
    m_camera.AddCutTask(position, orientation);
}

void QGM_CutScene::Pan(char* arguments) {
    float position[4], orientation[4];
    if (!m_skeleton->GetCameraNodeInfo(TakeInt(arguments, 0), position, orientation)) return;
    // Both reads sit in one declaration, which C++ works through from left to right. The flag for
    // waiting comes fourth, so a script that wants it must write the time and the smoothing too,
    // as in "2 1.5 0.25 1".
    const float seconds = utilTakeNumber(arguments, 1), smoothing = utilTakeNumber(arguments, 0.25f);
    if (!TakeInt(arguments, 0)) m_camera.ClearTasks();
    m_camera.AddPanTask(position, orientation, seconds, smoothing);
}

// ---- The face on the mascot's belly

void QGM_CutScene::StopFace() {
    // A negative time means that nothing is playing; the event that starts the face sets it to 0.
    m_faceTime = -1;
    if (m_face) m_face->SetFrame(0);
}

// Once through its pictures.
void QGM_CutScene::UpdateFace() {
    // The run ends when the last picture is reached, number 7 of 8. Only the time is reset then,
    // so that picture stays up until StopFace puts back the first.
    if (m_faceTime < 0 || !m_face) return;
    m_faceTime += g_frame.m_frameTime;
    if (m_face->SetFrameByTime(m_faceTime) >= m_face->GetNumFrames() - 1) m_faceTime = -1;
}
