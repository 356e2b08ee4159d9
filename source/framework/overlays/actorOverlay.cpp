/*
 * Shows a 3D actor in the rectangle of a 2D overlay, through a viewport and a camera of its own.
 * Draw fits the camera when needed, works out the window and the eye, and then draws the backdrop,
 * the actor and its shadow. FitCamera writes the pivot and the distance that Place reads, so it
 * has to run first. Both read the overlay's object matrix, which the later steps replace. Lights
 * belong to the head state and are switched over only while the actor is drawn.
 */
#include "overlays/actorOverlay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bActor/light.h"
#include "bActor/posedPoints.h"
#include "bDisplay/display.h"
#include "bDisplay/renderTarget.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"
#include "bMaths/quaternion.h"
#include "bMaths/vector.h"
#include "core/displaySettings.h"
#include "core/ownView.h"
#include "core/renderStates.h"
#include "effects/light.h"
#include "resources/actorResource.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

namespace {

constexpr int kBackdropAlpha = 38;
constexpr float kZBias = -5;
constexpr int kAllPasses = 7;

// Every state that runs has lights.
QGM_ResourceGameState* HeadState() { return static_cast<QGM_ResourceGameState*>(g_gameStateStack->m_head); }

}  // namespace

QGM_ActorOverlay::QGM_ActorOverlay(float x, float y, float width, float height, QGM_ActorResource* actor,
                                   const float* pivot, float distance, float r, float g, float b, float a,
                                   uint32_t style, uint32_t flags)
    : m_distance(distance), m_flags(flags) {
    SetActor(actor);
    SetPivotToOffset(pivot);
    Init(x, y, width, height, r, g, b, a, style);
}

void QGM_ActorOverlay::SetActor(QGM_ActorResource* actor) {
    m_actor = actor;
    // Forces a new fit even when the new actor happens to have the same load count as the old one.
    m_fittedLoad = -1;
    if (actor) actor->m_flags &= ~QGM_ACTOR_DRAWN;
}

void QGM_ActorOverlay::SetPivotToOffset(const float* pivot) { std::copy_n(pivot, 4, m_pivot); }

void QGM_ActorOverlay::SetupAmbientLight(const float* rgba, int use) {
    std::copy_n(rgba, 4, m_ambient);
    // With use at 0 the colour is stored, but a flag that was set earlier stays set.
    if (use) m_flags |= QGM_ACTOROVERLAY_OWNAMBIENT;
}

void QGM_ActorOverlay::SetupLight(QGM_LightSource* light, int use) {
    if (use) m_flags |= QGM_ACTOROVERLAY_OWNLIGHT;
    m_light = light;
    light->m_flags |= QGM_LIGHT_KEEP;
    // The light stays off outside DrawActor, so it doesn't shine on the state's own scene. It must
    // not be NULL, unlike m_light, which DrawActor checks.
    light->Disable();
    HeadState()->m_lightManager->AddLightSource(light);
}

void QGM_ActorOverlay::SetupFrontLight() {
    // The direction has a length of 1: 0.4472 squared is 0.2 and 0.8944 squared is 0.8.
    constexpr float kAmbient[4] = {76, 82, 82, 1}, kDirection[4] = {0, 0.4472f, -0.8944f, 1};
    SetupAmbientLight(kAmbient, 1);
    auto* light = new QGM_LightSource(0);
    light->SetAsDirectional(kDirection);
    light->SetColour(50, 70, 90);
    SetupLight(light, 1);
}

// ---- Drawing

