/*
 * Turns a LIPSYNC definition into the movement of up to eight nodes of an actor's face. SetupParms
 * reads the character and its node settings into m_nodes; attaching, removing and pausing then all
 * go through ForEachNode, which pairs node i with the actor's controller i. The object keeps no
 * pointer to the actor, so whoever attached it must remove or pause it with the same settings and
 * the same actor.
 */
#include "sound/lipSyncData.h"

#include <iterator>

#include "effects/fxData.h"
#include "resources/actorResource.h"

// clang-format off
const char* const g_lipSyncNodeNames[][kLipSyncNodes] = {
    {"head", "jaw", "reyebrow", "leyebrow", "rpupil", "lpupil", "reyelid", "leyelid"},       // LS_HALDEN
    {"head", "jaw", "rbrow", "lbrow", "upperlip", "", "", ""},                               // LS_LORNA
    {"head", "jaw", "", "", "", "", "", ""},                                                 // LS_EBBERT
    {"head", "jaw", "", "", "", "", "", ""},                                                 // LS_SAZZO
    {"head", "jaw", "", "", "", "", "", ""},                                                 // LS_PIKKEL
    {"head", "jaw", "rupperlip", "lupperlip", "rlowerlip", "llowerlip", "rbrow", "lbrow"},   // LS_VOSSA
    {"head", "jaw", "leyebrow", "reyebrow", "leyelid", "reyelid", "", ""},                   // LS_MARIT
    {"head", "jaw", "", "", "", "", "", ""},                                                 // LS_GARNO
    {"waist", "lefteyesocket", "righteyesocket", "panel", "", "", "", ""},                   // LS_STRUNN
};
// clang-format on
static_assert(std::size(g_lipSyncNodeNames) == kLipSyncCharacters);

// The nodes are cleared first, so a missing table or an unknown name leaves them all off, and the
// other methods then do nothing.
int QGM_LipSyncData::SetupParms(NameCRC name) {
    *this = {};
    const _QGM_Fx* const definition = g_fxData ? g_fxData->FindEffect(name) : nullptr;
    return definition && SetupParms(*definition);
}

int QGM_LipSyncData::SetupParms(const _QGM_Fx& definition) {
    *this = {};
    const int character = definition.Integer(0);
    // The character is the row in g_lipSyncNodeNames, so anything outside 0 to 8 is refused before
    // the table is read.
    if (character < 0 || character >= kLipSyncCharacters) return 0;
    for (int i = 0; i < kLipSyncNodes; ++i) {
        // A node takes ten places, its switch and nine values: node 0 has its switch at 1 and
        // values at 2 to 10, node 7 has 71 and 72 to 80.
        const int first = LipSyncParameter(i);
        Node& node = m_nodes[i];
        node.name = bkStringCRC(g_lipSyncNodeNames[character][i]);
        node.isOn = definition.Integer(first);
        for (int k = 0; k < int(std::size(node.values)); ++k) node.values[k] = definition.Number(first + 1 + k);
    }
    return 1;
}

template <class Action>
void QGM_LipSyncData::ForEachNode(QGM_ActorResource* actor, Action action) const {
    for (int i = 0; i < kLipSyncNodes; ++i) {
        if (!m_nodes[i].isOn) continue;
        // A node that the actor doesn't have is skipped, and the others keep their controllers, as
        // these go by index.
        if (_TBActorNodeInstance* instance = actor->FindNode(m_nodes[i].name))
            action(m_nodes[i], instance, &actor->m_lipSyncControllers[i]);
    }
}

void QGM_LipSyncData::SetupActorForThis(QGM_ActorResource* actor, const _TBLipSync* lipSync) const {
    ForEachNode(actor, [&](const Node& node, _TBActorNodeInstance* instance, _TBLipSyncController* controller) {
        const float(&v)[9] = node.values;
        bsSetupLipSyncController(controller, 0, BLIPSYNC_XYZ, v[0], v[1], v[2], v[3], v[4], v[5], v[6], v[7], v[8]);
        bsAttachLipSyncToNode(lipSync, instance, controller);
    });
}

void QGM_LipSyncData::RemoveThisFromActor(QGM_ActorResource* actor) const {
    ForEachNode(actor, [](const Node&, _TBActorNodeInstance* instance, _TBLipSyncController* controller) {
        bsRemoveLipSyncFromNode(instance, controller);
    });
}

void QGM_LipSyncData::PauseThis(QGM_ActorResource* actor, int pause) const {
    ForEachNode(actor, [=](const Node&, _TBActorNodeInstance*, _TBLipSyncController* controller) {
        bsPauseLipSync(controller, pause != 0);
    });
}
