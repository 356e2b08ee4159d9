// Every room is walked through by pads alone, as its file in walks/ tells: once with Halden and once with Lorna.
//
// HOW TO WRITE A WALK
//
// walks/ROOM.txt is named like the room. No list has to be changed; the test is called Walks.Succeeds/ROOM_halden:
//     t Walks.*ROOM
// A file has one or more walks. Each begins with the line "from" and a new visit of the room. Together they should
// come in by each door, solve the room, fetch what lies there, and leave by each door. What is indented here is
// one:
//
//     # The crate opens the gate. A comment stands on a line of its own.
//     from donut_ext
//         push crate east 2
//         push crate north
//         finished
//         ride "big lift"
//         go doughnut
//         leave pizza_int
//     from pizza_int after pizza_ext strunn
//         leave donut_ext
//
// Things have the names that they have in the room's script. Those with a blank stand in quotes. Tiles are counted
// as in scripts: a push is one tile, while a trolley slides as far as it does. The player finds his way himself: he
// walks, jumps up one tile and over a gap of one, drops down, keeps clear of water and dangers, and waits when a
// gate is closed or a lift is away. He reads what is said to him and sits through scenes.
//
//     from ROOM after WHAT...   comes in by the door from there ("start": where a story begins). Behind "after"
//                               stand rooms that are finished and robots that are won.
//     go THING                  onto it, or into it: a plate, a crate, a doughnut, a robot
//     go THING DIRECTION        beside it, to its north, east, south or west
//     go X Z                    to a tile
//     push THING DIRECTION N    whatever B does with it: pushes, rolls, slides or stacks. N is 1 if it isn't said.
//     ride THING                onto a lift or platform when it comes, and to its next stop
//     jump, stomp               where he stands
//     talk PERSON               to the end of what is said
//     fight, lose               the battle that begins now. The enemy falls at once, and so does the player.
//     leave ROOM                by the door to it
//     wait SECONDS
//     finished, unfinished      the room has to be
//     gone THING                there is no such thing any longer
//
// A walk that fails names its line and the place where the player stands.
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <map>
#include <sstream>

#include "exploreTest.h"
#include "progress/gameData.h"
#include "walker.h"

