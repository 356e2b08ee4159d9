/*
 * Turns the description of a sound in words into samples. Each word becomes one layer, and a
 * variant multiplies the numbers of its layers by small random factors before the sound is made. A
 * layer is computed sample by sample, through wave, filters, overdrive and envelope in this order,
 * and added to a buffer of floats that the layers share. That buffer can then become a loop, which
 * has to happen before it is rounded to 16 bits, since the seam is mixed in floats. The randomness
 * comes from seeds that are handed along, so equal input gives equal sound.
 */
#include "sounds/synth.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>
#include <stdexcept>

#include "packing/words.h"

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// ---- Words

static Wave FindWave(const std::string& name) {
    static const std::map<std::string, Wave> waves = {{"sine", Wave::SINE},     {"triangle", Wave::TRIANGLE},
                                                      {"saw", Wave::SAW},       {"square", Wave::SQUARE},
                                                      {"string", Wave::STRING}, {"noise", Wave::NOISE}};
    const auto found = waves.find(name);
    if (found == waves.end()) throw std::runtime_error("there is no wave '" + name + "'");
    return found->second;
}

// Hands out the field itself through a pointer to member, so that ReadLayer can assign to it. A
// new key needs a float field, as even the count of voices is one.
static float& FindNumber(SoundLayer& layer, const std::string& key) {
    static const std::map<std::string, float SoundLayer::*> numbers = {
        {"at", &SoundLayer::at},           {"time", &SoundLayer::time},       {"attack", &SoundLayer::attack},
        {"decay", &SoundLayer::decay},     {"release", &SoundLayer::release}, {"volume", &SoundLayer::volume},
        {"below", &SoundLayer::below},     {"above", &SoundLayer::above},     {"tones", &SoundLayer::tones},
        {"dull", &SoundLayer::dull},       {"voices", &SoundLayer::voices},   {"spread", &SoundLayer::spread},
        {"vibrato", &SoundLayer::vibrato}, {"bell", &SoundLayer::bell},       {"ring", &SoundLayer::ring},
        {"drive", &SoundLayer::drive}};
    const auto found = numbers.find(key);
    if (found == numbers.end()) throw std::runtime_error("'" + key + "' means nothing to a sound");
    return layer.*found->second;
}

// "saw:440..220:decay=0.5" gives a saw with from 440, to 220 and decay 0.5. Parts may come in any
// order after the wave, and of two that set the same number the later one wins.
static SoundLayer ReadLayer(const std::string& word) {
    const std::vector<std::string> parts = Split(word, ':');
    SoundLayer layer;
    layer.wave = FindWave(parts[0]);
    for (size_t i = 1; i < parts.size(); ++i) {
        const size_t equals = parts[i].find('='), range = parts[i].find("..");
        if (equals != std::string::npos) {
            FindNumber(layer, parts[i].substr(0, equals)) = ToNumber(parts[i].substr(equals + 1));
        } else {
            layer.from = ToNumber(parts[i].substr(0, range));
            layer.to = range == std::string::npos ? layer.from : ToNumber(parts[i].substr(range + 2));
        }
    }
    // Written as a negation so that a NaN fails too. AddLayer divides by from and takes a root of
    // the ratio, so both must be above 0. Noise without a pitch passes with the default of 1.
    if (!(layer.from > 0 && layer.to > 0)) throw std::runtime_error("'" + word + "' has no pitch");
    return layer;
}

std::vector<SoundLayer> ReadSoundLayers(std::span<const std::string> words) {
    std::vector<SoundLayer> layers;
    for (const std::string& word : words) layers.push_back(ReadLayer(word));
    if (layers.empty()) throw std::runtime_error("a sound needs a layer");
    return layers;
}

// Everything is multiplied, so what is 0, such as a filter that is off, stays off. The order of
// the draws is part of the result: one more draw in between changes each number after it, for
// every seed.
void Vary(std::span<SoundLayer> layers, uint32_t seed) {
    for (int i = 0; i < 8; ++i) Noise(&seed);  // neighbouring seeds begin alike
    // One factor from 0.94 to 1.06 for all layers keeps them nearly in tune with each other; each
    // adds at most 2% of its own. From and to share it, so a glide keeps its interval.
    const float size = 1 + 0.06f * Noise(&seed);
    for (SoundLayer& layer : layers) {
        const auto change = [&](float& number, float share) { number *= 1 + share * Noise(&seed); };
        const float pitch = size * (1 + 0.02f * Noise(&seed));
        layer.from *= pitch;
        layer.to *= pitch;
        change(layer.at, 0.1f);
        change(layer.time, 0.12f);
        change(layer.decay, 0.12f);
        change(layer.volume, 0.15f);
        change(layer.below, 0.1f);
        change(layer.above, 0.1f);
    }
}

