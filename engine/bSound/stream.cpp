/*
 * Plays ADPCM streams from the disc through two slots, with a voice and a ring in auxiliary RAM
 * for each channel of each substream. A play takes a slot, sets up voices, memory and file, and
 * returns before anything is heard. From then on bUpdateMusic has to be called regularly: it asks
 * the background loader for a block, the loader's event marks it READY, and a later update copies
 * it into the half of the rings that isn't playing. Stream and slot point to each other until
 * CloseSlot parts them.
 */
#include "bSound/stream.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "bKernel/bkgLoader.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "bKernel/reset.h"
#include "bKernel/timer.h"
#include "bSound/aram.h"
#include "bSound/sound.h"
#include "bSound/voice.h"
#include "console/mix.h"

// Each slot has a load event and a loader channel of its own, so another slot needs a name in
// kLoadEvents and a further channel after BKGCHANNEL_AUDIO1.
constexpr int kSlots = 2;
constexpr const char* kLoadEvents[] = {"_AudioBkgLoad1", "_AudioBkgLoad2"};
static_assert(std::size(kLoadEvents) == kSlots);

constexpr int kVoicePriority = 16;  // above all samples
constexpr int kMostSubStreams = 4, kMostVoices = kMostSubStreams * 2;
constexpr int kLowestFrequency = 8000, kHighestFrequency = 48000;

constexpr uint32_t kUnitBytes = 36;
constexpr uint32_t kLoopBytes = 32;  // at the start of a ring, played only the first time round
constexpr size_t kHeaderOffset = 0xC0;

constexpr int kSilence = -1;  // the number of the block that follows the last one

// The state of the slot's next block. It goes round in this order, except that silence needs no
// reading and passes from WANTED straight to READY.
enum class BlockState { WANTED, READING, READY };

struct _TBStreamVoice {
    AXVoice* voice = nullptr;
    _TARAMBlock* ring = nullptr;  // two halves, a block's data for this voice in each
};

struct _TBStreamSlot {
    _TBAudioStream* stream = nullptr;
    std::array<_TBStreamVoice, kMostVoices> voices;
    _TBFileHandleType* file = nullptr;
    int block = 0;  // the next one to go into the rings, by way of main memory
    // Picks the half in main memory as well as in the rings. It changes only in UploadToARAM, so
    // it stays put while a read is under way.
    int half = 0;   // of both
    BlockState state = BlockState::WANTED;
    std::array<int, 2> ringBlocks = {};  // what plays from the rings' halves
    // failed is set by the load event and makes the next update stop the stream. stopping is set
    // while bsStopAudioStream waits for the loader, and keeps updates and further stops away from
    // the slot.
    bool failed = false, stopping = false;
};

static std::array<_TBStreamSlot, kSlots> bActiveAudioStream;
static int bGlobalStreamVolume = 255;

// Works from the address, so it needs the slot in the array itself, never a copy.
static int NumberOf(const _TBStreamSlot& slot) { return int(&slot - bActiveAudioStream.data()); }
static EBBkgChannel LoaderChannel(const _TBStreamSlot& slot) {
    return EBBkgChannel(BKGCHANNEL_AUDIO1 + NumberOf(slot));
}

// The layout of a block: the data of each voice, one after the other.

static int ChannelCount(const _TBAudioStream& stream) { return stream.defaultFlags & BAUDIO_STEREO ? 2 : 1; }
static int VoiceCount(const _TBAudioStream& stream) { return stream.subStreams * ChannelCount(stream); }
// A single substream gets 0x20000 bytes a block, or 0x10000 for each channel in stereo. With more
// substreams each has 0x10000, so three of them make a block of 0x30000 whether mono or stereo.
static uint32_t VoiceBytes(const _TBAudioStream& stream) {
    return (stream.subStreams == 1 ? 0x20000 : 0x10000) / ChannelCount(stream);
}
static uint32_t BlockBytes(const _TBAudioStream& stream) { return VoiceBytes(stream) * VoiceCount(stream); }
// Rounds down: 0x10000 bytes hold 1820 whole units, with 16 bytes left over.
static uint32_t UnitsInBlock(const _TBAudioStream& stream) { return VoiceBytes(stream) / kUnitBytes; }

