#include "sounds/speech.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>

#include "cutscenes/spokenLines.h"
#include "packing/kinds.h"
#include "packing/sources.h"
#include "packing/words.h"
#include "sounds/score.h"
#include "sounds/spelling.h"

static std::vector<std::string> WordsOf(const std::string& line) {
    std::istringstream in(line);
    std::vector<std::string> words;
    for (std::string word; in >> word && word[0] != '#';) words.push_back(word);
    return words;
}

// ---- People

struct NamedLine {
    std::string name, sentence, place;
};
struct Speech {
    Speaker speaker;
    std::vector<NamedLine> lines;
};

static void ReadSpeaker(Speaker& speaker, const std::vector<std::string>& words) {
    static const std::map<std::string, float Speaker::*> numbers = {
        {"pitch", &Speaker::pitch},   {"size", &Speaker::size},     {"speed", &Speaker::speed},
        {"melody", &Speaker::melody}, {"breath", &Speaker::breath}, {"metal", &Speaker::metal}};
    for (size_t i = 1; i < words.size(); ++i) {
        const std::vector<std::string> parts = Split(words[i], '=');
        const auto number = numbers.find(parts[0]);
        if (number == numbers.end() || parts.size() != 2)
            throw std::runtime_error("'" + words[i] + "' means nothing to a speaker");
        speaker.*number->second = ToNumber(parts[1]);
    }
}

// "take1..3" is take1, take2 and take3.
static std::vector<std::string> NamesIn(const std::string& word) {
    const size_t dots = word.find("..");
    if (dots == std::string::npos) return {word};
    const size_t digits = word.find_last_not_of("0123456789", dots - 1) + 1;
    std::vector<std::string> names;
    for (int i = ToWholeNumber(word.substr(digits, dots - digits)); i <= ToWholeNumber(word.substr(dots + 2)); ++i)
        names.push_back(word.substr(0, digits) + std::to_string(i));
    return names;
}

static Speech ReadSpeech(const std::filesystem::path& file) {
    Speech speech;
    ReadLines(file, [&](const std::string& line, const std::string& place) {
        const std::vector<std::string> words = WordsOf(line.substr(0, line.find(':')));
        if (words.empty()) return;
        if (words[0] == "speaker") return ReadSpeaker(speech.speaker, words);
        if (line.find(':') == std::string::npos) throw std::runtime_error("'" + words[0] + "' says nothing");
        for (const std::string& word : words)
            for (const std::string& name : NamesIn(word))
                speech.lines.push_back({name, line.substr(line.find(':') + 1), place});
    });
    return speech;
}

// Voices lie beside the plays' folder. A line is named after its play.
static Speech ReadPlaySpeech(const std::filesystem::path& folder, const std::string& name) {
    Speech speech;
    for (const PlayLine& line : SpokenLinesOf(folder / (name.substr(0, name.rfind('_')) + ".txt"))) {
        if (line.name != name) continue;
        speech = ReadSpeech(folder.parent_path() / "speech" / (line.who + ".txt"));
        speech.lines = {{line.name, line.sentence, line.place}};
    }
    return speech;
}

std::vector<std::string> NamesOfLines(const std::filesystem::path& file) {
    std::vector<std::string> names;
    if (std::filesystem::is_directory(file)) {
        for (const std::filesystem::path& play : TextFiles(file))
            if (play.parent_path() == file && play.filename() != kCastFile)
                for (const PlayLine& line : SpokenLinesOf(play)) names.push_back(line.name);
        return names;
    }
    for (const NamedLine& line : ReadSpeech(file).lines) names.push_back(line.name);
    return names;
}

SpokenLine FindLine(const std::filesystem::path& file, const std::string& name) {
    const bool isPlays = std::filesystem::is_directory(file);
    const Speech speech = isPlays ? ReadPlaySpeech(file, name) : ReadSpeech(file);
    const auto line = std::ranges::find(speech.lines, name, &NamedLine::name);
    if (line == speech.lines.end()) throw std::runtime_error("nobody says '" + name + "'");
    const Pronunciations words =
        ReadPronunciations(file.parent_path() / (isPlays ? "speech/words.txt" : "words.txt"));
    SpokenLine spoken = {speech.speaker, {}};
    ReadingPlace(line->place, [&] { spoken.phones = SoundsOf(line->sentence, words); });
    return spoken;
}

// ---- Robots

// Uses the words behind the name at the place where they stand.
static void UseRow(const std::filesystem::path& file, const std::string& name,
                   const std::function<void(const std::vector<std::string>& words)>& use) {
    bool isKnown = false;
    ReadWords(file, [&](const std::vector<std::string>& words, const std::string&) {
        if (words[0] != name) return;
        use({words.begin() + 1, words.end()});
        isKnown = true;
    });
    if (!isKnown) throw std::runtime_error(file.filename().string() + " knows no '" + name + "'");
}

std::vector<std::string> NamesOfNoises(const std::filesystem::path& file) {
    std::vector<std::string> names;
    ReadWords(file, [&](const std::vector<std::string>& words, const std::string&) { names.push_back(words[0]); });
    return names;
}

std::vector<float> UtterNoise(const std::filesystem::path& file, const std::string& name, const std::string& timbre,
                              float pitch, int rate) {
    constexpr float kStepSeconds = 0.05f;
    std::vector<SoundLayer> instrument;
    UseRow(file.parent_path() / "timbres.txt", timbre,
           [&](const auto& words) { instrument = ReadSoundLayers(words); });
    std::vector<float> sound;
    UseRow(file, name, [&](const auto& words) {
        sound = PlaySteps(instrument, words, kStepSeconds * std::pow(pitch, -0.4f), pitch, rate);
    });
    return sound;
}
