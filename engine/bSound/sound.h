// Start, stop and output mode of the sound. What moves from frame to frame is updated by bsUpdate (positional.h).
#pragma once

#include <cstdint>

enum EBSoundMode { BSOUND_MONO, BSOUND_STEREO, BSOUND_SURROUND, BSOUND_MODES };

struct _TBSoundInfo {
    int32_t initialised = 0;
    int32_t use3D = 0;  // mono samples with a position go through the console's 3D sound; a game may clear it
    int32_t mode = BSOUND_MONO;
};
extern _TBSoundInfo bSoundInfo;

constexpr float soundRange = 1000;  // the distance at which a 3D sound falls silent, as the console counts it

int bInitSound();
void bShutdownSound();

int bsSetSoundMode(int mode);  // 0 for a mode that doesn't exist
int bsGetSoundMode();
