/*
 * Computes the values of logical channels from pad readings. biReadDevices reads the hardware,
 * then walks the circular list of maps. Each channel in use that has bindings gets a value
 * according to its type, and FilterPress then passes or silences it for debounce and repeat. A
 * channel's value and pressState carry over between reads: ramps move one step per read, while
 * repeats follow the timer. A map and its channels share one block of memory, so channel pointers
 * end with their map.
 */
#include "bInput/input.h"

#include <algorithm>
#include <cstdio>
#include <memory>

#include "bInput/gameSave.h"
#include "bInput/pad.h"
#include "bInput/rumble.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/text.h"
#include "bKernel/timer.h"

_TBIChannelMap* bInputMapList;
_TBIChannelMap* bExclusiveMap;

namespace {

constexpr uint32_t kMapDisabled = 0x01;
// Bits 16 to 19, where BINPUT_PORT puts the port.
constexpr uint32_t kPortMask = 0xF0000;
// The room that callers of biGetChannelName must provide, and the size of a channel's name; keep
// the three equal.
constexpr int kMaxNameUnits = 16;

uint32_t s_channels = 0;  // of every map there has been

// A repeating press goes from RELEASED to WAITING_TO_REPEAT, then to REPEATING. BLOCKED silences a
// press until a read finds the channel at 0.
enum EPressState { RELEASED, WAITING_TO_REPEAT, BLOCKED, REPEATING };

int Read(uint32_t id, int mode) {
    int value;
    bReadInput(id, mode, &value);
    return value;
}

// From the given input on, all must be held.
bool AreHeld(const _TBIBinding& binding, int first) {
    // With no inputs from `first` on, the answer is true, so a binding without extra inputs
    // passes.
    for (int i = first; i < binding.count; i++) {
        if (!Read(binding.inputs[i], BREAD_DIGITAL)) return false;
    }
    return true;
}

// Never goes past the target: from 90 towards 100 by 20 gives 100, from 100 towards 0 by 30 gives
// 70. A step of 0 leaves the value alone.
int MoveTowards(int value, int target, int step) {
    return value < target ? std::min(value + step, target) : std::max(value - step, target);
}

// Half a push, 16380, with a maximum of 100 gives 50. The product is taken in 64 bits because a
// large maximum would overflow an int. The division drops fractions, so a weak reading can give 0
// and still count as input.
int Target(const _TBIInputChannel* channel, int reading, uint32_t id) {
    int target = static_cast<int>(int64_t{reading} * channel->maximum / kPadFull);
    return id & BINPUT_NEGATE ? -target : target;
}

void Approach(_TBIInputChannel* channel, int target) {
    channel->value = channel->attack ? MoveTowards(channel->value, target, channel->attack) : target;
}

// Bindings are alternatives, while the inputs within one binding must be held together.
void ReadDigital(_TBIInputChannel* channel) {
    bool pressed = std::any_of(channel->bindings, channel->bindings + channel->bindingCount,
                               [](const _TBIBinding& binding) { return AreHeld(binding, 0); });
    channel->value = pressed ? channel->maximum : 0;
}

// These two return whether an input drives the channel.

bool ReadAnalog(_TBIInputChannel* channel) {
    for (int i = 0; i < channel->bindingCount; i++) {
        const _TBIBinding& binding = channel->bindings[i];
        if (!AreHeld(binding, 1)) return false;
        uint32_t source = binding.inputs[0];
        // A reading other than 0 ends the search, so the order of binding decides when several
        // sources are in use.
        if (int reading = Read(source, BREAD_ABSOLUTE)) {
            Approach(channel, Target(channel, reading, source));
            return true;
        }
    }
    return false;
}

bool ReadAxis(_TBIInputChannel* channel) {
    for (int i = 0; i < channel->bindingCount; i++) {
        const _TBIBinding& binding = channel->bindings[i];
        // Places 0 and 1 are the sources even when the second is 0, so the inputs to hold begin at
        // place 2.
        if (!AreHeld(binding, 2)) return false;
        uint32_t positive = binding.inputs[0], negative = binding.inputs[1];
        if (!negative) {
            int reading = Read(positive, BREAD_SIGNED);
            if (!reading) continue;
            // A single signed source sets the value at once; attack only slows the pairs below.
            channel->value = Target(channel, reading, positive);
            return true;
        }
        // Opposite inputs pushed equally cancel out, and the next binding gets its turn.
        int reading = Read(positive, BREAD_ABSOLUTE) - Read(negative, BREAD_ABSOLUTE);
        if (!reading) continue;
        int target = Target(channel, reading, positive);
        // With value -80, target 100 and attack 10, a snapping axis goes to 10 in this read,
        // another one to -70. A value of 0 counts as positive, which does no harm as snapping sets
        // it to 0 anyway.
        bool turns = (target < 0) != (channel->value < 0);
        if (turns && (channel->flags & BCHANNEL_SNAP)) channel->value = 0;
        Approach(channel, target);
        return true;
    }
    return false;
}

// Whether the press shows in this read.
bool Repeats(_TBIInputChannel* channel) {
    int state = channel->pressState;
    if (state != RELEASED) {
        // Without an interval the delay doesn't matter either: the press shows once.
        if (state == BLOCKED || !channel->repeatInterval) return false;
        uint32_t wait = state == WAITING_TO_REPEAT ? channel->repeatDelay : channel->repeatInterval;
        if (bkTimerDelta(channel->repeatTime, bkTimerRead()) < wait) return false;
    }
    channel->pressState = state == RELEASED ? WAITING_TO_REPEAT : REPEATING;
    channel->repeatTime = bkTimerRead();
    return true;
}

// Needs the unfiltered value, since a 0 here means released. Debounce wins when a channel has both
// flags. A silenced press keeps its pressState, which is how the next read knows that it isn't
// new.
void FilterPress(_TBIInputChannel* channel) {
    if (!channel->value) {
        channel->pressState = RELEASED;
    } else if (channel->flags & BCHANNEL_DEBOUNCE) {
        if (channel->pressState != RELEASED) channel->value = 0;
        channel->pressState = BLOCKED;
    } else if (channel->flags & BCHANNEL_REPEAT) {
        if (!Repeats(channel)) channel->value = 0;
    }
}

void ReadChannel(_TBIInputChannel* channel) {
    if (channel->type == BCHANNEL_DIGITAL) {
        ReadDigital(channel);
    } else {
        // Without an attack nothing is carried over, so a channel without input falls to 0 at
        // once, whatever its decay. With one, the old value is where the ramp goes on.
        if (!channel->attack) channel->value = 0;
        bool driven = channel->type == BCHANNEL_ANALOG ? ReadAnalog(channel) : ReadAxis(channel);
        if (!driven) channel->value = MoveTowards(channel->value, 0, channel->decay);
    }
    FilterPress(channel);
}

void ReadMap(_TBIChannelMap* map) {
    // Goes through the capacity, not the count, because deleted channels leave gaps. A channel
    // without bindings isn't computed and keeps its value.
    for (int i = 0; i < map->capacity; i++) {
        _TBIInputChannel* channel = &map->channels[i];
        if (channel->type != BCHANNEL_UNUSED && channel->bindingCount) ReadChannel(channel);
    }
}

// An id of 0 means no input and must stay 0, or ReadAxis would take it for a negative source.
// BPAD_A, 0xD9, on port 1 becomes 0x100D9.
uint32_t WithPort(uint32_t id, uint32_t port) { return id ? (id & ~kPortMask) | BINPUT_PORT(port & 0xF) : 0; }

template <typename Change>
void ChangeInputs(_TBIInputChannel* channel, Change change) {
    for (int i = 0; i < channel->bindingCount; i++) {
        // Visits all six places and not just `count`, because biBindInput stores a negative source
        // in place 1 with a count of 1.
        for (uint32_t& id : channel->bindings[i].inputs) id = change(id);
    }
}

template <typename Change>
void ChangeChannels(_TBIChannelMap* map, Change change) {
    for (int i = 0; i < map->capacity; i++) {
        if (map->channels[i].type != BCHANNEL_UNUSED) change(&map->channels[i]);
    }
}

// The first binding with a plain pad code, or none, in that place gives it.
uint32_t PlainInput(const _TBIInputChannel* channel, int place) {
    for (int i = 0; i < channel->bindingCount; i++) {
        uint32_t id = channel->bindings[i].inputs[place];
        // A flag, a scale or a port other than 0 lifts the id above BPAD_CODE_END, so such
        // bindings are passed over.
        if (id == 0 || (id >= BPAD_LEFT && id < BPAD_CODE_END)) return id;
    }
    return 0;
}

}  // namespace

