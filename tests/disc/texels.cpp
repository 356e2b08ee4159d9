/*
 * Encodes tiny pictures to 16-bit texels and counts the distinct values, to tell where colours get
 * mixed.
 */
#include "pictures/texels.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

// Of a picture whose halves have these colours.
static size_t CountColours(const Colour& left, const Colour& right) {
    Picture picture(4, 4);
    for (int i = 0; i < 16; ++i) picture.pixels[size_t(i)] = i % 4 < 2 ? left : right;
    const std::vector<uint8_t> texels = EncodeTexels({&picture, 1}, BTEXFORMAT_RGB565, nullptr);
    std::set<int> colours;
    for (size_t i = 0; i < texels.size(); i += 2) colours.insert(texels[i] << 8 | texels[i + 1]);
    return colours.size();
}

TEST(Texels, MixSixteenBitColoursOnlyInGradients) {
    // Half of 31 is 15.5, between two steps of red. Flat areas and hard edges must still give one
    // value per colour; only the slight change to 0.51 may mix.
    constexpr Colour kBetweenSteps = {0.5f, 0.5f, 0.5f, 1}, kNear = {0.51f, 0.5f, 0.5f, 1}, kFar = {1, 0, 0, 1};
    EXPECT_EQ(CountColours(kBetweenSteps, kBetweenSteps), 1);
    EXPECT_EQ(CountColours(kBetweenSteps, kFar), 2);
    EXPECT_GT(CountColours(kBetweenSteps, kNear), 1);
}
