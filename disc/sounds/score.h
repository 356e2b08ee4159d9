// Music from a readable score:
//     tempo BEATS                     a minute
//     swing SHARE                     by which every second step comes late: 0.3 is a shuffle
//     once                            it is played once and dies away; other scores are loops
//     transpose SEMITONES             everything but drums
//     flat NOTE...                    lowers these notes wherever they come: flat e a b turns C major into C minor
//     use SCORE                       whose lines stand here. Its patterns can be gone on with.
//     instrument NAME [LIKE] [KEY=NUMBER...] [LAYER...]
//                                     synth.h explains the layers; a layer's pitch of 1 is the note's. One like
//                                     another has its layers and numbers. Keys: volume, pan from -1 to 1, room and
//                                     echo (how much it sends there), octave (of chords, see below)
//     pattern NAME                    begins a part of the song, or goes on with it
//     song PATTERN PATTERN...
// A pattern has a line for each instrument that plays: INSTRUMENT STEP STEP... A step is half a beat; a further
// line of the same instrument goes on. The longest says how long the pattern is; the others begin again until its
// end. Chords stand in a line of their own, one for a bar of eight steps, or several with commas between them:
//     chords f dm7 a#maj7,gm7 c7
// A step is a note such as f#4, a chord such as c4+e4+g4, x for a drum and o for a soft one, - to go on holding, or
// . for a rest. Of the chord above it, 1 is the root, 3 the third, 8 the octave and so on, and all the whole chord,
// which lies in the instrument's octave. A note may glide: c4>g4. Notes with a comma between them share a step.
// Bars may be marked with |. Empty lines and lines that begin with # don't count.
#pragma once

#include <array>
#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "sounds/synth.h"

struct Music {
    std::array<std::vector<float>, 2> channels;
    bool loops = true;
};

struct MusicLength {
    size_t unit = 1;    // a loop is a multiple of so many samples; its tempo gives way
    float seconds = 0;  // if not 0, the song is repeated or cut between patterns, ends by itself and lasts so long
};
Music PlayScore(const std::filesystem::path& file, int rate, const MusicLength& length);

// Steps one after the other, as in a line of a score.
std::vector<float> PlaySteps(std::span<const SoundLayer> instrument, std::span<const std::string> steps,
                             float stepSeconds, float pitch, int rate);
