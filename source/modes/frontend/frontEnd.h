// The game's menu. It lies at the bottom of all that is started from it, and shows the same page again when that
// has ended. Its pages (frontEndMenu.h) stand before a street and the logo, with a robot flying about. On the main
// page the game begins to show itself when nobody plays.
#pragma once

#include <functional>

#include "frontEndMenu.h"
#include "progress/minigames.h"
#include "states/battles.h"
#include "states/resourceGameState.h"

class QGM_ActorOverlay;
class QGM_LightSource;
class QGM_OverlaySet;
class QGM_StoryStart;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_FrontEnd : public QGM_ResourceGameState {
  public:
    explicit QGM_FrontEnd(const char* name);
    ~QGM_FrontEnd() override;

    int Activate() override;
    void Update() override;
    void Draw() override;

    void ShowPage(QGM_EMenuPage page);  // in place of the present one
    const QGM_FrontEndMenu* GetPage() const { return m_currentPage; }
    // Opens another mode when nothing of this one is left to do. The last one asked for counts.
    void OpenAfterUpdate(std::function<void()> open) { m_open = std::move(open); }
    void BeginStory(bool halden);

    void MoveLogo(float height, float seconds);
    void WimboSetPosition(float x, float y);  // glides there
    void WimboAnimate(const char* name);      // once

    // What one page chooses and the next one starts.
    QGM_MenuBattle m_battle;
    SG_Player_States m_playerStates;

  private:
    void CreateScenery();
    void CreateLight();
    void SoftReset();
    void ZoomLogo();
    void ShowNewUnlocks();
    void UpdatePage();
    void ScrollMontage();
    void Flicker();
    void ShowTheGame();

    static constexpr int kMontageParts = 4;

    std::array<std::unique_ptr<QGM_FrontEndMenu>, QGM_PAGE_COUNT> m_pages;
    QGM_FrontEndMenu* m_currentPage = nullptr;
    QGM_EMenuPage m_previousPage = QGM_PAGE_MAIN;
    std::unique_ptr<QGM_StoryStart> m_storyStart;  // while a story begins
    std::function<void()> m_open;

    QGM_TextureResource* m_backdropTexture;
    QGM_LightSource* m_light;
    QGM_OverlaySet* m_logoSet;
    QGM_TextureOverlay* m_logo;
    QGM_TextureOverlay* m_arrow;
    QGM_TextureOverlay* m_montage[kMontageParts];
    QGM_StringOverlay* m_newUnlockBanner;

    // The robot and its ball, in wimbo.cpp. Places are pixels from the screen's centre; speeds count by the frame.
    struct Flyer {
        float x, y;
        float speedX = 0, speedY = 0;
    };

    void WimboInit();
    void WimboUpdate();
    void SteerWimbo();
    void MoveBall(float gravity);
    void Kick(float gravity);
    void ShowTricks();
    void CountAirTime();

    Flyer m_wimbo = {150, -120};
    Flyer m_ball = {230, -210};
    QGM_ActorResource* m_wimboActor;
    QGM_ActorResource* m_ballActor;
    QGM_ActorOverlay* m_wimboOverlay;
    QGM_ActorOverlay* m_ballOverlay;
    float m_spinTimer = 0;  // seconds since its last trick or the player's last press
    float m_kickTimer = 0;  // seconds in which a kick can still hit
    float m_airTime = 0;    // seconds since the ball left the floor
    float m_lastAirTime = 0;
    float m_bestAirTime = 0;
    QGM_StringOverlay* m_airTimeText;
    QGM_StringOverlay* m_bestAirTimeText;
};
