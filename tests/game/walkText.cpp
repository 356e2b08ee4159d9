/*
 * Reads walks from text files and has a Walker carry them out step by step. ReadWalks splits a
 * file into walks that begin with "from"; Take does one step, through Begin, Solve or the entry of
 * kSteps that has its first word. A step that fails is thrown on with its file, line and words,
 * while a LostBattle passes unchanged to Solve or TakeWithRetries, which recover and try again.
 * Progress and room are the game's globals, so a step builds on what earlier ones left there.
 */
#include "walkText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "progress/cardControl.h"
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
    // The backslash makes the whole name match, not just the end of a longer one.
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
    // The step's own word counts too, so size 2 means one word behind it. With two behind it, a
    // number as the first makes them a tile.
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
    {"await", 3, 3,
     [](Walker& player, const Words& words) {
         constexpr float kStep = 0.05f, kLongest = 30;  // seconds
         const QGM_CollisionBlock& thing = FindThing(words[1]);
         const auto isThere = [&](float coordinate, const std::string& tile) {
             return TileAt(coordinate) == std::stoi(tile);
         };
         // Looks first and waits then, so a thing already there costs no time. Height isn't
         // compared.
         for (float waited = 0; waited < kLongest; waited += kStep) {
             const _TBVector3 place = thing.GetPosition();
             if (isThere(place.x, words[2]) && isThere(place.z, words[3])) return;
             player.Wait(kStep);
         }
         throw std::runtime_error("it doesn't come there");
     }},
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
     [](Walker& player, const Words&) {
         const auto isComplete = [] {  // since elsewhere, if anywhere, there are robots left
             return std::ranges::max(g_gameSave.m_bonus.m_districtComplete) > 0 &&
                    (!RoomNow() || !RoomNow()->m_bossTrigger.AllRobotsDefeated());
         };
         for (int i = 0; i < 2 && !isComplete(); ++i) {  // before that he may have a look at his robots
             player.Wait(1);
             player.AwaitWalk();
         }
         Require(isComplete(), "the district isn't");
     }},
};

void DoStep(Walker& player, const Words& words) {
    for (const Step& step : kSteps) {
        if (words[0] != step.word) continue;
        // words holds the step's word as well: "push" with 2 to 3 behind it passes with 3 or 4.
        Require(words.size() > step.fewest && words.size() <= step.most + 1, "wrong number of words");
        return step.take(player, words);
    }
    throw std::runtime_error("unknown step");
}

// ---- What has happened before

// A room that was finished, or a robot that was won.
struct Achievement {
    // A name found in neither list leaves room at -1 and robot at QGM_ROBOT_COUNT, and throws. If
    // both have it, the room counts.
    explicit Achievement(const std::string& name)
        : room(FindRoom(name)),
          robot(int(std::find(g_robotDirNames, g_robotDirNames + QGM_ROBOT_COUNT, name) - g_robotDirNames)) {
        Require(room >= 0 || robot < QGM_ROBOT_COUNT, "unknown room or robot");
    }
    // For rooms alone; Make and IsMade ask for room >= 0 first. With 8 rooms to a district, 19 is
    // room 3 of district 2.
    int8_t& Finished() const {
        return g_gameData.m_roomFinished[size_t(room / kRoomsPerLevel)][size_t(room % kRoomsPerLevel)];
    }
    void Make() const {
        if (room >= 0)
            Finished() = 1;
        else
            g_gameData.m_garage.CollectRobot(robot, 1);
    }
    bool IsMade() const { return room >= 0 ? Finished() : g_gameData.m_garage.m_collected[robot]; }

    int room, robot;
};

constexpr int kTries = 8;
constexpr size_t kFirstAchievement = 3;  // from ROOM after ...

void Begin(Walker& player, const Walk& walk) {
    if (RoomNow()) RoomNow()->RequestShutdown();  // down to the menu, since a room notes at its end where one was
    const Words& words = walk.steps[0].words;
    const bool isTitle = words[1] == "title";
    if (!isTitle) {  // else the menu would read the card, and wait below the room for ever
        g_cardControl->m_cardPresent = false;
        g_cardControl->m_started = true;
    }
    player.Wait(0.1f);
    if (isTitle) return player.StartStory();
    const int hero = g_gameData.m_character;
    g_gameData.Reset();
    g_gameData.m_empty = 0;
    g_gameData.m_character = hero;
    g_gameSave.m_bonus = {};
    // Made after Reset, and before CreateExplore, so that the room starts with them.
    for (size_t i = kFirstAchievement; i < words.size(); ++i) Achievement(words[i]).Make();

    // In a file named after a room, words[1] is the room he comes from. In any other file words[1]
    // is the room he begins in.
    const bool isDistrict = FindRoom(walk.file) < 0;
    const int room = FindRoom(isDistrict ? words[1] : walk.file);
    g_gameData.m_district = g_gameData.m_previousDistrict = room / kRoomsPerLevel;
    g_gameData.m_room = room % kRoomsPerLevel;
    g_gameData.m_previousRoom = isDistrict || words[1] == "start" ? -1 : FindRoom(words[1]) % kRoomsPerLevel;
    CreateExplore();
    player.Wait(0.1f);
    player.AwaitWalk();
}

}  // namespace

// ---- Files

