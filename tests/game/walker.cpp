/*
 * Plays the game through the first pad, one frame at a time: each errand looks at the live room,
 * chooses what to hold, and lets Picture run one frame with it. Ways on foot go through WalkUntil,
 * which asks a fresh WalkMap for the next tile and has TakeStep steer there, until the goal is
 * reached or a battle begins. Whenever he can't walk, ReadOn gets him past pages and scenes.
 * m_picture counts the frames that were run, and the long waits take their deadline from it. The
 * room can vanish under a page, a scene or a battle with any frame, so RoomNow has to be asked
 * again after each.
 */
#include "walker.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "app/mainLoop.h"
#include "console/host.h"
#include "overlays/loadingScreen.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "resources/packageManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kPicturesASecond = 60;
// Ten seconds for each single push, counted from when he stands behind the thing.
constexpr int kPushPatience = 600;
constexpr int kAfterPress = 45;
constexpr float kThere = 45;       // units from the middle of a tile
constexpr float kRunUp = 80;       // before he jumps over a gap
constexpr float kBoarding = 0.5f;  // seconds

struct Direction {
    const char* name;
    int x, z;
    QGM_EFaces face;
};
// They go round in a circle, so the opposite is always two places further. Push counts on that
// order.
constexpr Direction kDirections[] = {
    {"north", 0, 1, ZMAX}, {"east", 1, 0, XMAX}, {"south", 0, -1, ZMIN}, {"west", -1, 0, XMIN}};

const Direction& FindDirection(const std::string& name) {
    for (const Direction& direction : kDirections)
        if (name == direction.name) return direction;
    throw std::runtime_error("'" + name + "' is no direction");
}

float Middle(int tile) { return (float(tile) + 0.5f) * kTile; }
_TBVector3 PlaceOf(const QGM_CollisionBlock& block) { return block.m_at[QGM_POS_CURRENT].position; }

// The foot is raised by a tenth of a tile, so that somebody who stands exactly on a floor, or has
// sunk in a little, is counted above it and not in it.
WalkTile FootTile(const QGM_CollisionBlock& block) {
    const _TBVector3 foot = block.GetPosition();
    return {TileAt(foot.x), TileAt(foot.y + kTile / 10), TileAt(foot.z)};
}

// On top of what is solid, and in what isn't.
Walker::IsGoal AreOn(const QGM_CollisionBlock& block) {
    const bool solid =
        QGM_CollisionSystem::CompareColTypes(&block, RoomNow()->m_player) && block.m_kind != QGM_BLOCK_ROBOT;
    // Made smaller by a tenth of a tile, or a thing that just touches its neighbour's tile would
    // count as standing there too. The tiles are copied: the goal stays where the thing is now,
    // and whoever follows something that moves has to call AreOn again.
    const QGM_TileRange tiles(block.m_at[QGM_POS_CURRENT], -kTile / 10);
    return [=](WalkTile tile) {
        if (tile.x < tiles.low[0] || tile.x > tiles.high[0] || tile.z < tiles.low[2] || tile.z > tiles.high[2])
            return false;
        // On a crate whose highest tile is 0 he stands at 1. What isn't solid only has to touch
        // one of the two tiles that he fills: a thing at height 2 is reached from 1 and from 2.
        return solid ? tile.y == tiles.high[1] + 1 : tile.y <= tiles.high[1] && tile.y + 1 >= tiles.low[1];
    };
}

// From stop to stop, without being called.
bool RunsByItself(const QGM_CollisionBlock& lift) {
    const auto waits = [](const QGM_Waypoint& stop) { return stop.delay > 0; };
    return lift.m_direction != QGM_DIRECTION_STOPPED && !lift.m_holdAtWaypoints &&
           std::ranges::any_of(lift.m_waypoints, waits);
}

}  // namespace

// ---- What he sees

bool IsHead(const char* name) {
    // Compares only the beginning, so "Battle" fits "Battle Team Select" as well. Where that
    // matters, the caller has to rule it out.
    return g_gameStateStack->m_head && g_gameStateStack->m_head->m_name.starts_with(name);
}

