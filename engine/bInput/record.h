// Records the input channels marked BCHANNEL_RECORD, frame by frame, and plays them back.
// A recording is one heap block that its caller owns and frees. It may move while it grows.
// Play a frame after that frame's biReadDevices, whose values it replaces.
#pragma once

#include <cstdint>

struct _TBInputRecording;

_TBInputRecording* biStartRecording(int callerBytesPerFrame);
_TBInputRecording* biRecordInputs(_TBInputRecording* recording, const void* callerBytes);
int biStopRecording(const _TBInputRecording* recording);  // the bytes to store

void biStartPlayback(_TBInputRecording* recording);
int biPlaybackInputs(_TBInputRecording* recording, void* callerBytes);  // 1 when every frame has been played

void bFixupPlayBackData(_TBInputRecording* recording);  // turns an image of the other byte order into this one's
int32_t bEndianSwapInt(int32_t value);
int16_t bEndianSwapShort(int16_t value);
