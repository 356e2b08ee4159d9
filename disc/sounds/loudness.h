// How loud sounds are to the ear, and how they are brought to the same loudness.
#pragma once

#include <span>
#include <vector>

using Channels = std::span<std::vector<float>>;

// In LUFS: 0.4 seconds at a time, without the pauses.
float LoudnessOf(Channels channels, int rate);

// Brings a sound to a loudness. Peaks that would get too high are turned down gently, never by more than half.
// The sound may be a loop.
void Level(Channels channels, int rate, float loudness);
