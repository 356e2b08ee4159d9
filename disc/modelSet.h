// Standing geometry from models (model.h): FILE SIZE, cut into cells of that size, of which only those in view are
// drawn.
#pragma once

#include "kinds.h"
#include "model.h"
#include "setImage.h"

DiscData MakeSet(const DiscSource& source);
SetSource CutIntoCells(const Model& model, float cellSize);  // of a model that has its light
