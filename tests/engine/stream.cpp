/*
 * Plays streams from a package and compares what the console would put out with what was stored.
 * Start stores the streams, loads them and keeps them in order; Play starts one with Note as its
 * callback, and RunFrames then lets the engine load and play block after block. Two shared
 * counters tell how often streams stopped or looped. Later tests disturb the playing with pauses,
 * stops, disc errors and shortages, and check that callbacks come the right number of times and
 * that nothing stays allocated.
 */
#include "bSound/stream.h"

#include "bKernel/bkgLoader.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bSound/aram.h"
#include "console/dvd.h"
#include "soundTest.h"

// That is 16384 groups of 14 samples. At 48000 a second one block lasts 286 frames, a number that
// several waits below rest on.
constexpr size_t kBlockSamples = 229376;  // of a mono stream

class Stream : public SoundTest {
  protected:
    static DiscFile File(const char* name, const std::vector<std::vector<int16_t>>& channels, bool loops) {
        DiscData data = StoreStream(channels, kRate, loops);
        return {name, "ASTR", std::move(data.bytes), std::move(data.tail), data.tailWord};
    }

    void Start(const std::vector<DiscFile>& files) {
        // The counters are static and outlive each test, so they are set back before anything
        // plays.
        g_stopped = g_looped = 0;
        StartSound(files);
        for (const DiscFile& file : files) {
            auto* stream = Load<_TBAudioStream>(file.name.c_str(), BRES_AUDIOSTREAM);
            // The streams are used by position, so one that fails to load ends Start instead of
            // letting the later ones move up.
            ASSERT_NE(stream, nullptr) << file.name;
            streams.push_back(stream);
        }
    }

    static int Play(_TBAudioStream* stream, uint32_t flags = 0) {
        return bsPlayAudioStream(stream, flags, 255, 0, 0, Note);
    }

    // A callback gets only the stream and the reason, no pointer to the test; hence the static
    // counters. Any reason but a stop counts as a loop.
    static void Note(_TBAudioStream*, EBSoundStreamCallbackReason reason) {
        ++(reason == BAUDIO_HAS_STOPPED ? g_stopped : g_looped);
    }

    static inline int g_stopped, g_looped;
    std::vector<_TBAudioStream*> streams;
};

// Compares what is heard with what was stored, sample for sample: how far apart in dB the levels are, and how much
// of it is something else.
static void ExpectSame(const std::vector<int16_t>& heard, const std::vector<int16_t>& stored, size_t count) {
    double product = 0, power = 0, heardPower = 0;
    // Side drops leading zeros, and a sweep starts with sin(0) = 0, so what is heard begins one
    // sample later than what was stored.
    const size_t first = stored[0] == 0;  // silence isn't seen
    ASSERT_GE(heard.size(), count - first);
    for (size_t i = first; i < count; ++i) {
        // Beyond its end the stored sound starts over, which lets looped playing be compared as
        // well.
        const double sample = stored[i % stored.size()], other = heard[i - first];
        product += sample * other;
        power += sample * sample;
        heardPower += other * other;
    }
    // This is the factor that fits the stored sound best to the heard one. What it can't explain
    // has the power heardPower - level * product; below -35 dB that is less than about 0.03 per
    // cent of the stored power.
    const double level = product / power;
    EXPECT_NEAR(20 * std::log10(level), 0, 0.3);
    EXPECT_LT(10 * std::log10((heardPower - level * product) / power), -35);
}

class StreamShapes : public Stream, public testing::WithParamInterface<std::pair<size_t, bool>> {};