// The object matrix is the overlay's.
void QGM_ActorOverlay::FitCamera() {
    // Noted before anything can fail, so an actor without points isn't tried again in every frame.
    // It keeps the old pivot and distance until its next load.
    m_fittedLoad = m_actor->m_loads;
    m_actor->Prepare();
    const std::vector<_TBVector3> points = baFindPosedPoints(&m_actor->m_instance, nullptr);
    if (points.empty()) return;

    float matrix[4][4], scale[3];
    bdGetObjectMatrix(matrix);
    _TBVector3 axes[3], middle = {0, 0, 0};
    for (int i = 0; i < 3; ++i) {
        float axis[4];
        // Each of the first three rows is an axis of the overlay, and its length is the scale
        // along it.
        scale[i] = bmVectorNorm(axis, matrix[i]);
        axes[i] = _TBVector3(axis);
        const auto along = [&](const _TBVector3& point) { return bDot(point, axes[i]); };
        const auto [least, most] = std::ranges::minmax(points, {}, along);
        // Finds the centre of the box around the points, measured along the overlay's axes:
        // extremes of 2 and 6 contribute 4.
        middle = middle + axes[i] * ((along(least) + along(most)) / 2);
    }
    middle.Store(m_pivot);

    // The rays along the edges of what the actor may fill.
    const float slopeX = std::tan(kGameFovX / 2) * m_share;
    // The vertical slope follows the shape of the window: one twice as wide as high gets half the
    // horizontal slope.
    const float slopeY = slopeX * (m_halfHeight * scale[1]) / (m_halfWidth * scale[0]);
    m_distance = 0;
    for (const _TBVector3& point : points) {
        const _TBVector3 way = point - middle;
        // A point 2 to the side with a slope of 0.5 needs a depth of 4 from the eye.
        const float needed = std::max(std::abs(bDot(way, axes[0])) / slopeX, std::abs(bDot(way, axes[1])) / slopeY);
        // The eye looks along axis 2, so a point already 1 beyond the middle needs a distance of
        // only 3 instead of 4. The most demanding point decides.
        m_distance = std::max(m_distance, needed - bDot(way, axes[2]));
    }
}

// The object matrix is the overlay's.
QGM_ActorOverlay::Window QGM_ActorOverlay::Place() const {
    float matrix[4][4], scale[3];
    bdGetObjectMatrix(matrix);
    Window window = {};
    window.eye[3] = 1;
    for (int i = 0; i < 3; ++i) {
        float axis[4];
        scale[i] = bmVectorNorm(axis, matrix[i]);
        // The eye stands back from the pivot against the view axis, which is normalised so that
        // the overlay's scale doesn't change the distance.
        window.eye[i] = m_pivot[i] - m_distance * axis[2];
    }
    const float halfWidth = m_halfWidth * scale[0], halfHeight = m_halfHeight * scale[1];
    // The matrix measures from the centre of the display with y upwards, the window from the top
    // left with y downwards. On 640 by 480, a centre at (100, 60) with half sizes of 50 and 40
    // gives x = 370 and y = 140.
    window.x = bmFloatToInt(float(g_displaySettings.m_width) / 2 + matrix[3][0] - halfWidth);
    window.y = bmFloatToInt(float(g_displaySettings.m_height) / 2 - matrix[3][1] - halfHeight);
    window.width = bmFloatToInt(2 * halfWidth);
    window.height = bmFloatToInt(2 * halfHeight);
    return window;
}

static void DrawBackdrop(int x, int y, int width, int height) {
    const QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}});
    // Turns the window's corner back into coordinates from the centre with y upwards.
    const float left = float(x - g_displaySettings.m_width / 2), top = float(g_displaySettings.m_height / 2 - y);
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        // Bit 1 of i picks the right side and bit 0 the bottom, which gives the order of a strip.
        corners[i] = {
            .x = i & 2 ? left + float(width) : left, .y = i & 1 ? top - float(height) : top, .a = kBackdropAlpha};
    }
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

void QGM_ActorOverlay::Draw(float alpha) {
    // Alpha only decides whether anything is drawn; it doesn't fade the actor or the backdrop.
    if (!m_actor || !m_actor->m_loaded || GetColour(3, QGM_CORNER_TOPLEFT) * alpha <= 0) return;
    if (m_share > 0 && m_fittedLoad != m_actor->m_loads) FitCamera();
    const auto [x, y, width, height, eye] = Place();
    if (m_flags & QGM_ACTOROVERLAY_BACKDROP) DrawBackdrop(x, y, width, height);
    // Windows that are empty or wholly outside end here, while those partly outside go on.
    const bool onScreen = x < g_displaySettings.m_width && y < g_displaySettings.m_height && x + width > 0 &&
                          y + height > 0 && width > 0 && height > 0;
    if (!onScreen) return;

    bdPushProjectionMode(BPROJECTION_PERSPECTIVE);
    bdSetViewport(x, y, width, height);
    bdSetFOV(kGameFovX, 0);
    bdSetIdentityObjectMatrix();
    const QGM_OwnView view(eye, m_pivot);
    DrawActor();
    bdPopProjectionMode();
    g_displaySettings.ResetDisplay();
}

