/*
 * Draws actors in special ways by changing global state around a pass: render states, texture
 * stages, colour channels and the functions that draw vertex buffers. A table gives each mode its
 * set-up and shut-down; baShaderSelect calls the first, baShaderDeselect the second, with the same
 * instance and slot. A pass has to be closed before another is opened, because the stage count to
 * return to is kept in a single variable and what a set-up pushes or locks is undone only by its
 * shut-down. A mode's settings lie in renderModeData under the same slot as the mode.
 */
#include "bActor/renderMode.h"

#include <algorithm>
#include <iterator>

#include "bActor/instance.h"
#include "bActor/light.h"
#include "bActor/stages.h"
#include "bDisplay/texture.h"
#include "bKernel/log.h"
#include "bMaths/matrix.h"
#include "bMaths/vector.h"

// Written by DrawMovedAlongNormals and read at each draw by bdDrawPrimitiveShaderScaled, so it has
// to stay unchanged for the whole pass.
float bShaderScale[3];

int bInitShaderSelector() { return 1; }
void bShutdownShaderSelector() {}

template <typename Data>
static const Data& DataOf(const _TBActorInstance* instance, int slot) {
    // The slot's data has no type of its own: Data must be the one that belongs to the mode in
    // that slot, and the pointer must not be NULL.
    return *static_cast<const Data*>(instance->renderModeData[slot]);
}

template <typename Data>
static GXColor ColourOf(const Data& data, int alpha) {
    // The components are cut to a byte, so they have to lie between 0 and 255.
    return {uint8_t(data.red), uint8_t(data.green), uint8_t(data.blue), uint8_t(alpha)};
}

// ---- Other drawers

static void DrawWith(_TBVertexBufferDraw draw) { bDrawPrimitiveActor = bDrawPrimitiveActorIndexed = draw; }

static void DrawAsUsual() { bInitActorPlatformSpecific(); }

static void DrawMovedAlongNormals(float width) {
    std::ranges::fill(bShaderScale, width);
    DrawWith(bDrawPrimitiveVBShaderScaled);
}

void bdDrawPrimitiveShaderScaled(uint32_t kind, const void* vertices, int count, uint32_t type) {
    bDrawPrimitiveScaled(kind, vertices, count, type, bShaderScale);
}

// ---- One colour in place of textures, vertex colours and light

static void BeginFlatColour(GXColor colour) {
    bdPushRenderState(BRENDERSTATE_LIGHTING, 0);
    bSwitchStage(0, 0);
    GXSetTevColor(GX_TEVREG0, colour);
    // A stage computes d + (1 - c) * a + c * b. With the first three inputs zero only the last
    // comes out, here the colour in register 0.
    bSetStageColour(0, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_C0);
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_A0);
}

static void EndFlatColour() {
    bdPopRenderState(BRENDERSTATE_LIGHTING);
    bSwitchStage(0, 1);
    bSetTexture(0, nullptr, bMainColourChannel, 1);
}

static void bSetupShadowShader(_TBActorInstance* instance, int slot) {
    BeginFlatColour(ColourOf(DataOf<_TBColourData>(instance, slot), 255));
}

static void bShutdownShadowShader(_TBActorInstance*, int) { EndFlatColour(); }

// Shared by outline and shell: the mesh, widened along its normals, in one colour. A mode that
// wants other inputs on stage 0 has to set them after this call.
static void BeginShell(const _TBOutlineData& data) {
    DrawMovedAlongNormals(data.width);
    BeginFlatColour(ColourOf(data, data.alpha));
}

static void EndShell() {
    DrawAsUsual();
    EndFlatColour();
}

// Only the inside of the far half is drawn, which shows as a rim around the actor.
static void bSetupOutlineShader(_TBActorInstance* instance, int slot) {
    BeginShell(DataOf<_TBOutlineData>(instance, slot));
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_FRONT);
}

static void bShutdownOutlineShader(_TBActorInstance*, int) {
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    EndShell();
}

// ---- A light of the mode's own, on the first colour channel

constexpr uint32_t kModeLight = GX_LIGHT7;  // the scene's lights never reach it

