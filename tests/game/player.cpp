// The player in rooms that the test builds, with Halden's real moves, which carry him.
#include <cmath>
#include <set>

#include "bMaths/pi.h"
#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "blocks/collisionSystem.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "gameTest.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

// Heading h points along (sin h, 0, -cos h), so 0 runs towards smaller z and kPi towards larger z.
constexpr float kNorth = kPi, kEast = kPi / 2, kSouth = 0, kWest = -kPi / 2;  // headings, and angles of the stick

// Holds a room without a game state around it: a collision system, the player and his actor. Tests
// set stick and buttons, and Picture then moves time on by m_seconds. Blocks are made with new and
// end up in the system's m_blocks, so tests don't delete them.
class PlayerTest : public GameTest {
  protected:
    PlayerTest() {
        Start({.disc = SAMPLE_DISC});
        g_packageManager->SetPackagePriority("general\\halden", QGM_PRIORITY_NEEDED);
        m_actor = g_resourceManager->AddLastingResource(
            new QGM_ActorResource(bkStringCRC("general\\halden"), "halden.obe", "breathe", 7));
        // The actor has to be loaded before the player gets it, because his moves come from its
        // animations.
        RunUntil([&] { return m_actor->m_loaded; });
        m_system = std::make_unique<QGM_CollisionSystem>(nullptr);
        // Tiles at height 0 are solid everywhere, so he stands in layer 1. Positions are those of
        // a body's middle: at 1.4 tiles tall his is at 1.7 tiles on this floor.
        for (int x = 0; x < kRoomTiles; ++x)
            for (int z = 0; z < kRoomTiles; ++z) m_system->SetTile(x, 0, z, 1);
        m_player = m_system->m_player = new QGM_PlayerBlock(m_system.get(), nullptr, QGM_BLOCK_PLAYER);
        m_player->SetSize(0.5f, 1.4f, 0.5f);
        m_player->SetActor(m_actor);
        m_player->m_direction = QGM_DIRECTION_FORWARD;
        Put(10, 1, 10);
    }
    void TearDown() override {
        // The blocks go first, while the game that their actors belong to still exists.
        m_system.reset();
        GameTest::TearDown();
    }

    void Put(float x, float y, float z) {
        m_player->SetPosition(x, y, z, QGM_POS_CURRENT);
        // Lets him land and come to rest. Stick and buttons work during these pictures too, so
        // tests release them before Put or set them after it.
        for (int i = 0; i < 40; ++i) Picture();
    }
    QGM_CollisionBlock* AddBlock(int x, int y, int z) {
        auto* block = new QGM_CollisionBlock(m_system.get(), QGM_BLOCK_NORMAL);
        block->m_direction = QGM_DIRECTION_FORWARD;
        // A block's place is its first waypoint; a second one, as in the last test, gives it
        // somewhere to travel to.
        block->AddWaypoint(x, y, z, 0, 0);
        return block;
    }
    QGM_CollisionBlock* AddPost(float x, float y, float z) {
        auto* post = new QGM_CollisionBlock(m_system.get(), QGM_BLOCK_NORMAL);
        post->SetSize(0.07f, 1.2f, 0.07f);
        post->SetPosition(x, y, z, QGM_POS_CURRENT);
        post->m_fence = 1;
        // Without gravity the post stays at the height where it was put.
        post->m_gravity = 0;
        return post;
    }
    void Stick(float heading, float magnitude = 1) {
        // Brings the angle into the range from 0 to 2 pi: kWest, -pi/2, becomes 3/2 pi.
        g_controller[0].m_sticks[0].angle = std::fmod(heading + 2 * kPi, 2 * kPi);
        g_controller[0].m_sticks[0].magnitude = magnitude;
    }
    void Release() { g_controller[0].m_sticks[0].magnitude = 0; }
    void Hold(int button, int held) { m_hold[button] = held; }

