// Speaks a line as a town's robot or person would: the throat's pulses and breath pass through the resonances of a
// mouth that moves from sound to sound.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Speaker {
    float pitch = 120;  // Hz
    float size = 1;     // of the resonances: a child's lie a quarter higher than a man's
    float speed = 1;
    float melody = 1;  // how far the pitch moves
    float breath = 0.1f;
    float metal = 0;  // how much the voice rings in a can
};

// The sounds are those of spelling.h; others throw.
void CheckPhone(const std::string& name);
std::vector<float> Speak(const std::vector<std::string>& phones, const Speaker& speaker, int rate);
// How far the mouth is open, 60 times a second of the same line.
std::vector<uint8_t> MouthOf(const std::vector<std::string>& phones, const Speaker& speaker);
