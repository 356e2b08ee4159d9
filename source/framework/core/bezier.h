// A path from a start to an end by two control points. A place on it is given by t from 0 to 1. Points are four
// floats.
#pragma once

#include "core/gameObject.h"

class QGM_BezierController : public QGM_Object {
  public:
    void SetPoints(const float* start, const float* control1, const float* control2, const float* end);
    void SetStart(const float* point) { SetPoint(0, point); }
    void SetControl1(const float* point) { SetPoint(1, point); }
    void SetControl2(const float* point) { SetPoint(2, point); }
    void SetEnd(const float* point) { SetPoint(3, point); }

    void FindPoint(float t, float* out) const;        // on the curve that bends towards the control points
    void FindPointFitted(float t, float* out) const;  // on a flat curve; the control points give its directions
    // Along straight lines from point to point. A line takes the share of t that its squared length has in the sum.
    // Beyond 1 out stays as it is.
    void FindPointStraight(float t, float* out) const;

    static float Evaluate(float p0, float p1, float p2, float p3, float t);

  private:
    void SetPoint(int index, const float* point);
    void RecalculateLengths();

    float m_points[4][4] = {};
    float m_weights[3] = {};  // of the straight lines
};
