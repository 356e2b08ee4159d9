// The decoder for the pictures and sounds of films.
//
// No call reads behind the data or writes outside the picture or the ring, whatever the data holds. A picture is
// its planes one after the other: Y, then U and V, which have a quarter of its size each.
#pragma once

#include <cstdint>

struct HVQM4SeqObj {
    uint16_t width = 0, height = 0;
    uint8_t h_sampling_rate = 0, v_sampling_rate = 0;  // pixels that share a sample of U and V
    void* work = nullptr;
};

void HVQM4InitSeqObj(HVQM4SeqObj* sequence, const uint8_t* sizes);  // 6 bytes, as in a film's header
uint32_t HVQM4BuffSize(const HVQM4SeqObj* sequence);  // of the work area; 0 for pictures that can't be decoded
void HVQM4SetBuffer(HVQM4SeqObj* sequence, void* work);

// False when the data is damaged; the picture then holds anything.
bool HVQM4DecodeIpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture);
bool HVQM4DecodePpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture,
                     const uint8_t* past);
bool HVQM4DecodeBpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture,
                     const uint8_t* past, const uint8_t* future);

// One for each channel. The samples of all channels lie side by side in the ring.
struct HVQM4AudioState {
    int16_t* ring = nullptr;
    int16_t* ringEnd = nullptr;
    int16_t* position = nullptr;  // where the channel's next sample belongs
    int16_t history[2] = {};      // the last sample first
};

// The data is, for each channel, eight pairs of predictors, and then its blocks of 8 bytes (ax.h). A block is
// decoded whole, but the samples behind the last one that is asked for aren't written.
bool HVQM4ADPCMDecode(const uint8_t* data, uint32_t length, int16_t* position, int channels, int format,
                      uint32_t samples, HVQM4AudioState* states);
