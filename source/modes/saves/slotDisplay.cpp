/*
 * Shows the save slots as a panel with one tab per slot, for either story games or tournaments.
 * The constructor builds all overlays once, each tab in a selected and an unselected version.
 * ShowSlot then only switches opacities and fills in texts, so changing slots creates nothing new.
 * The record is read through a pointer whenever a slot is shown, so it must outlive the display.
 */
#include "slotDisplay.h"

#include <algorithm>
#include <string_view>

#include "bKernel/text.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

namespace {

constexpr int kRobots = 40;  // that can be collected
constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK;
constexpr _QGM_OverlayInfo kOut = {0.55f, 0.36f, 0.16f, 1};  // who has left the tournament

// ---- The panel and its tabs; places are those of top left corners

constexpr float kPiece = 32;
constexpr float kWidth = 440, kHeight = 270;
// The panel spans -220 to 220 across and, with y growing upwards, 116 down to -154.
constexpr float kLeft = -kWidth / 2, kTop = 116;
// Corners of the last column and row of pieces: -220 + 440 - 32 = 188 and 116 - 270 + 32 = -122.
constexpr float kRight = kLeft + kWidth - kPiece, kBottom = kTop - kHeight + kPiece;
constexpr float kInnerWidth = kWidth - 2 * kPiece, kInnerHeight = kHeight - 2 * kPiece;
// The step exceeds the width by 11, which is the gap between neighbouring tabs.
constexpr float kTabWidth = 118, kTabStep = 129;
constexpr float kTabTop = kTop + kPiece - 3;  // it covers the panel's edge below it
constexpr _QGM_OverlayInfo kBehind = {0.72f, 0.68f, 0.7f, 1}, kShadow = {0, 0, 0, 0.3f};
constexpr float kShadowOffset = 8;

struct Piece {
    const char* file;
    float x, y;
    float width = kPiece, height = kPiece;
};
// Nine pieces: the corners keep their size while edges and middle are stretched. Across, 32 + 376
// + 32 makes the full 440.
constexpr Piece kPanel[] = {
    {"tab_corner_lft.tga", kLeft, kTop},
    {"tab_top.tga", kLeft + kPiece, kTop, kInnerWidth},
    {"tab_corner_rgt.tga", kRight, kTop},
    {"tab_lft_side.tga", kLeft, kTop - kPiece, kPiece, kInnerHeight},
    {"tab_main.tga", kLeft + kPiece, kTop - kPiece, kInnerWidth, kInnerHeight},
    {"tab_rgt_side.tga", kRight, kTop - kPiece, kPiece, kInnerHeight},
    {"tab_bottom_lft.tga", kLeft, kBottom},
    {"tab_bottom.tga", kLeft + kPiece, kBottom, kInnerWidth},
    {"tab_bottom_rgt.tga", kRight, kBottom},
};
// Here x counts from the tab's own left edge, which AddTab passes to AddPiece, while y is already
// the final place.
constexpr Piece kTab[] = {
    {"tab_lft.tga", 0, kTabTop},
    {"tab_top.tga", kPiece, kTabTop, kTabWidth - 2 * kPiece},
    {"tab_rgt.tga", kTabWidth - kPiece, kTabTop},
};

void AddPiece(QGM_OverlaySet* set, const Piece& piece, const _QGM_OverlayInfo& colour, float x = 0, float y = 0) {
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADSAVE, piece.file);
    AddPicture(set, texture, {x + piece.x, y + piece.y, piece.width, piece.height, colour, kFromTopLeft});
}

// ---- The texts

const char* TitleOf(QGM_ELoadSaveType type) {
    switch (type) {
        case QGM_LOAD_STORY: return "STR_LOADSAVE_SELECTGAMELOAD";
        case QGM_LOAD_TOURNAMENT: return "STR_LOADSAVE_SELECTTOURNAMENTLOAD";
        case QGM_SAVE_TOURNAMENT: return "STR_LOADSAVE_SELECTTOURNAMENTSAVE";
        // Covers saving a story game, and whatever else has no title of its own.
        default: return "STR_LOADSAVE_SELECTGAMESAVE";
    }
}

// Text of the disc is a format only when it holds just what it is given.
bool TakesOneNumber(std::u16string_view format) {
    const size_t percent = format.find(u'%');
    // The test for npos must come first, as substr throws for a position beyond the end. "Round
    // %d" passes; "%d of %d", "%2d" and "%d%%" don't.
    return percent != format.npos && format.substr(percent, 2) == u"%d" &&
           format.find(u'%', percent + 1) == format.npos;
}

// Good for comparing, not for measuring: each month counts 31 days and each year 372, so a later
// date still gives a larger number. The 31st of one month and the 1st of the next lie one day
// apart. Year 99 gives about 3.2 billion, which fits unsigned 32 bits but not signed ones.
uint32_t SecondsOf(const _TBClock& time) {
    return time.second + 60u * time.minute + 3600u * time.hour + 86400u * time.day + 2678400u * time.month +
           32140800u * time.year;
}

}  // namespace

