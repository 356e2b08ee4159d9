/*
 * Draws a band along the way that the place has taken. While the effect runs, Update records
 * positions, newest first; in shutdown it records no more and shortens the ribbon until the effect
 * dies. Draw walks back from the newest point and gives each its width and colour.
 */
#include "effects/fxRibbon.h"

#include "bDisplay/streak.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

constexpr size_t kMostPoints = 128;

QGM_FxRibbon::QGM_FxRibbon(QGM_FxStart& start)
    : QGM_FxInstance(start, QGM_FX_SHUTSDOWN), m_texture(Name(0)), m_length(Number(2) * kFxUnit) {
    // Record inserts before it trims, so the one extra element keeps the vector from reallocating.
    m_points.reserve(kMostPoints + 1);
}

void QGM_FxRibbon::Restart() {
    QGM_FxInstance::Restart();
    m_length = Number(2) * kFxUnit;
}

int QGM_FxRibbon::Update(float seconds) {
    if (m_state == QGM_FXSTATE_SHUTDOWN) {
        // The ribbon loses one kFxUnit a second, so a Number(2) of 3 takes 3 seconds to vanish.
        // Restart has to set the length again for that reason.
        m_length -= kFxUnit * seconds;
        if (m_length <= 0) m_state = QGM_FXSTATE_DEATH;
    } else if (const QGM_Place* place = Place()) {
        Record(place->position);
    }
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxRibbon::Record(const float* position) {
    const float spacing = Number(1) * kFxUnit;
    const float way = m_points.empty() ? 0 : bmVectorSquaredDistance(position, m_points[0].position);
    // Both sides are squared: with a spacing of 10, a move of 9 gives 81, less than 100, and isn't
    // recorded.
    if (!m_points.empty() && way < spacing * spacing) return;
    m_points.insert(m_points.begin(), {{position[0], position[1], position[2], 1}, way});
    if (m_points.size() > kMostPoints) m_points.pop_back();
}

void QGM_FxRibbon::Draw() {
    const float whole = m_length * m_length;
    float points[kMostPoints][4], widths[kMostPoints], way = 0;
    int colours[kMostPoints][4], count = 0;
    // Each point needs an older one behind it, so 128 recorded points fill at most 127 entries of
    // the arrays.
    for (size_t i = 0; i + 1 < m_points.size() && way < whole; ++i) {
        const Point &point = m_points[i], &before = m_points[i + 1];
        way += point.squaredWay;
        const float beyond = way < whole ? 0 : (way - whole) / point.squaredWay;
        bmVectorLerp4(points[count], point.position, before.position, way < whole ? 0 : 1 - beyond);

        const float t = std::min(way / whole, 1.f);
        // Takes three numbers that lie a step apart: the width uses 3, 4 and 5, red uses 6, 10 and
        // 14.
        const auto curve = [&](int parameter, int step) {
            return fxCurve(Number(parameter), Number(parameter + step), Number(parameter + 2 * step), t);
        };
        widths[count] = curve(3, 1) * kFxUnit;
        const auto [r, g, b, a] = MakeColour(curve(6, 4), curve(7, 4), curve(8, 4), curve(9, 4));
        std::copy_n(std::begin({int(r), int(g), int(b), int(a)}), 4, colours[count++]);
    }
    // Nothing shows until at least four points are recorded.
    if (count < 3) return;

    _TBPrimVertex2D strip[6 * kMostPoints + 2];
    const int filled = bdDrawMultiStreakClipped(count, points[0], widths, widths, colours[0], strip, 0);
    const QGM_FxBlending blending(BBLEND_ADD);
    bdSetTexture(0, m_texture);
    bdPushProjectionMode(BPROJECTION_SPRITE);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, filled);
    bdPopProjectionMode();
}
