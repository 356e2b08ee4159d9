/*
 * Runs the lessons that accompany a battle or the screens around it, from two tables. SetState
 * picks the lesson and must come before the first step; SetSubState then finds the row for lesson
 * and step, runs its action, queues its lines and opens the box. While the box is open, Update
 * turns the lines, and ShowPage looks in the second table for what to show with the line that came
 * up. The step last reached decides which requests are still accepted, so the tables and the order
 * of the step numbers belong together.
 */
#include "fight/tutorial.h"

#include <algorithm>

#include "core/controller.h"
#include "fight/battle.h"
#include "fight/wheel.h"
#include "panels/teamDisplay.h"
#include "progress/battleInfo.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"

namespace {

// Indexed by the lesson's number, from 0 for none up to 6, so SetState must get nothing outside
// that range. A new lesson needs an entry here as well as rows in Steps.
constexpr uint32_t kRules[] = {
    0,
    QGM_TUTORIAL_ONEROBOT | QGM_TUTORIAL_FIXEDTEAM | QGM_TUTORIAL_NOCARDS | QGM_TUTORIAL_HARMLESS,
    QGM_TUTORIAL_FIXEDTEAM,
    QGM_TUTORIAL_FIXEDTEAM,
    QGM_TUTORIAL_NOCARDS,
    0,
    0};

constexpr float kTextY = -50;
constexpr int kBatteryLesson = 5, kWeakCharge = 25;
constexpr int kLaterRound = 4;  // from which on a miss is only worth a few words

}  // namespace

// ---- What there is to say

struct QGM_BattleTutorial::Step {
    int tutorial;
    int step;
    bool repeats;  // after later steps, too
    void (QGM_BattleTutorial::*action)();
    std::array<const char*, 6> lines = {};
};

