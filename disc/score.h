// Music from a readable score:
//     tempo BEATS                           a minute
//     instrument NAME [KEY=NUMBER...] LAYER...
//                                           synth.h explains the layers; a layer's pitch of 1 is the note's.
//                                           Keys: volume, pan from -1 to 1, room (how much it echoes)
//     pattern NAME                          begins a part of the song; below it a line for each instrument that
//     plays: INSTRUMENT STEP STEP...               a step is half a beat; a further line of the same instrument
//     goes on song PATTERN PATTERN...
// A step is a note such as f#4, a chord such as c4+e4+g4, x for a drum, - to go on holding, or . for a rest. Two
// notes with a comma between them share a step. Bars may be marked with |. Empty lines and lines that begin with #
// don't count.
#pragma once

#include <array>
#include <string>
#include <vector>

struct Music {
    std::array<std::vector<float>, 2> channels;
};

// The song as an endless loop of that many samples, or of the nearest multiple of the unit: its tempo gives way.
Music PlayScore(const std::string& text, int rate, size_t unit);
