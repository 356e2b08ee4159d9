// The physics of rooms. Each test builds a small one from pictures of its layers, the ground first, their rows from
// north to south as on a map: "#" is solid, as is all around; a letter or digit is a crate of that name, "@" the
// player.
#include <cmath>
#include <memory>
#include <random>

#include "blocks/blockSwitch.h"
#include "blocks/collisionSystem.h"

namespace {

// One step of the simulation, in seconds. Run(kStep) does exactly one Update: after it the time
// equals kStep and is no longer below it.
constexpr float kStep = 1.0f / 60;
constexpr float kRunning = 3.6f;  // tiles a second

// A tile's indices, kept as floats because TileOf gets them by dividing positions: a crate whose
// centre lies at (0.5, 2.5, 0.5) tiles is on Tile(0, 2, 0). y points up and z to the north.
struct Tile {
    float x, y, z;
    bool operator==(const Tile&) const = default;
};
// TileOf's answer for a crate that isn't exactly on a tile. No tile of a picture has negative
// indices, so it can't equal an expected place.
constexpr Tile kBetweenTiles = {-1, -1, -1};

// GoogleTest prints tiles with this when an expectation fails.
std::ostream& operator<<(std::ostream& out, const Tile& tile) {
    return out << tile.x << ", " << tile.y << ", " << tile.z;
}

// Goes where he is told to, as the player does.
class Walker : public QGM_CollisionBlock {
  public:
    explicit Walker(QGM_CollisionSystem* system) : QGM_CollisionBlock(system, QGM_BLOCK_PLAYER) {
        SetSize(0.5f, 1.4f, 0.5f);
    }
    // Works on a copy of m_way, so a wall stops him in its direction just as long as he touches
    // it. The speed shrinks with the part that is left: at 30 degrees against a wall in the east,
    // x falls away, z = 0.5 stays, and he goes along the wall at 1.8 tiles a second.
    void CalculateMovement() override {
        _TBVector3 way = m_way;
        if (Touches(way.x < 0 ? XMIN : XMAX)) way.x = 0;
        if (Touches(way.z < 0 ? ZMIN : ZMAX)) way.z = 0;
        m_speed = kRunning * bLength(way);
        SetMovement(way, QGM_POS_CURRENT, QGM_POS_DESIRED);
        QGM_CollisionBlock::CalculateMovement();
    }
    // 0 degrees is east and 90 north, against the clock as seen from above. The heading has length
    // 1, which gives kRunning as his speed; a zero m_way makes him stand.
    void SetHeading(float degrees) {
        const float angle = degrees * 3.14159265f / 180;
        m_way = {std::cos(angle), 0, std::sin(angle)};
    }

    _TBVector3 m_way;
};

class Blocks : public testing::Test {
  protected:
    using Layer = std::vector<std::string>;

    // Replaces the whole room, so a test can call it again for its next case and has to fetch its
    // blocks afresh after that. The room starts solid throughout and Fill opens the tiles of the
    // pictures, which leaves walls and a ceiling around them without drawing them.
    void Build(const std::vector<Layer>& layers) {
        m_room = std::make_unique<QGM_CollisionSystem>(nullptr);
        for (int x = 0; x < kRoomTiles; ++x)
            for (int y = 0; y < kRoomTiles; ++y)
                for (int z = 0; z < kRoomTiles; ++z) m_room->SetTile(x, y, z, 1);
        // The last row gets z = 0, so of two rows the first becomes z = 1.
        for (size_t y = 0; y < layers.size(); ++y)
            for (size_t row = 0; row < layers[y].size(); ++row)
                for (size_t x = 0; x < layers[y][row].size(); ++x)
                    Fill(int(x), int(y), int(layers[y].size() - row) - 1, layers[y][row][x]);
    }

