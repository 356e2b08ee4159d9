// The four pads as logical buttons and two sticks. They are read after the states were updated, so that a state
// sees the buttons of the frame before.
#pragma once

#include <cstdint>

#include "bInput/input.h"
#include "bInput/rumble.h"

enum QGM_EButton {
    QGM_BUTTON_LEFT,  // the direction buttons follow the main stick too, and repeat while held
    QGM_BUTTON_RIGHT,
    QGM_BUTTON_UP,
    QGM_BUTTON_DOWN,
    QGM_BUTTON_STICKX,  // axes, like the next three; y is positive downwards
    QGM_BUTTON_STICKY,
    QGM_BUTTON_CSTICKX,
    QGM_BUTTON_CSTICKY,
    QGM_BUTTON_A,
    QGM_BUTTON_Y,
    QGM_BUTTON_X,
    QGM_BUTTON_B,
    QGM_BUTTON_L,
    QGM_BUTTON_L2,  // this pad has no second and third triggers
    QGM_BUTTON_L3,
    QGM_BUTTON_R,
    QGM_BUTTON_R2,
    QGM_BUTTON_R3,
    QGM_BUTTON_Z,
    QGM_BUTTON_START,
    QGM_BUTTON_COUNT
};

struct _QGM_InputID {
    const char* name;
    EBChannelType type;
    uint32_t flags;
    uint32_t inputs[2];  // of the engine, without their port
};
extern const _QGM_InputID g_inputIDs[QGM_BUTTON_COUNT];

struct QGM_Button {
    int level = 0;  // not 0 while it is held; an axis from -32760 to 32760
    int edge = 0;   // not 0 in the frame of a press
    float analog = 0;
    float heldTime = 0, releasedTime = 0;  // seconds
    float ignoreTime = 0;
    float calmTime = 0;  // what is ignored begins anew while it is held
    int actionPriority = 0, actionValue = 1;
    _TBIInputChannel* levelChannel = nullptr;
    _TBIInputChannel* edgeChannel = nullptr;
};

struct QGM_Stick {
    float x = 0, y = 0;   // -1 to 1, y positive downwards
    float angle = 0;      // radians from 0 to 2 pi; 0 is down and a quarter turn is right
    float magnitude = 0;  // 0 to 1
    float repeatX = 0, repeatY = 0;
};

class QGM_Controller {
  public:
    void CreateInputChannels();
    void BindInputChannels(int port);
    void DeleteInputChannels();  // the engine's shutdown does that too
    void UpdateController();     // once a frame, after biReadDevices

    void IgnoreButton(int button, float seconds);  // it reads as released
    void AwaitCalm(int button, float seconds);     // the same until it was let go for so long
    void AwaitRelease(int button);                 // the same at once, until the press that is held now has ended
    void ClearInputMap();                          // all buttons read as released until the next update
    void ForceDebounce();                          // the four main buttons count again only after a release
    int IsConnected() const { return m_portStatus == 1; }

    // Times in milliseconds; attack and sustain in percent of the duration.
    int AddRumble(int strength, int duration, int attack, int sustain, int delay, int style) {
        return biAddRumbleEffect(m_port, 0, strength, duration, attack, sustain, delay, style);
    }

    // Actions stand for the button that the type of controller gives them. In each frame the value with the highest
    // priority counts.
    int ActionButtonPad(int action) { return ActionButton(action).level; }
    int ActionButtonEdge(int action) { return ActionButton(action).edge; }
    void SetButtonAction(int action, char value) { RemapButtonAction(action, action, value); }
    void RemapButtonAction(int action, int priority, char value);

    QGM_Button m_buttons[QGM_BUTTON_COUNT];
    QGM_Stick m_sticks[2];  // the main one and the C-stick
    float m_idleTime = 0;   // seconds without any input
    int m_noInput = 0;
    int m_type = 0;
    int m_port = 0;
    int m_portStatus = 0;  // 1 connected, 2 not

  private:
    QGM_Button& ActionButton(int action);
    void UpdateButton(QGM_Button& button);
    void UpdateSticks();
    void RepeatDirection(float value, float& time, QGM_EButton negative, QGM_EButton positive);

    _TBIChannelMap* m_channelMap = nullptr;
};

inline QGM_Controller g_controller[4];

// The press counts in one frame only.
inline bool IsPressed(int button, int pad = 0) { return g_controller[pad].m_buttons[button].edge; }
inline bool IsHeld(int button, int pad = 0) { return g_controller[pad].m_buttons[button].level; }
