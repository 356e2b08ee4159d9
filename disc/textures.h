// Textures and splash pictures, drawn from the words of their line in packages.txt:
//     NAME texture FORMAT WIDTHxHEIGHT [mips] [frames=COUNT,MILLISECONDS] [blend=MODE] LAYER...
// Formats are rgba8, rgb5a3, c8, c8a, c4, c4a, cmpr, i4 and rgb565; an a after c8 and c4 keeps alpha in the
// palette. picture.h explains the layers.
#pragma once

#include "kinds.h"

DiscData MakeTexture(const DiscSource& source);