// What a voice has to play in a block. The last one may be shorter.
static uint32_t PlayedBytes(const _TBAudioStream& stream, int block) {
    // The block must be one of the stream's, since the subtraction is unsigned. With 8000 units
    // and 3640 to a block, blocks 0 and 1 are full, and block 2 has 720 units left, which is 25920
    // bytes.
    const uint32_t units = stream.units - block * UnitsInBlock(stream);
    return units >= UnitsInBlock(stream) ? VoiceBytes(stream) : units * kUnitBytes;
}

static uint8_t* MainMemory(const _TBStreamSlot& slot, int voice) {
    const _TBAudioStream& stream = *slot.stream;
    return stream.data + slot.half * BlockBytes(stream) + voice * VoiceBytes(stream);
}

// Loading

static bool ReadStream(Reader in, const _TBPackageIndex& package, _TBAudioStream* stream) {
    in.Seek(0x20);
    stream->samples = in.U32();
    stream->frequency = in.U32();
    stream->information = in.U32();
    // BAUDIO_DATA is a mark of the running game, set by bsAllocAudioStreamData, so it isn't taken
    // from the file.
    stream->defaultFlags = in.U32() & ~BAUDIO_DATA;
    in.Seek(0x38);
    // Widened before the multiplication, so that a large offset can't wrap round and slip past the
    // check against the file's length.
    const int64_t dataOffset = int64_t(in.U32()) * package.granularity;
    in.Seek(0x50);
    stream->subStreams = in.I32();
    in.Seek(0x58);
    stream->blocks = in.I32();
    in.Seek(0x80);
    stream->bufferInformation = in.U32();
    in.Seek(0x9C);
    const int32_t markerCount = in.I32();
    const uint32_t markerOffset = in.U32();
    in.Seek(0xB8);
    stream->units = in.U32();
    // Zero units must be turned away here, because units - 1 below would wrap round.
    if (in.Failed() || stream->frequency == 0 || stream->units == 0) return false;
    if (stream->subStreams < 1 || stream->subStreams > kMostSubStreams) return false;
    in.Seek(kHeaderOffset);
    // Two headers are stored for each substream, even in mono, where SetUpVoice uses only the
    // first of each pair.
    if (!in.Fits(stream->subStreams, 2 * kAdpcmHeaderBytes)) return false;

    // Rounded up: 8000 units at 3640 to a block fill 3 blocks. The smaller of this and the file's
    // own count is used, so no block is without units.
    const uint32_t filledBlocks = (stream->units - 1) / UnitsInBlock(*stream) + 1;
    if (stream->blocks < 1) return false;
    stream->blocks = int32_t(std::min<uint32_t>(stream->blocks, filledBlocks));
    const int64_t lastVoice = VoiceCount(*stream) - 1;
    // The end of what the last voice plays in the last block. The file may end there, short of a
    // whole block, and GetNextBlock cuts its read to match.
    const int64_t dataEnd = dataOffset + int64_t(stream->blocks - 1) * BlockBytes(*stream) +
                            lastVoice * VoiceBytes(*stream) + PlayedBytes(*stream, stream->blocks - 1);
    if (dataEnd > package.fileBytes) return false;
    stream->dataOffset = int32_t(dataOffset);

    if (!markerOffset) return true;
    in.Seek(markerOffset);
    if (!in.Fits(markerCount, 4)) return false;
    for (int i = 0; i < markerCount; ++i) stream->markers.push_back(in.I32());
    return true;
}

_TBAudioStream* bLoadAudioStreamByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* image = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!image) return nullptr;
    auto* stream = bkHeapNew<_TBAudioStream>(BHEAP_SOUND);
    if (stream && ReadStream(Reader(image, length), *package, stream)) {
        stream->packageFile = bHomeDirectory + bPackageFileName(package->path);
        // The image stays loaded as long as the stream does, because SetUpVoice reads the ADPCM
        // headers from it at every play.
        stream->image = image;
        return stream;
    }
    if (stream) bkPrintf("bLoadAudioStreamByCRC: *** Audio stream 0x%08x is damaged ***\n", uint32_t(name));
    bkHeapDelete(stream);
    bkFreeFile(package->packageId, image);
    return nullptr;
}

void bDeleteAudioStream(_TBAudioStream* stream) {
    // Comes first, as the stop waits until the loader no longer writes into the data that is freed
    // next.
    bsStopAudioStream(stream);
    bkHeapFree(stream->data, "stream->data");
    bkFreeFile(stream->packageId, stream->image);
    bkHeapDelete(stream);
}