static void ShineOnFirstChannel(const GXLightObj& light, GXDiffuseFn diffuse, GXAttnFn attenuation, GXColor ambient,
                                GXColor material) {
    // The channel gives the material times the sum of ambient and light, limited to the range of a
    // byte. Both colours come from registers, so vertex colours play no part.
    GXLoadLightObjImm(&light, kModeLight);
    GXSetChanCtrl(GX_COLOR0A0, GX_ENABLE, GX_SRC_REG, GX_SRC_REG, kModeLight, diffuse, attenuation);
    GXSetChanAmbColor(GX_COLOR0A0, ambient);
    GXSetChanMatColor(GX_COLOR0A0, material);
}

// From the viewer to the actor: what faces the viewer is brightest.
static void ShineFromViewer(const _TBActorInstance* instance, GXColor colour) {
    float direction[4] = {};
    bmVectorCombine(direction, instance->position, 1, bViewInfo.position, -1);
    bmVectorNorm(direction, direction);
    bmMatMultiplyVector(bViewMatrix, direction);
    GXLightObj light;
    GXInitLightColor(&light, colour);
    // The light stands at the origin of view space, which is the eye, and so its direction is
    // turned into view space too.
    GXInitLightPos(&light, 0, 0, 0);
    GXInitLightDir(&light, direction[0], direction[1], direction[2]);
    // The light weakens with the cosine of the angle to its direction, but not with distance.
    GXInitLightAttn(&light, 0, 1, 0, 1, 0, 0);
    ShineOnFirstChannel(light, GX_DF_CLAMP, GX_AF_SPOT, {0, 0, 0, 0}, {255, 255, 255, 255});
}

static void bSetupShellShader(_TBActorInstance* instance, int slot) {
    const auto& data = DataOf<_TBOutlineData>(instance, slot);
    BeginShell(data);
    // Replaces the even alpha of BeginShell by that of the light. With an alpha of 128 the shell
    // has about 128 where it faces the viewer and fades to 0 towards its rim.
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA);
    GXSetTevOrder(0, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, GX_COLOR0A0);
    ShineFromViewer(instance, ColourOf(data, data.alpha));
    bdPushRenderState(BRENDERSTATE_BLENDING, 1);
    // Blending stays locked on for the pass; the shut-down takes the lock off before it pops the
    // state.
    bdLockRenderState(BRENDERSTATE_BLENDING);
}

static void bShutdownShellShader(_TBActorInstance*, int) {
    bdUnlockRenderState(BRENDERSTATE_BLENDING);
    bdPopRenderState(BRENDERSTATE_BLENDING);
    EndShell();
}

// The surface keeps its colours, unlit on the second channel, and stage 1 makes something of the light on the
// first.
static void BeginSecondStage() {
    bdSetRenderState(BRENDERSTATE_FILTER, BFILTER_NEAR);
    bSetNoofColourChannels(2, 0);
    GXSetChanCtrl(GX_COLOR1A1, GX_DISABLE, GX_SRC_REG, GX_SRC_VTX, GX_LIGHT_NULL, GX_DF_NONE, GX_AF_NONE);
    bSetPlainStage(1, GX_COLOR0A0);
    // Only noted here: baShaderSelect makes the count active after the set-up, and
    // baShaderDeselect returns to the old one.
    bRenderState.textureStages = 2;
}

static void EndSecondStage() {
    bSwitchStage(1, 1);
    bdDisableTextureMatrix(1);
    bSetTexture(1, nullptr, GX_COLOR0A0, 1);
    bSetNoofColourChannels(1, 1);
    bdSetTexture(0, bRenderState.stage[0].texture);  // back to the first channel
    bdSetRenderState(BRENDERSTATE_FILTER, BFILTER_LINEAR);
}

