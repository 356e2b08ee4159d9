// Samples, and the channels that play them.
//
// Volumes run from 0 to 255, pans from -255 (left) to 255 (right); frequencies are in Hz, 0 for the sample's own.
// Every play returns its channel, or -1 when nothing plays. Calls for a channel that doesn't exist do nothing.
// A channel is given away again once its sound has ended: ask bsGetChannelPlay before you touch a kept one.
#pragma once

#include "bKernel/resource.h"

struct _TARAMBlock;
struct _TBAdpcmHeader;

constexpr int noofSampleChannels = 56;

enum EBSampleFlag : uint32_t {
    // The lowest one that is set decides what becomes of sounds that play already.
    BSAMPLE_STOP_SAME = 0x1,
    BSAMPLE_REFUSE_SAME = 0x2,  // don't start while the sample plays
    BSAMPLE_STOP_GROUP = 0x4,
    BSAMPLE_REFUSE_GROUP = 0x8,
    BSAMPLE_LOOP = 0x10,
    BSAMPLE_FORCE_LOOP = 0x20,  // these two only in a call
    BSAMPLE_FORCE_ONCE = 0x40,
    BSAMPLE_KEEP_CHANNEL = 0x100,  // after the sound's end
};

struct _TBSample : _TBResourceInfo {
    uint32_t frequency = 0;
    uint32_t flags = 0;  // EBSampleFlag: a call's flags turn these over
    uint8_t channels = 0;
    uint16_t format = 0;           // AXFormat
    _TARAMBlock* block = nullptr;  // NULL when auxiliary RAM was full: the sample never plays
    uint32_t size = 0;             // bytes
    _TBAdpcmHeader* adpcmHeader = nullptr;
};

_TBSample* bLoadSampleByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteSample(_TBSample* sample);
void bsSetSampleFlags(_TBSample* sample, uint32_t mask, uint32_t bits);

int bsPlaySample(_TBSample* sample, int volume, int pan, int frequency, uint32_t flags);
int bsPlaySampleOnChannel(int channel, _TBSample* sample, int volume, int pan, int frequency, uint32_t flags);

// Group 0xFFFF is every group.
void bsStopChannel(int channel);
void bsStopAllChannels();
void bsStopSample(const _TBSample* sample);
void bsStopSampleGroup(uint16_t group);
void bsPauseChannel(int channel, int pause);
void bsPauseAllChannels(int pause);
void bsPauseSample(const _TBSample* sample, int pause);
void bsPauseSampleGroup(uint16_t group, int pause);

void bsSetChannelVolume(int channel, int volume);
void bsSetChannelPan(int channel, int pan);
void bsSetChannelFrequency(int channel, int frequency);
void bsSetGlobalSampleVolume(int volume);
int bsGetGlobalSampleVolume();

enum EBChannelStatus { BCHANNEL_FREE, BCHANNEL_PLAYING, BCHANNEL_PAUSED };
int bsGetChannelStatus(int channel);
uint32_t bsGetChannelPlay(int channel);  // differs with every sound that is played, 0 after a stop
int bsGetNoofActiveChannels();
constexpr int bsGetMaxSampleChannel() { return noofSampleChannels; }
void bsReserveChannel(int channel, int reserve);  // plays that search for a channel leave it alone
