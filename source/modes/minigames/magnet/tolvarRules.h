// The magnet game: each player pulls small robots down their lane, six times, with a magnet at its foot. What isn't
// pulled floats up again. Three of four are placed, then it is over; whoever is late has no points.
#pragma once

#include <array>

#include "seats.h"
#include "tolvarSteamJet.h"

constexpr float kTolvarRobotStart = 232, kTolvarRobotHover = 208;

struct QGM_TolvarPlayer {
    float magnetX = 0;            // the middles of magnet and robot are half a cell further right
    float x = 0;                  // of the robot
    float y = kTolvarRobotStart;  // a cell above its feet
    float targetY = kTolvarRobotStart;
    int robots = 0;  // pulled down
    int layout = 0;
    int place = 0;    // 1: finished first; 0: not yet
    int stun = 0;     // steps left in which it can't be pulled
    int shield = 0;   // and in which nothing hits it
    int follows = 0;  // and in which it follows the magnet sideways
    struct {
        bool down, right, up, left;
    } blocked = {};
    std::array<QGM_TolvarSteamJet, kTolvarNozzles> jets;  // in the first variant

    struct {
        int strength = 0;  // 0 to 3
        int wait = 0;      // steps left until it acts
        int column = 0;    // to which it steers
        bool goesLeft = false;
        int steps = 0;  // since it chose that way
    } ai;

    struct {  // in the last step
        bool pulled, hit, robotDown, newLayout, steam;
    } now = {};

    int Row() const;     // of the robot's cell, 0 to 12
    int Column() const;  // 0 to 5
    void Lower();
};

class QGM_TolvarRules {
  public:
    static constexpr int kRobots = 6;
    static constexpr float kSeconds = 75;

    QGM_TolvarRules(const QGM_Seats& seats, int variant);

    void Start() { m_started = true; }  // until then nobody moves, but steam and barriers do
    void Step(const QGM_SeatPads& pads);

    bool IsOver() const;
    float GetSeconds() const { return float(m_steps) * kStepSeconds; }
    QGM_PerSeat<int> GetPoints() const;
    QGM_PerSeat<int> GetStrengths() const;
    bool IsMaze() const { return m_variant != 1; }
    bool IsBarrierOn() const { return m_barrierOn; }
    bool BarrierStarts() const { return m_barrierOn && m_barrierSteps == 0; }

    QGM_PerSeat<QGM_TolvarPlayer> m_players;

  private:
    static void Steer(QGM_TolvarPlayer& player, const QGM_SeatPad& pad);
    void Think(QGM_TolvarPlayer& player) const;  // for a computer
    void AiFishing(QGM_TolvarPlayer& player) const;
    bool IsWayDownClear(const QGM_TolvarPlayer& player) const;
    static void AiMaze(QGM_TolvarPlayer& player);

    void PutAtTheTop(QGM_TolvarPlayer& player) const;
    void Recover(QGM_TolvarPlayer& player) const;
    static void Move(QGM_TolvarPlayer& player, bool isAI);
    void Arrive(QGM_TolvarPlayer& player);
    void FillLane(QGM_TolvarPlayer& player) const;

    void Collide(QGM_TolvarPlayer& player) const;
    bool BlocksAt(const QGM_TolvarPlayer& player, float x, float y) const;
    bool HurtsAt(const QGM_TolvarPlayer& player, float x, float y) const;
    void SwitchBarriers();

    const QGM_Seats m_seats;
    const int m_variant;
    bool m_started = false;
    int m_steps = 0;  // since the start
    int m_finished = 0;
    bool m_barrierOn = true;
    int m_barrierSteps = 1;  // since it was switched
};

// Where the robot's box lies, which is what hits and is hit.
struct QGM_TolvarBox {
    float left, right, bottom, top;
};
QGM_TolvarBox TolvarRobotBox(const QGM_TolvarPlayer& player, bool maze);
