/*
 * Keeps the table of active lights and brings them to the graphics hardware, where each occupies
 * the light of its slot number. The setters store values in the light and have bSetSpecLightInfo
 * rebuild its hardware object, which bUpdateLight then moves into the view's space and loads if
 * the light has a slot. Switching a light on or off, or changing its flags, also redistributes the
 * active lights over the two colour channels. baEvaluateLightAtPoint works out the light at a
 * point on the CPU from the same fields.
 */
#include "bActor/light.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bMaths/matrix.h"
#include "bMaths/vector.h"

// The index is the light's slot; NULL marks a free one.
_TBLightsource* bActiveLight[kMaxActiveLights];
int bColourChannels = 1;
uint32_t bMainColourChannel = GX_COLOR0A0;

static int32_t s_ambient[3];
static bool s_specularEnabled = true;

constexpr float kFarAway = 1 << 20;
// Kept by this code itself: flags that callers pass can neither set nor clear them.
constexpr uint32_t kEngineFlags = BLIGHT_ACTIVE | BLIGHT_ALLOCATED;

static uint8_t ToByte(int value) { return uint8_t(std::clamp(value, 0, 255)); }

template <typename Apply>
static void ForEachActive(const Apply& apply) {
    for (_TBLightsource* light : bActiveLight) {
        if (light) apply(light);
    }
}

int bInitLights() {
    std::ranges::fill(bActiveLight, nullptr);
    std::ranges::fill(s_ambient, 30);
    s_specularEnabled = true;
    bColourChannels = 1;
    bMainColourChannel = GX_COLOR0A0;
    for (uint32_t channel : {GX_COLOR0A0, GX_COLOR1A1}) {
        GXSetChanAmbColor(channel, {255, 255, 255, 255});
        GXSetChanMatColor(channel, {0, 0, 0, 255});
        GXSetChanCtrl(channel, false, GX_SRC_REG, GX_SRC_VTX, GX_LIGHT_NULL, GX_DF_NONE, GX_AF_NONE);
    }
    GXSetNumChans(bColourChannels);
    return 1;
}

void bShutdownLights() {}

// A record of the caller's is overwritten as a whole, so an active light must be disabled first.
// Otherwise the table would keep an entry for a light that has lost its BLIGHT_ACTIVE.
_TBLightsource* baCreateLight(_TBLightsource* light, uint32_t flags) {
    flags &= ~kEngineFlags;
    if (!light) {
        light = bkHeapNew<_TBLightsource>(BHEAP_ACTOR);
        if (!light) return nullptr;
        flags |= BLIGHT_ALLOCATED;
    }
    *light = {.flags = flags, .specularIntensity = 0.5f, .red = 127, .green = 127, .blue = 127};
    return light;
}

void baDeleteLight(_TBLightsource* light) {
    // Takes it out of bActiveLight, which would otherwise keep a pointer to freed memory.
    baEnableLight(light, 0);
    if (light->flags & BLIGHT_ALLOCATED) bkHeapFree(light, "lightPtr");
}

// ---- Kinds and colours

void baSetDirectionalLight(_TBLightsource* light, const float* direction) {
    // The argument points to the light, not away from it: (0, 2, 0) gives the position (0,
    // 1048576, 0) and the direction (0, -1, 0).
    float toLight[3];
    bmVectorNorm(toLight, direction);
    light->type = BLIGHT_DIRECTIONAL;
    for (int i = 0; i < 3; ++i) {
        light->position[i] = toLight[i] * kFarAway;
        light->direction[i] = -toLight[i];
    }
    // With 1 the view matrix also moves the position, with 0 it only turns the direction.
    light->position[3] = 1;
    light->direction[3] = 0;
    bSetSpecLightInfo(light);
}

static void PlaceAt(_TBLightsource* light, const float* point) {
    std::copy_n(point, 3, light->position);
    light->position[3] = 1;  // anything else would tie it to the viewer
}

void baSetPointLight(_TBLightsource* light, const float* position, float range) {
    light->type = BLIGHT_POINT;
    PlaceAt(light, position);
    std::ranges::fill(light->direction, 0.0f);
    light->range = range;
    bSetSpecLightInfo(light);
}

void baSetSpotLight(_TBLightsource* light, const float* position, const float* target, float range, float angle) {
    light->type = BLIGHT_SPOT;
    PlaceAt(light, position);
    bmVectorCombine(light->direction, target, 1, position, -1);
    bmVectorNorm(light->direction, light->direction);
    light->direction[3] = 0;
    light->range = range;
    // The angle is that of the whole cone in radians: pi / 2 stores the cosine of pi / 4, about
    // 0.707.
    light->cosHalfAngle = std::cos(angle * 0.5f);
    bSetSpecLightInfo(light);
}

void baSetLightColour(_TBLightsource* light, int r, int g, int b) {
    // Stored doubled, so 128 already is full brightness: 256, which ToByte makes 255 for the
    // hardware. LightAmount's callers use the stored value uncut.
    light->red = r * 2;
    light->green = g * 2;
    light->blue = b * 2;
    bSetSpecLightInfo(light);
}