std::span<const QGM_BattleTutorial::Step> QGM_BattleTutorial::Steps() {
    using T = QGM_BattleTutorial;
    // A row that doesn't repeat is refused once a higher step was reached. The first hit of lesson
    // 1 repeats because a new streak can begin after a miss, step 9, and the later rounds of
    // lesson 2 because the second round, step 11, has a higher number than their own, 10.
    static constexpr Step kRows[] = {
        {1,
         QGM_TUTORIAL_STANCES,
         false,
         &T::HideChoice,
         {"STR_TUTORIAL1_TEXT1", "STR_TUTORIAL1_TEXT2", "STR_TUTORIAL1_TEXT3", "STR_TUTORIAL1_TEXT4",
          "STR_TUTORIAL1_TEXT5"}},
        {1, QGM_TUTORIAL_WHEEL, false, &T::FlashWheel, {"STR_TUTORIAL1_TEXT7", "STR_TUTORIAL1_TEXT21"}},
        {1, QGM_TUTORIAL_FIRSTHIT, true, nullptr, {"STR_TUTORIAL1_TEXT9", "STR_TUTORIAL1_TEXT10"}},
        {1, QGM_TUTORIAL_FIRSTHIT + 1, false, nullptr, {"STR_TUTORIAL1_TEXT11"}},
        {1, QGM_TUTORIAL_FIRSTHIT + 2, false, nullptr, {"STR_TUTORIAL1_TEXT12", "STR_TUTORIAL1_TEXT13"}},
        {1, QGM_TUTORIAL_MISS, false, &T::GiveWheelBack, {"STR_TUTORIAL1_TEXT14", "STR_TUTORIAL1_TEXT15"}},
        {1, QGM_TUTORIAL_LATERROUND, false, &T::OfferAnotherTry},
        {1, QGM_TUTORIAL_WIN, false, &T::RestoreEnemy, {"STR_TUTORIAL1_TEXT17"}},
        {1, QGM_TUTORIAL_LOSE, false, &T::RestoreEnemy, {"STR_TUTORIAL1_TEXT18"}},

        {2, QGM_TUTORIAL_ROBOTS, false, nullptr, {"STR_TUTORIAL2_TEXT1", "STR_TUTORIAL2_TEXT2"}},
        {2,
         QGM_TUTORIAL_STANCES,
         false,
         &T::ExplainCardBar,
         {"STR_TUTORIAL2_TEXT5", "STR_TUTORIAL2_TEXT19", "STR_TUTORIAL2_TEXT6", "STR_TUTORIAL2_TEXT20"}},
        {2, QGM_TUTORIAL_CARDS, false, nullptr, {"STR_TUTORIAL2_TEXT3", "STR_TUTORIAL2_TEXT4"}},
        {2, QGM_TUTORIAL_LATERROUND, true, &T::TalkAboutCards},
        {2, QGM_TUTORIAL_SECONDROUND, false, nullptr, {"STR_DAMAGE_MODIFIER", "STR_DAMAGE_MODIFIER2"}},
        {2, QGM_TUTORIAL_WIN, false, &T::RestoreAll, {"STR_TUTORIAL2_TEXT9"}},
        {2, QGM_TUTORIAL_LOSE, false, &T::RestoreAll, {"STR_TUTORIAL2_TEXT17", "STR_TUTORIAL2_TEXT18"}},

        {3,
         QGM_TUTORIAL_ROBOTS,
         false,
         &T::HideChoice,
         {"STR_TUTORIAL3_TEXT1", "STR_TUTORIAL3_TEXT2", "STR_TUTORIAL3_TEXT3", "STR_TUTORIAL3_TEXT4",
          "STR_TUTORIAL3_TEXT5", "STR_TUTORIAL3_TEXT6"}},
        {3, QGM_TUTORIAL_FIRSTHIT, true, &T::TalkAboutTypes},
        {3, QGM_TUTORIAL_FIRSTHIT + 1, true, &T::TalkAboutTypes},
        {3, QGM_TUTORIAL_FIRSTHIT + 2, true, &T::TalkAboutTypes},
        {3, QGM_TUTORIAL_MISS, true, &T::TalkAboutTypes},
        {3, QGM_TUTORIAL_LATERROUND, true, &T::TalkAboutTypes},
        {3, QGM_TUTORIAL_WIN, false, &T::RestoreEnemy, {"STR_TUTORIAL3_TEXT7"}},
        {3, QGM_TUTORIAL_LOSE, false, &T::RestoreEnemy, {"STR_TUTORIAL3_TEXT14"}},

        {4, QGM_TUTORIAL_TEAMS, true, nullptr, {"STR_TUTORIAL4_TEXT1", "STR_TUTORIAL4_TEXT2"}},
        {4, QGM_TUTORIAL_WIN, false, nullptr, {"STR_TUTORIAL4_TEXT6", "STR_TUTORIAL4_TEXT7"}},
        {4, QGM_TUTORIAL_LOSE, false, nullptr, {"STR_TUTORIAL4_TEXT8", "STR_TUTORIAL4_TEXT9"}},

        {5, QGM_TUTORIAL_TEAMS, false, &T::SpeakOfBattery},
        {5, QGM_TUTORIAL_BATTERYFULL, true, nullptr, {"STR_TUTORIAL_BATTERY5"}},
        {5, QGM_TUTORIAL_LEAVE, true, nullptr, {"STR_TUTORIAL_BATTERY4"}},

        {6,
         QGM_TUTORIAL_TEAMS,
         true,
         nullptr,
         {"STR_EXPERIENCE_TEXT1", "STR_EXPERIENCE_TEXT2", "STR_EXPERIENCE_TEXT3", "STR_EXPERIENCE_TEXT4"}},
    };
    return kRows;
}

// Pages count from 0; the one behind the last line follows when the box has closed.
struct QGM_BattleTutorial::Page {
    int tutorial;
    int step;
    int page;
    void (QGM_BattleTutorial::*action)();
};

