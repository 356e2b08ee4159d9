// Before the first variant: what junk is worth.
#pragma once

class QGM_OverlayManager;
class QGM_OverlaySet;

class QGM_GarbagePrices {
  public:
    explicit QGM_GarbagePrices(QGM_OverlayManager& manager);

    void Show();
    void Hide();

  private:
    QGM_OverlaySet* m_junk;  // models don't fade
    QGM_OverlaySet* m_board;
};
