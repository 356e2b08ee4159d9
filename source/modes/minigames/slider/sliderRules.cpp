/*
 * Plays the match itself, in fixed steps and without drawing anything; the results are left in
 * m_players. BeginRound makes the boards whole, Shuffle then gives all of them the same moves over
 * many calls, and Step lets people and computers slide until the round is decided. m_round picks
 * the row with the round's time and shuffling. Of these three only BeginRound checks that there is
 * such a row, so the others must wait for a match that isn't over.
 */
#include "sliderRules.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "bMaths/random.h"

namespace {

struct Round {
    float seconds;
    int shuffles;
    float shuffleSeconds;  // for one tile
};
constexpr Round kKnockout[] = {{30, 4, 0.3f}, {25, 5, 0.3f}, {20, 6, 0.2f}, {15, 7, 0.15f}, {15, 8, 0.1f}};
constexpr Round kRaces[] = {{30, 6, 0.3f}, {30, 6, 0.3f}, {30, 6, 0.2f}, {30, 6, 0.15f},
                            {30, 6, 0.1f}, {30, 6, 0.1f}, {30, 6, 0.1f}};

std::span<const Round> RoundsOf(int variant) {
    return variant == 1 ? std::span<const Round>(kKnockout) : std::span<const Round>(kRaces);
}

constexpr int kLastSharedRound = 3;  // that brings computers points without being played

int StepsOf(float seconds) { return int(std::lround(seconds / kStepSeconds)); }

}  // namespace

QGM_SliderRules::QGM_SliderRules(const QGM_Seats& seats, int variant) : m_seats(seats), m_variant(variant) {
    for (int seat = 0; seat < kSeats; ++seat) m_players[seat].isIn = seats[seat].plays;
}

void QGM_SliderRules::BeginRound() {
    if (IsOver()) return;
    m_steps = m_finished = m_shuffled = 0;
    m_playersInRound = CountIn();
    m_isRoundOver = false;
    for (QGM_SliderPlayer& player : m_players) {
        player.board = {};
        player.place = 0;
        player.now = {};
    }
    // Empties the computers' move stacks, so it has to run before Shuffle pushes the first move.
    PrepareComputers();
}

// No move takes back the one before, so the picture can't be whole again by chance.
bool QGM_SliderRules::Shuffle() {
    QGM_SliderBoard& first = m_players[0].board;
    const Round& round = RoundsOf(m_variant)[m_round];
    // All boards glide alike, so the first speaks for the rest, even if its seat is empty. The
    // answer is true only when the last tile has come to rest, not when the last move is made.
    if (first.glide) {
        for (QGM_SliderPlayer& player : m_players) --player.board.glide;
        return first.glide == 0 && m_shuffled == round.shuffles;
    }
    int move;
    do move = bmRand() & 3;
    while (move == ReverseMove(m_lastShuffle) || !first.CanMove(move));
    m_lastShuffle = move;
    ++m_shuffled;
    for (QGM_SliderPlayer& player : m_players) {
        player.board.MoveCursor(move);
        player.board.Slide(StepsOf(round.shuffleSeconds));
        player.ai.moves.PushMove(move);
    }
    return false;
}

void QGM_SliderRules::Step(const QGM_SeatPads& pads) {
    if (m_isRoundOver) return;
    ++m_steps;
    // Seats are taken in order, so of two who finish in the same step the lower seat gets the
    // better place.
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_SliderPlayer& player = m_players[seat];
        player.now = {};
        if (!player.isIn || player.place) continue;
        if (player.board.glide) --player.board.glide;
        m_seats[seat].isAI ? Think(player) : Steer(player, pads[seat]);
        FinishIfSolved(player);
    }
    m_isRoundOver = m_finished == m_playersInRound || GetSeconds() >= GetRoundSeconds();
    if (IsKnockout() && !IsPractice()) KnockOut();
}