// Also NULL while a page lies over the room, because only the top of the stack counts. The kind is
// checked before the cast.
QGM_Explore* RoomNow() {
    QGM_GameState* head = g_gameStateStack->m_head;
    if (!head || head->m_kind != QGM_STATE_EXPLORE) return nullptr;
    auto* room = static_cast<QGM_Explore*>(head);
    return room->m_initialised ? room : nullptr;
}

bool CanWalkNow() {
    const QGM_Explore* room = RoomNow();
    if (!g_packageManager->FinishedLoadingNeeded()) return false;  // the room waits, after a battle for example
    return room && !room->IsFadingIn() && !room->m_player->m_controlsLocked && !room->m_player->m_talking &&
           !room->m_player->m_frozen && !room->IsBattleStarting();
}

QGM_CollisionBlock& FindThing(const std::string& name) {
    QGM_CollisionBlock* block = RoomNow() ? RoomNow()->m_collision.BlockFinder(name.c_str()) : nullptr;
    if (!block) throw std::runtime_error("there is no '" + name + "'");
    return *block;
}

static bool IsInBattle() {  // also while he chooses his team
    // Only the first m_count places of the stack are in use.
    const std::span states(g_gameStateStack->m_states, size_t(g_gameStateStack->m_count));
    return std::ranges::any_of(states, [](const auto* state) { return state->m_kind == QGM_STATE_BATTLE; });
}

std::string Walker::Where() const {
    const QGM_Explore* room = RoomNow();
    if (!room) return g_gameStateStack->m_head ? "in " + g_gameStateStack->m_head->m_name : "nowhere";
    const WalkTile tile = FootTile(*room->m_player);
    return "in " + room->m_name + " at " + std::to_string(tile.x) + ", " + std::to_string(tile.y) + ", " +
           std::to_string(tile.z);
}

// ---- His hands

void Walker::Picture(const std::string& inputs) {
    // The inputs are given anew for each frame. To hold a button it must be named in each one, and
    // a frame without it lets it go.
    HostHoldPad(0, inputs);
    mainFrame();
    ++m_picture;
}

std::string Walker::StickTowards(float x, float z, float most) const {
    const QGM_PlayerBlock& player = *RoomNow()->m_player;
    const _TBVector3 at = PlaceOf(player);
    const float far = std::hypot(x - at.x, z - at.z);
    // The stick is read as the camera sees it, so its yaw is added. Without yaw, a goal straight
    // to the north gives 0 and a positive second value.
    const float angle = std::atan2(x - at.x, at.z - z) + player.m_cameraYaw;
    // Slower as he gets near, so that he doesn't run past: half a tile away it is 0.5, but never
    // below 0.3, or he might not move at all. The blank at the end lets a button follow.
    const float push = std::min(most, std::max(0.3f, far / kTile));
    return "stick=" + std::to_string(push * std::sin(angle)) + "," + std::to_string(-push * std::cos(angle)) + " ";
}

// A picture in which something is said, shown or asked: he goes on as soon as he can. Other pages are mostly left
// with b, but not what they say last.
void Walker::ReadOn() {
    // A button is held for 2 of 12 pictures, so that each time counts as a new press. On other
    // pages one press in eight is a: pictures 0 to 11 have a, 12 to 95 have b. In the main menu he
    // presses nothing, so that he doesn't begin anything there.
    constexpr int kBetween = 12, kHeld = 2, kLastWords = 8;
    if (IsHead("Battle Team Select")) return VisitGarage();
    const char* const leaves = m_picture / kBetween % kLastWords ? "b" : "a";
    const char* next = RoomNow() ? "a" : IsHead("CutScene") ? "start" : IsHead("Front End") ? "" : leaves;
    Picture(m_picture % kBetween < kHeld ? next : "");
}

void Walker::Rest() { CanWalkNow() ? Picture() : ReadOn(); }

