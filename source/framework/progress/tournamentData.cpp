/*
 * Runs a knock-out tournament in one array, m_bracket, which holds both the draw and the results.
 * Reset draws the first eight places at random, and each EndMatch writes a winner further along
 * and moves m_currentMatch on, so the matches have to end in order. The other methods only read
 * the bracket and the names.
 */
#include "progress/tournamentData.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "progress/gameData.h"

void QGM_TournamentData::Reset() {
    m_playTime = 0;
    m_settingUp = 1;
    m_currentMatch = 0;
    m_entrants = kEntrants;
    std::ranges::fill(m_bracket, kUndecided);
    for (int i = 0; i < kEntrants; ++i) {
        m_garages[i] = g_gameSave.m_garage;
        m_computer[i] = i > 0;
        m_order[i] = uint8_t(i);
        std::ranges::fill(m_names[i], ' ');
        m_names[i][0] = 'P';
        m_names[i][1] = char('1' + i);

        int entrant;
        do {
            // Draws again until the number isn't in the bracket yet. Places still to be drawn hold
            // 16, which no number below 8 can match.
            entrant = bmRand() % kEntrants;
        } while (std::ranges::count(m_bracket, entrant));
        m_bracket[i] = entrant;
    }
}

void QGM_TournamentData::GetName(int entrant, QGM_EntrantName& out) const {
    if (entrant < 0 || entrant >= kUndecided) return void(std::snprintf(out, sizeof out, " "));
    const int i = entrant % kEntrants;
    const std::string_view name(m_names[i], sizeof m_names[i]);
    if (m_computer[i])
        std::snprintf(out, sizeof out, "CPU%d", i + 1);
    else
        std::snprintf(out, sizeof out, "%.*s", int(name.find_last_not_of(' ') + 1), name.data());
}

const char16_t* QGM_TournamentData::GetName(int entrant) const {
    static char16_t g_tempNameStr[sizeof(QGM_EntrantName)];
    QGM_EntrantName name;
    GetName(entrant, name);
    bkString8to16(g_tempNameStr, std::size(g_tempNameStr), name);
    return g_tempNameStr;
}

int QGM_TournamentData::IsPlayerDefeated(int entrant) const {
    return !std::ranges::count(m_bracket, entrant % kEntrants);
}

std::array<int, 2> QGM_TournamentData::GetFighters() const {
    const int32_t* places = m_bracket + 2 * m_currentMatch;
    // A damaged card may name somebody beaten, or nobody.
    std::array<int, 2> fighters = {places[0] % kEntrants, places[1] % kEntrants};
    if (m_computer[fighters[0]] && !m_computer[fighters[1]]) std::swap(fighters[0], fighters[1]);
    return fighters;
}

void QGM_TournamentData::EndMatch(int winner) {
    // The winner is an index into GetFighters, after its swap, and is read before m_currentMatch
    // moves. If 3 meets 6 in match 0 and 6 wins, place 8 gets 6 and the first two places become 11
    // and 14, so 3 stands nowhere any more.
    m_bracket[kEntrants + m_currentMatch] = GetFighters()[size_t(winner)];
    for (int place : {0, 1}) m_bracket[2 * m_currentMatch + place] += kEntrants;
    ++m_currentMatch;
}
