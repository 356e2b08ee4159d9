/*
 * Draws a textured sphere from an icosahedron whose faces have been split into four again and
 * again, ahead of time, into one shared table. Update advances colour, radius, turn and texture
 * scroll. Draw picks a level of detail from distance and radius, and DrawFace descends the table
 * to that level, sliding the newest corners outwards so that detail grows without a jump.
 */
#include "effects/fxGeosphere.h"

#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "effects/fxValues.h"

// ---- The subdivided sphere, which all geospheres share

namespace {

struct Corner {
    float position[3];  // on the unit sphere
    float flat;         // its distance from the centre when it still lay in the middle of its parent's edge
    float u, v;
};

struct Face {
    Corner corners[3];
};

// The twenty faces of an icosahedron, then the four parts of each face in turn.
constexpr size_t kTopFaces = 20, kFaces = kTopFaces * (1 + 4 + 16 + 64 + 256);
// Holds at every level: face 0 has parts 20 to 23, face 19 has 96 to 99, and face 20, itself a
// part, starts at 100. Results from kFaces on mean that a face has no parts.
constexpr size_t FirstPart(size_t face) { return kTopFaces + 4 * face; }

Corner MakeCorner(const float* point) {
    Corner corner;
    // The length before normalising is the distance wanted: about 0.85 for the middle of an
    // icosahedron's edge.
    corner.flat = bmVectorNorm(corner.position, point);
    const auto& [x, y, z] = corner.position;
    const float across = std::sqrt(x * x + z * z);
    // acos gives 0 to half a turn and the sign of z picks the side, so u runs from -0.5 to 0.5.
    // The clamps keep rounding from pushing acos and asin out of their domain, and a pole, where
    // across is 0, gets a fixed u.
    corner.u = std::acos(across > 0 ? std::clamp(x / across, -1.f, 1.f) : 0) / kFullTurn;
    if (z > 0) corner.u = -corner.u;
    corner.v = -(std::asin(std::clamp(y, -1.f, 1.f)) * 2 / kFullTurn + 0.5f);
    return corner;
}

// Where the texture's ends meet, the corner that lies alone beyond the seam follows the other two.
void MendSeam(Face& face) {
    const auto isFar = [&](int a, int b) { return std::abs(face.corners[a].u - face.corners[b].u) > 0.5f; };
    // Taken before any u changes. With u at 0.45, 0.48 and -0.47 the third is far from both others
    // and becomes 0.53, which needs a repeating texture.
    const bool far[3] = {isFar(0, 1), isFar(1, 2), isFar(2, 0)};
    for (int i = 0; i < 3; ++i) {
        float& u = face.corners[i].u;
        if (far[i] && far[(i + 2) % 3]) u += u > 0 ? -1.f : 1.f;
    }
}

struct Sphere {
    Sphere() {
        constexpr float kX = 0.525731f, kZ = 0.850651f;
        constexpr float kPoints[][3] = {{-kX, 0, kZ}, {kX, 0, kZ},  {-kX, 0, -kZ}, {kX, 0, -kZ},
                                        {0, kZ, kX},  {0, kZ, -kX}, {0, -kZ, kX},  {0, -kZ, -kX},
                                        {kZ, kX, 0},  {-kZ, kX, 0}, {kZ, -kX, 0},  {-kZ, -kX, 0}};
        constexpr uint8_t kTriangles[kTopFaces][3] = {{0, 4, 1},  {0, 9, 4},  {9, 5, 4},  {4, 5, 8},  {4, 8, 1},
                                                      {8, 10, 1}, {8, 3, 10}, {5, 3, 8},  {5, 2, 3},  {2, 7, 3},
                                                      {7, 10, 3}, {7, 6, 10}, {7, 11, 6}, {11, 0, 6}, {0, 1, 6},
                                                      {6, 1, 10}, {9, 0, 11}, {9, 11, 2}, {9, 2, 5},  {7, 2, 11}};
        for (size_t i = 0; i < kTopFaces; ++i) {
            for (int corner = 0; corner < 3; ++corner)
                faces[i].corners[corner] = MakeCorner(kPoints[kTriangles[i][corner]]);
        }
        // Parts always lie behind their parent, so a face is complete before its turn comes. The
        // loop ends after 1700 faces, which are all levels but the last.
        for (size_t i = 0; FirstPart(i) < kFaces; ++i) {
            const Corner(&corners)[3] = faces[i].corners;
            Corner middles[3];
            for (int corner = 0; corner < 3; ++corner) {
                float middle[3];
                bmVectorLerp(middle, corners[corner].position, corners[(corner + 1) % 3].position, 0.5f);
                middles[corner] = MakeCorner(middle);
            }
            Face* const parts = faces + FirstPart(i);
            for (int corner = 0; corner < 3; ++corner) {
                // Corner, middle of the edge after it, middle of the edge before it: this keeps
                // the parent's winding, on which culling depends.
                parts[corner] = {{corners[corner], middles[corner], middles[(corner + 2) % 3]}};
                // The parent's corner is already out on the sphere when this level appears, so
                // only the middles may move.
                parts[corner].corners[0].flat = 1;
            }
            parts[3] = {{middles[0], middles[1], middles[2]}};
        }
        // Last of all, because parts copy their parent's corners and MendSeam expects each u as
        // MakeCorner left it.
        for (Face& face : faces) MendSeam(face);
    }