    // Looks the block up at each call and doesn't check that it is there. For one that may have
    // been removed, ask BlockFinder and compare with nullptr.
    QGM_CollisionBlock& operator[](char name) { return *m_room->BlockFinder(std::string(1, name).c_str()); }
    // The cast holds because Fill makes a Walker for '@' and for no other name.
    Walker& Player() { return static_cast<Walker&>((*this)['@']); }

    // Where a crate rests exactly.
    Tile TileOf(const QGM_CollisionBlock& block) {
        // m_at holds the middle of the box, so on a tile each coordinate is a whole number and a
        // half. The comparison has no tolerance: a crate that stops a hair beside its tile counts
        // as between tiles.
        const _TBVector3 place = block.m_at[QGM_POS_CURRENT].position / kTile;
        for (const auto axis : kAxes)
            if (place.*axis - 0.5f != std::floor(place.*axis)) return kBetweenTiles;
        return {place.x - 0.5f, place.y - 0.5f, place.z - 0.5f};
    }
    Tile TileOf(char name) { return TileOf((*this)[name]); }

    void Run(float seconds, float step = kStep) {
        for (float time = 0; time < seconds; time += step) m_room->Update(step);
    }
    // Waits for the start of a journey, then for its end; if the block is already under way, the
    // first wait is skipped and the end of that journey counts. The block has to travel and stay
    // in the room, as the loops have no limit and read its m_moving through a reference.
    void RunToNextStop(char traveller) {
        const int& moving = (*this)[traveller].m_moving;
        while (!moving) Run(kStep);
        while (moving) Run(kStep);
        // 0.05 seconds for the riders to settle. This has to stay shorter than the delay at the
        // waypoint, 0.5 in the tests that call it, or the block would be under way again.
        Run(3 * kStep);
    }

    // Makes a crate a platform or lift that goes between its tile and this one.
    QGM_CollisionBlock& Travel(char name, Tile to, float delay) {
        // Fill has already made the crate's own tile waypoint 0, so this adds the other end. The
        // direction is worked out last, when both ends are there.
        QGM_CollisionBlock& block = (*this)[name];
        block.m_waypoints[0].delay = delay;
        block.AddWaypoint(int(to.x), int(to.y), int(to.z), delay, 0);
        block.CalculateNewDirection();
        return block;
    }
    // Takes the names from first to last in the order of their character codes; equal names make a
    // single belt. Without gravity and not pushable, belts neither fall nor give way to a push.
    void Convey(char first, char last, int direction, float speed) {
        for (char name = first; name <= last; ++name) {
            QGM_CollisionBlock& belt = (*this)[name];
            belt.m_conveyor = direction;
            belt.m_speed = speed;
            belt.m_gravity = belt.m_pushable = 0;
        }
    }
    // Gives the block a switch that works when stood on. The block keeps the record, and the
    // returned reference lets a test change it before the room runs. A block can have several.
    QGM_BlockSwitchType& AddSwitch(char name, int action, char target) {
        auto record = std::make_unique<QGM_BlockSwitchType>();
        record->trigger = QGM_TRIGGER_STANDON;
        record->action = action;
        record->target = target;
        return *(*this)[name].m_switches.emplace_back(std::move(record));
    }

    std::unique_ptr<QGM_CollisionSystem> m_room;

  private:
    // A solid tile needs nothing, as Build begins with solid ones. The tile of a crate or the
    // player is opened first, or he would begin inside a wall.
    void Fill(int x, int y, int z, char what) {
        if (what == '#') return;
        m_room->SetTile(x, y, z, 0);
        if (what == '.') return;
        auto* block =
            what == '@' ? new Walker(m_room.get()) : new QGM_CollisionBlock(m_room.get(), QGM_BLOCK_NORMAL);
        block->m_name = what;
        block->m_direction = QGM_DIRECTION_FORWARD;
        // Waypoint 0 is the tile it starts on; Travel and the switches that move lifts count on
        // that.
        block->AddWaypoint(x, y, z, 0, 0);
    }
};

}  // namespace

// ---- Crates

