// The effects of a game state, started and stopped by name. It owns them.
#pragma once

#include <array>

#include "effects/fxInstance.h"

class QGM_ResourceGameState;

class QGM_FxManager : public QGM_Object {
  public:
    explicit QGM_FxManager(QGM_ResourceGameState* state);
    QGM_FxManager(const QGM_FxManager&) = delete;
    ~QGM_FxManager();

    // NULL when the effect can't start. Lifetime in seconds; the value is for electricity conductors, which join
    // those of the same value.
    QGM_FxInstance* StartEffect(NameCRC name, std::unique_ptr<QGM_TransformInfo> where, float lifetime, int value);
    QGM_FxInstance* StartEffect(const char* name, std::unique_ptr<QGM_TransformInfo> where, float lifetime,
                                int value);

    // NULL also while the player's options turn it off.
    QGM_FxInstance* StartRumbleEffect(NameCRC name, int pad);
    QGM_FxInstance* StartRumbleEffect(const char* name, int pad) {
        return StartRumbleEffect(bkStringCRC(name), pad);
    }

    void StopEffect(NameCRC name);  // one of them: the one in the highest slot
    void StopEffect(const char* name) { StopEffect(bkStringCRC(name)); }
    void StopEffect(const QGM_FxInstance* effect);
    void StopAllEffects();
    void StopAllVolitileEffects();
    void StopAllBackgroundExclusiveEffects();
    void StopAllEffectsOfType(QGM_EFxType type);
    void StopAllEffectsOnActor(const QGM_ActorResource* actor);
    static void ForgetActor(const QGM_ActorResource* actor);  // stops the effects of all states on it

    void Update();
    void UpdatePausedEffects();  // those that go on while the game is paused
    void DrawBackgroundFx();
    void DrawForegroundFx();
    void DrawOverOverlayFx();
    int GetNumBgExclusiveEffects() const;  // effects that take the whole background
    void DisplayDebugInfo();

    QGM_ResourceGameState* const m_state;
    std::array<std::unique_ptr<QGM_FxInstance>, 64> m_effects;

  private:
    template <class Matches>
    void StopAll(Matches matches);
    template <class Matches>
    void StopLast(Matches matches);
    void UpdateThose(int whenPaused);
    template <class Matches>
    void DrawAll(Matches matches);
};

inline QGM_FxManager* g_currFxManager = nullptr;  // of the active state; NULL between states
