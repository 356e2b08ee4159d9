#include "sounds/voice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>
#include <stdexcept>

#include "sounds/synth.h"

constexpr int kTracksRate = 1000;  // how often a second the mouth's place is worked out
constexpr int kMouthFrames = 60;   // a second, as lip-sync data has it
constexpr float kHighFormants[] = {3400, 4300, 5400};

enum Manner { VOWEL, GLIDE, NASAL, HISS, STOP, BREATH, PAUSE };

struct Formants {
    float first, second, third;  // Hz
};

struct Phone {
    const char* name;
    Manner manner;
    float seconds;
    Formants begin, end;  // a diphthong moves from one to the other
    float voice;
    float hiss, hissHertz, hissWidth;
    uint8_t mouth;
};

// clang-format off
constexpr Phone kPhones[] = {
    {"AA", VOWEL, 0.135f, {730, 1100, 2500}, {730, 1100, 2500}, 1, 0, 0, 0, 255},
    {"AE", VOWEL, 0.135f, {690, 1700, 2450}, {660, 1650, 2450}, 1, 0, 0, 0, 230},
    {"AH", VOWEL, 0.095f, {640, 1220, 2550}, {620, 1240, 2550}, 1, 0, 0, 0, 190},
    {"AX", VOWEL, 0.060f, {500, 1400, 2500}, {500, 1400, 2500}, 0.9f, 0, 0, 0, 120},
    {"AO", VOWEL, 0.140f, {590, 880, 2540}, {580, 900, 2540}, 1, 0, 0, 0, 200},
    {"AW", VOWEL, 0.170f, {720, 1250, 2500}, {420, 900, 2350}, 1, 0, 0, 0, 230},
    {"AY", VOWEL, 0.165f, {720, 1150, 2500}, {370, 2050, 2600}, 1, 0, 0, 0, 230},
    {"EH", VOWEL, 0.100f, {550, 1800, 2520}, {560, 1720, 2500}, 1, 0, 0, 0, 180},
    {"ER", VOWEL, 0.120f, {480, 1270, 1600}, {460, 1300, 1620}, 1, 0, 0, 0, 120},
    {"EY", VOWEL, 0.140f, {490, 1850, 2500}, {330, 2250, 2750}, 1, 0, 0, 0, 160},
    {"IH", VOWEL, 0.080f, {400, 1960, 2570}, {420, 1880, 2560}, 1, 0, 0, 0, 120},
    {"IY", VOWEL, 0.120f, {300, 2230, 2960}, {280, 2280, 3000}, 1, 0, 0, 0, 100},
    {"OW", VOWEL, 0.145f, {530, 1000, 2350}, {380, 800, 2300}, 1, 0, 0, 0, 170},
    {"OY", VOWEL, 0.190f, {540, 820, 2450}, {360, 2000, 2550}, 1, 0, 0, 0, 180},
    {"UH", VOWEL, 0.085f, {450, 1080, 2350}, {460, 1120, 2350}, 1, 0, 0, 0, 110},
    {"UW", VOWEL, 0.125f, {330, 1050, 2250}, {310, 900, 2200}, 1, 0, 0, 0, 70},
    {"L", GLIDE, 0.065f, {340, 1050, 2850}, {340, 1050, 2850}, 0.7f, 0, 0, 0, 90},
    {"R", GLIDE, 0.070f, {330, 1100, 1450}, {330, 1100, 1450}, 0.75f, 0, 0, 0, 80},
    {"W", GLIDE, 0.065f, {290, 650, 2200}, {290, 650, 2200}, 0.75f, 0, 0, 0, 40},
    {"Y", GLIDE, 0.060f, {270, 2200, 2950}, {270, 2200, 2950}, 0.75f, 0, 0, 0, 70},
    {"M", NASAL, 0.070f, {260, 1050, 2200}, {260, 1050, 2200}, 0.8f, 0, 0, 0, 0},
    {"N", NASAL, 0.065f, {260, 1650, 2600}, {260, 1650, 2600}, 0.8f, 0, 0, 0, 40},
    {"NG", NASAL, 0.075f, {260, 2100, 2600}, {260, 2100, 2600}, 0.8f, 0, 0, 0, 60},
    {"F", HISS, 0.095f, {340, 1100, 2100}, {340, 1100, 2100}, 0, 0.16f, 7500, 7000, 20},
    {"V", HISS, 0.060f, {260, 1100, 2100}, {260, 1100, 2100}, 0.45f, 0.06f, 7500, 7000, 20},
    {"TH", HISS, 0.085f, {320, 1300, 2550}, {320, 1300, 2550}, 0, 0.12f, 6500, 6000, 50},
    {"DH", HISS, 0.045f, {280, 1350, 2550}, {280, 1350, 2550}, 0.5f, 0.04f, 6500, 6000, 50},
    {"S", HISS, 0.100f, {320, 1600, 2600}, {320, 1600, 2600}, 0, 0.6f, 6200, 2200, 40},
    {"Z", HISS, 0.070f, {260, 1600, 2600}, {260, 1600, 2600}, 0.4f, 0.3f, 6200, 2200, 40},
    {"SH", HISS, 0.105f, {320, 1800, 2700}, {320, 1800, 2700}, 0, 0.6f, 3100, 1300, 50},
    {"ZH", HISS, 0.070f, {260, 1800, 2700}, {260, 1800, 2700}, 0.4f, 0.3f, 3100, 1300, 50},
    {"P", STOP, 0.075f, {300, 900, 2100}, {300, 900, 2100}, 0, 0.25f, 1100, 1500, 0},
    {"B", STOP, 0.060f, {220, 900, 2100}, {220, 900, 2100}, 0.16f, 0.12f, 900, 1200, 0},
    {"T", STOP, 0.060f, {300, 1750, 2700}, {300, 1750, 2700}, 0, 0.55f, 4800, 2600, 30},
    {"D", STOP, 0.050f, {220, 1750, 2700}, {220, 1750, 2700}, 0.16f, 0.25f, 4400, 2600, 30},
    {"K", STOP, 0.065f, {300, 1950, 2500}, {300, 1950, 2500}, 0, 0.6f, 2000, 600, 50},
    {"G", STOP, 0.055f, {220, 1950, 2500}, {220, 1950, 2500}, 0.16f, 0.3f, 1900, 600, 50},
    {"HH", BREATH, 0.065f, {500, 1500, 2500}, {500, 1500, 2500}, 0, 0, 0, 0, 110},
    {",", PAUSE, 0.160f, {500, 1500, 2500}, {500, 1500, 2500}, 0, 0, 0, 0, 0},
    {".", PAUSE, 0.260f, {500, 1500, 2500}, {500, 1500, 2500}, 0, 0, 0, 0, 0},
    {"!", PAUSE, 0.260f, {500, 1500, 2500}, {500, 1500, 2500}, 0, 0, 0, 0, 0},
    {"?", PAUSE, 0.260f, {500, 1500, 2500}, {500, 1500, 2500}, 0, 0, 0, 0, 0},
};
// clang-format on