TEST_F(Blocks, FallExactlyOntoWhatIsBelow) {
    // Steps of different length must lead to the same rest, though the speed and place just before
    // the landing differ.
    for (const float step : {1.0f / 50, 1.0f / 60, 1.0f / 90, 1.0f / 240}) {
        SCOPED_TRACE(step);
        // Empty layers fill the shaft up to y = 28, where e, c and d start. They fall 26, 28 and
        // 27 tiles: e ends on the stack of a and b, c on the floor, d on the solid tile.
        std::vector<Layer> shaft = {{"a.#"}, {"b.."}};
        shaft.resize(28, {"..."});
        shaft.push_back({"ecd"});
        Build(shaft);
        const float start = (*this)['c'].GetPosition().y;
        Run(0.5f, step);
        // Free fall covers half of gravity times the time squared, here 0.125 times kGravity
        // tiles. The tolerance is for the error of finite steps.
        EXPECT_NEAR(start - (*this)['c'].GetPosition().y, kGravity * kTile * 0.5f * 0.5f / 2, 41);
        Run(2, step);
        EXPECT_EQ(TileOf('a'), Tile(0, 0, 0));
        EXPECT_EQ(TileOf('b'), Tile(0, 1, 0));
        EXPECT_EQ(TileOf('e'), Tile(0, 2, 0));
        EXPECT_EQ(TileOf('c'), Tile(1, 0, 0));
        EXPECT_EQ(TileOf('d'), Tile(2, 1, 0));
    }
}

TEST_F(Blocks, SlideUntilSomethingStopsThem) {
    for (const float speed : {2.0f, 3.0f, 7.0f}) {
        SCOPED_TRACE(speed);
        // a has five tiles to the wall, 2.5 of the 4 seconds at the lowest speed. d meets a hole
        // just one tile wide and has to drop into it at 7 tiles a second too, instead of sliding
        // across.
        Build({{"########", "########", "####.###"}, {".....a..", "..b...c.", "......d."}});
        for (const char name : {'a', 'b', 'd'}) {
            (*this)[name].m_sliding = 1;
            (*this)[name].m_speed = speed;
            (*this)[name].SetMovement(name == 'b' ? XMAX : XMIN, QGM_POS_CURRENT, QGM_POS_DESIRED);
        }
        Run(4);
        EXPECT_EQ(TileOf('a'), Tile(0, 1, 2)) << "at the wall";
        EXPECT_EQ(TileOf('b'), Tile(5, 1, 1)) << "at the crate";
        EXPECT_EQ(TileOf('d'), Tile(4, 0, 0)) << "in the hole";
        EXPECT_TRUE((*this)['a'].CanBePushed());
    }
}

// A barrier that a switch opens stays to be seen. Without ground it falls out of the room.
TEST_F(Blocks, StandOnGroundAlsoWhenTheyMeetNobody) {
    Build({{"a.b"}, {"..c"}});
    // a has a solid tile beneath it, c only the crate b, which doesn't hold a block that meets
    // nobody.
    for (const char name : {'a', 'c'}) (*this)[name].m_collisionType = QGM_COLLIDE_NONE;
    Run(3);
    EXPECT_EQ(TileOf('a'), Tile(0, 0, 0));
    EXPECT_EQ(m_room->BlockFinder("c"), nullptr);
}

// ---- What carries and pushes them

