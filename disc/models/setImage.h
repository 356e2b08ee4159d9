// The stored form of a set, as the engine reads it: a box of cells.
#pragma once

#include "models/actorImage.h"

struct SetSource {
    std::array<int, 3> cellCount = {1, 1, 1};
    std::array<float, 6> box = {};                    // from and to on each axis
    std::vector<std::vector<ActorBatch>> cells = {};  // along z first, then y, then x
};

std::vector<uint8_t> StoreSet(const SetSource& set);
