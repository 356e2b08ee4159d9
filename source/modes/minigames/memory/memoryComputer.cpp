/*
 * Decides step by step what a computer's marker does in a memory game. Watch feeds two small
 * memories with missed cards; Think waits out the delay, lets Choose pick a goal and then lets
 * GoOn walk there cell by cell and turn the card. A twin known only from somebody else's miss
 * isn't a goal at once: Choose notes it, and Approach looks for it by way of a guess. Faces are
 * compared only among remembered cards and the one just turned.
 */
#include "memoryComputer.h"

#include <algorithm>
#include <cstdlib>

#include "bMaths/random.h"
#include "memoryRules.h"

namespace {

// How long it waits after what it did, for each degree of slowness.
constexpr int kChoiceDelay = 10, kMoveDelay = 5, kTurnDelay = 17;

constexpr int ColumnOf(int card) { return card % kMemoryColumns; }
constexpr int RowOf(int card) { return card / kMemoryColumns; }
constexpr int CardAt(int column, int row) { return column + row * kMemoryColumns; }

int Sign(int value) { return (value > 0) - (value < 0); }

// Along the row first.
QGM_MemoryWish StepTowards(int from, int to) {
    const int x = Sign(ColumnOf(to) - ColumnOf(from));
    return {.x = x, .y = x ? 0 : Sign(RowOf(to) - RowOf(from))};
}

int DiagonalNeighbour(int card) {
    const auto beside = [](int place, int places) {
        // The clamp can undo a shift at the border, so in a corner the result may even be the card
        // itself: from card 0 it is 0, 1, 7 or 8.
        return std::clamp(place + (bmRand() & 1 ? 1 : -1), 0, places - 1);
    };
    const int column = beside(ColumnOf(card), kMemoryColumns);
    return CardAt(column, beside(RowOf(card), kMemoryRows));
}

// Draws at random up to 201 times, so it can miss a card that suits: if just one of the 28 does,
// about once in 1500 calls. Callers must expect kNoCard.
template <class Condition>
int DrawCard(Condition suits) {
    constexpr int kTries = 201;
    for (int i = 0; i < kTries; ++i)
        if (const int card = bmRand() % kMemoryCards; suits(card)) return card;
    return kNoCard;
}

}  // namespace

QGM_MemoryComputer::QGM_MemoryComputer(SG_AI_DIFFICULTY difficulty)
    : m_slowness(SG_AI_HARDEST - difficulty),
      m_delay(bmRand() % (kMoveDelay * m_slowness + 1)),
      m_unnoticed(bmRand() % 5) {
    m_own.fill(kNoCard);
    m_others.fill(kNoCard);
}

// ---- What it remembers

void QGM_MemoryComputer::Watch(const QGM_MemoryRules& rules, int ownSeat) {
    for (int seat = 0; seat < kSeats; ++seat) {
        const int card = rules.m_players[seat].now.missed;
        if (card == kNoCard) continue;
        // The twin it looks for has been turned again, so the guess becomes exact.
        if (card == m_twin) {
            m_guess = card;
        } else if (seat == ownSeat) {
            if (std::ranges::count(m_own, card)) continue;
            // Own misses fill a ring in which the oldest goes first; those of others overwrite a
            // random place, even while another is empty.
            m_own[m_nextOwn] = card;
            m_nextOwn = (m_nextOwn + 1) % int(m_own.size());
        } else if (!Remembers(card) && Notices(rules)) {
            m_others[bmRand() % m_others.size()] = card;
        }
    }
}

bool QGM_MemoryComputer::Notices(const QGM_MemoryRules& rules) {
    constexpr int kUnnoticed = 4;
    if (!rules.TakesTurns()) return bmRand() % 3 == 0;
    // In turns every fifth call notices: from 3 the count goes to 4, then to 0, which is noticed.
    // Watch doesn't ask about cards it remembers, so they don't count.
    m_unnoticed = (m_unnoticed + 1) % (kUnnoticed + 1);
    return m_unnoticed == 0;
}

bool QGM_MemoryComputer::Remembers(int card) const {
    return std::ranges::count(m_own, card) || std::ranges::count(m_others, card);
}

// ---- What it does