TEST_F(Blocks, StacksRideOnLiftsAndPlatforms) {
    // Above the lift's upper end, y = 3, come crate a at 4 and the player from 5 to 6.4, so seven
    // layers leave him headroom. The journeys differ, three tiles for the lift and four for the
    // platform.
    Build({{"l....", "p...."},
           {"a....", "b...."},
           {"@....", "c...."},
           {".....", "....."},
           {".....", "....."},
           {".....", "....."},
           {".....", "....."}});
    Travel('l', {0, 3, 1}, 0.5f);
    Travel('p', {4, 0, 0}, 0.5f);
    for (int stop = 0; stop < 20; ++stop) {
        SCOPED_TRACE(stop);
        RunToNextStop('l');
        const Tile lift = TileOf('l');
        // Either end will do: while the loop waits for the platform, the lift goes on.
        EXPECT_TRUE(lift == Tile(0, 0, 1) || lift == Tile(0, 3, 1)) << lift;
        EXPECT_EQ(TileOf('a'), Tile(0, lift.y + 1, 1));
        // GetPosition gives the player's feet, which are at the top of crate a.
        EXPECT_NEAR(Player().GetPosition().y, (lift.y + 2) * kTile, 1);
        RunToNextStop('p');
        const Tile platform = TileOf('p');
        EXPECT_TRUE(platform == Tile(0, 0, 0) || platform == Tile(4, 0, 0)) << platform;
        EXPECT_EQ(TileOf('b'), Tile(platform.x, 1, 0));
        EXPECT_EQ(TileOf('c'), Tile(platform.x, 2, 0));
        EXPECT_TRUE((*this)['c'].CanBePushed());
    }
}

// On the ground, on a crate, and on the platform itself.
TEST_F(Blocks, PlatformsLeaveWhoeverOnlyTouchesThem) {
    // What counts is where his middle is. Half a tile wide, he reaches from 0.55 to 1.05 when he
    // stands at 0.8 and so touches the platform, which begins at 1, yet stays. At 1.2 his middle
    // is over it and he goes along for four tiles, to 5.2.
    const struct {
        const char* ground;
        float x;
        bool rides;
    } kCases[] = {
        {"#p....#", 0.8f, false}, {"cp....#", 0.8f, false}, {"#p....#", 1.2f, true}, {"cp....#", 1.2f, true}};
    for (const auto& [ground, x, rides] : kCases) {
        Build({{ground}, {"@......"}, {"......."}});
        Travel('p', {5, 0, 0}, 0.5f);
        // This sets the middle of his box: 1 for the ground, 0.7 for half his height, and 0.01 so
        // that he starts just above it.
        Player().SetPosition(_TBVector3(x, 1.71f, 0.5f) * kTile, QGM_POS_CURRENT);
        RunToNextStop('p');
        EXPECT_NEAR(Player().GetPosition().x, (x + (rides ? 4 : 0)) * kTile, 30) << ground << " at " << x;
        EXPECT_NEAR(Player().GetPosition().y, kTile, 1) << ground << " at " << x;
    }
}

TEST_F(Blocks, PlatformsPushWhatCanGoOn) {
    // The goal, 7, is out of reach: the platform pushes a for two tiles until it meets b at 5, and
    // comes to a stop behind it, at 3.
    Build({{"p.a..b.#"}});
    Travel('p', {7, 0, 0}, 0);
    Run(6);
    EXPECT_EQ(TileOf('a'), Tile(4, 0, 0)) << "a crate pushes no other";
    EXPECT_EQ(TileOf('b'), Tile(5, 0, 0));
    EXPECT_EQ(TileOf('p'), Tile(3, 0, 0));
}

// Pressed against the wall, it would never slide again.
TEST_F(Blocks, PlatformsLetPassWhatSlides) {
    Build({{"...p....", "a.......", "########"}});
    Travel('p', {3, 0, 1}, 0.5f);
    Run(1.4f);  // it is about to come again
    (*this)['a'].m_sliding = 1;
    (*this)['a'].m_speed = 5;
    (*this)['a'].SetMovement(XMAX, QGM_POS_CURRENT, QGM_POS_DESIRED);
    // Seven tiles at 5 a second take 1.4 seconds, so the crate may lose no more than 0.6 when it
    // meets the platform.
    Run(2);
    EXPECT_EQ(TileOf('a'), Tile(7, 0, 1));
}

