/*
 * Runs the scrolling grid from which one side picks its robots, three of its seven rows at a time.
 * Update takes the input of a pad or of the computer player, moves the cursor, and then looks at
 * picking, charging and going back, in that order. A pick is only reported: the owner changes the
 * team and calls ShowTeam to bring greying and marks up to date. Charging, however, writes
 * straight into the garage that the team points to.
 */
#include "teams/robotGrid.h"

#include <algorithm>

#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "overlays/menuLook.h"
#include "panels/battleTextures.h"
#include "panels/panelFrame.h"
#include "panels/panelLook.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "states/screens.h"

namespace {

// The cell number is the robot number, and the last cell, in row 6 and column 4, is the end cell.
// The assertion below fails when the robots no longer fill the grid exactly.
constexpr int kColumns = 5, kRows = 7, kShownRows = 3;
static_assert(kColumns * kRows == kEndCell + 1);

constexpr float kLeft = -254, kRight = 46;
constexpr float kFirstX = -220, kFirstY = 175, kStep = 54;
constexpr float kPlate = 50, kIcon = 44, kMark = 54;
constexpr float kBarX = 30, kBarTop = 198, kBarWay = 154, kBarWidth = 8;
constexpr float kScrollSeconds = 0.1f;
constexpr _QGM_OverlayInfo kPlateColour = {0.1f, 0.16f, 0.3f, 1};

// Indexed by side, which must be 0 or 1.
constexpr const char* kCursorSounds[2] = {"cursor01.wav", "cursor02.wav"};

int Row(int cell) { return cell / kColumns; }
int Column(int cell) { return cell % kColumns; }
// These two numbers keep their cells, so that the others don't shift, but the cells stand for
// nobody.
bool Exists(int robot) { return robot != QGM_ROBOT_SPARREL && robot != QGM_ROBOT_NULKIN; }

}  // namespace

bool QGM_TeamChoice::Has(int robot) const {
    // Only the first count picks are valid; whatever stands behind them must not be looked at.
    return std::any_of(picks.begin(), picks.begin() + count, [=](const Pick& pick) { return pick.robot == robot; });
}

// ---- What it is made of

QGM_BattleTeamRobotDisplayMenu::QGM_BattleTeamRobotDisplayMenu(QGM_OverlaySet* set,
                                                               const QGM_BattleTextures& textures, int side,
                                                               int type, int startCell, const QGM_TeamChoice& team)
    : m_team(team),
      m_offer(OfferedRobots(*team.garage, type)),
      m_side(side),
      m_type(type),
      m_cursor(startCell >= 0 && startCell < kEndCell ? startCell : 0),
      m_countSound(g_resourceManager->AddMiscResource<QGM_SfxResource>(QGM_MISC_SFX, "batterycount.wav")),
      m_fullSound(g_resourceManager->AddMiscResource<QGM_SfxResource>(QGM_MISC_SFX, "batteryfull.wav")) {
    // The frame and the marks sit at 0, 0 because they become children of a cell's place and
    // follow it when the grid scrolls.
    m_frame = AddPicture(set, textures, {0, 0, kMark, kMark, QGM_BT_CURSOR, kUntinted, QGM_STYLE_BLENDED});
    for (QGM_TextureOverlay*& mark : m_picks)
        mark = AddPicture(set, textures, {0, 0, kMark, kMark, QGM_BT_PICKS + side, kUntinted, QGM_STYLE_BLENDED});
    MakeCells(set, textures);
    // The bar covers 3 of 7 rows: 154 * 3 / 7 = 66.
    const float barHeight = kBarWay * kShownRows / kRows;
    m_scrollBar =
        AddPicture(set, textures, {kBarX, kBarTop, kBarWidth, barHeight, QGM_BT_WHITE, kTeamColours[side]});
    AddPicture(set, textures, {kBarX, kBarTop, kBarWidth, kBarWay, QGM_BT_WHITE, {0, 0, 0, 0.6f}});
    AddBoxFrame(set, textures, kLeft, kRight, side);
    for (int robot = 0; robot < kEndCell; ++robot) {  // so that there always is a team
        uint8_t& charge = team.garage->m_charge[robot];
        if (m_offer[size_t(robot)] && charge == 0) charge = 1;
    }
    ShowTeam();
    // Zero seconds put the rows in place at once; without this the first MoveTo would slide them
    // in from y = 0.
    PlaceRows(0);
    // A start cell other than 0 is kept even if it can't be picked. From 0 the search runs forward
    // and stops at the end cell at the latest, which is always pickable.
    int start = m_cursor;
    while (m_cursor == 0 && !IsPickable(start)) ++start;  // Garno may be away
    MoveTo(start);
}

