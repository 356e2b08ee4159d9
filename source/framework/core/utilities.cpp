/*
 * Small helpers for angles, words of a text, node trees, vectors and debug shapes. They keep no
 * state of their own, but several change the caller's buffer in place, and the debug shapes leave
 * the object matrix and the texture of stage 0 changed. Angles are in radians; utilAabs brings
 * them between 0 and two pi, where utilAngleSlerp needs them.
 */
#include "core/utilities.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <iterator>

#include "bActor/instance.h"
#include "bDisplay/primitive.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bMaths/pi.h"
#include "bMaths/quaternion.h"

namespace {

constexpr float kTwoPi = 2 * kPi;

}  // namespace

// ---- Angles

float utilAabs(float angle) {
    // Written as a negation so that NaN gives 0 too. The limit keeps the loops short; an infinite
    // angle would never leave them. 7 becomes about 0.72, and -1 about 5.28.
    if (!(std::abs(angle) <= 100)) return 0;
    while (angle > kTwoPi) angle -= kTwoPi;
    while (angle < 0) angle += kTwoPi;
    return angle;
}

float utilFindShortestAngleSigned(float a, float b) {
    const float difference = a - b;
    // At most one turn is put right, so both angles have to lie within the same turn: 0.1 and 6.2
    // differ by -6.1, which becomes about 0.18.
    if (difference > kPi) return difference - kTwoPi;
    return difference > -kPi ? difference : difference + kTwoPi;
}

float utilSlerpWrap(float a, float b, float t, float range) {
    if (t > 1) return b;
    const float difference = b - a;
    if (std::abs(difference) <= range / 2) return a + difference * t;
    // More than half the range apart, the shorter way leads across the wrap. With a range of 360,
    // from 350 to 10 at t = 0.75, the difference -340 becomes 20, and 350 + 15 = 365 comes back as
    // 5.
    const float result = a + (difference > 0 ? difference - range : difference + range) * t;
    return result > range ? result - range : result < 0 ? result + range : result;
}

float utilAngleSlerp(float a, float b, float t) { return utilSlerpWrap(a, b, t, kTwoPi); }

float utilGetYDirectionFromAngles(float a, float b) {
    if (a == b) return 0;
    return (a > b) == (std::abs(a - b) <= kPi) ? 1 : -1;
}

float utilGetAngleAroundYFromVector(const float* v) { return utilAabs(std::atan2(-v[0], v[2])); }
float utilGetAngleAroundXFromVector(const float* v) { return std::atan2(v[1], v[2]); }

float utilGetAngleAroundYFrom2Vectors(const float* a, const float* b) {
    // This is the angle of a - b, half a turn from that of the way to b: for a b straight along z
    // from a it gives pi, not 0.
    return utilAabs(std::atan2(b[0] - a[0], a[2] - b[2]));
}

float utilGetAngleAroundYFromQuat(const float* q) {
    float matrix[4][4], facing[4] = {0, 0, 1, 1};
    bmQuatToMatrix(matrix, q);
    bmMatMultiplyVector(matrix, facing);
    return std::atan2(-facing[0], facing[2]);
}

void utilDirectionToMatrix(float (*matrix)[4], const float* direction, float roll) {
    // The quarter turn makes -z the direction of rest: for (0, 0, -1), atan2 gives -pi/2 and the
    // yaw is 0.
    const float yaw = std::atan2(direction[2], direction[0]) + kPi / 2;
    const float pitch = std::atan2(direction[1], std::hypot(direction[0], direction[2]));
    bmMatYXZRotation(matrix, pitch, -yaw, roll);
}

// ---- Texts

const char* utilStripFilepath(const char* path) {
    const char* last = std::strrchr(path, '\\');
    return last && last != path ? last + 1 : path;
}

const char* utilFindChar(const char* text, char character) {
    return character ? std::strchr(text, character) : nullptr;
}

char* utilGetNextParam(char* text) {
    char* blank = std::strchr(text, ' ');
    if (!blank) return nullptr;
    *blank = 0;
    return blank + 1;
}

const char* utilTakeWord(char*& text) {
    if (!text) return "";
    const char* word = text;
    // Becomes null behind the last word, and from then on the result is "". Two blanks in a row
    // give an empty word.
    text = utilGetNextParam(text);
    return word;
}

float utilTakeNumber(char*& text, float fallback) {
    const char* word = utilTakeWord(text);
    // An empty word gets the fallback, but one that isn't a number gives the 0 of atof.
    return *word ? float(std::atof(word)) : fallback;
}

