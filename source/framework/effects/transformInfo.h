// Where an effect sits. The effect that is started with one owns it.
#pragma once

#include "bKernel/crc.h"
#include "core/gameObject.h"

class QGM_ActorResource;

class QGM_TransformInfo : public QGM_Object {
  public:
    virtual ~QGM_TransformInfo() = default;
};

class QGM_VectorTransformInfo : public QGM_TransformInfo {
  public:
    explicit QGM_VectorTransformInfo(const float* position)
        : m_position{position[0], position[1], position[2], 1} {}

    float m_position[4];
};

// Follows a node of an actor; the name 0 stands for any node.
class QGM_ActorTransformInfo : public QGM_TransformInfo {
  public:
    QGM_ActorTransformInfo(QGM_ActorResource* actor, NameCRC node) : m_actor(actor), m_node(node) {}

    QGM_ActorResource* m_actor;
    NameCRC m_node;
};
