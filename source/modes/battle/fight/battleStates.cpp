// The course of a battle. Its sub-states stand in the order in which a story battle meets them.
#include <algorithm>

#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "fight/battle.h"
#include "fight/wheel.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlaySet.h"
#include "overlays/textOverlay.h"
#include "panels/attackResult.h"
#include "panels/cardAction.h"
#include "panels/infoDisplays.h"
#include "panels/teamDisplay.h"
#include "progress/battleInfo.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"
#include "teams/teamChoice.h"
#include "teams/teamSelect.h"

namespace {

// Seconds for which the outcome of the wheel stays in view before UpdateWheelDelay goes on to the
// attack.
constexpr float kWheelResultSeconds = 1.75f;
// Seconds. A press of A counts as a skip only from kSkipFrom after a sub-state has begun, and
// after a skip the controller ignores A for kSkipIgnore, so that one press doesn't end two shows
// in a row.
constexpr float kSkipFrom = 0.1f, kSkipIgnore = 0.5f;
// Robot and attack names are put at kOutsideX first and then slide to kNameX.
constexpr float kNameX = -240, kOutsideX = -500;
constexpr float kChoiceVolume = 0.15f;

}  // namespace

std::span<const QGM_StepRow<QGM_Battle>> QGM_Battle::SubStates() {
    using B = QGM_Battle;
    // A row holds a sub-state's id, then the methods that run when it begins, while it lasts and
    // when it is left; one that isn't needed is null or left out. The table is static because the
    // returned span only points to it and has to outlive this call. A beginning may itself call
    // SetSubState, as SwitchRobots and TurnWheel do, so some sub-states have no update at all.
    static constexpr QGM_StepRow<B> kRows[] = {
        {QGM_SUB_LOADENEMY, &B::LoadEnemy, &B::AwaitEnemy},
        {QGM_SUB_SHOWENEMY, &B::ShowEnemy, &B::UpdateShowEnemy, &B::LeaveShowEnemy},
        {QGM_SUB_SELECT, &B::Select, &B::TakeSelection},
        {QGM_SUB_LOADTEAMS, &B::LoadTeams, &B::AwaitTeams},
        {QGM_SUB_SHOWTEAM1, &B::ShowTeam<0>, &B::UpdateShowTeam<0>, &B::HideName<0>},
        {QGM_SUB_SHOWTEAM2, &B::ShowTeam<1>, &B::UpdateShowTeam<1>, &B::HideName<1>},

        {QGM_SUB_ATTACKSELECT, &B::ChooseAttack, &B::UpdateChooseAttack, &B::LeaveChooseAttack},
        {QGM_SUB_SWITCHROBOTS, &B::SwitchRobots},
        {QGM_SUB_ROBOTEXIT_A, &B::RobotExit<0>, &B::UpdateRobotExit<0>},
        {QGM_SUB_ROBOTENTRY_A, &B::RobotEntry<0>, &B::UpdateRobotEntry<0>, &B::HideName<0>},
        {QGM_SUB_ROBOTEXIT_B, &B::RobotExit<1>, &B::UpdateRobotExit<1>},
        {QGM_SUB_ROBOTENTRY_B, &B::RobotEntry<1>, &B::UpdateRobotEntry<1>, &B::HideName<1>},
        {QGM_SUB_WHEELOFFORTUNE, &B::TurnWheel},
        {QGM_SUB_WHEELOUTCOME, &B::AwaitWheel, &B::UpdateWheel, &B::LeaveWheel},
        {QGM_SUB_WHEELOUTCOME_DELAY, nullptr, &B::UpdateWheelDelay, &B::LeaveWheelDelay},
        {QGM_SUB_ATTACK, &B::Attack, &B::UpdateAttack, &B::ShowBodies},
        {QGM_SUB_AFTERATTACK, &B::AfterAttack},
        {QGM_SUB_SHOWRESULT, &B::ShowResult, &B::UpdateShowResult, &B::LeaveShowResult},
        {QGM_SUB_RESULTANIM, &B::ResultAnim, &B::UpdateResultAnim, &B::ShowBodies},
        {QGM_SUB_ATTACKER_COMMENTS, &B::AttackerComments, &B::UpdateAttackerComments, &B::LeaveAttackerComments},
        {QGM_SUB_DEFENDER_COMMENTS, &B::DefenderComments, &B::UpdateDefenderComments, &B::LeaveDefenderComments},
        {QGM_SUB_ENEMYDEATH, &B::EnemyDeath, &B::UpdateEnemyDeath},

        {QGM_SUB_WIN, &B::Win, &B::UpdateWin, &B::HideResult},
        {QGM_SUB_LOSE, &B::Lose, &B::UpdateLose, &B::HideResult},
        {QGM_SUB_WINSPECTATOR, &B::WinnerSpeaks, &B::UpdateWinnerSpeaks},
        {QGM_SUB_LOSESPECTATOR, &B::LoserSpeaks, &B::UpdateLoserSpeaks},
        {QGM_SUB_TRYAGAIN, &B::TryAgain},
        {QGM_SUB_WINNERS, &B::ShowWinners, &B::UpdateShowWinners},
        {QGM_SUB_LOSERS, &B::ShowLosers, &B::UpdateShowLosers},
        {QGM_SUB_BATTLERESULTS, &B::ShowStatistics, &B::UpdateStatistics},
        {QGM_SUB_PLAYAGAIN, &B::RequestShutdown}};
    return kRows;
}

