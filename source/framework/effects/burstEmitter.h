// Throws out bursts of sprites. The kinds share the parameters 0 to 24 of their definitions, and differ in where a
// burst comes from and in how a sprite turns. An odd number n of sprites that is spread evenly over n / 2 turns
// about x makes a flat ring.
#pragma once

#include "effects/spriteSystem.h"

class QGM_BurstEmitter : public QGM_SpriteSystem {
  public:
    int Update(float seconds) override;

  protected:
    struct Style {
        int spinParameter = 25;    // turning speed, and how much may come on top, in half turns a second
        bool anyAngle = false;     // at the start, even if the sprites don't turn
        bool fillsTheWay = false;  // a moving emitter leaves sprites all along its way since the last burst
        float full[4] = {117, 127, 127, 128};  // bytes of a full colour
    };
    QGM_BurstEmitter(QGM_FxStart& start, const Style& style);

    // The point that the next burst comes from, and how the emitter is turned. 0: nothing comes now.
    virtual int FindSource(float* point, float (*orientation)[4]);
    // Last changes to a sprite, which flies in this direction.
    virtual void OnBorn(QGM_Sprite&, const float* /*direction*/, float /*duration*/) {}

  private:
    struct Burst {
        float source[4] = {0, 0, 0, 1};
        float orientation[4][4];
        int count;
        bool even;  // spread evenly instead of at random
    };
    void Emit();
    int Emit(QGM_Sprite& sprite, const Burst& burst, int index);

    const Style m_style;
    float m_timer = 0;
    float m_lastSource[4];
    bool m_hasLastSource = false;
};
