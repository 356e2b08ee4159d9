// A room of the town. The player walks, pushes blocks, talks, meets robots. Only one room exists at a time: doors,
// restarts and lost battles end it, and the stack builds the next one.
// Rooms with rules of their own derive from it. They override Init, Update, Activate and LetGo, and call these.
// The constructor may push a cutscene, so that the rest of it runs while another state is active: everything here
// uses the room's own managers, never the current ones.
#pragma once

#include <array>
#include <memory>

#include "blocks/collisionSystem.h"
#include "overlays/fade.h"
#include "player/playerBlock.h"
#include "resources/packageNames.h"
#include "room/areas.h"
#include "room/bossTrigger.h"
#include "room/exploreCam.h"
#include "room/exploreFx.h"
#include "room/exploreHud.h"
#include "room/helpMarker.h"
#include "states/resourceGameState.h"

class QGM_LightSource;
class QGM_OverlaySet;
class QGM_ScriptResource;

class QGM_Explore : public QGM_ResourceGameState {
  public:
    explicit QGM_Explore(const char* name);
    ~QGM_Explore() override;

    void DrawAll() override;
    void Draw() override;
    void Update() override;
    int Activate() override;
    int Deactivate() override;
    void Restart() override;  // builds the same room again
    void PreDraw() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event, char* args) override;
    virtual int Init();                                   // 0 when the room can't be played
    virtual void LetGo(const QGM_CollisionBlock* block);  // it leaves the room: whoever points to it forgets it

    void ChangeArea(int room, int district, int lastExit);
    void FinishRoom();
    int IsRoomFinished() const;
    void TriggerCutscene(int scene);
    // tutorial: the lesson, or 0. afterBattle: 0 the room goes on, 1 it is built again after the save.
    void SpawnBattle(QGM_ERobot enemy, int tutorial = 0, int afterBattle = 0);
    bool IsBattleStarting() const { return m_spawnState != 0; }
    void FadeIn();                        // from black; at its end the player has the controls
    void ShowHud(int on, float seconds);  // with its counters; battles and camera cases hide all of it

    // NULL when the room has no more of them.
    QGM_HelpMarker* AddHelpMarker();
    QGM_FadeArea* AddFadeArea();
    QGM_RespawnArea* AddRespawnArea();
    QGM_HelpMarker* HelpMarkerFinder(const char* name) const;

    const int m_district, m_room;
    QGM_PlayerBlock* m_player = nullptr;  // the collision system's; NULL until the script has been read
    QGM_ActorResource* m_playerActor = nullptr;
    QGM_LightSource* m_sun = nullptr;
    QGM_OverlaySet* m_hudSet = nullptr;   // also for speech bubbles
    QGM_OverlaySet* m_skipSet = nullptr;  // says how a camera case is skipped

    // The parts are destroyed from the last to the first: the player's block and all others with the system.
    QGM_ExploreCam m_camera{this};
    QGM_ExploreFX m_roomFx{this};
    QGM_CollisionSystem m_collision{this};
    QGM_BossBattleTrigger m_bossTrigger;
    QGM_ExploreHud m_hud;

    std::array<std::unique_ptr<QGM_HelpMarker>, 10> m_helpMarkers;
    std::array<std::unique_ptr<QGM_FadeArea>, 4> m_fadeAreas;
    std::array<std::unique_ptr<QGM_RespawnArea>, 8> m_respawnAreas;

    bool m_initialised = false;
    int m_waterHazard = 1;        // small hazards are water; 0: the first large one lets the player fall away
    int m_bossBattle = 0;         // was started; the boss trigger reads its result
    int m_bossBattlePending = 0;  // starts at the end of this picture
    float m_timeInRoom = 0;
    float m_dialogHoldOff = 0;   // seconds until the next dialog may begin
    float m_helpMarkerTime = 0;  // seconds until the messenger leaves

  private:
    int ParseScript();

    int m_spawnState = 0;
};
