/*
 * Sets up a room of the story, from the saved game to the moment when it can be played. The
 * constructor reads district and room from g_gameData, makes the HUD and asks for the script and
 * the tiles; WaitForScript then calls Init, which makes the player and parses the script, so there
 * is no player before that. Help markers and areas live in fixed slots, and the markers' slot
 * numbers are also bits in the saved game. What has to outlast the room is written to g_gameData,
 * where the next room's constructor finds it.
 */
#include "room/explore.h"

#include <algorithm>

#include "bKernel/log.h"
#include "bKernel/text.h"
#include "core/controller.h"
#include "effects/light.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "progress/battleInfo.h"
#include "progress/robotData.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "rooms/storyRoom.h"
#include "script/parserExplore.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr int kFirstLives = 5;  // of whoever goes on after the game was over
constexpr float kFadeSeconds = 1;
constexpr int kShadowSize = 128;
constexpr float kEverywhere = 999999;

constexpr const char* kMusic[QGM_LEVEL_COUNT] = {"explore_residential.wav", "explore_plumbrookday.wav",
                                                 "explore_plumbrooknight.wav", "explore_construction.wav",
                                                 "explore_vossabase.wav"};

struct Hero {
    const char* name;  // also of the folder of his voice
    const char* model;
    QGM_ECharacter package;
};
constexpr Hero kHeroes[] = {{"lorna", "lorna.obe", QGM_CHAR_LORNA}, {"halden", "halden.obe", QGM_CHAR_HALDEN}};
// Character 1 is the second hero; any other value gives the first.
const Hero& PlayedHero() { return kHeroes[g_gameData.m_character == 1]; }

}  // namespace

// ---- Start

QGM_Explore::QGM_Explore(const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_EXPLORE),
      m_district(g_gameData.m_district),
      m_room(g_gameData.m_room),
      m_row(FindRoomRow(m_district, m_room)),
      m_sun(m_lightManager->AddLightSource(new QGM_LightSource(0))),
      m_hudSet(AddSet(*m_overlayManager, "Explore Hud")),
      m_skipSet(AddHiddenSet(*m_overlayManager, "Explore Skip Set")),
      m_waterHazard(!m_row.isDry) {
    m_hudSet->SetDrawReverse(1);
    m_pauseEnabled = false;  // until the picture is clear
    RememberWay();
    MakeSun();
    MakeSkipText();
    m_hud.lives = std::make_unique<QGM_LifeCounter>(this);
    m_hud.robots = std::make_unique<QGM_RobotCounter>(this);
    // Without a meter m_hud.battery stays empty, so whoever uses it has to test it first.
    if (m_district != QGM_LEVEL_RESIDENTIAL) m_hud.battery = std::make_unique<QGM_BatteryMeter>(this);
    m_fadeIn.SetFade(QGM_FADE_OPACITY, kFadeSeconds, QGM_FADE_IN, m_row.fadeDelay);
    m_fadeOut.SetFade(QGM_FADE_OPACITY, kFadeSeconds, QGM_FADE_OUT, 0);
    FadeIn();

    const NameCRC package = PackageCRC(RoomPackageName(QGM_ELevel(m_district), m_room));
    // The choice falls here, so a room finished during play keeps its script until it is built
    // again.
    m_script = g_resourceManager->AddResource(
        new QGM_ScriptResource(package, IsRoomFinished() ? "completed.cbs" : "script.cbs"));
    m_tiles =
        g_resourceManager->AddResource(new QGM_DataResource(package, "tiledata.qvx", QGM_DATAORDER_BIGENDIAN));

    // Made before the script is parsed, so it takes slot 0 and the script's markers start at slot
    // 1.
    QGM_HelpMarker* repeater = AddHelpMarker();  // of the room's last dialog
    repeater->m_armed = repeater->m_rememberAsRoomDialog = 0;
    repeater->m_radius = kEverywhere;

    const int cutscene = g_gameData.GetCutsceneNumber(-1, -1);
    if (cutscene > 0) TriggerCutscene(cutscene);
}