    Face faces[kFaces];
};

const Sphere g_sphere;  // made with the program, since it takes a good part of a frame

}  // namespace

// ---- The effect

QGM_FxGeosphere::QGM_FxGeosphere(QGM_FxStart& start)
    : QGM_FxInstance(start),
      m_colour{Number(0), Number(1), Number(2), Number(3)},
      m_radius(Number(10) * kFxUnit),
      m_scrollSpeed(Number(14)) {}

int QGM_FxGeosphere::Update(float seconds) {
    // Turn and scroll are given per frame at 60 frames a second; the growth of colour, radius and
    // scroll speed is per second.
    const float frames = 60 * seconds;
    m_scrollSpeed += Number(15) * seconds;
    m_scroll += m_scrollSpeed / 10 * frames;
    // Keeps the scroll from 0 to 1 in both directions: -0.25 becomes 0.75.
    m_scroll -= std::floor(m_scroll);
    m_radius += Number(11) * kFxUnit * seconds;
    for (int i = 0; i < 4; ++i) m_colour[i] += Number(4 + i) * seconds;
    for (int i = 0; i < 2; ++i) m_turn[i] = std::fmod(m_turn[i] + Number(12 + i) * frames, kFullTurn);
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxGeosphere::Draw() {
    constexpr float kNear = 100, kFar = 3500;
    constexpr float kDetail = 2.505f;  // levels for a sphere with a radius of 100 at a factor of 1
    const QGM_Place* const place = Place();
    if (!place || m_radius <= 0) return;
    const float distance = std::min(bmVectorDistance(bViewInfo.position, place->position), kFar);
    // A smaller factor means more detail. With a radius of 100 at a distance of 1800 it is 0.6 +
    // 0.4 * 0.5 = 0.8, which gives level 3.13; a radius of 200 halves the factor and doubles the
    // level. Number(9) is the least factor and so limits the detail.
    const float factor = (0.6f + 0.4f * (distance - kNear) / (kFar - kNear)) / (m_radius / 100);
    const float level = std::clamp(kDetail / std::max(factor, Number(9)), 1.f, 10.f);

    float matrix[4][4];
    bmMatScale(matrix, m_radius, m_radius, m_radius);
    bmMatCombineXYRotation(matrix, m_turn[0], m_turn[1]);
    bmMatCombineTranslate(matrix, place->position[0], place->position[1], place->position[2]);
    bdSetObjectMatrix(matrix);

    const EBBlendMode mode = BlendMode(16);
    const QGM_FxBlending blending(mode);
    const QGM_RenderStates states({{BRENDERSTATE_CULL, BCULL_FRONT}, {BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    bdSetTexture(0, utilTextureInAHurry(Name(8)));
    const QGM_Colour colour = fxBlendedColour(MakeColour(m_colour[0], m_colour[1], m_colour[2], m_colour[3]), mode);
    QGM_FxTriangleBatch batch;
    for (size_t i = 0; i < kTopFaces; ++i) DrawFace(i, level - 1, colour, batch);
}

// The part of a level beyond a whole number tells how far the last corners have moved out onto the sphere.
void QGM_FxGeosphere::DrawFace(size_t index, float level, QGM_Colour colour, QGM_FxTriangleBatch& batch) const {
    const size_t part = FirstPart(index);
    // Each step down uses up one level: 2.13 passes through 1.13 and stops two splits down with
    // 0.13 left.
    if (level > 1 && part < kFaces) {
        for (size_t i = 0; i < 4; ++i) DrawFace(part + i, level - 1, colour, batch);
        return;
    }
    // At 0 a new corner still lies on its parent's edge, so the finer faces look just like the
    // coarser one; at 0.5 a corner with flat at 0.85 stands at 0.925. Faces of the last level have
    // nothing finer to lead to and go fully out.
    const float out = part < kFaces ? level : 1;
    // Next may draw a full batch first, so Draw sets matrix, states and texture before the first
    // face.
    _TBPrimVertex* vertex = batch.Next();
    for (const Corner& corner : g_sphere.faces[index].corners) {
        const float radius = std::lerp(corner.flat, 1.f, out);
        const auto& [x, y, z] = corner.position;
        *vertex++ = fxVertex(x * radius, y * radius, z * radius, colour, corner.u, corner.v + m_scroll);
    }
    batch.Keep();
}
