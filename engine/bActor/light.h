// Light sources, at most six of them active, and the colour channels of the graphics processor.
// Colours run from 0 to 127 and are sent doubled. A new light is inactive and has no kind: give it one, then enable
// it.
#pragma once

#include <cstdint>

#include "console/gx.h"

enum EBLightType : uint32_t { BLIGHT_NONE, BLIGHT_DIRECTIONAL, BLIGHT_POINT, BLIGHT_SPOT };

// The other bits are the caller's.
enum EBLightFlag : uint32_t { BLIGHT_ACTIVE = 1, BLIGHT_ALLOCATED = 2, BLIGHT_SPECULAR = 4 };

constexpr int kMaxActiveLights = 6;

struct _TBLightsource {
    uint32_t type = BLIGHT_NONE;
    uint32_t flags = 0;
    float specularIntensity = 0;
    int32_t red = 0, green = 0, blue = 0;  // doubled once baSetLightColour was called
    GXLightObj object = {};
    int32_t slot = -1;        // the hardware light, while it is active
    int32_t channel = 0;      // 1 or 2: put on that colour channel until the light's next change
    float position[4] = {};   // of a directional light: far away
    float direction[4] = {};  // where it shines to, of length 1; a point light has none
    float range = 0;          // divides the light: a greater one makes it darker
    float cosHalfAngle = 0;
};

extern _TBLightsource* bActiveLight[kMaxActiveLights];  // by slot; NULL: free
extern int bColourChannels;                             // in use: 1 or 2
extern uint32_t bMainColourChannel;                     // the one that gets the ambient light

int bInitLights();
void bShutdownLights();

_TBLightsource* baCreateLight(_TBLightsource* light, uint32_t flags);  // NULL: allocated
void baDeleteLight(_TBLightsource* light);
void baSetDirectionalLight(_TBLightsource* light, const float* direction);  // towards the light
void baSetPointLight(_TBLightsource* light, const float* position, float range);
void baSetSpotLight(_TBLightsource* light, const float* position, const float* target, float range, float angle);
void baEnableLight(_TBLightsource* light, int on);
void baSetAmbientLight(int r, int g, int b);
void baSetLightColour(_TBLightsource* light, int r, int g, int b);
void baSetSpecularIntensity(_TBLightsource* light, float intensity);
void baSetLightFlags(_TBLightsource* light, uint32_t set, uint32_t clear);
void baEvaluateLightAtPoint(const float* point, const float* normal, int32_t* rgb);

void bUpdateAllLights();            // after the view has changed
void bUpdateColourChannelStatus();  // after anything has disturbed the channels
void bSetNoofColourChannels(int channels, int specular);
void bSetSpecLightInfo(_TBLightsource* light);
void bUpdateLight(_TBLightsource* light);
void bRestoreLights();
