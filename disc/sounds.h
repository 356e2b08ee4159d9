// The kinds of sound files, from the words of their line in a package list:
//     NAME sample pcm|adpcm HERTZ LAYER...       a sound effect; synth.h explains the layers
//     NAME music SCORE                           a loop in stereo; score.h explains the score
//     NAME speech PITCH WORDS                    a spoken line; voice.h explains the words
//     NAME lipsync PITCH WORDS                   how the mouth moves with it
#pragma once

#include <span>

#include "kinds.h"

DiscData MakeSample(const DiscSource& source);
DiscData MakeMusic(const DiscSource& source);
DiscData MakeSpeech(const DiscSource& source);
DiscData MakeLipSync(const DiscSource& source);

std::vector<uint8_t> StoreSample(std::span<const int16_t> samples, uint32_t hertz, bool adpcm,
                                 uint32_t playFlags = 0);

// A stream is played from rings of two blocks, which shapes its data. In every second block the first 32 bytes are
// heard only the first time round, and behind them the decoder starts anew; the last sample of the block after is
// never heard. No sound stands there.
constexpr uint32_t kStreamBlockBytes = 0x20000;  // of all channels
// What two blocks hold of each channel. A loop must be a multiple of it; other streams are filled up with silence.
size_t SamplesInTwoBlocks(size_t channels);
// One or two channels of the same length.
DiscData StoreStream(std::span<const std::vector<int16_t>> channels, uint32_t hertz, bool loops);

std::vector<uint8_t> StoreLipSync(std::span<const uint8_t> mouth);