// Lessons and demos get their teams arranged here, so they enter at the loading of the teams and
// meet neither the enemy's introduction nor the team selection. Other battles begin with the enemy
// if it is a robot, and with the selection if it isn't.
void QGM_Battle::Begin() {
    if (IsRestricted(QGM_TUTORIAL_FIXEDTEAM)) {
        SetupLesson();
        SetSubState(QGM_SUB_LOADTEAMS);
    } else if (m_type == QGM_BATTLE_DEMO) {
        SetupDemoTeams();
        SetSubState(QGM_SUB_LOADTEAMS);
    } else {
        SetState(IsAgainstRobot() ? QGM_BATTLESTATE_INITIALINTRO : QGM_BATTLESTATE_TEAMSELECTION);
    }
}

// A state stands for a stretch of the battle and starts its first sub-state. The sub-states then
// hand over to one another through SetSubState and come back here when a stretch ends, as
// UpdateShowTeam does before the first round and AfterAttack does once an attack is over.
void QGM_Battle::SetState(QGM_EBattleState state) {
    m_state = state;
    switch (state) {
        case QGM_BATTLESTATE_INITIALINTRO: return SetSubState(QGM_SUB_LOADENEMY);
        case QGM_BATTLESTATE_TEAMSELECTION: return SetSubState(QGM_SUB_SELECT);
        case QGM_BATTLESTATE_TEAMINTROS: return SetSubState(QGM_SUB_SHOWTEAM1);
        case QGM_BATTLESTATE_PREBATTLE:
            // The wheel is handed m_attacker for the first round, so this has to be settled before
            // PrepareForFirstRound. The state itself doesn't last: the nested SetState replaces it
            // at once.
            if (m_selection.firstAttacker == 0) m_attacker = 1;
            if (m_selection.firstAttacker == 1 || m_selection.firstAttacker == -1) m_attacker = 0;
            if (m_wheel) m_wheel->PrepareForFirstRound(m_attacker);
            return SetState(QGM_BATTLESTATE_INBATTLE);
        case QGM_BATTLESTATE_INBATTLE: return SetSubState(QGM_SUB_ATTACKSELECT);
        case QGM_BATTLESTATE_AFTERATTACK:
            // The speed factor is copied only after the wheel has been prepared, because
            // PickMeAWinner reads the copy in the next round to estimate whether the last winner
            // will attack again.
            if (m_wheel) {
                m_wheel->PrepareForNextRound();
                m_wheelSpeedFactor = m_wheel->m_speedFactor;
            }
            return SetSubState(QGM_SUB_SHOWRESULT);
        case QGM_BATTLESTATE_OUTCOME: return Decide();
        default: return;
    }
}

