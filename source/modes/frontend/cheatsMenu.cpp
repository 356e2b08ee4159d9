/*
 * Lists the cheats that are unlocked in the save game, a row for each with its name and its
 * buttons, and shows up to four rows at a time. Update first brings the rows up to date, then
 * reads the buttons and shows a cheat that was entered. Rows are made at the height of the first
 * one, and PlaceRows moves and fades them to suit m_currentItem, which here is the topmost row
 * shown and not a chosen item. StartFadeIn lets all cheats be entered and StartFadeOut ends that,
 * so the two calls must stay paired.
 */
#include "cheatsMenu.h"

#include <algorithm>
#include <numbers>

#include "progress/cheats.h"
#include "progress/gameData.h"
#include "sound/sfxManager.h"

namespace {

// Two are never listed.
constexpr const char* g_cheatStrings[kCheats] = {nullptr,
                                                 "STR_CHEAT_SHOWALLCHEATS",
                                                 nullptr,
                                                 "STR_CHEAT_UNLOCKROBOTS_ALL",
                                                 "STR_CHEAT_UNLOCKROBOTS_PLUMBROOKDAY",
                                                 "STR_CHEAT_UNLOCKROBOTS_CONSTRUCTION",
                                                 "STR_CHEAT_UNLOCKROBOTS_PLUMBROOKNIGHT",
                                                 "STR_CHEAT_UNLOCKROBOTS_VOSSABASE",
                                                 "STR_CHEAT_UNLOCKROBOTS_GARNO",
                                                 "STR_CHEAT_UNLOCKROBOTS_BOSSES",
                                                 "STR_CHEAT_INFINITELIVES",
                                                 "STR_CHEAT_CHARGEBATTERY",
                                                 "STR_CHEAT_WIMBOFOOTBALL",
                                                 "STR_CHEAT_UNLOCKMINIGAMES",
                                                 "STR_CHEAT_UNLOCKCHALLENGES",
                                                 "STR_CHEAT_COMPLETEHALDEN",
                                                 "STR_CHEAT_COMPLETELORNA"};

constexpr float kFirstRow = -10, kRowHeight = 50;
constexpr float kEmptyHintHeight = -80, kHelpDistance = 110;
constexpr int kRowsShown = 4, kLastScroll = 3;  // the list can be scrolled until three rows are left
constexpr float kNameX = -220, kComboX = 240, kArrowX = -238;
constexpr float kScrollSeconds = 0.15f, kFadeSeconds = 0.3f;
constexpr float kIgnoreSeconds = 0.6f;

// The string is tested first, so a cheat with a null entry is left out even when it is unlocked,
// and AddText never gets a null name from this table.
bool IsListed(int cheat) { return g_cheatStrings[cheat] && g_gameSave.m_bonus.IsCheatUnlocked(cheat); }

}  // namespace

QGM_FrontEndMenuCheats::QGM_FrontEndMenuCheats(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row)
    : QGM_FrontEndMenu(frontEnd, row),
      m_emptyHint(AddText(m_set, {0, kEmptyHintHeight, QGM_TEXT_INK}, "STR_NOCHEATS")),
      m_help(AddHelpLine(m_set, kHelpDistance, -200, QGM_TEXT_UPPER | QGM_TEXT_SHADOW, "STR_ENTERCHEAT")) {
    // Both arrows are the same picture turned a quarter either way, level with the first place
    // (-10) and the fourth (-160). They begin unseen, and PlaceRows decides when they show.
    const auto addArrow = [this](int row, float turn) {
        auto* arrow = AddPicture(m_set, LoadMenuPicture("miniarrow.tga"),
                                 {kArrowX, kFirstRow - kRowHeight * float(row), 0, 0, kUnseen});
        arrow->SetInfoIdx(QGM_INFO_ROTATION, QGM_Z, turn);
        return arrow;
    };
    constexpr float kQuarter = std::numbers::pi_v<float> / 2;
    m_moreAbove = addArrow(0, kQuarter);
    m_moreBelow = addArrow(kRowsShown - 1, -kQuarter);
}

void QGM_FrontEndMenuCheats::StartFadeIn(int item) {
    QGM_FrontEndMenu::StartFadeIn(item);
    // A cheat entered before the page was opened must not be shown as if it had been entered here.
    g_cheat.m_lastCheat = -1;
    g_cheat.AllowAllCheats(1);
    // Asks for new rows even if their number is the same, since a cheat may no longer count as new
    // and then needs the other colour.
    m_listChanged = true;
}

// The front end's destructor also calls this for the page that is shown, so the cheats don't stay
// allowed after the menu is gone.
void QGM_FrontEndMenuCheats::StartFadeOut() {
    QGM_FrontEndMenu::StartFadeOut();
    g_cheat.AllowAllCheats(0);
    g_gameSave.m_bonus.IveSeenTheNewCheatsNowThanks();
}

// ---- The list

