/*
 * Plays the music as a chain of timed steps. SetCurrentTrack only notes the request and starts
 * three spans; Update works them off in turn: the fade-out, the gap, at whose end BeginTrack finds
 * and starts the stream, and the fade-in. StartStream clears g_safeToPlayMusic and the stream's
 * callback sets it again, so the flag set beside a stream in m_stream tells Update that this
 * stream has stopped.
 */
#include "sound/musicManager.h"

#include <cmath>

#include "bKernel/log.h"
#include "core/frameInfo.h"
#include "progress/gameData.h"
#include "states/gameStateStack.h"

constexpr float kGapSeconds = 1;
// Counted from what remains: from 0 towards 1 the volume goes 0.1, 0.19, 0.271. The approach alone
// would not quite arrive, so Update jumps to the target once it is within kCloseEnough.
constexpr float kSmoothing = 0.1f;  // of the way in each frame
constexpr float kCloseEnough = 0.05f;

QGM_MusicManager::QGM_MusicManager() : m_package(bkOpenPackage("music")) {
    if (m_package) bLoadPackageResources(m_package, 1 << BRES_AUDIOSTREAM, kDefaultResourceGroup, 0);
    g_safeToPlayMusic = 1;
}

QGM_MusicManager::~QGM_MusicManager() {
    if (m_stream) bsStopAudioStream(m_stream);
    if (!m_package) return;
    bDeletePackageResources(m_package->packageId, kAllResourceTypes);
    bkClosePackage(m_package);
}

void QGM_MusicManager::SetCurrentTrack(NameCRC track, float fadeOutSeconds, float fadeInSeconds, int volume) {
    if (track == m_track) return;
    m_track = track;
    // The old track still fades out by m_trackVolume, so the new volume waits here for BeginTrack.
    m_requestedVolume = volume;
    m_fadeOut.Begin(fadeOutSeconds);
    m_gap.Begin(kGapSeconds);
    if (track == NameCRC{})
        m_fadeIn.End();
    else
        m_fadeIn.Begin(fadeInSeconds);
}

void QGM_MusicManager::RestartCurrentTrack() {
    if (!m_stream) return;
    m_fadeIn.way = 0;
    StartStream();
}

float QGM_MusicManager::TargetVolume() const {
    const QGM_GameState* head = g_gameStateStack->m_head;
    if (head && head->m_paused) return 0;
    return static_cast<float>(g_gameSave.m_options.m_musicVolume) * m_scale / 255;
}

void QGM_MusicManager::Update() {
    if (!m_package) return;
    const float target = TargetVolume();
    m_smoothed += (target - m_smoothed) * kSmoothing;
    if (std::abs(m_smoothed - target) < kCloseEnough) m_smoothed = target;

    if (!m_fadeOut.IsOver()) {
        FadeOut(target);
    } else if (!m_gap.IsOver()) {
        m_gap.Step(g_frame.m_frameTime);
        if (m_gap.IsOver()) BeginTrack();
    } else if (!m_fadeIn.IsOver()) {
        m_fadeIn.Step(g_frame.m_frameTime);
        SetStreamVolume(target * m_fadeIn.Way());
    } else {
        SetStreamVolume(m_smoothed);
    }

    if (!g_safeToPlayMusic || !m_stream) return;
    // A stream that broke off is begun again: with the fade-in rewound, the end of the new gap
    // leads to BeginTrack once more. One that played to its end just leaves silence.
    if (!m_stream->playedToEnd) {  // it was cut off
        m_gap.Begin(kGapSeconds);
        m_fadeIn.way = 0;
    }
    m_stream = nullptr;
}

void QGM_MusicManager::FadeOut(float target) {
    m_fadeOut.Step(g_frame.m_frameTime);
    // With no stream there is nothing to fade, and the span ends at once.
    if (m_stream && !m_fadeOut.IsOver()) {
        SetStreamVolume(target * (1 - m_fadeOut.Way()));
        return;
    }
    m_fadeOut.End();
    if (m_stream) bsStopAudioStream(m_stream);
    m_stream = nullptr;
}

void QGM_MusicManager::BeginTrack() {
    m_scale = 1;
    m_trackVolume = m_requestedVolume;
    if (m_track != NameCRC{}) {
        m_stream = static_cast<_TBAudioStream*>(
            bkFindResourceByCRC(BRES_AUDIOSTREAM, m_track, m_package->packageId, kDefaultResourceGroup, 1));
        if (!m_stream) bkPrintf("QGM_MusicManager: there is no track 0x%08x\n", static_cast<uint32_t>(m_track));
    }
    if (!m_stream) {
        // Silence or a missing track has nothing to fade in; ending the span lets IsSilent become
        // true.
        m_fadeIn.End();
    } else if (!StartStream()) {
        m_stream = nullptr;
        m_gap.Begin(kGapSeconds);  // and then it is tried again
    }
}

bool QGM_MusicManager::StartStream() {
    // The stream starts at volume 0, and the fade-in raises it from there.
    if (!g_safeToPlayMusic || !bsPlayAudioStream(m_stream, 0, 0, 0, 0, MusicStreamCallback)) return false;
    g_safeToPlayMusic = 0;
    return true;
}

void QGM_MusicManager::SetStreamVolume(float volume) {
    if (!m_stream) return;
    const int value = static_cast<int>(static_cast<float>(m_trackVolume) * volume);
    if (value != m_stream->volume) bsSetAudioStreamVolume(m_stream, value, 0, -1);
}

void QGM_MusicManager::MusicStreamCallback(_TBAudioStream*, EBSoundStreamCallbackReason reason) {
    if (reason == BAUDIO_HAS_STOPPED) g_safeToPlayMusic = 1;
}
