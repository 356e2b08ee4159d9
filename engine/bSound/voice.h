// What sample channels and streams share of the console's voices.
#pragma once

#include <array>

#include "bKernel/reader.h"
#include "console/ax.h"

constexpr int kAdpcmHeaderBytes = 96;

// Positions count nibbles from the start of the data.
struct _TBAdpcmHeader {
    uint32_t start = 0, end = 0, loop = 0;
    AXVoiceAdpcm adpcm;
    AXVoiceAdpcmLoop loopState;
};
_TBAdpcmHeader bReadAdpcmHeader(Reader& in);

extern const std::array<int, 256> bByteToDecibelLUT;  // 0.01 dB

int bHeardVolume(int volume, int globalVolume);

// What the mixer takes: a level in 0.1 dB, and a pan from 0 to 127.
int bMixerLevel(int heardVolume);
int bMixerPan(int pan);
void bAddToMixer(AXVoice* voice, int level, int pan);

inline float bVoiceRatio(uint32_t hertz) { return float(hertz) / AX_SAMPLE_RATE; }