int bInitInput(uint32_t initFlags) {
    bInitInputHAL(initFlags);
    bInitGameSave();
    bClearRumble();
    for (const char* event : {"_Reset", "_PadChange", "_MemCardChange"}) bkCreateEvent(event);
    return 1;
}

void bShutdownInput() {
    biDeleteAllMaps();
    bShutdownGameSave();
    bShutdownInputHAL();
}

_TBIChannelMap* biCreateMap(int capacity) {
    // The channels lie right behind the map in the same block, so one free releases both.
    uint32_t size = sizeof(_TBIChannelMap) + capacity * sizeof(_TBIInputChannel);
    void* memory = bkHeapAllocEx(size, __FILE__, __LINE__, BHEAP_DATA, bHeapGroup("Input Map"));
    if (!memory) {
        bkPrintf("biCreateMap: ERROR - Out of memory\n");
        return nullptr;
    }
    auto* map = new (memory) _TBIChannelMap;
    map->channels = reinterpret_cast<_TBIInputChannel*>(map + 1);
    map->capacity = capacity;
    // Maps with room for 10 and 5 channels start at 1 and 11, and the next at 16. Deleting a map
    // doesn't give its numbers back.
    map->firstNumber = s_channels + 1;
    s_channels += capacity;
    std::uninitialized_fill_n(map->channels, capacity, _TBIInputChannel{});

    // The first map is linked to itself, so that the insertion below also works for an empty list.
    // Later maps go in before the head, which makes them the last to be read.
    if (!bInputMapList) bInputMapList = map->next = map->previous = map;
    map->next = bInputMapList;
    map->previous = bInputMapList->previous;
    map->previous->next = map->next->previous = map;
    return map;
}

