/*
 * Keeps one sample with its settings and the channel it was last started on. The calls that play
 * store the settings and end in PlaySampleDirect, which replaces the sound's earlier play.
 * Whatever touches the channel later asks IsSampleValid first, as the channel may have gone to
 * another sound. m_playOnLoad carries a loop across the time its package is away: Unload sets it
 * and AfterLoaded acts on it.
 */
#include "sound/sfxResource.h"

#include <algorithm>

#include "bKernel/log.h"
#include "bMaths/random.h"
#include "bSound/positional.h"
#include "core/frameInfo.h"
#include "progress/gameData.h"
#include "sound/sfxManager.h"
#include "states/resourceGameState.h"

constexpr float kRangeUnit = 250;
constexpr int kSilentVolume = 1;  // with 0 a loop wouldn't begin, and never be heard once the setting is higher

int QGM_SfxResource::Load(_TBPackageIndex* package) {
    m_sample = Find<_TBSample>(BRES_SAMPLE, m_nameCRC, package);
    return m_sample != nullptr;
}

void QGM_SfxResource::AfterLoaded() {
    QGM_Resource::AfterLoaded();
    if (!m_playOnLoad) return;
    bkPrintf("QGM_SfxResource::AfterLoaded() - m_playOnLoad\n");
    PlaySampleDirect();
}

void QGM_SfxResource::Unload() {
    // Asked before StopSample, which forgets the channel and clears m_playOnLoad; for that reason
    // the flag is set only afterwards.
    const bool goesOn = m_loop && IsPlaying();
    StopSample();
    m_playOnLoad = goesOn;
    m_sample = nullptr;
    QGM_Resource::Unload();
}

void QGM_SfxResource::Set(float volume, float pitch, float pan, int loop, const float* position, float range) {
    m_volume = volume;
    m_pitch = pitch;
    m_pan = bmFloatToInt<int>(pan * 255);
    m_loop = loop;
    // Only the pointer is kept, so the position must outlive the sound that follows it.
    m_position = position;
    m_range = range;
}

int QGM_SfxResource::Volume() const {
    const int setting = m_speech ? g_gameSave.m_options.m_speechVolume : g_gameSave.m_options.m_sfxVolume;
    // With a setting of 200, a factor of 0.5 gives 100, and 1.5 gives 200.
    return m_volume > 1 ? setting : bmFloatToInt<int>(m_volume * static_cast<float>(setting));
}

int QGM_SfxResource::Frequency(float pitch) const {
    return bmFloatToInt<int>(pitch * static_cast<float>(m_sample->frequency) * g_frame.m_timeScale);
}

int QGM_SfxResource::PlaySampleDirect() {
    StopSample();
    // A loop asked for too early is started by AfterLoaded; a sound that plays once is dropped, as
    // it would come too late.
    if (!m_loaded) m_playOnLoad = m_loop;
    if (!m_loaded || !m_sample->block) return -1;
    const uint32_t flags = m_loop ? uint32_t{BSAMPLE_FORCE_LOOP} : 0;
    const int frequency = Frequency(m_pitch);
    const int volume = std::max(Volume(), m_loop ? kSilentVolume : 0);
    m_channel = m_position ? bsPlayTrackingSample(m_sample, m_position, volume, frequency, flags, nullptr, nullptr,
                                                  0, m_range * kRangeUnit)
                           : bsPlaySample(m_sample, volume, m_pan, frequency, flags);
    m_play = bsGetChannelPlay(m_channel);
    // A sound started during a pause would otherwise be heard at once; now it waits for
    // SetPaused(0).
    if (m_owner && m_owner->m_sfxManager->IsPaused()) bsPauseChannel(m_channel, 1);
    return m_channel;
}

void QGM_SfxResource::StopSample() {
    if (IsSampleValid()) bsStopChannel(m_channel);
    m_channel = -1;
    m_playOnLoad = false;
}

void QGM_SfxResource::SetPaused(int paused) {
    if (!m_loaded) return;
    // The factor is the same, but Volume() reads the player's setting anew.
    if (!paused) SetChannelVolume(m_volume);  // the player may have changed the setting
    bsPauseSample(m_sample, paused != 0);
}

void QGM_SfxResource::SetChannelVolume(float volume) {
    m_volume = volume;
    if (IsSampleValid()) bsSetChannelVolume(m_channel, Volume());
}

void QGM_SfxResource::SetChannelPan(float pan) {
    m_pan = bmFloatToInt<int>(pan * 255);
    if (IsSampleValid()) bsSetChannelPan(m_channel, m_pan);
}

void QGM_SfxResource::SetChannelFrequency(float pitch) {
    // A pitch of 0 reaches the current channel only; the next start uses the earlier pitch again.
    if (pitch != 0) m_pitch = pitch;
    if (IsSampleValid()) bsSetChannelFrequency(m_channel, Frequency(pitch));
}

void QGM_SfxResource::SetLooping(int loop) {
    if (!m_loaded) return;
    m_loop = loop;
    // This changes the sample itself, not just this channel, while m_loop serves the next start
    // and Unload.
    bsSetSampleFlags(m_sample, BSAMPLE_LOOP, loop ? uint32_t{BSAMPLE_LOOP} : 0);
}

int QGM_SfxResource::IsSampleValid() const {
    // The play's number differs once another sound has taken the channel.
    return m_loaded && m_channel >= 0 && bsGetChannelPlay(m_channel) == m_play;
}

int QGM_SfxResource::IsPlaying() const { return IsSampleValid() && bsGetChannelStatus(m_channel) != BCHANNEL_FREE; }
