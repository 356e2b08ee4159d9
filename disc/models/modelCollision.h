// Triangles to collide with that follow the nodes of an animated actor: FILE of a model with nodes of the same
// names (model.h).
#pragma once

#include "packing/kinds.h"

DiscData MakeMovingCollisionMesh(const DiscSource& source);
