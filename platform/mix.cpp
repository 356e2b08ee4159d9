/*
 * Turns the input level, fader and pan of each voice into a left and a right level. The setters
 * only store a value and mark the channel as changed; MIXUpdateSettings later works out the levels
 * of marked channels and passes them on. A channel is found by its voice's index, and one without
 * a voice is passed over.
 */
#include "console/mix.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "audio.h"

struct MixerChannel {
    AXVoice* voice = nullptr;
    int input = MIX_LEVEL_OFF, fader = 0, pan = 64;
    bool changed = false;
};

static std::array<MixerChannel, AX_MAX_VOICES> g_channels;
static uint32_t g_soundMode = MIX_SOUND_MODE_STEREO;

// Levels count tenths of a decibel: -60 gives 10^-0.3, about 0.5. MIX_LEVEL_OFF is cut to 0, which
// the power would never reach.
static float Amplitude(int level) { return level <= MIX_LEVEL_OFF ? 0 : std::pow(10.0f, level / 200.0f); }

// The nearer side stays at full level, so a centred voice is as loud as its data.
static StereoLevel Level(const MixerChannel& channel) {
    float amplitude = Amplitude(std::min(channel.input, 0) + channel.fader);
    if (g_soundMode == MIX_SOUND_MODE_MONO) return {amplitude, amplitude};
    int pan = std::clamp(channel.pan, 0, 127);
    // Pan 64 gives 1 on both sides; 32 keeps the left at 1 and halves the right.
    return {amplitude * std::min(1.0f, (127 - pan) / 63.0f), amplitude * std::min(1.0f, pan / 64.0f)};
}

void MIXInit() { g_channels = {}; }
void MIXQuit() { g_channels = {}; }

void MIXSetSoundMode(uint32_t mode) {
    g_soundMode = mode;
    for (MixerChannel& channel : g_channels) channel.changed = true;
}

void MIXUpdateSettings() {
    for (MixerChannel& channel : g_channels) {
        if (!channel.voice || !channel.changed) continue;
        SetVoiceLevel(channel.voice, Level(channel));
        channel.changed = false;
    }
}

void MIXInitChannel(AXVoice* voice, uint32_t, int input, int, int, int pan, int, int fader) {
    g_channels[voice->index] = {voice, input, fader, pan, true};
}

void MIXReleaseChannel(AXVoice* voice) { g_channels[voice->index] = {}; }

void MIXSetInput(AXVoice* voice, int level) {
    g_channels[voice->index].input = level;
    g_channels[voice->index].changed = true;
}

void MIXSetPan(AXVoice* voice, int pan) {
    g_channels[voice->index].pan = pan;
    g_channels[voice->index].changed = true;
}

void MIXSetFader(AXVoice* voice, int level) {
    g_channels[voice->index].fader = level;
    g_channels[voice->index].changed = true;
}
