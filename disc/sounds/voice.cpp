/*
 * Turns a line of text into samples and the movement of a mouth. The text is cut at its marks, and
 * flite works out each sentence, whose pitch is rewritten before the wave is made from it. The
 * sentences are then resampled to the wanted rate and mouth size, trimmed and joined, while the
 * ends of their sounds are moved to the same clock. From these ends comes the opening of the
 * mouth, and filters and echoes colour the whole line last. Finished lines are kept by their text,
 * speaker, dictionary and rate, so the same request is computed once.
 */
#include "sounds/voice.h"

#include <flite/flite.h>
extern "C" {
#include <flite/cst_cg.h>

cst_voice* register_cmu_us_awb(const char* folder);
cst_voice* register_cmu_us_rms(const char* folder);
cst_voice* register_cmu_us_slt(const char* folder);
}

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <stdexcept>
#include <string_view>
#include <tuple>

#include "bMaths/pi.h"
#include "packing/sources.h"
#include "sounds/synth.h"

// ---- Flite

namespace {

// Has no beginning of its own: it starts where the one before it in the list ends, so the order
// matters. The mouth goes from 0, shut, to 255.
struct Sound {
    float end;  // seconds
    uint8_t mouth;
};

// Still in flite's rate and at the stretched pace; Append brings samples and ends to the line's.
struct Sentence {
    int rate;
    std::vector<float> samples;
    std::vector<Sound> sounds;
};

template <class Record, void (*free)(Record*)>
struct Deleter {
    void operator()(Record* record) const { free(record); }
};
template <class Record, void (*free)(Record*)>
using Owned = std::unique_ptr<Record, Deleter<Record, free>>;

}  // namespace

// Expects flite's names in small letters, without a stress mark. An unknown name shuts the mouth
// rather than failing.
static uint8_t MouthAt(std::string_view sound) {
    static const std::map<std::string_view, uint8_t> open = {
        {"aa", 255}, {"ae", 230}, {"ah", 190}, {"ax", 120}, {"ao", 200}, {"aw", 230}, {"ay", 230}, {"eh", 180},
        {"er", 120}, {"ey", 160}, {"ih", 120}, {"iy", 100}, {"ow", 170}, {"oy", 180}, {"uh", 110}, {"uw", 70},
        {"l", 90},   {"r", 80},   {"w", 40},   {"y", 70},   {"hh", 110}, {"n", 40},   {"ng", 60},  {"f", 20},
        {"v", 20},   {"th", 50},  {"dh", 50},  {"s", 40},   {"z", 40},   {"sh", 50},  {"zh", 50},  {"t", 30},
        {"d", 30},   {"k", 50},   {"g", 50},   {"ch", 40},  {"jh", 40}};
    const auto found = open.find(sound);
    return found == open.end() ? 0 : found->second;  // m, b, p and pauses
}

static int StopAtOnce(const cst_wave*, int, int, int, cst_audio_streaming_info*) { return CST_AUDIO_STREAM_STOP; }

static cst_voice* FindVoice(const std::string& name) {
    // Built at the first call and kept until the program ends. Flite is set up before any voice is
    // registered.
    static const std::map<std::string, cst_voice*> voices = [] {
        flite_init();
        std::map<std::string, cst_voice*> all = {{"awb", register_cmu_us_awb(nullptr)},
                                                 {"rms", register_cmu_us_rms(nullptr)},
                                                 {"slt", register_cmu_us_slt(nullptr)}};
        for (const auto& [name, voice] : all) {
            // The sound comes later, with a melody of our own.
            cst_audio_streaming_info* const stream = new_audio_streaming_info();
            stream->min_buffsize = 1;
            // Ends flite's own synthesis at its first piece of sound. Say needs only the tracks
            // from it and makes the wave itself.
            stream->asc = StopAtOnce;
            feat_set(voice->features, "streaming_info", audio_streaming_info_val(stream));
        }
        return all;
    }();
    const auto found = voices.find(name);
    if (found == voices.end()) throw std::runtime_error("there is no voice '" + name + "'");
    return found->second;
}

