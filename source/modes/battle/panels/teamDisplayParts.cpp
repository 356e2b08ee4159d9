// What the pages of a team are made of. Places are those of the first team, in the upper half of the screen.
#include <numbers>

#include "bKernel/text.h"
#include "fight/battle.h"
#include "fight/wheel.h"
#include "overlays/overlayManager.h"
#include "panels/battleTextures.h"
#include "panels/panelFrame.h"
#include "panels/panelLook.h"
#include "panels/robotPanel.h"
#include "panels/teamDisplay.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/sfxResource.h"

namespace {

// Added once to the height of each whole set, so the places within a set are the same for both
// teams.
constexpr float kLowerTeam = -248;
// The doors are centred on -72, 56 and 184.
constexpr float kDoorX = -72, kDoorStep = 128;  // the middle of the first door
// Relative to a door picture, whose top edge is at 200: the button of the second door is at 56 -
// 52 = 4 and 200 - 18 = 182.
constexpr float kGlyphX = -52, kGlyphY = 18;    // from the middle of its top edge
constexpr float kGlyphSize = 30;
constexpr float kHelpScale = 0.85f;

// One for each stance.
constexpr struct {
    // The rows are indexed by stance, and so by door and button as well. Both texts are keys of
    // the string table, and the colour serves the name and the help alike.
    const char* name;
    const char* help;
    _QGM_OverlayInfo colour;
} kStances[QGM_STANCE_COUNT] = {{"STR_ATTACKSELECT_ATTACKING", "STR_ATTACKHELP_AGGRESSIVE", {1, 0.5f, 0.5f, 1}},
                                {"STR_ATTACKSELECT_MEDIUM", "STR_ATTACKHELP_STANDARD", {1, 1, 0.5f, 1}},
                                {"STR_ATTACKSELECT_DEFENSIVE", "STR_ATTACKHELP_DEFENSIVE", {0.5f, 1, 0.5f, 1}}};

// In the order in which FillStatistics writes the values: damage, accuracy, knockdowns.
constexpr const char* kStatsLabels[] = {"STR_RESULTS_DAMAGE", "STR_RESULTS_ACCURACY", "STR_RESULTS_KNOCKDOWNS"};

// Has to keep the order of kButtons in teamDisplay.cpp, and the row below that of kCardButtons;
// otherwise a picture would promise a button that chooses something else.
constexpr QGM_ESharedTexture kGlyphs[] = {QGM_TEXTURE_BUTTON_A, QGM_TEXTURE_BUTTON_Y, QGM_TEXTURE_BUTTON_X};
constexpr QGM_ESharedTexture kCardGlyphs[] = {QGM_TEXTURE_BUTTON_Z, QGM_TEXTURE_BUTTON_Y, QGM_TEXTURE_BUTTON_X};

QGM_TextureOverlay* AddGlyph(QGM_OverlaySet* set, float x, float y, QGM_ESharedTexture button) {
    // Starts unseen; Pulse or SetAlpha brings it up when the button can be used.
    return AddPicture(set, g_textures[button], {x, y, kGlyphSize, kGlyphSize, kUnseen});
}

}  // namespace

QGM_BattleTeamDisplay::QGM_BattleTeamDisplay(QGM_OverlayManager* manager, int pad, int side, QGM_Battle* battle,
                                             QGM_BattleTeam* team)
    : m_battle(battle),
      m_team(team),
      m_manager(manager),
      m_pad(pad),
      m_side(side),
      m_top(side == 0 ? 0 : kLowerTeam),
      m_chargeSound(g_resourceManager->AddMiscResource<QGM_SfxResource>(QGM_MISC_SFX, "wildcardcharge01loop.wav")) {
    // The parts take their pictures from the battle's textures, so these have to exist before a
    // display is made.
    MakeStatistics();
    MakeCardList();
    MakeReady();
    MakeHelp();
    MakeHud();
    // Its place in this order matters: what is made above lies over the shutter and its doors,
    // what is made below lies behind them and can be covered.
    m_background = std::make_unique<QGM_BattleDisplayBackgroundPanel>(side, manager, *battle->m_textures);
    MakeStances();
    MakeRobots();
    MakeNoCard();
    m_pages.Begin(HIDDEN);
}

QGM_OverlaySet* QGM_BattleTeamDisplay::AddSet(const char* name) const {
    QGM_OverlaySet* set = AddHiddenSet(*m_manager, name);
    set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, m_top);
    return set;
}

// ---- Over the shutter