QGM_MemoryWish QGM_MemoryComputer::Think(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player) {
    if (m_delay) {
        --m_delay;
        return {};
    }
    if (m_goal != kNoCard) return GoOn(rules, player);
    Choose(rules, player);
    return {};
}

void QGM_MemoryComputer::Choose(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player) {
    const int first = player.first;
    m_goal = first == kNoCard ? FindPair(rules) : FindTwin(rules, m_own, first);
    if (m_goal == kNoCard && m_pairCard != kNoCard) return Approach(rules, first);
    m_delay = kChoiceDelay * m_slowness;
    if (m_goal != kNoCard) return;
    const int twin = first == kNoCard ? kNoCard : FindTwin(rules, m_others, first);
    if (twin == kNoCard) {
        m_goal = FindUnknown(rules, player);
        return;
    }
    m_pairCard = first;
    m_twin = twin;
    // m_goal is still kNoCard here, so after the delay Choose runs again and, unless its own
    // memory helps by then, goes on to Approach.
    m_guess = rules.TakesTurns() ? twin : DiagonalNeighbour(twin);
}

// With each card that it turns it comes nearer to the twin.
void QGM_MemoryComputer::Approach(const QGM_MemoryRules& rules, int first) {
    const auto isTaken = [&](int card) { return rules.GetCard(card) == QGM_CARD_TAKEN; };
    if (isTaken(m_pairCard)) {
        m_pairCard = kNoCard;
    } else if (first != kNoCard && first == m_twin) {
        m_goal = m_pairCard;
        m_pairCard = kNoCard;
    } else {
        m_goal = m_guess;
        // While no card is turned the guess stays. With one turned, or if the guess is taken, it
        // moves a cell nearer for the next look: from card 8 to the twin 16 by way of 9.
        if (first == kNoCard && !isTaken(m_guess)) return;
        const auto [x, y, turns] = StepTowards(m_guess, m_twin);
        m_guess += CardAt(x, y);
    }
}

int QGM_MemoryComputer::FindPair(const QGM_MemoryRules& rules) const {
    for (const int card : m_own)
        if (card != kNoCard && rules.GetCard(card) != QGM_CARD_TAKEN && FindTwin(rules, m_own, card) != kNoCard)
            return card;
    return kNoCard;
}

int QGM_MemoryComputer::FindTwin(const QGM_MemoryRules& rules, const Memory& memory, int card) {
    const auto isTwin = [&](int other) {
        return other != kNoCard && other != card && rules.GetFace(other) == rules.GetFace(card);
    };
    const auto twin = std::ranges::find_if(memory, isTwin);
    return twin == memory.end() ? kNoCard : *twin;
}

int QGM_MemoryComputer::FindUnknown(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player) const {
    constexpr int kNear = 2;
    const auto isFree = [&](int card) { return card != player.first && rules.GetCard(card) != QGM_CARD_TAKEN; };
    const auto isUnknown = [&](int card) { return isFree(card) && !Remembers(card); };
    const auto isNear = [&](int card) {
        return isUnknown(card) && std::abs(ColumnOf(card) - ColumnOf(player.cursor)) <= kNear &&
               std::abs(RowOf(card) - RowOf(player.cursor)) <= kNear;
    };
    int card = rules.TakesTurns() ? kNoCard : DrawCard(isNear);
    if (card == kNoCard) card = DrawCard(isUnknown);
    // If no unknown card was drawn, it settles for one that it remembers.
    if (card == kNoCard) card = DrawCard(isFree);
    return card;
}

QGM_MemoryWish QGM_MemoryComputer::GoOn(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player) {
    // Another player may have taken the card while the marker was on its way.
    if (rules.GetCard(m_goal) == QGM_CARD_TAKEN) {
        m_goal = kNoCard;
        return {};
    }
    const bool isThere = player.cursor == m_goal;
    // At slowness 3 this means 15 steps after a move and 51 after a turn; at 0 it acts again
    // without a pause.
    m_delay = (isThere ? kTurnDelay : kMoveDelay) * m_slowness;
    if (!isThere) return StepTowards(player.cursor, m_goal);
    m_goal = kNoCard;
    return {.turns = true};
}
