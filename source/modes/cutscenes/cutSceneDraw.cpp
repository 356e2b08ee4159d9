/*
 * Draws a scene in three passes, once it has begun to play. PreDraw prepares the shadow
 * projectors, Draw renders the scene with LayShadows as a step of RenderScene and puts the fade on
 * top, and PostDraw adds the black bars. LayShadows draws simple shadows as blended quads and the
 * others from the projectors, so it depends on PreDraw. Two switches add aids for debugging.
 */
#include <algorithm>
#include <cfloat>
#include <cstdio>

#include "bDisplay/view.h"
#include "bMaths/quaternion.h"
#include "core/screenSpace.h"
#include "core/utilities.h"
#include "cutScene.h"
#include "cutSceneActor.h"
#include "debug/debugDisplay.h"
#include "effects/fxDrawing.h"
#include "resources/fileResources.h"
#include "spiderActor.h"

constexpr float kShadowHeight = 2.5f;  // over the ground
constexpr float kShadowBias = -0.1f;
constexpr float kBarHeight = 32;  // pixels

void QGM_CutScene::PreDraw() {
    // Holds while paused and fading out too, as these states come later in QGM_ECutSceneState. A
    // new state has to be put on the right side of QGM_CUTSCENE_PLAY.
    if (GetState() >= QGM_CUTSCENE_PLAY) SetupShadowProjectorsForAllActors();
}

void QGM_CutScene::Draw() {
    if (GetState() < QGM_CUTSCENE_PLAY) return;
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    RenderScene([this] { LayShadows(); });
    if (t_debugCutscene) DrawSpider();
    if (t_drawCutSceneCam) utilDrawPosAndDir(m_camera.m_position, m_camera.m_aim);
    // Last, so that the fade covers the scene and the lines for debugging.
    m_fade.Draw();
}

void QGM_CutScene::PostDraw() {
    if (GetState() < QGM_CUTSCENE_PLAY) return;
    DrawBars();
    if (t_debugCutscene) DrawDebug();
}

// ---- Shadows

// They fall on the meshes that the rooms have for them, or on a floor as low as the lowest actor.
void QGM_CutScene::LayShadows() {
    DrawSimpleShadows();
    const bool hasMesh =
        std::ranges::any_of(m_actors, [](auto* actor) { return actor->m_flags & QGM_ACTOR_RECEIVESHADOW; });
    float floor = FLT_MAX;
    for (const QGM_CutSceneActor* actor : m_actors) {
        if (!(actor->m_flags & QGM_ACTOR_SHADOWDRAWN)) continue;
        floor = std::min(floor, actor->m_position[1]);
        if (hasMesh) RenderAllActorsWithProjector(actor->m_shadowProjector.get(), 0, 0, kShadowBias);
    }
    // Casters at heights 10 and 0 give a floor of 0, and the shadows lie at 2.5.
    if (!hasMesh) LayShadowsOnGround(floor + kShadowHeight);
}

void QGM_CutScene::DrawSimpleShadows() {
    constexpr QGM_Colour kColour = {44, 48, 48, 128};  // as dark as the others
    if (!m_glow->m_texture) return;
    const QGM_FxBlending blending(BBLEND_SUBTRACT);
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_glow->m_texture);
    QGM_FxQuadBatch batch;
    for (QGM_CutSceneActor* actor : m_actors) {
        float root[4], turn[3][4];
        const bool isSeen = actor->m_shadowKind == QGM_SHADOW_SIMPLE && actor->m_flags & QGM_ACTOR_DRAWN;
        if (!isSeen || !actor->GetNodePosition(actor->m_rootNode, root)) continue;
        bmQuatToMatrix33(turn, actor->m_orientation);
        // Below the root node, but at the actor's own height, so that the shadow stays on the
        // ground when an animation lifts the body.
        const _TBVector3 middle(root[0], actor->m_position[1] + kShadowHeight, root[2]);
        // Half to each side: a width of 125 reaches from -62.5 to 62.5 along the actor's own x
        // axis.
        const _TBVector3 across = _TBVector3(turn[0]) * (actor->m_shadowWidth / 2),
                         along = _TBVector3(turn[2]) * (actor->m_shadowLength / 2);
        const auto corner = [&](float x, float z) {
            const _TBVector3 at = middle + across * x + along * z;
            return fxVertex(at.x, at.y, at.z, kColour, (x + 1) / 2, (z + 1) / 2);
        };
        const _TBPrimVertex corners[] = {corner(-1, -1), corner(1, -1), corner(-1, 1), corner(1, 1)};
        batch.Add(corners);
    }
    batch.Flush();
}

