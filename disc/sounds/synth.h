// Makes sounds from words, one layer on top of the other. A layer is
//     WAVE[:PITCH][:KEY=NUMBER...]
// Waves are sine, triangle, saw, square, string, which is plucked, and noise, which has no pitch. Pitches are in Hz
// and may glide, as FROM..TO. Keys:
//     at        when it begins, in seconds
//     time      how long it is held
//     attack    seconds to full volume
//     decay     seconds in which it falls to a tenth while it is held; without it, it stays
//     release   seconds to silence afterwards
//     volume    from 0 to 1
//     below, above   only frequencies below and above so many Hz remain
//     tones     only so many times the pitch remain
//     dull      seconds in which the tones fall to a tenth, as on a struck or plucked thing
//     voices    how many play it together, and spread, how many hundredths of a semitone they lie apart
//     vibrato   how far it swings, in semitones
//     bell      a second pitch, so many times the first, that makes it sound like metal, and ring, how strongly
//     drive     how far it is overdriven
// An instrument is such a sound too: a note multiplies all its pitches and holds it for its own time.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

enum class Wave { SINE, TRIANGLE, SAW, SQUARE, STRING, NOISE };

struct SoundLayer {
    Wave wave = Wave::SINE;
    float from = 1, to = 1;  // Hz
    float at = 0, time = 0.1f, attack = 0.003f, decay = 0, release = 0.02f, volume = 1, below = 0, above = 0;
    float tones = 0, dull = 0, voices = 1, spread = 12, vibrato = 0, bell = 0, ring = 1, drive = 0;
};
std::vector<SoundLayer> ReadSoundLayers(std::span<const std::string> words);

// Makes a variant of the sound: each seed gives another one, and always the same.
void Vary(std::span<SoundLayer> layers, uint32_t seed);

float Noise(uint32_t* seed);  // from -1 to 1

struct Note {
    float pitch = 1;
    float time = 0;   // 0: as the layers say
    float glide = 1;  // to so many times the pitch
};
std::vector<float> MakeSound(std::span<const SoundLayer> layers, int rate, const Note& note = {});

// Turns it into a piece whose end leads into its beginning, as long as a multiple of the unit.
void MakeLoop(std::vector<float>& sound, size_t unit);

std::vector<int16_t> ToSamples(std::span<const float> sound);

// One of two poles that lets frequencies below its own pass.
class LowPass {
  public:
    LowPass(float hertz, int rate) { Set(hertz, rate); }
    void Set(float hertz, int rate);
    float operator()(float in);

  private:
    float m_share, m_first = 0, m_second = 0;
};
