/*
 * Loads samples into auxiliary RAM and plays them on a fixed set of channels, each holding at most
 * one hardware voice. A play call goes through bClaimChannel, which applies the flags and finds a
 * channel, and then bPlaySample, which acquires and starts the voice. Nothing reports that a sound
 * has ended by itself: bUpdateSoundChannelStatus finds out when a channel is looked at, and most
 * queries and searches call it first. A channel keeps a pointer to its sample after the sound has
 * ended, so a sample must go through bDeleteSample, which clears those pointers.
 */
#include "bSound/sample.h"

#include <algorithm>

#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bSound/aram.h"
#include "bSound/channel.h"
#include "bSound/sound.h"
#include "bSound/voice.h"
#include "console/mix.h"

constexpr int kVoicePriority = 15;
constexpr uint32_t kPadding = 32;
constexpr int kSamplesPerFrame = 14;  // of 8 bytes, ADPCM
constexpr uint16_t kEveryGroup = 0xFFFF;

// A channel's number is its index here, and its voice carries the same number as user context.
std::array<_TBSoundChannel, noofSampleChannels> bSoundChannel;
static int bGlobalSampleVolume = 255;
// Counted up before use, so a running sound never gets 0 until the counter wraps; bsGetChannelPlay
// uses 0 for none.
static uint32_t s_plays = 0;

// Loading

// The file may end with the last sample, in the middle of a frame.
static uint64_t AdpcmBytes(uint64_t samples) {
    // A frame is one header byte and seven bytes of two samples each. 30 samples make two full
    // frames, 16 bytes, and a rest of 2 that needs a header and one byte: 18 in all.
    const uint64_t rest = samples % kSamplesPerFrame;
    return samples / kSamplesPerFrame * 8 + (rest ? 1 + (rest + 1) / 2 : 0);
}

// Leaves the reader where the data begins. False when the file doesn't hold together.
static bool ReadSample(Reader& in, _TBSample* sample) {
    const uint32_t count = in.U32();
    sample->frequency = in.U32();
    const uint16_t bits = in.U16();
    const uint16_t channels = std::max<uint16_t>(in.U16(), 1);
    sample->channels = uint8_t(channels);
    sample->flags = in.U32();
    in.Skip(4);
    const bool isAdpcm = in.U32() != 0;
    in.Skip(8);

    // In 64 bits, so that a damaged count cannot wrap round to a small size and pass the check
    // below.
    uint64_t bytes = uint64_t(count) * channels;
    if (isAdpcm) {
        sample->format = AX_FORMAT_ADPCM;
        sample->adpcmHeader = bkHeapNew<_TBAdpcmHeader>(BHEAP_SOUND);
        // On this and later failures the caller's bDeleteSample frees what has been allocated so
        // far.
        if (!sample->adpcmHeader) return false;
        *sample->adpcmHeader = bReadAdpcmHeader(in);
        bytes = AdpcmBytes(bytes);
    } else {
        if (bits != 8 && bits != 16) return false;
        sample->format = bits == 8 ? AX_FORMAT_PCM8 : AX_FORMAT_PCM16;
        bytes = bytes * bits / 8;
    }
    if (in.Failed() || sample->frequency == 0 || bytes == 0 || bytes > in.Remaining()) return false;
    // Pads to 32 bytes but never reads past the file: 100 bytes become 128, or 110 if no more than
    // 110 remain.
    sample->size = uint32_t(std::min<uint64_t>((bytes + kPadding - 1) / kPadding * kPadding, in.Remaining()));

    const _TBAdpcmHeader* header = sample->adpcmHeader;
    // ADPCM positions count half bytes, hence twice the size: in 128 bytes the last valid position
    // is 255.
    return !header || (std::max(header->start, header->loop) <= header->end && header->end < sample->size * 2);
}

