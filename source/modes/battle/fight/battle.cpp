/*
 * Builds a robot battle, moves it on picture by picture, and turns the events of the robots'
 * animations into effects, camera cuts and rumble. The constructor sets up teams, arena and panels
 * but enters no sub-state; the first Update does that through Begin. Later updates run teams and
 * spectators, the base state, cameras and the frame, and give the sub-states their turn last.
 * Loading, a pause, a shown lesson or a card display ends an update before that turn. The
 * inherited m_attacker decides which robot is meant by attacker and defender in the camera, rumble
 * and event code.
 */
#include "fight/battle.h"

#include <algorithm>

#include "bActor/animUpdate.h"
#include "bKernel/event.h"
#include "bKernel/text.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "effects/fxManager.h"
#include "fight/wheel.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "panels/attackResult.h"
#include "panels/battleHud.h"
#include "panels/battleTextures.h"
#include "panels/cardAction.h"
#include "panels/infoDisplays.h"
#include "panels/teamDisplay.h"
#include "progress/battleInfo.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "states/gameStateStack.h"
#include "teams/teamChoice.h"

namespace {

constexpr float kDemoSeconds = 90;
constexpr float kIgnoreSeconds = 0.5f;  // after a press that did something, the next battle screen doesn't see it
constexpr float kLeastAttackLeft = 1;   // seconds, for the view to return to the attacker

}  // namespace

// ---- Set-up

QGM_Battle::QGM_Battle(QGM_EBattleType kind, int tutorial, const QGM_ERobot* robots, const char* entrantA,
                       const char* entrantB, const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_BATTLE, tutorial),
      QGM_BattleRules(m_teams[0], m_teams[1]),
      m_enemyEffectClient(bkTrapEventCallback("NMEEFFECT", NmeEffectCallback, this)),
      m_entrants{entrantA ? entrantA : "", entrantB ? entrantB : ""},
      m_storyGarage(g_gameData.m_garage.IsCurrent()) {
    // CreatePanels reads m_type to pick the panels, so the kind has to be stored before it is
    // called.
    m_type = kind;
    m_tutorial = tutorial;
    m_robotsPerTeam = GetTeamSize(kind);
    if (IsAgainstRobot()) ChooseOpponent();
    if (tutorial) {
        // The teacher is made before textures, panels and frame. Neither its constructor nor
        // SetState may reach for those through the battle, as their pointers are still NULL here.
        m_teacher = std::make_unique<QGM_BattleTutorial>(this);
        m_teacher->SetState(tutorial);
    }
    g_battleInfo->m_result = 2;

    m_hum = g_resourceManager->AddMiscResource<QGM_SfxResource>(QGM_MISC_SFX, "background_hum.wav");
    g_bigNumberFont = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BATTLERES, "damage_font.bmp");
    m_textures = std::make_unique<QGM_BattleTextures>();
    m_arena.SetArena(QGM_ELevel(g_battleInfo->m_arena), g_battleInfo->m_arenaVariant);
    SetEnvironmentMap("general\\effects", "envir01.bmp");
    // A demo can't be paused. START ends it instead, in Update.
    m_pauseEnabled = kind != QGM_BATTLE_DEMO;
    // Needs m_textures, which the intro and the frame take by reference.
    CreatePanels();

    // All kTeamSize slots are filled, even when this kind of battle uses fewer robots. The fields
    // that aren't named go back to their defaults.
    for (int team = 0; team < 2; ++team) {
        for (int i = 0; i < kTeamSize; ++i) m_teams[team].m_stats[i] = {.m_team = team, .m_robot = i};
    }
    // The caller's array must hold as many robots as are copied: both teams in one row for a demo,
    // one team otherwise. Without an array a demo draws random teams, and other battles leave
    // m_selection as it is.
    if (robots)
        std::copy_n(robots, kind == QGM_BATTLE_DEMO ? 2 * kTeamSize : kTeamSize, m_selection.robots);
    else if (kind == QGM_BATTLE_DEMO)
        GenerateRandomTeams(m_selection.Robots(0), m_selection.Robots(1));
}

QGM_Battle::~QGM_Battle() {
    // The client holds a plain pointer to this battle, so it has to go before the battle does, or
    // the next NMEEFFECT would call into freed memory.
    bkDeleteEventClient(m_enemyEffectClient);
    // Cleared without asking who set it. A battle must therefore be gone before the next one is
    // constructed, or the new one loses its font.
    g_bigNumberFont = nullptr;
}

QGM_Battle::Banner QGM_Battle::MakeBanner(const char* name, float y, float scale) {
    // The set starts hidden and the text empty. Whoever shows the banner fills in the text first.
    QGM_OverlaySet* set = AddHiddenSet(*m_overlayManager, name);
    auto* text = AddText(set, {-240, y, QGM_TEXT_SHADOW, kUntinted, scale, scale, kFromLeft});
    return {set, text};
}

