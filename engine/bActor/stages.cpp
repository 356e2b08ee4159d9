/*
 * Programs the combiner stages through GX and records the layout in bRenderState. The texture
 * stages have the lowest numbers, and the stages for the enabled features follow directly behind
 * them. Each stage leaves its result in the register that the next one reads as the previous
 * colour and alpha, so their order is part of the result. A request that matches the recorded
 * stage count and features skips the new layout.
 */
#include "bActor/stages.h"

#include <iterator>

#include "bActor/light.h"
#include "bDisplay/texture.h"

void bSetStageColour(int stage, _GXTevColorArg a, _GXTevColorArg b, _GXTevColorArg c, _GXTevColorArg d, GXTevOp op,
                     GXTevScale scale) {
    // The combiner gives d plus or minus ((1 - c) * a + c * b), as op says, and then applies
    // scale.
    GXSetTevColorIn(stage, a, b, c, d);
    GXSetTevColorOp(stage, op, GX_TB_ZERO, scale, GX_TEVPREV);
}

void bSetStageAlpha(int stage, _GXTevAlphaArg a, _GXTevAlphaArg b, _GXTevAlphaArg c, _GXTevAlphaArg d, GXTevOp op,
                    GXTevScale scale) {
    GXSetTevAlphaIn(stage, a, b, c, d);
    GXSetTevAlphaOp(stage, op, GX_TB_ZERO, scale, GX_TEVPREV);
}

void bSwitchStage(int stage, int on) { bdSetRenderState(BRENDERSTATE_STAGE, stage, on); }

void bSetPlainStage(int stage, uint32_t channel) {
    GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, channel);
    bRenderState.stage[stage].channel = channel;
    bSetStageColour(stage, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_CPREV);
    bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_APREV);
}

void bSetupTexureStageForBlending(int stage, int type, _GXTevColorArg factor, _GXTevAlphaArg alpha, int alphaTest) {
    // With a factor of 0.25, BBLEND_ALPHA gives 0.75 * previous + 0.25 * texture. BBLEND_MULTIPLY
    // doubles its product, so a texture value of 0.5 leaves the colour as it was.
    const struct {
        _GXTevColorArg a, b, c, d;
        GXTevOp op = GX_TEV_ADD;
        GXTevScale scale = GX_CS_SCALE_1;
    } rows[] = {
        {GX_CC_CPREV, GX_CC_TEXC, factor, GX_CC_ZERO},                                 // BBLEND_ALPHA
        {GX_CC_ZERO, factor, GX_CC_TEXC, GX_CC_CPREV},                                 // BBLEND_ADD
        {GX_CC_ZERO, GX_CC_CPREV, GX_CC_TEXC, GX_CC_ZERO, GX_TEV_ADD, GX_CS_SCALE_2},  // BBLEND_MULTIPLY
        {GX_CC_ZERO, factor, GX_CC_TEXC, GX_CC_CPREV, GX_TEV_SUB},                     // BBLEND_SUBTRACT
        {GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC},                              // BBLEND_OPAQUE
        {GX_CC_CPREV, GX_CC_TEXC, GX_CC_APREV, GX_CC_ZERO},                            // BBLEND_DESTALPHA
        {GX_CC_ZERO, GX_CC_TEXC, GX_CC_APREV, GX_CC_CPREV},                            // BBLEND_DESTALPHAADD
    };
    // The cast makes negative numbers huge, so a type outside the table leaves the stage's colour
    // setup alone. Alpha is still set below.
    if (unsigned(type) < std::size(rows)) {
        const auto& row = rows[type];
        bSetStageColour(stage, row.a, row.b, row.c, row.d, row.op, row.scale);
    }
    // The comparison adds c to d where a equals b: an alpha of 0 becomes the stage's constant
    // alpha, any other stays itself.
    if (alphaTest)
        bSetStageAlpha(stage, alpha, GX_CA_ZERO, GX_CA_KONST, alpha, GX_TEV_COMP_A8_EQ);
    else
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, alpha);
}

// ---- Behind the texture stages

static void SwitchStages(int first, int end, int on) {
    for (int stage = first; stage < end; ++stage) bSwitchStage(stage, on);
}

// Returns the number of stages in use.
static int LayOutPostStages(int stage) {
    const uint32_t features = bRenderState.tevFeatures;
    if (features & BTEVFEATURE_GLOBALALPHA) {
        bSetPlainStage(stage, bMainColourChannel);
        // With a and d at zero this is A1 times the previous alpha; the colour passes through.
        bSetStageAlpha(stage, GX_CA_ZERO, GX_CA_A1, GX_CA_APREV, GX_CA_ZERO);
        ++stage;
    }
    if (features & BTEVFEATURE_SPECULAR) {
        bSetPlainStage(stage, GX_COLOR1A1);
        bSetStageColour(stage, GX_CC_CPREV, GX_CC_ZERO, GX_CC_ZERO, GX_CC_RASC);
        ++stage;
    }
    stage = bSetFrameWriteStage(stage);
    // The stage number also serves as texture map number, so it has to stay below kTextureStages.
    if (features & BTEVFEATURE_ZTEXTURE && stage < kTextureStages) {
        bSetPlainStage(stage, bMainColourChannel);
        GXLoadTexObj(bRenderState.zTexture, stage);
        // Has to follow bSetPlainStage, which sets an order without a texture.
        GXSetTevOrder(stage, bRenderState.stage[stage].coordinate, stage, bMainColourChannel);
        ++stage;
    }
    return stage;
}

void bSetNumberOfActiveStages(int stages, int phase) {
    _TBRenderStateInfo& r = bRenderState;
    // Phase 1 switched these stages off for the draw. They go on again first, because a new layout
    // can't bind to stages that are off.
    if (phase == 2) SwitchStages(r.textureStagesLaidOut, r.stagesInUse, 1);
    if (r.textureStagesLaidOut == stages && r.tevFeaturesLaidOut == r.tevFeatures) {
        if (phase == 1) SwitchStages(stages, r.stagesInUse, 0);
        return;
    }
    r.textureStages = r.textureStagesLaidOut = stages;
    r.tevFeaturesLaidOut = r.tevFeatures;
    r.stagesInUse = LayOutPostStages(stages);
    if (phase == 1) SwitchStages(stages, r.stagesInUse, 0);

    // For 2 texture stages with only global alpha and specular, stages 2 and 3 are in use, and 4
    // and 5 lose their textures here as far as they exist.
    for (int stage = r.stagesInUse; stage < r.stagesInUse + 2 && stage < kTextureStages; ++stage) {
        GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, bMainColourChannel);
        bSetTexture(stage, nullptr, bMainColourChannel, 1);
    }
    GXSetNumTevStages(r.stagesInUse);
}

int bSetFrameWriteStage(int stage) { return stage; }
