// Textures and splash pictures, drawn from the words of their line in a package list:
//     NAME texture FORMAT WIDTHxHEIGHT [mips] [frames=COUNT,MILLISECONDS] [blend=MODE] [of=WIDTHxHEIGHT,X,Y]
//     LAYER...
// Formats are rgba8, rgb5a3, c8, c8a, c4, c4a, cmpr, i4 and rgb565; an a after c8 and c4 keeps alpha in the
// palette. With "of" it is a piece of a larger picture, at a place in it. picture.h explains the layers.
#pragma once

#include "bDisplay/textureFormat.h"
#include "packing/kinds.h"
#include "pictures/picture.h"

DiscData MakeTexture(const DiscSource& source);

struct TextureStorage {
    EBTextureFormat format = {};
    int frames = 1, frameMilliseconds = 0;
    int blendMode = 255;  // none of its own
};
// The image of a texture. The pictures are its frames, each with all its levels.
std::vector<uint8_t> StoreTexture(const std::vector<Picture>& pictures, const TextureStorage& storage);
