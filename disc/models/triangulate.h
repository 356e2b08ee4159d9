// Cuts a flat outline into triangles. The outer contours run counter-clockwise, holes the other way round.
#pragma once

#include <array>
#include <vector>

#include "pictures/outline.h"

float Area(const std::vector<Point>& contour);  // negative when it runs clockwise
std::vector<std::array<Point, 3>> Triangulate(const Outline& outline);