// Brings the voice to the speaker's pitch and melody. A shout is higher, and a question rises at its end.
static void Sing(cst_track& track, const Speaker& speaker, char mark) {
    constexpr float kShout = 1.08f, kQuestion = 0.35f, kQuestionSeconds = 0.3f, kFramesPerSecond = 200;
    // The first number of each frame is its pitch in Hz.
    const std::span frames(track.frames, size_t(track.num_frames));
    float sum = 0, count = 0;
    size_t last = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        if (frames[i][0] <= 0) continue;  // no voice, but breath
        // Pitch is heard in ratios, so the mean is taken of logarithms: 100 and 400 Hz have their
        // middle at 200.
        sum += std::log(frames[i][0]);
        ++count;
        last = i;
    }
    // A sentence without any voiced frame has no mean to divide by and stays as it is.
    if (count == 0) return;
    const float mean = std::exp(sum / count);
    for (size_t i = 0; i <= last; ++i) {
        float& hertz = frames[i][0];
        if (hertz <= 0) continue;
        // Append later raises everything by size, so it is divided out here: for a pitch of 240
        // and a size of 1.2 the voice sings around 200. Melody is a power: at 0 each frame has the
        // same pitch, at 2 a tone 1.1 times the mean becomes 1.21 times.
        hertz = speaker.pitch / speaker.size * std::pow(hertz / mean, speaker.melody);
        if (mark == '!') hertz *= kShout;
        // Counted back from the last voiced frame, not from the end of the track, where there may
        // be just breath. The last frame rises by 35%, one 0.15 seconds earlier by 17.5%, one 0.3
        // seconds earlier not at all.
        const float left = float(last - i) / kFramesPerSecond;
        if (mark == '?') hertz *= 1 + kQuestion * std::max(1 - left / kQuestionSeconds, 0.0f);
    }
}

// As a mouth of the voice's own size says it, so much slower that it gets its pace when it is played faster.
static Sentence Say(const std::string& words, char mark, const Speaker& speaker,
                    const std::filesystem::path& lexicon) {
    static std::mutex guard;
    const std::lock_guard lock(guard);
    // Under the lock, since the first call sets up flite. Voices are shared between speakers, so
    // words and stretch are set anew for each sentence.
    cst_voice* const voice = FindVoice(speaker.voice);
    flite_voice_add_lex_addenda(voice, lexicon.c_str());
    // With a size of 1.2 and a pace of 1 it speaks 1.2 times as long, which playing it 1.2 times
    // as fast makes up for.
    feat_set_float(voice->features, "duration_stretch", speaker.size / speaker.pace);
    // SpeakLine has cut off the mark, so a full stop closes the sentence for flite. What ! and ?
    // do to the melody is left to Sing.
    const Owned<cst_utterance, delete_utterance> utterance(flite_synth_text((words + '.').c_str(), voice));
    cst_cg_db* const models = val_cg_db(feat_val(voice->features, "cg_db"));
    // A new track, made from the one in the utterance, so it needs an owner. The breath below is
    // borrowed, and the utterance has to live until the wave is made.
    const Owned<cst_track, delete_track> track(
        mlpg(val_track(utt_feat_val(utterance.get(), "param_track")), models));
    const cst_track* const breath = val_track(utt_feat_val(utterance.get(), "str_track"));
    Sing(*track, speaker, mark);
    std::srand(1);
    // Without a stream here, StopAtOnce isn't asked and the wave is made to its end.
    const Owned<cst_wave, delete_wave> wave(mlsa_resynthesis(track.get(), breath, models, nullptr, 0));

    Sentence sentence = {wave->sample_rate, {}, {}};
    for (int i = 0; i < wave->num_samples; ++i) sentence.samples.push_back(float(wave->samples[i]) / 32768);
    for (const cst_item* sound = relation_head(utt_relation(utterance.get(), "Segment")); sound;
         sound = item_next(sound))
        sentence.sounds.push_back({item_feat_float(sound, "end"), MouthAt(item_name(sound))});
    return sentence;
}

