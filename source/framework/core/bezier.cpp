/*
 * Keeps the four points of a path and works out places on it in three ways. SetPoints and SetPoint
 * end by renewing the weights, which FindPointStraight needs; the two curves are computed from the
 * points alone.
 */
#include "core/bezier.h"

#include <algorithm>

#include "bMaths/vector.h"

namespace {

constexpr float kTangent = 0.1f;

}  // namespace

void QGM_BezierController::SetPoints(const float* start, const float* control1, const float* control2,
                                     const float* end) {
    const float* points[] = {start, control1, control2, end};
    for (int i = 0; i < 4; ++i) {
        std::copy_n(points[i], 3, m_points[i]);
        m_points[i][3] = 1;
    }
    RecalculateLengths();
}

void QGM_BezierController::SetPoint(int index, const float* point) {
    std::copy_n(point, 4, m_points[index]);
    RecalculateLengths();
}

void QGM_BezierController::RecalculateLengths() {
    float sum = 0;
    // Lines with lengths of 1, 2 and 1 give 1, 4 and 1 here, and after the division 1/6, 2/3 and
    // 1/6.
    for (int i = 0; i < 3; ++i) sum += m_weights[i] = bmVectorSquaredDistance(m_points[i], m_points[i + 1]);
    // When all points coincide the weights stay 0 instead of being divided by 0.
    if (sum == 0) return;
    for (float& weight : m_weights) weight /= sum;
}

float QGM_BezierController::Evaluate(float p0, float p1, float p2, float p3, float t) {
    const float s = 1 - t;
    return s * s * s * p0 + 3 * t * s * s * p1 + 3 * t * t * s * p2 + t * t * t * p3;
}

void QGM_BezierController::FindPoint(float t, float* out) const {
    if (t <= 0 || t >= 1) {
        std::copy_n(m_points[t <= 0 ? 0 : 3], 4, out);
        return;
    }
    for (int i = 0; i < 3; ++i)
        out[i] = Evaluate(m_points[0][i], m_points[1][i], m_points[2][i], m_points[3][i], t);
    out[3] = 1;
}

void QGM_BezierController::FindPointFitted(float t, float* out) const {
    for (int i = 0; i < 3; ++i) {
        const float start = m_points[0][i], end = m_points[3][i];
        // From 0 to 10 with the first control point at 4, the first inner value is 0 + 0.1 * (10 -
        // 4) = 0.6.
        out[i] = Evaluate(start, start + kTangent * (end - m_points[1][i]),
                          end + kTangent * (start - m_points[2][i]), end, t);
    }
    out[3] = 1;
}

void QGM_BezierController::FindPointStraight(float t, float* out) const {
    if (t > 1) return;
    int line = 0;
    // With weights of 1/6, 2/3 and 1/6, a t of 0.5 leaves 1/3 for the second line, which is
    // halfway along it.
    for (; line < 2 && t > m_weights[line]; ++line) t -= m_weights[line];
    const float fraction = m_weights[line] > 0 ? t / m_weights[line] : 0;
    bmVectorLerp(out, m_points[line], m_points[line + 1], fraction);
    out[3] = 1;
}
