// What happens when he walks into something.
#include <algorithm>
#include <iterator>
#include <numbers>

#include "blocks/collisionSystem.h"
#include "core/utilities.h"
#include "effects/fxWater.h"
#include "player/playerBlock.h"
#include "progress/cheats.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "rooms/storyRoom.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kStopAtDoor = -23;                             // a door's facing: he doesn't walk on
constexpr float kTowardsDoor = std::numbers::pi_v<float> / 3;  // whoever slides along the wall isn't leaving
constexpr float kLargePit = 375;                               // half of its size, on both sides
constexpr float kSplash = -60;

enum FloorMaterial { CONCRETE, CARPET, SAND, METAL, WOOD, TILE, GRASS, DIRT };

// How steps sound on blocks, by QGM_EMaterial.
constexpr int kBlockFloors[] = {CONCRETE, WOOD, TILE, METAL, CARPET};
static_assert(std::size(kBlockFloors) == QGM_MATERIAL_COUNT);

}  // namespace

// Goes through the nearby blocks that he overlaps and hands them to the method for their kind.
// Once a door or a hazard has set m_exitRoom, later calls return at once, so he can't pick up or
// meet anything on his way out.
void QGM_PlayerBlock::CheckOverlapCollision() {
    m_inFadeArea = 0;
    if (m_exitRoom != kNoExit) return;  // he is leaving
    for (QGM_CollisionBlock* block : m_near) {
        if (block->IsRemoved() ||
            !QGM_CollisionSystem::CheckCollision(block, QGM_POS_CURRENT, this, QGM_POS_CURRENT))
            continue;
        switch (block->m_kind) {
            case QGM_BLOCK_EXIT: EnterDoor(block); break;
            case QGM_BLOCK_HAZARD: HitHazard(block); break;
            case QGM_BLOCK_ROBOT: MeetRobot(block); break;
            case QGM_BLOCK_COLLECTIBLE: HitCollectible(block); break;
            case QGM_BLOCK_FLOOR:
                // Floor areas name the sound of steps directly, while a block's material goes
                // through kBlockFloors: material 1 gives WOOD, which is 4.
                if (m_restingOnTile) g_currFloorMaterial = block->m_material;
                break;
            default: break;
        }
    }
    if (!m_restingOnTile && !m_touching[YMIN].empty())
        g_currFloorMaterial = kBlockFloors[m_touching[YMIN].front()->m_material];
}

void QGM_PlayerBlock::EnterDoor(const QGM_CollisionBlock* door) {
    if (door->m_locked || door->m_waitTime > 0) return;
    const bool leadsOn = door->m_facing != kStopAtDoor;
    // A door that leads on takes him when he faces within 60 degrees of its own direction: 1.0
    // radian off is near enough, 1.2 is not.
    if (leadsOn && std::abs(utilFindShortestAngleSigned(door->m_facing, m_facing)) > kTowardsDoor) return;
    g_gameData.m_respawn = -1;
    if (!leadsOn) {
        PlayOnly("breathe", 1);
    } else {
        m_facing = door->m_facing;
        PlayOnly("walk", 1);
    }
    m_busy = 1;
    m_exitRoom = door->m_doorNumber;
}

void QGM_PlayerBlock::MeetRobot(QGM_CollisionBlock* robot) {
    if (robot->m_collisionType == QGM_COLLIDE_FULL || m_explore->IsBattleStarting()) return;
    // CalculateMovement leaves m_stick as it is while the controls are locked, so the old value
    // has to be cleared here or it would stay in force.
    m_stick = m_speed = 0;
    m_controlsLocked = 1;
    m_falling = m_wasFalling = 0;
    m_fallTime = 0;
    PlayOnly("breathe", 0);
    robot->Action();
}

void QGM_PlayerBlock::HitHazard(QGM_CollisionBlock* hazard) {
    // m_hurtState is set on all paths below, so one accident costs one life however long he
    // overlaps the hazard.
    if (m_collisionType == QGM_COLLIDE_NONE || m_hurtState) return;
    if (!g_cheat.m_livesHeld) --g_gameData.m_lives;
    m_stomping = 0;
    m_busy = m_controlsLocked = 1;
    hazard->m_speed = 0;
    m_exitRoom = m_explore->m_room;
    const _TBVector3 place = m_at[QGM_POS_CURRENT].position;
    bool inWater = false;
    for (const QGM_FxWater* water : m_system->m_waterAreas) {
        if (!water || !water->m_surface) continue;
        water->m_surface->Splash(place.x, place.z, kSplash);
        const bool isDeep = m_at[QGM_POS_CURRENT].boxMin.y < water->m_surface->m_position[1];
        inWater |= isDeep && water->ContainsPoint(place.x, place.z);
    }

    // Pits and water have no figure of their own.
    const bool hits = hazard->Travels() || hazard->m_actor;
    // The narrower side decides: half-sizes of 500 and 300 count as a water hazard, 400 and 400
    // don't. In a dry room such a small pit then ends in the last branch, as a hit.
    if (!hits && std::min(hazard->m_halfSize.x, hazard->m_halfSize.z) < kLargePit) m_explore->m_waterHazard = 1;
    if (!hits && !m_explore->m_waterHazard) {
        m_hurtState = QGM_HURT_FALLINGAWAY;
        m_gravity = 0;
        // Turns the movement of one step into units per 60th of a second: -10 in a step of 1/30
        // second gives 5.
        m_fallStep = -m_at[QGM_POS_CURRENT].movement.y / (m_system->m_stepTime * 60);
    } else if (!hits && inWater && !m_explore->m_row.isDry) {
        m_hurtState = QGM_HURT_DROWNING;
        PlaySfx("explore\\splashhuman.wav", 0.5f);
        PlayOnly("water", 0);
    } else {
        m_hurtState = QGM_HURT_HIT;
        PlayVoice("death");
        PlayOnly("recoil", 0);
    }
}