// Red tells how much a point faces the light and green the row: together they pick a colour of the ramp.
static void bSetupCartoonShader(_TBActorInstance* instance, int slot) {
    const auto& data = DataOf<_TBCartoonData>(instance, slot);
    BeginSecondStage();
    if (data.ramp) {
        bdEnableTextureMatrix(1, BTEXMATRIX_COLOUR);
        bSetTexture(1, data.ramp, GX_COLOR0A0, 1);
        // Multiplies the result of stage 0 by the colour from the ramp. Without a ramp the plain
        // stage remains.
        bSetStageColour(1, GX_CC_ZERO, GX_CC_CPREV, GX_CC_TEXC, GX_CC_ZERO);
    }
    bSwitchStage(1, 0);

    const int rowHeight = data.ramp ? 256 / data.ramp->height : 0;
    // Aims at the middle of the row, away from its neighbours. For row 1 of 4 that is 64 + 32 =
    // 96, or 0.375 of the height. The row has to be below the height, or the value no longer fits
    // into the byte.
    const int middle = data.ramp ? data.row * 256 / data.ramp->height + rowHeight / 2 : 0;
    float position[4];
    bmMatMultiplyVector2(position, bViewMatrix, data.light->position);
    GXLightObj light;
    GXInitLightColor(&light, {255, 0, 0, 255});
    GXInitLightPos(&light, position[0], position[1], position[2]);
    // The light has only red and the ambient colour only green, so the two coordinates don't mix.
    // Red stops at 0 for points that face away from the light, and distance has no effect.
    ShineOnFirstChannel(light, GX_DF_SIGN, GX_AF_NONE, {0, uint8_t(middle), 0, 255}, {255, 255, 0, 255});
}

static void bShutdownCartoonShader(_TBActorInstance*, int) { EndSecondStage(); }

// What faces away from the viewer by more than the threshold turns black. The surface is solid.
static void bSetupOutlineTextureShader(_TBActorInstance* instance, int slot) {
    const auto threshold = uint8_t(DataOf<_TBThresholdData>(instance, slot).grey);
    BeginSecondStage();
    GXSetTevColor(GX_TEVREG0, {threshold, threshold, threshold, threshold});
    // Compares the red of the light with the threshold and passes the colour of stage 0 only if it
    // is greater. With a threshold of 64, a red of 65 keeps the surface and 64 turns it black.
    bSetStageColour(1, GX_CC_RASC, GX_CC_C0, GX_CC_CPREV, GX_CC_ZERO, GX_TEV_COMP_R8_GT);
    bSetStageAlpha(1, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_KONST);
    bSwitchStage(1, 0);
    ShineFromViewer(instance, {255, 0, 0, 255});
}

static void bShutdownOutlineTextureShader(_TBActorInstance*, int) { EndSecondStage(); }

// ---- Environment

static void MergeEnvironment(const _TBEnvironmentData& e) {
    // The mixing happens between the texture stages, so the result must replace what is in the
    // frame buffer instead of being blended again.
    bdPushRenderState(BRENDERSTATE_BLENDMODE, BBLEND_OPAQUE);
    // The weight of the environment is the alpha of the stage before or, without either flag, the
    // amount in register 0. If both flags are set, this one wins.
    if (e.flags & BENVIRONMENT_KONSTALPHA)
        bSetupTexureStageForBlending(e.stage, e.blend, GX_CC_APREV, GX_CA_KONST, 0);
    else if (e.flags & BENVIRONMENT_TEXTUREALPHA)
        bSetupTexureStageForBlending(e.stage, e.blend, GX_CC_APREV, GX_CA_APREV, 1);
    else
        bSetupTexureStageForBlending(e.stage, e.blend, GX_CC_A0, GX_CA_APREV, 0);
}

static void AddEnvironment(const _TBEnvironmentData& e) {
    // The alpha of a previous stage exists only above stage 0; on stage 0 the amount is used in
    // spite of the flags.
    const bool byAlpha = e.stage > 0 && e.flags & (BENVIRONMENT_KONSTALPHA | BENVIRONMENT_TEXTUREALPHA);
    bdPushRenderState(BRENDERSTATE_BLENDMODE, e.blend);
    // This pass draws the same surface again at equal depth, which a strict comparison would
    // reject.
    bdPushRenderState(BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LEQUAL);
    bSetStageColour(e.stage, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC);
    bSetStageAlpha(e.stage, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, byAlpha ? GX_CA_APREV : GX_CA_A0);
}

