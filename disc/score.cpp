/*
 * Turns a written score into two channels of samples that loop without a seam. ReadScore collects
 * instruments, patterns and the order of the song. PlayScore fits the song's length to whole units
 * before anything sounds, because Mix wraps sounds around that length. Notes then go from
 * PlayPattern through PlayStep to Mix::Add, which keeps a dry copy and a weaker one for the room.
 * AddRoom comes last, as its echoes need the finished mix.
 */
#include "score.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>

#include "synth.h"
#include "words.h"

constexpr float kWeakBeat = 0.8f;  // volume of what stands between the beats
constexpr const char* kDrum = "x";

struct Instrument {
    // The defaults are also the list of keys that ReadInstrument accepts.
    std::map<std::string, float> numbers = {{"volume", 1}, {"pan", 0}, {"room", 0.15f}};
    std::vector<SoundLayer> layers;
};

using Pattern = std::map<std::string, std::vector<std::string>>;  // steps by instrument

struct Score {
    float tempo = 120;
    std::map<std::string, Instrument> instruments;
    std::map<std::string, Pattern> patterns;
    std::vector<std::string> song;
};

// ---- Reading

static Instrument ReadInstrument(const std::vector<std::string>& words) {
    Instrument instrument;
    // The first two words are "instrument" and its name. Settings end at the first word that has a
    // colon or isn't a known KEY=NUMBER; from there on, all words go to ReadSoundLayers, a
    // misspelt key too.
    size_t i = 2;
    for (; i < words.size() && words[i].find(':') == std::string::npos; ++i) {
        const std::vector<std::string> parts = Split(words[i], '=');
        const auto number = instrument.numbers.find(parts[0]);
        if (number == instrument.numbers.end() || parts.size() != 2) break;
        number->second = std::stof(parts[1]);
    }
    instrument.layers = ReadSoundLayers({words.begin() + ptrdiff_t(i), words.end()});
    return instrument;
}

// Steps are appended, so two lines of eight make sixteen. The instrument has to stand above the
// pattern, and thanks to this test PlayPattern finds it for every line.
static void AddSteps(const Score& score, Pattern* pattern, const std::vector<std::string>& words) {
    if (!score.instruments.contains(words[0]))
        throw std::runtime_error("the score has no instrument '" + words[0] + "'");
    if (!pattern) throw std::runtime_error("'" + words[0] + "' plays outside a pattern");
    std::vector<std::string>& steps = (*pattern)[words[0]];
    steps.insert(steps.end(), words.begin() + 1, words.end());
}

static Score ReadScore(const std::string& text) {
    Score score;
    // Points into score.patterns. Entries of a map don't move when others are added, so it stays
    // good until the next pattern line.
    Pattern* pattern = nullptr;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream in(line);
        std::vector<std::string> words;
        for (std::string word; in >> word;)
            if (word != "|") words.push_back(word);
        if (words.empty() || words[0][0] == '#') continue;
        // Whatever begins with none of the four keywords has to be an instrument's line. A pattern
        // name used again goes on with that pattern, while a second song line replaces the first.
        if (words[0] == "tempo")
            score.tempo = std::stof(words.at(1));
        else if (words[0] == "instrument")
            score.instruments[words.at(1)] = ReadInstrument(words);
        else if (words[0] == "pattern")
            pattern = &score.patterns[words.at(1)];
        else if (words[0] == "song")
            score.song.assign(words.begin() + 1, words.end());
        else
            AddSteps(score, pattern, words);
    }
    return score;
}

// The longest line sets the length; shorter ones are silent for the rest.
static size_t StepsOf(const Pattern& pattern) {
    size_t steps = 0;
    for (const auto& [name, line] : pattern) steps = std::max(steps, line.size());
    return steps;
}

static const Pattern& FindPattern(const Score& score, const std::string& name) {
    const auto found = score.patterns.find(name);
    if (found == score.patterns.end()) throw std::runtime_error("the score has no pattern '" + name + "'");
    return found->second;
}

