/*
 * Tests a game state that draws loaded actors with their shadows and hears the events of their
 * animations. Scene puts three robots on a floor: Activate asks for their packages, PreDraw sets
 * up the shadow projectors, and Draw lays the floor, the shadows on it and then the actors.
 * StartScene waits until all three cast a shadow, after which the tests compare single pixels or
 * raise events by hand. Listener passes events to a function of the test, which unloads or deletes
 * their sender.
 */
#include "states/resourceGameState.h"

#include <bit>

#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/event.h"
#include "core/frameInfo.h"
#include "gameTest.h"
#include "models/actorImage.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

constexpr float kFloor = 400;

// Has the form of the callback for the shadow pass, to which Draw hands it. None of the arguments
// is used, so Draw can also call it directly with empty ones.
void DrawFloor(float*, float, _TBRenderTarget*) {
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        // Bit 1 of i chooses the side in x and bit 0 the side in z: corner 1 is at x -400 and z
        // 400. Members left out are zero, so the floor lies at height 0.
        corners[i] = {
            .x = i & 2 ? kFloor : -kFloor, .z = i & 1 ? kFloor : -kFloor, .r = 100, .g = 200, .b = 100, .a = 255};
    }
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
}

// Robots on a floor that shows their shadows.
class Scene : public QGM_ResourceGameState {
  public:
    Scene() : QGM_ResourceGameState("Scene") {
        constexpr const char* kNames[] = {"mowlet", "garno", "dousey"};
        for (int i = 0; i < 3; ++i) {
            const std::string name = kNames[i];
            robots[i] = g_resourceManager->AddResource(
                new QGM_ActorResource(PackageCRC("robots\\" + name), (name + ".obe").c_str(), "breathe",
                                      QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT));
            // The three stand in a row at x -250, 0 and 250.
            robots[i]->m_nextPosition[0] = 250.f * (i - 1);
            robots[i]->SetupShadow(128, 128);
        }
        // The test looks for this green of 90 where nothing covers the background.
        m_clearColour[1] = 90;
        m_shadowDirection[0] = 0.5f;
        m_shadowDirection[2] = -0.3f;
    }

    int Activate() override {
        QGM_ResourceGameState::Activate();
        for (const char* name : {"mowlet", "garno", "dousey"}) {
            g_packageManager->SetPackagePriority(std::string("robots\\") + name, QGM_PRIORITY_NEEDED);
        }
        return 1;
    }

    // StartScene waits for this count to reach 3, one shadow for each robot.
    void PreDraw() override { shadows = SetupShadowProjectorsForAllActors(); }

    void Draw() override {
        constexpr float kEye[4] = {0, 500, -900, 1}, kTarget[4] = {0, 100, 0, 1};
        bdSetViewLookAt(kEye, kTarget, 0);
        bdSetupView();
        // The floor has to be there before the shadows that fall on it, and the robots come last
        // so that they are drawn over both.
        DrawFloor(nullptr, 0, nullptr);
        RenderSecondPassShadowsWithCallback(DrawFloor, batched);
        QGM_ResourceGameState::Draw();
    }

    QGM_ActorResource* robots[3];
    int shadows = 0;
    int batched = 1;
};

class Listener : public QGM_ResourceGameState {
  public:
    Listener() : QGM_ResourceGameState("Listener") {}
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance*, uint32_t, char*) override {
        // onEvent must be set before the first event arrives, as calling an empty std::function
        // throws.
        onEvent(actor);
        return 1;
    }
    std::function<void(QGM_ActorResource*)> onEvent;
};

}  // namespace

class ResourceGameStates : public GameTest {
  protected:
    Scene* StartScene() {
        Start({.disc = SAMPLE_DISC});
        g_gameStateStack->DeleteAll();
        Scene* scene = g_gameStateStack->PushState<Scene>();
        EXPECT_TRUE(RunUntil([&] { return scene->shadows == 3; }));
        Frames(60);
        return scene;
    }
};

