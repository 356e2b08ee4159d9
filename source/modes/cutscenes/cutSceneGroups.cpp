// Groups of actors, with the light and the effects that belong to them.
#include <algorithm>

#include "core/colour.h"
#include "cutScene.h"
#include "cutSceneActor.h"
#include "effects/fxManager.h"
#include "effects/light.h"

// ---- Who is seen

void QGM_CutScene::HideActor(QGM_CutSceneActor* actor) {
    // A shadow mesh shows nothing but the shadows on it, so taking the flag away is enough to make
    // it vanish. It returns before HideMe and before its effects are stopped.
    if (actor->m_isShadowMesh) {
        actor->m_flags &= ~QGM_ACTOR_RECEIVESHADOW;
        return;
    }
    actor->HideMe();
    m_fxManager->StopAllEffectsOnActor(actor);
}

void QGM_CutScene::ShowActor(QGM_CutSceneActor* actor) {
    if (actor->m_isShadowMesh)
        actor->m_flags |= QGM_ACTOR_RECEIVESHADOW;
    else
        actor->ShowMe();
}

void QGM_CutScene::HideGroup(int group) {
    for (QGM_CutSceneActor* actor : m_actors)
        if (actor->m_group == group) HideActor(actor);
    StopRoomEffects(group);
}

void QGM_CutScene::ShowGroup(int group) {
    for (QGM_CutSceneActor* actor : m_actors)
        if (actor->m_group == group) ShowActor(actor);
    StartRoomEffects(group);
    SetLighting(group);
}

// The other groups are found through their actors, so a group with three of them is hidden three
// times; by the second time its room effects have no handle left to stop. The chosen group comes
// last, and only showing a group changes the light.
void QGM_CutScene::SetGroup(int group) {
    for (const QGM_CutSceneActor* actor : m_actors)
        if (actor->m_group != group) HideGroup(actor->m_group);
    ShowGroup(group);
}

// ---- Effects of rooms

void QGM_CutScene::StartRoomEffects(int group) {
    // The handle in running doubles as a guard: showing a group that is already shown starts no
    // second copy of its effects.
    for (RoomEffect& room : m_roomEffects) {
        if (room.group != group || room.running) continue;
        const QGM_SceneEffect& effect = room.effect;
        room.running = m_fxManager->StartEffect(
            effect.effect.c_str(), std::make_unique<QGM_VectorTransformInfo>(effect.position, effect.orientation),
            effect.isNeverEnding ? kUntilStopped : effect.lifetime, 0);
    }
}

// The handle is cleared as it is passed on, so that StartRoomEffects can start the effect afresh
// later.
void QGM_CutScene::StopRoomEffects(int group) {
    for (RoomEffect& room : m_roomEffects)
        if (room.group == group && room.running) m_fxManager->StopEffect(std::exchange(room.running, nullptr));
}

// ---- Light

// What the scene itself says of a group stays, whatever its rooms have.
void QGM_CutScene::AddLighting(const GroupLighting& lighting) {
    // Only an entry marked replaceable is overwritten. Beside a fixed one the new entry goes to
    // the end, where SetLighting, which takes the first match, doesn't reach it.
    const auto old = std::ranges::find_if(m_lightings, [&](const GroupLighting& other) {
        return other.group == lighting.group && other.isReplaceable;
    });
    if (old == m_lightings.end())
        m_lightings.push_back(lighting);
    else
        *old = lighting;
}

// A group without an entry keeps the light that is already there.
void QGM_CutScene::SetLighting(int group) {
    const auto lighting = std::ranges::find(m_lightings, group, &GroupLighting::group);
    if (lighting != m_lightings.end()) Light(*lighting);
}

void QGM_CutScene::Light(const _QGM_CutSceneLighting& lighting) {
    std::ranges::copy(lighting.ambient, m_ambientColour);
    ResetAmbientLight();
    const QGM_Colour colour = MakeColour(lighting.sun[0], lighting.sun[1], lighting.sun[2]);
    m_sun->SetAsDirectional(lighting.sunDirection);  // first: a light without a kind takes no colour
    m_sun->SetColour(colour.r, colour.g, colour.b);
    bUnit(_TBVector3(lighting.shadowDirection)).Store(m_shadowDirection);
}
