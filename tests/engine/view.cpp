/*
 * Checks the camera and projection functions by sending known points through them and, where
 * pixels matter, drawing and reading the screen. Most of the results are read through the shared
 * bViewInfo, which the setters change and the transforms use. A new camera takes effect for the
 * transforms after bdSetupView, so the tests call it in between. StartDisplay comes first in each
 * test.
 */
#include "bDisplay/view.h"

#include "bDisplay/renderTarget.h"
#include "bMaths/matrix.h"
#include "displayTest.h"
#include "near.h"

using View = DisplayTest;

constexpr float kHalfTurn = 3.14159265f;

TEST_F(View, LooksAtATarget) {
    StartDisplay();
    // From z = -10 the camera looks along +z with +x at its right, and from z = 10 x changes sign.
    // Looking straight up, where no upright direction is left, +z becomes the top of the picture.
    // A roll of a quarter turn moves a point from the right to the bottom.
    const struct {
        float eye[3], target[3], roll;
        float point[4];             // of the world
        std::vector<float> inView;  // x right, y up, -z ahead
    } cases[] = {
        {{0, 0, -10}, {0, 0, 0}, 0, {1, 2, 0, 1}, {1, 2, -10}},
        {{10, 0, 0}, {0, 0, 0}, 0, {0, 2, 1, 1}, {1, 2, -10}},
        {{0, 0, 10}, {0, 0, 0}, 0, {1, 2, 0, 1}, {-1, 2, -10}},
        {{0, -10, 0}, {0, 0, 0}, 0, {0, 0, 1, 1}, {0, 1, -10}},
        {{0, 0, -10}, {0, 0, 0}, kHalfTurn / 2, {1, 0, 0, 1}, {0, -1, -10}},
    };
    for (const auto& c : cases) {
        bdSetViewLookAt(c.eye, c.target, c.roll);
        bdSetupView();
        float out[4];
        bdXFormWorldToView(out, c.point, 1);
        EXPECT_TRUE(Near(out, c.inView, 1e-4f)) << c.eye[0] << ' ' << c.eye[1] << ' ' << c.eye[2];
    }
    float pivot[3] = {5, 6, 7}, out[4];
    // Whatever the two angles are, the pivot has to lie straight ahead at the given distance of
    // 30.
    bdSetViewLookPivot(pivot, 0.4f, 2, 30);
    bdSetupView();
    const float centre[4] = {5, 6, 7, 1};
    bdXFormWorldToView(out, centre, 1);
    EXPECT_TRUE(Near(out, {0, 0, -30}, 1e-4f));
}

TEST_F(View, TurnsAgainstTheCamera) {
    StartDisplay();
    using Builder = void (*)(float(*)[4], float, float, float);
    // The order has to match the values of EBViewportRotationOrder, because the index is cast to
    // it below.
    constexpr Builder kCameras[] = {bmMatXYZRotation, bmMatXZYRotation, bmMatYXZRotation,
                                    bmMatYZXRotation, bmMatZXYRotation, bmMatZYXRotation};
    for (int order = 0; order < 6; ++order) {
        float camera[4][4], product[4][4];
        kCameras[order](camera, 0.3f, 0.7f, -0.4f);
        bdSetViewOrientation(0.3f, 0.7f, -0.4f, EBViewportRotationOrder(order));
        // The view undoes the camera's rotation, so their product is the identity.
        bmMatMultiply(product, bViewInfo.orientation, camera);
        EXPECT_TRUE(Near(&product[0][0], {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1})) << order;
    }
}

static void DrawPoint(const float* position) {
    const _TBPrimVertex vertex = {
        .x = position[0], .y = position[1], .z = position[2], .r = 255, .g = 255, .b = 255, .a = 255};
    bdDrawPrimitive(BPRIMKIND_POINTS, &vertex, 1);
}

// What the processor draws and what the CPU projects must meet, whatever the viewport and the scissor.
TEST_F(View, ProjectsToThePixelThatIsDrawn) {
    StartDisplay();
    const _TBRectangle viewports[] = {
        {0, 0, 512, 448}, {0, 0, 256, 224}, {256, 100, 200, 300}, {-100, -50, 512, 448}};
    const float point[4] = {3, -2, 20, 1};
    for (const _TBRectangle& v : viewports) {
        bdSetViewport(v.x, v.y, v.width, v.height);
        // The scissor is 20 narrower than the viewport, so code that mistakes one for the other
        // would put the point elsewhere.
        bdSetClipRectangle(v.x, v.y, v.width - 20, v.height);
        DrawPoint(point);
        Show();
        float out[4], back[4];
        uint32_t andCodes, orCodes;
        bdProjectClipVertices(out, point, 1, &andCodes, &orCodes);
        EXPECT_EQ(orCodes, 0u);
        // Projected points count from the viewport's centre with y upwards, while pixels count
        // downwards, hence the minus.
        EXPECT_GT(Pixel(int(bViewInfo.centreX + out[0]), int(bViewInfo.centreY - out[1])).r, 0) << v.x;

        bdScreenToWorldPoint(out[0], out[1], back);  // on the near plane, towards the point
        // By similar triangles, a point at depth 20 meets the near plane at nearPlane / 20 of its
        // x and y.
        const float scale = bViewInfo.nearPlane / point[2];
        EXPECT_TRUE(Near(back, {point[0] * scale, point[1] * scale, bViewInfo.nearPlane}, 1e-3f));

        float sizeX = 0, sizeY = 0;
        // One unit further in x and y at the same depth, so its projection must lie exactly one
        // projected unit away.
        const float beside[4] = {4, -1, 20, 1};
        EXPECT_FLOAT_EQ(bdWorldToScreenSizeXY(point, 1, 1, &sizeX, &sizeY), 20);
        bdProjectVertices(back, beside, 1);
        EXPECT_TRUE(Near(back, {out[0] + sizeX, out[1] + sizeY}, 1e-2f));
    }
    const float behind[4] = {0, 0, -20, 1};
    float size = 5;
    // Behind the camera there is no size: the result is 0 and the output keeps its value.
    EXPECT_EQ(bdWorldToScreenSizeX(behind, 1, &size), 0);
    EXPECT_EQ(size, 5);
}