// ---- Waves

void LowPass::Set(float hertz, int rate) { m_share = 1 - std::exp(-kTurn * hertz / float(rate)); }

// Two equal filters in a row, each moving by a share of its distance to the input. Their state
// lasts from call to call, so each signal needs its own object, while Set can move the limit in
// the middle of a sound.
float LowPass::operator()(float in) {
    m_first += (in - m_first) * m_share;
    m_second += (m_first - m_second) * m_share;
    return m_second;
}

// Rounds off a jump of the wave at phase 0, which would otherwise ring with frequencies that don't belong to it.
static float Rounding(float phase, float step) {
    // Falls from 0 a step before the jump's far side to meet it halfway: at phase 0 this is -1, so
    // the saw gives -1 + 1 = 0, and just below phase 1 it is 1, so the saw gives 1 - 1 = 0. With a
    // step of 0.1, phase 0.05 gives -0.25, and the saw -0.65 instead of -0.9.
    if (phase < step) return 2 * phase / step - phase / step * phase / step - 1;
    if (phase > 1 - step) return (phase - 1) / step * ((phase - 1) / step + 2) + 1;
    return 0;
}

static float SawAt(float phase, float step) { return 2 * phase - 1 - Rounding(phase, step); }

// The product wraps around at 32 bits, as unsigned numbers may. The seed is the whole state, so
// who shares a seed shares one row of numbers.
float Noise(uint32_t* seed) {
    *seed = *seed * 1664525 + 1013904223;
    return float(int32_t(*seed)) / 2147483648.0f;
}

// The phase runs from 0 to 1, by a step each sample.
static float WaveAt(Wave wave, float phase, float step, uint32_t* seed) {
    switch (wave) {
        case Wave::SINE: return std::sin(phase * kTurn);
        case Wave::TRIANGLE: return 1 - 4 * std::abs(phase - 0.5f);
        case Wave::SAW: return SawAt(phase, step);
        // Two saws half a turn apart cancel their slopes and leave -1 in the first half and 1 in
        // the second. Both edges are rounded, as each is the jump of one saw.
        case Wave::SQUARE: return SawAt(phase, step) - SawAt(std::fmod(phase + 0.5f, 1.0f), step);
        case Wave::NOISE: return Noise(seed);
        // Strings don't come here: Players::Next returns their sum before it asks for a wave.
        case Wave::STRING: break;
    }
    return 0;
}

// A plucked string: a burst of noise goes round and loses its high tones on the way.
class String {
  public:
    // One round of the line must last one period. At 44100 Hz a tone of 440 Hz takes 100.23
    // samples; the averaging of neighbours delays by half a sample, which leaves 99.73. The line
    // holds 99 of them, and the tuning filter, here with 0.158, delays by the remaining 0.73.
    String(float hertz, int rate, uint32_t seed) {
        constexpr float kFilterDelay = 0.5f;  // samples
        const float length = std::max(float(rate) / hertz - kFilterDelay, 2.0f);
        m_line.resize(size_t(length));
        const float rest = length - std::floor(length);
        m_tuning = (1 - rest) / (1 + rest);
        float before = 0;
        for (float& value : m_line) value = before = before * 0.5f + Noise(&seed) * 0.5f;
        // A constant offset would pass the averaging almost unchanged and linger in the line
        // without being a tone, so it is taken out.
        const float mean = std::accumulate(m_line.begin(), m_line.end(), 0.0f) / float(m_line.size());
        for (float& value : m_line) value = (value - mean) * 2;
    }
    float operator()() {
        const float out = m_line[m_place];
        // The average of two neighbours weakens high tones most. Twice 0.4985 is 0.997, so even
        // the lowest lose a little in each round and the string dies away.
        const float soft = (out + m_before) * 0.4985f;
        m_before = out;
        const float tuned = m_tuning * (soft - m_tunedBefore) + m_softBefore;  // stands between two samples
        m_softBefore = soft;
        m_tunedBefore = tuned;
        m_line[m_place] = tuned;
        m_place = (m_place + 1) % m_line.size();
        return out;
    }

