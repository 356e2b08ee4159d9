// Sets the six values of a rumble, shows how its strength goes up and down, and plays it on the first pad. The
// values go into an effect by hand.
#pragma once

#include "bInput/rumble.h"
#include "debug/debugList.h"
#include "states/resourceGameState.h"

class QGM_RumbleEditor : public QGM_ResourceGameState {
  public:
    explicit QGM_RumbleEditor(const char* name);

    void Draw() override;
    void Update() override;

    _TBRumbleBatchEffect m_rumble{.strength = 32767, .duration = 1001, .attack = 0, .sustain = 0};

  private:
    void PlayRumbleEffect();
    float StrengthAt(float milliseconds) const;  // 0 to 1
    void DrawRumbleGraph();

    QGM_DebugList m_list;
    float m_playClock = -1;  // seconds since the last play; below 0 once it has ended
    float m_playLength = 0;
};
