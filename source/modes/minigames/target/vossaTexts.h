// What stands on the screen besides the players' strip: which boards to hit, before the first variant, and what a
// friend costs; who has hit how often, in the second; and how well everybody shot, in the end.
#pragma once

#include "vossaRules.h"

class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_VossaTexts {
  public:
    QGM_VossaTexts(QGM_OverlayManager& manager, const QGM_Seats& seats, bool hasFriends);

    void ShowInstructions();
    void HideInstructions();
    void ShowLoss(int seat, const QGM_VossaTarget& target);  // who has hit a friend
    void Count(const std::vector<int>& hits);                // of all, by seat
    void ShowShots(const QGM_VossaRules& rules);

  private:
    void AddInstructions();
    void AddTally();
    void AddColumn(QGM_OverlaySet* set, int seat, const QGM_VossaCursor& cursor, int rows) const;

    QGM_OverlayManager& m_manager;
    const QGM_Seats m_seats;
    QGM_OverlaySet* const m_instructions;
    QGM_PerSeat<QGM_StringOverlay*> m_losses;
    std::vector<QGM_TextureOverlay*> m_tally;
    int m_counted = 0;
};