// ---- From sentences to a line

// Plays it so many times as fast.
static std::vector<float> Resample(std::span<const float> in, float speed) {
    // Each new sample is a weighted sum of up to 24 old ones around its place. Beyond the ends of
    // the input there is silence.
    constexpr int kReach = 12;
    const float cut = std::min(1 / speed, 1.0f);  // what the new rate can't hold would come back as other sounds
    std::vector<float> out(size_t(float(in.size()) / speed));
    for (size_t i = 0; i < out.size(); ++i) {
        // A double, because a float would lose the fraction of the place in a long sound.
        const double place = double(i) * speed;
        const int middle = int(place);
        for (int k = std::max(middle - kReach + 1, 0); k <= std::min(middle + kReach, int(in.size()) - 1); ++k) {
            const float away = float(place - k) * kPi, wave = away * cut;
            // At the place itself this would be 0 / 0, whose limit is 1.
            const float sinc = std::abs(wave) < 1e-4f ? 1 : std::sin(wave) / wave;
            // The cosine brings the weights to 0 at 12 samples away, so that the sum doesn't break
            // off sharply. The cut lowers the weights as much as it widens the wave, which keeps
            // the volume.
            out[i] += in[size_t(k)] * sinc * cut * (0.5f + 0.5f * std::cos(away / kReach));
        }
    }
    return out;
}

// Two short echoes, so close that they colour the sound.
static void RingInCan(std::vector<float>& sound, float amount, int rate) {
    for (float seconds : {0.0031f, 0.0047f}) {
        const size_t delay = size_t(seconds * float(rate));
        // Works in place from front to back, so an echo is echoed again, by amount, then its
        // square and so on. It dies away for an amount below 1. The second delay repeats the first
        // one's echoes too.
        for (size_t i = delay; i < sound.size(); ++i) sound[i] += sound[i - delay] * amount;
    }
}

// Puts it behind what was said before, after a breath, and without the silence that it has around it.
static void Append(std::vector<float>& line, std::vector<Sound>& sounds, const Sentence& sentence, float size,
                   int rate) {
    constexpr float kSilence = 0.005f, kBefore = 0.02f, kAfter = 0.03f, kBreath = 0.28f;
    // One pass changes both mouth size and rate: a size of 1.2 from 16000 to 48000 Hz is a speed
    // of 0.4.
    const std::vector<float> sound = Resample(sentence.samples, size * float(sentence.rate) / float(rate));
    const auto isHeard = [](float value) { return std::abs(value) > kSilence; };
    const auto first = std::ranges::find_if(sound, isHeard);
    // The search runs backwards, and base() gives the place just behind the last sample heard.
    const auto last = std::find_if(sound.rbegin(), sound.rend(), isHeard).base();
    // A silent sentence adds neither sound nor breath.
    if (first == sound.end()) return;
    const auto samplesIn = [&](float seconds) { return ptrdiff_t(seconds * float(rate)); };
    // Soft beginnings and ends lie below the limit, so a little more is kept on both sides, but no
    // more than there is.
    const auto begin = first - std::min(samplesIn(kBefore), first - sound.begin());
    const auto end = last + std::min(samplesIn(kAfter), sound.end() - last);

    if (!line.empty()) line.resize(line.size() + size_t(samplesIn(kBreath)));
    const auto secondsOf = [&](ptrdiff_t samples) { return float(samples) / float(rate); };
    const float start = secondsOf(ptrdiff_t(line.size())), skipped = secondsOf(begin - sound.begin());
    // A shut mouth until the sentence starts. Without it, the first sound would reach back over
    // the breath.
    sounds.push_back({start, 0});
    // Ends are divided by size, as the samples were, and moved by the silence cut off in front.
    // Sounds within that silence end at start and so last no time.
    for (const Sound& part : sentence.sounds)
        sounds.push_back({std::max(start + part.end / size - skipped, start), part.mouth});
    line.insert(line.end(), begin, end);
}

