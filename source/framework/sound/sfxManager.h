// One-shot sounds by file name or as presets. Volume and pitch are factors; pan runs from -1, left, to 1, right.
// Letters of names may be of either case. Playing returns the channel, or -1 when nothing plays.
#pragma once

#include <cstdint>
#include <map>

#include "bKernel/crc.h"
#include "core/gameObject.h"

struct _TBSample;
class QGM_ResourceGameState;

enum QGM_EPresetSfx {
    QGM_SFX_SELECT,
    QGM_SFX_BACK,
    QGM_SFX_MOVE,
    QGM_SFX_FOOTSTEPS,  // + 2 x floor material, + 1 for the right foot
    QGM_SFX_COUNT = 19
};

class QGM_SFXManager : public QGM_Object {
  public:
    explicit QGM_SFXManager(QGM_ResourceGameState* owner) : m_owner(owner) {}

    int PlaySfx(NameCRC sample, float volume, float pitch, float pan, int loop);
    int PlaySfx(const char* sample, float volume = 1, float pitch = 1, float pan = 0, int loop = 0) {
        return PlaySfx(bkStringLwrCRC(sample), volume, pitch, pan, loop);
    }
    int PlaySfx(QGM_EPresetSfx preset, float volume = 1, float pitch = 1, float pan = 0, int loop = 0) {
        return PlaySfx(PresetCRC(preset), volume, pitch, pan, loop);
    }

    // Positions are four floats of the world.
    int PlayPosSfx(NameCRC sample, const float* position, float volume, float pitch, int loop);
    int PlayPosSfx(const char* sample, const float* position, float volume, float pitch, int loop) {
        return PlayPosSfx(bkStringLwrCRC(sample), position, volume, pitch, loop);
    }
    int PlayPosSfx(QGM_EPresetSfx preset, const float* position, float volume, float pitch, int loop) {
        return PlayPosSfx(PresetCRC(preset), position, volume, pitch, loop);
    }

    // With the player's volumes for music and speech; these play also while effects are off.
    int PlayMusic(NameCRC sample, float volume, float pitch, float pan, int loop);
    int PlayMusic(const char* sample, float volume, float pitch, float pan, int loop) {
        return PlayMusic(bkStringLwrCRC(sample), volume, pitch, pan, loop);
    }
    int PlaySpeech(NameCRC sample, float volume, float pitch, float pan, int loop);
    int PlaySpeech(const char* sample, float volume, float pitch, float pan, int loop) {
        return PlaySpeech(bkStringLwrCRC(sample), volume, pitch, pan, loop);
    }
    int PlayPosSpeech(NameCRC sample, const float* position, float volume, float pitch, int loop);
    int PlayPosSpeech(const char* sample, const float* position, float volume, float pitch, int loop) {
        return PlayPosSpeech(bkStringLwrCRC(sample), position, volume, pitch, loop);
    }

    // As animations say it: SAMPLE [VOLUME [PITCH [LOOP [MUSIC]]]]. The ending ".wav" may be left out.
    int PlayEvent(char* arguments);

    void PlaySounds(int on) { m_enabled = on; }  // effects, that is
    void StopSample(const char* sample);
    void StopAllChannels();  // that it has started

    // The owner's sounds, that is its QGM_SfxResources: those that start while they are paused wait, too.
    int Activate() { return PauseSounds(0); }
    int DeActivate() { return PauseSounds(1); }
    int IsPaused() const { return m_paused; }

  private:
    static NameCRC PresetCRC(QGM_EPresetSfx preset);
    int Remember(int channel);
    int PauseSounds(int paused);

    QGM_ResourceGameState* m_owner;
    std::map<int, uint32_t> m_plays;  // the last one on each channel
    bool m_enabled = true;
    bool m_paused = false;
};

inline QGM_SFXManager* g_currSfxManager = nullptr;  // of the active state; NULL between states

inline void PlayPresetSfx(QGM_EPresetSfx preset) {
    if (g_currSfxManager) g_currSfxManager->PlaySfx(preset);
}

// Silent, with -1, when there is no current manager or no such sample.
inline int PlaySfx(const char* sample, float volume = 1, float pitch = 1) {
    return g_currSfxManager ? g_currSfxManager->PlaySfx(sample, volume, pitch) : -1;
}
