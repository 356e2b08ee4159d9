/*
 * Lets projectors take a picture of a small box and throw it as a shadow on a wall, then looks for
 * the shade at places worked out from the position of the light. DrawActorInstance makes the
 * picture, Enable puts it on a texture stage, whatever is drawn then receives the shadow, and
 * Disable gives the stage back. The render state's lock and depth counts are shared by all
 * projectors, so several tests check that they return to zero.
 */
#include "bActor/projector.h"

#include <cmath>
#include <functional>
#include <memory>

#include "actorTest.h"
#include "bDisplay/texture.h"
#include "bMaths/quaternion.h"

// 102 / 255 is 0.4, which takes 200, 160 and 120 to 80, 64 and 48; the stored shade is one less in
// two parts.
constexpr Rgb kWall = {200, 160, 120}, kShade = {79, 64, 47};  // the latter by the density below
constexpr int kDensity = 102;

// A small box in front of a wall. Its shadow is a square with its middle at (x / 2, y / 2) when the light is at
// (-x, -y, -8).
class Projectors : public InstanceTest {
  protected:
    void SetUp() override {
        ASSERT_TRUE(Place({.nodes = {{.name = "box", .batches = {ActorBox(0.3f, 0.3f, 0.05f, {255, 255, 255})}}}}));
        baPrepActorInstance(m_instance, BPREP_NODES);
        LookAtIt();
    }

    // The corners lie at z = 0 in strip order and reach z = 4 only through the object matrix, so a
    // shadow in the right place also shows that the projector takes that matrix into account.
    void DrawWall() {
        _TBPrimVertex corners[4];
        for (int i = 0; i < 4; ++i) {
            corners[i] = {.x = i & 2 ? 9.f : -9.f, .y = i & 1 ? -9.f : 9.f, .r = 200, .g = 160, .b = 120, .a = 255};
        }
        float matrix[4][4];
        bmMatTranslate(matrix, 0, 0, 4);
        bdSetObjectMatrix(matrix);
        bdSetTexture(0, nullptr);
        bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
    }

    // Valid for points on the wall only, as the factors are pixels per unit at its depth. The
    // shadow at (3, -2.5) is 78 pixels right of the middle and 81 below it.
    Rgb WallAt(float x, float y) const {
        return Pixel(int(std::lround(kMiddleX + x * 26.1f)), int(std::lround(kMiddleY - y * 32.4f)));
    }

    // Darkest in the middle and up to its edges, but not beyond.
    void ExpectShadow(float x, float y, Rgb colour = kShade) const {
        // The light is 8 in front of the box and the wall 4 behind it, so the shadow is 12 / 8 =
        // 1.5 times as large: 0.45 from its middle to a side. An offset of 0.3 is therefore inside
        // and three times that, 0.9, outside.
        for (const auto& [dx, dy] : {std::pair{0.f, 0.f}, {0.3f, 0.f}, {-0.3f, 0.f}, {0.f, 0.3f}, {0.f, -0.3f}}) {
            EXPECT_TRUE(Near(WallAt(x + dx, y + dy), colour, 4)) << x << ' ' << y << ' ' << dx << ' ' << dy;
            EXPECT_TRUE(Near(WallAt(x + 3 * dx, y + 3 * dy), dx || dy ? kWall : colour, 4))
                << x << ' ' << y << ' ' << dx << ' ' << dy;
        }
    }

    void ExpectNothingLocked() const {
        for (int32_t lock : bRenderState.lock) EXPECT_EQ(lock, 0);
        for (int32_t depth : bRenderState.depth) EXPECT_EQ(depth, 0);
    }

    // Clip planes near to each other, so that they would show in the projection.
    std::unique_ptr<CBShadowProjector> Make(EBProjectorControl control = {}, int density = kDensity, int bits = 16,
                                            int height = 128) {
        auto projector = std::make_unique<CBShadowProjector>(control, 100, height, 0, bits);
        projector->SetShadowDensity(density);
        // From (-6, 5, -8) the box is 11.2 away, between the planes at 6 and 16, but the shadow's
        // place on the wall is 16.8 away. The planes bound the picture and not the reach of the
        // shadow.
        projector->SetViewInfo(0.2f, 0.2f, 6, 16);
        return projector;
    }

