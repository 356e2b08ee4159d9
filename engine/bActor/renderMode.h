// Render modes: how actors are shaded.
// An instance is drawn once for each of its slots that holds a mode. The data of a mode are its caller's, who keeps
// them while the mode is set.
#pragma once

#include <cstdint>

struct _TBActorInstance;
struct _TBLightsource;
struct _TBTexture;

enum EBActRenderMode : int32_t {
    BRENDERMODE_NONE,
    BRENDERMODE_PLAIN,
    BRENDERMODE_CARTOON,
    BRENDERMODE_ZONLY,
    BRENDERMODE_OUTLINE,
    BRENDERMODE_SHELL,
    BRENDERMODE_ENVIRONMENT,
    BRENDERMODE_PLAINNORMALS,
    BRENDERMODE_SHADOW,
    BRENDERMODE_OUTLINETEXTURE,
    BRENDERMODE_LINEDRAW,
    BRENDERMODE_NORMALVECTOR,
    BRENDERMODE_SOLIDTEXTURE,
    BRENDERMODE_SOLIDTEXTUREANDVERTEX,
    BRENDERMODE_COUNT
};

struct _TBCartoonData {
    _TBTexture* ramp = nullptr;  // may be NULL
    int32_t row = 0;
    _TBLightsource* light = nullptr;
};

// Of outline and shell.
struct _TBOutlineData {
    float width = 0;
    int32_t red = 0, green = 0, blue = 0, alpha = 0;
};

// How much of the map shows: without a flag the amount says it, otherwise the alpha of the actor's own textures and
// vertices.
enum EBEnvironmentFlag : int32_t {
    BENVIRONMENT_KONSTALPHA = 1,    // the result is solid
    BENVIRONMENT_TEXTUREALPHA = 2,  // the result keeps that alpha
    BENVIRONMENT_MERGED = 4,        // drawn together with the actor's own textures
};

struct _TBEnvironmentData {
    _TBTexture* texture = nullptr;  // seen from the front: its middle faces the viewer
    int32_t blend = 0;              // EBBlendMode
    int32_t amount = 0;             // 0 to 255
    int32_t stage = 0;
    int32_t flags = 0;
};

// Of shadow, which has no alpha, and line draw.
struct _TBColourData {
    int32_t red = 0, green = 0, blue = 0, alpha = 0;
};

struct _TBThresholdData {
    int32_t grey = 0;
};

struct _TBNormalLengthData {
    int32_t length = 0;
};

extern float bShaderScale[3];  // how far outline and shell move positions along normals

int bInitShaderSelector();
void bShutdownShaderSelector();

// Around the draw of each slot.
int baShaderSelect(_TBActorInstance* instance, int slot);
void baShaderDeselect(_TBActorInstance* instance, int slot);

// Draws plain and environment in one go where it can. Returns the number of slots in use.
int baOptimiseActorRenderModes(_TBActorInstance* instance);

void bdDrawPrimitiveShaderScaled(uint32_t kind, const void* vertices, int count, uint32_t type);