// The team that struck last has won.
void QGM_Battle::Decide() {
    SetVolumes(1, 1);
    const bool aWon = m_attacker == 0;
    // The result counts the teams from 1, whereas m_attacker counts them from 0.
    g_battleInfo->m_result = aWon ? 1 : 2;
    if (!IsAgainstComputer()) return SetSubState(QGM_SUB_WINNERS);
    // A robot joins the garage only when team A has beaten a robot opponent; battles without a
    // computer opponent have already left on the line above.
    if (aWon && IsAgainstRobot()) g_battleInfo->m_garageA->CollectRobot(g_battleInfo->m_opponent, 0);
    SetSubState(aWon ? QGM_SUB_WIN : QGM_SUB_LOSE);
}

// ---- What sub-states have in common

void QGM_Battle::OnSubState() {
    // A sub-state starts without the skip button and has to ask for it with ShowSkipButton. This
    // must therefore run before the sub-state's own beginning, or it would hide the button again.
    HideSkipButton();
    if (m_type != QGM_BATTLE_DEMO) EnablePause(1);
}

void QGM_Battle::SetVolumes(float a, float b) {
    m_teams[0].SetVolume(a);
    m_teams[1].SetVolume(b);
}

// Sets the volumes by role instead of by team, so a caller needn't know which side attacks. It has
// to be called again once m_attacker has changed.
void QGM_Battle::SetAttackVolumes(float attacker, float defender) {
    GetWinningTeam().SetVolume(attacker);
    GetLosingTeam().SetVolume(defender);
}

void QGM_Battle::SlideInName(int team) {
    const auto [set, text] = m_names[team];
    text->SetString(g_strings->String("STR_ROBOTNAME_QORR_FIRST", m_teams[team].Selected().robot));
    // The text is put outside first, so that the slide starts there even if the name still stands
    // where its last entrance left it.
    text->SetInfoIdx(QGM_INFO_POSITION, QGM_X, kOutsideX);
    text->AlterToIdx(QGM_INFO_POSITION, QGM_X, kNameX, 0.6f, 0.2f, 0, QGM_TASK_OVERSHOOT);
    set->AlphaFade(1, 0.2f, 0);
}

template <int team>
void QGM_Battle::HideName() {
    m_names[team].set->AlphaFade(0, 0.5f, 0);
}

void QGM_Battle::ShowSkipButton() {
    if (!IsDemo()) m_skipSet->AlphaFade(1, 0.3f, 0.1f);
}
void QGM_Battle::HideSkipButton() { m_skipSet->AlphaFade(0, 0.15f, 0); }

// Returns 1 once for a press that skips the show. With two players only the one whose team is
// being shown can skip it; with one player pad 0 skips the shows of both teams. A demo can't be
// skipped this way.
int QGM_Battle::CheckSkipButton(int team) {
    if (IsDemo() || m_subStates.GetTime() < kSkipFrom) return 0;
    const int pad = HasTwoPlayers() ? team : 0;
    if (!IsPressed(QGM_BUTTON_A, pad)) return 0;
    HideSkipButton();
    g_controller[pad].IgnoreButton(QGM_BUTTON_A, kSkipIgnore);
    PlayPresetSfx(QGM_SFX_SELECT);
    return 1;
}

// Ends what an animation may have left running: effects, the robot's voice and its hold on the
// camera. IsShowOver calls it after a natural end too, so it has to do no harm when nothing is
// left. Without a current robot only the background effects are stopped.
void QGM_Battle::AnimSkippedSoStopEffectsNStuff(int team) {
    m_fxManager->StopAllBackgroundExclusiveEffects();
    QGM_BattleRobotResource* robot = m_teams[team].GetCurrentRobotResource();
    if (!robot) return;
    m_fxManager->StopAllEffectsOnActor(robot);
    robot->StopAllSpeech();
    robot->ResetCameraNode();
}

// True when the animation has ended or been skipped. The button isn't read once the animation is
// over, so a press at that moment isn't used up here. Either way the clean-up is done before the
// caller moves on.
int QGM_Battle::IsShowOver(int team) {
    if (!m_teams[team].AnimEnded() && !CheckSkipButton(team)) return 0;
    AnimSkippedSoStopEffectsNStuff(team);
    return 1;
}

