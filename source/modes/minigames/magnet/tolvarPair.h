// A magnet at the foot of its lane, and the small robot that it pulls: their models, the field between them, and
// sparks when something hits.
#pragma once

#include <array>

#include "tolvarRules.h"

class QGM_ActorResource;
class QGM_TextureResource;

class QGM_TolvarSparks {
  public:
    void Start(const std::array<float, 4>& place);
    void Update();
    void Draw(QGM_TextureResource* glow) const;

  private:
    struct Spark {
        float x = 0, y = 0, z = 0;
        float speedX = 0, speedY = 0, speedZ = 0;
        int age = 0;  // in steps; 0: there is none
    };
    std::array<Spark, 20> m_sparks;
};

class QGM_TolvarPair {
  public:
    explicit QGM_TolvarPair(int seat);

    void Step(const QGM_TolvarPlayer& player, bool maze);  // after one of the rules
    void Draw() const;                                     // but for the models

    bool IsPulling() const;
    void Cheer();

  private:
    void Place(const QGM_TolvarPlayer& player, bool maze);

    const int m_seat;
    QGM_ActorResource* m_magnet;
    QGM_ActorResource* m_robot;
    QGM_TextureResource* m_dots;
    QGM_TextureResource* m_glow;
    QGM_TolvarSparks m_sparks;
    float m_pull = 0, m_shownPull = 0;  // how strong the field looks
    float m_fieldPhase;                 // from 0 to 0.5
};
