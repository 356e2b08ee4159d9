/*
 * Speaks one line at a time, with the lips of an actor if there is one. Speak finds the stream and
 * makes room for it; from then on Update moves m_state from WAITING, while an older stream still
 * has to stop, through STARTING, while the new one gets ready, to PLAYING and back to IDLE. A
 * stream in STARTING isn't stopped: a stop is noted in m_stopRequested and a newer line in
 * m_pending, and both are dealt with once it is ready. The callback does no more than set
 * g_safeToPlaySpeech.
 */
#include "sound/speechManager.h"

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bSound/aram.h"
#include "bSound/lipSync.h"
#include "core/frameInfo.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"

// 262144 bytes, asked for as one free block in each of the two.
constexpr int kRoomForALine = 0x40000;  // in main memory and in auxiliary RAM
constexpr float kSilenceAfterLine = 0.35f;

QGM_SpeechManager::QGM_SpeechManager()
    : m_speech(bkOpenPackage("speech")),
      m_lipSyncs(bkLoadPackage(g_packageManager->m_allPackages, "lipsync", nullptr)) {
    if (m_speech) bLoadPackageResources(m_speech, 1 << BRES_AUDIOSTREAM, kDefaultResourceGroup, 0);
    if (m_lipSyncs) bLoadPackageResources(m_lipSyncs, 1 << BRES_LIPSYNC, kDefaultResourceGroup, 0);
    g_safeToPlaySpeech = 1;
}

QGM_SpeechManager::~QGM_SpeechManager() {
    StopSpeech();
    for (_TBPackageIndex* package : {m_speech, m_lipSyncs}) {
        if (!package) continue;
        bDeletePackageResources(package->packageId, kAllResourceTypes);
        bkClosePackage(package);
    }
}

static _TBResourceInfo* FindIn(const _TBPackageIndex* package, EBResourceType type, NameCRC name) {
    // Without the package the result is the same as for a name it lacks, so callers have one case
    // to handle.
    return package ? bkFindResourceByCRC(type, name, package->packageId, kDefaultResourceGroup, 1) : nullptr;
}

int QGM_SpeechManager::CheckEnoughFreeMem() const {
    int largest = 0;
    // Packages of low priority are given up one by one, and the heap is measured again after each,
    // until a large enough block is free or none is left to unload. Auxiliary RAM is only
    // measured.
    while (bkHeapFreeSpace(&largest), largest < kRoomForALine) {
        if (!g_packageManager->UnloadLowPriorityPackage(QGM_PRIORITY_NEEDED)) return 0;
    }
    bkARAMHeapFreeSpace(&largest);
    return largest >= kRoomForALine;
}

void QGM_SpeechManager::GiveUp(const char* reason) {
    bkPrintf("QGM_SpeechManager: a line is left out: %s\n", reason);
    m_stream = nullptr;
    m_state = IDLE;
}

// ---- Playing

_TBAudioStream* QGM_SpeechManager::PlaySpeechAndLipSync(NameCRC line, QGM_ActorResource* actor,
                                                        NameCRC parameters) {
    QGM_LipSyncData lips;
    // The result doesn't matter here: without a definition the line is spoken with still lips.
    lips.SetupParms(parameters);
    return Speak(line, actor, lips);
}

_TBAudioStream* QGM_SpeechManager::Speak(NameCRC line, QGM_ActorResource* actor, QGM_LipSyncData lips) {
    if (!m_speech) return nullptr;
    PrePlayStopSpeech();
    auto* stream = static_cast<_TBAudioStream*>(FindIn(m_speech, BRES_AUDIOSTREAM, line));
    // PrePlayStopSpeech leaves a stream only while it is STARTING. The new line then waits, in
    // place of one that may have waited before.
    if (m_stream) {
        m_pending = {line, actor, lips};
        return stream;
    }
    // Update passes the parts of m_pending itself, which is why Speak takes them by value: they
    // survive this clearing.
    m_pending = {};
    m_line = {line, actor, lips};
    m_lipSync = actor ? static_cast<_TBLipSync*>(FindIn(m_lipSyncs, BRES_LIPSYNC, line)) : nullptr;
    if (!stream) {
        GiveUp("the disc doesn't have it");
        return nullptr;
    }
    if (!CheckEnoughFreeMem()) {
        GiveUp("there is no room for it");
        return nullptr;
    }
    m_stream = stream;
    // 66150 samples at 22050 Hz last 3 seconds, so the line counts as over after 3.35.
    m_duration = static_cast<float>(stream->samples) / static_cast<float>(stream->frequency) + kSilenceAfterLine;
    if (g_safeToPlaySpeech)
        StartStream();
    else
        m_state = WAITING;
    return m_stream;
}

