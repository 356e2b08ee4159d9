/*
 * Checks bands between two points and ribbons through several, mostly by the vertices they write
 * and at the end by drawn pixels. PlaceAt turns a chosen pixel into a point of the world, so that
 * the expected positions can be given in pixels. The plain functions refuse points behind the
 * viewer, while the clipped ones cut the line in front of the viewer and carry widths and colours
 * along to the cut. Functions for ribbons return how many vertices they wrote, 0 standing for a
 * refusal.
 */
#include "bDisplay/streak.h"

#include <cmath>

#include "displayTest.h"
#include "near.h"

namespace {

class Streaks : public DisplayTest {
  protected:
    // A point of the world that is seen at a pixel.
    static void PlaceAt(float x, float y, float* point) {
        // The conversion takes offsets from the viewport's centre with y upwards.
        bdScreenToWorldPoint(x - bViewInfo.centreX, bViewInfo.centreY - y, point);
        // Stretching x, y and z alike keeps the point on the same line from the eye, so it is
        // still seen at that pixel. The fourth value is left alone.
        for (int i = 0; i < 3; ++i) point[i] *= 10;
    }

    // Positions of the first records, x and y each.
    static std::vector<float> Positions(const _TBPrimVertex2D* vertices, int count) {
        std::vector<float> positions;
        for (int i = 0; i < count; ++i) positions.insert(positions.end(), {vertices[i].x, vertices[i].y});
        return positions;
    }

