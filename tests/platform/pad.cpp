/*
 * Checks what a program reads from its pads, whether the input comes from a pad file, from
 * HostHoldPad or from controllers that SDL simulates. ReadPad is the common way in: it reads and
 * clamps like a game, so the expected values are clamped ones, with 72 for a full main stick, 59
 * for the other and 150 for a trigger. Which picture is current decides what the file holds down,
 * so ShowPictures moves the time on.
 */
#include "console/pad.h"

#include <SDL.h>

#include "runHost.h"

namespace {

PADStatus ReadPad(int port) {
    PADStatus pads[PAD_PORTS];
    PADRead(pads);
    PADClamp(pads);
    return pads[port];
}

TEST(Pads, FollowsThePadFile) {
    // A line gives the first and last picture, the port from 1 on and what is held. Lines that
    // overlap add up: in picture 2, a with a b start gives 0x1300.
    HostStart({.pads = "# walk, then jump\n"
                       "1-2 1 stick=0.5,-1 a\n"
                       "2-3 1 a b start   # overlaps\r\n"
                       "\n"
                       "2-2 3 off\n"
                       "3-9\t3 cstick=-1,1 l z up\n"});
    PADInit();
    VIInit();
    // Ports count from 0 here. Half a stick is 36 of 72. Port 1 is never named and stays empty;
    // port 2 is there from the start and gone just in picture 2, where the file says off.
    const struct {
        int port = 0, error = 0, button = 0, x = 0, y = 0, cx = 0, cy = 0, left = 0, right = 0;
    } pictures[3][3] = {
        {{0, 0, 0x0100, 36, -72}, {1, -1}, {2, 0}},
        {{0, 0, 0x1300, 36, -72}, {1, -1}, {2, -1}},
        {{0, 0, 0x1300}, {1, -1}, {2, 0, 0x0058, 0, 0, -59, 59, 150, 0}},
    };
    for (const auto& picture : pictures) {
        SCOPED_TRACE(HostPicturesShown() + 1);
        for (const auto& row : picture) {
            const PADStatus pad = ReadPad(row.port);
            EXPECT_EQ(pad.err, row.error) << row.port;
            EXPECT_EQ(pad.button, row.button) << row.port;
            EXPECT_EQ(pad.stickX, row.x);
            EXPECT_EQ(pad.stickY, row.y);
            EXPECT_EQ(pad.substickX, row.cx);
            EXPECT_EQ(pad.substickY, row.cy);
            EXPECT_EQ(pad.triggerLeft, row.left);
            EXPECT_EQ(pad.triggerRight, row.right);
            EXPECT_EQ(SIProbe(row.port), row.error ? 0x08u : 0x09000000u);
        }
        ShowPictures(1);
    }
    HostStop();
}

TEST(Pads, HoldWhatTheyAreTold) {
    HostStart({.pads = "1-9 1 a"});
    PADInit();
    EXPECT_EQ(ReadPad(2).err, PAD_ERR_NO_CONTROLLER);
    HostHoldPad(0, "stick=0,1 b");
    HostHoldPad(2, "x");
    // The hold adds b to the a of the file. An empty hold, further down, releases the buttons but
    // leaves the pad plugged in.
    EXPECT_EQ(ReadPad(0).button, PAD_BUTTON_A | PAD_BUTTON_B);
    EXPECT_EQ(ReadPad(0).stickY, 72);
    EXPECT_EQ(ReadPad(2).button, PAD_BUTTON_X);
    HostHoldPad(2, "");
    EXPECT_EQ(ReadPad(2).button, 0);
    EXPECT_EQ(ReadPad(2).err, PAD_ERR_NONE);
    HostStop();
}

TEST(Pads, RefusesAPadFileThatIsWrong) {
    for (const char* line : {"1 1 a", "2-1 1 a", "0-1 1 a", "1-2 5 a", "1-2 0 a", "1-2 1 jump", "1-2 1 stick=1",
                             "1-2 1 stick=0,1.5", "1-2 1 stick=nan,0", "1-2 1 a=1", "x-2 1 a"}) {
        EXPECT_EXIT(HostStart({.pads = "1-1 1 a\n" + std::string(line)}), testing::ExitedWithCode(HOST_EXIT_OPTION),
                    "^--pads: line 2: [^\n]*\n$")
            << line;
    }
}

TEST(Pads, ClampsToTheRangesOfTheConsole) {
    PADStatus pads[PAD_PORTS];
    // -128 has no positive counterpart in 8 bits; 149 is just below the limit and stays.
    pads[3] = {.stickX = -128, .stickY = 127, .substickX = 127, .substickY = -128, .triggerLeft = 255};
    pads[3].triggerRight = 149;
    PADClamp(pads);
    EXPECT_EQ(pads[3].stickX, -72);
    EXPECT_EQ(pads[3].stickY, 72);
    EXPECT_EQ(pads[3].substickX, 59);
    EXPECT_EQ(pads[3].substickY, -59);
    EXPECT_EQ(pads[3].triggerLeft, 150);
    EXPECT_EQ(pads[3].triggerRight, 149);
}

// A controller of SDL's without a device behind it.
struct Controller {
    Controller() {
        SDL_VirtualJoystickDesc desc = {};
        desc.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        desc.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        desc.naxes = SDL_CONTROLLER_AXIS_MAX;
        desc.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        desc.vendor_id = kVendor;
        // SDL keeps this address for Rumble, so a Controller must not move.
        desc.userdata = this;
        desc.Rumble = [](void* controller, uint16_t low, uint16_t) {
            static_cast<Controller*>(controller)->rumble = low;
            return 0;
        };
        const int index = SDL_JoystickAttachVirtualEx(&desc);
        // The index shifts when devices come and go, the id doesn't; PullOut searches by it.
        id = SDL_JoystickGetDeviceInstanceID(index);
        joystick = SDL_JoystickOpen(index);
        // A trigger at rest stands at the end of its axis.
        Push(SDL_CONTROLLER_AXIS_TRIGGERLEFT, -32768);
        Push(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, -32768);
    }
    void Push(SDL_GameControllerAxis axis, int16_t value) { SDL_JoystickSetVirtualAxis(joystick, axis, value); }
    void Press(SDL_GameControllerButton button) { SDL_JoystickSetVirtualButton(joystick, button, 1); }
    void PullOut() {
        SDL_JoystickClose(joystick);
        for (int i = 0; i < SDL_NumJoysticks(); ++i)
            if (SDL_JoystickGetDeviceInstanceID(i) == id) SDL_JoystickDetachVirtual(i);
    }

