/*
 * Reads a score of instruments, patterns and a song, and plays it into two channels. ReadScore
 * keeps the notes as text, which Player interprets when their pattern comes up, because a note's
 * meaning can depend on the chord at that place. Player works out time, pitch and volume, and Mix
 * renders each note and adds it to a dry, a room and an echo bus. PlayScore first settles the
 * length and the step time, then plays all patterns, and last adds room and echo to the dry bus,
 * which becomes the result. PlaySteps is a small separate path for a row of notes without chords
 * or effects.
 */
#include "sounds/score.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <tuple>

#include "packing/kinds.h"
#include "packing/words.h"
#include "sounds/loudness.h"

// Also the time that one entry of a chords line lasts.
constexpr size_t kBar = 8;         // steps
constexpr float kWeakBeat = 0.8f;  // volume of what stands between the beats
constexpr float kSoftDrum = 0.4f;
constexpr float kDieAway = 3.5f;  // seconds after the last step of what is played once

// The names in numbers are the settings that a score may change; ReadInstrument takes no others.
// Pan goes from -1, left, to 1, right.
struct Instrument {
    std::map<std::string, float> numbers = {{"volume", 1}, {"pan", 0}, {"room", 0.15f}, {"echo", 0}, {"octave", 3}};
    std::vector<SoundLayer> layers;
};

// A word of the score that is read when it is played.
struct Step {
    std::string text, place;
};
using Steps = std::vector<Step>;

struct Pattern {
    std::map<std::string, Steps> lines;  // by instrument
    Steps chords;
};

// Mix remembers instruments by their address, so the instruments must not change or move while the
// score is played.
struct Score {
    float tempo = 120, swing = 0;
    bool loops = true;
    int transpose = 0;
    std::array<bool, 12> flat = {};
    std::map<std::string, Instrument> instruments;
    std::map<std::string, Pattern> patterns;
    Steps song;
};

// ---- Notes

// Semitones above c0. Chords have the root's name without an octave.
static int KeyOf(const std::string& note, size_t* end) {
    // The place of a letter is its semitone, with blanks for the keys between: e is at 4, f at 5,
    // b at 11. A blank must therefore be refused as a note.
    static const std::string letters = "c d ef g a b";
    const size_t letter = note.empty() || note[0] == ' ' ? std::string::npos : letters.find(note[0]);
    if (letter == std::string::npos) throw std::runtime_error("'" + note + "' is no note");
    const bool sharp = note.size() > 1 && note[1] == '#';
    *end = sharp ? 2 : 1;
    return int(letter) + sharp;
}

// Wants exactly one digit after the name: a4 is 9 + 4 * 12 = 57, and c0 is 0.
static int ReadNote(const std::string& note) {
    size_t end = 0;
    const int key = KeyOf(note, &end);
    if (note.size() != end + 1 || note[end] < '0' || note[end] > '9')
        throw std::runtime_error("'" + note + "' is no note");
    return key + (note[end] - '0') * 12;
}

static float HertzOf(int key) {
    constexpr int kA4 = 4 * 12 + 9;
    return 440 * std::exp2(float(key - kA4) / 12);
}

// ReadChord's table gives at least two tones for every kind, and StepOfChord relies on that. The
// chord "5" has its fifth twice for this reason.
struct Chord {
    int root;
    std::vector<int> tones;  // semitones above it: third, fifth, and often a seventh
};

static Chord ReadChord(const std::string& name) {
    static const std::map<std::string, std::vector<int>> kinds = {
        {"", {4, 7}},         {"m", {3, 7}},      {"7", {4, 7, 10}},    {"m7", {3, 7, 10}},
        {"maj7", {4, 7, 11}}, {"6", {4, 7, 9}},   {"m6", {3, 7, 9}},    {"sus", {5, 7}},
        {"7sus", {5, 7, 10}}, {"dim", {3, 6, 9}}, {"add9", {4, 7, 14}}, {"5", {7, 7}}};
    size_t end = 0;
    const int root = KeyOf(name, &end);
    const auto kind = kinds.find(name.substr(end));
    if (kind == kinds.end()) throw std::runtime_error("'" + name + "' is no chord");
    return {root, kind->second};
}