// Robots that nobody has met yet are a mystery.
void QGM_BattleTeamRobotDisplayMenu::MakeCells(QGM_OverlaySet* set, const QGM_BattleTextures& textures) {
    const auto load = [](const char* file) {
        return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BATTLERES, file);
    };
    QGM_TextureResource* mystery = load("icons\\mystery_icon.bmp");
    QGM_TextureResource* nobody = load("icons\\norobot_icon.bmp");
    for (int i = 0; i <= kEndCell; ++i) {
        Cell& cell = m_cells[size_t(i)];
        cell.icon = AddPicture(set, textures, {0, 0, kIcon, kIcon, QGM_BT_END, kUntinted, QGM_STYLE_BLENDED});
        // The place carries the scrolling and squashing, the icon the swelling under the cursor,
        // so the two animations don't disturb each other. PlaceRows sets its y.
        cell.place = new QGM_Overlay(kFirstX + kStep * float(Column(i)), 0);
        cell.icon->SetParent(cell.place);
        if (i == kEndCell) continue;
        cell.icon->SetTexture(Holds(i) ? textures.RobotTexture(i) : Exists(i) ? mystery : nobody, 0);
    }
    // A second pass, so that all the plates come after all the icons in the set.
    for (Cell& cell : m_cells) {
        AddPicture(set, textures, {0, 0, kPlate, kPlate, QGM_BT_WHITE, kPlateColour, QGM_STYLE_BLENDED})
            ->SetParent(cell.place);
        set->AddOverlay(cell.place);
    }
}

// ---- What it shows

bool QGM_BattleTeamRobotDisplayMenu::Holds(int cell) const {
    // The end cell is ruled out first, as it has no entry in m_collected.
    return cell != kEndCell && Exists(cell) && m_team.garage->m_collected[cell];
}

// A boss can only be the first pick, since it needs a team that is still empty. Whether a robot is
// in the team already isn't asked here; callers that care use Has.
bool QGM_BattleTeamRobotDisplayMenu::IsPickable(int cell) const {
    return cell == kEndCell || (m_offer[size_t(cell)] && !(IsBoss(cell) && m_team.count > 0));
}

void QGM_BattleTeamRobotDisplayMenu::ShowTeam() {
    for (int i = 0; i < kEndCell; ++i) {
        // Robots that aren't held stay bright, as their icon tells enough. Once somebody is
        // picked, the bosses turn grey, except one that is itself in the team.
        const bool isGrey = Holds(i) && !IsPickable(i) && !m_team.Has(i);
        const float light = isGrey ? 0.3f : 1;
        m_cells[size_t(i)].icon->AlterTo(QGM_INFO_COLOUR, light, light, light, isGrey ? 0.5f : 1, 0.25f);
    }
    for (int i = 0; i < kTeamSize; ++i) {
        const int robot = m_team.picks[size_t(i)].robot;
        const bool isShown = i < m_team.count && robot < kEndCell;  // a boss's forms have no cells
        SetAlpha(m_picks[i], isShown);
        // A hidden mark keeps its old parent, which doesn't matter until it is shown again.
        if (isShown) m_picks[i]->SetParent(m_cells[size_t(robot)].place);
    }
}

void QGM_BattleTeamRobotDisplayMenu::SetActive(int on) {
    m_isActive = on;
    SetAlpha(m_frame, on, 0.25f);
}

