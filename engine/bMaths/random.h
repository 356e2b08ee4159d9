// The one random sequence that effects, minigames and rules share, and fast or safe number conversions.
// Only the main thread draws random numbers: every draw moves the sequence for all.
#pragma once

#include <bit>
#include <cstdint>
#include <iterator>
#include <limits>
#include <utility>

inline uint32_t bHoldRand = 1;

inline void bmSRand(uint32_t seed) { bHoldRand = seed; }

// 0 to 32767
inline int bmRand() {
    bHoldRand = bHoldRand * 214013 + 2531011;
    return (bHoldRand >> 16) & 0x7FFF;
}

inline float bmRandShare() { return float(bmRand()) / 32767; }  // 0 to 1

// Each order is as likely.
template <class Items>
void bmShuffle(Items& items) {
    for (size_t left = std::size(items); left > 1; --left)
        std::swap(items[left - 1], items[size_t(bmRand()) % left]);
}

// Never below the true root and up to 6.1 % above it; exact for powers of 4. The root of 0 is 8.1e-20, so it may be
// divided by.
inline float bmSqrtApprox(float x) {
    constexpr uint32_t kOne = 0x3F800000;
    const int32_t halved = int32_t(std::bit_cast<uint32_t>(x) - kOne) >> 1;
    return std::bit_cast<float>(uint32_t(halved) + kOne);
}

// Truncates; what doesn't fit becomes the nearest value that does, and NaN becomes 0.
template <typename Int = int32_t>
constexpr Int bmFloatToInt(double x) {
    using Limits = std::numeric_limits<Int>;
    if (x >= double(Limits::max())) return Limits::max();
    if (x <= double(Limits::min())) return Limits::min();
    return x == x ? Int(x) : Int(0);
}
