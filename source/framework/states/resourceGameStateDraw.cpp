// How a state draws its sets and actors, and the shadows that they throw on each other.
#include <algorithm>

#include "bActor/instance.h"
#include "bActor/projector.h"
#include "bDisplay/primitive.h"
#include "bDisplay/view.h"
#include "core/displaySettings.h"
#include "core/renderStates.h"
#include "effects/fxManager.h"
#include "effects/screenFx.h"
#include "overlays/overlayManager.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "states/resourceGameState.h"

namespace {

// The largest batch in RenderSecondPassShadowsWithCallback, and the size of its array.
constexpr int kProjectorStages = 8;
constexpr int kOpaquePasses = 3, kAllPasses = 7;
constexpr float kShadowNear = 5, kSingleShadowFar = 5000;
constexpr uint32_t kCastsShadow = QGM_ACTOR_DRAWN | QGM_ACTOR_SHADOW;
// Contains the casting flags as well, so a shadow isn't laid if its actor lost one of them after
// the projector was drawn.
constexpr uint32_t kShadowIsDrawn = kCastsShadow | QGM_ACTOR_SHADOWDRAWN;

// True when all of the given flags are set, not just one of them.
bool Has(const QGM_ActorResource* actor, uint32_t flags) { return (actor->m_flags & flags) == flags; }

}  // namespace

template <class Action>
void QGM_ResourceGameState::ForEachActor(Action action) {
    for (QGM_Resource* actor : m_resourceLists[QGM_RESOURCE_ACTOR]) action(static_cast<QGM_ActorResource*>(actor));
}

// Scenery hides behind an effect that takes the whole background.
template <class Action>
void QGM_ResourceGameState::ForEachVisibleActor(Action action) {
    // Asked once for the whole pass. Actors without QGM_ACTOR_SCENERY are drawn in either case.
    const bool hideScenery = m_fxManager->GetNumBgExclusiveEffects() > 0;
    ForEachActor([&](QGM_ActorResource* actor) {
        if (hideScenery && Has(actor, QGM_ACTOR_SCENERY)) return;
        // Set for every actor, so the lighting that callers put in their render states is no more
        // than a start value.
        bdSetRenderState(BRENDERSTATE_LIGHTING, Has(actor, QGM_ACTOR_LIT));
        action(actor);
    });
}

void QGM_ResourceGameState::DrawAll() {
    // Comes before the screen effect starts, which leaves room for drawing into other targets,
    // such as shadow projectors.
    PreDraw();
    g_screenFx->DrawStart(m_clearColour);
    Draw();
    // What PostDraw adds comes after the end of the screen effect but still lies under the
    // overlays.
    if (!m_overlayManager->ContainsVisibleScreenFxTerminator()) g_screenFx->DrawEnd();
    PostDraw();
    m_overlayManager->Draw();
    // Null once a state has been deactivated.
    if (g_currFxManager) g_currFxManager->DrawOverOverlayFx();
}

void QGM_ResourceGameState::Draw() {
    m_fxManager->DrawBackgroundFx();
    bdSetIdentityObjectMatrix();
    {
        QGM_RenderStates states(
            {{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LESS}, {BRENDERSTATE_DEPTHWRITE, 1}, {BRENDERSTATE_LIGHTING, 0}});
        for (QGM_Resource* set : m_resourceLists[QGM_RESOURCE_SET]) static_cast<QGM_SetResource*>(set)->Draw();
        ForEachVisibleActor([](QGM_ActorResource* actor) { actor->Draw(); });
        // Opaque things have filled the depth buffer by now. Transparent ones are still tested
        // against it, but without writing they can't cut holes into each other.
        QGM_RenderStates transparent({{BRENDERSTATE_DEPTHWRITE, 0}});
        ForEachVisibleActor([](QGM_ActorResource* actor) { actor->DrawAlpha(); });
    }
    m_fxManager->DrawForegroundFx();
}

void QGM_ResourceGameState::RenderAllActors() {
    QGM_RenderStates states({{BRENDERSTATE_DEPTHWRITE, 1},
                             {BRENDERSTATE_LIGHTING, 0},
                             {BRENDERSTATE_FOG, 0},
                             {BRENDERSTATE_BLENDING, 0}});
    ForEachVisibleActor([&](QGM_ActorResource* actor) {
        // With m_fogEnabled at 0, the fog stays off for all actors, as set above, whatever their
        // flags say.
        if (m_fogEnabled) bdSetRenderState(BRENDERSTATE_FOG, Has(actor, QGM_ACTOR_FOGGED));
        // Set again for each actor, so a blend mode that one Draw leaves behind doesn't reach the
        // next.
        bdSetRenderState(BRENDERSTATE_BLENDMODE, BBLEND_ALPHA);
        actor->Draw();
    });
}

