// Where an effect sits. The effect that is started with one owns it.
// Reads answer 0, and leave their outputs alone, while there is nothing to tell.
#pragma once

#include <cstring>

#include "bKernel/crc.h"
#include "core/gameObject.h"

struct _TBActorNodeInstance;
class QGM_ActorResource;

struct QGM_Place {
    float position[4] = {0, 0, 0, 1};
    float quaternion[4] = {0, 0, 0, 1};
    float orientation[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    float scale[4] = {1, 1, 1, 1};
    float matrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};  // all of it
};

enum QGM_ETransformType { QGM_TRANSFORM_VECTOR, QGM_TRANSFORM_TRACKING, QGM_TRANSFORM_ACTOR, QGM_TRANSFORM_NODES };

class QGM_TransformInfo : public QGM_Object {
  public:
    virtual ~QGM_TransformInfo() = default;
    virtual int GetPlace(QGM_Place* place) = 0;
    virtual QGM_ETransformType GetType() const = 0;

    int GetPosition(float* position) { return Get(&QGM_Place::position, position); }
    int GetOrientation(float* quaternion) { return Get(&QGM_Place::quaternion, quaternion); }
    int GetOrientation(float (*matrix)[4]) { return Get(&QGM_Place::orientation, matrix); }
    int GetScale(float* scale) { return Get(&QGM_Place::scale, scale); }
    int GetMatrix(float (*matrix)[4]) { return Get(&QGM_Place::matrix, matrix); }

  private:
    template <class Part, class Out>
    int Get(Part QGM_Place::*part, Out* out) {
        QGM_Place place;
        if (!GetPlace(&place)) return 0;
        std::memcpy(out, place.*part, sizeof(Part));
        return 1;
    }
};

class QGM_VectorTransformInfo : public QGM_TransformInfo {
  public:
    explicit QGM_VectorTransformInfo(const float* position, const float* quaternion = nullptr,
                                     const float* scale = nullptr);
    int GetPlace(QGM_Place* place) override;
    QGM_ETransformType GetType() const override { return QGM_TRANSFORM_VECTOR; }

  private:
    QGM_Place m_place;
};

// Follows vectors, which must outlive the effect. Each may be NULL.
class QGM_TrackingVectorTransformInfo : public QGM_TransformInfo {
  public:
    QGM_TrackingVectorTransformInfo(const float (*position)[4], const float (*quaternion)[4],
                                    const float (*scale)[4])
        : m_position(position), m_quaternion(quaternion), m_scale(scale) {}
    int GetPlace(QGM_Place* place) override;
    QGM_ETransformType GetType() const override { return QGM_TRANSFORM_TRACKING; }

  private:
    const float (*m_position)[4];
    const float (*m_quaternion)[4];
    const float (*m_scale)[4];
};

// Follows a node of an actor while that is loaded. The name 0 stands for any node.
class QGM_ActorTransformInfo : public QGM_TransformInfo {
  public:
    QGM_ActorTransformInfo(QGM_ActorResource* actor, NameCRC node) : m_actor(actor), m_nodeName(node) {}
    int GetPlace(QGM_Place* place) override;
    QGM_ETransformType GetType() const override { return QGM_TRANSFORM_ACTOR; }
    QGM_ActorResource* GetActor() const { return m_actor; }

  protected:
    virtual int PreGet();  // finds the node; 1 when it is another one than before

    QGM_ActorResource* m_actor;
    _TBActorNodeInstance* m_node = nullptr;

  private:
    _TBActorNodeInstance* FindRandomNode();

    NameCRC m_nodeName;
    int m_load = 0;  // of the actor, in which the node was found
};

// Each read is about the next node of the actor. Behind the last one a read answers 0, and then all begins anew.
class QGM_ActorNodesTransformInfo : public QGM_ActorTransformInfo {
  public:
    explicit QGM_ActorNodesTransformInfo(QGM_ActorResource* actor) : QGM_ActorTransformInfo(actor, {}) {}
    QGM_ETransformType GetType() const override { return QGM_TRANSFORM_NODES; }

  protected:
    int PreGet() override;

  private:
    size_t m_next = 0;
};
