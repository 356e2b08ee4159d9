/*
 * Fits eight pairs of prediction coefficients to a whole sound, then packs the sound frame by
 * frame with the pair and scale that leave the smallest squared error among those tried. The
 * constructor works on sums kept for each frame, so it can compare pairs without going over the
 * samples again. Encode predicts from the history that the frame before left behind, so frames
 * must be encoded in playing order, with Restart called wherever decoding begins from other
 * samples.
 */
#include "sounds/adpcm.h"

#include <algorithm>
#include <cmath>

constexpr double kOne = 2048;
constexpr int kHighestScale = 12;

// ---- Predictors

// What is left of a stretch of sound once each sample is predicted from the two before it, as a function of the two
// coefficients.
struct Residue {
    double energy = 0, withFirst = 0, withSecond = 0;
    double first = 0, both = 0, second = 0;

    void Add(double sample, double previous, double beforeThat) {
        energy += sample * sample;
        withFirst += sample * previous;
        withSecond += sample * beforeThat;
        first += previous * previous;
        both += previous * beforeThat;
        second += beforeThat * beforeThat;
    }
    void Add(const Residue& other, double weight) {
        energy += other.energy * weight;
        withFirst += other.withFirst * weight;
        withSecond += other.withSecond * weight;
        first += other.first * weight;
        both += other.both * weight;
        second += other.second * weight;
    }

    using Pair = std::array<double, 2>;
    // The expanded sum of (sample - c0 * previous - c1 * beforeThat)², which is why six sums are
    // enough for any pair.
    double At(const Pair& c) const {
        return energy - 2 * (c[0] * withFirst + c[1] * withSecond) + c[0] * c[0] * first + 2 * c[0] * c[1] * both +
               c[1] * c[1] * second;
    }
    // Kept stable, so that an error dies away.
    Pair Lowest() const {
        // Near zero when the two earlier samples are almost proportional to each other. Dividing
        // by it would then be meaningless, so a single coefficient has to do.
        const double determinant = first * second - both * both;
        if (determinant <= 1e-9 * first * second)
            return {first > 0 ? std::clamp(withFirst / first, -0.98, 0.98) : 0, 0};
        const double c1 = std::clamp((withSecond * first - withFirst * both) / determinant, -0.98, 0.98);
        // Solved again for the clamped c1, then held within |c0| < 1 - c1: with c1 = -0.97, c0 may
        // reach 0.99 * 1.97 = 1.95.
        const double c0 = (withFirst - c1 * both) / first;
        return {std::clamp(c0, -0.99 * (1 - c1), 0.99 * (1 - c1)), c1};
    }
};

static std::vector<Residue> ResiduesOfFrames(std::span<const int16_t> sound) {
    constexpr size_t kMostFrames = 20000;
    const size_t frames = sound.size() / kAdpcmFrameSamples;
    const size_t step = frames / kMostFrames + 1;
    std::vector<Residue> residues;
    // Starts at frame 1, since frame 0 has no samples before it. Long sounds are thinned out:
    // 50000 frames give a step of 3.
    for (size_t frame = 1; frame < frames; frame += step) {
        Residue residue;
        for (size_t i = frame * kAdpcmFrameSamples; i < (frame + 1) * kAdpcmFrameSamples; ++i)
            residue.Add(sound[i], sound[i - 1], sound[i - 2]);
        if (residue.energy > 0) residues.push_back(residue);
    }
    return residues;
}

// Sorts the frames by the pair that suits them best and fits each pair to its frames, a few times over.
AdpcmEncoder::AdpcmEncoder(std::span<const int16_t> sound) {
    constexpr int kRounds = 10;
    std::array<Residue::Pair, 8> pairs = {
        {{0, 0}, {0.9, 0}, {1.4, -0.6}, {1.8, -0.85}, {1.95, -0.97}, {0.5, -0.3}, {0, -0.6}, {-0.6, 0}}};
    const std::vector<Residue> frames = ResiduesOfFrames(sound);
    for (int round = 0; round < kRounds; ++round) {
        std::array<Residue, 8> sums;
        for (const Residue& frame : frames) {
            const auto best = std::min_element(pairs.begin(), pairs.end(),
                                               [&](auto& a, auto& b) { return frame.At(a) < frame.At(b); });
            // Dividing by the energy lets quiet frames count as much as loud ones.
            // ResiduesOfFrames has left out those without energy.
            sums[best - pairs.begin()].Add(frame, 1 / frame.energy);
        }
        // Pair 0 stays at zero, and a pair that no frame chose keeps its old values.
        for (int i = 1; i < 8; ++i)
            if (sums[i].first > 0) pairs[i] = sums[i].Lowest();
    }
    for (int i = 0; i < 8; ++i)
        for (int j = 0; j < 2; ++j) m_predictors[i][j] = int16_t(std::lround(pairs[i][j] * kOne));
}

