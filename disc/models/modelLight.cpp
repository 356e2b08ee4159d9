#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "models/blockers.h"

namespace {

constexpr int kRays = 32;
constexpr float kReach = 0.25f;  // of the model's size: nothing farther away takes light
constexpr float kLongestReach = 600;
constexpr float kFloorLight = 0.4f;     // that the floor gives back
constexpr float kLongestSide = 500;     // of a lit triangle: larger ones would only have the light of their corners
constexpr float kLongestShare = 0.08f;  // of the model, when it is huge
constexpr float kLightFromBelow = 0.5f;  // beside that from above: what is round looks round
constexpr float kHidden = -1;            // the light inside another solid

// Cuts sides that are too long in the middle, the longest of a triangle first. Neighbours cut the side that they
// share alike.
void CutLongSides(Solid& solid, float longest) {
    const auto length = [&](const std::array<int, 3>& t) {
        return bLength(solid.points[t[0]].position - solid.points[t[1]].position);
    };
    const auto longestFirst = [&](const std::array<int, 3>& t) {
        const std::array<int, 3> sides[] = {t, {t[1], t[2], t[0]}, {t[2], t[0], t[1]}};
        return *std::ranges::max_element(sides, {}, length);
    };
    std::vector<std::array<int, 3>> rest = AllTriangles(solid);
    if (std::ranges::none_of(rest, [&](const auto& t) { return length(longestFirst(t)) > longest; })) return;
    solid.strips.clear();
    solid.triangles.clear();
    std::map<std::pair<int, int>, int> middles;
    while (!rest.empty()) {
        const std::array<int, 3> t = longestFirst(rest.back());
        rest.pop_back();
        if (length(t) <= longest) {
            solid.triangles.push_back(t);
            continue;
        }
        const auto [middle, isNew] =
            middles.try_emplace({std::min(t[0], t[1]), std::max(t[0], t[1])}, int(solid.points.size()));
        if (isNew) {
            const SolidPoint a = solid.points[t[0]], b = solid.points[t[1]];
            solid.points.push_back({(a.position + b.position) * 0.5f, bUnit(a.normal + b.normal),
                                    (a.u + b.u) * 0.5f, (a.v + b.v) * 0.5f});
        }
        rest.push_back({t[0], middle->second, t[2]});
        rest.push_back({middle->second, t[1], t[2]});
    }
}

// Spread evenly over the half sphere around the normal, denser near it.
std::vector<Vector> Rays(const Vector& normal) {
    constexpr float kGoldenAngle = std::numbers::pi_v<float> * 0.763932f;
    const Vector a = bUnit(bCross(normal, std::abs(normal.y) < 0.9f ? Vector{0, 1, 0} : Vector{1, 0, 0}));
    const Vector b = bCross(normal, a);
    std::vector<Vector> rays;
    for (int i = 0; i < kRays; ++i) {
        const float square = (float(i) + 0.5f) / kRays, out = std::sqrt(square), angle = kGoldenAngle * float(i);
        rays.push_back(a * (out * std::cos(angle)) + b * (out * std::sin(angle)) + normal * std::sqrt(1 - square));
    }
    return rays;
}

// A model's solids in its rest pose, on a floor.
class Surroundings {
  public:
    explicit Surroundings(const Model& model) : m_blockers(MakeBlockers(model)) {
        for (const Blocker& blocker : m_blockers)
            m_size = std::max(m_size, bLength(blocker.centre) + blocker.radius);
        m_reach = std::min(m_size * kReach, kLongestReach);
    }

    float Size() const { return m_size; }

    // Blockers with a smaller radius are left out.
    float LightAt(const Vector& point, const Vector& normal, float smallest) const {
        const float most = std::lerp(kLightFromBelow, 1.f, (1 + normal.y) / 2);
        if (m_blockers.empty()) return most;  // glass alone
        const Vector start = point + normal * (m_reach * 0.01f);
        const std::vector<Blocker> blockers = Near(start, normal, smallest);
        float light = 0;
        int hidden = 0;
        for (const Vector& way : Rays(normal)) {
            float distance = m_reach;
            bool inside = false;
            for (const Blocker& blocker : blockers) distance = Hit(blocker, start, way, distance, inside);
            hidden += inside;
            const bool meetsFloor = start.y > 0 && start.y + way.y * distance < 0;
            light += meetsFloor ? std::max(start.y / -way.y / m_reach, kFloorLight) : distance / m_reach;
        }
        if (hidden > kRays / 2) return kHidden;
        return light / kRays * most;
    }

  private:
    // Those that can take light from the point: within reach, and in front of its surface.
    std::vector<Blocker> Near(const Vector& start, const Vector& normal, float smallest) const {
        std::vector<Blocker> near;
        for (const Blocker& blocker : m_blockers) {
            if (blocker.radius < smallest || bLength(blocker.centre - start) > blocker.radius + m_reach) continue;
            Blocker part = {blocker.centre, blocker.radius, {}};
            for (const Triangle& triangle : blocker.triangles) {
                const float height = bDot(triangle.corner - start, normal);
                if (height + std::max({0.f, bDot(triangle.side1, normal), bDot(triangle.side2, normal)}) > 0)
                    part.triangles.push_back(triangle);
            }
            if (!part.triangles.empty()) near.push_back(std::move(part));
        }
        return near;
    }

    std::vector<Blocker> m_blockers;
    float m_size = 0;
    float m_reach = 0;
};

}  // namespace

// What is small beside the triangles would take light from far more than it stands on: a smudge.
static float SmallestBlocker(const Solid& solid) {
    constexpr float kShare = 1.4f;  // of the sides
    const std::vector<std::array<int, 3>> triangles = AllTriangles(solid);
    float sides = 0;
    for (const auto& [a, b, c] : triangles) {
        for (const auto& [from, to] : {std::pair{a, b}, {b, c}, {c, a}})
            sides += bLength(solid.points[from].position - solid.points[to].position);
    }
    return kShare * sides / float(std::max<size_t>(triangles.size() * 3, 1));
}

// What stands inside another solid takes the light of its neighbours: the triangle between them is seen in part.
static void LightHiddenPoints(ModelPiece& piece) {
    const std::vector<std::array<int, 3>> triangles = AllTriangles(piece.solid);
    for (bool changes = true; changes;) {
        changes = false;
        std::vector<float> sum(piece.light.size()), count(piece.light.size());
        for (const std::array<int, 3>& t : triangles) {
            for (const int point : t) {
                for (const int other : t) {
                    if (piece.light[point] != kHidden || piece.light[other] == kHidden) continue;
                    sum[point] += piece.light[other];
                    ++count[point];
                }
            }
        }
        for (size_t i = 0; i < sum.size(); ++i) {
            if (count[i] == 0) continue;
            piece.light[i] = sum[i] / count[i];
            changes = true;
        }
    }
    std::ranges::replace(piece.light, kHidden, 1.f);
}

void LightModel(Model& model) {
    const Surroundings surroundings(model);
    const float longest = std::max(kLongestSide, surroundings.Size() * kLongestShare);
    for (size_t i = 0; i < model.nodes.size(); ++i) {
        const Placement place = InModel(model, int(i));
        for (ModelPiece& piece : model.nodes[i].pieces) {
            if (piece.targets.empty() && !piece.soft) CutLongSides(piece.solid, longest);
            const float smallest = SmallestBlocker(piece.solid);
            for (const SolidPoint& point : piece.solid.points) {
                piece.light.push_back(
                    surroundings.LightAt(place.Put(point.position), Turn(place.turn, point.normal), smallest));
            }
            LightHiddenPoints(piece);
        }
    }
}