void Walker::AwaitWalk() {
    // Ends in the menu and in a battle as well, so whoever needs him on his feet has to ask again.
    for (const int end = m_picture + kPatience; !CanWalkNow() && !IsHead("Front End") && !IsInBattle(); ReadOn())
        if (m_picture > end) throw std::runtime_error("nothing goes on");
}

// ---- Ways

void Walker::WalkUntil(const IsGoal& isGoal, const std::string& what, const QGM_CollisionBlock* door) {
    // The way is planned anew after each step, because gates, lifts and crates may have moved
    // meanwhile. It returns without a word when a battle begins, or when he has gone through the
    // door he was sent to, so the caller may find him elsewhere than at the goal.
    const int lives = g_gameData.m_lives, room = g_gameData.m_room;
    for (const int end = m_picture + kPatience; m_picture < end;) {
        // The choice of a team isn't the battle yet: there ReadOn has to go on.
        if (RoomNow() ? RoomNow()->IsBattleStarting() : IsHead("Battle") && !IsHead("Battle Team")) return;
        if (g_gameData.m_room != room) {
            if (door) return;
            throw std::runtime_error("he left the room on the way to " + what);
        }
        if (!CanWalkNow()) {
            ReadOn();
            continue;
        }
        if (g_gameData.m_lives < lives) throw std::runtime_error("a life was lost on the way to " + what);
        const WalkTile here = FootTile(*RoomNow()->m_player);
        const WalkMap::Way way = WalkMap(*RoomNow(), door).Find(here, isGoal);
        // This order relies on Find having no step to offer once he stands at the goal. No way and
        // no goal means waiting, not failing: only the deadline decides.
        if (way.exists)
            TakeStep(here, way);
        else if (isGoal(here))
            return;
        else
            Picture();  // perhaps something comes or opens
    }
    // The time is up. The last plan tells whether the way is blocked or he is stuck on it, and
    // names the tile that he can't get to.
    if (!RoomNow()) throw std::runtime_error("he doesn't come back from a page on the way to " + what);
    const WalkMap::Way way = WalkMap(*RoomNow(), door).Find(FootTile(*RoomNow()->m_player), isGoal);
    if (!way.exists) throw std::runtime_error("there is no way to " + what);
    throw std::runtime_error("he doesn't get to " + std::to_string(way.next.x) + ", " + std::to_string(way.next.y) +
                             ", " + std::to_string(way.next.z) + " on the way to " + what);
}

void Walker::TakeStep(WalkTile from, const WalkMap::Way& way) {
    const float x = Middle(way.next.x), z = Middle(way.next.z);
    // Two tiles in a line make a gap: from 3, 3 to 5, 3 the sum is 2.
    const bool gap = std::abs(way.next.x - from.x) + std::abs(way.next.z - from.z) > 1;
    const QGM_PlayerBlock& player = *RoomNow()->m_player;
    constexpr int kLongest = 150;
    // Giving up after 150 pictures is no error, as WalkUntil then plans again from where he is. He
    // has arrived only when he is on the ground too, or the next plan would start in the air.
    for (int i = 0; i < kLongest && CanWalkNow(); ++i) {
        const _TBVector3 at = PlaceOf(player);
        const bool there = std::abs(at.x - x) < kThere && std::abs(at.z - z) < kThere;
        if (there && !player.m_falling && !player.m_jumping) return;
        const float gone = std::hypot(at.x - Middle(from.x), at.z - Middle(from.z));
        // Up a step he jumps at once, over a gap only when he is 80 units from the middle of his
        // tile, near its edge. The button is pressed in every other picture, so that a press that
        // came too early is followed by another.
        const bool jumps = way.jump && !player.m_falling && !player.m_jumping && (!gap || gone > kRunUp);
        Picture(StickTowards(x, z) + (jumps && i % 2 == 0 ? "a" : ""));
    }
}

void Walker::Go(const std::string& thing) { WalkUntil(AreOn(FindThing(thing)), thing); }