std::span<const QGM_BattleTutorial::Page> QGM_BattleTutorial::Pages() {
    using T = QGM_BattleTutorial;
    // Page numbers hang on the number of lines in Steps: the five lines of lesson 1's stances are
    // pages 0 to 4, and page 5 gives the choice back after the box has closed. Adding a line means
    // moving such rows. Rows that switch something off ahead of the page that switches it on, like
    // page 3 of lesson 3 before the chart on page 4, serve a player who leafs back.
    static constexpr Page kRows[] = {
        {1, QGM_TUTORIAL_STANCES, 0, &T::HighlightStance<-1>},
        {1, QGM_TUTORIAL_STANCES, 1, &T::HighlightStance<QGM_STANCE_AGGRESSIVE>},
        {1, QGM_TUTORIAL_STANCES, 2, &T::HighlightStance<QGM_STANCE_STANDARD>},
        {1, QGM_TUTORIAL_STANCES, 3, &T::HighlightStance<QGM_STANCE_DEFENSIVE>},
        {1, QGM_TUTORIAL_STANCES, 4, &T::HighlightStance<-1>},
        {1, QGM_TUTORIAL_STANCES, 5, &T::OfferChoice},
        {1, QGM_TUTORIAL_WHEEL, 2, &T::StopWheelFlash},
        {2, QGM_TUTORIAL_STANCES, 3, &T::CalmCardBar},
        {2, QGM_TUTORIAL_SECONDROUND, 0, &T::FlashBonus<0>},
        {2, QGM_TUTORIAL_SECONDROUND, 1, &T::FlashBonus<1>},
        {2, QGM_TUTORIAL_SECONDROUND, 2, &T::FlashBonus<0>},
        {3, QGM_TUTORIAL_ROBOTS, 0, &T::FlashTypes<0>},
        {3, QGM_TUTORIAL_ROBOTS, 1, &T::FlashTypes<1>},
        {3, QGM_TUTORIAL_ROBOTS, 3, &T::ShowChart<0>},
        {3, QGM_TUTORIAL_ROBOTS, 4, &T::ShowChart<1>},
        {3, QGM_TUTORIAL_ROBOTS, 5, &T::ShowChart<0>},
        {3, QGM_TUTORIAL_ROBOTS, 6, &T::OfferTypes},
        {5, QGM_TUTORIAL_LEAVE, 1, &T::EndScreen},
    };
    return kRows;
}

// ---- From step to step

QGM_BattleTutorial::QGM_BattleTutorial(QGM_Battle* battle) : m_battle(battle) {}

void QGM_BattleTutorial::SetState(int number) {
    m_number = number;
    m_rules = kRules[number];
    if (number == kBatteryLesson) g_battleInfo->m_garageA->m_charge[QGM_ROBOT_GARNO] = kWeakCharge;
}

void QGM_BattleTutorial::SetSubState(int step) {
    // A step asked for again while it is on does nothing, so callers may repeat the request. Only
    // later rounds can come several times in a row.
    if (step == m_step && step != QGM_TUTORIAL_LATERROUND) return;
    if (step == QGM_TUTORIAL_WIN && !m_endsWithWords) return;
    const auto row = std::ranges::find_if(
        Steps(), [&](const Step& candidate) { return candidate.tutorial == m_number && candidate.step == step; });
    if (row == Steps().end() || (m_step > step && !row->repeats)) return;
    // Set before the box opens, because ShowPage looks up page 0 by it.
    m_step = step;
    ClearDialogList();
    if (row->action) (this->*row->action)();
    for (const char* line : row->lines)
        if (line) Say(line);
    // An action may have found nothing left to say, as TalkAboutTypes does when its line was heard
    // before, so lines can't be taken for granted here.
    if (DialogReadyToGo()) Open();
}

void QGM_BattleTutorial::BeginRound() {
    constexpr int kCardLesson = 2;
    if (m_number == kCardLesson) return SetSubState(QGM_TUTORIAL_LATERROUND);
    // A streak of 0 would fall below the first hit, hence the clamp: 0 and 1 both give step 6, and
    // 2 gives step 7.
    if (m_battle->m_attacker == 0)
        return SetSubState(QGM_TUTORIAL_FIRSTHIT + std::clamp(m_battle->m_wheel->m_streak - 1, 0, 3));
    SetSubState(m_battle->m_round < kLaterRound ? QGM_TUTORIAL_MISS : QGM_TUTORIAL_LATERROUND);
}

