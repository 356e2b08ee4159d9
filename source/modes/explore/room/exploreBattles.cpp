// Battles that begin in a room, and what follows them.
#include <utility>

#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "room/explore.h"
#include "sound/sfxManager.h"
#include "states/battles.h"

namespace {

constexpr float kEffectSeconds = 2, kHudSeconds = 1;
constexpr int kWon = 1;

}  // namespace

void QGM_Explore::ExpectBattle(QGM_ERobot enemy) {
    g_packageManager->SetRobotSpeechPackagePriority(enemy, QGM_PRIORITY_HIGH);
    g_packageManager->SetRobotPackagePriority(enemy, 0, QGM_PRIORITY_HIGH);
    g_packageManager->SetArenaPackagePriority(QGM_ELevel(m_district), 0, QGM_PRIORITY_HIGH);
    g_packageManager->SetMiscPackagePriority(QGM_MISC_BATTLERES, QGM_PRIORITY_HIGH);
}

// Only sets the first stage; UpdateBattleSpawning carries the battle on from there. Until the
// stage is back at BATTLE_NONE a further call changes nothing, so the enemy and the lesson already
// chosen stay.
void QGM_Explore::SpawnBattle(QGM_ERobot enemy, int tutorial, int afterBattle) {
    if (IsBattleStarting()) return;
    m_enemy = enemy;
    m_tutorial = tutorial;
    m_afterBattle = afterBattle;
    m_battleStage = BATTLE_EFFECTS;
    m_battleCountdown = kEffectSeconds;
    for (const char* effect : {"battletwist", "battleflash"}) {
        QGM_FxInstance* instance = m_fxManager->StartEffect(effect, nullptr, kUntilStopped, 0);
        if (instance) instance->m_flags |= QGM_FX_VOLATILE;  // it ends as the battle begins
    }
    m_sfxManager->PlaySfx("explore\\encounterrobot.wav");
    ShowHud(0, kHudSeconds);
}

// 1 while the room must not run.
int QGM_Explore::UpdateBattleSpawning() {
    switch (m_battleStage) {
        case BATTLE_NONE: return 0;
        case BATTLE_EFFECTS: ShowBattleEffects(); return 1;
        case BATTLE_FOUGHT: return EndFight();
        case BATTLE_REBUILD: ChangeArea(m_room, m_district, kNoExit); return 1;
    }
    return 0;
}

void QGM_Explore::ShowBattleEffects() {
    m_battleCountdown -= g_frame.m_gameFrameTime;
    if (m_battleCountdown < 0) {
        m_fxManager->StopAllVolitileEffects();
        QGM_CollisionBlock* robot = m_collision.m_pendingRobot;
        if (robot && robot->m_actor) robot->m_actor->m_flags &= ~QGM_ACTOR_DRAWN;  // it isn't here afterwards
        // The stage moves on before the battle starts, so that the next UpdateBattleSpawning goes
        // to EndFight and doesn't start the battle again.
        m_battleStage = BATTLE_FOUGHT;
        StartStoryBattle(m_enemy, m_tutorial);
        return;
    }
    // The room stands still meanwhile, so what must go on moving is updated here. The camera is
    // frozen: it doesn't follow the player, and the time of a running camera case stops.
    m_fxManager->Update();
    m_overlayManager->Update();
    m_camera.Update(0, 1);
}

int QGM_Explore::EndFight() {
    m_savePending = g_battleInfo->m_result == kWon;
    // The rebuild waits for the next call, so that a save screen can be opened first. The 1 keeps
    // the room from running in between.
    if (m_afterBattle) {
        m_battleStage = BATTLE_REBUILD;
        OpenWhatWaits();
        return 1;
    }
    m_battleStage = BATTLE_NONE;
    ShowHud(1, kHudSeconds);
    return 0;
}

// Screens that wait for the end of a picture, when what follows from the last battle has been done.
void QGM_Explore::OpenWhatWaits() {
    // At most one screen opens for each call, and the save goes first; a boss battle that is
    // pending then keeps its flag for a later call. Once shutdown is requested, the flag is
    // cleared without a battle.
    if (std::exchange(m_savePending, false))
        OpenLoadSave(QGM_SAVE_STORY, "Post Battle Save", nullptr, 1);
    else if (std::exchange(m_bossBattlePending, 0) && !m_shutdownRequested)
        m_bossTrigger.StartBattle();
}
