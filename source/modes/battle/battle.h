// A robot battle, from its loading screen to its result. g_battleInfo tells what is fought for and gets the result.
// The constructor only builds; the first update enters the first state. Sub-states are rows in battleStates.cpp.
#pragma once

#include <memory>
#include <string>

#include "battleCamera.h"
#include "battleTeam.h"
#include "rules.h"
#include "states/resourceGameState.h"
#include "states/screens.h"

struct _TBEventClient;
class QGM_BattleDisplayAttackResult;
class QGM_BattleDisplayPlayerPanel;
class QGM_BattleDisplayResults;
class QGM_BattleDisplayWildCardAction;
class QGM_BattleSpectator;
class QGM_BattleTeamDisplay;
class QGM_BattleTextures;
class QGM_BattleTutorial;
class QGM_BattleWheelOfFortune;
class QGM_LightSource;
class QGM_SfxResource;

enum QGM_EBattleState {
    QGM_BATTLESTATE_NONE,
    QGM_BATTLESTATE_INITIALINTRO,
    QGM_BATTLESTATE_TEAMSELECTION,
    QGM_BATTLESTATE_TEAMINTROS,
    QGM_BATTLESTATE_PREBATTLE = 5,
    QGM_BATTLESTATE_INBATTLE,
    QGM_BATTLESTATE_AFTERATTACK,
    QGM_BATTLESTATE_OUTCOME
};

enum QGM_EBattleSubState {
    QGM_SUB_NONE,
    QGM_SUB_LOADENEMY,
    QGM_SUB_SHOWENEMY,
    QGM_SUB_SELECT,
    QGM_SUB_LOADTEAMS,
    QGM_SUB_SHOWTEAM1,
    QGM_SUB_SHOWTEAM2,
    QGM_SUB_ATTACKSELECT = 11,
    QGM_SUB_SWITCHROBOTS,
    QGM_SUB_ROBOTEXIT_A,
    QGM_SUB_ROBOTENTRY_A,
    QGM_SUB_ROBOTEXIT_B,
    QGM_SUB_ROBOTENTRY_B,
    QGM_SUB_WHEELOFFORTUNE,
    QGM_SUB_WHEELOUTCOME,
    QGM_SUB_WHEELOUTCOME_DELAY,
    QGM_SUB_ATTACK = 21,
    QGM_SUB_AFTERATTACK,
    QGM_SUB_SHOWRESULT = 26,
    QGM_SUB_RESULTANIM,
    QGM_SUB_ATTACKER_COMMENTS,
    QGM_SUB_DEFENDER_COMMENTS,
    QGM_SUB_ENEMYDEATH,
    QGM_SUB_WIN,
    QGM_SUB_LOSE,
    QGM_SUB_WINSPECTATOR,
    QGM_SUB_LOSESPECTATOR,
    QGM_SUB_TRYAGAIN,
    QGM_SUB_WINNERS,
    QGM_SUB_LOSERS,
    QGM_SUB_BATTLERESULTS,
    QGM_SUB_PLAYAGAIN,
    QGM_SUB_COUNT
};

class QGM_Battle : public QGM_ResourceGameState, public QGM_BattleRules, public QGM_RobotAudience {
  public:
    // robots: three for a story battle, six for a demo, or NULL.
    QGM_Battle(QGM_EBattleType kind, int tutorial, const int* robots, const char* entrantA, const char* entrantB,
               const char* name);
    ~QGM_Battle() override;

    int Activate() override;
    int Deactivate() override;
    void Update() override;
    void PreDraw() override;
    void Draw() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                        char* arguments) override;

    void SetState(QGM_EBattleState state);
    void SetSubState(QGM_EBattleSubState state);
    QGM_EBattleSubState GetSubState() const { return m_subState; }

    void SetCamType(QGM_EBattleCamera camera);  // from the next update on
    void ShowHud(int mode);                     // the frame around an attack: 0 slides in, others fade in
    void HideHud();
    void SetAllActorsVisible(int visible);
    int CheckSkipButton(int team);
    void ReturnToAttackCamAfterRecoil() override;
    void AnimSkippedSoStopEffectsNStuff(int team);

    QGM_BattleTeam& GetWinningTeam() { return m_teams[m_attacker]; }
    QGM_BattleTeam& GetLosingTeam() { return m_teams[1 - m_attacker]; }
    const std::string& GetEntrant(int team) const { return m_entrants[team]; }  // empty outside tournaments

    // Panels, wheel and commentators read these. Each may be missing: a demo has no wheel, no team displays and no
    // panels that a player would press buttons for.
    QGM_BattleTeam m_teams[2];
    std::unique_ptr<QGM_BattleTextures> m_textures;
    std::unique_ptr<QGM_BattleWheelOfFortune> m_wheel;
    std::unique_ptr<QGM_BattleTeamDisplay> m_teamDisplays[2];
    std::unique_ptr<QGM_BattleDisplayPlayerPanel> m_playerPanels[2];
    std::unique_ptr<QGM_BattleDisplayAttackResult> m_attackResult;
    std::unique_ptr<QGM_BattleDisplayWildCardAction> m_cardAction;
    std::unique_ptr<QGM_BattleDisplayResults> m_results;
    std::unique_ptr<QGM_BattleSpectator> m_spectators[2];
    std::unique_ptr<QGM_BattleTutorial> m_tutorialGuide;  // NULL outside tutorials

  private:
    int InvertWheel() override;
    void VirusWheel() override;
    void OnCardActed(const _QGM_WildCardInfo& card, int tookEffect) override;
    void OnWheelStopped() override;
    void OnHealthChanged(int team) override;

    QGM_EBattleState m_state = QGM_BATTLESTATE_NONE;
    QGM_EBattleSubState m_subState = QGM_SUB_NONE;
    std::string m_entrants[2];
    QGM_BattleCameras m_cameras;
};