    // As the room runs it.
    void Picture() {
        for (int i = 0; i < QGM_BUTTON_COUNT; ++i) {
            QGM_Button& button = g_controller[0].m_buttons[i];
            // Needs the level of the picture before, so it comes ahead of the line that overwrites
            // it. A held button has an edge in its first picture only.
            button.edge = m_hold[i] && !button.level;
            button.level = m_hold[i];
        }
        g_frame.m_frameTime = g_frame.m_gameFrameTime = m_seconds;
        g_frame.m_totalTime += m_seconds;
        m_actor->Update();
        // Splits a picture into steps of about 1/50 second at most: 1/60 gives 1 step, 1/30 gives
        // 2 and 1/20 gives 3. The 0.01 keeps a rounding error from adding a step at exactly 1/50.
        const int steps = int(std::ceil(m_seconds * 50 - 0.01f));
        for (int i = 0; i < steps; ++i) {
            m_system->Update(m_seconds / float(steps));
            m_player->CheckOverlapCollision();
            m_player->SetAction();
            // Only the first step gets true, as the edges set above stay the same through all
            // steps of the picture.
            m_player->DoControls(i == 0);
        }
    }
    _TBVector3 Place() const { return m_player->m_at[QGM_POS_CURRENT].position; }

    QGM_ActorResource* m_actor;
    std::unique_ptr<QGM_CollisionSystem> m_system;
    QGM_PlayerBlock* m_player;
    float m_seconds = 1.0f / 60;
    // What the test wants held; it reaches the controller with the next Picture.
    int m_hold[QGM_BUTTON_COUNT] = {};
};

TEST_F(PlayerTest, AnswersWithinTwoPictures) {
    for (const float seconds : {1 / 60.f, 1 / 30.f, 1 / 20.f}) {
        m_seconds = seconds;
        for (const float heading : {kEast, kNorth, kWest, kSouth}) {
            Put(10, 1, 10);
            const _TBVector3 start = Place();
            Stick(heading);
            Picture();
            Picture();
            // Scales with the length of a picture: more than 10 units at 1/20 second, more than
            // 3.3 at 1/60.
            EXPECT_GT(bLength(Place() - start), 200 * seconds) << heading;
            // The cosine treats angles a full turn apart as equal, which comparing them directly
            // would not.
            EXPECT_NEAR(std::cos(m_player->m_facing - heading), 1, 1e-4f);
            for (int i = 0; i < 20; ++i) Picture();
            Release();
            Picture();
            Picture();
            const _TBVector3 halt = Place();
            Picture();
            // Two pictures are allowed for stopping; in the third he may not move at all.
            EXPECT_EQ(bLength(Place() - halt), 0) << heading;
        }
        const float ground = Place().y;
        Hold(QGM_BUTTON_A, 1);
        Picture();
        Picture();
        EXPECT_GT(Place().y, ground + 5);
        Hold(QGM_BUTTON_A, 0);
        for (int i = 0; i < 60; ++i) Picture();
        EXPECT_NEAR(Place().y, ground, 0.5f);
    }
}

// A wall to the north with one tile open: whoever runs along it gets in.
TEST_F(PlayerTest, SlipsIntoEveryGap) {
    for (int x = 0; x < kRoomTiles; ++x) m_system->SetTile(x, 1, 12, x != 12);
    for (const float seconds : {1 / 60.f, 1 / 45.f, 1 / 30.f, 1 / 20.f}) {
        m_seconds = seconds;
        for (const float magnitude : {0.4f, 1.f}) {
            for (int degrees = 20; degrees <= 70; degrees += 5) {
                for (const float side : {-1.f, 1.f}) {
                    // Starts four tiles before the gap, on the side that he comes from.
                    Put(12 - side * 4, 1, 11);
                    const float angle = float(degrees) / 180 * kPi;
                    // Turns an angle from the wall into a heading. At 20 degrees he goes 0.94
                    // along the wall and 0.34 towards it, to the east if side is 1 and to the west
                    // if it is -1.
                    Stick(std::atan2(side * std::cos(angle), -std::sin(angle)), magnitude);
                    int pictures = 0;
                    while (Place().z < 12.6f * kTile && ++pictures < 12 / seconds) Picture();
                    // The row begins at 12 tiles and he is half a tile wide, so with his middle at
                    // 12.6 his back is at 12.35 and all of him is in the gap. He gets 12 seconds
                    // of game time at any pace.
                    EXPECT_GE(Place().z, 12.6f * kTile)
                        << degrees << " to " << side << " at " << seconds << " " << magnitude << " x " << Place().x;
                    Release();
                }
            }
        }
    }
}

