// A nozzle on a lane's wall. It blows steam for two and a half seconds and rests as long.
#pragma once

#include <array>

#include "tolvarLevel.h"

struct QGM_TolvarSteamJet {
    static constexpr int kPuffs = 10;
    struct Puff {
        float x;  // its middle; it lies in the middle of the nozzle's row
        float alpha = 0;
    };

    QGM_TolvarSteamJet() = default;
    explicit QGM_TolvarSteamJet(const QGM_TolvarNozzle& nozzle);

    bool Update();  // true when it begins to blow
    bool IsLeft() const { return column == 0; }
    float Y() const { return TolvarRowMiddle(row); }
    float OutletX() const { return IsLeft() ? kTolvarCell / 2 : kTolvarLaneWidth - kTolvarCell / 2; }
    bool BlowsAt(float x, float y) const;
    bool BlocksAt(float x, float y) const;  // the nozzle is solid

    int row = 0, column = 0;
    int steps = 0;  // into the half of its cycle
    bool on = false;
    std::array<Puff, kPuffs> puffs = {};
};
