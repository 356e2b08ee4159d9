#include "sounds/sounds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "sounds/score.h"
#include "sounds/spelling.h"
#include "sounds/synth.h"
#include "temporaryFolder.h"

TEST(Spelling, SoundsAsEnglishDoes) {
    const Pronunciations words = {{"the", {"DH", "AX"}}};
    const struct {
        const char* sentence;
        const char* sounds;
    } cases[] = {
        {"The wheel, the card!", "DH AX W IY1 L , DH AX K AA1 R D !"},
        {"make making landed helped", "M EY1 K M EY1 K IH NG L AE1 N D IH D HH EH1 L P T"},
        {"night action little things", "N AY1 T AE1 K SH AX N L IH1 T AX L TH IH1 NG Z"},
        {"{G AA1 R N OW} returns", "G AA1 R N OW R EH T ER1 N Z"},
    };
    for (const auto& [sentence, sounds] : cases) {
        std::string heard;
        for (const std::string& phone : SoundsOf(sentence, words)) heard += (heard.empty() ? "" : " ") + phone;
        EXPECT_EQ(heard, sounds);
    }
    EXPECT_THROW(SoundsOf("50 %", words), std::runtime_error);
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
        for (size_t i = size_t(second) * 8000 + 2000; i < size_t(second) * 8000 + 6000; ++i)
            rises += sound[i - 1] < 0 && sound[i] >= 0;
        return rises * 2;
    }

    TemporaryFolder m_folder;
};

TEST_F(ScoreTest, ReadsChordsInTheirKey) {
    // Steps of half a second: two each, so that a second has one note.
    const std::string steps = "tempo 60\npattern p\nchords a am7\ni 1 - 3 - 5 - 8 - 1 - 3 - 7 - a4>a4 -\nsong p\n";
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
    EXPECT_EQ(Play(piece, {.unit = 5000}).channels[0].size(), 15000u);  // of 2 seconds
    const Music film = Play(piece, {.seconds = 21.5f});
    EXPECT_FALSE(film.loops);
    ASSERT_EQ(film.channels[1].size(), size_t(21.5 * 8000));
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
    EXPECT_LT(hum.size(), kRate);
    EXPECT_NEAR(hum.front(), hum.back(), 0.1f);
}
