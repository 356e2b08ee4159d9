// Audio interface. Its DMA plays blocks of 16-bit stereo straight from main memory, for videos: from AIStartDMA
// until AIStopDMA, or until the callback is taken away, the voices stand still.
#pragma once
#include <cstdint>

enum AISampleRate { AI_SAMPLERATE_32KHZ = 0, AI_SAMPLERATE_48KHZ = 1 };

using AIDCallback = void (*)();

void AIInit(uint8_t* stack);
void AISetDSPSampleRate(uint32_t rate);
uint32_t AIGetDSPSampleRate();

// Called at interrupt level when a block begins to play: the time to name the next one. Returns the one that was
// set.
AIDCallback AIRegisterDMACallback(AIDCallback callback);
void AIInitDMA(const void* start, uint32_t length);
void AIStartDMA();
void AIStopDMA();