// The same wall, straight ahead: a corner of it lets him by, and before the rest he stands still.
TEST_F(PlayerTest, WalksRoundCorners) {
    for (int x = 0; x < kRoomTiles; ++x) m_system->SetTile(x, 1, 12, x != 12);
    // In tiles from the middle of the gap. At 0.28 his side overlaps the corner by 0.03 tiles and
    // he gets round it; at 0.45 it is 0.2 and he has to stop. At -2 there is only wall ahead.
    for (const auto& [aside, passes] : {std::pair{0.28f, true}, {-0.28f, true}, {0.45f, false}, {-2.f, false}}) {
        Put(12, 1, 11);
        _TBVector3 place = Place();
        place.x += aside * kTile;
        m_player->SetPosition(place, QGM_POS_CURRENT);
        Stick(kNorth);
        for (int i = 0; i < 90; ++i) Picture();
        EXPECT_EQ(Place().z > 12.6f * kTile, passes) << aside;
        // Getting round a corner may shift him by up to 30 units; a wall that stops him may not
        // make him slide.
        EXPECT_NEAR(Place().x, place.x, passes ? 30 : 1) << aside;
        Release();
    }
}

// Wherever he runs against one.
TEST_F(PlayerTest, WalksPastPosts) {
    for (const float x : {11.6f, 11.8f, 12.0f, 12.2f, 12.4f}) {
        QGM_CollisionBlock* post = AddPost(x, 1, 12);
        Put(12, 1, 11);
        Stick(kNorth);
        for (int i = 0; i < 90; ++i) Picture();
        EXPECT_GT(Place().z, 12.6f * kTile) << x;
        Release();
        // The picture after this lets the system drop the post before the next one is put up.
        post->Remove();
        Picture();
    }
}

// It stands on the rim of a terrace, from which he doesn't fall.
TEST_F(PlayerTest, SlidesOffPosts) {
    for (int x = 12; x < kRoomTiles; ++x)
        for (int z = 0; z < kRoomTiles; ++z) m_system->SetTile(x, 1, z, 1);
    // 330 units above the middle of the post, so he comes down on it from the air.
    const _TBVector3 top = AddPost(12.01f, 2, 12.01f)->m_at[QGM_POS_CURRENT].position + _TBVector3(0, 330, 0);
    for (const _TBVector3 aside : {_TBVector3(), {-20, 0, 0}, {-50, 0, 60}, {40, 0, -10}}) {
        m_player->SetPosition(top + aside, QGM_POS_CURRENT);
        for (int i = 0; i < 60; ++i) Picture();
        // The terrace is two tiles high and his middle is 0.7 above his feet. Standing on the post
        // would give more, and having fallen off the terrace 1.7.
        EXPECT_NEAR(Place().y, 2.7f * kTile, 1) << aside.x;
    }
}

