/*
 * Finds what would go wrong in a room's script: too many sections, names and numbers used twice,
 * things in walls or in each other, switches without a target and bad places to begin again.
 * CheckRoom goes through one script in order, and its checker remembers the names, numbers and
 * occupied tiles met so far, so each section is compared with those before it. Mistakes are
 * collected instead of ending the search. CheckDoors looks at several rooms together, since an
 * exit in one needs an entrance in the other.
 */
#include "rooms/roomChecks.h"

#include <algorithm>
#include <cmath>

#include "packing/sources.h"
#include "rooms/scriptTable.h"

// All tiles that a block touches on its round, not only those at its waypoints. Without waypoints
// there are none.
std::set<Tile> TilesOnWay(const ScriptSection& block) {
    constexpr int kSteps = 4;  // for each tile of the way
    std::set<Tile> tiles;
    const std::vector<Tile> way = block.Way();
    const Tile size = block.Size();
    for (size_t i = 0; i < way.size(); ++i) {
        // The last waypoint leads back to the first, as the way is a closed round.
        const Tile &from = way[i], &to = way[(i + 1) % way.size()];
        // At least 1, or a block with a single waypoint would divide by zero below.
        const int distance =
            std::max({std::abs(to.x - from.x), std::abs(to.y - from.y), std::abs(to.z - from.z), 1});
        for (int step = 0; step <= distance * kSteps; ++step) {
            const float part = float(step) / float(distance * kSteps);
            // Gives each tile that the block touches along one axis. From 2 to 3 with length 1, a
            // quarter of the way is 2.25, which touches 2 and 3; at the start it is exactly 2 and
            // touches 2 alone.
            const auto along = [&](int a, int b, int length, const auto& add) {
                const float low = std::lerp(float(a), float(b), part);
                for (int tile = int(std::floor(low)); float(tile) < low + float(length); ++tile) add(tile);
            };
            along(from.x, to.x, size.x, [&](int x) {
                along(from.y, to.y, size.y, [&](int y) {
                    along(from.z, to.z, size.z, [&](int z) { tiles.insert({x, y, z}); });
                });
            });
        }
    }
    return tiles;
}

namespace {

constexpr size_t kSwitches = 20, kWaypoints = 30, kAnimations = 6;  // of a block
constexpr int kWaters = 5;
constexpr int kBits = 32;            // of a room, for what happens once
constexpr int kRobotParts = 5;       // of a district
constexpr int kOnlyAfterLoss = -24;  // the number of a RESPAWN that the player doesn't take by walking there

class RoomChecker {
  public:
    RoomChecker(const Room& room, const std::vector<ScriptSection>& script, Mistakes& mistakes)
        : m_room(room), m_tiles(room.tiles), m_script(script), m_mistakes(mistakes) {}

    void Check() {
        if (!Has("PLAYER")) m_mistakes.Add(m_script.front().place, "the room has no PLAYER");
        CheckNumbers();
        for (const ScriptSection& section : m_script) {
            if (section.place.empty()) continue;  // the writer's own
            // Each section has its own Try, so one that can't be read through doesn't keep the
            // others from being checked.
            m_mistakes.Try(section.place, [&] {
                CheckTwins(section);
                // Must come before CheckRespawn, which looks into m_stands. That holds only
                // sections up to this one, so the order of the script matters there.
                CheckPlace(section);
                if (section.keyword == "BLOCK") CheckBlock(section);
                if (section.keyword == "DIALOGAREA") CheckDialog(section);
                if (section.keyword == "RESPAWN") CheckRespawn(section);
                if (section.keyword == "EXPLORECAMERA") CheckCamera(section);
            });
        }
    }

  private:
    // What a finished room has no more may still be named in it.
    bool Has(const std::string& keyword, const std::string& name = "") const {
        // Looks in the script of the room as it begins, even while the completed one is checked.
        // Without a name, any section of that keyword will do.
        return std::ranges::any_of(m_room.script, [&](const ScriptSection& section) {
            return section.keyword == keyword && (name.empty() || section.name == name);
        });
    }
    void Add(const ScriptSection& section, const std::string& text) {
        m_mistakes.Add(section.place, section.keyword + " \"" + section.name + "\" " + text);
    }

    // ---- Tables of the game

