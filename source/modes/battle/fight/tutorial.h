// Explains a battle, or how to choose a team, while it goes on. Whoever runs a screen says which step the player
// has got to; the box with what there is to say then opens, and the screen waits until it has closed.
#pragma once

#include <array>
#include <span>

#include "overlays/exploreDialog.h"

class QGM_Battle;

enum QGM_TUTORIAL_SUBSTATES {
    QGM_TUTORIAL_TEAMS = 1,
    QGM_TUTORIAL_ROBOTS,
    QGM_TUTORIAL_STANCES,
    QGM_TUTORIAL_CARDS,
    QGM_TUTORIAL_WHEEL,
    QGM_TUTORIAL_FIRSTHIT,  // the player has won the wheel once; one more for each further time in a row
    QGM_TUTORIAL_MISS = 9,
    QGM_TUTORIAL_LATERROUND,
    QGM_TUTORIAL_SECONDROUND,
    QGM_TUTORIAL_WIN,
    QGM_TUTORIAL_LOSE,
    QGM_TUTORIAL_BATTERYFULL,
    QGM_TUTORIAL_LEAVE
};

// What a tutorial changes in its battle.
enum QGM_ETutorialRule : uint32_t {
    QGM_TUTORIAL_ONEROBOT = 0x08000000,  // nothing to choose
    QGM_TUTORIAL_FIXEDTEAM = 0x10000000,
    QGM_TUTORIAL_NOCARDS = 0x20000000,
    QGM_TUTORIAL_HARMLESS = 0x40000000  // the enemy's hits
};

class QGM_BattleTutorial : public QGM_ExploreDialog {
  public:
    explicit QGM_BattleTutorial(QGM_Battle* battle);  // NULL while a team is chosen

    void SetState(int number);  // 1 to 3 in battles with given teams, 4 in others, 5 and 6 in the garage
    void SetSubState(int step);
    void BeginRound();           // after the first one: the step that follows from the last
    void JumpToPreviousState();  // the player has gone back a page
    int Update();                // while the box is open
    uint32_t IsRestricted(uint32_t rules) const { return m_rules & rules; }
    int GetNumber() const { return m_number; }
    int GetStep() const { return m_step; }

    int m_endsWithWords = 1;  // also after a victory

  private:
    // Things to be said once, though not always in the same words.
    enum Topic { ATTACK, DEFENCE, SHIELD, REPAIRKIT, DOUBLEDAMAGE, TYPES, TOPICS = TYPES + 6 };

    struct Step;
    struct Page;
    static std::span<const Step> Steps();
    static std::span<const Page> Pages();

    void Say(const char* key);
    void SayOnce(Topic topic, const char* key);
    void Open();
    void ShowPage();

    // What happens with a step.
    void FlashWheel();
    void GiveWheelBack();
    void OfferAnotherTry();
    void ExplainCardBar();
    void TalkAboutCards();
    void TalkAboutTypes();
    void HideChoice();
    void RestoreEnemy();
    void RestoreAll();
    void SpeakOfBattery();

    // What a page shows.
    template <int stance>
    void HighlightStance();
    void OfferChoice();
    void StopWheelFlash();
    void CalmCardBar();
    template <int on>
    void FlashBonus();
    template <int on>
    void FlashTypes();
    template <int on>
    void ShowChart();
    void OfferTypes();
    void EndScreen();

    QGM_Battle* m_battle;
    uint32_t m_rules = 0;
    int m_number = 0;
    int m_step = 0;
    int m_page = 0;  // the line on show; one more than there are when the box has closed
    std::array<bool, TOPICS> m_said = {};
};