// From the edge of a platform over a gap to another one, pressing A in every picture of the run-up in turn.
TEST_F(PlayerTest, JumpsAsFarAsPuzzlesExpect) {
    struct Leap {
        // How many tiles are missing and how much higher the far side is.
        int gap, up;
        bool clears;
    };
    for (const float seconds : {1 / 60.f, 1 / 30.f, 1 / 20.f}) {
        m_seconds = seconds;
        for (const auto [gap, up, clears] :
             {Leap{2, 0, true}, Leap{1, 1, true}, Leap{3, 0, false}, Leap{1, 2, false}, Leap{0, 2, false}}) {
            for (int x = 0; x < kRoomTiles; ++x)
                for (int y = 1; y < 8; ++y) {
                    // Columns up to 10 are four tiles high above the floor. With a gap of 2,
                    // columns 11 and 12 are empty and the far side starts at 13.
                    const int height = x <= 10 ? 4 : x <= 10 + gap ? 0 : 4 + up;
                    m_system->SetTile(x, y, 10, y <= height);
                }
            int cleared = 0;
            // One whole run for each picture in which A could be pressed: 66 of them at 1/60
            // second.
            for (int press = 0; press < 1.1f / seconds; ++press) {
                Put(8, 5, 10);
                Stick(kEast);
                for (int i = 0; i < 2.5f / seconds; ++i) {
                    Hold(QGM_BUTTON_A, i == press);
                    Picture();
                }
                Release();
                // Beyond the near edge of the far side and above its top, which is at 5 + up tiles
                // because tiles are filled up to 4 + up.
                cleared += Place().x > float(11 + gap) * kTile && Place().y > float(5 + up) * kTile;
            }
            // One good moment is enough for a jump that must work; one that must not work has to
            // fail at every moment.
            EXPECT_EQ(cleared > 0, clears) << gap << " " << up << " at " << seconds;
        }
    }
}

TEST_F(PlayerTest, PushesWhatHeFacesOnArrival) {
    // One tile to the south. The stick isn't touched, so he has to face that way from the start.
    AddBlock(10, 1, 9);
    Put(10, 1, 10);
    Hold(QGM_BUTTON_B, 1);
    Picture();
    EXPECT_TRUE(m_actor->IsAnimPlaying(m_actor->FindAnim("push")));
}

TEST_F(PlayerTest, PushesTileAfterTile) {
    QGM_CollisionBlock* crate = AddBlock(12, 1, 10);
    Stick(kEast);
    for (int i = 0; i < 30; ++i) Picture();
    Release();
    Hold(QGM_BUTTON_B, 1);
    Picture();
    EXPECT_TRUE(m_actor->IsAnimPlaying(m_actor->FindAnim("push")));
    int pictures = 0;
    while (crate->m_at[QGM_POS_CURRENT].position.x < 16.4f * kTile && ++pictures < 600) Picture();
    Hold(QGM_BUTTON_B, 0);
    for (int i = 0; i < 60; ++i) Picture();
    // The crate goes from 12.5 to 16.4 tiles, which takes several pushes in a row. The limit of
    // 600 above only ends the loop if it gets stuck.
    EXPECT_LT(pictures, 200);
    // Once B is released, the push that is under way still ends exactly in the middle of a tile.
    EXPECT_EQ(std::fmod(crate->m_at[QGM_POS_CURRENT].position.x, kTile), kTile / 2);
}

