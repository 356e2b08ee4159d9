/*
 * Fills two unrelated panels. The intro card takes the opponent from g_battleInfo while it is
 * constructed, and Show adds just the health. The results page is put together in Show: it
 * finalises the statistics of both teams, then lays out a column for each robot, and FindWinner
 * compares the robots of both teams for each award. Update reports button A, and the caller closes
 * the page with Hide.
 */
#include "panels/infoDisplays.h"

#include <span>

#include "bKernel/text.h"
#include "core/controller.h"
#include "debug/debugDisplay.h"
#include "fight/battle.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "progress/battleInfo.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr _QGM_OverlayInfo kGold = {1, 0.82f, 0, 1};
constexpr float kNameWidth = 116;  // of the card that introduces an enemy
constexpr _QGM_OverlayInfo kPlates[] = {{0.04f, 0.12f, 0.3f, 0.85f}, {0.3f, 0.14f, 0.02f, 0.85f}};

// In the team's colour, with its line along the top.
void AddPlate(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, float top, float width,
              float height, int team) {
    // Both start at the same top; the line is added first and so lies over the plate.
    AddPicture(set, textures, {left, top, width, 4, QGM_BT_WHITE, kTeamColours[team]});
    AddPicture(set, textures, {left, top, width, height, QGM_BT_WHITE, kPlates[team]});
}

}  // namespace

// ---- The enemy

QGM_BattleDisplayIntro::QGM_BattleDisplayIntro(QGM_OverlayManager* manager, const QGM_BattleTextures& textures)
    : m_batterySet(AddHiddenSet(*manager, "Intro Battery")), m_set(AddHiddenSet(*manager, "Intro")) {
    // Read here once, so g_battleInfo has to hold the opponent before the panel is made.
    const int robot = g_battleInfo->m_opponent, damage = g_robotData->GetMaxDamage(robot);
    QGM_StringOverlay* const name = AddText(m_set, {220, -23, 0, kGold, 1, 1, kFromRight});
    name->SetString(g_strings->String("STR_ROBOTNAME_FIRST", robot));
    name->FitInto(kNameWidth);
    // The white picture is a placeholder: AddPicture takes an index into the battle's textures,
    // and the robots' pictures are kept apart from those.
    AddPicture(m_set, textures, {163, -56, 48, 48, QGM_BT_WHITE, kUntinted, kFromRight})
        ->SetTexture(textures.RobotTexture(robot), 0);
    AddPicture(m_set, textures,
               {197, -64, 32, 32, QGM_BT_TYPES + g_robotData->GetType(robot), kUntinted, kFromRight});
    AddPicture(m_set, textures,
               {232, -64, 32, 32, QGM_BT_CARDS + g_robotData->GetWildCard(robot), kUntinted, kFromRight});
    AddText(m_set, {180, -104, 0, kGold, 1, 1, kFromRight}, "STR_ATTACKRESULT_ATTACK");
    SetNumber(AddText(m_set, {232, -100, 0, kGold, 2, 2, kFromRight}), "%d", damage);
    m_batterySet->SetDrawReverse(1);
    m_battery = AddBattery(m_batterySet,
                           {textures.BattleTexture(QGM_BT_BATTERY), textures.BattleTexture(QGM_BT_BATTERY + 1),
                            textures.BattleTexture(QGM_BT_BATTERY + 2), textures.BattleTexture(QGM_BT_WHITE)},
                           {186, -136, 110, 26, {0.3f, 0.75f, 0.4f, 1}});
    // Added last, so that it lies behind the card's texts and pictures; the enemy is team 1.
    AddPlate(m_set, textures, 96, -8, 152, 152, 1);
}

void QGM_BattleDisplayIntro::Show(int health) {
    // Maximum and current value are the same, so the battery starts full.
    m_battery->SetMaxValue(health);
    m_battery->SetCurrentValue(health);
    for (QGM_OverlaySet* set : {m_set, m_batterySet}) set->AlphaFade(1, 0.02f, 0);
}

void QGM_BattleDisplayIntro::Hide() {
    for (QGM_OverlaySet* set : {m_set, m_batterySet}) set->SetVisible(0);
}

// ---- Awards

namespace {

// One rule for an award: the robot with the highest value gets it, if that value is above least. A
// negated value turns this into the lowest: -25 for -m_damage asks for less than 25 damage, as -24
// is above -25 and -25 isn't.
struct Award {
    int (*value)(const QGM_BattleStats& stats);
    int least;  // that isn't enough yet
    const char* key;
};
// The order counts: a robot that wins more awards than it has room for keeps the first ones.
constexpr Award battleAwards[] = {
    {[](const auto& stats) { return stats.m_damage; }, 120, "STR_AWARD_MOST_TOTAL_DAMAGE"},
    {[](const auto& stats) { return stats.m_counterDamage; }, 40, "STR_AWARD_ACCURACY"},
    {[](const auto& stats) { return stats.m_accuracy; }, 75, "STR_AWARD_JAMMIEST"},
    {[](const auto& stats) { return stats.m_bestHit; }, 35, "STR_AWARD_MOST_DAMAGE"},
    {[](const auto& stats) { return stats.m_spins * stats.m_damage; }, 100, "STR_AWARD_BRAVEST"},
    {[](const auto& stats) { return stats.m_stanceSum; }, 30, "STR_AWARD_COWARDLY"},
    {[](const auto& stats) { return -stats.m_damage; }, -25, "STR_AWARD_USELESS"},
    {[](const auto& stats) { return -stats.m_accuracy; }, -15, "STR_AWARD_INACCURACY"},
    {[](const auto& stats) { return -stats.m_rounds; }, -5, "STR_AWARD_QUICKEST_EXIT"},
};
constexpr int kMostAwards = 4;  // that a robot's place has room for
constexpr float kSmall = 0.7f;  // three robots stand side by side

}  // namespace

