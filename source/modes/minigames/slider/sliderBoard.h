// A picture of nine tiles, one of which is missing. A cursor goes over it, and every tile between cursor and gap
// can be slid one cell towards the gap.
#pragma once

#include <array>

enum QGM_ESliderMove { QGM_SLIDE_NONE = -1, QGM_SLIDE_UP, QGM_SLIDE_DOWN, QGM_SLIDE_LEFT, QGM_SLIDE_RIGHT };

constexpr int ReverseMove(int move) { return move == QGM_SLIDE_NONE ? move : move ^ 1; }

constexpr int kSliderSide = 3, kSliderCells = kSliderSide * kSliderSide;  // a cell is y * 3 + x
constexpr int kSliderGlideSteps = 12;                                     // for a tile in play

struct QGM_SliderBoard {
    static constexpr int kGap = kSliderCells - 1;  // the piece that is missing

    std::array<int, kSliderCells> tiles = {0, 1, 2, 3, 4, 5, 6, 7, kGap};  // the piece in each cell
    int gap = kGap;                                                        // its cell
    int cursor = kGap;
    int glide = 0;  // steps left until the tiles lie still

    bool CanMove(int move) const;
    void MoveCursor(int move);   // stays on the board
    bool Slide(int glideSteps);  // false when the cursor isn't in line with the gap
    bool IsSolved() const { return tiles == QGM_SliderBoard{}.tiles; }
};

// What a computer did, to be undone in the reverse order.
class QGM_MoveStack {
  public:
    void ClearStack() { m_count = 0; }
    void PushMove(int move);
    int PopMove();  // returns what undoes it
    bool IsFull() const { return m_count == int(m_moves.size()); }

  private:
    std::array<int, 59> m_moves = {};
    int m_count = 0;
};