TEST_F(Blocks, LiftsTurnBackFromTheCeiling) {
    // The waypoint at y = 4 is the ceiling itself. With a player of 1.4 tiles aboard, the top of
    // the lift gets no higher than 2.6.
    Build({{"l."}, {"@."}, {".."}, {".."}, {"#."}, {".."}});
    Travel('l', {0, 4, 0}, 0.5f);
    float highest = 0;
    for (int i = 0; i < 600; ++i) {
        Run(kStep);
        highest = std::max(highest, Player().m_at[QGM_POS_CURRENT].boxMax.y);
        // Checked after each step, since a squeeze at the turning point could last for a single
        // one.
        ASSERT_GT(Player().GetPosition().y, (*this)['l'].m_at[QGM_POS_CURRENT].boxMax.y);
    }
    EXPECT_NEAR(highest, 4 * kTile, 1);
}

TEST_F(Blocks, ConveyorsCarryThemToTheNextTile) {
    for (const float speed : {0.5f, 2.0f, 5.0f}) {
        SCOPED_TRACE(speed);
        // The belts 1 to 5 lie in the ground, so a rides over them and drops into the free tile
        // behind the fifth; 6 and 7 bring c to the wall at x = 2.
        Build({{"12345...#", "67######."}, {"a.......#", "c.######."}});
        Convey('1', '7', QGM_CONVEYOR_EAST, speed);
        // Time for 50 tiles at the belt's speed, ten times the longest way.
        Run(50 / speed);
        EXPECT_EQ(TileOf('a'), Tile(5, 0, 1)) << "fallen behind the last one";
        EXPECT_EQ(TileOf('c'), Tile(1, 1, 0)) << "at the wall";
        EXPECT_TRUE((*this)['c'].CanBePushed());
    }
}

// ---- The player

TEST_F(Blocks, PlayersWalkAwayFromWhatTheyArePressedAgainst) {
    Build({{"1234#"}, {"@..a#"}, {"....#"}});
    Convey('1', '4', QGM_CONVEYOR_EAST, 6);
    Run(8);
    // Crate a stands at x = 3 against the wall, so the player's east side is pressed to 3 tiles.
    const float pressed = Player().m_at[QGM_POS_CURRENT].boxMax.x;
    EXPECT_NEAR(pressed, 3 * kTile, 1);
    Player().SetHeading(180);
    // Half a second of running is 1.8 tiles. More than one shows that neither the crate nor the
    // belt, which is faster than he is, holds him.
    Run(0.5f);
    EXPECT_LT(Player().m_at[QGM_POS_CURRENT].boxMax.x, pressed - kTile);
}

TEST_F(Blocks, PlayersSlipIntoGaps) {
    // Goes on top as well, because he is 1.4 tiles high and the walls have to be higher than one
    // tile.
    const Layer layer = {"####.#####", "####.#####", "..........", ".........."};
    // He runs into the wall and goes along it to the gap, which leaves him half a tile of play. 70
    // degrees takes longest: x grows by 1.23 tiles a second, so the 3.75 tiles to the gap need
    // about 3 seconds and the 1.75 tiles into it half a second more, within the 4 that he has.
    for (int degrees = 20; degrees <= 70; degrees += 5)
        for (const float step : {1.0f / 50, 1.0f / 60, 1.0f / 75}) {
            SCOPED_TRACE(testing::Message() << degrees << " degrees, steps of " << step);
            Build({{"####.#####", "####.#####", "@.........", ".........."}, layer});
            Player().SetHeading(float(degrees));
            Run(4, step);
            EXPECT_GT(Player().GetPosition().z, 3.5f * kTile);
        }
}

// ---- Floors that give way, and switches

