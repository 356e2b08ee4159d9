// Pushes that would spoil a room's puzzle for good.
#pragma once

#include <vector>

#include "player/playerBlock.h"

std::vector<QGM_BarredPush> FindBarredPushes(int district, int room);
