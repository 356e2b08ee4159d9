// Scenery, effects, light and the camera, as the shared reader gives them.
#include <algorithm>

#include "bMaths/euler.h"
#include "bMaths/matrix.h"
#include "bMaths/quaternion.h"
#include "effects/fxInstance.h"
#include "effects/light.h"
#include "effects/transformInfo.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "room/explore.h"
#include "script/parserExplore.h"

// ---- ACTOR

static uint32_t FlagsOf(const QGM_SceneActor& section) {
    // A shadow mesh takes RECEIVESHADOW in place of DRAWN, so an actor has exactly one of the two.
    // A plain mesh that receives light ends up with ANIMATED, UPDATED, FOGGED, DRAWN and LIT.
    uint32_t flags = QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED | QGM_ACTOR_FOGGED;
    flags |= section.isShadowMesh ? QGM_ACTOR_RECEIVESHADOW : QGM_ACTOR_DRAWN;
    if (section.receivesLight) flags |= QGM_ACTOR_LIT;
    if (section.hasEnvironmentMap) flags |= QGM_ACTOR_ENVIRONMENT;
    return flags;
}

int QGM_ParserExplore::AddActor(const std::string&) {
    QGM_SceneActor section;
    if (!ReadSceneActor(*this, section)) return 0;
    // The actor is registered with the resource manager first; what follows works on the pointer
    // that AddResource returns.
    auto* actor = g_resourceManager->AddResource(
        new QGM_ActorResource(RoomPackage(), section.mesh.c_str(), nullptr, FlagsOf(section)));
    // Position and next position start equal, so the actor has no movement pending. Tile 3 becomes
    // 3 * kTile on each axis.
    for (int axis = 0; axis < 3; ++axis)
        actor->m_position[axis] = actor->m_nextPosition[axis] = float(section.tile[axis]) * kTile;
    float rotation[4][4];
    // The script gives three angles but the actor keeps a quaternion, so the matrix is only a step
    // between them.
    bmMatXYZRotation(rotation, section.rotation[0], section.rotation[1], section.rotation[2]);
    bmMatrixToQuat(actor->m_orientation, rotation);
    // One number serves as both switch and value: 0 means no exit marker, anything else is the
    // alpha it is faded to. The room keeps the pointer in m_exitMarkers.
    if (section.exitMarker) {
        actor->m_faded = true;
        actor->m_alpha = section.exitMarker;
        m_explore->m_exitMarkers.push_back(actor);
    }
    if (section.isPlaying)
        actor->PlayAnim(section.anim.c_str(), section.animCount != 1, section.animQueued, section.animSpeed);
    return 1;
}

// ---- EFFECT

int QGM_ParserExplore::AddEffect(const std::string& name) {
    QGM_SceneEffect section;
    if (!ReadSceneEffect(*this, section)) return 0;
    // The effect is given by the CRC of its name, while the section's own name stays text because
    // SetCollision finds the effect by it below.
    const QGM_ExploreEffect effect = {.name = name,
                                      .effect = bkStringCRC(section.effect.c_str()),
                                      .onTime = section.onTime,
                                      .offTime = section.offTime,
                                      .lifetime = section.lifetime,
                                      .delay = section.startDelay,
                                      .flags = section.isNeverEnding ? int(QGM_FX_ENDLESS) : 0};
    // The transform is handed over with its ownership. The sound is only pointed to and belongs to
    // the local section, so the pointer is good no longer than this call of the function. A sound
    // without a sample counts as none.
    m_explore->m_roomFx.AddEffect(effect,
                                  std::make_unique<QGM_VectorTransformInfo>(section.position, section.orientation),
                                  section.sound.sample.empty() ? nullptr : &section.sound);
    // Needs the effect to be added already, as it goes by name. The first size alone decides: with
    // 0 there, the other two are ignored.
    if (section.size[0] > 0)
        m_explore->m_roomFx.SetCollision(name.c_str(), section.size[0], section.size[1], section.size[2]);
    return 1;
}

// ---- SUN and SHADOWPROJECTOR

static void Light(QGM_Explore& room, const QGM_SceneLight& light) {
    // Script colours are scaled to these, so a sun of 1, 1, 1 becomes 117, 127, 127.
    constexpr float kFullRed = 117, kFull = 127;  // a little colder than the script says
    // The first component stands for the whole colour: if it wasn't said, the room keeps its
    // ambient light. The reset follows the copy so that it works with the new colour.
    if (light.ambient[0] != QGM_SceneLight::kNotSaid) {
        std::ranges::copy(light.ambient, room.m_ambientColour);
        room.ResetAmbientLight();
    }
    const auto [red, green, blue] = light.sun;
    if (red != QGM_SceneLight::kNotSaid)
        room.m_sun->SetColour(int(red * kFullRed), int(green * kFull), int(blue * kFull));
}

