// Effects by name. Without definitions of effects none starts, and every pass draws nothing.
#pragma once

#include <memory>

#include "bKernel/crc.h"
#include "core/gameObject.h"
#include "effects/transformInfo.h"

enum QGM_EFxFlag : uint32_t {
    QGM_FX_VOLATILE = 0x04,
    QGM_FX_ENDLESS = 0x08,
    QGM_FX_OVEROVERLAYS = 0x20,
};

constexpr float kUntilStopped = -1;  // a lifetime

class QGM_FxInstance : public QGM_Object {
  public:
    virtual ~QGM_FxInstance() = default;
    virtual void Draw() {}

    uint32_t m_flags = 0;
    int m_updateWhenPaused = 0;
};

class QGM_FxManager : public QGM_Object {
  public:
    // NULL when the effect can't start; `where` is freed then. Lifetime in seconds.
    QGM_FxInstance* StartEffect(NameCRC name, std::unique_ptr<QGM_TransformInfo> where, float lifetime, int value);
    QGM_FxInstance* StartEffect(const char* name, std::unique_ptr<QGM_TransformInfo> where, float lifetime,
                                int value) {
        return StartEffect(bkStringCRC(name), std::move(where), lifetime, value);
    }
    void StopEffect(const char*) {}
    void StopEffect(QGM_FxInstance*) {}
    void StopAllEffects() {}
    void StopAllEffectsOnActor(QGM_ActorResource*) {}

    void Update() {}
    void UpdatePausedEffects() {}
    void DrawBackgroundFx() {}
    void DrawForegroundFx() {}
    void DrawOverOverlayFx() {}
    int GetNumBgExclusiveEffects() const { return 0; }  // effects that take the whole background
    void DisplayDebugInfo() {}
};

inline QGM_FxManager* g_currFxManager = nullptr;  // of the active state; NULL between states

// The definitions, read from scripts.
class QGM_FxData : public QGM_Object {};

inline QGM_FxData* g_fxData = nullptr;
