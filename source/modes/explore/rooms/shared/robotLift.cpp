/*
 * Keeps a lift's switches without uses until the player has the robots it asks for, and tells him
 * how many he lacks when he steps on it; m_told keeps the same number from being told again in
 * each frame.
 */
#include "rooms/shared/robotLift.h"

#include <algorithm>

#include "blocks/blockSwitch.h"
#include "progress/gameData.h"
#include "rooms/storyRoom.h"

constexpr float kEverywhere = 999999;
constexpr int kAnyTimes = -1;

void QGM_RobotLift::Init() {
    if (!m_row.block) return;
    m_room->Know(m_row.block, m_lift);
    if (CountMissing()) UseSwitches(0);
}

void QGM_RobotLift::Update() {
    const size_t missing = CountMissing();
    if (!missing) return UseSwitches(kAnyTimes);  // before he steps on it, or he would have to do so twice
    if (!m_room->IsPlayerOn(m_lift) || missing == m_told) return;
    m_told = missing;
    if (!m_marker) m_marker = m_room->AddSilentMarker({}, kEverywhere);
    if (!m_marker) return;
    m_marker->RemoveDialogList();
    // The lines for one missing robot come first and two missing take lines[1], so the row needs
    // an entry for each of its robots.
    m_room->Say(*m_marker, m_row.lines[missing - 1]);
    m_marker->m_armed = m_marker->m_started = 1;
}

size_t QGM_RobotLift::CountMissing() const {
    return size_t(
        std::ranges::count_if(m_row.robots, [](int robot) { return !g_gameData.m_garage.m_collected[robot]; }));
}

void QGM_RobotLift::UseSwitches(int times) {
    if (!m_lift) return;
    for (const auto& record : m_lift->m_switches) record->usesLeft = times;
}
