// The fifteen render states through which every layer sets up the graphics processor, and the texture stages.
// A state acts at once. Bracket a piece of drawing with bdPushRenderState and bdPopRenderState (15 deep).
#pragma once

#include <array>
#include <cstdint>

#include "console/gx.h"

struct _TBTexture;

enum EBRenderState : uint32_t {
    BRENDERSTATE_NONE,
    BRENDERSTATE_FILTER,        // EBTextureFilter
    BRENDERSTATE_WRAP,          // wrap bits of stage 0
    BRENDERSTATE_LIGHTING,      // on or off
    BRENDERSTATE_CULL,          // EBCull
    BRENDERSTATE_DEPTHWRITE,    // on or off
    BRENDERSTATE_BLENDING,      // on or off
    BRENDERSTATE_DEPTHCOMPARE,  // EBDepthCompare
    BRENDERSTATE_FOG,           // on or off
    BRENDERSTATE_FLIPCLEAR,     // EBClearFlag: what the flip clears
    BRENDERSTATE_BLENDMODE,     // EBBlendMode
    BRENDERSTATE_WRITEMASK,     // EBWriteMask
    BRENDERSTATE_OBJECTMATRIX,  // on: projection mode 0 uses the object matrix
    BRENDERSTATE_STAGE,         // value: a texture stage; param: on or off
    BRENDERSTATE_UNUSED,
    BRENDERSTATE_COUNT
};

enum EBTextureFilter : uint32_t {
    BFILTER_NEAR = 1,
    BFILTER_LINEAR,
    BFILTER_NEARMIPNEAR,
    BFILTER_LINEARMIPNEAR,
    BFILTER_LINEARMIPLINEAR
};
enum EBWrap : uint32_t { BWRAP_REPEATS = 1, BWRAP_REPEATT = 2, BWRAP_REPEAT = 3, BWRAP_CLAMP = 12 };
enum EBCull : uint32_t { BCULL_NONE, BCULL_BACK, BCULL_FRONT };
enum EBDepthCompare : uint32_t {
    BDEPTH_NEVER,
    BDEPTH_ALWAYS,
    BDEPTH_LEQUAL,
    BDEPTH_LESS,
    BDEPTH_GEQUAL,
    BDEPTH_GEQUAL2,  // the same test as BDEPTH_GEQUAL
    BDEPTH_EQUAL,
    BDEPTH_NEQUAL
};
enum EBBlendMode : uint32_t {
    BBLEND_ALPHA,
    BBLEND_ADD,
    BBLEND_MULTIPLY,  // doubled
    BBLEND_SUBTRACT,
    BBLEND_OPAQUE,
    BBLEND_DESTALPHA,
    BBLEND_DESTALPHAADD,
    BBLEND_NONE = 255  // stored in textures that bring no blend mode of their own
};
enum EBWriteMask : uint32_t { BWRITE_NONE = 0, BWRITE_ALL = 1, BWRITE_COLOUR = 14, BWRITE_ALPHA = 16 };

enum EBTevFeature : uint32_t {
    BTEVFEATURE_GLOBALALPHA = 1,
    BTEVFEATURE_SPECULAR = 2,
    BTEVFEATURE_OTHERMASK = 4,
    BTEVFEATURE_ZTEXTURE = 8
};

enum EBTextureMatrixType : int32_t {
    BTEXMATRIX_NONE = 0,
    BTEXMATRIX_POSITION = 1,
    BTEXMATRIX_NORMAL = 2,
    BTEXMATRIX_POSITIONPOST = 3,  // the POST types are normalised and go through the post matrix too
    BTEXMATRIX_NORMALPOST = 4,
    BTEXMATRIX_TEXCOORD = 5,
    BTEXMATRIX_TEXCOORDPOST = 6,
    BTEXMATRIX_IDENTITY = 7,
    BTEXMATRIX_COLOUR = 9
};

constexpr int kTextureStages = 8;     // stages that can hold a texture
constexpr int kStages = 16;           // the stages of the layout behind them come on top
constexpr uint32_t kNoChannel = 255;  // no colour channel was given to the stage yet
constexpr int kRenderStateDepth = 15;

struct _TBRenderStateSetting {
    EBRenderState state;
    uint32_t value;
};

struct _TBRenderStateValue {
    uint32_t value = 0, param = 0;
    bool operator==(const _TBRenderStateValue&) const = default;
};

using _TBSavedRenderStates = std::array<_TBRenderStateValue, BRENDERSTATE_COUNT>;

// What the graphics processor was given with a stage's texture.
struct _TBTextureUpload {
    uint32_t filter = 0, wrap = 0, version = 0;
    bool operator==(const _TBTextureUpload&) const = default;
};

struct _TBTextureStage {
    _TBTexture* texture = nullptr;
    _TBTextureUpload uploaded;
    uint32_t channel = kNoChannel;
    int32_t enabled = 0;       // a stage that is off ignores binds
    int32_t alphaManaged = 1;  // binds and blending set the stage's alpha inputs
    uint32_t wrap = BWRAP_REPEAT;
    EBTextureMatrixType matrixType = BTEXMATRIX_NONE;
    int32_t scrolls = 0;
    int32_t coordinate = 0;
};

struct _TBRenderStateInfo {
    _TBTextureStage stage[kStages];

    float fogStart = 0, fogEnd = 0, fogScale = 0;
    GXColor fogColour = {};

    _TBSavedRenderStates state = {};
    _TBSavedRenderStates stack[kRenderStateDepth] = {};
    int32_t depth[BRENDERSTATE_COUNT] = {};
    int32_t lock[BRENDERSTATE_COUNT] = {};

    uint32_t tevFeatures = 0;
    uint32_t tevFeaturesLaidOut = 0;
    int32_t textureStages = 0;
    int32_t textureStagesLaidOut = 0;
    int32_t stagesInUse = 0;
    GXTexObj* zTexture = nullptr;
    int32_t environmentStage = 0;  // plus one; 0 for none

    float mipBias = 0;
};

extern _TBRenderStateInfo bRenderState;

void bdSetRenderState(uint32_t state, uint32_t value, uint32_t param = 0);
uint32_t bdGetRenderState(uint32_t state, uint32_t* param = nullptr);
void bdPushRenderState(uint32_t state, uint32_t value, uint32_t param = 0);
void bdPopRenderState(uint32_t state);

// Locks nest. bSetRenderState is for the engine's own use and ignores them.
int bdLockRenderState(uint32_t state);
void bdUnlockRenderState(uint32_t state);
void bSetRenderState(uint32_t state, uint32_t value, uint32_t param = 0);

void bdSaveRenderStates(_TBSavedRenderStates* saved);
void bdRestoreRenderStates(const _TBSavedRenderStates* saved);

void bSetDefaultRenderStates();
void bSetInitialRenderStates(int stageCount);
void bSetAlphaBlendMode(uint32_t mode);
int bSetWrapMode(int stage, uint32_t bits);