static bool AllocateData(_TBAudioStream* stream) {
    // Room for two blocks, one for each value of slot.half. Memory that is there already is used
    // again.
    if (!stream->data) stream->data = static_cast<uint8_t*>(bkHeapCalloc(2 * BlockBytes(*stream), 0, BHEAP_SOUND));
    return stream->data;
}

static void FreeData(_TBAudioStream* stream) {
    // Kept while a slot uses it or bsAllocAudioStreamData has claimed it. When the claim is given
    // up during play, CloseSlot frees the memory at the end.
    if (stream->slot || stream->flags & BAUDIO_DATA) return;
    bkHeapFree(stream->data, "stream->data");
    stream->data = nullptr;
}

int bsAllocAudioStreamData(_TBAudioStream* stream) {
    if (!AllocateData(stream)) return 0;
    stream->flags |= BAUDIO_DATA;
    return 1;
}

void bsFreeAudioStreamData(_TBAudioStream* stream) {
    stream->flags &= ~BAUDIO_DATA;
    FreeData(stream);
}

// Voices

static void bDropStreamCallback(AXVoice* voice) {
    // AX has taken the voice away, so the pointer must not be used again. The context is slot * 8
    // + voice: 13 means voice 5 of slot 1. Losing voice 0 ends the stream at the next update,
    // while the loss of another only silences that one.
    bActiveAudioStream[voice->userContext / kMostVoices].voices[voice->userContext % kMostVoices].voice = nullptr;
}

template <class Action>
static void ForEachVoice(_TBStreamSlot& slot, Action action) {
    // Passes over voices that AX has taken back or that were never acquired, so an action always
    // gets a real one.
    for (int i = 0; i < VoiceCount(*slot.stream); ++i)
        if (slot.voices[i].voice) action(i, slot.voices[i].voice);
}

static void SetVoiceStates(_TBStreamSlot& slot, AXState state) {
    ForEachVoice(slot, [=](int, AXVoice* voice) { AXSetVoiceState(voice, state); });
}

static void Run(_TBStreamSlot& slot) {
    SetVoiceStates(slot, AX_STATE_RUN);
    slot.stream->status = BAUDIO_PLAYING;
    slot.stream->flags &= ~BAUDIO_PAUSED;
}

static void Pause(_TBStreamSlot& slot) {
    SetVoiceStates(slot, AX_STATE_STOP);
    // BAUDIO_WAITING stands for a pause as well as for a held start. Either way
    // bsClearAudioStreamFlags with BAUDIO_PAUSED sets the stream going.
    slot.stream->status = BAUDIO_WAITING;
    slot.stream->flags |= BAUDIO_PAUSED;
}

// Stereo turns by weakening the far side.
static void UpdateLevel(const _TBAudioStream& stream, int voiceNumber, AXVoice* voice) {
    constexpr int kFull = 64;
    constexpr int kHalf = 42;  // -6 dB: both channels come out of each speaker
    const int volume = bHeardVolume(stream.volume, bGlobalStreamVolume);
    const int pan = bMixerPan(stream.pan);
    if (ChannelCount(stream) == 1) {
        MIXSetPan(voice, pan);
        MIXSetInput(voice, bMixerLevel(volume));
        return;
    }
    const bool mono = bSoundInfo.mode == BSOUND_MONO;
    const bool isLeft = voiceNumber % 2 == 0;
    // At mixer pan 96 the left voice gets min(31, 64) and the right one min(96, 64), so a volume
    // of 255 becomes 123 on the left and stays 255 on the right.
    const int factor = mono ? kHalf : std::min(isLeft ? 127 - pan : pan, kFull);
    MIXSetPan(voice, mono ? 64 : isLeft ? 0 : 127);
    MIXSetInput(voice, bMixerLevel(volume * factor / kFull));
}

constexpr int kAllSubStreams = -1;

static void UpdateLevels(_TBStreamSlot& slot, int subStream) {
    const _TBAudioStream& stream = *slot.stream;
    ForEachVoice(slot, [&](int i, AXVoice* voice) {
        // In stereo, voices 2 and 3 both give 1 here and belong to substream 1.
        if (subStream == kAllSubStreams || i / ChannelCount(stream) == subStream) UpdateLevel(stream, i, voice);
    });
}