TEST_P(StreamShapes, PlayWhatWasStoredSampleForSample) {
    const auto [channels, loops] = GetParam();
    // Loops are tried with even numbers of blocks, sounds that end with odd ones too.
    const std::vector<int> blockCounts = loops ? std::vector{2, 6} : std::vector{1, 2, 3, 7};
    std::vector<DiscFile> files;
    std::vector<std::vector<std::vector<int16_t>>> sounds;
    for (int blocks : blockCounts) {
        const size_t whole = SamplesInTwoBlocks(channels) * size_t(blocks) / 2;
        // A loop fills its blocks to the end. Sounds that end stop a third of a block short, so
        // that their last block is only partly used.
        const size_t length = loops ? whole : whole - kBlockSamples / channels / 3;
        sounds.push_back({Sweep(length)});
        // The second channel falls while the first rises, so that mixed-up sides would show.
        if (channels == 2) sounds.back().push_back(Sweep(length, 3000, 300));
        files.push_back(File(std::to_string(blocks).c_str(), sounds.back(), loops));
    }
    Start(files);
    for (size_t i = 0; i < files.size(); ++i) {
        SCOPED_TRACE(files[i].name + " blocks");
        const std::vector<std::vector<int16_t>>& sound = sounds[i];
        // Two and a half lengths cross the loop's end twice, which is the count expected below.
        // The half length to the third crossing leaves room for the 30 extra frames.
        const size_t length = sound[0].size(), count = loops ? length * 5 / 2 : length;
        RunFrames(2);  // what a stopped sound leaves behind dies away
        m_sound.clear();
        g_stopped = g_looped = 0;
        ASSERT_TRUE(Play(streams[i]));
        EXPECT_EQ(streams[i]->blocks, blockCounts[i]);
        RunFrames(int(count * 60 / kRate) + 30);
        if (loops) {
            EXPECT_EQ(g_looped, 2);
            bsStopAudioStream(streams[i]);
        } else {
            // A stream reports its stop only after the silence that fills its last block, so one
            // more block's time is allowed for it.
            RunFrames(int(kBlockSamples * 60 / kRate));
        }
        EXPECT_EQ(g_stopped, 1);
        EXPECT_EQ(streams[i]->status, BAUDIO_STOPPED);
        // For mono, front and back are the same channel, and both sides must carry it.
        ExpectSame(Side(0), sound.front(), count);
        ExpectSame(Side(1), sound.back(), count);
    }
}

INSTANTIATE_TEST_SUITE_P(, StreamShapes,
                         testing::Values(std::pair{1, false}, std::pair{1, true}, std::pair{2, false},
                                         std::pair{2, true}));

TEST_F(Stream, EndsWithItsLengthInBothChannels) {
    constexpr uint32_t kUnits = 800;
    // 800 * 36 / 8 * 14 = 50400 samples, less the 56 that 32 bytes would hold, 14 for each 8:
    // 50344.
    constexpr size_t kHeard = kUnits * 36 / 8 * 14 - 56;  // no sound stands in the first 32 bytes
    std::vector<DiscFile> files = {File("mono", {Sweep(100000)}, false),
                                   File("stereo", {Sweep(100000), Sweep(100000, 900, 100)}, false)};
    // The length goes into the header high byte first: 800 is 3 * 256 + 32. The files hold 100000
    // samples, so the sound must end early, by the header and not by its data.
    for (DiscFile& file : files) file.bytes[0xBA] = kUnits >> 8, file.bytes[0xBB] = kUnits & 255;
    Start(files);
    for (_TBAudioStream* stream : streams) {
        m_sound.clear();
        Play(stream);
        RunFrames(200);
        ExpectSame(Side(0), Sweep(100000), kHeard);
        ExpectSame(Side(1), stream == streams[0] ? Sweep(100000) : Sweep(100000, 900, 100), kHeard);
        const Loudness after = Listen();
        // Silence has to be exact here, in both sides and from the first sample of the stretch.
        EXPECT_EQ(after.left + after.right, 0);
        bsStopAudioStream(stream);
        RunFrames(2);
    }
}

TEST_F(Stream, FollowsTheSoundModeWhileItPlays) {
    const size_t length = SamplesInTwoBlocks(2);
    Start({File("left", {Tone(length, 500), std::vector<int16_t>(length)}, true)});
    Play(streams[0]);
    RunFrames(30);
    for (const EBSoundMode mode : {BSOUND_MONO, BSOUND_STEREO}) {
        bsSetSoundMode(mode);
        // One frame passes first, so that the measurement holds none of the former mode.
        RunFrames(1);
        const Loudness heard = Listen();
        // In mono the left tone is shared between both sides at half its loudness.
        EXPECT_NEAR(heard.left, mode == BSOUND_MONO ? 0.5 : 1, 0.03);
        EXPECT_NEAR(heard.right, mode == BSOUND_MONO ? 0.5 : 0, 0.03);
    }
}

TEST_F(Stream, FindsItsMarkers) {
    DiscFile file = File("marked", {Sweep(1000)}, false);
    const size_t offset = file.bytes.size();
    // The header gets the number of markers and where they start, the end of the file's data. Only
    // the low two bytes of that place are written, so the data must be shorter than 65536 bytes.
    file.bytes[0x9F] = 3;
    file.bytes[0xA2] = uint8_t(offset >> 8);
    file.bytes[0xA3] = uint8_t(offset);
    for (const uint8_t position : {100, 200, 250}) file.bytes.insert(file.bytes.end(), {0, 0, 0, position});
    Start({file});
    // The answer is the last marker at or before the position: 249 is past 200 but not 250, so it
    // gives 1. Before the first marker it is -1.
    const std::pair<int, int> cases[] = {{50, -1}, {100, 0}, {249, 1}, {999, 2}};
    for (const auto& [position, marker] : cases)
        EXPECT_EQ(bsFindAudioStreamMarker(streams[0], position), marker) << position;
}

