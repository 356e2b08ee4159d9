/*
 * Edits a name on a grid of eight by five cells, working on a copy of its own. Update turns the
 * direction buttons into cursor moves, and A and B into NextChar and PrevChar, which keep the
 * copy, its length and the letters on screen in step. The caller's characters are written only
 * from the arrow cell, through a pointer kept since construction, so that buffer must outlive the
 * state.
 */
#include "nameEntryGameState.h"

#include <algorithm>

#include "core/controller.h"
#include "effects/fxManager.h"
#include "monitor.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

// Cell i types character i, so this order is also the order on the grid: 'I', at index 8, begins
// the second row. Each of the 39 cells before the arrow needs a character here.
constexpr char g_validNameCharacters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ.!?0123456789 ";

constexpr char kFreePlace = '_';

constexpr float kStep = 32;  // from cell to cell
constexpr float kLetterScale = 1.3f, kChosenLetterScale = 1.6f, kChosenArrowScale = 1.2f;
constexpr float kFaintest = 0.4f, kPulseSeconds = 0.3f;  // of the chosen cell

constexpr float kNameY = 170, kNameStep = 25, kNameScale = 1.4f;
constexpr float kClearedScale = 1.3f, kClearSeconds = 0.5f;

QGM_StringOverlay* AddLetter(QGM_OverlaySet* set, float x, float y, float scale) {
    return AddText(set, {x, y, 0, kUntinted, scale, scale});
}

void SetLetter(QGM_StringOverlay* overlay, char letter) {
    const char16_t text[] = {char16_t(letter), 0};
    overlay->SetString(text);
}

}  // namespace

// ---- Building

QGM_NameEntryGameState::QGM_NameEntryGameState(char* name, const char* stateName)
    : QGM_ResourceGameState(stateName), m_callersName(name) {
    // Six characters are read whatever the name's length, so the caller's buffer must hold that
    // many.
    std::copy_n(name, kLongest, m_name.begin());
    // Blanks and zeros at the end don't count: "AB" and four blanks give a length of 2. A blank
    // between letters stays.
    m_length = kLongest;
    while (m_length > 0 && (m_name[m_length - 1] == ' ' || m_name[m_length - 1] == 0)) --m_length;

    auto* set = AddSet(*m_overlayManager, "Name Entry");
    CreateName(set);
    CreateGrid(set);
    const QGM_HelpLine help = AddHelpLine(set, 80, -176, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW, "STR_SELECT");
    m_backLabel = help.right;
    ShowBackLabel();
    AddMonitor(set);
    // Needs the finished grid. The cursor starts on the arrow, so A pressed at once accepts the
    // name as it came.
    ChooseCell(kArrow);
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
}

void QGM_NameEntryGameState::CreateName(QGM_OverlaySet* set) {
    for (int i = 0; i < kLongest; ++i) {
        m_places[i] = AddLetter(set, kNameStep * (float(i) - 2.5f), kNameY, kNameScale);
        SetLetter(m_places[i], i < m_length ? m_name[i] : kFreePlace);
    }
}

void QGM_NameEntryGameState::CreateGrid(QGM_OverlaySet* set) {
    // Centres the cells on x = 0: the columns run from -112 to 112, the rows from 48 down to -80.
    const auto x = [](int cell) { return kStep * (float(cell % kColumns) - 3.5f); };
    const auto y = [](int cell) { return kStep * (1.5f - float(cell / kColumns)); };
    for (int i = 0; i < kArrow; ++i) {
        QGM_StringOverlay* letter = AddLetter(set, x(i), y(i), kLetterScale);
        SetLetter(letter, g_validNameCharacters[i]);
        m_cells[i] = letter;
    }
    auto* arrow = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, "enterarrow.bmp");
    m_cells[kArrow] = AddPicture(set, arrow, {x(kArrow), y(kArrow), kStep, kStep});
}

int QGM_NameEntryGameState::Activate() {
    QGM_ResourceGameState::Activate();
    g_packageManager->SetPackagePriority(kMonitorPackage, QGM_PRIORITY_NEEDED);
    EnablePause(0);
    return 1;
}

// ---- The grid

void QGM_NameEntryGameState::Update() {
    QGM_ResourceGameState::Update();
    const int x = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT);
    const int y = IsPressed(QGM_BUTTON_DOWN) - IsPressed(QGM_BUTTON_UP);
    if (x || y) MoveCursor(x, y);
    if (IsPressed(QGM_BUTTON_A))
        NextChar();
    else if (IsPressed(QGM_BUTTON_B))
        PrevChar();
}

// Each edge leads to the opposite one.
void QGM_NameEntryGameState::MoveCursor(int x, int y) {
    // Adding the count first keeps the remainder from going negative: left of column 0 is (0 - 1 +
    // 8) % 8 = 7.
    const int column = (m_cell % kColumns + x + kColumns) % kColumns;
    const int row = (m_cell / kColumns + y + kRows) % kRows;
    ChooseCell(column + kColumns * row);
}

void QGM_NameEntryGameState::ChooseCell(int cell) {
    PlayPresetSfx(QGM_SFX_MOVE);
    const auto restingScale = [](int c) { return c == kArrow ? 1 : kLetterScale; };
    // The old cell is put to rest before the new one swells, since both may be the same, as in the
    // constructor. Its colour is set back too, because the pulse can leave it faint.
    const float resting = restingScale(m_cell);
    m_cells[m_cell]->SetInfo(QGM_INFO_SCALE, resting, resting, 0, 0);
    m_cells[m_cell]->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    m_cell = cell;
    Swell(m_cells[cell], cell == kArrow ? kChosenArrowScale : kChosenLetterScale, restingScale(cell));
    m_cells[cell]->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, kFaintest, kPulseSeconds, 0, 0,
                              QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
}

// ---- The name

void QGM_NameEntryGameState::NextChar() {
    PlayPresetSfx(QGM_SFX_SELECT);
    if (m_cell == kArrow) {
        // All six characters go back, with whatever fills up a shorter name. An empty name closes
        // the screen and leaves the caller's as it was.
        if (m_length > 0) std::ranges::copy(m_name, m_callersName);
        return RequestShutdown();
    }
    // A full name takes no more letters, which also keeps the index within both arrays.
    if (m_length == kLongest) return;
    m_name[m_length] = g_validNameCharacters[m_cell];
    SetLetter(m_places[m_length], m_name[m_length]);
    // PrevChar gives an erased place a smaller scale, so a letter typed there again needs its full
    // size back.
    m_places[m_length]->SetInfo(QGM_INFO_SCALE, kNameScale, kNameScale, 0, 0);
    ++m_length;
    ShowBackLabel();
    // After the sixth letter only accepting or erasing makes sense, so the next A lands on the
    // arrow.
    if (m_length == kLongest) ChooseCell(kArrow);
}

void QGM_NameEntryGameState::PrevChar() {
    PlayPresetSfx(QGM_SFX_BACK);
    if (m_length == 0) return RequestShutdown();
    --m_length;
    // Zeroed so that an accepted shorter name doesn't carry the erased letter along.
    m_name[m_length] = 0;
    SetLetter(m_places[m_length], kFreePlace);
    Rest(m_places[m_length], kClearedScale, kClearSeconds);
    ShowBackLabel();
}

// The button leaves an empty name.
void QGM_NameEntryGameState::ShowBackLabel() {
    m_backLabel->SetString(g_strings->String(m_length ? "STR_DESELECT" : "STR_CANCEL"));
}
