/*
 * Runs the screen on which one or two teams are chosen, or a garage is visited. In each frame an
 * open dialog or lesson takes the input first; otherwise each half's grid turns its input into a
 * result, and UpdateTeam changes that half's QGM_TeamChoice by it. ShowTeams and ShowCursor then
 * bring cards, slots and help in line with the choice, and Team::shown remembers what was drawn
 * last, so that unchanged frames cost nothing. A choice ends when every team is ready and A is
 * pressed in a later frame.
 */
#include "teams/teamSelection.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "fight/tutorial.h"
#include "panels/panelLook.h"
#include "panels/robotPanel.h"
#include "sound/sfxManager.h"
#include "states/screens.h"

namespace {

constexpr float kStartSeconds = 0.5f;  // until pads are read
// The slide ends after 0.15 + 0.3 = 0.45 seconds, just before kStartSeconds lets the pads be read.
// Keep that order when changing either.
constexpr float kOutside = 512, kSlideSeconds = 0.3f, kSlideDelay = 0.15f;
constexpr float kGridOut = -310, kChartOut = 300, kChartSeconds = 0.2f;
constexpr float kFormSeconds = 1;
constexpr int kCardDoor = 2;
constexpr float kPreview = 0.6f;  // alpha of a robot that isn't picked yet

}  // namespace

void QGM_BattleTeamSelection::SetPackagePriorities() const {
    if (m_garagePanel) m_garagePanel->SetPackagePriorities();
}

void QGM_BattleTeamSelection::Show() {
    for (int side : {0, 1}) {
        Team& team = m_teams[side];
        team.background->SetState(QGM_BACKGROUND_CLOSE);
        // A half without a grid has no overlay sets either, so it must be left before they are
        // touched.
        if (!team.grid) continue;
        // The grid comes in from the left and the slots from the right, both to position 0.
        for (const auto& [set, from] : {std::pair{team.gridSet, -kOutside}, {team.slotSet, kOutside}}) {
            set->SetVisible(1);
            set->SetInfoIdx(QGM_INFO_POSITION, QGM_X, from);
            set->AlterToIdx(QGM_INFO_POSITION, QGM_X, 0, kSlideSeconds, kSlideDelay, 0, QGM_TASK_EASEOUT);
        }
        team.chartSet->SetInfoIdx(QGM_INFO_POSITION, QGM_X, kChartOut);
        ShowCursor(side);
    }
    if (m_garagePanel) m_garagePanel->Show();
    m_teams[0].background->ToggleFadeHelp(!m_isVisit);
    ShowHelp();
}

int QGM_BattleTeamSelection::Update() {
    for (Team& team : m_teams) team.background->Update(2 * g_frame.m_frameTime);  // faster than it was made for
    m_time += g_frame.m_frameTime;
    if (m_time < kStartSeconds) return 0;
    if (m_dialog.IsShown()) return TurnDialog(), 0;
    if (m_tutorial) m_tutorial->SetSubState(QGM_TUTORIAL_TEAMS);  // once
    // The lesson's result is passed on as the screen's own, so anything but 0 ends the selection.
    if (m_tutorial && m_tutorial->IsShown()) return m_tutorial->Update();

    const bool wasReady = IsEverybodyReady();
    m_isCharging = false;
    // Team 1 goes first: when team 0 gets ready and GetReady activates grid 1, that grid is
    // updated only in the next frame and doesn't take the same press as its own.
    for (int side : {1, 0})
        if (m_teams[side].grid) UpdateTeam(side);
    if (m_garagePanel) {
        const QGM_BattleTeamRobotDisplayMenu& grid = *m_teams[0].grid;
        const bool canCharge = grid.IsOnRobot();
        // The panel shows the robot under the cursor; when the cursor is on none that can be used,
        // it shows a tired one of a full team, or -1.
        m_garagePanel->Update(canCharge ? grid.GetCursor() : FindTired(m_teams[0].choice), canCharge, m_isCharging);
    }
    // Everybody must have been ready before this frame's input too. Otherwise the press that made
    // the last team ready would also confirm the battle.
    if (wasReady && IsEverybodyReady() && IsPressed(QGM_BUTTON_A)) {
        PlaySfx("confirm.wav");
        for (Team& team : m_teams) team.background->SetState(QGM_BACKGROUND_RETRACTBARS);
        m_isOver = true;
    }
    return m_isOver;
}

