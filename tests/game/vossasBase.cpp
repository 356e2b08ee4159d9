// What the rooms of Vossa's Base watch beside their scripts. How they are solved on foot is another test.
#include "exploreTest.h"
#include "progress/gameData.h"

struct VossasBase : ExploreTest {};

TEST_F(VossasBase, TheLaboratorysLiftWaitsForThreeRobots) {
    constexpr int kLaboratory = 2;
    EnterRoom(SAMPLE_DISC, QGM_LEVEL_VOSSABASE, kLaboratory);
    const QGM_CollisionBlock& lift = *Room().m_collision.BlockFinder("lift ");
    const _TBVector3 below = lift.GetPosition();
    const auto stepOn = [&] {
        for (const float aside : {-2 * kTile, 0.0f}) {
            Player().SetPosition(below + _TBVector3{0, 2 * kTile, aside}, QGM_POS_CURRENT);
            Frames(60);
        }
    };
    for (const int robot : {QGM_ROBOT_FENNET, QGM_ROBOT_DOUSEY, QGM_ROBOT_TOLVAR}) {
        stepOn();
        EXPECT_TRUE(Player().m_talking) << "before robot " << robot;
        ASSERT_TRUE(PressUntil([] { return !Player().m_talking; }));
        Frames(60);
        EXPECT_EQ(lift.GetPosition(), below) << "before robot " << robot;
        g_gameData.m_garage.CollectRobot(robot, 1);
    }
    stepOn();
    EXPECT_FALSE(Player().m_talking);
    EXPECT_TRUE(RunUntil([&] { return lift.GetPosition().y > below.y + kTile; }, 300));
}