static void SetUpVoice(const _TBAudioStream& stream, int number, const _TBStreamVoice& target) {
    const int channels = ChannelCount(stream);
    // Headers lie in pairs: in mono, voice 3 takes header 6, and in stereo voice 3 is the right
    // side of substream 1 and takes header 3.
    const int header = number / channels * 2 + number % channels;
    Reader in(stream.image + kHeaderOffset + header * kAdpcmHeaderBytes, kAdpcmHeaderBytes);
    const _TBAdpcmHeader adpcm = bReadAdpcmHeader(in);
    const uint32_t begin = target.ring->address;
    // AX counts ADPCM addresses in nibbles, hence the doubling. A ring at 0x100000 with halves of
    // 0x10000 bytes starts at 0x200000, ends at 0x23FFFE and loops to 0x200040. The loop never
    // ends by itself: the stream is stopped from ContinuePlaying.
    const AXVoiceAddr addr{.loopFlag = 1,
                           .format = AX_FORMAT_ADPCM,
                           .loopAddress = (begin + kLoopBytes) * 2,
                           .endAddress = (begin + 2 * VoiceBytes(stream) - 1) * 2,
                           .currentAddress = begin * 2};
    AXSetVoiceAddr(target.voice, &addr);
    AXSetVoiceSrcType(target.voice, 1);
    AXSetVoiceAdpcm(target.voice, &adpcm.adpcm);
    AXSetVoiceAdpcmLoop(target.voice, &adpcm.loopState);
    bAddToMixer(target.voice, 0, 0);
    UpdateLevel(stream, number, target.voice);
}

static bool CreateSoundBuffers(_TBStreamSlot& slot) {
    const _TBAudioStream& stream = *slot.stream;
    for (int i = 0; i < VoiceCount(stream); ++i) {
        _TBStreamVoice& target = slot.voices[i];
        target.ring = bARAMHeapAlloc(2 * VoiceBytes(stream), 0);
        // No voice is asked for without a ring. After a failure, what was made so far stays in the
        // slot for CloseSlot to release.
        if (target.ring)
            target.voice = AXAcquireVoice(kVoicePriority, bDropStreamCallback, NumberOf(slot) * kMostVoices + i);
        if (!target.voice) {
            bkPrintf("bAudioStreamCreateSoundBuffer: Could not create sound buffer %d\n", i / ChannelCount(stream));
            return false;
        }
        SetUpVoice(stream, i, target);
    }
    return true;
}

static void DeleteSoundBuffers(_TBStreamSlot& slot) {
    // Goes through all entries, not just VoiceCount, so it also clears up after a start that broke
    // off. The voice goes before its ring, which it might still be reading.
    for (_TBStreamVoice& target : slot.voices) {
        if (target.voice) {
            MIXReleaseChannel(target.voice);
            AXFreeVoice(target.voice);
        }
        bARAMHeapFree(target.ring);
        target = {};
    }
}

// Start and stop

static bool OpenSlot(_TBStreamSlot& slot) {
    _TBAudioStream* stream = slot.stream;
    if (!CreateSoundBuffers(slot)) return false;
    if (!AllocateData(stream)) {
        bkPrintf("bPlayAudioStream: out of memory\n");
        return false;
    }
    const char* path = stream->packageFile.c_str();
    if (bkOpenFileReadOnly(path, &slot.file)) return true;
    bkPrintf("bPlayAudioStream: could not open file '%s' for background loading\n", path);
    return false;
}

static void CloseFile(_TBStreamSlot& slot) {
    if (!slot.file) return;
    bkPrintf("Closing background load file handle\n");
    bkCloseFile(slot.file);
    bkPrintf("NULLing background load file handle\n");
    slot.file = nullptr;
    bkPrintf("Closed background load file handle\n");
}

static void CloseSlot(_TBStreamSlot& slot) {
    // Kept in a local, because clearing the slot wipes its pointer to the stream. The loader must
    // have finished with this slot by now, since file and data are released here.
    _TBAudioStream* stream = slot.stream;
    DeleteSoundBuffers(slot);
    CloseFile(slot);
    slot = {};
    // Has to come before FreeData, which keeps the memory as long as the stream has a slot.
    stream->slot = nullptr;
    stream->status = BAUDIO_STOPPED;
    stream->flags &= ~BAUDIO_PAUSED;
    FreeData(stream);
}

