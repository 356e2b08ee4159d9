/*
 * Checks the collision tests between rays, spheres, planes, triangles, lines, boxes and cylinders.
 * ExpectHit and ExpectMiss take a test as a function of the result structure, set the flags for
 * what it should fill in, and compare. The first tests use simple shapes whose results can be
 * worked out by hand. The last two use random motions, one against a formula for nearly parallel
 * paths and the other against a slow search in small steps.
 */
#include "bMaths/collision.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "bMaths/random.h"
#include "bMaths/vector.h"
#include "bMaths/vector3.h"
#include "near.h"

namespace {

constexpr uint32_t kEverything = 0x1F;

// Runs a test and expects a hit with these results, or a miss for this reason.
struct Expected {
    // The share of the whole motion done at the contact, from 0 to 1: a hit after 8 units of a ray
    // 20 long gives 0.4.
    float t;
    // These may have three or four elements, and the length of the list decides how many are
    // compared.
    std::vector<float> normal, point;
    // A hit can have a reason too, which then tells the part that was struck, such as an edge or a
    // cylinder's top.
    int reason = 0;
};

void ExpectHit(const std::function<int(_TBCollisionInfo*)>& test, const Expected& expected) {
    _TBCollisionInfo info;
    info.flags = kEverything;
    // A failed ASSERT leaves only this helper, so the calls that follow in the test still run.
    ASSERT_EQ(test(&info), 1) << "missed, reason " << info.reason;
    EXPECT_NEAR(info.t, expected.t, 1e-4f);
    EXPECT_TRUE(Near(info.normal, expected.normal, 1e-4f));
    EXPECT_TRUE(Near(info.point, expected.point, 1e-4f));
    EXPECT_EQ(info.reason, expected.reason);
}

void ExpectMiss(const std::function<int(_TBCollisionInfo*)>& test, int reason) {
    _TBCollisionInfo info;
    info.flags = BCOLLISION_REASON;
    EXPECT_EQ(test(&info), 0);
    EXPECT_EQ(info.reason, reason);
}

// A draw of 0 gives -range and one of 32767 gives +range.
float Random(float range) { return (float(bmRand()) / 16383.5f - 1) * range; }

}  // namespace

TEST(Collision, RayAndSphere) {
    const _TBCollisionSphere sphere{{0, 0, 10}, 2};
    const auto ray = [&](float y, float z, float length) {
        // The ray is copied into the function as it would be gone after the return; the sphere
        // lives as long as the test.
        return [&sphere, ray = _TBCollisionRay{{0, y, z}, {0, 0, 1}, length}](_TBCollisionInfo* info) {
            return bmCollideRaySphere_Unit(&ray, &sphere, info);
        };
    };
    ExpectHit(ray(0, 0, 20), {0.4f, {0, 0, -1}, {0, 0, 8}});
    // A start right on the surface is a hit at 0. One inside the sphere, at z = 9, is a miss that
    // counts as behind the start, and so is a ray that passes by at a distance of 5.
    ExpectHit(ray(0, 8, 20), {0, {0, 0, -1}, {0, 0, 8}});
    ExpectMiss(ray(0, 0, 5), BCOLLISION_BEYOND_END);
    ExpectMiss(ray(5, 0, 20), BCOLLISION_BEHIND_START);
    ExpectMiss(ray(0, 9, 20), BCOLLISION_BEHIND_START);

    const _TBCollisionRay inside{{0, 0, 9}, {0, 0, 1}}, beside{{0, 5, 0}, {0, 0, 20}};
    // The plain intersection differs from the collision in that a start inside the sphere counts.
    EXPECT_EQ(bmIntersectRaySphere(&inside, &sphere), 1);
    EXPECT_EQ(bmIntersectRaySphere(&beside, &sphere), 0);
}

TEST(Collision, SphereAndSphere) {
    const _TBCollisionSphere moving{{0, 0, 0}, 1}, sphere{{0, 0, 10}, 2};
    const float move[4] = {0, 0, 20}, still[4] = {};
    // The radii add up to 3, so the spheres touch after 7 of the 20 units, 0.35. The point lies on
    // the sphere that stands still.
    ExpectHit([&](auto* info) { return bmCollideSphereSphere(&moving, &sphere, move, info); },
              {0.35f, {0, 0, -1}, {0, 0, 8}});
    ExpectMiss([&](auto* info) { return bmCollideSphereSphere(&moving, &sphere, still, info); },
               BCOLLISION_BEYOND_END);
}