void QGM_BattleTeamDisplay::MakeStatistics() {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    // One title serves both teams. The second team's pointer stays null, which is why the pages
    // check it.
    if (m_side == 0) {
        m_statsTitle = AddSet("Stats Title");
        AddText(m_statsTitle, {-118, 0, QGM_TEXT_SHADOW, kUntinted, 1, 1, kFromLeft}, "STR_RESULTS_TITLE");
        AddText(m_statsTitle, {232, 0, QGM_TEXT_COLOURBUTTONS, kUntinted, 1, 1, kFromRight},
                "STR_HELP_TEXT_CONTINUE");
        // Four tiles side by side, centred on -256, -128, 0 and 128. The shadow comes after them,
        // so that it lies beneath.
        for (int i = 0; i < 4; ++i)
            AddPicture(m_statsTitle, textures, {float(128 * i - 256), 16, 128, 32, QGM_BT_STATSTITLE + i});
        for (int i = 0; i < 4; ++i)
            AddPicture(m_statsTitle, textures, {float(128 * i - 256), 16, 128, 64, QGM_BT_STATSTITLESHADOW + i});
    }

    m_statsSet = AddSet("Stats Panel");
    // Waits out of sight at the side until ShowStatistics slides it to 0; LeaveStatistics brings
    // it back here.
    m_statsSet->SetInfoIdx(QGM_INFO_POSITION, QGM_X, 400);
    for (int i = 0; i < kTeamSize; ++i) {
        // The columns start at -75, 37 and 149, and their rows are at 118, 88 and 58.
        const float x = float(112 * i) - 75;
        StatsColumn& column = m_stats[i];
        for (int row = 0; row < 3; ++row) {
            const float y = 118 - 30 * float(row);
            AddText(m_statsSet, {x, y, 0, kTeamTextColours[m_side], 0.6f, 0.8f, kFromLeft}, kStatsLabels[row]);
            column.values[row] = AddText(m_statsSet, {x + 96, y, 0, kUntinted, 0.75f, 0.9f, kFromRight});
        }
        constexpr _QGM_OverlayInfo kBlack = {0, 0, 0, 1};
        column.robot = AddPicture(m_statsSet, textures, {x + 15, 200, 64, 64, QGM_BT_WHITE});
        // A black square in the same place. As it is made after the robot's picture, it lies
        // behind it.
        AddPicture(m_statsSet, textures, {x + 15, 200, 64, 64, QGM_BT_WHITE, kBlack});
        // A dividing line to the left of each column but the first.
        if (i > 0) AddPicture(m_statsSet, textures, {x - 13, 210, 8, 170, QGM_BT_COLUMNS + m_side});
    }
    AddPanelFrame(m_statsSet, textures, -144, m_side);
}

void QGM_BattleTeamDisplay::FillStatistics() {
    for (int i = 0; i < kTeamSize; ++i) {
        QGM_BattleStats& stats = m_team->m_stats[size_t(i)];
        // Has to be called before the numbers below are read.
        stats.FinaliseStats();
        const StatsColumn& column = m_stats[i];
        // In a smaller team the picture of a missing robot is hidden, but its texture and numbers
        // are still set. The team's arrays must therefore have kTeamSize entries, whatever its
        // robot count.
        SetAlpha(column.robot, i < m_team->m_robotCount);
        column.robot->SetTexture(m_battle->m_textures->RobotTexture(m_team->m_robots[size_t(i)].robot), 0);
        SetNumber(column.values[0], "%d", stats.m_damage);
        SetNumber(column.values[1], "%d%%", stats.m_accuracy);
        SetNumber(column.values[2], "%d", stats.m_knockDowns);
    }
}

void QGM_BattleTeamDisplay::MakeCardList() {
    m_cardList = AddSet("Card Panel");
    m_cardList->SetInfoIdx(QGM_INFO_POSITION, QGM_X, 280);
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    for (int i = 0; i < kTeamSize; ++i) {
        const float y = 172 - 46 * float(i);
        // In the order of the fields of CardSlot: picture, glyph, name. The slots are at the
        // heights 172, 126 and 80.
        m_cardSlots[i] = {
            AddPicture(m_cardList, textures, {54, y, 42, 42, QGM_BT_CARDS, kUntinted, QGM_STYLE_BLENDED}),
            AddGlyph(m_cardList, 12, y, kCardGlyphs[i]),
            AddText(m_cardList, {84, y, QGM_TEXT_SHADOW, kTeamTextColours[m_side], 0.9f, 1.1f, kFromLeft})};
    }
    AddPanelFrame(m_cardList, textures, -16, m_side);
}

