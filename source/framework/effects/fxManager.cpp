/*
 * Keeps up to 64 effects in slots: starting one fills the lowest empty slot, and stopping or dying
 * empties it again. The methods that stop, update and draw are thin filters over a few templates
 * that walk the slots with a predicate. The update itself runs as such a predicate, so an effect
 * that reports its death is deleted on the spot. Managers also register themselves in a shared
 * list, through which ForgetActor reaches the effects of every game state.
 */
#include "effects/fxManager.h"

#include <algorithm>

#include "bKernel/timer.h"
#include "core/frameInfo.h"
#include "core/objectList.h"
#include "core/renderStates.h"
#include "debug/debugDisplay.h"
#include "effects/fxRumble.h"
#include "progress/gameData.h"

namespace {

constexpr float kEndlessLifetime = 9;  // what an endless effect shows over its lifetime takes so long
constexpr char kSingleEffect[] = "omrahrobot2";
constexpr float kSingleEffectExtra = 0.5f;

QGM_ObjectList<QGM_FxManager> g_managers;

// The type is checked before the cast, so each transform type from QGM_TRANSFORM_ACTOR on has to
// be a QGM_ActorTransformInfo. An effect without a transform is on no actor.
bool IsOn(const QGM_FxInstance& effect, const QGM_ActorResource* actor) {
    const QGM_TransformInfo* where = effect.m_where.get();
    return where && where->GetType() >= QGM_TRANSFORM_ACTOR &&
           static_cast<const QGM_ActorTransformInfo*>(where)->GetActor() == actor;
}

// Its slot is empty before it is deleted, since others look at the slots.
void Delete(std::unique_ptr<QGM_FxInstance>& slot) {
    const std::unique_ptr<QGM_FxInstance> effect = std::move(slot);
}

bool IsExclusive(const QGM_FxInstance& effect) { return g_fxTypes[effect.m_type].exclusive; }

}  // namespace

QGM_FxManager::QGM_FxManager(QGM_ResourceGameState* state) : m_state(state) { g_managers.Add(this); }

QGM_FxManager::~QGM_FxManager() {
    // The effects hold a pointer to this manager, so they go while it is still whole.
    StopAllEffects();
    g_managers.Remove(this);
}

// ---- Starting

QGM_FxInstance* QGM_FxManager::StartEffect(NameCRC name, std::unique_ptr<QGM_TransformInfo> where, float lifetime,
                                           int value) {
    const _QGM_Fx* const definition = g_fxData ? g_fxData->FindEffect(name) : nullptr;
    const auto slot = std::find(m_effects.begin(), m_effects.end(), nullptr);
    // With all slots taken nothing starts, as no running effect makes room. The transform was
    // handed over with the call, so it is destroyed when the start fails.
    if (!definition || slot == m_effects.end()) return nullptr;
    if (definition->type < 0 || definition->type >= QGM_FX_COUNT) return nullptr;
    const QGM_FxType& type = g_fxTypes[definition->type];
    if (!type.make) return nullptr;

    const bool endless = lifetime == kUntilStopped;
    if (!type.placed) where.reset();
    QGM_FxStart start = {this, definition, std::move(where), endless ? kEndlessLifetime : lifetime, value};
    slot->reset(type.make(start));
    // Set after the constructor of the kind has run, which therefore sees a lifetime of 9 seconds
    // but not yet the flag.
    if (endless) (*slot)->m_flags |= QGM_FX_ENDLESS;
    return slot->get();
}

// One kind goes on instead of starting again.
QGM_FxInstance* QGM_FxManager::StartEffect(const char* name, std::unique_ptr<QGM_TransformInfo> where,
                                           float lifetime, int value) {
    const NameCRC nameCRC = bkStringCRC(name);
    // All running effects of this name restart, and the one in the highest slot is returned; the
    // new transform, lifetime and value are then dropped. Calling the overload that takes a
    // NameCRC skips this check.
    if (nameCRC == bkStringCRC(kSingleEffect)) {
        QGM_FxInstance* running = nullptr;
        for (const auto& effect : m_effects) {
            if (!effect || effect->m_nameCRC != nameCRC) continue;
            running = effect.get();
            running->Restart();
        }
        if (running) return running;
        // A lifetime of 3 becomes 3.5. The endless -1 is left alone, as -0.5 would no longer be
        // recognised as endless.
        if (lifetime != kUntilStopped) lifetime += kSingleEffectExtra;
    }
    return StartEffect(nameCRC, std::move(where), lifetime, value);
}