void baSetSpecularIntensity(_TBLightsource* light, float intensity) {
    light->specularIntensity = intensity;
    bSetSpecLightInfo(light);
}

void baSetLightFlags(_TBLightsource* light, uint32_t set, uint32_t clear) {
    light->flags = (light->flags & ~(clear & ~kEngineFlags)) | (set & ~kEngineFlags);
    bSetSpecLightInfo(light);
    bUpdateColourChannelStatus();  // a specular light has a channel of its own
}

// A spot light fades from its axis to the edge of its cone. One without an angle lights nothing.
static void SetSpotAttenuation(GXLightObj* object, float cosHalfAngle, float falloff) {
    // The factor is (cosine - cosHalfAngle) / width. A cosHalfAngle of 0.5 gives the coefficients
    // -1 and 2: 1 on the axis, where the cosine is 1, and 0 at the edge.
    const float width = 1 - cosHalfAngle;
    if (width == 0)
        GXInitLightAttn(object, 0, 0, 0, 0, 0, falloff);
    else
        GXInitLightAttn(object, -cosHalfAngle / width, 1 / width, 0, 0, 0, falloff);
}

static void SetSpecularAttenuation(GXLightObj* object, float intensity) {
    // Sets the width of the highlight, not its peak: 0.5 gives 64 and the divisor 64 - 63 * cosine
    // * cosine, which is 1 at the centre. Nearer to 1 the highlight widens.
    const float halfShininess = bmFloatToInt((1 - intensity) * 256) * 0.5f;
    GXInitLightAttn(object, 0, 0, 1, halfShininess, 0, 1 - halfShininess);
}

void bSetSpecLightInfo(_TBLightsource* light) {
    GXLightObj* const object = &light->object;
    // Multiplies the squared distance in the divisor, so a greater range makes the light weaker:
    // 10 gives 0.01, which leaves a factor of 1 at distance 10.
    const float falloff = light->range / 1000;
    GXInitLightColor(object, {ToByte(light->red), ToByte(light->green), ToByte(light->blue), 255});
    light->channel = 0;
    // Tested before the types, so a specular light of any type gets the attenuation of a
    // highlight.
    if (light->flags & BLIGHT_SPECULAR) {
        SetSpecularAttenuation(object, light->specularIntensity);
    } else if (light->type == BLIGHT_DIRECTIONAL) {
        GXInitLightAttn(object, 1, 0, 0, 1, 0, 0);
    } else if (light->type == BLIGHT_POINT) {
        GXInitLightAttn(object, 1, 0, 0, 0, 0, falloff);
    } else if (light->type == BLIGHT_SPOT) {
        SetSpotAttenuation(object, light->cosHalfAngle, falloff);
    } else {
        bkPrintf("Unknown light type\n");
        return;
    }
    bUpdateLight(light);
}

// ---- Hardware lights, which live in the view's space

void bUpdateLight(_TBLightsource* light) {
    // Without a slot there is no hardware light to load; baEnableLight calls again once it has
    // assigned one.
    if (light->slot < 0) return;
    float position[4], direction[4];
    bmMatMultiplyVector2(position, bViewMatrix, light->position);
    bmMatMultiplyVector2(direction, bViewMatrix, light->direction);
    if (!(light->flags & BLIGHT_SPECULAR)) {
        GXInitLightPos(&light->object, position[0], position[1], position[2]);
        GXInitLightDir(&light->object, direction[0], direction[1], direction[2]);
    } else if (light->type == BLIGHT_POINT) {
        GXInitSpecularDir(&light->object, 0, -1, 0);  // highlights know no position
    } else {
        GXInitSpecularDir(&light->object, direction[0], direction[1], direction[2]);
    }
    GXLoadLightObjImm(&light->object, GX_LIGHT0 << light->slot);
}

// Needed when bViewMatrix changes, as the loaded positions and directions are relative to it.
void bUpdateAllLights() { ForEachActive(bUpdateLight); }

void bRestoreLights() { ForEachActive(bSetSpecLightInfo); }

void baEnableLight(_TBLightsource* light, int on) {
    const bool isOn = light->flags & BLIGHT_ACTIVE;
    if (isOn == (on != 0)) return;
    if (isOn) {
        bActiveLight[light->slot] = nullptr;
        light->slot = -1;
    } else {
        const auto slot = std::ranges::find(bActiveLight, nullptr);
        if (slot == std::end(bActiveLight)) {
            bkPrintf("baEnableLight: ERROR - max of %d lights already active\n", kMaxActiveLights);
            // The flag is untouched, so the light still counts as off and can be enabled later.
            return;
        }
        *slot = light;
        light->slot = int32_t(slot - bActiveLight);
        bUpdateLight(light);
    }
    light->flags ^= BLIGHT_ACTIVE;
    bUpdateColourChannelStatus();
}

// ---- Colour channels