void QGM_BattleTeamDisplay::FillCardList() {
    for (int i = 0; i < kTeamSize; ++i) {
        const CardSlot& slot = m_cardSlots[i];
        const bool isPlayable = IsPlayable(i);
        // Card 0 merely fills in for a slot that cannot be played; its picture and name are made
        // invisible below.
        const int card = isPlayable ? int{m_team->m_robots[size_t(i)].card} : 0;
        // The pictures of the cards follow each other from QGM_BT_CARDS on, and so do their names
        // in the string table, so one number finds both.
        slot.picture->SetTexture(m_battle->m_textures->BattleTexture(QGM_BT_CARDS + card), 0);
        slot.name->SetString(g_strings->String("STR_WILDCARD_FIRST", card));
        SetAlpha(slot.picture, isPlayable);
        SetAlpha(slot.name, isPlayable);
        // SlideCardList lets the glyphs of playable cards pulse afterwards, and only for a player
        // who chooses.
        SetAlpha(slot.glyph, 0);
    }
}

void QGM_BattleTeamDisplay::MakeReady() {
    m_readySet = AddSet("Ready");
    AddText(m_readySet, {-6, 130, QGM_TEXT_SHADOW, kTeamTextColours[m_side], 1.75f, 1.5f, kFromLeft},
            "STR_ATTACKSELECT_READY");
    AddPicture(m_readySet, *m_battle->m_textures, {183, 130, 78, 78, QGM_BT_TICK, kUntinted, QGM_STYLE_BLENDED});
    // The dark box is made last, to lie behind the text and the tick.
    AddPicture(m_readySet, *m_battle->m_textures,
               {56, 130, 352, 64, QGM_BT_WHITE, {0.05f, 0.1f, 0.2f, 0.9f}, QGM_STYLE_BLENDED});
}

void QGM_BattleTeamDisplay::MakeHelp() {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    constexpr const char* kNames[] = {"Type Help", "Attack Help", "Card Help"};
    for (int i = 0; i < 3; ++i) {
        // The index is the page counted from ROBOTS, as CheckHelp works it out.
        m_helpSets[i] = AddSet(kNames[i]);
        m_helpSets[i]->SetInfoIdx(QGM_INFO_POSITION, QGM_X, 300);
    }
    const auto addBox = [](QGM_OverlaySet* set, float x, float y, float width, float height, const char* key,
                           const _QGM_OverlayInfo& colour) {
        // The box is made larger by the factor by which it is then shrunk, so the text gets
        // smaller but still fills the width asked for: 210 / 0.85 is about 247, and 247 * 0.85 is
        // 210 again.
        auto* box = AddTextBox(
            set,
            {x, y, width / kHelpScale, height / kHelpScale, QGM_TEXT_SHADOW, colour, QGM_BOX_LEFT, 0, kFromLeft},
            key);
        box->SetInfo(QGM_INFO_SCALE, kHelpScale, kHelpScale, 0, 0);
        return box;
    };

    m_typeHelp = std::make_unique<QGM_BattleDisplayTypeHelp>(m_helpSets[0], textures, m_side, kTeamSize);

    for (int i = 0; i < QGM_STANCE_COUNT; ++i) {
        const float y = 176 - 52 * float(i);
        AddPicture(m_helpSets[1], textures, {4, y, 42, 42, QGM_BT_STANCEICONS + i, kUntinted, QGM_STYLE_BLENDED});
        addBox(m_helpSets[1], 36, y, 210, 52, kStances[i].help, kStances[i].colour);
    }
    AddPanelFrame(m_helpSets[1], textures, -40, m_side);

    m_helpPicture =
        AddPicture(m_helpSets[2], textures, {4, 176, 48, 48, QGM_BT_CARDS, kUntinted, QGM_STYLE_BLENDED});
    m_helpName =
        AddText(m_helpSets[2], {40, 176, QGM_TEXT_SHADOW, kTeamTextColours[m_side], 1.1f, 1.2f, kFromLeft});
    m_helpText = addBox(m_helpSets[2], -22, 104, 264, 96, nullptr, kUntinted);
    m_helpNumber = AddText(m_helpSets[2], {112, 44, 0, kTeamTextColours[m_side]});
    AddPanelFrame(m_helpSets[2], textures, -40, m_side);
    // Needs the picture and the three texts made just above. There is one set of them for all
    // cards, which is filled again whenever the player turns to another.
    FillCardHelp();
}

void QGM_BattleTeamDisplay::FillCardHelp() {
    m_helpPicture->SetTexture(m_battle->m_textures->BattleTexture(QGM_BT_CARDS + m_helpCard), 0);
    m_helpName->SetString(g_strings->String("STR_WILDCARD_FIRST", m_helpCard));
    m_helpText->SetString(g_strings->String("STR_WILDCARD_DESCRIPTION_FIRST", m_helpCard));
    char16_t number[16];
    // Counts from 1 for the reader, so card 0 shows as 1. The signs and the end of the string take
    // 6 of the 16 places, which leaves 10 for the digits of both numbers.
    bkStringSprintf16(number, std::size(number), "< %d/%d >", m_helpCard + 1, int{QGM_CARD_COUNT});
    m_helpNumber->SetString(number);
}