QGM_FxInstance* QGM_FxManager::StartRumbleEffect(NameCRC name, int pad) {
    const _QGM_Fx* const definition = g_fxData ? g_fxData->FindEffect(name) : nullptr;
    const auto slot = std::find(m_effects.begin(), m_effects.end(), nullptr);
    if (!g_gameSave.m_options.m_rumble || !definition || slot == m_effects.end()) return nullptr;
    if (definition->type != QGM_FX_RUMBLE) return nullptr;
    // There is no transform, and the lifetime stays 0. The effect is made directly instead of
    // through the type table, because QGM_FxStart has no field for the pad.
    QGM_FxStart start = {.manager = this, .definition = definition};
    slot->reset(new QGM_FxRumble(start, pad));
    return slot->get();
}

// ---- Stopping

template <class Matches>
void QGM_FxManager::StopAll(Matches matches) {
    // The predicate runs once for each filled slot, from the lowest up. It may change the effect,
    // which UpdateThose relies on.
    for (auto& slot : m_effects)
        if (slot && matches(*slot)) Delete(slot);
}

// Searches from the highest slot down, which need not find the newest effect: if slots 0 and 1 are
// filled, slot 0 is freed and a third effect starts, that one takes slot 0, and the older one in
// slot 1 is stopped first.
template <class Matches>
void QGM_FxManager::StopLast(Matches matches) {
    const auto found = std::find_if(m_effects.rbegin(), m_effects.rend(),
                                    [&](const auto& effect) { return effect && matches(*effect); });
    if (found != m_effects.rend()) Delete(*found);
}

void QGM_FxManager::StopEffect(NameCRC name) {
    StopLast([=](const QGM_FxInstance& effect) { return effect.m_nameCRC == name; });
}

// The argument is only compared with the addresses in the slots, so null stops nothing.
void QGM_FxManager::StopEffect(const QGM_FxInstance* effect) {
    StopLast([=](const QGM_FxInstance& other) { return &other == effect; });
}

void QGM_FxManager::StopAllEffects() {
    StopAll([](const QGM_FxInstance&) { return true; });
}

void QGM_FxManager::StopAllVolitileEffects() {
    StopAll([](const QGM_FxInstance& effect) { return effect.m_flags & QGM_FX_VOLATILE; });
}

void QGM_FxManager::StopAllBackgroundExclusiveEffects() { StopAll(IsExclusive); }

void QGM_FxManager::StopAllEffectsOfType(QGM_EFxType type) {
    StopAll([=](const QGM_FxInstance& effect) { return effect.m_type == type; });
}

void QGM_FxManager::StopAllEffectsOnActor(const QGM_ActorResource* actor) {
    StopAll([=](const QGM_FxInstance& effect) { return IsOn(effect, actor); });
}

void QGM_FxManager::ForgetActor(const QGM_ActorResource* actor) {
    for (QGM_FxManager* manager : g_managers) manager->StopAllEffectsOnActor(actor);
}

// ---- Every frame

void QGM_FxManager::Update() { UpdateThose(0); }
void QGM_FxManager::UpdatePausedEffects() { UpdateThose(1); }

// Expects exactly 0 or 1, because the value is compared with a bool. An effect that is disabled,
// belongs to the other pass or lacks its definition keeps its slot without being updated.
void QGM_FxManager::UpdateThose(int whenPaused) {
    StopAll([=](QGM_FxInstance& effect) {
        if (!effect.m_enabled || (effect.m_updateWhenPaused != 0) != whenPaused) return false;
        return effect.FindDefinition() && !effect.Update(g_frame.m_gameFrameTime);
    });
}