class ThreeStreams : public Stream {
  protected:
    // The streams are loaded in the constructor, so each test begins with the engine running and
    // nothing playing.
    ThreeStreams() {
        Start({File("low", {Tone(SamplesInTwoBlocks(1), 200)}, true),
               File("high", {Tone(SamplesInTwoBlocks(1), 1200)}, true), File("short", {Tone(60000, 400)}, false)});
        low = streams[0];
        high = streams[1];
        third = streams[2];
    }

    _TBAudioStream *low, *high, *third;
};

TEST_F(ThreeStreams, TwoPlayTogetherAndAThirdIsRefused) {
    ASSERT_TRUE(Play(low));
    // The high tone goes to the right and the low one later to the left, so that each can be
    // measured on its own side.
    ASSERT_TRUE(bsPlayAudioStream(high, 0, 255, 255, 0, Note));
    const std::string log = LogOf([&] { EXPECT_FALSE(Play(third)); });
    EXPECT_TRUE(Contains(log, "The maximum number of streams are already playing\n")) << log;
    RunFrames(30);
    bsSetAudioStreamVolume(low, 255, -255, -1);
    RunFrames(1);
    Loudness heard = Listen(30);
    EXPECT_NEAR(heard.left, 1, 0.02);
    EXPECT_NEAR(heard.right, 1, 0.02);
    EXPECT_NEAR(heard.hertz, 1200, 10);
    bsSetGlobalAudioStreamVolume(128);
    RunFrames(1);
    // A volume of 128 is 10 dB down: 10^(-10/20) = 0.316.
    EXPECT_NEAR(Listen().left, 0.316, 0.02);
    bsSetGlobalAudioStreamVolume(255);
    bsStopAudioStream(high);
    // The refused start hasn't called back, so this is the first stop, and it frees a place at
    // once.
    EXPECT_EQ(g_stopped, 1);
    EXPECT_TRUE(Play(third));
}

TEST_F(ThreeStreams, PlaysAtOtherFrequenciesWithinLimits) {
    low->frequency = 6000;
    Play(low);
    RunFrames(60);
    // The tone of 200 Hz scales with the frequency out of 48000, so 6000 makes 25 Hz. Zero goes
    // back to the stream's own 6000. 5000 is raised to 8000, which gives 33.3 Hz, and 96000 is
    // lowered to 48000.
    const std::pair<int, double> cases[] = {{0, 25}, {5000, 33.3}, {24000, 100}, {96000, 200}};
    for (const auto& [frequency, hertz] : cases) {
        bsSetAudioStreamFrequency(low, frequency);
        EXPECT_NEAR(Listen(60).hertz, hertz, 2) << frequency;
    }
}

TEST_F(ThreeStreams, WaitsWhenItIsHeldOrPaused) {
    Play(third, BAUDIO_HOLD);
    bsSetAudioStreamFlags(third, BAUDIO_PAUSED);
    EXPECT_FALSE(bsGetAudioStreamFlags(third, BAUDIO_PAUSED)) << "it is still starting";
    RunFrames(30);
    EXPECT_TRUE(bsGetAudioStreamFlags(third, BAUDIO_PAUSED));
    EXPECT_TRUE(Side(0).empty());
    for (int i = 0; i < 2; ++i) {
        bsClearAudioStreamFlags(third, BAUDIO_PAUSED);
        RunFrames(20);
        EXPECT_GT(Listen().left, 0.9);
        bsSetAudioStreamFlags(third, BAUDIO_PAUSED);
        // The position taken at the pause must be unchanged 300 frames later, and the next round
        // must go on with sound.
        const int position = bsGetAudioStreamPosition(third);
        RunFrames(300);
        EXPECT_EQ(Listen().left, 0);
        EXPECT_EQ(bsGetAudioStreamPosition(third), position);
    }
    bsClearAudioStreamFlags(third, BAUDIO_PAUSED);
    // The 60000 samples end after 75 frames. Some 172 frames have been played by now, fewer than
    // the 286 of the whole block, so the stop is still to come.
    RunFrames(120);
    EXPECT_EQ(g_stopped, 0) << "the silence behind it still plays";
}

