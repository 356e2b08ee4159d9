// Points and lines: turning sense, distances, closest points.
#pragma once

struct _TBCollisionLine {
    float start[4] = {}, end[4] = {};
};

struct _TBCollisionLine2D {
    float start[2] = {}, end[2] = {};
};

// 1 clockwise with y up, -1 counter-clockwise. On one line: -1 with p0 between the others, 1 with p1 between them,
// else 0.
int bmGeomWindingOrder2D(const float* p0, const float* p1, const float* p2);

// Return the distance; nearest receives the nearest point, whose w is written only where that is an end of the
// line.
float bmGeomDistanceFromLine2D(const _TBCollisionLine2D* line, const float* point, float* nearest);
float bmGeomDistanceFromLine(const _TBCollisionLine* line, const float* point, float* nearest);
float bmGeomDistanceFromInfiniteLine(const _TBCollisionLine* line, const float* point, float* nearest);

// Where two infinite lines come closest: a at a.start + ta * (a.end - a.start), b likewise. 0 for parallel lines.
int bmGeomIntersectLines(const _TBCollisionLine* a, const _TBCollisionLine* b, float* ta, float* tb);

// Where w's projection falls on v, in units of v; v must not be zero.
float bmGeomLengthAlongVector(const float* v, const float* w);
