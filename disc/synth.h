// Makes sounds from words, one layer on top of the other. A layer is
//     WAVE[:PITCH][:KEY=NUMBER...]
// Waves are sine, triangle, saw, square and noise, which has no pitch. Pitches are in Hz and may glide, as
// FROM..TO. Keys:
//     at        when it begins, in seconds
//     time      how long it is held
//     attack    seconds to full volume
//     decay     seconds in which it falls to a tenth while it is held; without it, it stays
//     release   seconds to silence afterwards
//     volume    from 0 to 1
//     below, above   only frequencies below and above so many Hz remain
// An instrument is such a sound too: a note multiplies all its pitches and holds it for its own time.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

enum class Wave { SINE, TRIANGLE, SAW, SQUARE, NOISE };

struct SoundLayer {
    Wave wave = Wave::SINE;
    float from = 1, to = 1;  // Hz
    float at = 0, time = 0.1f, attack = 0.003f, decay = 0, release = 0.02f, volume = 1, below = 0, above = 0;
};
std::vector<SoundLayer> ReadSoundLayers(std::span<const std::string> words);

float Noise(uint32_t* seed);  // from -1 to 1

struct Note {
    float pitch = 1;
    float time = 0;  // 0: as the layers say
    float volume = 1;
};
std::vector<float> MakeSound(std::span<const SoundLayer> layers, int rate, const Note& note = {});

// Brings the loudest sample to the level, 1 being full.
void Normalise(std::span<std::vector<float>> channels, float level);
std::vector<int16_t> ToSamples(std::span<const float> sound);

// One of two poles that lets frequencies below its own pass.
class LowPass {
  public:
    LowPass(float hertz, int rate);
    float operator()(float in);

  private:
    float m_share, m_first = 0, m_second = 0;
};