void QGM_Battle::StopAllSpeech() {
    g_speechManager->StopSpeech();
    for (QGM_BattleTeam& team : m_teams) {
        // This goes through all actors of a team, not just the one on the field; a slot may be
        // empty.
        for (QGM_BattleRobotResource* robot : team.m_actors)
            if (robot) robot->StopAllSpeech();
    }
}

void QGM_Battle::HidePlayerPanels() {
    for (auto& panel : m_playerPanels) panel->Hide();
}

void QGM_Battle::ShowBodies() {
    for (QGM_BattleTeam& team : m_teams) team.ShowActiveRobot();
}

void QGM_Battle::PlayMusic(const char* track, float fadeOut, float fadeIn) {
    g_musicManager->SetCurrentTrack(track, fadeOut, fadeIn, 255);
}

// ---- The teams appear

// Bosses fight for Vossa.
void QGM_Battle::SetupDemoTeams() {
    int characters[2] = {QGM_PLAYER_HALDEN, QGM_PLAYER_LORNA};
    for (int team = 0; team < 2; ++team) {
        // The first team led by a boss gets Vossa and the other a random one of the two players.
        // With a boss in team 1, for example, characters[1] becomes Vossa and characters[0] Halden
        // or Lorna. The search stops there, so Vossa can't stand on both sides.
        if (m_selection.Robots(team)[0] < QGM_ROBOT_CALAMOR) continue;
        characters[team] = QGM_PLAYER_VOSSA;
        characters[1 - team] = bmRand() % 2 ? QGM_PLAYER_HALDEN : QGM_PLAYER_LORNA;
        break;
    }
    for (int team = 0; team < 2; ++team) SetupTeam(team, kTeamSize, 0, characters[team]);
}

// Puts count robots from the selection into a team. A garage is passed on only for robots that a
// player or character has picked; the teams of a demo and a robot opponent get null. The variants
// of both teams share one array, in which those of team 1 begin at kTeamSize.
void QGM_Battle::SetupTeam(int team, int count, int writeBack, int character) {
    const bool isChosen = m_type != QGM_BATTLE_DEMO && (team == 0 || !IsAgainstRobot());
    QGM_GarageData* garage = !isChosen ? nullptr : team == 0 ? g_battleInfo->m_garageA : g_battleInfo->m_garageB;
    m_teams[team].m_character = character;
    m_teams[team].SetupTeam({m_selection.Robots(team), size_t(count)}, m_selection.variants + team * kTeamSize,
                            garage, writeBack, team);
    m_arena.ResortArenaResource();
}

// Each lesson brings one more robot.
void QGM_Battle::SetupLesson() {
    constexpr QGM_ERobot kPupils[kTeamSize] = {QGM_ROBOT_GARNO, QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET};
    m_enemyDoesNoDamage = IsRestricted(QGM_TUTORIAL_HARMLESS);
    // The lesson's number is also the size of the team, so it must not exceed kTeamSize. Lesson 2,
    // for example, copies Garno and Strunn and sets up two robots against one.
    m_robotsPerTeam = m_tutorial;
    std::copy_n(kPupils, m_tutorial, m_selection.Robots(0));
    m_selection.Robots(1)[0] = QGM_ERobot(g_battleInfo->m_opponent);
    m_teams[0].m_flags |= QGM_TEAM_HUMAN;
    SetupTeam(0, m_tutorial, 0, g_battleInfo->m_characterA);
    SetupTeam(1, 1, 0, m_tutorial == 1 ? QGM_PLAYER_OWNROBOT : QGM_PLAYER_WILDROBOT);
    m_teams[1].ShowActiveRobot();  // without an entrance
}