// A robot of a full team that should be charged before it fights, or -1.
int QGM_BattleTeamSelection::FindTired(const QGM_TeamChoice& choice) const {
    // CountRobots is used instead of count so that a boss's other forms are checked as well.
    for (int i = 0; i < choice.CountRobots() && choice.IsFull(); ++i)
        if (m_garagePanel->IsTired(choice.picks[size_t(i)].robot)) return choice.picks[size_t(i)].robot;
    return -1;
}

void QGM_BattleTeamSelection::UpdateTeam(int side) {
    Team& team = m_teams[side];
    CheckChart(side);
    // The grid isn't updated under the chart, so the cursor can't move or pick unseen.
    if (team.isChartShown) return;
    switch (team.grid->Update()) {
        case QGM_GRID_PICK: Pick(side); break;
        case QGM_GRID_BACK: GoBack(side); break;
        case QGM_GRID_CHARGED: m_isCharging = true; break;
        case QGM_GRID_NOENERGY:
            PlaySfx("invalidselection.wav");
            Explain(side, "STR_TEAMSELECT_ERROR_NO_ENERGY");
            break;
        case QGM_GRID_FULL: Explain(side, "STR_TEAMSELECT_ERROR_ENERGY_FULL"); break;
        case QGM_GRID_STAYSFULL:
            if (m_tutorial) m_tutorial->SetSubState(QGM_TUTORIAL_BATTERYFULL);
            break;
        case QGM_GRID_DISABLED:
            if (m_type != QGM_BATTLE_STORY && IsBoss(team.grid->GetCursor()))
                Explain(side, "STR_SELECT_DISABLED_BOSS");
            else if (m_type == QGM_BATTLE_STORY && team.grid->GetCursor() <= QGM_ROBOT_GARNOPLUS)
                Explain(side, "STR_SELECT_DISABLED_GARNO");
            else
                PlaySfx("invalidselection.wav");
            break;
    }
    ShowCursor(side);
}

// ---- What must be explained

void QGM_BattleTeamSelection::Explain(int side, const char* key) {
    // TurnDialog reads only this team's pad, so the other player can't turn the pages.
    m_asker = side;
    m_dialog.ClearDialogList();
    m_dialog.Say(key, QGM_PORTRAIT_NONE, -50);
    m_dialog.DisplayNextDialog();
}

void QGM_BattleTeamSelection::TurnDialog() {
    const int pad = m_teams[m_asker].choice.pad;
    if (IsPressed(QGM_BUTTON_A, pad)) {
        PlayPresetSfx(QGM_SFX_SELECT);
        m_dialog.DisplayNextDialog();
    } else if (IsPressed(QGM_BUTTON_B, pad)) {
        PlayPresetSfx(QGM_SFX_BACK);
        m_dialog.DisplayPrevDialog();
    }
}

// While R is held and there still is something to choose, the chart lies in the grid's place.
void QGM_BattleTeamSelection::CheckChart(int side) {
    Team& team = m_teams[side];
    const bool isWanted = !m_isVisit && team.choice.pad >= 0 && team.grid->IsActive() && !team.choice.IsFull() &&
                          IsHeld(QGM_BUTTON_R, team.choice.pad);
    // The slides start only when the wish changes; starting them again in each frame would keep
    // them from arriving.
    if (isWanted == team.isChartShown) return;
    team.isChartShown = isWanted;
    team.chartSet->AlphaFade(isWanted, 0, isWanted ? 0 : kChartSeconds);
    team.chartSet->AlterToIdx(QGM_INFO_POSITION, QGM_X, isWanted ? 0 : kChartOut, kChartSeconds);
    team.gridSet->AlterToIdx(QGM_INFO_POSITION, QGM_X, isWanted ? kGridOut : 0, kChartSeconds);
    team.slotSet->AlphaFade(!isWanted, 0.15f, 0);
    PlaySfx("screenslide.wav");
    if (isWanted) HideCard(team, kCardDoor);
    // No cell is -1, so the next ShowCursor finds a difference and draws card and slots again.
    team.shown = {-1};
}

