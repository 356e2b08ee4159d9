// Speaks as a town's robot or person would, with the voices of flite.
//
// Flite keeps its state in globals, so a lock lets one thread in at a time. It takes the noise of breath from
// rand(), whose seed is set before each sentence: a line always sounds the same, as long as nobody else here calls
// rand(). Whatever flite hands out of an utterance or a voice belongs to these; tracks and waves that it makes are
// ours to delete. What has been said stays in memory, since several sounds and their lips ask for it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

struct Speaker {
    std::string voice = "rms";  // or awb, men both, or slt, a woman
    float size = 1;             // how much higher than in the voice the mouth resounds: a child's is small
    float pitch = 120;          // Hz
    float pace = 1;
    float melody = 1;            // how far the pitch moves
    float metal = 0;             // how much the voice rings in a can
    float above = 0, below = 0;  // only frequencies above and below so many Hz remain

    auto operator<=>(const Speaker&) const = default;
};

struct Spoken {
    std::vector<float> sound;
    std::vector<uint8_t> mouth;  // how far it is open, 60 times a second
};
// Words that sound otherwise than flite thinks stand in a file: "WORD" KIND : SOUND..., where nn is a noun.
const Spoken& Speak(const std::string& text, const Speaker& speaker, const std::filesystem::path& words, int rate);