bool Walker::CanReach(const std::string& thing) const {
    const QGM_CollisionBlock* const block = RoomNow()->m_collision.BlockFinder(thing.c_str());
    // Asks only about this moment and doesn't move him: behind a closed gate it is false, where Go
    // would wait. A missing thing is an answer here, not an error.
    if (!block) return false;
    const IsGoal isGoal = AreOn(*block);
    const WalkTile here = FootTile(*RoomNow()->m_player);
    return isGoal(here) || WalkMap(*RoomNow(), block).Find(here, isGoal).exists;
}

void Walker::GoBeside(const std::string& thing, const std::string& direction) {
    const Direction& way = FindDirection(direction);
    const WalkTile foot = FootTile(FindThing(thing));
    // Counted once, from where the thing stands now: east of a thing at 4, 0, 7 is 5, 0, 7.
    const WalkTile goal{foot.x + way.x, foot.y, foot.z + way.z};
    WalkUntil([=](WalkTile tile) { return tile == goal; }, "the " + direction + " of " + thing);
}

void Walker::GoTo(int x, int z) {
    // The height is left open, so any floor above that tile will do.
    WalkUntil([=](WalkTile tile) { return tile.x == x && tile.z == z; },
              std::to_string(x) + ", " + std::to_string(z));
}

// By something that moves: from beside one of its stops, when it comes.
void Walker::Ride(const std::string& name) {
    const QGM_CollisionBlock& lift = FindThing(name);
    const float half = lift.m_halfSize.y;
    // A lift that runs by itself may leave while he boards it, so below he has to stand right
    // beside it and choose his moment. One that waits for him needs no such care.
    const bool runs = RunsByItself(lift);
    const int lives = g_gameData.m_lives;
    WalkUntil(
        [&](WalkTile tile) {
            for (const QGM_Waypoint& stop : lift.m_waypoints) {
                // The distance from the lift's edge, negative within its width. For a lift that
                // reaches one tile from its middle, a tile 1.5 to the east has x = 0.5 and z = -1
                // and is beside it. At 1.5 both ways it lies across the corner, which will do only
                // if the lift doesn't run by itself.
                const float x = std::abs(Middle(tile.x) - stop.position.x) - lift.m_halfSize.x;
                const float z = std::abs(Middle(tile.z) - stop.position.z) - lift.m_halfSize.z;
                const bool isBeside = std::max(x, z) < kTile && (!runs || std::min(x, z) < 0);
                if (isBeside && tile.y == TileAt(stop.position.y + half + kTile / 10)) return true;
            }
            return false;
        },
        "a stop of " + name);
    // The last lift takes him along at its edge, to a scene or a battle.
    for (const int end = m_picture + kPatience; RoomNow() && !AreOn(lift)(FootTile(*RoomNow()->m_player));) {
        if (m_picture > end) throw std::runtime_error(name + " doesn't come");
        const WalkTile here = FootTile(*RoomNow()->m_player);
        const WalkMap::Way way = WalkMap(*RoomNow()).Find(here, AreOn(lift));
        // He doesn't run after it, and lets it go when it is about to leave.
        const bool stands = AreOn(lift)(way.next) && !lift.m_moving && lift.m_waitTime > kBoarding;
        // A lift that is called may need several steps to get onto. One that runs is boarded only
        // when the very next tile is on it.
        if (CanWalkNow() && way.exists && (!runs || stands))
            TakeStep(here, way);
        else
            Rest();
        if (g_gameData.m_lives < lives) throw std::runtime_error("a life was lost on the way to " + name);
    }
    // Taken once he is aboard, so that the stop where he got on isn't taken for the next one: it
    // has to be more than half a tile away from here.
    const _TBVector3 start = PlaceOf(lift);
    for (const int end = m_picture + kPatience; m_picture < end && !IsInBattle(); Rest()) {
        if (g_gameData.m_lives < lives) throw std::runtime_error("a life was lost on " + name);
        for (const QGM_Waypoint& stop : lift.m_waypoints)
            if (PlaceOf(lift) == stop.position && bLength(stop.position - start) > kTile / 2) return;
    }
    if (!IsInBattle()) throw std::runtime_error(name + " takes him nowhere");
}

// ---- What he does