// ---- Choosing a team

void QGM_BattleTeamSelection::Pick(int side) {
    Team& team = m_teams[side];
    if (m_isVisit || team.choice.isReady) return;
    // With a full team a pick on any cell means ready, and nothing more is added. This also keeps
    // Add from writing past the end of picks.
    if (team.choice.IsFull()) return GetReady(side);

    const int robot = team.grid->GetCursor();
    // Holding Z while picking gives the other colours. FillTeam ignores this and adds its robots
    // with variant 0.
    const uint8_t variant = team.choice.pad >= 0 && IsHeld(QGM_BUTTON_Z, team.choice.pad);
    const bool isAdded = robot == kEndCell ? FillTeam(team) : AddRobot(team, robot, variant);
    PlaySfx(isAdded ? "confirm.wav" : "invalidselection.wav");
    if (!isAdded) return;
    team.grid->ShowTeam();
    // The chart is announced until a choice has begun; to two people, until a team is full.
    if (m_type == QGM_BATTLE_TWOPLAYERS ? m_teams[1 - side].choice.IsFull() : team.choice.pad >= 0)
        m_teams[0].background->ToggleFadeHelp(0);
    // A team filled by chance is ready at once. One filled by hand gets its cursor on END and
    // needs one more press, which leaves time to go back.
    if (robot == kEndCell)
        GetReady(side);
    else if (team.choice.IsFull())
        team.grid->SetCursorToEnd();
    ShowHelp();
}

// A boss is a team with its forms.
bool QGM_BattleTeamSelection::AddRobot(Team& team, int robot, uint8_t variant) {
    QGM_TeamChoice& choice = team.choice;
    if (choice.Has(robot)) return false;
    if (!IsBoss(robot)) return choice.Add(robot, variant), true;
    QGM_ERobot forms[kTeamSize];
    FillBossTeam(forms, robot);
    // All the forms are stored even if fewer robots are needed: with a size of 1, count becomes 1,
    // but picks holds three and CountRobots returns 3.
    for (int i = 0; i < kTeamSize; ++i) choice.picks[size_t(i)] = {forms[i], variant};
    choice.count = choice.size;
    return true;
}

// By chance; now and then a boss fights.
bool QGM_BattleTeamSelection::FillTeam(Team& team) {
    // Holds the ordinary robots only; they are shuffled by swapping each place with a random one,
    // then taken from the front.
    std::array<int, QGM_ROBOT_CALAMOR> robots;
    std::iota(robots.begin(), robots.end(), 0);
    for (int& robot : robots) std::swap(robot, robots[size_t(std::rand()) % robots.size()]);
    const int boss = QGM_ROBOT_CALAMOR + (bmRand() & 3);
    // Only an empty team can get a boss here, with a chance of 1 in 10; if that boss can't be
    // picked, the team is filled with ordinary robots.
    if (team.choice.count == 0 && bmRand() % 10 == 0 && team.grid->IsPickable(boss)) return AddRobot(team, boss, 0);

    // Works on a copy, so that a team which can't be filled keeps just the robots it had. Robots
    // already picked stay in front.
    QGM_TeamChoice filled = team.choice;
    for (int robot : robots)
        if (!filled.IsFull() && team.grid->IsPickable(robot) && !filled.Has(robot)) filled.Add(robot, 0);
    if (filled.IsFull()) team.choice = filled;
    return filled.IsFull();
}

