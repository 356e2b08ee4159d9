#include "app/bootState.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <span>
#include <utility>

#include "bKernel/kernel.h"
#include "console/host.h"
#include "core/controller.h"
#include "debug/debugPages.h"
#include "overlays/fade.h"
#include "overlays/loadingScreen.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "progress/robotData.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "states/gameStateStack.h"
#include "states/resetAndDisc.h"

namespace {

QGM_GameState* OpenWildBattle() {
    g_gameData.m_garage.m_battery = g_gameData.m_garage.m_batteryMax;  // as if the player had explored
    return OpenNextState(QGM_NEXT_STORYBATTLE);
}

template <int number>
QGM_GameState* OpenLadder() {
    return StartChallenge(number);
}

template <int number>
QGM_GameState* OpenLesson() {
    return StartTutorial(number, 1);
}

// With a team to be chosen, and energy for those that were hurt the last time.
QGM_GameState* OpenTeamLesson() {
    g_gameData.m_garage.m_battery = g_gameData.m_garage.m_batteryMax;
    g_gameData.SetFlag(QGM_STORY_TEAMSEXPLAINED, 0);
    for (int robot : {QGM_ROBOT_GARNO, QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY})
        g_gameData.m_garage.CollectRobot(robot, 1);
    g_battleInfo->m_opponent = QGM_ROBOT_GRUBBET;
    return OpenBattle(QGM_BATTLE_STORY, "Battle", 4);
}

// The story asks for these by its flags.
template <uint32_t flag>
QGM_GameState* OpenGarageLesson() {
    g_gameData.m_garage.m_battery = g_gameData.m_garage.m_batteryMax;
    g_gameData.m_garage.m_bonusDamage[QGM_ROBOT_GARNO] = 1;  // as after a victory
    g_gameData.SetFlag(flag, 1);
    return OpenGarage();
}

template <QGM_EBattleType type>
QGM_GameState* OpenMatch() {
    return StartBattle(type, g_battleInfo->m_arena, 0);
}

// What the command line can begin with; the first is the default. Some begin again when they end.
constexpr struct {
    const char* name;
    QGM_ENextState state;  // or, when that is none, what opens it
    QGM_GameState* (*open)() = nullptr;
    bool repeats = true;
    bool needsCard = false;  // with the robots of all stories
} kModes[] = {{"frontend", QGM_NEXT_FRONTEND, nullptr, false},
              {"modelview", QGM_NEXT_MODELVIEWER, nullptr, false},
              {"explore", QGM_NEXT_EXPLORE, nullptr, false},
              {"battle", QGM_NEXT_DEMOBATTLE},
              {"wild", QGM_NEXT_NONE, OpenWildBattle},
              {"oneplayer", QGM_NEXT_NONE, OpenMatch<QGM_BATTLE_ONEPLAYER>, true, true},
              {"twoplayers", QGM_NEXT_NONE, OpenMatch<QGM_BATTLE_TWOPLAYERS>, true, true},
              {"garage", QGM_NEXT_NONE, OpenGarage},
              {"options", QGM_NEXT_NONE, OpenOptions, false},
              {"credits", QGM_NEXT_CREDITS, nullptr, false},
              {"challenge0", QGM_NEXT_NONE, OpenLadder<0>, true, true},
              {"challenge1", QGM_NEXT_NONE, OpenLadder<1>, true, true},
              {"challenge2", QGM_NEXT_NONE, OpenLadder<2>, true, true},
              {"challenge3", QGM_NEXT_NONE, OpenLadder<3>, true, true},
              {"challenge4", QGM_NEXT_NONE, OpenLadder<4>, true, true},
              {"challenge5", QGM_NEXT_NONE, OpenLadder<5>, true, true},
              {"tournament", QGM_NEXT_NONE, StartTournament, true, true},
              {"continue", QGM_NEXT_NONE, [] { return OpenLoadSave(QGM_LOAD_TOURNAMENT, "Load Tournament"); }},
              {"tutorial1", QGM_NEXT_NONE, OpenLesson<1>},
              {"tutorial2", QGM_NEXT_NONE, OpenLesson<2>},
              {"tutorial3", QGM_NEXT_NONE, OpenLesson<3>},
              {"tutorial4", QGM_NEXT_NONE, OpenTeamLesson},
              {"tutorial5", QGM_NEXT_NONE, OpenGarageLesson<QGM_STORY_EXPLAINBATTERY>},
              {"tutorial6", QGM_NEXT_NONE, OpenGarageLesson<QGM_STORY_EXPLAINEXPERIENCE>}};

constexpr float kLogoSeconds = 3;
constexpr float kLogoFade = 0.5f, kFadeOutStart = 2.6f;
constexpr float kSkipFrom = 0.5f, kSkipUntil = 2.5f;
constexpr float kSkippedFade = 0.35f, kSkippedTimer = 2.7f;
constexpr float kMusicFade = 0.5f;

constexpr const char* g_textureFiles[] = {"button_y.tga",  "button_b.tga",     "button_x.tga", "button_a.tga",
                                          "button_l1.tga", "button_r1.tga",    "gcbanner.bmp", "gcicon.bmp",
                                          "button_z.tga",  "button_stick.tga", "x.tga"};
static_assert(std::size(g_textureFiles) == QGM_TEXTURE_COUNT);

constexpr const char* g_logoFiles[] = {"trenlosmall.bmp", "fabbrinsmall.bmp", "vontralsmall.bmp"};

}  // namespace