void Walker::Push(const std::string& name, const std::string& direction, int times) {
    const Direction& way = FindDirection(direction);
    // East is 1, so this is 3, west; for west it is 5 % 4 = 1, east. He pushes a thing east from
    // its west side.
    const Direction& opposite = kDirections[(&way - kDirections + 2) % 4];
    const QGM_CollisionBlock& block = FindThing(name);
    for (int i = 0; i < times; ++i) {
        GoBeside(name, opposite.name);
        // Measured anew for each push, as the thing has moved on since the last one.
        const _TBVector3 before = PlaceOf(block);
        const QGM_PlayerBlock& player = *RoomNow()->m_player;
        // Standing behind it isn't enough: b does something to whatever he faces, so the target
        // and the side have to be right before he presses.
        const auto isReady = [&] {
            return player.m_target == &block && player.m_facingFace == way.face &&
                   player.m_action != QGM_PLAYER_PUSHFAIL && player.m_action != QGM_PLAYER_NOACTION;
        };
        const auto hasMoved = [&] { return bLength(PlaceOf(block) - before) > kTile / 2; };
        // Half a tile shows that it has moved, but he also waits until both are at rest. A trolley
        // that still slides would make the next push start from the wrong tile. Until he is ready
        // he leans on it gently, which turns him, and then presses b in every other picture.
        for (const int end = m_picture + kPushPatience; !hasMoved() || player.m_busy || block.m_moving;) {
            if (m_picture > end) throw std::runtime_error(name + " can't be pushed " + direction);
            if (!CanWalkNow())
                ReadOn();
            else if (player.m_busy || hasMoved())
                Picture();
            else
                Picture(!isReady() ? StickTowards(before.x, before.z, 0.4f) : m_picture % 2 ? "b" : "");
        }
    }
}

void Walker::Press(const std::string& button) {
    Picture(button);
    // The long release keeps two presses of the same button apart and gives a page time to open.
    for (int i = 0; i < kAfterPress; ++i) Picture();
}

void Walker::Stomp() {
    // b has to come while he is in the air, so the pictures in between are counted out and not
    // left to Rest.
    constexpr int kHighest = 20;  // pictures until the top of his jump
    Picture("a");
    for (int i = 0; i < kHighest; ++i) Picture();
    Picture("b");
    Wait(1.5f);
}

void Walker::Talk(const std::string& name) {
    const QGM_CollisionBlock& person = FindThing(name);
    const WalkTile foot = FootTile(person);
    WalkUntil(
        [=](WalkTile tile) {
            // A sum of 1 leaves out the corners, from where he wouldn't face the person.
            return tile.y == foot.y && std::abs(tile.x - foot.x) + std::abs(tile.z - foot.z) == 1;
        },
        name);
    const QGM_PlayerBlock& player = *RoomNow()->m_player;
    // Only the beginning of the talk has a limit here, about two seconds. Reading to its end is
    // left to AwaitWalk.
    for (int i = 0; !player.m_talking; ++i) {
        if (i > 120) throw std::runtime_error(name + " has nothing to say");
        const bool faces = player.m_target == &person;
        Picture(faces ? i % 2 ? "b" : "" : StickTowards(PlaceOf(person).x, PlaceOf(person).z, 0.4f));
    }
    AwaitWalk();
}

void Walker::Leave(int room) {
    const QGM_CollisionBlock* door = nullptr;
    for (const auto& block : RoomNow()->m_collision.m_blocks)
        if (block->m_kind == QGM_BLOCK_EXIT && block->m_doorNumber == room) door = block.get();
    if (!door) throw std::runtime_error("there is no such door");
    if (door->m_locked) throw std::runtime_error("the door is locked");
    // Remembered before he sets out, as WalkUntil may already take him through the door. Then the
    // loop below has nothing to do and doesn't touch the door of the old room.
    const int before = g_gameData.m_room;
    WalkUntil(AreOn(*door), "the door", door);
    for (int i = 0; g_gameData.m_room == before; ++i) {
        if (i > 300) throw std::runtime_error("the door leads nowhere");
        Picture(CanWalkNow() ? StickTowards(PlaceOf(*door).x, PlaceOf(*door).z) : "");
    }
    if (g_gameData.m_room != room) throw std::runtime_error("the door leads elsewhere");
    AwaitWalk();
}

