// What the values of a definition mean: a row for each, in their order, with what a new effect of that kind has.
// Tools list and print definitions by these tables, so a value without its row is lost when it is saved.
#pragma once

#include <array>
#include <span>

#include "effects/fxTypes.h"

enum QGM_EFxParameterKind : int8_t {
    QGM_FXPARAMETER_NUMBER,   // with a point
    QGM_FXPARAMETER_TEXTURE,  // of the effects package
    QGM_FXPARAMETER_COUNT,    // whole; runs while it is changed
    QGM_FXPARAMETER_CHOICE    // whole; changes one by one
};

struct QGM_FxParameter {
    const char* of = "";  // stands before the name: "flame " before "red"
    const char* name;
    const char* help;
    QGM_EFxParameterKind kind = QGM_FXPARAMETER_NUMBER;
    float start = 0;
    const char* startTexture = "";
    bool gapBelow = false;
    bool restarts = false;  // the effect reads it only when it starts
    bool isPause = false;   // the seconds between bursts
};

// Empty for kinds without values, and for those that no tool prints.
using QGM_FxParameterTables = std::array<std::span<const QGM_FxParameter>, QGM_FX_COUNT>;
extern const QGM_FxParameterTables g_fxParameters;
