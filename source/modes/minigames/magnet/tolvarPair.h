// A magnet at the foot of its lane, and the small robot that it pulls: their models, the field between them, and
// sparks when something hits.
#pragma once

#include "sparkles.h"
#include "tolvarRules.h"

class QGM_ActorResource;
class QGM_TextureResource;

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
    static constexpr int kSparks = 20;
    QGM_Sparkles m_sparks{kSparks};
    float m_pull = 0, m_shownPull = 0;  // how strong the field looks
    float m_fieldPhase;                 // from 0 to 0.5
};
