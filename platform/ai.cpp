/*
 * Plays the DMA's stereo blocks into output frames. AIInitDMA only queues a block; CurrentSample
 * takes it over once the playing one is used up, then calls the callback, which can queue another.
 * A block that isn't replaced plays again.
 */
#include "console/ai.h"

#include <utility>

#include "audio.h"

struct Block {
    const int16_t* samples = nullptr;
    uint32_t count = 0;  // of stereo pairs
};

static uint32_t g_rate = AI_SAMPLERATE_48KHZ;
static AIDCallback g_callback;
static bool g_running;
static Block g_next, g_playing;
static uint32_t g_position;  // in the playing block
static uint32_t g_phase;     // in thirds of a sample: 32 kHz moves two thirds for each one of 48 kHz

void AIInit(uint8_t*) {
    g_callback = nullptr;
    g_running = false;
    g_next = g_playing = {};
}

void AISetDSPSampleRate(uint32_t rate) { g_rate = rate; }
uint32_t AIGetDSPSampleRate() { return g_rate; }

AIDCallback AIRegisterDMACallback(AIDCallback callback) { return std::exchange(g_callback, callback); }

// A pair takes 4 bytes, so 640 bytes are 160 pairs.
void AIInitDMA(const void* start, uint32_t length) { g_next = {static_cast<const int16_t*>(start), length / 4}; }

void AIStartDMA() {
    g_running = true;
    // An empty block makes the first sample fetch the queued one.
    g_playing = {};
    g_position = g_phase = 0;
}

void AIStopDMA() { g_running = false; }

static StereoSample CurrentSample() {
    if (g_position >= g_playing.count) {
        g_playing = g_next;
        g_position = 0;
        g_callback();
        if (!g_playing.count) return {};
    }
    return {g_playing.samples[2 * g_position], g_playing.samples[2 * g_position + 1]};
}

bool PlayDMA(std::span<StereoSample, AX_FRAME_SAMPLES> frame) {
    if (!g_running || !g_callback) return false;
    for (StereoSample& out : frame) {
        // Tested for every sample, as the callback may stop the DMA or unregister itself in
        // mid-frame.
        out = g_running && g_callback ? CurrentSample() : StereoSample{};
        // At 32 kHz the positions run 0, 0, 1, 2, 2, 3.
        g_phase += g_rate == AI_SAMPLERATE_32KHZ ? 2 : 3;
        g_position += g_phase / 3;
        g_phase %= 3;
    }
    return true;
}
