// The robots from which a team chooses: seven rows of five, of which three show. The last cell is END: it fills up
// the team by chance, and a full team says there that it is ready.
// The grid has the cursor and reads the pad, or plays for the computer; what a choice means is its owner's
// business.
#pragma once

#include <array>
#include <optional>

#include "teams/teamChoice.h"

class QGM_BattleTextures;
class QGM_Overlay;
class QGM_OverlaySet;
class QGM_SfxResource;
class QGM_TextureOverlay;

constexpr int kEndCell = QGM_ROBOT_CHIEFLY;

// A team that is being chosen.
struct QGM_TeamChoice {
    struct Pick {
        QGM_ERobot robot = QGM_ROBOT_COUNT;
        uint8_t variant = 0;  // not 0: in its other colours
    };

    bool Has(int robot) const;
    int IsFull() const { return size > 0 && count == size; }
    int CountRobots() const {
        return count > 0 && IsBoss(picks[0].robot) ? kTeamSize : count;
    }  // with a boss's forms
    void Add(int robot, uint8_t variant) { picks[size_t(count++)] = {QGM_ERobot(robot), variant}; }

    QGM_GarageData* garage = nullptr;
    int pad = 0;   // -1: the computer chooses
    int size = 0;  // robots that are needed; 0: they are only looked at
    int count = 0;
    std::array<Pick, kTeamSize> picks;
    bool isReady = false;
};

enum QGM_EGridResult {
    QGM_GRID_NOTHING,
    QGM_GRID_PICK,
    QGM_GRID_BACK,
    QGM_GRID_CHARGED,   // the robot got a unit of energy from the battery
    QGM_GRID_NOENERGY,  // the battery is empty
    QGM_GRID_FULL,      // the robot was, when the button was pressed
    QGM_GRID_STAYSFULL,
    QGM_GRID_DISABLED  // picked one that this team can't have
};

class QGM_BattleTeamRobotDisplayMenu : public QGM_Object {
  public:
    // The set gets all that it is made of. The team is its owner's: call ShowTeam when it has changed.
    QGM_BattleTeamRobotDisplayMenu(QGM_OverlaySet* set, const QGM_BattleTextures& textures, int side, int type,
                                   int startCell, const QGM_TeamChoice& team);

    int Update();
    void ShowTeam();
    void SetActive(int on);
    void SetCursorToEnd();

    int GetCursor() const { return m_cursor; }
    int IsActive() const { return m_isActive; }
    bool Holds(int cell) const;  // the garage, that robot
    bool IsPickable(int cell) const;
    bool IsOnRobot() const { return m_cursor != kEndCell && IsPickable(m_cursor); }  // that the team can have

  private:
    struct Cell {
        QGM_Overlay* place;  // of all that lies in it
        QGM_TextureOverlay* icon;
    };
    struct Input {
        int x = 0, y = 0;  // down is positive
        bool picks = false, goesBack = false;
    };

    void MakeCells(QGM_OverlaySet* set, const QGM_BattleTextures& textures);
    void MoveTo(int cell);
    void PlaceRows(float seconds);
    void Move(const Input& input);
    QGM_EGridResult Charge();
    Input ReadPad();
    Input PlayForComputer();

    const QGM_TeamChoice& m_team;
    QGM_RobotSet m_offer;
    int m_side;
    int m_type;  // of the battle
    int m_cursor;
    bool m_isActive = true;

    std::array<Cell, kEndCell + 1> m_cells;
    QGM_TextureOverlay* m_picks[kTeamSize];
    QGM_TextureOverlay* m_frame;
    QGM_Overlay* m_scrollBar;
    QGM_SfxResource* m_countSound;
    QGM_SfxResource* m_fullSound;

    // The computer's.
    std::optional<int> m_target;  // the cell that it goes to
    float m_thinkingTime = -3;
    bool m_hasConfirmed = false;
};
