/*
 * Lets the player talk to people and start battles with wild robots. Both are blocks that hold
 * their ground, and both answer through Action. A person keeps a list of lines, turns to the
 * player when spoken to, and shows a bubble while he is the player's target; the turning and the
 * bubble go on at each new position. A robot hands itself to the system as the pending one and
 * asks the room for the battle.
 */
#include "blocks/characterBlocks.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string_view>
#include <utility>

#include "blocks/collisionSystem.h"
#include "core/utilities.h"
#include "overlays/exploreDialog.h"
#include "overlays/pieces.h"
#include "player/playerBlock.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "room/explore.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kTurnShare = 0.2f;  // of the way that is left, each 60th of a second
constexpr float kTurned = 0.1f;     // radians

// Heroes have a portrait beside what they say. Others have one when their line names them.
struct Hero {
    std::string_view bubble;
    QGM_EPortrait portrait;
};
constexpr Hero kHeroes[] = {{"speech_halden.tga", QGM_PORTRAIT_HALDEN}, {"speech_lorna.tga", QGM_PORTRAIT_LORNA}};

// They stay where they are, whoever runs into them.
void StandFirm(QGM_CollisionBlock& block) {
    block.m_pusher = 1;
    block.m_direction = QGM_DIRECTION_FORWARD;
    block.m_pushable = block.m_gravity = block.m_rollable = block.m_sliding = 0;
}

void PlayLooped(QGM_ActorResource* actor, const char* anim) {
    if (!actor) return;
    actor->FlushAnims(0);
    actor->PlayAnim(anim, 1, 1, 1);
}

}  // namespace

// ---- People

QGM_NPCBlock::QGM_NPCBlock(QGM_CollisionSystem* system, QGM_EBlockType kind, const char* bubbleFile)
    : QGM_CollisionBlock(system, kind), m_dialog(new QGM_ExploreDialog) {
    StandFirm(*this);
    const std::string file = bubbleFile ? bubbleFile : "speech.bmp";
    // The file name of the bubble tells who is a hero. For others m_portrait keeps its initial
    // value.
    const auto hero = std::ranges::find(kHeroes, file, &Hero::bubble);
    if (hero != std::end(kHeroes)) m_portrait = hero->portrait;
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EXPLORE, file.c_str());
    m_bubble = AddPicture(system->m_explore->m_hudSet, texture, {.x = 125, .y = 160, .colour = kUnseen});
}

// The dialog is freed by its own pointer, but the bubble is a plain one.
QGM_NPCBlock::~QGM_NPCBlock() { delete m_bubble; }

int QGM_NPCBlock::AddDialog(int stringIndex, int fromLeft) {
    return m_dialog->Say(stringIndex, m_portrait, fromLeft ? kDialogLow : kDialogHigh);
}

void QGM_NPCBlock::SayOnly(const char* line) {
    m_dialog->ClearDialogList();
    AddDialog(g_strings->StringNameToIndex(line), 1);
    // The list has to be filled before it is reset.
    SetFinalDialog();
}

void QGM_NPCBlock::SetFinalDialog() { m_dialog->ResetDialog(); }

void QGM_NPCBlock::SetDefaultAnim(const char* name) {
    m_defaultAnim = name;
    PlayLooped(m_actor, name);
}

int QGM_NPCBlock::Action() {
    // The target is fixed while he turns, so further presses don't change it halfway.
    if (!m_turning) {
        const QGM_CollisionBlock* player = m_system->m_player;
        const _TBVector3 way = player->m_at[QGM_POS_CURRENT].position - m_at[QGM_POS_CURRENT].position;
        // Angle 0 looks along -z, and a player at +x gives a quarter turn.
        m_targetFacing = utilAabs(std::atan2(way.x, -way.z));
    }
    // He turns to the player even if there is no line left. The sound and the 1 are only for a
    // line that is shown.
    if (!m_dialog->DisplayNextDialog()) return 0;
    PlayPresetSfx(QGM_SFX_SELECT);
    return 1;
}

int QGM_NPCBlock::CancelAction() {
    if (!m_dialog->DisplayPrevDialog()) return 0;
    PlayPresetSfx(QGM_SFX_BACK);
    return 1;
}

void QGM_NPCBlock::CalculateNewPosition() {
    ShowBubble();
    if (m_facing != m_targetFacing) Turn();
    QGM_CollisionBlock::CalculateNewPosition();
}

// That he would answer, or does.
void QGM_NPCBlock::ShowBubble() {
    const bool faced = m_system->m_player && m_system->m_player->m_target == this;
    // The fade is started only on a change, or it would begin anew at each step.
    if (faced == m_bubbleShown) return;
    m_bubbleShown = faced;
    SetAlpha(m_bubble, faced ? 0.9f : 0, faced ? 0.25f : 0.15f, faced ? 0.07f : 0);
}

void QGM_NPCBlock::Turn() {
    const float way = utilFindShortestAngleSigned(m_targetFacing, m_facing);
    if (std::abs(way) < kTurned) {
        // A share of the rest never quite reaches the end, so the last bit is skipped. Now both
        // angles are equal and CalculateNewPosition stops calling Turn.
        m_facing = m_targetFacing;
        if (std::exchange(m_turning, false)) PlayLooped(m_actor, m_defaultAnim.c_str());
        return;
    }
    if (!std::exchange(m_turning, true)) PlayLooped(m_actor, "walk");
    // The same pace at every step time: a 60th of a second turns 1 - 0.8 = 0.2 of the way, a 30th
    // 1 - 0.64 = 0.36, which is as much as two short steps.
    m_facing = utilAabs(m_facing + way * (1 - std::pow(1 - kTurnShare, m_system->m_stepTime * 60)));
}

// ---- Wild robots

QGM_RobotBlock::QGM_RobotBlock(QGM_CollisionSystem* system, QGM_EBlockType kind)
    : QGM_CollisionBlock(system, kind), m_robot(QGM_ROBOT_COUNT) {
    StandFirm(*this);
    m_collisionType = QGM_COLLIDE_NONE;
}

int QGM_RobotBlock::Action() {
    QGM_Explore& room = *m_system->m_explore;
    // It starts without collision, and a robot that was made solid gives no battle.
    if (m_collisionType == QGM_COLLIDE_FULL || room.IsBattleStarting()) return 0;
    // Set before the battle is asked for, so that it is known by then which block it belongs to.
    m_system->m_pendingRobot = this;
    room.SpawnBattle(QGM_ERobot(m_robot));
    return 0;
}