// Two directions at once move nothing.
void QGM_SliderRules::Steer(QGM_SliderPlayer& player, const QGM_SeatPad& pad) const {
    // The position in this list is the direction given to MoveCursor, so the order counts.
    constexpr QGM_EButton kButtons[] = {QGM_BUTTON_UP, QGM_BUTTON_DOWN, QGM_BUTTON_LEFT, QGM_BUTTON_RIGHT};
    const auto isPressed = [&](QGM_EButton button) { return pad.Pressed(button); };
    if (std::ranges::count_if(kButtons, isPressed) == 1)
        player.board.MoveCursor(int(std::ranges::find_if(kButtons, isPressed) - kButtons));
    // The cursor may move while a tile glides, but a press of A is lost until the tile has
    // arrived.
    if (pad.Pressed(QGM_BUTTON_A) && !player.board.glide) player.now.slid = player.board.Slide(kSliderGlideSteps);
}

void QGM_SliderRules::FinishIfSolved(QGM_SliderPlayer& player) {
    constexpr int kPoints[2][kSeats] = {{2, 1, 1, 1}, {4, 3, 2, 1}};
    if (player.board.glide || !player.board.IsSolved()) return;
    player.now.finished = true;
    player.place = ++m_finished;
    if (!IsPractice()) player.points += kPoints[m_variant - 1][player.place - 1];
}

// With four in, the third to finish ends the round and the fourth is out. If time runs out first,
// everybody without a place goes, which may be several or all.
void QGM_SliderRules::KnockOut() {
    if (m_finished < m_playersInRound - 1 && !m_isRoundOver) return;
    m_isRoundOver = true;
    for (QGM_SliderPlayer& player : m_players) {
        player.now.out = player.isIn && !player.place;
        if (player.now.out) player.isIn = false;
    }
}

int QGM_SliderRules::CountIn() const { return int(std::ranges::count(m_players, true, &QGM_SliderPlayer::isIn)); }

bool QGM_SliderRules::IsOver() const {
    const bool nothingIsLeft = m_round > kLastSharedRound && IsLeftToComputers();
    return m_round >= int(RoundsOf(m_variant).size()) || CountIn() < 2 || nothingIsLeft;
}

float QGM_SliderRules::GetRoundSeconds() const { return RoundsOf(m_variant)[m_round].seconds; }

float QGM_SliderRules::GetShuffleSeconds() const { return RoundsOf(m_variant)[m_round].shuffleSeconds; }

QGM_PerSeat<int> QGM_SliderRules::GetPoints() const { return OfEach(m_players, &QGM_SliderPlayer::points); }

// ---- The end of a knockout without people

bool QGM_SliderRules::IsLeftToComputers() const {
    if (CountPeople(m_seats) == 0) return false;  // they are what everybody watches
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_players[seat].isIn && !m_seats[seat].isAI) return false;
    return true;
}

// Tries seats until one is in, so it would never return if nobody were; ShareOutPoints counts
// before it asks.
int QGM_SliderRules::PickIn() const {
    int seat;
    do seat = bmRand() & 3;
    while (!m_players[seat].isIn);
    return seat;
}

// In round 2 three become two, who get 2 points and 1. Then one of them gets 2 more.
void QGM_SliderRules::ShareOutPoints() {
    constexpr int kThree = 3, kFirstRound = 2;
    if (m_round == kFirstRound && CountIn() >= kThree) {
        m_players[PickIn()].isIn = false;
        // Say seats 0, 2 and 3 are in and 2 is dropped: 0 gets 2 points and 3 gets 1. If chance
        // then picks 3 below, it has gained 3 in all.
        int points = 2;
        for (QGM_SliderPlayer& player : m_players)
            if (player.isIn) player.points += points--;
    }
    if (CountIn()) m_players[PickIn()].points += 2;
    // Past the last row, so IsOver holds from now on and the round's times can no longer be asked
    // for.
    m_round = int(RoundsOf(m_variant).size());
}
