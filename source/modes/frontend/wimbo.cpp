// The robot that flies about in the menu. The player can steer it with the C-stick, and it plays with a ball once
// the player has found out how.
#include <algorithm>
#include <cmath>

#include "bKernel/text.h"
#include "core/frameInfo.h"
#include "frontEnd.h"
#include "overlays/actorOverlay.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"

namespace {

// Measured from the middle, so the robot has 260 to each side and 240 up and down.
constexpr float kAreaX = 260, kAreaY = 240;
constexpr float kDrag = 0.94f, kWallDamping = 0.8f;
constexpr float kSlowest = 0.1f;

// Being in the air begins a little above the floor, so a ball that hardly bounces doesn't count.
constexpr float kBallWall = 240, kFloor = -210, kOnFloor = -208;
constexpr float kBallDrag = 0.99f, kBallTurn = 0.03f;
constexpr float kGravity = 0.35f, kGravityGrowth = 0.01f;  // by each second in the air

constexpr float kKickSeconds = 0.2f, kKickReach = 95, kKickStrength = 30;
constexpr float kTrickSeconds = 10;
constexpr float kLongAirTime = 1.5f;

}  // namespace

void QGM_FrontEnd::WimboInit() {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT;
    constexpr float kSize = 420;
    auto* set = AddSet(*m_overlayManager, "Wimbo");
    const auto add = [&](const char* file, const Flyer& flyer, float middle, float distance, float alpha) {
        auto* actor = g_resourceManager->AddResource(
            new QGM_ActorResource(PackageCRC(CharPackageName(QGM_CHAR_WIMBO)), file, "breathe", kFlags));
        const float pivot[4] = {0, middle, 0, 1};
        return set->AddOverlay(
            new QGM_ActorOverlay(flyer.x, flyer.y, kSize, kSize, actor, pivot, distance, 1, 1, 1, alpha, 0, 0));
    };
    m_wimboOverlay = add("wimbo.obe", m_wimbo, 250, 460, 1);
    // The ball starts with an alpha of 0, and ShowTricks sets it in each frame.
    m_ballOverlay = add("footy.obe", m_ball, -35, 1500, 0);
    m_wimboActor = m_wimboOverlay->GetActor();
    m_ballActor = m_ballOverlay->GetActor();

    m_wimboOverlay->SetupFrontLight();

    const auto addCounter = [&](float y) { return AddText(set, {220, y, QGM_TEXT_SHADOW, kUnseen}); };
    m_airTimeText = addCounter(-140);
    m_bestAirTimeText = addCounter(-163);
}

void QGM_FrontEnd::WimboSetPosition(float x, float y) {
    constexpr float kInFront = 500;
    // Setting only the place puts the speeds back to their defaults. m_wimbo is at the goal at
    // once while the overlay takes a second to glide there, and Kick measures from m_wimbo.
    m_wimbo = {x, y};
    m_wimboOverlay->AlterTo(QGM_INFO_POSITION, x, y, kInFront, 1, 1, 0, 0, QGM_TASK_EASEINOUT);
}

void QGM_FrontEnd::WimboAnimate(const char* name) {
    m_wimboActor->FlushAnims(0);
    m_wimboActor->PlayAnim(name, 0, 1, 1);
    m_wimboActor->PlayDefaultAnim(1, 0);
}

void QGM_FrontEnd::WimboUpdate() {
    // Worked out once, so that fall and kick agree within a frame. After five seconds in the air
    // it is 0.35 + 0.05 = 0.4. The ball moves before Kick, which therefore sees both new places,
    // and the air time is counted last.
    const float gravity = kGravity + kGravityGrowth * m_airTime;
    SteerWimbo();
    MoveBall(gravity);
    Kick(gravity);
    ShowTricks();
    CountAirTime();
    m_wimboActor->Update();
    m_ballActor->Update();
}

void QGM_FrontEnd::SteerWimbo() {
    const QGM_Stick& stick = g_controller[0].m_sticks[1];
    auto& [x, y, speedX, speedY] = m_wimbo;
    // The drag also limits the speed: a stick held at s leads towards 0.94 * s / 0.06, about 15.7
    // * s.
    speedX = (speedX + stick.x) * kDrag;
    speedY = (speedY - stick.y) * kDrag;
    // Leaves the overlay alone while the robot is almost still, so a glide begun by
    // WimboSetPosition isn't overwritten.
    if (std::max(std::abs(speedX), std::abs(speedY)) <= kSlowest) return;
    x += speedX;
    y += speedY;
    // Only outward movement is stopped, so a robot placed beyond the edge can fly back in. At 255
    // with a speed of 10 it is set to 260 and leaves at -8.
    if (std::abs(x) > kAreaX && x * speedX > 0) {
        x = std::copysign(kAreaX, x);
        speedX *= -kWallDamping;
        speedY *= kWallDamping;
    }
    if (std::abs(y) > kAreaY && y * speedY > 0) {
        y = std::copysign(kAreaY, y);
        speedY = -speedY;
    }
    m_wimboOverlay->SetInfo(QGM_INFO_POSITION, x, y, 0, 0);
}

