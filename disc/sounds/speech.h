// What somebody says: a file of lines for each speaker.
//     speaker KEY=VALUE...         voice.h explains them
//     NAME NAME...: SENTENCE       several sounds can say the same; take1..3 stands for take1, take2 and take3
// A folder of plays stands for what is said in all of them (cutscenes/spokenLines.h), with the voices of these
// speakers. The file words.txt beside it knows the words that sound otherwise than they are written.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "cutscenes/spokenLines.h"
#include "sounds/voice.h"

std::vector<PlayLine> LinesIn(const std::filesystem::path& file);
const Spoken& SayLine(const std::filesystem::path& file, const std::string& name, int rate);

// The noises that robots make in battle: "NAME STEP...", as a line of a score with short steps. The file
// timbres.txt beside it says how robots of each type sound: "NAME LAYER...", as an instrument.
std::vector<std::string> NamesOfNoises(const std::filesystem::path& file);
// Pitch 1 is as written; deep robots are slower, too.
std::vector<float> UtterNoise(const std::filesystem::path& file, const std::string& name, const std::string& timbre,
                              float pitch, int rate);
