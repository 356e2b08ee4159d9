// What a block does to those on which it stands, and they to it.
#include <algorithm>

#include "blocks/blockSwitch.h"
#include "blocks/collisionSystem.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"

namespace {

constexpr float kInset = 12.5f;      // of a footprint
constexpr float kFoot = 100.0f / 3;  // the side of each of the player's four feet
constexpr float kConveyorPace = 30;  // units a second for each tile a second of its speed

struct Footprint {
    float minX, minZ, maxX, maxZ;

    // The whole footprint has to be inside the top. One that just meets the edge doesn't lie on
    // it.
    bool LiesOn(const QGM_CollisionBlock& below) const {
        const QGM_BlockPlace& top = below.m_at[QGM_POS_CURRENT];
        return minX > top.boxMin.x && minZ > top.boxMin.z && maxX < top.boxMax.x && maxZ < top.boxMax.z;
    }
};

Footprint FootprintOf(const QGM_CollisionBlock& block, float inset) {
    const QGM_BlockPlace& place = block.m_at[QGM_POS_CURRENT];
    return {place.boxMin.x + inset, place.boxMin.z + inset, place.boxMax.x - inset, place.boxMax.z - inset};
}

// One foot of the player is enough.
bool BearsDownOn(const QGM_CollisionBlock& block, const QGM_CollisionBlock& below) {
    const Footprint all = FootprintOf(block, kInset);
    if (block.m_kind != QGM_BLOCK_PLAYER) return all.LiesOn(below);
    // The feet are in the corners of the inset footprint. For a box from 0 to 100 they reach from
    // 12.5 to 45.8 and from 54.2 to 87.5 on each axis.
    for (const float x : {all.minX, all.maxX - kFoot})
        for (const float z : {all.minZ, all.maxZ - kFoot})
            if (Footprint{x, z, x + kFoot, z + kFoot}.LiesOn(below)) return true;
    return false;
}

bool Uses(const QGM_CollisionBlock& block, const QGM_BlockSwitchType& record) {
    // Asks for the one kind of user that shuts this block out, so QGM_OPERATOR_BOTH lets everyone
    // through.
    return record.user != (block.m_kind == QGM_BLOCK_PLAYER ? QGM_OPERATOR_BLOCK : QGM_OPERATOR_PLAYER);
}

bool SetsOff(const QGM_CollisionBlock& block, const QGM_CollisionBlock& below, const QGM_BlockSwitchType& record) {
    const bool isPlayer = block.m_kind == QGM_BLOCK_PLAYER;
    // A crate has to have come to rest and mustn't be carried. The player may set off a switch
    // while he walks.
    if (record.trigger == QGM_TRIGGER_NEVER || block.m_attachedTo || (block.m_moving && !isPlayer)) return false;
    if (!Uses(block, record)) return false;
    // Colours are for crates, whose top has to match. The player passes whatever the colour.
    if (record.colour != kAnyColour && !isPlayer && record.colour != block.GetTopColour()) return false;
    // Decided before the direction is looked at, so a stomp also works on a block that is going in
    // reverse.
    if (record.trigger == QGM_TRIGGER_STOMP) return block.m_stomping;
    return below.m_direction != QGM_DIRECTION_REVERSE;
}

uint32_t& OfThisRoom(QGM_PerRoom<uint32_t>& bits) {
    // A room number below zero counts as room 0. The result is a reference, so callers change the
    // game data itself.
    return bits[size_t(g_gameData.m_district)][size_t(std::max(g_gameData.m_room, 0))];
}

}  // namespace