void QGM_Battle::LoadEnemy() {
    QGM_BattleTeam& enemies = m_teams[1];
    const int enemy = g_battleInfo->m_opponent;
    QGM_ERobot* robots = m_selection.Robots(1);
    // A boss comes as a full team made up of its forms, any other enemy as a single robot. Of the
    // latter, all but Darno count as wild and get a variant of their own.
    if (enemy >= QGM_ROBOT_CALAMOR && enemy < QGM_ROBOT_BOSSFORMS) {
        FillBossTeam(robots, enemy);
        SetupTeam(1, kTeamSize, 0, QGM_PLAYER_VOSSA);
    } else {
        robots[0] = QGM_ERobot(enemy);
        const bool isWild = enemy != QGM_ROBOT_DARNO;
        if (isWild) {
            enemies.m_flags |= QGM_TEAM_WILD;
            // This is the first variant of team 1, the same place from which SetupTeam reads it.
            m_selection.variants[kTeamSize] = uint8_t(GetEnemyVariant(enemy));
        }
        SetupTeam(1, 1, 0, isWild ? QGM_PLAYER_WILDROBOT : QGM_PLAYER_VOSSA);
        // The cards are dealt onto the robots that SetupTeam has just put in place, so this has to
        // follow it. It also gives the lone enemy as many card slots as the player may have
        // robots.
        GiveDefaultWildCards(1);
    }
    Activate();  // what is needed has changed
}

void QGM_Battle::AwaitEnemy() {
    g_loadingScreen->HideLoading();
    SetSubState(QGM_SUB_SHOWENEMY);
}

void QGM_Battle::ShowEnemy() {
    m_teams[1].SetVolume(1);
    m_teams[1].AnimIntro();
    SetCamType(QGM_CAM_TEAMB);
    SlideInName(1);
    // The health has to be worked out before the introduction displays it, since a lone enemy gets
    // a multiple of its normal health.
    CalculateInitialHealth();
    m_intro->Show(m_teams[1].m_robots[0].health);
}

void QGM_Battle::UpdateShowEnemy() {
    if (m_teams[1].AnimEnded()) SetState(QGM_BATTLESTATE_TEAMSELECTION);
}

// At once: a fade would go on only after the team selection.
void QGM_Battle::LeaveShowEnemy() {
    m_names[1].set->SetVisible(0);
    m_intro->Hide();
}

// ---- Team selection

void QGM_Battle::Select() {
    SetCamType(QGM_CAM_OVERVIEW);
    SetVolumes(0, 0);
    // Once team A has been picked there is nothing to ask, and TakeSelection goes on with what is
    // there. Otherwise the pushed state writes into m_selection, which therefore has to stay in
    // place while that state is open.
    if (m_selection.Count(0)) return;
    g_gameStateStack->PushState<QGM_BattleTeamSelect>(m_type, 0, m_robotsPerTeam, &m_selection,
                                                      m_entrants[0].c_str(), m_entrants[1].c_str());
}

void QGM_Battle::TakeSelection() {
    g_loadingScreen->HideLoading();
    const bool isStory = IsAgainstRobot();
    const int countA = m_selection.Count(0), countB = m_selection.Count(1);
    // Against a robot only team A has to be filled, because LoadEnemy has already set up the other
    // side.
    if (!countA || (!isStory && !countB)) return RequestShutdown();  // they didn't want to fight

    if (!IsDemo()) m_teams[0].m_flags |= QGM_TEAM_HUMAN;
    if (HasTwoPlayers()) m_teams[1].m_flags |= QGM_TEAM_HUMAN;
    SetupTeam(0, countA, isStory && (m_storyGarage || g_battleInfo->m_challenge), g_battleInfo->m_characterA);
    if (!isStory) SetupTeam(1, countB, 0, g_battleInfo->m_characterB);
    SetSubState(QGM_SUB_LOADTEAMS);
}

void QGM_Battle::LoadTeams() {
    // After ShowEnemy this runs a second time for the same enemy. That changes nothing, because
    // the health is derived from the robot's data again and not from its present value.
    CalculateInitialHealth();
    for (int side = 0; side < 2; ++side)
        m_spectators[side] = std::make_unique<QGM_BattleSpectator>(this, side, m_teams[side].m_character);
    Activate();  // what is needed has changed
}

void QGM_Battle::AwaitTeams() {
    g_loadingScreen->HideLoading();
    SetState(QGM_BATTLESTATE_TEAMINTROS);
}

template <int team>
void QGM_Battle::ShowTeam() {
    SetCamType(team == 0 ? QGM_CAM_TEAMA : QGM_CAM_TEAMB);
    // Only the team being shown is heard.
    SetVolumes(team == 0, team == 1);
    m_teams[team].AnimIntro();
    SlideInName(team);
    React(team, QGM_SPECTATOR_INTRO);
    ShowSkipButton();
}

