/*
 * Turns pairs of words into a QGM_StartRequest and changes the game's global data on the way.
 * Settings builds one table that joins each key and its help text with the function that takes the
 * value; GameSettings hands out the texts, and ReadCommandLine runs the functions. Values take
 * effect in the order in which they are given, partly in the request and partly at once in
 * g_gameData, g_packageManager or the debug objects, so those must exist before ReadCommandLine is
 * called. Unknown keys are passed over silently.
 */
#include "app/commandLine.h"

#include <cstdlib>
#include <string_view>

#include "bKernel/kernel.h"
#include "console/host.h"
#include "debug/debugPages.h"
#include "debug/gui.h"
#include "modes/cutscenes/cutScene.h"
#include "modes/minigames/minigameTable.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"
#include "resources/packageManager.h"

namespace {

constexpr std::string_view kFilmEnding = ".h4m";
constexpr char kCutsceneWord[] = "cutscene", kMenuWord[] = "menu";

std::string Below(int limit) { return "0 to " + std::to_string(limit - 1); }

// The result is fit to be an index whatever the text holds, because atoi gives 0 for words and
// anything out of range becomes 0 too. With a limit of 5, "3" gives 3, while "5", "-1" and "abc"
// give 0.
int NumberBelow(int limit, const std::string& text) {
    const int number = std::atoi(text.c_str());
    return number >= 0 && number < limit ? number : 0;
}

// ---- Modes

std::vector<std::string> ModeWords() {
    std::vector<std::string> words;
    // Rows without a word can be reached only by their label or code, so they aren't offered here.
    for (const QGM_ModeRow& row : ModeTable())
        if (row.word) words.push_back(row.word);
    words.push_back("FILM" + std::string(kFilmEnding));
    return words;
}

void SetMode(QGM_StartRequest& request, const std::string& word) {
    // A film leaves request.mode as it is. "mode intro.h4m" alone is followed by the default mode,
    // and "mode wild mode intro.h4m" by the wild battle.
    if (word.ends_with(kFilmEnding)) request.film = word;
    // Keeping the address of a row is fine, since the table is a static array. An unknown word
    // changes nothing.
    for (const QGM_ModeRow& row : ModeTable())
        if (row.word && row.word == word) request.mode = &row;
}

// ---- Who plays against whom

void SetPlayer(QGM_StartRequest&, const std::string& name) {
    // Any name but lorna means halden. The battle player is derived from the character and has to
    // be set along with it.
    g_gameData.m_character = name == "lorna" ? QGM_CHAR_LORNA : QGM_CHAR_HALDEN;
    g_battleInfo->m_characterA = BattlePlayerOf(g_gameData.m_character);
}

std::vector<std::string> FighterWords() {
    std::vector<std::string> words;
    for (const _QGM_EnumDef& robot : RobotWords())
        if (CanFight(robot.value)) words.push_back(robot.name);
    return words;
}

void SetEnemy(QGM_StartRequest& request, const std::string& name) {
    // The same CanFight test as in FighterWords, so a robot that isn't offered can't be chosen
    // either. An unknown name keeps the enemy that was set before.
    for (const _QGM_EnumDef& robot : RobotWords())
        if (CanFight(robot.value) && robot.name == name) request.settings.enemy = robot.value;
}

// ---- Minigames

std::vector<std::string> MinigameWords() {
    std::vector<std::string> words;
    // The second variant of a minigame has the word of the first with a 2 behind it.
    for (int game = 0; game < kMinigameVariants; ++game)
        words.push_back(MinigameOf(game).word + std::string(VariantOf(game) == 2 ? "2" : ""));
    return words;
}

// ---- All settings

struct Setting {
    HostSetting text;
    // A plain function pointer: the lambdas in the table can't capture anything and reach what
    // they change through the request or globals.
    void (*take)(QGM_StartRequest& request, const std::string& value);
};

std::vector<std::string> PageWords() {
    std::vector<std::string> words;
    for (const QGM_DebugPage& page : g_debugPages) words.push_back(page.Word());
    words.insert(words.end(), {kCutsceneWord, kMenuWord});
    return words;
}

void ShowPage(QGM_StartRequest&, const std::string& word) {
    // These two words are compared first, so a debug page with the same word could not be reached
    // from here.
    if (word == kCutsceneWord)
        t_debugCutscene = 1;
    else if (word == kMenuWord)
        g_gui->SwitchOn();
    else
        g_debug.ShowPage(word);
}

std::vector<Setting> Settings() {
    return {
        {{"mode", ModeWords(), "starts with this"}, SetMode},
        {{"package", {"NAME"}, "loads this package of the disc first"},
         [](auto&, const std::string& value) {
             g_packageManager->SetPackagePriority(value.c_str(), QGM_PRIORITY_NEEDED, 0);
         }},
        {{"district", {"NUMBER"}, "where you explore or fight, " + Below(QGM_LEVEL_COUNT)},
         [](auto&, const std::string& value) { g_gameData.m_district = NumberBelow(QGM_LEVEL_COUNT, value); }},
        {{"room", {"NUMBER"}, "where exploring starts, " + Below(kRoomsPerLevel)},
         [](auto&, const std::string& value) { g_gameData.m_room = NumberBelow(kRoomsPerLevel, value); }},
        {{"scene", {"NUMBER"}, "a cutscene of the district, from 1"},
         [](auto& request, const std::string& value) {
             // Scenes count from 1, hence the limit is one higher. With 6 scenes per level, 6
             // would be accepted and 7 would become 0.
             request.settings.scene = NumberBelow(kScenesPerLevel + 1, value);
         }},
        {{"player", {"halden", "lorna"}, "who explores"}, SetPlayer},
        {{"robot", FighterWords(), "the enemy of a battle", true}, SetEnemy},
        {{"game", MinigameWords(), "a minigame, which is played again and again"},
         [](auto& request, const std::string& word) { request.settings.minigame = FindMinigame(word); }},
        {{"people", {"0", "1", "2", "3", "4"}, "how many play minigames, from the first pad on"},
         [](auto& request, const std::string& value) { request.settings.people = std::atoi(value.c_str()); }},
        {{"computers", {"on", "off"}, "off: two or three people play minigames without them"},
         [](auto& request, const std::string& word) { request.settings.computers = word != "off"; }},
        {{"debug", PageWords(), "shows a page about what goes on in the game; menu: the debug menus"}, ShowPage},
    };
}

}  // namespace

std::vector<HostSetting> GameSettings() {
    std::vector<HostSetting> texts;
    for (const Setting& setting : Settings()) texts.push_back(setting.text);
    return texts;
}

QGM_StartRequest ReadCommandLine() {
    QGM_StartRequest request;
    int count;
    char** arguments;
    bkGetCommandLine(&count, &arguments);
    // Kept for the whole loop, because each call of Settings builds all word lists anew.
    const std::vector<Setting> settings = Settings();
    // A last key without a value is ignored: with a count of 5, the pairs at 0 and 2 are read and
    // the word at 4 is left.
    for (int i = 0; i + 1 < count; i += 2) {
        for (const Setting& setting : settings)
            if (setting.text.name == arguments[i]) setting.take(request, arguments[i + 1]);
    }
    return request;
}
