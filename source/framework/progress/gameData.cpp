/*
 * Holds the tables of robots by district and room, and resets, copies and merges the records of
 * progress. The running story is g_gameData; g_gameSave has the slots, tournaments, options and
 * shared collection that are saved. CreateGameData has to run before PlayWithStoryGarage, which
 * writes through g_battleInfo, and DestroyGameData frees what it allocated.
 */
#include "progress/gameData.h"

#include "progress/battleInfo.h"
#include "progress/helpMarker.h"

const int g_districtEntranceRooms[] = {0, 2, 2, 0, 0};
const int g_awardedRobot[] = {QGM_ROBOT_GARNO, QGM_ROBOT_GARNOJET, QGM_ROBOT_GARNOEXC, QGM_ROBOT_GARNOHOV,
                              QGM_ROBOT_GARNOPLUS};
// Indexed by district; -1 means that completing it gives no robot.
const int8_t g_districtCompletionRobots[] = {-1, 30, 32, 31, 33};
// Indexed by district, then room; -1 marks a room without a robot.
const QGM_PerRoom<int> g_robotLocations = {{{-1, -1, -1, 5, 7, 9, -1, -1},
                                            {-1, 11, -1, 12, -1, 14, 10, 13},
                                            {-1, 20, 22, 23, 24, 21, -1, -1},
                                            {-1, -1, 19, 18, 17, -1, 16, 15},
                                            {-1, 27, 29, 28, 26, 25, -1, 33}}};

int GetRobotToWin(int district, int room) {
    const int robot = g_robotLocations[size_t(district)][size_t(room)];
    // All bits of the mask must be set, not just some. From then on QGM_ROBOT_VASTOR is no longer
    // there to win.
    const bool isWayOpen = (g_gameData.m_puzzleState[0] & QGM_PUZZLE_VENTS) == QGM_PUZZLE_VENTS;
    return robot == QGM_ROBOT_VASTOR && isWayOpen ? -1 : robot;
}

// ---- The story game

void QGM_GameSlotData::Reset() {
    // This is a global outside the record, so the assignment below would not reach it.
    g_maritMessageViewed = 0;
    QGM_GameSlotData fresh;
    fresh.m_saveTime = m_saveTime;
    fresh.m_enteredFrom = m_enteredFrom;
    *this = fresh;
}

void QGM_GameSlotData::CopyFrom(const QGM_GameSlotData& source) {
    QGM_GameSlotData copy = source;
    copy.m_helpDialogs = {};   // its numbers change with the texts
    copy.m_nextDistrict = -1;  // a game that was left between two districts must not lead this one on
    *this = copy;
}

int QGM_GameSlotData::RoomKey(int district, int room) const {
    if (district == -1) district = m_district;
    if (room == -1) room = m_room;
    // The remainder folds larger room numbers back into the district. With 8 rooms per level,
    // district 2 and room 3 give 19, which the callers split into 2 and 3 again. A negative result
    // means that no room is current.
    return room < 0 ? -1 : district * kRoomsPerLevel + room % kRoomsPerLevel;
}

int QGM_GameSlotData::GetCutsceneNumber(int district, int room) const {
    const int key = RoomKey(district, room);
    return key < 0 ? 0 : m_cutsceneNumbers[size_t(key / kRoomsPerLevel)][size_t(key % kRoomsPerLevel)];
}

void QGM_GameSlotData::SetCutsceneNumber(int number, int district, int room) {
    const int key = RoomKey(district, room);
    // Without a current room the number is dropped; it must fit in 8 signed bits.
    if (key >= 0) m_cutsceneNumbers[size_t(key / kRoomsPerLevel)][size_t(key % kRoomsPerLevel)] = int8_t(number);
}

void QGM_GameSlotData::SetDistrictComplete(QGM_ELevel district, int complete) {
    auto setCollected = [&](int robot) {
        // The same value goes to rooms and robots, so a 0 takes the robots away again.
        if (robot >= 0) m_garage.m_collected[robot] = uint8_t(complete);
    };
    m_roomFinished[district].fill(int8_t(complete));
    for (int robot : g_robotLocations[district]) setCollected(robot);
    setCollected(g_districtCompletionRobots[district]);
}

// ---- The saved record

void QGM_GameSaveData::Reset() {
    m_garage.Reset(QGM_GARAGE_GLOBAL);
    for (QGM_GameSlotData& slot : m_slots) slot.Reset();
    for (QGM_TournamentData& tournament : m_tournaments) tournament.Reset();
    m_options = {};
}

// A number that grows with the time, without months of their true length.
void QGM_GameSaveData::GenerateUniqueID() {
    _TBClock clock;
    bkReadClock(&clock);
    // A month counts as 31 days, 2678400 seconds, and a year as 12 of those. The last second of a
    // month thus stays just below the first of the next.
    m_saveID = clock.second + 60u * clock.minute + 3600u * clock.hour + 86400u * clock.day +
               2678400u * clock.month + 32140800u * clock.year;
}

void QGM_GameSaveData::CopyFrom(const QGM_GameSaveData& source, int parts) {
    m_saveID = source.m_saveID;
    for (int i = 0; i < kSaveSlots; ++i) {
        // The slot's own CopyFrom is used, which drops the help dialogs and the pending district;
        // the tournaments are taken as they are.
        if (parts & QGM_SAVEPART_SLOTS) m_slots[i].CopyFrom(source.m_slots[i]);
        if (parts & QGM_SAVEPART_TOURNAMENTS) m_tournaments[i] = source.m_tournaments[i];
    }
    if (parts & QGM_SAVEPART_OPTIONS) m_options = source.m_options;
    if (parts & QGM_SAVEPART_COLLECTION) {
        // The collection is merged with what is already here, whereas the other parts are
        // overwritten.
        m_garage.MergeFrom(source.m_garage);
        m_bonus.MergeFrom(source.m_bonus);
    }
}

// ---- Start and end

void PlayWithStoryGarage() {
    g_battleInfo->m_garageA = &g_gameData.m_garage;
    g_battleInfo->m_garageB = nullptr;
    g_battleInfo->m_characterA = BattlePlayerOf(g_gameData.m_character);
}

// The result is 1 only for robots numbered below QGM_ROBOT_CALAMOR while the story's garage is not
// current.
int GetEnemyVariant(int robot) { return robot < QGM_ROBOT_CALAMOR && !g_gameData.m_garage.IsCurrent(); }

void CreateGameData() {
    g_gameData = {};
    g_gameSave = {};
    g_gameSave.Reset();  // its tournaments began with the garage of before
    g_lastKnownID = 0;
    // The pointers are overwritten, so a second call needs DestroyGameData first.
    g_tournament = new QGM_TournamentData;
    g_battleInfo = new QGM_BattleInfo;
}

void DestroyGameData() {
    // The pointer is NULL afterwards, which makes a repeated call harmless.
    delete std::exchange(g_tournament, nullptr);
    delete std::exchange(g_battleInfo, nullptr);
}
