// The robots of Vossa's gallery, each with a board to shoot at.
#pragma once

#include <array>

#include "pixelPoint.h"

struct QGM_VossaRobot {
    const char* model;
    std::array<float, 3> place;       // of its root, as long as its model hasn't arrived
    std::array<float, 2> board = {};  // from there to the middle of the board's lower edge
    const char* anim = "popout";      // when the board rises
    float speed = 0.5f;
};

constexpr int kVossaRobots = 20;
constexpr int kVossaStanding = 18;  // the others slide through the gallery
constexpr int kVossaSpinner = 18;   // its board turns, until somebody hits it

// Three rows of six, one above and behind the other. What slides does so above and below them.
constexpr QGM_VossaRobot kVossaGallery[kVossaRobots] = {
    {"robots\\robot1.obe", {-1630, -726, 2600}},
    {"robots\\robot2.obe", {-978, -726, 2600}},
    {"robots\\robot4.obe", {-326, -726, 2600}},
    {"robots\\robot5.obe", {326, -726, 2600}},
    {"robots\\robot9.obe", {978, -726, 2600}},
    {"robots\\robot10.obe", {1630, -726, 2600}},
    {"robots\\robot11.obe", {-1831, -266, 3000}},
    {"robots\\robot12.obe", {-1099, -266, 3000}},
    {"robots\\robot13.obe", {-366, -441, 3000}, {0, 175}},
    {"robots\\robot14.obe", {366, -441, 3000}, {0, 175}},
    {"robots\\robot15.obe", {1099, -441, 3000}, {0, 175}},
    {"robots\\robot16_up.obe", {1831, -266, 3000}},
    {"robots\\robot17_right.obe", {-2022, 307, 3400}},
    {"robots\\robot18.obe", {-1388, 307, 3400}, {175, 0}},
    {"robots\\robot19.obe", {-579, 307, 3400}, {175, 0}},
    {"robots\\robot20.obe", {579, 307, 3400}, {-175, 0}},
    {"robots\\robot_new1.obe", {1213, 132, 3400}, {0, 175}},
    {"robots\\robot_new2.obe", {2197, 307, 3400}, {-175, 0}},
    {"robots\\fireman_slide.obe", {0, 886, 3600}, {}, "fireman", 0.25f},
    {"robots\\slide.obe", {0, -1093, 2400}, {}, "slide", 0.25f},
};

constexpr QGM_PixelView kVossaView = {{0, -0.5f, 0, 1}, {0, -2, 10, 1}};
