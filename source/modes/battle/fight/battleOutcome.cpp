// What an attack did, who says what about it, and how the battle ends.
#include "core/controller.h"
#include "effects/fxManager.h"
#include "fight/battle.h"
#include "panels/attackResult.h"
#include "panels/infoDisplays.h"
#include "panels/teamDisplay.h"
#include "progress/battleInfo.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"
#include "teams/teamSelect.h"

namespace {

constexpr float kDeathSeconds = 3.5f;
constexpr float kLoserSeconds = 3;
constexpr float kLongestReaction = 2.5f;
constexpr float kLeastToRead = 1;  // whoever still skips an attack must not miss the robot that joins

}  // namespace

// ---- Commentators

int QGM_Battle::React(int team, QGM_ESpectatorEventType event) {
    // A team without a commentator gives 0, just like one who has nothing to say.
    return m_spectators[team] && m_spectators[team]->ReactToEvent(event);
}

int QGM_Battle::BeginComment(int team, QGM_ESpectatorEventType event) {
    // On 0 neither the volumes nor the view have changed, and the callers go straight on to their
    // next step.
    if (!React(team, event)) return 0;
    SetVolumes(0, 0);
    SetCamType(team == m_attacker ? QGM_CAM_ATTACKERSCOMMENTATOR : QGM_CAM_DEFENDERSCOMMENTATOR);
    return 1;
}

int QGM_Battle::IsCommentOver(int team) {
    QGM_BattleSpectator& spectator = *m_spectators[team];
    // Speech is not cut short here, but a gesture is. If the words end after 1 second and the
    // animation keeps playing, the comment is over once 2.5 seconds have passed; words that last 4
    // seconds are heard to the end.
    return spectator.HasFinishedSpeaking() &&
           (!spectator.m_actor->IsAnimPlaying() || m_subStates.GetTime() > kLongestReaction);
}

// ---- What it did

void QGM_Battle::ShowResult() {
    for (QGM_EFxType marks : {QGM_FX_SCORCH, QGM_FX_MULTISCORCH}) m_fxManager->StopAllEffectsOfType(marks);
    SetCamType(QGM_CAM_ATTACKER);
    SetAttackVolumes(0.75f, 0);
    GetWinningTeam().AnimBreathe(1);
    if (QGM_BattleRobotResource* defender = GetLosingTeam().GetCurrentRobotResource()) defender->StopAllSpeech();
    // A demo goes on without the result panel, the blur or the players' faces.
    if (IsDemo()) return SetSubState(QGM_SUB_RESULTANIM);
    // The blur has no end of its own; LeaveShowResult stops it.
    m_fxManager->StartEffect("testblur", nullptr, kUntilStopped, 0);
    m_attackResult->Show();
    for (auto& panel : m_playerPanels) panel->Show(QGM_PANEL_FACE);
}

void QGM_Battle::UpdateShowResult() {
    if (m_attackResult->Update()) SetSubState(QGM_SUB_RESULTANIM);
}

void QGM_Battle::LeaveShowResult() {
    HideHud();
    m_attackResult->Hide();
    m_fxManager->StopEffect("testblur");
}

// Only the weakest attack and a knock-out are worth a gesture.
void QGM_Battle::ResultAnim() {
    GetWinningTeam().SetVolume(1);
    const int attack = GetWinningTeam().m_lastAttack;
    // Attack 0 or a knock-out gets the happy gesture, attack 3 the other one unless it knocked the
    // robot out. After attacks 1 and 2 with a survivor the comments follow at once.
    const bool isHappy = attack == 0 || GetLosingTeam().Selected().health <= 0;
    if (!isHappy && attack != 3) return SetSubState(QGM_SUB_ATTACKER_COMMENTS);
    if (isHappy) HidePlayerPanels();
    GetWinningTeam().AnimAfterAttack(isHappy);
    ShowSkipButton();
}

void QGM_Battle::UpdateResultAnim() {
    if (IsShowOver(m_attacker)) SetSubState(QGM_SUB_ATTACKER_COMMENTS);
}

void QGM_Battle::AttackerComments() {
    if (!BeginComment(m_attacker, QGM_SPECTATOR_ATTACKRESULT)) return SetSubState(QGM_SUB_DEFENDER_COMMENTS);
    ShowSkipButton();
}

void QGM_Battle::UpdateAttackerComments() {
    // The attacker's skip button counts here and also while the defender's commentator talks.
    if (!IsCommentOver(m_attacker) && !CheckSkipButton(m_attacker)) return;
    // A skip can come in the middle of a sentence, which would otherwise run on into the next
    // comment.
    g_speechManager->StopSpeech();
    SetSubState(QGM_SUB_DEFENDER_COMMENTS);
}

