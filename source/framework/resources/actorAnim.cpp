/*
 * Plays animations on an actor through the engine's queue at its root node. PlayAnim queues what
 * the game asks for, with AnimCallback behind it; when that ends, OnAnimEnded falls back to the
 * default loop, which is queued without a callback, and by this difference the two are told apart.
 * m_savedAnim remembers the last request, so that ResumeAnim can go on with it after the model has
 * been unloaded and loaded again. HandleAnimEvent carries out events met on the way, such as
 * attaching models, changing the face and footsteps.
 */
#include <cstdio>
#include <cstdlib>

#include "bDisplay/texture.h"
#include "bMaths/random.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"

constexpr float kBlendRate = 0.1f;  // a frame
constexpr int kFloorMaterials = 8;
constexpr const char* kCuttingNodes[] = {"camera", "carried"};

// 1024 stands for 1, so a speed of 1.5 becomes a rate of 1536.
static int32_t ToFixed(float speed) { return bmFloatToInt(speed * 1024); }

const _TBActorAnimSegment* QGM_ActorResource::FindAnim(const char* name) {
    return name ? FindAnim(bkStringCRC(name)) : nullptr;
}
const _TBActorAnimSegment* QGM_ActorResource::FindAnim(NameCRC name) {
    return m_loaded && name != NameCRC{} ? baFindAnimSegmentByCRC(&m_instance, name) : nullptr;
}

// ---- Playing

// The camera cuts to its new place, and so does what hands carry.
void QGM_ActorResource::QueueAnim(const _TBActorAnimSegment* segment, EBAnimQueueKind kind, float speed,
                                  int32_t start, bool loops, _TBAnimQueueCallback callback) {
    const int32_t rate = ToFixed(speed);
    const uint32_t flags = BANIMFLAG_MOTIONPLAYS | (loops ? BANIMFLAG_LOOP : 0);
    // Only the root node gets the callback, so an end is reported once. The cutting nodes below
    // get no blend either, or they would slide from one place to the next.
    baQueueNodeAnim(&m_instance, m_rootNode, kind, segment, nullptr, rate, rate, start, start, kBlendRate, flags,
                    callback, this, 1);
    for (const char* name : kCuttingNodes)
        if (_TBActorNodeInstance* node = FindNode(name))
            baQueueNodeAnim(&m_instance, node, BANIM_PLAY, segment, nullptr, rate, rate, start, start, 0, flags,
                            nullptr, nullptr, 1);
}

int QGM_ActorResource::PlayAnim(const char* name, int loop, int blend, float speed) {
    return PlayAnim(FindAnim(name), loop, blend, speed);
}
int QGM_ActorResource::PlayAnim(NameCRC name, int loop, int blend, float speed) {
    return PlayAnim(FindAnim(name), loop, blend, speed);
}

// Returns 0, and leaves the last request as it was, when the segment is missing, the model isn't
// loaded or the queue is full.
int QGM_ActorResource::PlayAnim(const _TBActorAnimSegment* segment, int loop, int blend, float speed) {
    if (!segment || !m_loaded || bIsQueueFull(m_rootNode)) return 0;
    ResetAnimMarkers();
    QueueAnim(segment, blend ? BANIM_BLENDSTATE : BANIM_PLAY, speed, -1, loop, AnimCallback);
    // Unload adds the frame to this. A request queued behind another overwrites it, so it names
    // the last one asked for, which need not be the one playing.
    m_savedAnim = {.name = segment->name, .speed = speed, .loops = loop != 0};
    return 1;
}

