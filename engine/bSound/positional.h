// Sounds with a place in the world, heard from the current camera.
// They play at full volume up to the minimum range and fall silent at the maximum. Positions are four floats.
#pragma once

#include "bSound/sample.h"

// Writes the sound's new position. The argument is that of bsUpdate.
using _TBTrackingCallback = void (*)(float* position, int argument, void* context);

// Stays where it starts. -1 when it is out of range there.
int bsPlayPositionalSample(_TBSample* sample, const float* position, int volume, int frequency, uint32_t flags,
                           float minRange, float maxRange);
int bsPlayPositionalSampleOnChannel(int channel, _TBSample* sample, const float* position, int volume,
                                    int frequency, uint32_t flags, float minRange, float maxRange);

// Moves every frame: with the callback, or without one with the caller's position, which must live as long as the
// sound.
int bsPlayTrackingSample(_TBSample* sample, const float* position, int volume, int frequency, uint32_t flags,
                         _TBTrackingCallback callback, void* context, float minRange, float maxRange);
int bsPlayTrackingSampleOnChannel(int channel, _TBSample* sample, const float* position, int volume, int frequency,
                                  uint32_t flags, _TBTrackingCallback callback, void* context, float minRange,
                                  float maxRange);

void bsSetChannelRange(int channel, float minRange, float maxRange);

// Once a frame: moves these sounds, and lets go of every channel whose sound has ended.
void bsUpdate(int argument);
