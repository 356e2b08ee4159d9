#pragma once

#include "gx/paint.h"

namespace gx {

void Capture(PixelState* out);  // of the state as it is set now, into a new record

}  // namespace gx
