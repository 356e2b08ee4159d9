// One tournament of eight entrants, each with a garage of their own.
#pragma once

#include <array>

#include "bKernel/timer.h"
#include "core/gameObject.h"
#include "progress/garage.h"

constexpr int kEntrants = 8;
constexpr int kMatches = 7;
constexpr int kUndecided = 16;  // a place of the bracket that nobody has reached yet

using QGM_EntrantName = char[7];

class QGM_TournamentData : public QGM_Object {
  public:
    QGM_TournamentData() { Reset(); }

    void Reset();  // keeps the time of the last save
    // Without the blanks at its end. Numbers from 8 to 15 name the same entrants again; others beyond them nobody,
    // who is called " ".
    void GetName(int entrant, QGM_EntrantName& out) const;
    const char16_t* GetName(int entrant) const;  // until the next call
    int IsPlayerDefeated(int entrant) const;

    std::array<int, 2> GetFighters() const;  // of the next match; a person comes before the computer
    void EndMatch(int winner);               // 0 or 1: of those two

    _TBClock m_saveTime = {};
    float m_playTime = 0;
    QGM_GarageData m_garages[kEntrants];
    uint8_t m_order[kEntrants];
    char m_names[kEntrants][6];  // filled up with blanks
    uint8_t m_computer[kEntrants];
    int32_t m_entrants;
    int32_t m_settingUp;
    int32_t m_currentMatch;  // 0 to 7; 7 after the final
    // Match m is fought by the entrants at places 2m and 2m + 1, and its winner goes to place 8 + m. Both places
    // then carry 8 more, so that they no longer count as a place where somebody stands.
    int32_t m_bracket[2 * kMatches + 1];
};
