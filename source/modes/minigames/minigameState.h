// The base of the eight games. A game is a class of rules and a state that shows them:
//     class QGM_TolvarGameState : public QGM_MinigameState {
//         using QGM_MinigameState::QGM_MinigameState;
//         void Begin() override;                         // the packages have arrived: models and sounds exist
//         void Step(const QGM_SeatPads& pads) override;  // a 60th of a second: the rules move on
//         void Show(float seconds) override;             // once a picture, after its steps
//     };
// It ends by HandBack, or first sets its result and then asks for its shutdown. While the game is paused nothing
// runs, and its overlays, sounds and voices stand still, too. What is added first lies on top: begin with the
// countdown and the strip of players.
#pragma once

#include "seats.h"
#include "states/resourceGameState.h"

struct QGM_MinigameVariant;

// What the master reads when the game has left the stack.
struct SG_Scores {
    int32_t valid = 0;  // the game was played to its end
    int32_t points[kSeats] = {};
};

class QGM_MinigameState : public QGM_ResourceGameState {
  public:
    QGM_MinigameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores);

    int Activate() override;  // wants the game's packages and its music, as the table has them
    int Deactivate() override;
    void Update() override;  // calls the three below; makes as many steps as the picture lasted 60ths, at least one
    void DrawAll() override;  // nothing but overlays before Begin

  protected:
    virtual void Begin() {}
    virtual void Step(const QGM_SeatPads& pads) = 0;
    virtual void Show(float /*seconds*/) {}

    void SetResult(const QGM_PerSeat<int>& points);
    void HandBack(const QGM_PerSeat<int>& points);

    const int m_variant;  // 1 or 2
    const QGM_Seats m_seats;
    SG_Player_States* const m_players;
    const QGM_MinigameVariant& m_row;

  private:
    void StandStill(bool on);

    SG_Scores* const m_scores;
    const int m_number;  // of the game, in the table
    bool m_begun = false;
    bool m_standsStill = false;
};
