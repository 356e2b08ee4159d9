/*
 * Plays the animated skeleton that drives a scene: it steps through the animation, raises the
 * events on its nodes and tells where nodes and cameras are at the current step.
 * InitialiseForCutscene sets the step back to the start once the skeleton is loaded, and Update
 * then moves it on. Most events go to the owner, whose handler can call back into the skeleton.
 * Actors are tied to numbered nodes twice, in m_carried and in the node's user pointer, and
 * SetActorToNode keeps the two alike.
 */
#include "spiderActor.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "bMaths/quaternion.h"
#include "cutSceneActor.h"
#include "effects/transformInfo.h"
#include "resources/animEvents.h"
#include "states/resourceGameState.h"

// ---- Coming and going

QGM_CutSceneSpiderActor::~QGM_CutSceneSpiderActor() {
    // The class is named because a destructor can't reach an override in a derived class anyway.
    if (m_loaded) QGM_CutSceneSpiderActor::Unload();
}

int QGM_CutSceneSpiderActor::Load(_TBPackageIndex* package) {
    auto* actor = Find<_TBActor>(BRES_ACTOR, m_nameCRC, package);
    return actor && bInitActorInstance(&m_instance, actor, 0);
}

void QGM_CutSceneSpiderActor::Unload() {
    baFreeActorInstance(&m_instance);
    QGM_Resource::Unload();
}

// Actors can be set before the skeleton is loaded, when there are no nodes yet to point at them.
// Setting them again fills in the user pointers.
void QGM_CutSceneSpiderActor::AfterLoaded() {
    for (int number = 0; number < kNodes; ++number) SetActorToNode(number, m_carried[size_t(number)]);
}

// ---- Steps

void QGM_CutSceneSpiderActor::InitialiseForCutscene() {
    if (!m_loaded) return;
    // Steps count from 1, so with a count of 10 the events of steps 1 to 9 are raised. An
    // animation of one step or less has ended at once.
    m_step = 1;
    m_stepCount = m_instance.actor->animLength / kTimePerFrame;
    m_running = true;
    m_ended = m_step >= m_stepCount;
}

int QGM_CutSceneSpiderActor::Update() {
    if (!m_loaded) return 0;
    // This doesn't move one step per call: it runs on until the end or until m_running is cleared.
    while (m_running && !m_ended) {
        CheckForAnimEvents(m_instance.rootNodeInstance);
        // The step moves on even if one of its events has just stopped the run, so those events
        // aren't raised again when it resumes.
        m_ended = ++m_step >= m_stepCount;
    }
    return m_ended;
}

float QGM_CutSceneSpiderActor::GetProgress() const {
    if (!m_loaded) return 0;
    // An m_stepCount of 0 counts as ended, so it is never divided by.
    return m_ended ? 1 : float(m_step) / float(m_stepCount);
}

void QGM_CutSceneSpiderActor::CheckForAnimEvents(_TBActorNodeInstance* ring) {
    bForEachSibling(ring, [this](_TBActorNodeInstance* node) {
        for (const _TBAnimEvent& event : node->node->events)
            if (event.frame == m_step) RaiseEvent(node, event);
        CheckForAnimEvents(node->firstChild);
    });
}

void QGM_CutSceneSpiderActor::RaiseEvent(_TBActorNodeInstance* node, const _TBAnimEvent& event) {
    if (std::string_view(event.name) == "ANIMEFFECT") return StartEffect(node, event.text);
    // Handling an event needs text that can be written to, and the animation's own must stay whole
    // for the next run. The copy holds 255 characters at most; longer text is cut off.
    char copy[256];
    std::snprintf(copy, sizeof copy, "%s", event.text);
    char* arguments = copy;
    const uint32_t code = animEventConvertStringToEnum(&arguments);
    // A name that isn't known gives 0, and the event is dropped.
    if (code) m_owner->HandleAnimEvent(nullptr, node, code, arguments);
}

// On whom the node carries, or where it is.
void QGM_CutSceneSpiderActor::StartEffect(_TBActorNodeInstance* node, const char* text) {
    if (QGM_CutSceneActor* actor = GetActorOnNode(node)) {
        m_owner->StartAnimEffect(text, std::make_unique<QGM_ActorTransformInfo>(actor, bkStringCRC("root")));
        return;
    }
    float position[4], orientation[4];
    GetNodeInfoDirect(node, position, orientation);
    m_owner->StartAnimEffect(text, std::make_unique<QGM_VectorTransformInfo>(position, orientation));
}