TEST_F(Blocks, FloorsCrumbleUnderWeight) {
    // 1 and 2 are of the kind that the player breaks, 3 and 4 of the kind that a crate breaks.
    // Each pair has one that must hold: 1 bears a crate, 4 nobody. Without gravity they hang one
    // layer above the floor.
    Build({{"........."}, {"1.2.3.4.#"}, {"a.@.b...#"}, {"........."}});
    for (char floor = '1'; floor <= '4'; ++floor) {
        (*this)[floor].m_destructType = floor < '3' ? QGM_DESTRUCT_CRUMBLE : QGM_DESTRUCT_CRUMBLEBLOCK;
        (*this)[floor].m_crumbleTime = 1;
        (*this)[floor].m_gravity = 0;
    }
    // Just short of the crumble time of 1 second. The next run ends at 2, which leaves a second
    // for the fall of two tiles.
    Run(0.9f);
    EXPECT_EQ(TileOf('b'), Tile(4, 2, 0));
    Run(1.1f);
    EXPECT_EQ(TileOf('a'), Tile(0, 2, 0)) << "only the player breaks it";
    EXPECT_NEAR(Player().GetPosition().y, 0, 1);
    EXPECT_EQ(TileOf('b'), Tile(4, 0, 0));
    EXPECT_EQ(TileOf('4'), Tile(6, 1, 0)) << "nobody stands on it";
    EXPECT_EQ(m_room->BlockFinder("2"), nullptr);
    EXPECT_EQ(m_room->BlockFinder("3"), nullptr);
}

TEST_F(Blocks, SwitchesWaitAndWorkAgain) {
    Build({{"s.d."}, {"a..."}, {"...."}});
    QGM_BlockSwitchType& record = AddSwitch('s', QGM_ACTION_TOGGLEEXIT, 'd');
    record.number = 1;
    record.delay = record.countdown = 0.5f;
    record.usesLeft = 2;
    // Two uses are allowed, so the third visit must do nothing. In each round the checks at 0.4
    // and 0.6 seconds lie on either side of the delay of 0.5.
    for (const int works : {1, 1, 0}) {
        (*this)['d'].m_locked = 0;
        (*this)['a'].SetPosition(0, 1, 0, QGM_POS_CURRENT);
        Run(0.4f);
        EXPECT_EQ((*this)['d'].m_locked, 0);
        Run(0.2f);
        EXPECT_EQ((*this)['d'].m_locked, works);
        (*this)['a'].SetPosition(3, 0, 0, QGM_POS_CURRENT);
        // Off the switch for a moment, so that the next round is a new visit.
        Run(0.1f);
    }
}

TEST_F(Blocks, SwitchesChooseTheirUsers) {
    // An operator of the other kind shuts a user out. Colour 0 shuts out the crate but not the
    // player, and a stomp switch needs m_stomping. A reversed switch ignores standing but still
    // answers a stomp.
    const struct {
        char user;
        int trigger, operators, colour, stomps, reversed, works;
    } kCases[] = {{'a', QGM_TRIGGER_STANDON, QGM_OPERATOR_BOTH, kAnyColour, 0, 0, 1},
                  {'a', QGM_TRIGGER_STANDON, QGM_OPERATOR_PLAYER, kAnyColour, 0, 0, 0},
                  {'a', QGM_TRIGGER_STANDON, QGM_OPERATOR_BLOCK, 2, 0, 0, 1},
                  {'a', QGM_TRIGGER_STANDON, QGM_OPERATOR_BLOCK, 0, 0, 0, 0},
                  {'a', QGM_TRIGGER_NEVER, QGM_OPERATOR_BOTH, kAnyColour, 0, 0, 0},
                  {'@', QGM_TRIGGER_STANDON, QGM_OPERATOR_PLAYER, 0, 0, 0, 1},
                  {'@', QGM_TRIGGER_STANDON, QGM_OPERATOR_BLOCK, kAnyColour, 0, 0, 0},
                  {'@', QGM_TRIGGER_STOMP, QGM_OPERATOR_BOTH, kAnyColour, 0, 0, 0},
                  {'@', QGM_TRIGGER_STOMP, QGM_OPERATOR_BOTH, kAnyColour, 1, 0, 1},
                  {'@', QGM_TRIGGER_STOMP, QGM_OPERATOR_BOTH, kAnyColour, 1, 1, 1},
                  {'@', QGM_TRIGGER_STANDON, QGM_OPERATOR_BOTH, kAnyColour, 0, 1, 0}};
    for (const auto& [user, trigger, operators, colour, stomps, reversed, works] : kCases) {
        SCOPED_TRACE(&user - &kCases[0].user);
        Build({{"s"}, {std::string(1, user)}, {"."}});
        // The switch acts on its own crate, whose gravity is 1 at first: if it works, the gravity
        // becomes 0, hence the expected !works.
        QGM_BlockSwitchType& record = AddSwitch('s', QGM_ACTION_TOGGLEGRAV, 's');
        record.trigger = trigger;
        record.user = operators;
        record.colour = colour;
        (*this)['s'].m_direction = reversed ? QGM_DIRECTION_REVERSE : QGM_DIRECTION_FORWARD;
        (*this)[user].m_stomping = stomps;
        Run(0.1f);
        EXPECT_EQ((*this)['s'].m_gravity, !works);
    }
}