_TBSample* bLoadSampleByCRC(_TBPackageIndex* package, NameCRC name) {
    if (!bSoundInfo.initialised) return nullptr;
    int length = 0;
    uint8_t* image = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!image) return nullptr;

    auto* sample = bkHeapNew<_TBSample>(BHEAP_SOUND);
    Reader in(image, length);
    if (sample && ReadSample(in, sample)) {
        // May be null when the heap is full. The sample is returned all the same, but bPlaySample
        // refuses to play it.
        sample->block = bARAMHeapAlloc(sample->size, 0);
    } else {
        if (sample) bkPrintf("bLoadSampleByCRC: *** Sample 0x%08x is damaged ***\n", uint32_t(name));
        bDeleteSample(sample);
        sample = nullptr;
    }

    // An image from a package that is held whole is not ours to free. Otherwise it passes to the
    // upload queue, which frees it in bUpdateARAM, or it is freed below when no upload was made.
    uint8_t* ownImage = bIsHeldWhole(package->packageId) ? nullptr : image;
    if (!sample ||
        !bkARAMUpload(image + in.Position(), sample->block, nullptr, 0, sample->size, package, 0, ownImage))
        bkHeapFree(ownImage);
    return sample;
}

void bDeleteSample(_TBSample* sample) {
    if (!sample) return;
    // Must come first: voices read from the block, and channels whose sound has ended still point
    // to the sample, which PlaysGroup would follow.
    bsStopSample(sample);
    bARAMHeapFree(sample->block);
    bkHeapDelete(sample->adpcmHeader);
    bkHeapDelete(sample);
}

void bsSetSampleFlags(_TBSample* sample, uint32_t mask, uint32_t bits) {
    // Changes just the bits in the mask: flags 0110 with mask 0011 and bits 0001 become 0101.
    sample->flags = (sample->flags & ~mask) | (bits & mask);
}

// Voices

static void LeaveMixer(_TBSoundChannel* channel) {
    // The flag says which of the two mixers holds the voice, so it is cleared only afterwards.
    if (channel->is3D)
        AXARTRemoveSound(&channel->sound3D);
    else
        MIXReleaseChannel(channel->voice);
    channel->is3D = false;
    channel->voice = nullptr;
}

static void ReleaseVoice(_TBSoundChannel* channel) {
    // LeaveMixer clears the channel's pointer, so the voice is remembered here to be freed last.
    AXVoice* voice = channel->voice;
    if (!voice) return;
    LeaveMixer(channel);
    AXFreeVoice(voice);
}

// Runs when the voice is taken away for another use. The channel just lets go of it; freeing it as
// well is not its business.
static void bDropVoiceCallback(AXVoice* voice) {
    _TBSoundChannel& channel = bSoundChannel[voice->userContext];
    LeaveMixer(&channel);
    channel.status = BCHANNEL_FREE;
}

static AXVoiceAddr Addresses(const _TBSample& sample, bool loops) {
    // Voice addresses count in units of the format: half bytes for ADPCM, words for 16-bit and
    // bytes for 8-bit samples. A 16-bit sample of 64 bytes at 0x8000 runs from 0x4000 to 0x401F,
    // the last unit included. A sound that does not loop gets the block of zeros as its loop
    // address.
    AXVoiceAddr addr{.loopFlag = loops, .format = sample.format};
    const uint32_t begin = sample.block->address;
    if (const _TBAdpcmHeader* header = sample.adpcmHeader) {
        addr.currentAddress = begin * 2 + header->start;
        addr.endAddress = begin * 2 + header->end;
        addr.loopAddress = loops ? begin * 2 + header->loop : aramAddrSilence * 2;
    } else {
        const uint32_t unit = sample.format == AX_FORMAT_PCM16 ? 2 : 1;
        addr.currentAddress = begin / unit;
        addr.endAddress = (begin + sample.size - 1) / unit;
        addr.loopAddress = (loops ? begin : aramAddrSilence) / unit;
    }
    return addr;
}

