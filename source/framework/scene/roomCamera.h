// Where the camera of a room stands. The game moves it by this, and whoever writes rooms checks by it that the
// player is never hidden.
#pragma once

#include "bMaths/vector3.h"

constexpr float kWorldTile = 250;

struct QGM_CameraLimits {  // in tiles, for the point that the camera looks at
    float west = 0, south = 0;
    float east = 32, north = 32, top = 32;
};

// What a room's script says.
struct QGM_CameraSettings {
    float height = 3, targetHeight = 1, distance = 4;  // tiles
    int facing = 0;                                    // 0 north, 1 east, 2 south, 3 west
    float yaw = 0.39269909f;                           // a little aside, so that blocks show two of their sides
    QGM_CameraLimits limits;
    QGM_CameraLimits overhead;  // its top is where the camera is

    // While the player goes from the one place to the other, the view swings. Alike places: it doesn't.
    float minSwingX = 0, minSwingZ = 0, maxSwingX = 0, maxSwingZ = 0;
    float minSwing = 0, maxSwing = 0;  // degrees
};
