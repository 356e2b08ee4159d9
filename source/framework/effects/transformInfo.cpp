/*
 * Tells where an effect sits, from fixed values, from tracked vectors or from the nodes of an
 * actor. The fixed kind computes its place once and copies it at each read, while the tracking
 * kind builds a fixed one anew every time. The actor kinds first let PreGet choose the node and
 * then take the place apart from its matrix.
 */
#include "effects/transformInfo.h"

#include <algorithm>

#include "bMaths/quaternion.h"
#include "core/matrixHelp.h"
#include "resources/actorResource.h"

// ---- Vectors

QGM_VectorTransformInfo::QGM_VectorTransformInfo(const float* position, const float* quaternion,
                                                 const float* scale) {
    // Only three values are taken, so w stays 1. A missing quaternion or scale leaves the defaults
    // of QGM_Place, no turn and a scale of 1.
    std::copy_n(position, 3, m_place.position);
    if (quaternion) std::copy_n(quaternion, 4, m_place.quaternion);
    if (scale) std::copy_n(scale, 4, m_place.scale);
    bmQuatToMatrix(m_place.orientation, m_place.quaternion);
    const auto& [x, y, z, w] = m_place.position;
    const auto& [sx, sy, sz, sw] = m_place.scale;
    bmQuatToMatrix(m_place.matrix, m_place.quaternion);
    bmMatCombineScale(m_place.matrix, sx, sy, sz);
    bmMatCombineTranslate(m_place.matrix, x, y, z);
}

int QGM_VectorTransformInfo::GetPlace(QGM_Place* place) {
    *place = m_place;
    return 1;
}

// Without a vector to track, the scale reads as (0, 0, 0, 1), but the matrix isn't scaled.
int QGM_TrackingVectorTransformInfo::GetPlace(QGM_Place* place) {
    constexpr float kNone[4] = {0, 0, 0, 1};
    QGM_VectorTransformInfo now(m_position ? *m_position : kNone, m_quaternion ? *m_quaternion : nullptr,
                                m_scale ? *m_scale : nullptr);
    now.GetPlace(place);
    if (!m_scale) std::ranges::copy(kNone, place->scale);
    return 1;
}

// ---- Nodes of actors

int QGM_ActorTransformInfo::GetPlace(QGM_Place* place) {
    PreGet();
    if (!m_actor->GetNodeMatrix(m_node, place->matrix)) return 0;
    // Row 3 of a matrix holds its translation.
    std::copy_n(place->matrix[3], 3, place->position);
    bmMatTransOr(place->orientation, 0, 0, 0, place->matrix);
    bmMatrixToQuat(place->quaternion, place->orientation);
    std::ranges::copy(m_node->scale, place->scale);
    return 1;
}

int QGM_ActorTransformInfo::PreGet() {
    // A node pointer is good only for the load in which it was found, so a new load count forces
    // another search. A random choice therefore lasts until the actor is loaded again, and a
    // failed search is repeated at the next read.
    if (m_node && m_load == m_actor->m_loads && m_actor->m_loaded) return 0;
    const bool hadNode = m_node;
    m_node = nullptr;
    if (m_actor->m_loaded) m_node = m_nodeName == NameCRC{} ? FindRandomNode() : m_actor->FindNode(m_nodeName);
    m_load = m_actor->m_loads;
    return hadNode || m_node;
}

// Below the root.
_TBActorNodeInstance* QGM_ActorTransformInfo::FindRandomNode() {
    const std::span<_TBActorNodeInstance> nodes = bNodesOf(&m_actor->m_instance);
    // With 5 nodes this picks index 1 to 4. A lone root gives NULL, which also avoids a remainder
    // by 0.
    return nodes.size() > 1 ? &nodes[1 + size_t(bmRand()) % (nodes.size() - 1)] : nullptr;
}

int QGM_ActorNodesTransformInfo::PreGet() {
    const size_t count = m_actor->m_loaded ? bNodesOf(&m_actor->m_instance).size() : 0;
    // With 3 nodes the reads give 0, 1, 2 and then NULL, which sets m_next back to 0. An unloaded
    // actor counts as having no nodes and also restarts the walk.
    m_node = m_next < count ? &bNodesOf(&m_actor->m_instance)[m_next] : nullptr;
    m_next = m_node ? m_next + 1 : 0;
    return 1;
}
