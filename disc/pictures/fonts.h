// Bitmap fonts, drawn from a typeface by their line in a package list:
//     NAME font FILE SIZE [rim]
// FILE lies below the system's folder of fonts. SIZE is the em in lines of the game's picture. That picture is
// shown stretched in width, so letters are stored narrower. With a dark rim white letters read on light ground,
// too.
#pragma once

#include "packing/kinds.h"

DiscData MakeFont(const DiscSource& source);
