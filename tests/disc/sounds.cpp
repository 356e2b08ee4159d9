/*
 * Checks speech, scores and sound loops by measuring the samples they yield. The speech tests
 * speak with a one-word dictionary from a temporary folder and work out pitch, length and mouth
 * movement from the result. The score tests write a piece behind a fixed sine instrument, play it
 * and count waves. The loop test makes its sounds straight from layer descriptions and needs no
 * folder.
 */
#include "sounds/sounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>

#include "packing/threads.h"
#include "sounds/score.h"
#include "sounds/synth.h"
#include "sounds/voice.h"
#include "temporaryFolder.h"

class Voice : public testing::Test {
  protected:
    static constexpr int kRate = 16000;

    Voice() { m_folder.Write("words.txt", "\"vossa\" nn : v aa1 s ax0\n"); }
    const Spoken& Say(const std::string& text, const Speaker& speaker = {}) {
        return Speak(text, speaker, m_folder / "words.txt", kRate);
    }
    // Of the loudest moment in a part of the sound.
    static double HertzIn(std::span<const float> sound) {
        // Finds the pitch by autocorrelation, since a tone is most like itself one wave later. The
        // window is 800 samples, 50 ms, and its match at a shift of 0 is its energy. The part must
        // be longer than the window and the longest shift together.
        constexpr size_t kWindow = kRate / 20;
        const auto alike = [&](size_t begin, size_t shift) {
            double sum = 0;
            for (size_t i = begin; i < begin + kWindow; ++i) sum += double(sound[i]) * sound[i + shift];
            return sum;
        };
        size_t loudest = 0, wave = kRate / 400;
        for (size_t i = 0; i + 2 * kWindow < sound.size(); i += kWindow / 4)
            if (alike(i, 0) > alike(loudest, 0)) loudest = i;
        // Shifts of 40 to 265 samples stand for 400 down to about 60 Hz, and a tie keeps the
        // shorter one. At 200 Hz a wave is 80 samples; an error of one reads as 197.5, well within
        // the 3% allowed below.
        for (size_t shift = wave; shift < kRate / 60; ++shift)
            if (alike(loudest, shift) > alike(loudest, wave)) wave = shift;
        return double(kRate) / double(wave);
    }

    TemporaryFolder m_folder;
};

TEST_F(Voice, SoundsTheSameEachTimeOnEveryThread) {
    const std::vector<float> first = Say("She sees the sea.").sound;
    std::atomic<int> others = 0;
    OnAllCores(8, [&](size_t i) {
        // One to eight leading spaces make the texts differ while the sound must not.
        others += Say(std::string(i + 1, ' ') + "She sees the sea.").sound != first;  // said anew for each text
    });
    EXPECT_EQ(others, 0);
}

TEST_F(Voice, KeepsToItsSpeaker) {
    const double seconds = double(Say("My mother may mow.").sound.size()) / kRate;
    const Speaker speakers[] = {{.pitch = 100, .melody = 0},
                                {.size = 1.2f, .pitch = 200, .melody = 0},
                                {.voice = "slt", .size = 0.9f, .pitch = 160, .melody = 0}};
    for (const Speaker& speaker : speakers)
        EXPECT_NEAR(HertzIn(Say("My mother may mow.", speaker).sound), speaker.pitch, 0.03 * speaker.pitch);
    EXPECT_NEAR(double(Say("My mother may mow.", {.size = 1.3f}).sound.size()) / kRate, seconds, 0.1 * seconds);
    // At 1.5 times the pace the ideal is 1 / 1.5 = 0.67 of the time, so 0.8 leaves some slack.
    EXPECT_LT(double(Say("My mother may mow.", {.pace = 1.5f}).sound.size()) / kRate, 0.8 * seconds);
    const auto end = [&](const char* text) {
        // Only the last half second counts, where a question must end at least a tenth higher.
        return HertzIn(std::span(Say(text, {.melody = 0}).sound).last(kRate / 2));
    };
    EXPECT_GT(end("My mother may mow?"), 1.1 * end("My mother may mow."));
}

