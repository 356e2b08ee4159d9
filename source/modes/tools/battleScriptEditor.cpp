/*
 * Shows the figures of one robot as rows of a list and writes each change straight into
 * g_robotData, so there is nothing to apply afterwards. A row pairs a function that makes its text
 * with one that takes a step, except the last, which saves. The rows hold no values: they ask
 * Robot() each time, which follows m_position, so choosing another character changes what the
 * others show.
 */
#include "battleScriptEditor.h"

#include <algorithm>

#include "bKernel/log.h"
#include "bKernel/text.h"
#include "core/controller.h"
#include "debug/debugDisplay.h"
#include "resources/stringTable.h"
#include "saving.h"

namespace {

constexpr float kLeft = -100, kTop = 170, kWidth = 220;
constexpr QGM_Colour kGrey = {120, 120, 120}, kRedBar = {128, 0, 0, 64};
constexpr const char* g_strRobotTypes[] = {"Power", "Fire", "Water", "Electric", "Radiation"};
constexpr const char* g_strWildCard[] = {"Double Damage", "Invert Wheel", "Steal Health", "Health",
                                         "Shield",        "Virus",        "Unblockable"};
// Both tables are indexed by the value itself, so their order must be that of the enumerations.
// The check catches only a wrong length.
static_assert(std::size(g_strRobotTypes) == QGM_TYPE_COUNT && std::size(g_strWildCard) == QGM_CARD_COUNT);

std::string DisplayName(int robot) {
    char text[64];
    bkString16to8(text, sizeof text, g_strings->String("STR_ROBOTNAME_FIRST", robot));
    return text;
}

}  // namespace

QGM_BattleScriptEditor::QGM_BattleScriptEditor(const char* name)
    : QGM_ResourceGameState(name), m_list(kLeft, kTop, kWidth, Rows()) {}

std::vector<QGM_DebugRow> QGM_BattleScriptEditor::Rows() {
    // Takes a pointer to the member, so that one function serves four rows. The format and the
    // pointer are captured by value because the rows outlive this call. A step is 0.05, and a step
    // up from 0.98 ends at 1.
    const auto chance = [this](const char* format, float _QGM_RobotStatistics::*value) {
        return QGM_DebugRow{
            [=, this] { return FormatText(format, double(Robot().*value)); },
            [=, this](int step) { Robot().*value = std::clamp(Robot().*value + 0.05f * float(step), 0.0f, 1.0f); }};
    };
    const auto points = [this](const char* format, int _QGM_RobotStatistics::*value, QGM_Limits limits) {
        return QGM_DebugRow{[=, this] { return FormatText(format, Robot().*value); },
                            [=, this](int step) { Robot().*value = limits.Keep(Robot().*value + step); }};
    };
    using R = _QGM_RobotStatistics;
    // The row that saves must stay last, as Update and Draw know it by IsLastRow alone.
    return {
        {[this] { return "Character   : " + DisplayName(GetRobot()); },
         [this](int step) { m_position = Wrapped(m_position + step, QGM_ROBOT_COUNT); }},
        {[this] { return FormatText("Type        : %s", g_strRobotTypes[Robot().type]); },
         [this](int step) { Robot().type = Wrapped(Robot().type + step, QGM_TYPE_COUNT); }},
        chance("Personality : %.2f", &R::personality),
        chance("Intelligence: %.2f", &R::intelligence),
        chance("Accuracy    : %.2f", &R::accuracy),
        chance("Luck        : %.2f", &R::luck),
        {[this] { return FormatText("Wild Card   : %s", g_strWildCard[Robot().wildCard]); },
         [this](int step) { Robot().wildCard = Wrapped(Robot().wildCard + step, QGM_CARD_COUNT); }},
        points("Health      : %d", &R::maxHealth, kHealthLimits),
        points("Max Damage  : %d", &R::maxDamage, kDamageLimits),
        points("Max Bonus   : %d", &R::maxBonus, kBonusLimits),
        {.text = [] { return "Save Battle Script"; }, .bar = kRedBar},
    };
}

void QGM_BattleScriptEditor::Update() {
    QGM_ResourceGameState::Update();
    if (m_paused) return;
    m_list.Update();
    // Off the last row the hint comes back, so the result of a save is shown until the selection
    // leaves it.
    if (!m_list.IsLastRow())
        m_message = kHowToSave;
    else if (IsPressed(QGM_BUTTON_A))
        m_message = SavingText(SaveScript());
}

void QGM_BattleScriptEditor::Draw() {
    Print(kLeft, 200, kGrey, "Battle Script Editor");
    m_list.Draw();
    if (m_list.IsLastRow()) Print(-90, -190, kGrey, "%s", m_message);
}

int QGM_BattleScriptEditor::SaveScript() {
    _TBDebugStream* stream =
        bkCreateDebugStream(nullptr, "c:\\garno\\BattleScript.txt", BSTREAM_REPORT | BSTREAM_FILE);
    // The result is kept because the stream has to be deleted before it is returned.
    const int saved = g_robotData->Write(stream);
    bkDeleteDebugStream(stream);
    return saved;
}
