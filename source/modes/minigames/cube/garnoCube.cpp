/*
 * Animates one cube actor. The public calls only set targets and states; Step moves the current
 * angles, shrinkage, growth and opacity towards them and ends by writing the result to the actor.
 * The wobble is made afresh in each step, gets the tumbling added by Shrink and is combined with
 * the rolled angles in Place. Arrival is known only after Roll has seen the cube near its target,
 * and for a brisk turn after the flourish as well.
 */
#include "garnoCube.h"

#include <algorithm>
#include <cmath>

#include "bMaths/pi.h"
#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "minigameFile.h"
#include "pixelPoint.h"
#include "resources/actorResource.h"

QGM_GarnoCube::QGM_GarnoCube(float x, float y, float size)
    : m_size(size),
      m_actor(LoadMinigameFile<QGM_ActorResource>(
          QGM_MINIGAME_GARNOCUBE, "cube.obe", nullptr,
          QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT | QGM_ACTOR_ENVIRONMENT)),
      m_wobblePhase(2 * kPi * bmRandShare()) {
    const std::array<float, 4> place = PointAtPixel(x, y);
    std::ranges::copy(place, m_actor->m_nextPosition);
    const float distance = place[2] - kMinigameView.eye[2];
    // The offset from the eye gives the two angles that point the front at the viewer; a cube
    // straight ahead, at x and y 0, needs none.
    bmEulerToQuatXYZ(m_facing, std::atan2(place[1], distance), std::atan2(-place[0], distance), 0);
}

// Green is in front and behind, red at the top and the bottom, blue at the sides. Every second turn ends at the
// other face of the colour, so that the cube rolls even when a colour comes again.
void QGM_GarnoCube::TurnToFace(EGarnoCubeColour colour, bool gently) {
    if (colour == QGM_CUBE_NOTHING) return;
    m_turning = true;
    m_atRest = false;
    m_gently = gently;
    // For the colour already in front the target stays, so the cube does not roll; it only goes
    // through arrival again and repeats its flourish.
    if (colour == m_colour) return;
    m_colour = colour;
    // Only real changes of colour are counted. The first turn is odd, so red goes to -90 degrees
    // about x; on an even turn it goes to +90, the opposite face.
    const float other = ++m_turns % 2 ? kPi : 0;
    const Angles targets[] = {{kPi / 2 - other, 0, 0}, {other, 0, 0}, {0, kPi / 2 - other, 0}};
    m_target = targets[colour];
}

void QGM_GarnoCube::ShowFace(EGarnoCubeColour colour) {
    TurnToFace(colour);
    // Jumping to the target and clearing m_turning skips both the roll and the flourish that Roll
    // would start.
    m_angles = m_target;
    m_turning = false;
    m_atRest = true;
}

void QGM_GarnoCube::TumbleAway(int delay) {
    // A cube already tumbling keeps its delay and progress, so this may be called in every step.
    if (m_tumble == TUMBLES) return;
    m_tumble = TUMBLES;
    m_tumbleDelay = delay;
}

void QGM_GarnoCube::ComeBack() {
    if (m_tumble == TUMBLES) m_tumble = RETURNS;
}

void QGM_GarnoCube::Step() {
    constexpr float kWobbleSpeed = 0.05f, kWobble = kPi / 32, kEase = 0.125f;
    constexpr float kFadeIn = 24 / 256.f, kFadeOut = 16 / 256.f;
    m_wobblePhase += kWobbleSpeed;
    const float sway = std::sin(m_wobblePhase) * kWobble;
    Angles wobble = {sway, std::cos(m_wobblePhase) * kWobble, sway};
    Shrink(wobble);
    Roll();
    // An eighth of what is left is added per step, while opacity moves by a limited amount: about
    // 11 steps for a full fade in and 16 for a fade out.
    m_growth += (m_wantedGrowth - m_growth) * kEase;
    m_alpha += std::clamp(m_wantedAlpha - m_alpha, -kFadeOut, kFadeIn);
    Place(wobble);
}