// A silent mouth is shut, and one that says "ah" wide open.
TEST_F(Voice, MovesTheMouthWithTheSound) {
    const Spoken& spoken = Say("Vossa. Vossa!");
    // Sixty values a second and one more at the end: a second of 16000 samples has 61.
    ASSERT_EQ(spoken.mouth.size(), spoken.sound.size() * 60 / kRate + 1);
    int openings = 0;
    for (size_t i = 1; i < spoken.mouth.size(); ++i) {
        // Only a step from below 200 up to it counts, so a mouth that stays open counts once.
        openings += spoken.mouth[i - 1] < 200 && spoken.mouth[i] >= 200;
        if (spoken.mouth[i] < 200) continue;
        const auto frame = std::span(spoken.sound).subspan(i * kRate / 60, kRate / 60);
        EXPECT_GT(std::ranges::max(frame), 0.05f) << i;
    }
    EXPECT_EQ(openings, 2);
    EXPECT_EQ(spoken.mouth.back(), 0);
}

class ScoreTest : public testing::Test {
  protected:
    Music Play(const std::string& text, const MusicLength& length) {
        m_folder.Write("piece.score", "instrument i sine:1\n" + text);
        return PlayScore(m_folder / "piece.score", 8000, length);
    }
    // The pitch of a second, counted in the waves of its middle.
    static double HertzAt(const Music& music, int second) {
        int rises = 0;
        const std::vector<float>& sound = music.channels[0];
        // The middle half second keeps clear of the notes' edges. Twice its waves gives hertz in
        // steps of 2, hence the tolerance of 5 in the chord test.
        for (size_t i = size_t(second) * 8000 + 2000; i < size_t(second) * 8000 + 6000; ++i)
            rises += sound[i - 1] < 0 && sound[i] >= 0;
        return rises * 2;
    }

    TemporaryFolder m_folder;
};

TEST_F(ScoreTest, ReadsChordsInTheirKey) {
    // Steps of half a second: two each, so that a second has one note.
    const std::string steps = "tempo 60\npattern p\nchords a am7\ni 1 - 3 - 5 - 8 - 1 - 3 - 7 - a4>a4 -\nsong p\n";
    // The flat applies to the note as written, before transposing: the 7 of am7, a g at 392 Hz,
    // drops to 370 and then by two semitones to 330. The transposed 1 also lands on a g, yet stays
    // at 196.
    const double plain[] = {220, 277, 330, 440, 220, 262, 392, 440},
                 lower[] = {196, 247, 294, 392, 196, 233, 330, 392};
    const Music music = Play(steps, {}), changed = Play("transpose -2\nflat g\n" + steps, {});
    for (int i = 0; i < 8; ++i) {
        EXPECT_NEAR(HertzAt(music, i), plain[i], 5) << i;
        EXPECT_NEAR(HertzAt(changed, i), lower[i], 5) << i;
    }
}

TEST_F(ScoreTest, FitsItsLength) {
    const std::string piece = "tempo 120\npattern a\ni a4 a4 a4 a4\npattern end\ni a5 - . .\nsong a end\n";
    // Eight steps of a quarter second are 16000 samples, which become three whole units.
    EXPECT_EQ(Play(piece, {.unit = 5000}).channels[0].size(), 15000u);  // of 2 seconds
    const Music film = Play(piece, {.seconds = 21.5f});
    EXPECT_FALSE(film.loops);
    ASSERT_EQ(film.channels[1].size(), size_t(21.5 * 8000));
    // Second 10 is far beyond the two seconds of the piece, so its patterns must have been
    // repeated.
    EXPECT_EQ(HertzAt(film, 10), 440);
    EXPECT_LT(std::abs(film.channels[0].back()), 1e-4);
}

// A hum leads into its beginning, but a clock that ticks has nothing to lead over.
TEST(Loop, KeepsItsFirstTick) {
    constexpr int kRate = 8000, kUnit = 16;
    const auto loopOf = [](const std::vector<std::string>& layers) {
        std::vector<float> sound = MakeSound(ReadSoundLayers(layers), kRate);
        MakeLoop(sound, kUnit);
        return sound;
    };
    const std::vector<float> clock = loopOf({"sine:1000:time=0.02", "sine:40:time=1:release=0:volume=0.001"});
    EXPECT_EQ(clock.size(), kRate);
    EXPECT_GT(*std::max_element(clock.begin(), clock.begin() + kRate / 50), 0.9f);
    const std::vector<float> hum = loopOf({"sine:101.3:time=1:release=0"});
    // After one second 0.3 of a wave is left over, so the hum cannot simply be cut there. At full
    // volume its neighbouring samples differ by up to 2 pi * 101.3 / 8000 = 0.08, so 0.1 allows an
    // ordinary step across the seam.
    EXPECT_LT(hum.size(), kRate);
    EXPECT_NEAR(hum.front(), hum.back(), 0.1f);
}