std::vector<std::string> ListWalks(const std::string& folder) {
    std::vector<std::string> files;
    // folder goes in front of the name as it is, so it has to be empty or end in a slash for
    // ReadWalks to find the file.
    for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path(WALKS_FOLDER) / folder))
        if (file.is_regular_file()) files.push_back(folder + file.path().stem().string());
    std::ranges::sort(files);
    return files;
}

std::vector<Walk> ReadWalks(const std::string& name) {
    // A file that can't be opened gives no lines, hence an empty list.
    std::ifstream file(std::filesystem::path(WALKS_FOLDER) / (name + ".txt"));
    std::vector<Walk> walks;
    std::string text;
    // Counts blank lines and comments too, so that an error names the right line.
    for (int number = 1; std::getline(file, text); ++number) {
        std::istringstream in(text);
        WalkStep step{number, {}};
        // std::quoted keeps "high crate" in one word and reads a bare word as usual.
        for (std::string word; in >> std::quoted(word);) step.words.push_back(word);
        if (step.words.empty() || step.words[0][0] == '#') continue;
        if (step.words[0] == "from") walks.push_back({name, {}});
        // Steps before the first "from" belong to no walk and are dropped.
        if (!walks.empty()) walks.back().steps.push_back(step);
    }
    return walks;
}

bool Walk::FitsStory() const {
    const Words& words = steps[0].words;
    const auto begin = words.begin() + std::min(words.size(), kFirstAchievement);
    const bool isAfterItself = std::find(begin, words.end(), file) != words.end();
    // A walk that lists its own file's name is for when that is achieved already, others are for
    // when it isn't. Whatever else it lists must have been achieved.
    return isAfterItself == Achievement(file).IsMade() &&
           std::all_of(begin, words.end(), [](const std::string& name) { return Achievement(name).IsMade(); });
}

// The fitting walk with the longest first line wins, as it asks for the most; the earlier one wins
// a tie. The result lies in walks, which has to outlive it.
const Walk& FindFittingWalk(const std::vector<Walk>& walks) {
    const Walk* fitting = nullptr;
    for (const Walk& walk : walks)
        if (walk.FitsStory() && (!fitting || walk.steps[0].words.size() > fitting->steps[0].words.size()))
            fitting = &walk;
    Require(fitting, "no walk fits what was achieved");
    return *fitting;
}

bool IsGone(const std::string& thing) {
    // A digit first means a tile, which can't be fetched.
    const bool isTile = std::isdigit(thing[0]);
    return !isTile && RoomNow() && !RoomNow()->m_collision.BlockFinder(thing.c_str());
}

// After a lost battle some things are fetched already.
static void Take(Walker& player, const Walk& walk, const WalkStep& step, bool isRetry) {
    // A missing thing is passed over on a retry. On the first try the step is taken all the same
    // and may fail.
    if (!isRetry || step.words[0] != "go" || !IsGone(step.words[1])) Take(player, walk, step);
}

// Whoever loses tries again with what is left to do: the walk that fits now, or what this one does after "lose".
static void Solve(Walker& player) {
    const std::vector<Walk> walks = ReadWalks(NameOfRoomNow());
    // Throws if the room has no walk. The first one is begun with whether it fits or not.
    const Walk* solution = &walks.at(0);
    size_t next = 0, afterLoss = 0;
    for (int tries = kTries; next < solution->steps.size();) {
        const WalkStep& step = solution->steps[next];
        try {
            // He is in the room already, and leaving it is up to the walk that said "solve".
            if (step.words[0] != "from" && step.words[0] != "leave") Take(player, *solution, step, tries < kTries);
            ++next;
            if (step.words[0] == "lose") afterLoss = next;
        } catch (const LostBattle&) {
            if (--tries == 0) throw;
            player.Recover();
            const bool fits = std::ranges::any_of(walks, &Walk::FitsStory);
            const Walk* const fitting = fits ? &FindFittingWalk(walks) : solution;
            // exchange answers with the old walk. In another walk the old index means nothing, so
            // it begins at 0.
            if (std::exchange(solution, fitting) != fitting) afterLoss = 0;
            next = afterLoss;
        }
    }
}

void Take(Walker& player, const Walk& walk, const WalkStep& step) {
    if (step.words[0] == "solve") return Solve(player);
    try {
        step.words[0] == "from" ? Begin(player, walk) : DoStep(player, step.words);
    } catch (const LostBattle&) {
        // Kept as it is, since the retry loops catch this type; as a runtime_error it would get
        // past them.
        throw;
    } catch (const std::exception& error) {
        std::string text = walk.file + ".txt:" + std::to_string(step.line) + ":";
        for (const std::string& word : step.words) text += " " + word;
        throw std::runtime_error(text + " - " + error.what() + " (" + player.Where() + ")");
    }
}

// Takes the steps from first up to, but without, last. A lost battle goes back to begin: the step
// after the last "solve" or "leave" that succeeded, or else first.
void TakeWithRetries(Walker& player, const Walk& walk, size_t first, size_t last) {
    size_t begin = first;
    int tries = kTries;
    for (size_t next = first; next < last;) {
        const WalkStep& step = walk.steps[next];
        try {
            Take(player, walk, step, tries < kTries);
            ++next;
            if (step.words[0] == "solve" || step.words[0] == "leave") begin = next, tries = kTries;
        } catch (const LostBattle&) {
            // Solve has used up its own tries by then. Otherwise the eighth loss since begin was
            // set is thrown on.
            if (step.words[0] == "solve" || --tries == 0) throw;
            player.Recover();
            next = begin;
        }
    }
}