// ---- Playing

static float HertzOf(const std::string& note) {
    // A letter's position is its distance from c in half tones, and the blanks are the black keys:
    // d is 2, f is 5, a is 9.
    static const std::string letters = "c d ef g a b";
    const size_t letter = letters.find(note[0]);
    const bool sharp = note.size() == 3 && note[1] == '#';
    // With 1 Hz for a drum, the pitch of a layer, which counts in the note's, stays as it is
    // written.
    if (note == kDrum) return 1;
    // An empty note fails the first test, before back() would be called on it.
    if (letter == std::string::npos || note[0] == ' ' || note.size() != (sharp ? 3u : 2u) || note.back() < '0' ||
        note.back() > '9')
        throw std::runtime_error("'" + note + "' is no note");
    // f#4 is 48 + 5 + 1 = 54, three half tones below a4 at 57, which gives about 370 Hz.
    const int key = (note.back() - '0') * 12 + int(letter) + sharp;
    constexpr int kA4 = 4 * 12 + 9;
    return 440 * std::exp2(float(key - kA4) / 12);
}

// The instruments, and what they send into the room.
struct Mix {
    // length mustn't be 0, as Add takes the remainder by it; PlayScore makes it at least one unit.
    Music dry, room;
    size_t length;
    int rate;

    Mix(size_t samples, int hertz) : length(samples), rate(hertz) {
        for (auto* music : {&dry, &room})
            for (auto& channel : music->channels) channel.resize(length);
    }

    // What sounds beyond the end goes on at the beginning.
    void Add(const Instrument& instrument, double seconds, const Note& note) {
        const std::vector<float> sound = MakeSound(instrument.layers, rate, note);
        const size_t begin = size_t(seconds * rate);
        // Pan -1 to 1 becomes an angle from 0 to a quarter turn. The squares of cosine and sine
        // add up to 1, so a sound is equally strong wherever it sits: in the middle both sides get
        // about 0.71.
        const float angle = (instrument.numbers.at("pan") + 1) * std::numbers::pi_v<float> / 4;
        const float sides[2] = {std::cos(angle), std::sin(angle)};
        const float send = instrument.numbers.at("room");
        for (size_t i = 0; i < sound.size(); ++i)
            for (int side = 0; side < 2; ++side) {
                const float value = sound[i] * sides[side];
                // In a loop of 48000 samples, sample 1500 of a sound that begins at 47000 lands on
                // 500. A sound longer than the loop goes round more than once.
                dry.channels[side][(begin + i) % length] += value;
                room.channels[side][(begin + i) % length] += value * send;
            }
    }
};

// Commas divide the time and pluses share it: "c4,e4+g4" in half a second is c4 for a quarter,
// then the other two together. Drums aren't held.
static void PlayStep(Mix& mix, const Instrument& instrument, const std::string& step, double start, double seconds,
                     float volume) {
    const std::vector<std::string> parts = Split(step, ',');
    seconds /= double(parts.size());
    for (size_t i = 0; i < parts.size(); ++i) {
        const std::vector<std::string> chord = Split(parts[i], '+');
        for (const std::string& note : chord) {
            const float held = note == kDrum ? 0 : float(seconds);
            mix.Add(instrument, start + double(i) * seconds, {HertzOf(note), held, volume});
        }
    }
}

static void PlayPattern(Mix& mix, const Score& score, const Pattern& pattern, double start, double stepSeconds) {
    for (const auto& [name, steps] : pattern) {
        const Instrument& instrument = score.instruments.at(name);
        for (size_t i = 0; i < steps.size(); ++i) {
            // A - that reaches this test has no note before it in the line, or follows a rest, and
            // is silent like one.
            if (steps[i] == "." || steps[i] == "-") continue;
            size_t end = i + 1;
            while (end < steps.size() && steps[end] == "-") ++end;
            // Steps are half beats, so the odd ones fall between the beats. It is counted from the
            // start of the pattern.
            const float volume = instrument.numbers.at("volume") * (i % 2 ? kWeakBeat : 1);
            PlayStep(mix, instrument, steps[i], start + double(i) * stepSeconds, double(end - i) * stepSeconds,
                     volume);
        }
    }
}