void QGM_Battle::LeaveAttackerComments() { m_spectators[m_attacker]->Hide(); }

void QGM_Battle::DefenderComments() {
    if (!BeginComment(1 - m_attacker, QGM_SPECTATOR_ATTACKRESULT)) return GoOnAfterComments();
    ShowSkipButton();
}

void QGM_Battle::UpdateDefenderComments() {
    if (!IsCommentOver(1 - m_attacker) && !CheckSkipButton(m_attacker)) return;
    g_speechManager->StopSpeech();
    GoOnAfterComments();
}

void QGM_Battle::LeaveDefenderComments() { m_spectators[1 - m_attacker]->Hide(); }

void QGM_Battle::GoOnAfterComments() {
    // Reached both after the defender's comment and when there is none, so this is where a
    // knock-out and an ordinary hit part ways.
    if (GetLosingTeam().Selected().health <= 0)
        SetSubState(QGM_SUB_ENEMYDEATH);
    else
        SetState(QGM_BATTLESTATE_INBATTLE);
}

void QGM_Battle::EnemyDeath() {
    const bool isOver = GetLosingTeam().IsEverybodyDeadYet();
    // A boss team gets no death view and no wait: either the battle ends or the attack selection
    // follows immediately.
    if (IsBossTeam(1 - m_attacker))
        return isOver ? SetState(QGM_BATTLESTATE_OUTCOME) : SetSubState(QGM_SUB_ATTACKSELECT);
    if (isOver) PlayMusic("lose_intro.wav", 0, 0.15f);
    SetCamType(QGM_CAM_DEFENDER);
    m_attackResult->ShowDeath();
}

void QGM_Battle::UpdateEnemyDeath() {
    // The fallen robot stays in view for 3.5 seconds. After that the battle goes on if the team
    // has another one standing.
    if (m_subStates.GetTime() > kDeathSeconds)
        SetState(GetLosingTeam().IsEverybodyDeadYet() ? QGM_BATTLESTATE_OUTCOME : QGM_BATTLESTATE_INBATTLE);
}

// ---- The end of a story battle

void QGM_Battle::Win() {
    SetCamType(QGM_CAM_TEAMB);
    // In the tutorial the lesson takes the place of the rewards, the music and the result panel.
    if (m_teacher) {
        Teach(QGM_TUTORIAL_WIN);
        return m_attackResult->Hide();
    }
    if (m_storyGarage) m_teams[0].AwardBonusDamage();
    const int enemy = m_teams[1].m_robots[0].robot;
    // Only a story battle can win a robot, and neither a boss team nor Darno can be captured.
    const bool isCapture = m_storyGarage && !IsBossTeam(1) && enemy != QGM_ROBOT_DARNO;
    if (!isCapture) PlayMusic(m_storyGarage ? "boss_victory.wav" : "robot_victory.wav", 0, 0.15f);

    // The first three cases put up a panel and wait in UpdateWin for a button. The last has
    // nothing to read, as after a story boss, and moves straight on to the commentator.
    if (isCapture) {
        m_attackResult->ShowCapture("STR_NEWROBOT_STR", enemy);
    } else if (!m_storyGarage && !m_entrants[0].empty()) {
        m_attackResult->ShowWinner();
    } else if (!m_storyGarage && g_battleInfo->m_garageA != &g_gameSave.m_garage) {
        m_attackResult->ShowCapture("STR_NEXTROUND", -1);
    } else {
        m_attackResult->Hide();
        SetSubState(QGM_SUB_WINSPECTATOR);
    }
}

void QGM_Battle::UpdateWin() {
    if (m_teacher) return SetSubState(QGM_SUB_WINSPECTATOR);  // all is said
    KeepVictoryMusic();
    // Asks for the explanation of experience after story wins until it has been given.
    if (m_storyGarage && !g_gameData.CheckFlagStatus(QGM_STORY_EXPERIENCEEXPLAINED))
        g_gameData.SetFlag(QGM_STORY_EXPLAINEXPERIENCE, 1);
    if (m_subStates.GetTime() < kLeastToRead) return;
    // Y counts in story battles only. The choice is kept in m_garageVisit, because TryAgain acts
    // on it after the commentators have spoken.
    const bool visits = m_storyGarage && IsPressed(QGM_BUTTON_Y);
    if (!visits && !IsPressed(QGM_BUTTON_A)) return;
    m_garageVisit = visits;
    PlayPresetSfx(QGM_SFX_SELECT);
    SetSubState(m_storyGarage ? QGM_SUB_WINSPECTATOR : QGM_SUB_TRYAGAIN);
}