template <int team>
void QGM_Battle::UpdateShowTeam() {
    // Nothing moves on until the show has ended or been skipped; then the robot breathes while the
    // next team appears or the battle begins.
    if (!IsShowOver(team)) return;
    m_teams[team].AnimBreathe(1);
    if (team == 0 && !IsAgainstRobot())  // whose enemy has been seen
        SetSubState(QGM_SUB_SHOWTEAM2);
    else
        SetState(QGM_BATTLESTATE_PREBATTLE);
}

// ---- Everybody chooses

void QGM_Battle::ChooseAttack() {
    SetCamType(QGM_CAM_OVERVIEW);
    SetVolumes(kChoiceVolume, kChoiceVolume);
    // Cards left over from the last round must go before anyone chooses, or they would take effect
    // together with the new ones.
    m_cards.ClearCardInfo();
    m_attackResult->Hide();
    m_fxManager->StopEffect("testblur");
    for (int team = 0; team < 2; ++team) {
        // ReplenishWildCards set m_newCard at the end of the last choice, so a card gained then is
        // announced now, at the start of the next round.
        const bool hasNewCard = m_teams[team].m_newCard != QGM_CARD_NONE;
        m_playerPanels[team]->Show(hasNewCard ? QGM_PANEL_NEWCARD : QGM_PANEL_BARS);
        if (hasNewCard) React(team, QGM_SPECTATOR_CARDGAINED);
        m_teams[team].AnimBreathe(1);
    }
    // In a demo both sides choose at once, so the displays, the teacher, the quieter music and the
    // hum below are left out.
    if (IsDemo()) {
        PickMeAWinner(0);
        PickMeAWinner(1);
        return SetSubState(QGM_SUB_SWITCHROBOTS);
    }
    if (m_teacher && m_round > 0) m_teacher->BeginRound();
    for (QGM_BattleTeam& team : m_teams) team.AllowIdle(1);
    m_teamDisplays[0]->Show(1, 0);
    m_teamDisplays[1]->Show(HasTwoPlayers(), 0);
    // UpdateChooseAttack takes both of these back when the last display has closed.
    g_musicManager->SetCurrentTrackVolume(0.5f);
    m_hum->PlaySfx(1, 1, 0, 1, nullptr, 0);
}

void QGM_Battle::UpdateChooseAttack() {
    TakeChoices();
    if (m_teamDisplays[0]->IsActive() || m_teamDisplays[1]->IsActive()) return;
    // This must wait until both choices are in. The card just played has then freed its slot and
    // the meters have grown by this round's stance, while a new card can't be played before the
    // next round.
    ReplenishWildCards();
    g_musicManager->SetCurrentTrackVolume(1);
    m_hum->StopSample();
    SetSubState(QGM_SUB_SWITCHROBOTS);
}

// The computer chooses as soon as the player has.
void QGM_Battle::TakeChoices() {
    for (int team = 0; team < 2; ++team) {
        QGM_BattleTeamDisplay& display = *m_teamDisplays[team];
        if (!display.Update()) continue;
        // Against the computer the display of team 1 supplies no choice. PickMeAWinner makes it
        // instead, and the display is then closed so that UpdateChooseAttack doesn't wait for it.
        if (team == 0 || HasTwoPlayers()) TakeChoice(team, display.m_robot, display.m_stance, display.m_card);
        if (!IsAgainstComputer()) continue;
        PickMeAWinner(1);
        if (!m_teamDisplays[1]->IsShuttingDown()) m_teamDisplays[1]->ForceShutdown();
    }
}

void QGM_Battle::LeaveChooseAttack() {
    ++m_round;
    for (QGM_BattleTeam& team : m_teams) team.AllowIdle(0);
    for (auto& display : m_teamDisplays)
        if (display) display->Hide();
}

// ---- Other robots take the field

void QGM_Battle::SwitchRobots() {
    // From here the course is exit and entry of team A, then of team B, then the wheel. RobotExit
    // jumps over the steps that a team doesn't need.
    HidePlayerPanels();
    SetSubState(QGM_SUB_ROBOTEXIT_A);
}

