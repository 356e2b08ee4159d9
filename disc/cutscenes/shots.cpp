/*
 * Works out where the camera stands and what it looks at, from the places, faces and directions
 * that the Stage keeps. Options of the line change the usual distances and sides. The shots of
 * actors have CheckView look at the result before they return it, while WideShot takes its places
 * as written.
 */
#include "cutscenes/shots.h"

#include <algorithm>
#include <stdexcept>

float NumberOf(const TextLine& line, const char* option, float usual) {
    const std::string* const value = line.Find(option);
    return value ? ToNumber(*value) : usual;
}

// From the south, where rooms have low walls, if both sides are as good.
static Vector Aside(const Vector& ahead, const TextLine& line) {
    // With ahead (1, 0, 0) right is (0, 0, -1) and is taken; with (-1, 0, 0) it is (0, 0, 1) and
    // gets reversed. Both end at negative z, so swapping two actors keeps the camera on the same
    // side.
    const Vector right = bUnit(bCross({0, 1, 0}, ahead));
    const std::string* const side = line.Find("side");
    if (side && *side != "left" && *side != "right") throw std::runtime_error("a side is left or right");
    const bool isRight = side ? *side == "right" : right.z < 0;
    return isRight ? right : -right;
}

Shot WideShot(const TextLine& line, Stage& stage) {
    const std::string* const look = line.Find("look");
    if (!look) throw std::runtime_error("a camera needs look=PLACE");
    return {stage.PlaceOf(line.words.at(1)), stage.FaceOf(*look)};
}

// A face fills the picture from three times its size.
Shot CloseShot(const TextLine& line, Stage& stage) {
    const StageActor& actor = stage.Get(line.words.at(1));
    // A face of 100 would give 300 and is raised to 330; one of 150 gives 450. "far" multiplies
    // afterwards, so it can go below the minimum.
    const float distance = std::max(3 * actor.faceSize, 330.f) * NumberOf(line, "far", 1);
    const Vector way = bUnit(actor.ahead + Aside(actor.ahead, line) * NumberOf(line, "aside", 0.45f));
    const Vector camera = actor.Face() + way * distance + Vector{0, NumberOf(line, "up", 0), 0};
    stage.CheckView(camera, actor);
    return {camera, actor.Face() - Vector{0, actor.faceSize / 6, 0}};
}

Shot SharedShot(const TextLine& line, Stage& stage) {
    constexpr float kHalfWidth = 0.767f;  // of the picture, at a distance of 1
    const StageActor &one = stage.Get(line.words.at(1)), &other = stage.Get(line.words.at(2));
    const Vector middle = (one.Face() + other.Face()) / 2, between = other.at - one.at;
    // Actors 600 apart with faces of 100 need a half width of 400, so the camera stands about 522
    // away.
    const float half = bLength(between) / 2 + std::max(one.faceSize, other.faceSize);
    const float distance = std::max(half / kHalfWidth, 420.f) * NumberOf(line, "far", 1);
    const Vector camera = middle + Aside(bUnit(between), line) * distance + Vector{0, NumberOf(line, "up", 20), 0};
    for (const StageActor* actor : {&one, &other}) stage.CheckView(camera, *actor);
    return {camera, middle - Vector{0, 50, 0}};
}

Shot ShoulderShot(const TextLine& line, Stage& stage) {
    constexpr float kBehind = 330, kBeside = 190, kAbove = 30;
    const StageActor &near = stage.Get(line.words.at(1)), &seen = stage.Get(line.words.at(2));
    const Vector ahead = bUnit(Vector{seen.at.x - near.at.x, 0, seen.at.z - near.at.z});
    const Vector camera = near.Face() - ahead * kBehind + Aside(ahead, line) * kBeside + Vector{0, kAbove, 0};
    // Only the one who is looked at must be in view; near is passed along because the camera looks
    // past him.
    stage.CheckView(camera, seen, &near);
    return {camera, seen.Face() - Vector{0, 30, 0}};
}