QGM_BootGameState::QGM_BootGameState(const char* name)
    : QGM_ResourceGameState(name), m_fadeIn(new QGM_FadeManager), m_fadeOut(new QGM_FadeManager) {
    g_strings =
        g_resourceManager->AddMiscResource<QGM_StringTableResource>(QGM_MISC_BOOT, "vurazadez.txt", "gametext.h");
    for (int i = 0; i < QGM_TEXTURE_COUNT; ++i) {
        g_textures[i] = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, g_textureFiles[i]);
    }
    for (int i = 0; i < kLogos; ++i) {
        m_logos[i] = g_resourceManager->AddMiscResource<QGM_SplashResource>(QGM_MISC_DEMOMENU, g_logoFiles[i]);
    }
    g_robotData = g_resourceManager->AddMiscResource<QGM_BattleScriptResource>(QGM_MISC_BOOT, "battlescript.txt");
}

QGM_BootGameState::~QGM_BootGameState() {
    g_strings = nullptr;
    g_robotData = nullptr;
    std::ranges::fill(g_textures, nullptr);
}

int QGM_BootGameState::Activate() {
    g_canWeSoftResetYet = 1;
    g_loadingScreen->ShowLoading(1);
    QGM_GameState::Activate();  // effects, lights and sounds stay with no state
    g_packageManager->SetMiscPackagePriority(QGM_MISC_DEMOMENU, QGM_PRIORITY_NEEDED, 0);

    m_mode = 0;
    ReadCommandLine();
    if (kModes[m_mode].state == QGM_NEXT_FRONTEND) {  // it loads during the logos
        g_packageManager->SetMiscPackagePriority(QGM_MISC_FRONTEND, QGM_PRIORITY_MEDIUM, 0);
        g_packageManager->SetCharPackagePriority(QGM_CHAR_WIMBO, QGM_PRIORITY_MEDIUM);
    }
    m_pauseEnabled = false;
    g_loadingScreen->HideLoading();
    return 1;
}

// ---- Command line: pairs of a key and a value, for developers

namespace {

constexpr std::string_view kFilmEnding = ".h4m";

int ModeByName(std::string_view name, int otherwise) {
    const auto mode = std::ranges::find(kModes, name, [](const auto& row) { return row.name; });
    return mode == std::end(kModes) ? otherwise : int(mode - kModes);
}

int NumberBelow(int limit, const char* text) {
    const int number = std::atoi(text);
    return number >= 0 && number < limit ? number : 0;
}

// The enemy of a story battle, if there is a robot of that name.
void ChooseEnemy(const char* name) {
    const auto robots = std::span(g_battleEnumerations).first<QGM_ROBOT_COUNT>();
    const auto robot = std::ranges::find_if(robots, [&](const auto& row) { return !std::strcmp(row.name, name); });
    if (robot != robots.end()) g_battleInfo->m_opponent = robot->value;
}

void ChoosePlayer(const char* name) {
    const bool halden = !std::strcmp(name, "halden");
    if (!halden && std::strcmp(name, "lorna")) return;
    g_gameData.m_character = halden;
    g_battleInfo->m_characterA = !halden;
}

}  // namespace