    void DrawShadow(CBShadowProjector* projector) {
        projector->DrawActorInstance(m_instance, 7, 7);
        DrawWall();
        projector->Enable(0);
        DrawWall();
        projector->Disable(0);
        Show();
    }
};

TEST_F(Projectors, ThrowShadowsInEachStyle) {
    const auto projector = Make();
    projector->SetPosition(-6, 5, -8);
    for (const auto style : {BSHADOWSTYLE_FRAMEBUFFER, BSHADOWSTYLE_BOTH, BSHADOWSTYLE_SURFACE}) {
        SCOPED_TRACE(style);
        // The surface style shades the wall while it is drawn, in one pass and here on stage 1.
        // The other two darken what is already in the picture, so the wall has to be drawn before.
        const int stage = style == BSHADOWSTYLE_SURFACE;
        projector->DrawActorInstance(m_instance, 7, 7);
        if (stage == 0) DrawWall();
        projector->Enable(stage, style);
        DrawWall();
        projector->Disable(stage);
        // Drawn after Disable, so any shadow state left behind would change its colour.
        DrawRectangle(0, 0, 20, 20, {90, 80, 70}, 255, 0);
        Show();
        ExpectShadow(3, -2.5f);
        EXPECT_TRUE(Near(Pixel(10, 10), {90, 80, 70}));
        ExpectNothingLocked();
        EXPECT_EQ(m_instance->renderMode[0], BRENDERMODE_PLAIN);
    }
}

TEST_F(Projectors, EightShadowsFallOnOneSurface) {
    std::unique_ptr<CBShadowProjector> projectors[8];
    const auto direction = [](int i) { return std::pair{std::cos(i * 0.785f), std::sin(i * 0.785f)}; };
    for (int i = 0; i < 8; ++i) {
        const auto [x, y] = direction(i);
        projectors[i] = Make();
        // The light stands opposite to the direction, so the shadow falls at 4 * (x, y).
        // Neighbours are about 3 apart and do not touch.
        projectors[i]->SetPosition(-8 * x, -8 * y, -8);
        projectors[i]->DrawActorInstance(m_instance, 7, 7);
    }
    DrawWall();
    for (int i = 0; i < 8; ++i) projectors[i]->Enable(i, BSHADOWSTYLE_BOTH);
    DrawWall();
    for (int i = 0; i < 4; ++i) projectors[i]->Disable(i);
    // Destroying a projector must free its stage just as Disable does, or the counts checked below
    // stay above zero.
    for (auto& projector : projectors) projector.reset();  // also those that are still enabled
    Show();
    for (int i = 0; i < 8; ++i) {
        const auto [x, y] = direction(i);
        ExpectShadow(4 * x, 4 * y);
    }
    EXPECT_TRUE(Near(WallAt(0, 0), kWall));
    ExpectNothingLocked();
}

TEST_F(Projectors, TakeAStageFromOneAnother) {
    const auto first = Make(), second = Make();
    second->SetPosition(-6, 5, -8);
    second->DrawActorInstance(m_instance, 7, 7);
    DrawWall();
    first->Enable(0);
    // The second takes stage 0 while the first still has it. The first's later Disable must
    // neither free the stage twice nor leave a count behind.
    second->Enable(0);
    DrawWall();
    first->Disable(0);
    second->Disable(0);
    Show();
    ExpectShadow(3, -2.5f);
    ExpectNothingLocked();
}

TEST_F(Projectors, DensityIsTheBrightnessOfTheShadow) {
    // Density 0 gives black and 255 leaves the wall as it is. A picture of 0 bits is accepted too
    // and still gives a shadow.
    const struct {
        int density, bits;
        Rgb shadow;
    } cases[] = {{0, 16, {}}, {0, 4, {}}, {255, 16, kWall}, {kDensity, 0, {80, 64, 48}}};
    for (const auto& c : cases) {
        const auto projector = Make({}, c.density, c.bits);
        projector->SetPosition(-6, 5, -8);
        DrawShadow(projector.get());
        ExpectShadow(3, -2.5f, c.shadow);
    }
}

TEST_F(Projectors, ShadowsEndWithThePicture) {
    const auto projector = Make();
    projector->SetPosition(-6, 5, -8);
    // The narrower view brings the box close to the edges of the picture, where its shade could
    // run on across the wall. One unit to either side, and far off, the wall must keep its colour.
    projector->SetViewInfo(0.03f, 0.03f, 0, 0);
    for (int i = 0; i < 2; ++i) DrawShadow(projector.get());
    EXPECT_TRUE(Near(WallAt(3, -2.5f), kShade, 4));
    for (const float x : {2.f, 4.f, -6.f}) EXPECT_TRUE(Near(WallAt(x, -2.5f), kWall, 4)) << x;
}