TEST(Collision, SidesOfAPlane) {
    // The plane is z = 5, written as z - 5 = 0. The result is -1 below it, 1 above it and 0 across
    // it.
    const float plane[4] = {0, 0, 1, -5}, up[4] = {0, 0, 3};
    const _TBCollisionRay through{{0, 0, 0}, {0, 0, 10}}, below{{0, 0, 0}, {0, 0, 3}}, above{{0, 0, 8}, {0, 0, 1}};
    EXPECT_EQ(bIntersectRayPlane(&through, plane), 0);
    EXPECT_EQ(bIntersectRayPlane(&below, plane), -1);
    EXPECT_EQ(bIntersectRayPlane(&above, plane), 1);
    const _TBCollisionSphere small{{0, 0, 0}, 1}, large{{0, 0, 0}, 2.5f};
    // Moved up by 3, the small sphere reaches z = 4 and stays below, while the large one reaches
    // 5.5 and crosses.
    EXPECT_EQ(bIntersectSpherePlane(&small, up, plane), -1);
    EXPECT_EQ(bIntersectSpherePlane(&large, up, plane), 0);

    const _TBCollisionRay nearly{{0, 0, 0}, {0, 0, 4.1f}};
    EXPECT_EQ(bIntersectRayPlane(&nearly, plane), -1);
    // The ray ends 0.9 below the plane, which a tolerance of 1 counts as touching. The variable is
    // global, so the usual value has to be put back for the other tests.
    const float usual = std::exchange(bCollisionEpsilon, 1.0f);
    EXPECT_EQ(bIntersectRayPlane(&nearly, plane), 0);
    bCollisionEpsilon = usual;
}

constexpr _TBCollisionTriangle kTriangle{{{0, 0, 0, 1}, {10, 0, 0, 1}, {0, 10, 0, 1}}};

TEST(Collision, RayAndTriangle) {
    // x is used for y as well, so the start lies on the diagonal: 1 is over the triangle, while 8
    // is outside because 8 + 8 is more than 10.
    const auto ray = [](float x, float z, float way) {
        return [ray = _TBCollisionRay{{x, x, z}, {0, 0, way}}](_TBCollisionInfo* info) {
            return bmCollideRayTriangle(&ray, &kTriangle, info);
        };
    };
    ExpectHit(ray(1, 5, -10), {0.5f, {0, 0, 1}, {1, 1, 0, 1}});
    // The triangle can be struck from both sides, and the normal points to the side the ray comes
    // from.
    ExpectHit(ray(1, -5, 10), {0.5f, {0, 0, -1}, {1, 1, 0, 1}});
    ExpectMiss(ray(8, 5, -10), BCOLLISION_OUTSIDE);
    ExpectMiss(ray(1, 5, -3), BCOLLISION_BEYOND_END);
    ExpectMiss(ray(1, 5, 10), BCOLLISION_BEHIND_START);
}

TEST(Collision, SphereAndTriangle) {
    const auto sphere = [](float x, float y, float z, std::array<float, 4> move) {
        return [sphere = _TBCollisionSphere{{x, y, z}, 1}, move](_TBCollisionInfo* info) {
            return bmCollideSphereTriangle(&sphere, &kTriangle, move.data(), info);
        };
    };
    // Touching would take (5 - 1) / 10 = 0.4, but the result is 0.002 earlier, so a small gap
    // remains. At the edge below, 2 / 6 less 0.002 gives 0.3313. The centre is then 1.012 away,
    // and the normal there is this whole distance, not a unit vector.
    ExpectHit(sphere(2, 2, 5, {0, 0, -10}), {0.398f, {0, 0, 1}, {2, 2, 0}});
    ExpectHit(sphere(5, -3, 0, {0, 6, 0}), {0.3313f, {0, -1.012f, 0}, {5, 0, 0}, BCOLLISION_TRIANGLE_EDGE});
    ExpectMiss(sphere(20, 20, 5, {0, 0, -10}), BCOLLISION_OUTSIDE);
    // A sphere that overlaps the triangle but doesn't move is a miss.
    ExpectMiss(sphere(2, 2, 0.5f, {}), BCOLLISION_BEYOND_END);

    // The edge's earlier contact must win though the caller doesn't ask for t.
    _TBCollisionInfo info;
    info.flags = BCOLLISION_UV;
    ASSERT_EQ(sphere(2, 2, 5, {0, 0, -10})(&info), 1);
    // u and v are the shares along the two sides of length 10, so 2 / 10 each. The comparison
    // reads both through the address of u and needs v to follow it directly.
    EXPECT_TRUE(Near(&info.u, {0.2f, 0.2f}));
}

