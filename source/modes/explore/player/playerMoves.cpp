// B, and how it looks and sounds when he moves a block.
#include <iterator>
#include <string>

#include "bMaths/random.h"
#include "blocks/blockSwitch.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"
#include "sound/sfxManager.h"

namespace {

// Indexed by m_material. The assertion checks the number of names, not their order.
constexpr const char* kMaterials[] = {"plastic", "wood", "plastic", "metal", "cardboard"};
static_assert(std::size(kMaterials) == QGM_MATERIAL_COUNT);

// For a wooden block and "boxpush" this gives explore\woodboxpush.wav.
std::string MaterialSound(const QGM_CollisionBlock& block, const char* what) {
    return std::string("explore\\") + kMaterials[block.m_material] + what + ".wav";
}

struct ActionMove {
    const char* anim;
    const char* sound = "";
    const char* voice = "";
    float voiceSpread = 0;  // of its pitch
};
constexpr ActionMove kPush = {"push", "boxpush", "push"};  // the sound is that of the material
constexpr ActionMove kSlide = {"pushslideblock"};
constexpr ActionMove kStack = {"stack", "", "stack"};
constexpr ActionMove kStackRoll = {"stackroll", "", "stack"};
constexpr ActionMove kRoll = {"roll", "explore\\powerblockpushover.wav", "push", 0.05f};
constexpr ActionMove kRollMetal = {"roll", "explore\\cylinderpushover.wav", "push", 0.05f};
constexpr ActionMove kRollCylinder = {"rollcylinder", "explore\\cylinderroll.wav", "push", 0.05f};
constexpr ActionMove kPushFail = {"pushfail", "", "push"};

// Whether a cylinder lies so that it rolls on its side; else it is turned over its end.
bool LiesAcross(const QGM_CollisionBlock& block, QGM_EFaces face) {
    // Pushed along x, it lies across when yellow is on z; pushed along z, when yellow is neither
    // on top nor on z, and so on x. It reads m_rollState because Roll has already turned
    // m_nextRollState.
    const bool alongX = face == XMIN || face == XMAX;
    return block.m_rollState == (alongX ? QGM_ROLL_REDTOP_YELLOWZ : QGM_ROLL_REDTOP_BLUEZ) ||
           block.m_rollState == (alongX ? QGM_ROLL_BLUETOP_YELLOWZ : QGM_ROLL_BLUETOP_REDZ);
}

const ActionMove& FindMove(int action, const QGM_CollisionBlock& block, QGM_EFaces face) {
    switch (action) {
        case QGM_PLAYER_PUSH: return kPush;
        case QGM_PLAYER_SLIDE: return kSlide;
        case QGM_PLAYER_STACK: return block.m_rollable ? kStackRoll : kStack;
        case QGM_PLAYER_ROLL:
            // The cylinder comes before the material, so a metal one that lies across gets the
            // cylinder's move.
            if (block.m_cylinder && LiesAcross(block, face)) return kRollCylinder;
            return block.m_material == QGM_MATERIAL_METAL ? kRollMetal : kRoll;
        default: return kPushFail;
    }
}

}  // namespace

void QGM_PlayerBlock::PlayAction(int action) {
    if (action == QGM_PLAYER_NOACTION) return;
    if (action == QGM_PLAYER_TALK) return Talk();
    const ActionMove& move = FindMove(action, *m_target, m_facingFace);
    PlayOnly(move.anim, 0);
    // FindMove returns the constants themselves, so the address tells which move it is. With a
    // copy this would fail, and "boxpush" would be taken for a whole path.
    const std::string sound = &move == &kPush ? MaterialSound(*m_target, move.sound) : move.sound;
    if (!sound.empty()) PlaySfx(sound.c_str(), 1, 1 + 0.1f * bmRandShare());
    if (*move.voice) PlayVoice(move.voice, 1, 1 + move.voiceSpread * bmRandShare());
    // This has to follow PlayOnly, which detaches whatever he carries. A sliding block isn't
    // attached, since it goes off without him.
    if (action != QGM_PLAYER_SLIDE) m_target->AttachToBlock(this);
}

// B was pressed.
void QGM_PlayerBlock::Use() {
    if (m_falling)
        Stomp();
    else if (m_target && (m_target->m_restingOnTile || m_target->Touches(YMIN)))
        PlayAction(PerformAction());
}

// B is held: he pushes tile after tile.
void QGM_PlayerBlock::KeepPushing() {
    // While the animation of one push plays, m_busy holds back the next.
    if (m_falling || m_busy || !m_target) return;
    if (!m_target->m_moving) PushSwitchesBelow();
    // Holding B only carries on with a block that has a direction already. The first push, and
    // each slide or stack, takes a new press.
    if (m_target->m_direction != QGM_DIRECTION_STOPPED &&
        (m_action == QGM_PLAYER_PUSH || m_action == QGM_PLAYER_ROLL))
        Use();
}

// Switches under a block that act on the block itself.
void QGM_PlayerBlock::PushSwitchesBelow() {
    // StandOnSwitch gets both indices: that of the switch, and that of the block below in the list
    // of touching ones.
    for (size_t below = 0; below < m_target->m_touching[YMIN].size(); ++below) {
        const auto& switches = m_target->m_touching[YMIN][below]->m_switches;
        for (size_t i = 0; i < switches.size(); ++i)
            if (switches[i]->target == m_target->m_name) m_target->StandOnSwitch(int(i), int(below));
    }
}

// The carried block comes down.
void QGM_PlayerBlock::HearCarriedBlock() {
    if (!m_busy || !m_actor || !(m_actor->m_flags & QGM_ACTOR_VALIDACTION) || !m_attachedChild) return;
    // Cleared so that one signal of the animation is heard once and not again in the next step.
    m_actor->m_flags &= ~QGM_ACTOR_VALIDACTION;
    PlaySfx(MaterialSound(*m_attachedChild, "boxpush").c_str(), 0.5f);
    PlaySfx(MaterialSound(*m_attachedChild, "boxdrop").c_str());
}
