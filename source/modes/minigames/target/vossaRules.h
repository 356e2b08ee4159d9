// Vossa's shooting gallery. Boards rise before its robots, and everybody has a cursor and two rockets; a rocket
// flies a quarter of a second until it hits. First variant: more and more boards, some of which are friends. A good
// hit gives 2 points, a friend costs 1, and 30 points win. Second variant: one board at a time, and 30 hits in all.
#pragma once

#include <vector>

#include "seats.h"
#include "vossaTarget.h"

constexpr int kVossaGoal = 30;  // points of one player, or hits of all
constexpr int kVossaRockets = 2;

struct QGM_VossaRocket {
    QGM_VossaTarget::Point place = {0, 0, 0, 1}, way = {};  // in a step
    int steps = 0;                                          // left to fly; 0: it may be fired
};

struct QGM_VossaCursor {
    float x = 0, y = 0;  // in pixels
    std::array<float, 2> speed = {};
    std::array<QGM_VossaRocket, kVossaRockets> rockets;

    int points = 0;
    int shots = 0, goodHits = 0, badHits = 0;

    struct {
        int target = -1;  // that it has chosen, and where it saw it
        std::array<float, 2> place = {};
    } ai;

    bool hasFired = false;  // in the last step

    int GetAccuracy() const { return shots ? 100 * goodHits / shots : 0; }  // per cent
};

class QGM_VossaRules {
  public:
    QGM_VossaRules(const QGM_Seats& seats, int variant, int difficulty);

    void Step(const QGM_SeatPads& pads);  // from "go" on

    bool IsOver() const;
    bool HasFriends() const { return m_variant == 1; }
    QGM_PerSeat<int> GetPoints() const;

    void PlaceRobot(int robot, const std::array<float, 3>& place);  // where its model stands

    static QGM_VossaTarget::Point GetMuzzle(int seat);  // where a player's rockets start

    std::array<QGM_VossaTarget, kVossaRobots> m_targets;
    QGM_PerSeat<QGM_VossaCursor> m_cursors;
    std::vector<int> m_hits;  // in the second variant: by whom, in order

    struct Hit {
        int seat, target;
        bool isGood;  // no friend
    };
    struct {  // in the last step
        int raised = -1;
        std::vector<Hit> hits;
    } m_now;

  private:
    void RaiseOne();
    void Fly(int seat);
    void Score(int seat, int target);
    QGM_SeatPad Think(QGM_VossaCursor& cursor) const;  // for a computer: what it would press
    void Choose(QGM_VossaCursor& cursor) const;
    bool Fire(int seat);
    QGM_VossaTarget::Point Aim(const QGM_VossaCursor& cursor) const;
    static void Steer(QGM_VossaCursor& cursor, const QGM_SeatPad& pad, bool isAI);

    const QGM_Seats m_seats;
    const int m_variant;
    const int m_difficulty;
    unsigned m_steps = 0;
};
