// How the pictures of films are coded, for the decoder and for those who write films.
//
// A picture is three planes, Y and then U and V of half its width and height, in blocks of 8 x 8 from the top left.
// Its data is a byte, the step of the levels in eighths, and then bits, the highest of each byte first. Numbers are
// Exp-Golomb codes of order 0. Plane by plane, row by row of blocks:
// - In a predicted picture, the number of blocks that are those of another picture and come before the next coded
//   one, or before the end of the plane. In a bidirectional picture a bit follows for all of them: 0 for the past
//   picture, 1 for the future one.
// - A coded block has the difference of its first level to that of the coded block before it in the row (0, 1, -1,
//   2...) and the number of its other levels that aren't 0. For each of these, in the order of kHVQM4Order, there
//   are the zeros before it, its size less 1, and a bit that is 1 for a negative one.
#pragma once

#include <array>
#include <cstdint>

constexpr int kHVQM4Block = 8;
constexpr int kHVQM4Levels = kHVQM4Block * kHVQM4Block;

// A level of 1 at row v and column u is a block of the samples Waves[v][y] * Waves[u][x] * step. They are at right
// angles to each other; their lengths differ.
constexpr int8_t kHVQM4Waves[kHVQM4Block][kHVQM4Block] = {
    {8, 8, 8, 8, 8, 8, 8, 8},         {12, 10, 6, 3, -3, -6, -10, -12}, {8, 4, -4, -8, -8, -4, 4, 8},
    {10, -3, -12, -6, 6, 12, 3, -10}, {8, -8, -8, 8, 8, -8, -8, 8},     {6, -12, 3, 10, -10, -3, 12, -6},
    {4, -8, 8, -4, -4, 8, -8, 4},     {3, -6, 10, -12, 12, -10, 6, -3}};

// From the lowest frequencies to the highest.
constexpr std::array<uint8_t, kHVQM4Levels> kHVQM4Order = [] {
    std::array<uint8_t, kHVQM4Levels> order{};
    int at = 0;
    for (int diagonal = 0; diagonal < 2 * kHVQM4Block - 1; diagonal++) {
        for (int i = 0; i <= diagonal; i++) {
            const int u = diagonal % 2 ? diagonal - i : i, v = diagonal - u;
            if (u < kHVQM4Block && v < kHVQM4Block) order[at++] = uint8_t(v * kHVQM4Block + u);
        }
    }
    return order;
}();

// What a level of 1 adds to the samples, in 1 / kHVQM4One, before the waves. High frequencies, which the eye sees
// less of, have larger steps.
constexpr int kHVQM4OneBits = 14;
constexpr std::array<int32_t, kHVQM4Levels> HVQM4Steps(int eighths) {
    constexpr int kReciprocalLengths[kHVQM4Block] = {181, 170, 229, 170, 181, 170, 229, 170};  // of 4096
    std::array<int32_t, kHVQM4Levels> steps{};
    for (int i = 0; i < kHVQM4Levels; i++) {
        const int u = i % kHVQM4Block, v = i / kHVQM4Block;
        const int weight = 16 + u + v;  // of 16
        steps[i] = eighths * weight * (kReciprocalLengths[u] * kReciprocalLengths[v]) >> 17;
        if (steps[i] < 1) steps[i] = 1;
    }
    return steps;
}
