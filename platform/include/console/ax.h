// Voices: each plays data in auxiliary RAM, resampled, through a mixer channel (mix.h).
// State, current address and loop address may be read at any time; they advance by at most one audio frame a step.
// No call here, in mix.h or in ai.h is a service point (os.h), so voices started one after another start together.
#pragma once
#include <cstdint>

constexpr int AX_MAX_VOICES = 64;
constexpr int AX_FRAME_SAMPLES = 240;  // 5 ms at 48 kHz
constexpr int AX_SAMPLE_RATE = 48000;

enum AXFormat : uint16_t { AX_FORMAT_ADPCM = 0x00, AX_FORMAT_PCM16 = 0x0A, AX_FORMAT_PCM8 = 0x19 };
enum AXState : uint16_t { AX_STATE_STOP = 0, AX_STATE_RUN = 1 };

// Addresses count nibbles for ADPCM, 16-bit words for PCM16, bytes for PCM8. The end address is the last unit
// played.
struct AXVoiceAddr {
    uint16_t loopFlag = 0;
    uint16_t format = AX_FORMAT_ADPCM;
    uint32_t loopAddress = 0, endAddress = 0, currentAddress = 0;
};

struct AXVoiceSrc {
    uint32_t ratio = 0;  // 16.16: source samples for each output sample
};

struct AXVoiceAdpcm {
    int16_t coefficients[8][2] = {};
    uint16_t gain = 0;
    uint16_t predictorScale = 0;
    int16_t history[2] = {};
};

struct AXVoiceAdpcmLoop {
    uint16_t predictorScale = 0;
    int16_t history[2] = {};
};

struct AXVoice {
    uint16_t state = AX_STATE_STOP;
    AXVoiceAddr addr;
    uintptr_t userContext = 0;
    int index = 0;
};

using AXVoiceCallback = void (*)(AXVoice* voice);
using AXFrameCallback = void (*)();

void AXInit();
void AXQuit();
// Called at interrupt level once per audio frame, before the frame is mixed. Returns the callback that was set.
AXFrameCallback AXRegisterCallback(AXFrameCallback callback);
void AXSetMode(uint32_t mode);

// Takes a free voice, or the one of lowest priority below this one: its drop callback tells its owner. NULL if
// none.
AXVoice* AXAcquireVoice(uint32_t priority, AXVoiceCallback dropCallback, uintptr_t userContext);
void AXFreeVoice(AXVoice* voice);

void AXSetVoiceAddr(AXVoice* voice, const AXVoiceAddr* addr);
void AXSetVoiceSrcType(AXVoice* voice, uint32_t type);
void AXSetVoiceSrc(AXVoice* voice, const AXVoiceSrc* src);
void AXSetVoiceSrcRatio(AXVoice* voice, float ratio);  // Hz / 48000
void AXSetVoiceAdpcm(AXVoice* voice, const AXVoiceAdpcm* adpcm);
void AXSetVoiceAdpcmLoop(AXVoice* voice, const AXVoiceAdpcmLoop* loop);
void AXSetVoiceState(AXVoice* voice, uint16_t state);