TEST_F(View, TestsVisibility) {
    StartDisplay();
    // The box has the radius as half its edge. The sphere test doesn't tell crossing from inside
    // and gives 1 for both. The third case surrounds the camera, and the last lies beyond the far
    // plane.
    const struct {
        float centre[4], radius;
        EBVisibility box;
        int sphere;
    } cases[] = {
        {{0, 0, 100, 1}, 10, BVISIBILITY_INSIDE, 1},    {{0, 0, -100, 1}, 10, BVISIBILITY_OUTSIDE, 0},
        {{0, 0, 0, 1}, 50, BVISIBILITY_CROSSING, 1},    {{300, 0, 100, 1}, 10, BVISIBILITY_OUTSIDE, 0},
        {{70, 0, 100, 1}, 10, BVISIBILITY_CROSSING, 1}, {{0, 0, 20000, 1}, 10, BVISIBILITY_OUTSIDE, 0},
    };
    for (auto c : cases) {
        float place[4][4];
        bmMatTranslate(place, c.centre[0], c.centre[1], c.centre[2]);
        EXPECT_EQ(bdTestBBVisibility(place, -c.radius, c.radius, -c.radius, c.radius, -c.radius, c.radius), c.box)
            << c.centre[0] << ' ' << c.centre[2];
        EXPECT_EQ(bdTestSphereVisibility(c.centre, c.radius), c.sphere) << c.centre[0] << ' ' << c.centre[2];
    }
}

TEST_F(View, CountsProjectionModesBeyondTheirStack) {
    StartDisplay();
    for (int i = 0; i < 16; ++i) bdPushProjectionMode(i % 2 ? BPROJECTION_SPRITE : BPROJECTION_SCREEN);
    // If each push were stored, this would bring back the SCREEN of i = 14. Staying at SPRITE
    // shows that pushes beyond the stack are just counted.
    bdPopProjectionMode();
    EXPECT_EQ(bViewInfo.projectionMode, uint32_t(BPROJECTION_SPRITE));
    // Together with the pop above these are two more than the pushes. The surplus must not spoil
    // the count, or the next pair would fail.
    for (int i = 0; i < 17; ++i) bdPopProjectionMode();
    EXPECT_EQ(bViewInfo.projectionMode, uint32_t(BPROJECTION_PERSPECTIVE));
    bdPushProjectionMode(BPROJECTION_SCREEN);
    bdPopProjectionMode();
    EXPECT_EQ(bViewInfo.projectionMode, uint32_t(BPROJECTION_PERSPECTIVE));
}

TEST_F(View, SpriteModeCountsPixelsFromTheCorner) {
    StartDisplay();
    bdSetProjectionMode(BPROJECTION_SPRITE, 0);
    const _TBPrimVertex2D corners[] = {{.x = 10, .y = 20, .z = -0.5f, .r = 200, .a = 255},
                                       {.x = 10, .y = 30, .z = -0.5f, .r = 200, .a = 255},
                                       {.x = 40, .y = 20, .z = -0.5f, .r = 200, .a = 255},
                                       {.x = 40, .y = 30, .z = -0.5f, .r = 200, .a = 255}};
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    Show();
    // Left and top edges belong to the quad, right and bottom edges don't: it fills x 10 to 39 and
    // y 20 to 29.
    EXPECT_TRUE(Near(Pixel(10, 20), {200, 0, 0}));
    EXPECT_TRUE(Near(Pixel(39, 29), {200, 0, 0}));
    EXPECT_TRUE(Near(Pixel(40, 29), {}));
    EXPECT_TRUE(Near(Pixel(39, 30), {}));
}

TEST_F(View, CallsBackForObjectMatrices) {
    StartDisplay();
    // A lambda without captures can become a plain function pointer, and it may still use a static
    // variable.
    static int calls = 0;
    bdSetObjectMatrixCallback([](float(*)[4], void*) { ++calls; }, nullptr);
    bdSetObjectMatrix(bIdentityMatrix);
    bdSetIdentityObjectMatrix();
    // Two matrices are set but one call comes, so a callback can't count on hearing of every
    // change.
    EXPECT_EQ(calls, 1);
    bdSetObjectMatrixCallback(nullptr, nullptr);
}