// What he moves hangs on his hands: its middle and its edges go on smoothly from before the action until after it.
TEST_F(PlayerTest, CarriesBlocksWithoutAJump) {
    struct Way {
        float heading;
        // The step of one tile that goes with the heading.
        int x, z;
    };
    struct Work {
        const char* name;
        // What is set on the block, whether another one stands behind it, and how many tiles it
        // should rise.
        int rolls = 0, obstacle = 0, up = 0, cylinder = 0;
    };
    for (const auto [name, rolls, obstacle, up, cylinder] :
         {Work{"push"}, Work{"roll", 1}, Work{"rollcylinder", 1, 0, 0, 1}, Work{"stack", 0, 1, 1},
          Work{"stackroll", 1, 1, 1}}) {
        for (const auto [heading, x, z] :
             {Way{kEast, 1, 0}, Way{kWest, -1, 0}, Way{kNorth, 0, 1}, Way{kSouth, 0, -1}}) {
            QGM_CollisionBlock* cube = AddBlock(10 + 2 * x, 1, 10 + 2 * z);
            // Gives the cube an actor of its own, since the test measures where the cube is drawn
            // and not where it collides.
            cube->SetActor(g_resourceManager->AddLastingResource(
                new QGM_ActorResource(bkStringCRC("general\\halden"), "halden.obe", "breathe", 7)));
            cube->m_rollable = rolls;
            cube->m_cylinder = cylinder;
            if (cylinder && x) cube->m_rollState = cube->m_nextRollState = QGM_ROLL_BLUETOP_YELLOWZ;
            QGM_CollisionBlock* other = obstacle ? AddBlock(10 + 3 * x, 1, 10 + 3 * z) : nullptr;
            Put(10, 1, 10);
            Stick(heading);
            for (int i = 0; i < 40; ++i) Picture();
            Release();
            for (int i = 0; i < 20; ++i) Picture();
            // Reads the actor's axes from its orientation and goes half a tile along its own
            // upward axis from its foot. That gives the cube's middle also while it is tilted.
            const auto look = [&](_TBVector3(&axes)[3]) {
                float m[3][4];
                bmQuatToMatrix33(m, cube->m_actor->m_orientation);
                for (int i = 0; i < 3; ++i) axes[i] = _TBVector3(m[i]);
                return _TBVector3(cube->m_actor->m_position) + axes[1] * (kTile / 2);
            };
            _TBVector3 before[3], after[3];
            _TBVector3 middle = look(before);
            const _TBVector3 start = middle;
            float furthest = 0, turn = 1;
            for (int i = 0; i < 90; ++i) {
                // Pressed in a single picture, after three at rest, so that a jump at the very
                // start of the action is seen too.
                Hold(QGM_BUTTON_B, i == 3);
                Picture();
                const _TBVector3 next = look(after);
                furthest = std::max(furthest, bLength(next - middle));
                // The dot product of an axis with itself one picture earlier: 1 means no turn. The
                // smallest one is kept, and 0.985 below allows about 10 degrees a picture.
                for (int axis = 0; axis < 3; ++axis)
                    turn = std::min(turn, std::abs(bDot(before[axis], after[axis])));
                middle = next;
                std::copy_n(after, 3, before);
            }
            // Small steps alone could also add up to a wrong place, so the whole way has to be one
            // tile along the heading and up tiles higher.
            EXPECT_LT(bLength(middle - start - _TBVector3(float(x), float(up), float(z)) * kTile), 1) << name;
            EXPECT_LT(furthest, 20) << name;
            EXPECT_GT(turn, 0.985f) << name;
            cube->Remove();
            if (other) other->Remove();
            Picture();
        }
    }
}

TEST_F(PlayerTest, StompsThroughWhatIsCracked) {
    for (const int y : {1, 2}) AddBlock(10, y, 10)->m_destructType = QGM_DESTRUCT_STOMP;
    Put(10, 3, 10);
    // Stands on two blocks and the floor, so his feet are at 3 tiles.
    EXPECT_NEAR(Place().y, 3.7f * kTile, 1);
    Hold(QGM_BUTTON_A, 1);
    for (int i = 0; i < 12; ++i) Picture();
    // A has been held for 12 pictures by now, so B comes while he is in the air.
    Hold(QGM_BUTTON_B, 1);
    for (int i = 0; i < 150; ++i) Picture();
    Hold(QGM_BUTTON_A, 0);
    Hold(QGM_BUTTON_B, 0);
    EXPECT_NEAR(Place().y, 1.7f * kTile, 1);
    // Only the player is left, so the one stomp went through both blocks.
    EXPECT_EQ(m_system->m_blocks.size(), 1u);
    EXPECT_FALSE(m_player->m_busy || m_player->m_stomping || m_player->m_jumping);
}