// Goes through the blocks under this one, lets each crumble or set off its switches, and remembers
// the best one to ride on. Riding comes last, when the nearest carrier is known.
void QGM_CollisionBlock::CheckForSpecialBlocksBelow() {
    QGM_CollisionBlock* carrier = nullptr;
    float nearest = 0;
    for (size_t i = 0; i < m_touching[YMIN].size(); ++i) {
        QGM_CollisionBlock* below = m_touching[YMIN][i];
        if (below->IsRemoved()) continue;
        // Comes before anything else is read from the block below, as RideOn may copy its next
        // movement.
        below->Propose();
        // A block that is itself carried counts as well, so a whole stack rides along.
        if ((below->m_conveyor && below->m_speed != 0) || below->m_pusher || below->m_carrier) {
            const _TBVector3 away = below->m_at[QGM_POS_CURRENT].position - m_at[QGM_POS_CURRENT].position;
            // The square is enough to compare. At equal distance the first one found stays.
            const float distance = away.x * away.x + away.z * away.z;
            if (!carrier || distance < nearest) carrier = below, nearest = distance;
        }
        if (BearsDownOn(*this, *below)) below->Crumble(this);
        SetOffSwitches(int(i));
        if (m_kind == QGM_BLOCK_PLAYER && m_stomping && below->m_destructType == QGM_DESTRUCT_STOMP)
            return below->Smash();
    }
    // A block with its own way to travel isn't taken along by another.
    if (carrier && !Travels() && !IsLeftBehindBy(*carrier)) RideOn(carrier);
}

// ---- Floors that give way

void QGM_CollisionBlock::Crumble(const QGM_CollisionBlock* above) {
    const bool isPlayer = above->m_kind == QGM_BLOCK_PLAYER;
    const bool gives =
        m_destructType == QGM_DESTRUCT_CRUMBLEBLOCK || (m_destructType == QGM_DESTRUCT_CRUMBLE && isPlayer);
    // Once it decays, further steps on it don't start the animation and the sound again.
    if (!gives || m_decaying || above->m_kind == QGM_BLOCK_HAZARD) return;
    m_decaying = 1;
    // A longer time plays it slower: 0.6 gives speed 1 and 1.2 gives 0.5. A time of 0 would divide
    // by zero.
    if (m_actor && m_crumbleTime > 0) m_actor->PlayAnim("crumble", 1, 1, 0.6f / m_crumbleTime);
    m_system->PlaySfx("concretecollapse2.wav", 0.5f);
}

// The player's stomp.
void QGM_CollisionBlock::Smash() {
    constexpr const char* kSmashSounds[QGM_MATERIAL_COUNT] = {"explore\\woodsmash.wav", "explore\\woodsmash.wav",
                                                              "explore\\plasticsmash.wav",
                                                              "explore\\metalsmash.wav", "explore\\woodsmash.wav"};
    // Collectibles are numbered from 1, and 0 means none: number 3 sets bit 2. With 32 bits for a
    // room the numbers have to stay within 1 to 32.
    if (m_collectibleNumber) OfThisRoom(g_gameData.m_collectibles) |= 1u << (m_collectibleNumber - 1);
    m_system->PlaySfx(kSmashSounds[m_material]);
    if (m_material == QGM_MATERIAL_METAL) m_system->PlaySfx("explore\\metalboxdrop.wav");
    Remove();
}

// ---- Switches

void QGM_CollisionBlock::SetOffSwitches(int belowIndex) {
    const QGM_CollisionBlock& below = *m_touching[YMIN][size_t(belowIndex)];
    if (below.m_switches.empty()) return;
    uint32_t& spent = OfThisRoom(g_gameData.m_spentBlocks);
    // Without a bit of its own the mask is 0, so the block never counts as spent and the |= below
    // changes nothing.
    const uint32_t once = below.m_useOnceBit < 0 ? 0 : 1u << below.m_useOnceBit;
    if (spent & once) return;
    // On a platform the player stands with all of his feet.
    if (m_kind == QGM_BLOCK_PLAYER && below.Travels() && !FootprintOf(*this, 0).LiesOn(below))
        return StepOnto(below);
    for (size_t i = 0; i < below.m_switches.size(); ++i) {
        if (!SetsOff(*this, below, *below.m_switches[i])) continue;
        StandOnSwitch(int(i), belowIndex);
        // The test for spent was before the loop, so the other records of this block can still go
        // off in the same pass.
        spent |= once;
    }
}