void QGM_BattleTeamSelection::GetReady(int side) {
    m_teams[side].choice.isReady = true;
    PlaySfx("confirm.wav");
    const bool isRace = m_type == QGM_BATTLE_ONEPLAYER || m_type == QGM_BATTLE_TWOPLAYERS;
    // Only the first to get ready is noted; the second finds m_firstReady set and leaves it.
    if (isRace && m_firstReady < 0) m_firstReady = side;
    // With one pad for both teams, the first team's readiness hands the input to the second grid.
    // GoBack undoes this when team 1 has nothing left to take back.
    if (m_takesTurns && side == 0)
        for (int i : {0, 1}) m_teams[i].grid->SetActive(i == 1);
    ShowTeams();
}

void QGM_BattleTeamSelection::GoBack(int side) {
    QGM_TeamChoice& choice = m_teams[side].choice;
    if (m_isVisit) {
        Leave();
    } else if (choice.isReady) {
        EndReady(side);
    } else if (choice.count > 0) {
        // A boss goes together with its forms, so count falls from 3 to 0, while a team of
        // ordinary robots goes from 3 to 2.
        choice.count = IsBoss(choice.picks[0].robot) ? 0 : choice.count - 1;
        m_teams[side].grid->ShowTeam();
    } else if (m_takesTurns && side == 1) {
        for (int i : {0, 1}) m_teams[i].grid->SetActive(i == 0);
        EndReady(0);
    }
    if (!m_isVisit && !choice.IsFull()) m_teams[0].background->ToggleFadeHelp(1);
    ShowTeams();
}

// The lesson about the battery goes on until Garno is full or the battery empty. In the last district he isn't
// there.
void QGM_BattleTeamSelection::Leave() {
    // The same number that QGM_BattleTeamSelect::StartTutorial gives to SetState for the battery
    // lesson; the two must change together.
    constexpr int kBatteryLesson = 5;
    const QGM_GarageData& garage = *m_teams[0].choice.garage;
    const bool isHungry = OfferedRobots(garage, m_type)[QGM_ROBOT_GARNO] &&
                          garage.m_charge[QGM_ROBOT_GARNO] < g_robotData->GetMaxHealth(QGM_ROBOT_GARNO);
    const bool isLesson =
        m_tutorial && m_tutorial->GetNumber() == kBatteryLesson && m_tutorial->GetStep() < QGM_TUTORIAL_LEAVE;
    if (!isLesson) {
        m_isOver = true;
    } else if (isHungry && garage.m_battery > 0) {
        PlaySfx("confirm.wav");
        Explain(0, "STR_TUTORIAL_BATTERY6");
    } else {
        // m_isOver stays unset here: the lesson gets its last step first, and the screen isn't
        // left by this call.
        m_tutorial->SetSubState(QGM_TUTORIAL_LEAVE);
    }
}

void QGM_BattleTeamSelection::EndReady(int side) {
    m_teams[side].choice.isReady = false;
    // If the other team is still ready, it now counts as the first; if not, nobody does.
    if (m_firstReady == side) m_firstReady = m_teams[1 - side].choice.isReady ? 1 - side : -1;
}

bool QGM_BattleTeamSelection::IsEverybodyReady() const {
    // A half without a grid counts as ready, so a single team doesn't wait for an enemy that isn't
    // chosen here.
    return !m_isVisit &&
           std::ranges::all_of(m_teams, [](const Team& team) { return !team.grid || team.choice.isReady; });
}