int QGM_ActorResource::PlayDefaultAnim(int blend, float startFraction) {
    const _TBActorAnimSegment* segment = FindAnim(m_defaultAnim);
    // Anything that still plays, the loop itself included, keeps the default from starting, so a
    // repeated call doesn't restart it.
    if (!segment || PlayingEntry() || bIsQueueFull(m_rootNode)) return 0;
    const float fraction = startFraction >= 0 && startFraction <= 1 ? startFraction : 0;
    // A fraction outside 0 to 1 starts at the beginning. In a segment from 1024 to 5120, 0.25
    // gives 1024 + 1024 = 2048.
    const int32_t start = segment->start + bmFloatToInt(fraction * float(segment->end - segment->start));
    QueueAnim(segment, blend ? BANIM_BLENDSTATE : BANIM_PLAY, 1, start, true, nullptr);
    ResetAnimMarkers();
    // With no request saved, ResumeAnim finds nothing and AfterLoaded starts the default again.
    m_savedAnim = {};
    return 1;
}

int QGM_ActorResource::SetDefaultAnim(const char* name, int blend, float startFraction) {
    return name ? SetDefaultAnim(bkStringCRC(name), blend, startFraction) : 0;
}

int QGM_ActorResource::SetDefaultAnim(NameCRC name, int blend, float startFraction) {
    if (name == NameCRC{}) return 0;
    // The same name again leaves a running loop alone. Without a model the name is only kept, and
    // AfterLoaded looks it up.
    if (name != m_defaultAnim) ClearDefaultAnim();
    m_defaultAnim = name;
    return m_loaded ? PlayDefaultAnim(blend, startFraction) : 1;
}

int QGM_ActorResource::SetDefaultAnim(const _TBActorAnimSegment* segment, int blend, float startFraction) {
    if (!segment) return 0;
    // Only the name is kept, so that the segment can be found again after a reload. The 1 below
    // means that the name was taken, not that the loop has started.
    SetDefaultAnim(segment->name, blend, startFraction);
    return 1;
}

void QGM_ActorResource::ClearDefaultAnim() {
    m_defaultAnim = {};
    if (!PlayingEntry() || !IsPlayingDefault()) return;
    const SavedAnim waiting = m_savedAnim;  // has no name when nothing waits behind the loop
    // The loop would never end for what waits behind it. Flushing drops both, so the waiting one
    // is queued again; without a name PlayAnim finds no segment and does nothing.
    FlushAnims(0);
    PlayAnim(waiting.name, waiting.loops, 1, waiting.speed);
}

// Goes on where the package left. False when there is nothing to go on with.
bool QGM_ActorResource::ResumeAnim() {
    const _TBActorAnimSegment* segment = FindAnim(m_savedAnim.name);
    if (!segment) return false;
    // When the saved animation had already ended, only its last pose is set, and the queue stays
    // empty.
    if (m_savedAnim.resumes) {
        QueueAnim(segment, BANIM_PLAY, m_savedAnim.speed, m_savedAnim.frame, m_savedAnim.loops, AnimCallback);
    } else {
        baSetNodeFrame(&m_instance, m_rootNode, m_savedAnim.frame, 1);
        if (m_cameraNode) baSetNodeFrame(&m_instance, m_cameraNode, m_savedAnim.frame, 0);
    }
    return true;
}

// ---- Ending

int QGM_ActorResource::AnimCallback(EBQueueCallbackReason reason, _TBActorInstance*, _TBActorNodeInstance* node,
                                    const _TBActorAnimSegment* segment, void* context) {
    // Any other reason leaves the markers, the attachments and the default loop alone.
    if (reason != BQUEUECALL_FINISHED) return 1;
    auto* actor = static_cast<QGM_ActorResource*>(context);
    actor->ResetAnimMarkers();
    actor->OnAnimEnded(node, segment, context);
    return 1;
}

// What the animation's events brought, its temporary attachments and the valid action flag, ends
// with it. The default loop starts only if nothing else is playing by then.
void QGM_ActorResource::OnAnimEnded(_TBActorNodeInstance*, const _TBActorAnimSegment*, void*) {
    RemoveAttachments(QGM_ACTOR_TEMPORARY);
    m_flags &= ~QGM_ACTOR_VALIDACTION;
    PlayDefaultAnim(1, 0);
}

