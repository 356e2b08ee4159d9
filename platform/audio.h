// What the sound files of this folder share.
#pragma once
#include <cstdint>
#include <span>

#include "console/ax.h"

struct StereoLevel {
    float left = 0, right = 0;
};

// The mixer's word on how loud a voice is; it glides there over the next frame.
void SetVoiceLevel(AXVoice* voice, StereoLevel level);

struct StereoSample {
    int16_t left = 0, right = 0;
};

void MixVoices(std::span<StereoSample, AX_FRAME_SAMPLES> frame);

// Fills the frame from the DMA's blocks. False if no DMA runs.
bool PlayDMA(std::span<StereoSample, AX_FRAME_SAMPLES> frame);

// The next sample of a block whose predictor and scale are set.
int16_t DecodeAdpcm(AXVoiceAdpcm* adpcm, int nibble);

// Auxiliary RAM; a byte outside it reads 0.
uint8_t AuxiliaryByte(uint32_t address);

// Mixes an audio frame every 5 ms of the console's time, and gives it to the speakers, a file or a test.
void StartSoundOut();
void StopSoundOut();