void QGM_BattleTeamSelection::GetTeam(int team, QGM_ERobot* ids, uint8_t* flags) const {
    // The caller's arrays stay untouched for a team that wasn't chosen here.
    if (!m_teams[team].grid) return;
    const QGM_TeamChoice& choice = m_teams[team].choice;
    for (int i = 0; i < kTeamSize; ++i) {
        const auto [robot, variant] = choice.picks[size_t(i)];
        const bool isUsed = i < choice.CountRobots();
        ids[i] = isUsed ? robot : QGM_ERobot(kNoRobot);
        flags[i] = isUsed && variant;
        // Two of a kind must look different.
        const QGM_TeamChoice& first = m_teams[0].choice;
        // A robot of team 1 that team 0 has too gets the opposite colours, whatever was picked: if
        // team 0 has it with variant 0, the flag becomes 1. Team 0 keeps its choice.
        for (int k = 0; isUsed && team == 1 && k < first.CountRobots(); ++k)
            if (first.picks[size_t(k)].robot == robot) flags[i] = !first.picks[size_t(k)].variant;
    }
}

// ---- What is seen of it

// A team that is ready shows its robots.
void QGM_BattleTeamSelection::ShowTeams() {
    for (int side : {0, 1}) {
        Team& team = m_teams[side];
        if (!team.grid) continue;
        const bool isReady = team.choice.isReady, isAway = isReady || team.isChartShown;
        team.gridSet->AlterToIdx(QGM_INFO_POSITION, QGM_X, isAway ? kGridOut : 0, kSlideSeconds);
        team.slotSet->AlphaFade(!isAway, 0.15f, 0);
        team.readySet->AlphaFade(isReady, 0.25f, 0);
        SetAlpha(team.goesFirst, m_firstReady == side);
        for (int i = 0; i < kTeamSize; ++i) {
            // Until the team is ready, the last door belongs to the robot under the cursor, so it
            // is left alone here and handled by ShowCursor.
            if (isReady && i < team.choice.CountRobots())
                ShowCard(team, i, team.choice.picks[size_t(i)].robot);
            else if (i != kCardDoor || isReady)
                HideCard(team, i);
        }
        team.shown = {-1};
    }
    ShowHelp();
}

void QGM_BattleTeamSelection::ShowCard(const Team& team, int door, int robot) {
    team.background->OpenDoor(door);
    team.cardSets[door]->AlphaFade(1, 0, 0);
    const int health = g_robotData->GetMaxHealth(robot);
    // This is a reference into the garage, so replacing kFullCharge by the robot's health lasts
    // beyond the drawing of the card.
    uint8_t& charge = team.choice.garage->m_charge[robot];
    if (charge == kFullCharge) charge = uint8_t(health);
    const int damage = g_robotData->GetMaxDamage(robot), won = team.choice.garage->m_bonusDamage[robot];
    team.cards[door]->SetupPanel({.robot = robot, .maxHealth = health, .health = charge, .maxDamage = damage}, 0,
                                 won);
}

void QGM_BattleTeamSelection::HideCard(const Team& team, int door) {
    constexpr float kDoorSeconds = 0.12f;
    team.background->CloseDoor(door);
    team.cardSets[door]->AlphaFade(0, 0, kDoorSeconds);
}

// The halves share it.
void QGM_BattleTeamSelection::ShowHelp() {
    QGM_BattleDisplayBackgroundPanel& display = *m_teams[0].background;
    if (m_isVisit) return display.SetHelp(nullptr, "STR_GARAGEEXIT");
    if (IsEverybodyReady()) return display.SetHelp("STR_HELP_TEXT_CONTINUE", "STR_HELP_TEXT_SELBACK");
    const char* pick = nullptr;
    bool canUndo = false;
    for (const Team& team : m_teams) {
        if (!team.grid || team.choice.pad < 0) continue;
        // Counted before the ready and inactive teams are skipped, since those can still take back
        // a robot.
        canUndo |= team.choice.count > 0;
        if (team.choice.isReady || !team.grid->IsActive()) continue;
        const char* help = GetPickHelp(team);
        // When the teams need different hints, say three robots for one and one more for the
        // other, the general text stands for both.
        pick = pick && pick != help ? "STR_SELECT" : help;
    }
    display.SetHelp(pick, canUndo ? "STR_DESELECT" : "STR_SELECT_MENU");
}