  private:
    std::vector<float> m_line;
    size_t m_place = 0;
    float m_tuning, m_before = 0, m_softBefore = 0, m_tunedBefore = 0;
};

// The lower limit avoids a division by 0 for an attack or release of 0. A negative t gives 0,
// which AddLayer uses for the time before the release.
static float Ramp(float t, float seconds) { return std::clamp(t / std::max(seconds, 1e-4f), 0.0f, 1.0f); }

// Several players of one layer, a little out of tune with each other.
class Players {
  public:
    Players(const SoundLayer& layer, int rate, float pitch, uint32_t seed) : m_layer(layer), m_seed(seed) {
        // Voices are cut to a whole number, at least one. Three with a spread of 12 lie at -6, 0
        // and 6 hundredths of a semitone, 1200 of which make an octave.
        const int count = std::max(int(layer.voices), 1);
        for (int i = 0; i < count; ++i) {
            const float place = count > 1 ? float(i) / float(count - 1) - 0.5f : 0;
            const float tuning = std::exp2(place * layer.spread / 1200);
            // Phases of 0, 0.37, 0.74, 0.11 and so on keep the players from starting as one.
            m_players.push_back({tuning, float(i) * 0.37f - std::floor(float(i) * 0.37f)});
            if (layer.wave == Wave::STRING) m_strings.emplace_back(pitch * tuning, rate, seed + uint32_t(i));
        }
        // Waves out of step add up in power rather than height, so four players get a half each,
        // not a quarter.
        m_share = 1 / std::sqrt(float(count));
    }

    // Step: how far the wave goes with each sample.
    float Next(float step, float brightness) {
        float sum = 0;
        for (String& string : m_strings) sum += string();
        // A string's length is set when it is built, so glide, vibrato and brightness don't reach
        // it.
        if (!m_strings.empty()) return sum * m_share;
        for (Player& player : m_players) {
            float phase = player.phase;
            if (m_layer.bell > 0) {
                // The second wave shifts the phase by up to ring radians, which the division turns
                // into turns. The shift can go below 0, hence the floor, and it isn't stored, so
                // the pitch itself doesn't drift.
                phase += m_layer.ring * brightness * std::sin(player.bell * kTurn) / kTurn;
                phase -= std::floor(phase);
                player.bell = std::fmod(player.bell + step * player.tuning * m_layer.bell, 1.0f);
            }
            sum += WaveAt(m_layer.wave, phase, step * player.tuning, &m_seed);
            player.phase = std::fmod(player.phase + step * player.tuning, 1.0f);
        }
        return sum * m_share;
    }

  private:
    struct Player {
        float tuning, phase, bell = 0;
    };
    // Only a reference, so the layer must outlive the players.
    const SoundLayer& m_layer;
    uint32_t m_seed;
    float m_share;
    std::vector<Player> m_players;
    std::vector<String> m_strings;
};