static void bSetupEnvironmentShader(_TBActorInstance* instance, int slot) {
    // Takes x and y of the normal from -1..1 to 0..1, with y turned over since t runs downwards,
    // and drops z. A normal straight at the viewer picks the middle of the map, (0.5, 0.5).
    constexpr float kNormalToMap[4][4] = {{0.5f}, {0, -0.5f}, {}, {0.5f, 0.5f, 1, 1}};
    const auto& e = DataOf<_TBEnvironmentData>(instance, slot);
    bdEnableTextureMatrix(e.stage, BTEXMATRIX_NORMALPOST);
    // A failure is only logged. The set-up goes on, so the shut-down finds the states that it
    // pops.
    if (!bSetTexture(e.stage, e.texture, bMainColourChannel, 1)) {
        bkPrintf("Failed to set environment texture on stage %d\n", e.stage);
    }
    bCalcTotalMatrix();
    bdSetTextureMatrix(e.stage, bNormalMatrix, kNormalToMap);
    bSwitchStage(e.stage, 0);
    // One more than the stage's number: as a count it includes the stages below, and 0 is left to
    // mean no environment.
    bRenderState.environmentStage = bRenderState.textureStages = e.stage + 1;

    bdPushRenderState(BRENDERSTATE_BLENDING, 1);
    bdLockRenderState(BRENDERSTATE_BLENDING);
    // Both ways of drawing read the amount from the alpha of this register.
    GXSetTevColor(GX_TEVREG0, {0, 0, 0, uint8_t(e.amount)});
    if (e.flags & BENVIRONMENT_MERGED)
        MergeEnvironment(e);
    else
        AddEnvironment(e);
}

static void bShutdownEnvironmentShader(_TBActorInstance* instance, int slot) {
    const auto& e = DataOf<_TBEnvironmentData>(instance, slot);
    bRenderState.environmentStage = 0;
    bSwitchStage(e.stage, 1);
    bdDisableTextureMatrix(e.stage);
    bdSetTexture(e.stage, nullptr);
    bdUnlockRenderState(BRENDERSTATE_BLENDING);
    bdPopRenderState(BRENDERSTATE_BLENDING);
    bdPopRenderState(BRENDERSTATE_BLENDMODE);
    // Only AddEnvironment pushed this state. The flag must therefore be the same as at the set-up,
    // and baOptimiseActorRenderModes, which may set it, must not run in between.
    if (!(e.flags & BENVIRONMENT_MERGED)) bdPopRenderState(BRENDERSTATE_DEPTHCOMPARE);
}

// The base pass of an environment that multiplies can't be merged, but it leaves the alpha that it needs.
int baOptimiseActorRenderModes(_TBActorInstance* instance) {
    EBActRenderMode(&mode)[kRenderModeSlots] = instance->renderMode;
    // The result is the number of slots in use: 2 for a plain pass with an environment, 1 once
    // they are merged.
    const int slotsInUse = kRenderModeSlots - int(std::ranges::count(mode, BRENDERMODE_NONE));
    if (mode[0] != BRENDERMODE_PLAIN || mode[1] != BRENDERMODE_ENVIRONMENT || mode[2] != BRENDERMODE_NONE) {
        return slotsInUse;
    }
    auto* const e = static_cast<_TBEnvironmentData*>(instance->renderModeData[1]);
    // An environment that already has a higher stage is left as it is, so a second call changes
    // nothing.
    if (e->stage != 0) return slotsInUse;
    if (e->blend != BBLEND_MULTIPLY) {
        // The base texture keeps stage 0 and the environment goes on top of it in the same pass.
        // This writes to the data that the slot points to, so whoever shares that data sees the
        // change.
        e->stage = 1;
        e->flags |= BENVIRONMENT_MERGED;
        baSetActorRenderMode(instance, 0, BRENDERMODE_ENVIRONMENT, e);
        baSetActorRenderMode(instance, 1, BRENDERMODE_NONE, nullptr);
        return 1;
    }
    if (e->flags & (BENVIRONMENT_KONSTALPHA | BENVIRONMENT_TEXTUREALPHA)) {
        // It remains a pass of its own, but on stage 1, so that stage 0 can supply the alpha that
        // AddEnvironment reads.
        e->stage = 1;
        mode[0] = e->flags & BENVIRONMENT_KONSTALPHA ? BRENDERMODE_SOLIDTEXTUREANDVERTEX : BRENDERMODE_SOLIDTEXTURE;
    }
    return slotsInUse;
}

// ---- Modes that change little

static void bSetupZOnlyShader(_TBActorInstance*, int) { GXSetColorUpdate(GX_FALSE); }

static void bShutdownZOnlyShader(_TBActorInstance*, int) {
    // The set-up went past the recorded render state, which still holds the mask from before;
    // sending it again undoes the change.
    bSetRenderState(BRENDERSTATE_WRITEMASK, bdGetRenderState(BRENDERSTATE_WRITEMASK));
}

