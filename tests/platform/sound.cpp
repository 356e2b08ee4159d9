// Sound as a listener hears it: data put into auxiliary RAM, voices set up as the engine does, the mix looked at.
#include <cmath>
#include <vector>

#include "console/ai.h"
#include "console/ar.h"
#include "console/host.h"
#include "console/mix.h"
#include "console/os.h"

namespace {

struct SoundTest : testing::Test {
    // Left and right samples alternate, left first; it grows while the clock runs, so its end is
    // the latest sound.
    std::vector<int16_t> sound;

    // The host gets the address of the fixture's own vector before anything can sound.
    // MIXUpdateSettings is registered last, once the mixer it works on is set up.
    SoundTest() {
        HostOptions options;
        options.sound = &sound;
        HostStart(options);
        OSInit();
        ARInit(nullptr, 0);
        AXInit();
        MIXInit();
        AXRegisterCallback(MIXUpdateSettings);
    }
    ~SoundTest() override { HostStop(); }

    // The clock ticks at a quarter of the bus clock, so a 4000th of that clock is one millisecond.
    // Reading the time in a loop is all it does; the sound is mixed meanwhile.
    static void Wait(int milliseconds) {
        OSTime end = OSGetTime() + OSGetBusClock() / 4000 * milliseconds;
        while (OSGetTime() < end) {
        }
    }

    // Each upload goes to the same base address and replaces the one before, so a test has one
    // sound in auxiliary RAM at a time. The request is a local, so the transfer has to be over
    // when the post returns.
    static uint32_t Upload(const std::vector<uint8_t>& data) {
        ARQRequest request;
        uint32_t to = ARGetBaseAddress();
        ARQPostRequest(&request, 0, ARQ_TYPE_MRAM_TO_ARAM, 0, reinterpret_cast<uintptr_t>(data.data()), to,
                       data.size(), nullptr);
        return to;
    }

    // Samples are stored high byte first: 10000 becomes 0x27, 0x10. The byte address is halved
    // because PCM16 voices count addresses in words of two bytes.
    static uint32_t UploadWords(const std::vector<int16_t>& samples) {
        std::vector<uint8_t> bytes;
        for (int16_t sample : samples) bytes.insert(bytes.end(), {uint8_t(sample >> 8), uint8_t(sample)});
        return Upload(bytes) / 2;
    }

    // The level is in tenths of a decibel, 0 being full; pan runs from 0, left, to 127, right,
    // with 64 in the middle. The voice is set running last, when its address and ratio are in
    // place.
    static AXVoice* Play(const AXVoiceAddr& addr, float ratio = 1, int level = 0, int pan = 64) {
        AXVoice* voice = AXAcquireVoice(15, nullptr, 0);
        MIXInitChannel(voice, 0, level, MIX_LEVEL_OFF, MIX_LEVEL_OFF, pan, 64, 0);
        AXSetVoiceAddr(voice, &addr);
        AXSetVoiceSrcRatio(voice, ratio);
        AXSetVoiceState(voice, AX_STATE_RUN);
        return voice;
    }

    // One looped millisecond of a constant value, so that whatever changes in the output comes
    // from the mix and not from the sound.
    static AXVoice* PlaySteady(int level = 0, int pan = 64) {
        uint32_t start = UploadWords(std::vector<int16_t>(48, 10000));
        // The fields are the loop flag, the format, the loop address, the last address, which is
        // still played, and the current address.
        return Play({1, AX_FORMAT_PCM16, start, start + 47, start}, 1, level, pan);
    }