// Ends animations early and does the same cleaning up as OnAnimEnded, but starts no default loop
// and keeps m_savedAnim. Callers that want something to follow have to play it.
void QGM_ActorResource::FlushAnims(int fromEntry) {
    if (!m_loaded) return;
    RemoveAttachments(QGM_ACTOR_TEMPORARY);
    m_flags &= ~QGM_ACTOR_VALIDACTION;
    ResetAnimMarkers();
    baFlushNodeQueue(&m_instance, m_rootNode, 1, fromEntry);
    for (const char* name : kCuttingNodes)
        if (_TBActorNodeInstance* node = FindNode(name)) baFlushNodeQueue(&m_instance, node, 1, fromEntry);
}

void QGM_ActorResource::MoveToEndOfAnim(const _TBActorAnimSegment* segment) {
    if (m_loaded && segment) baSetNodeFrame(&m_instance, m_rootNode, segment->end, 1);
}

// ---- Progress

const _TBAnimQueueEntry* QGM_ActorResource::PlayingEntry() const {
    const _TBAnimQueueEntry* entry = m_loaded ? bPlayingEntry(m_rootNode) : nullptr;
    return entry && entry->segment1 ? entry : nullptr;
}

bool QGM_ActorResource::IsPlayingDefault() const {
    // Without a model m_savedAnim has to answer: the default is due when nothing was asked for, or
    // when that had ended before the model went.
    if (!m_loaded) return m_savedAnim.name == NameCRC{} || !m_savedAnim.resumes;
    const _TBAnimQueueEntry* entry = PlayingEntry();
    return !entry || !entry->callback;
}

int QGM_ActorResource::IsAnimPlaying(const _TBActorAnimSegment* segment) {
    const _TBAnimQueueEntry* entry = PlayingEntry();
    // The default animation doesn't count, even when PlayAnim started it. A null segment asks for
    // any other.
    if (IsPlayingDefault() || !entry || entry->segment1 == FindAnim(m_defaultAnim)) return 0;
    return !segment || segment == entry->segment1;
}

float QGM_ActorResource::GetAnimProgress() {
    const _TBAnimQueueEntry* entry = PlayingEntry();
    // A segment that ends where it starts has no length to divide by.
    if (!entry || entry->segment1->end == entry->segment1->start) return 0;
    return float(entry->time1 - entry->segment1->start) / float(entry->segment1->end - entry->segment1->start);
}

// Times count 1024 to a frame and 60 frames to a second: 92160 >> 10 is 90 frames, or 1.5 seconds.
// The rate doesn't enter into it, so at speed 2 they pass in half that time.
static float Seconds(int32_t time) { return float(time >> 10) / 60; }

float QGM_ActorResource::GetAnimTimeElapsed() {
    const _TBAnimQueueEntry* entry = PlayingEntry();
    return entry ? Seconds(entry->time1 - entry->segment1->start) : 0;
}

float QGM_ActorResource::GetAnimTimeRemaining() {
    const _TBAnimQueueEntry* entry = PlayingEntry();
    return entry ? Seconds(entry->segment1->end - entry->time1) : 0;
}

// ---- Events