    // Enough for five points of four channels each; the colours don't matter where only positions
    // are compared.
    int m_colours[5 * 4] = {};
};

TEST_F(Streaks, AreBandsBetweenTwoPixels) {
    StartDisplay();
    // Four pairs of vertices make up a band: the tail before the start, the start, the end, and
    // the tail behind it. In the second case the start spans 100 - 4 to 100 + 4 and the tail lies
    // at 99. The narrower end shows 2/4 = 0.5 of the texture. With no width or tail the band
    // shrinks to two points and still counts as drawn.
    const struct {
        float from[2], to[2];
        float startWidth, endWidth, tail;
        std::vector<float> positions;
        float startSpan, endSpan;  // of the texture
    } cases[] = {
        {{100, 100},
         {200, 100},
         10,
         10,
         5,
         {95, 110, 95, 90, 100, 110, 100, 90, 200, 110, 200, 90, 205, 110, 205, 90},
         1,
         1},
        {{100, 100},
         {100, 200},
         4,
         2,
         1,
         {96, 99, 104, 99, 96, 100, 104, 100, 98, 200, 102, 200, 98, 201, 102, 201},
         1,
         0.5f},
        {{100, 100},
         {200, 100},
         0,
         0,
         0,
         {100, 100, 100, 100, 100, 100, 100, 100, 200, 100, 200, 100, 200, 100, 200, 100},
         1,
         1},
    };
    for (const auto& c : cases) {
        float start[4], end[4];
        PlaceAt(c.from[0], c.from[1], start);
        PlaceAt(c.to[0], c.to[1], end);
        // The fourth value of the end must have no influence on the band.
        end[3] = 0;
        _TBPrimVertex2D band[8];
        ASSERT_TRUE(bdDrawFixedStreak(start, c.startWidth, c.tail, m_colours, end, c.endWidth, c.tail, m_colours,
                                      nullptr, band, 0));
        EXPECT_TRUE(Near(Positions(band, 8).data(), c.positions, 0.01f)) << &c - cases;
        EXPECT_FLOAT_EQ(band[1].u - band[0].u, c.startSpan) << &c - cases;
        EXPECT_FLOAT_EQ(band[5].u - band[4].u, c.endSpan) << &c - cases;
    }
}

TEST_F(Streaks, AreLeftOutBesideTheViewport) {
    StartDisplay();
    bdSetViewport(256, 0, 256, 448);
    const struct {
        float x;
        int filled;
    } cases[] = {{240, 0}, {248, 1}, {400, 1}, {520, 1}, {530, 0}};
    for (const auto& [x, filled] : cases) {
        float start[4], end[4];
        PlaceAt(x, 100, start);
        PlaceAt(x, 200, end);
        _TBPrimVertex2D band[8];
        EXPECT_EQ(bdDrawFixedStreak(start, 20, 5, m_colours, end, 20, 5, m_colours, nullptr, band, 0), filled) << x;
    }
}

// From 103 ahead, the cut being at 13, to 100 behind.
TEST_F(Streaks, AreCutBeforeTheViewer) {
    StartDisplay();
    bdSetViewClipPlanes(10, 1e9f);
    const float ahead[4] = {0, -20, 103, 1}, behind[4] = {0, -20, -77, 1};
    const int red[] = {200, 0, 0, 255}, green[] = {0, 200, 0, 255};
    _TBPrimVertex2D band[8];
    ASSERT_TRUE(bdDrawStreakClipped(ahead, 4, 0, red, behind, 8, 2, green, nullptr, band, 0));
    // The line runs from z = 103 to -77, 180 in all, and is cut at 13, just halfway. There the
    // width is (4 + 8) / 2 = 6, the tail (0 + 2) / 2 = 1, and red and green are 100 each.
    const float cut[4] = {0, -20, 13, 1};
    float projected[4], width, tail;
    bdProjectVertices(projected, cut, 1);
    bdWorldToScreenSizeXY(cut, 6, 1, &width, &tail);
    EXPECT_TRUE(Near(&band[5].x, {256 + width, 224 - projected[1]}, 0.5f));
    EXPECT_TRUE(Near(&band[7].y, {224 - projected[1] + tail}, 0.5f));
    EXPECT_NEAR(band[5].r, 100, 1);
    EXPECT_NEAR(band[5].g, 100, 1);
    float end[4] = {0, -20, -77, 1};
    // The plain function refuses an end behind the viewer; the clipped one gives up only when both
    // points are behind.
    EXPECT_FALSE(bdDrawStreak(ahead, 4, 0, red, end, 8, 2, green, nullptr, band, 0));
    EXPECT_FALSE(bdDrawStreakClipped(behind, 4, 0, red, behind, 8, 2, green, nullptr, band, 0));

    // The first point moves to z = 13, halfway to b, and its width from 8 to 6; the result is 1.
    // When neither end has to move, the result is 3 and the widths stay.
    _TBClipVert a = {.position = {0, 0, -77, 1}, .width = 8}, b = {.position = {0, 0, 103, 1}, .width = 4};
    EXPECT_EQ(bClipLine(&a, &b), 1);
    EXPECT_NEAR(a.position[2], 13, 0.01f);
    EXPECT_NEAR(a.width, 6, 0.01f);
    a = {.position = {0, 0, 50, 1}, .width = 7};
    EXPECT_EQ(bClipLine(&a, &b), 3);
    EXPECT_EQ(a.width, 7);
}

TEST_F(Streaks, BendAsRibbons) {
    StartDisplay();
    float points[3 * 4], widths[] = {10, 10, 10};
    PlaceAt(100, 100, points);
    PlaceAt(200, 100, points + 4);
    PlaceAt(200, 200, points + 8);
    _TBPrimVertex2D vertices[10];
    // Each point gives a pair of vertices and each end one more as a tail: (3 + 2) * 2 = 10. At
    // the bend the offset is the average of both directions, (0, 10) and (-10, 0), which puts the
    // pair at 200 - 5, 100 + 5 and opposite.
    ASSERT_EQ(bdDrawFixedMultiStreak(3, points, widths, m_colours, vertices, 0), 10);
    EXPECT_TRUE(Near(
        Positions(vertices, 10).data(),
        {90, 110, 90, 90, 100, 110, 100, 90, 195, 105, 205, 95, 190, 200, 210, 200, 190, 210, 210, 210}, 0.01f));
    // One vertex too few, or a single point, writes nothing at all rather than part of a ribbon.
    EXPECT_EQ(bdDrawFixedMultiStreak(3, points, widths, m_colours, std::span(vertices, 9), 0), 0);
    EXPECT_EQ(bdDrawFixedMultiStreak(1, points, widths, m_colours, vertices, 0), 0);
    EXPECT_EQ(bdDrawFixedMultiStreak(2, points, widths, m_colours, vertices, 0), 8);
}

// The middle point is behind the viewer, which leaves a run on each side.
TEST_F(Streaks, LeaveGapsInRibbons) {
    StartDisplay();
    const float points[] = {-60, 0, 200, 1, -50, 0, 100, 1, 0, 0, -100, 1, 50, 0, 100, 1, 60, 0, 200, 1};
    float widths[] = {1, 1, 1, 1, 1};
    // Each run has two points and the cut, so 10 vertices, and 2 more that repeat its first and
    // last. Room for 23 holds only the first run of 12, and 11 not even that.
    const struct { int room, filled; } cases[] = {{24, 24}, {23, 12}, {11, 0}, {0, 0}};
    for (const auto& [room, filled] : cases) {
        float screenWidths[5];
        std::vector<_TBPrimVertex2D> vertices(size_t(room), _TBPrimVertex2D{});
        EXPECT_EQ(bdDrawMultiStreakClipped(5, points, widths, screenWidths, m_colours, vertices, 0), filled)
            << room;
        // The doubled vertices at both ends of a run give triangles without area, which join the
        // runs in one strip without showing between them.
        for (int first = 0; first < filled; first += 12) {
            EXPECT_EQ(Positions(&vertices[first], 1), Positions(&vertices[first + 1], 1));
            EXPECT_EQ(Positions(&vertices[first + 10], 1), Positions(&vertices[first + 11], 1));
        }
    }
    _TBPrimVertex2D vertices[24];
    // The widths on the screen may be written over the widths passed in.
    EXPECT_EQ(bdDrawMultiStreakClipped(5, points, widths, widths, m_colours, vertices, 0), 24);
    EXPECT_LT(vertices[1].x, 256);
    EXPECT_GT(vertices[22].x, 256);
    EXPECT_EQ(bdDrawMultiStreak(5, points, widths, widths, m_colours, vertices, 0), 0);
}

TEST_F(Streaks, PassBehindTheViewer) {
    StartDisplay();
    const float ahead[4] = {0, -20, 100, 1}, behind[4] = {0, -20, -100, 1};
    const int red[] = {200, 0, 0, 255};
    // Without an array for the vertices the streak is drawn at once.
    ASSERT_TRUE(bdDrawStreakClipped(ahead, 5, 0, red, behind, 5, 0, red, nullptr, nullptr, 0));

    const float points[] = {-50, 0, 100, 1, 0, 0, -100, 1, 50, 0, 100, 1};
    float widths[] = {2, 2, 2};
    const int colours[] = {0, 0, 200, 255, 0, 0, 200, 255, 0, 0, 200, 255};
    _TBPrimVertex2D vertices[20];
    const int count = bdDrawMultiStreakClipped(3, points, widths, widths, colours, vertices, 0);
    // The ribbon's vertices are already in pixels, so the projection is switched before the strip
    // is drawn. The gap in it must leave the centre of the picture empty.
    bdSetProjectionMode(BPROJECTION_SPRITE, 0);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, vertices, count);
    Show();
    EXPECT_TRUE(Near(Pixel(256, 445), {200, 0, 0})) << "the streak leaves the picture below";
    EXPECT_TRUE(Near(Pixel(256, 300), {})) << "and begins far away";
    EXPECT_TRUE(Near(Pixel(20, 224), {0, 0, 200})) << "the ribbon leaves it on the left";
    EXPECT_TRUE(Near(Pixel(490, 224), {0, 0, 200})) << "and comes back on the right";
    EXPECT_TRUE(Near(Pixel(256, 224), {}));
}

}  // namespace
