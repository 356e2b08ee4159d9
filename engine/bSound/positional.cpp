/*
 * Gives sounds a place in the world by turning their position, as the camera sees it, into volume
 * and pan, or into angles and distance for the console's 3D sound. Play claims a channel, starts
 * the sample through bPlaySample and then fills in the channel's positional fields. bsUpdate,
 * called once a frame, releases ended sounds and moves the tracking ones through Follow and Place.
 * A sound without tracking keeps the volume and pan of its start even when the camera moves.
 */
#include "bSound/positional.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/view.h"
#include "bSound/channel.h"
#include "bSound/sound.h"

constexpr float kNearPart = 0.25f;  // of the maximum range: nearer than this the pan narrows

// Volume runs from 0 to 255 and pan from -255 at the left to 255 at the right. The defaults mean
// silence.
struct Heard {
    int volume = 0;
    int pan = 0;
};

static std::array<float, 4> InView(const float* position) {
    // The fourth component of 1 lets the camera's translation count as well as its rotation.
    const float world[4] = {position[0], position[1], position[2], 1};
    std::array<float, 4> view;
    bdXFormWorldToView(view.data(), world, 1);
    return view;
}

static Heard CalculatePositionalVolumes(const float* position, float minRange, float maxRange) {
    const std::array<float, 4> view = InView(position);
    const float distance = std::hypot(view[0], view[1], view[2]);
    // Written as a negation so that a distance that is not a number also counts as silent.
    if (!(distance <= maxRange)) return {};
    // The sine of the angle to the side: 1 is fully right and 0 straight ahead. A sound exactly at
    // the camera has no direction and stays in the middle.
    float side = distance > 0 ? view[0] / distance : 0;
    // Keeps the pan from jumping across as a sound passes the camera. With a maximum of 100, a
    // sound at distance 10 fully to the right has its side cut to 0.4, a pan of 102.
    if (distance < maxRange * kNearPart) side *= distance / (maxRange * kNearPart);
    const float beyond = distance - minRange;
    // With ranges 10 and 110, distance 60 loses 127 and leaves 128. Beyond is positive only when
    // the maximum lies above the minimum, so the divisor cannot be 0.
    const int loss = beyond > 0 ? int(beyond * 255 / (maxRange - minRange)) : 0;
    return {255 - loss, int(side * 255)};
}

static int Attenuated(int volume, const Heard& heard) { return (volume * heard.volume) >> 8; }

// As the console's 3D sound counts it: 0 up to the minimum range, silent from the maximum on.
static float ConsoleDistance(float distance, float minRange, float maxRange) {
    // With ranges 10 and 110, distance 60 comes out as half of soundRange.
    if (distance > maxRange) return soundRange;
    return distance > minRange ? (distance - minRange) * soundRange / (maxRange - minRange) : 0;
}

// Angles are 0 straight ahead and grow to the right and upwards.
static void bUpdate3DSoundPosition(_TBSoundChannel* channel, bool moved) {
    const std::array<float, 4> view = InView(channel->position.data());
    const float distance =
        ConsoleDistance(std::hypot(view[0], view[1], view[2]), channel->minRange, channel->maxRange);
    const bool mono = bSoundInfo.mode == BSOUND_MONO;
    AXARTArt3D& articulator = channel->articulator;
    // The closing speed reads the old distance, since the new values are worked out before the
    // assignment. It is positive when the sound comes nearer, and 0 when just the camera has
    // moved.
    articulator = {.update = 1,
                   .horizontalAngle = mono ? 0 : std::atan2(view[0], -view[2]),
                   .verticalAngle = mono ? 0 : std::atan2(view[1], -view[2]),
                   .distance = distance,
                   .closingSpeed = moved ? articulator.distance - distance : 0};
}

static void Place(_TBSoundChannel* channel, bool moved) {
    if (channel->is3D) {
        bUpdate3DSoundPosition(channel, moved);
        return;
    }
    const Heard heard = CalculatePositionalVolumes(channel->position.data(), channel->minRange, channel->maxRange);
    // Starts from baseVolume each time, so that the fall-off does not build up from frame to
    // frame.
    channel->volume = Attenuated(channel->baseVolume, heard);
    channel->pan = heard.pan;
    bUpdateChannelVolume(channel);
}

