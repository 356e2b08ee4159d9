/*
 * Leads the player from the last robot won in a district to its boss and on to the next district.
 * Init ties it to the room, and until then Update and Draw do nothing. Update arms the trigger,
 * prepares the boss's room and takes the result of the battle; UpdateDialog turns buttons into
 * Action and CancelAction, while Draw fades the sign in and out. Losing brings the player back to
 * the room, and winning goes through DistrictFinished, which opens the states that follow. What
 * differs between districts stands in kDistricts.
 */
#include "room/bossTrigger.h"

#include <algorithm>

#include "core/controller.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "progress/battleInfo.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "room/explore.h"
#include "sound/sfxManager.h"
#include "states/battles.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kSignX = 185, kSignY = 160, kSignAlpha = 0.9f, kSignSeconds = 0.25f, kSignDelay = 0.07f;
constexpr float kSwollen = 1.15f, kSwellSeconds = 0.5f;
constexpr float kReadSeconds = 0.7f, kBackSeconds = 0.5f;

struct District {
    int next;             // the district that follows; -1: the story ends
    int bossRoom;         // -1: the way to the boss needs no opening
    const char* gone[3];  // blocks that stand in that way
    const char* lines[2];
    int before = 0;            // the scene between the way there and the battle
    int after[2] = {};         // those that follow a victory, the last one first
    _TBVector3 marker = {};    // how far the exit's marker comes out
    int respawnAfterLoss = 0;  // an area that nobody enters by himself
};
// Indexed by district, so the rows follow the order of the levels. Scene number 0 means that there
// is none.
const District kDistricts[QGM_LEVEL_COUNT] = {
    {QGM_LEVEL_PLUMBROOKDAY, -1, {}, {"STR_MARIT_BOSS_RESIDENTIAL", "STR_MARIT_BOSS_RESIDENTIAL2"}, 0, {5}},
    {QGM_LEVEL_CONSTRUCTION,
     7,
     {"door_left", "door_right", "door_blocker"},
     {"STR_MARIT_BOSS_PLUMBROOKDAY"},
     2,
     {4, 3},
     {0, 250, -125}},
    {QGM_LEVEL_VOSSABASE,
     2,
     {"Laser;B", "Laser_Dummy;B"},
     {"STR_MARIT_BOSS_PLUMBROOKNIGHT", "STR_MARIT_BOSS_PLUMBROOKNIGHT_TEXT2"},
     2,
     {3},
     {125, 250, -125}},
    {QGM_LEVEL_PLUMBROOKNIGHT,
     6,
     {"gate_blocker"},
     {"STR_MARIT_BOSS_CONSTRUCTION", "STR_MARIT_BOSS_CONSTRUCTION_TEXT2"},
     2,
     {4, 3},
     {125, 500, 125},
     -24},
    {-1, -1, {}, {"STR_CONTROL_ROOM_TEXT5"}}};
constexpr char kGate[] = "gate";  // opens by itself
constexpr char kExitMarker[] = "boss_exit_marker";

QGM_TextureOverlay* AddSign(QGM_OverlaySet* set, const char* file) {
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EXPLORE, file);
    return AddPicture(set, texture, {kSignX, kSignY, 0, 0, kUnseen});
}

}  // namespace

void QGM_BossBattleTrigger::Init(QGM_Explore* explore) {
    m_explore = explore;
    for (const char* line : kDistricts[explore->m_district].lines)
        if (line) m_dialog.Say(line, QGM_PORTRAIT_MARIT);
    m_dialog.ResetDialog();
    m_set = AddSet(*explore->m_overlayManager, "Marit");
    m_bubble = AddSign(m_set, "speech_marit.tga");
    m_button = AddSign(m_set, "icon_back_x.tga");
}

// ---- Once a picture