// Those above and below the window are squashed against its edges.
void QGM_BattleTeamRobotDisplayMenu::PlaceRows(float seconds) {
    // Keeps the cursor in the middle row except at the ends: row 3 shows rows 2 to 4, row 6 is
    // clamped to 4 to 6.
    const int first = std::clamp(Row(m_cursor) - 1, 0, kRows - kShownRows);
    for (int i = 0; i <= kEndCell; ++i) {
        const int row = Row(i) - first;
        const bool isShown = row >= 0 && row < kShownRows;
        // Half a step beyond the outer rows lies the window's edge: -0.5 gives y = 202 and 2.5
        // gives 40. With a y scale of 0 the cells vanish there.
        const float at = isShown ? float(row) : row < 0 ? -0.5f : kShownRows - 0.5f;
        QGM_Overlay* place = m_cells[size_t(i)].place;
        place->AlterToIdx(QGM_INFO_POSITION, QGM_Y, kFirstY - kStep * at, seconds);
        place->AlterToIdx(QGM_INFO_SCALE, QGM_Y, isShown, seconds);
    }
    // At first = 4 the bar has gone down by 88, and with its height of 66 it ends just where the
    // way of 154 does.
    m_scrollBar->AlterToIdx(QGM_INFO_POSITION, QGM_Y, kBarTop - kBarWay * float(first) / kRows, seconds);
}

void QGM_BattleTeamRobotDisplayMenu::MoveTo(int cell) {
    // The old icon has to be calmed before m_cursor changes. The cell may be the same one, as in
    // the constructor; then the swelling follows at once. It isn't checked, so callers must keep
    // it within the grid.
    Rest(m_cells[size_t(m_cursor)].icon, 1, 0.1f);
    m_cursor = cell;
    Swell(m_cells[size_t(cell)].icon, 1, 1.2f, 0.5f);
    m_frame->SetParent(m_cells[size_t(cell)].place);
    PlaceRows(kScrollSeconds);
}

void QGM_BattleTeamRobotDisplayMenu::SetCursorToEnd() {
    MoveTo(kEndCell);
    PlaySfx(kCursorSounds[m_side]);
}

// ---- What is pressed

int QGM_BattleTeamRobotDisplayMenu::Update() {
    if (!m_isActive) return QGM_GRID_NOTHING;
    const Input input = m_team.pad < 0 ? PlayForComputer() : ReadPad();
    // With a full team the cursor stays where it is, while picking, charging and going back still
    // work.
    if (!m_team.IsFull()) Move(input);
    if (input.picks) {
        // Moving came first, so a pick in the same picture counts for the new cell. It also wins
        // over charging and going back.
        if (IsPickable(m_cursor)) return QGM_GRID_PICK;
        if (Holds(m_cursor)) return QGM_GRID_DISABLED;
        PlayPresetSfx(QGM_SFX_BACK);
    }
    // Relies on QGM_GRID_NOTHING being 0. Any other result of charging hides a press of the back
    // button in this picture.
    if (const QGM_EGridResult result = Charge()) return result;
    if (!input.goesBack) return QGM_GRID_NOTHING;
    PlaySfx("cancel.wav");
    return QGM_GRID_BACK;
}

void QGM_BattleTeamRobotDisplayMenu::Move(const Input& input) {
    if (!input.x && !input.y) return;
    const int column = Column(m_cursor) + input.x, row = Row(m_cursor) + input.y;
    // The grid doesn't wrap round. A diagonal step is refused as a whole when one of its
    // directions leads outside.
    if (column < 0 || column >= kColumns || row < 0 || row >= kRows) return void(PlaySfx("invalidselection.wav"));
    MoveTo(row * kColumns + column);
    PlaySfx(kCursorSounds[m_side]);
}

