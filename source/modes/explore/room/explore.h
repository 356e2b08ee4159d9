// A room of the town. The player walks, pushes blocks, talks, meets robots. Only one room exists at a time: doors,
// restarts and lost battles end it, and the stack builds the next one.
// Those of the story derive from it: see rooms/storyRoom.h.
// The constructor may push a cutscene, so that the rest of it runs while another state is active: everything here
// uses the room's own managers, never the current ones.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "blocks/collisionSystem.h"
#include "overlays/fade.h"
#include "player/playerBlock.h"
#include "resources/packageNames.h"
#include "room/actionIcon.h"
#include "room/areas.h"
#include "room/bossTrigger.h"
#include "room/exploreCam.h"
#include "room/exploreFx.h"
#include "room/exploreHud.h"
#include "room/helpMarker.h"
#include "room/messenger.h"
#include "room/restartPrompt.h"
#include "states/resourceGameState.h"

class QGM_DataResource;
class QGM_LightSource;
class QGM_OverlaySet;
class QGM_ScriptResource;
struct QGM_RoomRow;

class QGM_Explore : public QGM_ResourceGameState {
  public:
    explicit QGM_Explore(const char* name);
    ~QGM_Explore() override;

    void Draw() override;
    void DrawAll() override;
    void Update() override;
    int Activate() override;
    int Deactivate() override;
    void Restart() override;  // builds the same room again
    void PreDraw() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event, char* args) override;
    virtual int Init();                                   // 0 when the room can't be played
    virtual void LetGo(const QGM_CollisionBlock* block);  // it leaves the room: whoever points to it forgets it
    virtual void SkipCutscene() {}                        // a switch asks for one that was seen
    virtual bool HoldsJumpBack() const { return false; }

    void ChangeArea(int room, int district, int lastExit);
    void FinishRoom();
    int IsRoomFinished() const;
    void TriggerCutscene(int scene);
    // tutorial: the lesson, or 0. afterBattle: 0 the room goes on, 1 it is built again after the save.
    void SpawnBattle(QGM_ERobot enemy, int tutorial = 0, int afterBattle = 0);
    void ExpectBattle(QGM_ERobot enemy);  // it is there when the player meets the robot
    bool IsBattleStarting() const { return m_battleStage != BATTLE_NONE; }
    bool IsInterrupted() const;  // the step, or the picture, is the last one for now
    void FadeIn();               // from black; at its end the player has the controls
    bool IsPlayerInAir() const;  // or has just landed
    bool IsFadingIn() const { return m_fadeInState != QGM_FADESTATE_IDLE; }
    void ShowHud(int on, float seconds);  // with its counters; battles and camera cases hide all of it

    // NULL when the room has no more of them.
    QGM_HelpMarker* AddHelpMarker();
    QGM_FadeArea* AddFadeArea();
    QGM_RespawnArea* AddRespawnArea();
    QGM_HelpMarker* HelpMarkerFinder(const char* name) const;

    const int m_district, m_room;
    const QGM_RoomRow& m_row;
    QGM_PlayerBlock* m_player = nullptr;  // the collision system's; NULL until the script has been read
    QGM_ActorResource* m_playerActor = nullptr;
    QGM_LightSource* m_sun;
    QGM_OverlaySet* m_hudSet;   // also for speech bubbles
    QGM_OverlaySet* m_skipSet;  // says how a camera case is skipped

    // The parts are destroyed from the last to the first: the player's block and all others with the system.
    QGM_ExploreCam m_camera{this};
    QGM_ExploreFX m_roomFx{this};
    QGM_CollisionSystem m_collision{this};
    QGM_Messenger m_messenger{this};
    QGM_BossBattleTrigger m_bossTrigger;
    QGM_ExploreHud m_hud;

    std::vector<QGM_ActorResource*> m_exitMarkers;  // seen while the player is in a fade area
    std::array<std::unique_ptr<QGM_HelpMarker>, 10> m_helpMarkers;
    std::array<std::unique_ptr<QGM_FadeArea>, 4> m_fadeAreas;
    std::array<std::unique_ptr<QGM_RespawnArea>, 8> m_respawnAreas;

    bool m_initialised = false;
    int m_waterHazard;            // small hazards are water; 0: the first large one lets the player fall away
    int m_bossBattle = 0;         // was started; the boss trigger reads its result
    int m_bossBattlePending = 0;  // starts at the end of this picture
    float m_timeInRoom = 0;
    float m_dialogHoldOff = 0;   // seconds until the next dialog may begin
    float m_helpMarkerTime = 0;  // seconds until the messenger leaves

  private:
    enum BattleStage { BATTLE_NONE, BATTLE_EFFECTS, BATTLE_FOUGHT, BATTLE_REBUILD };

    void RememberWay();
    void MakeSun();
    void MakeSkipText();
    int WaitForScript();
    int ParseScript();
    void RecallRoomDialog();
    void TellOfRobots();
    void MakePlayer();

    void RunPicture();
    void RunSteps();
    int UseTeamButton();
    void UseCameraButtons();
    void UseTalkButton();
    void RepeatRoomDialog();
    void UpdateHelpMarkers();
    void UpdateAreas();

    int UseDoor();
    void UpdateFadeIn();

    int UpdateBattleSpawning();
    void ShowBattleEffects();
    int EndFight();
    void OpenWhatWaits();

    QGM_ScriptResource* m_script;
    QGM_DataResource* m_tiles;
    bool m_loadedTwice = false;

    QGM_ActionIcon m_actionIcon{m_hudSet};
    QGM_RestartPrompt m_restartPrompt{this};
    QGM_FadeManager m_fadeIn, m_fadeOut;
    QGM_EFadeState m_fadeInState = QGM_FADESTATE_IDLE;
    bool m_leaving = false;

    BattleStage m_battleStage = BATTLE_NONE;
    float m_battleCountdown = 0;  // seconds
    QGM_ERobot m_enemy{};
    int m_tutorial = 0, m_afterBattle = 0;
    bool m_savePending = false;
};
