// Small helpers of the game. Angles are radians.
#pragma once

#include <cstdint>

#include "bKernel/crc.h"

struct _TBActorNodeInstance;
struct _TBTexture;

float utilAabs(float angle);                                  // into 0 to 2 pi; 0 for angles beyond 100
float utilFindShortestAngleSigned(float a, float b);          // the turn from b to a
float utilSlerpWrap(float a, float b, float t, float range);  // from a to b the short way round
float utilAngleSlerp(float a, float b, float t);
float utilGetYDirectionFromAngles(float a, float b);  // the sign of the shorter turn from b to a
float utilGetAngleAroundYFromVector(const float* v);
float utilGetAngleAroundXFromVector(const float* v);
float utilGetAngleAroundYFrom2Vectors(const float* a, const float* b);  // the heading from a to b
float utilGetAngleAroundYFromQuat(const float* q);
void utilDirectionToMatrix(float (*matrix)[4], const float* direction, float roll);

const char* utilStripFilepath(const char* path);  // what follows the last backslash
const char* utilFindChar(const char* text, char character);
char* utilGetNextParam(char* text);  // ends the text at its first blank and returns what follows; NULL without one
const char* utilTakeWord(char*& text);  // takes the next word off a text; "" at its end, which is NULL
float utilTakeNumber(char*& text, float fallback);
char16_t* utilStringUpper16(char16_t* text);  // Latin letters, in place
char16_t* utilStringLower16(char16_t* text);

// Visits a ring of nodes and all below it, each node before its children.
void utilTraverseNodes(_TBActorNodeInstance* node, void (*visit)(_TBActorNodeInstance*, int depth, void* context),
                       void* context, int depth);

void utilCrossOneVec(float* out, const float* v);  // some vector at right angles to v
void utilVectorSetAndNorm(float* v, float x, float y, float z, float w);
float utilVectorXZDistance(const float* a, const float* b);
float utilVectorXZSquaredDistance(const float* a, const float* b);

_TBTexture* utilTextureInAHurry(NameCRC name);  // from any package
_TBTexture* utilTextureInAHurry(const char* name);

// For debugging.
void debugLine3D(const float* a, const float* b, int red, int green, int blue);
void utilDrawPosAndDir(const float* position, const float* quaternion);