// What is made first lies on top.
void QGM_Battle::CreatePanels() {
    m_skipSet = AddHiddenSet(*m_overlayManager, "Skip Button");
    char16_t skip[kLongestText + 1];
    // The size is counted in characters, not bytes, and includes the terminator. The button code
    // at the front relies on QGM_TEXT_COLOURBUTTONS in the flags below.
    bkStringSprintf16(skip, std::size(skip), "@(Y) %S", g_strings->String("STR_BATTLE_SKIPANIM"));
    AddText(m_skipSet, {240, 206, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_PLATE, kUntinted, 1, 1, kFromRight}, skip);

    m_names[0] = MakeBanner("Team A", 150, 1.75f);
    m_names[1] = MakeBanner("Team B", -150, 1.75f);
    m_attackName = MakeBanner("Attack", 150, 1.3f);

    QGM_OverlayManager* manager = m_overlayManager.get();
    for (int side : {0, 1})
        m_playerPanels[side] = std::make_unique<QGM_BattleDisplayPlayerPanel>(-256.0f, side, manager, this);
    m_attackResult = std::make_unique<QGM_BattleDisplayAttackResult>(this);
    m_results = std::make_unique<QGM_BattleDisplayResults>(manager, this);
    m_cardAction = std::make_unique<QGM_BattleDisplayWildCardAction>(this);
    if (m_type == QGM_BATTLE_DEMO) CreateDemoSet();
    if (!IsDemo()) {
        m_wheel = std::make_unique<QGM_BattleWheelOfFortune>(this);
        // The second display gets pad 1 only when a second player holds it; -1 stands for no pad.
        const int padB = HasTwoPlayers() ? 1 : -1;
        m_teamDisplays[0] = std::make_unique<QGM_BattleTeamDisplay>(manager, 0, 0, this, &m_teams[0]);
        m_teamDisplays[1] = std::make_unique<QGM_BattleTeamDisplay>(manager, padB, 1, this, &m_teams[1]);
    }
    if (IsAgainstRobot()) m_intro = std::make_unique<QGM_BattleDisplayIntro>(manager, *m_textures);
    m_hud = std::make_unique<QGM_BattleHud>(manager, *m_textures);
}

void QGM_Battle::CreateDemoSet() {
    auto* set = AddSet(*m_overlayManager, "Demo Mode");
    auto* text = AddText(set, {0, -190, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f}, "STR_DEMOMODE");
    text->AlterTo(QGM_INFO_COLOUR, 0.6f, 0.6f, 0.6f, 0.9f, 0.4f, 0, 0, QGM_TASK_PINGPONG);
    auto* logo = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADING, "garno_logo.tga");
    AddPicture(set, logo, {160, 150, 180, 90});
}

// ---- Coming and going

int QGM_Battle::Activate() {
    const int result = QGM_ResourceGameState::Activate();
    g_packageManager->SetMiscPackagePriority(QGM_MISC_BATTLERES, QGM_PRIORITY_NEEDED);
    // Until QGM_SUB_LOADTEAMS the teams are still being picked, so there are no final robots,
    // spectators or arena to ask packages for. From then on, coming back to the battle asks for
    // all of them again.
    const bool selecting = m_state == QGM_BATTLESTATE_TEAMSELECTION && GetSubState() != QGM_SUB_LOADTEAMS;
    if (!selecting) {
        for (QGM_BattleTeam& team : m_teams) team.SetAllPackagePriorities();
        for (auto& spectator : m_spectators)
            if (spectator) spectator->SetPackagePriorities();
        m_arena.SetArenaPriority();
    }
    // Deactivate gave the field of view back to its default, so the battle's own view is put in
    // place again.
    m_cameras.Reapply();
    PlayMusic(IsBossTeam(1) ? "battle_boss.wav" : m_arena.GetMusic(), 0.5f, 2.5f);
    return result;
}

int QGM_Battle::Deactivate() {
    g_displaySettings.RestoreDefaultFov();
    g_frame.MaintainBestFPS();
    return QGM_ResourceGameState::Deactivate();
}

// ---- One picture