TEST(Collision, MovingTriangle) {
    const _TBCollisionSphere sphere{{2, 2, 5}, 1};
    const float up[4] = {0, 0, 10};
    // This matches the sphere that came down on the triangle, with the normal reversed. The point
    // is given where the triangle was before it moved.
    ExpectHit([&](auto* info) { return bmCollideTriangleSphere(&kTriangle, &sphere, up, info); },
              {0.398f, {0, 0, -1}, {2, 2, 0}});
}

TEST(Collision, SphereAlongALineStrikesItsEnd) {
    const _TBCollisionLine line{{0, 0, 0}, {10, 0, 0}};
    const _TBCollisionSphere before{{-5, 0, 0}, 1}, behind{{15, 0, 0}, 1};
    const float right[4] = {10, 0, 0}, left[4] = {-10, 0, 0};
    // The motion runs along the line itself, so only its end can be struck: 4 of 10 units less the
    // 0.002, which leaves the centre 1.02 from the end.
    ExpectHit([&](auto* info) { return bmCollideSphereLine(&before, &line, right, info); },
              {0.398f, {-1.02f, 0, 0}, {0, 0, 0}});
    ExpectHit([&](auto* info) { return bmCollideSphereLine(&behind, &line, left, info); },
              {0.398f, {1.02f, 0, 0}, {10, 0, 0}});
}

constexpr _TBCollisionAABB kCube{{-1, -1, -1}, {1, 1, 1}};

TEST(Collision, RayAndBoxes) {
    const _TBCollisionRay hit{{-5, 0, 0, 1}, {10, 0, 0}}, inside{{0, 0, 0, 1}, {10, 0, 0}},
        past{{-5, 3, 0, 1}, {10, 0, 0}};
    ExpectHit([&](auto* info) { return bmCollideRayAABB(&hit, &kCube, info); }, {0.4f, {-1, 0, 0, 1}, {-1, 0, 0}});
    // A start inside the box is a miss with the same reason as passing by.
    ExpectMiss([&](auto* info) { return bmCollideRayAABB(&inside, &kCube, info); }, BCOLLISION_OUTSIDE);
    ExpectMiss([&](auto* info) { return bmCollideRayAABB(&past, &kCube, info); }, BCOLLISION_OUTSIDE);

    // A quarter turn about z takes the box from (0, 5, 0) to the x axis, where its long side points along x.
    const float s = std::sqrt(0.5f);
    // The turned centre is (5, 0, 0), and the half length of 2 puts the near face at x = 3, so the
    // ray of 10 units hits at 0.3.
    const _TBCollisionBox box{{0, 5, 0}, {0, 0, s, s}, {1, 2, 1}};
    const _TBCollisionRay ray{{0, 0, 0}, {10, 0, 0}};
    ExpectHit([&](auto* info) { return bmCollideRayBox(&ray, &box, info); }, {0.3f, {-1, 0, 0, 1}, {3, 0, 0}});
    const _TBCollisionSphere sphere{{0, 0, 0}, 1};
    // The sphere touches that face when its centre is at x = 2. Against a face the point is this
    // centre and not the spot on the surface.
    ExpectHit([&](auto* info) { return bmCollideSphereBox(&sphere, &box, ray.direction, info); },
              {0.2f, {-1, 0, 0, 1}, {2, 0, 0}});
}

