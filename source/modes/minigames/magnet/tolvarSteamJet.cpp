/*
 * Runs one nozzle's steam through its cycle and tells where it hits and where the nozzle is solid.
 * Update has to run once per step, as it switches the jet and moves the puffs; BlowsAt tests
 * against those same puffs, while BlocksAt depends on the nozzle's place alone.
 */
#include "tolvarSteamJet.h"

#include <algorithm>
#include <cmath>

QGM_TolvarSteamJet::QGM_TolvarSteamJet(const QGM_TolvarNozzle& nozzle)
    : row(nozzle.row), column(nozzle.column), steps(nozzle.steps) {
    puffs.fill({OutletX()});
}

bool QGM_TolvarSteamJet::Update() {
    constexpr int kHalfCycle = 150;
    constexpr float kAppear = 0.05f, kVanish = 0.3f, kSpread = 6;
    const bool turns = ++steps > kHalfCycle;
    if (turns) {
        steps -= kHalfCycle;
        on = !on;
    }
    for (int i = 0; i < kPuffs; ++i) {
        Puff& puff = puffs[i];
        if (on) {
            const float reach = kSpread * float(i);
            puff.x += (OutletX() + (IsLeft() ? reach : -reach) - puff.x) / 16;
            puff.alpha = std::min(puff.alpha + kAppear, 1.0f);
        } else {
            // Puff 0 loses 0.3 a step and puff 9 only 0.03, so the steam goes out from the nozzle
            // onwards. A faded puff waits at the outlet for the next blow.
            puff.alpha -= kVanish * float(kPuffs - i) / kPuffs;
            if (puff.alpha < 0) puff = {OutletX()};
        }
    }
    return turns && on;
}

static bool IsNear(float a, float b, float distance) { return std::abs(a - b) < distance; }

bool QGM_TolvarSteamJet::BlowsAt(float x, float y) const {
    constexpr float kPuffSize = 6;
    return on && IsNear(y, Y(), kPuffSize) &&
           std::ranges::any_of(puffs, [=](const Puff& puff) { return IsNear(x, puff.x, kPuffSize); });
}

bool QGM_TolvarSteamJet::BlocksAt(float x, float y) const {
    constexpr float kHalf = kTolvarCell / 2;
    const float middle = IsLeft() ? kHalf / 2 : kTolvarLaneWidth - kHalf / 2;
    return IsNear(y, Y(), kHalf) && IsNear(x, middle, kHalf / 2);
}
