// Where the camera stands for a line of a play that asks for a shot.
#pragma once

#include "cutscenes/stage.h"

struct Shot {
    Vector from, to;
};

float NumberOf(const TextLine& line, const char* option, float usual);

// Throws when something hides whoever matters.
Shot WideShot(const TextLine& line, Stage& stage);      // wide or glide PLACE look=PLACE
Shot CloseShot(const TextLine& line, Stage& stage);     // close NAME
Shot SharedShot(const TextLine& line, Stage& stage);    // both NAME NAME
Shot ShoulderShot(const TextLine& line, Stage& stage);  // over NAME NAME
