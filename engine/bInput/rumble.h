// Vibration with a strength, an envelope and a style, on motors that can only be switched on and off.
#pragma once

#include <cstdint>

enum EBRumbleStyle { BRUMBLE_CONSTANT, BRUMBLE_SINE, BRUMBLE_PULSE, BRUMBLE_TRIANGLE, BRUMBLE_RANDOM };

struct _TBRumbleBatchEffect {
    int32_t device = 0;
    int32_t strength = 0;  // up to 32767
    int32_t duration = 0;  // milliseconds
    int32_t attack = 0;    // percent of the duration; -1: attack and decay share what sustain leaves
    int32_t sustain = 0;
    int32_t delay = 0;  // milliseconds
    int32_t style = BRUMBLE_CONSTANT;
};

void bClearRumble();

int biAddRumbleEffect(int port, int device, int strength, int duration, int attack, int sustain, int delay,
                      int style);
void biAddRumbleBatchEffect(int port, int count, const _TBRumbleBatchEffect* effects);
void biStopRumble(int port);  // -1: every port
int biPauseRumble();          // pauses nest; both return the depth
int biResumeRumble();

constexpr int kMotorLevel = 5;  // the one parameter of a motor: 0 to 65535
int biFFSetParm(int port, int parameter, int value);
void biFFStop(int port);  // -1: every port
void biFFStopAll();

void bProcessRumble();
void bUpdateRumble(uint64_t frameTicks);
