// The four pads. Nothing is pressed yet.
#pragma once

enum QGM_EButton { QGM_BUTTON_A = 8, QGM_BUTTON_B = 11, QGM_BUTTON_START = 19, QGM_BUTTON_COUNT };

struct QGM_Button {
    int level = 0;
    int edge = 0;  // not 0 in the frame of a press
};

class QGM_Controller {
  public:
    void CreateInputChannels() {}
    void BindInputChannels(int) {}
    void UpdateController() {}
    void IgnoreButton(int, float) {}
    bool IsConnected() const { return true; }

    QGM_Button m_buttons[QGM_BUTTON_COUNT];
};

inline QGM_Controller g_controller[4];
