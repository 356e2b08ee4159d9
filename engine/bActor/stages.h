// What the combiner's stages do, and the stages that follow those with textures.
#pragma once

#include "console/gx.h"

// The inputs of GXSetTevColorIn and GXSetTevAlphaIn with what is done with them.
void bSetStageColour(int stage, _GXTevColorArg a, _GXTevColorArg b, _GXTevColorArg c, _GXTevColorArg d,
                     GXTevOp op = GX_TEV_ADD, GXTevScale scale = GX_CS_SCALE_1);
void bSetStageAlpha(int stage, _GXTevAlphaArg a, _GXTevAlphaArg b, _GXTevAlphaArg c, _GXTevAlphaArg d,
                    GXTevOp op = GX_TEV_ADD, GXTevScale scale = GX_CS_SCALE_1);

// A stage that is off ignores binds and keeps what it does.
void bSwitchStage(int stage, int on);

// Without a texture: passes on what the stage before gives, and may read the colour channel.
void bSetPlainStage(int stage, uint32_t channel);

// Blends the stage's texture with the colour so far, as the blend mode of the same number (EBBlendMode) would.
// With alphaTest an alpha of 0 becomes solid, so that an alpha that means gloss cuts out nothing.
void bSetupTexureStageForBlending(int stage, int type, _GXTevColorArg factor, _GXTevAlphaArg alpha, int alphaTest);

// Lays out global alpha, specular light and depth texture behind the texture stages. Phase 1 is before a draw, 2
// after it, 0 at any other time; nothing happens while nothing has changed.
void bSetNumberOfActiveStages(int stages, int phase);
int bSetFrameWriteStage(int stage);