// ---- Places

_TBActorNodeInstance* QGM_CutSceneSpiderActor::FindNode(const char* format, int number) {
    // Numbers are padded to two digits, so 7 looks for "node07". Callers get null for a number out
    // of range as well as for a skeleton that isn't loaded.
    if (!m_loaded || number < 0 || number >= kNodes) return nullptr;
    char name[16];
    std::snprintf(name, sizeof name, format, number);
    return baFindNode(m_instance.rootNodeInstance, name);
}

// The last key up to that step: a place holds until the next one, and nothing lies between them.
template <class Track>
static void Read(const Track& track, int step, float* out) {
    using Key = typename decltype(track.keys)::value_type;
    if (track.keys.empty()) return;
    // With keys at 1, 5 and 9, step 6 finds 9 as the first later one and uses 5. Before the first
    // key the first one holds.
    const auto later = std::ranges::upper_bound(track.keys, step, {}, &Key::frame);
    const auto& key = later == track.keys.begin() ? *later : later[-1];
    for (size_t i = 0; i < std::size(key.value); ++i) out[i] = float(key.value[i]) * track.scale[i] + track.bias[i];
}

// Either output may be null if it isn't wanted. Without a node, or with a track that has no keys,
// the result is the identity.
void QGM_CutSceneSpiderActor::GetNodeInfoDirect(const _TBActorNodeInstance* node, float* position,
                                                float* orientation) const {
    if (position) {
        std::copy_n(bIdentityVector, 4, position);
        if (node) Read(node->node->translation, m_step, position);
    }
    if (orientation) {
        std::copy_n(bIdentityQuaternion, 4, orientation);
        if (node) Read(node->node->rotation, m_step, orientation);
    }
}

// The outputs are left untouched when there is no such node.
_TBActorNodeInstance* QGM_CutSceneSpiderActor::GetSpiderNodeInfo(int number, float* position, float* orientation) {
    _TBActorNodeInstance* const node = FindNode("node%02d", number);
    if (node) GetNodeInfoDirect(node, position, orientation);
    return node;
}

_TBActorNodeInstance* QGM_CutSceneSpiderActor::GetCameraNodeInfo(int number, float* position, float* orientation) {
    _TBActorNodeInstance* const camera = FindNode("camera%02d", number);
    if (!camera) return nullptr;
    float origin[4], turn[4], way[4], aim[4];
    // The camera's own track is relative to the node with the same number. If that node is
    // missing, it counts as the identity and the camera's values stand alone.
    GetNodeInfoDirect(FindNode("node%02d", number), origin, turn);
    GetNodeInfoDirect(camera, way, aim);
    for (int i = 0; i < 3; ++i) position[i] = origin[i] + way[i];
    position[3] = 1;
    // Turning the sign of x, y and z gives the reverse of a unit rotation, which is then combined
    // with that of the node.
    const float back[4] = {-aim[0], -aim[1], -aim[2], aim[3]};
    bmQuatMultiply(orientation, turn, back);
    return camera;
}

// ---- Who is carried

void QGM_CutSceneSpiderActor::SetActorToNode(int number, QGM_CutSceneActor* actor) {
    // A number out of range is ignored without a word. The actor is remembered even if the node
    // can't be found, which AfterLoaded relies on.
    if (number < 0 || number >= kNodes) return;
    m_carried[size_t(number)] = actor;
    if (_TBActorNodeInstance* node = FindNode("node%02d", number)) node->user = actor;
}

void QGM_CutSceneSpiderActor::ForgetActors() {
    for (int number = 0; number < kNodes; ++number) SetActorToNode(number, nullptr);
}

QGM_CutSceneActor* QGM_CutSceneSpiderActor::GetActorOnNode(int number) const {
    return number >= 0 && number < kNodes ? m_carried[size_t(number)] : nullptr;
}

QGM_CutSceneActor* QGM_CutSceneSpiderActor::GetActorOnNode(const _TBActorNodeInstance* node) const {
    return static_cast<QGM_CutSceneActor*>(node->user);
}

int QGM_CutSceneSpiderActor::AllSpeechFinished() const {
    // Empty nodes don't count, so a skeleton that carries nobody has finished speaking.
    return std::ranges::none_of(m_carried,
                                [](QGM_CutSceneActor* actor) { return actor && actor->HasTasks(QGM_TASK_SPEECH); });
}