    void CheckNumbers() {
        std::map<std::string, int> counts;
        int waters = 0;
        for (const ScriptSection& section : m_script) {
            const SectionRow& row = *FindSection(section.keyword);
            // Values keep their quotation marks, so the opening one belongs to the comparison.
            waters += section.keyword == "EFFECT" && section.Value("EFFECTNAME").starts_with("\"water");
            // Reported once, at the first section too many: with 3 allowed, the fourth is named
            // and the fifth isn't.
            if (++counts[section.keyword] == row.most + 1)
                m_mistakes.Add(section.place,
                               "a room has " + std::to_string(row.most) + ' ' + section.keyword + " at most");
        }
        if (waters > kWaters)
            m_mistakes.Add(m_script.front().place,
                           "a room has " + std::to_string(kWaters) + " rectangles of water at most");
    }

    void CheckTwins(const ScriptSection& section) {
        // The game looks for all that moves or is met among the blocks.
        const bool isBlock = FindSection(section.keyword)->Find("WAYPOINTS") && section.keyword != "ACTOR";
        if (!m_names.insert({isBlock ? "BLOCK" : section.keyword, section.name}).second)
            Add(section, "has the name of another one");
        const bool isPart = section.Value("COLLECTIBLETYPE") == "ROBOTPART";
        const struct {
            // USESWITCHONCE and RESPAWNNO run from 0 to 31. A COLLECTIBLENO runs from 1 to 32, or
            // from 0 to 4 for a part of a robot.
            const char* field;
            int first = 0, count = kBits;
        } numbers[] = {{"USESWITCHONCE"}, {"COLLECTIBLENO", !isPart, isPart ? kRobotParts : kBits}, {"RESPAWNNO"}};
        for (const auto& [field, first, count] : numbers) {
            const std::string value = section.Value(field);
            if (value.empty()) continue;
            const int number = ToWholeNumber(value);
            // Skipped before the comparison with others, so any number of areas may share this
            // value.
            if (number == kOnlyAfterLoss && std::string_view(field) == "RESPAWNNO") continue;
            if (number < first || number >= first + count)
                Add(section, std::string("has a ") + field + " that is not " + std::to_string(first) + " to " +
                                 std::to_string(first + count - 1));
            // Parts of robots are numbered over a district, so their numbers aren't held against
            // others in the room.
            if (!isPart && !m_numbers.insert({field, number}).second)
                Add(section, std::string("has the ") + field + " of another one");
        }
    }

    // ---- Places

    // What stands there when the room begins.
    static std::set<Tile> TilesAtStart(const ScriptSection& section) {
        std::set<Tile> tiles;
        const std::vector<Tile> way = section.Way();
        if (way.empty()) return tiles;
        // Only a BLOCK counts with its whole size; everything else takes up one tile.
        const Tile size = section.keyword == "BLOCK" ? section.Size() : Tile{1, 1, 1};
        for (int x = 0; x < size.x; ++x)
            for (int y = 0; y < size.y; ++y)
                for (int z = 0; z < size.z; ++z) tiles.insert({way[0].x + x, way[0].y + y, way[0].z + z});
        return tiles;
    }

    // Things that take up no room: they may stand in walls or in others, and nothing is compared
    // with them. Hazards and water count as such only while they have fewer than two waypoints;
    // once they move, they are checked like the rest.
    static bool IsGhost(const ScriptSection& section) {
        const std::string type = section.Value("COLLISIONTYPE"), kind = section.Value("BLOCKTYPE");
        return type == "COLNONE" || type == "3" || section.Find("BUTTERFLY") ||
               ((kind == "HAZARD" || kind == "WATER") && section.Way().size() < 2);
    }

    void CheckPlace(const ScriptSection& section) {
        if (section.keyword == "ACTOR" || IsGhost(section)) return;
        const SectionRow& row = *FindSection(section.keyword);
        // Asked only where the table knows WAYPOINTS, as other sections have no place of this kind
        // to miss.
        if (row.Find("WAYPOINTS") && section.Way().empty())
            return Add(section, "stands nowhere: it needs \"at\" or WAYPOINTS");
        const bool isDoor = section.keyword == "DOOR";
        for (const Tile& tile : TilesAtStart(section)) {
            if (m_tiles.IsSolid(tile)) return Add(section, "stands in a wall or in the ground");
            // A door mustn't be in a wall, but it is never noted as standing there, so others may
            // share its tile.
            if (isDoor) continue;
            // The first one to stand on a tile keeps it, and its name goes into the mistake of the
            // second. Returning at once leaves one mistake for each section and not one for each
            // tile.
            const auto [other, isNew] = m_stands.emplace(tile, section.name);
            if (!isNew) return Add(section, "stands where \"" + other->second + "\" does");
        }
        if (section.keyword != "BLOCK") return;
        // Compared with walls and ground alone: the ways of two blocks may cross.
        for (const Tile& tile : TilesOnWay(section))
            if (m_tiles.IsSolid(tile)) return Add(section, "runs into a wall or the ground on its way");
    }