QGM_BattleTeamRobotDisplayMenu::Input QGM_BattleTeamRobotDisplayMenu::ReadPad() {
    const auto isPressed = [&](QGM_EButton button) { return IsPressed(button, m_team.pad); };
    // Opposite directions pressed together cancel out, and down is positive because rows count
    // downwards.
    return {isPressed(QGM_BUTTON_RIGHT) - isPressed(QGM_BUTTON_LEFT),
            isPressed(QGM_BUTTON_DOWN) - isPressed(QGM_BUTTON_UP), isPressed(QGM_BUTTON_A),
            isPressed(QGM_BUTTON_B)};
}

// One unit for each picture in which the button is held.
QGM_EGridResult QGM_BattleTeamRobotDisplayMenu::Charge() {
    if (m_type != QGM_BATTLE_STORY || m_team.pad < 0 || !IsHeld(QGM_BUTTON_X, m_team.pad)) return QGM_GRID_NOTHING;
    const bool isPressed = IsPressed(QGM_BUTTON_X, m_team.pad);
    if (!IsOnRobot()) {
        // The sound comes with the press, not in each picture while the button is held.
        if (isPressed) PlaySfx("invalidselection.wav");
        return QGM_GRID_NOTHING;
    }
    const auto play = [](QGM_SfxResource* sound) {
        // Called in each picture while the button is held, so a sound that still plays is left to
        // finish.
        if (!sound->IsPlaying()) sound->PlaySfx(1, 1, 0, 0, nullptr, 0);
    };
    uint8_t& charge = m_team.garage->m_charge[m_cursor];
    // Tested before the battery, so a full robot is reported as full even when the battery is
    // empty too. Testing before the increment keeps the charge from passing the maximum.
    if (charge >= g_robotData->GetMaxHealth(m_cursor)) {
        play(m_fullSound);
        return isPressed ? QGM_GRID_FULL : QGM_GRID_STAYSFULL;
    }
    if (m_team.garage->m_battery <= 0) {
        play(m_fullSound);
        // The player is told once, at the press. Holding on gives nothing, so that Update still
        // looks at the back button.
        return isPressed ? QGM_GRID_NOENERGY : QGM_GRID_NOTHING;
    }
    play(m_countSound);
    // One unit changes hands, so battery and charge together keep their sum.
    --m_team.garage->m_battery;
    ++charge;
    return QGM_GRID_CHARGED;
}

// It wanders to a cell that it drew, picks it, and draws the next one.
QGM_BattleTeamRobotDisplayMenu::Input QGM_BattleTeamRobotDisplayMenu::PlayForComputer() {
    m_thinkingTime += g_frame.m_frameTime;
    Input input;
    // The limit is drawn anew in each picture: a draw of 0 waits 0.25 seconds, one of 32767 waits
    // 0.5.
    if (m_thinkingTime < 0.25f + 0.25f * float(bmRand()) / 32767) return input;
    if (m_team.IsFull()) {
        // Confirms the full team once, with a chance of one in three per picture; the flag stops
        // it from pressing again.
        input.picks = !m_hasConfirmed && bmRand() % 3 == 0;
        m_hasConfirmed |= input.picks;
        return input;
    }
    // Draws until a cell fits and keeps it over the following calls until it is reached. The end
    // cell may be drawn as well.
    while (!m_target) {
        const int row = bmRand() % kRows, cell = row * kColumns + bmRand() % kColumns;
        if (IsPickable(cell) && !m_team.Has(cell)) m_target = cell;
    }
    const int x = Column(*m_target) - Column(m_cursor), y = Row(*m_target) - Row(m_cursor);
    // One draw serves all the tests. With the target two to the left and one down, 10 steps left,
    // 9 fails the test for 5 but steps down, and 7 does nothing.
    const int whim = bmRand();
    if (x < 0 && whim % 5 == 0)
        input.x = -1;
    else if (x > 0 && whim % 4 == 0)
        input.x = 1;
    else if (y && whim % 3 == 0)
        input.y = y < 0 ? -1 : 1;
    else if (x || y || whim % 3 == 0)
        return input;
    else
        input.picks = true;
    if (input.picks) m_target.reset();
    m_thinkingTime = 0;
    return input;
}