// 1 is the root, 8 the octave; the third, fifth and seventh are the chord's.
static int StepOfChord(const Chord& chord, int number) {
    // Number 10 in a major chord is an octave, 12, and the third, 4, so 16 semitones. In a chord
    // of two tones, 7 gives the octave of the root.
    const int octave = (number - 1) / 7 * 12;
    switch ((number - 1) % 7) {
        case 0: return octave;
        case 1: return octave + 2;
        case 2: return octave + chord.tones[0];
        case 3: return octave + 5;
        case 4: return octave + chord.tones[1];
        case 5: return octave + 9;
        default: return octave + (chord.tones.size() > 2 ? chord.tones[2] : 12);
    }
}

// ---- Reading

static void ReadInstrument(Score& score, const std::vector<std::string>& words) {
    Instrument instrument;
    size_t i = 2;
    // Starts as a copy of an instrument read earlier, so the words that follow need to name just
    // what differs.
    if (i < words.size() && score.instruments.contains(words[i])) instrument = score.instruments.at(words[i++]);
    for (; i < words.size() && words[i].find(':') == std::string::npos; ++i) {
        // The first word that is no known setting ends the settings; from there on the words are
        // layers.
        const std::vector<std::string> parts = Split(words[i], '=');
        const auto number = instrument.numbers.find(parts[0]);
        if (number == instrument.numbers.end() || parts.size() != 2) break;
        number->second = ToNumber(parts[1]);
    }
    // Copied layers stay if no words are left. Otherwise the new layers replace all of them.
    if (i < words.size() || instrument.layers.empty())
        instrument.layers = ReadSoundLayers({words.begin() + ptrdiff_t(i), words.end()});
    score.instruments[words.at(1)] = instrument;
}

static void ReadScore(Score& score, const std::filesystem::path& file) {
    // Belongs to this file alone: after a "use" line, the lines go on filling the pattern that was
    // open here. The pointer stays valid when patterns are added, since a map does not move its
    // entries.
    Pattern* pattern = nullptr;
    ReadLines(file, [&](const std::string& line, const std::string& place) {
        std::istringstream in(line);
        std::vector<std::string> words;
        // Bar lines are there for the reader and take up no step.
        for (std::string word; in >> word;)
            if (word != "|") words.push_back(word);
        if (words.empty() || words[0][0] == '#') return;
        // Appends, so an instrument's part can be spread over several lines of a pattern.
        const auto addTo = [&](Steps& steps) {
            for (size_t i = 1; i < words.size(); ++i) steps.push_back({words[i], place});
        };
        if (words[0] == "tempo") {
            score.tempo = ToNumber(words.at(1));
        } else if (words[0] == "swing") {
            score.swing = ToNumber(words.at(1));
        } else if (words[0] == "once") {
            score.loops = false;
        } else if (words[0] == "transpose") {
            score.transpose = ToWholeNumber(words.at(1));
        } else if (words[0] == "flat") {
            // Marks the note in every octave: "flat b e" lowers each b and e, at 11 and 4.
            for (size_t i = 1, end; i < words.size(); ++i) score.flat[size_t(KeyOf(words[i], &end)) % 12] = true;
        } else if (words[0] == "use") {
            // Reads into the same score, so later lines of this file can replace instruments,
            // tempo or song of the other one.
            ReadScore(score, file.parent_path() / words.at(1));
        } else if (words[0] == "instrument") {
            ReadInstrument(score, words);
        } else if (words[0] == "pattern") {
            pattern = &score.patterns[words.at(1)];
        } else if (words[0] == "song") {
            // A later song replaces an earlier one instead of continuing it.
            score.song.clear();
            addTo(score.song);
        } else if (!pattern) {
            throw std::runtime_error("'" + words[0] + "' plays outside a pattern");
        } else {
            // Any other word counts as an instrument. Whether there is one of that name shows when
            // the pattern is played.
            addTo(words[0] == "chords" ? pattern->chords : pattern->lines[words[0]]);
        }
    });
}

// The longest part decides, and shorter ones are repeated to fill it. Two chords and a line of 12
// steps make 16 steps.
static size_t StepsOf(const Pattern& pattern) {
    size_t steps = pattern.chords.size() * kBar;
    for (const auto& [name, line] : pattern.lines) steps = std::max(steps, line.size());
    return steps;
}