int bsPlayAudioStream(_TBAudioStream* stream, uint32_t flags, int volume, int pan, int frequency,
                      _TBAudioStreamCallback callback) {
    bsStopAudioStream(stream);
    if (stream->slot) return 0;  // a caller of ours is stopping it
    const auto slot = std::find_if(bActiveAudioStream.begin(), bActiveAudioStream.end(),
                                   [](const _TBStreamSlot& candidate) { return !candidate.stream; });
    if (slot == bActiveAudioStream.end()) {
        bkPrintf("bPlayAudioStreamADPC: The maximum number of streams are already playing\n");
        return 0;
    }
    slot->stream = stream;
    stream->slot = slot;
    stream->status = BAUDIO_STARTING;
    stream->playedToEnd = false;
    // BAUDIO_LOOP in the call turns the stream's default over: one that loops by itself plays
    // once. A claim on the data memory outlives the new play.
    stream->flags =
        (stream->flags & BAUDIO_DATA) | (stream->defaultFlags ^ (flags & BAUDIO_LOOP)) | (flags & BAUDIO_HOLD);
    // Set before OpenSlot, because the voices take their first levels from these.
    stream->volume = volume;
    stream->pan = pan;
    stream->callback = callback;
    if (!OpenSlot(*slot)) {
        CloseSlot(*slot);
        return 0;
    }
    // Only now are there voices to take the ratio.
    bsSetAudioStreamFrequency(stream, frequency);
    return 1;
}

void bsStopAudioStream(_TBAudioStream* stream) {
    _TBStreamSlot* slot = stream->slot;
    if (!slot || slot->stopping) return;
    // bkUpdate below may run callbacks that come back here or to bUpdateMusic, and both leave a
    // stopping slot alone.
    slot->stopping = true;
    SetVoiceStates(*slot, AX_STATE_STOP);
    // A read under way still writes into stream->data and uses the open file, so neither may be
    // released until the queue is empty.
    while (!bIsBkgChannelQueueEmpty(LoaderChannel(*slot))) {
        bkUpdate(BUPDATE_FILES);
        bResetCheck(BRESET_CHECK);
        bkSleep(0, 1);
    }
    CloseSlot(*slot);
    // Called last, when the slot is free again, so the callback may start the stream anew.
    if (stream->callback) stream->callback(stream, BAUDIO_HAS_STOPPED);
}

void bStopAllAudioStreams() {
    for (_TBStreamSlot& slot : bActiveAudioStream)
        if (slot.stream) bsStopAudioStream(slot.stream);
}

// The way of a block: from the disc to main memory, and into the half of the rings that isn't heard.

static void BlockLoadedCallback(const char*, const char*, const _TBEventData* data, void* context) {
    auto& slot = *static_cast<_TBStreamSlot*>(context);
    _TBAudioStream* stream = slot.stream;
    if (const int error = data->words[0]) {
        bkPrintf(
            "BlockLoadedCallback: Load failed with error %d: Pausing audio stream and flagging for termination\n",
            error);
        // Only silences and marks the stream. The state stays READING, so no further block is
        // asked for before the next update stops it.
        Pause(slot);
        slot.failed = true;
        return;
    }
    // Clears what lies behind each voice's data, which would otherwise be left from an earlier
    // block. With 25920 of 0x20000 bytes played, 105152 are zeroed.
    const uint32_t played = PlayedBytes(*stream, slot.block);
    for (int i = 0; i < VoiceCount(*stream); ++i)
        std::memset(MainMemory(slot, i) + played, 0, VoiceBytes(*stream) - played);
    slot.state = BlockState::READY;
}

static void GetNextBlock(_TBStreamSlot& slot) {
    const _TBAudioStream& stream = *slot.stream;
    const int32_t size = int32_t(BlockBytes(stream));
    if (slot.block == kSilence) {
        std::memset(MainMemory(slot, 0), 0, size);
        slot.state = BlockState::READY;
        return;
    }
    // Blocks lie one after the other: with blocks of 0x20000 bytes, block 2 begins 0x40000 after
    // the data's start. When the queue doesn't take the request, the state stays WANTED and the
    // next update tries again.
    const int32_t offset = stream.dataOffset + slot.block * size;
    if (bQueueBackgroundLoad({.channel = LoaderChannel(slot),
                              .buffer = MainMemory(slot, 0),
                              .handle = slot.file,
                              .path = "__AudioStream",
                              .offset = offset,
                              .size = std::min(size, bFileLength(slot.file) - offset),
                              .event = kLoadEvents[NumberOf(slot)],
                              .fileName = "__AudioStream"}))
        slot.state = BlockState::READING;
}

