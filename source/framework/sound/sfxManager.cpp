/*
 * Starts one-shot sounds and remembers them, so that they can be stopped together. The public
 * calls choose one of the player's volume settings and pass through Play or PlayAt, which find the
 * sample and scale its values, and then through Remember, which notes the play on that channel.
 * Pausing takes another path: it goes to the looping and controllable sounds in the owner's
 * resource list, not to the plays noted here.
 */
#include "sound/sfxManager.h"

#include <string>

#include "bMaths/random.h"
#include "bSound/positional.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "progress/gameData.h"
#include "sound/sfxResource.h"
#include "states/resourceGameState.h"

constexpr float kEarshot = 10000;

// In the order of QGM_EPresetSfx, with the floors as FLOORMATERIAL numbers them. Grass is 6, so
// its left foot is 3 + 2 x 6 = 15 and its right foot 16; a new floor needs two names and a higher
// QGM_SFX_COUNT.
constexpr const char* g_presetSfxNames[] = {
    "select02.wav",
    "de-select02.wav",
    "slidetile03.wav",
    "footsteps\\concrete_left.wav",
    "footsteps\\concrete_right.wav",
    "footsteps\\carpet_left.wav",
    "footsteps\\carpet_right.wav",
    "footsteps\\sand_left.wav",
    "footsteps\\sand_right.wav",
    "footsteps\\metal_left.wav",
    "footsteps\\metal_right.wav",
    "footsteps\\wood_left.wav",
    "footsteps\\wood_right.wav",
    "footsteps\\tile_left.wav",
    "footsteps\\tile_right.wav",
    "footsteps\\grass_left.wav",
    "footsteps\\grass_right.wav",
    "footsteps\\dirt_left.wav",
    "footsteps\\dirt_right.wav",
};
static_assert(std::size(g_presetSfxNames) == QGM_SFX_COUNT);

NameCRC QGM_SFXManager::PresetCRC(QGM_EPresetSfx preset) {
    // The cast makes a negative preset a huge number, so one comparison refuses both ends. The
    // names are hashed as they stand, while those of callers are put into lower case first, so the
    // table has to stay in lower case.
    return uint32_t(preset) < QGM_SFX_COUNT ? bkStringCRC(g_presetSfxNames[preset]) : NameCRC{};
}

static _TBSample* FindSample(NameCRC name) {
    return static_cast<_TBSample*>(bkFindResourceByCRC(BRES_SAMPLE, name, bNULLPackageId, 0, 0));
}

static int Scaled(float factor, float value) { return bmFloatToInt<int>(factor * value); }

// The time scale makes sounds follow slow motion: 22050 Hz at pitch 1 and a scale of 0.5 gives
// 11025. It is applied once, at the start of the sound.
static int Frequency(const _TBSample* sample, float pitch) {
    return Scaled(pitch, static_cast<float>(sample->frequency) * g_frame.m_timeScale);
}

static int Play(NameCRC name, int setting, float volume, float pitch, float pan, int loop) {
    _TBSample* sample = FindSample(name);
    if (!sample || !sample->block) return -1;
    return bsPlaySample(sample, Scaled(volume, static_cast<float>(setting)), Scaled(pan, 255),
                        Frequency(sample, pitch), loop ? uint32_t{BSAMPLE_LOOP} : 0);
}

static int PlayAt(NameCRC name, const float* position, int setting, float volume, float pitch, int loop) {
    _TBSample* sample = FindSample(name);
    if (!sample) return -1;
    return bsPlayPositionalSample(sample, position, Scaled(volume, static_cast<float>(setting)),
                                  Frequency(sample, pitch), loop ? uint32_t{BSAMPLE_LOOP} : 0, 0, kEarshot);
}

int QGM_SFXManager::PlaySfx(NameCRC sample, float volume, float pitch, float pan, int loop) {
    return m_enabled ? Remember(Play(sample, g_gameSave.m_options.m_sfxVolume, volume, pitch, pan, loop)) : -1;
}

int QGM_SFXManager::PlayPosSfx(NameCRC sample, const float* position, float volume, float pitch, int loop) {
    return m_enabled ? Remember(PlayAt(sample, position, g_gameSave.m_options.m_sfxVolume, volume, pitch, loop))
                     : -1;
}

int QGM_SFXManager::PlayMusic(NameCRC sample, float volume, float pitch, float pan, int loop) {
    return Remember(Play(sample, g_gameSave.m_options.m_musicVolume, volume, pitch, pan, loop));
}

int QGM_SFXManager::PlaySpeech(NameCRC sample, float volume, float pitch, float pan, int loop) {
    return Remember(Play(sample, g_gameSave.m_options.m_speechVolume, volume, pitch, pan, loop));
}

int QGM_SFXManager::PlayPosSpeech(NameCRC sample, const float* position, float volume, float pitch, int loop) {
    return Remember(PlayAt(sample, position, g_gameSave.m_options.m_speechVolume, volume, pitch, loop));
}

int QGM_SFXManager::PlayEvent(char* arguments) {
    std::string name = utilTakeWord(arguments);
    if (name.find(".wav") == name.npos) name += ".wav";
    // Each call takes the next word off the arguments, so these must remain separate steps in this
    // order; as arguments of one call they could be taken in any order. "step 0.5" plays step.wav
    // at half volume, with pitch 1 and no loop.
    const float volume = utilTakeNumber(arguments, 1), pitch = utilTakeNumber(arguments, 1);
    const int loop = int(utilTakeNumber(arguments, 0));
    const bool isMusic = utilTakeNumber(arguments, 0) != 0;
    return isMusic ? PlayMusic(name.c_str(), volume, pitch, 0, loop)
                   : PlaySfx(name.c_str(), volume, pitch, 0, loop);
}

void QGM_SFXManager::StopSample(const char* sample) {
    if (const _TBSample* found = FindSample(bkStringLwrCRC(sample))) bsStopSample(found);
}

int QGM_SFXManager::Remember(int channel) {
    // Channels are used again by later sounds. The play's number tells them apart, so
    // StopAllChannels leaves a channel alone that has since passed to another sound.
    if (channel >= 0) m_plays[channel] = bsGetChannelPlay(channel);
    return channel;
}

void QGM_SFXManager::StopAllChannels() {
    for (const auto& [channel, play] : m_plays)
        if (bsGetChannelPlay(channel) == play) bsStopChannel(channel);
    m_plays.clear();
}

int QGM_SFXManager::PauseSounds(int paused) {
    m_paused = paused;
    // The cast relies on this list holding nothing but QGM_SfxResources, which register themselves
    // under this type.
    for (QGM_Resource* sound : m_owner->m_resourceLists[QGM_RESOURCE_SAMPLE])
        static_cast<QGM_SfxResource*>(sound)->SetPaused(paused);
    if (!paused) bsUpdate(0);  // what is far away goes on as softly as it was
    return 1;
}