TEST_F(Blocks, SwitchesMoveLiftsToTheirWaypoints) {
    // Waypoints 0 to 2 lie at heights 0 to 2. Number -1 leads to the last of them, while 3, beyond
    // the end, leaves the lift where it is, as do the actions of the last three rows.
    const struct {
        int action, number;
        float height;
    } kCases[] = {{QGM_ACTION_NEXTWP, 0, 1},    {QGM_ACTION_MOVEWP, 2, 2},  {QGM_ACTION_MOVEWP, 0, 0},
                  {QGM_ACTION_MOVEWP, 3, 0},    {QGM_ACTION_MOVEWP, -1, 2}, {QGM_ACTION_FLIPWP, 0, 0},
                  {QGM_ACTION_ANIMSPEED, 0, 0}, {QGM_ACTION_COUNT, 0, 0}};
    for (const auto& [action, number, height] : kCases) {
        SCOPED_TRACE(testing::Message() << "action " << action << " " << number);
        Build({{"sl"}, {"a."}, {".."}});
        QGM_CollisionBlock& lift = (*this)['l'];
        // Stopped, so that it waits for the switch instead of setting out by itself.
        lift.m_direction = QGM_DIRECTION_STOPPED;
        for (int y : {1, 2}) lift.AddWaypoint(1, y, 0, 0, 0);
        AddSwitch('s', action, 'l').number = number;
        AddSwitch('s', action, 'a').number = number;  // which has no way to go
        Run(3);
        EXPECT_EQ(TileOf('l'), Tile(1, height, 0));
        EXPECT_EQ(TileOf('a'), Tile(0, 1, 0));
    }
}

// ---- Everything at once

// Random rooms in which crates, trolleys, platforms, lifts and belts move, somebody walks and jumps about, and
// crates are pushed.
class RandomBlocks : public Blocks {
  protected:
    static constexpr int kSide = 8, kRooms = 50, kSteps = 1500;

    // From 0 to end - 1, so end has to be above 0. The generator is seeded for each room, which
    // lets a failing seed be repeated.
    int Random(int end) { return int(m_random() % unsigned(end)); }
    bool Chance(int percent) { return Random(100) < percent; }

    void BuildRandom(int seed) {
        m_random.seed(unsigned(seed));
        // Three of the six layers are filled; the others give crates, lifts and the player space
        // above.
        std::vector<Layer> layers(6, Layer(kSide, std::string(kSide, '.')));
        // Names run from 'A' through the character codes and end at 'y'. '@', '#' and '.' come
        // before 'A', so no crate gets a name that Fill reads differently.
        m_end = 'A';
        for (size_t y = 0; y < 3; ++y)
            for (size_t z = 0; z < kSide; ++z)
                for (size_t x = 0; x < kSide; ++x) {
                    // Nothing is put above an empty tile, so no crate starts in mid-air.
                    if (y > 0 && layers[y - 1][z][x] == '.') continue;
                    if (Chance(15))
                        layers[y][z][x] = '#';
                    else if (Chance(15) && m_end < 'z')
                        layers[y][z][x] = m_end++;
                }
        layers[4][4][4] = '@';
        Build(layers);
        for (char name = 'A'; name < m_end; ++name) ChooseKind(name);
    }