QGM_Explore::~QGM_Explore() {
    g_gameData.m_previousRoom = m_room;
    g_gameData.m_previousDistrict = m_district;
}

// Who comes back to the same room has still entered it from where he came.
void QGM_Explore::RememberWay() {
    QGM_GameSlotData& story = g_gameData;
    // From room 2 into room 5, m_enteredFrom becomes 2. When 5 is built again after a battle,
    // m_previousRoom is 5 too and the 2 stays. A new district clears both, as its room numbers
    // mean other rooms.
    if (story.m_previousDistrict != m_district)
        story.m_enteredFrom = story.m_previousRoom = -1;
    else if (story.m_previousRoom != m_room)
        story.m_enteredFrom = story.m_previousRoom;
    story.m_nextDistrict = -1;
    story.m_rebuildExplore = 0;
    // 0 lives are still a game that goes on; a negative count means that it was over.
    if (story.m_lives < 0) story.m_lives = kFirstLives;
}

void QGM_Explore::MakeSun() {
    constexpr float kTowardsSun[4] = {1, 1, -1, 1};
    m_sun->SetAsDirectional(kTowardsSun);
    m_sun->SetColour(100, 100, 100);
    std::fill_n(m_ambientColour, 3, 0.65f);
    bUnit(_TBVector3{1, 5, -1}).Store(m_shadowDirection);
}

void QGM_Explore::MakeSkipText() {
    char16_t text[kLongestText + 1];
    bkStringSprintf16(text, std::size(text), "@(X) %S", g_strings->String("STR_BATTLE_SKIPANIM"));
    AddText(m_skipSet, {160, 180, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_PLATE}, text);
}

// ---- Activation

int QGM_Explore::Activate() {
    const bool knowsGarage = g_gameData.CheckFlagStatus(QGM_STORY_BATTERYEXPLAINED);
    const auto text = [](const char* key) { return g_strings->String(key); };
    AddControlPadHelp({text("STR_EXPLORE_HELP_MOVE"), text("STR_EXPLORE_HELP_MOVE"), text("STR_EXPLORE_HELP_JUMP"),
                       text("STR_EXPLORE_HELP_ACTION"), text("STR_EXPLORE_HELP_MESSAGE"),
                       text(knowsGarage ? "STR_RUDDOCK_PIT" : "STR_EXPLORE_HELP_NONE"),
                       text("STR_EXPLORE_HELP_CAMERA"), text("STR_EXPLORE_HELP_ZOOM"),
                       text("STR_EXPLORE_HELP_PAUSE"), text("STR_EXPLORE_PUZ_ANGLE")});
    QGM_ResourceGameState::Activate();
    g_loadingScreen->ShowLoading(0);

    const auto district = QGM_ELevel(m_district);
    g_packageManager->SetRoomPackagePriority(district, m_room, QGM_PRIORITY_NEEDED);
    for (QGM_ECharacter character : {PlayedHero().package, QGM_CHAR_WIMBO})
        g_packageManager->SetCharPackagePriority(character, QGM_PRIORITY_NEEDED);
    // The sound packages of the districts follow one another, so the district's number is the
    // distance from the first.
    for (int package : {int(QGM_MISC_EXPLORE), QGM_MISC_SFXRESIDENTIAL + m_district})
        g_packageManager->SetMiscPackagePriority(QGM_EMiscPackage(package), QGM_PRIORITY_NEEDED);
    // Each character is the number of a room: "35" asks for rooms 3 and 5 ahead of time.
    for (char room : std::string_view(m_row.nearby))
        g_packageManager->SetRoomPackagePriority(district, room - '0', QGM_PRIORITY_MEDIUM);

    g_musicManager->SetCurrentTrack(kMusic[m_district], 0.5f, 2.5f, 255);
    g_controller[0].AwaitRelease(QGM_BUTTON_B);  // the press that led back here moves no block
    TellOfRobots();                              // a battle may have ended
    return 1;
}

