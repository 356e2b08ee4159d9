/*
 * Makes an actor turn its head towards fixed points and towards another actor, and reads the
 * head's orientation after a number of game frames. SetUp loads a small package and adds the
 * actor, whose breathing animation sets the head straight. A turn that is measured therefore comes
 * from the looking code. Each look is set up, followed over some frames and then cleared, or ends
 * with its target.
 */
#include "gameTest.h"
#include "models/actorImage.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

static constexpr NameCRC kHead = bkStringCRC("head");
static constexpr _QGM_LookLimits kFree = {.pitchMin = -1, .pitchMax = 1, .yawMin = -1, .yawMax = 1};

class ActorLooks : public GameTest {
  protected:
    void SetUp() override {
        const ActorSource man = {
            .nodes = {{.name = "root"}, {.name = "head", .parent = 0, .rotation = {{0, {0, 0, 0, 1}}}}},
            .segments = {{"breathe", 0, 10}}};
        PutPackages({{"man", {{"man.obe", "ACTR", StoreActor(man)}}}});
        Start();
        g_gameStateStack->DeleteAll();
        g_gameStateStack->PushState<QGM_ResourceGameState>("Looks");
        g_packageManager->SetPackagePriority("man", QGM_PRIORITY_NEEDED);
        ASSERT_TRUE(RunUntil([] { return g_packageManager->IsPackageLoaded("man") != 0; }));
        m_man = Add();
    }
    QGM_ActorResource* Add() {
        return g_resourceManager->AddResource(new QGM_ActorResource(bkStringCRC("man"), "man.obe", "breathe", 7));
    }
    // How far the head is turned to the side.
    float Turn() { return m_man->FindNode("head")->orientation[1]; }

    QGM_ActorResource* m_man = nullptr;
};

TEST_F(ActorLooks, TurnToTheTargetAndBack) {
    const float right[] = {100, 0, -100, 1};
    m_man->SetupStaticLookingNode(kHead, right, 0.1f, kFree);
    Frames(22);
    EXPECT_FALSE(m_man->IsNodeLookingAtTarget(kHead));
    Frames(1);
    EXPECT_TRUE(m_man->IsNodeLookingAtTarget(kHead));
    const float turn = Turn();
    EXPECT_GT(std::abs(turn), 0.3f);

    const float left[] = {-100, 0, -100, 1};
    m_man->SetupStaticLookingNode(kHead, left, 0.5f, kFree);
    Frames(1);
    // At 0.5 the first frame covers about half the way from turn to -turn, which is near 0.
    EXPECT_LT(std::abs(Turn()), 0.1f) << "glides";
    Frames(10);
    EXPECT_NEAR(Turn(), -turn, 0.05f);

    EXPECT_TRUE(m_man->ClearLookingNode(kHead, 2));
    Frames(2);
    EXPECT_NEAR(Turn(), 0, 0.01f);
    // Once the head is back the look has removed itself, so there is nothing left to clear.
    EXPECT_FALSE(m_man->ClearLookingNode(kHead, 2));
}

TEST_F(ActorLooks, LeaveAStillHeadAsItWas) {
    // No animation resets the head now, so the looking code has to restore the orientation itself,
    // and exactly.
    m_man->ClearDefaultAnim();
    const float right[] = {100, 0, -100, 1};
    for (const bool smoothly : {true, false}) {
        m_man->SetupStaticLookingNode(kHead, right, 0.5f, kFree);
        Frames(10);
        EXPECT_GT(std::abs(Turn()), 0.3f);
        // Both branches of the conditional need the same type, hence the cast to void.
        smoothly ? (void)m_man->ClearLookingNode(kHead, 0.5f) : m_man->ClearAllLookingNodes();
        Frames(1);
        EXPECT_EQ(std::abs(Turn()) > 0.1f, smoothly);
        Frames(10);
        EXPECT_EQ(Turn(), 0);
    }
}

TEST_F(ActorLooks, EndWithTheirTarget) {
    QGM_ActorResource* target = Add();
    target->m_nextPosition[0] = 100;
    target->m_nextPosition[2] = -100;
    m_man->SetupActorLookingNode(kHead, target, kHead, 0.5f, kFree);
    Frames(10);
    const float turn = std::abs(Turn());
    EXPECT_GT(turn, 0.3f);
    // The look refers to an actor that goes away here. It has to let go of it and still turn back
    // over several frames.
    g_resourceManager->RemoveResource(target);
    Frames(1);
    EXPECT_GT(std::abs(Turn()), turn / 4) << "turns back smoothly";
    Frames(10);
    EXPECT_FALSE(m_man->ClearLookingNode(kHead, 1));
}
