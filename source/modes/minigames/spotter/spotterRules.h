// Counting the robots in Quillon's factory, in three rounds. First variant: everybody counts one kind, then two
// together, then every robot that comes. Second: three kinds at once, each by a button of its own. A count brings
// 10 points, less one for each robot that it is off.
//     for (rules.BeginRound(); !rules.IsOver(); rules.BeginRound()) {
//         while (!rules.IsRoundOver()) rules.Step(pads);
//         rules.EndRound();
//     }
#pragma once

#include <vector>

#include "seats.h"
#include "spotterRobots.h"
#include "spotterRoutes.h"

constexpr int kSpotterCounts = 3;  // at most, of each player

// The first variant has but one.
using QGM_SpotterCounts = std::array<int, kSpotterCounts>;

struct QGM_SpotterTraveller {
    int robot = kNoSpotterRobot;  // none is on this route
    int steps = 0;                // since it set out

    float GetSeconds() const { return float(steps) * kStepSeconds; }
};

struct QGM_SpotterPlayer {
    QGM_SpotterCounts counts = {};
    int points = 0;

    struct {  // in the last step
        bool added, removed;
    } now = {};
};

class QGM_SpotterRules {
  public:
    QGM_SpotterRules(const QGM_Seats& seats, int variant) : m_seats(seats), m_variant(variant) {}

    void BeginRound();  // settles what is to be counted
    void Step(const QGM_SeatPads& pads);
    void EndRound();  // computers say what they have counted, and there are points

    bool IsRoundOver() const { return m_isRoundOver; }
    bool IsOver() const { return m_round > kRoundCount; }
    bool CountsKindsApart() const { return m_variant == 2; }

    int GetRound() const { return m_round; }  // 1 to 3
    const std::vector<int>& GetTargets() const { return m_targets; }
    const QGM_SpotterCounts& GetTrueCounts() const { return m_trueCounts; }
    int GetMistake(int seat, int count = 0) const;  // how many robots it is off
    static int PointsFor(int mistake);
    QGM_PerSeat<int> GetPoints() const;

    QGM_PerSeat<QGM_SpotterPlayer> m_players;
    std::array<QGM_SpotterTraveller, kSpotterRoutes> m_travellers;

  private:
    static constexpr int kRoundCount = 3;

    int HowManyCounts() const { return CountsKindsApart() ? kSpotterCounts : 1; }

    void Count(QGM_SpotterPlayer& player, const QGM_SeatPad& pad) const;
    void MoveOn();
    void SendRobots();
    int ChooseRobot() const;
    int CountAsComputer(int trueCount) const;

    const QGM_Seats m_seats;
    const int m_variant;
    int m_round = 0;
    std::vector<int> m_targets;
    QGM_SpotterCounts m_trueCounts = {};
    int m_steps = 0;      // of this round
    int m_sinceLast = 0;  // steps since a robot was sent
    bool m_isRoundOver = false;
};
