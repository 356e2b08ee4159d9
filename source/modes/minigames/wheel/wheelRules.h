// Four runners, each in a wheel. Tapping makes them faster, and they jump.
// First variant: a race over gates. Who doesn't jump over one stumbles, and the first at the finish wins.
// Second variant: strength wanes. Good cheese restores some, on the ground for who runs and in the air for who
// jumps; bad cheese takes some. Whoever has none left is out, and the last one running wins.
#pragma once

#include <vector>

#include "seats.h"

constexpr int kWheelTurn = 5000;  // units of the track
constexpr int kWheelStart = kWheelTurn / 4;
constexpr int kWheelGates[] = {2200, 4700};  // in each turn but the first and the last
constexpr int kWheelLaps = 5, kWheelHealth = 40;

// In steps. The animations are as long.
constexpr int kWheelJumpSteps = 36, kWheelLandingStep = 26, kWheelStumbleSteps = 40;

enum QGM_EWheelGait {
    QGM_GAIT_STAND,
    QGM_GAIT_START,  // the first few steps
    QGM_GAIT_RUN,
    QGM_GAIT_JUMP,
    QGM_GAIT_STUMBLE,  // over a gate
    QGM_GAIT_TRIP,     // on one that it landed on
    QGM_GAIT_STOP      // it doesn't run any more, but may still roll
};

struct QGM_WheelCheese {
    int position;
    bool isBad, isHigh;  // high: for who jumps
    bool isEaten = false;
};

struct QGM_WheelRunner {
    int position = kWheelStart;
    float speed = 0;  // units in a step
    float braking = 0;
    QGM_EWheelGait gait = QGM_GAIT_STAND;
    int gaitSteps = 0;  // since a jump or a stumble began
    int place = 0;      // 1: first; 0: it still runs

    int health = kWheelHealth;
    int laps = 0;                         // done, in the second variant
    std::vector<QGM_WheelCheese> cheese;  // of this lap

    struct {
        int strength = -1;  // 0 to 3; -1: a person
        float tapSeconds = 0;
        int decided = -1;  // the last cheese for which it chose whether to jump
    } ai;

    struct {  // in the last step
        bool jumped = false, placed = false;
        int gate = -1, cheese = -1;  // that it hit or ate
    } now;

    bool IsOnFoot() const { return gait <= QGM_GAIT_RUN; }
    bool HasStopped() const { return place && speed == 0; }  // and the game is over for it
    void FindGait();                                         // by the speed, for who is on foot
    void Recover();                                          // from a jump or a stumble
    void Begin(QGM_EWheelGait jumpOrStumble);
};

int FindWheelGate(int from, int to);  // the first one on this stretch of the track; -1: none

class QGM_WheelRules {
  public:
    QGM_WheelRules(const QGM_Seats& seats, int variant);

    void Step(const QGM_SeatPads& pads);  // from "go" on

    bool IsDecided() const { return m_phase >= END; }  // all have their place, and only roll on
    bool IsOver() const { return m_phase == OVER; }
    bool IsRace() const { return m_variant == 1; }
    int GetTrack() const { return IsRace() ? 77500 : 82500; }  // how long it is
    bool HasGates(const QGM_WheelRunner& runner) const;        // where it runs now
    QGM_PerSeat<int> GetPoints() const;
    QGM_PerSeat<int> GetStrengths() const;

    QGM_PerSeat<QGM_WheelRunner> m_runners;

  private:
    enum Phase { RUN, LASTSECONDS, END, OVER };

    void Enter(Phase phase);
    void Wane();
    void Move(QGM_WheelRunner& runner, const QGM_SeatPad& pad);
    void Steer(QGM_WheelRunner& runner, const QGM_SeatPad& pad) const;

    void TouchGates(QGM_WheelRunner& runner) const;
    void HitGate(QGM_WheelRunner& runner, int reachBack, QGM_EWheelGait fall, float speedKept) const;
    static void TouchCheese(QGM_WheelRunner& runner);
    void LayCheese(QGM_WheelRunner& runner) const;

    void FinishTrack(QGM_WheelRunner& runner);
    void Place(QGM_WheelRunner& runner, int place);
    void GoOut(int seat);
    void RankByHealth();

    void PrepareComputers();
    QGM_SeatPad Think(QGM_WheelRunner& runner) const;
    bool JumpsGate(const QGM_WheelRunner& runner, int skill) const;
    static bool JumpsForCheese(QGM_WheelRunner& runner, int skill);

    const QGM_Seats m_seats;
    const int m_variant;
    const int m_playing;  // how many
    Phase m_phase = RUN;
    int m_steps = 0;  // of this phase
    int m_allSteps = 0;
    int m_placed = 0;
    int m_peopleOut = 0;
};