TEST(Collision, SphereAndBox) {
    const auto sphere = [](float y, float x = -5) {
        return [sphere = _TBCollisionSphere{{x, y, 0}, 1}](_TBCollisionInfo* info) {
            const float move[4] = {10, 0, 0};
            return bmCollideSphereAABB(&sphere, &kCube, move, info);
        };
    };
    ExpectHit(sphere(0), {0.3f, {-1, 0, 0, 1}, {-2, 0, 0}});
    // At a height of 1.5 the sphere meets the edge at (-1, 1). The centre is then 0.5 above and
    // 0.866 before it, at 3.134 of 10 units; less 0.002 that is 0.3114, and the gap turns 0.866
    // into 0.886.
    ExpectHit(sphere(1.5f), {0.3114f, {-0.886f, 0.5f, 0}, {-1, 1, 0}});
    ExpectMiss(sphere(0, 0), BCOLLISION_OUTSIDE);
}

TEST(Collision, RayAndCylinder) {
    const _TBCollisionCylinder cylinder{{0, 0, 0}, {0, 1, 0}, 1, 4};
    const auto ray = [&](std::array<float, 3> start, std::array<float, 3> direction) {
        _TBCollisionRay ray{{start[0], start[1], start[2]}, {}, 10};
        // With the direction made unit length, t is the distance over the ray's length of 10.
        bmVectorNorm(ray.direction, std::array{direction[0], direction[1], direction[2], 0.0f}.data());
        return [&cylinder, ray](_TBCollisionInfo* info) { return bmCollideRayCylinder(&ray, &cylinder, info); };
    };
    ExpectHit(ray({-5, 2, 0}, {1, 0, 0}), {0.4f, {-1, 0, 0}, {-1, 2, 0}, BCOLLISION_CYLINDER_SIDE});
    ExpectHit(ray({0, -5, 0}, {0, 1, 0}), {0.5f, {0, -1, 0}, {0, 0, 0}, BCOLLISION_CYLINDER_BASE});
    ExpectHit(ray({0, 9, 0}, {0, -1, 0}), {0.5f, {0, 1, 0}, {0, 4, 0}, BCOLLISION_CYLINDER_TOP});
    // The ray drops 4 units while it moves 0.3 sideways, so its way is 4.011 long and it lands at
    // x = 0.4 - 0.3 = 0.1.
    ExpectHit(ray({0.4f, 8, 0}, {-0.3f, -4, 0}), {0.4011f, {0, 1, 0}, {0.1f, 4, 0}, BCOLLISION_CYLINDER_TOP});
    ExpectMiss(ray({0, -5, 0}, {0, -1, 0}), BCOLLISION_BEHIND_START);
    // Leaving from the inside is a miss either way, but the reason differs: straight along the
    // axis it is inside the cylinder, at a slant it is behind the start.
    ExpectMiss(ray({0, 2, 0}, {0, 1, 0}), BCOLLISION_INSIDE_CYLINDER);
    ExpectMiss(ray({0, 2, 0}, {1, 1, 0}), BCOLLISION_BEHIND_START);
    ExpectMiss(ray({-5, 6, 0}, {1, 0, 0}), BCOLLISION_OUTSIDE);
}

// Along a line or a cylinder from before its start, turned aside by next to nothing.
TEST(Collision, NearlyParallelMotionsStrikeTheEnd) {
    constexpr float kRadius = 50, kBefore = 200, kWay = 400;
    const auto random = [] { return _TBVector3(Random(1), Random(1), Random(1)); };
    for (int i = 0; i < 2000; i++) {
        const _TBVector3 axis = bUnit(random()), side = bUnit(bCross(axis, random()));
        // The turn is at most between 0.001 and 0.0000001, by the round. Over the 400 units this
        // shifts the path by no more than 0.4, so the formulas below may ignore it.
        const _TBVector3 direction = bUnit(axis + side * Random(std::pow(10.0f, float(-3 - i % 5))));
        // Staying within 0.9 of the radius avoids glancing contacts, where a small shift would
        // change t a lot.
        const float offset = Random(0.9f * kRadius);
        _TBCollisionSphere sphere{{}, kRadius};
        _TBCollisionLine line;
        _TBCollisionCylinder cylinder{{}, {}, kRadius, 300};
        _TBCollisionRay ray{{}, {}, kWay};
        float move[4] = {};
        (side * offset - axis * kBefore).Store(sphere.centre);
        (side * offset - axis * kBefore).Store(ray.start);
        (axis * 300).Store(line.end);
        axis.Store(cylinder.axis);
        direction.Store(ray.direction);
        (direction * kWay).Store(move);

        _TBCollisionInfo info;
        info.flags = kEverything;
        ASSERT_TRUE(bmCollideSphereLine(&sphere, &line, move, &info)) << i;
        // The sphere meets the line's end before its centre is level with it: an offset of 30
        // gives (200 - 40) / 400 = 0.4. The ray has to go all the way to the flat base, 200 / 400
        // = 0.5.
        EXPECT_NEAR(info.t, (kBefore - std::sqrt(kRadius * kRadius - offset * offset)) / kWay, 0.005f) << i;
        ASSERT_TRUE(bmCollideRayCylinder(&ray, &cylinder, &info)) << i;
        EXPECT_NEAR(info.t, kBefore / kWay, 0.001f) << i;
    }
}

