/*
 * Moves a camera by hand-picked time steps and compares its place and aim with values worked out
 * beforehand. Update returns true while a glide is waiting or under way, and false once it has
 * arrived or when there is none.
 */
#include "core/camera.h"

#include "engine/displayTest.h"
#include "near.h"

class GlidingCamera : public DisplayTest {};

TEST_F(GlidingCamera, ArrivesAfterItsDelay) {
    StartDisplay();
    const float from[4] = {0, 0, 0, 1}, to[4] = {8, 4, 0, 1}, ahead[4] = {0, 0, 1, 1}, aside[4] = {1, 0, 1, 1};
    QGM_Camera camera(QGM_AIM_POINT);
    camera.Place(from, ahead);
    EXPECT_FALSE(camera.Update(1));
    camera.Activate();

    camera.GlideTo(to, aside, 2, 1);
    EXPECT_TRUE(camera.Update(1));
    EXPECT_TRUE(Near(camera.m_position, {0, 0, 0, 1}));
    EXPECT_TRUE(camera.Update(0.5f));
    // A quarter of the two seconds has passed since the delay. The glide eases along a cosine: (1
    // - cos 45°) / 2 = 0.1464 of the way.
    EXPECT_TRUE(Near(camera.m_position, {8 * 0.1464f, 4 * 0.1464f, 0, 1}, 1e-3f)) << "slowly at first";
    EXPECT_TRUE(camera.Update(0.5f));
    EXPECT_TRUE(Near(camera.m_aim, {0.5f, 0, 1, 1}));
    bUpdateViewFromCamera();
    EXPECT_TRUE(Near(bViewInfo.position, {4, 2, 0, 1}));
    EXPECT_FALSE(camera.Update(5));
    EXPECT_TRUE(Near(camera.m_position, {8, 4, 0, 1}));
}

TEST_F(GlidingCamera, TurnsBetweenOrientations) {
    StartDisplay();
    const float place[4] = {0, 0, 0, 1}, quarterTurn[4] = {0, 0.70710678f, 0, 0.70710678f};
    QGM_Camera camera(QGM_AIM_ORIENTATION);
    camera.GlideTo(place, quarterTurn, 1);
    camera.Update(0.5f);
    EXPECT_TRUE(Near(camera.m_aim, {0, 0.38268343f, 0, 0.92387953f}, 1e-4f));
}