// ---- Frames

struct AdpcmEncoder::Frame {
    int64_t error = INT64_MAX;
    int predictor = 0, scale = 0;
    std::array<int, kAdpcmFrameSamples> nibbles = {};
    std::array<int32_t, 2> history = {};
};

void AdpcmEncoder::Try(std::span<const int16_t, kAdpcmFrameSamples> samples, int predictor, int scale,
                       Frame* best) const {
    Frame frame{0, predictor, scale, {}, m_history};
    const Predictor& pair = m_predictors[predictor];
    const int shift = 11 + scale;
    // Gives up once the error is no longer below the best; such an unfinished frame is not copied
    // at the end.
    for (int i = 0; i < kAdpcmFrameSamples && frame.error < best->error; ++i) {
        const int64_t predicted = int64_t{pair[0]} * frame.history[0] + int64_t{pair[1]} * frame.history[1];
        const int64_t missing = samples[i] * int64_t{2048} - predicted;
        // Rounds to the nearest step of 2^scale: at scale 0, a missing 3000 gives (3000 + 1024) >>
        // 11 = 1.
        const int64_t nibble = std::clamp<int64_t>((missing + (int64_t{1} << shift) / 2) >> shift, -8, 7);
        const int64_t decoded = ((nibble << shift) + predicted + 1024) >> 11;
        frame.nibbles[i] = int(nibble);
        // The next prediction uses the decoded sample, not the true one, so rounding errors are
        // seen and corrected as they arise.
        frame.history = {int32_t(std::clamp<int64_t>(decoded, INT16_MIN, INT16_MAX)), frame.history[0]};
        const int64_t error = frame.history[0] - samples[i];
        frame.error += error * error;
    }
    if (frame.error < best->error) *best = frame;
}

// The lowest one that reaches what the predictor leaves, as if it were never wrong about the samples before.
int AdpcmEncoder::ScaleFor(std::span<const int16_t, kAdpcmFrameSamples> samples, int predictor) const {
    const Predictor& pair = m_predictors[predictor];
    std::array<int32_t, 2> before = m_history;
    int64_t most = 0;
    for (int16_t sample : samples) {
        const int64_t predicted = int64_t{pair[0]} * before[0] + int64_t{pair[1]} * before[1];
        most = std::max(most, std::abs(sample * int64_t{2048} - predicted));
        before = {sample, before[0]};
    }
    // The limit is 7.5 steps, the highest nibble and half a step of rounding. A miss of 40000
    // exceeds 15360 and 30720 but not 61440, so the scale is 2.
    int scale = 0;
    while (scale < kHighestScale && most > int64_t{15} << (10 + scale)) ++scale;
    return scale;
}

// Needs at least one sample; those beyond the first 14 are ignored.
void AdpcmEncoder::Encode(std::span<const int16_t> given, std::vector<uint8_t>* out) {
    std::array<int16_t, kAdpcmFrameSamples> samples;
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = given[std::min(i, given.size() - 1)];
    Frame best;
    for (int predictor = 0; predictor < 8; ++predictor) {
        const int scale = ScaleFor(samples, predictor);
        // ScaleFor reckons with the true samples but Try with decoded ones, so a neighbouring
        // scale can turn out better.
        for (int near : {scale, scale - 1, scale + 1})
            if (near >= 0 && near <= kHighestScale) Try(samples, predictor, near, &best);
    }
    m_history = best.history;
    // Predictor 3 with scale 5 gives 0x35.
    out->push_back(uint8_t(best.predictor << 4 | best.scale));
    for (int i = 0; i < kAdpcmFrameSamples; i += 2)
        out->push_back(uint8_t((best.nibbles[i] & 15) << 4 | (best.nibbles[i + 1] & 15)));
}
