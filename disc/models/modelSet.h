// Standing geometry from models (model.h): FILE SIZE, cut into cells of that size, of which only those in view are
// drawn.
#pragma once

#include "models/model.h"
#include "models/setImage.h"
#include "packing/kinds.h"

DiscData MakeSet(const DiscSource& source);
SetSource CutIntoCells(const Model& model, float cellSize);  // of a model that has its light
