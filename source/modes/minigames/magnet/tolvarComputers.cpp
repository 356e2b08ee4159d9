// How computers play the magnet game.
#include <algorithm>
#include <cctype>

#include "bMaths/random.h"
#include "tolvarRules.h"

static bool Happens(int mask) { return (bmRand() & mask) == 0; }  // once in mask + 1 steps

void QGM_TolvarRules::Think(QGM_TolvarPlayer& player) const {
    if (player.ai.wait > 0)
        --player.ai.wait;
    else
        IsMaze() ? AiMaze(player) : AiFishing(player);
}

// Wanders from side to side where there is room, and pulls unless something ahead hurts. What hangs on a post at
// the wall notices after about a second.
void QGM_TolvarRules::AiFishing(QGM_TolvarPlayer& player) const {
    constexpr int kSteerMasks[] = {0x3F, 0x3F, 0x1F, 0x0F};  // by strength
    constexpr int kPullMask = 3, kNoticeMask = 0x3F, kDirectionSteps = 64, kLastColumn = 3;
    auto& ai = player.ai;
    if (++ai.steps > kDirectionSteps) {
        ai.steps = 0;
        ai.goesLeft = bmRand() & 1;
    }
    if (Happens(kSteerMasks[ai.strength])) {
        const int row = player.Row(), next = player.Column() + (ai.goesLeft ? -1 : 1);
        const QGM_TolvarField& field = g_tolvarFields[player.layout];
        if (next >= 0 && next <= kLastColumn && field.IsEmpty(row, next) && field.IsEmpty(row + 1, next))
            ai.column = next;
    }
    if (player.blocked.down && Happens(kNoticeMask)) ai.column = 1;
    if (Happens(kPullMask) && IsWayDownClear(player)) player.Lower();
}

bool QGM_TolvarRules::IsWayDownClear(const QGM_TolvarPlayer& player) const {
    const int row = player.Row(), column = player.Column();
    const int toBarrier = g_tolvarFields[player.layout].barrierRow - row;
    if (m_barrierOn && toBarrier >= 0 && toBarrier <= 2) return false;
    return std::ranges::none_of(player.jets, [=](const QGM_TolvarSteamJet& jet) {
        const bool isNear = jet.IsLeft() ? column < 3 : column > 1;
        return jet.on && isNear && (jet.row == row + 1 || jet.row == row + 2);
    });
}

// Follows the letters of the maze.
void QGM_TolvarRules::AiMaze(QGM_TolvarPlayer& player) {
    constexpr int kHesitationMasks[] = {7, 3, 1, 0};  // by strength
    constexpr int kPullMask = 7;
    const int row = player.Row(), column = player.Column();
    const int way = std::tolower(TolvarMazeCell(player.layout, row, column));
    if (way == 'd' && Happens(kPullMask)) player.Lower();
    if ((way == 'r' || way == 'l') && Happens(kHesitationMasks[player.ai.strength])) {
        player.ai.column = column + (way == 'r' ? 1 : -1);
        if (!Happens(kPullMask)) player.Lower();
    }
    if (row >= kTolvarRows - 1) player.Lower();
}
