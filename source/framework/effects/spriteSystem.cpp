/*
 * Moves a pool of sprites under simple physics and draws the living ones in batches. The pool gets
 * its size once, in the constructor, and a sprite whose life is 0 or less stays in it but is
 * passed over by Update and Draw. Positions, velocities and the floor are in the space of the
 * object matrix, which is applied only while drawing.
 */
#include "effects/spriteSystem.h"

#include "bDisplay/sprite.h"
#include "bDisplay/texture.h"
#include "bMaths/matrix.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

constexpr int kMostSprites = 512;

QGM_SpriteSystem::QGM_SpriteSystem(QGM_FxStart& start)
    : QGM_FxInstance(start, QGM_FX_SHUTSDOWN), m_sprites(size_t(Count(0, 0, kMostSprites))), m_texture(Name(1)) {
    // The matrix member has no initial value, so Draw needs this one until a kind sets its own.
    SetObjectMatrix(bIdentityMatrix);
}

void QGM_SpriteSystem::SetObjectMatrix(const float (*matrix)[4]) {
    std::copy_n(&matrix[0][0], 16, &m_objectMatrix[0][0]);
}

// ---- Moving

static float Wrapped(float value, float range) {
    // Corrects by one range at most, so a single step must stay shorter than the range: with a
    // range of 1, 1.2 becomes 0.2, but 2.5 becomes 1.5.
    return value < 0 ? value + range : value > range ? value - range : value;
}

int QGM_SpriteSystem::Update(float seconds) {
    bool anyAlive = false;
    for (QGM_Sprite& sprite : m_sprites) {
        if (sprite.life <= 0) continue;
        anyAlive = true;
        Move(sprite, seconds);
    }
    // A sprite that runs out in this very step was still counted as alive, so death follows one
    // update later.
    if (m_state == QGM_FXSTATE_SHUTDOWN && !anyAlive) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_SpriteSystem::Move(QGM_Sprite& sprite, float seconds) const {
    // The floor of 0 keeps strong drag or a long step from turning the motion round: drag 2 over
    // 0.6 seconds would give a factor of -0.2.
    for (float& speed : sprite.velocity) speed *= std::max(1 - sprite.drag * seconds, 0.f);
    sprite.velocity[1] -= sprite.gravity * seconds;
    for (int i = 0; i < 3; ++i) {
        sprite.velocity[i] += sprite.acceleration[i] * seconds;
        sprite.position[i] += sprite.velocity[i] * seconds;
    }
    // Only the vertical speed is turned: with a restitution of 0.5, a fall at -4 goes on as a rise
    // at 2.
    if (m_floorBounce && sprite.position[1] < m_floorHeight) {
        sprite.position[1] = m_floorHeight;
        sprite.velocity[1] *= -m_restitution;
    }

    // Colour is chosen by the life before this step and size by the life after it. With a switch
    // time of 1, a step from 1.01 to 0.99 still uses the early colour rate but already changes the
    // size.
    const bool isEarly = sprite.switchTime != 0 && sprite.life >= sprite.switchTime;
    const float(&rate)[4] = isEarly ? sprite.earlyColourRate : sprite.lateColourRate;
    for (int i = 0; i < 4; ++i) sprite.colour[i] = std::clamp(sprite.colour[i] + rate[i] * seconds, 0.f, 255.f);

    sprite.life += sprite.lifeRate * seconds;
    if (sprite.switchTime == 0 || sprite.life < sprite.switchTime) {
        sprite.height += sprite.heightRate * seconds;
        sprite.width += sprite.widthRate * seconds;
    }
    sprite.angle = Wrapped(sprite.angle + sprite.angularSpeed * seconds, kFullTurn);
    sprite.phase = Wrapped(sprite.phase + sprite.frameRate * seconds, 1);
}

// ---- Drawing

void QGM_SpriteSystem::Draw() {
    const QGM_FxBlending states(m_blend);
    bdSetIdentityObjectMatrix();
    bdPushProjectionMode(BPROJECTION_SPRITE);
    bdSetTexture(0, m_texture);
    {
        QGM_FxSpriteBatch batch;
        int frame = 0;
        for (const QGM_Sprite& sprite : m_sprites) {
            if (sprite.life <= 0 || sprite.colour[3] < 1) continue;  // faded ones are often the largest
            if (const int frames = m_texture->GetNumFrames();
                frames > 1 && int(sprite.phase * float(frames)) != frame) {
                // Sprites already gathered belong to the old frame, so they go out before the
                // texture changes. A phase of 0.6 with 4 frames selects frame 2.
                batch.Flush();
                frame = int(sprite.phase * float(frames));
                m_texture->SetFrame(frame);
                bdSetTexture(0, m_texture);
            }
            const auto byte = [&](int channel) { return uint8_t(sprite.colour[channel]); };
            const auto [r, g, b, a] = fxBlendedColour({byte(0), byte(1), byte(2), byte(3)}, m_blend);
            float position[4];
            bmMatMultiplyVector2(position, m_objectMatrix, sprite.position);
            const float scale = fxBringForward(position, std::max(sprite.width, sprite.height));
            if (bdDrawFlatSprite(position, sprite.width * scale, sprite.height * scale, sprite.angle, m_texture, 0,
                                 0, r, g, b, a, batch.Next(), 0))
                batch.Keep();
        }
    }
    bdPopProjectionMode();
}