TEST_F(ResourceGameStates, ShowRobotsAndTheirShadows) {
    Scene* scene = StartScene();
    auto greenAt = [](int x, int y) {
        const HostPicture picture = HostShownPicture();
        // Pixels are three bytes, row after row, and the 1 picks the green one. For a place
        // outside the picture at throws.
        return int(picture.rgb.at((y * picture.width + x) * 3 + 1));
    };
    for (int batched : {1, 0}) {
        scene->batched = batched;
        Frames(1);
        EXPECT_NEAR(greenAt(30, 30), 90, 4) << batched;     // background
        EXPECT_NEAR(greenAt(250, 350), 200, 4) << batched;  // floor
        EXPECT_LT(greenAt(150, 310), 130) << batched;       // the shadow of a blade
        EXPECT_GT(greenAt(243, 170), 220) << batched;       // a badge
    }
    g_packageManager->SetPackagePriority("robots\\mowlet", QGM_PRIORITY_NOTNEEDED, 1);
    Frames(1);
    EXPECT_NEAR(greenAt(150, 310), 200, 4);  // the shadow went with its robot
}

TEST_F(ResourceGameStates, HearTheEventsOfTheirActors) {
    Scene* scene = StartScene();
    auto raise = [&](const char* text) {
        // An event names its sender by two pointers packed into the event's data. The bit_cast
        // compiles only while both types have the same size.
        struct {
            _TBActorInstance* instance;
            _TBActorNodeInstance* node;
        } sender = {&scene->robots[0]->m_instance, scene->robots[0]->m_rootNode};
        const auto data = std::bit_cast<_TBEventData>(sender);
        bkGenerateEvent("ANIMEVENT", text, &data, 1);
        bkGenerateEvent("ANIMEFFECT", text, &data, 1);
        mainFrame();
    };
    // A command without its arguments, an unknown one and an empty text must all be endured.
    for (const char* text : {"playsfx", "playsfx select02.wav 1 1 0 1", "stopsfx", "unheard of", ""}) raise(text);
    raise("slowtime");
    EXPECT_EQ(g_frame.GetGameSpeed(), 0.2f);
    // The speed climbs back gradually: one frame later it is still below 0.3, not at 1 at once.
    raise("normaltime 2");
    EXPECT_LT(g_frame.GetGameSpeed(), 0.3f);

    // With another state on top, the events of the scene's robots no longer slow the game.
    g_gameStateStack->PushState<QGM_ResourceGameState>("Above");
    raise("slowtime");
    EXPECT_EQ(g_frame.GetGameSpeed(), 1.0f);
}

TEST_F(ResourceGameStates, MayUnloadOrDeleteAnActorInItsOwnEvent) {
    // Two events at the same moment: the second is still due when the handler of the first has
    // taken the actor away.
    const ActorSource man = {
        .nodes = {{.name = "root", .events = {{5, "ANIMEVENT", "bounce"}, {5, "ANIMEVENT", "bounce"}}}},
        .segments = {{"jump", 0, 10}}};
    PutPackages({{"man", {{"man.obe", "ACTR", StoreActor(man)}}}});
    Start();
    g_gameStateStack->DeleteAll();
    auto* state = g_gameStateStack->PushState<Listener>();
    auto* actor = g_resourceManager->AddResource(new QGM_ActorResource(bkStringCRC("man"), "man.obe", "jump", 7));
    const int actors = g_resourceManager->GetCount(QGM_RESOURCE_ACTOR);

    state->onEvent = [](auto*) { g_packageManager->SetPackagePriority("man", QGM_PRIORITY_NOTNEEDED, 1); };
    g_packageManager->SetPackagePriority("man", QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([&] { return actor->m_loaded; }));
    EXPECT_TRUE(RunUntil([&] { return !actor->m_loaded; }, 60));

    // Replaced before the package comes back, so that the next bounce deletes the actor where the
    // last one unloaded it.
    state->onEvent = [](QGM_ActorResource* sender) { g_resourceManager->RemoveResource(sender); };
    g_packageManager->SetPackagePriority("man", QGM_PRIORITY_NEEDED);
    // The removed actor can't be asked any more, so the count has to tell.
    EXPECT_TRUE(RunUntil([&] { return g_resourceManager->GetCount(QGM_RESOURCE_ACTOR) == actors - 1; }));
}