TEST_F(Projectors, WithoutAPictureChangeNothing) {
    // A height of 0 leaves the projector without a picture, yet the same calls must still be
    // allowed.
    const auto projector = Make({}, kDensity, 16, 0);
    projector->SetPosition(-6, 5, -8);
    DrawShadow(projector.get());
    EXPECT_TRUE(Near(WallAt(3, -2.5f), kWall));
    EXPECT_TRUE(Near(Pixel(5, kMiddleY), {})) << "beside the wall";
    ExpectNothingLocked();
}

TEST_F(Projectors, CanBePlacedInManyWays) {
    const float eye[4] = {-6, 5, -8, 1}, distance = std::sqrt(125.f), noOffset[4] = {};
    // The same light as `eye`, in angles: 10 is its distance from the y axis, the root of 36 + 64,
    // which gives a pitch of 0.464 and a yaw of 0.644.
    const float pitch = std::atan2(5.f, 10.f), yaw = -std::atan2(-8.f, -6.f) - 1.5707963f, roll = 0;
    float view[4][4], toWorld[4][4], quaternion[4];
    bLookAtOrientation(view, eye, bIdentityVector, 0);
    // Transposing a rotation inverts it, so this turns from the projector's space to the world's.
    bmMatTranspose(toWorld, view);
    bmMatrixToQuat(quaternion, toWorld);
    const std::pair<EBProjectorControl, std::function<void(CBProjector&)>> ways[] = {
        {BPROJECTOR_LOOKAT, [&](CBProjector& p) { p.SetPosition(eye, 1); }},
        {BPROJECTOR_LOOKAT,
         [&](CBProjector& p) {
             // A wrong focus on purpose: FocusOnActor has to replace it, or the picture would miss
             // the box.
             p.SetFocus(9, 9, 9);
             p.SetPosition(eye, 0);
             p.FocusOnActor(m_instance, noOffset, 1);
         }},
        {BPROJECTOR_ORBIT, [&](CBProjector& p) { p.SetOrientation(pitch, yaw, roll, distance); }},
        {BPROJECTOR_ORBIT, [&](CBProjector& p) { p.SetOrientation(&pitch, &yaw, &roll, distance); }},
        {BPROJECTOR_ORBIT, [&](CBProjector& p) { p.SetOrientation(quaternion, distance, 0); }},
        {BPROJECTOR_ORBIT, [&](CBProjector& p) { p.SetOrientation(toWorld, distance, 1); }},
    };
    int way = 0;
    for (const auto& [control, place] : ways) {
        SCOPED_TRACE(way++);
        const auto projector = Make(control);
        place(*projector);
        projector->Update();
        DrawShadow(projector.get());
        ExpectShadow(3, -2.5f);
    }
}

TEST_F(Projectors, KnowWhatTheyCanReach) {
    _TBActor& actor = *m_instance->actor;
    actor.minX = actor.minY = actor.minZ = -0.3f;
    actor.maxX = actor.maxY = actor.maxZ = 0.3f;
    const auto projector = Make();
    projector->SetPosition(0, 10, 0);
    projector->SetFocus(0, 0, 0);
    // The projector looks straight down from a height of 10. Its beam widens with distance and has
    // no far end: 2 aside is out of it at a distance of 10 but within it at 40, and 500 below
    // still counts. At a height of 12 the box is behind it.
    const struct {
        float x, y, z;
        bool reached;
    } kPlaces[] = {{0, 0, 0, true},   {0, -500, 0, true}, {0.9f, 0, 0, true}, {2, 0, 0, false},
                   {0, 0, -2, false}, {0, 12, 0, false},  {2, -30, 0, true}};
    for (const auto& [x, y, z, reached] : kPlaces) {
        const float place[] = {x, y, z, 1};
        std::copy_n(place, 4, m_instance->position);
        baPrepActorInstance(m_instance, BPREP_NODES);
        EXPECT_EQ(projector->Reaches(m_instance), reached) << x << ' ' << y << ' ' << z;
    }
}
