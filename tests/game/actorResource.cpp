/*
 * Drives actors frame by frame and checks their animation queue, what they carry, their events and
 * how they are drawn. The man's root rises by one unit per animation frame, so its height tells
 * which frame is shown. Packages can be unloaded and loaded again while the actors stay, and an
 * actor has to pick up its animation and its attachments afterwards. Update moves an actor and its
 * animation on, and Draw places what its nodes carry, so the tests call them in that order.
 */
#include "resources/actorResource.h"

#include "bDisplay/texture.h"
#include "bMaths/quaternion.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "engine/actorTest.h"
#include "managerTest.h"
#include "models/actorImage.h"
#include "near.h"
#include "pictures/textures.h"

static constexpr NameCRC kRobots = bkStringCRC("robots");

class ActorResource : public ManagerTest {
  protected:
    void SetUp() override {
        // The segments share one timeline: breathe shows heights 0 to 10, wave 10 to 40 and pose
        // stays at 20. The motion node moves 200 in 40 frames, which is 5 per frame.
        const ActorSource man = {
            .nodes = {{.name = "root", .translation = {{0, {0, 0, 0}}, {40, {0, 40, 0}}}},
                      {.name = "hand", .parent = 0, .translation = {{0, {2, 0, 0}}}},
                      {.name = "camera", .parent = 0},
                      {.name = "motion", .parent = 0, .translation = {{0, {0, 0, 0}}, {40, {0, 0, 200}}}}},
            .segments = {{"breathe", 0, 10}, {"wave", 10, 40}, {"pose", 20, 20}},
        };
        // A green box stands in front and a red one 3 units behind it, so red in the picture means
        // that the back shows through.
        const ActorSource prop = {.nodes = {{.name = "root", .batches = {ActorBox(1, 1, 1, {0, 200, 0})}},
                                            {.name = "back",
                                             .parent = 0,
                                             .translation = {{0, {0, 0, 3}}},
                                             .batches = {ActorBox(1, 1, 1, {200, 0, 0})}}}};
        const auto face = MakeTexture({{}, {"rgba8", "8x8", "frames=3,100", "fill:ff0000"}}).bytes;
        PutPackages({{"robots",
                      {{"man.obe", "ACTR", StoreActor(man)},
                       {"prop.obe", "ACTR", StoreActor(prop)},
                       {"manface01.bmp", "TEXR", face}}}});
        StartGame();
        Need("robots");
    }

    QGM_ActorResource* Add(const char* file, const char* defaultAnim = nullptr, uint32_t flags = 7) {
        return g_resourceManager->AddResource(new QGM_ActorResource(kRobots, file, defaultAnim, flags));
    }
    int ActorCount() { return g_resourceManager->GetCount(QGM_RESOURCE_ACTOR); }
    void Reload() {
        // Without the need for it the package goes, while the actors that use it remain in the
        // resource manager.
        g_packageManager->SetPackagePriority("robots", QGM_PRIORITY_NOTNEEDED, 1);
        Need("robots");
    }
};

static void Update(QGM_ActorResource* actor, int frames) {
    while (frames-- > 0) actor->Update();
}

TEST_F(ActorResource, FallsBackToItsDefaultAnimation) {
    QGM_ActorResource* man = Add("man.obe", "breathe");
    // The default animation runs, but it doesn't count as playing.
    EXPECT_FALSE(man->IsAnimPlaying());
    // The default is flushed first, as an animation would otherwise wait behind it.
    man->FlushAnims(0);
    ASSERT_TRUE(man->PlayAnim("wave", 0, 0, 1));
    Update(man, 15);
    EXPECT_TRUE(man->IsAnimPlaying() && man->IsAnimPlaying(man->FindAnim("wave")));
    // Wave has 30 frames, so 15 updates are half of it, and the whole lasts 0.5 s at 60 frames per
    // second.
    EXPECT_NEAR(man->GetAnimProgress(), 0.5f, 0.05f);
    EXPECT_NEAR(man->GetAnimTimeElapsed() + man->GetAnimTimeRemaining(), 0.5f, 0.02f);
    Update(man, 40);
    EXPECT_FALSE(man->IsAnimPlaying());
    // Wave ends at height 40. A height of at most about 10 means that breathe has taken over.
    EXPECT_LT(man->m_rootNode->translation[1], 11);

    man->FlushAnims(0);
    ASSERT_TRUE(man->PlayAnim("pose", 1, 0, 1));
    // Its first and last frame are the same, so progress can't be found by dividing by the length.
    EXPECT_EQ(man->GetAnimProgress(), 0) << "one frame long";
}