// The counterpart of RenderAllActors for transparent parts: it blends and leaves the depth buffer
// as it is, so the opaque pass has to come first.
void QGM_ResourceGameState::RenderAllActorsAlpha() {
    QGM_RenderStates states({{BRENDERSTATE_DEPTHWRITE, 0},
                             {BRENDERSTATE_LIGHTING, 0},
                             {BRENDERSTATE_FOG, 0},
                             {BRENDERSTATE_BLENDING, 1}});
    ForEachVisibleActor([&](QGM_ActorResource* actor) {
        if (m_fogEnabled) bdSetRenderState(BRENDERSTATE_FOG, Has(actor, QGM_ACTOR_FOGGED));
        actor->DrawAlpha();
    });
}

void QGM_ResourceGameState::RenderScene(const std::function<void()>& layShadows) {
    m_fxManager->DrawBackgroundFx();
    {
        QGM_RenderStates states({{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LESS}});
        RenderAllActors();
        // Called without a test, so the function must not be empty; std::function would throw. It
        // runs under the depth comparison set above.
        layShadows();
        RenderAllActorsAlpha();
    }
    m_fxManager->DrawForegroundFx();
}

// ---- Shadows

void DrawShadowFloor(float x, float y, float z, float reachX, float reachZ) {
    _TBPrimVertex corners[4];
    // Bit 1 of i chooses the side in x, bit 0 the side in z. The corners thus run (-x, -z), (-x,
    // +z), (+x, -z), (+x, +z), the zigzag that a strip needs to make one rectangle of two
    // triangles.
    for (int i = 0; i < 4; ++i)
        corners[i] = {.x = x + (i & 2 ? reachX : -reachX),
                      .y = y,
                      .z = z + (i & 1 ? reachZ : -reachZ),
                      .r = 255,
                      .g = 255,
                      .b = 255,
                      .a = 255};
    // The corners are already in world coordinates.
    bdSetIdentityObjectMatrix();
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

// Draws the actor's shadow into its projector. 0 when it throws none.
int QGM_ResourceGameState::DrawShadow(QGM_ActorResource* actor, float farPlane) {
    // Cleared before the tests, so an early return can't leave the mark of an earlier picture,
    // which would make the laying functions use an outdated shadow.
    actor->m_flags &= ~QGM_ACTOR_SHADOWDRAWN;
    CBShadowProjector* projector = actor->m_shadowProjector.get();
    if (!Has(actor, kCastsShadow) || !actor->m_loaded || !actor->m_rootNode) return 0;
    if (!projector || !projector->GetPicture()) return 0;

    float focus[4];
    actor->GetNodePosition(actor->m_rootNode, focus);
    projector->SetFocus(focus[0], focus[1], focus[2]);
    projector->SetShadowDensity(m_shadowDensity);
    const float distance = actor->m_shadowLightDistance;
    // The light stands off from the root node along m_shadowDirection. With direction (0, 1, 0)
    // and distance 1000, it hangs 1000 above the root and looks down at it.
    projector->SetPosition(focus[0] + distance * m_shadowDirection[0], focus[1] + distance * m_shadowDirection[1],
                           focus[2] + distance * m_shadowDirection[2]);
    projector->SetViewInfo(actor->m_shadowViewAngle, actor->m_shadowViewAngle, kShadowNear, farPlane);
    projector->DrawActorInstance(&actor->m_instance, kAllPasses,
                                 BSHADOWDRAW_CLEAR | BSHADOWDRAW_INTOTARGET | BSHADOWDRAW_BACKTOSCREEN);
    // The laying functions depend on this flag, so a setup has to run before them in each picture.
    actor->m_flags |= QGM_ACTOR_SHADOWDRAWN;
    return 1;
}

int QGM_ResourceGameState::SetupShadowProjectorsForAllActors() {
    int count = 0;
    {
        QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0}});
        // Twice the distance puts the root halfway between light and far plane: for 1000 the view
        // ends at 2000, as far behind the actor as the light is in front.
        ForEachActor(
            [&](QGM_ActorResource* actor) { count += DrawShadow(actor, 2 * actor->m_shadowLightDistance); });
    }
    // The projectors worked with their own view angles; the scene needs the display's again.
    bdSetFOV(g_displaySettings.m_fovX, g_displaySettings.m_fovY);
    return count;
}

int QGM_ResourceGameState::SetupShadowProjectorForActor(QGM_ActorResource* actor) {
    QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0}});
    // Uses a fixed far plane instead of one that follows the light's distance, so a light 5000 or
    // more away would put the root beyond the view.
    const int drawn = DrawShadow(actor, kSingleShadowFar);
    bdSetFOV(g_displaySettings.m_fovX, g_displaySettings.m_fovY);
    return drawn;
}