int QGM_ActorResource::HandleAnimEvent(_TBActorNodeInstance* node, uint32_t event, char* arguments) {
    const char* const text = arguments ? arguments : "";
    switch (event) {
        case QGM_ANIMEVENT_ATTACH: Attach(node, text, QGM_ACTOR_TEMPORARY); return 1;
        case QGM_ANIMEVENT_SCALEDATTACH: Attach(node, text, QGM_ACTOR_TEMPORARY | QGM_ACTOR_SCALED); return 1;
        case QGM_ANIMEVENT_PERMANENTATTACH: Attach(node, text, QGM_ACTOR_PERMANENT); return 1;
        case QGM_ANIMEVENT_DETACH: Detach(node); return 1;
        case QGM_ANIMEVENT_ATTACHANIM: return PlayAttachedAnim(node, text);
        case QGM_ANIMEVENT_SETCAMERANODE: m_cameraNode = node; return 1;
        case QGM_ANIMEVENT_DEFAULTCAMERANODE: ResetCameraNode(); return 1;
        case QGM_ANIMEVENT_HIDESHADOW: m_flags &= ~QGM_ACTOR_SHADOW; return 1;
        case QGM_ANIMEVENT_SHOWSHADOW: m_flags |= QGM_ACTOR_SHADOW; return 1;
        // Events count the faces from 1, the texture its frames from 0: "3" shows frame 2.
        case QGM_ANIMEVENT_FACESWITCH: SwitchFace(std::atoi(text) - 1); return 1;
        case QGM_ANIMEVENT_VALIDACTION: m_flags |= QGM_ACTOR_VALIDACTION; return 1;
        case QGM_ANIMEVENT_WALKLEFT:
        case QGM_ANIMEVENT_RUNLEFT: PlayFootstep(0); return 1;
        case QGM_ANIMEVENT_WALKRIGHT:
        case QGM_ANIMEVENT_RUNRIGHT: PlayFootstep(1); return 1;
        default: return 0;
    }
}

void QGM_ActorResource::Attach(_TBActorNodeInstance* node, const char* model, uint32_t flags) {
    flags |= QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | (m_flags & QGM_ACTOR_ENVIRONMENT);
    // The child comes from this actor's package and shares its environment flag. AddResource may
    // give nothing, and then nothing is attached.
    auto* child = g_resourceManager->AddResource(
        new QGM_ActorResource(m_packageCRC, (std::string(model) + ".obe").c_str(), nullptr, flags));
    if (child) child->AttachTo(this, node->node->name, node);
}

// What the game itself attached stays the game's.
void QGM_ActorResource::Detach(const _TBActorNodeInstance* node) {
    QGM_ActorResource* child = DetachActor(node);
    if (child && child->m_flags & (QGM_ACTOR_TEMPORARY | QGM_ACTOR_PERMANENT))
        g_resourceManager->RemoveResource(child);
}

int QGM_ActorResource::PlayAttachedAnim(const _TBActorNodeInstance* node, const char* arguments) {
    QGM_ActorResource* child = GetAttachedActor(node);
    if (!child) return 0;
    char name[64] = "";
    int loop = 0;
    // "wave 1" gives the name wave and loop 1, and a missing number leaves loop at 0. The limit of
    // 63 characters leaves room for the closing zero.
    std::sscanf(arguments, "%63s %1d", name, &loop);
    // With an unknown name the child's loop runs on, since it is flushed only when there is a
    // segment to follow it.
    const _TBActorAnimSegment* segment = child->FindAnim(name);
    const _TBAnimQueueEntry* playing = child->PlayingEntry();
    if (segment && playing && playing->flags & BANIMFLAG_LOOP) child->FlushAnims(0);  // it would never end
    child->PlayAnim(segment, loop == 1, 1, 1);
    return 1;
}

void QGM_ActorResource::SwitchFace(int frame) {
    if (!m_loaded) return;
    _TBResourceInfo* face =
        bkFindResourceByCRC(BRES_TEXTURE, m_faceTexture, m_instance.actor->packageId, kDefaultResourceGroup, 0);
    // The frame belongs to the texture, so other actors drawn with the same one change their faces
    // too.
    if (face) bdSetTextureFrame(static_cast<_TBTexture*>(face), frame);
}

void QGM_ActorResource::PlayFootstep(int right) {
    const int material = g_currFloorMaterial;
    if (material < 0 || material >= kFloorMaterials || !g_currSfxManager) return;
    // The pitch runs from 0.9 to 1.2 as bmRand goes from 0 to 32767, so that steps don't all sound
    // alike. Each material has two sounds, left before right: the right foot on material 3 plays
    // number 7 after QGM_SFX_FOOTSTEPS.
    const float pitch = 0.9f + 0.3f * float(bmRand()) / 32767;
    g_currSfxManager->PlayPosSfx(QGM_EPresetSfx(QGM_SFX_FOOTSTEPS + 2 * material + right), m_position, 1, pitch, 0);
}
