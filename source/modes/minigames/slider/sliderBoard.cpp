/*
 * Keeps the state of the sliding puzzle: the cursor steps about the cells, Slide shifts a line of
 * tiles into the gap, and the stack hands back the opposite of each move, the latest first.
 */
#include "sliderBoard.h"

#include <utility>

#include "bKernel/log.h"

static constexpr int Sign(int value) { return (value > 0) - (value < 0); }

bool QGM_SliderBoard::CanMove(int move) const {
    const int x = cursor % kSliderSide, y = cursor / kSliderSide;
    switch (move) {
        case QGM_SLIDE_UP: return y > 0;
        case QGM_SLIDE_DOWN: return y < kSliderSide - 1;
        case QGM_SLIDE_LEFT: return x > 0;
        case QGM_SLIDE_RIGHT: return x < kSliderSide - 1;
        default: return false;
    }
}

void QGM_SliderBoard::MoveCursor(int move) {
    // In the order of QGM_ESliderMove. CanMove refuses QGM_SLIDE_NONE, which would be an index of
    // -1.
    constexpr int kSteps[] = {-kSliderSide, kSliderSide, -1, 1};
    if (CanMove(move)) cursor += kSteps[move];
}

bool QGM_SliderBoard::Slide(int glideSteps) {
    const int x = cursor % kSliderSide - gap % kSliderSide, y = cursor / kSliderSide - gap / kSliderSide;
    // Exactly one of the two must be 0: both mean that the cursor is on the gap, neither that it
    // is out of line.
    if ((x == 0) == (y == 0)) return false;
    // With the gap at 8 and the cursor at 6, x is -2 and the step -1: the tiles of cells 7 and 6
    // each move one to the right, and the gap ends at 6.
    for (const int step = Sign(x) + kSliderSide * Sign(y); gap != cursor; gap += step)
        std::swap(tiles[gap], tiles[gap + step]);
    glide = glideSteps;
    return true;
}

void QGM_MoveStack::PushMove(int move) {
    if (bkAssert(!IsFull())) m_moves[m_count++] = move;
}

int QGM_MoveStack::PopMove() { return m_count ? ReverseMove(m_moves[--m_count]) : QGM_SLIDE_NONE; }
