// Four robots that eat what falls, each under three chutes of its own. In everybody's chutes the same things fall
// at the same moment, and faster every ten seconds. Who turns to another chute can't eat until it faces it. First
// variant: junk. The same kind again is worth more each time, and after half a minute it is over. Second variant:
// little Omrahs in the players' colours. One's own gives points; for another's, its owner gets a quarter of what
// one has. Whoever has 200 wins.
#pragma once

#include "seats.h"

constexpr int kGarbageChutes = 3, kGarbageGoal = 200;
constexpr int kGarbagePieces = 200;  // that fall at the same time, at most

enum QGM_EGarbageKind {
    QGM_GARBAGE_APPLE,
    QGM_GARBAGE_MEAT,
    QGM_GARBAGE_TIN,
    QGM_GARBAGE_OMRAH,
    QGM_GARBAGE_KINDS
};

constexpr int kJunkPoints[] = {1, 2, 3};  // by kind

struct QGM_GarbagePiece {
    int seat = -1;  // under whose chutes it falls; -1: this place is free
    int chute = 0;  // from the left
    int kind = 0;
    int owner = 0;     // of an Omrah: whose colour it has
    float fallen = 0;  // thousandths of the way
    float speed = 0;   // in a step
    int bounces = 0;   // steps since it was missed

    bool IsNew() const { return fallen == speed; }  // it has just been released
};
constexpr int kGarbageBounceSteps = 20;

struct QGM_GarbageEater {
    int chute = 1;      // under which it eats; -1: it turns
    int wanted = 1;     // chute
    float facing = 0;   // radians, to the right
    int gulpSteps = 0;  // that it still swallows and stays where it is
    int lastKind = -1;  // that it ate
    int sameInARow = 0;
    int points = 0;

    struct {
        int steps = 1;  // until the next decision
        QGM_SeatPad pad;
    } ai;

    struct {  // in the last step
        bool gulped = false;
        int gain = 0;     // for junk
        int robber = -1;  // whose Omrah it ate
        int lost = 0;     // to the robber
    } now;
};

class QGM_GarbageRules {
  public:
    QGM_GarbageRules(const QGM_Seats& seats, int variant);

    void Step(const QGM_SeatPads& pads);  // from "go" on

    bool IsOver() const { return m_phase == OVER; }
    bool HasOmrahs() const { return m_variant == 2; }
    int GetWinner() const;  // who has reached the goal; -1: nobody
    QGM_PerSeat<int> GetPoints() const;

    std::array<QGM_GarbagePiece, kGarbagePieces> m_pieces;
    QGM_PerSeat<QGM_GarbageEater> m_eaters;

    struct {  // in the last step
        std::array<bool, QGM_GARBAGE_KINDS> eaten = {}, missed = {};
        bool getsFaster = false, tenSecondsLeft = false, timeIsUp = false;
    } m_now;

  private:
    enum Phase { PLAY, BREATHER, END, OVER };  // in a breather nothing new falls

    void Enter(Phase phase);
    void CountTime();

    void ReleaseSome();
    void Release(int chute);
    int ChooseKind();
    void MixColours();

    void Fall();
    void Eat(QGM_GarbagePiece& piece);
    void PayOwners();
    void Steer(QGM_GarbageEater& eater, const QGM_SeatPad& pad) const;
    void Think(int seat);

    const QGM_Seats m_seats;
    const int m_variant;
    Phase m_phase = PLAY;
    int m_steps = 0;  // of this phase
    int m_allSteps = 0;
    int m_level = 0;  // of speed
    int m_stepsToRelease = 0;
    int m_lastKind;
    int m_released = 0;
    QGM_PerSeat<std::array<int, 90>> m_owners = {};  // of what falls for a seat, over and over
};