void Walker::Wait(float seconds) {
    // 1.5 seconds are 90 turns. Rest also reads what comes up meanwhile, so a scene doesn't stop
    // him.
    for (int i = 0; i < int(seconds * kPicturesASecond); ++i) Rest();
}

// ---- Games on the card

// The card is read first.
void Walker::AwaitMenu() {
    Confirm([] { return IsHead("Front End") && !g_loadingScreen->IsActive(); });
}

void Walker::StartStory() {
    AwaitMenu();
    // Read before the buttons, while g_gameData still holds what the caller asked for.
    const int hero = g_gameData.m_character;
    for (const char* button : {"a", "left", "a"}) Press(button);  // story mode, new game
    if (hero == QGM_CHAR_LORNA) Press("right");
    Press("a");
    for (const int end = m_picture + kPatience; IsHead("Front End"); Picture())
        if (m_picture > end) throw std::runtime_error("the menu doesn't begin a story");
    AwaitWalk();
}

void Walker::LoadGame() {
    AwaitMenu();
    for (const char* button : {"a", "right", "a"}) Press(button);
    // A room that is ready is the sign that the card is done. He may still be unable to walk then,
    // as while it fades in.
    Confirm([] { return RoomNow() != nullptr; });
    AwaitWalk();
}

void Walker::SaveGame() {
    for (const char* button : {"start", "down", "a"}) Press(button);
    Confirm([] { return RoomNow() != nullptr; });
}

// Says yes to all that the card asks.
void Walker::Confirm(const std::function<bool()>& isDone) {
    // Asked before each press, so that no press is left over for what comes next. One takes 46
    // pictures, so there are about 78 of them before he gives up.
    for (const int end = m_picture + kPatience; !isDone(); Press("a"))
        if (m_picture > end) throw std::runtime_error("the card takes too long");
}

// ---- Nonsense, and a new start

// Z counts only while he stands and nobody speaks.
void Walker::BeginAnew() {
    for (const int end = m_picture + kPatience; m_picture < end;) {
        AwaitWalk();
        if (IsHead("Battle")) Fight(false);  // he has just met somebody
        Press("z");
        // The question may not have come, because he was in the air or somebody began to speak.
        // Then it all starts over until the time is up.
        if (!RoomNow() || !RoomNow()->m_player->m_restartPromptOpen) continue;
        Press("a");
        return AwaitWalk();
    }
    throw std::runtime_error("the room can't be restarted " + Where());
}

void Walker::PlayAbout(std::mt19937& random, float seconds) {
    // What stands here more often is chosen more often: b three times in eight, x once. The random
    // numbers come from the caller, so the same seed makes the same choices.
    constexpr const char* kButtons[] = {"", "", "a", "a", "b", "b", "b", "x"};
    constexpr int kBetween = 15, kHeld = 2;
    for (const int end = m_picture + int(seconds * kPicturesASecond); m_picture < end;) {
        if (IsHead("Front End")) return;
        if (IsHead("Battle")) Fight(random() % 2);
        if (!CanWalkNow()) {
            ReadOn();
            continue;
        }
        // Towards something, or anywhere.
        const auto& blocks = RoomNow()->m_collision.m_blocks;
        // A copy of the place, so the thing may vanish while he walks there. Half of the time it
        // gives way to a point from 0 to 7999 both ways.
        _TBVector3 goal = PlaceOf(*blocks[random() % blocks.size()]);
        if (random() % 2) goal = {float(random() % 8000), 0, float(random() % 8000)};
        const char* button = kButtons[random() % std::size(kButtons)];
        // At most 89 pictures, and perhaps none; then another goal is drawn. The button is down in
        // 2 of 15.
        for (int i = int(random() % 90); i > 0 && CanWalkNow(); --i)
            Picture(StickTowards(goal.x, goal.z) + (i % kBetween < kHeld ? button : ""));
    }
}