// ---- The room

// Gives back what went in some time ago; part of it goes round again.
class Echo {
  public:
    // The delay in samples is the length of the ring: 0.0297 s at 48000 Hz are 1425. It has to be
    // at least one.
    Echo(float seconds, int rate, float feedback) : m_line(size_t(seconds * float(rate))), m_feedback(feedback) {}

    float Comb(float in) {
        const float out = m_line[m_place];
        Put(in + out * m_feedback);
        return out;
    }
    // Changes when frequencies arrive, but not how strong they are. With a feedback of 0.6, a
    // single 1 comes out as -0.6 at once, as 0.64 after one delay, and then ever weaker.
    float AllPass(float in) {
        const float delayed = m_line[m_place];
        const float kept = in + delayed * m_feedback;
        Put(kept);
        return delayed - kept * m_feedback;
    }

  private:
    void Put(float value) {
        m_line[m_place] = value;
        m_place = (m_place + 1) % m_line.size();
    }

    std::vector<float> m_line;
    size_t m_place = 0;
    float m_feedback;
};

// The combs run side by side and are summed; the all-passes follow one after the other and blur
// the echoes. width lengthens every delay of one side, by about 34 samples at 48000 Hz, so that
// the two sides differ.
static void AddRoom(std::vector<float>& out, const std::vector<float>& in, int rate, float width) {
    constexpr float kDamping = 4500;  // Hz
    std::vector<Echo> combs, passes;
    for (float seconds : {0.0297f, 0.0371f, 0.0411f, 0.0437f}) combs.emplace_back(seconds + width, rate, 0.8f);
    for (float seconds : {0.005f, 0.0017f}) passes.emplace_back(seconds + width, rate, 0.6f);
    LowPass damping(kDamping, rate);
    for (int round = 0; round < 2; ++round)  // the first one only fills the room, so that the loop has no beginning
        for (size_t i = 0; i < in.size(); ++i) {
            float value = 0;
            for (Echo& comb : combs) value += comb.Comb(in[i]);
            for (Echo& pass : passes) value = pass.AllPass(value);
            value = damping(value);
            if (round == 1) out[i] += value;
        }
}

Music PlayScore(const std::string& text, int rate, size_t unit) {
    constexpr float kWidth = 0.0007f;  // seconds by which one side is longer
    const Score score = ReadScore(text);
    size_t steps = 0;
    for (const std::string& name : score.song) steps += StepsOf(FindPattern(score, name));
    if (!steps) throw std::runtime_error("the score has no song");
    // A step lasts 30 / tempo seconds, so 64 steps at tempo 120 are 16 s, or 768000 samples at
    // 48000 Hz. With a unit of 50000 that is 15.36 units, rounded to 15.
    const double wanted = double(steps) * 30 / score.tempo * rate;
    const size_t length = std::max<size_t>(size_t(std::lround(wanted / double(unit))), 1) * unit;
    // Taken from the rounded length, so that the steps fill the loop exactly: 750000 / 64 is about
    // 11719 samples instead of 12000.
    const double stepSeconds = double(length) / double(steps) / rate;

    Mix mix(length, rate);
    double start = 0;
    for (const std::string& name : score.song) {
        const Pattern& pattern = FindPattern(score, name);
        PlayPattern(mix, score, pattern, start, stepSeconds);
        start += double(StepsOf(pattern)) * stepSeconds;
    }
    for (int side = 0; side < 2; ++side)
        AddRoom(mix.dry.channels[side], mix.room.channels[side], rate, float(side) * kWidth);
    return mix.dry;
}
