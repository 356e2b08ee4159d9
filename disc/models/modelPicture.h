// Pictures of the disc's models, which the engine draws: drawmodel.cpp.
#pragma once

#include "pictures/picture.h"

struct ModelView {
    std::string model;       // PACKAGE\FILE on the disc
    std::string node, pose;  // see picture.h
    float time = 0, turn = 0;
    float x = 0, y = 0, halfWidth = 1, halfHeight = 1;  // the frame, in halves of the picture
};

Picture DrawModel(int width, int height, const ModelView& view);
