/*
 * Places sounds around the listener by setting pan, fader and pitch of their voices. The caller
 * changes an articulator and raises its update mark; AXARTServiceSounds then applies it once and
 * clears the mark. The list holds bare pointers, so a sound must be removed before its memory
 * goes, and its articulator must last as long as it is linked.
 */
#include "console/art.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "console/mix.h"

static constexpr float kLowestPitch = 0.5f, kHighestPitch = 2;

static std::vector<AXART3DSound*> g_sounds;
static float g_dopplerScale = 1, g_distanceScale = 1;

void AXARTInit() { g_sounds.clear(); }
void AXARTQuit() { g_sounds.clear(); }
void AXARTSet3DDopplerScale(float scale) { g_dopplerScale = scale; }
void AXARTSet3DDistanceScale(float scale) { g_distanceScale = scale; }

// Half the way to silence costs 10 dB.
static int Fader(float distance) {
    // Silence begins at five times the scale; the test below keeps log2 away from zero and
    // negative numbers.
    float nearness = 1 - distance / (5 * g_distanceScale);
    return nearness > 0 ? std::max(static_cast<int>(100 * std::log2(nearness)), MIX_LEVEL_OFF) : MIX_LEVEL_OFF;
}

static void Place(const AXART3DSound& sound) {
    const AXARTArt3D& place = *sound.articulator;
    float side = std::sin(place.horizontalAngle);
    // Closing in at half the Doppler scale gives 1.5; the limits are an octave down and up.
    float pitch = std::clamp(1 + place.closingSpeed / g_dopplerScale, kLowestPitch, kHighestPitch);
    // The sine runs from 1 to 127, and a sound straight behind is centred like one ahead.
    MIXSetPan(sound.voice, 64 + static_cast<int>(63 * side));
    MIXSetFader(sound.voice, Fader(place.distance));
    AXSetVoiceSrcRatio(sound.voice, static_cast<float>(sound.rate) / AX_SAMPLE_RATE * pitch);
}

void AXARTServiceSounds() {
    for (AXART3DSound* sound : g_sounds) {
        if (!sound->articulator || !sound->articulator->update) continue;
        sound->articulator->update = 0;
        Place(*sound);
    }
}

void AXARTInitSound(AXART3DSound* sound, AXVoice* voice, uint32_t rate) {
    *sound = {voice, rate};
    MIXInitChannel(voice, 0, 0, MIX_LEVEL_OFF, MIX_LEVEL_OFF, 64, 64, 0);
}
void AXARTInitArt3D(AXARTArt3D* articulator) { *articulator = {}; }
void AXARTAddArticulator(AXART3DSound* sound, AXARTArt3D* articulator) { sound->articulator = articulator; }
void AXARTAddSound(AXART3DSound* sound) { g_sounds.push_back(sound); }
void AXARTRemoveSound(AXART3DSound* sound) {
    std::erase(g_sounds, sound);
    MIXReleaseChannel(sound->voice);
}
