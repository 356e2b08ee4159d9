/*
 * Shows one seat's magnet and robot. Step takes the player's state after the rules have run, moves
 * both models there, lets the field swell and fade, and starts sparks at a hit. Draw adds only the
 * field and the sparks, from the positions that the last Step left in the models, so a Step must
 * come before the first Draw.
 */
#include "tolvarPair.h"

#include <algorithm>
#include <cmath>

#include "effects/fxDrawing.h"
#include "minigameFile.h"
#include "pixelPoint.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/packageNames.h"
#include "resources/resourceManager.h"

namespace {

constexpr float kMostPull = 20;
// The models are scaled to the size of the lanes; kRobotScale has to change along with
// TolvarRobotBox.
constexpr float kMagnetScale = 1 / 16.f, kRobotScale = 1 / 21.f;  // the small robot fills the box that is hit

template <class Resource, class... Arguments>
Resource* Load(const char* file, Arguments... arguments) {
    return LoadMinigameFile<Resource>(QGM_MINIGAME_TOLVAR, file, arguments...);
}

QGM_ActorResource* LoadActor(const char* file, float scale) {
    auto* actor = Load<QGM_ActorResource>(file, "breathe",
                                          QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT);
    std::fill_n(actor->m_scale, 3, scale);
    return actor;
}

}  // namespace

// The field starts at a random phase, so that the four magnets don't shimmer in unison.
QGM_TolvarPair::QGM_TolvarPair(int seat)
    : m_seat(seat),
      m_magnet(LoadActor("tolvar.obe", kMagnetScale)),
      m_robot(LoadActor("orlick.obe", kRobotScale)),
      m_dots(Load<QGM_TextureResource>("textures\\dots.bmp")),
      m_glow(Load<QGM_TextureResource>("textures\\glow.bmp")),
      m_fieldPhase(bmRandShare() / 2) {}

void QGM_TolvarPair::Step(const QGM_TolvarPlayer& player, bool maze) {
    constexpr float kPullOfPress = 13, kFading = 0.5f, kFieldSpeed = 0.01f;
    // A press adds 13, which takes 26 steps to fade at 0.5 a step. Quick presses pile up, but the
    // clamp below holds them to 20.
    if (player.now.pulled) m_pull += kPullOfPress;
    // The visible strength covers an eighth of the difference in each step, so the field swells
    // softly instead of jumping.
    m_shownPull = std::min(m_shownPull + (m_pull - m_shownPull) / 8, kMostPull);
    m_pull = std::clamp(m_pull - kFading, 0.0f, kMostPull);
    // Runs back to the start after 50 steps.
    m_fieldPhase = std::fmod(m_fieldPhase + kFieldSpeed, 0.5f);
    // Before the sparks, because they start from the robot's position that is set here.
    Place(player, maze);
    if (player.now.hit) {
        m_robot->FlushAnims(0);
        m_robot->PlayAnim("breathevirus", 0, 1, 1);
        const float* const place = m_robot->m_nextPosition;
        m_sparks.Start({place[0], place[1], place[2], 1}, kSparks);
    }
    m_sparks.Update();
}

// The robot stands on the lower edge of the box that is hit. Shielded, it blinks; the last one stays at the magnet.
void QGM_TolvarPair::Place(const QGM_TolvarPlayer& player, bool maze) {
    constexpr float kMagnetFoot = -134;
    // The rules count x from the robot's place in the first column, so 0 means the middle of that
    // column.
    const float middle = TolvarLaneLeft(m_seat) + kTolvarCell / 2;
    std::ranges::copy(PointAtPixel(middle + player.magnetX, kMagnetFoot), m_magnet->m_nextPosition);
    std::ranges::copy(PointAtPixel(middle + player.x, TolvarRobotBox(player, maze).bottom),
                      m_robot->m_nextPosition);
    // Bit 1 of the shield changes every second step, so the robot is shown for two steps and
    // hidden for two. While it is stunned it stays visible, though its shield is already loaded.
    const bool isSeen = player.place || player.stun || !player.shield || player.shield & 2;
    isSeen ? m_robot->ShowMe() : m_robot->HideMe();
}

bool QGM_TolvarPair::IsPulling() const {
    // After a single press the eased strength passes 5 in the fourth step, so the hum sets in
    // slightly late.
    constexpr float kHeard = 5;
    return m_shownPull > kHeard;
}

void QGM_TolvarPair::Cheer() {
    m_magnet->FlushAnims(0);
    m_magnet->PlayAnim("resultshappy", 0, 1, 1);
}

// A fan upwards from between the magnet's poles.
void QGM_TolvarPair::Draw() const {
    constexpr int kRim = 15;
    constexpr float kRaise = 30, kWidth = 15, kHeight = 20, kStep = 10 * 3.14159265f / 180;
    // The field hangs on the magnet's position, which Place has copied.
    const float* const foot = m_magnet->m_nextPosition;
    // At strength 0 all the points fall together and the fan vanishes.
    const float strength = m_shownPull / kMostPull, x = foot[0], y = foot[1] + kRaise;
    const QGM_Colour colour = MakeColour(strength / 2, strength / 2, strength, 0.5f);
    // The middle is black and transparent, so under additive blending the field grows brighter
    // towards its rim.
    _TBPrimVertex fan[kRim + 1] = {fxVertex(x, y, foot[2], {0, 0, 0, 0}, 0.5f, m_fieldPhase)};
    for (int i = 0; i < kRim; ++i) {
        // With 15 points 10 degrees apart, the rim runs from -70 to 70 degrees, and 0 points
        // straight up.
        const float across = std::sin(kStep * float(i - kRim / 2)), along = std::cos(kStep * float(i - kRim / 2));
        fan[i + 1] = fxVertex(x + kWidth * strength * across, y + kHeight * strength * along, foot[2], colour,
                              0.5f * across + 0.5f, along + m_fieldPhase);
    }
    const QGM_FxBlending blending(BBLEND_ADD);
    // The phase pushes the texture coordinate beyond 1, up to 1.5, so the picture has to repeat.
    const QGM_RenderStates states({{BRENDERSTATE_CULL, BCULL_NONE}, {BRENDERSTATE_WRAP, BWRAP_REPEAT}});
    // The points are already in world space, taken from the magnet's position.
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, m_dots->m_texture);
    bdDrawPrimitive(BPRIMKIND_TRIFAN, fan, int(std::size(fan)));
    bdSetTexture(0, m_glow->m_texture);
    m_sparks.Draw([](float light, int) { return MakeColour(light / 2, light / 2, light, light / 2); });
}
