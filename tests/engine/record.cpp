/*
 * Records a channel's value and three bytes of the caller's for 2000 frames, then plays them back
 * into a channel created anew. Recording may return another pointer each time, so the caller must
 * go on with the latest one.
 */
#include "bInput/record.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "bInput/input.h"
#include "bKernel/heap.h"

TEST(Recording, PlaysBackWhatItRecorded) {
    constexpr int kFrames = 2000;
    _TBIChannelMap *other = biCreateMap(2), *map = biCreateMap(3);
    biCreateChannel(map, "other", BCHANNEL_AXIS, 0, 0, 0, 0);
    // Without a channel marked for recording there is nothing to start.
    EXPECT_EQ(biStartRecording(3), nullptr);
    _TBIInputChannel* channel = biCreateChannel(map, "steer", BCHANNEL_AXIS, BCHANNEL_RECORD, 0, 0, 0);

    _TBInputRecording* recording = biStartRecording(3);
    for (int i = 0; i < kFrames; i++) {
        channel->value = i - 32760;
        char bytes[3] = {static_cast<char>(i), 2, 3};
        recording = biRecordInputs(recording, bytes);
        if (i == kFrames / 2) biDeleteMap(other);
    }
    // A frame takes five bytes: two for the channel's value and three from the caller.
    EXPECT_EQ(biStopRecording(recording), 32 + 8 + kFrames * 5);

    std::vector<char> image(biStopRecording(recording));
    std::memcpy(image.data(), recording, image.size());
    bFixupPlayBackData(recording);
    EXPECT_NE(std::memcmp(image.data(), recording, image.size()), 0);
    // The conversion undoes itself, so the second call makes the data playable here again.
    bFixupPlayBackData(recording);
    EXPECT_EQ(std::memcmp(image.data(), recording, image.size()), 0);

    biResetMap(map);
    channel = biCreateChannel(map, "steer", BCHANNEL_AXIS, 0, 0, 0, 0);  // in another place than before
    biStartPlayback(recording);
    char bytes[3];
    for (int i = 0; i < kFrames; i++) {
        ASSERT_EQ(biPlaybackInputs(recording, bytes), 0);
        ASSERT_EQ(channel->value, i - 32760);
        ASSERT_EQ(bytes[0], static_cast<char>(i));
    }
    // Past the end, playback returns 1 and leaves the channel alone.
    channel->value = 5;
    EXPECT_EQ(biPlaybackInputs(recording, bytes), 1);
    EXPECT_EQ(channel->value, 5);
    bkHeapFree(recording);
    biDeleteAllMaps();
}
