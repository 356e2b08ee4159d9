// The four controller ports.
//
// The keyboard plays in port 0 together with the first controller, and F8 moves it to port 1 and back. Up and right
// are positive. Masks name a port by 0x80000000 >> port.
#pragma once

#include <cstdint>

constexpr int PAD_PORTS = 4;

enum PADButton : uint16_t {
    PAD_BUTTON_LEFT = 0x0001,
    PAD_BUTTON_RIGHT = 0x0002,
    PAD_BUTTON_DOWN = 0x0004,
    PAD_BUTTON_UP = 0x0008,
    PAD_TRIGGER_Z = 0x0010,
    PAD_TRIGGER_R = 0x0020,
    PAD_TRIGGER_L = 0x0040,
    PAD_BUTTON_A = 0x0100,
    PAD_BUTTON_B = 0x0200,
    PAD_BUTTON_X = 0x0400,
    PAD_BUTTON_Y = 0x0800,
    PAD_BUTTON_START = 0x1000,
};

enum PADError : int8_t {
    PAD_ERR_NONE = 0,
    PAD_ERR_NO_CONTROLLER = -1,
    PAD_ERR_TRANSFER = -3,
};

struct PADStatus {
    uint16_t button = 0;
    int8_t stickX = 0;
    int8_t stickY = 0;
    int8_t substickX = 0;  // the C stick
    int8_t substickY = 0;
    uint8_t triggerLeft = 0;
    uint8_t triggerRight = 0;
    uint8_t analogA = 0;
    uint8_t analogB = 0;
    int8_t err = PAD_ERR_NONE;
};

enum PADMotor { PAD_MOTOR_STOP = 0, PAD_MOTOR_RUMBLE = 1 };

void PADInit();

// Both take PAD_PORTS records. A stick may read beyond its range until it is clamped: the main stick to 72 either
// way, the C stick to 59, a trigger to 150.
void PADRead(PADStatus* status);
void PADClamp(PADStatus* status);

int PADIsKeyboard(int32_t port);  // 1 while the keyboard plays there, and no controller

// Return 1 when every port of the mask has a controller.
int PADReset(uint32_t mask);
int PADRecalibrate(uint32_t mask);

void PADControlMotor(int32_t port, uint32_t command);

// What sits in a port.
constexpr uint32_t SI_STANDARD_PAD = 0x09000000;
constexpr uint32_t SI_NO_RESPONSE = 0x08;
uint32_t SIProbe(int32_t port);
