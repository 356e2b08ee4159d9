// A robot battle, from its loading screen to its result. g_battleInfo tells what is fought for and gets the result.
// The constructor only builds; the first update enters the first state. Sub-states are rows in battleStates.cpp.
#pragma once

#include <algorithm>
#include <memory>
#include <string>

#include "core/steps.h"
#include "fight/battleArena.h"
#include "fight/battleCamera.h"
#include "fight/rules.h"
#include "fight/spectator.h"
#include "fight/tutorial.h"
#include "panels/playerPanel.h"
#include "states/resourceGameState.h"
#include "states/screens.h"
#include "teams/battleTeam.h"
#include "teams/teamChoice.h"

// Declares the battle state, which joins three roles: a game state on the stack, the rules of the
// fight, and the audience that robots report to. Panels, cameras and the teacher get a pointer to
// the battle and reach teams and each other through its public members. Control runs through
// m_subStates, a table of steps whose entries are the private methods below, while m_state holds
// the coarser phase. Which team attacks is decided by the inherited m_attacker. Members are built
// in the order of their declaration and destroyed in reverse, so that order matters.
struct _TBEventClient;
class QGM_BattleDisplayAttackResult;
class QGM_BattleDisplayIntro;
class QGM_BattleDisplayResults;
class QGM_BattleDisplayWildCardAction;
class QGM_BattleHud;
class QGM_BattleTeamDisplay;
class QGM_BattleTextures;
class QGM_BattleWheelOfFortune;
class QGM_FontResource;
class QGM_OverlaySet;
class QGM_SfxResource;
class QGM_StringOverlay;

// The coarse phase of a battle. Activate reads it to tell whether teams are still being selected.
// The value 4 isn't used, so don't count through these.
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

// The numbers have gaps, so adding 1 doesn't lead to the next sub-state everywhere: 6 is followed
// by 11, 19 by 21 and 22 by 26. QGM_SUB_COUNT is therefore 40, one more than the highest number,
// and not the count of names.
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

// Large digits for damage, while there is a battle.
inline QGM_FontResource* g_bigNumberFont = nullptr;

// The bases are constructed before the members. The rules are handed m_teams while the teams don't
// exist yet, so the rules' constructor may keep them but not read them.
class QGM_Battle : public QGM_ResourceGameState, public QGM_BattleRules, public QGM_RobotAudience {
  public:
    // robots: three for a story battle, six for a demo, or NULL.
    QGM_Battle(QGM_EBattleType kind, int tutorial, const QGM_ERobot* robots, const char* entrantA,
               const char* entrantB, const char* name);
    ~QGM_Battle() override;