int QGM_Explore::Deactivate() {
    if (m_player) m_player->NothingToSeeHere();
    return QGM_ResourceGameState::Deactivate();
}

// ---- The script

int QGM_Explore::Init() {
    if (m_tiles->m_loaded) m_collision.SetTileData(m_tiles);
    m_initialised = ParseScript();
    // Activate may have run before the script's markers were there. RecallRoomDialog has to
    // follow, because it compares and copies the lines that this may replace.
    TellOfRobots();
    RecallRoomDialog();
    return m_initialised;
}

int QGM_Explore::ParseScript() {
    // The trigger and the script come after the player, since both may work on him.
    MakePlayer();
    m_bossTrigger.Init(this);
    return QGM_ParserExplore(this).Parse(m_script->m_text, m_script->m_name);
}

// Markers that begin silent speak of what the player has done, and in a room that begins anew it isn't done. Then
// the last one in the script that has spoken counts, as in a loaded game, which doesn't know the lines.
void QGM_Explore::RecallRoomDialog() {
    auto& lines = g_gameData.m_helpDialogs[size_t(m_district)][size_t(m_room)];
    const auto isUndone = [&](const auto& marker) {
        return marker && !marker->m_armed && marker->Lines() == lines;
    };
    // Saved lines stay unless a silent marker holds the same ones.
    if (lines[0] && std::ranges::none_of(m_helpMarkers, isUndone)) return;
    lines = {};
    const int32_t spoken = g_gameData.m_roomState[size_t(m_district)][size_t(m_room)];
    for (size_t i = 0; i < m_helpMarkers.size(); ++i) {
        const QGM_HelpMarker* marker = m_helpMarkers[i].get();
        const bool counts = marker && marker->m_armed && marker->m_sayOnce && marker->m_radius > 0;
        // The bit of slot 3 is 8. The loop runs on after a hit, so that the last marker in slot
        // order wins, and the lines stay empty if none has spoken.
        if (counts && spoken & 1 << i) lines = marker->Lines();
    }
}

// A marker whose name begins with a robot's has one line for before that battle and one for after it. X repeats the
// one that holds.
void QGM_Explore::TellOfRobots() {
    const std::span names(g_robotNames, QGM_ROBOT_COUNT);
    for (const auto& marker : m_helpMarkers) {
        const auto isNamed = [&](const char* robot) { return marker && marker->m_name.starts_with(robot); };
        const auto robot = std::ranges::find_if(names, isNamed);
        if (robot == names.end()) continue;
        const auto lines = marker->Lines();
        // Kept apart, because SayInstead may leave the marker with one line, and a later call
        // still has to know the other.
        if (lines[1]) marker->m_afterBattle = lines[1];
        const bool isWon = g_gameData.m_garage.m_collected[robot - names.begin()];
        const int32_t line = isWon ? marker->m_afterBattle : lines[0];
        // With lines A and B, before the battle A is set alone; a further call finds A without a
        // second line and changes nothing. After a victory B differs from A and replaces it.
        if (line && (line != lines[0] || lines[1])) marker->SayInstead(line);
    }
}

void QGM_Explore::MakePlayer() {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    const Hero& hero = PlayedHero();
    m_playerActor = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC(CharPackageName(hero.package)), hero.model, "breathe", kFlags));
    m_playerActor->m_flags |= QGM_ACTOR_LIT;
    m_playerActor->SetupShadow(kShadowSize, kShadowSize);
    m_player = new QGM_PlayerBlock(&m_collision, this, QGM_BLOCK_PLAYER);
    m_player->m_soundFolder = hero.name;
    m_player->SetActor(m_playerActor);
    m_player->Bar(m_row.barred);
    m_player->m_shake = &m_camera.m_shake;
    m_collision.m_player = m_player;
    m_camera.m_actor = m_playerActor;
}

