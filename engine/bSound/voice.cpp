/*
 * Turns sample-style volumes and pans into the mixer's units, and reads the header that precedes
 * ADPCM data. A volume passes through bHeardVolume, which bounds it, before bMixerLevel looks it
 * up; bAddToMixer then takes level and pan together.
 */
#include "bSound/voice.h"

#include <algorithm>
#include <cmath>

#include "bSound/sound.h"
#include "console/mix.h"

constexpr int kMixerCentre = 64;
constexpr int kSpan = 64;

// Halving a volume lowers the level by 10 dB.
const std::array<int, 256> bByteToDecibelLUT = [] {
    // Zero has no logarithm, so silence gets a fixed -100 dB.
    std::array<int, 256> table{-10000};
    for (int i = 1; i < 256; ++i) table[i] = int(std::lround(1000 * std::log2(i / 255.0)));
    return table;
}();

int bHeardVolume(int volume, int globalVolume) {
    return (std::clamp(volume, 0, 255) * std::clamp(globalVolume, 0, 255)) >> 8;
}

// The table isn't bounds-checked: pass a result of bHeardVolume, which lies between 0 and 254 (255
// * 255 >> 8).
int bMixerLevel(int heardVolume) { return bByteToDecibelLUT[heardVolume] / 10; }

int bMixerPan(int pan) {
    if (bSoundInfo.mode == BSOUND_MONO) return kMixerCentre;
    // -255 gives 0, 0 gives 63 and 255 gives 127.
    return (std::clamp(pan, -255, 255) + 255) * 127 / 510;
}

void bAddToMixer(AXVoice* voice, int level, int pan) {
    MIXInitChannel(voice, 0, level, MIX_LEVEL_OFF, MIX_LEVEL_OFF, pan, kSpan, 0);
}

_TBAdpcmHeader bReadAdpcmHeader(Reader& in) {
    const size_t begin = in.Position();
    in.Skip(16);
    _TBAdpcmHeader header;
    header.start = in.U32();
    header.end = in.U32();
    header.loop = in.U32();
    for (auto& pair : header.adpcm.coefficients)
        for (int16_t& coefficient : pair) coefficient = in.I16();
    header.adpcm.gain = in.U16();
    header.adpcm.predictorScale = in.U16();
    for (int16_t& sample : header.adpcm.history) sample = in.I16();
    header.loopState.predictorScale = in.U16();
    for (int16_t& sample : header.loopState.history) sample = in.I16();
    in.Seek(begin + kAdpcmHeaderBytes);
    return header;
}