struct SoundSource {
    const float* position = nullptr;
    float minRange = 0, maxRange = 0;
    bool tracking = false;
    _TBTrackingCallback callback = nullptr;
    void* context = nullptr;
};

static int Play(_TBSoundChannel* wanted, _TBSoundStart start, const SoundSource& source) {
    // This clamps the volume and may already stop other sounds, even if the new one then turns out
    // to be out of range.
    _TBSoundChannel* channel = bClaimChannel(wanted, &start);
    if (!channel) return -1;
    const int baseVolume = start.volume;
    // Samples with more than one channel go through the ordinary mixer even when 3D sound is on.
    start.is3D = bSoundInfo.use3D && start.sample->channels == 1;
    if (!start.is3D) {
        const Heard heard = CalculatePositionalVolumes(source.position, source.minRange, source.maxRange);
        start.volume = Attenuated(baseVolume, heard);
        start.pan = heard.pan;
        // A fixed sound that starts silent is not worth a voice, but a tracking one may still come
        // into range.
        if (start.volume == 0 && !source.tracking) return -1;
    }
    const int number = bPlaySample(channel, start);
    if (number < 0) return -1;
    // bPlaySample has reset the whole channel and taken the attenuated volume as its base, so
    // these fields must be set after it.
    channel->baseVolume = baseVolume;
    channel->minRange = source.minRange;
    channel->maxRange = source.maxRange;
    std::copy_n(source.position, 4, channel->position.begin());
    channel->tracking = source.tracking;
    channel->trackedPosition = source.callback ? nullptr : source.position;
    channel->callback = source.callback;
    channel->context = source.context;
    // There is no earlier distance to compare with yet, so the closing speed starts at 0.
    if (channel->is3D) bUpdate3DSoundPosition(channel, false);
    return number;
}

int bsPlayPositionalSample(_TBSample* sample, const float* position, int volume, int frequency, uint32_t flags,
                           float minRange, float maxRange) {
    return Play(nullptr, {sample, volume, 0, frequency, flags}, {position, minRange, maxRange});
}

int bsPlayPositionalSampleOnChannel(int number, _TBSample* sample, const float* position, int volume, int frequency,
                                    uint32_t flags, float minRange, float maxRange) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return -1;
    return Play(channel, {sample, volume, 0, frequency, flags}, {position, minRange, maxRange});
}

int bsPlayTrackingSample(_TBSample* sample, const float* position, int volume, int frequency, uint32_t flags,
                         _TBTrackingCallback callback, void* context, float minRange, float maxRange) {
    return Play(nullptr, {sample, volume, 0, frequency, flags},
                {position, minRange, maxRange, true, callback, context});
}

int bsPlayTrackingSampleOnChannel(int number, _TBSample* sample, const float* position, int volume, int frequency,
                                  uint32_t flags, _TBTrackingCallback callback, void* context, float minRange,
                                  float maxRange) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return -1;
    return Play(channel, {sample, volume, 0, frequency, flags},
                {position, minRange, maxRange, true, callback, context});
}

void bsSetChannelRange(int number, float minRange, float maxRange) {
    _TBSoundChannel* channel = bFindChannel(number);
    if (!channel) return;
    channel->minRange = minRange;
    channel->maxRange = maxRange;
    // A tracking sound picks up the new range at the next bsUpdate.
    if (!channel->tracking) Place(channel, false);
}

static void Follow(_TBSoundChannel* channel, int argument) {
    // The callback gets the position in place, so a copy is needed to tell whether it moved.
    const std::array<float, 4> previous = channel->position;
    if (channel->callback)
        channel->callback(channel->position.data(), argument, channel->context);
    else
        std::copy_n(channel->trackedPosition, 4, channel->position.begin());
    Place(channel, channel->position != previous);
}

void bsUpdate(int argument) {
    for (_TBSoundChannel& channel : bSoundChannel) {
        // Comes first so that a sound that has just ended loses its voice and its callback is not
        // called again.
        bUpdateSoundChannelStatus(&channel);
        if (channel.tracking && channel.voice) Follow(&channel, argument);
    }
}
