// Render modes of actors, and the combiner stages that follow the texture stages.
// An instance is drawn once for each of its slots that holds a mode. The data of a mode are its caller's, who keeps
// them while the mode is set.
#pragma once

#include <cstdint>

#include "console/gx.h"

struct _TBActorInstance;
struct _TBLightsource;
struct _TBTexture;
struct _TBVertexBuffer;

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

enum EBEnvironmentFlag : int32_t {
    BENVIRONMENT_KONSTALPHA = 1,
    BENVIRONMENT_TEXTUREALPHA = 2,
    BENVIRONMENT_MERGED = 4
};

struct _TBEnvironmentData {
    _TBTexture* texture = nullptr;
    int32_t blend = 0;   // EBBlendMode, or the kind of stage blending when merged
    int32_t amount = 0;  // 0 to 255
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

void bSetupTexureStageForBlending(int stage, int type, _GXTevColorArg factor, _GXTevAlphaArg alpha, int alphaTest);

void bdDrawPrimitiveShaderScaled(uint32_t kind, const void* vertices, int count, uint32_t type);
void bDrawPrimitiveVBShaderScaled(uint32_t kind, _TBVertexBuffer* vb, int first, int count);

// Lays out global alpha, specular light and depth texture behind the texture stages. Phase 1 is before a draw, 2
// after it, 0 at any other time; nothing happens while nothing has changed.
void bSetNumberOfActiveStages(int stages, int phase);
int bSetFrameWriteStage(int stage);