static void SetFrequency(_TBSoundChannel* channel, int frequency) {
    // Zero or less means the sample's own frequency, so the channel must have a sample.
    const uint32_t hertz = frequency > 0 ? frequency : channel->sample->frequency;
    AXSetVoiceSrcRatio(channel->voice, bVoiceRatio(hertz));
    // Enter3D reads the rate from here, so the frequency has to be set before it.
    channel->sound3D.rate = hertz;
}

static void Enter3D(_TBSoundChannel* channel) {
    AXARTInitSound(&channel->sound3D, channel->voice, channel->sound3D.rate);
    AXARTInitArt3D(&channel->articulator);
    AXARTAddArticulator(&channel->sound3D, &channel->articulator);
    AXARTAddSound(&channel->sound3D);
}

int bPlaySample(_TBSoundChannel* channel, const _TBSoundStart& start) {
    const _TBSample& sample = *start.sample;
    if (!bSoundInfo.initialised || !sample.block) return -1;
    const int number = int(channel - bSoundChannel.data());
    AXVoice* voice = AXAcquireVoice(kVoicePriority, bDropVoiceCallback, number);
    // Nothing has been written yet, so the channel is left as it was.
    if (!voice) return -1;
    *channel = {.status = BCHANNEL_PLAYING,
                .sample = start.sample,
                .voice = voice,
                .play = ++s_plays,
                .playFlags = start.flags,
                .reserved = channel->reserved,
                .volume = start.volume,
                .baseVolume = start.volume,
                .pan = start.pan,
                .is3D = start.is3D};

    // The voice is given its addresses, rate and volume before it is set running at the end.
    const AXVoiceAddr addr = Addresses(sample, start.flags & BSAMPLE_LOOP);
    AXSetVoiceAddr(voice, &addr);
    AXSetVoiceSrcType(voice, 1);
    SetFrequency(channel, start.frequency);
    if (sample.adpcmHeader) {
        AXSetVoiceAdpcm(voice, &sample.adpcmHeader->adpcm);
        AXSetVoiceAdpcmLoop(voice, &sample.adpcmHeader->loopState);
    }
    if (channel->is3D)
        Enter3D(channel);
    else
        bAddToMixer(voice, 0, 0);
    bUpdateChannelVolume(channel);
    AXSetVoiceState(voice, AX_STATE_RUN);
    return number;
}

// A sound that ended by itself gives its voice back here; its channel is free from the next look on.
void bUpdateSoundChannelStatus(_TBSoundChannel* channel) {
    // A sound that has ended takes two looks. The first frees the voice but leaves the status as
    // playing; the second finds no voice and marks the channel free. A paused voice is stopped
    // too, which is why the status must be playing for the sound to count as ended. With
    // BSAMPLE_KEEP_CHANNEL the voice is held until somebody stops it.
    if (!channel->voice)
        channel->status = BCHANNEL_FREE;
    else if (channel->status == BCHANNEL_PLAYING && channel->voice->state == AX_STATE_STOP &&
             !(channel->playFlags & BSAMPLE_KEEP_CHANNEL))
        ReleaseVoice(channel);
}

void bUpdateChannelVolume(_TBSoundChannel* channel) {
    if (!channel->voice) return;
    // The direction of a 3D sound comes from its articulator instead.
    if (!channel->is3D) MIXSetPan(channel->voice, bMixerPan(channel->pan));
    MIXSetInput(channel->voice, bMixerLevel(bHeardVolume(channel->volume, bGlobalSampleVolume)));
}

// Many channels at once

static auto PlaysSample(const _TBSample* sample) {
    return [=](const _TBSoundChannel& channel) { return channel.sample == sample; };
}

static auto PlaysGroup(uint16_t group) {
    return [=](const _TBSoundChannel& channel) {
        // The test of the pointer comes first, since a stopped channel has no sample to ask for
        // its group.
        return channel.sample && (group == kEveryGroup || channel.sample->group == group);
    };
}