// ---- From sounds to stretches of time in which the mouth wants one thing

struct Spoken {
    const Phone* phone;
    bool stressed;
};

static Spoken FindPhone(const std::string& name) {
    const bool stressed = name.size() > 1 && name.back() == '1';
    const std::string plain = stressed ? name.substr(0, name.size() - 1) : name;
    for (const Phone& phone : kPhones)
        if (plain == phone.name) return {&phone, stressed};
    throw std::runtime_error("'" + name + "' is no sound of speech");
}

static std::vector<Spoken> FindPhones(const std::string& name) {
    if (name == "CH") return {FindPhone("T"), FindPhone("SH")};
    if (name == "JH") return {FindPhone("D"), FindPhone("ZH")};
    return {FindPhone(name)};
}

void CheckPhone(const std::string& name) { FindPhones(name); }

struct Stretch {
    float seconds;
    Formants begin, end;
    float voice, breath, hiss, hissHertz, hissWidth;
    float pitch;  // as a factor
    bool nasal;
    uint8_t mouth;
};

// The tongue's back meets the palate where the next vowel has its second resonance.
static Formants PlaceOf(const Phone& phone, const Formants& next) {
    const bool isVelar = !std::strcmp(phone.name, "K") || !std::strcmp(phone.name, "G");
    if (!isVelar) return phone.begin;
    const float second = std::clamp(next.second + 250, 1100.0f, 2400.0f);
    return {phone.begin.first, second, std::max(second + 350, 2100.0f)};
}

