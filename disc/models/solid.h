// The solids that models are made of. They stand around the origin; what goes round is cut into more pieces the
// larger it is. Here x runs to the right, y up and z towards the viewer, and triangles run counter-clockwise seen
// from outside. The engine shows all this in a mirror: its z runs away from the viewer.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "bMaths/vector3.h"
#include "pictures/outline.h"

using Vector = _TBVector3;

struct SolidPoint {
    Vector position, normal;
    float u = 0, v = 0;  // once around, and from the top down
};

struct Solid {
    std::vector<SolidPoint> points;
    std::vector<std::vector<int>> strips;  // every second triangle of a strip is turned round
    std::vector<std::array<int, 3>> triangles;
};
std::vector<std::array<int, 3>> AllTriangles(const Solid& solid);  // those of the strips too

// round is the radius of the edges.
Solid MakeBox(const Vector& size, float round);
Solid MakeBall(const Vector& size);
// Turns an outline about the y axis. Its points are distances from the axis and heights, upwards.
Solid MakeLathe(const std::vector<Point>& outline, float round);
// An outline with y up, given depth along z.
Solid MakeSlab(const Outline& outline, float depth, float round);
// Follows a smooth line through the points.
Solid MakeHose(std::span<const Vector> points, float startRadius, float endRadius);