// Disabled effects count too, as they still hold their slots.
int QGM_FxManager::GetNumBgExclusiveEffects() const {
    return int(std::ranges::count_if(m_effects, [](const auto& effect) { return effect && IsExclusive(*effect); }));
}

// Kinds set what they need beyond this.
template <class Matches>
void QGM_FxManager::DrawAll(Matches matches) {
    const QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_LIGHTING, 0}});
    bdPushProjectionMode(BPROJECTION_PERSPECTIVE);
    for (const auto& effect : m_effects) {
        if (!effect || !matches(*effect) || !effect->m_enabled || !effect->FindDefinition()) continue;
        const uint64_t start = bkTimerRead();
        // Set again for each effect, so that the mode and matrix one kind leaves behind don't
        // reach the next.
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        bdSetIdentityObjectMatrix();
        effect->Draw();
        // Seconds times 60: a draw of 1 ms counts as 0.06 frames, which the debug display shows as
        // about 60.
        effect->m_drawTime = 60 * float(bkTimerDelta(start, bkTimerRead())) / float(bTimerFrequency);
    }
    bdPopProjectionMode();
    bdSetIdentityObjectMatrix();
}

void QGM_FxManager::DrawBackgroundFx() {
    const QGM_RenderStates states({{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}, {BRENDERSTATE_DEPTHWRITE, 0}});
    DrawAll([](const QGM_FxInstance& effect) { return g_fxTypes[effect.m_type].pass == QGM_FXPASS_BACKGROUND; });
}

// Leaves out those with the overlay flag, since DrawOverOverlayFx draws them whatever their pass.
void QGM_FxManager::DrawForegroundFx() {
    DrawAll([](const QGM_FxInstance& effect) {
        return g_fxTypes[effect.m_type].pass == QGM_FXPASS_FOREGROUND && !(effect.m_flags & QGM_FX_OVEROVERLAYS);
    });
}

void QGM_FxManager::DrawOverOverlayFx() {
    DrawAll([](const QGM_FxInstance& effect) { return effect.m_flags & QGM_FX_OVEROVERLAYS; });
}

void QGM_FxManager::DisplayDebugInfo() {
    constexpr float kTop = 215, kFirstRow = 183, kRow = 16;
    static constexpr float kColumns[] = {-220, -90, 40, 170};
    // Indexed by m_state, so the order has to follow QGM_EFxState.
    constexpr struct {
        const char* word;
        QGM_Colour colour;
    } kStates[] = {{"Initialising", {100, 100, 0}},
                   {"Alive", {20, 100, 20}},
                   {"Shutdown", {10, 10, 100}},
                   {"Death", {0, 0, 100}}};
    const auto print = [](int column, float y, const char* text, QGM_Colour colour = {100, 100, 0}) {
        g_debug.ScreenPrint(kColumns[column], y, text, colour.r, colour.g, colour.b, nullptr);
    };
    print(0, kTop, "Effect");
    print(1, kTop, "Time Out");
    print(2, kTop, "Draw Time (1/1000ths of frame)");
    float y = kFirstRow;
    for (const auto& effect : m_effects) {
        if (effect) {
            char timeLeft[32], drawTime[32];
            std::snprintf(timeLeft, sizeof timeLeft, "%.2f", double(effect->m_lifetime - effect->m_age));
            std::snprintf(drawTime, sizeof drawTime, "%d", int(effect->m_drawTime * 1000));
            print(0, y, effect->m_name.c_str());
            print(1, y, timeLeft);
            print(2, y, drawTime);
            print(3, y, kStates[effect->m_state].word, kStates[effect->m_state].colour);
        } else {
            for (int column = 0; column < 3; ++column) print(column, y, "----");
        }
        // Empty slots take up a row as well, so an effect stays on the same row while it runs:
        // slot 3 is at 183 - 48 = 135.
        y -= kRow;
    }
}