class Plan {
  public:
    Plan(const std::vector<std::string>& names, const Speaker& speaker) : m_speaker(speaker) {
        for (const std::string& name : names) {
            const std::vector<Spoken> phones = FindPhones(name);
            m_phones.insert(m_phones.end(), phones.begin(), phones.end());
        }
        m_phones.push_back(FindPhone("."));
        for (size_t i = 0; i < m_phones.size(); ++i) Add(i);
    }
    const std::vector<Stretch>& Stretches() const { return m_stretches; }

  private:
    const Phone& At(size_t i) const { return *m_phones[std::min(i, m_phones.size() - 1)].phone; }

    // The mouth during a breath already stands as the next vowel needs it.
    Formants Next(size_t i) const {
        for (++i; i < m_phones.size(); ++i)
            if (const Phone& phone = At(i); phone.manner != BREATH) return phone.begin;
        return At(i).begin;
    }

    size_t PauseAfter(size_t i) const {
        while (At(i).manner != PAUSE) ++i;
        return i;
    }

    float LengthOf(size_t i) const {
        const Phone& phone = At(i);
        float factor = 1;
        if (phone.manner == VOWEL) {
            factor = m_phones[i].stressed ? 1.05f : 0.72f;
            const Phone& next = At(i + 1);
            if ((next.manner == STOP || next.manner == HISS) && next.voice == 0) factor *= 0.85f;
            size_t syllables = 0;  // the last one of a phrase is drawn out
            for (size_t k = i + 1; At(k).manner != PAUSE; ++k) syllables += At(k).manner == VOWEL;
            if (syllables == 0) factor *= 1.35f;
        } else if (phone.manner != PAUSE && i + 1 < m_phones.size() && At(i + 1).manner == PAUSE) {
            factor = 1.25f;
        }
        return phone.seconds * factor / m_speaker.speed;
    }

    // Falls along the phrase, rises on stressed vowels, and ends low, or high in a question.
    float PitchAt(size_t i) const {
        size_t begin = i;
        while (begin > 0 && At(begin - 1).manner != PAUSE) --begin;
        const size_t end = PauseAfter(i);
        const float way = end > begin ? float(i - begin) / float(end - begin) : 1;
        const char mark = At(end).name[0];
        float pitch = 0.08f - 0.16f * way;
        if (m_phones[i].stressed) pitch += mark == '!' ? 0.18f : 0.13f;
        if (way > 0.8f) pitch += mark == '?' ? 0.35f : mark == ',' ? 0.04f : -0.1f;
        return std::exp2(pitch * m_speaker.melody);
    }

    void Add(size_t i) {
        const Phone& phone = At(i);
        const Formants next = Next(i);
        const float seconds = LengthOf(i), pitch = PitchAt(i);
        const bool nasal = phone.manner == NASAL;
        const auto add = [&](float length, const Formants& begin, const Formants& end, float voice, float breath,
                             float hiss, uint8_t mouth) {
            m_stretches.push_back(
                {length, begin, end, voice, breath, hiss, phone.hissHertz, phone.hissWidth, pitch, nasal, mouth});
        };
        if (phone.manner == BREATH) {
            add(seconds, next, next, 0, 0.75f, 0, phone.mouth);
        } else if (phone.manner == STOP) {
            AddStop(i, seconds, PlaceOf(phone, next), next, add);
        } else {
            const float voice = phone.voice * (m_phones[i].stressed ? 1.1f : 0.95f);
            add(seconds, phone.begin, phone.end, voice, 0, phone.hiss, phone.mouth);
        }
    }

    // Closed lips or tongue, the burst, and for p, t and k a breath before the vowel.
    template <class AddStretch>
    void AddStop(size_t i, float seconds, const Formants& place, const Formants& next, AddStretch add) {
        constexpr float kBurst = 0.012f, kBreath = 0.035f, kWeakBreath = 0.012f;
        const Phone& phone = At(i);
        const Phone& after = At(i + 1);
        add(seconds, place, place, phone.voice, 0, 0, phone.mouth);
        if (after.manner == STOP || after.manner == NASAL) return;
        add(kBurst, place, place, phone.voice, 0, phone.hiss, phone.mouth);
        if (phone.voice > 0) return;
        const bool afterS = i > 0 && !std::strcmp(At(i - 1).name, "S");
        const bool full = !afterS && (after.manner == VOWEL || after.manner == GLIDE);
        const Formants between = {(place.first + next.first) / 2, (place.second + next.second) / 2,
                                  (place.third + next.third) / 2};
        add(full ? kBreath : kWeakBreath, between, next, 0, full ? 0.45f : 0.2f, phone.hiss * 0.12f, phone.mouth);
    }

