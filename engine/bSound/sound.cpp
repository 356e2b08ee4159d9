/*
 * Brings the sound heap, the console's audio libraries and the streams up in a fixed order, and
 * takes them down again once streams and channels have been stopped. In between, AX calls back for
 * each audio frame, which moves the 3D sounds on and then the mixer. The output mode is kept in
 * bSoundInfo, and a change of it is carried to the console, the mixer and whatever plays already.
 */
#include "bSound/sound.h"

#include "bSound/aram.h"
#include "bSound/channel.h"
#include "bSound/stream.h"
#include "console/ai.h"
#include "console/mix.h"
#include "console/os.h"

_TBSoundInfo bSoundInfo;

constexpr float kDopplerScale = soundRange * 0.5f / 5;
constexpr float kDistanceScale = soundRange / 5;

// In this order a new 3D sound begins in its place.
static void bAXCallback() {
    AXARTServiceSounds();
    MIXUpdateSettings();
}

int bInitSound() {
    bSoundInfo = {.initialised = 1, .use3D = 1};
    bSoundChannel = {};
    bARAMInitHeap();
    AIInit(nullptr);
    AXInit();
    MIXInit();
    AXARTInit();
    AISetDSPSampleRate(AI_SAMPLERATE_48KHZ);
    AXARTSet3DDopplerScale(kDopplerScale);
    AXARTSet3DDistanceScale(kDistanceScale);
    AXRegisterCallback(bAXCallback);
    bsSetSoundMode(OSGetSoundMode() == OS_SOUND_MODE_MONO ? BSOUND_MONO : BSOUND_STEREO);
    bInitAudioStreams();
    return 1;
}

void bShutdownSound() {
    bStopAllAudioStreams();
    bsStopAllChannels();
    bARAMShutdownHeap();
    AXARTQuit();
    MIXQuit();
    AXQuit();
    bSoundInfo = {};
}

int bsSetSoundMode(int mode) {
    if (mode < 0 || mode >= BSOUND_MODES) return 0;
    const bool mono = mode == BSOUND_MONO;
    // Stored before the volumes are set again below, because UpdateLevel in stream.cpp reads the
    // mode from here.
    bSoundInfo.mode = mode;
    OSSetSoundMode(mono ? OS_SOUND_MODE_MONO : OS_SOUND_MODE_STEREO);
    MIXSetSoundMode(mono ? MIX_SOUND_MODE_MONO : MIX_SOUND_MODE_STEREO);
    if (!mono) AXSetMode(mode == BSOUND_SURROUND);
    bsSetGlobalSampleVolume(bsGetGlobalSampleVolume());  // levels and pans depend on the mode
    bsSetGlobalAudioStreamVolume(bsGetGlobalAudioStreamVolume());
    return 1;
}

int bsGetSoundMode() { return bSoundInfo.mode; }