static void AddLayer(std::vector<float>& sound, const SoundLayer& layer, int rate, const Note& note,
                     uint32_t seed) {
    constexpr float kVibratoHertz = 5.6f, kVibratoDelay = 0.25f;
    constexpr size_t kFilterSteps = 32;  // samples for which the tones stay as they are
    const float held = note.time > 0 ? note.time : layer.time;
    const size_t begin = size_t(layer.at * float(rate));
    const size_t count = size_t((held + layer.release) * float(rate));
    // The buffer only grows, so a short layer doesn't cut off a longer one before it.
    sound.resize(std::max(sound.size(), begin + count));

    LowPass below(layer.below, rate), above(layer.above, rate), tones(1000, rate);
    const float pitch = layer.from * note.pitch;
    Players players(layer, rate, pitch, seed);
    float step = pitch / float(rate), volume = layer.volume, brightness = 1;
    // The factor for one sample, which after the held time has multiplied up to the whole glide:
    // from 440 to 220 Hz in 0.1 seconds at 44100 Hz it is the 4410th root of a half, about
    // 0.99984.
    const float glide = std::pow(layer.to / layer.from * note.glide, 1 / (held * float(rate)));
    const auto fallIn = [&](float seconds) {
        return seconds > 0 ? std::pow(0.1f, 1 / (seconds * float(rate))) : 1;
    };
    const float decay = fallIn(layer.decay), dull = fallIn(layer.dull);
    for (size_t i = 0; i < count; ++i) {
        const float t = float(i) / float(rate);
        float heard = step;
        if (layer.vibrato > 0)
            heard *= 1 + layer.vibrato * 0.058f * Ramp(t, kVibratoDelay) * std::sin(t * kVibratoHertz * kTurn);
        float value = players.Next(heard, brightness);
        if (layer.tones > 0) {
            // The limit follows the falling brightness: at 440 Hz, tones of 4 begin at 2200 Hz and
            // sink towards 440. Sample 0 sets it too, so the 1000 above is not heard.
            if (i % kFilterSteps == 0)
                tones.Set(std::min(step * float(rate) * (1 + layer.tones * brightness), 0.45f * float(rate)), rate);
            value = tones(value);
        }
        if (layer.below > 0) value = below(value);
        if (layer.above > 0) value -= above(value);
        // Divided so that 1 stays 1 while quieter values rise: with a drive of 3, 0.5 becomes
        // about 0.96.
        if (layer.drive > 0) value = std::tanh(value * (1 + layer.drive)) / std::tanh(1 + layer.drive);
        // Stays 1 until the held time is over. It is squared below, so halfway through the release
        // a quarter is left.
        const float fading = 1 - Ramp(t - held, layer.release);
        sound[begin + i] += value * volume * Ramp(t, layer.attack) * fading * fading;
        volume *= decay;
        brightness *= dull;
        // The pitch rests where the glide ended while the release fades.
        if (t < held) step *= glide;
    }
}

// Each layer gets a seed of its own, or two layers of noise would be the same noise. The sum isn't
// scaled and may pass 1.
std::vector<float> MakeSound(std::span<const SoundLayer> layers, int rate, const Note& note) {
    std::vector<float> sound;
    uint32_t seed = 1;
    for (const SoundLayer& layer : layers) AddLayer(sound, layer, rate, note, seed++ * 7919);
    return sound;
}

// ---- Samples

static float Loudest(std::span<const float> sound) {
    float most = 0;
    for (const float value : sound) most = std::max(most, std::abs(value));
    return most;
}

// The last fifth fades into the first. What ends in silence, such as a clock that ticks, needs no seam.
void MakeLoop(std::vector<float>& sound, size_t unit) {
    constexpr float kSilence = 0.01f;
    const size_t wanted = sound.size() * 4 / 5;
    // At least one unit, and the unit must not be 0. Of 48000 samples with a unit of 1024, 38400
    // are wanted, 37 units or 37888 are kept, and 10112 fade.
    const size_t length = std::max<size_t>(wanted / unit, 1) * unit;
    if (length >= sound.size()) throw std::runtime_error("the sound is too short for a loop");
    if (Loudest(std::span(sound).subspan(length)) < kSilence * Loudest(sound)) {
        sound.resize(sound.size() / unit * unit);
        return;
    }
    const size_t fade = sound.size() - length;
    // Tiny starting values keep silence from dividing by 0 below.
    float product = 0, begin = 1e-9f, end = 1e-9f;
    for (size_t i = 0; i < fade; ++i) {
        product += sound[i] * sound[length + i];
        begin += sound[i] * sound[i];
        end += sound[length + i] * sound[length + i];
    }
    const float alike = product / std::sqrt(begin * end);
    for (size_t i = 0; i < fade; ++i) {
        const float in = float(i) / float(fade), out = 1 - in;
        // Equal parts add up to 1 anyway, but unrelated ones would sink to 0.71 in the middle, so
        // the level depends on how alike they are. Opposite ones count as unrelated, or the level
        // could come near 0.
        const float level = std::sqrt(in * in + out * out + 2 * in * out * std::max(alike, 0.0f));
        // The first sample becomes the one that followed the last sample kept, so the jump back
        // sounds like going on.
        sound[i] = (sound[i] * in + sound[length + i] * out) / level;
    }
    sound.resize(length);
}

// Sums beyond full volume are cut off at 32767 either way, as they would otherwise not fit.
std::vector<int16_t> ToSamples(std::span<const float> sound) {
    std::vector<int16_t> samples;
    for (float value : sound) samples.push_back(int16_t(std::lround(std::clamp(value, -1.0f, 1.0f) * INT16_MAX)));
    return samples;
}