TEST_F(ActorResource, ANewDefaultAnimationTakesOverFromTheOldOneOnly) {
    QGM_ActorResource* man = Add("man.obe", "breathe");
    Update(man, 5);
    EXPECT_TRUE(man->SetDefaultAnim("wave", 0, 0));
    Update(man, 15);
    // Wave begins at 10 and has risen for about 15 frames.
    EXPECT_GT(man->m_rootNode->translation[1], 20) << "waves";
    EXPECT_TRUE(!man->IsAnimPlaying() && man->IsPlayingDefault());

    man->ClearDefaultAnim();
    const float height = man->m_rootNode->translation[1];
    Update(man, 5);
    // Without a default the pose stays as it was and doesn't return to the first frame.
    EXPECT_EQ(man->m_rootNode->translation[1], height) << "nothing plays";
    EXPECT_FALSE(man->IsAnimPlaying());

    ASSERT_TRUE(man->PlayAnim("wave", 0, 0, 1));
    // While another animation plays, the new default doesn't start at once and the result is
    // false. It comes up when wave's 30 frames are over.
    EXPECT_FALSE(man->SetDefaultAnim("breathe", 0, 0));
    Update(man, 20);
    EXPECT_TRUE(man->IsAnimPlaying(man->FindAnim("wave")) && !man->IsPlayingDefault());
    Update(man, 20);
    EXPECT_TRUE(!man->IsAnimPlaying() && man->IsPlayingDefault());

    // What was started behind the old one comes first.
    ASSERT_TRUE(man->PlayAnim("wave", 0, 0, 1));
    // This wave was queued without a flush, so it waits behind the old default. The new default
    // replaces that one but must not push wave aside.
    man->SetDefaultAnim("pose", 0, 0);
    Update(man, 1);
    EXPECT_TRUE(man->IsAnimPlaying(man->FindAnim("wave")));
}

TEST_F(ActorResource, RefusesWhatItsQueueHasNoRoomFor) {
    QGM_ActorResource *man = Add("man.obe", "breathe"), *still = Add("man.obe", nullptr, QGM_ACTOR_DRAWN);
    man->FlushAnims(0);
    EXPECT_TRUE(man->PlayAnim("wave", 0, 0, 1) && man->PlayAnim("breathe", 0, 0, 1));
    // Two animations fill the queue. The other actor lacks the flags for animation and refuses
    // even the first.
    EXPECT_FALSE(man->PlayAnim("wave", 1, 0, 1));
    EXPECT_FALSE(still->PlayAnim("wave", 1, 0, 1));
    Reload();
    // Wave and breathe take 30 + 10 frames together. If a refused looping one had been kept for
    // the reload, it would still play after 60.
    Update(man, 60);
    EXPECT_FALSE(man->IsAnimPlaying()) << "nothing loops";
}

TEST_F(ActorResource, TellsWhereItsAnimationAndItsNodesGo) {
    QGM_ActorResource* man = Add("man.obe", "breathe", 7 | QGM_ACTOR_ROOTMOTION | QGM_ACTOR_COLLISIONNODES);
    man->m_nextPosition[0] = 50;
    for (int i = 0; i < 2; ++i) {  // before and after it was drawn
        Update(man, 1);
        float position[4];
        ASSERT_TRUE(man->GetNodePosition(man->FindNode("hand"), position));
        // The hand is 2 units from the root, so x is 50 + 2, and the root's height is added to y.
        EXPECT_TRUE(Near(position, {52, man->m_rootNode->translation[1], man->m_position[2], 1}));
        EXPECT_TRUE(
            Near(man->m_collisionNodes[1].data(), {52, man->m_rootNode->translation[1], man->m_position[2]}));
        EXPECT_TRUE(Near(man->m_motion, {0, 0, 5}, 0.01f));
        man->Draw();
    }
    man->ClearDefaultAnim();
    Update(man, 1);
    // The motion is that of the last update and must not keep its old 5 when nothing plays.
    EXPECT_TRUE(Near(man->m_motion, {0, 0, 0}));
}

