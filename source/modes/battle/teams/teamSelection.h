// The screen on which teams are chosen from their garages, each in its half. A single team has the upper half, with
// its enemy and its battery below. Without a team to choose, the player only looks after the robots.
// A team is chosen robot by robot, then it says that it is ready. B goes back the same way, step by step.
#pragma once

#include <memory>

#include "overlays/exploreDialog.h"
#include "panels/backgroundPanel.h"
#include "panels/battleTextures.h"
#include "panels/typeHelp.h"
#include "teams/garagePanel.h"
#include "teams/robotGrid.h"

class QGM_BattleTutorial;
class QGM_RobotPanelOverlay;
class QGM_StringOverlay;

class QGM_BattleTeamSelection : public QGM_Object {
  public:
    // type: of the battle. Names belong to a tournament's two.
    QGM_BattleTeamSelection(QGM_OverlayManager* manager, int type, int startRobot, int teamSize,
                            const char* firstName, const char* secondName);

    void SetupStrunnTutorial(QGM_BattleTutorial* tutorial) { m_tutorial = tutorial; }  // it begins with the pads
    void SetPackagePriorities() const;
    void Show();
    int Update();  // 1 when the teams are confirmed, or the player leaves the garage

    void GetTeam(int team, QGM_ERobot* ids, uint8_t* flags) const;  // three each, if it was chosen here
    int GetFirstReady() const { return m_firstReady; }              // the team, or -1 where that doesn't matter

  private:
    struct Slot {  // for a robot of the team
        QGM_TextureOverlay* light;
        QGM_TextureOverlay* robot;
        QGM_TextureOverlay* card;
    };
    struct Team {
        QGM_TeamChoice choice;
        std::unique_ptr<QGM_BattleTeamRobotDisplayMenu> grid;  // NULL, like all but the background: no such team
        std::unique_ptr<QGM_BattleDisplayTypeHelp> chart;
        std::unique_ptr<QGM_BattleDisplayBackgroundPanel> background;
        QGM_OverlaySet* readySet;
        QGM_OverlaySet* chartSet;
        QGM_OverlaySet* slotSet;
        QGM_OverlaySet* gridSet;
        QGM_StringOverlay* goesFirst;
        QGM_OverlaySet* cardSets[kTeamSize];  // behind the doors: the team, or in the last one a robot
        QGM_RobotPanelOverlay* cards[kTeamSize];
        Slot slots[kTeamSize];
        bool isChartShown = false;
        float bossSeconds = 0;            // for which the cursor is on one; its forms take turns
        std::array<int, 4> shown = {-1};  // what the card and the slots are about
    };

    // What it is made of, in teamSelectionParts.cpp.
    QGM_OverlaySet* AddSet(const char* name, int side) const;
    void MakeTeam(int side, int startRobot, const char* name);
    void MakeSlots(int side, const char* name);
    void MakeReady(int side);
    void MakeCards(int side);

    // What the pads ask for.
    void UpdateTeam(int side);
    int FindTired(const QGM_TeamChoice& choice) const;
    void TurnDialog();
    void Explain(int side, const char* key);
    void CheckChart(int side);
    void Pick(int side);
    bool AddRobot(Team& team, int robot, uint8_t variant);
    bool FillTeam(Team& team);
    void GetReady(int side);
    void GoBack(int side);
    void Leave();
    void EndReady(int side);

    bool IsEverybodyReady() const;
    void ShowTeams();
    void ShowCard(const Team& team, int door, int robot);
    void HideCard(const Team& team, int door);
    void ShowHelp();
    static const char* GetPickHelp(const Team& team);
    void ShowCursor(int side);
    void ShowSlots(const Team& team, int robot);

    QGM_OverlayManager* m_manager;
    QGM_BattleTextures m_textures;
    int m_type;
    bool m_isVisit;     // no team is chosen
    bool m_takesTurns;  // both teams are chosen on the first pad
    bool m_isOver = false;
    bool m_isCharging = false;
    int m_firstReady = -1;
    QGM_BattleTutorial* m_tutorial = nullptr;
    float m_time = 0;
    Team m_teams[2];
    std::unique_ptr<QGM_BattleGaragePanel> m_garagePanel;  // below a single team
    QGM_ExploreDialog m_dialog;
    int m_asker = 0;  // the team that it answers
};
