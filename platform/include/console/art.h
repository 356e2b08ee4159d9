// 3D sound: the library sets level, pan and pitch of a voice from where its sound is. It takes the place of
// MIXInitChannel; the voice's input level stays the caller's.
#pragma once
#include "console/ax.h"

// Where a sound is. Angles are in radians, 0 straight ahead, growing to the right and upwards.
struct AXARTArt3D {
    uint32_t update = 0;  // set to 1 for new values
    float horizontalAngle = 0, verticalAngle = 0, distance = 0, closingSpeed = 0;
};

struct AXART3DSound {
    AXVoice* voice = nullptr;
    uint32_t rate = 0;  // Hz
    AXARTArt3D* articulator = nullptr;
};

void AXARTInit();
void AXARTQuit();
void AXARTServiceSounds();  // once an audio frame
// A sound falls silent at five times the distance scale. A closing speed equal to the Doppler scale doubles its
// pitch.
void AXARTSet3DDopplerScale(float scale);
void AXARTSet3DDistanceScale(float scale);

void AXARTInitSound(AXART3DSound* sound, AXVoice* voice, uint32_t rate);
void AXARTInitArt3D(AXARTArt3D* articulator);
void AXARTAddArticulator(AXART3DSound* sound, AXARTArt3D* articulator);
void AXARTAddSound(AXART3DSound* sound);  // it must stay where it is until it is removed
void AXARTRemoveSound(AXART3DSound* sound);
