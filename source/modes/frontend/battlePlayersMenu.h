// Who fights whom: two players, or one against the computer.
#pragma once

#include "frontEndMenu.h"

// Both sides choose on one page at the same time, each with its own pad, so there is no selected
// item and SelectItem does nothing.
class QGM_FrontEndMenuBattle : public QGM_FrontEndMenu {
  public:
    QGM_FrontEndMenuBattle(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row);

    QGM_EMenuPage Update() override;
    void SelectItem(int, int) override {}
    void StartFadeIn(int item) override;

  private:
    // The choices include the computer, which only the second side can have.
    static constexpr int kSides = 2, kChoices = 4;

    void AddSide(int side);
    void Choose(int side, int step);
    void UpdateIcon(int side);
    QGM_EMenuPage Accept() const;

    struct Side {
        int choice;
        QGM_StringOverlay* name;
        QGM_TextureOverlay* picture;
        QGM_TextureOverlay* arrows[2];
    };
    Side m_sides[kSides];
    QGM_TextureResource* m_pictures[kChoices];
    QGM_TextureResource* m_arrow;
    // Starts as false, so a pad that is connected already shows up as a change in the first
    // Update.
    bool m_secondPad = false;
};
