// The twelve routes on which robots come into sight of those who count them: on belts, over balconies, in lifts and
// through the air. But for the flights, all turn back at their end.
#pragma once

#include <array>

struct QGM_SpotterRoute {
    std::array<float, 4> points[4];  // where it leads, or the curve of a flight
    float seconds[2];                // for each stretch, on the way out
    bool onlyFlyers = false;
    const char* startSound = nullptr;
    const char* belt = nullptr;  // the animated texture that runs with the robot
    bool beltRunsBackwards = false;
    const char* lift = nullptr;  // the model that carries the robot
    float liftFloor = 0;         // above the lift's origin

    bool Flies() const { return points[3][3] != 0; }
    float GetSeconds() const;  // until the robot has left
    float GetTurn() const;     // when it goes back
    std::array<float, 4> FindPoint(float time) const;
    const std::array<float, 4>& GetGoal() const { return points[Flies() ? 3 : 1]; }  // which a robot faces
};

constexpr int kSpotterRoutes = 12;
extern const QGM_SpotterRoute g_spotterRoutes[kSpotterRoutes];