int QGM_ParserExplore::AddSun(const std::string&) {
    QGM_SceneLight section;
    if (!ReadSceneLight(*this, section)) return 0;
    Light(*m_explore, section);
    // A direction of length zero points nowhere and leaves the sun's direction as it was.
    if (bLength(_TBVector3(section.direction)) > 0) m_explore->m_sun->SetAsDirectional(section.direction);
    return 1;
}

int QGM_ParserExplore::AddShadowProjector(const std::string&) {
    QGM_SceneLight section;
    if (!ReadSceneLight(*this, section)) return 0;
    // This section can set the ambient and sun colours too, so where it and a SUN section both
    // give one, the later wins.
    Light(*m_explore, section);
    const _TBVector3 direction(section.direction);
    // Stored with length 1, unlike the sun's direction, which is passed on as read. The test also
    // keeps bUnit from a vector that has no length to divide by.
    if (bLength(direction) > 0) bUnit(direction).Store(m_explore->m_shadowDirection);
    return 1;
}

// ---- EXPLORECAMERA and CAMERACASE

int QGM_ParserExplore::AddCamera(const std::string&) {
    QGM_SceneView view;
    // The reader starts from the present settings, so what the section doesn't mention keeps its
    // value. They are written back only when the whole section was read.
    view.camera = m_explore->m_camera.m_settings;
    if (!ReadSceneView(*this, view)) return 0;
    m_explore->m_camera.m_settings = view.camera;
    if (!view.environmentMap.empty()) {
        // The map is looked for in the package of this very room, under its textures folder.
        const std::string package = RoomPackageName(QGM_ELevel(m_explore->m_district), m_explore->m_room);
        m_explore->SetEnvironmentMap(package.c_str(), ("textures\\" + view.environmentMap).c_str());
    }
    if (view.isFoggy) {
        m_explore->m_fogEnabled = 1;
        // The five fog numbers are near, far, then red, green and blue from index 2. InitFog comes
        // last, once all of them are in place.
        m_explore->m_fogNear = view.fog[0];
        m_explore->m_fogFar = view.fog[1];
        std::copy_n(view.fog + 2, 3, m_explore->m_fogColour);
        m_explore->InitFog();
    }
    return 1;
}

namespace {

struct Case {
    float position[3] = {}, lookAt[3] = {};
    float finalPosition[3] = {}, finalLookAt[3] = {};  // looks are counted from the positions
    float transition = 0, delay = 0;
    int canBeSkipped = 1;
};

constexpr QGM_ScriptField<Case> kCaseFields[] = {
    {RoomWord("POSITION"), &Case::position},           {RoomWord("LOOKAT"), &Case::lookAt},
    {RoomWord("FINALPOSITION"), &Case::finalPosition}, {RoomWord("FINALLOOKAT"), &Case::finalLookAt},
    {RoomWord("TRANSITION"), &Case::transition},       {RoomWord("DELAY"), &Case::delay},
    {RoomWord("CANBESKIPPED"), &Case::canBeSkipped},
};

}  // namespace

// Fills the next free entry of the camera's fixed set of cases. The count moves on only after a
// good read, so a faulty section uses up no entry.
int QGM_ParserExplore::AddCameraCase(const std::string& name) {
    auto& cases = m_explore->m_camera.m_cases;
    // Tested before anything is read, as the index below would otherwise run past the end.
    if (m_cameraCases == cases.size()) return ReportTooMany();
    Case section;
    if (!ReadBody(kCaseFields, section)) return 0;
    const _TBVector3 start(section.position), end(section.finalPosition);
    // The looks become absolute here: a start of 10, 0, 5 with a LOOKAT of 0, 0, -3 looks at 10,
    // 0, 2. Without a LOOKAT the point looked at is the position itself.
    cases[m_cameraCases++] = {.name = name,
                              .startPosition = start,
                              .startLookAt = start + _TBVector3(section.lookAt),
                              .finalPosition = end,
                              .finalLookAt = end + _TBVector3(section.finalLookAt),
                              .transition = section.transition,
                              .delay = section.delay,
                              .canBeSkipped = section.canBeSkipped};
    return 1;
}