TEST_F(ThreeStreams, StopsAtAnyMoment) {
    // Both heaps are measured before the first start, so a block left behind at any stage of
    // loading shows in that very round.
    const int free = bkARAMHeapFreeSpace(), memory = bkHeapFreeSpace();
    for (int frames = 0; frames < 24; ++frames) {
        for (_TBAudioStream* stream : {low, third}) {
            // Odd rounds start the streams held, even ones freely.
            ASSERT_TRUE(Play(stream, frames % 2 * BAUDIO_HOLD));
            RunFrames(frames);
        }
        bStopAllAudioStreams();
        EXPECT_EQ(g_stopped, 2 * (frames + 1));
        EXPECT_EQ(bkARAMHeapFreeSpace(), free);
        EXPECT_EQ(bkHeapFreeSpace(), memory);
    }
    ASSERT_TRUE(Play(low));
    EXPECT_TRUE(Play(low)) << "starts again";
    // The 24 rounds stopped two streams each, 48 in all. Playing a stream that is already playing
    // stops it first, which is the 49th.
    EXPECT_EQ(g_stopped, 49);
}

static void CloseCover(const char*, const char*, const _TBEventData*, void* context) {
    // The event comes again and again while the error lasts. The thirtieth call closes the cover,
    // and each one waits for a retrace so that time goes on meanwhile.
    if (++*static_cast<int*>(context) == 30) DVDForceState(DVD_STATE_IDLE);
    VIWaitForRetrace();
}

TEST_F(ThreeStreams, StopsForAnErrorOfTheDisc) {
    int errors = 0;
    bkTrapEventCallback("_DiskError", CloseCover, &errors);
    for (int frames : {2, 30}) {  // while it starts, and while it plays
        errors = g_stopped = 0;
        Play(low);
        Play(high);
        RunFrames(frames);
        DVDForceState(DVD_STATE_COVER_OPEN);
        RunFrames(1);
        // All these calls fall within the single frame above: the update doesn't return before the
        // disc is ready again.
        EXPECT_GE(errors, 30);
        EXPECT_EQ(g_stopped, 2);
        EXPECT_EQ(Listen().left, 0);
    }
    // After both errors a stream has to start and sound as if nothing had happened.
    Play(low);
    RunFrames(30);
    EXPECT_GT(Listen().left, 0.9);
}

TEST_F(ThreeStreams, StopsAfterAReadThatFailed) {
    Play(low);
    RunFrames(1);
    // The failure is set once the start is under way, so a read for the stream meets it rather
    // than the call to Play.
    DVDFailReads(1);
    const std::string log = LogOf([] { RunFrames(20); });
    EXPECT_TRUE(Contains(log, "BlockLoadedCallback: Load failed with error 5: ")) << log;
    EXPECT_EQ(g_stopped, 1);
    EXPECT_EQ(low->status, BAUDIO_STOPPED);
    EXPECT_FALSE(bsGetAudioStreamFlags(low, BAUDIO_PAUSED));
}

TEST_F(ThreeStreams, OneBlockCanLoop) {
    Play(third, BAUDIO_LOOP);
    // The loop comes round after the whole block, not after the 60000 samples, so two blocks' time
    // gives two loops. The 30 frames more land within the tone again.
    RunFrames(int(kBlockSamples * 60 / kRate) * 2 + 30);
    EXPECT_GT(Listen().left, 0.9);
    EXPECT_EQ(g_looped, 2);
}

TEST_F(ThreeStreams, WaitsForRoomInTheLoadersList) {
    std::vector<uint8_t> buffer(0x40000);
    // Requests are added until one is refused, so the list is full when the stream wants its first
    // block. They share one buffer, as their contents don't matter.
    while (bQueueBackgroundLoad({.buffer = buffer.data(), .path = "sounds.gcp", .size = int(buffer.size())}))
        continue;
    Play(low);
    RunFrames(1);
    // The stream found no room for its load, yet Play must not have given up: it tries again and
    // is heard once the list empties.
    EXPECT_TRUE(bIsBkgChannelQueueEmpty(BKGCHANNEL_AUDIO1));
    RunFrames(90);
    EXPECT_GT(Listen().left, 0.9);
}

TEST_F(ThreeStreams, ARefusedStartChangesNothing) {
    int largest = 0;
    bkARAMHeapFreeSpace(&largest);
    // The 300000 bytes left over are enough for one playing stream but not for two.
    _TARAMBlock* all = bARAMHeapAlloc(largest - 300000, 0);
    ASSERT_TRUE(Play(low));
    EXPECT_FALSE(Play(high)) << "auxiliary RAM is full";
    EXPECT_EQ(high->status, BAUDIO_STOPPED);
    // Stopping a stream that didn't start must neither call back nor touch the one that plays.
    bsStopAudioStream(high);
    RunFrames(30);
    EXPECT_GT(Listen().left, 0.9) << "the other one plays on";
    EXPECT_EQ(g_stopped, 0);
    bARAMHeapFree(all);
}
