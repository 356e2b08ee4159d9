/*
 * Draws flat textured marks on the ground: a single quad that stays where its place was at the
 * start, and a strip that grows along the way of a moving place. Both build their vertices at
 * kHeight and hand them to DrawMark, which sets the object matrix and blends them once, or twice
 * for a pressed look. The quad has its position and yaw copied in the constructor, while the strip
 * gathers points in Update and is rebuilt from them in each Draw. The height of the place is
 * ignored in both, so the ground is taken to be at 0.
 */
#include "effects/fxScorch.h"

#include "core/matrixHelp.h"
#include "core/utilities.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

constexpr float kHeight = 2.5f;  // above the ground

// Draws a mark that is built about the origin. With a shadow offset it is pressed into the ground: what is darkened
// has a bright edge towards the viewer, or away from him.
static void DrawMark(const _TBPrimVertex* strip, int count, float x, float z, float yaw, float shadow) {
    // Each call sets its own matrix and holds its own blending, since the two copies of a pressed
    // mark differ in both. The turn is made before the move, so the mark turns about its own
    // centre.
    const auto draw = [&](EBBlendMode mode, float aside, float above, float ahead) {
        float matrix[4][4];
        bmMatYRotation(matrix, yaw);
        bmMatCombineTranslate(matrix, x + aside, above, z + ahead);
        bdSetObjectMatrix(matrix);
        const QGM_FxBlending blending(mode);
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, count);
    };
    if (shadow == 0) return draw(BBLEND_ALPHA, 0, 0, 0);

    // Takes the view direction without its height, so that the shift runs along the ground. A
    // negative shadow turns the shift round.
    float ahead[4] = {bViewInfo.orientation[0][2], 0, bViewInfo.orientation[2][2], 0};
    bmVectorScaleToLength(ahead, ahead, shadow);
    // The copy that is darkened stays in place and the bright one is shifted. One of them is
    // raised by a further kHeight so that they never share a plane: with a positive shadow the
    // bright one lies at 2.5 and the dark one at 5, with a negative one it is the other way round.
    draw(BBLEND_ADD, -ahead[0], shadow > 0 ? 0 : kHeight, -ahead[2]);
    draw(BBLEND_SUBTRACT, 0, shadow > 0 ? kHeight : 0, 0);
}

// ---- SCORCH

QGM_FxScorch::QGM_FxScorch(QGM_FxStart& start) : QGM_FxInstance(start, QGM_FX_ENDLESS), m_texture(Name(0)) {
    // The place is read just once, so later moves don't drag the mark along. Without a place at
    // the start nothing is ever drawn.
    const QGM_Place* const place = Place();
    if (!place) return;
    m_isPlaced = true;
    m_x = place->position[0];
    m_z = place->position[2];
    m_yaw = utilGetAngleAroundYFromQuat(place->quaternion);
}

void QGM_FxScorch::Draw() {
    if (!m_isPlaced) return;
    // The parameters are whole sides and the corners need half: a side of 2 gives x = 250, a mark
    // 500 wide.
    const float x = Number(1) * kFxUnit / 2, z = Number(2) * kFxUnit / 2, bright = Number(7);
    const QGM_Colour colour = MakeColour(Number(4) * bright, Number(5) * bright, Number(6) * bright);
    const _TBPrimVertex corners[] = {fxVertex(-x, kHeight, z, colour, 0, 0),
                                     fxVertex(-x, kHeight, -z, colour, 0, 1), fxVertex(x, kHeight, z, colour, 1, 0),
                                     fxVertex(x, kHeight, -z, colour, 1, 1)};
    bdSetTexture(0, m_texture);
    // The yaw is passed in the opposite sense: a quarter turn becomes three quarters, which equals
    // minus a quarter.
    DrawMark(corners, 4, m_x, m_z, kFullTurn - m_yaw, Number(3) * kFxUnit);
}

// ---- MULTISCORCH

constexpr size_t kMostPoints = 256;

QGM_FxMultiScorch::QGM_FxMultiScorch(QGM_FxStart& start)
    : QGM_FxInstance(start, QGM_FX_ENDLESS), m_texture(Name(1)) {
    m_points.reserve(kMostPoints);
}

int QGM_FxMultiScorch::Update(float seconds) {
    constexpr float kLeastStep = 4;  // who stands still leaves no track, and loses none of its length
    // A full track takes no more points; the old ones stay as they are. Draw relies on this limit
    // for its fixed array.
    const QGM_Place* const place = m_points.size() < kMostPoints ? Place() : nullptr;
    if (place) {
        const Point point = {place->position[0], place->position[2]};
        if (m_points.empty() || std::hypot(point.x - m_points.back().x, point.z - m_points.back().z) >= kLeastStep)
            m_points.push_back(point);
    }
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxMultiScorch::Draw() {
    if (m_points.size() < 4) return;
    const float halfWidth = Number(3) * kFxUnit / 2;
    const QGM_Colour colour = Colour(6);
    _TBPrimVertex strip[2 * kMostPoints], *out = strip;
    // The last point only gives the direction for the one before it, so at most 255 points give
    // 510 vertices, and the strip has room for 512.
    for (size_t i = 0; i + 1 < m_points.size(); ++i) {
        const auto [x, z] = m_points[i];
        // The step to the next point turned by a right angle: a step of (3, 4) gives (-4, 3). It
        // can't have zero length, because Update keeps neighbours at least kLeastStep apart.
        float side[3] = {z - m_points[i + 1].z, 0, m_points[i + 1].x - x};
        bmVectorScaleToLength(side, side, halfWidth);
        // Goes by the number of the point and not by distance, so the picture doesn't slide while
        // the track grows. Point 128 is at 0.5.
        const float u = float(i) / kMostPoints;
        *out++ = fxVertex(x + side[0], kHeight, z + side[2], colour, u, 0);
        *out++ = fxVertex(x - side[0], kHeight, z - side[2], colour, u, 1);
    }
    const QGM_RenderStates wrap({{BRENDERSTATE_WRAP, BWRAP_REPEATS}});
    bdSetTexture(0, m_texture);
    // The points are already in world coordinates, hence no move and no turn.
    DrawMark(strip, int(out - strip), 0, 0, 0, Number(5) * kFxUnit);
}
