// How computers play with Garno's cube. They know the right colour, but are slow, and sometimes guess.
#include "bMaths/random.h"
#include "garnoCubeRules.h"

namespace {

constexpr struct {
    int delay;     // steps between two answers, at least
    int slowness;  // in the second variant they answer in one of so many steps
    int guesses;   // one of so many answers is a guess
} kStrengths[] = {{60, 32, 2}, {40, 16, 4}, {30, 8, 8}, {20, 4, 16}};

bool OneIn(int many) { return bmRand() % many == 0; }

}  // namespace

void QGM_GarnoCubeRules::PrepareAi(QGM_GarnoCubePlayer& player, int strength) {
    player.ai.strength = strength;
    player.ai.delay = kStrengths[strength].delay;
    player.ai.wait = player.ai.delay * bmRand() / 32767;
}

EGarnoCubeColour QGM_GarnoCubeRules::AskTheAi(QGM_GarnoCubePlayer& player) const {
    constexpr int kSlownessOfMemory = 32;
    auto& ai = player.ai;
    const auto& strength = kStrengths[ai.strength];
    ++ai.wait;
    if (!OneIn(IsMemory() ? kSlownessOfMemory : strength.slowness) || ai.wait < ai.delay) return QGM_CUBE_NOTHING;
    ai.wait = 0;
    return OneIn(strength.guesses) ? EGarnoCubeColour(bmRand() % 3) : GetColour(player.answered);
}
