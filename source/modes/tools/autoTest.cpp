/*
 * Steps through a table of battles and then through the rooms of each level, opening at most one
 * of them in each update. Update picks the work by m_phase, and StartBattle and OpenRoom raise the
 * phase themselves once they run out. Rooms are set up by writing to g_gameData, so the destructor
 * puts back the copies that the members took when the test was created.
 */
#include "autoTest.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "debug/debugDisplay.h"
#include "resources/packageManager.h"
#include "states/battles.h"

namespace {

constexpr float kBattleSeconds = 20, kRoomSeconds = 3;
constexpr int kPauseUpdates = 16;

using Teams = std::array<QGM_ERobot, 2 * kTeamSize>;
constexpr Teams ThreeOfEach(QGM_ERobot a, QGM_ERobot b) { return {a, a, a, b, b, b}; }

// Every robot that can fight.
constexpr Teams g_autoTestRobots[] = {
    ThreeOfEach(QGM_ROBOT_GARNO, QGM_ROBOT_GARNOEXC),
    ThreeOfEach(QGM_ROBOT_GARNOHOV, QGM_ROBOT_GARNOJET),
    ThreeOfEach(QGM_ROBOT_GARNOPLUS, QGM_ROBOT_STRUNN),
    ThreeOfEach(QGM_ROBOT_HOPLIN, QGM_ROBOT_MOWLET),
    ThreeOfEach(QGM_ROBOT_GRUBBET, QGM_ROBOT_PIMBLY),
    ThreeOfEach(QGM_ROBOT_WADELL, QGM_ROBOT_MRTULLY),
    ThreeOfEach(QGM_ROBOT_OSSARY, QGM_ROBOT_BRAMBLE),
    ThreeOfEach(QGM_ROBOT_LINDEL, QGM_ROBOT_HEMMET),
    ThreeOfEach(QGM_ROBOT_RIVVET, QGM_ROBOT_PARROW),
    ThreeOfEach(QGM_ROBOT_COINLEY, QGM_ROBOT_ZINDLE),
    ThreeOfEach(QGM_ROBOT_BLIGHTER, QGM_ROBOT_SAVORO),
    ThreeOfEach(QGM_ROBOT_TEMBRY, QGM_ROBOT_GORRAK),
    ThreeOfEach(QGM_ROBOT_TOLVAR, QGM_ROBOT_ORLICK),
    ThreeOfEach(QGM_ROBOT_DOUSEY, QGM_ROBOT_FENNET),
    {QGM_ROBOT_CALAMOR, QGM_ROBOT_CALAMOR2, QGM_ROBOT_CALAMOR3, QGM_ROBOT_GRAPPEN, QGM_ROBOT_GRAPPEN2,
     QGM_ROBOT_GRAPPEN3},
    {QGM_ROBOT_GIZMOTH, QGM_ROBOT_GIZMOTH2, QGM_ROBOT_GIZMOTH3, QGM_ROBOT_VASTOR, QGM_ROBOT_VASTOR2,
     QGM_ROBOT_VASTOR3},
};

// Without the stages of cutscenes.
bool CanBePlayed(int district, int room) {
    constexpr std::pair<int, int> kStages[] = {
        {QGM_LEVEL_RESIDENTIAL, 6}, {QGM_LEVEL_RESIDENTIAL, 7}, {QGM_LEVEL_VOSSABASE, 6}};
    // The list is asked first, so the disc is searched only for rooms that aren't in it. A room
    // number without a package counts as unplayable, so the numbers may have holes.
    return std::ranges::count(kStages, std::pair(district, room)) == 0 &&
           g_packageManager->FindOnDisc(RoomPackageName(QGM_ELevel(district), room));
}

}  // namespace

QGM_AutoTest::~QGM_AutoTest() {
    g_gameData = m_story;
    g_gameSave.m_bonus = m_bonus;
    *g_battleInfo = m_battle;
}

void QGM_AutoTest::Update() {
    QGM_ResourceGameState::Update();
    switch (m_phase) {
        case QGM_AUTOTEST_BATTLES: return StartBattle();
        case QGM_AUTOTEST_PAUSE:
            if (++m_pauseCount == kPauseUpdates) ++m_phase;
            return;
        case QGM_AUTOTEST_FINISHEDROOMS: return OpenRoom(1);
        case QGM_AUTOTEST_UNFINISHEDROOMS: return OpenRoom(0);
    }
}

void QGM_AutoTest::StartBattle() {
    if (m_battleRow == int(std::size(g_autoTestRobots))) return void(++m_phase);
    m_openedTimeout = kBattleSeconds;
    const Teams& teams = g_autoTestRobots[m_battleRow++];
    // m_battleRow has already moved on, so row 0 is fought in level 1, and the remainder brings
    // row QGM_LEVEL_COUNT - 1 to level 0.
    StartDemoBattle(m_battleRow % QGM_LEVEL_COUNT, 0, teams.data());
}

void QGM_AutoTest::OpenRoom(int finished) {
    // Matters only for the very first room, since GotoNextRoom stops just on rooms that can be
    // played or past the last level.
    if (m_district < QGM_LEVEL_COUNT && !CanBePlayed(m_district, m_room)) GotoNextRoom();
    if (m_district == QGM_LEVEL_COUNT) {
        // m_room is 0 here already, because the level only goes up when the room wraps. So the
        // next phase begins at the first room again.
        m_district = 0;
        return void(++m_phase);
    }
    m_openedTimeout = kRoomSeconds;
    // Starts from the story's copy each time, so that nothing a room changed reaches the next.
    g_gameData = m_story;
    g_gameData.m_district = m_district;
    g_gameData.m_room = m_room;
    g_gameData.m_respawn = -1;
    g_gameData.m_roomFinished[size_t(m_district)][size_t(m_room)] = int8_t(finished);
    CreateExplore();
    GotoNextRoom();
}

void QGM_AutoTest::GotoNextRoom() {
    do {
        // The division gives 1 only when m_room reaches kRoomsPerLevel, and the remainder then
        // sets it to 0.
        m_district += ++m_room / kRoomsPerLevel;
        m_room %= kRoomsPerLevel;
    } while (m_district < QGM_LEVEL_COUNT && !CanBePlayed(m_district, m_room));
}

void QGM_AutoTest::Draw() {
    QGM_ResourceGameState::Draw();
    Print(-20, 0, {100, 100, 0}, m_phase == QGM_AUTOTEST_DONE ? "Game Tested Successfully" : "Testing Game");
}
