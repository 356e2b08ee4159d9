// Whether the camera sees the player wherever he can stand.
#pragma once

#include "rooms/room.h"

void CheckView(const Room& room, Mistakes& mistakes);