void QGM_FrontEndMenuCheats::SetStrings() {
    int count = 0;
    for (int cheat = 0; cheat < kCheats; ++cheat) count += IsListed(cheat);
    // Runs in each frame, so it leaves early unless the page was just opened or the number of
    // listed cheats has changed.
    if (!m_listChanged && count == int(m_cheats.size())) return;
    m_listChanged = false;
    // A row holds bare pointers: clearing the vector alone would leave the old texts alive.
    for (const Row& row : m_cheats) {
        delete row.name;
        delete row.combo;
    }
    m_cheats.clear();
    for (int cheat = 0; cheat < kCheats; ++cheat) {
        if (!IsListed(cheat)) continue;
        const bool isNew = g_gameSave.m_bonus.IsCheatNew(cheat);
        const std::string buttons = g_cheat.GetComboString(cheat);
        // Widens each char to one UTF-16 unit, which holds for plain ASCII. The buttons are passed
        // as finished text, the cheat's name as the name of a string.
        const std::u16string combo(buttons.begin(), buttons.end());
        const QGM_TextRow newName = {kNameX, kFirstRow, QGM_TEXT_SHADOW, kMenuWhite, 1, 1, kFromLeft};
        const QGM_TextRow oldName = {kNameX, kFirstRow, 0, kMenuRed, 1, 1, kFromLeft};
        m_cheats.push_back({cheat, AddText(m_set, isNew ? newName : oldName, g_cheatStrings[cheat]),
                            AddText(m_set, {kComboX, kFirstRow, 0, kUntinted, 1, 1, kFromRight}, combo.c_str())});
    }
    // The bool serves as the alpha, 0 or 1. With no cheats the hint appears, the left half of the
    // help goes and the right half moves to the middle.
    m_emptyHint->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, m_cheats.empty());
    m_help.left->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, !m_cheats.empty());
    m_help.right->SetInfoIdx(QGM_INFO_POSITION, QGM_X, m_cheats.empty() ? 0 : kHelpDistance);
    m_currentItem = 0;
    // No glide here: the new texts all lie on the first row and would be seen sliding apart.
    PlaceRows(0, 0);
}

// The old item isn't needed, because every row is placed anew.
void QGM_FrontEndMenuCheats::SelectItem(int firstShown, int) {
    m_currentItem = firstShown;
    PlaceRows(kScrollSeconds, kFadeSeconds);
}

void QGM_FrontEndMenuCheats::PlaceRows(float scrollSeconds, float fadeSeconds) {
    const int count = int(m_cheats.size());
    SetAlpha(m_moreAbove, m_currentItem > 0, fadeSeconds);
    SetAlpha(m_moreBelow, m_currentItem + kRowsShown < count, fadeSeconds);
    for (int i = 0; i < count; ++i) {
        const int place = i - m_currentItem;
        // With m_currentItem at 2, row 2 has place 0 at height -10, row 5 has place 3 at -160, and
        // row 1 has place -1 at 40 and is faded out.
        const float y = kFirstRow - kRowHeight * float(place), alpha = place >= 0 && place < kRowsShown;
        const auto& [cheat, name, combo] = m_cheats[i];
        for (QGM_Overlay* text : {name, combo}) {
            text->AlterToIdx(QGM_INFO_POSITION, QGM_Y, y, scrollSeconds, 0, 0, QGM_TASK_EASEINOUT);
            SetAlpha(text, alpha, fadeSeconds);
        }
    }
}

void QGM_FrontEndMenuCheats::ScrollTo(int row) {
    // Ten cheats give 7, which shows rows 7 to 9 and leaves the fourth place empty. With three or
    // fewer it is 0 and the list stays put.
    const int last = std::max(int(m_cheats.size()) - kLastScroll, 0);
    const int scroll = std::clamp(row, 0, last);
    // At either end the clamped value is the present one, so a further press doesn't begin the
    // glides again.
    if (scroll != m_currentItem) SelectItem(scroll, m_currentItem);
}

// ---- Input

QGM_EMenuPage QGM_FrontEndMenuCheats::Update() {
    // Comes before the input, so that the scroll limit and the search in ShowEntered use the
    // present rows.
    SetStrings();
    if (IsPressed(QGM_BUTTON_B)) {
        PlayPresetSfx(QGM_SFX_BACK);
        return m_row.back;
    }
    if (g_cheat.IsComboPressed()) PlayPresetSfx(QGM_SFX_SELECT);
    // Taking the cheat and putting back -1 in one step shows each entry once and not in every
    // frame that follows.
    if (g_cheat.m_lastCheat >= 0) ShowEntered(std::exchange(g_cheat.m_lastCheat, -1));
    if (IsPressed(QGM_BUTTON_UP)) ScrollTo(m_currentItem - 1);
    if (IsPressed(QGM_BUTTON_DOWN)) ScrollTo(m_currentItem + 1);
    return QGM_PAGE_NONE;
}

void QGM_FrontEndMenuCheats::ShowEntered(int cheat) {
    const auto row = std::ranges::find(m_cheats, cheat, &Row::cheat);
    if (row == m_cheats.end()) return;
    // One row less puts the cheat in the second place, with its neighbour above it: row 5 scrolls
    // to 4. Row 0 asks for -1, which ScrollTo clamps to 0.
    ScrollTo(int(row - m_cheats.begin()) - 1);
    const bool isNew = g_gameSave.m_bonus.IsCheatNew(cheat);
    const auto [r, g, b, a] = isNew ? kMenuWhite : kMenuRed;
    // Flashes in opaque blue and fades back to the colour that SetStrings gave the row.
    row->name->SetInfo(QGM_INFO_COLOUR, 0, 0, 1, 1);
    row->name->AlterTo(QGM_INFO_COLOUR, r, g, b, a, isNew ? 1 : 0.6f);
    // For 0.6 seconds presses of up and down are ignored, so that they don't scroll the row away
    // as soon as it is shown.
    for (const QGM_EButton button : {QGM_BUTTON_UP, QGM_BUTTON_DOWN})
        g_controller[0].IgnoreButton(button, kIgnoreSeconds);
}
