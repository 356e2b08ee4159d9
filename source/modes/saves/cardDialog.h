// The box in which the memory card speaks to the player: up to two messages and up to three buttons, or the card
// slots to choose from.
#pragma once

#include "core/gameObject.h"

class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;

enum QGM_ELoadSaveOverlayArrangement {
    QGM_ARRANGE_MESSAGE,    // without buttons
    QGM_ARRANGE_CARDSLOTS,  // and two or three buttons
    QGM_ARRANGE_BUTTONS,    // one that confirms, and perhaps the third
    QGM_ARRANGE_CHOICE,     // two, and perhaps the third
    QGM_ARRANGE_NONE
};

enum QGM_ECardAnswer {
    QGM_ANSWER_NONE,
    QGM_ANSWER_BACK,
    QGM_ANSWER_FIRST,
    QGM_ANSWER_CONFIRM,  // also when the time is up
    QGM_ANSWER_THIRD
};

class QGM_MemoryCardDisplay : public QGM_Object {
  public:
    explicit QGM_MemoryCardDisplay(QGM_OverlayManager* manager);  // hidden

    void SetMessage(const char16_t* line1, const char16_t* line2 = nullptr);
    void SetButtonText(const char16_t* first, const char16_t* second, const char16_t* third);  // NULL: as it is

    // Brings the usual buttons back and ends the time-out.
    void ArrangeOverlays(QGM_ELoadSaveOverlayArrangement arrangement, int thirdButton);
    // The buttons stand one below the other, and X and A change their parts.
    void SetSpecialLayout(int on);
    void SetTimeout(float seconds);  // in place of the buttons, though A still confirms
    void ClearTimeout() { m_timeout = -1, m_elapsed = 0; }

    void Show(int instant);
    void Hide(int instant);
    int Update();  // the QGM_ECardAnswer of this frame

  private:
    static constexpr int kButtons = 3, kSlots = 2;

    void AddSlots();
    void ShowSlots();
    void MoveSlot(int step);
    int PressedAnswer() const;
    bool IsShown(int button) const;

    QGM_OverlaySet* m_dialogSet;
    QGM_OverlaySet* m_slotSet;
    QGM_StringOverlay* m_line1;
    QGM_StringOverlay* m_line2;
    QGM_StringOverlay* m_buttons[kButtons];
    QGM_Overlay* m_slotLabels[kSlots];
    QGM_Overlay* m_slotPictures[kSlots];
    QGM_ELoadSaveOverlayArrangement m_arrangement = QGM_ARRANGE_NONE;
    float m_elapsed = 0;   // seconds since the time-out was set
    float m_timeout = -1;  // seconds; -1: none
    bool m_thirdButton = false;
    bool m_specialLayout = false;
};