QGM_SaveSlotDisplay::QGM_SaveSlotDisplay(QGM_OverlayManager* manager, const QGM_GameSaveData* record,
                                         QGM_ELoadSaveType type)
    : m_record(record), m_tournaments(IsTournament(type)), m_loads(LoadsSlot(type)) {
    const auto addSet = [&] { return AddHiddenSet(*manager, "Save Slots"); };
    // Sets are added from front to back: selected tabs before the panel, so that they cover its
    // edge, and the others after it. Within the main set, texts come before the panel and its
    // shadow last.
    for (int slot = 0; slot < kSaveSlots; ++slot) m_tabSets[slot][SELECTED] = AddTab(addSet(), slot, kMenuWhite);
    m_mainSet = addSet();
    for (int slot = 0; slot < kSaveSlots; ++slot) m_tabSets[slot][BEHIND] = AddTab(addSet(), slot, kBehind);

    AddText(m_mainSet, {0, 180, QGM_TEXT_SHADOW, kUntinted, 1.2f, 1.2f}, TitleOf(type));
    // Kept because ShowSlot hides this part of the help line when there is nothing to load.
    m_select = AddHelpLine(m_mainSet, 90, -127, kLook).left;
    AddTexts();
    for (const Piece& piece : kPanel) AddPiece(m_mainSet, piece, kMenuWhite);
    // The same nine pieces again, dark and moved 8 to the right and 8 down.
    for (const Piece& piece : kPanel) AddPiece(m_mainSet, piece, kShadow, kShadowOffset, -kShadowOffset);
    FadeOff(0);
}

// Both versions of a tab lie at the same place: slot 0 starts at -188, slot 1 at -59. The colour
// also tells them apart, since only the white one gets a plate behind its number.
QGM_OverlaySet* QGM_SaveSlotDisplay::AddTab(QGM_OverlaySet* set, int slot, const _QGM_OverlayInfo& colour) {
    const float x = kLeft + kPiece + kTabStep * float(slot);
    char16_t number[8];
    bkStringSprintf16(number, std::size(number), "%d", slot + 1);
    AddText(set, {x + kTabWidth / 2, kTabTop - kPiece / 2, colour == kMenuWhite ? kLook | QGM_TEXT_PLATE : kLook},
            number);
    for (const Piece& piece : kTab) AddPiece(set, piece, colour, x);
    return set;
}

void QGM_SaveSlotDisplay::AddTexts() {
    const auto add = [this](float x, float y, const _QGM_OverlayInfo& colour = kMenuWhite) {
        return AddText(m_mainSet, {x, y, colour == kMenuWhite ? kLook : 0, colour, 1, 1, kFromLeft});
    };
    const float x = m_tournaments ? kLeft + 40 : -50;  // beside the portrait, which tournaments lack
    // This line and the next nearly coincide, as do the names with the lines for energy and
    // robots. A slot shows either a game or a tournament, so only one of each is filled.
    m_lines[PLACE] = add(x, 80, kMenuRed);
    m_lines[ROUNDS] = add(x, 85, kMenuRed);
    m_lines[DATE] = add(x, m_tournaments ? 57 : 47);
    m_lines[TIME] = add(x, m_tournaments ? 32 : 22);
    m_lines[ENERGY] = add(x, -13);
    m_lines[ROBOTS] = add(x, -38);
    for (int i = 0; i < kEntrants; ++i) {
        constexpr int kRows = kEntrants / 2;
        // Two columns, the first half of the bracket on the left. With eight entrants, number 5
        // would be in row 1 of the right column, at y = -5 - 25 = -30.
        m_names[i] = add(i < kRows ? x : 30, -5 - 25 * float(i % kRows));
    }
    m_lines[EMPTY] = add(0, 0);
    // The helper aligns to the left, but this line stands alone in the middle of the panel.
    m_lines[EMPTY]->RemoveStyle(QGM_STYLE_LEFT);

    for (const auto& [character, file] : {std::pair{0, "lorna_player.tga"}, {1, "halden_player.tga"}})
        m_pictures[character] = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADSAVE, file);
    // Starts without a texture and unseen; ShowGame supplies both picture and opacity.
    m_playerPicture = AddPicture(m_mainSet, nullptr, {-133, 20, 128, 128, kUnseen});
}

void QGM_SaveSlotDisplay::Fade(float target, float seconds, float delay) {
    // The tabs are sets of their own, so they have to be faded along with the panel.
    m_mainSet->AlphaFade(target, seconds, delay);
    for (const auto& tabs : m_tabSets)
        for (QGM_OverlaySet* tab : tabs) tab->AlphaFade(target, seconds, delay);
}

// ---- A slot