static const Pattern& FindPattern(const Score& score, const Step& name) {
    const auto found = score.patterns.find(name.text);
    if (found == score.patterns.end())
        throw SourceError(name.place + ": the score has no pattern '" + name.text + "'");
    return found->second;
}

static const Instrument& FindInstrument(const Score& score, const std::string& name) {
    const auto found = score.instruments.find(name);
    if (found == score.instruments.end()) throw std::runtime_error("the score has no instrument '" + name + "'");
    return found->second;
}

// ---- The mixing desk

using Stereo = std::array<std::vector<float>, 2>;

// All buses have the same length. The effects are later added into dry, so it holds the finished
// sound at the end.
struct Mix {
    Stereo dry, room, echo;
    size_t length;
    int rate;
    bool loops;
    // Kept without volume and pan, which are applied while mixing. A repeated note is thus
    // rendered once, whatever its accent.
    std::map<std::tuple<const Instrument*, float, float, float>, std::vector<float>> notes;  // played before
    std::map<const Instrument*, float> gains;

    Mix(size_t samples, int hertz, bool isLoop) : length(samples), rate(hertz), loops(isLoop) {
        for (Stereo* bus : {&dry, &room, &echo})
            for (std::vector<float>& channel : *bus) channel.resize(length);
    }

    // What sounds beyond the end of a loop goes on at the beginning.
    void Add(const Instrument& instrument, double seconds, const Note& note, float volume) {
        volume *= GainOf(instrument);
        std::vector<float>& sound = notes[{&instrument, note.pitch, note.time, note.glide}];
        if (sound.empty()) sound = MakeSound(instrument.layers, rate, note);
        // A start before zero is moved to zero, as the cast cannot take negative values.
        const size_t begin = size_t(std::max(seconds, 0.0) * rate);
        // The squares of the two sides add up to 1, so a sound keeps its power wherever it stands.
        // In the middle each side gets 0.707.
        const float angle = (instrument.numbers.at("pan") + 1) * std::numbers::pi_v<float> / 4;
        const float sides[2] = {std::cos(angle) * volume, std::sin(angle) * volume};
        const float toRoom = instrument.numbers.at("room"), toEcho = instrument.numbers.at("echo");
        for (size_t side = 0; side < 2; ++side)
            for (size_t i = 0, place = begin % length; i < sound.size(); ++i) {
                const float value = sound[i] * sides[side];
                dry[side][place] += value;
                room[side][place] += value * toRoom;
                echo[side][place] += value * toEcho;
                // In a loop a long sound may go round several times; in a piece played once it is
                // cut off at the end.
                if (++place < length) continue;
                if (!loops) break;
                place = 0;
            }
    }

    // Makes all instruments equally loud, so that only their volumes count.
    float GainOf(const Instrument& instrument) {
        const auto [gain, isMissing] = gains.try_emplace(&instrument, 1.0f);
        // Measured the first time an instrument plays. A drum is measured as it is, anything else
        // on a c4 of 0.4 seconds, because drums are played without a pitch. Needs at least one
        // layer.
        if (isMissing) {
            constexpr float kLoudness = -20;
            const bool isDrum = instrument.layers[0].from > 20 || instrument.layers[0].wave == Wave::NOISE;
            std::vector<float> sound =
                MakeSound(instrument.layers, rate, isDrum ? Note{} : Note{HertzOf(48), 0.4f});
            gain->second = std::pow(10.0f, (kLoudness - LoudnessOf({&sound, 1}, rate)) / 20);
        }
        return gain->second;
    }
};

// Gives back what went in some time ago; part of it goes round again.
class Delay {
  public:
    // At least one sample long, or there would be nothing to read and no size to wrap the place
    // by.
    Delay(float seconds, int rate, float feedback)
        : m_line(std::max(size_t(seconds * float(rate)), size_t{1})), m_feedback(feedback) {}

