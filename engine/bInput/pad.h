// The four pads, read once a frame by biReadDevices, as values from 0 to 32760 (sticks -32760 to 32760).
#pragma once

#include <cstdint>

constexpr int kPadCount = 4;
constexpr int kPadInputs = 20;

enum EBPadResetState { BPADRESET_IDLE, BPADRESET_TIMED, BPADRESET_DEBOUNCED, BPADRESET_HELD = 32760 };

struct _TBPadInfo {
    int32_t inputs[kPadInputs] = {};  // by EBPadCode, from BPAD_LEFT
    int32_t resetState = BPADRESET_IDLE;
    int32_t deviceType = 0;
    int32_t connected = 0;
    int32_t motorOn = 0;
    uint64_t motorPeriod = 0;  // timer ticks; 0 off, 1 always on
    uint64_t motorTime = 0;    // since the motor was last switched
    uint64_t resetPressTime = 0;
    uint64_t deviceTime = 0;
};

extern _TBPadInfo padInfo[kPadCount];

void bInitInputHAL(uint32_t initFlags);
void bShutdownInputHAL();

int bReadPhysicalInputDevices();  // 1 when a pad was plugged in or out

enum EBReadMode { BREAD_DIGITAL = 1, BREAD_ABSOLUTE, BREAD_SIGNED };
int bReadInput(uint32_t id, int mode, int* value);

int biFindPad(int index);  // the port of the connected pad with this number, or -1
int biQueryDevice(int port, void* unused);
int biGetPortStatus(int port);  // 1 connected, 2 not, 0 no such port
int biIsKeyboard(int port);     // its buttons have the names of keys

int bResetPressed();
void bResetDebounce();  // a combination still held does not count again until it is released