void QGM_ResourceGameState::RenderAllActorsWithProjector(CBShadowProjector* projector, int drawActors, int stage,
                                                         float zBias) {
    // Even with drawActors set, nothing is drawn while an effect takes the whole background.
    if (!projector || m_fxManager->GetNumBgExclusiveEffects() > 0) return;
    bdSetZBias(zBias);
    {
        QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_DEPTHWRITE, 0}});
        ForEachActor([&](QGM_ActorResource* actor) {
            // Actors that receive no shadow are still drawn when the caller wants the actors
            // themselves, but without the projector.
            if (Has(actor, QGM_ACTOR_RECEIVESHADOW))
                DrawReceiver(actor, projector, drawActors, stage);
            else if (drawActors)
                actor->Draw();
        });
    }
    // Goes back to 0, not to a bias that the caller may have set before.
    bdSetZBias(0);
}

void QGM_ResourceGameState::DrawReceiver(QGM_ActorResource* actor, CBShadowProjector* projector, int drawActor,
                                         int stage) {
    // If just the shadow is wanted, actors that aren't loaded or that the projector doesn't reach
    // can be left out. If the actor itself is wanted, it has to be drawn anyway.
    if (!drawActor && !(actor->m_loaded && projector->Reaches(&actor->m_instance))) return;
    QGM_RenderStates states({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    // An actor's own projector stays off while it is drawn, or its shadow would fall on itself.
    const bool ownShadow = actor->m_shadowProjector.get() == projector;
    if (drawActor) bdSetRenderState(BRENDERSTATE_LIGHTING, Has(actor, QGM_ACTOR_LIT));
    // The style follows the pass: the shadow is part of the surface when the actor is drawn now,
    // and is laid over the picture when it is there already.
    if (!ownShadow) projector->Enable(stage, drawActor ? BSHADOWSTYLE_SURFACE : BSHADOWSTYLE_FRAMEBUFFER);
    if (drawActor)
        actor->Draw();
    else
        baDrawActorInstance(&actor->m_instance, kOpaquePasses, BPREP_IFVISIBLE | BPREP_TESTNOW);
    if (!ownShadow) projector->Disable(stage);
}

// The piece of ground where the light through that point meets it.
static void DrawGround(const float* point, const float* light, float height) {
    constexpr float kShadowRadius = 500;  // across the light
    // Goes back along the light until the height is reached. For a point at height 102, ground at
    // 2 and light (0.6, 0.8, 0), way is 100 / 0.8 = 125, so x moves by -75 and the reach is 500 /
    // 0.8 = 625. The limit of 0.3 keeps a flat light from dividing by almost zero, and the reach
    // at or below about 1667.
    const float rise = std::max(light[1], 0.3f), way = (point[1] - height) / rise;
    const float reach = kShadowRadius / rise;
    DrawShadowFloor(point[0] - light[0] * way, height, point[2] - light[2] * way, reach, reach);
}

void QGM_ResourceGameState::LayShadowsOnGround(float height) {
    const QGM_RenderStates states(
        {{BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_DEPTHWRITE, 0}, {BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    ForEachActor([&](QGM_ActorResource* actor) {
        // The flag also tells that DrawShadow found a root node, which the next lines use without
        // a test.
        if (!Has(actor, kShadowIsDrawn) || !actor->m_shadowProjector) return;
        float root[4];
        actor->GetNodePosition(actor->m_rootNode, root);
        // Stage 0 serves one actor after another, so each shadow gets its own piece of ground and
        // must be disabled before the next.
        actor->m_shadowProjector->Enable(0);
        DrawGround(root, m_shadowDirection, height);
        actor->m_shadowProjector->Disable(0);
    });
}

void QGM_ResourceGameState::RenderSecondPassShadowsWithCallback(void (*drawReceivers)(float*, float,
                                                                                      _TBRenderTarget*),
                                                                int batched) {
    if (m_fxManager->GetNumBgExclusiveEffects() > 0) return;
    QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_DEPTHWRITE, 0}});
    CBShadowProjector* enabled[kProjectorStages];
    int count = 0;
    // With ten shadows, batching calls drawReceivers twice, for eight and for two; without it
    // there are ten calls.
    const int most = batched ? kProjectorStages : 1;

    auto drawBatch = [&] {
        // Nothing is left over when the number of shadows is zero or a multiple of the batch size.
        if (!count) return;
        float origin[4] = {};
        QGM_RenderStates wrap({{BRENDERSTATE_WRAP, BWRAP_REPEAT}});
        drawReceivers(origin, 0, nullptr);
        // The index in the array is also the stage, so each projector is disabled where it was
        // enabled. Resetting count then frees all stages for the next batch.
        for (int stage = 0; stage < count; ++stage) enabled[stage]->Disable(stage);
        count = 0;
    };
    ForEachActor([&](QGM_ActorResource* actor) {
        if (!Has(actor, kShadowIsDrawn) || !actor->m_shadowProjector) return;
        enabled[count] = actor->m_shadowProjector.get();
        enabled[count]->Enable(count, batched ? BSHADOWSTYLE_BOTH : BSHADOWSTYLE_FRAMEBUFFER);
        if (++count == most) drawBatch();
    });
    // Draws the last batch if it isn't full; its projectors would otherwise stay enabled.
    drawBatch();
}
