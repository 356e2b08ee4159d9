// How a computer plays with Wimbo's cards. It doesn't know what lies where: it remembers some misses, its own
// better than those of others, and moves its marker like anybody.
#pragma once

#include <array>

#include "progress/minigames.h"

class QGM_MemoryRules;
struct QGM_MemoryPlayer;

constexpr int kMemoryColumns = 7, kMemoryRows = 4, kMemoryCards = kMemoryColumns * kMemoryRows;
constexpr int kNoCard = -1;  // cards count row by row

// What a player wants to do in a step.
struct QGM_MemoryWish {
    int x = 0, y = 0;  // moves the marker so far; y downwards
    bool turns = false;
};

class QGM_MemoryComputer {
  public:
    explicit QGM_MemoryComputer(SG_AI_DIFFICULTY difficulty);

    void Watch(const QGM_MemoryRules& rules, int ownSeat);  // in each step
    QGM_MemoryWish Think(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player);

  private:
    using Memory = std::array<int, 5>;

    bool Notices(const QGM_MemoryRules& rules);  // a miss of somebody else
    bool Remembers(int card) const;

    void Choose(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player);
    void Approach(const QGM_MemoryRules& rules, int first);
    int FindPair(const QGM_MemoryRules& rules) const;
    static int FindTwin(const QGM_MemoryRules& rules, const Memory& memory, int card);
    int FindUnknown(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player) const;
    QGM_MemoryWish GoOn(const QGM_MemoryRules& rules, const QGM_MemoryPlayer& player);

    int m_slowness;  // 0 to 3
    int m_delay;     // until it thinks again
    Memory m_own, m_others;
    int m_nextOwn = 0;
    int m_unnoticed;  // misses of others since the last one that it remembers

    // It has seen the twin of this card once, and recalls the place: roughly, when all play at the same time.
    int m_pairCard = kNoCard, m_twin = kNoCard;
    int m_guess = kNoCard;  // where it looks for the twin next
    int m_goal = kNoCard;   // its marker is on the way there
};
