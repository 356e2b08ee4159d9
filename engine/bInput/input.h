// Logical input channels. Programs name channels in a map and bind them to pad inputs; biReadDevices, once a frame,
// computes every channel's value.
// An input id holds a pad code (EBPadCode), flags, a port and a scale in percent:
//     BPAD_A | BINPUT_PORT(1) | BINPUT_NEGATE | BINPUT_SCALE(50)
#pragma once

#include <cstdint>
#include <initializer_list>

enum EBPadCode : uint32_t {
    BPAD_LEFT = 207,
    BPAD_RIGHT,
    BPAD_UP,
    BPAD_DOWN,
    BPAD_STICK_X,
    BPAD_STICK_Y,  // negative when pushed up
    BPAD_C_STICK_X,
    BPAD_C_STICK_Y,
    BPAD_A_PRESSURE,
    BPAD_B_PRESSURE,
    BPAD_A,
    BPAD_B,
    BPAD_LEFT_TRIGGER,
    BPAD_RIGHT_TRIGGER,
    BPAD_L,
    BPAD_R,
    BPAD_X,
    BPAD_Y,
    BPAD_Z,
    BPAD_START,
    BPAD_CODE_END
};

constexpr int kPadFull = 32760;  // a full input
constexpr uint32_t BINPUT_NEGATE = 0x100;
constexpr uint32_t kBothPorts = 0xE;  // when binding: ports 0 and 1
constexpr uint32_t kNoPort = 0xF;
constexpr uint32_t BINPUT_PORT(uint32_t port) { return port << 16; }
constexpr uint32_t BINPUT_SCALE(uint32_t percent) { return percent << 24; }

enum EBChannelType { BCHANNEL_UNUSED, BCHANNEL_DIGITAL, BCHANNEL_ANALOG, BCHANNEL_AXIS };

enum EBChannelFlags : uint32_t {
    BCHANNEL_DEBOUNCE = 0x01,  // not 0 only in the first read of a press
    BCHANNEL_RECORD = 0x02,
    BCHANNEL_REPEAT = 0x04,
    BCHANNEL_SNAP = 0x08,  // an axis that changes direction starts again from 0
};

constexpr int kMaxBindings = 6;
constexpr int kMaxBindingInputs = 6;

struct _TBIBinding {
    uint32_t inputs[kMaxBindingInputs] = {};
    int32_t count = 0;
};

struct _TBIChannelMap;

struct _TBIInputChannel {
    char name[16] = {};
    int32_t type = BCHANNEL_UNUSED;
    int32_t value = 0;
    uint32_t flags = 0;
    int32_t maximum = 0;
    int32_t pressState = 0;
    _TBIBinding bindings[kMaxBindings] = {};
    int32_t bindingCount = 0;
    _TBIChannelMap* map = nullptr;
    uint64_t repeatTime = 0;
    uint32_t repeatDelay = 0;     // timer ticks
    uint32_t repeatInterval = 0;  // 0: no repeat
    int32_t attack = 0;           // step towards the target in each read; 0 jumps
    int32_t decay = 0;            // step back to 0 in each read without input; 0 stays, if there is an attack
};

struct _TBIChannelMap {
    _TBIInputChannel* channels = nullptr;
    int32_t capacity = 0;
    int32_t count = 0;
    uint32_t firstNumber = 0;  // counts the channels of every map there has been, from 1
    uint32_t flags = 0;
    _TBIChannelMap* next = nullptr;
    _TBIChannelMap* previous = nullptr;
};

extern _TBIChannelMap* bInputMapList;  // circular; NULL when there is no map
extern _TBIChannelMap* bExclusiveMap;  // when set, only this map is read and the others are silent

int bInitInput(uint32_t initFlags);
void bShutdownInput();

_TBIChannelMap* biCreateMap(int capacity);
void biDeleteMap(_TBIChannelMap* map);
void biDeleteAllMaps();
void biResetMap(_TBIChannelMap* map);
void biZeroMap(_TBIChannelMap* map);
void biEnableMap(_TBIChannelMap* map, int enable);

_TBIInputChannel* biCreateChannel(_TBIChannelMap* map, const char* name, int type, uint32_t flags, int maximum,
                                  int attack, int decay);
void biDeleteChannel(_TBIInputChannel* channel);
void biResetChannel(_TBIInputChannel* channel);  // removes its bindings
void biForceDebounce(_TBIInputChannel* channel);
void biSetAutoRepeat(_TBIInputChannel* channel, int delayMilliseconds, int repeatsPerSecond);
void biSetAutoRepeatMS(_TBIInputChannel* channel, int delayMilliseconds, int intervalMilliseconds);

// The second id of an axis channel is its negative source; 0 for none.
int biBindInput(_TBIInputChannel* channel, uint32_t id, uint32_t negativeId);
// Digital: all inputs together. Analog and axis: the sources, then inputs that must be held.
int biBindMulti(_TBIInputChannel* channel, std::initializer_list<uint32_t> ids);

void biSetMapPhysicalPort(_TBIChannelMap* map, int port);
void biSetChannelPhysicalPort(_TBIInputChannel* channel, int port);
void biSwapMapPhysicalPort(_TBIChannelMap* map, int from, int to);
void biSwapChannelPhysicalPort(_TBIInputChannel* channel, int from, int to);

// The name needs room for 16 characters.
int biGetChannelName(_TBIChannelMap* map, int index, char16_t* name, uint32_t* firstId, uint32_t* secondId);

// Raises "_PadChange" and returns 1 when a pad was plugged in or out.
int biReadDevices();

int biGetChar();
void biFlushKeyBuffer();