// What follows when the team stands as it wants to.
static constexpr QGM_EBattleSubState AfterEntry(int team) {
    return team == 0 ? QGM_SUB_ROBOTEXIT_B : QGM_SUB_WHEELOFFORTUNE;
}

template <int team>
void QGM_Battle::RobotExit() {
    SetVolumes(team == 0, team == 1);
    const bool isBoss = IsBossTeam(team);
    // This looks at the robot still on the field, m_current, and not at the one just selected.
    const bool isDead = m_teams[team].m_robots[size_t(m_teams[team].m_current)].health <= 0;
    // A dead robot has no exit to play, so its successor enters at once. A boss stays on the field
    // and changes its form there instead.
    if (!isBoss && isDead) return SetSubState(team == 0 ? QGM_SUB_ROBOTENTRY_A : QGM_SUB_ROBOTENTRY_B);
    // Both calls return 0 when there is nothing to play, and then the team is finished without an
    // entry.
    if (!(isBoss ? m_teams[team].AnimStateChanged() : m_teams[team].AnimOutro()))
        return SetSubState(AfterEntry(team));
    if (isBoss) React(team, QGM_SPECTATOR_INTRO);
    SetCamType(team == 0 ? QGM_CAM_TEAMA : QGM_CAM_TEAMB);
    ShowSkipButton();
}

template <int team>
void QGM_Battle::UpdateRobotExit() {
    if (!IsShowOver(team)) return;
    if (!IsBossTeam(team)) return SetSubState(team == 0 ? QGM_SUB_ROBOTENTRY_A : QGM_SUB_ROBOTENTRY_B);
    m_teams[team].AnimBreathe(1);
    SetSubState(AfterEntry(team));
}

template <int team>
void QGM_Battle::RobotEntry() {
    SetCamType(team == 0 ? QGM_CAM_TEAMA : QGM_CAM_TEAMB);
    m_teams[team].SetVolume(1);
    // The order matters: the old robot has to be hidden while it is still the active one, and the
    // introduction has to be started after the switch so that the new one plays it.
    m_teams[team].HideActiveRobot();
    m_teams[team].SwitchToSelectedRobot();
    m_teams[team].AnimIntro();
    React(team, QGM_SPECTATOR_INTRO);
    ShowSkipButton();
    SlideInName(team);
}

template <int team>
void QGM_Battle::UpdateRobotEntry() {
    if (!IsShowOver(team)) return;
    m_teams[team].AnimBreathe(1);
    SetSubState(AfterEntry(team));
}

// ---- The wheel

void QGM_Battle::TurnWheel() {
    // No wheel decides a demo, so the two sides simply take turns.
    if (IsDemo()) m_attacker = 1 - m_attacker;
    m_playerPanels[m_attacker]->Show(QGM_PANEL_FACE);
    m_playerPanels[1 - m_attacker]->Hide();
    SetAttackVolumes(0.75f, 0.25f);
    GetLosingTeam().AnimBreathe(0);
    if (!IsDemo()) {
        SetCamType(QGM_CAM_OVERATTACKER);
        // Pad -1 stands for the computer, which turns the wheel itself when it won the last round.
        const int pad = IsAgainstComputer() && m_attacker == 1 ? -1 : m_attacker;
        m_wheel->Show(pad, GetWinningTeam().m_robots[size_t(GetWinningTeam().m_current)].robot);
    }
    SetSubState(QGM_SUB_WHEELOUTCOME);
}

void QGM_Battle::AwaitWheel() {
    if (IsDemo()) {
        // Only the damage is calculated, without ResolveRound, so no health is lost and no card
        // acts in a demo.
        CalculateDamage();
        return SetSubState(QGM_SUB_ATTACK);
    }
    // Cards that affect the turning wheel have to act now; the others wait for the stages in
    // ResolveRound.
    ActionWildCardHolder(QGM_CARDSTAGE_SPIN);
    m_cardAction->Show(0.25f);
}

void QGM_Battle::UpdateWheel() {
    if (!m_wheel->Update()) return;
    // Everything after this line needs the round's outcome: the cards that acted, the statistics
    // and the shares of health, which in turn decide what cards are dealt next.
    ResolveRound(m_wheel->m_winner);
    m_cardAction->Show(1);
    for (QGM_BattleTeam& team : m_teams) team.m_stats[size_t(team.m_selected)].UpdateStats(*this);
    CalculateWhosWinning();
    SetSubState(QGM_SUB_WHEELOUTCOME_DELAY);
}

