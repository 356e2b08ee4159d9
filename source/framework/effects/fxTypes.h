// The kinds of effects. A kind that is built has its class in one of the files beside this one and its row in
// fxTypes.cpp.
#pragma once

#include <cstdint>

class QGM_FxInstance;
struct QGM_FxStart;

enum QGM_EFxType : int32_t {
    QGM_FX_GRADIENT,
    QGM_FX_SWIRL,
    QGM_FX_STREAKS,
    QGM_FX_TUNNEL,
    QGM_FX_WATER,
    QGM_FX_SMOKE,
    QGM_FX_MODEL,
    QGM_FX_RUMBLE,
    QGM_FX_LIPSYNC,
    QGM_FX_RAIN,
    QGM_FX_ELECTRIC,
    QGM_FX_ELECTRICITYCONDUCTOR,
    QGM_FX_FIRE,
    QGM_FX_SPARKLE,
    QGM_FX_CORONA,
    QGM_FX_SPRAY,
    QGM_FX_BANZAI,
    QGM_FX_SCREENFLASH,
    QGM_FX_SCREENOVERLAY,
    QGM_FX_IMPACT,
    QGM_FX_LIGHTSOURCE,
    QGM_FX_SKY,
    QGM_FX_GEOSPHERE,
    QGM_FX_JET,
    QGM_FX_RIBBON,
    QGM_FX_SPARKS,
    QGM_FX_OMRAH,
    QGM_FX_SCORCH,
    QGM_FX_MULTISCORCH,
    QGM_FX_BUBBLES,
    QGM_FX_RIPPLE,
    QGM_FX_VORTEX,
    QGM_FX_WARP,
    QGM_FX_BLUR,
    QGM_FX_TWIST,
    QGM_FX_COUNT
};

enum QGM_EFxPass : int8_t {
    QGM_FXPASS_CAPTURE = -1,  // draws the captured scene: see screenFx.h
    QGM_FXPASS_FOREGROUND,
    QGM_FXPASS_BACKGROUND
};

struct QGM_FxType {
    const char* word;  // in scripts
    const char* name;  // in tools
    const char* upperCaseName;
    QGM_EFxPass pass;
    bool exclusive;                               // takes the whole background
    bool placed;                                  // keeps the transform info that it is started with
    QGM_FxInstance* (*make)(QGM_FxStart& start);  // NULL: StartEffect can't start it
};

extern const QGM_FxType g_fxTypes[];