char16_t* utilStringUpper16(char16_t* text) {
    for (char16_t* unit = text; *unit; ++unit) {
        // Latin-1 capitals lie 32 below their small letters, so 233 becomes 201. 247 is the
        // division sign; 254 and 255 stay as they are.
        if ((*unit >= 97 && *unit <= 122) || (*unit >= 224 && *unit <= 253 && *unit != 247)) *unit -= 32;
    }
    return text;
}

char16_t* utilStringLower16(char16_t* text) {
    for (char16_t* unit = text; *unit; ++unit) {
        if ((*unit >= 65 && *unit <= 90) || (*unit >= 192 && *unit <= 221 && *unit != 215)) *unit += 32;
    }
    return text;
}

// ---- Nodes

void utilTraverseNodes(_TBActorNodeInstance* node, void (*visit)(_TBActorNodeInstance*, int depth, void* context),
                       void* context, int depth) {
    if (!node) return;
    _TBActorNodeInstance* sibling = node;
    do {
        visit(sibling, depth, context);
        utilTraverseNodes(sibling->firstChild, visit, context, depth + 1);
        // Siblings form a ring, so the walk ends back at the first. The link is read after the
        // visit, which therefore mustn't free or unlink the node.
        sibling = sibling->next;
    } while (sibling != node);
}

// ---- Vectors

void utilCrossOneVec(float* out, const float* v) {
    // v is copied first, so out may be v itself. The result is at right angles to v but not of
    // unit length: (0, 0, 1) gives (50, -25, 0).
    const float one[3] = {25, 50, 100}, x = v[0], y = v[1], z = v[2];
    out[0] = one[1] * z - one[2] * y;
    out[1] = one[2] * x - one[0] * z;
    out[2] = one[0] * y - one[1] * x;
}

void utilVectorSetAndNorm(float* v, float x, float y, float z, float w) {
    v[0] = x, v[1] = y, v[2] = z, v[3] = w;
    bmVectorNorm(v, v);
}

float utilVectorXZDistance(const float* a, const float* b) { return std::sqrt(utilVectorXZSquaredDistance(a, b)); }

float utilVectorXZSquaredDistance(const float* a, const float* b) {
    const float x = a[0] - b[0], z = a[2] - b[2];
    return x * x + z * z;
}

_TBTexture* utilTextureInAHurry(NameCRC name) {
    return static_cast<_TBTexture*>(
        bkFindResourceByCRC(BRES_TEXTURE, name, bNULLPackageId, kDefaultResourceGroup, 0));
}
_TBTexture* utilTextureInAHurry(const char* name) { return utilTextureInAHurry(bkStringCRC(name)); }

// ---- Debug drawing

void debugLine3D(const float* a, const float* b, int red, int green, int blue) {
    const auto end = [=](const float* p) {
        return _TBPrimVertex{
            .x = p[0], .y = p[1], .z = p[2], .r = uint8_t(red), .g = uint8_t(green), .b = uint8_t(blue), .a = 255};
    };
    const _TBPrimVertex ends[] = {end(a), end(b)};
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_LINES, ends, 2);
}

// A pyramid that points along its z axis.
void utilDrawPosAndDir(const float* position, const float* quaternion) {
    constexpr float kHalfBase = 75, kHalfLength = 250;
    const float conjugate[4] = {-quaternion[0], -quaternion[1], -quaternion[2], quaternion[3]};
    float matrix[4][4];
    bmMatTranslate(matrix, position[0], position[1], position[2]);
    bmQuatToMatrix33(matrix, conjugate);
    bdSetObjectMatrix(matrix);
    bdSetTexture(0, nullptr);

    auto corner = [&](float x, float y) {
        return _TBPrimVertex{.x = x, .y = y, .z = -kHalfLength, .r = 100, .g = 30, .b = 30, .a = 127};
    };
    const _TBPrimVertex apex{.z = kHalfLength, .r = 127, .g = 127, .b = 127, .a = 127};
    const _TBPrimVertex base[4] = {corner(-kHalfBase, -kHalfBase), corner(kHalfBase, -kHalfBase),
                                   corner(kHalfBase, kHalfBase), corner(-kHalfBase, kHalfBase)};
    for (int i = 0; i < 4; ++i) {
        const _TBPrimVertex side[3] = {base[i], base[(i + 1) % 4], apex};
        bdDrawPrimitive(BPRIMKIND_TRIANGLES, side, 3);
    }
    // A strip's second triangle reuses the middle two corners, so the ring's last two change
    // places: 0, 1, 3 and 1, 3, 2 cover the square.
    const _TBPrimVertex strip[4] = {base[0], base[1], base[3], base[2]};
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, 4);
}