bool QGM_SpeechManager::StartStream() {
    // BAUDIO_HOLD keeps the stream from sounding when it is ready; Update sees it paused then, and
    // BeginToSpeak lets it go.
    if (!bsPlayAudioStream(m_stream, BAUDIO_HOLD, g_gameSave.m_options.m_speechVolume, 0, 0,
                           SpeechStreamCallback)) {
        GiveUp("its stream can't start");
        return false;
    }
    g_safeToPlaySpeech = 0;
    m_state = STARTING;
    m_elapsed = 0;
    return true;
}

void QGM_SpeechManager::RestartCurrentStream() {
    if (m_stream) StartStream();
}

int QGM_SpeechManager::HasSpeechFinished(const _TBAudioStream* stream) const {
    if (!stream) return 1;
    // A stream that isn't the current one is over, unless a line is waiting: then it may be the
    // one that Speak returned for it.
    return stream == m_stream ? m_state == IDLE : m_pending.name == NameCRC{};
}

void QGM_SpeechManager::SpeechStreamCallback(_TBAudioStream*, EBSoundStreamCallbackReason reason) {
    if (reason == BAUDIO_HAS_STOPPED) g_safeToPlaySpeech = 1;
}

// ---- Stopping and pausing

void QGM_SpeechManager::PrePlayStopSpeech() {
    if (m_line.actor) m_line.lips.RemoveThisFromActor(m_line.actor);
    m_line.actor = nullptr;
    m_lipSync = nullptr;
    if (m_state == STARTING) return;
    m_stopRequested = false;
    m_paused = false;
    if (m_stream) bsStopAudioStream(m_stream);
    m_stream = nullptr;
    m_state = IDLE;
}

void QGM_SpeechManager::StopSpeech() {
    m_pending = {};
    // Read before PrePlayStopSpeech, which sets the state to IDLE unless the stream is STARTING.
    m_stopRequested = m_state == STARTING;
    m_paused = false;
    PrePlayStopSpeech();
}

void QGM_SpeechManager::ForgetActor(const QGM_ActorResource* actor) {
    if (m_pending.actor == actor) m_pending.actor = nullptr;
    if (m_line.actor != actor) return;
    // The line is still heard. Clearing m_lipSync as well keeps BeginToSpeak from setting up lips
    // on an actor that is gone.
    m_line.actor = nullptr;
    m_lipSync = nullptr;
}

void QGM_SpeechManager::PauseSpeech() {
    if (m_stream) bsSetAudioStreamFlags(m_stream, BAUDIO_PAUSED);
    if (m_line.actor) m_line.lips.PauseThis(m_line.actor, 1);
    m_paused = true;
}

void QGM_SpeechManager::ResumeSpeech() {
    // In STARTING the paused flag is the sign that the stream is ready, so it is left for Update
    // to find.
    if (m_stream && m_state == PLAYING) bsClearAudioStreamFlags(m_stream, BAUDIO_PAUSED);
    if (m_line.actor) m_line.lips.PauseThis(m_line.actor, 0);
    m_paused = false;
}

// ---- A frame

void QGM_SpeechManager::Update() {
    if (m_paused) return;
    if (m_stopRequested)
        PrePlayStopSpeech();
    else if (m_pending.name != NameCRC{} && m_state != STARTING)
        Speak(m_pending.name, m_pending.actor, m_pending.lips);

    switch (m_state) {
        case IDLE: break;
        case WAITING:
            if (g_safeToPlaySpeech) StartStream();
            break;
        case STARTING:
            if (bsGetAudioStreamFlags(m_stream, BAUDIO_PAUSED))
                BeginToSpeak();
            else if (g_safeToPlaySpeech)
                GiveUp("its stream broke off");
            break;
        case PLAYING:
            // The line ends by this clock and not by the callback; it stands still during a pause,
            // as Update returns early.
            m_elapsed += g_frame.m_frameTime;
            if (m_elapsed > m_duration) StopSpeech();
            break;
    }
}

void QGM_SpeechManager::BeginToSpeak() {
    // Set first, because PrePlayStopSpeech would return without stopping the stream while the
    // state is STARTING.
    m_state = PLAYING;
    if (m_stopRequested || m_pending.name != NameCRC{}) return PrePlayStopSpeech();  // not a syllable of it
    bsClearAudioStreamFlags(m_stream, BAUDIO_PAUSED);
    if (m_lipSync) m_line.lips.SetupActorForThis(m_line.actor, m_lipSync);
}