void QGM_Battle::Update() {
    // Before the first sub-state the step is negative, not QGM_SUB_NONE, which is 0. Begin has to
    // enter a sub-state, or it would run again at the next update.
    if (GetSubState() < 0) return Begin();
    // While needed packages load, the whole battle stands still: neither the base state nor the
    // sub-states' clock is updated.
    if (!g_packageManager->FinishedLoadingNeeded()) return;

    // The press that closed the pause menu doesn't stop the wheel.
    const bool wheelTurns = GetSubState() == QGM_SUB_WHEELOFFORTUNE || GetSubState() == QGM_SUB_WHEELOUTCOME;
    // m_wasPaused is still the value from the update before, so this holds only in the first
    // update that starts without the pause.
    if (m_wasPaused && !m_paused && wheelTurns) g_controller[0].IgnoreButton(QGM_BUTTON_A, kIgnoreSeconds);
    m_wasPaused = m_paused;

    if (!m_paused) {
        for (QGM_BattleTeam& team : m_teams) team.Update();
        for (auto& spectator : m_spectators)
            if (spectator) spectator->Update();
    }
    QGM_ResourceGameState::Update();
    // Asked a second time because the base update in between can begin or end a pause.
    if (m_paused) return;

    // While the lesson shows something, only the views go on. The demo check, the frame, the cards
    // and the sub-states wait.
    if (m_teacher && m_teacher->IsShown()) {
        m_teacher->Update();
        return m_cameras.Update();
    }

    // An attack that is running at 90 seconds is played to its end: at 91 seconds in
    // QGM_SUB_ATTACK the demo goes on, and it stops once the sub-state changes. START doesn't wait
    // for that. The rest of this update still runs after the request.
    const bool demoIsOver = m_timer > kDemoSeconds && GetSubState() != QGM_SUB_ATTACK;
    if (IsDemo() && (demoIsOver || IsPressed(QGM_BUTTON_START))) {
        g_controller[0].m_idleTime = 0;
        StopAllSpeech();
        RequestShutdown();
    }
    m_cameras.Update();
    m_hud->Update(m_subStates.GetTime());
    // The sub-states get Wait instead of Update as long as cards are announced. That includes the
    // update in which the display closes, so they go on one update later.
    if (m_cardAction->IsActive()) {
        if (m_cardAction->Update()) m_cardAction->Hide();
        return m_subStates.Wait(g_frame.m_frameTime);
    }
    m_subStates.Update(g_frame.m_frameTime);
}

void QGM_Battle::PreDraw() {
    // Draw asks the same question. Both have to agree, or shadows would be set up without being
    // drawn, or drawn without being set up.
    if (!m_hud->HidesShadows()) SetupShadowProjectorsForAllActors();
}

static void DrawFloor(float*, float, _TBRenderTarget*) { DrawShadowFloor(0, 2.5f, 0); }

void QGM_Battle::Draw() {
    RenderScene([this] {
        if (!m_hud->HidesShadows()) RenderSecondPassShadowsWithCallback(DrawFloor, 1);
    });
}

// ---- What panels and cameras ask for

void QGM_Battle::ShowHud(int mode) { m_hud->Show(m_attacker, mode, m_wheel ? m_wheel->m_streak : 0); }
void QGM_Battle::HideHud() { m_hud->Hide(); }

void QGM_Battle::ShowRobots(int visible) {
    for (QGM_BattleTeam& team : m_teams) {
        // A team may have no robot on the field yet, and is then passed over.
        QGM_BattleRobotResource* robot = team.GetCurrentRobotResource();
        if (robot) visible ? robot->ShowMe() : robot->HideMe();
    }
}

void QGM_Battle::SetAllActorsVisible(int visible) {
    // Spectators aren't touched here, only the arena and the robots on the field.
    m_arena.SetVisible(visible);
    ShowRobots(visible);
}

// ---- What robots' animations tell

void QGM_Battle::GoToAttackersCam() {
    QGM_BattleRobotResource* robot = GetWinningTeam().GetCurrentRobotResource();
    // With 0.8 seconds left the view stays where it is, since a cut so close to the end would
    // hardly be seen.
    if (robot && robot->IsAnimPlaying() && robot->GetAnimTimeRemaining() > kLeastAttackLeft)
        SetCamType(QGM_CAM_ATTACKER);
}

void QGM_Battle::ReturnToAttackCamAfterRecoil() {
    // A defender without health keeps the view, so that its fall isn't cut away from.
    if (GetLosingTeam().Selected().health > 0) GoToAttackersCam();
}

static void StartOn(QGM_FxManager& effects, const char* name, QGM_ActorResource* actor, NameCRC node, float seconds,
                    int value = 0) {
    auto where = std::make_unique<QGM_ActorTransformInfo>(actor, node);
    QGM_FxInstance* effect = effects.StartEffect(name, std::move(where), seconds, value);
    // StartEffect may return NULL, and then there is nothing to mark.
    if (effect) effect->m_flags |= QGM_FX_VOLATILE;
}