    int Activate() override;
    int Deactivate() override;
    void Update() override;
    void PreDraw() override;
    void Draw() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                        char* arguments) override;

    void SetState(QGM_EBattleState state);
    void SetSubState(QGM_EBattleSubState state) { m_subStates.Begin(state); }
    // An int and not the enum, because it is negative until the first sub-state has begun.
    int GetSubState() const { return m_subStates.GetStep(); }

    void SetCamType(QGM_EBattleCamera camera) { m_cameras.SetCamType(camera); }  // from the next update on
    // Passes on the wheel's streak, or 0 in a demo, which has no wheel.
    void ShowHud(int mode);  // the frame around an attack: 0 slides in, others fade in
    void HideHud();
    void ShowRobots(int visible);           // those on the field
    // Spectators keep their state.
    void SetAllActorsVisible(int visible);  // and the arena
    int CheckSkipButton(int team);
    void ReturnToAttackCamAfterRecoil() override;
    void AnimSkippedSoStopEffectsNStuff(int team);

    // "Winning" means attacking at the moment, not ahead in the battle. m_attacker must be 0 or 1:
    // with 1, this is m_teams[1] and the losing team is m_teams[0]. A reference kept over a change
    // of attacker names the wrong side.
    QGM_BattleTeam& GetWinningTeam() { return m_teams[m_attacker]; }
    QGM_BattleTeam& GetLosingTeam() { return m_teams[1 - m_attacker]; }
    // Does nothing outside lessons, so callers needn't ask first.
    void Teach(int step) {  // the player has got there
        if (m_teacher) m_teacher->SetSubState(step);
    }
    // Outside lessons the answer is 0: nothing is restricted.
    uint32_t IsRestricted(uint32_t rules) const { return m_teacher ? m_teacher->IsRestricted(rules) : 0; }
    // The constructor turns a missing name into an empty one, so this can be used without a NULL
    // check.
    const std::string& GetEntrant(int team) const { return m_entrants[team]; }  // empty outside tournaments

    // Declared ahead of the displays that get a pointer to a team, so the teams are destroyed
    // after them.
    QGM_BattleTeam m_teams[2];
    // Gets the battle while most of its members aren't built yet, so the arena's constructor may
    // store the pointer but not use what follows.
    QGM_BattleArena m_arena{this};
    // Intro and frame are built with a reference to this. Keep it declared before them, so that it
    // outlives them.
    std::unique_ptr<QGM_BattleTextures> m_textures;
    std::unique_ptr<QGM_BattleTutorial> m_teacher;             // NULL outside lessons
    std::unique_ptr<QGM_BattleWheelOfFortune> m_wheel;         // NULL in a demo
    std::unique_ptr<QGM_BattleTeamDisplay> m_teamDisplays[2];  // the same
    std::unique_ptr<QGM_BattleSpectator> m_spectators[2];      // NULL until both teams are known
    // Both exist in a demo too, unlike the team displays.
    std::unique_ptr<QGM_BattleDisplayPlayerPanel> m_playerPanels[2];
    std::unique_ptr<QGM_BattleDisplayAttackResult> m_attackResult;
    std::unique_ptr<QGM_BattleDisplayWildCardAction> m_cardAction;
    // NULL unless the battle is against a robot.
    std::unique_ptr<QGM_BattleDisplayIntro> m_intro;
    std::unique_ptr<QGM_BattleDisplayResults> m_results;

  private:
    void Rumble(int team, const char* name);  // on a player's pad
    // Plain pointers: a banner frees nothing, and copies name the same set and text.
    struct Banner {                           // a name that slides in
        QGM_OverlaySet* set;
        QGM_StringOverlay* text;
    };

    // What the rules ask for.
    int InvertWheel() override;
    void VirusWheel() override;
    void OnCardActed(const _QGM_WildCardInfo& card, int tookEffect) override;
    void OnWheelStopped() override;
    // Runs at each change of health that the rules report, for the team that it happened to.
    void OnHealthChanged(int team) override { m_teams[team].StoreCharge(); }

    // Set-up.
    Banner MakeBanner(const char* name, float y, float scale);
    // Needs m_type and m_textures to be set. The order of creation inside is also the order on the
    // screen.
    void CreatePanels();
    void CreateDemoSet();
    // Called by Update as long as no sub-state has begun, so it has to begin one.
    void Begin();
    void SetupDemoTeams();
    void Decide();
    void SetupLesson();
    void SetupTeam(int team, int count, int writeBack, int character);
    // The flag test can give any bit, and the comparison makes it 0 or 1.
    int IsBossTeam(int team) const { return m_teams[team].IsFlagSet(QGM_TEAM_BOSS) != 0; }

    // What sub-states have in common.
    static std::span<const QGM_StepRow<QGM_Battle>> SubStates();
    // Handed to m_subStates as a member pointer, so its signature has to fit what QGM_Steps
    // expects.
    void OnSubState();
    void SetVolumes(float a, float b);
    void SetAttackVolumes(float attacker, float defender);
    void SlideInName(int team);
    // The team is a template argument, so HideName<0> and HideName<1> are two methods without
    // parameters, each with an address of its own that a table can hold. The show, exit and entry
    // methods below do the same.
    template <int team>
    void HideName();
    void ShowSkipButton();
    void HideSkipButton();
    int IsShowOver(int team);  // a robot's, which the player may have skipped
    void StopAllSpeech();
    void HidePlayerPanels();
    void ShowBodies();
    int React(int team, QGM_ESpectatorEventType event);  // 1 when there is something to see
    int BeginComment(int team, QGM_ESpectatorEventType event);
    int IsCommentOver(int team);
    void PlayMusic(const char* track, float fadeOut, float fadeIn);
    // Changes the view only while the attacker's animation has more than a second left.
    void GoToAttackersCam();

    // The sub-states, in order.
    void LoadEnemy();
    void AwaitEnemy();
    void ShowEnemy();
    void UpdateShowEnemy();
    void LeaveShowEnemy();
    void Select();
    void TakeSelection();
    void LoadTeams();
    void AwaitTeams();
    template <int team>
    void ShowTeam();
    template <int team>
    void UpdateShowTeam();
    void ChooseAttack();
    void UpdateChooseAttack();
    void TakeChoices();
    void LeaveChooseAttack();
    void SwitchRobots();
    template <int team>
    void RobotExit();
    template <int team>
    void UpdateRobotExit();
    template <int team>
    void RobotEntry();
    template <int team>
    void UpdateRobotEntry();
    void TurnWheel();
    void AwaitWheel();
    void UpdateWheel();
    void LeaveWheel();
    void UpdateWheelDelay();
    void LeaveWheelDelay();
    void Attack();
    void UpdateAttack();
    void SkipAttack();
    void AfterAttack();
    void ShowResult();
    void UpdateShowResult();
    void LeaveShowResult();
    void ResultAnim();
    void UpdateResultAnim();
    void AttackerComments();
    void UpdateAttackerComments();
    void LeaveAttackerComments();
    void DefenderComments();
    void UpdateDefenderComments();
    void LeaveDefenderComments();
    void GoOnAfterComments();
    void EnemyDeath();
    void UpdateEnemyDeath();
    void Win();
    void UpdateWin();
    void Lose();
    void UpdateLose();
    void HideResult();
    void WinnerSpeaks();
    void UpdateWinnerSpeaks();
    void LoserSpeaks();
    void UpdateLoserSpeaks();
    void TryAgain();
    void ShowWinners();
    void UpdateShowWinners();
    void ShowLosers();
    void UpdateShowLosers();
    void ShowStatistics();
    void UpdateStatistics();
    void KeepVictoryMusic();

    // Static, because the event system takes a plain function. The battle comes back as the last
    // argument, as it was given at registration.
    static void NmeEffectCallback(const char* event, const char* text, const _TBEventData* data, void* battle);

    // Built while the battle is still incomplete, which is why SubStates is static. No step begins
    // here; that is left to the first update.
    QGM_Steps<QGM_Battle> m_subStates{this, SubStates(), &QGM_Battle::OnSubState};
    QGM_EBattleState m_state = QGM_BATTLESTATE_NONE;
    QGM_BattleCameras m_cameras{this};
    // Made at the end of CreatePanels and used without a NULL check when updating and drawing, so
    // it must exist in each kind of battle.
    std::unique_ptr<QGM_BattleHud> m_hud;
    // Not freed by itself: the destructor has to hand it back.
    _TBEventClient* m_enemyEffectClient;

    // Filled by the constructor from the caller's robots or at random for a demo; otherwise it
    // waits for the selection.
    QGM_ChosenTeams m_selection;
    std::string m_entrants[2];

    Banner m_names[2];
    Banner m_attackName;
    QGM_OverlaySet* m_skipSet;
    QGM_SfxResource* m_hum;
    // Read once when the battle is constructed; a later change of garage doesn't show here.
    int m_storyGarage;  // the story game's robots fight
    bool m_garageVisit = false;
    // One update behind m_paused, to notice the end of a pause.
    bool m_wasPaused = false;
};
