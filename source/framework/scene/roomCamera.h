// Where the camera of a room stands. The game moves it by this, and whoever writes rooms checks by it that the
// player is never hidden.
#pragma once

#include <algorithm>
#include <numbers>

#include "bMaths/vector3.h"
#include "core/displaySettings.h"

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
    QGM_CameraLimits limits = {};
    QGM_CameraLimits overhead = {};  // its top is how high the camera is above the player

    // While the player goes from the one place to the other, the view swings. Alike places: it doesn't.
    float minSwingX = 0, minSwingZ = 0, maxSwingX = 0, maxSwingZ = 0;
    float minSwing = 0, maxSwing = 0;  // degrees
};

// To be called once the settings are read. No limit above is one of a whole room; and the swing's angles alone, if
// both are there, count from the western limit to the eastern one.
inline void CompleteCamera(QGM_CameraSettings& settings) {
    constexpr float kWholeRoom = 32;
    QGM_CameraLimits& above = settings.overhead;
    for (float* limit : {&above.top, &above.north, &above.east})
        if (*limit == 0) *limit = kWholeRoom;
    const bool hasPlaces = settings.minSwingX != settings.maxSwingX || settings.minSwingZ != settings.maxSwingZ;
    if (hasPlaces || settings.minSwing == 0 || settings.maxSwing == 0) return;
    settings.minSwingX = settings.limits.west * kWorldTile;
    settings.maxSwingX = settings.limits.east * kWorldTile;
}

struct QGM_CameraPlace {
    _TBVector3 target = {};
    _TBVector3 offset = {};  // from the camera to the target
    float yaw = 0;           // radians: 0 looks north, a quarter turn east

    _TBVector3 Position() const { return target - offset; }
};

// ---- From the side

inline float SwingYaw(const QGM_CameraSettings& settings, _TBVector3 target) {
    const bool alongX = settings.maxSwingX != settings.minSwingX;
    const float start = alongX ? settings.minSwingX : settings.minSwingZ;
    const float range = (alongX ? settings.maxSwingX : settings.maxSwingZ) - start;
    if (range == 0) return settings.yaw;
    const float way = std::clamp(((alongX ? target.x : target.z) - start) / range, 0.0f, 1.0f);
    return (settings.minSwing + (settings.maxSwing - settings.minSwing) * way) * std::numbers::pi_v<float> / 180;
}

inline _TBVector3 KeepWithin(const QGM_CameraLimits& limits, _TBVector3 point) {
    point.x = std::max(limits.west * kWorldTile, std::min(point.x, limits.east * kWorldTile));
    point.z = std::max(limits.south * kWorldTile, std::min(point.z, limits.north * kWorldTile));
    return point;
}

// The player's place is that of his feet.
inline QGM_CameraPlace SeeFromSide(const QGM_CameraSettings& settings, _TBVector3 player, bool zoomed) {
    constexpr float kFarther = 1.2f, kZoomedLength = 750;
    player.y = std::min(player.y + settings.targetHeight * kWorldTile, settings.limits.top * kWorldTile);
    QGM_CameraPlace place = {.target = KeepWithin(settings.limits, player)};
    place.yaw = SwingYaw(settings, place.target);
    const float distance = settings.distance;
    place.offset = _TBVector3(distance * std::sin(place.yaw), -settings.height, distance * std::cos(place.yaw)) *
                   (kWorldTile * kFarther);
    if (zoomed) place.offset = bUnit(place.offset) * kZoomedLength;
    return place;
}

// ---- From above

inline QGM_CameraPlace SeeFromAbove(const QGM_CameraSettings& settings, _TBVector3 player, bool zoomed) {
    constexpr float kAside = 100;  // so that there is a forward direction
    player.y += (zoomed ? std::max(settings.targetHeight, 1.0f) : settings.targetHeight) * kWorldTile;
    QGM_CameraPlace place = {.target = KeepWithin(settings.overhead, player)};
    place.yaw = float(settings.facing) * std::numbers::pi_v<float> / 2;
    place.offset = {kAside * std::sin(place.yaw), -settings.overhead.top * kWorldTile,
                    kAside * std::cos(place.yaw)};
    return place;
}

// Near the edges of the picture doesn't count.
inline bool IsInPicture(const QGM_CameraPlace& place, _TBVector3 point) {
    constexpr float kSeenWidth = 0.9f, kSeenHeight = 0.9f;
    const _TBVector3 ahead = bUnit(place.offset), right = bUnit(bCross({0, 1, 0}, ahead)),
                     up = bCross(ahead, right);
    const _TBVector3 way = point - place.Position();
    const float distance = bDot(way, ahead);
    return distance > 0 && std::abs(bDot(way, right)) < distance * std::tan(kGameFovX / 2) * kSeenWidth &&
           std::abs(bDot(way, up)) < distance * std::tan(kGameFovX * kFovAspect / 2) * kSeenHeight;
}