QGM_BattleDisplayResults::QGM_BattleDisplayResults(QGM_OverlayManager* manager, QGM_Battle* battle)
    : m_battle(battle), m_set(AddHiddenSet(*manager, "Display Results", 0.5f)) {
    AddText(m_set, {0, 200}, "STR_BATTLERESULTS");
    AddText(m_set, {236, 200, QGM_TEXT_COLOURBUTTONS, kUntinted, kSmall, kSmall, kFromRight},
            "STR_HELP_TEXT_CONTINUE");
}

void QGM_BattleDisplayResults::Show() {
    if (m_shown) return;
    m_shown = true;
    // Has to be done for both teams before the first ShowRobot, as an award for team 0 depends on
    // the numbers of team 1 too.
    for (QGM_BattleTeam& team : m_battle->m_teams) {
        for (QGM_BattleStats& stats : team.m_stats) stats.FinaliseStats();
    }
    for (int team : {0, 1}) {
        for (int slot = 0; slot < m_battle->m_teams[team].m_robotCount; ++slot) ShowRobot(team, slot);
        // Comes after the team's robots, so that it lies behind them. The plates are 188 high and
        // 202 apart, which leaves a gap of 14.
        AddPlate(m_set, *m_battle->m_textures, -256, 172 - 202 * float(team), 512, 188, team);
    }
    m_set->AlphaFade(1, 0.25f, 0);
}

// The robot with the highest value; the first one among equals.
const QGM_BattleStats* QGM_BattleDisplayResults::FindWinner(int (*value)(const QGM_BattleStats&), int least) const {
    const QGM_BattleStats* winner = nullptr;
    for (const QGM_BattleTeam& team : m_battle->m_teams) {
        for (const QGM_BattleStats& stats : std::span(team.m_stats).first(size_t(team.m_robotCount))) {
            // Until there is a winner, least is the value to beat. With least 35 and values of 35,
            // 40 and 40 the second robot wins: 35 isn't above 35, and the later 40 isn't above the
            // first. If no robot gets past least, the result is null.
            if (value(stats) > (winner ? value(*winner) : least)) winner = &stats;
        }
    }
    return winner;
}

void QGM_BattleDisplayResults::ShowRobot(int team, int slot) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    // A reference, since the awards below compare its address with FindWinner's pointer; a copy
    // would win none.
    const QGM_BattleStats& stats = m_battle->m_teams[team].m_stats[size_t(slot)];
    const float x = 160 * float(slot), y = -202 * float(team);
    AddPicture(m_set, textures, {x - 200, y + 90, 40, 40, QGM_BT_WHITE, {1, 1, 1, 0.6f}, QGM_STYLE_BLENDED})
        ->SetTexture(textures.RobotTexture(m_battle->m_teams[team].m_robots[size_t(slot)].robot), 0);

    int awards = 0;
    for (const Award& award : battleAwards) {
        // An award beyond the fourth is dropped and doesn't pass to another robot.
        if (awards == kMostAwards || FindWinner(award.value, award.least) != &stats) continue;
        // Awards stack upwards from y + 82 to y + 154. A fifth at y + 178 would stick out of the
        // plate, whose top is at y + 172.
        AddText(m_set, {x - 168, y + 82 + 24 * float(awards), 0, kGold, kSmall, kSmall, kFromLeft}, award.key);
        g_debug.PrintError("award %d given to robot %d on team %d\n", int(&award - battleAwards), slot, team);
        ++awards;
    }

    const struct {
        const char *key, *format;
        int value;
    } lines[] = {{"STR_RESULTS_DAMAGE", "%dpts", stats.m_damage},
                 {"STR_RESULTS_ACCURACY", "%d%%", stats.m_accuracy},
                 {"STR_RESULTS_KNOCKDOWNS", "%d", stats.m_knockDowns}};
    float lineY = y + 50;
    for (const auto& [key, format, value] : lines) {
        AddText(m_set, {x - 220, lineY, 0, kTeamTextColours[team], kSmall, kSmall, kFromLeft}, key);
        SetNumber(AddText(m_set, {x - 110, lineY, 0, kUntinted, kSmall, kSmall, kFromLeft}), format, value);
        lineY -= 24;
    }
}

void QGM_BattleDisplayResults::Hide() {
    if (m_shown) m_set->AlphaFade(0, 0.75f, 0);
    m_shown = false;
}

int QGM_BattleDisplayResults::Update() {
    if (!m_shown || !IsPressed(QGM_BUTTON_A)) return 0;
    PlayPresetSfx(QGM_SFX_SELECT);
    return 1;
}
