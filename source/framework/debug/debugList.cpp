/*
 * Lets the first pad move through rows and change their values, with Update acting on the chosen
 * row and Draw asking each row for its text anew. The list must hold at least one row, since both
 * index the chosen one unchecked.
 */
#include "debug/debugList.h"

#include "bDisplay/texture.h"
#include "core/controller.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "debug/debugDisplay.h"

namespace {

constexpr float kRowHeight = 32, kBarHeight = 16;
constexpr QGM_Colour kGrey = {120, 120, 120};

int Direction(bool (*isDown)(int button, int pad)) {
    return isDown(QGM_BUTTON_RIGHT, 0) ? 1 : isDown(QGM_BUTTON_LEFT, 0) ? -1 : 0;
}

}  // namespace

void QGM_DebugList::Update() {
    const QGM_DebugRow& row = m_rows[size_t(m_row)];
    const int direction = Direction(row.repeats ? IsHeld : IsPressed);
    // Runs before the row changes, so a press of right and down together alters the row left
    // behind.
    if (direction && row.step) row.step(direction);
    const int count = int(m_rows.size());
    // From row 0 of 5, up gives (-1 + 5) % 5 = 4, the last row.
    if (IsPressed(QGM_BUTTON_UP)) m_row = Wrapped(m_row - 1, count);
    if (IsPressed(QGM_BUTTON_DOWN)) m_row = Wrapped(m_row + 1, count);
}

void QGM_DebugList::Draw() const {
    // The bar goes down first so that the text is printed over it.
    const float y = m_y - kRowHeight * float(m_row);
    {
        const QGM_ScreenSpace space;
        const QGM_RenderStates states({{BRENDERSTATE_DEPTHWRITE, 0}});
        bdSetTexture(0, nullptr);
        DrawScreenQuad(m_x, y, m_x + m_width, y - kBarHeight, 0, m_rows[size_t(m_row)].bar);
    }
    float rowY = m_y;
    for (const QGM_DebugRow& row : m_rows) {
        Print(m_x, rowY, kGrey, "%s", row.text().c_str());
        rowY -= kRowHeight;
    }
}