void QGM_Battle::Lose() {
    if (m_teacher) {
        m_teams[0].AnimAfterAttack(0);
        SetCamType(QGM_CAM_TEAMA);
        Teach(QGM_TUTORIAL_LOSE);
        return m_attackResult->Hide();
    }
    SetCamType(QGM_CAM_TEAMB);
    // A story defeat skips the loser panel, and with it the wait in UpdateLose.
    if (m_storyGarage) return SetSubState(QGM_SUB_WINSPECTATOR);
    m_attackResult->ShowLoser();
}

void QGM_Battle::UpdateLose() {
    // Both must be met: an animation that ends after 2 seconds still leaves the panel up until 3
    // have passed, and a longer one is played out.
    if (m_teams[0].AnimEnded() && m_subStates.GetTime() > kLoserSeconds) SetSubState(QGM_SUB_WINSPECTATOR);
}

void QGM_Battle::HideResult() { m_attackResult->Hide(); }

void QGM_Battle::WinnerSpeaks() {
    // The loser's commentator gets a turn only through this line; when the winner's has spoken,
    // UpdateWinnerSpeaks goes directly to TRYAGAIN.
    if (!BeginComment(m_attacker, QGM_SPECTATOR_WIN)) SetSubState(QGM_SUB_LOSESPECTATOR);
}
void QGM_Battle::UpdateWinnerSpeaks() {
    KeepVictoryMusic();
    if (IsCommentOver(m_attacker)) SetSubState(QGM_SUB_TRYAGAIN);
}

// Only where the winner's commentator has nothing to say.
void QGM_Battle::LoserSpeaks() {
    if (!BeginComment(1 - m_attacker, QGM_SPECTATOR_LOSS)) SetSubState(QGM_SUB_TRYAGAIN);
}
void QGM_Battle::UpdateLoserSpeaks() {
    KeepVictoryMusic();
    if (IsCommentOver(1 - m_attacker)) SetSubState(QGM_SUB_TRYAGAIN);
}

void QGM_Battle::KeepVictoryMusic() {
    // Called on each update, so the silence test is what keeps the loop from starting over. It
    // takes over when the opening victory piece has run out, and only if team 0 won.
    if (m_attacker == 0 && g_musicManager->IsSilent()) PlayMusic("victory_loop.wav", 0, 0);
}

void QGM_Battle::TryAgain() {
    // The battle is asked to close in both cases; a garage visit then puts the team selection on
    // the stack.
    RequestShutdown();
    if (!m_garageVisit) return;
    g_gameStateStack->PushState<QGM_BattleTeamSelect>(QGM_BATTLE_STORY, g_battleInfo->m_opponent, 0);
}

// ---- The end of a battle between two people

void QGM_Battle::ShowWinners() {
    // The winner's panel goes with the comment: if the commentator is silent, neither appears and
    // the losers are next.
    if (!BeginComment(m_attacker, QGM_SPECTATOR_WIN)) return SetSubState(QGM_SUB_LOSERS);
    m_attackResult->ShowWinner();
}
void QGM_Battle::UpdateShowWinners() {
    if (IsCommentOver(m_attacker)) SetSubState(QGM_SUB_LOSERS);
}

void QGM_Battle::ShowLosers() {
    if (!BeginComment(1 - m_attacker, QGM_SPECTATOR_LOSS)) return SetSubState(QGM_SUB_BATTLERESULTS);
    m_attackResult->ShowLoser();
}
void QGM_Battle::UpdateShowLosers() {
    if (IsCommentOver(1 - m_attacker)) SetSubState(QGM_SUB_BATTLERESULTS);
}

void QGM_Battle::ShowStatistics() {
    SetCamType(QGM_CAM_OVERVIEW);
    m_fxManager->StopEffect("testblur");
    m_attackResult->Hide();
    // The winner is found by who has fallen, not by who attacked last.
    const int winner = m_teams[0].IsEverybodyDeadYet() ? 1 : 0;
    m_playerPanels[winner]->Show(QGM_PANEL_WINNER);
    m_playerPanels[1 - winner]->Show(QGM_PANEL_FACE);
    for (auto& display : m_teamDisplays) display->Show(1, 1);
}

// The awards follow when both have read their page.
void QGM_Battle::UpdateStatistics() {
    for (auto& display : m_teamDisplays) display->Update();
    // A player who finishes first waits here for the other.
    if (m_teamDisplays[0]->IsActive() || m_teamDisplays[1]->IsActive()) return;
    HidePlayerPanels();
    // From here on the panels are hidden and the awards shown again on each update until the
    // awards are done, so both calls must bear repetition.
    m_results->Show();
    if (!m_results->Update()) return;
    m_results->Hide();
    SetSubState(QGM_SUB_PLAYAGAIN);
}