int QGM_SaveSlotDisplay::ShowSlot(int slot) {
    // A negative slot asks for the newest save. The slot really shown is returned, so that the
    // caller can go on from it.
    if (slot < 0) slot = FindNewest();
    for (int i = 0; i < kSaveSlots; ++i) {
        // The comparison serves as opacity, 1 or 0, so exactly one version of each tab is visible.
        m_tabSets[i][SELECTED]->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, i == slot);
        m_tabSets[i][BEHIND]->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, i != slot);
    }
    // Games, tournaments and empty slots fill different lines, so everything from the slot before
    // is cleared first.
    for (QGM_StringOverlay* line : m_lines) line->SetString(nullptr);
    for (QGM_StringOverlay* name : m_names) name->SetString(nullptr);
    m_playerPicture->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0);
    // An empty slot can be saved to but not loaded, so the prompt disappears only when loading.
    m_select->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, IsUsed(slot) || !m_loads);
    if (!IsUsed(slot))
        m_lines[EMPTY]->SetString(g_strings->String("STR_LOADSAVE_EMPTYSLOT"));
    else if (m_tournaments)
        ShowTournament(m_record->m_tournaments[slot]);
    else
        ShowGame(m_record->m_slots[slot]);
    return slot;
}

bool QGM_SaveSlotDisplay::IsUsed(int slot) const {
    return m_tournaments ? !m_record->m_tournaments[slot].m_settingUp : !m_record->m_slots[slot].m_empty;
}

int QGM_SaveSlotDisplay::FindNewest() const {
    int newest = -1;
    uint32_t latest = 0;
    for (int slot = 0; slot < kSaveSlots; ++slot) {
        const uint32_t time = SecondsOf(m_tournaments ? m_record->m_tournaments[slot].m_saveTime
                                                      : m_record->m_slots[slot].m_saveTime);
        // The first used slot is taken whatever its time, even 0. On a tie the lower slot stays:
        // with times 0, 500 and 500 in use, slot 1 wins.
        if (!IsUsed(slot) || (newest >= 0 && time <= latest)) continue;
        newest = slot;
        latest = time;
    }
    // With no slot in use this gives slot 0, so the result is a valid index.
    return std::max(newest, 0);
}

// The format may consist of char or char16_t, since texts from the string table are used as
// formats too. The values must match it; a format from the table is tested by TakesOneNumber
// first.
template <class Format, class... T>
void QGM_SaveSlotDisplay::SetLine(Line line, const Format* format, const T&... values) {
    char16_t text[kLongestText + 1];
    bkStringSprintf16(text, std::size(text), format, values...);
    m_lines[line]->SetString(text);
}

void QGM_SaveSlotDisplay::ShowSaved(const _TBClock& time, float playTime) {
    // The year is stored without its century: day 5, month 3, year 4 at 9:07:02 gives "05/03/2004
    // 9:07:02".
    SetLine(DATE, "%.2d/%.2d/20%.2d %d:%.2d:%.2d", time.day, time.month, time.year, time.hour, time.minute,
            time.second);
    SetLine(TIME, "%d %S", int(playTime / 60) + 2, g_strings->String("STR_MINUTES"));
}

void QGM_SaveSlotDisplay::ShowGame(const QGM_GameSlotData& game) {
    // A negative room means that no room is entered, and the district is named instead. Otherwise
    // rooms are numbered through all districts: with ten per level, room 3 of district 2 would be
    // text 23.
    const bool betweenDistricts = game.m_room < 0;
    m_lines[PLACE]->SetString(
        betweenDistricts ? g_strings->String("STR_RESIDENTIAL", game.m_district)
                         : g_strings->String("STR_HALDEN_GARDEN", kRoomsPerLevel * game.m_district + game.m_room));
    ShowSaved(game.m_saveTime, game.m_playTime);
    const QGM_GarageData& garage = game.m_garage;
    // In district 0 the charge is shown as 0, whatever the garage holds.
    SetLine(ENERGY, "%S: %d/%d", g_strings->String("STR_ROBOTCARD_HELP_ENERGY"),
            game.m_district ? garage.m_battery : 0, garage.m_batteryMax);
    SetLine(ROBOTS, "%S: %d/%d", g_strings->String("STR_ROBOTSCOLLECTED"), garage.m_robotCount, kRobots);
    // Any character other than 1 gets the first picture, so the index stays within the two.
    m_playerPicture->SetTexture(m_pictures[game.m_character == 1], 0);
    m_playerPicture->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1);
}

void QGM_SaveSlotDisplay::ShowTournament(const QGM_TournamentData& tournament) {
    const char16_t* rounds = g_strings->String("STR_ROUNDSPLAYED");
    // The text comes from the string table and is used as a format only if it takes exactly one
    // number. Otherwise it is shown as it stands, without the count.
    if (TakesOneNumber(rounds))
        SetLine(ROUNDS, rounds, tournament.m_currentMatch);
    else
        m_lines[ROUNDS]->SetString(rounds);
    ShowSaved(tournament.m_saveTime, tournament.m_playTime);
    for (int i = 0; i < kEntrants; ++i) {
        // The bracket maps a place on the screen to an entrant, so names appear in bracket order.
        const int entrant = tournament.m_bracket[i];
        const auto [r, g, b, a] = tournament.IsPlayerDefeated(entrant) ? kOut : kMenuWhite;
        m_names[i]->SetString(tournament.GetName(entrant));
        // Set for both outcomes, because the overlay may still have the colour of the slot shown
        // before.
        m_names[i]->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
    }
}