    // A single 1 with a feedback of 0.8 comes back as 1, 0.8, 0.64 and so on, one delay apart.
    float Comb(float in) {
        const float out = m_line[m_place];
        Put(in + out * m_feedback);
        return out;
    }
    // Feeding the kept value both back and forward smears the sound in time but leaves the
    // strength of each tone as it was.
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

// The first round only fills the room, so that a loop has no beginning.
template <class Effect>
static void AddEffect(std::vector<float>& out, const std::vector<float>& in, bool loops, Effect effect) {
    // The effects given here hold references to their delays and filters, so what this round
    // leaves in them is still there for the next.
    if (loops)
        for (float value : in) effect(value);
    for (size_t i = 0; i < in.size(); ++i) out[i] += effect(in[i]);
}

static void AddRoom(std::vector<float>& out, const std::vector<float>& in, bool loops, int rate, float width) {
    constexpr float kDamping = 6500;  // Hz
    std::vector<Delay> combs, passes;
    // The four delays differ so that their repeats seldom fall together and blur into a room. The
    // width makes them differ between the two sides as well.
    for (float seconds : {0.0297f, 0.0371f, 0.0411f, 0.0437f}) combs.emplace_back(seconds + width, rate, 0.8f);
    for (float seconds : {0.005f, 0.0017f}) passes.emplace_back(seconds + width, rate, 0.6f);
    LowPass damping(kDamping, rate);
    AddEffect(out, in, loops, [&](float in) {
        float value = 0;
        for (Delay& comb : combs) value += comb.Comb(in);
        for (Delay& pass : passes) value = pass.AllPass(value);
        return damping(value);
    });
}

static void AddEcho(std::vector<float>& out, const std::vector<float>& in, bool loops, int rate, float seconds) {
    // Each repeat has 0.4 of the volume of the one before. The filter lies outside the feedback,
    // so repeats do not get duller and duller.
    Delay delay(seconds, rate, 0.4f);
    LowPass damping(3500, rate);
    AddEffect(out, in, loops, [&](float in) { return damping(delay.Comb(in)); });
}

// ---- Playing

class Player {
  public:
    // Keeps references, so the score and the mix must outlive the player.
    Player(const Score& score, Mix& mix, double stepSeconds)
        : m_score(score), m_mix(mix), m_stepSeconds(stepSeconds) {}

    void Play(const Pattern& pattern) {
        const size_t steps = StepsOf(pattern);
        for (const auto& [name, line] : pattern.lines) {
            if (line.empty()) continue;
            // The line's place is given here because FindInstrument throws an error without one.
            ReadingPlace(line[0].place, [&] { PlayLine(FindInstrument(m_score, name), line, pattern, steps); });
        }
        // Patterns follow each other in the order of the calls; this is where the next one begins.
        m_start += steps;
    }

  private:
    void PlayLine(const Instrument& instrument, const Steps& line, const Pattern& pattern, size_t steps) {
        // A short line starts over until the pattern is full. Held steps run on across that seam
        // but not into the next pattern: in "- - c4 -" the first c4 lasts 4 steps if the line is
        // repeated.
        for (size_t i = 0; i < steps; ++i) {
            const Step& step = line[i % line.size()];
            // A "-" reached here follows no note, so it is silent like a dot.
            if (step.text == "." || step.text == "-") continue;
            size_t end = i + 1;
            while (end < steps && line[end % line.size()].text == "-") ++end;
            ReadingPlace(step.place, [&] { PlayStep(instrument, step.text, pattern, i, end - i); });
        }
    }

    void PlayStep(const Instrument& instrument, const std::string& step, const Pattern& pattern, size_t place,
                  size_t count) {
        const std::vector<std::string> parts = Split(step, ',');
        const double late = place % 2 ? m_score.swing : 0;
        // Swing delays every second step, so a note that starts late but ends on an even step must
        // be shorter. With a swing of 0.3, one step from an odd place lasts 0.7 steps, while two
        // steps keep their full length and end late as well.
        const double length = (double(count) - (count % 2 ? late : 0)) * m_stepSeconds / double(parts.size());
        const double begin = (double(m_start + place) + late) * m_stepSeconds;
        const float accent = place % 2 ? kWeakBeat : 1;
        // Commas divide the time and plus signs sound together: "c4+e4,g4" plays c4 and e4 in the
        // first half and g4 in the second.
        for (size_t i = 0; i < parts.size(); ++i)
            for (const std::string& note : Split(parts[i], '+')) {
                // Nobody plays quite evenly.
                const double start = begin + double(i) * length + 0.003 * Noise(&m_seed);
                const float volume = instrument.numbers.at("volume") * accent * (1 + 0.06f * Noise(&m_seed));
                PlayNote(instrument, note, ChordAt(pattern, place), start, float(length), volume);
            }
    }

