#include "bActor/renderMode.h"

#include "bActor/light.h"
#include "bDisplay/texture.h"

int bInitShaderSelector() { return 1; }
void bShutdownShaderSelector() {}

int baShaderSelect(_TBActorInstance*, int) { return 1; }
void baShaderDeselect(_TBActorInstance*, int) {}

static void SwitchStages(int first, int end, int on) {
    for (int stage = first; stage < end; ++stage) bdSetRenderState(BRENDERSTATE_STAGE, stage, on);
}

// A stage behind the texture stages, which passes on the previous colour and alpha unless told otherwise.
static void SetPostStage(int stage, uint32_t channel) {
    GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, channel);
    bRenderState.stage[stage].channel = channel;
    GXSetTevColorIn(stage, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_CPREV);
    GXSetTevAlphaIn(stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_APREV);
    GXSetTevColorOp(stage, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVPREV);
    GXSetTevAlphaOp(stage, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVPREV);
}

// Returns the number of stages in use.
static int LayOutPostStages(int stage) {
    const uint32_t features = bRenderState.tevFeatures;
    if (features & BTEVFEATURE_GLOBALALPHA) {
        SetPostStage(stage, bMainColourChannel);
        GXSetTevAlphaIn(stage, GX_CA_ZERO, GX_CA_A1, GX_CA_APREV, GX_CA_ZERO);
        ++stage;
    }
    if (features & BTEVFEATURE_SPECULAR) {
        SetPostStage(stage, GX_COLOR1A1);
        GXSetTevColorIn(stage, GX_CC_CPREV, GX_CC_ZERO, GX_CC_ZERO, GX_CC_RASC);
        ++stage;
    }
    stage = bSetFrameWriteStage(stage);
    if (features & BTEVFEATURE_ZTEXTURE && stage < kTextureStages) {
        SetPostStage(stage, bMainColourChannel);
        GXLoadTexObj(bRenderState.zTexture, stage);
        GXSetTevOrder(stage, bRenderState.stage[stage].coordinate, stage, bMainColourChannel);
        ++stage;
    }
    return stage;
}

void bSetNumberOfActiveStages(int stages, int phase) {
    _TBRenderStateInfo& r = bRenderState;
    if (phase == 2) SwitchStages(r.textureStagesLaidOut, r.stagesInUse, 1);
    if (r.textureStagesLaidOut == stages && r.tevFeaturesLaidOut == r.tevFeatures) {
        if (phase == 1) SwitchStages(stages, r.stagesInUse, 0);
        return;
    }
    r.textureStages = r.textureStagesLaidOut = stages;
    r.tevFeaturesLaidOut = r.tevFeatures;
    r.stagesInUse = LayOutPostStages(stages);
    if (phase == 1) SwitchStages(stages, r.stagesInUse, 0);

    for (int stage = r.stagesInUse; stage < r.stagesInUse + 2 && stage < kTextureStages; ++stage) {
        GXSetTevOrder(stage, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, bMainColourChannel);
        bSetTexture(stage, nullptr, bMainColourChannel, 1);
    }
    GXSetNumTevStages(r.stagesInUse);
}

int bSetFrameWriteStage(int stage) { return stage; }