    std::vector<int16_t> Left() const { return Side(0); }
    std::vector<int16_t> Right() const { return Side(1); }
    std::vector<int16_t> Side(size_t side) const {
        std::vector<int16_t> samples;
        for (size_t i = side; i < sound.size(); i += 2) samples.push_back(sound[i]);
        return samples;
    }
};

// To loop without a jump, count has to hold whole waves: count * hertz / 48000 must be a whole
// number.
std::vector<int16_t> Wave(int count, double hertz) {
    std::vector<int16_t> samples(count);
    for (int i = 0; i < count; i++)
        samples[i] = static_cast<int16_t>(std::lround(10000 * std::sin(i * hertz * 2 * M_PI / 48000)));
    return samples;
}

TEST_F(SoundTest, PlaysWordsSampleForSampleAndStopsAtTheLoopAddress) {
    std::vector<int16_t> wave = Wave(1000, 440);
    uint32_t start = UploadWords(wave);
    // 77 lies outside the sound and is never played; it only has to turn up as the current address
    // once sample 999 is done.
    AXVoice* voice = Play({0, AX_FORMAT_PCM16, 77, start + 999, start});
    Wait(40);
    std::vector<int16_t> left = Left();
    EXPECT_TRUE(std::equal(wave.begin(), wave.end(), left.begin()));
    EXPECT_EQ(left, Right());
    EXPECT_EQ(voice->state, AX_STATE_STOP);
    EXPECT_EQ(voice->addr.currentAddress, 77u);
}

TEST_F(SoundTest, LoopsWithoutASeam) {
    std::vector<int16_t> wave = Wave(480, 500);  // five whole waves
    uint32_t start = UploadWords(wave);
    Play({1, AX_FORMAT_PCM16, start, start + 479, start});
    // 50 ms are about 2400 samples, so the loop of 480 is passed several times.
    Wait(50);
    std::vector<int16_t> left = Left();
    for (size_t i = 0; i < left.size(); i++) ASSERT_EQ(left[i], wave[i % 480]) << i;
}

TEST_F(SoundTest, DecodesAdpcmFromTheFrameHeaderOnAndReloadsTheLoopHistory) {
    // Scale 2 without prediction, then scale 4 with the last sample repeated by the coefficients of pair 1.
    uint32_t start = Upload({0x01, 0x12, 0x34, 0x56, 0x70, 0xF0, 0, 0, 0x12, 0x10, 0, 0, 0, 0, 0, 0}) * 2;
    AXVoiceAdpcm adpcm;
    // 2048 stands for a factor of 1, so pair 1 adds the previous sample in full.
    adpcm.coefficients[1][0] = 2048;
    // The header and the two earlier samples that hold at the loop address. With 100 as the
    // history, the nibble 1 at scale 4 gives 4 + 100 = 104 on each pass; without the reload the
    // second pass would give 8.
    AXVoiceAdpcmLoop loop{0x12, {100, 0}};
    // ADPCM addresses count nibbles. The second frame starts at 16 with its header in 16 and 17,
    // so the loop plays just the two samples 18 and 19.
    AXVoiceAddr addr{1, AX_FORMAT_ADPCM, start + 16, start + 19, start};
    AXVoice* voice = AXAcquireVoice(15, nullptr, 0);
    MIXInitChannel(voice, 0, 0, 0, 0, 64, 64, 0);
    AXSetVoiceAddr(voice, &addr);
    AXSetVoiceAdpcm(voice, &adpcm);
    AXSetVoiceAdpcmLoop(voice, &loop);
    AXSetVoiceState(voice, AX_STATE_RUN);
    Wait(10);
    std::vector<int16_t> left = Left();
    left.resize(20);
    EXPECT_EQ(left, (std::vector<int16_t>{2, 4, 6,   8,   10,  12, 14, 0, -2, 0, 0, 0, 0, 0,  // first frame
                                          4, 4, 104, 104, 104, 104}));  // second, then its loop
}

// -60 is 6 dB down, a factor of 10^(-6/20) = 0.501. Pan lowers only the side it moves away from:
// at 63 the left stays at 1 and the right drops to 0.984.
TEST_F(SoundTest, LevelsAndPan) {
    struct {
        int level, pan;
        double left, right;
    } cases[] = {{0, 64, 1, 1},  {-60, 64, 0.501, 0.501}, {0, 0, 1, 0},
                 {0, 127, 0, 1}, {0, 63, 1, 0.984},       {-904, 64, 0, 0}};
    for (auto& c : cases) {
        AXVoice* voice = PlaySteady(c.level, c.pan);
        Wait(20);
        EXPECT_NEAR(Left().back(), c.left * 10000, 10) << c.level << " " << c.pan;
        EXPECT_NEAR(Right().back(), c.right * 10000, 10) << c.level << " " << c.pan;
        AXFreeVoice(voice);
        // Silence has to be reached before the next case, or the old voice would add to the new
        // one.
        Wait(20);
        EXPECT_NEAR(Left().back(), 0, 10);
    }
}

// The steady voice gives 10000, so a change to or from silence must be spread over at least 34
// samples to keep each step below 300. Neighbours on one side lie two entries apart.
TEST_F(SoundTest, NothingClicks) {
    AXVoice* voice = PlaySteady();
    Wait(10);
    size_t begin = sound.size();
    // The plus turns each lambda into a plain function pointer; the list needs elements of one
    // type.
    auto steps = {+[](AXVoice* v) { MIXSetInput(v, -200); }, +[](AXVoice* v) { MIXSetInput(v, 0); },
                  +[](AXVoice* v) { AXSetVoiceState(v, AX_STATE_STOP); },
                  +[](AXVoice* v) { AXSetVoiceState(v, AX_STATE_RUN); }, +[](AXVoice* v) { AXFreeVoice(v); }};
    for (auto step : steps) {
        step(voice);
        Wait(10);
    }
    for (size_t i = begin; i < sound.size(); i++) ASSERT_LT(std::abs(sound[i] - sound[i - 2]), 300) << i;
}

TEST_F(SoundTest, ResamplesToThePitchAskedFor) {
    uint32_t start = UploadWords(Wave(4800, 1000));
    Play({1, AX_FORMAT_PCM16, start, start + 4799, start}, 0.5f);
    Wait(200);
    std::vector<int16_t> left = Left();
    int waves = 0;
    // Counts upward passes through zero, one for each wave. In 200 ms at 500 Hz there are about
    // 100, so one miscounted wave shifts the result by about 5 Hz.
    for (size_t i = 1; i < left.size(); i++) waves += left[i - 1] < 0 && left[i] >= 0;
    EXPECT_NEAR(waves * 48000.0 / static_cast<double>(left.size()), 500, 10);
}

TEST_F(SoundTest, AMoreImportantVoiceTakesTheLeastImportantOne) {
    // Static, so that the callback can reach it without a capture, which a function pointer could
    // not carry.
    static AXVoice* dropped;
    dropped = nullptr;
    auto onDrop = [](AXVoice* voice) { dropped = voice; };
    AXVoice* low = AXAcquireVoice(3, onDrop, 42);
    for (int i = 1; i < AX_MAX_VOICES; i++) ASSERT_TRUE(AXAcquireVoice(15, onDrop, 0));
    // An equal priority is not enough to take a voice; 4 beats the 3 of the first one, and all
    // others have 15.
    EXPECT_EQ(AXAcquireVoice(3, onDrop, 0), nullptr);
    EXPECT_EQ(AXAcquireVoice(4, onDrop, 0), low);
    EXPECT_EQ(dropped, low);
}

TEST_F(SoundTest, TheVideosSoundSilencesTheVoicesWhileItLasts) {
    AXVoice* voice = PlaySteady();
    Wait(20);
    static std::vector<int16_t> block(2048, 500);
    // Hands over the same block whenever one is done, so the stream goes on until the callback is
    // removed.
    AIRegisterDMACallback([] { AIInitDMA(block.data(), block.size() * 2); });
    AIInitDMA(block.data(), block.size() * 2);
    AIStartDMA();
    // Read right after the start, with no wait between: the voice must stand still from here on
    // and later go on from this place.
    uint32_t position = voice->addr.currentAddress;
    Wait(50);
    EXPECT_EQ(Left().back(), 500);
    EXPECT_EQ(voice->addr.currentAddress, position);
    AIRegisterDMACallback(nullptr);
    Wait(20);
    EXPECT_EQ(Left().back(), 10000);
}

}  // namespace