    void PlayNote(const Instrument& instrument, const std::string& note, const Chord& chord, double start,
                  float seconds, float volume) {
        // Keys go through Tune here, so the notes of chords are flattened and transposed like
        // written ones. The glide of 1 keeps the pitch steady.
        const auto play = [&](int key, float share) {
            m_mix.Add(instrument, start, {HertzOf(Tune(key)), seconds, 1}, volume * share);
        };
        const int octave = int(instrument.numbers.at("octave")) * 12;
        // Drums ignore pitch, chord and length, and sound as their layers make them.
        if (note == "x" || note == "o") {
            m_mix.Add(instrument, start, {}, note == "x" ? volume : volume * kSoftDrum);
        } else if (note == "all") {
            // Volumes of separate notes add up by power, so three notes get 0.577 each and four
            // get 0.5.
            const float share = 1 / std::sqrt(float(chord.tones.size() + 1));
            play(octave + chord.root, share);
            // Folded into one octave, so some tones lie below the root: in an a major chord, 9 + 4
            // = 13 becomes 1, a c#. This keeps chords close together as they change.
            for (int tone : chord.tones) play(octave + (chord.root + tone) % 12, share);
        } else if (note[0] >= '1' && note[0] <= '9') {
            play(octave + chord.root + StepOfChord(chord, ToWholeNumber(note)), 1);
        } else if (const size_t glide = note.find('>'); glide != std::string::npos) {
            // Both ends are tuned before the ratio is taken, so flats and transposing apply to
            // each. From c4 to g4 the pitch rises by a factor of about 1.498.
            const int from = Tune(ReadNote(note.substr(0, glide))), to = Tune(ReadNote(note.substr(glide + 1)));
            m_mix.Add(instrument, start, {HertzOf(from), seconds, HertzOf(to) / HertzOf(from)}, volume);
        } else {
            play(ReadNote(note), 1);
        }
    }

    // Flats are looked up by the written key, before transposing. With b flat and a transpose of
    // 2, b4 goes from 59 to 58 and then to 60.
    int Tune(int key) const { return key - m_score.flat[size_t(key) % 12] + m_score.transpose; }

    static Chord ChordAt(const Pattern& pattern, size_t place) {
        // Without chords, numbers and "all" refer to c major.
        if (pattern.chords.empty()) return {0, {4, 7}};
        const Step& step = pattern.chords[place / kBar % pattern.chords.size()];
        const std::vector<std::string> bar = Split(step.text, ',');
        Chord chord = {};
        // Chords joined by commas share the bar: two get 4 steps each, three get 3, 3 and 2.
        ReadingPlace(step.place, [&] { chord = ReadChord(bar[place % kBar * bar.size() / kBar]); });
        return chord;
    }