TEST_F(ActorResource, GoesOnWhenItsPackageReturns) {
    QGM_ActorResource* man = Add("man.obe", "breathe");
    man->m_nextPosition[0] = 50;
    man->FlushAnims(0);
    // At half speed 20 updates are 10 frames, which puts the root at about 20.
    man->PlayAnim("wave", 1, 0, 0.5f);
    Update(man, 20);
    const float height = man->m_rootNode->translation[1];
    Reload();
    EXPECT_TRUE(man->IsAnimPlaying());
    EXPECT_NEAR(man->m_rootNode->translation[1], height, 1);
    Update(man, 10);
    // The speed has to survive the reload as well: 10 updates at 0.5 add 5 frames.
    EXPECT_NEAR(man->m_rootNode->translation[1], height + 5, 1.1f);
    EXPECT_EQ(man->m_position[0], 50);

    // One that followed another.
    man->FlushAnims(0);
    man->PlayAnim("breathe", 0, 0, 1);
    man->PlayAnim("wave", 1, 0, 1);
    // Breathe takes 10 of these updates, so wave is already the current one when the package goes.
    Update(man, 20);
    Reload();
    EXPECT_TRUE(man->IsAnimPlaying(man->FindAnim("wave")));

    // One that is about to begin.
    man->FlushAnims(0);
    man->PlayAnim("breathe", 0, 0, 1);
    Update(man, 5);
    man->FlushAnims(0);
    man->PlayAnim("wave", 1, 0, 1);
    Reload();
    // Wave had not been updated once, and the time restored for it must not lie before its start.
    EXPECT_GE(man->GetAnimProgress(), 0);

    // One that still waits begins at its start.
    man->FlushAnims(0);
    man->PlayAnim("breathe", 0, 0, 1);
    man->PlayAnim("wave", 1, 0, 1);
    Update(man, 2);
    Reload();
    EXPECT_TRUE(man->IsAnimPlaying(man->FindAnim("wave")));
    EXPECT_GE(man->GetAnimProgress(), 0);
}

TEST_F(ActorResource, NodesCarryOtherActors) {
    QGM_ActorResource *man = Add("man.obe", "breathe"), *own = Add("prop.obe");
    _TBActorNodeInstance* hand = man->FindNode("hand");
    // Event arguments are passed as char*, so they need arrays that may be written to.
    char prop[] = "prop";
    // The same model three times makes one carried actor, which with man and own gives 3.
    for (int time = 0; time < 3; ++time) man->HandleAnimEvent(hand, QGM_ANIMEVENT_ATTACH, prop);
    EXPECT_EQ(ActorCount(), 3) << "one in the hand";
    // The end of an animation removes what a plain attach brought. A permanent one, below, stays
    // until it is detached.
    man->OnAnimEnded(man->m_rootNode, nullptr, man);
    EXPECT_EQ(ActorCount(), 2);
    man->HandleAnimEvent(hand, QGM_ANIMEVENT_PERMANENTATTACH, prop);
    man->OnAnimEnded(man->m_rootNode, nullptr, man);
    EXPECT_EQ(ActorCount(), 3);
    man->HandleAnimEvent(hand, QGM_ANIMEVENT_DETACH, nullptr);
    EXPECT_EQ(ActorCount(), 2);

    man->HandleAnimEvent(hand, QGM_ANIMEVENT_PERMANENTATTACH, prop);
    // A node carries one actor: the prop made by the event is removed, and the count falls from 3
    // to 2.
    own->AttachTo(man, bkStringCRC("hand"));
    EXPECT_EQ(ActorCount(), 2) << "it took the other's place";
    man->m_nextPosition[0] = 100;
    man->Update();
    man->Draw();
    // A carried actor leaves the drawing to its carrier and returns 0. The carrier's Draw has also
    // moved it to the hand, at 100 + 2.
    EXPECT_EQ(own->Draw(), 0);
    EXPECT_TRUE(Near(own->m_nextPosition, {102, man->m_rootNode->translation[1], 0, 1}));

    Reload();
    // The nodes are new after the reload, and drawing the carrier and then the carried actor sets
    // up the attachment again.
    man->Draw();
    own->Draw();
    EXPECT_TRUE(own->IsAttachmentSetUp());
    g_resourceManager->RemoveResource(man);
    // The carrier is gone, and the next update has to notice that. The actor then stays where the
    // hand last was.
    own->Update();
    EXPECT_EQ(own->Draw(), 1) << "free again";
    EXPECT_FLOAT_EQ(own->m_position[0], 102);
}

