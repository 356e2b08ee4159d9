// The pages on which a team chooses robot, stance and card for a round, and its statistics at the end. The first
// team has the upper half of the screen. Holding R explains a page.
#pragma once

#include "panels/backgroundPanel.h"
#include "panels/typeHelp.h"
#include "teams/battleTeam.h"

class QGM_Battle;
class QGM_Overlay;
class QGM_RobotPanelOverlay;
class QGM_SfxResource;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_BattleTeamDisplay : public QGM_Object {
  public:
    // pad -1: the computer chooses, and the display only follows the other one.
    QGM_BattleTeamDisplay(QGM_OverlayManager* manager, int pad, int side, QGM_Battle* battle, QGM_BattleTeam* team);

    void Show(int active, int statistics);
    void Hide();
    int Update();  // 1 in the frame in which the choice is made
    int IsActive() const { return GetPage() > HIDDEN && GetPage() < READY; }
    int IsShuttingDown() const { return GetPage() == CLOSING; }
    void ForceShutdown() { m_pages.Begin(CLOSING); }

    // For lessons.
    void CheckHelp(int force = 0);     // opens the help of the page while R is held, or always
    void HighlightStance(int stance);  // -1: all are alike
    void HideChoice();                 // its buttons
    void OfferChoice();
    void FlashBonus(int on);
    void FlashTypes(int on);
    void EndChargeSound();  // when the bar has grown

    int m_robot = 0;
    int m_stance = QGM_STANCE_AGGRESSIVE;
    int m_card = -1;  // the place of the robot that brought it, or none

  private:
    enum Page { HIDDEN, LOADING, SLIDEIN, TURNING, ROBOTS, STANCES, CARDS, STATISTICS, CLOSING, OPENING, READY };

    static std::span<const QGM_StepRow<QGM_BattleTeamDisplay>> Pages();

    // What it is made of, in teamDisplayParts.cpp. What is made first lies on top.
    struct CardSlot {
        QGM_TextureOverlay* picture;
        QGM_TextureOverlay* glyph;
        QGM_StringOverlay* name;
    };
    struct Choice {
        QGM_TextureOverlay* picture;
        QGM_StringOverlay* name;
    };
    struct StatsColumn {
        QGM_TextureOverlay* robot;
        QGM_StringOverlay* values[3];
    };
    QGM_OverlaySet* AddSet(const char* name) const;
    void MakeStatistics();
    void MakeCardList();
    void MakeReady();
    void MakeHelp();
    void MakeHud();
    void MakeStances();
    void MakeRobots();
    void MakeNoCard();
    Choice MakeChoice(QGM_OverlaySet* set, int door, const char* name, const std::array<float, 4>& colour,
                      int texture) const;
    void ShowStreak();
    void FillCardList();
    void FillStatistics();
    void FillCardHelp();

    // The pages, in order.
    void AwaitLoading();
    void CloseShutter();
    void AwaitShutter();
    void BeginTurning();
    void Turn();
    void EndTurning();
    void ShowRobots();
    void ChooseRobot();
    void ShowStances();
    void ChooseStance();
    void ShowCards();
    void ChooseCard();
    void LeaveCards();
    void ShowStatistics();
    void AwaitReader();
    void LeaveStatistics();
    void Close();
    void AwaitOther();
    void Open();
    void AwaitOpen();

    int GetPage() const { return m_pages.GetStep(); }
    QGM_BattleTeamDisplay* GetOther() const;
    void TurnTo(Page page);
    void TurnBackTo(Page page);
    void Follow(float seconds, Page next);  // the other team, which has so long for the page
    bool IsReady() const;
    bool IsPlayable(int slot) const;
    bool CanPlayCard() const;
    bool CanGoBack() const;  // from the stances
    int DoorsOf(int page) const;
    void OpenDoors();
    void CloseDoors();
    void SlideCardList(bool in);
    void SetHelp(const char* left, const char* right) { m_background->SetHelp(left, right); }
    void TurnHelpPages();
    void Charge(float attack, float seconds);
    void ShowCharge();

    QGM_Battle* m_battle;
    QGM_BattleTeam* m_team;
    QGM_OverlayManager* m_manager;
    int m_pad;
    int m_side;
    float m_top;  // of its half of the screen, seen from that of the first team

    QGM_Steps<QGM_BattleTeamDisplay> m_pages{this, Pages()};
    Page m_nextPage = HIDDEN;
    bool m_isPassive = false;
    bool m_isStatistics = false;
    bool m_isChosen = false;  // in this frame
    bool m_isListIn = false;
    bool m_isHelpShown = false;
    int m_helpCard = 0;

    QGM_OverlaySet* m_statsTitle = nullptr;  // the first team's
    QGM_OverlaySet* m_statsSet;
    QGM_OverlaySet* m_cardList;
    QGM_OverlaySet* m_readySet;
    QGM_OverlaySet* m_helpSets[3];  // for robots, stances and cards
    QGM_OverlaySet* m_hud;
    QGM_OverlaySet* m_choiceSets[3];  // the same

    Choice m_stances[QGM_STANCE_COUNT];
    StatsColumn m_stats[kTeamSize];
    CardSlot m_cardSlots[kTeamSize];
    std::unique_ptr<QGM_BattleDisplayTypeHelp> m_typeHelp;
    QGM_TextureOverlay* m_helpPicture;
    QGM_StringOverlay* m_helpName;
    QGM_StringOverlay* m_helpText;
    QGM_StringOverlay* m_helpNumber;
    QGM_TextureOverlay* m_glyphs[kTeamSize];  // the buttons of robots and stances
    QGM_TextureOverlay* m_noCardGlyph;
    QGM_StringOverlay* m_streakNumber;
    QGM_TextureOverlay* m_streakIcon;
    QGM_RobotPanelOverlay* m_robots[kTeamSize];
    QGM_SfxResource* m_chargeSound;
    std::unique_ptr<QGM_BattleDisplayBackgroundPanel> m_background;
};
