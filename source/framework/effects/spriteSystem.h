// The base of kinds that show textured pictures which face the viewer, under simple physics.
#pragma once

#include <vector>

#include "effects/fxInstance.h"

// Sizes are half extents. All rates are per second.
struct QGM_Sprite {
    float position[4] = {0, 0, 0, 1};
    float velocity[3] = {};
    float acceleration[3] = {};
    float colour[4] = {};           // in bytes
    float earlyColourRate[4] = {};  // while there is more life left than at the switch time
    float lateColourRate[4] = {};
    float height = 0, heightRate = 0;  // sizes change after the switch time
    float width = 0, widthRate = 0;
    float angle = 0, angularSpeed = 0;
    float life = 0, lifeRate = 0;    // it lives while this is above 0
    float phase = 0, frameRate = 0;  // of an animated texture: once through from 0 to 1
    float drag = 0;                  // the part of the velocity that is lost
    float gravity = 0;
    float switchTime = 0;  // 0: all is late
};

class QGM_SpriteSystem : public QGM_FxInstance {
  public:
    int Update(float seconds) override;
    void Draw() override;  // in the states that the kind has set

    void SetObjectMatrix(const float (*matrix)[4]);  // the sprites live in its space

  protected:
    // Shuts down at the end of its time and dies with its last sprite.
    explicit QGM_SpriteSystem(QGM_FxStart& start);

    std::vector<QGM_Sprite> m_sprites;  // as many as parameter 0 says
    bool m_floorBounce = false;
    float m_restitution = 0.5f;
    float m_floorHeight = 0;
    QGM_FxTexture m_texture;  // of parameter 1
    EBBlendMode m_blend = BBLEND_ADD;

  private:
    void Move(QGM_Sprite& sprite, float seconds) const;

    float m_objectMatrix[4][4];
};
