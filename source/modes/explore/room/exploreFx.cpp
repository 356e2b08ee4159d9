/*
 * Switches a room's effects on and off by their delay, cycle and lifetime, together with the sound
 * and the hazard block that may go with them. AddEffect starts an effect once and keeps an entry
 * for it; Update then asks each entry whether it is due and calls Switch when the answer has
 * changed. PlayEffect and StopEffect just set fields that Update reads later. The effect manager
 * owns the instances and the collision system the blocks, so entries hold plain pointers that must
 * be dropped in time.
 */
#include "room/exploreFx.h"

#include <algorithm>

#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "effects/fxWater.h"
#include "resources/resourceManager.h"
#include "room/explore.h"
#include "scene/roomScript.h"
#include "sound/sfxResource.h"

namespace {

constexpr float kEffectLifetime = 10000;  // entries count their own time
constexpr float kForever = 999999;
constexpr float kSoundRange = 40;

}  // namespace

struct QGM_ExploreFX::Entry : QGM_Object {
    explicit Entry(const QGM_ExploreEffect& effect)
        : settings(effect), lifetime(effect.lifetime), delay(effect.delay), cycle(effect.onTime + effect.offTime) {}

    bool IsDue();
    void Switch(bool on);

    const QGM_ExploreEffect settings;
    float lifetime, delay, cycle;  // seconds that are left
    bool on = false;
    bool stopped = false;
    QGM_FxInstance* instance = nullptr;
    QGM_CollisionBlock* block = nullptr;
    QGM_SfxResource* sound = nullptr;
    // A tracked sound is given the address of this array. Entries are held by unique_ptr, so it
    // stays put when m_entries grows.
    float position[4] = {0, 0, 0, 1};
};

// A cycle begins with its time on.
bool QGM_ExploreFX::Entry::IsDue() {
    const float seconds = g_frame.m_gameFrameTime;
    if (delay > 0) delay -= seconds;
    if (stopped || delay > 0) return false;
    cycle -= seconds;
    // With 2 seconds on and 3 off, the cycle counts down from 5: the effect is on until it falls
    // below 3, off until it falls below 0, and then starts at 5 again.
    if (cycle < 0) cycle = settings.onTime + settings.offTime;
    // The lifetime also runs out during the time off, but not for endless effects.
    if (!(instance->m_flags & QGM_FX_ENDLESS)) lifetime -= seconds;
    const bool hasCycle = settings.onTime + settings.offTime > 0;
    return lifetime >= 0 && (!hasCycle || cycle >= settings.offTime);
}

void QGM_ExploreFX::Entry::Switch(bool nowOn) {
    on = nowOn;
    instance->m_enabled = on;
    if (block) block->m_kind = on ? QGM_BLOCK_HAZARD : QGM_BLOCK_NORMAL;
    if (!sound || sound->IsPlaying() == int(on)) return;
    if (on)
        sound->PlayLoadedSfx();
    else
        sound->StopSample();
}

QGM_ExploreFX::QGM_ExploreFX(QGM_Explore* explore) : m_explore(explore) {}
QGM_ExploreFX::~QGM_ExploreFX() = default;

void QGM_ExploreFX::AddEffect(const QGM_ExploreEffect& effect, std::unique_ptr<QGM_TransformInfo> where,
                              const _ExpSound* sound) {
    auto entry = std::make_unique<Entry>(effect);
    // The position must be read before StartEffect takes the transform over.
    if (where) where->GetPosition(entry->position);
    entry->instance = m_explore->m_fxManager->StartEffect(effect.effect, std::move(where), kEffectLifetime, 0);
    // An effect that couldn't be started gets no entry, so the other methods use the instance
    // without a check.
    if (!entry->instance) return;
    entry->instance->m_flags |= uint32_t(effect.flags);
    entry->instance->m_enabled = effect.delay <= 0;
    if (sound) {
        entry->sound = g_resourceManager->AddResource(new QGM_SfxResource(
            PackageCRC(sound->package), sound->sample.c_str(), float(sound->volume) / 255, sound->frequency,
            float(sound->pan), sound->loop, sound->tracked ? entry->position : nullptr, kSoundRange));
    }
    m_entries.push_back(std::move(entry));
}

