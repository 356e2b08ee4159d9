/*
 * Turns pieces into triangles, each a corner and two sides, with a sphere around them that lets a
 * ray pass by cheaply. The test of the sphere measures along the ray, so its direction must have
 * length 1.
 */
#include "models/blockers.h"

#include <algorithm>
#include <cmath>

Blocker MakeBlocker(const ModelPiece& piece, const Placement& place) {
    Blocker blocker;
    std::vector<Vector> points;
    for (const SolidPoint& point : piece.solid.points) points.push_back(place.Put(point.position));
    // The centre is the mean of the points, so the sphere holds them all but needn't be the
    // smallest.
    for (const Vector& p : points) blocker.centre = blocker.centre + p / float(points.size());
    for (const Vector& p : points) blocker.radius = std::max(blocker.radius, bLength(p - blocker.centre));
    for (const auto& [a, b, c] : AllTriangles(piece.solid))
        blocker.triangles.push_back({points[a], points[b] - points[a], points[c] - points[a]});
    return blocker;
}

std::vector<Blocker> MakeBlockers(const Model& model) {
    std::vector<Blocker> blockers;
    for (size_t i = 0; i < model.nodes.size(); ++i) {
        for (const ModelPiece& piece : model.nodes[i].pieces)
            if (piece.colour.a == 1) blockers.push_back(MakeBlocker(piece, InModel(model, int(i))));
    }
    return blockers;
}

constexpr float kTouching = 1;  // what begins on a surface isn't behind it

static float Hit(const Triangle& triangle, const Vector& start, const Vector& way, float reach, bool& inside) {
    const Vector p = bCross(way, triangle.side2);
    const float area = bDot(triangle.side1, p);
    // The ray runs almost along the triangle's plane.
    if (std::abs(area) < 1e-6f) return reach;
    const Vector s = start - triangle.corner, q = bCross(s, triangle.side1);
    const float u = bDot(s, p) / area, v = bDot(way, q) / area, distance = bDot(triangle.side2, q) / area;
    if (u < 0 || v < 0 || u + v > 1 || distance < 0 || distance >= reach) return reach;
    // A negative area means that the ray meets the back.
    inside = area < 0 && distance > kTouching;
    return distance;
}

float Hit(const Blocker& blocker, const Vector& start, const Vector& way, float reach, bool& inside) {
    const Vector to = blocker.centre - start;
    const float along = bDot(to, way), squared = bDot(to, to), radius = blocker.radius * blocker.radius;
    // Both names hold squares. A start within the sphere always goes on to the triangles.
    if (squared > radius && (along < 0 || squared - along * along > radius)) return reach;
    // Each hit shortens the reach, so the nearest one remains and decides inside. A miss leaves
    // inside as the caller set it.
    for (const Triangle& triangle : blocker.triangles) reach = Hit(triangle, start, way, reach, inside);
    return reach;
}
