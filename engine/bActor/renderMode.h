// Render modes of actors, and the combiner stages that follow the texture stages.
#pragma once

#include "console/gx.h"

int bInitShaderSelector();
void bShutdownShaderSelector();

// Lays out global alpha, specular light and depth texture behind the texture stages. Phase 1 is before a draw, 2
// after it, 0 at any other time; nothing happens while nothing has changed.
void bSetNumberOfActiveStages(int stages, int phase);
int bSetFrameWriteStage(int stage);