void biDeleteMap(_TBIChannelMap* map) {
    if (!map) return;
    map->previous->next = map->next;
    map->next->previous = map->previous;
    // A map that is its own neighbour was the last one, and the list becomes empty.
    if (bInputMapList == map) bInputMapList = map->next == map ? nullptr : map->next;
    // Otherwise biReadDevices would go on silencing all the other maps for one that is gone.
    if (bExclusiveMap == map) bExclusiveMap = nullptr;
    bkHeapFree(map, "map");
}

void biDeleteAllMaps() {
    while (bInputMapList) biDeleteMap(bInputMapList);
}

// Channel pointers handed out earlier must not be used after this: their slots are free and their
// map pointer is NULL, which biDeleteChannel would follow.
void biResetMap(_TBIChannelMap* map) {
    std::fill_n(map->channels, map->capacity, _TBIInputChannel{});
    map->count = 0;
}

// Leaves pressState alone, so a debounced button held throughout isn't taken for a new press when
// the map is read again.
void biZeroMap(_TBIChannelMap* map) {
    for (int i = 0; i < map->capacity; i++) map->channels[i].value = 0;
}

void biEnableMap(_TBIChannelMap* map, int enable) {
    if (enable) {
        map->flags &= ~kMapDisabled;
    } else {
        map->flags |= kMapDisabled;
        // A disabled map is skipped by biReadDevices, so its last values would otherwise stay.
        biZeroMap(map);
    }
}

// The type must not be BCHANNEL_UNUSED: the slot would stay free while the count grows. A maximum
// of 0 means kPadFull. Repeats start after a third of a second and come 20 times a second until
// changed.
_TBIInputChannel* biCreateChannel(_TBIChannelMap* map, const char* name, int type, uint32_t flags, int maximum,
                                  int attack, int decay) {
    if (map->count == map->capacity) {
        bkPrintf("biCreateChannel: ERROR - Map is full\n");
        return nullptr;
    }
    // A slot is sure to be found, as the count is below the capacity. The first gap is reused, so
    // a new channel can get the address of a deleted one.
    _TBIInputChannel* channel = std::find_if(map->channels, map->channels + map->capacity,
                                             [](const auto& slot) { return slot.type == BCHANNEL_UNUSED; });
    *channel = {.type = type,
                .flags = flags,
                .maximum = maximum ? maximum : kPadFull,
                .map = map,
                .repeatDelay = static_cast<uint32_t>(bTimerFrequency / 3),
                .repeatInterval = static_cast<uint32_t>(bTimerFrequency / 20),
                .attack = attack,
                .decay = decay};
    std::snprintf(channel->name, sizeof(channel->name), "%s", name);
    map->count++;
    return channel;
}

// Other channels keep their places and pointers. Delete a channel only once, since each call
// lowers the count.
void biDeleteChannel(_TBIInputChannel* channel) {
    channel->type = BCHANNEL_UNUSED;
    channel->map->count--;
}

void biResetChannel(_TBIInputChannel* channel) { channel->bindingCount = 0; }

// Hides a press that is under way until it is released. This lasts beyond the next read only for
// channels with the debounce or repeat flag, as FilterPress ignores pressState for others.
void biForceDebounce(_TBIInputChannel* channel) {
    channel->value = 0;
    channel->pressState = BLOCKED;
}

