/*
 * Speaks by a source and a filter: a buzz and some noise go through three resonators, whose
 * frequencies glide towards those of the current letter. PhoneAt tells which letter sounds at a
 * given time, and both Speak and MouthOf ask it, so that the mouth keeps time with the voice.
 * Speak ends with a short silence for the sound to die away in, and MouthOf with two frames for
 * the mouth to close. A letter that is not in kPhones throws.
 */
#include "voice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "synth.h"

constexpr float kTurn = 2 * std::numbers::pi_v<float>;
constexpr float kGlide = 0.018f;  // seconds in which mouth and tongue go most of the way to the next sound
constexpr int kMouthFrames = 60;  // a second

struct Phone {
    char letter;
    float seconds;
    std::array<float, 3> formants;  // Hz
    float voice, breath;            // volumes
    uint8_t mouth;
};

// Sounds without voice, such as s and t, are breath alone. The '_' must stay, as PhoneAt and Speak
// use it for silence and as the mouth at rest.
constexpr Phone kPhones[] = {
    {'a', 0.13f, {730, 1090, 2440}, 1, 0, 255},      {'e', 0.11f, {530, 1840, 2480}, 1, 0, 170},
    {'i', 0.11f, {280, 2250, 2950}, 0.9f, 0, 110},   {'o', 0.13f, {520, 880, 2410}, 1, 0, 190},
    {'u', 0.12f, {310, 870, 2240}, 0.9f, 0, 90},     {'m', 0.07f, {250, 1000, 2200}, 0.5f, 0, 0},
    {'n', 0.06f, {250, 1500, 2500}, 0.5f, 0, 30},    {'l', 0.06f, {360, 1300, 2700}, 0.7f, 0, 80},
    {'r', 0.06f, {350, 1150, 1600}, 0.7f, 0, 70},    {'w', 0.06f, {300, 650, 2200}, 0.7f, 0, 40},
    {'j', 0.05f, {270, 2200, 2900}, 0.7f, 0, 60},    {'h', 0.06f, {600, 1400, 2500}, 0, 0.25f, 100},
    {'s', 0.09f, {2500, 4800, 6500}, 0, 0.5f, 30},   {'f', 0.08f, {1500, 3500, 7000}, 0, 0.2f, 20},
    {'v', 0.06f, {250, 1100, 2300}, 0.4f, 0.1f, 20}, {'t', 0.06f, {1800, 3800, 5500}, 0, 0.15f, 30},
    {'k', 0.06f, {1300, 2100, 3000}, 0, 0.15f, 40},  {'p', 0.06f, {500, 1000, 2200}, 0, 0.1f, 0},
    {'b', 0.05f, {220, 800, 2200}, 0.3f, 0, 0},      {'d', 0.05f, {240, 1700, 2600}, 0.3f, 0, 30},
    {'g', 0.05f, {230, 1900, 2400}, 0.3f, 0, 40},    {'_', 0.12f, {500, 1500, 2500}, 0, 0, 0},
};

static const Phone& FindPhone(char letter) {
    for (const Phone& phone : kPhones)
        if (phone.letter == letter) return phone;
    throw std::runtime_error("'" + std::string(1, letter) + "' can't be spoken");
}

static float SecondsOf(const std::string& words) {
    float seconds = 0;
    for (char letter : words) seconds += FindPhone(letter).seconds;
    return seconds;
}

static const Phone& PhoneAt(const std::string& words, float time) {
    const Phone* phone = &FindPhone('_');
    for (size_t i = 0; i < words.size() && time >= 0; ++i) {
        phone = &FindPhone(words[i]);
        time -= phone->seconds;
    }
    return time >= 0 ? FindPhone('_') : *phone;
}

// Rings at a frequency that may move.
class Resonator {
  public:
    float operator()(float in, float hertz, float width, int rate) {
        const float radius = std::exp(-std::numbers::pi_v<float> * width / float(rate));
        const float turn = 2 * radius * std::cos(kTurn * hertz / float(rate));
        // The first factor lets a constant input through at its own level, whatever the frequency
        // and width. The radius is below 1 for a positive width, so the ringing dies away.
        const float out = in * (1 - turn + radius * radius) + turn * m_last - radius * radius * m_beforeThat;
        m_beforeThat = m_last;
        return m_last = out;
    }

  private:
    float m_last = 0, m_beforeThat = 0;
};

std::vector<float> Speak(const std::string& words, float hertz, int rate) {
    constexpr float kWidths[] = {70, 100, 140};  // Hz
    constexpr float kFall = 0.18f;               // of the pitch, over the line
    constexpr float kWobble = 0.04f;
    const float length = SecondsOf(words) + kGlide * 4;
    std::array<Resonator, 3> mouth;
    std::array<float, 3> formants = FindPhone('_').formants;
    LowPass lips(5000, rate);
    // The share of the way to go in each sample, made from the rate so that glides last as long at
    // any rate.
    const float follow = 1 - std::exp(-1 / (kGlide * float(rate)));
    float voice = 0, breath = 0, phase = 0;
    uint32_t seed = 1;
    std::vector<float> sound;
    // The time comes from the count of samples, as adding up small steps would gather rounding
    // errors.
    for (float t = 0; t < length; t = float(sound.size()) / float(rate)) {
        const Phone& phone = PhoneAt(words, t);
        voice += (phone.voice - voice) * follow;
        breath += (phone.breath - breath) * follow;
        // Adding up the phase keeps the buzz unbroken while the pitch falls and wobbles.
        phase += hertz * (1 - kFall * t / length + kWobble * std::sin(t * 9)) / float(rate);
        phase -= std::floor(phase);
        const float pulse = 1 - 2 * phase;
        float value = pulse * voice + Noise(&seed) * breath;
        for (int i = 0; i < 3; ++i) {
            formants[i] += (phone.formants[i] - formants[i]) * follow;
            // Each resonator filters what the one before it gave, so they must keep their order
            // and their state.
            value = mouth[i](value, formants[i], kWidths[i], rate);
        }
        sound.push_back(lips(value));
    }
    return sound;
}

std::vector<uint8_t> MouthOf(const std::string& words) {
    std::vector<uint8_t> frames;
    float open = 0;
    // For "ai", 0.24 s make 14.4 frames, rounded up to 15, and two more in which the mouth closes
    // to 16% or less of where it was.
    for (int i = 0; i < int(std::ceil(SecondsOf(words) * kMouthFrames)) + 2; ++i) {
        open += (float(PhoneAt(words, float(i) / kMouthFrames).mouth) - open) * 0.6f;
        frames.push_back(uint8_t(open));
    }
    return frames;
}