void QGM_Battle::Rumble(int team, const char* name) {
    // The team's number is also the pad's number. Teams without the human flag are left out, so a
    // robot opponent shakes no pad.
    if (m_teams[team].IsFlagSet(QGM_TEAM_HUMAN)) m_fxManager->StartRumbleEffect(name, team);
}

int QGM_Battle::HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                                char* arguments) {
    QGM_BattleTeam& defender = GetLosingTeam();
    QGM_BattleRobotResource* attackers = GetWinningTeam().GetCurrentRobotResource();
    QGM_BattleRobotResource* defenders = defender.GetCurrentRobotResource();
    // With a robot missing the event counts as not handled, and the base class isn't asked either.
    if (!attackers || !defenders) return 0;
    const int bigHit = m_damageFlags & QGM_DAMAGE_BIGHIT;
    const bool isSeen = defenders->m_flags & QGM_ACTOR_DRAWN;

    switch (event) {
        case QGM_ANIMEVENT_HITENEMY:
            if (isSeen) StartOn(*m_fxManager, "impact1", defenders, bkStringCRC("root"), 3);
            // AnimRecoil has to stay on the left of the &&: a hidden defender must still recoil,
            // only the view doesn't go to it.
            if (defender.AnimRecoil(bigHit, 0) && isSeen) SetCamType(QGM_CAM_DEFENDER);
            Rumble(1 - m_attacker, "stomprumble");
            return 1;
        case QGM_ANIMEVENT_HITENEMYWEAK:
            if (defender.AnimRecoil(0, 1)) SetCamType(QGM_CAM_DEFENDER);
            Rumble(1 - m_attacker, "rocketrumble");
            return 1;
        // A series of hits leaves the view alone. It goes to the defender with
        // QGM_ANIMEVENT_HITENEMYEND, if the recoil's end reports success.
        case QGM_ANIMEVENT_HITENEMYLOOP:
            defender.AnimRecoilLoop(bigHit);
            Rumble(1 - m_attacker, "bigrumble");
            return 1;
        case QGM_ANIMEVENT_HITENEMYEND:
            if (defender.AnimRecoilLoopEnd()) SetCamType(QGM_CAM_DEFENDER);
            return 1;
        case QGM_ANIMEVENT_HITFLOOR:
            // The argument picks a variant: "2" starts "hitfloor2", none starts "hitfloor". The
            // effect sits on the actor that sent the event, at the node of the event.
            StartOn(*m_fxManager, ("hitfloor" + std::string(arguments ? arguments : "")).c_str(), actor,
                    node->node->name, 1.5f);
            return 1;
        // Here "me" is the attacker's robot and "enemy" the defender's, whichever actor sent the
        // event.
        case QGM_ANIMEVENT_HIDEME: attackers->HideMe(); return 1;
        case QGM_ANIMEVENT_SHOWME: attackers->ShowMe(); return 1;
        case QGM_ANIMEVENT_HIDEENEMY: defenders->HideMe(); return 1;
        case QGM_ANIMEVENT_SHOWENEMY: defenders->ShowMe(); return 1;
        case QGM_ANIMEVENT_GOTOMYCAM: GoToAttackersCam(); return 1;
        case QGM_ANIMEVENT_GOTOENEMYCAM: SetCamType(QGM_CAM_DEFENDER); return 1;
        case QGM_ANIMEVENT_HIDEHUD: HideHud(); return 1;
        case QGM_ANIMEVENT_SHOWHUD: ShowHud(2); return 1;
        default: return QGM_ResourceGameState::HandleAnimEvent(actor, node, event, arguments);
    }
}

// EFFECT [NODE [SECONDS [VALUE]]], on the robot that is attacked; node 0 is any.
void QGM_Battle::NmeEffectCallback(const char*, const char* text, const _TBEventData*, void* context) {
    auto* battle = static_cast<QGM_Battle*>(context);
    QGM_BattleRobotResource* robot = battle->GetLosingTeam().GetCurrentRobotResource();
    // Dropped when another state lies on top of the battle or the defender has no robot on the
    // field.
    if (g_gameStateStack->m_head != battle || !robot) return;
    // The words are taken through a pointer that can be written to, so they come from a copy. It
    // must live until StartOn has returned.
    std::string copy = text;
    char* arguments = copy.data();
    const char* effect = utilTakeWord(arguments);
    const std::string node = utilTakeWord(arguments);
    // Each call takes the next word, so the order of these lines is the order in the text. "spark
    // 0 2" gives spark on any node for 2 seconds with value 0; "spark" alone lasts 10 seconds.
    const float seconds = utilTakeNumber(arguments, 10);
    const int value = int(utilTakeNumber(arguments, 0));
    StartOn(*battle->m_fxManager, effect, robot,
            node.empty() || node == "0" ? NameCRC{} : bkStringCRC(node.c_str()), seconds, value);
}