static void SendAmbientLight() {
    // Clamped before it is doubled, so large values can't overflow: 30 becomes 60, 128 and more
    // become 255.
    const auto doubled = [](int value) { return ToByte(std::clamp(value, 0, 128) * 2); };
    GXSetChanAmbColor(bMainColourChannel,
                      {doubled(s_ambient[0]), doubled(s_ambient[1]), doubled(s_ambient[2]), 255});
}

void baSetAmbientLight(int r, int g, int b) {
    s_ambient[0] = r, s_ambient[1] = g, s_ambient[2] = b;
    SendAmbientLight();
}

// Diffuse lights shine on the first channel and specular ones on the second; without specular light the second is
// free for the diffuse ones.
static int ChannelOf(const _TBLightsource* light) {
    if (light->flags & BLIGHT_SPECULAR) return 1;
    return light->channel == 1 ? 0 : light->channel == 2 ? 1 : !s_specularEnabled;
}

void bUpdateColourChannelStatus() {
    const bool lit = bdGetRenderState(BRENDERSTATE_LIGHTING);
    bool specular = false;
    // The lights of each channel as bits. A diffuse light in slot 0 and a specular one in slot 2
    // give GX_LIGHT0 and GX_LIGHT2, and thus two channels.
    uint32_t lights[2] = {};
    if (lit) {
        ForEachActive([&](const _TBLightsource* light) {
            if (light->flags & BLIGHT_SPECULAR && !s_specularEnabled) return;
            specular |= (light->flags & BLIGHT_SPECULAR) != 0;
            lights[ChannelOf(light)] |= GX_LIGHT0 << light->slot;
        });
        // While specular light is disabled, the count and the main channel stay as
        // bSetNoofColourChannels chose them.
        if (s_specularEnabled) {
            bColourChannels = specular ? 2 : 1;
            bMainColourChannel = GX_COLOR0A0;
        }
    }
    if (bColourChannels < 2) lights[1] = 0;
    // Black, so that the second channel carries highlights alone.
    if (specular) GXSetChanAmbColor(GX_COLOR1A1, {0, 0, 0, 255});
    GXSetChanCtrl(GX_COLOR0A0, lit, GX_SRC_REG, GX_SRC_VTX, lights[0], GX_DF_CLAMP, GX_AF_SPOT);
    GXSetChanCtrl(GX_COLOR1A1, lights[1] != 0, GX_SRC_REG, GX_SRC_VTX, lights[1],
                  specular ? GX_DF_NONE : GX_DF_CLAMP, specular ? GX_AF_SPEC : GX_AF_SPOT);
    SendAmbientLight();
    GXSetNumChans(bColourChannels);
    bRenderState.tevFeatures &= ~BTEVFEATURE_SPECULAR;
    if (specular) bRenderState.tevFeatures |= BTEVFEATURE_SPECULAR;
}

void bSetNoofColourChannels(int channels, int specular) {
    if (channels == bColourChannels && (specular != 0) == s_specularEnabled) return;
    bColourChannels = channels;
    bMainColourChannel = channels > 1 ? GX_COLOR1A1 : GX_COLOR0A0;
    s_specularEnabled = specular;
    // With specular light enabled and lighting on, this replaces the count and the main channel
    // just set, so they last only otherwise.
    bUpdateColourChannelStatus();
}

// ---- On the CPU

// How much of a light's colour reaches a point.
static float LightAmount(const _TBLightsource& light, const float* point, const float* normal) {
    const auto dot = [](const float* a, const float* b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; };
    if (light.type == BLIGHT_DIRECTIONAL) return std::max(0.0f, -dot(light.direction, normal));
    if (light.type == BLIGHT_NONE) return 0;
    float toLight[3];
    bmVectorCombine(toLight, light.position, 1, point, -1);
    const float distance = bmVectorNorm(toLight, toLight);
    // toLight has length 1 by now. For a light straight above the point at distance 2 with a range
    // of 0.5, the amount is 1.
    const float amount = std::max(0.0f, dot(toLight, normal)) / (distance * light.range);
    if (light.type == BLIGHT_POINT) return amount;
    const float cosine = -dot(toLight, light.direction);
    if (cosine <= light.cosHalfAngle) return 0;
    // Rises from 0 at the edge to the full amount on the axis: with a cosHalfAngle of 0.5, a
    // cosine of 0.75 halves it.
    return amount * (cosine - light.cosHalfAngle) / (1 - light.cosHalfAngle);
}

void baEvaluateLightAtPoint(const float* point, const float* normal, int32_t* rgb) {
    std::ranges::copy(s_ambient, rgb);
    ForEachActive([&](const _TBLightsource* light) {
        const float amount = LightAmount(*light, point, normal);
        const int32_t colour[] = {light->red, light->green, light->blue};
        // An ambient 30, a red of 254 and an amount of 0.5 give 157. The sum isn't clamped to 255.
        for (int i = 0; i < 3; ++i) rgb[i] = bmFloatToInt(rgb[i] + colour[i] * amount);
    });
}
