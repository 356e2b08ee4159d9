/*
 * Turns words such as saw:440..220:decay=0.5 into sound. ReadSoundLayers parses each word into a
 * SoundLayer and throws if it can't. MakeSound mixes the layers into one buffer of floats: a phase
 * runs through the wave, the result is filtered, shaped in volume and added from the layer's own
 * start. Such sums may go beyond 1, so Normalise can scale them to a level, and ToSamples clamps
 * and rounds to 16 bits. LowPass and Noise carry state from sample to sample, so a stream of
 * samples needs its own filter and seed.
 */
#include "synth.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <stdexcept>

#include "words.h"

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// ---- Words

static Wave FindWave(const std::string& name) {
    static const std::map<std::string, Wave> waves = {{"sine", Wave::SINE},
                                                      {"triangle", Wave::TRIANGLE},
                                                      {"saw", Wave::SAW},
                                                      {"square", Wave::SQUARE},
                                                      {"noise", Wave::NOISE}};
    const auto found = waves.find(name);
    if (found == waves.end()) throw std::runtime_error("there is no wave '" + name + "'");
    return found->second;
}

static float& FindNumber(SoundLayer& layer, const std::string& key) {
    static const std::map<std::string, float SoundLayer::*> numbers = {
        {"at", &SoundLayer::at},       {"time", &SoundLayer::time},       {"attack", &SoundLayer::attack},
        {"decay", &SoundLayer::decay}, {"release", &SoundLayer::release}, {"volume", &SoundLayer::volume},
        {"below", &SoundLayer::below}, {"above", &SoundLayer::above}};
    const auto found = numbers.find(key);
    if (found == numbers.end()) throw std::runtime_error("'" + key + "' means nothing to a sound");
    return layer.*found->second;
}

// A part with '=' sets a number, one without is the pitch: 440..220 gives from = 440, as std::stof
// stops at the second dot, and to = 220. Without a pitch both stay 1 and pass the check below, so
// that a note can bring the pitch.
static SoundLayer ReadLayer(const std::string& word) {
    const std::vector<std::string> parts = Split(word, ':');
    SoundLayer layer;
    layer.wave = FindWave(parts[0]);
    for (size_t i = 1; i < parts.size(); ++i) {
        const size_t equals = parts[i].find('='), range = parts[i].find("..");
        if (equals != std::string::npos) {
            FindNumber(layer, parts[i].substr(0, equals)) = std::stof(parts[i].substr(equals + 1));
        } else {
            layer.from = std::stof(parts[i]);
            layer.to = range == std::string::npos ? layer.from : std::stof(parts[i].substr(range + 2));
        }
    }
    // AddLayer divides by from and takes a power of the ratio, so both must be positive. The
    // negated test refuses NaN too.
    if (!(layer.from > 0 && layer.to > 0)) throw std::runtime_error("'" + word + "' has no pitch");
    return layer;
}

std::vector<SoundLayer> ReadSoundLayers(std::span<const std::string> words) {
    std::vector<SoundLayer> layers;
    for (const std::string& word : words) layers.push_back(ReadLayer(word));
    if (layers.empty()) throw std::runtime_error("a sound needs a layer");
    return layers;
}

// ---- Waves

LowPass::LowPass(float hertz, int rate) : m_share(1 - std::exp(-kTurn * hertz / float(rate))) {}

// Two equal steps in a row, each going a share of the way to its input. At 0 Hz the share is 0 and
// nothing comes out, so AddLayer must skip a filter that isn't set.
float LowPass::operator()(float in) {
    m_first += (in - m_first) * m_share;
    m_second += (m_first - m_second) * m_share;
    return m_second;
}

// Rounds off a jump of the wave at phase 0, which would otherwise ring with frequencies that don't belong to it.
static float Rounding(float phase, float step) {
    // Rises from -1 at the jump to 0 one step later; the line below rises from 0 one step before
    // the jump to 1. With this taken off the saw, both sides meet at 0.
    if (phase < step) return 2 * phase / step - phase / step * phase / step - 1;
    if (phase > 1 - step) return (phase - 1) / step * ((phase - 1) / step + 2) + 1;
    return 0;
}

static float SawAt(float phase, float step) { return 2 * phase - 1 - Rounding(phase, step); }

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
        // Two saws half a turn apart differ by a constant: -0.5 - 0.5 = -1 at phase 0.25, and 0.5
        // + 0.5 = 1 at 0.75. Both jumps come out rounded.
        case Wave::SQUARE: return SawAt(phase, step) - SawAt(std::fmod(phase + 0.5f, 1.0f), step);
        case Wave::NOISE: return Noise(seed);
    }
    return 0;
}

// The floor keeps a time of 0 from dividing by zero. A negative t gives 0.
static float Ramp(float t, float seconds) { return std::clamp(t / std::max(seconds, 1e-4f), 0.0f, 1.0f); }

static void AddLayer(std::vector<float>& sound, const SoundLayer& layer, int rate, const Note& note,
                     uint32_t seed) {
    const float held = note.time > 0 ? note.time : layer.time;
    const size_t begin = size_t(layer.at * float(rate));
    const size_t count = size_t((held + layer.release) * float(rate));
    // Only ever grows, so a short layer doesn't cut off a longer one before it.
    sound.resize(std::max(sound.size(), begin + count));

    LowPass below(layer.below, rate), above(layer.above, rate);
    float phase = 0, step = layer.from * note.pitch / float(rate), volume = layer.volume * note.volume;
    // A factor for each sample, so the pitch moves evenly in octaves: 440..220 is at about 311 Hz
    // halfway through the held time.
    const float glide = std::pow(layer.to / layer.from, 1 / (held * float(rate)));
    const float decay = layer.decay > 0 ? std::pow(0.1f, 1 / (layer.decay * float(rate))) : 1;
    for (size_t i = 0; i < count; ++i) {
        const float t = float(i) / float(rate);
        float value = WaveAt(layer.wave, phase, step, &seed);
        if (layer.below > 0) value = below(value);
        if (layer.above > 0) value -= above(value);
        // Stays 1 while the layer is held, as t - held is negative. Squared, it leaves a quarter
        // of the volume halfway through the release.
        const float fading = 1 - Ramp(t - held, layer.release);
        sound[begin + i] += value * volume * Ramp(t, layer.attack) * fading * fading;
        phase = std::fmod(phase + step, 1.0f);
        volume *= decay;
        if (t < held) step *= glide;
    }
}

std::vector<float> MakeSound(std::span<const SoundLayer> layers, int rate, const Note& note) {
    std::vector<float> sound;
    uint32_t seed = 1;
    // Seeds differ by layer, so that two layers of noise don't just double each other, but the
    // same words give the same sound again.
    for (const SoundLayer& layer : layers) AddLayer(sound, layer, rate, note, seed++ * 7919);
    return sound;
}

// ---- Samples

void Normalise(std::span<std::vector<float>> channels, float level) {
    // One peak for all channels keeps their balance, and its floor keeps silence from dividing by
    // zero.
    float loudest = 1e-6f;
    for (const auto& channel : channels)
        for (float value : channel) loudest = std::max(loudest, std::abs(value));
    for (auto& channel : channels)
        for (float& value : channel) value *= level / loudest;
}

std::vector<int16_t> ToSamples(std::span<const float> sound) {
    std::vector<int16_t> samples;
    // Clamped before the cast, which would overflow otherwise: 1 becomes 32767 and -1 becomes
    // -32767.
    for (float value : sound) samples.push_back(int16_t(std::lround(std::clamp(value, -1.0f, 1.0f) * INT16_MAX)));
    return samples;
}