    // ---- Blocks

    void CheckBlock(const ScriptSection& block) {
        std::vector<const ScriptField*> switches;
        size_t animations = 0;
        for (const ScriptField& field : block.fields) {
            // USESWITCHONCE doesn't end in SWITCH and so isn't counted.
            if (field.keyword.ends_with("SWITCH")) switches.push_back(&field);
            animations += field.keyword.starts_with("ANIMQUEUE");
        }
        const struct {
            const char* what;
            size_t count, most;
        } limits[] = {{"switches", switches.size(), kSwitches},
                      {"waypoints", block.Way().size(), kWaypoints},
                      {"animations", animations, kAnimations}};
        // The limits themselves are allowed: 20 switches pass, 21 don't.
        for (const auto& [what, count, most] : limits)
            if (count > most) Add(block, "has more than " + std::to_string(most) + ' ' + what);
        if (block.Find("FRONT") && block.Value("TOP") == block.Value("FRONT"))
            Add(block, "has one colour on top and in front");
        for (const ScriptField* field : switches) CheckSwitch(block, *field);
    }

    void CheckSwitch(const ScriptSection& block, const ScriptField& field) {
        // The second value is the action and the fourth its target in quotation marks; at() throws
        // if a line is too short for them.
        const ActionRow* const action = FindAction(field.values.at(1));
        if (!action) return m_mistakes.Add(field.place, "the action " + field.values[1] + " does nothing");
        const std::string target = Unquoted(field.values.at(3));
        // Indexed by the target of an action, so its order must follow the TARGET_ values, and a
        // new one needs an entry here. Null means that no section is looked for.
        constexpr const char* kTargets[] = {nullptr, "BLOCK",  "DOOR",       nullptr,
                                            nullptr, "EFFECT", "CAMERACASE", "DIALOGAREA"};
        const char* const keyword = kTargets[action->target];
        // Noted before the lookup, so the name is passed on even if the target turns out to be
        // missing.
        if (action->target == TARGET_SOUND || action->target == TARGET_EFFECT) NoteName({target, field.place});
        if (keyword && !Has(keyword, target))
            m_mistakes.Add(field.place, std::string(action->word) + " has no target: there is no " + keyword +
                                            " \"" + target + '"');
        if (block.Find("USESWITCHONCE") && !action->lasts)
            m_mistakes.Add(field.place,
                           "with USESWITCHONCE the puzzle can't be solved again once the room begins anew: " +
                               std::string(action->word) + " is undone then, but the switch stays dead");
    }

    void CheckDialog(const ScriptSection& dialog) {
        const std::string camera = dialog.Value("HELPERCAMERA");
        // A dialog without HELPERCAMERA is fine; only a camera that is named must exist.
        if (!camera.empty() && !Has("CAMERACASE", Unquoted(camera)))
            Add(dialog, "has no camera: there is no CAMERACASE " + camera);
    }

    // Arrow keys lead along the grid, to the side that is nearest to where the camera looks.
    void CheckCamera(const ScriptSection& camera) {
        constexpr float kMostDegrees = 45;
        const std::pair<const char*, size_t> swings[] = {
            {"MIN_SWING", 0}, {"MAX_SWING", 0}, {"MINCAMANGLE", 2}, {"MAXCAMANGLE", 2}};
        // The limit is refused in both directions: 44 and -44 pass, 45 and -45 don't.
        for (const auto& [field, number] : swings)
            if (std::abs(camera.Number(field, 0, number)) >= kMostDegrees)
                Add(camera, std::string("has a ") + field + " of 45 degrees or more");
    }

