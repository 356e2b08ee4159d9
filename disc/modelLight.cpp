/*
 * Works out how much light reaches each point of a model, from 0 for closed in to 1 for open.
 * LightModel first builds Surroundings, which turns the opaque pieces into triangles in the
 * model's space, and then asks it for each point. LightAt sends rays over the half sphere around
 * the normal and averages how far they get. Before that, Near drops what these rays can't meet,
 * and the sphere around each blocker spares most of the remaining tests.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "model.h"

namespace {

constexpr int kRays = 32;
constexpr float kReach = 0.25f;      // of the model's size: nothing farther away takes light
constexpr float kFloorLight = 0.4f;  // that the floor gives back

struct Triangle {
    Vector corner, side1, side2;
};

// A piece in the model's space, and the sphere around it.
struct Blocker {
    Vector centre;
    float radius = 0;
    std::vector<Triangle> triangles;
};

Blocker MakeBlocker(const ModelPiece& piece, const Placement& place) {
    Blocker blocker;
    std::vector<Vector> points;
    for (const SolidPoint& point : piece.solid.points) points.push_back(place.Put(point.position));
    // The average of the points is not the tightest centre, but the radius measured from it still
    // takes in all of them.
    for (const Vector& p : points) blocker.centre = blocker.centre + p / float(points.size());
    for (const Vector& p : points) blocker.radius = std::max(blocker.radius, bLength(p - blocker.centre));
    for (const auto& [a, b, c] : AllTriangles(piece.solid))
        blocker.triangles.push_back({points[a], points[b] - points[a], points[c] - points[a]});
    return blocker;
}

// How far along the ray the triangle lies, or the reach when it is missed.
float Hit(const Triangle& triangle, const Vector& start, const Vector& way, float reach) {
    const Vector p = bCross(way, triangle.side2);
    const float area = bDot(triangle.side1, p);
    // The ray runs along the triangle's plane, or the triangle has no area, and dividing by it
    // would blow up.
    if (std::abs(area) < 1e-6f) return reach;
    const Vector s = start - triangle.corner, q = bCross(s, triangle.side1);
    // Solves start + way * distance = corner + side1 * u + side2 * v. The hit lies inside when u
    // and v are not negative and add up to 1 at most. Dividing by the signed area makes both faces
    // of a triangle count.
    const float u = bDot(s, p) / area, v = bDot(way, q) / area, distance = bDot(triangle.side2, q) / area;
    return u < 0 || v < 0 || u + v > 1 || distance < 0 ? reach : std::min(reach, distance);
}

float Hit(const Blocker& blocker, const Vector& start, const Vector& way, float reach) {
    const Vector to = blocker.centre - start;
    const float along = bDot(to, way), squared = bDot(to, to), radius = blocker.radius * blocker.radius;
    // For a start outside the sphere, the ray misses when the centre is behind it or too far from
    // its line. With the centre 5 away and 4 along, 25 - 16 = 9 is the squared distance from the
    // line, so a radius of 2 is missed. The way must have length 1.
    if (squared > radius && (along < 0 || squared - along * along > radius)) return reach;
    // The reach shrinks with each hit, so the nearest one remains.
    for (const Triangle& triangle : blocker.triangles) reach = Hit(triangle, start, way, reach);
    return reach;
}

// Spread evenly over the half sphere around the normal, denser near it.
std::vector<Vector> Rays(const Vector& normal) {
    constexpr float kGoldenAngle = std::numbers::pi_v<float> * 0.763932f;
    // A normal that is nearly upright gets another helper axis, as its cross product with (0, 1,
    // 0) would almost vanish.
    const Vector a = bUnit(bCross(normal, std::abs(normal.y) < 0.9f ? Vector{0, 1, 0} : Vector{1, 0, 0}));
    const Vector b = bCross(normal, a);
    std::vector<Vector> rays;
    for (int i = 0; i < kRays; ++i) {
        // The square of the distance from the normal grows in even steps, which favours rays near
        // the normal: the first has 0.5 / 32, so it leans out by only 0.125. The golden angle
        // keeps neighbours from lining up.
        const float square = (float(i) + 0.5f) / kRays, out = std::sqrt(square), angle = kGoldenAngle * float(i);
        rays.push_back(a * (out * std::cos(angle)) + b * (out * std::sin(angle)) + normal * std::sqrt(1 - square));
    }
    return rays;
}

// A model's solids in its rest pose, on a floor.
class Surroundings {
  public:
    explicit Surroundings(const Model& model) {
        for (size_t i = 0; i < model.nodes.size(); ++i) {
            for (const ModelPiece& piece : model.nodes[i].pieces) {
                // See-through pieces take no light from others, though LightModel lights them too.
                if (piece.colour.a == 1) m_blockers.push_back(MakeBlocker(piece, InModel(model, int(i))));
            }
        }
        float size = 0;
        // Measured from the model's origin, to the far side of the farthest sphere.
        for (const Blocker& blocker : m_blockers) size = std::max(size, bLength(blocker.centre) + blocker.radius);
        m_reach = size * kReach;
    }

    float LightAt(const Vector& point, const Vector& normal) const {
        // Lifted off the surface by a hundredth of the reach, or the point's own triangles would
        // stop the rays at once.
        const Vector start = point + normal * (m_reach * 0.01f);
        const std::vector<Blocker> blockers = Near(start, normal);
        float light = 0;
        for (const Vector& way : Rays(normal)) {
            float distance = m_reach;
            for (const Blocker& blocker : blockers) distance = Hit(blocker, start, way, distance);
            // The floor lies at height 0, and points at or under it don't see it.
            const bool meetsFloor = start.y > 0 && start.y + way.y * distance < 0;
            // start.y / -way.y is the distance to the floor along the ray. From 0.1 up with a
            // slope of -0.5 and a reach of 1 that is 0.2, which kFloorLight raises to 0.4.
            light += meetsFloor ? std::max(start.y / -way.y / m_reach, kFloorLight) : distance / m_reach;
        }
        return light / kRays;
    }

  private:
    // Those that can take light from the point: within reach, and in front of its surface.
    std::vector<Blocker> Near(const Vector& start, const Vector& normal) const {
        std::vector<Blocker> near;
        for (const Blocker& blocker : m_blockers) {
            if (bLength(blocker.centre - start) > blocker.radius + m_reach) continue;
            Blocker part = {blocker.centre, blocker.radius, {}};
            for (const Triangle& triangle : blocker.triangles) {
                const float height = bDot(triangle.corner - start, normal);
                // The height of the triangle's highest corner over the surface. One that lies
                // wholly below can't be met, since the rays all leave upwards from it.
                if (height + std::max({0.f, bDot(triangle.side1, normal), bDot(triangle.side2, normal)}) > 0)
                    part.triangles.push_back(triangle);
            }
            if (!part.triangles.empty()) near.push_back(std::move(part));
        }
        return near;
    }

    std::vector<Blocker> m_blockers;
    float m_reach = 0;
};

}  // namespace

void LightModel(Model& model) {
    const Surroundings surroundings(model);
    for (size_t i = 0; i < model.nodes.size(); ++i) {
        const Placement place = InModel(model, int(i));
        for (ModelPiece& piece : model.nodes[i].pieces) {
            // The values are appended, one for each point in order, so this must run only once on
            // a model.
            for (const SolidPoint& point : piece.solid.points)
                piece.light.push_back(
                    surroundings.LightAt(place.Put(point.position), Turn(place.turn, point.normal)));
        }
    }
}