void QGM_ActorOverlay::DrawActor() {
    QGM_ResourceGameState* state = HeadState();
    const bool ownLight = m_flags & QGM_ACTOROVERLAY_OWNLIGHT && m_light;
    // The state's lights must not reach the actor. Without a light of its own it gets ambient
    // light only, which is the state's unless the overlay brings one.
    state->m_lightManager->DisableAllLightSources(0);
    if (m_flags & QGM_ACTOROVERLAY_OWNAMBIENT)
        baSetAmbientLight(int(m_ambient[0]), int(m_ambient[1]), int(m_ambient[2]));
    if (ownLight) m_light->Enable();

    const QGM_RenderStates depth({{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LESS}, {BRENDERSTATE_DEPTHWRITE, 1}});
    // Only depth is cleared, so the picture behind stays, but nothing drawn earlier can hide the
    // actor.
    bdClear(0, 0, 0, 0, 1, 0, BCLEAR_DEPTH);
    {
        const QGM_RenderStates states(
            {{BRENDERSTATE_LIGHTING, 1}, {BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_CULL, BCULL_BACK}});
        m_actor->Prepare();
        m_actor->EnableRenderModes(1);
        bdSetZBias(kZBias);
        baDrawActorInstance(&m_actor->m_instance, kAllPasses, BPREP_IFVISIBLE | BPREP_TESTNOW);
        bdSetZBias(0);
        m_actor->EnableRenderModes(0);
    }
    if (ownLight) m_light->Disable();
    // Hands the lighting back, or whatever the state draws next would keep the overlay's ambient
    // colour.
    if (m_flags & QGM_ACTOROVERLAY_OWNAMBIENT) state->ResetAmbientLight();
    state->m_lightManager->EnableAllLightSources(0);
    // Comes after the actor and still under its depth test, so parts of the actor in front of the
    // ground hide the shadow.
    if (m_flags & QGM_ACTOROVERLAY_SHADOW) DrawShadow();
}

// A square on the ground, turned as the actor is, with the picture of its shadow, which is the state's to draw.
void QGM_ActorOverlay::DrawShadow() const {
    if (!m_actor->m_shadowProjector || !(m_actor->m_flags & QGM_ACTOR_SHADOWDRAWN)) return;
    _TBRenderTarget* picture = m_actor->m_shadowProjector->GetPicture();
    if (!picture) return;
    float facing[4], corner[4];
    bmQuatToDirection(facing, m_actor->m_orientation, nullptr);
    // Flattened and normalised again, so that a tilted actor still gets a square of full size.
    facing[1] = 0;
    bmVectorNorm(facing, facing);

    constexpr float kTurns[] = {-45, 45, -135, 135};  // in the order of a strip
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        // The corners lie on a circle around the actor, so m_shadowScale is half the diagonal: a
        // scale of 1 gives sides of about 1.41. The first two corners are in front and have v = 0.
        bmVectorRotateY(corner, facing, kTurns[i] * std::numbers::pi_v<float> / 180);
        corners[i] = {.x = m_actor->m_position[0] + corner[0] * m_shadowScale,
                      .y = m_actor->m_position[1],
                      .z = m_actor->m_position[2] + corner[2] * m_shadowScale,
                      .r = 64,
                      .g = 64,
                      .b = 64,
                      .a = 128,
                      .u = float(i & 1),
                      .v = float(i >> 1)};
    }
    const QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_MULTIPLY}});
    bdSetIdentityObjectMatrix();
    bdSetRenderTargetAsTexture(picture, 0);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    bdSetTexture(0, nullptr);
}
