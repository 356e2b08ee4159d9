/*
 * Watches three blocks on three buttons and three projectors that must end up touching. The red
 * button halts the projectors, the yellow one starts a delay after which their lights go on, and
 * contact on both sides of the green projector finishes the room and sends Tembry to his seat.
 * Each button acts once, as m_done remembers it.
 */
#include "rooms/cinemaInt.h"

#include <numbers>

#include "core/frameInfo.h"
#include "resources/actorResource.h"
#include "sound/sfxManager.h"

static bool IsFirstBeside(const QGM_CollisionBlock* block, QGM_EFaces face, const QGM_CollisionBlock* other) {
    const std::vector<QGM_CollisionBlock*>& beside = block->m_touching[face];
    return !beside.empty() && beside.front() == other;
}

int QGM_CinemaInt::Init() {
    constexpr char kTembry[] = "TEMBRY_PICKUP";
    if (!QGM_StoryRoom::Init()) return 0;
    if (m_collision.BlockFinder(kTembry)) Know(kTembry, m_tembry);  // he may be won already
    // Tembry is sent to his seat again on a later visit. The puzzle's blocks are not looked up
    // then, and Update returns before it would use them.
    if (IsRoomFinished()) {
        ActivateTembry();
        return 1;
    }
    if (!Know({{"Yellow_Block;A", m_blocks[YELLOW]},
               {"Red_Block;A", m_blocks[RED]},
               {"Blue_Block;A", m_blocks[BLUE]},
               {"Button_Yellow", m_buttons[YELLOW]},
               {"Button_Red", m_buttons[RED]},
               {"Button_Blue", m_buttons[BLUE]},
               {"Project_Red", m_redProjector},
               {"Project_Green", m_greenProjector},
               {"Project_Blue", m_blueProjector}}))
        return 0;
    return 1;
}

void QGM_CinemaInt::Update() {
    QGM_StoryRoom::Update();
    if (!Runs() || IsRoomFinished()) return;
    if (IsNewOnButton(RED)) StopProjectors();
    if (IsNewOnButton(YELLOW) && m_lights == OFF) m_lights = COMING;
    IsNewOnButton(BLUE);
    if (HaveProjectorsMet()) {
        FinishRoom();
        LetOnlySpeak("tembry, film");
        ActivateTembry();
    }
    ActivateLights();
}

// Once for each colour, and only when nothing else bears the block.
bool QGM_CinemaInt::IsNewOnButton(Colour colour) {
    // The button has to be the one and only thing below, so a block resting partly on a neighbour
    // does not count.
    const std::vector<QGM_CollisionBlock*>& below = m_blocks[colour]->m_touching[YMIN];
    if (m_done[colour] || below.size() != 1 || below.front() != m_buttons[colour]) return false;
    // The assignment is also the result: it is true in this one picture and bars the colour from
    // then on.
    return m_done[colour] = true;
}

// Each projector's current place becomes its desired one, so nothing is left of a movement under
// way.
void QGM_CinemaInt::StopProjectors() {
    for (QGM_CollisionBlock* projector : {m_redProjector, m_greenProjector, m_blueProjector})
        projector->SetPosition(projector->m_at[QGM_POS_CURRENT].position, QGM_POS_DESIRED);
}

// Green is the middle one, with red at its ZMAX face and blue at its ZMIN face. Whichever arrives
// first is stopped at once and waits for the other.
bool QGM_CinemaInt::HaveProjectorsMet() {
    const bool red = IsFirstBeside(m_greenProjector, ZMAX, m_redProjector);
    const bool blue = IsFirstBeside(m_greenProjector, ZMIN, m_blueProjector);
    if (red) m_redProjector->m_direction = QGM_DIRECTION_STOPPED;
    if (blue) m_blueProjector->m_direction = QGM_DIRECTION_STOPPED;
    return red && blue;
}

void QGM_CinemaInt::ActivateLights() {
    constexpr float kComingSeconds = 1;
    if (m_lights != COMING) return;
    m_lightsTime += g_frame.m_gameFrameTime;
    // The lights go on once more than a second of game time has been summed; ON then keeps the
    // animation from being played again.
    if (m_lightsTime <= kComingSeconds) return;
    for (const QGM_CollisionBlock* projector : {m_redProjector, m_greenProjector, m_blueProjector})
        if (projector->m_actor) projector->m_actor->PlayAnim("on", 0, 0, 1);
    m_lights = ON;
}

void QGM_CinemaInt::ActivateTembry() {
    constexpr int kSeat[3] = {10, 4, 14};  // a tile
    if (!m_tembry) return;
    m_camera.StartCameraCase("TembryCam", 8);
    m_tembry->AddWaypoint(kSeat[0], kSeat[1], kSeat[2], 0, 5);
    m_tembry->m_speed = 3.1f;
    m_tembry->m_direction = QGM_DIRECTION_FORWARD;
    m_tembry->m_holdAtWaypoints = 1;
    m_tembry->CalculateNewDirection();
    m_tembry->m_facing = std::numbers::pi_v<float> / 2;
    if (QGM_ActorResource* actor = m_tembry->m_actor) {
        // The flush has to come first, since after the calls below it would drop the walk and the
        // transition as well.
        actor->FlushAnims(0);
        actor->PlayAnim("walk", 0, 1, 1);
        actor->PlayAnim("transition", 0, 1, 1);
        actor->SetDefaultAnim("breathevirus", 1, 0);
    }
    PlaySfx("tembry_hop.wav");
}
