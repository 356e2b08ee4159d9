// The insides of sample channels, for the sound's own modules.
#pragma once

#include <array>

#include "bSound/positional.h"
#include "console/art.h"

struct _TBSoundChannel {
    EBChannelStatus status = BCHANNEL_FREE;
    _TBSample* sample = nullptr;
    AXVoice* voice = nullptr;
    uint32_t play = 0;
    uint32_t playFlags = 0;
    bool reserved = false;
    int volume = 0;      // what is heard, after the fall-off
    int baseVolume = 0;  // what the caller wanted
    int pan = 0;

    bool tracking = false;
    std::array<float, 4> position = {};
    const float* trackedPosition = nullptr;
    _TBTrackingCallback callback = nullptr;
    void* context = nullptr;
    float minRange = 0, maxRange = 0;

    bool is3D = false;
    AXART3DSound sound3D = {};
    AXARTArt3D articulator = {};
};
extern std::array<_TBSoundChannel, noofSampleChannels> bSoundChannel;

_TBSoundChannel* bFindChannel(int channel);  // NULL when it doesn't exist

// How a sound is to start.
struct _TBSoundStart {
    _TBSample* sample = nullptr;
    int volume = 0, pan = 0, frequency = 0;
    uint32_t flags = 0;
    bool is3D = false;
};
// Applies the rules of the flags, which it combines with the sample's own, and clears the wanted channel or finds a
// free one. NULL when nothing may play.
_TBSoundChannel* bClaimChannel(_TBSoundChannel* wanted, _TBSoundStart* start);
// Returns the channel's number, or -1.
int bPlaySample(_TBSoundChannel* channel, const _TBSoundStart& start);

void bUpdateSoundChannelStatus(_TBSoundChannel* channel);
void bUpdateChannelVolume(_TBSoundChannel* channel);
