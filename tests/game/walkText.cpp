#include "walkText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "progress/gameData.h"
#include "resources/packageNames.h"
#include "states/screens.h"

namespace {

using Words = std::vector<std::string>;

void Require(bool isSo, const char* otherwise) {
    if (!isSo) throw std::runtime_error(otherwise);
}

// district x 8 + room; -1 when none has the name.
int FindRoom(const std::string& name) {
    for (int key = 0; key < QGM_LEVEL_COUNT * kRoomsPerLevel; ++key)
        if (RoomPackageNameDirect(key).ends_with("\\" + name)) return key;
    return -1;
}

std::string NameOfRoomNow() {
    const std::string package = RoomPackageName(QGM_ELevel(g_gameData.m_district), g_gameData.m_room);
    return package.substr(package.rfind('\\') + 1);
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

constexpr Step kSteps[] = {
    {"go", 1, 2, Go},
    {"push", 2, 3,
     [](Walker& player, const Words& words) {
         player.Push(words[1], words[2], words.size() > 3 ? Number(words[3]) : 1);
     }},
    {"ride", 1, 1, [](Walker& player, const Words& words) { player.Ride(words[1]); }},
    {"press", 1, 1, [](Walker& player, const Words& words) { player.Press(words[1]); }},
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
    {"ended", 0, 0,
     [](Walker&, const Words&) {
         Require(std::ranges::max(g_gameSave.m_bonus.m_districtComplete) > 0, "the district isn't");
     }},
};

void DoStep(Walker& player, const Words& words) {
    for (const Step& step : kSteps) {
        if (words[0] != step.word) continue;
        Require(words.size() > step.fewest && words.size() <= step.most + 1, "wrong number of words");
        return step.take(player, words);
    }
    throw std::runtime_error("unknown step");
}

// What has happened before the walk.
void SetStory(const Words& words) {
    const int character = g_gameData.m_character;
    g_gameData.Reset();
    g_gameSave.m_bonus = {};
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

void Begin(Walker& player, const Walk& walk) {
    if (RoomNow()) RoomNow()->RequestShutdown();  // down to the menu, since a room notes at its end where one was
    player.Wait(0.1f);
    const int room = FindRoom(walk.file);
    SetStory(walk.steps[0].words);
    g_gameData.m_district = g_gameData.m_previousDistrict = room / kRoomsPerLevel;
    g_gameData.m_room = room % kRoomsPerLevel;
    const std::string& from = walk.steps[0].words[1];
    g_gameData.m_previousRoom = from == "start" ? -1 : FindRoom(from) % kRoomsPerLevel;
    CreateExplore();
    player.Wait(0.1f);
    player.AwaitWalk();
}

}  // namespace

// ---- Files

std::vector<std::string> ListWalks() {
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(WALKS_FOLDER))
        if (file.is_regular_file()) files.push_back(file.path().stem().string());
    std::ranges::sort(files);
    return files;
}

std::vector<Walk> ReadWalks(const std::string& name) {
    std::ifstream file(std::filesystem::path(WALKS_FOLDER) / (name + ".txt"));
    std::vector<Walk> walks;
    std::string text;
    for (int number = 1; std::getline(file, text); ++number) {
        std::istringstream in(text);
        WalkStep step{number, {}};
        for (std::string word; in >> std::quoted(word);) step.words.push_back(word);
        if (step.words.empty() || step.words[0][0] == '#') continue;
        if (step.words[0] == "from") walks.push_back({name, {}});
        if (!walks.empty()) walks.back().steps.push_back(step);
    }
    return walks;
}

bool Walk::IsAfter(const std::string& what) const {
    const Words& from = steps[0].words;
    return std::find(from.begin() + 2, from.end(), what) != from.end();
}

void Take(Walker& player, const Walk& walk, const WalkStep& step) {
    try {
        if (step.words[0] == "from") return Begin(player, walk);
        if (step.words[0] != "solve") return DoStep(player, step.words);
        const Walk solution = ReadWalks(NameOfRoomNow()).at(0);
        for (const WalkStep& inner : solution.steps)
            if (inner.words[0] != "from" && inner.words[0] != "leave") Take(player, solution, inner);
    } catch (const std::exception& error) {
        std::string text = walk.file + ".txt:" + std::to_string(step.line) + ":";
        for (const std::string& word : step.words) text += " " + word;
        throw std::runtime_error(text + " - " + error.what());
    }
}