int QGM_BossBattleTrigger::Update() {
    if (!m_explore) return 0;
    // A bossRoom of -1 matches no room, so those districts are left as they are.
    if (m_armed && !m_roomEdited && m_explore->m_room == kDistricts[m_explore->m_district].bossRoom)
        EditRoomForBoss();
    // A battle that is no longer pending has been fought.
    if (m_explore->m_bossBattle && !m_explore->m_bossBattlePending) TakeResult();

    QGM_PlayerBlock* player = m_explore->m_player;
    const bool wakes = !m_armed && !player->m_busy && m_explore->m_camera.m_mode != QGM_CAMERA_CASE;
    // m_autoStart arms it whatever has been won. Otherwise the garage is searched until the
    // trigger is armed, but not while he is busy or in a camera case.
    if (m_autoStart || (wakes && AllRobotsDefeated())) {
        m_armed = 1;
        player->m_triggerZone = player->m_previousTriggerZone = QGM_ZONE_BOSS;
    }
    return m_explore->m_bossBattle;
}

int QGM_BossBattleTrigger::AllRobotsDefeated() const {
    for (int room = 0; room < kRoomsPerLevel; ++room) {
        const int robot = GetRobotToWin(m_explore->m_district, room);
        // A negative number marks a room without a robot to win, and a district without any counts
        // as done.
        if (robot >= 0 && !g_gameData.m_garage.m_collected[robot]) return 0;
    }
    return 1;
}

void QGM_BossBattleTrigger::EditRoomForBoss() {
    const auto find = [this](const char* name) { return m_explore->m_collision.BlockFinder(name); };
    for (const char* name : kDistricts[m_explore->m_district].gone) {
        QGM_CollisionBlock* block = name ? find(name) : nullptr;
        if (block) block->Remove();
    }
    QGM_CollisionBlock* marker = find(kExitMarker);
    // The marker is moved from where it stands, so a second run would move it twice, by 500
    // instead of 250 upwards with the second row. m_roomEdited prevents that.
    if (marker)
        marker->SetPosition(marker->m_at[QGM_POS_CURRENT].position + kDistricts[m_explore->m_district].marker,
                            QGM_POS_CURRENT);
    QGM_CollisionBlock* gate = find(kGate);
    if (gate && gate->m_actor) gate->m_actor->PlayAnim("open", 0, 1, 1);
    if (QGM_HelpMarker* hint = m_explore->HelpMarkerFinder("closed gate")) hint->SilenceForGood();
    m_roomEdited = true;
}

// Whoever lost begins anew before the boss.
void QGM_BossBattleTrigger::TakeResult() {
    // Cleared first, or the next Update would take the same result again.
    m_explore->m_bossBattle = 0;
    if (g_battleInfo->m_result != 1) {
        const int respawn = kDistricts[m_explore->m_district].respawnAfterLoss;
        // With 0 in the table the respawn place stays as it was.
        if (respawn) g_gameData.m_respawn = respawn;
        return m_explore->ChangeArea(m_explore->m_room, m_explore->m_district, kNoExit);
    }
    g_gameData.m_respawn = -1;
    DistrictFinished();
}

void QGM_BossBattleTrigger::DistrictFinished() {
    if (g_gameStateStack->m_head != m_explore) return;
    const int district = m_explore->m_district, next = kDistricts[district].next;
    g_gameSave.m_bonus.CompleteDistrict(district, g_gameData.m_character);
    if (next < 0) {
        m_explore->RequestShutdown();
        OpenNextState(QGM_NEXT_CREDITS);
        OpenLoadSave(QGM_SAVE_GLOBAL, "Save After Vastor");  // above them: it comes first
        return;
    }
    g_gameData.m_nextDistrict = next;
    g_gameData.m_districtOpen[next] = 1;
    g_maritMessageViewed = 0;
    OpenNextState(QGM_NEXT_DISTRICT);
    // Each scene opens above the one before, and all of them above the next district: with {4, 3},
    // scene 3 plays first, then 4, then the district opens.
    for (int scene : kDistricts[district].after)
        if (scene) m_explore->TriggerCutscene(scene);
}

