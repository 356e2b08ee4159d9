/*
 * Finds in text files what is to be said or uttered, and has it turned into sound. For speech,
 * SayLine looks up a line by its name, reads the settings of whoever says it and passes both to
 * Speak; LinesIn lists the lines there are. Noises are rows of steps: UtterNoise reads the timbre
 * as an instrument and then plays the named row with it. The files are read anew at each call.
 */
#include "sounds/speech.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>

#include "packing/kinds.h"
#include "packing/sources.h"
#include "packing/words.h"
#include "sounds/score.h"

static std::vector<std::string> WordsOf(const std::string& line) {
    std::istringstream in(line);
    std::vector<std::string> words;
    // A # ends the line where it begins a word; inside a word it is kept.
    for (std::string word; in >> word && word[0] != '#';) words.push_back(word);
    return words;
}

// ---- People

struct Speech {
    Speaker speaker;
    std::vector<PlayLine> lines;
};

static void ReadSpeaker(Speaker& speaker, const std::vector<std::string>& words) {
    static const std::map<std::string, float Speaker::*> numbers = {
        {"size", &Speaker::size},     {"pitch", &Speaker::pitch}, {"pace", &Speaker::pace},
        {"melody", &Speaker::melody}, {"metal", &Speaker::metal}, {"above", &Speaker::above},
        {"below", &Speaker::below}};
    // Word 0 is "speaker" itself. A key that comes twice keeps its last value.
    for (size_t i = 1; i < words.size(); ++i) {
        const std::vector<std::string> parts = Split(words[i], '=');
        const auto number = numbers.find(parts[0]);
        if (parts.size() == 2 && parts[0] == "voice")
            speaker.voice = parts[1];
        else if (parts.size() == 2 && number != numbers.end())
            speaker.*number->second = ToNumber(parts[1]);
        else
            throw std::runtime_error("'" + words[i] + "' means nothing to a speaker");
    }
}

// "take1..3" is take1, take2 and take3.
static std::vector<std::string> NamesIn(const std::string& word) {
    const size_t dots = word.find("..");
    if (dots == std::string::npos) return {word};
    // In take1..3 the dots are at 5 and the digits begin at 4, which leaves "take" as the stem.
    // The numbers are written without leading zeros, and a range that runs down, such as take3..1,
    // gives no names.
    const size_t digits = word.find_last_not_of("0123456789", dots - 1) + 1;
    std::vector<std::string> names;
    for (int i = ToWholeNumber(word.substr(digits, dots - digits)); i <= ToWholeNumber(word.substr(dots + 2)); ++i)
        names.push_back(word.substr(0, digits) + std::to_string(i));
    return names;
}

static Speech ReadSpeech(const std::filesystem::path& file) {
    Speech speech;
    ReadLines(file, [&](const std::string& line, const std::string& place) {
        // The names end at the first colon; later ones belong to the sentence. Without a colon
        // this is the whole line, as a speaker line needs it.
        const std::vector<std::string> words = WordsOf(line.substr(0, line.find(':')));
        if (words.empty()) return;
        if (words[0] == "speaker") return ReadSpeaker(speech.speaker, words);
        if (line.find(':') == std::string::npos) throw std::runtime_error("'" + words[0] + "' says nothing");
        for (const std::string& word : words)
            for (const std::string& name : NamesIn(word))
                speech.lines.push_back({name, file.stem(), line.substr(line.find(':') + 1), place});
    });
    return speech;
}

std::vector<PlayLine> LinesIn(const std::filesystem::path& file) {
    if (!std::filesystem::is_directory(file)) return ReadSpeech(file).lines;
    std::vector<PlayLine> lines;
    // Files in deeper folders and the cast file are passed over.
    for (const std::filesystem::path& play : TextFiles(file))
        if (play.parent_path() == file && play.filename() != kCastFile)
            for (const PlayLine& line : SpokenLinesOf(play)) lines.push_back(line);
    return lines;
}

// Voices lie beside the plays' folder. A line is named after its play.
const Spoken& SayLine(const std::filesystem::path& file, const std::string& name, int rate) {
    const bool isPlays = std::filesystem::is_directory(file);
    const std::filesystem::path voices = isPlays ? file.parent_path() / "speech" : file.parent_path();
    // In a folder of plays, harbor_12 is looked up in harbor.txt. The cut is at the last _, so the
    // name of a play may contain others.
    const std::vector<PlayLine> lines =
        isPlays ? SpokenLinesOf(file / (name.substr(0, name.rfind('_')) + ".txt")) : ReadSpeech(file).lines;
    // If several lines have the same name, the first one is said.
    const auto line = std::ranges::find(lines, name, &PlayLine::name);
    if (line == lines.end()) throw std::runtime_error("nobody says '" + name + "'");
    // For plays, the voice is in a file named after the line's speaker; otherwise the one file
    // holds both the lines and the voice.
    const Speaker speaker = ReadSpeech(isPlays ? voices / (line->who + ".txt") : file).speaker;
    // A pointer carries the reference out of the lambda. What it refers to must outlive this call,
    // because the caller gets that very object.
    const Spoken* spoken = nullptr;
    ReadingPlace(line->place, [&] { spoken = &Speak(line->sentence, speaker, voices / "words.txt", rate); });
    return *spoken;
}

// ---- Robots

// Uses the words behind the name at the place where they stand.
static void UseRow(const std::filesystem::path& file, const std::string& name,
                   const std::function<void(const std::vector<std::string>& words)>& use) {
    bool isKnown = false;
    ReadWords(file, [&](const std::vector<std::string>& words, const std::string&) {
        if (words[0] != name) return;
        // A name with several rows is used once for each, so in UtterNoise the last one wins.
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
        // At pitch 0.5 a step lasts 0.05 * 0.5^-0.4, about 0.066 seconds; at pitch 2 it is about
        // 0.038. The pitch must be above 0.
        sound = PlaySteps(instrument, words, kStepSeconds * std::pow(pitch, -0.4f), pitch, rate);
    });
    return sound;
}
