// What a hero pushes, rolls or stacks hangs on his animation, and then stands where its block does.
#include "bMaths/quaternion.h"
#include "blocks/collisionSystem.h"
#include "core/frameInfo.h"
#include "gameTest.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

class Carrying : public GameTest {
  protected:
    // The new actor goes to the resource manager, which hands back the pointer; the test doesn't
    // delete it.
    static QGM_ActorResource* AddActor(const std::string& package, const std::string& file, const char* anim) {
        return g_resourceManager->AddResource(
            new QGM_ActorResource(bkStringCRC(package.c_str()), file.c_str(), anim, 7));
    }

    // A mesh is modelled on its foot: this doesn't move when a cube lies differently.
    static _TBVector3 CentreOf(const QGM_ActorResource& cube) {
        // The middle of the cube as it is seen: half a tile above the foot, turned by the actor's
        // orientation and added to its position. When the cube has rolled onto its side, the foot
        // is at the side and the middle beside it.
        float matrix[4][4], centre[4] = {0, kTile / 2, 0, 1};
        bmQuatToMatrix(matrix, cube.m_orientation);
        bmMatMultiplyVector(matrix, centre);
        return _TBVector3(cube.m_position) + _TBVector3(centre);
    }
};

// Works out no movement of its own, so the test can move the hero by his animation's motion.
class Standing : public QGM_CollisionBlock {
    using QGM_CollisionBlock::QGM_CollisionBlock;
    void CalculateMovement() override {}
};

}  // namespace

TEST_F(Carrying, BlocksDontJump) {
    // tiles and upwards say where the cube has to end, seen from its start; after pushfail it is
    // where it began.
    const struct {
        const char* anim;
        float tiles;
        int upwards, rolls;
    } kMoves[] = {{"push", 1, 0, 0},  {"roll", 1, 0, 1},      {"rollcylinder", 1, 0, 1},
                  {"stack", 1, 1, 0}, {"stackroll", 1, 1, 1}, {"pushfail", 0, 0, 0}};
    Start({.disc = SAMPLE_DISC});
    g_gameStateStack->PushState<QGM_ResourceGameState>("Room");
    const std::string garage = RoomPackageName(QGM_LEVEL_RESIDENTIAL, 2);
    for (const std::string& package : {std::string("general\\halden"), std::string("general\\lorna"), garage})
        g_packageManager->SetPackagePriority(package, QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));

    QGM_CollisionSystem room(nullptr);
    for (int x = 0; x < kRoomTiles; ++x)
        for (int z = 0; z < kRoomTiles; ++z) room.SetTile(x, 0, z, 1);
    auto* cube = new QGM_CollisionBlock(&room, QGM_BLOCK_NORMAL);
    cube->SetActor(AddActor(garage, "cube.obe", ""));
    cube->m_speed = 3;  // as a push gives it
    for (const std::string name : {"halden", "lorna"}) {
        auto* hero = new Standing(&room, QGM_BLOCK_PLAYER);
        hero->SetActor(AddActor("general\\" + name, name + ".obe", "breathe"));
        for (const auto& [anim, tiles, upwards, rolls] : kMoves) {
            SCOPED_TRACE(name + ": " + anim);
            cube->SetPosition(10, 1, 10, QGM_POS_CURRENT);
            hero->SetPosition(10, 1, 11, QGM_POS_CURRENT);  // he looks to the south
            // One frame and one update bring the actors to the places just set, so start isn't
            // taken from the former move.
            Frames(1);
            room.Update(1.0f / 60);
            const _TBVector3 start = CentreOf(*cube->m_actor);
            // For a stack the block is one tile higher at once, and just its way to the south is
            // left to SetMovement. What is seen meanwhile comes from the hero's animation, so the
            // two have to meet at the end.
            cube->SetPosition(10, float(1 + upwards), 10, QGM_POS_CURRENT);
            cube->SetMovement({0, 0, -tiles}, QGM_POS_CURRENT, QGM_POS_DESIRED);
            if (rolls) cube->m_nextRollState = QGM_ROLL_REDTOP_BLUEZ;
            hero->m_actor->FlushAnims(0);
            hero->m_actor->PlayAnim(anim, 0, 1, 1);
            cube->AttachToBlock(hero);

            _TBVector3 last = start;
            float step = 0;
            // The cube lets go by itself when the move is over; the limit of 100 pictures ends the
            // test if it doesn't.
            for (int picture = 0; cube->m_attachedTo; ++picture) {
                ASSERT_LT(picture, 100);
                Frames(1);
                hero->ApplyMovement(_TBVector3(hero->m_actor->m_motion));
                room.Update(g_frame.m_gameFrameTime);
                step = bLength(CentreOf(*cube->m_actor) - last);
                last = CentreOf(*cube->m_actor);
                // The first picture shows whether the cube jumps when it is attached. After the
                // loop, step belongs to the picture in which it was let go, the other place for a
                // jump.
                EXPECT_LT(step, picture ? 20 : 1) << "picture " << picture;
            }
            EXPECT_LT(step, 1) << "at its end";
            EXPECT_NEAR(last.z, start.z - tiles * kTile, 1);
            EXPECT_NEAR(last.y, start.y + float(upwards) * kTile, 1);
            // The next row begins with the cube lying as at first.
            cube->m_rollState = cube->m_nextRollState = QGM_ROLL_BLUETOP_REDZ;
        }
        // Makes room for the next hero, who stands on the same tile.
        hero->Remove();
    }
}