static void UploadToARAM(_TBStreamSlot& slot) {
    const _TBAudioStream& stream = *slot.stream;
    const uint32_t size = VoiceBytes(stream);
    for (int i = 0; i < VoiceCount(stream); ++i)
        bkARAMUpload(MainMemory(slot, i), slot.voices[i].ring, nullptr, slot.half * size, size, nullptr, 0);
    // Noted before half and block move on, as ContinuePlaying and the position are worked out from
    // it.
    slot.ringBlocks[slot.half] = slot.block;
    // This also sends the next read to the other half of main memory, away from the data just
    // handed over.
    slot.half ^= 1;
    slot.state = BlockState::WANTED;
    // With 3 blocks the order is 0, 1, 2 and then 0 again or silence. BAUDIO_LOOP is looked at
    // only here, so a change counts if it comes before the last block is uploaded. Once silence
    // has been reached, it stays.
    if (slot.block != kSilence && ++slot.block == stream.blocks)
        slot.block = stream.flags & BAUDIO_LOOP ? 0 : kSilence;
}

// The first voice is the clock of all.
static uint32_t RingPosition(const _TBStreamSlot& slot) {
    // Nibbles back to bytes, counted from the ring's start. Voice 0 must still be there, which
    // callers check first.
    return slot.voices[0].voice->addr.currentAddress / 2 - slot.voices[0].ring->address;
}

static void ContinueStart(_TBStreamSlot& slot) {
    UploadToARAM(slot);
    // Half 0 has been filled when this is 1. Back at 0, both are, and the voices can run without
    // catching up with the loader at once.
    if (slot.half != 0) return;
    if (slot.stream->flags & BAUDIO_HOLD)
        Pause(slot);
    else
        Run(slot);
}

static void ContinuePlaying(_TBStreamSlot& slot) {
    _TBAudioStream* stream = slot.stream;
    const int heard = int(RingPosition(slot) / VoiceBytes(*stream));
    // The half to be filled next is still being heard. After the start that is half 0: block 2 has
    // to wait until the voice crosses into half 1, and block 3 until it is back in half 0.
    if (heard == slot.half) return;
    // The last block has been heard to its end once the silence behind it begins. The stop clears
    // the slot, so nothing may follow it here.
    if (slot.ringBlocks[heard] == kSilence) {
        stream->playedToEnd = true;
        bsStopAudioStream(stream);
        return;
    }
    UploadToARAM(slot);
    // The first pass through block 0 isn't reported, because half 0 is then the next to be filled
    // and the test above returns. The callback comes last, as it may stop the stream and clear the
    // slot.
    if (slot.ringBlocks[heard] == 0 && stream->callback) stream->callback(stream, BAUDIO_HAS_LOOPED);
}

static void bNotifyADPCM(_TBStreamSlot& slot) {
    if (slot.failed || !slot.voices[0].voice) {
        bsStopAudioStream(slot.stream);
        return;
    }
    // Runs during a pause too, so one block is read ahead, but it is uploaded only when the stream
    // plays again.
    if (slot.state == BlockState::WANTED) GetNextBlock(slot);
    if (slot.state != BlockState::READY) return;
    if (slot.stream->status == BAUDIO_STARTING)
        ContinueStart(slot);
    else if (slot.stream->status == BAUDIO_PLAYING)
        ContinuePlaying(slot);
}

void bUpdateMusic() {
    // A slot that is stopping must not queue another read, or the wait for an empty queue would go
    // on.
    for (_TBStreamSlot& slot : bActiveAudioStream)
        if (slot.stream && !slot.stopping) bNotifyADPCM(slot);
}

void bInitAudioStreams() {
    for (_TBStreamSlot& slot : bActiveAudioStream) {
        // Only clears, without releasing anything, so no stream may be playing. The events keep
        // the slot's address, which stays good because the array is static.
        slot = {};
        const char* event = kLoadEvents[NumberOf(slot)];
        bkCreateEvent(event);
        bkTrapEventCallback(event, BlockLoadedCallback, &slot);
    }
}

// Control

int bsSetAudioStreamVolume(_TBAudioStream* stream, int volume, int pan, int subStream) {
    stream->volume = volume;
    stream->pan = pan;
    // The values are stored even without a slot, but the next play writes its own over them.
    if (!stream->slot) return 0;
    UpdateLevels(*stream->slot, subStream);
    return 1;
}

