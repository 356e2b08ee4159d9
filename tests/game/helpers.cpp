// The small helpers: paths, transforms, angles and texts.
#include <string>

#include "core/bezier.h"
#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "near.h"

TEST(BezierPaths, GoFromStartToEnd) {
    // Evenly spaced points give the same result in all three ways, 1.5 at half way. The second
    // case tells them apart: its curve is 3 * 0.16 * 0.6 + 3 * 0.4 * 0.36 + 3 * 0.216 = 1.368.
    const struct {
        std::vector<float> x;  // of the four points
        float t, curve, fitted, straight;
    } cases[] = {
        {{0, 1, 2, 3}, 0.5f, 1.5f, 1.5f, 1.5f},
        {{0, 1, 1, 3}, 0.6f, 1.368f, 1.9584f, 2},
        {{0, 1, 2, 3}, 0, 0, 0, 0},
        {{0, 1, 2, 3}, 1, 3, 3, 3},
        {{5, 5, 6, 7}, 0, 5, 5, 5},  // the first line has no length
        {{4, 4, 4, 4}, 0.5f, 4, 4, 4},
    };
    for (const auto& c : cases) {
        // Only x is filled in. The fourth number is 0 in the points but must be 1 in every result.
        float points[4][4] = {};
        for (size_t i = 0; i < 4; ++i) points[i][0] = c.x[i];
        QGM_BezierController path;
        path.SetPoints(points[0], points[1], points[2], points[3]);
        float curve[4], fitted[4], straight[4];
        path.FindPoint(c.t, curve);
        path.FindPointFitted(c.t, fitted);
        path.FindPointStraight(c.t, straight);
        EXPECT_TRUE(Near(curve, {c.curve, 0, 0, 1}, 1e-4f)) << &c - cases;
        EXPECT_TRUE(Near(fitted, {c.fitted, 0, 0, 1}, 1e-4f)) << &c - cases;
        EXPECT_TRUE(Near(straight, {c.straight, 0, 0, 1}, 1e-4f)) << &c - cases;
    }
}

TEST(CombinedMatrices, AppendOneStepAfterTheOther) {
    // The origin goes to x 1, is scaled to 2, turned by a quarter about z to y 2 and lifted to z
    // 3. In the opposite order it would end at (1, 0, 6).
    float m[4][4], point[4] = {0, 0, 0, 1};
    bmMatTranslate(m, 1, 0, 0);
    bmMatCombineScale(m, 2, 2, 2);
    bmMatCombineZRotation(m, 1.5707963f);
    bmMatCombineTranslate(m, 0, 0, 3);
    bmMatMultiplyVector(m, point);
    EXPECT_TRUE(Near(point, {0, 2, 3, 1}));

    // Both take an angle about x of 0.3 and one about z of 0.5.
    float zx[4][4], expected[4][4];
    bmMatTranslate(zx, 0, 0, 0);
    // This one takes the angle about z first, the other one the angle about x.
    bmMatCombineZXRotation(zx, 0.5f, 0.3f);
    bmMatZXRotation(expected, 0.3f, 0.5f);
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(Near(zx[i], {expected[i], expected[i] + 4}));
}

TEST(Utilities, TurnTheShortWay) {
    // From 0.1 to 6.2 the short way leads back through 0 and is 0.1831853 long, so half of it ends
    // at 0.0084073. The signed angle is positive for that way back. A slerp factor above 1 stops
    // at the goal.
    const struct {
        float actual, expected;
    } cases[] = {
        {utilAabs(-0.5f), 5.7831853f},
        {utilAabs(7), 0.7168147f},
        {utilAabs(150), 0},
        {utilAngleSlerp(0.1f, 6.2f, 0.5f), 0.0084073f},
        {utilAngleSlerp(6.2f, 0.1f, 0.75f), 0.0542037f},
        {utilSlerpWrap(1, 2, 1.5f, 10), 2},
        {utilFindShortestAngleSigned(0.1f, 6.2f), 0.1831853f},
        {utilFindShortestAngleSigned(6.2f, 0.1f), -0.1831853f},
        {utilGetYDirectionFromAngles(0.1f, 6.2f), 1},
        {utilGetYDirectionFromAngles(6.2f, 0.1f), -1},
        {utilGetYDirectionFromAngles(2, 1), 1},
        {utilGetYDirectionFromAngles(1, 1), 0},
    };
    for (const auto& [actual, expected] : cases) EXPECT_NEAR(actual, expected, 1e-5f) << expected;
}

TEST(Utilities, TakeTextsApart) {
    // The text is cut in place, so it must be an array that can be written to. The rest points
    // into the same array and is null when no word follows.
    char words[] = "a b c";
    char* rest = utilGetNextParam(words);
    EXPECT_STREQ(words, "a");
    EXPECT_STREQ(rest, "b c");
    EXPECT_EQ(utilGetNextParam(words), nullptr);

    EXPECT_STREQ(utilStripFilepath("general\\icons\\a.bmp"), "a.bmp");
    // Only backslashes part folders here.
    EXPECT_STREQ(utilStripFilepath("general/a.bmp"), "general/a.bmp");

    // The signs for division and multiplication lie as far apart as the small and the capital
    // letter before them, but are no letters and must stay.
    char16_t text[] = u"Aa\u00e9\u00c9 \u00f7\u00d7";
    EXPECT_EQ(std::u16string(utilStringUpper16(text)), u"AA\u00c9\u00c9 \u00f7\u00d7");
    EXPECT_EQ(std::u16string(utilStringLower16(text)), u"aa\u00e9\u00e9 \u00f7\u00d7");
}
