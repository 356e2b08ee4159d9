/*
 * Keeps a record of the render states in bRenderState and passes changes on to GX at once. The bd
 * calls for setting, pushing, popping and restoring go through bdSetRenderState, which drops the
 * change if the state is locked and otherwise hands it to bSetRenderState. That one stores the
 * value first and then applies it, since its helpers read their input back from the record. Each
 * state has its own stack and lock count, so pushes and pops of different states need not be
 * nested in one another.
 */
#include "bDisplay/renderState.h"

#include "bActor/light.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/log.h"

_TBRenderStateInfo bRenderState;

constexpr GXCullMode kCullModes[] = {GX_CULL_NONE, GX_CULL_BACK, GX_CULL_FRONT};

// Indexed by EBDepthCompare, whose order differs from that of GXCompare, so a value must not be
// cast straight across.
constexpr GXCompare kDepthCompares[] = {GX_NEVER,  GX_ALWAYS, GX_LEQUAL, GX_LESS,
                                        GX_GEQUAL, GX_GEQUAL, GX_EQUAL,  GX_NEQUAL};

constexpr struct {
    GXBlendFactor source, destination;
    GXBlendMode mode = GX_BM_BLEND;
} kBlendModes[] = {
    {GX_BL_SRCALPHA, GX_BL_INVSRCALPHA},          // BBLEND_ALPHA
    {GX_BL_SRCALPHA, GX_BL_ONE},                  // BBLEND_ADD
    {GX_BL_DSTCLR, GX_BL_SRCCLR},                 // BBLEND_MULTIPLY
    {GX_BL_SRCALPHA, GX_BL_ONE, GX_BM_SUBTRACT},  // BBLEND_SUBTRACT
    {GX_BL_ONE, GX_BL_ZERO},                      // BBLEND_OPAQUE
    {GX_BL_DSTALPHA, GX_BL_INVDSTALPHA},          // BBLEND_DESTALPHA
    {GX_BL_DSTALPHA, GX_BL_ONE},                  // BBLEND_DESTALPHAADD
};

// Some values come from stored data: an unknown one counts as 0.
template <class T, size_t rows>
static const T& Row(const T (&table)[rows], uint32_t value) {
    return table[value < rows ? value : 0];
}

static uint32_t Value(EBRenderState state) { return bRenderState.state[state].value; }

static void RebindTexture(int stage) {
    const _TBTextureStage& s = bRenderState.stage[stage];
    if (s.texture) bSetTexture(stage, s.texture, s.channel, 0);
}

static void ApplyDepthMode() {
    // One GX call takes both states, so a change of either sends both. The test stays on even for
    // BDEPTH_ALWAYS, because GX writes no depth while it is off.
    GXSetZMode(true, Row(kDepthCompares, Value(BRENDERSTATE_DEPTHCOMPARE)), Value(BRENDERSTATE_DEPTHWRITE) != 0);
}

static void ApplyFog() {
    const GXFogType type = Value(BRENDERSTATE_FOG) ? GX_FOG_PERSP_LIN : GX_FOG_NONE;
    // The clip planes are part of the call, so fog has to be sent again when they change;
    // bUpdateFog does that.
    GXSetFog(type, bRenderState.fogStart, bRenderState.fogEnd, bViewInfo.nearPlane, bViewInfo.farPlane,
             bRenderState.fogColour);
}

static void ApplyWriteMask(uint32_t mask) {
    // Cleared first, so that going back from another mask to one of the four below also drops the
    // feature bit.
    bRenderState.tevFeatures &= ~BTEVFEATURE_OTHERMASK;
    switch (mask) {
        case BWRITE_ALL:
        case BWRITE_NONE:
        case BWRITE_COLOUR:
        case BWRITE_ALPHA:
            GXSetColorUpdate(mask == BWRITE_ALL || mask == BWRITE_COLOUR);
            GXSetAlphaUpdate(mask == BWRITE_ALL || mask == BWRITE_ALPHA);
            break;
        // GX can only switch colour and alpha as a whole. Another mask leaves both switches as
        // they were and is handed on as a TEV feature.
        default: bRenderState.tevFeatures |= BTEVFEATURE_OTHERMASK;
    }
}

void bSetRenderState(uint32_t state, uint32_t value, uint32_t param) {
    if (state >= BRENDERSTATE_UNUSED && bIsVerbose(BVERBOSE_DISPLAY)) {
        bkPrintf("bdSetRenderState: Unknown renderstate %d\n", state);
    }
    if (state >= BRENDERSTATE_COUNT) return;
    // Only filter, wrap and object matrix skip an unchanged value. The others are sent again,
    // which bUpdateFog relies on when it sets the fog state to the value it already has.
    const bool changed = value != bRenderState.state[state].value;
    bRenderState.state[state] = {value, param};

    switch (state) {
        case BRENDERSTATE_FILTER:
            // The filter applies to all eight texture stages, while the wrap state below belongs
            // to stage 0 alone.
            for (int stage = 0; changed && stage < kTextureStages; ++stage) RebindTexture(stage);
            break;
        case BRENDERSTATE_WRAP:
            if (!changed) break;
            bRenderState.stage[0].wrap = value;
            RebindTexture(0);
            break;
        case BRENDERSTATE_LIGHTING: bUpdateColourChannelStatus(); break;
        case BRENDERSTATE_CULL: GXSetCullMode(Row(kCullModes, value)); break;
        case BRENDERSTATE_DEPTHWRITE:
        case BRENDERSTATE_DEPTHCOMPARE: ApplyDepthMode(); break;
        case BRENDERSTATE_BLENDING:
            // Switching blending also changes which row bSetAlphaBlendMode picks, so the stored
            // mode is applied anew.
            bSetAlphaBlendMode(Value(BRENDERSTATE_BLENDMODE));
            bSetAlphaEnable(0, bRenderState.stage[0].texture, value);
            break;
        case BRENDERSTATE_FOG: ApplyFog(); break;
        case BRENDERSTATE_BLENDMODE: bSetAlphaBlendMode(value); break;
        case BRENDERSTATE_WRITEMASK: ApplyWriteMask(value); break;
        case BRENDERSTATE_OBJECTMATRIX: bDirtyMatrix |= changed; break;
        // The state's record holds only the stage switched last; the switch of each stage is kept
        // in its enabled field.
        case BRENDERSTATE_STAGE:
            if (value < kStages) bRenderState.stage[value].enabled = param;
            break;
    }
}

