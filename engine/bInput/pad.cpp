/*
 * Reads the four controller ports into padInfo and answers input queries from that table.
 * bInitInputHAL clears the table and makes the first read. After that each
 * bReadPhysicalInputDevices probes the ports, converts the raw status to the engine's scale and
 * times the reset combination. bReadInput picks one converted value by its id, and the device and
 * port queries look at the same table. Values change only in a read, so queries between two reads
 * agree with each other.
 */
#include "bInput/pad.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "bDisplay/display.h"
#include "bInput/input.h"
#include "bKernel/timer.h"
#include "console/pad.h"
#include "console/vi.h"

_TBPadInfo padInfo[kPadCount];

namespace {

// Raw readings that count as full. ReadInputs divides by them, so a main stick at 36 of 72 gives
// half of kPadFull.
constexpr int kStickRange = 72;
constexpr int kCStickRange = 59;
constexpr int kPressureRange = 150;
// With a full value of 32760, a main stick at 18 of 72 gives 8190 and stays off, while 19 gives
// 8645 and counts as pressed.
constexpr int kDigitalThreshold = 0x1FFF;
constexpr uint16_t kResetButtons = PAD_BUTTON_X | PAD_BUTTON_B | PAD_BUTTON_START;

// What a port's probe finds, and the device type that goes with it.
constexpr int kLinkDevice = 12;
struct DeviceRow {
    uint32_t probe;
    int type;
};
// Matched on the whole probe word. No response is a row of its own, so an empty port counts as a
// known result and gets type 0.
constexpr DeviceRow kDevices[] = {
    {SI_STANDARD_PAD, 9}, {0x8B100000, 10}, {0x88000000, 11}, {0x00040000, kLinkDevice}, {0x05000000, 13},
    {0x00010000, 14},     {0x00020000, 15}, {0x02000000, 16}, {0x00000040, 1},           {SI_NO_RESPONSE, 0},
};

// The value of bFlipCount at the last read. If it is still the same, this frame has been read
// already.
uint32_t g_lastFlipCount;

// A probe result without a row leaves the port's device type as it was. A link device that stops
// answering keeps its type until a second has passed since its last answer; any other device loses
// it at once.
void ProbeDevice(int port) {
    uint32_t probe = SIProbe(port);
    auto device = std::ranges::find(kDevices, probe, &DeviceRow::probe);
    if (device == std::end(kDevices)) return;

    _TBPadInfo& pad = padInfo[port];
    uint64_t now = bkTimerRead();
    if (device->type == kLinkDevice) pad.deviceTime = now;
    bool linkMayAnswerAgain = pad.deviceType == kLinkDevice && bkTimerDelta(pad.deviceTime, now) <= bTimerFrequency;
    if (probe != SI_NO_RESPONSE || !linkMayAnswerAgain) pad.deviceType = device->type;
}

// The vertical axes are negated, so pushing a stick down gives a positive value. The pressure of A
// and B is forced to full while the button bit is set, whatever the analog reading says.
void ReadInputs(const PADStatus& status, int32_t* inputs) {
    auto button = [&](uint16_t bit) { return status.button & bit ? kPadFull : 0; };
    auto scaled = [](int value, int range) { return value * kPadFull / range; };
    // The order must follow the pad codes from BPAD_LEFT on, because readers index the array with
    // code - BPAD_LEFT.
    const int32_t values[kPadInputs] = {
        button(PAD_BUTTON_LEFT),
        button(PAD_BUTTON_RIGHT),
        button(PAD_BUTTON_UP),
        button(PAD_BUTTON_DOWN),
        scaled(status.stickX, kStickRange),
        scaled(-status.stickY, kStickRange),
        scaled(status.substickX, kCStickRange),
        scaled(-status.substickY, kCStickRange),
        status.button & PAD_BUTTON_A ? kPadFull : scaled(status.analogA, kPressureRange),
        status.button & PAD_BUTTON_B ? kPadFull : scaled(status.analogB, kPressureRange),
        button(PAD_BUTTON_A),
        button(PAD_BUTTON_B),
        scaled(status.triggerLeft, kPressureRange),
        scaled(status.triggerRight, kPressureRange),
        button(PAD_TRIGGER_L),
        button(PAD_TRIGGER_R),
        button(PAD_BUTTON_X),
        button(PAD_BUTTON_Y),
        button(PAD_TRIGGER_Z),
        button(PAD_BUTTON_START),
    };
    std::ranges::copy(values, inputs);
}

// Goes from idle to timed when all three buttons are down, and to held once they have stayed down
// for more than half a second. Releasing one of them returns to idle from every state.
// BPADRESET_DEBOUNCED has no branch of its own, so it lasts until that release.
void TimeResetCombination(_TBPadInfo* pad, uint16_t buttons) {
    if ((buttons & kResetButtons) != kResetButtons) {
        pad->resetState = BPADRESET_IDLE;
    } else if (pad->resetState == BPADRESET_IDLE) {
        pad->resetState = BPADRESET_TIMED;
        pad->resetPressTime = bkTimerRead();
    } else if (pad->resetState == BPADRESET_TIMED &&
               bkTimerDelta(pad->resetPressTime, bkTimerRead()) > bTimerFrequency / 2) {
        pad->resetState = BPADRESET_HELD;
    }
}

// Buttons have no negative side: only sticks and triggers look at the id's sign.
int ReadDigital(const int32_t* inputs, uint32_t code, bool negate) {
    // As a digital input, a pressure code reads the plain button, so a light touch does not count.
    if (code == BPAD_A_PRESSURE) return inputs[BPAD_A - BPAD_LEFT];
    if (code == BPAD_B_PRESSURE) return inputs[BPAD_B - BPAD_LEFT];
    int value = inputs[code - BPAD_LEFT];
    if (code <= BPAD_DOWN || code >= BPAD_X) return value;
    // The test is one-sided: with the negate flag, -20000 becomes 20000 and counts as pressed,
    // while +20000 does not.
    return (negate ? -value : value) >= kDigitalThreshold ? kPadFull : 0;
}

}  // namespace

