// A player types a name of up to six letters on a grid. The caller's six characters change only when a name is
// accepted; what it is shorter is filled up with blanks or zeros.
#pragma once

#include <array>

#include "states/resourceGameState.h"

class QGM_Overlay;
class QGM_OverlaySet;
class QGM_StringOverlay;

class QGM_NameEntryGameState : public QGM_ResourceGameState {
  public:
    QGM_NameEntryGameState(char* name, const char* stateName);

    int Activate() override;
    void Update() override;

  private:
    static constexpr int kColumns = 8, kRows = 5, kCells = kColumns * kRows;
    static constexpr int kArrow = kCells - 1;  // accepts the name
    static constexpr int kLongest = 6;

    void CreateName(QGM_OverlaySet* set);
    void CreateGrid(QGM_OverlaySet* set);

    void MoveCursor(int x, int y);
    void ChooseCell(int cell);
    void NextChar();
    void PrevChar();
    void ShowBackLabel();

    char* const m_callersName;
    std::array<char, kLongest> m_name;
    int m_length;
    int m_cell = kArrow;
    std::array<QGM_Overlay*, kCells> m_cells;
    std::array<QGM_StringOverlay*, kLongest> m_places;
    QGM_StringOverlay* m_backLabel;
};
