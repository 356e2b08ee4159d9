// Places of a room that ask only whether the player is inside.
#pragma once

#include <string>

#include "bMaths/vector3.h"

class QGM_PlayerBlock;

struct QGM_FadeArea {
    int Update(const QGM_PlayerBlock* player) const;  // 1 inside

    std::string name;
    _TBVector3 centre{-330, 50, 0};
    float radius = 0;
};

// Where the player stands in a room that is built again after a battle. Whoever walks through it keeps his old
// place.
constexpr int kRespawnAfterBattle = -23;

struct QGM_RespawnArea {
    int inArea(const QGM_PlayerBlock* player) const;

    std::string name;
    _TBVector3 corner{-330, 50, 0};
    _TBVector3 size{1, 1, 1};
    int number = 0;
};