void QGM_BattleTeamDisplay::MakeHud() {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    m_hud = AddSet("HUD");
    for (int i = 0; i < kTeamSize; ++i)
        m_glyphs[i] = AddGlyph(m_hud, kDoorX + kDoorStep * float(i) + kGlyphX, 200 - kGlyphY, kGlyphs[i]);
    // In the same place as the first of m_glyphs, but separate, because it comes and goes with the
    // card list while the others are faded out.
    m_noCardGlyph = AddGlyph(m_hud, kDoorX + kGlyphX, 200 - kGlyphY, QGM_TEXTURE_BUTTON_A);

    m_streakNumber = AddText(m_hud, {-200, 195, QGM_TEXT_SHADOW});
    m_streakIcon = AddPicture(m_hud, textures, {-200, 195, 32, 32, QGM_BT_STREAKS, kUntinted, QGM_STYLE_BLENDED});
    // A full turn in 5 s, over and over. It is started once here; ShowStreak changes just the
    // alpha and the texture.
    m_streakIcon->AlterTo(QGM_INFO_ROTATION, 0, 0, 2 * std::numbers::pi_v<float>, 0, 5, 0, 0, QGM_TASK_LOOP);
}

// How often the team that won the last spin has won in a row.
void QGM_BattleTeamDisplay::ShowStreak() {
    // For the attacking side only, and not beside the statistics.
    const bool isShown = m_battle->m_attacker == m_side && !m_isStatistics;
    SetAlpha(m_streakNumber, isShown);
    SetAlpha(m_streakIcon, isShown);
    const int streak = m_battle->m_wheel->m_streak;
    // There are two pictures for each length, one per side: a streak of 1 on side 1 gives 2 * 1 +
    // 1 = 3. Longer streaks keep the pictures of 2, while the number below goes on counting; it
    // shows 1 for a streak of 0.
    m_streakIcon->SetTexture(
        m_battle->m_textures->BattleTexture(QGM_BT_STREAKS + 2 * std::clamp(streak, 0, 2) + m_side), 0);
    SetNumber(m_streakNumber, "%d", streak + 1);
}

// ---- Behind its doors

void QGM_BattleTeamDisplay::MakeStances() {
    // The indices of m_choiceSets are fixed: 0 for robots, 1 for stances, 2 for playing no card.
    // The pages show their set by that number.
    m_choiceSets[1] = AddSet("Attacks");
    for (int i = 0; i < QGM_STANCE_COUNT; ++i)
        m_stances[i] = MakeChoice(m_choiceSets[1], i, kStances[i].name, kStances[i].colour, QGM_BT_STANCES + i);
}

void QGM_BattleTeamDisplay::MakeNoCard() {
    m_choiceSets[2] = AddSet("Wildcards");
    // What it returns is not kept, as this choice is neither highlighted nor changed later.
    MakeChoice(m_choiceSets[2], 0, "STR_ATTACKSELECT_NOWILDCARD", kTeamTextColours[m_side], QGM_BT_NOCARD);
}

// A picture and its name.
QGM_BattleTeamDisplay::Choice QGM_BattleTeamDisplay::MakeChoice(QGM_OverlaySet* set, int door, const char* name,
                                                                const _QGM_OverlayInfo& colour, int texture) const {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const float x = kDoorX + kDoorStep * float(door);
    // The name is made before the picture and the black strip, so it lies on top. The strip
    // reaches from 40 to 72 and the picture from there to 200, so the two fill the door without a
    // gap.
    QGM_StringOverlay* text = AddText(set, {x, 56, QGM_TEXT_SHADOW, colour}, name);
    auto* picture = AddPicture(set, textures, {x, 136, 128, 128, texture, kUntinted, QGM_STYLE_BLENDED});
    AddPicture(set, textures, {x, 56, 128, 32, QGM_BT_WHITE, {0, 0, 0, 1}, QGM_STYLE_BLENDED});
    return {picture, text};
}

void QGM_BattleTeamDisplay::MakeRobots() {
    m_choiceSets[0] = AddSet("Robots");
    // Makes a card for each possible place. Show fills just those of the robots that the team has,
    // and the doors of the others stay shut.
    for (int i = 0; i < kTeamSize; ++i) {
        m_robots[i] =
            new QGM_RobotPanelOverlay(m_choiceSets[0], kDoorX + kDoorStep * float(i), 120, *m_battle->m_textures);
        m_choiceSets[0]->AddOverlay(m_robots[i]);
    }
}
