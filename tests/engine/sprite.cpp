/*
 * Checks sprites in two ways. Given an array, the functions fill in the four corners, whose
 * positions, texture coordinates, depth and fog are compared with worked values. Given nullptr
 * instead, they draw, and pixels inside and outside the sprites are looked at. The fixed kind
 * takes its size in pixels of the full display, the other kind in units of the world.
 */
#include "bDisplay/sprite.h"

#include "bDisplay/renderTarget.h"
#include "displayTest.h"
#include "near.h"

using Sprites = DisplayTest;

constexpr float kQuarter = 1.5707963f;
constexpr float kAhead[4] = {0, 0, 100, 1};

// Corners of a sprite 20 x 10 at the display's centre, from the right top one in strip order.
TEST_F(Sprites, HaveTheirCornersOnTheScreen) {
    StartDisplay();
    // Width and height reach from the centre to the edges: around (256, 224) the first corner is
    // at 256 + 20 = 276 and 224 - 10 = 214. A flip swaps only u or v. The quarter turn takes that
    // corner to 256 - 10 = 246 and 224 - 20 = 204.
    const struct {
        float angle;
        int flipU, flipV;
        std::vector<float> corners;  // x, y, u, v
    } cases[] = {
        {0, 0, 0, {276, 214, 1, 0, 276, 234, 1, 1, 236, 214, 0, 0, 236, 234, 0, 1}},
        {0, 1, 0, {276, 214, 0, 0, 276, 234, 0, 1, 236, 214, 1, 0, 236, 234, 1, 1}},
        {0, 0, 1, {276, 214, 1, 1, 276, 234, 1, 0, 236, 214, 0, 1, 236, 234, 0, 0}},
        {kQuarter, 0, 0, {246, 204, 1, 0, 266, 204, 1, 1, 246, 244, 0, 0, 266, 244, 0, 1}},
    };
    for (const auto& c : cases) {
        _TBPrimVertex2D corners[4];
        ASSERT_TRUE(
            bdDrawFixedFlatSprite(kAhead, 20, 10, c.angle, nullptr, c.flipU, c.flipV, 1, 2, 3, 4, corners, 0.25f));
        std::vector<float> actual;
        for (const _TBPrimVertex2D& v : corners) actual.insert(actual.end(), {v.x, v.y, v.u, v.v});
        EXPECT_TRUE(Near(actual.data(), c.corners, 1e-3f)) << &c - cases;
        float projected[4];
        bdProjectVertices(projected, kAhead, 1);
        // The last argument is added to the depth of the projected point.
        EXPECT_EQ(corners[2].z, projected[2] + 0.25f);
    }
}

TEST_F(Sprites, ShrinkWithTheViewport) {
    StartDisplay();
    // Half the display each way halves a fixed sprite, from 20 x 10 to 10 x 5, around the new
    // centre (384, 336).
    bdSetViewport(256, 224, 256, 224);
    _TBPrimVertex2D corners[4];
    ASSERT_TRUE(bdDrawFixedFlatSprite(kAhead, 20, 10, 0, nullptr, 0, 0, 1, 2, 3, 4, corners, 0));
    EXPECT_TRUE(Near(&corners[0].x, {384 + 10, 336 - 5}, 1e-3f));
    ASSERT_TRUE(bdDrawFlatSprite(kAhead, 20, 10, 0, nullptr, 0, 0, 1, 2, 3, 4, corners, 0));
    // The other kind must have its corner exactly where the point 20 to the right and 10 above
    // projects to. Projected y grows upwards, so it is subtracted from the centre.
    float beside[4] = {20, 10, 100, 1};
    bdProjectVertices(beside, beside, 1);
    EXPECT_TRUE(Near(&corners[0].x, {384 + beside[0], 336 - beside[1]}, 1e-2f));
}

TEST_F(Sprites, KnowTheirFog) {
    StartDisplay();
    const struct {
        uint32_t on;
        float start, end;
        // The top byte is what the fog leaves over at distance 100: all of it when fog is off or
        // starts at 150, nothing when it ends at 90, and (150 - 100) / (150 - 50), a half, in the
        // last case.
        uint32_t word;
    } cases[] = {{0, 50, 90, 0xFF000000}, {1, 150, 200, 0xFF000000}, {1, 50, 90, 0}, {1, 50, 150, 0x80000000}};
    for (const auto& c : cases) {
        bdSetRenderState(BRENDERSTATE_FOG, c.on);
        bdSetFogRange(c.start, c.end);
        _TBPrimVertex2D corners[4];
        bdDrawFixedFlatSprite(kAhead, 20, 10, 0, nullptr, 0, 0, 1, 2, 3, 4, corners, 0);
        EXPECT_EQ(corners[3].fog, c.word) << c.start;
    }
}

TEST_F(Sprites, AreDrawnWhereTheirPointIs) {
    StartDisplay();
    // These go round the sprite from the left top corner: left bottom, right bottom, right top.
    // That differs from the strip order of the corner array.
    constexpr int kColours[] = {200, 0, 0, 255, 0, 200, 0, 255, 0, 0, 200, 255, 200, 200, 200, 255};
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    // One point is behind the viewer and one beyond the far plane; both must return false and draw
    // nothing.
    const float right[4] = {40, 0, 100, 1}, behind[4] = {0, 0, -50, 1}, tooFar[4] = {0, 0, 20000, 1};
    EXPECT_TRUE(bdDrawFixedGouraudSprite(kAhead, 20, 20, 0, nullptr, 0, 0, kColours, nullptr, 0));
    EXPECT_TRUE(bdDrawFlatSprite(right, 5, 10, 0, nullptr, 0, 0, 90, 90, 90, 255, nullptr, 0));
    for (const float* hidden : {behind, tooFar}) {
        EXPECT_FALSE(bdDrawFixedFlatSprite(hidden, 99, 99, 0, nullptr, 0, 0, 255, 255, 255, 255, nullptr, 0));
        EXPECT_FALSE(bdDrawFlatSprite(hidden, 99, 99, 0, nullptr, 0, 0, 255, 255, 255, 255, nullptr, 0));
    }
    // Drawing must leave the projection mode as it was.
    EXPECT_EQ(bViewInfo.projectionMode, uint32_t(BPROJECTION_PERSPECTIVE));
    Show();
    EXPECT_TRUE(Near(Pixel(237, 205), {200, 0, 0}, 16));
    EXPECT_TRUE(Near(Pixel(237, 242), {0, 200, 0}, 16));
    EXPECT_TRUE(Near(Pixel(274, 242), {0, 0, 200}, 16));
    EXPECT_TRUE(Near(Pixel(274, 205), {200, 200, 200}, 16));
    // A point 40 to the side is seen 146 pixels from the centre, 3.65 for each unit, so a width of
    // 5 makes 18. The pixels tested lie two inside the corner and two beyond each edge.
    const int side = 402, halfWidth = 18, halfHeight = 45;  // 100 ahead, 5 wide and 10 high
    EXPECT_TRUE(Near(Pixel(side + halfWidth - 2, 224 + halfHeight - 2), {90, 90, 90}));
    EXPECT_TRUE(Near(Pixel(side + halfWidth + 2, 224), {}));
    EXPECT_TRUE(Near(Pixel(side, 224 + halfHeight + 2), {}));
}
