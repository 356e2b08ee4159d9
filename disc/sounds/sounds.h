// The kinds of sound files, from the words of their line in a package list:
//     NAME sample pcm|adpcm HERTZ [OPTION...] LAYER...   a sound effect; synth.h explains the layers. Options:
//                                                        loop (it has no end), level=DB (than others), and
//                                                        variants=A,B..., which stand in the name's place of * and
//                                                        sound a little different each
//     NAME music SCORE                                   in stereo; score.h explains the score
//     NAME speech SPEAKER                                the spoken line of that name; speech.h explains the file
//     NAME cry SPEAKER LINE                              one of these lines as a sound effect
//     NAME tune SCORE SECONDS                            the beginning of a score as a sound effect
//     NAME lipsync SPEAKER                               how the mouth moves with it
//     NAME noise NOISES TIMBRE PITCH                     what a robot utters; speech.h explains the file
// All are brought to the same loudness.
#pragma once

#include <span>

#include "packing/kinds.h"

DiscData MakeSample(const DiscSource& source);
DiscData MakeMusic(const DiscSource& source);
DiscData MakeSpeech(const DiscSource& source);
DiscData MakeCry(const DiscSource& source);
DiscData MakeTune(const DiscSource& source);
DiscData MakeLipSync(const DiscSource& source);
DiscData MakeNoise(const DiscSource& source);
std::vector<std::string> SampleItems(const DiscSource& source);
std::vector<std::string> SpokenItems(const DiscSource& source);
std::vector<std::string> NoiseItems(const DiscSource& source);

// One that loops fits without a gap, if its length is a multiple of 16 for pcm.
std::vector<uint8_t> StoreSample(std::span<const int16_t> samples, uint32_t hertz, bool adpcm,
                                 uint32_t playFlags = 0, bool loops = false);

// A stream is played from rings of two blocks, which shapes its data. In every second block the first 32 bytes are
// heard only the first time round, and behind them the decoder starts anew; the last sample of the block after is
// never heard. No sound stands there.
constexpr uint32_t kStreamBlockBytes = 0x20000;  // of all channels
// What two blocks hold of each channel. A loop must be a multiple of it; other streams are filled up with silence.
size_t SamplesInTwoBlocks(size_t channels);
// One or two channels of the same length.
DiscData StoreStream(std::span<const std::vector<int16_t>> channels, uint32_t hertz, bool loops);

std::vector<uint8_t> StoreLipSync(std::span<const uint8_t> mouth);