    // The player begins again in the middle of the area that he was in last.
    void CheckRespawn(const ScriptSection& area) {
        if (!area.Find("POSITION")) return Add(area, "needs \"at\" or a POSITION");
        // Doesn't return, since a low area still has a middle that can be checked.
        if (area.Number("BLOCKSIZE", 1, 1) < 2) Add(area, "is too low for the player: give it BLOCKSIZE 3 2 3");
        const auto middle = [&](size_t axis) {
            // Half of what the area has beyond its first tile, but nothing upwards, as the player
            // stands at the bottom. An area 3 wide whose POSITION lies at tile 4 has its middle at
            // 4 + (3 - 1) / 2 = 5.
            const float aside = axis == 1 ? 0 : (area.Number("BLOCKSIZE", 1, axis) - 1) / 2;
            return int(std::floor(area.Number("POSITION", 0, axis) / kTileSize + aside));
        };
        const Tile tile = {middle(0), middle(1), middle(2)};
        if (m_tiles.IsSolid(tile)) return Add(area, "has its middle in a wall");
        // The first one is the player. Switches, lifts and the like are sunk into the floor.
        for (const Tile& taken : {tile, Tile{tile.x, tile.y - 1, tile.z}}) {
            const auto other = m_stands.find(taken);
            if (other != m_stands.end() && other->second != m_script.front().name)
                return Add(area, "has its middle where \"" + other->second + "\" stands");
        }
        // Goes through the whole script and not m_stands, which holds no hazard that stays in
        // place and nothing of the ways of those that move.
        for (const ScriptSection& danger : m_script)
            if (danger.Value("BLOCKTYPE") == "HAZARD" && IsBeside(tile, TilesOnWay(danger)))
                return Add(area, "has its middle beside \"" + danger.name + "\", which hurts");
    }

    static bool IsBeside(const Tile& tile, const std::set<Tile>& others) {
        // The tile itself and its four neighbours at the same height. For {5, 1, 5} a hazard at
        // {6, 1, 5} is beside it and one at {6, 1, 6} isn't.
        return std::ranges::any_of(others, [&](const Tile& other) {
            return other.y == tile.y && std::abs(other.x - tile.x) + std::abs(other.z - tile.z) <= 1;
        });
    }

    const Room& m_room;
    const TileMap& m_tiles;
    // Either the script at the beginning or the completed one; the first section is taken to be
    // the player.
    const std::vector<ScriptSection>& m_script;
    Mistakes& m_mistakes;
    // Keyword and name, with BLOCK as the keyword for all that share its names.
    std::set<std::pair<std::string, std::string>> m_names;
    std::set<std::pair<std::string, int>> m_numbers;
    // The name of what stands on each tile, without doors and ghosts.
    std::map<Tile, std::string> m_stands;
};

}  // namespace

void CheckRoom(const Room& room, const std::vector<ScriptSection>& script, Mistakes& mistakes) {
    RoomChecker(room, script, mistakes).Check();
}

// ---- Doors

void CheckDoors(const std::map<std::string, const Room*>& rooms, Mistakes& mistakes) {
    const auto has = [](const Room& room, const char* field, const std::string& other) {
        return std::ranges::any_of(room.script, [&](const ScriptSection& door) {
            return door.keyword == "DOOR" && door.Value(field) == other;
        });
    };
    // Names in `rooms` must be spelt just like the values of ENTRANCE and EXIT, since the two are
    // compared as they are.
    for (const auto& [name, room] : rooms) {
        std::map<std::string, Tile> entrances;
        for (const ScriptSection& door : room->script) {
            if (door.keyword != "DOOR") continue;
            const std::string from = door.Value("ENTRANCE"), to = door.Value("EXIT");
            // Both given or both missing. Past this point exactly one is set, so from + to is
            // simply the name of the other room.
            if (from.empty() == to.empty()) {
                mistakes.Add(door.place, "a DOOR is an ENTRANCE from a room or an EXIT to one");
                continue;
            }
            // Counts on each door having a place, as at() throws out of this function without one.
            if (!from.empty() && !entrances.emplace(from, door.Way().at(0)).second)
                mistakes.Add(door.place,
                             "there is an ENTRANCE from " + from + " already: each pair of rooms has one");
            const auto other = rooms.find(from + to);
            // An EXIT needs an ENTRANCE on the other side and the other way round. Rooms that
            // aren't in `rooms` can't be asked and are passed over.
            if (other != rooms.end() && !has(*other->second, from.empty() ? "ENTRANCE" : "EXIT", name))
                mistakes.Add(door.place,
                             from + to + " has no " + (from.empty() ? "ENTRANCE from " : "EXIT to ") + name);
        }
        // A second round, since an exit may come before the entrance whose tile it shares.
        for (const ScriptSection& door : room->script)
            for (const auto& [from, tile] : entrances)
                if (door.Find("EXIT") && door.Way().at(0) == tile)
                    mistakes.Add(door.place, "who comes from " + from +
                                                 " leaves at once: an entrance lies a tile before the exit");
    }
}
