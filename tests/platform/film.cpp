#include "console/hvqm4.h"

#include <algorithm>
#include <vector>

// Four blocks of Y from the future, those of U from the past, those of V from the future.
TEST(FilmDecoder, CopiesBlocksFromThePastAndTheFuture) {
    constexpr uint8_t kSizes[] = {0, 16, 0, 16, 2, 2};
    HVQM4SeqObj sequence;
    HVQM4InitSeqObj(&sequence, kSizes);
    std::vector<int32_t> work(HVQM4BuffSize(&sequence) / sizeof(int32_t));
    HVQM4SetBuffer(&sequence, work.data());
    const std::vector<uint8_t> past(16 * 16 * 3 / 2, 10), future(past.size(), 20);
    std::vector<uint8_t> picture(past.size());
    constexpr uint8_t kData[] = {64, 0b00101'1'01, 0b0'0'010'1'00};
    ASSERT_TRUE(HVQM4DecodeBpic(&sequence, kData, sizeof kData, picture.data(), past.data(), future.data()));
    std::vector<uint8_t> expected(256, 20);
    expected.resize(256 + 64, 10);
    expected.resize(256 + 128, 20);
    EXPECT_EQ(picture, expected);
    EXPECT_FALSE(HVQM4DecodeBpic(&sequence, kData, 2, picture.data(), past.data(), future.data()));
}