// Who waits on a platform doesn't see that a foot of his is beside it.
void QGM_CollisionBlock::StepOnto(const QGM_CollisionBlock& platform) {
    constexpr float kPace = 125, kFromEdge = 1;  // units a second, and units
    const _TBVector3 feet = GetPosition();
    // Only for a player who stands still with his middle over the platform. Otherwise he would be
    // pulled while he walks off.
    if (m_speed > 0 || !Footprint{feet.x, feet.z, feet.x, feet.z}.LiesOn(platform)) return;
    const QGM_BlockPlace &own = m_at[QGM_POS_CURRENT], &top = platform.m_at[QGM_POS_CURRENT];
    const float step = kPace * m_system->m_stepTime;
    const auto inwards = [step](float min, float max, float platformMin, float platformMax) {
        // How far the box sticks out, and one unit more. On a platform from 100 to 300, a box that
        // begins at 90 has to go +11 and one that ends at 305 has to go -6. The clamp spreads this
        // over several steps.
        const float way =
            std::max(platformMin + kFromEdge - min, 0.0f) - std::max(max + kFromEdge - platformMax, 0.0f);
        return std::clamp(way, -step, step);
    };
    ApplyMovement({inwards(own.boxMin.x, own.boxMax.x, top.boxMin.x, top.boxMax.x), 0,
                   inwards(own.boxMin.z, own.boxMax.z, top.boxMin.z, top.boxMax.z)});
}

// Once all were used and nobody stands on them they work again. A crate on a lift doesn't keep the player waiting.
void QGM_CollisionBlock::RearmSwitches() {
    const auto isFree = [this](const auto& record) {
        const auto uses = [&](const QGM_CollisionBlock* above) { return Uses(*above, *record); };
        return record->state == QGM_SWITCH_USED && std::ranges::none_of(m_touching[YMAX], uses);
    };
    // A record that still waits for its delay isn't used yet, so it holds back the others of its
    // block too.
    if (!std::ranges::all_of(m_switches, isFree)) return;
    for (const auto& record : m_switches) record->state = QGM_SWITCH_READY;
}

// ---- Platforms and conveyors

// A platform takes nobody along from firm ground whose foot is only on its edge.
bool QGM_CollisionBlock::IsLeftBehindBy(const QGM_CollisionBlock& carrier) const {
    // Conveyors, and platforms that go up or down in this step, take the player along in any case.
    if (m_kind != QGM_BLOCK_PLAYER || carrier.m_conveyor || carrier.m_at[QGM_POS_NEXT].movement.y != 0)
        return false;
    constexpr float kBelow = 10;
    const _TBVector3 feet = GetPosition();
    // Firm ground is a solid tile just under the middle of his feet, or else a block there that
    // nothing moves.
    if (m_system->GetTile(feet - _TBVector3(0, kBelow, 0))) return true;
    return std::ranges::any_of(m_touching[YMIN], [&](const QGM_CollisionBlock* below) {
        const bool isMoved = below->m_pusher || below->m_carrier || below->m_conveyor;
        return !isMoved && Footprint{feet.x, feet.z, feet.x, feet.z}.LiesOn(*below);
    });
}

void QGM_CollisionBlock::RideOn(QGM_CollisionBlock* carrier) {
    const float step = carrier->m_speed * kConveyorPace * m_system->m_stepTime;
    // Indexed by m_conveyor, which has to be within 0 to 4: 1 is +z, 2 is +x, 3 is -z and 4 is -x.
    // At speed 2 a block goes 60 units a second.
    const _TBVector3 steps[] = {{}, {0, 0, step}, {step, 0, 0}, {0, 0, -step}, {-step, 0, 0}};
    // Platforms carry hazards, conveyors don't.
    if (carrier->m_conveyor && m_kind == QGM_BLOCK_HAZARD) return;
    m_carrier = carrier;
    if (carrier->m_conveyor)
        ApplyMovement(steps[carrier->m_conveyor]);
    else
        CopyMovement(carrier, QGM_POS_NEXT);
}
