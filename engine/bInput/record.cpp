/*
 * Stores the values of marked input channels frame by frame in one heap block and writes them back
 * to the channels on playback. The block holds the head, one Entry per channel and then the
 * frames, each with a 16-bit value per channel followed by the caller's own bytes. Recording runs
 * through biStartRecording, biRecordInputs for each frame and biStopRecording for the size.
 * Playback needs biStartPlayback first, which finds the channels again by name, and then
 * biPlaybackInputs until it returns 1. The block contains no pointers, so its bytes can be stored
 * and loaded elsewhere.
 */
#include "bInput/record.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <utility>

#include "bInput/input.h"
#include "bKernel/crc.h"
#include "bKernel/heap.h"

// This head is part of the stored image, so its layout must stay the same for stored recordings to
// load. bFixupPlayBackData names each used field and must follow any change.
struct _TBInputRecording {
    int32_t channels = 0;
    int32_t frames = 0;
    int32_t capacity = 0;  // frames
    int32_t position = 0;  // the next frame to play
    int32_t callerBytes = 0;
    // Two bytes per channel plus callerBytes: 3 channels and 4 caller bytes make 10.
    int32_t frameBytes = 0;
    int32_t unused[2] = {};
};

namespace {

constexpr int kFramesPerGrowth = 1800;

// Follows the recording's head; the frames follow the last one.
struct Entry {
    // The lasting key of the channel. The number below is looked up from it again before playback,
    // as maps may be numbered differently by then.
    NameCRC name{};
    uint32_t channel = 0;  // its number (_TBIChannelMap::firstNumber); 0: no such channel
};

Entry* Entries(_TBInputRecording* recording) { return reinterpret_cast<Entry*>(recording + 1); }

// With 10 bytes a frame, frame 2 starts 20 bytes after the last entry. An odd number of caller
// bytes puts frames at odd addresses, so values go in and out through memcpy.
uint8_t* Frame(_TBInputRecording* recording, int frame) {
    auto* frames = reinterpret_cast<uint8_t*>(Entries(recording) + recording->channels);
    return frames + int64_t{frame} * recording->frameBytes;
}

// Called with the capacity it gives the size to allocate, with the frames in use the size to copy
// or store.
uint32_t Bytes(const _TBInputRecording* recording, int frames) {
    return sizeof(_TBInputRecording) + recording->channels * sizeof(Entry) + frames * recording->frameBytes;
}

// Calls visit(channel, number) for every used channel of every map until it returns true; returns that channel.
template <typename Visit>
_TBIInputChannel* FindChannel(Visit visit) {
    _TBIChannelMap* map = bInputMapList;
    while (map) {
        for (int i = 0; i < map->capacity; i++) {
            _TBIInputChannel* channel = &map->channels[i];
            if (channel->type != BCHANNEL_UNUSED && visit(channel, map->firstNumber + i)) return channel;
        }
        // The maps form a ring, so the walk ends when it is back at the head. An empty list has a
        // null head and skips the loop.
        map = map->next == bInputMapList ? nullptr : map->next;
    }
    return nullptr;
}

// Searches all maps on each call instead of keeping a pointer, so a channel that has since been
// removed gives null.
_TBIInputChannel* ChannelOf(const Entry& entry) {
    if (!entry.channel) return nullptr;
    return FindChannel([&](_TBIInputChannel*, uint32_t number) { return number == entry.channel; });
}

template <typename Visit>
void ForEachRecorded(Visit visit) {
    FindChannel([&](_TBIInputChannel* channel, uint32_t number) {
        if (channel->flags & BCHANNEL_RECORD) visit(channel, number);
        // Never stopping the search is what makes it visit every channel.
        return false;
    });
}

// On failure the old block is untouched and still valid. On success the old block is freed, so
// every pointer into it is dead. The copied head brings the old capacity along, which is why it is
// set afterwards.
_TBInputRecording* Grow(_TBInputRecording* recording) {
    int capacity = recording->capacity + kFramesPerGrowth;
    void* memory = bkHeapAlloc(Bytes(recording, capacity), BHEAP_INPUT);
    if (!memory) return nullptr;
    std::memcpy(memory, recording, Bytes(recording, recording->frames));
    bkHeapFree(recording, "recInfo");
    recording = static_cast<_TBInputRecording*>(memory);
    recording->capacity = capacity;
    return recording;
}

template <typename T>
T Reversed(T value) {
    auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
    std::ranges::reverse(bytes);
    return std::bit_cast<T>(bytes);
}

}  // namespace

