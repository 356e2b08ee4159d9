/*
 * Starts bubbles at random points of a square about the origin, and draws them under the current
 * matrix of the place, so that those already risen follow it.
 */
#include "effects/fxSmoke.h"

#include <algorithm>

#include "bMaths/matrix.h"
#include "effects/fxValues.h"

int QGM_FxBubbleSpriteSystem::FindSource(float* point, float (*orientation)[4]) {
    if (!Place()) return 0;
    // A side of 2 gives -250 to 250.
    const float halfSide = Number(25) * kFxUnit / 2;
    point[0] = fxRandomSigned() * halfSide;
    point[2] = fxRandomSigned() * halfSide;
    std::copy_n(&bIdentityMatrix[0][0], 16, &orientation[0][0]);
    return 1;
}

void QGM_FxBubbleSpriteSystem::Draw() {
    if (const QGM_Place* place = Place()) SetObjectMatrix(place->matrix);
    QGM_BurstEmitter::Draw();
}
