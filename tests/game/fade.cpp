/*
 * Draws an even grey picture, lays a fade over it and measures how much of the brightness is left.
 * The state test takes a fade manager through a whole run, with Update and then Draw in each
 * frame, and compares the order and length of its states and the brightness at chosen moments. The
 * other tests stop a fade right after its start, or draw patterns through static calls that need
 * no manager.
 */
#include "overlays/fade.h"

#include "engine/displayTest.h"

class Fades : public DisplayTest {
  protected:
    static constexpr Rgb kScene = {200, 200, 200};

    Fades() { StartDisplay(); }

    // How bright a picture is under a fade, in percent.
    int Brightness(const std::function<void()>& fade) {
        DrawRectangle(0, 0, kWidth, kHeight, kScene);
        fade();
        Show();
        int64_t sum = 0;
        // Starting at 1, a height of 7 * n gives n rows, and a width of 8 * n gives n columns, so
        // the divisor below is the number of samples times the scene's red. An untouched picture
        // gives 100.
        for (int y = 1; y < kHeight; y += 7)
            for (int x = 1; x < kWidth; x += 8) sum += Pixel(x, y).r;
        return int(sum * 100 / (kScene.r * (kHeight / 7) * (kWidth / 8)));
    }
};

TEST_F(Fades, RunThroughTheirStates) {
    for (const auto direction : {QGM_FADE_IN, QGM_FADE_OUT}) {
        SCOPED_TRACE(direction);
        const bool out = direction == QGM_FADE_OUT;
        QGM_FadeManager fade;
        fade.SetFade(QGM_FADE_OPACITY, 1, direction, 0.2f);
        EXPECT_EQ(fade.Update(), QGM_FADESTATE_IDLE) << "not started";
        EXPECT_EQ(fade.Draw(), QGM_FADESTATE_IDLE);

        fade.StartFade();
        std::vector<std::pair<int, int>> states;  // with their frames
        int delayed = 0, half = 0, last = 0, finished = 0;
        for (int frame = 0; frame < 90; ++frame) {
            const int state = fade.Update();
            const int brightness = Brightness([&] { fade.Draw(); });
            if (states.empty() || states.back().first != state) states.push_back({state, 0});
            ++states.back().second;
            if (frame == 5) delayed = brightness;
            // The delay of 0.2 seconds takes 12 frames and the fade of one second about 60, so
            // frame 42 is 12 + 30, the middle of the fade.
            if (frame == 42) half = brightness;
            if (state == QGM_FADESTATE_LASTFRAME) last = brightness;
            if (state == QGM_FADESTATE_FINISHED) finished = brightness;
        }
        ASSERT_EQ(states.size(), 5u);
        // The last length is just what remains of the 90 frames after 12 + 58 + 1 + 1.
        const int expected[][2] = {{QGM_FADESTATE_DELAYED, 12}, {direction, 58}, {1, 1}, {2, 1}, {3, 17}};
        for (size_t i = 0; i < 5; ++i) {
            EXPECT_EQ(states[i].first, expected[i][0]);
            EXPECT_NEAR(states[i].second, expected[i][1], 1);
        }
        EXPECT_NEAR(delayed, out ? 100 : 0, 2);
        EXPECT_NEAR(half, 50, 3);
        EXPECT_NEAR(last, out ? 0 : 100, 2);
        EXPECT_NEAR(finished, out ? 0 : 100, 2);
    }
}

TEST_F(Fades, StopAtOnce) {
    QGM_FadeManager fade;
    fade.SetFade(QGM_FADE_OPACITY, 1, QGM_FADE_OUT, 0);
    fade.StartFade();
    fade.Update();
    fade.StopFade();
    EXPECT_NEAR(Brightness([&] {
                    EXPECT_EQ(fade.Update(), QGM_FADESTATE_IDLE);
                    fade.Draw();
                }),
                100, 1);
}

TEST_F(Fades, CoverThePictureInPatterns) {
    EXPECT_NEAR(Brightness([] { QGM_FadeManager::WipeFade(QGM_FADE_WIPESIDEWAYS, 0.25f); }), 75, 2);
    EXPECT_NEAR(Pixel(256, 10).r, 0, 2);
    EXPECT_NEAR(Brightness([] { QGM_FadeManager::WipeFade(QGM_FADE_WIPEUPDOWN, 0.25f); }), 75, 2);
    EXPECT_NEAR(Pixel(10, 224).r, 0, 2);
    // 0.5 applies to both directions: half the width times half the height darkens a quarter, so
    // 75 percent stays, as with a wipe of 0.25.
    EXPECT_NEAR(Brightness([] { QGM_FadeManager::SquareFade(0.5f); }), 75, 4);
    EXPECT_NEAR(Pixel(2, 445).r, 0, 2);
}