// Its lines are read again when the player comes forward once more.
void QGM_BattleTutorial::JumpToPreviousState() {
    // SetSubState drops a step that equals m_step, so the step is set one back: from the stances,
    // 3, to 2, after which 3 is accepted again.
    const bool isPage = m_step == QGM_TUTORIAL_STANCES || m_step == QGM_TUTORIAL_CARDS;
    if (isPage && m_number <= 2) --m_step;
}

void QGM_BattleTutorial::Say(const char* key) { QGM_ExploreDialog::Say(key, QGM_PORTRAIT_STRUNN, kTextY); }

// Remembers the topic and not the key: once the shield was explained for an attack, its words for
// a defence are left out too.
void QGM_BattleTutorial::SayOnce(Topic topic, const char* key) {
    if (!m_said[topic]) Say(key);
    m_said[topic] = true;
}

void QGM_BattleTutorial::Open() {
    ResetDialog();
    DisplayNextDialog();
    m_page = 0;
    ShowPage();
}

int QGM_BattleTutorial::Update() {
    const int page = m_page;
    if (IsPressed(QGM_BUTTON_A)) {
        // When there is no further line, the page becomes one more than the last, which is how the
        // rows for the closed box are reached. If GetLine still names the same page, neither sound
        // nor action follows.
        m_page = DisplayNextDialog() ? GetLine() : page + 1;
        if (m_page != page) PlayPresetSfx(QGM_SFX_SELECT);
    } else if (IsPressed(QGM_BUTTON_B) && DisplayPrevDialog()) {
        m_page = GetLine();
        PlayPresetSfx(QGM_SFX_BACK);
    }
    if (m_page != page) ShowPage();
    if (m_battle) {
        for (auto& display : m_battle->m_teamDisplays) display->EndChargeSound();
    }
    return 0;
}

void QGM_BattleTutorial::ShowPage() {
    const auto row = std::ranges::find_if(Pages(), [&](const Page& candidate) {
        return candidate.tutorial == m_number && candidate.step == m_step && candidate.page == m_page;
    });
    if (row != Pages().end()) (this->*row->action)();
}

// ---- What happens with a step

void QGM_BattleTutorial::FlashWheel() { m_battle->m_wheel->Flash(1); }

// However the last spin ended, the player turns the next one.
void QGM_BattleTutorial::GiveWheelBack() {
    // With the round at 4, BeginRound answers the next miss with the later round, whose step may
    // come again and again, and no longer with the miss, which lesson 1 tells only once.
    m_battle->m_attacker = 0;
    m_battle->m_round = kLaterRound;
    m_battle->m_wheel->SetWinner(0);
}

void QGM_BattleTutorial::OfferAnotherTry() {
    // Has to be asked before GiveWheelBack, which makes the player the attacker.
    if (m_battle->m_attacker == 0) return;
    Say("STR_TUTORIAL1_TEXT16");
    GiveWheelBack();
    // SetWinner leaves streak, bias and speed alone; this clears them.
    m_battle->m_wheel->ForceWheelReset();
}

void QGM_BattleTutorial::ExplainCardBar() { m_battle->m_playerPanels[0]->Show(QGM_PANEL_BONUS); }

// The attack itself is only worth a line beside others.
void QGM_BattleTutorial::TalkAboutCards() {
    const QGM_BattleTeam &team = m_battle->m_teams[0], &enemies = m_battle->m_teams[1];
    const bool attacks = m_battle->m_attacker == 0, isDown = team.Selected().health <= 0;
    const struct {
        bool counted;  // in the last round
        Topic topic;
        const char* key;
    } cards[] = {
        {!attacks && enemies.m_card == QGM_CARD_DOUBLEDAMAGE, DOUBLEDAMAGE, "STR_TUTORIAL2_TEXT14"},
        {team.m_card == QGM_CARD_SHIELD, SHIELD, attacks ? "STR_TUTORIAL2_TEXT10" : "STR_TUTORIAL2_TEXT11"},
        {team.m_card == QGM_CARD_HEALTH, REPAIRKIT, attacks ? "STR_TUTORIAL2_TEXT13" : "STR_TUTORIAL2_TEXT12"}};
    const auto isNews = [this](const auto& card) { return card.counted && !m_said[card.topic]; };
    // Silent unless a card was played that hasn't been explained, or the robot is down. A shield
    // in the first attack brings the lines on attack and shield; the same again brings nothing.
    if (!isDown && std::ranges::none_of(cards, isNews)) return;

    SayOnce(attacks ? ATTACK : DEFENCE, attacks ? "STR_TUTORIAL2_TEXT7" : "STR_TUTORIAL2_TEXT8");
    for (const auto& card : cards)
        if (card.counted) SayOnce(card.topic, card.key);
    // No topic guards this line, so it comes with each robot lost.
    if (isDown) Say(team.m_selected == 0 ? "STR_TUTORIAL2_TEXT15" : "STR_TUTORIAL2_TEXT16");
}

