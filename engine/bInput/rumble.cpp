/*
 * Mixes up to eight timed effects per pad into one level and imitates that level on an on/off
 * motor by pulsing it. biAddRumbleEffect fills a slot, bProcessRumble adds up the slots and hands
 * the sum to biFFSetParm, which stores a pulse period in padInfo. bUpdateRumble then switches the
 * motor by that period and needs the ticks passed since its last call. Effects run on a clock of
 * their own that stops during a pause, so they continue where they were.
 */
#include "bInput/rumble.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "bInput/pad.h"
#include "bKernel/timer.h"
#include "bMaths/random.h"
#include "console/pad.h"

namespace {

constexpr int kMaxEffects = 8;
constexpr int kFullLevel = 32767;
constexpr int kFullMotor = 65535;
constexpr int kUpdatesPerSecond = 15;
constexpr int kCyclesPerSecond = 5;  // of the pulsing styles
constexpr int kSlowestPulses = 12;   // a second, of a motor at the lowest level

struct _TBRumbleEffect {
    int32_t strength = 0;  // 0: a free slot
    uint64_t duration = 0;
    uint64_t delay = 0;
    int32_t attack = 0;  // per mille of the duration
    int32_t decay = 0;
    int32_t style = BRUMBLE_CONSTANT;
    uint64_t start = 0;  // on the rumble clock
};

struct _TBRumbleController {
    _TBRumbleEffect effects[kMaxEffects];
    // Must equal the number of slots with a strength: adding relies on it to find a free slot, and
    // updating skips the pad when it is 0.
    int32_t active = 0;
};

_TBRumbleController g_controllers[kPadCount];
uint64_t g_clock;  // stands still while rumble is paused
uint64_t g_lastUpdate;
bool g_updated;
int g_pauseDepth;

// The phase runs from 0 to 1 five times a second: at 0.3 seconds it is 1.5, which leaves 0.5. It
// comes from the shared clock, not the effect's start, so all pulsing effects keep in step.
float Shape(float level, int style) {
    float phase = static_cast<float>(g_clock % bTimerFrequency) / static_cast<float>(bTimerFrequency);
    phase *= kCyclesPerSecond;
    phase -= std::floor(phase);
    switch (style) {
        case BRUMBLE_SINE: return std::abs(std::sin(std::numbers::pi_v<float> * phase)) * level;
        case BRUMBLE_PULSE: return phase < 0.5f ? 0 : level;
        case BRUMBLE_TRIANGLE: return level * 2 * (phase < 0.5f ? phase : 1 - phase);
        case BRUMBLE_RANDOM: return level * static_cast<float>(bmRand()) / kFullLevel;
    }
    return level;
}

// The strength at a time in per mille of the duration.
float Envelope(const _TBRumbleEffect& effect, int time) {
    // With strength 10000, attack 200 and decay 300, time 100 gives 5000, 200 to 700 give 10000
    // and 850 gives 5000 again. An attack or decay of 0 never reaches its division.
    auto strength = static_cast<float>(effect.strength);
    if (time < effect.attack) return strength * static_cast<float>(time) / static_cast<float>(effect.attack);
    if (time <= 1000 - effect.decay) return strength;
    return strength * static_cast<float>(1000 - time) / static_cast<float>(effect.decay);
}

// The effect's level now; one that has ended frees its slot.
int Advance(_TBRumbleController* controller, _TBRumbleEffect* effect) {
    if (effect->delay) {
        if (g_clock - effect->start < effect->delay) return 0;
        // The duration counts from the end of the delay, so the start moves to the current time.
        effect->start = g_clock;
        effect->delay = 0;
    }
    uint64_t elapsed = g_clock - effect->start;
    if (elapsed >= effect->duration) {
        *effect = {};
        controller->active--;
        return 0;
    }
    auto time = static_cast<int>(static_cast<float>(elapsed) / static_cast<float>(effect->duration) * 1000);
    return bmFloatToInt(Shape(Envelope(*effect, time), effect->style));
}

void SwitchMotor(int port, bool on) {
    _TBPadInfo& pad = padInfo[port];
    PADControlMotor(port, on ? PAD_MOTOR_RUMBLE : PAD_MOTOR_STOP);
    pad.motorOn = on;
    pad.motorTime = 0;
}

}  // namespace

// Forgetting the last update keeps the next one from counting the time before the clear.
void bClearRumble() {
    std::ranges::fill(g_controllers, _TBRumbleController{});
    g_pauseDepth = 0;
    g_updated = false;
}

