// Vossa's robots with their boards, in the gallery where they stand.
#pragma once

#include <vector>

#include "vossaRules.h"
#include "vossaSparks.h"

class QGM_ActorResource;
class QGM_TextureResource;

class QGM_VossaGallery {
  public:
    QGM_VossaGallery();

    void Step(QGM_VossaRules& rules,
              const QGM_Seats& seats);             // after one of the rules; tells them where boards are
    void FadePuffs();                              // a 60th of a second
    void Draw(const QGM_VossaRules& rules) const;  // what isn't a model

  private:
    static void Burst(QGM_VossaSparks& puff, const QGM_VossaTarget::Point& place, int character, bool isGood);
    void DrawBoard(const QGM_VossaTarget& target) const;

    std::array<QGM_ActorResource*, kVossaRobots> m_robots;
    std::array<QGM_TextureResource*, QGM_VOSSA_KINDS> m_pictures;
    QGM_TextureResource* m_glow;
    std::vector<QGM_VossaSparks> m_puffs;  // by board
};