void QGM_GarnoCube::Shrink(Angles& wobble) {
    constexpr float kTumbling = kPi / 16, kShrinking = 0.01f;
    // The delay runs out first, then m_shrunk counts up until the size is used up: about 50 steps
    // for a cube of size 0.5. The sound belongs to the first of them.
    if (m_tumble == TUMBLES && m_tumbleDelay-- <= 0 && float(m_shrunk) * kShrinking < m_size) {
        if (m_shrunk++ == 0) PlaySfx("sfx\\cubetumblingaway2.wav");
    }
    // Coming back counts the same steps down again, without the extra spin. If the delay had not
    // yet run out, the cube is back at once.
    if (m_tumble == RETURNS && --m_shrunk <= 0) m_tumble = STAYS, m_shrunk = 0;
    if (m_tumble != TUMBLES) return;
    wobble[1] += float(m_shrunk) * kTumbling;
    wobble[2] += float(m_shrunk) * kTumbling;
}

void QGM_GarnoCube::Roll() {
    constexpr float kGentleShare = 1 / 16.f, kShare = 1 / 4.f;  // of the way in each step
    // Easing never quite reaches the target, so within 4 degrees on all three axes counts as
    // there. Half a turn takes about 14 steps, or 59 when gentle.
    constexpr float kNear = 4 * kPi / 180, kFlourishSpeed = kPi / 12;
    bool isNear = true;
    for (size_t i = 0; i < m_angles.size(); ++i) {
        m_angles[i] += (m_target[i] - m_angles[i]) * (m_gently ? kGentleShare : kShare);
        isNear = isNear && std::abs(m_target[i] - m_angles[i]) < kNear;
    }
    if (m_turning && m_flourish <= 0 && isNear) {
        m_atRest = m_gently;
        m_turning = false;
        // A gentle turn rests at once. Otherwise the flourish runs from half a turn to 0 in about
        // 12 steps, and only then is the cube at rest.
        m_flourish = m_gently ? 0 : kPi;
    } else if (m_flourish > 0) {
        m_flourish -= kFlourishSpeed;
        m_atRest = m_flourish <= 0;
    }
}

void QGM_GarnoCube::Place(const Angles& wobble) {
    // kShrinking must equal the one in Shrink, which decides by it when the cube is used up.
    // kLeast keeps the scale above zero.
    constexpr float kFlourish = 0.2f, kShrinking = 0.01f, kLeast = 0.00001f;
    // The sine makes the cube swell and settle again, by at most a fifth: 0.1 for a size of 0.5.
    const float flourish = m_shrunk ? 0 : std::max(std::sin(m_flourish), 0.0f) * kFlourish * m_size;
    const float size = std::max(m_size + flourish - float(m_shrunk) * kShrinking + m_growth, kLeast);
    std::fill_n(m_actor->m_scale, 3, size);

    float turn[4], sway[4];
    bmEulerToQuatXYZ(turn, m_angles[0], m_angles[1], m_angles[2]);
    bmEulerToQuatXYZ(sway, wobble[0], wobble[1], wobble[2]);
    bmQuatMultiply(turn, turn, sway);
    bmQuatMultiply(m_actor->m_orientation, turn, m_facing);

    constexpr int kOpaque = 256;
    // Negative growth fades the cube as well as shrinking it: at -0.5 a full alpha becomes 128.
    // Positive growth cannot push it past opaque.
    m_actor->m_alpha = int(m_alpha * std::min(1 + m_growth, 1.0f) * kOpaque);
    m_actor->m_faded = m_actor->m_alpha < kOpaque;
}

void PlayGarnoCubeNote(EGarnoCubeColour colour) {
    // In the order of the colours' values. QGM_CUBE_NOTHING has no note, so callers must rule it
    // out first.
    constexpr const char* kNotes[] = {"sfx\\redcube.wav", "sfx\\greencube.wav", "sfx\\bluecube.wav"};
    PlaySfx(kNotes[colour]);
}