// It moves on from one sound to the next while both are heard.
static std::vector<uint8_t> MouthOf(std::span<const Sound> sounds, float seconds) {
    constexpr float kFramesPerSecond = 60, kReach = 0.03f;
    // The last frame isn't filled below and stays 0, so the line ends with a shut mouth.
    std::vector<uint8_t> mouth(size_t(seconds * kFramesPerSecond) + 1);
    for (size_t i = 0; i + 1 < mouth.size(); ++i) {
        const float time = float(i) / kFramesPerSecond;
        float begin = 0, open = 0;
        for (const Sound& sound : sounds) {
            // How long the sound lies within 0.03 seconds of the frame, negative if it doesn't. A
            // frame right between openings of 255 and 40 gets half of each, 147.
            const float shared = std::min(sound.end, time + kReach) - std::max(begin, time - kReach);
            open += std::max(shared, 0.0f) / (2 * kReach) * sound.mouth;
            begin = sound.end;
        }
        mouth[i] = uint8_t(open);
    }
    return mouth;
}

static Spoken SpeakLine(const std::string& text, const Speaker& speaker, const std::filesystem::path& words,
                        int rate) {
    constexpr float kEndSeconds = 0.2f;  // before somebody else speaks
    constexpr char kMarks[] = ".!?";
    Spoken spoken;
    std::vector<Sound> sounds;
    for (size_t begin = 0, end; begin < text.size(); begin = end + 1) {
        // Without a further mark the sentence goes to the end of the text, where text[end] is the
        // closing zero and so no mark. "Hi! Who?" gives "Hi" with ! and " Who" with ?.
        end = std::min(text.find_first_of(kMarks, begin), text.size());
        const std::string sentence = text.substr(begin, end - begin);
        // Skips what has nothing to say, such as the gaps in "...". The cast is needed because
        // isalnum doesn't take negative numbers.
        if (std::ranges::any_of(sentence, [](char letter) { return std::isalnum(uint8_t(letter)); }))
            Append(spoken.sound, sounds, Say(sentence, text[end], speaker, words), speaker.size, rate);
    }
    if (spoken.sound.empty()) throw std::runtime_error("'" + text + "' can't be spoken");
    // Before the mouth is made, so that it covers the pause too. The echoes below also fade into
    // it.
    spoken.sound.resize(spoken.sound.size() + size_t(kEndSeconds * float(rate)));
    spoken.mouth = MouthOf(sounds, float(spoken.sound.size()) / float(rate));

    // One pair of filters for the whole line, so their state runs on across its sentences.
    LowPass above(speaker.above, rate), below(speaker.below, rate);
    for (float& value : spoken.sound) {
        if (speaker.below > 0) value = below(value);
        if (speaker.above > 0) value -= above(value);
    }
    if (speaker.metal > 0) RingInCan(spoken.sound, speaker.metal, rate);
    return spoken;
}

const Spoken& Speak(const std::string& text, const Speaker& speaker, const std::filesystem::path& words, int rate) {
    struct Known {
        std::once_flag once;
        Spoken spoken;
    };
    using Asked = std::tuple<std::string, Speaker, std::string, int>;
    static std::mutex guard;
    static std::map<Asked, Known> all;
    // The key holds the text of the dictionary rather than its path, so an edited file gives a new
    // line. It is read at each call.
    const Asked asked = {text, speaker, ReadText(words), rate};
    // Guards just the map. The entry stays in its place when others are added, and none is
    // removed, so the reference outlasts the lock and can be returned.
    std::unique_lock lock(guard);
    Known& known = all[asked];
    lock.unlock();
    // Whoever asks for the same line meanwhile waits here, while other lines can still be looked
    // up. If speaking throws, the entry stays unspoken and the next call tries again.
    std::call_once(known.once, [&] { known.spoken = SpeakLine(text, speaker, words, rate); });
    return known.spoken;
}