// Counts the marked channels first, because the count fixes the size of the block, then fills the
// entries in the same order. Returns null if no channel is marked or memory runs out.
_TBInputRecording* biStartRecording(int callerBytesPerFrame) {
    _TBInputRecording head = {.capacity = kFramesPerGrowth, .callerBytes = callerBytesPerFrame};
    ForEachRecorded([&](_TBIInputChannel*, uint32_t) { head.channels++; });
    if (!head.channels) return nullptr;
    head.frameBytes = head.channels * static_cast<int>(sizeof(int16_t)) + callerBytesPerFrame;

    void* memory = bkHeapAlloc(Bytes(&head, head.capacity), BHEAP_INPUT);
    if (!memory) return nullptr;
    auto* recording = new (memory) _TBInputRecording(head);
    Entry* entry = Entries(recording);
    ForEachRecorded([&](_TBIInputChannel* channel, uint32_t number) {
        *entry++ = {bkStringCRC(channel->name), number};
    });
    return recording;
}

// The caller must go on with the returned pointer, since a full recording moves when it grows. If
// it cannot grow, this frame is dropped and the next call tries again.
_TBInputRecording* biRecordInputs(_TBInputRecording* recording, const void* callerBytes) {
    if (!recording) return nullptr;
    if (recording->frames == recording->capacity) {
        _TBInputRecording* grown = Grow(recording);
        if (!grown) return recording;
        recording = grown;
    }
    uint8_t* frame = Frame(recording, recording->frames++);
    for (int i = 0; i < recording->channels; i++, frame += sizeof(int16_t)) {
        const _TBIInputChannel* channel = ChannelOf(Entries(recording)[i]);
        // A channel that no longer exists is recorded as 0, so the frame keeps its layout.
        auto value = static_cast<int16_t>(channel ? channel->value : 0);
        std::memcpy(frame, &value, sizeof(value));
    }
    if (callerBytes) std::memcpy(frame, callerBytes, recording->callerBytes);
    return recording;
}

int biStopRecording(const _TBInputRecording* recording) {
    return static_cast<int>(Bytes(recording, recording->frames));
}

// The first channel whose name has the same CRC is taken. Entries without a match keep the number
// 0, and playback passes over their values.
void biStartPlayback(_TBInputRecording* recording) {
    recording->position = 0;
    for (int i = 0; i < recording->channels; i++) {
        Entry& entry = Entries(recording)[i];
        entry.channel = 0;
        FindChannel([&](_TBIInputChannel* channel, uint32_t number) {
            if (bkStringCRC(channel->name) != entry.name) return false;
            entry.channel = number;
            return true;
        });
    }
}

int biPlaybackInputs(_TBInputRecording* recording, void* callerBytes) {
    if (recording->position >= recording->frames) return 1;
    const uint8_t* frame = Frame(recording, recording->position++);
    for (int i = 0; i < recording->channels; i++, frame += sizeof(int16_t)) {
        int16_t value;
        std::memcpy(&value, frame, sizeof(value));
        // The frame pointer moves on even when the channel is missing, so the later values still
        // reach their own channels.
        if (_TBIInputChannel* channel = ChannelOf(Entries(recording)[i])) channel->value = value;
    }
    if (callerBytes) std::memcpy(callerBytes, frame, recording->callerBytes);
    return 0;
}

// Works in both directions. A count of 3 in the other byte order reads as 0x03000000, which is how
// such an image is recognised. The caller's bytes are left as they are.
void bFixupPlayBackData(_TBInputRecording* recording) {
    // Only one of the two orders gives a small number of channels, and only that one can be walked.
    bool readable = static_cast<uint32_t>(recording->channels) < 0x10000;
    _TBInputRecording converted = *recording;
    for (int32_t* word : {&converted.channels, &converted.frames, &converted.capacity, &converted.position,
                          &converted.callerBytes, &converted.frameBytes}) {
        *word = bEndianSwapInt(*word);
    }
    // From here the head in place is in this machine's order in either case, so Entries and Frame
    // can walk the block. The converted head goes in last, as storing it earlier would break that
    // walk for an image that started in this order.
    if (!readable) *recording = converted;

    for (int i = 0; i < recording->channels; i++) {
        Entry& entry = Entries(recording)[i];
        entry = {NameCRC{Reversed(uint32_t(entry.name))}, Reversed(entry.channel)};
    }
    for (int f = 0; f < recording->frames; f++) {
        uint8_t* value = Frame(recording, f);
        for (int i = 0; i < recording->channels; i++, value += sizeof(int16_t)) std::swap(value[0], value[1]);
    }
    *recording = converted;
}

int32_t bEndianSwapInt(int32_t value) { return Reversed(value); }
int16_t bEndianSwapShort(int16_t value) { return Reversed(value); }