TEST_F(ActorResource, EventsAnimateWhatANodeCarries) {
    QGM_ActorResource* man = Add("man.obe");
    _TBActorNodeInstance* hand = man->FindNode("hand");
    char model[] = "man", loop[] = "wave 1", once[] = "breathe", unknown[] = "dance";
    // The hand is still empty, so there is nothing to animate and the event isn't handled.
    EXPECT_FALSE(man->HandleAnimEvent(hand, QGM_ANIMEVENT_ATTACHANIM, loop));
    man->HandleAnimEvent(hand, QGM_ANIMEVENT_ATTACH, model);
    QGM_ActorResource* carried = man->GetAttachedActor(hand);
    ASSERT_TRUE(carried);
    // The 1 after the name makes wave loop. The unknown name is accepted too, but it must not stop
    // wave, which still plays after 50 updates although it has 30 frames.
    for (char* anim : {loop, unknown}) EXPECT_TRUE(man->HandleAnimEvent(hand, QGM_ANIMEVENT_ATTACHANIM, anim));
    Update(carried, 50);
    EXPECT_TRUE(carried->IsAnimPlaying(carried->FindAnim("wave")));
    // This one takes the loop's place at once, and without a number it ends after its 10 frames.
    man->HandleAnimEvent(hand, QGM_ANIMEVENT_ATTACHANIM, once);
    EXPECT_TRUE(carried->IsAnimPlaying(carried->FindAnim("breathe")));
    Update(carried, 50);
    EXPECT_FALSE(carried->IsAnimPlaying());
}

TEST_F(ActorResource, CameraNodeTellsPlaceViewAndWidth) {
    QGM_ActorResource* man = Add("man.obe");
    man->m_nextPosition[1] = 30;
    man->Update();
    man->Draw();
    _TBActorNodeInstance* camera = man->m_cameraNode;
    ASSERT_TRUE(camera);
    // The node's scale carries the width of the view: 0.5 halves the game's angle.
    for (float& scale : camera->scale) scale = 0.5f;
    bmQuatYRotation(camera->orientation, 1);
    float position[4], quaternion[4], expected[4];
    ASSERT_TRUE(man->GetCameraNodeInfo(position, quaternion));
    EXPECT_TRUE(Near(position, {0, 30, 0, 1}));
    // The quaternion turns the world into the view, so it is the inverse of the node's own turn. A
    // dot product of 1 means equal rotations.
    bmQuatYRotation(expected, -1);
    EXPECT_NEAR(bmQuatDot(quaternion, expected), 1, 1e-5f);
    EXPECT_FLOAT_EQ(g_displaySettings.m_fovX, kGameFovX / 2);
}

