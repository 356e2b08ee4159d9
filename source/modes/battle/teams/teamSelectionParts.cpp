// What the team selection is made of. Places are those of the first team, in the upper half of the screen.
#include <algorithm>

#include "bKernel/text.h"
#include "overlays/overlayManager.h"
#include "panels/panelFrame.h"
#include "panels/panelLook.h"
#include "panels/robotPanel.h"
#include "progress/battleInfo.h"
#include "states/screens.h"
#include "teams/teamSelection.h"

namespace {

// The second team's sets are moved down by this as a whole, so both teams share the places below:
// a card at 120 appears at -128.
constexpr float kLowerTeam = -248;
constexpr float kFirstCardX = -72, kCardStep = 128, kCardY = 120;  // behind the doors

constexpr float kSlotsLeft = 46, kSlotsRight = 120;
constexpr float kSlotsX = 83, kFaceY = 176, kFace = 46, kNameY = 146;
constexpr float kFirstSlotY = 124, kSlotStep = 33;

// The computer's, a person's or, in turns, both on the first pad.
int PadOf(int side, int type) {
    // The first team is on the first pad whatever the type. For the second, -1 stands for the
    // computer and 0 means that it shares the first team's pad.
    if (side == 0) return 0;
    return type == QGM_BATTLE_TWOPLAYERS ? 1 : type == QGM_BATTLE_ONEPLAYER ? -1 : 0;
}

}  // namespace

QGM_BattleTeamSelection::QGM_BattleTeamSelection(QGM_OverlayManager* manager, int type, int startRobot,
                                                 int teamSize, const char* firstName, const char* secondName)
    : m_manager(manager),
      m_type(type),
      m_isVisit(teamSize == 0),
      m_takesTurns(type == QGM_BATTLE_DEBUG || type == QGM_BATTLE_DEMOTEAMS) {
    // A visit or a story battle makes only the first team. The second then has no grid, which the
    // loop over the backgrounds tests before it makes cards.
    const bool isSingle = m_isVisit || type == QGM_BATTLE_STORY;
    m_teams[0].choice.garage = g_battleInfo->m_garageA;
    m_teams[1].choice.garage = g_battleInfo->m_garageB;
    for (int side = 0; side < (isSingle ? 1 : 2); ++side) {
        m_teams[side].choice.pad = PadOf(side, type);
        // The choice must be filled in before MakeTeam, which hands it to the grid. A team larger
        // than the type allows is cut down: 3 asked for where 1 is allowed gives 1.
        m_teams[side].choice.size = std::min(teamSize, GetTeamSize(type));
        MakeTeam(side, side == 0 ? startRobot : 0, side == 0 ? firstName : secondName);
    }
    if (isSingle)
        m_garagePanel = std::make_unique<QGM_BattleGaragePanel>(
            manager, m_textures, *m_teams[0].choice.garage,
            m_isVisit ? QGM_BattleGaragePanel::kNoEnemy : g_battleInfo->m_opponent);
    // The lower doors open upwards, behind the upper team's cards.
    for (int side : {0, 1}) {
        // One loop, not two: it makes the upper doors, the upper cards, the lower doors and the
        // lower cards in this order, and what covers what depends on it. A lone team still gets
        // both backgrounds.
        m_teams[side].background = std::make_unique<QGM_BattleDisplayBackgroundPanel>(side, manager, m_textures);
        if (m_teams[side].grid) MakeCards(side);
    }
    // Both grids answer to the first pad here, so the second is switched off to keep one press
    // from moving both.
    if (m_takesTurns) m_teams[1].grid->SetActive(0);
}

QGM_OverlaySet* QGM_BattleTeamSelection::AddSet(const char* name, int side) const {
    QGM_OverlaySet* set = AddHiddenSet(*m_manager, name);
    set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, side == 0 ? 0 : kLowerTeam);
    return set;
}

void QGM_BattleTeamSelection::MakeTeam(int side, int startRobot, const char* name) {
    Team& team = m_teams[side];
    MakeReady(side);
    team.chartSet = AddSet("Type Help", side);
    team.chart = std::make_unique<QGM_BattleDisplayTypeHelp>(team.chartSet, m_textures, side);
    MakeSlots(side, name);
    team.gridSet = AddSet("Team", side);
    team.grid = std::make_unique<QGM_BattleTeamRobotDisplayMenu>(team.gridSet, m_textures, side, m_type, startRobot,
                                                                 team.choice);
}

// Left of the team's robots.
void QGM_BattleTeamSelection::MakeReady(int side) {
    constexpr float kX = -200, kWidth = 88;
    Team& team = m_teams[side];
    team.readySet = AddSet("Ready", side);
    const auto add = [&](float y, float scale, const char* key) {
        QGM_StringOverlay* text =
            AddText(team.readySet, {kX, y, QGM_TEXT_SHADOW, kTeamTextColours[side], scale, scale}, key);
        text->FitInto(kWidth);
        return text;
    };
    add(184, 1.2f, "STR_ATTACKSELECT_READY");
    team.goesFirst = add(64, 0.8f, "STR_YOU_GO_FIRST");
    AddPicture(team.readySet, m_textures, {kX, 124, 78, 78, QGM_BT_TICK, kUntinted, QGM_STYLE_BLENDED});
}

void QGM_BattleTeamSelection::MakeSlots(int side, const char* name) {
    Team& team = m_teams[side];
    team.slotSet = AddSet("Select", side);
    const auto add = [&](float x, float y, float size, int texture) {
        return AddPicture(team.slotSet, m_textures, {x, y, size, size, texture, kUntinted, QGM_STYLE_BLENDED});
    };
    if (name && *name) {
        // One more than the longest text, for the closing zero. The name goes through "%s" so that
        // a percent sign in it isn't read as a format.
        char16_t text[kLongestText + 1];
        bkStringSprintf16(text, std::size(text), "%s", name);
        QGM_StringOverlay* label = AddText(team.slotSet, {kSlotsX, kNameY, 0, kTeamTextColours[side], 0.7f, 0.8f});
        label->SetString(text);
        label->FitInto(kSlotsRight - kSlotsLeft - 14);
    }
    add(kSlotsX, kFaceY, kFace,
        QGM_BT_FACES + (side == 0 ? g_battleInfo->m_characterA : g_battleInfo->m_characterB));
    for (int i = 0; i < kTeamSize; ++i) {
        // The rows lie at 124, 91 and 58. In each, the light, the white square and the card have
        // their middles at 57, 77 and 102, so that they stand side by side without overlapping.
        const float y = kFirstSlotY - kSlotStep * float(i);
        team.slots[i] = {add(kSlotsLeft + 11, y, 10, QGM_BT_LIGHTS), add(kSlotsLeft + 31, y, 28, QGM_BT_WHITE),
                         add(kSlotsLeft + 56, y, 22, QGM_BT_CARDS)};
    }
    // Last, since what is made earlier lies on top.
    AddBoxFrame(team.slotSet, m_textures, kSlotsLeft, kSlotsRight, side);
}

void QGM_BattleTeamSelection::MakeCards(int side) {
    Team& team = m_teams[side];
    for (int i = 0; i < kTeamSize; ++i) {
        // A set for each card lets one be shown or moved without the others.
        QGM_OverlaySet* set = team.cardSets[i] = AddSet("Robot", side);
        team.cards[i] = new QGM_RobotPanelOverlay(set, kFirstCardX + kCardStep * float(i), kCardY, m_textures);
        set->AddOverlay(team.cards[i]);
    }
}
