// The factory as it is seen: robots, lifts and belts follow the rules.
#pragma once

#include "spotterRules.h"

class QGM_ActorResource;
class QGM_TextureResource;

constexpr float kSpotterEye[4] = {-2300, 1800, -2300, 1}, kSpotterTarget[4] = {0, 900, 0, 1};

class QGM_SpotterHall {
  public:
    QGM_SpotterHall();

    void Follow(const QGM_SpotterRules& rules);            // after each step: robots set out, turn back and leave
    void Show(const QGM_SpotterRules& rules, float time);  // once a picture

  private:
    struct Way {
        QGM_ActorResource* robot = nullptr;
        QGM_ActorResource* lift = nullptr;
        QGM_TextureResource* belt = nullptr;
        bool comesBack = false;
    };

    void SetOut(const QGM_SpotterRoute& route, Way& way, int robot);

    std::array<Way, kSpotterRoutes> m_ways;
};