    const Score& m_score;
    Mix& m_mix;
    double m_stepSeconds;
    size_t m_start = 0;
    uint32_t m_seed = 1;
};

// The song's patterns in their order, again and again; the last one always ends it.
static Steps FitSong(const Score& score, double steps) {
    Steps song;
    const Step& last = score.song.back();
    // Counted first, so that room for the ending is kept whatever comes before it.
    const double ending = double(StepsOf(FindPattern(score, last)));
    double length = ending;
    for (size_t i = 0;; ++i) {
        // Goes round all patterns but the last. A song of one pattern repeats that one.
        const Step& name = score.song[i % std::max<size_t>(score.song.size() - 1, 1)];
        const double more = double(StepsOf(FindPattern(score, name)));
        // Takes a pattern if at least half of it still fits. With patterns of 32 steps and 100
        // wanted, three are played, 96 steps. An empty pattern also stops the loop, which
        // otherwise might not end.
        if (more <= 0 || length + more / 2 > steps) break;
        song.push_back(name);
        length += more;
    }
    song.push_back(last);
    return song;
}

Music PlayScore(const std::filesystem::path& file, int rate, const MusicLength& wanted) {
    constexpr float kWidth = 0.0007f;       // seconds by which one side of the room is longer
    constexpr float kEchoSteps[] = {3, 4};  // on the left and on the right
    Score score;
    ReadScore(score, file);
    if (score.song.empty()) throw std::runtime_error("the score has no song");
    // A wanted length in seconds turns looping off, whatever the score says.
    const bool loops = score.loops && wanted.seconds == 0;
    // A step is half a beat: at a tempo of 120 it lasts 0.25 seconds.
    double stepSeconds = 30 / score.tempo;
    if (wanted.seconds > 0) score.song = FitSong(score, (wanted.seconds - kDieAway) / stepSeconds);

    size_t steps = 0;
    for (const Step& name : score.song) steps += StepsOf(FindPattern(score, name));
    // Also keeps the divisions by steps below from dividing by zero.
    if (!steps) throw std::runtime_error("the score has no song");
    size_t length = size_t(std::lround(double(steps) * stepSeconds * rate));
    if (loops) {
        // Rounds to the nearest multiple of the unit, but at least one: with a unit of 30000,
        // 100000 samples become 90000. The step time then changes a little, so that the song fills
        // the loop exactly.
        length = std::max<size_t>((length + wanted.unit / 2) / wanted.unit, 1) * wanted.unit;
        stepSeconds = double(length) / double(steps) / rate;
    } else if (wanted.seconds > 0) {
        length = size_t(std::lround(double(wanted.seconds) * rate));
        // Stretches the fitted song so that it ends 3.5 seconds early and can die away. Short
        // pieces keep half their time for playing: 20 seconds leave 16.5, and 5 seconds leave 2.5.
        stepSeconds = std::max(wanted.seconds - kDieAway, wanted.seconds / 2) / double(steps);
    } else {
        length += size_t(kDieAway * float(rate));
    }

    Mix mix(length, rate, loops);
    Player player(score, mix, stepSeconds);
    // Every pattern must be in the mix before the effects run, since these read the whole room and
    // echo buses.
    for (const Step& name : score.song) player.Play(FindPattern(score, name));
    for (size_t side = 0; side < 2; ++side) {
        AddRoom(mix.dry[side], mix.room[side], loops, rate, float(side) * kWidth);
        AddEcho(mix.dry[side], mix.echo[side], loops, rate, float(kEchoSteps[side] * stepSeconds));
        if (loops) continue;
        const size_t fade = size_t(rate);  // what is left of the room at the end
        // Counts from the end backwards; the very last sample becomes zero.
        for (size_t i = 0; i < fade && i < length; ++i) mix.dry[side][length - 1 - i] *= float(i) / float(fade);
    }
    return {mix.dry, loops};
}

// Adds up notes at an even pace, with pitch as a factor on their frequency. The result can be
// longer than the steps.
std::vector<float> PlaySteps(std::span<const SoundLayer> instrument, std::span<const std::string> steps,
                             float stepSeconds, float pitch, int rate) {
    std::vector<float> sound(size_t(float(steps.size()) * stepSeconds * float(rate)));
    for (size_t i = 0; i < steps.size(); ++i) {
        if (steps[i] == "." || steps[i] == "-") continue;
        size_t end = i + 1;
        while (end < steps.size() && steps[end] == "-") ++end;
        // A note without ">" is both first and last here, which makes its glide 1.
        const std::vector<std::string> way = Split(steps[i], '>');
        const float from = HertzOf(ReadNote(way[0])), to = HertzOf(ReadNote(way.back()));
        const std::vector<float> note =
            MakeSound(instrument, rate, {from * pitch, float(end - i) * stepSeconds, to / from});
        const size_t begin = size_t(float(i) * stepSeconds * float(rate));
        // Makes room for a note that rings on after the last step.
        sound.resize(std::max(sound.size(), begin + note.size()));
        for (size_t k = 0; k < note.size(); ++k) sound[begin + k] += note[k];
    }
    return sound;
}
