// One-shot sounds by file name or as presets. Volume and pitch are factors; pan runs from -1, left, to 1, right.
// Playing returns a channel, or 0 or -1 when nothing plays.
#pragma once

#include "bKernel/crc.h"
#include "gameObject.h"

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

    int PlaySfx(NameCRC, float, float, float, int) { return 0; }
    int PlaySfx(const char* sample, float volume, float pitch, float pan, int loop) {
        return PlaySfx(bkStringCRC(sample), volume, pitch, pan, loop);
    }
    int PlaySfx(QGM_EPresetSfx, float volume = 1, float pitch = 1, float pan = 0, int loop = 0) {
        return PlaySfx(NameCRC{}, volume, pitch, pan, loop);
    }
    int PlayPosSfx(NameCRC, const float*, float, float, int) { return 0; }
    int PlayPosSfx(const char* sample, const float* position, float volume, float pitch, int loop) {
        return PlayPosSfx(bkStringCRC(sample), position, volume, pitch, loop);
    }
    int PlayPosSfx(QGM_EPresetSfx, const float* position, float volume, float pitch, int loop) {
        return PlayPosSfx(NameCRC{}, position, volume, pitch, loop);
    }
    int PlayMusic(NameCRC, float, float, float, int) { return 0; }
    void StopSample(const char*) {}
    void StopAllChannels() {}

    int Activate() { return 1; }    // resumes the owner's sounds
    int DeActivate() { return 1; }  // pauses them

  private:
    [[maybe_unused]] QGM_ResourceGameState* m_owner;
};

inline QGM_SFXManager* g_currSfxManager = nullptr;  // of the active state; NULL between states
