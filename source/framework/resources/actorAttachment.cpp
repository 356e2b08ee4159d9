/*
 * Hangs actors on the nodes of other actors and keeps both ends of the link in step: the parent's
 * m_attached list, and the child's parent, node and node name. The name outlives the node, so
 * SetupAttachment can find the node again after the parent has been reloaded. A parent that is
 * drawn places its children by its own node matrices and then draws them.
 */
#include <algorithm>

#include "bMaths/quaternion.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"

void QGM_ActorResource::AttachTo(QGM_ActorResource* parent, NameCRC nodeCRC, _TBActorNodeInstance* node) {
    DetachMe();
    if (!node) node = parent->FindNode(nodeCRC);
    // Whoever hangs on the node is let go first, and removed if an animation event had brought
    // them.
    if (node) parent->Detach(node);
    m_parent = parent;
    m_parentNode = node;
    m_parentNodeCRC = nodeCRC;
    m_flags |= QGM_ACTOR_ATTACHED;
    parent->m_attached.push_back(this);
}

void QGM_ActorResource::SetupAttachment() { m_parentNode = m_parent->FindNode(m_parentNodeCRC); }

void QGM_ActorResource::DetachMe() {
    if (m_parent) std::erase(m_parent->m_attached, this);
    m_parent = nullptr;
    m_parentNode = nullptr;
    m_parentNodeCRC = {};
    m_flags &= ~QGM_ACTOR_ATTACHED;
}

QGM_ActorResource* QGM_ActorResource::GetAttachedActor(const _TBActorNodeInstance* node) const {
    const auto found = std::ranges::find(m_attached, node, &QGM_ActorResource::m_parentNode);
    return found == m_attached.end() ? nullptr : *found;
}

QGM_ActorResource* QGM_ActorResource::DetachActor(const _TBActorNodeInstance* node) {
    QGM_ActorResource* child = GetAttachedActor(node);
    if (child) child->DetachMe();
    return child;
}

void QGM_ActorResource::RemoveAttachments(uint32_t mask) {
    // Backwards, because an actor that is destroyed erases itself from this list through DetachMe.
    for (size_t i = m_attached.size(); i-- > 0;)
        if (m_attached[i]->m_flags & mask) g_resourceManager->RemoveResource(m_attached[i]);
}

bool QGM_ActorResource::IsDrawnByParent() const {
    return m_loaded && m_parentNode && !(m_parentNode->flags & BNODE_HIDDEN);
}

static void Unscale(float (*matrix)[4]) {
    for (int i = 0; i < 3; ++i) bmVectorNorm(matrix[i], matrix[i]);
}

void QGM_ActorResource::PlaceOnParent() {
    float matrix[4][4];
    std::copy_n(m_parentNode->world[0], 16, matrix[0]);
    // The axes are brought to length 1, so the node's scale reaches only a child that has the flag
    // for it.
    if (!(m_flags & QGM_ACTOR_SCALED)) Unscale(matrix);
    bmMatMultiply(m_instance.world, m_parent->m_instance.world, matrix);

    // Where it is left when it comes free.
    std::copy_n(m_instance.world[0], 16, matrix[0]);
    std::ranges::copy(matrix[3], m_nextPosition);
    Unscale(matrix);
    bmMatrixToQuat(m_orientation, matrix);
}

void QGM_ActorResource::PlaceAttached() {
    for (QGM_ActorResource* child : m_attached) {
        if (!child->IsDrawnByParent()) continue;
        // Placing follows preparing, since it writes the world matrix that the child is to be
        // drawn with.
        child->Prepare();
        child->PlaceOnParent();
    }
}

void QGM_ActorResource::DrawAttached() {
    PlaceAttached();
    for (QGM_ActorResource* child : m_attached) {
        if (!child->IsDrawnByParent()) continue;
        child->EnableRenderModes(1);
        baDrawActorInstance(&child->m_instance, 3, BPREP_IFVISIBLE | BPREP_TESTNOW);
        child->EnableRenderModes(0);
    }
}