void bsSetGlobalAudioStreamVolume(int volume) {
    bGlobalStreamVolume = volume;
    for (_TBStreamSlot& slot : bActiveAudioStream)
        if (slot.stream) UpdateLevels(slot, kAllSubStreams);
}

int bsGetGlobalAudioStreamVolume() { return bGlobalStreamVolume; }

int bsSetAudioStreamFrequency(_TBAudioStream* stream, int frequency) {
    // 0 takes the stream's own frequency as it is. Others are held within the limits: 4000 becomes
    // 8000, and 60000 becomes 48000.
    stream->playFrequency =
        frequency ? std::clamp(frequency, kLowestFrequency, kHighestFrequency) : int(stream->frequency);
    if (stream->slot)
        ForEachVoice(*stream->slot,
                     [=](int, AXVoice* voice) { AXSetVoiceSrcRatio(voice, bVoiceRatio(stream->playFrequency)); });
    return 1;
}

int bsSetAudioStreamFlags(_TBAudioStream* stream, uint32_t flags) {
    // A pause takes effect only while the stream plays. During the start it is ignored, and
    // BAUDIO_HOLD in the play call serves instead. Of the other flags, only BAUDIO_LOOP can be
    // changed.
    if (flags & BAUDIO_PAUSED && stream->status == BAUDIO_PLAYING) Pause(*stream->slot);
    stream->flags |= flags & BAUDIO_LOOP;
    return 1;
}

int bsClearAudioStreamFlags(_TBAudioStream* stream, uint32_t flags) {
    if (flags & BAUDIO_PAUSED && stream->status == BAUDIO_WAITING) Run(*stream->slot);
    stream->flags &= ~(flags & BAUDIO_LOOP);
    return 1;
}

int bsGetAudioStreamFlags(const _TBAudioStream* stream, uint32_t mask) { return (stream->flags & mask) != 0; }

EBAudioStreamStatus bsGetAudioStreamStatus(const _TBAudioStream* stream, int* volume, int* pan, int* frequency) {
    if (volume) *volume = stream->volume;
    if (pan) *pan = stream->pan;
    if (frequency) *frequency = stream->playFrequency;
    return stream->status;
}

int bsGetAudioStreamPosition(const _TBAudioStream* stream) {
    if (!stream || !stream->slot || !stream->slot->voices[0].voice) return 0;
    const uint32_t position = RingPosition(*stream->slot), half = VoiceBytes(*stream);
    // In bytes of one voice's data. At 0x12000 in a ring with halves of 0x10000, and block 5 in
    // half 1, the result is 0x52000. Silence counts as the block after the last.
    const int block = stream->slot->ringBlocks[position / half];
    return int((block == kSilence ? stream->blocks : block) * half + position % half);
}

_TBAudioStreamBufferInfo bGetAudioStreamBufferInfo(const _TBAudioStream* stream) {
    const int half = int(VoiceBytes(*stream));
    _TBAudioStreamBufferInfo info{.blockSize = int(BlockBytes(*stream)),
                                  .ringHalfSize = half,
                                  .playedBefore = bsGetAudioStreamPosition(stream) / half * half,
                                  .information = int(stream->bufferInformation)};
    if (const _TBStreamSlot* slot = stream->slot) {
        info.nextHalf = slot->half * info.blockSize;
        if (slot->voices[0].voice) info.ringPosition = int(RingPosition(*slot));
    }
    return info;
}

int bsFindAudioStreamMarker(const _TBAudioStream* stream, int position) {
    const auto& markers = stream->markers;
    // The last marker at or before the position, or -1 ahead of the first. With markers at 100,
    // 200 and 300, position 250 gives 1 and 50 gives -1. They must be in ascending order, as
    // loading doesn't sort them.
    return int(std::upper_bound(markers.begin(), markers.end(), position) - markers.begin()) - 1;
}

void bsGetAudioStreamInfo(const _TBAudioStream* stream, int* frequency, int* samples, int* information, int* kind,
                          int* markerCount) {
    if (frequency) *frequency = int(stream->frequency);
    if (samples) *samples = int(stream->samples);
    if (information) *information = int(stream->information);
    if (kind) *kind = stream->defaultFlags & BAUDIO_KIND ? 4000 : 1000;
    if (markerCount) *markerCount = int(stream->markers.size());
}