std::vector<HostSetting> GameSettings() {
    std::vector<std::string> modes;
    for (const auto& row : kModes) modes.push_back(row.name);
    modes.push_back("FILM" + std::string(kFilmEnding));
    std::vector<std::string> pages;
    for (const QGM_DebugPage& page : g_debugPages) pages.push_back(page.Word());
    return {{"mode", modes, "starts with this"},
            {"package", {"NAME"}, "loads this package of the disc first"},
            {"district", {"NUMBER"}, "where you explore or fight, 0 to " + std::to_string(QGM_LEVEL_COUNT - 1)},
            {"room", {"NUMBER"}, "where exploring starts, 0 to " + std::to_string(kRoomsPerLevel - 1)},
            {"player", {"halden", "lorna"}, "who explores"},
            {"robot", {"NAME"}, "the enemy of a battle, such as GRAPPEN"},
            {"debug", pages, "shows a page about what goes on in the game"}};
}

void QGM_BootGameState::ReadCommandLine() {
    g_battleInfo->m_opponent = QGM_ROBOT_COUNT;  // the battle before this one may have chosen one
    int count;
    char** arguments;
    bkGetCommandLine(&count, &arguments);
    for (int i = 0; i + 1 < count; i += 2) {
        const std::string_view key = arguments[i];
        const char* value = arguments[i + 1];
        if (key == "mode") m_mode = ModeByName(value, m_mode);
        if (key == "mode" && std::string_view(value).ends_with(kFilmEnding)) m_film = value;
        if (key == "package") g_packageManager->SetPackagePriority(value, QGM_PRIORITY_NEEDED, 0);
        if (key == "district") g_gameData.m_district = g_battleInfo->m_arena = NumberBelow(QGM_LEVEL_COUNT, value);
        if (key == "room") g_gameData.m_room = NumberBelow(kRoomsPerLevel, value);
        if (key == "player") ChoosePlayer(value);
        if (key == "robot") ChooseEnemy(value);
        if (key == "debug") g_debug.ShowPage(value);
    }
}

// ---- Logos

void QGM_BootGameState::Update() {
    if (!g_packageManager->FinishedLoadingNeeded()) return;
    if (g_requestReset) {
        g_requestReset = 0;
        m_stage = 0;
        m_firstPass = true;
        m_shutdownRequested = false;  // the last mode may just have ended
        g_musicManager->SetCurrentTrack(NameCRC{}, kMusicFade, 0, 0);
        return;
    }
    QGM_GameState::Update();
    if (m_stage <= kLogos)
        UpdateLogos();
    else
        StartMode();
    m_fadeIn->Update();
    m_fadeOut->Update();
}

void QGM_BootGameState::UpdateLogos() {
    const bool skippable = m_timer > kSkipFrom && m_timer < kSkipUntil;
    if (skippable && IsPressed(QGM_BUTTON_A)) {
        m_timer = kSkippedTimer;
        m_fadeIn->StopFade();
        m_fadeOut->SetFade(QGM_FADE_OPACITY, kSkippedFade, QGM_FADE_OUT, 0);
    }
    if (m_stage == 0 || m_timer > kLogoSeconds) StartNextLogo();
}

void QGM_BootGameState::StartNextLogo() {
    ++m_stage;
    m_timer = 0;
    m_fadeIn->SetFade(QGM_FADE_OPACITY, kLogoFade, QGM_FADE_IN, 0);
    m_fadeOut->SetFade(QGM_FADE_OPACITY, kLogoFade, QGM_FADE_OUT, kFadeOutStart);
    m_fadeIn->StartFade();
    m_fadeOut->StartFade();
}

// The mode lies above this state, which wakes up again only when the mode has ended.
void QGM_BootGameState::StartMode() {
    m_fadeIn->StopFade();
    m_fadeOut->StopFade();
    const auto& [name, state, open, repeats, needsCard] = kModes[m_mode];
    if (needsCard && !std::exchange(m_wasCardRead, true))
        return void(OpenLoadSave(QGM_LOAD_GLOBAL, "Load Global Data"));
    if (!m_firstPass && !repeats) return RequestShutdown();
    m_firstPass = false;
    if (m_film.empty() && !open) {
        g_gameStateStack->m_nextState = state;
        return;
    }
    open ? open() : OpenNextState(state);
    if (!m_film.empty()) OpenVideo(m_film.c_str());
}

void QGM_BootGameState::Draw() {
    if (m_stage >= 1 && m_stage <= kLogos) m_logos[m_stage - 1]->Draw();
    m_fadeOut->Draw();
    m_fadeIn->Draw();
}

int QGM_BootGameState::ReadyToShutdown() {
    return !m_firstPass && !g_packageManager->IsLoading() && QGM_ResourceGameState::ReadyToShutdown();
}