QGM_ExploreFX::Entry* QGM_ExploreFX::ExpEffectFinder(const char* name) const {
    const auto found =
        std::ranges::find_if(m_entries, [=](const auto& entry) { return entry->settings.name == name; });
    return found == m_entries.end() ? nullptr : found->get();
}

int QGM_ExploreFX::PlayEffect(const char* name) {
    Entry* entry = ExpEffectFinder(name);
    if (!entry) return 0;
    entry->stopped = false;
    // Delay and cycle are left alone: an effect with a rhythm goes on with it and may be in its
    // time off at first.
    entry->lifetime = kForever;
    return 1;
}

int QGM_ExploreFX::StopEffect(const char* name) {
    Entry* entry = ExpEffectFinder(name);
    if (!entry) return 0;
    entry->stopped = true;
    return 1;
}

void QGM_ExploreFX::SetCollision(const char* name, float tilesX, float tilesY, float tilesZ) {
    Entry* entry = ExpEffectFinder(name);
    if (!entry) return;
    // The block is moved from the effect's position by half its size less a quarter tile: a
    // quarter tile for a width of 1, three quarters for 2. The height isn't shifted.
    const _TBVector3 middle =
        _TBVector3(entry->position) + _TBVector3{tilesX * kTile / 2 - kTile / 4, 0, tilesZ * kTile / 2 - kTile / 4};
    auto* block = new QGM_CollisionBlock(&m_explore->m_collision, QGM_BLOCK_HAZARD);
    block->m_name = "col - " + entry->settings.name;
    block->m_gravity = 0;
    block->m_collisionType = QGM_COLLIDE_NONE;
    block->m_direction = QGM_DIRECTION_FORWARD;
    block->SetPosition(middle, QGM_POS_CURRENT);
    block->SetSize(tilesX, tilesY, tilesZ);
    block->AddWaypoint(middle, 0, 0);
    entry->block = block;
}

void QGM_ExploreFX::Update() {
    // This must come first: Switch writes to the instance, which the effect manager may have
    // deleted. It also runs while the player is locked or talking, when the entries' own time
    // stands still.
    ForgetEndedEffects();
    if (m_explore->m_player->m_controlsLocked || m_explore->m_player->m_talking) return;
    for (const auto& entry : m_entries) {
        const bool due = entry->IsDue();
        if (due != entry->on) entry->Switch(due);
    }
}

// The effect manager deletes them. Their hazards go, too.
void QGM_ExploreFX::ForgetEndedEffects() {
    std::erase_if(m_entries, [this](const auto& entry) {
        const bool runs = std::ranges::any_of(m_explore->m_fxManager->m_effects, [&](const auto& effect) {
            // The address alone wouldn't do, as a new effect may be created where a deleted one
            // was.
            return effect.get() == entry->instance && effect->m_nameCRC == entry->settings.effect;
        });
        if (!runs && entry->sound) entry->sound->StopSample();
        if (!runs && entry->block) entry->block->Remove();
        return !runs;
    });
}

// Filled from the front in the order of the entries; places left over are NULL, and water beyond
// kMaxWaterAreas is left out.
std::array<QGM_FxWater*, kMaxWaterAreas> QGM_ExploreFX::GetWaterAreas() const {
    std::array<QGM_FxWater*, kMaxWaterAreas> areas = {};
    auto next = areas.begin();
    for (const auto& entry : m_entries) {
        if (entry->instance->m_type != QGM_FX_WATER) continue;
        *next++ = static_cast<QGM_FxWater*>(entry->instance);
        if (next == areas.end()) break;
    }
    return areas;
}

// The effect and its sound go on without the hazard; Switch checks for NULL.
void QGM_ExploreFX::LetGo(const QGM_CollisionBlock* removed) {
    for (const auto& entry : m_entries)
        if (entry->block == removed) entry->block = nullptr;
}