// A room without its script may have been pushed out of memory: it is loaded once more, with all else gone.
// Returns 1 once the room can be played.
int QGM_Explore::WaitForScript() {
    if (m_script->m_loaded) {
        if (!Init()) RequestShutdown();
        return m_initialised;
    }
    // As long as anything is loading, the script may still come.
    if (!g_packageManager->FinishedLoading()) return 0;
    // One new attempt is made; a second failure leaves the room, or a missing script would keep
    // the player waiting for good.
    if (m_loadedTwice) {
        bkPrintf("QGM_Explore: *** No script '%s' in '%s': the room is left ***\n", m_script->m_name.c_str(),
                 RoomPackageName(QGM_ELevel(m_district), m_room).c_str());
        RequestShutdown();
        return 0;
    }
    m_loadedTwice = true;
    g_packageManager->Flush(0);
    g_packageManager->SetRoomPackagePriority(QGM_ELevel(m_district), m_room, QGM_PRIORITY_NEEDED);
    return 0;
}

void QGM_Explore::LetGo(const QGM_CollisionBlock* block) {
    // The player keeps plain pointers to blocks in m_near and m_touching, so he has to drop them
    // before a block goes.
    m_player->LetGoOf(block);
    m_roomFx.LetGo(block);
}

// ---- What the room is told

int QGM_Explore::IsRoomFinished() const { return g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)]; }

void QGM_Explore::FinishRoom() {
    // A finished room stays finished, and the sound comes once.
    if (IsRoomFinished()) return;
    g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)] = 1;
    m_sfxManager->PlaySfx("pressstart.wav");
}

void QGM_Explore::TriggerCutscene(int scene) {
    // Cleared before the scene opens, or the constructor would play the scene again when the room
    // is built anew.
    g_gameData.SetCutsceneNumber(-1, -1, -1);
    OpenCutscene(m_district, scene);
    g_gameSave.m_bonus.SetCutsceneViewed(m_district, scene);
}

// ---- Areas

// NULL when all slots are taken.
template <class Thing, size_t kSlots, class... Arguments>
static Thing* AddTo(std::array<std::unique_ptr<Thing>, kSlots>& slots, Arguments... arguments) {
    // The first empty slot is taken, also one that was emptied earlier, so slot numbers follow the
    // order of the calls just as long as nothing is removed.
    const auto free = std::find(slots.begin(), slots.end(), nullptr);
    if (free == slots.end()) return nullptr;
    *free = std::make_unique<Thing>(arguments...);
    return free->get();
}

// What a pickup has had to say makes room for the next.
QGM_HelpMarker* QGM_Explore::AddHelpMarker() {
    // This deletes markers, so a pointer to a passing marker isn't to be kept beyond the next
    // call.
    for (auto& marker : m_helpMarkers)
        if (marker && marker->m_passing && marker->HasSpoken()) marker.reset();
    QGM_HelpMarker* marker = AddTo(m_helpMarkers, this);
    // Until the script has been parsed m_initialised is 0, and markers made by then aren't cleared
    // above: their slot numbers have to hold, since the saved game knows them by these.
    if (marker) marker->m_passing = m_initialised;
    return marker;
}

QGM_FadeArea* QGM_Explore::AddFadeArea() { return AddTo(m_fadeAreas); }
QGM_RespawnArea* QGM_Explore::AddRespawnArea() { return AddTo(m_respawnAreas); }

QGM_HelpMarker* QGM_Explore::HelpMarkerFinder(const char* name) const {
    const auto found =
        std::ranges::find_if(m_helpMarkers, [=](const auto& marker) { return marker && marker->m_name == name; });
    // Several markers may share a name; the one in the lowest slot is returned.
    return found == m_helpMarkers.end() ? nullptr : found->get();
}