TEST_F(ActorResource, EventsSwitchTheFace) {
    QGM_ActorResource* man = Add("man.obe");
    char arguments[] = "3";
    EXPECT_TRUE(man->HandleAnimEvent(man->m_rootNode, QGM_ANIMEVENT_FACESWITCH, arguments));
    const auto* face = static_cast<_TBTexture*>(bLoadResource(nullptr, "manface01.bmp", BRES_TEXTURE, 0));
    // The event counts faces from 1 and the texture counts frames from 0. Loading by name gives
    // the texture that the event switched, and its name begins with that of the actor's file.
    EXPECT_EQ(face->frame, 2);
    EXPECT_FALSE(man->HandleAnimEvent(man->m_rootNode, QGM_ANIMEVENT_HITENEMY, nullptr));
}

TEST_F(ActorResource, IsDrawnOnceInTheRightPass) {
    QGM_ActorResource *man = Add("man.obe"), *prop = Add("prop.obe");
    const float eye[] = {0, 0, -10, 1}, target[] = {0, 0, 0, 1};
    bdSetViewLookAt(eye, target, 0);
    bdSetViewClipPlanes(1, 100);
    bdSetupView();
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    // Draws both actors in one of the two passes and returns the green at the centre, where both
    // boxes lie. The man has no boxes, so he shows up just through what he does to the prop.
    const auto green = [&](bool alphaPass) {
        for (QGM_ActorResource* actor : {man, prop}) alphaPass ? actor->DrawAlpha() : actor->Draw();
        Show();
        EXPECT_EQ(Pixel(kWidth / 2, kHeight / 2).r, 0) << "its back shows through";
        return Pixel(kWidth / 2, kHeight / 2).g;
    };
    const int solid = green(false);
    EXPECT_GT(solid, 80);
    // A solid actor is left to the first pass. Drawing it in both would draw it twice.
    EXPECT_EQ(green(true), 0);
    prop->m_faded = true;
    prop->m_alpha = 128;
    EXPECT_EQ(green(false), 0);
    // 128 of 255 is about half. The check for red above holds here too: the back box must not be
    // seen through the faded front.
    EXPECT_NEAR(green(true), solid / 2, 3);
    prop->m_alpha = 0;
    EXPECT_EQ(green(true), 0);
    prop->m_faded = false;

    prop->AttachTo(man, bkStringCRC("root"));
    // The alpha is still 0, but it has no effect without m_faded.
    EXPECT_NEAR(green(false), solid, 3);
    man->m_faded = true;
    man->m_alpha = 128;
    EXPECT_EQ(green(false), 0);
    // The prop itself isn't faded. It takes the fade and the pass of its carrier, just as it
    // vanishes with the hidden node below.
    EXPECT_NEAR(green(true), solid / 2, 3);
    man->m_faded = false;
    baHideNode(man->m_rootNode, 0);
    EXPECT_EQ(green(false), 0);
    prop->DetachMe();
    // After DetachMe the prop would draw itself again, so the dark picture comes from the missing
    // flag.
    prop->m_flags &= ~QGM_ACTOR_DRAWN;
    EXPECT_EQ(green(false), 0);
}

TEST(AnimEvents, AreFoundByTheirFirstWord) {
    // Spaces at the front are skipped, and capitals matter. A text that isn't found leaves the
    // pointer at its start, and a lone word leaves null instead of an empty string.
    const struct {
        const char* text;
        QGM_EAnimEvent event;
        const char* arguments;
    } cases[] = {
        {"  faceswitch 3", QGM_ANIMEVENT_FACESWITCH, "3"},
        {"GULP", QGM_ANIMEVENT_GULP, nullptr},
        {"Faceswitch 3", QGM_ANIMEVENT_NONE, "Faceswitch 3"},
        {"attachanim wave 1", QGM_ANIMEVENT_ATTACHANIM, "wave 1"},
    };
    for (const auto& c : cases) {
        // The function takes the address of a writable pointer and moves it to the arguments, so
        // it works on a copy of the literal.
        std::string text = c.text;
        char* rest = text.data();
        EXPECT_EQ(animEventConvertStringToEnum(&rest), c.event) << c.text;
        EXPECT_STREQ(rest, c.arguments) << c.text;
    }
}