const char* QGM_BattleTeamSelection::GetPickHelp(const Team& team) {
    constexpr const char* kFirst[] = {"STR_SELECT", "STR_SELECT", "STR_SELECT_TWO", "STR_SELECT_THREE"};
    constexpr const char* kLeft[] = {"STR_SELECT", "STR_SELECT_ONEMORE", "STR_SELECT_TWOMORE"};
    const int cell = team.grid->GetCursor();
    if (cell == kEndCell && !team.choice.IsFull()) return "STR_SELECT_RANDOM";
    if (team.grid->IsPickable(cell))
        return team.choice.count ? kLeft[team.choice.size - team.choice.count] : kFirst[team.choice.size];
    return team.grid->Holds(cell) ? "STR_TEAMSELECT_UNAVAILABLE" : nullptr;
}

void QGM_BattleTeamSelection::ShowCursor(int side) {
    Team& team = m_teams[side];
    const int cell = team.grid->GetCursor();
    const bool isSeen = team.grid->IsOnRobot() && !team.choice.isReady;
    // The time runs only while the cursor stays on the same boss. A reset of shown starts it again
    // from the first form.
    team.bossSeconds = IsBoss(cell) && team.shown[0] == cell ? team.bossSeconds + g_frame.m_frameTime : 0;
    // With kFormSeconds at 1, 2.5 seconds give form 2 and 3.2 seconds give form 0 again. For other
    // robots the time is 0, and so is the form.
    const int form = int(team.bossSeconds / kFormSeconds) % kTeamSize;
    // Everything that the card and slots depend on is compared here, so a change of charge, form
    // or team size redraws them even if the cursor rests.
    const std::array<int, 4> shown = {cell, isSeen ? team.choice.garage->m_charge[cell] : -1, form,
                                      team.choice.count};
    if (shown == team.shown) return;
    team.shown = shown;

    ShowHelp();
    if (team.choice.isReady) return;
    ShowSlots(team, isSeen ? cell : -1);
    if (!isSeen) return HideCard(team, kCardDoor);
    QGM_ERobot forms[kTeamSize] = {QGM_ERobot(cell)};
    if (IsBoss(cell)) FillBossTeam(forms, cell);
    ShowCard(team, kCardDoor, forms[form]);
}

// The robots of the team with their cards, and after them the one under the cursor.
void QGM_BattleTeamSelection::ShowSlots(const Team& team, int robot) {
    QGM_ERobot forms[kTeamSize] = {};
    if (IsBoss(robot)) FillBossTeam(forms, robot);
    for (int i = 0; i < kTeamSize; ++i) {
        const QGM_TeamChoice& choice = team.choice;
        const bool isPicked = i < choice.CountRobots();
        // With one of three picked and the cursor on another robot, slot 0 shows the pick, slot 1
        // the preview and slot 2 nothing. A boss fills all three as a preview, but only while the
        // team is empty.
        const int who = isPicked                                  ? int{choice.picks[size_t(i)].robot}
                        : IsBoss(robot) && choice.count == 0      ? int{forms[i]}
                        : i == choice.count && !choice.Has(robot) ? robot
                                                                  : -1;
        const Slot& slot = team.slots[i];
        // Picked places take the first light, those still to be filled the second, and those
        // beyond the team's size the third.
        const int light = isPicked ? 0 : i < choice.size ? 1 : 2;
        slot.light->SetTexture(m_textures.BattleTexture(QGM_BT_LIGHTS + light), 0);
        SetAlpha(slot.light, !m_isVisit);
        SetAlpha(slot.robot, who < 0 ? 0 : isPicked ? 1 : kPreview);
        SetAlpha(slot.card, who < 0 ? 0 : isPicked ? 1 : kPreview);
        if (who < 0) continue;
        slot.robot->SetTexture(m_textures.RobotTexture(who), 0);
        slot.card->SetTexture(m_textures.BattleTexture(QGM_BT_CARDS + g_robotData->GetWildCard(who)), 0);
    }
}