// Any pads at any pace, among walls, holes, crates, lifts and conveyors.
TEST_F(PlayerTest, NeverGetsStuckOrInside) {
    constexpr int kFirst = 5, kLast = 15;
    const auto random = [](int count) { return bmRand() % count; };
    for (int room = 0; room < 20; ++room) {
        for (int i = 0; i < kRoomTiles * kRoomTiles * 8; ++i) {
            const int x = i % kRoomTiles, z = i / kRoomTiles % kRoomTiles, y = i / kRoomTiles / kRoomTiles;
            const bool isInside = std::min(x, z) >= kFirst && std::max(x, z) <= kLast;
            // Solid outside the inner square in all 8 layers, and inside it a floor. In layer 1
            // one tile in 15 is solid and in layer 2 one in 25; above that it is empty.
            m_system->SetTile(x, y, z, !isInside || y == 0 || (y < 3 && random(5 + 10 * y) == 0));
        }
        // Clears the column where he starts, or he could begin inside a wall.
        for (int y = 1; y < 5; ++y) m_system->SetTile(10, y, 10, 0);
        for (int i = 0; i < 24; ++i) {
            const int x = kFirst + random(kLast - kFirst + 1), z = kFirst + random(kLast - kFirst + 1),
                      kind = i % 8;
            // Needs two empty tiles over a floor tile. Blocks set into the floor below clear
            // theirs, so no later block lands on the same spot.
            if (m_system->GetTile(x, 1, z) || m_system->GetTile(x, 2, z) || !m_system->GetTile(x, 0, z)) continue;
            if (x == 10 && z == 10) continue;
            // Kinds 4 to 7 take the place of the floor tile instead of standing on it.
            const bool isFloor = kind >= 4;
            m_system->SetTile(x, 0, z, !isFloor);
            QGM_CollisionBlock* block = AddBlock(x, isFloor ? 0 : 1, z);
            block->m_rollable = kind == 0;
            block->m_sliding = kind == 1;
            if (!isFloor) continue;
            block->m_gravity = block->m_pushable = 0;
            block->m_speed = 3;
            // Gives the values 1 to 4 for kinds 4 to 7.
            block->m_conveyor = kind - 3;
            // Two of the blocks in the floor become lifts that go up to layer 3.
            if (i == 7 || i == 23) block->AddWaypoint(x, 3, z, 1, 2);
        }
        Put(10, 1, 10);
        float stuck = 0;
        std::set<int> seen;
        _TBVector3 last = Place();
        for (int picture = 0; picture < 10000; ++picture) {
            if (picture % 50 == 0) {
                // Between 20 and 60 pictures a second, chosen anew every 50 pictures together with
                // stick and buttons.
                m_seconds = 1 / float(20 + random(41));
                Stick(float(random(628)) / 100, float(random(4) > 0));
                Hold(QGM_BUTTON_A, random(4) == 0);
                Hold(QGM_BUTTON_B, random(3) == 0);
            }
            Picture();
            ASSERT_FALSE(m_player->CoveringSolidTile(QGM_POS_CURRENT)) << room << ' ' << picture;
            for (const auto& block : m_system->m_blocks) {
                const auto overlap = [&](int axis) { return m_player->Overlap(block.get(), axis); };
                if (block.get() == m_player) continue;
                // Boxes are inside each other only as deep as their smallest overlap on the three
                // axes, so standing on a block or leaning on one passes.
                ASSERT_LT(std::min({overlap(0), overlap(1), overlap(2)}), 2) << room << ' ' << picture;
            }
            const _TBVector3 way = {std::sin(m_player->m_facing), 0, -std::cos(m_player->m_facing)};
            const bool isOpen = m_system->CheckPositionValid(Place() + way * 60, m_player, nullptr);
            const bool walks = m_player->m_stick > 0.2f && !m_player->m_busy;
            // Adds up time only while he wants to walk, isn't busy, has free space 60 units ahead
            // and still moves less than half a unit. Any other picture sets it back to 0, so a
            // wall in front of him doesn't count.
            stuck = walks && isOpen && bLength(Place() - last) < 0.5f ? stuck + m_seconds : 0;
            ASSERT_LT(stuck, 0.5f) << room << ' ' << picture;
            last = Place();
            // One number for each column of tiles, whatever the height.
            seen.insert(int(last.x / kTile) + kRoomTiles * int(last.z / kTile));
        }
        // The inner square has 11 by 11 tiles, so he must have been on about half of the 121.
        EXPECT_GT(seen.size(), 60u) << "trapped in room " << room;
        // Takes everything but the player out, so the next room is built empty around him.
        for (const auto& block : m_system->m_blocks)
            if (block.get() != m_player) block->Remove();
        Picture();
    }
}

}  // namespace
