// Audio streams: music and speech, read from the disc block by block while they play. Two play at once.
//
// Volumes, pans and frequencies are those of samples (sample.h). A stream is heard some frames after the call that
// starts it. Stopping one silences it at once, but waits for its last read and raises other events meanwhile.
#pragma once

#include <string>
#include <vector>

#include "bKernel/resource.h"

struct _TBAudioStream;
struct _TBStreamSlot;

enum EBAudioStreamFlag : uint32_t {
    BAUDIO_LOOP = 0x1,
    BAUDIO_STEREO = 0x2,
    BAUDIO_KIND = 0x4,  // only reported
    BAUDIO_DATA = 0x8,  // its memory stays between plays
    BAUDIO_PAUSED = 0x10,
    BAUDIO_HOLD = 0x20,  // pause it when it is ready to begin
};

enum EBAudioStreamStatus { BAUDIO_STOPPED, BAUDIO_PLAYING, BAUDIO_WAITING, BAUDIO_STARTING };

enum EBSoundStreamCallbackReason { BAUDIO_HAS_STOPPED, BAUDIO_HAS_LOOPED };
using _TBAudioStreamCallback = void (*)(_TBAudioStream* stream, EBSoundStreamCallbackReason reason);

struct _TBAudioStream : _TBResourceInfo {
    uint32_t samples = 0;  // of each channel
    uint32_t frequency = 0;
    uint32_t information = 0, bufferInformation = 0;  // only reported
    uint32_t defaultFlags = 0;
    int32_t subStreams = 0;
    int32_t blocks = 0;
    uint32_t units = 0;      // the length: units of 36 bytes for each channel
    int32_t dataOffset = 0;  // in the package's file
    std::string packageFile = "";
    std::vector<int32_t> markers = {};  // ascending
    const uint8_t* image = nullptr;     // the file, for the ADPCM headers in it

    EBAudioStreamStatus status = BAUDIO_STOPPED;
    bool playedToEnd = false;  // when it stopped last, and wasn't cut off
    uint32_t flags = 0;
    int volume = 0, pan = 0, playFrequency = 0;
    _TBAudioStreamCallback callback = nullptr;
    uint8_t* data = nullptr;        // two blocks
    _TBStreamSlot* slot = nullptr;  // NULL while it is stopped
};

_TBAudioStream* bLoadAudioStreamByCRC(_TBPackageIndex* package, NameCRC name);
void bDeleteAudioStream(_TBAudioStream* stream);

// Flags: BAUDIO_HOLD, and BAUDIO_LOOP to turn over the stream's own. 0 when it can't start; nothing is changed
// then.
int bsPlayAudioStream(_TBAudioStream* stream, uint32_t flags, int volume, int pan, int frequency,
                      _TBAudioStreamCallback callback);
void bsStopAudioStream(_TBAudioStream* stream);
void bStopAllAudioStreams();

// Sub-stream -1 means all. 0 for a stream that is stopped.
int bsSetAudioStreamVolume(_TBAudioStream* stream, int volume, int pan, int subStream);
void bsSetGlobalAudioStreamVolume(int volume);
int bsGetGlobalAudioStreamVolume();
int bsSetAudioStreamFrequency(_TBAudioStream* stream, int frequency);  // 8000 to 48000 Hz

// BAUDIO_PAUSED pauses a stream that plays and lets one that waits go on; BAUDIO_LOOP may change at any time.
int bsSetAudioStreamFlags(_TBAudioStream* stream, uint32_t flags);
int bsClearAudioStreamFlags(_TBAudioStream* stream, uint32_t flags);
int bsGetAudioStreamFlags(const _TBAudioStream* stream, uint32_t mask);

// Outputs may be NULL.
EBAudioStreamStatus bsGetAudioStreamStatus(const _TBAudioStream* stream, int* volume, int* pan, int* frequency);
int bsGetAudioStreamPosition(const _TBAudioStream* stream);               // bytes of one channel played
int bsFindAudioStreamMarker(const _TBAudioStream* stream, int position);  // the last one up to there, or -1
void bsGetAudioStreamInfo(const _TBAudioStream* stream, int* frequency, int* samples, int* information, int* kind,
                          int* markerCount);

// For debugging, in bytes.
struct _TBAudioStreamBufferInfo {
    int blockSize = 0;     // with all sub-streams
    int ringHalfSize = 0;  // of each voice
    int playedBefore = 0;  // of each voice, up to the block that plays
    int nextHalf = 0;      // in main memory
    int ringPosition = 0;
    int information = 0;  // as stored
};
_TBAudioStreamBufferInfo bGetAudioStreamBufferInfo(const _TBAudioStream* stream);

inline int bsSeekAudioStream(_TBAudioStream*, int) { return 0; }  // streams play from their beginning

// Takes the memory for playing ahead of time and keeps it until it is freed here or with the stream.
int bsAllocAudioStreamData(_TBAudioStream* stream);
void bsFreeAudioStreamData(_TBAudioStream* stream);

void bInitAudioStreams();
void bUpdateMusic();  // once a frame