static void Stop(_TBSoundChannel* channel) {
    ReleaseVoice(channel);
    // The reservation survives a stop.
    channel->status = BCHANNEL_FREE;
    channel->sample = nullptr;
    channel->play = 0;
}

template <class Matches>
static void StopAll(Matches matches) {
    for (_TBSoundChannel& channel : bSoundChannel)
        if (matches(channel)) Stop(&channel);
}

template <class Matches>
static bool IsAnyPlaying(Matches matches) {
    return std::any_of(bSoundChannel.begin(), bSoundChannel.end(), [&](_TBSoundChannel& channel) {
        // Ended sounds are let go first so that they don't count. Paused ones still have a voice
        // and do count.
        bUpdateSoundChannelStatus(&channel);
        return channel.voice && matches(channel);
    });
}

static void Pause(_TBSoundChannel* channel, int pause) {
    // Without this a sound that had already ended would be marked as paused and would hold on to
    // its voice.
    bUpdateSoundChannelStatus(channel);
    if (!channel->voice) return;
    AXSetVoiceState(channel->voice, pause == 1 ? AX_STATE_STOP : AX_STATE_RUN);
    channel->status = pause == 1 ? BCHANNEL_PAUSED : BCHANNEL_PLAYING;
}

template <class Matches>
static void PauseAll(Matches matches, int pause) {
    for (_TBSoundChannel& channel : bSoundChannel)
        if (matches(channel)) Pause(&channel, pause);
}

void bsStopSample(const _TBSample* sample) { StopAll(PlaysSample(sample)); }
void bsStopSampleGroup(uint16_t group) { StopAll(PlaysGroup(group)); }
void bsStopAllChannels() { bsStopSampleGroup(kEveryGroup); }

void bsPauseSample(const _TBSample* sample, int pause) { PauseAll(PlaysSample(sample), pause); }
void bsPauseSampleGroup(uint16_t group, int pause) { PauseAll(PlaysGroup(group), pause); }
void bsPauseAllChannels(int pause) { bsPauseSampleGroup(kEveryGroup, pause); }

// Playing

static uint32_t CombineFlags(uint32_t callFlags, const _TBSample& sample) {
    // A flag in the call flips the sample's own: BSAMPLE_LOOP on a sample that loops makes it play
    // once. The two forcing flags set the outcome whatever the sample says, and looping wins if
    // both are given.
    const uint32_t flags = callFlags ^ sample.flags;
    if (callFlags & BSAMPLE_FORCE_LOOP) return flags | BSAMPLE_LOOP;
    if (callFlags & BSAMPLE_FORCE_ONCE) return flags & ~BSAMPLE_LOOP;
    return flags;
}

// Makes way for the sample. False when it has to stand back.
static bool ProcessPlaybackFlags(const _TBSample* sample, uint32_t flags) {
    // Just one rule applies, the first that is set in this order. The flags are the combined ones,
    // so a sample can bring its own rule.
    if (flags & BSAMPLE_STOP_SAME)
        bsStopSample(sample);
    else if (flags & BSAMPLE_REFUSE_SAME)
        return !IsAnyPlaying(PlaysSample(sample));
    else if (flags & BSAMPLE_STOP_GROUP)
        bsStopSampleGroup(sample->group);
    else if (flags & BSAMPLE_REFUSE_GROUP)
        return !IsAnyPlaying(PlaysGroup(sample->group));
    return true;
}

static _TBSoundChannel* FindFreeChannel() {
    for (_TBSoundChannel& channel : bSoundChannel) {
        // A sound found to have ended here gives up its voice, but its channel is offered only by
        // a later search.
        bUpdateSoundChannelStatus(&channel);
        if (channel.status == BCHANNEL_FREE && !channel.reserved) return &channel;
    }
    return nullptr;
}

