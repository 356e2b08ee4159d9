// Packs sound to four bits a sample: frames of 8 bytes hold 14 samples, each predicted from the two before it.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

constexpr int kAdpcmFrameSamples = 14;
constexpr int kAdpcmFrameBytes = 8;

class AdpcmEncoder {
  public:
    using Predictor = std::array<int16_t, 2>;  // 2048 is 1

    // Finds the predictors that suit the sound. The first one predicts nothing.
    explicit AdpcmEncoder(std::span<const int16_t> sound);

    // Appends the next frame. After the last sample it is held.
    void Encode(std::span<const int16_t> samples, std::vector<uint8_t>* out);
    // What follows is decoded as after these samples, the last one first.
    void Restart(std::array<int32_t, 2> history = {}) { m_history = history; }

    const std::array<Predictor, 8>& Predictors() const { return m_predictors; }

  private:
    struct Frame;
    int ScaleFor(std::span<const int16_t, kAdpcmFrameSamples> samples, int predictor) const;
    void Try(std::span<const int16_t, kAdpcmFrameSamples> samples, int predictor, int scale, Frame* best) const;

    std::array<Predictor, 8> m_predictors = {};
    std::array<int32_t, 2> m_history = {};  // the last sample first
};