// A line for each of the player's robots, when it struck and when it was hit.
void QGM_BattleTutorial::TalkAboutTypes() {
    constexpr const char* kLines[2][kTeamSize] = {
        {"STR_TUTORIAL3_TEXT10", "STR_TUTORIAL3_TEXT13", "STR_TUTORIAL3_TEXT9"},
        {"STR_TUTORIAL3_TEXT8", "STR_TUTORIAL3_TEXT12", "STR_TUTORIAL3_TEXT11"}};
    const int attacker = m_battle->m_attacker, robot = m_battle->m_teams[0].m_selected;
    // Six topics, one for each side and robot: TYPES is 5, so attacker 1 with robot 2 gives 5 + 3
    // + 2 = 10, the last place before TOPICS. This holds for teams of three.
    SayOnce(Topic(TYPES + attacker * kTeamSize + robot), kLines[attacker][robot]);
}

void QGM_BattleTutorial::HideChoice() { m_battle->m_teamDisplays[0]->HideChoice(); }

static void Restore(const _QGM_BattleRobotCombatData& robot) {
    // Written to the garage and not to the battle's own data. The charge is cast to a byte, so a
    // maximum above 255 would be cut.
    g_gameData.m_garage.m_charge[robot.robot] = uint8_t(g_robotData->GetMaxHealth(robot.robot));
}

void QGM_BattleTutorial::RestoreEnemy() { Restore(m_battle->m_teams[1].m_robots[0]); }

void QGM_BattleTutorial::RestoreAll() {
    RestoreEnemy();
    for (int i = 0; i < m_battle->m_teams[0].m_robotCount; ++i) Restore(m_battle->m_teams[0].m_robots[size_t(i)]);
}

void QGM_BattleTutorial::SpeakOfBattery() {
    g_speechManager->PlaySpeech(bkStringLwrCRC(g_strings->AudioName("STR_TUTORIAL_BATTERY3")));
}

// ---- What a page shows

template <int stance>
void QGM_BattleTutorial::HighlightStance() {
    m_battle->m_teamDisplays[0]->HighlightStance(stance);
}
void QGM_BattleTutorial::OfferChoice() { m_battle->m_teamDisplays[0]->OfferChoice(); }
void QGM_BattleTutorial::StopWheelFlash() { m_battle->m_wheel->Flash(0); }
void QGM_BattleTutorial::CalmCardBar() { m_battle->m_playerPanels[0]->CalmCardBar(); }

template <int on>
void QGM_BattleTutorial::FlashBonus() {
    m_battle->m_teamDisplays[0]->FlashBonus(on);
}
template <int on>
void QGM_BattleTutorial::FlashTypes() {
    for (auto& display : m_battle->m_teamDisplays) display->FlashTypes(on);
}
template <int on>
void QGM_BattleTutorial::ShowChart() {
    m_battle->m_teamDisplays[0]->CheckHelp(on);
}

void QGM_BattleTutorial::OfferTypes() {
    // The flashing has to end on both sides, while the choice comes back on the player's only.
    FlashTypes<0>();
    OfferChoice();
}

void QGM_BattleTutorial::EndScreen() { g_gameStateStack->m_head->RequestShutdown(); }
