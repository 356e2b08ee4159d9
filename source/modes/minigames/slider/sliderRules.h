// Ossary's sliding pictures. All boards are shuffled alike, and everybody puts theirs together again.
// First variant: after a round to practise, whoever is last is out, until one is left. Second: seven races, in
// which the sooner a picture is whole, the more points it brings.
//     for (rules.BeginRound(); !rules.IsOver(); rules.BeginRound()) {
//         while (!rules.Shuffle()) {}
//         while (!rules.IsRoundOver()) rules.Step(pads);
//         rules.EndRound();
//     }
#pragma once

#include "seats.h"
#include "sliderBoard.h"

struct QGM_SliderPlayer {
    QGM_SliderBoard board;
    bool isIn = true;  // not yet out, and not an empty seat
    int place = 0;     // in this round; 0: not yet
    int points = 0;

    struct {
        QGM_MoveStack moves;  // since the picture was whole
        int lastMove = QGM_SLIDE_NONE;
        float turnsBack = 0;  // when it stops wandering, in seconds of the round
        float wait = 0;       // seconds until its next move
        float slowness = 0;   // the longest wait
    } ai;

    struct {  // in the last step
        bool slid, finished, out;
    } now = {};
};

class QGM_SliderRules {
  public:
    QGM_SliderRules(const QGM_Seats& seats, int variant);

    void BeginRound();                    // the boards are whole
    bool Shuffle();                       // one step; true once it is done
    void Step(const QGM_SeatPads& pads);  // of play
    void EndRound() { ++m_round; }

    bool IsRoundOver() const { return m_isRoundOver; }
    bool IsOver() const;
    bool IsPractice() const { return IsKnockout() && m_round == 0; }
    bool IsKnockout() const { return m_variant == 1; }

    // Once only computers are left, nobody wants to watch them: chance shares out the points that remain.
    bool IsLeftToComputers() const;
    void ShareOutPoints();

    int GetRound() const { return m_round; }
    float GetRoundSeconds() const;
    float GetSeconds() const { return float(m_steps) * kStepSeconds; }
    float GetShuffleSeconds() const;  // for one tile
    QGM_PerSeat<int> GetPoints() const;

    QGM_PerSeat<QGM_SliderPlayer> m_players;

  private:
    int CountIn() const;
    int PickIn() const;  // by chance
    void Steer(QGM_SliderPlayer& player, const QGM_SeatPad& pad) const;
    void FinishIfSolved(QGM_SliderPlayer& player);
    void KnockOut();

    void PrepareComputers();
    void Think(QGM_SliderPlayer& player) const;
    void MoveAsComputer(QGM_SliderPlayer& player) const;

    const QGM_Seats m_seats;
    const int m_variant;
    int m_round = 0;
    int m_steps = 0;  // of play in this round
    int m_playersInRound = 0;
    int m_finished = 0;
    int m_shuffled = 0;  // moves
    int m_lastShuffle = QGM_SLIDE_NONE;
    bool m_isRoundOver = false;
};