_TBSoundChannel* bClaimChannel(_TBSoundChannel* wanted, _TBSoundStart* start) {
    start->volume = std::clamp(start->volume, 0, 255);
    start->flags = CombineFlags(start->flags, *start->sample);
    // The volume is tested first, so a silent call stops nothing.
    if (start->volume == 0 || !ProcessPlaybackFlags(start->sample, start->flags)) return nullptr;
    if (!wanted) return FindFreeChannel();
    // A channel asked for by number is taken even when reserved or busy. Its voice is given back
    // before bPlaySample acquires one.
    Stop(wanted);
    return wanted;
}

static int Play(_TBSoundChannel* wanted, _TBSoundStart start) {
    _TBSoundChannel* channel = bClaimChannel(wanted, &start);
    return channel ? bPlaySample(channel, start) : -1;
}

int bsPlaySample(_TBSample* sample, int volume, int pan, int frequency, uint32_t flags) {
    return Play(nullptr, {sample, volume, pan, frequency, flags});
}

int bsPlaySampleOnChannel(int number, _TBSample* sample, int volume, int pan, int frequency, uint32_t flags) {
    _TBSoundChannel* channel = bFindChannel(number);
    return channel ? Play(channel, {sample, volume, pan, frequency, flags}) : -1;
}

// One channel

_TBSoundChannel* bFindChannel(int channel) {
    return channel >= 0 && channel < noofSampleChannels ? &bSoundChannel[channel] : nullptr;
}

void bsStopChannel(int number) {
    if (_TBSoundChannel* channel = bFindChannel(number)) Stop(channel);
}

void bsPauseChannel(int number, int pause) {
    if (_TBSoundChannel* channel = bFindChannel(number)) Pause(channel, pause);
}

void bsSetChannelVolume(int number, int volume) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return;
    // Both are set, so a positional sound is heard at this volume until its next placing applies
    // the fall-off again.
    channel->volume = channel->baseVolume = std::clamp(volume, 0, 255);
    bUpdateChannelVolume(channel);
}

void bsSetChannelPan(int number, int pan) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return;
    // A tracking sound that is not in 3D has its pan overwritten at the next bsUpdate.
    channel->pan = pan;
    bUpdateChannelVolume(channel);
}

void bsSetChannelFrequency(int number, int frequency) {
    _TBSoundChannel* channel = bFindChannel(number);
    // A stopped channel has no sample whose frequency could be used, hence the test for a voice.
    if (channel && channel->voice) SetFrequency(channel, frequency);
}

void bsSetGlobalSampleVolume(int volume) {
    bGlobalSampleVolume = volume;
    // Sounds already playing change at once, as their own volumes are kept apart from the global
    // one.
    for (_TBSoundChannel& channel : bSoundChannel) bUpdateChannelVolume(&channel);
}

int bsGetGlobalSampleVolume() { return bGlobalSampleVolume; }

int bsGetChannelStatus(int number) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return BCHANNEL_FREE;
    // The first call after a sound has ended still reports it as playing; the next one reports the
    // channel as free.
    bUpdateSoundChannelStatus(channel);
    return channel->status;
}

uint32_t bsGetChannelPlay(int number) {
    const _TBSoundChannel* channel = bFindChannel(number);
    // A caller can compare this with the number it noted at the start, to tell whether the channel
    // has since gone to another sound.
    return channel ? channel->play : 0;
}

int bsGetNoofActiveChannels() {
    int active = 0;
    // Paused sounds count, and so does one that this very look finds to have ended.
    for (int i = 0; i < noofSampleChannels; ++i) active += bsGetChannelStatus(i) != BCHANNEL_FREE;
    return active;
}

void bsReserveChannel(int number, int reserve) {
    // Just keeps FindFreeChannel away; a sound that is already playing there goes on.
    if (_TBSoundChannel* channel = bFindChannel(number)) channel->reserved = reserve != 0;
}
