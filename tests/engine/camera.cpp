/*
 * Checks how a camera's two controls, one for the source and one for the target, become the view
 * that is drawn. Each test creates a camera, makes it current and calls bdSetupView, which reads
 * the controls again each time. The result is checked by a transformed point, by the fields of
 * bViewInfo or by the pixels of a lit scene. Bound controls hold pointers, so what they point to
 * has to outlive the camera's use.
 */
#include "bActor/camera.h"

#include "bActor/instance.h"
#include "bDisplay/renderTarget.h"
#include "bMaths/quaternion.h"
#include "near.h"
#include "sceneTest.h"

using Cameras = SceneTest;

constexpr float kQuarter = 1.5707963f;

// Every control tells the same: a viewer at (10, 20, 30) who looks along x.
TEST_F(Cameras, TakeTheirViewFromAnyControl) {
    StartDisplay();
    const float eye[] = {10, 20, 30}, ahead[] = {110, 20, 30}, angles[] = {0, kQuarter, 0};
    float quaternion[4], turned[4][4];
    bmQuatYRotation(quaternion, kQuarter);
    bmMatYRotation(turned, kQuarter);
    _TBActorNodeInstance node;
    bmMatTranslate(node.world, -31, 18, 7);
    // The offset passes through the node first and the matrix second: (1, 2, 3) + (-31, 18, 7) =
    // (-30, 20, 10), and the quarter turn about y makes that (10, 20, 30).
    const BCameraNode onNode = {turned, &node, 1, 2, 3};
    const BCameraCallback callback = {[](float* position, float*, void* context) {
                                          std::copy_n(static_cast<const float*>(context), 3, position);
                                      },
                                      const_cast<float*>(eye)};
    const BCameraPoint start = {10, 20, 30}, target = {110, 20, 30};
    // Seen from the eye, the point (110, 25, 20) is 100 ahead, 5 up and 10 to the right, and ahead
    // is negative z in view space. With the viewer rolled by a quarter, up becomes right, hence
    // (5, -10).
    const std::vector<float> upright = {10, 5, -100}, onItsSide = {5, -10, -100};
    const struct {
        _TBCameraInstanceControl source, target;
        std::vector<float> inView;  // a point that is right, up and ahead
    } cases[] = {
        {start, target, upright},
        {BCameraBoundPoint{eye}, BCameraBoundPoint{ahead}, upright},
        {onNode, target, upright},
        {callback, target, upright},
        {BCameraPoint{10, 20, 30, kQuarter}, target, onItsSide},
        {start, BCameraPoint{110, 20, 30, kQuarter}, upright},  // the source's roll counts
        {BCameraPoint{10, 20, 30, kQuarter}, BCameraBoundQuaternion{quaternion}, upright},
        {start, BCameraQuaternion{quaternion[0], quaternion[1], quaternion[2], quaternion[3]}, upright},
        {start, BCameraAngles{0, kQuarter, 0, BROTATION_YXZ}, upright},
        {start, BCameraBoundAngles{angles, BROTATION_XYZ}, upright},
    };
    // The source's roll matters only while the target is a point. A target that gives a rotation
    // settles the whole orientation, so the rolled source with a quaternion is upright again.
    for (const auto& c : cases) {
        _TBCameraInstance* const camera = baCreateCameraInstance(nullptr, 0, c.source, c.target);
        baSetCameraInstance(camera);
        bdSetupView();
        const float point[] = {110, 25, 20, 1};
        float inView[4];
        bdXFormWorldToView(inView, point, 1);
        // The difference of the pointers is the index of the case that failed.
        EXPECT_TRUE(Near(inView, c.inView, 1e-3f)) << &c - cases;
        baDeleteCameraInstance(camera);
    }
}

TEST_F(Cameras, AreCurrentUntilTheyGo) {
    StartDisplay();
    float eye[] = {0, 0, -10};
    _TBCameraInstance own, *const other = baCreateCameraInstance(nullptr, 0, BCameraPoint(), BCameraPoint());
    baCreateCameraInstance(&own, 0, BCameraBoundPoint{eye}, BCameraPoint());
    // Setting a camera returns the one that was current before, and none was.
    EXPECT_EQ(baSetCameraInstance(other), nullptr);
    EXPECT_EQ(baSetCameraInstance(&own), other);

    // The flags choose which values are taken: 1 and 25 are, and both nines must leave the field
    // of view in y and the far plane as they were.
    baSetCameraInstanceView(&own, 1, 9, 25, 9, BCAMERA_FOVX | BCAMERA_NEAR);
    // The eye is bound, so this change shows in the next view without another call to the camera.
    eye[0] = 7;
    bdSetupView();
    EXPECT_EQ(bViewInfo.position[0], 7);
    EXPECT_EQ(bViewInfo.fovX, 1);
    EXPECT_EQ(bViewInfo.fovY, kDefaultFovY);
    EXPECT_EQ(bViewInfo.nearPlane, 25);
    EXPECT_EQ(bViewInfo.farPlane, 10000);

    // Null doesn't name a camera, and after it none is current. Own has its memory on the stack,
    // so it can still be passed in below.
    baDeleteCameraInstance(nullptr);
    EXPECT_EQ(baGetCurrentCameraInstance(), nullptr);
    baDeleteCameraInstance(&own);  // like one that outlives the others
    EXPECT_FALSE(bUpdateViewFromCamera());
}

// Fog depends on the distance alone, whatever the camera's clip planes.
TEST_F(Cameras, ShowALitAndFoggedScene) {
    StartScene();
    _TBLightsource sun;
    // The vector points towards the light, on the camera's side of the scene, so the faces in view
    // are the lit ones.
    const float toSun[] = {0, 0, -1, 0};
    baCreateLight(&sun, 0);
    baSetDirectionalLight(&sun, toSun);
    baEnableLight(&sun, 1);
    bdSetFogRange(150, 450);
    bdSetFogColour(0, 100, 200);
    bdSetRenderState(BRENDERSTATE_FOG, 1);
    _TBCameraInstance camera;
    baCreateCameraInstance(&camera, 0, BCameraPoint{-60, 60, -220}, BCameraPoint());
    baSetCameraInstance(&camera);
    // Both rounds expect the same colours: if the fog were measured from the near plane, moving
    // that from 10 to 90 would change them.
    for (float nearPlane : {10, 90}) {
        baSetCameraInstanceView(&camera, 0, 0, nearPlane, 0, BCAMERA_NEAR);
        bdSetupView();
        DrawScene();
        Show();
        EXPECT_TRUE(Near(Pixel(320, 320), {0, 0, 73})) << "the near box in the light";
        // About 0.53 of the fog colour gives 53 and 106, and the remaining 0.47 of a red of about
        // 73 gives 34.
        EXPECT_TRUE(Near(Pixel(230, 195), {34, 53, 107})) << "the far box, half in the fog";
        EXPECT_TRUE(Near(Pixel(256, 165), {0, 100, 200}, 8)) << "the floor where the fog ends";
        // The background has no surface to put fog on and stays black.
        EXPECT_TRUE(Near(Pixel(256, 100), {})) << "the sky";
    }
    baDeleteCameraInstance(&camera);
}