namespace {

constexpr char kRooms[] = WALKS_FOLDER;

using Words = std::vector<std::string>;

struct Line {
    int number;
    Words words;
};

std::vector<Line> ReadLines(const std::string& room) {
    std::ifstream file(std::filesystem::path(kRooms) / (room + ".txt"));
    std::vector<Line> lines;
    std::string text;
    for (int number = 1; std::getline(file, text); ++number) {
        std::istringstream in(text);
        Line line{number, {}};
        for (std::string word; in >> std::quoted(word);) line.words.push_back(word);
        if (!line.words.empty() && line.words[0][0] != '#') lines.push_back(line);
    }
    return lines;
}

// district x 8 + room; -1 when no room has the name.
int FindRoom(const std::string& name) {
    for (int key = 0; key < QGM_LEVEL_COUNT * kRoomsPerLevel; ++key)
        if (RoomPackageNameDirect(key).ends_with("\\" + name)) return key;
    return -1;
}

struct Step {
    const char* word;
    size_t fewest, most;  // words behind it
    void (*take)(Walker&, const Words&);
};

int Number(const std::string& word) { return std::stoi(word); }
bool IsNumber(const std::string& word) { return word.find_first_not_of("0123456789") == std::string::npos; }

void Go(Walker& player, const Words& words) {
    if (words.size() == 2)
        player.Go(words[1]);
    else if (IsNumber(words[1]))
        player.GoTo(Number(words[1]), Number(words[2]));
    else
        player.GoBeside(words[1], words[2]);
}

void Require(bool isSo, const char* otherwise) {
    if (!isSo) throw std::runtime_error(otherwise);
}

constexpr Step kSteps[] = {
    {"go", 1, 2, Go},
    {"push", 2, 3,
     [](Walker& player, const Words& words) {
         player.Push(words[1], words[2], words.size() > 3 ? Number(words[3]) : 1);
     }},
    {"ride", 1, 1, [](Walker& player, const Words& words) { player.Ride(words[1]); }},
    {"jump", 0, 0, [](Walker& player, const Words&) { player.Jump(); }},
    {"stomp", 0, 0, [](Walker& player, const Words&) { player.Stomp(); }},
    {"talk", 1, 1, [](Walker& player, const Words& words) { player.Talk(words[1]); }},
    {"fight", 0, 0, [](Walker& player, const Words&) { player.Fight(true); }},
    {"lose", 0, 0, [](Walker& player, const Words&) { player.Fight(false); }},
    {"leave", 1, 1, [](Walker& player, const Words& words) { player.Leave(FindRoom(words[1]) % kRoomsPerLevel); }},
    {"wait", 1, 1, [](Walker& player, const Words& words) { player.Wait(std::stof(words[1])); }},
    {"finished", 0, 0,
     [](Walker& player, const Words&) {
         player.Wait(1);
         Require(RoomNow()->IsRoomFinished(), "the room isn't");
     }},
    {"unfinished", 0, 0,
     [](Walker&, const Words&) { Require(!RoomNow()->IsRoomFinished(), "the room is finished"); }},
    {"gone", 1, 1,
     [](Walker&, const Words& words) {
         Require(!RoomNow()->m_collision.BlockFinder(words[1].c_str()), "it is still there");
     }},
};

void TakeStep(Walker& player, const Words& words) {
    for (const Step& step : kSteps) {
        if (words[0] != step.word) continue;
        Require(words.size() > step.fewest && words.size() <= step.most + 1, "wrong number of words");
        return step.take(player, words);
    }
    throw std::runtime_error("unknown step");
}

// What has happened before the walk.
void SetStory(const Words& words, int character) {
    g_gameData.Reset();
    g_gameData.m_empty = 0;
    g_gameData.m_character = character;
    for (size_t i = 3; i < words.size(); ++i) {
        const int room = FindRoom(words[i]);
        const auto robot = std::ranges::find(g_robotDirNames, words[i]);
        Require(room >= 0 || robot != std::end(g_robotDirNames), "unknown room or robot");
        if (room >= 0)
            g_gameData.m_roomFinished[size_t(room / kRoomsPerLevel)][size_t(room % kRoomsPerLevel)] = 1;
        else
            g_gameData.m_garage.CollectRobot(int(robot - g_robotDirNames), 1);
    }
}

class Walks : public ExploreTest, public testing::WithParamInterface<std::tuple<std::string, int>> {
  protected:
    // Scenes wait in some rooms: their pages belong to the walk.
    void Begin(int room, const Words& words, int character) {
        SetStory(words, character);
        g_gameData.m_district = g_gameData.m_previousDistrict = room / kRoomsPerLevel;
        g_gameData.m_room = room % kRoomsPerLevel;
        g_gameData.m_previousRoom = words[1] == "start" ? -1 : FindRoom(words[1]) % kRoomsPerLevel;
        if (RoomNow())
            Room().Restart();
        else
            CreateExplore();
        Frames(2);
        ASSERT_TRUE(PressUntil(CanWalkNow, 3000, {QGM_BUTTON_A, QGM_BUTTON_B})) << "the room didn't begin";
    }
};

TEST_P(Walks, Succeeds) {
    const auto& [name, character] = GetParam();
    Start({.disc = SAMPLE_DISC, .blind = true});
    ASSERT_TRUE(PressUntil([] { return HeadIs("Front End"); }));
    Walker player;
    for (const auto& [number, words] : ReadLines(name)) {
        std::string text;
        for (const std::string& word : words) text += word + " ";
        try {
            if (words[0] == "from")
                Begin(FindRoom(name), words, character);
            else
                TakeStep(player, words);
        } catch (const std::exception& error) {
            FAIL() << name << ".txt:" << number << ": " << text << "- " << error.what() << " (" << player.Where()
                   << ")";
        }
        if (HasFatalFailure()) return;
    }
}

std::vector<std::string> AllRooms() {
    std::vector<std::string> rooms;
    for (const auto& file : std::filesystem::directory_iterator(kRooms))
        rooms.push_back(file.path().stem().string());
    std::ranges::sort(rooms);
    return rooms;
}

INSTANTIATE_TEST_SUITE_P(, Walks,
                         testing::Combine(testing::ValuesIn(AllRooms()),
                                          testing::Values(int(QGM_CHAR_LORNA), int(QGM_CHAR_HALDEN))),
                         [](const auto& test) {
                             return std::get<0>(test.param) +
                                    (std::get<1>(test.param) == QGM_CHAR_HALDEN ? "_halden" : "_lorna");
                         });

}  // namespace
