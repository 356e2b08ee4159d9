// Wimbo's cards: fourteen pairs, face down. First variant: everybody turns cards at the same time. Second: one
// after the other, and a pair brings another go.
//     while (!rules.IsOver()) rules.Step(pads);
#pragma once

#include <vector>

#include "memoryComputer.h"
#include "seats.h"

enum EMemoryCard : uint8_t { QGM_CARD_DOWN, QGM_CARD_TURNED, QGM_CARD_TAKEN };

constexpr int kMemoryFaces = 29;

struct QGM_MemoryPlayer {
    int cursor = 0;                         // the card under the marker
    int first = kNoCard, second = kNoCard;  // turned; a second one is a miss, and both lie open for a moment
    int openSteps = 0;                      // that they still do
    int pairs = 0;

    int moveWait = 0;        // steps until the pad may move the marker again
    bool isReleased = true;  // the button, since it turned a card

    struct {  // in the last step
        bool moved = false;
        int turned = kNoCard;  // its first card
        int missed = kNoCard;  // its second card
        std::array<int, 2> pair = {kNoCard, kNoCard};
    } now;
};

class QGM_MemoryRules {
  public:
    QGM_MemoryRules(const QGM_Seats& seats, int variant, SG_AI_DIFFICULTY difficulty);

    void Step(const QGM_SeatPads& pads);

    bool TakesTurns() const { return m_variant == 2; }
    bool HasTurn(int seat) const { return !TakesTurns() || seat == m_turn; }
    int GetTurn() const { return m_turn; }  // whose it is, in the second variant
    float GetTurnSeconds() const { return float(m_turnSteps) * kStepSeconds; }  // without a pair
    float GetMostTurnSeconds() const { return 20; }

    EMemoryCard GetCard(int card) const { return m_cards[card]; }
    int GetFace(int card) const { return m_faces[card]; }
    bool IsOver() const;
    QGM_PerSeat<int> GetPoints() const;

    QGM_PerSeat<QGM_MemoryPlayer> m_players;

  private:
    void Deal();
    void GiveTurn(int seat);
    void PassTurn();

    static QGM_MemoryWish ReadPad(QGM_MemoryPlayer& player, const QGM_SeatPad& pad);
    QGM_MemoryWish AskComputer(int seat);
    void Play(int seat, const QGM_MemoryWish& wish);
    void TurnCard(int seat);
    void TakePair(QGM_MemoryPlayer& player);
    void Miss(QGM_MemoryPlayer& player);
    void CoverCards(int seat);
    bool IsNeeded(int card, int exceptSeat) const;
    static void MoveMarker(QGM_MemoryPlayer& player, const QGM_MemoryWish& wish);

    const QGM_Seats m_seats;
    const int m_variant;
    std::array<int, kMemoryCards> m_faces;
    std::array<EMemoryCard, kMemoryCards> m_cards = {};
    int m_turn = 0;
    int m_turnSteps = 0;
    std::vector<QGM_MemoryComputer> m_computers;  // one for each seat
    bool m_computersThink = false;                // they do in every second step
};
