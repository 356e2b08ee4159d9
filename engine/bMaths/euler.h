// The angles from which the matrix builder of the same name makes the rotation m: x, y, z in this order, any may be
// NULL. m must not be scaled.
// 0 when the middle angle is -pi/2: then only a combination of the others is determined, and the last-named is 0.
#pragma once

int bmMatFactorXYZ(const float (*m)[4], float* x, float* y, float* z);
int bmMatFactorXZY(const float (*m)[4], float* x, float* y, float* z);
int bmMatFactorYXZ(const float (*m)[4], float* x, float* y, float* z);
int bmMatFactorYZX(const float (*m)[4], float* x, float* y, float* z);
int bmMatFactorZXY(const float (*m)[4], float* x, float* y, float* z);
int bmMatFactorZYX(const float (*m)[4], float* x, float* y, float* z);
