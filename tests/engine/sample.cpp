/*
 * Plays short sine tones through the sample channels and judges them by the sound that comes out
 * or by the channel numbers returned. The fixture loads a plain, a packed and a differently
 * pitched tone; a test starts them, lets frames run so that sound is produced, and then listens.
 * Channels are shared and stay busy until a sound is stopped or has ended and an update has
 * passed, so the loops stop everything between two cases.
 */
#include "bSound/sample.h"

#include "bSound/aram.h"
#include "bSound/positional.h"
#include "soundTest.h"

class Sample : public SoundTest {
  protected:
    static DiscFile File(const char* name, std::vector<uint8_t> bytes) { return {name, "SAMP", std::move(bytes)}; }

    Sample() {
        StartSound({File("tone", StoreSample(Tone(9600, 500), kRate, false)),
                    File("packed", StoreSample(Tone(9600, 500), kRate, true)),
                    File("other", StoreSample(Tone(9600, 700), kRate, true))});
        tone = Load<_TBSample>("tone", BRES_SAMPLE);
        packed = Load<_TBSample>("packed", BRES_SAMPLE);
        other = Load<_TBSample>("other", BRES_SAMPLE);
    }

    _TBSample *tone, *packed, *other;
};

TEST_F(Sample, PlaysAtItsPitchVolumeAndPan) {
    const struct {
        _TBSample* sample;
        // A frequency of 0 keeps the sample's own rate; 24000 halves 500 Hz to 250 and 96000
        // doubles it. The volume is not linear: 128 gives 0.316 and 64 gives 0.1, a tenth of the
        // power for each halving. Values beyond 255 act like 255.
        int volume, pan, frequency;
        double left, right, hertz;
    } cases[] = {
        {tone, 255, 0, 0, 1, 0.98, 500},         {packed, 255, 0, 0, 1, 0.98, 500},
        {tone, 128, 0, 24000, 0.316, 0.31, 250}, {packed, 64, -255, 96000, 0.1, 0, 1000},
        {tone, 255, 255, 0, 0, 1, 500},          {packed, 255, -128, 0, 1, 0.48, 500},
        {tone, 1 << 20, 1 << 20, 0, 0, 1, 500},  // as a script may have it
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.volume << ' ' << c.pan << ' ' << c.frequency);
        // Looped, because the tone lasts only 9600 samples.
        const int channel = bsPlaySample(c.sample, c.volume, c.pan, c.frequency, BSAMPLE_LOOP);
        RunFrames(1);
        const Loudness heard = Listen();
        EXPECT_NEAR(heard.left, c.left, 0.02);
        EXPECT_NEAR(heard.right, c.right, 0.02);
        EXPECT_NEAR(heard.hertz, c.hertz, 12);
        bsStopChannel(channel);
        // Lets the stopped channel fall silent before the next case is heard.
        RunFrames(1);
    }
    // Volume 0 takes no channel at all.
    EXPECT_EQ(bsPlaySample(tone, 0, 0, 0, 0), -1);
}

TEST_F(Sample, SoundsAsItWasPacked) {
    bsPlaySample(packed, 255, -1, 0, 0);
    RunFrames(15);
    const std::vector<int16_t> heard = Side(0), tone = Tone(9600, 500);
    double noise = 0, signal = 0;
    for (size_t i = 0; i + 1 < tone.size(); ++i) {
        noise += std::pow(heard.at(i) - tone[i + 1], 2);  // the first sample is 0
        signal += std::pow(tone[i + 1], 2);
    }
    // At -40 dB the error has less than a ten-thousandth of the signal's power, about one percent
    // in amplitude.
    EXPECT_LT(10 * std::log10(noise / signal), -40);
    // The tone ends after 9600 samples; from 10200 on, nothing but exact zeros may follow.
    EXPECT_EQ(std::count(heard.begin() + 10200, heard.end(), 0), ptrdiff_t(heard.size()) - 10200);
}