int biAddRumbleEffect(int port, int device, int strength, int duration, int attack, int sustain, int delay,
                      int style) {
    if (port < 0 || port >= kPadCount || device != 0 || strength == 0) return 0;
    _TBRumbleController& controller = g_controllers[port];
    // A count below the maximum guarantees that the search below finds a free slot.
    if (controller.active == kMaxEffects) return 0;

    // Sustain 60 with attack -1 gives (100 - 60) * 5 = 200 per mille for both attack and decay.
    // Attack 10 with sustain 60 gives 100 and 300.
    bool symmetric = attack == -1;
    *std::ranges::find(controller.effects, 0, &_TBRumbleEffect::strength) = {
        .strength = strength,
        .duration = bTimerTicks(std::max(duration, 0)),
        .delay = bTimerTicks(std::max(delay, 0)),
        .attack = symmetric ? (100 - sustain) * 5 : attack * 10,
        .decay = symmetric ? (100 - sustain) * 5 : (100 - (attack + sustain)) * 10,
        .style = style,
        .start = g_clock,
    };
    controller.active++;
    return 1;
}

void biAddRumbleBatchEffect(int port, int count, const _TBRumbleBatchEffect* effects) {
    for (int i = 0; i < count; i++) {
        const _TBRumbleBatchEffect& e = effects[i];
        biAddRumbleEffect(port, e.device, e.strength, e.duration, e.attack, e.sustain, e.delay, e.style);
    }
}

// Both steps are needed: effects left in place would set the level again, and without the stop the
// last level would stay, since a pad without effects is skipped in bProcessRumble.
void biStopRumble(int port) {
    biFFStop(port);
    for (int i = 0; i < kPadCount; i++) {
        if (port == i || port < 0) g_controllers[i] = {};
    }
}

// Only the first of nested pauses has to stop the motors. Resuming sets no level; the next
// bProcessRumble does that from the effects still there.
int biPauseRumble() {
    if (g_pauseDepth++ == 0) biFFStopAll();
    return g_pauseDepth;
}

int biResumeRumble() { return g_pauseDepth = std::max(g_pauseDepth - 1, 0); }

int biFFSetParm(int port, int parameter, int value) {
    if (port < 0 || port >= kPadCount || !padInfo[port].connected || parameter != kMotorLevel) return 0;
    uint64_t level = std::clamp(value, 0, kFullMotor);
    // The full level gives 0 + 1, the period for always on, and lower levels give longer periods.
    // The added 1 also keeps a level above 0 from ending up as off.
    padInfo[port].motorPeriod =
        level ? bTimerFrequency / (kSlowestPulses * kFullMotor) * (kFullMotor - level) + 1 : 0;
    return 1;
}

void biFFStop(int port) {
    for (int i = 0; i < kPadCount; i++) {
        if (port == i || port < 0) biFFSetParm(i, kMotorLevel, 0);
    }
}

void biFFStopAll() { biFFStop(-1); }

void bProcessRumble() {
    uint64_t now = bkTimerRead();
    uint64_t elapsed = g_updated ? bkTimerDelta(g_lastUpdate, now) : 0;
    // Leaves g_lastUpdate alone, so the time adds up until the next update is due.
    if (g_updated && elapsed < bTimerFrequency / kUpdatesPerSecond) return;
    g_updated = true;
    g_lastUpdate = now;
    // The time of the last update has already moved on while g_clock has not, which is how paused
    // time is lost.
    if (g_pauseDepth) return;

    g_clock += elapsed;
    for (int port = 0; port < kPadCount; port++) {
        _TBRumbleController& controller = g_controllers[port];
        // The pad on which the last effect ends in this pass still gets its level of 0 below, and
        // is skipped from then on.
        if (!controller.active) continue;
        int64_t level = 0;
        for (_TBRumbleEffect& effect : controller.effects) {
            if (effect.strength) level += Advance(&controller, &effect);
        }
        // Two effects of 20000 add up to 40000, are cut to 32767 and become 65535 for the motor.
        level = std::clamp<int64_t>(level, 0, kFullLevel);
        biFFSetParm(port, kMotorLevel, static_cast<int>(level * kFullMotor / kFullLevel));
    }
}

void bUpdateRumble(uint64_t frameTicks) {
    for (int port = 0; port < kPadCount; port++) {
        _TBPadInfo& pad = padInfo[port];
        // Off and always on need no timing, and the motor is only commanded when its state has to
        // change.
        if (pad.motorPeriod <= 1) {
            bool on = pad.motorPeriod == 1;
            if (on != (pad.motorOn != 0)) SwitchMotor(port, on);
            continue;
        }
        pad.motorTime += frameTicks;
        // With a period of 4000 ticks the motor rests until more than 4000 have passed and runs
        // until more than 1000 have. A pulse cannot be shorter than the time between two calls.
        uint64_t limit = pad.motorOn ? pad.motorPeriod / 4 : pad.motorPeriod;
        if (pad.motorTime > limit) SwitchMotor(port, !pad.motorOn);
    }
}