void bSetAlphaBlendMode(uint32_t mode) {
    // With blending off the opaque row is used, whatever the mode. With it on, BBLEND_NONE (255)
    // lies beyond the seven rows and falls back to row 0, alpha.
    const auto& row = Row(kBlendModes, Value(BRENDERSTATE_BLENDING) ? mode : BBLEND_OPAQUE);
    GXSetBlendMode(row.mode, row.source, row.destination, GX_LO_NOOP);
}

// Stage 0 shares its wrap bits with BRENDERSTATE_WRAP, so both are written together and a lock on
// the state refuses the change with 0. The texture is not bound again here, unlike when the state
// is set.
int bSetWrapMode(int stage, uint32_t bits) {
    if (stage == 0) {
        if (bRenderState.lock[BRENDERSTATE_WRAP]) return 0;
        bRenderState.state[BRENDERSTATE_WRAP].value = bits;
    }
    bRenderState.stage[stage].wrap = bits;
    return 1;
}

void bdSetRenderState(uint32_t state, uint32_t value, uint32_t param) {
    // An unknown state has no lock to look up; it goes on to bSetRenderState, which reports and
    // drops it.
    if (state < BRENDERSTATE_COUNT && bRenderState.lock[state]) return;
    bSetRenderState(state, value, param);
}

uint32_t bdGetRenderState(uint32_t state, uint32_t* param) {
    if (param) *param = bRenderState.state[state].param;
    return bRenderState.state[state].value;
}

void bdPushRenderState(uint32_t state, uint32_t value, uint32_t param) {
    int32_t& depth = bRenderState.depth[state];
    // The depth is counted even when the stack is full, so that pushes and pops stay paired. The
    // 16th push saves nothing and makes the depth 16; its pop brings it to 15 and restores
    // nothing, and the next pop restores entry 14. A push on a locked state still saves and
    // counts, though the new value is dropped.
    if (depth < kRenderStateDepth) bRenderState.stack[depth][state] = bRenderState.state[state];
    ++depth;
    bdSetRenderState(state, value, param);
}

void bdPopRenderState(uint32_t state) {
    int32_t& depth = bRenderState.depth[state];
    if (depth == 0) return;
    if (--depth >= kRenderStateDepth) return;  // its push found the stack full
    const _TBRenderStateValue saved = bRenderState.stack[depth][state];
    bdSetRenderState(state, saved.value, saved.param);
}

int bdLockRenderState(uint32_t state) { return ++bRenderState.lock[state]; }

void bdUnlockRenderState(uint32_t state) {
    // An unlock too many does nothing. Values that were refused during the lock are not applied
    // afterwards.
    if (bRenderState.lock[state]) --bRenderState.lock[state];
}

void bdSaveRenderStates(_TBSavedRenderStates* saved) { *saved = bRenderState.state; }

void bdRestoreRenderStates(const _TBSavedRenderStates* saved) {
    for (uint32_t state = 0; state < BRENDERSTATE_COUNT; ++state) {
        const _TBRenderStateValue& value = (*saved)[state];
        // Locked states keep their present value, and equal ones are skipped to spare GX calls.
        if (value != bRenderState.state[state]) bdSetRenderState(state, value.value, value.param);
    }
}

void bSetDefaultRenderStates() {
    // This also empties the push stacks and drops all locks, so a push made before it can no
    // longer be popped.
    bRenderState = {};
    bRenderState.textureStages = bRenderState.stagesInUse = 1;
    bRenderState.tevFeaturesLaidOut = 1;  // differs from the features, so that the first draw lays out the stages
    for (int stage = 0; stage < kStages; ++stage) bRenderState.stage[stage].coordinate = stage;
    bRenderState.fogStart = 10;
    bRenderState.fogEnd = 10000;
    bRenderState.fogScale = 1.0f / 9990;
    bRenderState.fogColour.a = 255;
    bSetInitialRenderStates(kStages);
    bSetAlphaEnable(0, nullptr, 0);
}

void bSetInitialRenderStates(int stageCount) {
    // The position in the table is the state number, so a new state in the enumeration needs its
    // row at the same place. The table ends before BRENDERSTATE_STAGE, which the first loop
    // handles stage by stage.
    constexpr uint32_t kInitial[] = {
        0,  // BRENDERSTATE_NONE
        BFILTER_LINEAR,
        BWRAP_REPEAT,
        0,  // lighting
        BCULL_NONE,
        1,  // depth write
        0,  // blending
        BDEPTH_LESS,
        0,    // fog
        255,  // the flip clears everything
        BBLEND_ALPHA,
        BWRITE_ALL,
        0,  // object matrix
    };
    for (int stage = 0; stage < stageCount; ++stage) bSetRenderState(BRENDERSTATE_STAGE, stage, 1);
    for (uint32_t state = 0; state < std::size(kInitial); ++state) bSetRenderState(state, kInitial[state]);
}