void QGM_Battle::LeaveWheel() {
    // A demo enters this sub-state as well and has no wheel to show, hence the test.
    if (m_wheel) m_wheel->ShowRes();
}

void QGM_Battle::UpdateWheelDelay() {
    if (m_subStates.GetTime() > kWheelResultSeconds) SetSubState(QGM_SUB_ATTACK);
}

void QGM_Battle::LeaveWheelDelay() {
    m_wheel->Hide();
    g_frame.MaintainBestFPS();
}

// The rules call these methods while they work through the cards. What InvertWheel returns becomes
// the new attacker.
int QGM_Battle::InvertWheel() { return m_wheel->InvertBias(); }
void QGM_Battle::VirusWheel() { m_wheel->VirusWheel(); }
void QGM_Battle::OnCardActed(const _QGM_WildCardInfo& card, int tookEffect) {
    m_cardAction->AddInfo(card, tookEffect);
}
void QGM_Battle::OnWheelStopped() {
    // The spectator of the side that turned the wheel may react first; only if that one doesn't is
    // the other asked.
    if (!React(m_previousAttacker, QGM_SPECTATOR_WHEELSTOP)) React(1 - m_previousAttacker, QGM_SPECTATOR_WHEELSTOP);
}

// ---- The attack

void QGM_Battle::Attack() {
    HidePlayerPanels();
    SetCamType(QGM_CAM_ATTACKER);
    SetAttackVolumes(1, 0.75f);
    QGM_BattleTeam& attacker = GetWinningTeam();
    // ResolveRound has already taken the damage off, so a defender without health here is one that
    // this very attack kills. The animation is chosen to match.
    const int kills = GetLosingTeam().Selected().health <= 0;
    const int attack =
        IsDemo() ? attacker.AnimAttackForce(attacker.m_stance) : attacker.AnimAttack(m_damage, kills);
    ShowSkipButton();

    const auto [set, text] = m_attackName;
    text->SetString(g_strings->String("STR_ROBOT_ATTACKNAME_FIRST", attack));
    text->SetInfo(QGM_INFO_POSITION, kOutsideX, m_attacker == 0 ? 150 : -150, 0, 0);
    text->AlterToIdx(QGM_INFO_POSITION, QGM_X, kNameX, 0.7f, 0.1f);
    set->AlphaFade(1, 0, 0);
    set->AlphaFade(0, 1, 5);
}

void QGM_Battle::UpdateAttack() {
    QGM_BattleRobotResource* robot = GetWinningTeam().GetCurrentRobotResource();
    // A pitch of 0 follows the game's speed but has to be set anew whenever that speed changes.
    if (robot && g_frame.m_gameSpeedChanged) robot->SetSpeechPitch(0);
    if (CheckSkipButton(m_attacker)) return SkipAttack();
    // Both must be done: the attacker with its attack and the defender with its recoil.
    if (!m_teams[0].AnimEnded() || !m_teams[1].AnimEnded()) return;
    GetLosingTeam().FinishUpRecoil();
    GetLosingTeam().AttackSkippedRecoil();  // an attack may have shown no hit
    SetSubState(QGM_SUB_AFTERATTACK);
}

void QGM_Battle::SkipAttack() {
    AnimSkippedSoStopEffectsNStuff(0);
    AnimSkippedSoStopEffectsNStuff(1);
    // An attack that is cut short leaves the game at whatever speed it had, so the normal one is
    // restored here.
    g_frame.SetGameSpeed(1, 0);
    HideHud();
    GetWinningTeam().AnimBreathe(1);
    GetLosingTeam().AttackSkippedRecoil();
    StopAllSpeech();
    SetSubState(QGM_SUB_AFTERATTACK);
}

void QGM_Battle::AfterAttack() {
    m_attackName.set->AlphaFade(0, 0.5f, 0);
    // This prepares the wheel for the next round and then shows the result.
    SetState(QGM_BATTLESTATE_AFTERATTACK);
}
