/*
 * Measures how loud a sound is and scales it to a wanted loudness. LoudnessOf filters each
 * channel, gathers its power in tenths of a second and averages the stretches that are not pauses.
 * Level turns the difference from the wanted loudness into one gain for all channels, and Limit
 * then pulls down what rises above the ceiling. All channels must have the same length, since the
 * first one sets the sizes of the tables.
 */
#include "sounds/loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>

constexpr float kCeiling = 0.89f;  // of full level

// ---- Loudness, as ITU-R BS.1770 reckons it

class Filter {
  public:
    struct Terms {
        double b0, b1, b2, a1, a2;
    };
    explicit Filter(const Terms& terms) : m_terms(terms) {}

    // The two stored values carry the past of one signal, so each channel needs filters of its
    // own.
    double operator()(double in) {
        const double out = m_terms.b0 * in + m_first;
        m_first = m_terms.b1 * in - m_terms.a1 * out + m_second;
        m_second = m_terms.b2 * in - m_terms.a2 * out;
        return out;
    }

  private:
    Terms m_terms;
    double m_first = 0, m_second = 0;
};

// The head lifts high tones a little.
static Filter::Terms Head(int rate) {
    const double k = std::tan(std::numbers::pi * 1681.97 / rate), gain = 1.5849, q = 0.7072;
    const double bend = std::pow(gain, 0.4997), norm = 1 + k / q + k * k;
    return {(gain + bend * k / q + k * k) / norm, 2 * (k * k - gain) / norm, (gain - bend * k / q + k * k) / norm,
            2 * (k * k - 1) / norm, (1 - k / q + k * k) / norm};
}

// Very low tones are hardly heard.
static Filter::Terms LowCut(int rate) {
    const double k = std::tan(std::numbers::pi * 38.135 / rate), q = 0.5003, norm = 1 + k / q + k * k;
    return {1, -2, 1, 2 * (k * k - 1) / norm, (1 - k / q + k * k) / norm};
}

static double MeanAbove(const std::vector<double>& powers, double floor) {
    double sum = 0;
    int count = 0;
    for (double power : powers)
        if (power > floor) sum += power, ++count;
    return count ? sum / count : 0;
}

float LoudnessOf(Channels channels, int rate) {
    constexpr double kSilence = 1e-7;  // -70 dB
    const size_t quarter = size_t(rate) / 10;
    // The spare entries stay zero. They take the incomplete last tenth and give even a very short
    // sound one full window of four.
    std::vector<double> quarters(channels[0].size() / quarter + 4);
    for (const std::vector<float>& channel : channels) {
        Filter head(Head(rate)), lowCut(LowCut(rate));
        for (size_t i = 0; i < channel.size(); ++i) {
            const double value = lowCut(head(channel[i]));
            quarters[i / quarter] += value * value / double(quarter);
        }
    }
    std::vector<double> powers;
    // Windows of 0.4 seconds, each beginning 0.1 seconds after the one before.
    for (size_t i = 0; i + 3 < quarters.size(); ++i)
        powers.push_back((quarters[i] + quarters[i + 1] + quarters[i + 2] + quarters[i + 3]) / 4);
    const double mean = MeanAbove(powers, kSilence);
    // The second mean leaves out windows more than 10 dB below the first one. Complete silence
    // comes out at about -120.7 instead of minus infinity.
    return float(-0.691 + 10 * std::log10(std::max(MeanAbove(powers, std::max(mean / 10, kSilence)), 1e-12)));
}

// ---- Levels

static float PeakOf(Channels channels) {
    float peak = 1e-6f;
    for (const std::vector<float>& channel : channels)
        for (float value : channel) peak = std::max(peak, std::abs(value));
    return peak;
}

// Looks some milliseconds ahead and back, so that the gain moves slowly. The end is followed by the beginning.
static void Limit(Channels channels, int rate) {
    constexpr int kReach = 6;  // stretches
    const size_t stretch = size_t(rate) / 1000;
    const size_t length = channels[0].size();
    const int count = int((length + stretch - 1) / stretch);
    // Takes i down to -count, which is why callers shorten their offset with k % count first: with
    // count 3, -7 becomes -1.
    const auto at = [&](const std::vector<float>& values, int i) { return values[size_t((i + count) % count)]; };

    std::vector<float> needed(size_t(count), 1), lowest(needed.size()), gains(needed.size());
    for (const std::vector<float>& channel : channels)
        for (size_t i = 0; i < length; ++i) {
            // Shared by all channels, so the balance between them stays. A sample of 1.78 asks for
            // a gain of 0.5.
            float& gain = needed[i / stretch];
            gain = std::min(gain, kCeiling / std::max(std::abs(channel[i]), kCeiling));
        }
    // The search for the minimum reaches one stretch further than the average below. So each
    // averaged gain is low enough for its own stretch and both neighbours, and blending from one
    // gain to the next stays under the ceiling.
    for (int i = 0; i < count; ++i) {
        lowest[size_t(i)] = 1;
        for (int k = -kReach - 1; k <= kReach + 1; ++k)
            lowest[size_t(i)] = std::min(lowest[size_t(i)], at(needed, i + k % count));
    }
    for (int i = 0; i < count; ++i)
        for (int k = -kReach; k <= kReach; ++k)
            gains[size_t(i)] += at(lowest, i + k % count) / float(2 * kReach + 1);
    for (std::vector<float>& channel : channels)
        for (size_t i = 0; i < length; ++i) {
            const int place = int(i / stretch);
            const float way = float(i % stretch) / float(stretch);
            channel[i] *= at(gains, place) * (1 - way) + at(gains, place + 1) * way;
        }
}

void Level(Channels channels, int rate, float loudness) {
    constexpr float kMostOver = 2;
    const float wanted = std::pow(10.0f, (loudness - LoudnessOf(channels, rate)) / 20);
    // Lets peaks reach at most twice the ceiling, so Limit at most halves them. With a peak of 0.5
    // the gain stops at 3.56, even if the sound then stays quieter than wanted.
    const float gain = std::min(wanted, kMostOver * kCeiling / PeakOf(channels));
    for (std::vector<float>& channel : channels)
        for (float& value : channel) value *= gain;
    Limit(channels, rate);
}