void biSetAutoRepeat(_TBIInputChannel* channel, int delayMilliseconds, int repeatsPerSecond) {
    channel->repeatDelay = static_cast<uint32_t>(bTimerTicks(delayMilliseconds));
    // 0 repeats a second turns repeating off and must not reach the division.
    channel->repeatInterval = repeatsPerSecond ? static_cast<uint32_t>(bTimerFrequency / repeatsPerSecond) : 0;
}

void biSetAutoRepeatMS(_TBIInputChannel* channel, int delayMilliseconds, int intervalMilliseconds) {
    channel->repeatDelay = static_cast<uint32_t>(bTimerTicks(delayMilliseconds));
    channel->repeatInterval = static_cast<uint32_t>(bTimerTicks(intervalMilliseconds));
}

int biBindInput(_TBIInputChannel* channel, uint32_t id, uint32_t negativeId) {
    // One id for both ports is enough to bind the pair twice, with both ids moved to port 0 and
    // then to port 1. This takes two bindings: with five in use, port 0 is bound, port 1 isn't,
    // and the result is 0.
    if ((id & kPortMask) == BINPUT_PORT(kBothPorts) || (negativeId & kPortMask) == BINPUT_PORT(kBothPorts)) {
        int first = biBindInput(channel, WithPort(id, 0), WithPort(negativeId, 0));
        return first & biBindInput(channel, WithPort(id, 1), WithPort(negativeId, 1));
    }
    if (channel->bindingCount == kMaxBindings) {
        bkPrintf("biBindInput: ERROR - Channel '%s' is full\n", channel->name);
        return 0;
    }
    channel->bindings[channel->bindingCount++] = {.inputs = {id, negativeId}, .count = 1};
    channel->value = Read(id, channel->type) | Read(negativeId, channel->type);
    return 1;
}

int biBindMulti(_TBIInputChannel* channel, std::initializer_list<uint32_t> ids) {
    if (channel->bindingCount == kMaxBindings) {
        bkPrintf("biBindMultiInput: ERROR - Channel is full\n");
        return 0;
    }
    if (ids.size() > kMaxBindingInputs) {
        bkPrintf("biBindMultiInput: ERROR - Too many inputs\n");
        return 0;
    }
    _TBIBinding& binding = channel->bindings[channel->bindingCount++];
    binding = {.count = static_cast<int32_t>(ids.size())};
    std::copy(ids.begin(), ids.end(), binding.inputs);
    for (uint32_t id : ids) {
        if (int value = Read(id, channel->type)) channel->value = value;
    }
    return 1;
}

void biSetChannelPhysicalPort(_TBIInputChannel* channel, int port) {
    ChangeInputs(channel, [port](uint32_t id) { return WithPort(id, port); });
}

void biSetMapPhysicalPort(_TBIChannelMap* map, int port) {
    ChangeChannels(map, [port](_TBIInputChannel* channel) { biSetChannelPhysicalPort(channel, port); });
}

// Moves inputs one way only: those already on `to` stay there, so calling it again with the ports
// reversed moves both groups back together.
void biSwapChannelPhysicalPort(_TBIInputChannel* channel, int from, int to) {
    ChangeInputs(channel, [from, to](uint32_t id) {
        return (id & kPortMask) == BINPUT_PORT(uint32_t(from)) ? WithPort(id, to) : id;
    });
}

void biSwapMapPhysicalPort(_TBIChannelMap* map, int from, int to) {
    ChangeChannels(map, [from, to](_TBIInputChannel* channel) { biSwapChannelPhysicalPort(channel, from, to); });
}

int biGetChannelName(_TBIChannelMap* map, int index, char16_t* name, uint32_t* firstId, uint32_t* secondId) {
    if (index < 0 || index >= map->count) return 0;
    const _TBIInputChannel* channel = &map->channels[index];
    bkString8to16(name, kMaxNameUnits, channel->name);
    if (firstId) *firstId = PlainInput(channel, 0);
    if (secondId) *secondId = PlainInput(channel, 1);
    return 1;
}

int biReadDevices() {
    int changed = bReadPhysicalInputDevices();
    if (_TBIChannelMap* map = bInputMapList) {
        // The list is circular, so the head must be read before it can serve as the end mark.
        do {
            if (bExclusiveMap && map != bExclusiveMap)
                biZeroMap(map);
            else if (!(map->flags & kMapDisabled))
                ReadMap(map);
            map = map->next;
        } while (map != bInputMapList);
    }
    // Raised after the maps, when the channels already hold the values of this read.
    if (changed) bkGenerateEvent("_PadChange", nullptr, nullptr, 1);
    return changed;
}

int biGetChar() { return 0; }
void biFlushKeyBuffer() {}