    void ChooseKind(char name) {
        QGM_CollisionBlock& block = (*this)[name];
        const Tile tile = TileOf(name);
        const float delay = float(Random(3)) / 2;
        // On average one block in ten becomes each of the four kinds and six stay plain crates.
        // The other end of a journey is drawn without a look at what is there: it may be solid,
        // occupied or the block's own tile.
        switch (Random(10)) {
            case 0: Convey(name, name, 1 + Random(4), float(1 + Random(6))); break;
            case 1:
                Travel(name, {float(Random(kSide)), tile.y, tile.z}, delay).m_speed = float(1 + Random(4));
                break;
            case 2: Travel(name, {tile.x, float(Random(5)), tile.z}, delay).m_speed = float(1 + Random(4)); break;
            case 3: block.m_sliding = 1; break;
            default: break;
        }
    }

    void Act() {
        Walker& player = Player();
        if (Chance(4)) player.SetHeading(float(Random(360)));
        if (Chance(1)) player.m_way = {};
        if (Chance(2) && !player.m_falling) {
            // A fall that begins at a negative time is a jump: he rises until m_fallTime gets to 0
            // and then comes down.
            player.m_fallTime = -0.39f;
            player.m_falling = player.m_wasFalling = 1;
        }
        if (Chance(5)) Push(char('A' + Random(m_end - 'A')), std::array{XMIN, XMAX, ZMIN, ZMAX}[size_t(Random(4))]);
    }

    void Push(char name, QGM_EFaces face) {
        QGM_CollisionBlock& block = (*this)[name];
        _TBVector3 next = block.m_at[QGM_POS_CURRENT].position;
        // Faces come in pairs, one for each axis: an even number is the low side, an odd one the
        // high side.
        next.*kAxes[face / 2] += face % 2 ? kTile : -kTile;
        if (block.CanBePushed() && m_room->CheckPositionValid(next, &block, nullptr))
            block.SetMovement(face, QGM_POS_CURRENT, QGM_POS_DESIRED);
    }

    bool IsAnyInsideAnother() const {
        for (const auto& a : m_room->m_blocks) {
            if (a->CoveringSolidTile(QGM_POS_CURRENT)) return true;
            // Neighbours at rest share a face, so Overlaps must not count boxes that merely touch,
            // or each stack would fail.
            for (const auto& b : m_room->m_blocks)
                if (a != b && a->m_at[QGM_POS_CURRENT].Overlaps(b->m_at[QGM_POS_CURRENT])) return true;
        }
        return false;
    }

    std::mt19937 m_random;
    char m_end = 'A';  // behind the last name
};

TEST_F(RandomBlocks, StayApartAndComeToRestOnTiles) {
    for (int seed = 0; seed < kRooms; ++seed) {
        SCOPED_TRACE(seed);
        BuildRandom(seed);
        for (int i = 0; i < kSteps; ++i) {
            Act();
            // Between 1/50 and 1/149 of a second, drawn anew for each step, so the physics can't
            // rely on an even rate.
            m_room->Update(1.0f / float(50 + Random(100)));
            ASSERT_FALSE(IsAnyInsideAnother()) << "step " << i;
        }
        // What carries, travels or walks could keep crates moving, so it goes first. Crates that
        // it bore then fall, and after 10 seconds each has to be exactly on a tile.
        for (const auto& block : m_room->m_blocks)
            if (block->m_conveyor || block->Travels() || block->m_kind == QGM_BLOCK_PLAYER) block->Remove();
        Run(10);
        for (const auto& block : m_room->m_blocks) EXPECT_NE(TileOf(*block), kBetweenTiles) << block->m_name;
    }
}
