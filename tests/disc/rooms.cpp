/*
 * Builds rooms from text and checks the mistakes reported, the solid tiles, the scripts written
 * for the game and the mesh of the ground. The fixture supplies the kits and a model, and each
 * test writes the room itself. Mistake sends an altered kRoom through MakeRooms and returns the
 * message, while the other tests call ReadRoom and look at the Room it fills. In a map the bottom
 * row has the lowest z and the first column the lowest x, so with x=2 z=3 the P of kRoom is at x=3
 * z=4.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "rooms/ground.h"
#include "rooms/room.h"
#include "rooms/roomFiles.h"
#include "temporaryFolder.h"

// Nine tiles of ground between walls, a crate, a switch in the floor, and a door to the garden.
constexpr char kRoom[] =
    "tiles\n"
    "    .  floor\n"
    "    W  wall\n"
    "map x=2 z=3\n"
    "    WWuW\n"
    "    W.vW\n"
    "    WabW\n"
    "    WP.W\n"
    "    WWWW\n"
    "script\n"
    "    PLAYER \"Player\" { at P }\n"
    "    BLOCK \"crate\" { like crate at a }\n"
    "    BLOCK \"plate\" { like plate at b  # opens the door\n"
    "        NEWSWITCH STAND_ON TOGGLEEXIT OP_BLOCK \"out\" ACTIVE_ANY 0 0 0 }\n"
    "    DOOR \"in\" { at v ENTRANCE halden_garden }\n"
    "    DOOR \"out\" { LOCKED 1 EXIT halden_garden at u }\n";

class Rooms : public testing::Test {
  protected:
    // Lays out the folder that MakeRooms reads. kRoom names no kit, yet it takes its tiles from
    // residential.txt and its kinds from shared.txt. The box is 250 wide, which is the size of one
    // tile.
    Rooms() {
        m_folder.Write("palette.txt", "");
        m_folder.Write("packages/none.txt", "");
        m_folder.Write("texts/keys.txt", "");
        m_folder.Write("rooms/models/box.txt", "node box\n    box 250\n");
        m_folder.Write("rooms/kits/shared.txt",
                       "kinds\n"
                       "    crate { MESH \"box.obe\" MOVETYPE MOVABLE }\n"
                       "    sunk plate { MESH \"box.obe\" GRAVITY 0 }\n"
                       "    closed gate { MESH \"box.obe\" }\n"
                       "pictures\n"
                       "    grey.bmp  rgb565 8x8 fill:808080\n");
        m_folder.Write("rooms/kits/residential.txt",
                       "tiles\n"
                       "    floor  top=grey.bmp\n"
                       "    wall   top=grey.bmp up=1 closed\n");
    }

    // What is wrong when a line of the room reads otherwise, or more lines follow it.
    std::string Mistake(const std::string& line, const std::string& instead) {
        // Starts from a fresh kRoom each time, so changes don't add up. Only the first place where
        // the line occurs is replaced, so it must be long enough to hit the right one. A line that
        // doesn't occur makes replace throw std::out_of_range, which is not caught here. An empty
        // line and an empty replacement leave the room as it is.
        std::string text = kRoom;
        text.replace(text.find(line), line.size(), instead);
        m_folder.Write("rooms/halden_garage.txt", text);
        try {
            MakeRooms(m_folder.Path(), m_folder / "disc", m_folder / "results");
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        return "";
    }

    const TemporaryFolder m_folder;
};

TEST_F(Rooms, SayWhatIsWrongAndWhere) {
    // The unchanged room must pass first, or a message below could come from something other than
    // the change. It also shows that a door may lead to halden_garden while that room has no file.
    ASSERT_EQ(Mistake("", ""), "");
    const std::string player = "    PLAYER \"Player\" { at P }\n", crate = "{ like crate at a }";
    const struct {
        // Places are worked out from the map. With x=30 its four columns would end at 34, beyond
        // 32. The crate's a is at x=3 z=5, so @a-1,0,0 is the wall at x=2, and the way to @a+0,0,3
        // meets the wall at z=7.
        const char *line, *instead, *error;
    } cases[] = {
        {"W  wall", "W  wal", "halden_garage.txt:3: there is no tile 'wal'"},
        {"W  wall", "W  wall floor=gras",
         "halden_garage.txt:3: 'gras' is no floor: they are CONCRETE, CARPET, SAND, METAL, WOOD, TILE, GRASS, "
         "DIRT"},
        {"W  wall", "W  wall up=2",
         "halden_garage.txt:9: 'wall' at x=3 hides the player at x=3 y=1 z=4 from the camera in the south\n"
         "halden_garage.txt:8: 'wall' at x=2 hides the player in the west of x=3 y=1 z=5 from the camera in the "
         "south\n"
         "halden_garage.txt:7: 'wall' at x=2 hides the player in the west of x=3 y=1 z=6 from the camera in the "
         "south"},
        {"script", "scenery\n    box 250,800,250 808080 at=625,650,1125\nscript",
         "halden_garage.txt:7: the scenery hides the player in the west of x=3 y=1 z=5 from the camera in the "
         "south\n"
         "halden_garage.txt:6: the scenery hides the player at x=3 y=1 z=6 from the camera in the south"},
        {"{ at P }", "{ at P }\n    EXPLORECAMERA \"far\" { CAM_WEST 12 CAM_OVERTOP 9 }",
         "halden_garage.txt:8: the edge of the picture hides the player at x=3 y=1 z=4 from the camera in the "
         "south\n"
         "halden_garage.txt:7: the edge of the picture hides the player at x=3 y=1 z=5 from the camera in the "
         "south\n"
         "halden_garage.txt:6: the edge of the picture hides the player at x=3 y=1 z=6 from the camera in the "
         "south\n"
         "halden_garage.txt:5: the edge of the picture hides the player at x=4 y=1 z=7 from the camera in the "
         "south"},
        {"{ at P }", "{ at P }\n    EXPLORECAMERA \"aside\" { MIN_SWING 45 MAX_SWING 9 }",
         "halden_garage.txt:12: EXPLORECAMERA \"aside\" has a MIN_SWING of 45 degrees or more"},
        {"W  wall", "W  wall top=brick.bmp",
         "halden_garage.txt:3: neither the room nor its kits have a picture 'brick.bmp'"},
        {"W  wall", "W  wall hight=3", "halden_garage.txt:3: 'hight' means nothing here"},
        {"map x=2", "map x=30", "halden_garage.txt:4: the map reaches out of the room's 32 x 32 tiles"},
        {"script", "skript", "halden_garage.txt:10: there is no section 'skript'"},
        {"{ at P }", "{ at p }", "halden_garage.txt:11: the map has no place 'p'"},
        {"{ at P }", "{ at P", "halden_garage.txt:12: a } is missing before this {"},
        {"{ like crate at a }", "{ like create at a }", "halden_garage.txt:12: there is no kind 'create'"},
        {"{ like crate at a }", "{ like crate }",
         "halden_garage.txt:12: BLOCK \"crate\" stands nowhere: it needs \"at\" or WAYPOINTS"},
        {"{ like crate at a }", "{ like crate at a COLOUR 3 }",
         "halden_garage.txt:12: a BLOCK has no 'COLOUR', or 'WAYPOINTS' has too many values"},
        {"{ like crate at a }", "{ like crate at a MOVETYPE MOVABEL }",
         "halden_garage.txt:12: 'MOVABEL' is none of NONE, MOVABLE, ROLLABLE, SLIDING"},
        {"{ like crate at a }", "{ like crate at a BLOCKSIZE 1 1 }",
         "halden_garage.txt:12: 'BLOCKSIZE' needs more values"},
        {"{ like crate at a }", "{ like crate at a SPEED fast }", "halden_garage.txt:12: 'fast' is no number"},
        {"{ like crate at a }", "{ like crate at a MESH \"tree.obe\" }",
         "halden_garage.txt:12: there is no rooms/models/tree.txt for 'tree.obe'"},
        {"{ like crate at a }", "{ like crate WAYPOINTS 1 @W 0 }",
         "halden_garage.txt:12: the map has several tiles 'W', so '@W' could be any"},
        {"{ like crate at a }", "{ like crate WAYPOINTS 1 @a-1,0,0 0 }",
         "halden_garage.txt:12: BLOCK \"crate\" stands in a wall or in the ground"},
        {"{ like crate at a }", "{ like crate WAYPOINTS 2 @a 0 @a+0,0,3 0 }",
         "halden_garage.txt:12: BLOCK \"crate\" runs into a wall or the ground on its way"},
        {"{ like crate at a }", "{ like crate at P }",
         "halden_garage.txt:12: BLOCK \"crate\" stands where \"Player\" does"},
        {"\"plate\"", "\"crate\"", "halden_garage.txt:13: BLOCK \"crate\" has the name of another one"},
        {"\"out\" ACTIVE", "\"oat\" ACTIVE",
         "halden_garage.txt:14: TOGGLEEXIT has no target: there is no DOOR \"oat\""},
        {"ACTIVE_ANY 0 0 0 }", "ACTIVE_ANY 0 0 0 USESWITCHONCE 1 }",
         "halden_garage.txt:14: with USESWITCHONCE the puzzle can't be solved again once the room begins anew: "
         "TOGGLEEXIT is undone then, but the switch stays dead"},
        {"TOGGLEEXIT OP_BLOCK \"out\" ACTIVE_ANY 0 0 0", "PLAYSOUND OP_BLOCK \"boo.wav\" ACTIVE_ANY 0 0 1",
         "halden_garage.txt:14: the disc has no 'boo.wav'"},
        {"{ at v ", "{ at u ",
         "halden_garage.txt:16: who comes from halden_garden leaves at once: an entrance lies a tile before the "
         "exit"},
        {"{ at v ENTRANCE halden_garden }", "{ at v }",
         "halden_garage.txt:15: a DOOR is an ENTRANCE from a room or an EXIT to one"},
        {"{ at P }", "{ at P }\n    RESPAWN \"start\" { BLOCKSIZE 2 1 1 at P }",
         "halden_garage.txt:12: RESPAWN \"start\" is too low for the player: give it BLOCKSIZE 3 2 3"},
        {"{ at P }", "{ at P }\n    RESPAWN \"start\" { BLOCKSIZE 1 2 1 at a }",
         "halden_garage.txt:12: RESPAWN \"start\" has its middle where \"crate\" stands"},
        {"{ at P }", "{ at P }\n    RESPAWN \"start\" { BLOCKSIZE 1 2 1 at b }",
         "halden_garage.txt:12: RESPAWN \"start\" has its middle where \"plate\" stands"},
        {"{ at P }", "{ at P }\n    COLLECTIBLE \"part\" { COLLECTIBLETYPE ROBOTPART COLLECTIBLENO 5 at b+0,1,0 }",
         "halden_garage.txt:12: COLLECTIBLE \"part\" has a COLLECTIBLENO that is not 0 to 4"},
        {"{ at P }", "{ at P }\n    PLAYER \"Twin\" { at b }", "halden_garage.txt:12: a room has 1 PLAYER at most"},
    };
    for (const auto& [line, instead, error] : cases) EXPECT_EQ(Mistake(line, instead), error) << instead;

    // All at once, and from one room to another.
    EXPECT_EQ(Mistake("{ at P }\n    BLOCK \"crate\" { like crate at a }",
                      "{ at p }\n    BLOCK \"crate\" { like crate at c }"),
              "halden_garage.txt:11: the map has no place 'p'\nhalden_garage.txt:12: the map has no place 'c'");
    // The garden now has a file, but no doors, so both doors of the garage lack their counterpart.
    // This has to come after the cases above, since the file stays in the folder and would add
    // these two mistakes to their messages.
    m_folder.Write("rooms/halden_garden.txt",
                   "tiles\n    .  floor\nmap\n    .P\nscript\n    PLAYER \"Player\" { at P }\n");
    EXPECT_EQ(Mistake("", ""),
              "halden_garage.txt:15: halden_garden has no EXIT to halden_garage\n"
              "halden_garage.txt:16: halden_garden has no ENTRANCE from halden_garage");
}

TEST_F(Rooms, BecomeTilesAndAScript) {
    // Once solved, the crate lies on the switch, the door is open, and the first hint is no longer given.
    m_folder.Write("rooms/halden_garage.txt",
                   std::string(kRoom) +
                       "    BLOCK \"gate\" { like gate WAYPOINTS 2 @P+1,0,0 0 @P+1,-1,0 0 }\n"
                       "    DIALOGAREA \"hint\" { at P RADIUS 500 }\n"
                       "    DIALOGAREA \"farewell\" { at v RADIUS 500 }\n"
                       "finished\n    BLOCK \"crate\" { like crate WAYPOINTS 1 @b 0 }\n"
                       "    BLOCK \"gate\" {}\n    BLOCK \"plate\" {}\n    DIALOGAREA \"hint\" {}\n"
                       "    DOOR \"out\" { EXIT halden_garden at u }\n");
    Room room;
    // Fills the tiles and two scripts: one for the room as it begins, one for the room once
    // solved.
    ReadRoom(m_folder / "rooms/halden_garage.txt", room);

    // Ground lies below y = 1. The switch is sunk into it, and nobody gets onto a wall, over a gate or out of the
    // map.
    const struct {
        // The plate is sunk, so its tile is open at y = 0, where the ground would otherwise be
        // solid. A wall has up=1 but still blocks at y = 9, as it is closed. Above the gate's
        // place y = 2 is free and y = 3 is not. x = 1 is outside the map and counts as solid.
        Tile tile;
        bool solid;
    } tiles[] = {{{3, 0, 4}, true}, {{3, 1, 4}, false}, {{4, 0, 5}, false}, {{4, 1, 5}, false}, {{2, 1, 4}, true},
                 {{2, 9, 4}, true}, {{1, 1, 4}, true},  {{4, 1, 7}, false}, {{4, 2, 4}, false}, {{4, 3, 4}, true}};
    for (const auto& [tile, solid] : tiles)
        EXPECT_EQ(room.tiles.IsSolid(tile), solid) << tile.x << ' ' << tile.y << ' ' << tile.z;

    // The player comes first, fields in the game's order, and comments are gone.
    const std::string script = WriteScript(room.script);
    // Places in the map have become numbers: P is the second column from x=2 and the second row
    // from the bottom at z=3, so it is at 3 1 4.
    EXPECT_TRUE(script.starts_with("PLAYER \"Player\" { WAYPOINTS 1 3 1 4 }\n"));
    // A kind's fields are written out in each thing that is like it, and a sunk one gets y = 0.
    // LOCKED comes after EXIT here although the room has it first.
    for (const char* section :
         {"BLOCK \"crate\" { MESH \"box.obe\" MOVETYPE MOVABLE WAYPOINTS 1 3 1 5 0 }\n",
          "BLOCK \"plate\" { MESH \"box.obe\" GRAVITY 0 WAYPOINTS 1 4 0 5 0 "
          "NEWSWITCH STAND_ON TOGGLEEXIT OP_BLOCK \"out\" ACTIVE_ANY 0 0 0 }\n",
          "DOOR \"out\" { WAYPOINTS 1 4 1 7 EXIT halden_garden LOCKED 1 }\n",
          "FLOOR \"concrete 1\" { BLOCKSIZE 3 32 4 POSITION 875 4000 1125 FLOORMATERIAL FLOOR_CONCRETE }\n"})
        EXPECT_NE(script.find(section), std::string::npos) << section << "in\n" << script;
    // What finished doesn't name, such as the farewell, stays as it was. An empty entry works
    // differently from thing to thing: the plate stays but loses its switch, the hint gets a
    // negative radius, and the gate is gone altogether. The door named anew has only the fields
    // given there, so LOCKED is gone.
    const std::string completed = WriteScript(room.completed);
    for (const char* section :
         {"BLOCK \"crate\" { MESH \"box.obe\" MOVETYPE MOVABLE WAYPOINTS 1 4 1 5 0 }\n",
          "DOOR \"out\" { WAYPOINTS 1 4 1 7 EXIT halden_garden }\n",
          "BLOCK \"plate\" { MESH \"box.obe\" GRAVITY 0 WAYPOINTS 1 4 0 5 0 }\n",
          "DIALOGAREA \"hint\" { POSITION 875 425 1125 RADIUS -10 }\nDIALOGAREA \"farewell\""})
        EXPECT_NE(completed.find(section), std::string::npos) << section << "in\n" << completed;
    for (const char* gone : {"1 3 1 5 0", "gate"})  // where the crate was
        EXPECT_EQ(completed.find(gone), std::string::npos) << gone;
}

// Neighbours share all their corners, or gaps would flicker between them.
TEST_F(Rooms, GroundHasNoGaps) {
    std::string map;
    for (int row = 0; row < 12; ++row) map += row < 3 ? "    .........ss\n" : "    ...........\n";
    // The map has 11 columns and 12 rows from x=1 z=1, so it spans 250 to 3000 in x and 250 to
    // 3250 in z. Two columns of the first three rows are one step higher, which adds upright faces
    // between the levels.
    m_folder.Write("rooms/halden_garage.txt", "tiles\n    .  floor\n    s  floor up=1\nmap x=1 z=1\n" + map +
                                                  "script\n    PLAYER \"Player\" { WAYPOINTS 1 1 1 1 }\n");
    Room room;
    ReadRoom(m_folder / "rooms/halden_garage.txt", room);
    Model model;
    model.nodes.push_back({"room", -1, {}});
    Ground ground(room.tiles);
    ground.AddTo(model.nodes[0]);
    // Counted before Join, which has to get by with fewer triangles for the same surface.
    size_t before = 0;
    for (const ModelPiece& piece : model.nodes[0].pieces) before += piece.solid.triangles.size();
    LightModel(model);
    ground.Join(model.nodes[0]);

    // Only the first piece is looked at, so the area below is right only if Join has put the whole
    // surface into it.
    const Solid& solid = model.nodes[0].pieces[0].solid;
    EXPECT_LT(solid.triangles.size(), before);
    std::map<std::array<int, 6>, int> sides;
    float top = 0;
    for (const auto& [a, b, c] : solid.triangles) {
        const Vector corners[] = {solid.points[a].position, solid.points[b].position, solid.points[c].position};
        const Vector normal = bCross(corners[1] - corners[0], corners[2] - corners[0]);
        // The y of the cross product is twice the triangle's area seen from above, so upright
        // faces add nothing and raised tiles count like the others. A single lost tile would take
        // 62500 from the sum.
        if (solid.points[a].normal.y > 0) top += normal.y / 2;
        // The corners must run round the way the normal points. A triangle without area gives 0
        // and fails as well.
        EXPECT_GT(bDot(normal, solid.points[a].normal), 0);
        for (int i = 0; i < 3; ++i) {
            const Vector &from = corners[i], &to = corners[(i + 1) % 3];
            const std::array<int, 6> side = {int(from.x), int(from.y), int(from.z),
                                             int(to.x),   int(to.y),   int(to.z)};
            // Each side adds 1 in its own direction and takes 1 from the reverse, so two
            // neighbours that share a side cancel out to 0. If a corner of one triangle lay in the
            // middle of another's side, the sides would differ and stay open, which is the gap
            // looked for.
            ++sides[side];
            --sides[{side[3], side[4], side[5], side[0], side[1], side[2]}];
        }
    }
    EXPECT_EQ(top, 11 * 12 * 250 * 250);
    for (const auto& [side, open] : sides) {
        // Both ends have to be on the same outer border. y is not asked for, since the border also
        // runs up and down where the raised tiles meet it.
        const auto isEdge = [&](int axis, int low, int high) {
            return side[axis] == side[axis + 3] && (side[axis] == low || side[axis] == high);
        };
        if (open == 0) continue;
        EXPECT_TRUE(isEdge(0, 250, 3000) || isEdge(2, 250, 3250)) << side[0] << ' ' << side[1] << ' ' << side[2];
    }
}
