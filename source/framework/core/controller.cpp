/*
 * Turns the engine's input channels into buttons, sticks and actions for one pad.
 * CreateInputChannels has to come before BindInputChannels, which ties the channels to a port.
 * UpdateController then needs its order: the buttons first, next the sticks, which are computed
 * from the buttons' values, and last the repeats, which write edges over those just read.
 * IgnoreButton, AwaitCalm and AwaitRelease leave times in a button that UpdateButton counts down.
 */
#include "core/controller.h"

#include <cmath>

#include "bInput/pad.h"
#include "core/frameInfo.h"
#include "core/utilities.h"

// The rows follow QGM_EButton, as one index serves this table and m_buttons. An input of 0 is
// skipped when binding, so a row without inputs gets none at all.
const _QGM_InputID g_inputIDs[QGM_BUTTON_COUNT] = {
    {"< ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_LEFT, BPAD_STICK_X | BINPUT_NEGATE}},
    {"> ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_RIGHT, BPAD_STICK_X}},
    {"^ ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_UP, BPAD_STICK_Y | BINPUT_NEGATE}},
    {"V ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_DOWN, BPAD_STICK_Y}},
    {"X1", BCHANNEL_AXIS, BCHANNEL_RECORD, {BPAD_STICK_X}},
    {"Y1", BCHANNEL_AXIS, BCHANNEL_RECORD, {BPAD_STICK_Y}},
    {"X2", BCHANNEL_AXIS, BCHANNEL_RECORD, {BPAD_C_STICK_X}},
    {"Y2", BCHANNEL_AXIS, BCHANNEL_RECORD, {BPAD_C_STICK_Y}},
    {"X ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_A_PRESSURE}},
    {"/\\", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_Y}},
    {"O ", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_X}},
    {"[]", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_B_PRESSURE}},
    {"L1", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_LEFT_TRIGGER}},
    {"L2", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {}},
    {"L3", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {}},
    {"R1", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {BPAD_RIGHT_TRIGGER}},
    {"R2", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {}},
    {"R3", BCHANNEL_DIGITAL, BCHANNEL_RECORD, {}},
    {"SE", BCHANNEL_DIGITAL, 0, {BPAD_Z}},
    {"ST", BCHANNEL_DIGITAL, 0, {BPAD_START}},
};

namespace {

constexpr int kActions = 5;
// Rows are m_type, columns are actions. Actions 1 to 4 share A, so RemapButtonAction has to settle
// whose value counts.
constexpr QGM_EButton m_controllerTypeButtons[2][kActions] = {
    {QGM_BUTTON_LEFT, QGM_BUTTON_A, QGM_BUTTON_A, QGM_BUTTON_A, QGM_BUTTON_A},
    {QGM_BUTTON_LEFT, QGM_BUTTON_A, QGM_BUTTON_A, QGM_BUTTON_A, QGM_BUTTON_A},
};

constexpr float kRepeatDeflection = 0.5f;
constexpr float kRepeatDelay = 0.8f, kRepeatInterval = 0.2f;  // seconds

// After DeleteInputChannels the channels are null and read as 0.
int Value(const _TBIInputChannel* channel) { return channel ? channel->value : 0; }

}  // namespace

// ---- Channels

void QGM_Controller::CreateInputChannels() {
    m_idleTime = 0;
    m_channelMap = biCreateMap(2 * QGM_BUTTON_COUNT);
    for (int i = 0; i < QGM_BUTTON_COUNT; ++i) {
        const auto& [name, type, flags, inputs] = g_inputIDs[i];
        // Two channels for each button: one for its state and a debounced one for the press. The
        // assignment also sets the other fields back to their defaults.
        m_buttons[i] = {
            .levelChannel = biCreateChannel(m_channelMap, "pad", type, flags, 0, 0, 0),
            .edgeChannel = biCreateChannel(m_channelMap, "pad", type, flags | BCHANNEL_DEBOUNCE, 0, 0, 0)};
    }
}

void QGM_Controller::BindInputChannels(int port) {
    m_port = port;
    m_portStatus = biGetPortStatus(port);  // the first state asks before the first update
    for (int i = 0; i < QGM_BUTTON_COUNT; ++i) {
        for (uint32_t input : g_inputIDs[i].inputs) {
            if (!input) continue;
            biBindInput(m_buttons[i].levelChannel, input | BINPUT_PORT(port), 0);
            biBindInput(m_buttons[i].edgeChannel, input | BINPUT_PORT(port), 0);
        }
    }
}

void QGM_Controller::DeleteInputChannels() {
    biDeleteMap(m_channelMap);
    m_channelMap = nullptr;
    for (QGM_Button& button : m_buttons) button = {};
}

void QGM_Controller::ClearInputMap() {
    biZeroMap(m_channelMap);
    for (QGM_Button& button : m_buttons) {
        button.level = button.edge = 0;
        button.analog = 0;
    }
}

void QGM_Controller::ForceDebounce() {
    for (int i : {QGM_BUTTON_A, QGM_BUTTON_X, QGM_BUTTON_B, QGM_BUTTON_Y})
        biForceDebounce(m_buttons[i].edgeChannel);
}

void QGM_Controller::IgnoreButton(int button, float seconds) {
    m_buttons[button].ignoreTime = seconds;
    // Ends an earlier AwaitCalm, which would otherwise start the time anew while the button is
    // held.
    m_buttons[button].calmTime = 0;
}

void QGM_Controller::AwaitCalm(int button, float seconds) {
    m_buttons[button].ignoreTime = m_buttons[button].calmTime = seconds;
}

void QGM_Controller::AwaitRelease(int button) {
    constexpr float kLessThanAPicture = 0.001f;  // seconds
    // Cleared here as well, because the present press could otherwise be seen until the next
    // update.
    m_buttons[button].level = m_buttons[button].edge = 0;
    // The time is shorter than a normal frame, so the first update that finds the button up uses
    // it up.
    AwaitCalm(button, kLessThanAPicture);
}

// ---- Actions

QGM_Button& QGM_Controller::ActionButton(int action) { return m_buttons[m_controllerTypeButtons[m_type][action]]; }

void QGM_Controller::RemapButtonAction(int action, int priority, char value) {
    QGM_Button& button = ActionButton(action);
    // The first of equal priorities stays. Actions 2 and 4 both mean A: 4 replaces the value of 2,
    // but 2 can't replace that of 4.
    if (priority <= button.actionPriority) return;
    button.actionValue = value;
    button.actionPriority = priority;
}

// ---- Update

void QGM_Controller::UpdateController() {
    m_noInput = 1;
    m_portStatus = biGetPortStatus(m_port);
    for (QGM_Button& button : m_buttons) UpdateButton(button);
    UpdateSticks();
    m_idleTime = m_noInput ? m_idleTime + g_frame.m_frameTime : 0;
}

void QGM_Controller::UpdateButton(QGM_Button& button) {
    // A priority lasts for one frame, so actions have to be set again in each.
    button.actionPriority = 0;
    button.actionValue = 1;
    if (button.ignoreTime > 0) {
        button.level = button.edge = 0;
        button.analog = button.heldTime = button.releasedTime = 0;
        button.ignoreTime -= g_frame.m_frameTime;
        // After AwaitCalm(button, 0.5) each frame that finds it held sets the time back to 0.5, so
        // the half second runs from the release.
        if (button.calmTime > 0 && Value(button.levelChannel)) button.ignoreTime = button.calmTime;
        return;
    }
    button.level = Value(button.levelChannel);
    button.edge = Value(button.edgeChannel);
    button.analog = float(button.level);
    if (button.edge) button.heldTime = button.releasedTime = 0;
    if (button.level) {
        button.heldTime += g_frame.m_frameTime;
        button.releasedTime = 0;
        m_noInput = 0;
    } else {
        button.releasedTime += g_frame.m_frameTime;
        button.heldTime = 0;
    }
}

void QGM_Controller::UpdateSticks() {
    auto axis = [this](QGM_EButton button) { return m_buttons[button].analog / kPadFull; };
    auto orButtons = [this](float value, QGM_EButton negative, QGM_EButton positive) {
        // A deflected stick goes before the direction buttons; with both buttons held the negative
        // one wins.
        if (value != 0) return value;
        return m_buttons[negative].level ? -1.0f : m_buttons[positive].level ? 1.0f : 0.0f;
    };
    QGM_Stick& main = m_sticks[0];
    main.x = orButtons(axis(QGM_BUTTON_STICKX), QGM_BUTTON_LEFT, QGM_BUTTON_RIGHT);
    main.y = orButtons(axis(QGM_BUTTON_STICKY), QGM_BUTTON_UP, QGM_BUTTON_DOWN);
    m_sticks[1].x = axis(QGM_BUTTON_CSTICKX);
    m_sticks[1].y = axis(QGM_BUTTON_CSTICKY);

    for (QGM_Stick& stick : m_sticks) {
        const float length = std::hypot(stick.x, stick.y);
        stick.magnitude = length;
        // Right and down held together give 1 and 1, a length of 1.41; the division makes that
        // 0.71 each, so that a diagonal isn't longer than a straight push.
        if (length > 1) {
            stick.magnitude = 1;
            stick.x /= length;
            stick.y /= length;
        }
        // At rest the angle keeps the last direction, as there is none to compute.
        if (length > 0) {
            stick.angle = utilAabs(std::atan2(stick.x, stick.y));
            m_noInput = 0;
        }
    }
    RepeatDirection(main.x, main.repeatX, QGM_BUTTON_LEFT, QGM_BUTTON_RIGHT);
    RepeatDirection(main.y, main.repeatY, QGM_BUTTON_UP, QGM_BUTTON_DOWN);
}

void QGM_Controller::RepeatDirection(float value, float& time, QGM_EButton negative, QGM_EButton positive) {
    // Falls back to 0 as soon as the push is weaker, so the next one waits for the full delay.
    time = std::abs(value) > kRepeatDeflection ? time + g_frame.m_frameTime : 0;
    if (time <= kRepeatDelay) return;
    // Taking 0.2 from just over 0.8 leaves about 0.6, so the next repeat comes 0.2 seconds later.
    time -= kRepeatInterval;
    m_buttons[value < 0 ? negative : positive].edge = 1;
}