void QGM_BossBattleTrigger::StartBattle() {
    StartStoryBattle(g_districtCompletionRobots[m_explore->m_district]);
    const int district = m_explore->m_district, scene = kDistricts[district].before;
    // Where players arrive in a district, the room's number only tells that they have seen that scene.
    const bool isEntrance = m_explore->m_room == g_districtEntranceRooms[district];
    // The scene is opened after the battle so that it plays before it. TriggerCutscene sets the
    // number to -1, so another try after a defeat goes straight to the battle. In an entrance room
    // the scene comes each time.
    if (scene && (isEntrance || g_gameData.GetCutsceneNumber(-1, -1) != -1)) m_explore->TriggerCutscene(scene);
}

// ---- Talking

void QGM_BossBattleTrigger::UpdateDialog() {
    QGM_PlayerBlock* player = m_explore->m_player;
    if (m_dialog.IsShown()) {
        if (IsPressed(QGM_BUTTON_A))
            Action();
        else if (IsPressed(QGM_BUTTON_B))
            CancelAction();
        return;
    }
    if (!m_autoStart && (player->m_nearHelpMarker || m_explore->m_dialogHoldOff > 0)) return;

    const bool inAir = m_explore->IsPlayerInAir();
    // X pressed in the air sets m_dialogRunning, so the following calls skip the test of the
    // button and wait at the return below until he has landed; then Action shows the first line.
    if (!m_dialogRunning) {
        if (!IsPressed(QGM_BUTTON_X) || player->m_busy || player->m_controlsLocked || player->m_talking) return;
        if (inAir) m_autoStart = m_dialogRunning = 1;  // he speaks once he has landed
    }
    if (inAir || player->m_talking) return;
    Action();
    player->PlayOnly("breathe", 1);
}

int QGM_BossBattleTrigger::Action() {
    QGM_PlayerBlock* player = m_explore->m_player;
    player->m_idleTime = 0;
    m_bubble->SetInfo(QGM_INFO_SCALE, 1, 1, 1, 1);
    g_maritMessageViewed = 1;
    // All three follow the dialog: they stay set while there is a line to show and are cleared
    // together at its end, which frees the player. After a new line A is ignored for 0.7 seconds,
    // so that a hasty press doesn't skip it.
    m_dialogRunning = player->m_talking = player->m_frozen = m_dialog.DisplayNextDialog();
    if (m_dialogRunning)
        g_controller[0].IgnoreButton(QGM_BUTTON_A, kReadSeconds);
    else
        m_autoStart = 0;
    return m_dialogRunning;
}

int QGM_BossBattleTrigger::CancelAction() {
    m_explore->m_player->m_idleTime = 0;
    if (!m_dialog.DisplayPrevDialog()) return 0;
    g_controller[0].IgnoreButton(QGM_BUTTON_B, kBackSeconds);
    m_explore->m_sfxManager->PlaySfx(QGM_SFX_BACK);
    return 1;
}

// ---- The sign that X lets her speak

int QGM_BossBattleTrigger::Draw() {
    if (!m_explore) return 0;
    const bool wanted =  // a camera case has its own sign there
        m_explore->m_player->m_triggerZone == QGM_ZONE_BOSS && m_explore->m_camera.m_mode != QGM_CAMERA_CASE;
    // Only on a change, since starting the fade anew with each picture would keep it from
    // finishing.
    if (wanted != m_promptShown) ShowPrompt(wanted);
    return 1;
}

// It swells until the player has heard her once.
void QGM_BossBattleTrigger::ShowPrompt(bool on) {
    m_promptShown = on;
    m_bubble->SetInfo(QGM_INFO_SCALE, 1, 1, 1, 1);
    for (QGM_TextureOverlay* sign : {m_bubble, m_button})
        sign->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, on ? kSignAlpha : 0, kSignSeconds, kSignDelay);
    if (!on || g_maritMessageViewed) return;
    m_bubble->AlterTo(QGM_INFO_SCALE, kSwollen, kSwollen, 1, 1, kSwellSeconds, kSignDelay, 0,
                      QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
    // The sound comes once per trigger, however often the sign returns.
    if (!m_promptHeard) m_explore->m_sfxManager->PlaySfx("pressstart.wav");
    m_promptHeard = true;
}