void bInitInputHAL(uint32_t) {
    PADInit();
    std::ranges::fill(padInfo, _TBPadInfo{});
    // Makes the two counts differ, so the first read does not wait for a retrace.
    g_lastFlipCount = bFlipCount - 1;
    bReadPhysicalInputDevices();
}

void bShutdownInputHAL() {}

int bReadPhysicalInputDevices() {
    if (g_lastFlipCount == bFlipCount) {
        VIWaitForRetrace();  // a second read in the same frame
    } else {
        g_lastFlipCount = bFlipCount;
    }
    PADStatus status[kPadCount];
    PADRead(status);
    PADClamp(status);

    uint32_t absent = 0;
    int changed = 0;
    for (int port = 0; port < kPadCount; port++) {
        ProbeDevice(port);
        _TBPadInfo& pad = padInfo[port];
        int error = status[port].err;
        // After a transfer error the pad still counts as plugged in; only its new values are
        // missing.
        int connected = error == PAD_ERR_NONE || error == PAD_ERR_TRANSFER;
        changed |= connected != pad.connected;
        pad.connected = connected;
        if (!connected) pad.motorPeriod = 0;  // effects that last until the pad returns set it again
        // One bit per port from the top: port 0 is 0x80000000, port 3 is 0x10000000.
        if (error == PAD_ERR_NO_CONTROLLER) absent |= 0x80000000u >> port;
        if (error == PAD_ERR_TRANSFER) continue;  // keeps the last values
        // A pad that is gone is read as all zeros, so no button stays pressed and its reset state
        // returns to idle.
        const PADStatus& answer = pad.connected ? status[port] : PADStatus{};
        ReadInputs(answer, pad.inputs);
        TimeResetCombination(&pad, answer.button);
    }
    if (absent) PADReset(absent);  // looks at these ports again
    return changed;
}

// The id holds the code in bits 0 to 7, the port in bits 16 to 19 and a percentage in bits 24 to
// 30, where 0 means 100. An id of 0x32010000 plus a code reads port 1 at 50 percent, so 32760
// becomes 16380. An invalid port or code gives the value 0, and the result is still 1.
int bReadInput(uint32_t id, int mode, int* value) {
    uint32_t code = id & 0xFF;
    uint32_t port = id >> 16 & 0xF;
    uint32_t scale = id >> 24 & 0x7F;
    *value = 0;
    if (port >= kPadCount || code < BPAD_LEFT || code >= BPAD_CODE_END) return 1;

    const int32_t* inputs = padInfo[port].inputs;
    int reading = inputs[code - BPAD_LEFT];
    if (mode == BREAD_DIGITAL) reading = ReadDigital(inputs, code, id & BINPUT_NEGATE);
    if (mode == BREAD_ABSOLUTE) reading = std::abs(reading);
    *value = reading * static_cast<int>(scale ? scale : 100) / 100;
    return 1;
}

int biFindPad(int index) {
    for (int port = 0; port < kPadCount; port++) {
        // The index is only decremented for connected ports: with pads in ports 0 and 2, index 1
        // passes port 0 and finds port 2.
        if (padInfo[port].connected && index-- == 0) return port;
    }
    return -1;
}

int biQueryDevice(int port, void*) { return port >= 0 && port < kPadCount ? padInfo[port].deviceType : 0; }

int biGetPortStatus(int port) {
    if (port < 0 || port >= kPadCount) return 0;
    return padInfo[port].connected ? 1 : 2;
}

int biIsKeyboard(int port) { return PADIsKeyboard(port); }

int bResetPressed() {
    return std::ranges::any_of(
        padInfo, [](const _TBPadInfo& pad) { return pad.connected && pad.resetState == BPADRESET_HELD; });
}

// Also marks pads on which the combination is not pressed; their next successful read sets them
// back to idle.
void bResetDebounce() {
    for (_TBPadInfo& pad : padInfo) {
        if (pad.connected) pad.resetState = BPADRESET_DEBOUNCED;
    }
}
