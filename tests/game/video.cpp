/*
 * Plays a made-up film and checks what cuts it short: a button, a soft reset or the program's end.
 * PlayFilm runs until the video screen has gone, so a test judges what is left behind it.
 */
#include "core/controller.h"
#include "gameTest.h"
#include "pictures/film.h"
#include "states/resetAndDisc.h"
#include "states/screens.h"

class VideoScreen : public GameTest {
  protected:
    void PlayFilm(HostOptions options) {
        FilmWriter film(64, 48);
        for (int i = 0; i < 20 * kFilmPicturesPerSecond; ++i)
            film.AddPicture(std::vector<uint8_t>(64 * 48 * 3 / 2));
        const std::vector<uint8_t> bytes = film.Finish({}, {});
        m_disc.Write("film.h4m", {bytes.begin(), bytes.end()});
        Start(std::move(options));
        Frames(5);
        OpenVideo("film.h4m");
        ASSERT_TRUE(RunUntil([] { return !HeadIs("Video Playback"); }));
    }
};

TEST_F(VideoScreen, HandsBackAtAButtonThatPressesNothingThere) {
    PlayFilm({.pads = "300-500 1 start a\n"});
    // The buttons go down at 300, so the film may run on for less than ten pictures.
    EXPECT_LT(HostPicturesShown(), 310);
    for (int i = 0; i < 60; ++i) {
        EXPECT_FALSE(IsPressed(QGM_BUTTON_START) || IsPressed(QGM_BUTTON_A)) << i;
        Frames(1);
    }
    // The button that ended the film is still down here, but must not count as a new press.
    EXPECT_TRUE(IsHeld(QGM_BUTTON_A));
    EXPECT_EQ(HostShownPicture().width, 512);
}

TEST_F(VideoScreen, EndsAtASoftReset) {
    PlayFilm({.onPicture = [](int picture) {
        if (picture == 300) ResetButtonCallback("_Reset", nullptr, nullptr, nullptr);
    }});
    EXPECT_LT(HostPicturesShown(), 310);
    EXPECT_TRUE(RunUntil([] { return HeadIs("Boot"); }));
}

TEST_F(VideoScreen, EndsWithTheProgram) {
    PlayFilm({.frames = 300});
    EXPECT_LT(HostPicturesShown(), 310);
}