    const Speaker& m_speaker;
    std::vector<Spoken> m_phones;
    std::vector<Stretch> m_stretches;
};

// ---- From stretches to smooth movements

using Track = std::vector<float>;

// Each value becomes the mean of its surroundings, twice, so that movements begin before their sound and end in it.
static void Smooth(Track& track, float seconds) {
    const int reach = std::max(int(seconds * kTracksRate / 2), 1);
    const int last = int(track.size()) - 1;
    for (int round = 0; round < 2; ++round) {
        Track sums(track.size() + 1);
        for (size_t i = 0; i < track.size(); ++i) sums[i + 1] = sums[i] + track[i];
        for (int i = 0; i <= last; ++i) {
            const int begin = std::max(i - reach, 0), end = std::min(i + reach, last) + 1;
            track[size_t(i)] = (sums[size_t(end)] - sums[size_t(begin)]) / float(end - begin);
        }
    }
}

enum { F1, F2, F3, VOICE, BREATHING, HISSING, HISS_HERTZ, HISS_WIDTH, PITCH, NOSE, MOUTH, TRACKS };
using Movements = std::array<Track, TRACKS>;

static Movements Move(const std::vector<Stretch>& stretches) {
    Movements tracks;
    double time = 0;
    for (const Stretch& stretch : stretches) {
        const double begin = time;
        time += stretch.seconds;
        while (double(tracks[F1].size()) < time * kTracksRate) {
            const float way = float((double(tracks[F1].size()) / kTracksRate - begin) / stretch.seconds);
            const auto between = [&](float Formants::*formant) {
                return stretch.begin.*formant + (stretch.end.*formant - stretch.begin.*formant) * way;
            };
            const float values[] = {between(&Formants::first),
                                    between(&Formants::second),
                                    between(&Formants::third),
                                    stretch.voice,
                                    stretch.breath,
                                    stretch.hiss,
                                    stretch.hissHertz,
                                    stretch.hissWidth,
                                    stretch.pitch,
                                    float(stretch.nasal),
                                    float(stretch.mouth)};
            for (size_t i = 0; i < TRACKS; ++i) tracks[i].push_back(values[i]);
        }
    }
    for (int formant : {F1, F2, F3}) Smooth(tracks[size_t(formant)], 0.028f);
    for (int level : {VOICE, BREATHING, NOSE}) Smooth(tracks[size_t(level)], 0.010f);
    Smooth(tracks[HISSING], 0.004f);
    Smooth(tracks[PITCH], 0.07f);
    Smooth(tracks[MOUTH], 0.035f);
    return tracks;
}

// ---- From movements to sound

constexpr float kPi = std::numbers::pi_v<float>;

// Rings at a frequency that may move. Sounds far below it pass unchanged.
class Resonator {
  public:
    void Set(float hertz, float width, int rate) {
        const float radius = std::exp(-kPi * width / float(rate));
        m_turn = 2 * radius * std::cos(2 * kPi * hertz / float(rate));
        m_damping = -radius * radius;
        m_gain = 1 - m_turn - m_damping;
    }
    float operator()(float in) {
        const float out = in * m_gain + m_turn * m_last + m_damping * m_beforeThat;
        m_beforeThat = m_last;
        return m_last = out;
    }
    // Only what lies around the frequency, as loud there as it came in.
    float Band(float in, float width, int rate) {
        const float before = m_beforeThat;
        const float out = (*this)(in);
        return (out - before) * kPi * width / float(rate) / m_gain;
    }

  private:
    float m_turn = 0, m_damping = 0, m_gain = 1, m_last = 0, m_beforeThat = 0;
};

// The pulses of a throat as they are heard outside the lips: each opening swells and is cut off.
class Throat {
  public:
    float operator()(float hertz, int rate) {
        const float step = hertz / float(rate);
        m_phase += step;
        if (m_phase >= 1) m_phase -= 1;
        const float t = m_phase / kOpen;
        const float pulse = t < 1 ? 2 * t - 3 * t * t : 0;
        // The cut from -1 to 0 is spread over two samples, or it would ring with foreign frequencies.
        const float behind = (m_phase - kOpen) / step;
        if (behind >= 0 && behind < 1) return pulse - (1 - behind) * (1 - behind) / 2;
        if (behind < 0 && behind > -1) return pulse + (1 + behind) * (1 + behind) / 2;
        return pulse;
    }
    bool IsOpen() const { return m_phase < kOpen; }

