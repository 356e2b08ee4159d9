// Mixer: one channel for each voice. Levels are in 0.1 dB (0 full, -904 and below off), pan runs from 0 left to
// 127 right with 64 the centre. Settings take effect at MIXUpdateSettings and glide over one audio frame.
#pragma once
#include "console/ax.h"

enum MIXSoundMode { MIX_SOUND_MODE_MONO = 0, MIX_SOUND_MODE_STEREO = 1 };
constexpr int MIX_LEVEL_OFF = -904;

void MIXInit();
void MIXQuit();
void MIXSetSoundMode(uint32_t mode);
void MIXUpdateSettings();
void MIXInitChannel(AXVoice* voice, uint32_t mode, int input, int auxA, int auxB, int pan, int span, int fader);
void MIXReleaseChannel(AXVoice* voice);
void MIXSetInput(AXVoice* voice, int level);
void MIXSetPan(AXVoice* voice, int pan);
void MIXSetFader(AXVoice* voice, int level);  // on top of the input level