// ---- On the screen

// As in the cinema.
void QGM_CutScene::DrawBars() {
    constexpr QGM_Colour kBlack = {0, 0, 0, 128};
    const QGM_ScreenSpace space;
    const QGM_RenderStates states({{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}, {BRENDERSTATE_DEPTHWRITE, 0}});
    bdSetTexture(0, nullptr);
    // The middle of the screen is 0. At 640 by 480 the upper bar goes from 240 down to 208 and the
    // lower from -208 to -240.
    const float x = float(g_displaySettings.m_width) / 2, y = float(g_displaySettings.m_height) / 2;
    DrawScreenQuad(-x, y, x, y - kBarHeight, 1, kBlack);
    DrawScreenQuad(-x, kBarHeight - y, x, -y, 1, kBlack);
    if (!t_debugCutscene || m_skeleton->CutSceneEnded()) return;

    constexpr QGM_Colour kWay = {0, 127, 0, 128}, kDone = {117, 127, 127, 128};
    constexpr float kHeight = 12;
    // At 640 by 480 the strip goes from -214 to -226, and so lies inside the lower bar. It spans
    // -288 to 288; with half of the scene done the second quad ends at 0.
    const float left = -x * 0.9f, top = kBarHeight - y - kHeight / 2;
    DrawScreenQuad(left, top, -left, top - kHeight, 1, kWay);
    DrawScreenQuad(left, top, left - 2 * left * m_skeleton->GetProgress(), top - kHeight, 1, kDone);
}

// ---- For debugging

// From the origin to each place, and on to its camera.
void QGM_CutScene::DrawSpider() {
    constexpr float kOrigin[4] = {0, 0, 0, 1};
    float place[4], camera[4], aim[4];
    for (int node = 0; node < QGM_CutSceneSpiderActor::kNodes; ++node) {
        if (!m_skeleton->GetSpiderNodeInfo(node, place, nullptr)) continue;
        debugLine3D(kOrigin, place, 127, 127, 0);
        if (m_skeleton->GetCameraNodeInfo(node, camera, aim)) debugLine3D(place, camera, 0, 127, 127);
    }
}

void QGM_CutScene::DrawDebug() {
    constexpr float kLeft = -240, kRow = 12;
    float y = 180;
    const auto print = [&](const std::string& text) {
        // y is lowered before the row is printed, so the first one stands at 168.
        g_debug.ScreenPrint(kLeft, y -= kRow, text.c_str(), 127, 127, 127, nullptr);
    };
    print("Step " + std::to_string(m_skeleton->GetStep()));
    print("Node Actor  Tasks");
    for (int node = 0; node < QGM_CutSceneSpiderActor::kNodes; ++node) {
        const QGM_CutSceneActor* const actor = m_skeleton->GetActorOnNode(node);
        char number[8];
        std::snprintf(number, sizeof number, "%04d ", node);
        // Nodes without an actor take no row.
        if (actor) print(number + actor->m_name + actor->DescribeTasks());
    }
    if (m_waitedActor)
        print("Waiting for: " + std::to_string(m_waitedActor->m_node) + " [" + m_waitedActor->m_name + "]");
    if (m_voiceOver) print("Waiting for voice-over");
    print("Press (A) to pause, then (A) to resume or (X) for frame-by-frame");
}
