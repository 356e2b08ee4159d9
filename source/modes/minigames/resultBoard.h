// After a game: who has how much, one row after the other, and the best one cheers beside them. It shows the round
// first and then the evening so far.
#pragma once

#include <array>

#include "ranking.h"

class QGM_ActorOverlay;
class QGM_ActorResource;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

struct QGM_ResultTexts {
    const char* one;  // keys, for a value of 1 and for all others
    const char* many;
};

class QGM_ResultBoard {
  public:
    QGM_ResultBoard(QGM_OverlayManager& manager, const QGM_Seats& seats);

    // In the order of the ranking. Its first one must not be missing, and cheers if he has anything.
    void Show(const char16_t* title, const QGM_Ranking& ranking, const QGM_PerSeat<int>& values,
              const QGM_ResultTexts& texts);
    void Hide();
    QGM_ActorResource* GetWinner() const { return m_winner; }  // NULL: nobody cheers

  private:
    static constexpr int kCries = 3;
    struct Row {
        QGM_TextureOverlay* portrait;
        QGM_StringOverlay* value;
    };

    void ShowRow(int place, int seat, int value, const QGM_ResultTexts& texts);
    void Cheer(int character);

    const QGM_Seats m_seats;
    QGM_OverlaySet* m_set;
    QGM_StringOverlay* m_title;
    QGM_StringOverlay* m_prompt;
    QGM_PerSeat<Row> m_rows;
    QGM_ActorOverlay* m_actorOverlay;
    std::array<QGM_ActorResource*, kMinigamePlayers> m_actors;  // by character
    QGM_ActorResource* m_winner = nullptr;
    int m_cry = 0;  // the last one
};