void QGM_FrontEnd::MoveBall(float gravity) {
    auto& [x, y, speedX, speedY] = m_ball;
    speedX *= kBallDrag;
    speedY = speedY * kBallDrag - gravity;
    x += speedX;
    y += speedY;
    if (std::abs(x) > kBallWall && x * speedX > 0) {
        x = std::copysign(kBallWall, x);
        speedX = -speedX;
    }
    if (y < kFloor && speedY < 0) {
        y = kFloor;
        speedY = -speedY;
        // Touching the floor ends the flight, and gravity drops back to its lowest value.
        m_airTime = 0;
    }
    m_ballOverlay->SetInfo(QGM_INFO_POSITION, x, y, 0, 0);
    // The turn follows from the place, not from the speed, so the ball rolls back as it bounces.
    m_ballOverlay->SetInfo(QGM_INFO_ROTATION, kBallTurn * y, 0, kBallTurn * x, 0);
    m_arrow->SetInfoIdx(QGM_INFO_POSITION, QGM_X, x);  // for when it has left the screen
}

// A press lasts for a moment, in which the robot may reach the ball.
void QGM_FrontEnd::Kick(float gravity) {
    const bool plays = g_gameSave.m_bonus.m_mascotFootball;
    m_kickTimer -= g_frame.m_frameTime;
    // L kicks in any case, R only with the bonus.
    if (IsPressed(QGM_BUTTON_L) || (plays && IsPressed(QGM_BUTTON_R))) m_kickTimer = kKickSeconds;
    const float x = m_ball.x - m_wimbo.x, y = m_ball.y - m_wimbo.y, distance = std::hypot(x, y);
    if (m_kickTimer <= 0 || distance >= kKickReach) return;
    // Uses the press up, so one press can't kick in several frames.
    m_kickTimer = 0;
    const float impact = std::hypot(m_wimbo.speedX - m_ball.speedX, m_wimbo.speedY - m_ball.speedY);
    // Scaled by gravity, so kicks grow with the ball's weight in a long flight. With both at rest
    // and a gravity of 0.35 the speed is 10.5; a difference in speed of 10 makes it 14.
    const float speed = gravity * (impact + kKickStrength);
    // With both in the same spot there is no direction to divide out, so the ball goes straight
    // up.
    m_ball.speedX = distance > 0 ? x / distance * speed : 0;
    m_ball.speedY = distance > 0 ? y / distance * speed : speed;
}

void QGM_FrontEnd::ShowTricks() {
    const float ballAlpha = float(g_gameSave.m_bonus.m_mascotFootball);
    m_ballOverlay->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, ballAlpha);
    m_arrow->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, m_bestAirTime > 0 ? ballAlpha : 0);

    // Counts only from one second of idleness on, so the robot first spins by itself after about
    // eleven seconds, then about every ten.
    if (g_controller[0].m_idleTime < 1) m_spinTimer = 0;
    m_spinTimer += g_frame.m_frameTime;
    const char* trick = nullptr;
    if (IsPressed(QGM_BUTTON_R)) trick = "spin";
    // Tested after R, so L wins when both are pressed.
    if (IsPressed(QGM_BUTTON_L) || m_spinTimer > kTrickSeconds) trick = "spin2";
    if (!trick) return;
    WimboAnimate(trick);
    m_spinTimer = 0;
}

void QGM_FrontEnd::CountAirTime() {
    if (m_ball.y <= kOnFloor) return;
    if (m_airTime <= 0) {
        for (QGM_StringOverlay* text : {m_airTimeText, m_bestAirTimeText})
            text->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, float(g_gameSave.m_bonus.m_mascotFootball));
    }
    m_airTime += g_frame.m_frameTime;
    // Short hops don't wipe out a long flight: after 4 seconds the shown time stays until a new
    // flight passes 1.5. After 0.8 seconds, passing 0.8 is enough.
    if (m_airTime > std::min(kLongAirTime, m_lastAirTime)) m_lastAirTime = m_airTime;
    m_bestAirTime = std::max(m_bestAirTime, m_airTime);
    const auto show = [](QGM_StringOverlay* text, float seconds) {
        char16_t number[32];
        bkStringSprintf16(number, std::size(number), "%.2f", seconds);
        text->SetString(number);
    };
    show(m_airTimeText, m_lastAirTime);
    show(m_bestAirTimeText, m_bestAirTime);
}