static void BeginLines(_TBVertexBufferDraw draw) {
    DrawWith(draw);
    bdSetTexture(0, nullptr);
    bSwitchStage(0, 0);
}

static void EndLines(_TBActorInstance*, int) {
    DrawAsUsual();
    bSwitchStage(0, 1);
}

static void bSetupLineDrawShader(_TBActorInstance* instance, int slot) {
    const auto& data = DataOf<_TBColourData>(instance, slot);
    const GXColor colour = ColourOf(data, data.alpha);
    std::ranges::copy(std::initializer_list{colour.r, colour.g, colour.b, colour.a}, bLineColour);
    BeginLines(bDrawPrimitiveVBLineDraw);
}

static void bSetupNormalVectorShader(_TBActorInstance* instance, int slot) {
    bNormalLength = float(DataOf<_TBNormalLengthData>(instance, slot).length);
    BeginLines(bDrawPrimitiveVBNormalVector);
}

static void SetOwnAlpha(_GXTevAlphaArg alpha) {
    bRenderState.stage[0].alphaManaged = 0;
    // The alpha is doubled and limited, so 64 becomes 128, and 128 or more is fully opaque.
    // Clearing alphaManaged marks the stage's alpha as the mode's own until the shut-down.
    bSetStageAlpha(0, GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, alpha, GX_TEV_ADD, GX_CS_SCALE_2);
}

static void bSetupSolidTextureShader(_TBActorInstance*, int) { SetOwnAlpha(GX_CA_RASA); }
static void bSetupSolidTextureAndVertexShader(_TBActorInstance*, int) { SetOwnAlpha(GX_CA_KONST); }

static void bShutdownSolidTextureShader(_TBActorInstance*, int) {
    bRenderState.stage[0].alphaManaged = 1;
    // Derives the alpha inputs anew from the present texture and blending state, which may have
    // changed during the pass.
    bSetAlphaEnable(0, bRenderState.stage[0].texture, bdGetRenderState(BRENDERSTATE_BLENDING));
}

// ---- The selector

constexpr struct {
    // The mode's value is the index into the table, so the entries have to follow the order of the
    // enumeration. Modes without functions need no change of state.
    void (*setUp)(_TBActorInstance* instance, int slot) = nullptr;
    void (*shutDown)(_TBActorInstance* instance, int slot) = nullptr;
} shader[] = {
    {},  // BRENDERMODE_NONE
    {},  // BRENDERMODE_PLAIN
    {bSetupCartoonShader, bShutdownCartoonShader},
    {bSetupZOnlyShader, bShutdownZOnlyShader},
    {bSetupOutlineShader, bShutdownOutlineShader},
    {bSetupShellShader, bShutdownShellShader},
    {bSetupEnvironmentShader, bShutdownEnvironmentShader},
    {},  // BRENDERMODE_PLAINNORMALS
    {bSetupShadowShader, bShutdownShadowShader},
    {bSetupOutlineTextureShader, bShutdownOutlineTextureShader},
    {bSetupLineDrawShader, EndLines},
    {bSetupNormalVectorShader, EndLines},
    {bSetupSolidTextureShader, bShutdownSolidTextureShader},
    {bSetupSolidTextureAndVertexShader, bShutdownSolidTextureShader},
};
// Catches a missing entry, but not two that are swapped.
static_assert(std::size(shader) == BRENDERMODE_COUNT);

static int basicStages;  // in use outside of the mode

int baShaderSelect(_TBActorInstance* instance, int slot) {
    // Has to be read before the set-up, which may raise the count.
    basicStages = bRenderState.textureStages;
    const auto& mode = shader[instance->renderMode[slot]];
    if (mode.setUp) mode.setUp(instance, slot);
    bSetNumberOfActiveStages(bRenderState.textureStages, 1);
    return 1;
}

void baShaderDeselect(_TBActorInstance* instance, int slot) {
    // The mode is looked up again, so the slot must still hold the one that was selected;
    // otherwise the wrong shut-down runs.
    const auto& mode = shader[instance->renderMode[slot]];
    if (mode.shutDown) mode.shutDown(instance, slot);
    bRenderState.textureStages = basicStages;
    bSetNumberOfActiveStages(basicStages, 2);
}
