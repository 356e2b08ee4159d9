// Spoken lines for the town's robots, from words as they sound: "helo_ai_am_garno". An underscore is a breath.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

std::vector<float> Speak(const std::string& words, float hertz, int rate);
// How far the mouth is open, from 0 to 255, 60 times a second of the same line.
std::vector<uint8_t> MouthOf(const std::string& words);
