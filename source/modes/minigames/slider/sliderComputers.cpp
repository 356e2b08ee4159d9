// How computers play with the sliding pictures. They don't search: each wanders about until its time has come, and
// then takes back all its moves, and those that shuffled the board.
#include <algorithm>
#include <utility>

#include "bMaths/random.h"
#include "sliderRules.h"

// When they turn back, as parts of the round. Which of them does so first is up to chance.
void QGM_SliderRules::PrepareComputers() {
    constexpr QGM_PerSeat<float> kKnockout[] = {{0.1f, 0.15f, 0.2f, 0.25f},
                                                {0.2f, 0.28f, 0.37f, 0.45f},
                                                {0.15f, 0.25f, 0.35f, 0.45f},
                                                {0.15f, 0.24f, 0.33f, 0.42f}};
    constexpr QGM_PerSeat<float> kRaces = {0.2f, 0.3f, 0.4f, 0.5f};
    constexpr float kSlowness = 0.6f;
    QGM_PerSeat<float> parts = IsKnockout() ? kKnockout[std::min(m_round, int(std::size(kKnockout)) - 1)] : kRaces;
    bmShuffle(parts);
    for (int seat = 0; seat < kSeats; ++seat) {
        auto& ai = m_players[seat].ai;
        ai.moves.ClearStack();
        ai.lastMove = QGM_SLIDE_NONE;
        ai.turnsBack = parts[seat] * GetRoundSeconds();
        ai.slowness = kSlowness;
    }
}

void QGM_SliderRules::Think(QGM_SliderPlayer& player) const {
    constexpr struct {
        float part, slowness;  // from that part of the round on
    } kSlowness[] = {{0.75f, 0.5f}, {0.5f, 0.3f}, {0.25f, 0.1f}};
    constexpr float kLastOne = 0.1f;
    auto& ai = player.ai;
    ai.wait -= kStepSeconds;
    const float part = GetSeconds() / GetRoundSeconds();
    const auto row = std::ranges::find_if(kSlowness, [=](const auto& entry) { return part > entry.part; });
    if (row != std::end(kSlowness)) ai.slowness = row->slowness;
    if (m_finished == m_playersInRound - 1) ai.slowness = kLastOne;
    if (player.board.glide || ai.wait > 0) return;
    MoveAsComputer(player);
    ai.wait = bmRandShare() * ai.slowness;
}

// After a slide the gap lies under the cursor, so each move slides one tile.
void QGM_SliderRules::MoveAsComputer(QGM_SliderPlayer& player) const {
    auto& ai = player.ai;
    if (ai.moves.IsFull() || GetSeconds() > ai.turnsBack) {
        ai.turnsBack = 0;
        ai.lastMove = ai.moves.PopMove();
    } else {
        int move;
        do move = bmRand() & 3;
        while (move == ReverseMove(ai.lastMove) || !player.board.CanMove(move));
        ai.lastMove = move;
        ai.moves.PushMove(move);
    }
    player.board.MoveCursor(ai.lastMove);
    player.now.slid = player.board.Slide(kSliderGlideSteps);
}