  private:
    static constexpr float kOpen = 0.62f;  // of each turn

    float m_phase = 0;
};

class Mouth {
  public:
    Mouth(const Speaker& speaker, int rate) : m_speaker(speaker), m_rate(rate) {
        for (size_t i = 0; i < std::size(kHighFormants); ++i)
            m_formants[3 + i].Set(std::min(kHighFormants[i] * speaker.size, 0.45f * float(rate)),
                                  200 + 150 * float(i), rate);
    }

    void Shape(const Movements& tracks, size_t place) {
        const auto at = [&](int track) { return tracks[size_t(track)][place]; };
        const float nose = at(NOSE);
        m_formants[0].Set(at(F1) * m_speaker.size, 60 + 60 * nose, m_rate);
        m_formants[1].Set(at(F2) * m_speaker.size, 90 + 160 * nose, m_rate);
        m_formants[2].Set(at(F3) * m_speaker.size, 140 + 160 * nose, m_rate);
        if (at(HISS_HERTZ) > 0) {
            m_hissWidth = at(HISS_WIDTH);
            m_hiss.Set(at(HISS_HERTZ), m_hissWidth, m_rate);
        }
    }

    float operator()(float throat, float hiss) {
        for (Resonator& formant : m_formants) throat = formant(throat);
        const float bright = throat - m_dark(throat);  // a strong voice has more of it than a soft one
        return throat + bright * kBrightness + m_hiss.Band(hiss, m_hissWidth, m_rate);
    }

  private:
    static constexpr float kBrightness = 3;

    const Speaker& m_speaker;
    int m_rate;
    LowPass m_dark{1500, m_rate};
    std::array<Resonator, 6> m_formants;
    Resonator m_hiss;
    float m_hissWidth = 1000;
};

static std::vector<float> Sound(const Movements& tracks, const Speaker& speaker, int rate) {
    constexpr float kWobble = 0.012f;
    Throat throat;
    Mouth mouth(speaker, rate);
    uint32_t seed = 1;
    float breathBefore = 0, wander = 0;
    const size_t samplesPerPlace = size_t(rate / kTracksRate);
    std::vector<float> sound;
    for (size_t place = 0; place < tracks[F1].size(); ++place) {
        mouth.Shape(tracks, place);
        wander += (Noise(&seed) * 8 - wander) * 0.01f;
        const float hertz = speaker.pitch * tracks[PITCH][place] * (1 + kWobble * wander);
        for (size_t i = 0; i < samplesPerPlace; ++i) {
            const float pulse = throat(hertz, rate);
            const float noise = Noise(&seed);
            const float rough = noise - breathBefore;  // the lips let high sounds out better
            breathBefore = noise;
            const float breath =
                tracks[BREATHING][place] + tracks[VOICE][place] * speaker.breath * (throat.IsOpen() ? 1 : 0.3f);
            const float buzz = throat.IsOpen() || tracks[VOICE][place] < 0.05f ? 1 : 0.4f;
            sound.push_back(mouth(pulse * tracks[VOICE][place] + rough * breath * 0.35f,
                                  noise * tracks[HISSING][place] * buzz));
        }
    }
    return sound;
}

// Two short echoes, so close that they colour the sound.
static void RingInCan(std::vector<float>& sound, float amount, int rate) {
    for (float seconds : {0.0031f, 0.0047f}) {
        const size_t delay = size_t(seconds * float(rate));
        for (size_t i = delay; i < sound.size(); ++i) sound[i] += sound[i - delay] * amount;
    }
}

std::vector<float> Speak(const std::vector<std::string>& phones, const Speaker& speaker, int rate) {
    std::vector<float> sound = Sound(Move(Plan(phones, speaker).Stretches()), speaker, rate);
    if (speaker.metal > 0) RingInCan(sound, speaker.metal, rate);
    return sound;
}

std::vector<uint8_t> MouthOf(const std::vector<std::string>& phones, const Speaker& speaker) {
    const Track mouth = Move(Plan(phones, speaker).Stretches())[MOUTH];
    std::vector<uint8_t> frames;
    for (size_t frame = 0; frame * kTracksRate / kMouthFrames < mouth.size(); ++frame)
        frames.push_back(uint8_t(mouth[frame * kTracksRate / kMouthFrames]));
    frames.push_back(0);
    return frames;
}
