// Reads triangles to collide with, from a file of lines
//     cell SIZE SIZE SIZE              of the grid that sorts them, along x, y and z
//     triangle X Y Z  X Y Z  X Y Z
//     box X Y Z  X Y Z                 two opposite corners
// Empty lines and lines that begin with # don't count.
#pragma once

#include "packing/kinds.h"

DiscData MakeCollisionMesh(const DiscSource& source);