namespace {

float DistanceFromCube(const float* point) {
    float nearest[3];
    // Clamping each axis gives the nearest point of the cube; for a point inside, that is the
    // point itself and the distance is 0.
    for (int i = 0; i < 3; i++) nearest[i] = std::clamp(point[i], kCube.minimum[i], kCube.maximum[i]);
    return bmVectorDistance(point, nearest);
}

float DistanceFromTriangle(const float* point) {
    const float x = point[0], y = point[1];
    // The triangle lies in z = 0 between the axes and x + y = 10, so over its face the height is
    // the distance. Elsewhere the nearest point is on one of the three edges.
    if (x >= 0 && y >= 0 && x + y <= 10) return std::abs(point[2]);
    float distance = INFINITY, nearest[4];
    for (int i = 0; i < 3; i++) {
        _TBCollisionLine edge;
        std::copy_n(kTriangle.vertex[i], 4, edge.start);
        std::copy_n(kTriangle.vertex[(i + 1) % 3], 4, edge.end);
        distance = std::min(distance, bmGeomDistanceFromLine(&edge, point, nearest));
    }
    return distance;
}

}  // namespace

// Random sweeps, compared with the first of many steps at which the sphere reaches the solid.
TEST(Collision, SweptSpheresFindTheFirstContact) {
    struct {
        const char* name;
        float (*distance)(const float*);
        std::function<int(const _TBCollisionSphere*, const float*, _TBCollisionInfo*)> collide;
    } const solids[] = {
        {"cube", DistanceFromCube,
         [](auto* sphere, auto* move, auto* info) { return bmCollideSphereAABB(sphere, &kCube, move, info); }},
        {"triangle", DistanceFromTriangle,
         [](auto* sphere, auto* move, auto* info) {
             return bmCollideSphereTriangle(sphere, &kTriangle, move, info);
         }},
    };
    constexpr int kSteps = 1000;
    for (const auto& [name, distance, collide] : solids) {
        int hits = 0;
        for (int i = 0; i < 3000; i++) {
            const _TBCollisionSphere sphere{{Random(4), Random(4), Random(4)}, 1};
            const float move[4] = {Random(8), Random(8), Random(8)};
            // Spheres that start in contact or almost so are left out, since an overlap at the
            // start isn't reported as a hit.
            if (distance(sphere.centre) < 1.05f) continue;
            int step = 0;
            float closest = INFINITY;
            // The search stops at the first step at which the centre is within the radius of 1,
            // and that step is the expected time.
            for (; step <= kSteps; step++) {
                float centre[4];
                bmVectorCombine(centre, sphere.centre, 1, move, float(step) / kSteps);
                closest = std::min(closest, distance(centre));
                if (closest <= 1) break;
            }
            // Between two steps the sphere may come a little closer than any step shows, so a near
            // miss this narrow proves nothing.
            if (closest > 1 && closest < 1.01f) continue;  // too close to call

            _TBCollisionInfo info;
            info.flags = BCOLLISION_T;
            ASSERT_EQ(collide(&sphere, move, &info), closest <= 1) << name << ' ' << i;
            if (closest > 1) continue;
            // The tolerance has to cover one step, 0.001 of the motion, and the 0.002 by which
            // contacts at edges are reported early.
            EXPECT_NEAR(info.t, float(step) / kSteps, 0.005f) << name << ' ' << i;
            hits++;
        }
        // Without this count the test would pass even if the rounds were all skipped or missed.
        EXPECT_GT(hits, 300);
    }
}