TEST_F(Sample, LoadsPackedSoundsOfEveryLength) {
    constexpr size_t kFilledTo = 56;  // samples in the 32 bytes that a file is padded to
    std::vector<DiscFile> files;
    // Packed sound comes in frames of 14 samples, so the lengths 43 to 56 fill the last frame with
    // 1 to 14 of them, which covers every remainder.
    for (size_t length = kFilledTo - 13; length <= kFilledTo; ++length)
        files.push_back(File(std::to_string(length).c_str(), StoreSample(Tone(length, 500), kRate, true)));
    Put("lengths.gcp", WritePackage(4, files));
    _TBPackageIndex* lengths = bkOpenPackage("lengths");
    EXPECT_EQ(bLoadPackageResources(lengths, 1 << BRES_SAMPLE, kDefaultResourceGroup, 0), int(files.size()));
    bDeletePackageResources(lengths->packageId, kAllResourceTypes);
    bkClosePackage(lengths);
}

TEST_F(Sample, LoopsHaveNoGap) {
    std::vector<DiscFile> files;
    // 430 Hz for 0.3 s makes 129 whole waves, so the end meets the start and a jump can only come
    // from the playing.
    for (const char* format : {"pcm", "adpcm"})
        files.push_back(File(format, MakeSample({"", {format, "48000", "loop", "sine:430:time=0.3"}}).bytes));
    Put("loops.gcp", WritePackage(4, files));
    _TBPackageIndex* loops = bkOpenPackage("loops");
    for (const DiscFile& file : files) {
        auto* loop =
            static_cast<_TBSample*>(bLoadResource(loops, file.name.c_str(), BRES_SAMPLE, kDefaultResourceGroup));
        ASSERT_TRUE(loop);
        m_sound.clear();
        bsPlaySample(loop, 255, 0, 0, BSAMPLE_FORCE_LOOP);
        RunFrames(90);
        bsStopAllChannels();
        const std::vector<int16_t> heard = Side(0);
        // Finds the largest step between neighbouring samples, as a gap or a click would stand out
        // from the sine's own slope.
        const auto steepest = [&](size_t begin, size_t end) {
            int step = 0;
            for (size_t i = begin + 1; i < end; ++i) step = std::max(step, std::abs(heard[i] - heard[i - 1]));
            return step;
        };
        // The loop is 14400 samples long: the span up to 3000 holds no seam and serves as the
        // measure, while the one up to 60000 crosses four. The first 1000 are left out of both.
        EXPECT_LT(steepest(1000, 60000), steepest(1000, 3000) * 1.1) << file.name;
    }
    bDeletePackageResources(loops->packageId, kAllResourceTypes);
    bkClosePackage(loops);
}

TEST_F(Sample, FlagsDecideWhatMayPlayTogether) {
    tone->group = packed->group = 1;
    other->group = 2;
    const struct {
        // The sample's own flags and those of the call combine, and the same flag in both cancels
        // out: STOP_SAME twice lets the first one go on. Where stopping and refusing meet, the
        // first is stopped and the new one starts.
        uint32_t own, call;
        _TBSample* first;
        bool starts, firstGoesOn;
    } cases[] = {
        {0, 0, tone, true, true},
        {BSAMPLE_STOP_SAME, 0, tone, true, false},
        {BSAMPLE_STOP_SAME, BSAMPLE_STOP_SAME, tone, true, true},
        {0, BSAMPLE_REFUSE_SAME, tone, false, true},
        {0, BSAMPLE_REFUSE_SAME, packed, true, true},
        {BSAMPLE_STOP_SAME, BSAMPLE_REFUSE_SAME, tone, true, false},
        {0, BSAMPLE_STOP_GROUP, packed, true, false},
        {0, BSAMPLE_REFUSE_GROUP, packed, false, true},
        {0, BSAMPLE_REFUSE_GROUP, other, true, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.own << ' ' << c.call);
        bsPlaySample(c.first, 255, 0, 0, BSAMPLE_FORCE_LOOP);
        // Set only after the first sound has begun, so that the flags affect the second start
        // alone.
        bsSetSampleFlags(tone, 0xF, c.own);
        EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, c.call) >= 0, c.starts);
        EXPECT_EQ(bsGetNoofActiveChannels(), c.starts + c.firstGoesOn);
        bsSetSampleFlags(tone, 0xF, 0);
        bsStopAllChannels();
    }
    bsPlaySample(tone, 255, 0, 0, 0);
    // 20 frames are a third of a second, longer than the tone's 0.2 s.
    RunFrames(20);
    EXPECT_GE(bsPlaySample(tone, 255, 0, 0, BSAMPLE_REFUSE_SAME), 0) << "the first one has ended";
}

