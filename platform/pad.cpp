/*
 * Builds the state of the four ports from a pad file, or else from the keyboard and SDL's
 * controllers. PADRead first brings live controllers up to date; then each port that is plugged in
 * goes through ReadPort, which joins its sources into one PadInput with values around -1 to 1, and
 * MakeStatus, which scales that to the console's units. All of this works on g_ports, which
 * StartPads sets up and StopPads clears of controllers. Input held by HostHoldPad is added in
 * either case.
 */
#include "console/pad.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "padFile.h"
#include "service.h"

namespace {

constexpr int kStickRange = 72;
constexpr int kSubstickRange = 59;
constexpr int kTriggerRange = 150;

// A worn stick rests beside its centre and stops short of its end.
constexpr float kDeadZone = 0.15f;
// The stretch from the dead zone to here becomes 0 to 1, so a stick that stops short still reaches
// full tilt.
constexpr float kFullTilt = 0.9f;
constexpr float kTriggerClick = 0.8f;

// One over the square root of two, so that two keys together push no further than one.
constexpr float kDiagonal = 0.70710678f;
constexpr uint32_t kLongestRumble = 0xFFFF;  // milliseconds; the program stops it before

constexpr SDL_Scancode kMoveKeyboard = SDL_SCANCODE_F8;

// The game's prompts name the buttons, so each of them lies on the key of its own letter.
struct Button {
    PADButton button;
    SDL_GameControllerButton onController;
    SDL_Scancode key, otherKey = SDL_SCANCODE_UNKNOWN;
};
constexpr Button kButtons[] = {
    {PAD_BUTTON_LEFT, SDL_CONTROLLER_BUTTON_DPAD_LEFT, SDL_SCANCODE_F},
    {PAD_BUTTON_RIGHT, SDL_CONTROLLER_BUTTON_DPAD_RIGHT, SDL_SCANCODE_H},
    {PAD_BUTTON_DOWN, SDL_CONTROLLER_BUTTON_DPAD_DOWN, SDL_SCANCODE_G},
    {PAD_BUTTON_UP, SDL_CONTROLLER_BUTTON_DPAD_UP, SDL_SCANCODE_T},
    {PAD_TRIGGER_Z, SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, SDL_SCANCODE_Z},
    {PAD_TRIGGER_R, SDL_CONTROLLER_BUTTON_INVALID, SDL_SCANCODE_R},  // its triggers, when pulled
    {PAD_TRIGGER_L, SDL_CONTROLLER_BUTTON_INVALID, SDL_SCANCODE_L},
    {PAD_BUTTON_A, SDL_CONTROLLER_BUTTON_A, SDL_SCANCODE_A, SDL_SCANCODE_RETURN},
    {PAD_BUTTON_B, SDL_CONTROLLER_BUTTON_B, SDL_SCANCODE_B, SDL_SCANCODE_BACKSPACE},
    {PAD_BUTTON_X, SDL_CONTROLLER_BUTTON_X, SDL_SCANCODE_X},
    {PAD_BUTTON_Y, SDL_CONTROLLER_BUTTON_Y, SDL_SCANCODE_Y},
    {PAD_BUTTON_START, SDL_CONTROLLER_BUTTON_START, SDL_SCANCODE_ESCAPE},
};

struct StickKeys {
    SDL_Scancode left, right, down, up;
};
constexpr StickKeys kStickKeys = {SDL_SCANCODE_LEFT, SDL_SCANCODE_RIGHT, SDL_SCANCODE_DOWN, SDL_SCANCODE_UP};
constexpr StickKeys kSubstickKeys = {SDL_SCANCODE_J, SDL_SCANCODE_K, SDL_SCANCODE_M, SDL_SCANCODE_I};

struct Ports {
    PadFile file;  // takes the place of keyboard and controllers where there is one
    // True when keyboard and controllers are read: neither headless nor with lines in the pad
    // file.
    bool live = false;
    int keyboard = 0;  // the port that it plays in, together with a controller there
    std::array<SDL_GameController*, PAD_PORTS> controllers{};
    // A port with a value counts as plugged in, even when the input is idle.
    std::array<std::optional<PadInput>, PAD_PORTS> held{};  // by HostHoldPad
};
Ports g_ports;

PadStick ReadStickKeys(const StickKeys& keys) {
    const int x = KeyHeld(keys.right) - KeyHeld(keys.left);
    const int y = KeyHeld(keys.up) - KeyHeld(keys.down);
    const float tilt = x && y ? kDiagonal : 1.0f;
    return {x * tilt, y * tilt};
}

PadInput ReadKeyboard() {
    PadInput input;
    for (const Button& row : kButtons)
        if (KeyHeld(row.key) || KeyHeld(row.otherKey)) input.buttons |= row.button;
    input.stick = ReadStickKeys(kStickKeys);
    input.substick = ReadStickKeys(kSubstickKeys);
    return input;
}

float ReadAxis(SDL_GameController* controller, SDL_GameControllerAxis axis) {
    return SDL_GameControllerGetAxis(controller, axis) / 32767.0f;
}

PadStick ReadStick(SDL_GameController* controller, SDL_GameControllerAxis xAxis, SDL_GameControllerAxis yAxis) {
    // SDL's vertical axis grows downwards, the console's upwards.
    const PadStick raw = {ReadAxis(controller, xAxis), -ReadAxis(controller, yAxis)};
    const float tilt = std::hypot(raw.x, raw.y);
    if (tilt <= kDeadZone) return {};
    // The dead zone is taken from the length, not from each axis, which keeps the direction. A
    // tilt of 0.5 becomes 0.35 / 0.75, about 0.47; a full 1.0 becomes 1.13, or 82 after scaling,
    // which PADClamp brings back to 72.
    const float scale = (tilt - kDeadZone) / (kFullTilt - kDeadZone) / tilt;
    return {raw.x * scale, raw.y * scale};
}

PadInput ReadController(SDL_GameController* controller) {
    PadInput input;
    for (const Button& row : kButtons)
        if (SDL_GameControllerGetButton(controller, row.onController)) input.buttons |= row.button;
    input.stick = ReadStick(controller, SDL_CONTROLLER_AXIS_LEFTX, SDL_CONTROLLER_AXIS_LEFTY);
    input.substick = ReadStick(controller, SDL_CONTROLLER_AXIS_RIGHTX, SDL_CONTROLLER_AXIS_RIGHTY);
    input.triggerLeft = ReadAxis(controller, SDL_CONTROLLER_AXIS_TRIGGERLEFT);
    input.triggerRight = ReadAxis(controller, SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
    // L and R have no controller button in the table, so the pull decides. MakeStatus then raises
    // the trigger to its end: 0.5 reads as 75, but 0.85 as 150.
    if (input.triggerLeft > kTriggerClick) input.buttons |= PAD_TRIGGER_L;
    if (input.triggerRight > kTriggerClick) input.buttons |= PAD_TRIGGER_R;
    return input;
}

bool InUse(int joystick) {
    const SDL_JoystickID id = SDL_JoystickGetDeviceInstanceID(joystick);
    // SDL finds only controllers that are already open by this number. Without the test, one
    // controller would take a second port at the next read.
    return SDL_GameControllerFromInstanceID(id) != nullptr;
}

// A controller keeps its port until it is pulled out; a new one takes the first that is free.
void FindControllers() {
    SDL_GameControllerUpdate();
    // Pulled-out controllers go first, so that their ports are free for the new ones below.
    for (SDL_GameController*& controller : g_ports.controllers) {
        if (!controller || SDL_GameControllerGetAttached(controller)) continue;
        SDL_GameControllerClose(controller);
        controller = nullptr;
    }
    for (int joystick = 0; joystick < SDL_NumJoysticks(); ++joystick) {
        // Searched anew each time, since the turn before may have filled a port. A controller that
        // fails to open leaves null, and its port stays free.
        const auto port = std::find(g_ports.controllers.begin(), g_ports.controllers.end(), nullptr);
        if (port == g_ports.controllers.end()) return;
        if (SDL_IsGameController(joystick) && !InUse(joystick)) *port = SDL_GameControllerOpen(joystick);
    }
}

void MoveKeyboard() {
    g_ports.keyboard = 1 - g_ports.keyboard;
    TellInTitle(TITLE_KEYBOARD, g_ports.keyboard ? "keyboard is pad 2" : nullptr);
}

// The input read now belongs to the picture after the last one shown; before the first this gives
// 1, where pad files begin to count.
int PictureInWork() { return HostPicturesShown() + 1; }

bool PluggedIn(int port) {
    // Held input comes first and so outweighs an "off" in the pad file.
    if (g_ports.held[port]) return true;
    if (!g_ports.live) return g_ports.file.PluggedIn(port, PictureInWork());
    return port == g_ports.keyboard || g_ports.controllers[port];
}

PadInput ReadPort(int port) {
    PadInput input = g_ports.held[port].value_or(PadInput{});
    if (!g_ports.live) {
        input.Join(g_ports.file.Input(port, PictureInWork()));
        return input;
    }
    if (port == g_ports.keyboard) input.Join(ReadKeyboard());
    if (g_ports.controllers[port]) input.Join(ReadController(g_ports.controllers[port]));
    return input;
}

PADStatus MakeStatus(PadInput input) {
    // A pad file or the keyboard gives only the button, so the pull is filled in here.
    if (input.buttons & PAD_TRIGGER_L) input.triggerLeft = 1;
    if (input.buttons & PAD_TRIGGER_R) input.triggerRight = 1;
    PADStatus status;
    status.button = input.buttons;
    status.stickX = static_cast<int8_t>(std::lround(input.stick.x * kStickRange));
    status.stickY = static_cast<int8_t>(std::lround(input.stick.y * kStickRange));
    status.substickX = static_cast<int8_t>(std::lround(input.substick.x * kSubstickRange));
    status.substickY = static_cast<int8_t>(std::lround(input.substick.y * kSubstickRange));
    status.triggerLeft = static_cast<uint8_t>(std::lround(input.triggerLeft * kTriggerRange));
    status.triggerRight = static_cast<uint8_t>(std::lround(input.triggerRight * kTriggerRange));
    return status;
}

int8_t ClampStick(int8_t value, int range) { return static_cast<int8_t>(std::clamp<int>(value, -range, range)); }

// Bit 31 is port 0, so 0xC0000000 asks for ports 0 and 1. An empty mask gives true.
bool AllPluggedIn(uint32_t mask) {
    for (int port = 0; port < PAD_PORTS; ++port)
        if (mask & (0x80000000u >> port) && !PluggedIn(port)) return false;
    return true;
}

void StartPads() {
    const std::string wrong = g_ports.file.Parse(Options().pads);
    if (!wrong.empty()) EndForOption("--pads: %s", wrong.c_str());
    // Parse has to come before this. A file with nothing but comments has no lines and, unless
    // headless, leaves the pads live.
    g_ports.live = !Options().headless && g_ports.file.Empty();
    g_ports.keyboard = 0;
    g_ports.held = {};
}

void StopPads() {
    for (SDL_GameController*& controller : g_ports.controllers) {
        if (controller) SDL_GameControllerClose(controller);
        controller = nullptr;
    }
}

const Device g_pads{{.start = StartPads, .stop = StopPads}};

}  // namespace

void HostHoldPad(int port, const std::string& inputs) {
    // Replaces what the port held before, while the words of one call add up. The port must be
    // from 0 to 3.
    PadInput& held = g_ports.held[port].emplace();
    if (!held.Parse(inputs)) EndForOption("A pad can't hold \"%s\"", inputs.c_str());
}

void PADInit() { ServicePoint(); }

void PADRead(PADStatus* status) {
    if (g_ports.live) {
        FindControllers();
        if (TakeKeyPress(kMoveKeyboard)) MoveKeyboard();
    }
    for (int port = 0; port < PAD_PORTS; ++port) {
        status[port] = PluggedIn(port) ? MakeStatus(ReadPort(port)) : PADStatus{.err = PAD_ERR_NO_CONTROLLER};
    }
    ServicePoint();
}

void PADClamp(PADStatus* status) {
    for (PADStatus* pad = status; pad != status + PAD_PORTS; ++pad) {
        pad->stickX = ClampStick(pad->stickX, kStickRange);
        pad->stickY = ClampStick(pad->stickY, kStickRange);
        pad->substickX = ClampStick(pad->substickX, kSubstickRange);
        pad->substickY = ClampStick(pad->substickY, kSubstickRange);
        pad->triggerLeft = std::min<uint8_t>(pad->triggerLeft, kTriggerRange);
        pad->triggerRight = std::min<uint8_t>(pad->triggerRight, kTriggerRange);
    }
    ServicePoint();
}

// Controllers are found and centred without being asked.
int PADReset(uint32_t mask) {
    ServicePoint();
    return AllPluggedIn(mask);
}

int PADRecalibrate(uint32_t mask) { return PADReset(mask); }

void PADControlMotor(int32_t port, uint32_t command) {
    const uint16_t strength = command == PAD_MOTOR_RUMBLE ? 0xFFFF : 0;
    if (port >= 0 && port < PAD_PORTS && g_ports.controllers[port])
        SDL_GameControllerRumble(g_ports.controllers[port], strength, strength, kLongestRumble);
    ServicePoint();
}

int PADIsKeyboard(int32_t port) {
    // The keyboard's port is 0 or 1, so a port out of range fails the comparison before it is used
    // as an index.
    return g_ports.live && port == g_ports.keyboard && !g_ports.controllers[size_t(port)];
}

uint32_t SIProbe(int32_t port) {
    ServicePoint();
    return port >= 0 && port < PAD_PORTS && PluggedIn(port) ? SI_STANDARD_PAD : SI_NO_RESPONSE;
}
