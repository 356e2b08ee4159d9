/*
 * Sets the stage for a battle from one table of looks: SetArena swaps the ground and sky models,
 * copies fog and ambient light into the game state and colours the key light. The level and
 * variant stored there decide what GetMusic, LightFace and SetArenaPriority pick later. Both
 * lights are made by the first SetArena and kept through later ones, so AimLights and LightFace
 * need a SetArena before them.
 */
#include "fight/battleArena.h"

#include <algorithm>

#include "effects/light.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "states/resourceGameState.h"

namespace {

struct ArenaLook {
    int keyLight[3];
    int faceLight[3];  // shines alone on a commentator, whose skin must look like skin
    float ambient[3];
    bool fogged;
    float fogColour[3];
    const char* music;
};

constexpr ArenaLook kLooks[] = {
    {{90, 90, 90}, {90, 90, 90}, {0.4f, 0.4f, 0.4f}, false, {}, "battle_residential.wav"},
    {{90, 90, 90}, {90, 90, 90}, {0.4f, 0.4f, 0.4f}, true, {200, 195, 190}, "battle_plumbrookday.wav"},
    {{40, 70, 90}, {88, 72, 68}, {0.2f, 0.2f, 0.3f}, true, {}, "battle_plumbrooknight.wav"},
    {{90, 70, 50}, {76, 72, 66}, {0.4f, 0.3f, 0.2f}, true, {}, "battle_construction.wav"},
    {{50, 70, 90}, {90, 76, 70}, {0.2f, 0.2f, 0.3f}, true, {}, "battle_vossabase.wav"},
    {{48, 65, 52}, {88, 50, 48}, {0.2f, 0.45f, 0.35f}, false, {}, "battle_vossabase.wav"},  // its control room
};
static_assert(std::size(kLooks) == QGM_LEVEL_COUNT + 1);

// Variant 1 is the row after its level's own, so the level with two looks must be the last one.
// The table has six rows for five levels: level 4 with variant 1 gives row 5, the control room.
const ArenaLook& FindLook(QGM_ELevel level, int variant) { return kLooks[level + variant]; }

constexpr float kFloor = -2.5f;
constexpr float kFogNear = 1250, kFogFar = 15000;
constexpr int kFillLight = 127;
constexpr uint32_t kArenaFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_SCENERY;

QGM_ActorResource* AddModel(const std::string& package, const char* file, uint32_t flags) {
    auto* actor = g_resourceManager->AddResource(new QGM_ActorResource(PackageCRC(package), file, nullptr, flags));
    actor->m_position[1] = actor->m_nextPosition[1] = kFloor;
    return actor;
}

}  // namespace

void QGM_BattleArena::SetArena(QGM_ELevel level, int variant) {
    for (QGM_ActorResource* actor : {m_ground, m_sky})
        if (actor) g_resourceManager->RemoveResource(actor);
    m_level = level;
    // Any other level is forced to variant 0, or the index would slip into the next level's row:
    // level 1 with variant 1 would get the look of level 2.
    m_variant = level == QGM_LEVEL_VOSSABASE ? variant : 0;
    const std::string package = ArenaPackageName(m_level, m_variant);
    // The ground takes the fog, the sky is left out of it.
    m_ground = AddModel(package, "meshes\\arena.obe", kArenaFlags | QGM_ACTOR_FOGGED);
    m_sky = AddModel(package, "meshes\\arenasky.obe", kArenaFlags);

    const ArenaLook& look = FindLook(m_level, m_variant);
    m_state->m_fogEnabled = look.fogged;
    std::ranges::copy(look.fogColour, m_state->m_fogColour);
    m_state->m_fogNear = kFogNear;
    m_state->m_fogFar = kFogFar;
    std::ranges::copy(look.ambient, m_state->m_ambientColour);
    // The lights must exist before the key light gets its colour.
    if (!m_keyLight) CreateLights();
    SetKeyLight(look.keyLight);
}

void QGM_BattleArena::CreateLights() {
    constexpr float kDirection[4] = {1, 1, 1, 1};
    for (QGM_LightSource** light : {&m_keyLight, &m_fillLight})
        *light = m_state->m_lightManager->AddLightSource(new QGM_LightSource(0));
    AimLights(kDirection);
    m_fillLight->SetColour(kFillLight, kFillLight, kFillLight);
}

void QGM_BattleArena::SetArenaPriority() {
    // The loop marks the current arena as not needed too, so its own priority has to be set
    // afterwards.
    for (int level = 0; level < QGM_LEVEL_COUNT; ++level) {
        for (int variant : {0, 1})
            g_packageManager->SetArenaPackagePriority(QGM_ELevel(level), variant, QGM_PRIORITY_NOTNEEDED);
    }
    g_packageManager->SetArenaPackagePriority(m_level, m_variant, QGM_PRIORITY_NEEDED);
}

void QGM_BattleArena::ResortArenaResource() { m_state->MoveResourceToTopOfList(m_ground); }

void QGM_BattleArena::SetVisible(int visible) {
    // Both models are used unchecked, so SetArena must have run.
    for (QGM_ActorResource* actor : {m_ground, m_sky})
        actor->m_flags = visible ? actor->m_flags | QGM_ACTOR_DRAWN : actor->m_flags & ~QGM_ACTOR_DRAWN;
}

const char* QGM_BattleArena::GetMusic() const { return FindLook(m_level, m_variant).music; }

void QGM_BattleArena::AimLights(const float* direction) {
    m_keyLight->SetAsDirectional(direction);
    m_fillLight->SetAsDirectional(direction);
}

void QGM_BattleArena::LightFace(int on) {
    // Switching off reads the key colour from the table again, so nothing needs to be saved while
    // the face is lit.
    const ArenaLook& look = FindLook(m_level, m_variant);
    SetKeyLight(on ? look.faceLight : look.keyLight);
    on ? m_fillLight->Disable() : m_fillLight->Enable();
}

void QGM_BattleArena::SetKeyLight(const int* colour) { m_keyLight->SetColour(colour[0], colour[1], colour[2]); }
