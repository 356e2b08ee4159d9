/*
 * Draws flat colours and pictures in screen space, with states that are held by local objects
 * until the end of each Draw. The flash runs on its own clock, which Update advances and Draw
 * turns into a blend of two of its three colours. The overlay keeps no clock: each Draw works out
 * centre and size afresh from the parameters and the current place, and draws nothing without a
 * place.
 */
#include "effects/fxScreen.h"

#include "bDisplay/texture.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

// ---- SCREENFLASH

QGM_FxScreenFlash::QGM_FxScreenFlash(QGM_FxStart& start) : QGM_FxInstance(start, QGM_FX_SHUTSDOWN) {
    m_lifetime = 0;
}

int QGM_FxScreenFlash::Update(float seconds) {
    const float duration = Number(4) + Number(9);
    // Stops at the full duration, so that the blend in Draw can't run past the last colour. With
    // both times at 0 the flash dies in its first update.
    m_elapsed = std::min(m_elapsed + seconds, duration);
    if (m_elapsed >= duration) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxScreenFlash::Draw() {
    const float fadeIn = Number(4), fadeOut = Number(9);
    // The colours start at parameters 0, 5 and 10, with the two times between them at 4 and 9.
    // With times of 0.5 and 1, an elapsed 0.75 is late and gives t = 0.25 from the second colour
    // to the third. A fade-in of 0 is late at once, so it never divides.
    const bool isLate = m_elapsed >= fadeIn;
    const int from = isLate ? 5 : 0, to = isLate ? 10 : 5;
    const float t = !isLate ? m_elapsed / fadeIn : fadeOut > 0 ? (m_elapsed - fadeIn) / fadeOut : 1;
    float colour[4];
    for (int i = 0; i < 4; ++i) colour[i] = std::lerp(Number(from + i), Number(to + i), t);

    const QGM_FxScreenStates states(1);
    const QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawWholeScreen(0, MakeColour(colour[0], colour[1], colour[2], colour[3]));
}

// ---- SCREENOVERLAY

void QGM_FxScreenOverlay::Draw() {
    const QGM_Place* const place = Place();
    if (!place) return;
    const float halfScreenX = float(g_displaySettings.m_width) / 2;
    const float halfScreenY = float(g_displaySettings.m_height) / 2;
    // Positions count from the middle of the screen, where -1 and 1 are the edges. Sizes are in
    // pixels.
    float x = Number(5) * halfScreenX, y = Number(6) * halfScreenY;
    if (Integer(9)) {
        float point[4];
        bdProjectVertices(point, place->position, 1);
        if (point[3] <= 0) return;  // behind the viewer
        x = point[0], y = point[1];
    }
    float halfWidth = Number(7) / 2, halfHeight = Number(8) / 2;
    // Filling an axis also centres it. The alignment below then changes nothing there, as both of
    // its limits come out as 0.
    if (Integer(3)) x = 0, halfWidth = halfScreenX;
    if (Integer(4)) y = 0, halfHeight = halfScreenY;
    const auto align = [](int side, float least, float most, float otherwise) {
        return side == 1 ? least : side == 2 ? most : otherwise;
    };
    // Puts an edge of the picture on the edge of the screen: at 640 wide with a half width of 50,
    // side 1 gives -270 and side 2 gives 270.
    x = align(Integer(1), halfWidth - halfScreenX, halfScreenX - halfWidth, x);
    y = align(Integer(2), halfHeight - halfScreenY, halfScreenY - halfHeight, y);
    // Comes after the alignment, so the picture grows about its centre. One scale for both sides
    // keeps its proportions.
    if (Integer(10)) halfWidth *= place->scale[0], halfHeight *= place->scale[0];

    // It turns about its own centre and stays flat.
    float matrix[4][4];
    bmMatTransOr(matrix, x, y, 0, Integer(11) ? place->orientation : bIdentityMatrix);
    // Drops the depth that a tilt would bring. What is left of it is the narrowing: 60 degrees
    // about y halves the width.
    for (float(&row)[4] : matrix) row[2] = 0;
    const QGM_FxScreenStates states(1);
    const QGM_RenderStates placed({{BRENDERSTATE_OBJECTMATRIX, 1}});
    const QGM_ScreenSpace space;
    bdSetObjectMatrix(matrix);
    bdSetTexture(0, m_texture);
    DrawScreenQuad(-halfWidth, halfHeight, halfWidth, -halfHeight, 0, Colour(12, Number(15)));
}