TEST_F(Sample, ChannelsAreTakenInTurnAndGivenBack) {
    // The reserved channel is passed over when one is picked, hence 0 and then 2, but can still be
    // asked for by number.
    bsReserveChannel(1, 1);
    EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), 0);
    EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), 2);
    EXPECT_EQ(bsPlaySampleOnChannel(1, tone, 255, 0, 0, 0), 1);
    EXPECT_EQ(bsPlaySampleOnChannel(noofSampleChannels, tone, 255, 0, 0, 0), -1);
    for (int i = 3; i < noofSampleChannels; ++i) EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), i);
    EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), -1);
    bsPauseSample(tone, 1);
    // Half a second would end the tones if they ran; paused, they keep all their channels.
    RunFrames(30);
    EXPECT_EQ(bsGetNoofActiveChannels(), noofSampleChannels);
    EXPECT_EQ(bsGetChannelStatus(5), BCHANNEL_PAUSED);
    bsPauseAllChannels(0);
    RunFrames(30);
    // The channels of ended sounds are free for the new ones after this update.
    bsUpdate(0);
    EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), 0);
    EXPECT_EQ(bsPlaySample(tone, 255, 0, 0, 0), 2) << "it is still reserved";
}

TEST_F(Sample, RefusesDamagedFilesAndDoesWithoutMemory) {
    const std::vector<uint8_t> sound = StoreSample(Tone(100, 500), kRate, true);
    // Copies the good file and changes one byte; at() throws if the place lies outside the file.
    const auto with = [&](size_t at, uint8_t value) {
        std::vector<uint8_t> bytes = sound;
        bytes.at(at) = value;
        return bytes;
    };
    Put("bad.gcp", WritePackage(4, {File("long", with(0, 1)), File("end", with(0x34, 1)),
                                    File("still", StoreSample(Tone(100, 500), 0, true)),
                                    File("short", {sound.begin(), sound.begin() + 40})}));
    _TBPackageIndex* bad = bkOpenPackage("bad");
    for (const char* name : {"long", "end", "still", "short"}) {
        const std::string log =
            LogOf([&] { EXPECT_EQ(bLoadResource(bad, name, BRES_SAMPLE, kDefaultResourceGroup), nullptr); });
        EXPECT_TRUE(Contains(log, "is damaged")) << log;
    }
    bkClosePackage(bad);

    // Frees the fixture's samples, so tone, packed and other must not be used from here on. Taking
    // the largest free block of audio memory then makes the next load go without: the resource
    // exists, but cannot be played.
    bDeletePackageResources(m_package->packageId, kAllResourceTypes);
    int largest = 0;
    bkARAMHeapFreeSpace(&largest);
    _TARAMBlock* all = bARAMHeapAlloc(largest, 0);
    auto* silent = Load<_TBSample>("packed", BRES_SAMPLE);
    ASSERT_NE(silent, nullptr);
    EXPECT_EQ(bsPlaySample(silent, 255, 0, 0, 0), -1);
    bARAMHeapFree(all);
}