    static constexpr uint16_t kVendor = 0x7e57;
    SDL_Joystick* joystick = nullptr;
    SDL_JoystickID id = -1;
    int rumble = 0;
};

TEST(Pads, ControllersComeAndGo) {
    // Has to precede SDL_Init: real controllers on the machine would otherwise take ports. The
    // first number is kVendor.
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_IGNORE_DEVICES_EXCEPT, "0x7e57/0x0000");
    ASSERT_EQ(SDL_Init(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    HostStart({.headless = false});
    EXPECT_EQ(ReadPad(0).err, PAD_ERR_NONE) << "the keyboard is always there";
    EXPECT_EQ(ReadPad(1).err, PAD_ERR_NO_CONTROLLER);

    Controller first, second;
    // SDL's axis points down, so its lowest value is a stick pushed up.
    first.Push(SDL_CONTROLLER_AXIS_LEFTY, -32768);
    first.Push(SDL_CONTROLLER_AXIS_RIGHTX, 4000);
    first.Push(SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
    second.Press(SDL_CONTROLLER_BUTTON_START);
    // Lets SDL take in the new devices and their values before the read that counts.
    ReadPad(0);
    const PADStatus pad = ReadPad(0);
    EXPECT_EQ(pad.stickX, 0);
    EXPECT_EQ(pad.stickY, 72);
    EXPECT_EQ(pad.substickX, 0) << "a worn stick rests beside its centre";
    EXPECT_EQ(pad.triggerLeft, 150);
    EXPECT_EQ(pad.button, PAD_TRIGGER_L);
    EXPECT_EQ(ReadPad(1).button, PAD_BUTTON_START);

    PADControlMotor(1, PAD_MOTOR_RUMBLE);
    EXPECT_GT(second.rumble, 0);
    EXPECT_EQ(first.rumble, 0);
    PADControlMotor(1, PAD_MOTOR_STOP);
    EXPECT_EQ(second.rumble, 0);

    first.PullOut();
    EXPECT_EQ(ReadPad(0).button, 0);
    EXPECT_EQ(ReadPad(1).button, PAD_BUTTON_START) << "the others stay where they are";
    second.PullOut();
    EXPECT_EQ(ReadPad(1).err, PAD_ERR_NO_CONTROLLER);
    // Both ports are free of controllers now; it takes the first.
    Controller third;
    third.Press(SDL_CONTROLLER_BUTTON_A);
    ReadPad(0);
    EXPECT_EQ(ReadPad(0).button, PAD_BUTTON_A);
    HostStop();
    SDL_Quit();
}

}  // namespace
