/*
 * Shows a robot from the sample disc in a game state and then in an overlay, and judges both by
 * the lit pixels of the picture. Cabinet asks for the package, sets the camera and lets its base
 * class draw. The overlay shows the same actor with its own camera and lights. It must keep to its
 * rectangle and leave the scene's view as it was.
 */
#include "overlays/actorOverlay.h"

#include <algorithm>

#include "bDisplay/view.h"
#include "effects/light.h"
#include "gameTest.h"
#include "overlays/overlayManager.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

class Cabinet : public QGM_ResourceGameState {
  public:
    Cabinet() : QGM_ResourceGameState("Cabinet") {
        robot = g_resourceManager->AddResource(
            new QGM_ActorResource(PackageCRC("robots\\garno"), "garno.obe", nullptr, QGM_ACTOR_DRAWN));
    }
    int Activate() override {
        QGM_ResourceGameState::Activate();
        g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
        return 1;
    }
    void Draw() override {
        constexpr float kEye[4] = {0, 300, -600, 1}, kTarget[4] = {0, 100, 0, 1};
        // The view is set before the base class draws, because the actor is drawn with whatever
        // view is current.
        bdSetViewLookAt(kEye, kTarget, 0);
        bdSetupView();
        QGM_ResourceGameState::Draw();
    }

    QGM_ActorResource* robot;
};

struct Extent {
    // The starting values are the wrong way round so that the first lit pixel replaces both. A
    // dark picture keeps them and has lit = 0.
    int left = 512, right = 0, lit = 0;
};

Extent Lit() {
    const HostPicture picture = HostShownPicture();
    Extent extent;
    for (int i = 0; i < picture.width * picture.height; ++i) {
        if (*std::max_element(&picture.rgb[size_t(i) * 3], &picture.rgb[size_t(i) * 3 + 3]) < 8) continue;
        extent.left = std::min(extent.left, i % picture.width);
        extent.right = std::max(extent.right, i % picture.width);
        ++extent.lit;
    }
    return extent;
}

}  // namespace

class ActorOverlay : public GameTest {};

TEST_F(ActorOverlay, ShowsTheActorInItsRectangle) {
    Start({.disc = SAMPLE_DISC});
    Cabinet* state = g_gameStateStack->PushState<Cabinet>();
    ASSERT_TRUE(RunUntil([&] { return state->robot->m_loaded; }));
    Frames(60);
    const Extent scene = Lit();
    // The robot of the scene reaches into the left half, so its disappearance from there can be
    // seen later.
    EXPECT_LT(scene.left, 256);

    constexpr float kPivot[4] = {0, 100, 0, 1}, kAmbient[4] = {100, 100, 100, 1};
    QGM_OverlaySet* set = state->m_overlayManager->AddOverlaySet(new QGM_OverlaySet(0, "Set", 3));
    auto* overlay = set->AddOverlay(
        new QGM_ActorOverlay(160, 0, 120, 120, state->robot, kPivot, 300, 1, 1, 1, 1, 0, QGM_ACTOROVERLAY_SHADOW));
    overlay->SetupAmbientLight(kAmbient, 1);
    overlay->SetupLight(new QGM_LightSource(0), 1);
    Frames(3);
    const Extent front = Lit();
    EXPECT_GT(front.lit, 1000);
    // The overlay's x is its middle, counted from the screen's: 160 - 60 = 100 to 160 + 60 = 220.
    // Nothing lit outside also means that the scene no longer shows the robot.
    EXPECT_GE(front.left, 256 + 100);
    EXPECT_LE(front.right, 256 + 220);

    overlay->SetInfo(QGM_INFO_ROTATION, 0, 1.57f, 0, 0);
    Frames(3);
    EXPECT_LT(Lit().right - Lit().left, (front.right - front.left) * 3 / 4);  // it is slimmer from the side

    const float eye = bViewInfo.position[2];
    // First it is fully transparent, then its left edge, 400 - 60 = 340, lies beyond the 256
    // pixels of half a screen.
    for (const auto& [x, alpha] : {std::pair{160.0f, 0.0f}, {400.0f, 1.0f}}) {
        overlay->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, alpha);
        overlay->SetInfo(QGM_INFO_POSITION, x, 0, 0, 0);
        Frames(3);
        EXPECT_EQ(Lit().lit, 0) << x;
        // The scene's camera must be the same whether or not the overlay was drawn.
        EXPECT_EQ(bViewInfo.position[2], eye);
    }
}
