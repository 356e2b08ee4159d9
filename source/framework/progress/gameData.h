// All that the player keeps: the story game that is played, and the record that goes to the memory card with three
// story games, three tournaments, the collection of robots, options and unlocks.
// The members' start values are those of a new game. Options and garages are copied by assignment.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "bKernel/timer.h"
#include "progress/garage.h"
#include "progress/tournamentData.h"

template <class T>
using QGM_PerRoom = std::array<std::array<T, kRoomsPerLevel>, QGM_LEVEL_COUNT>;

extern const int g_districtEntranceRooms[QGM_LEVEL_COUNT];
extern const int g_awardedRobot[QGM_LEVEL_COUNT];  // for five robot parts of the district
// -1: none.
extern const int8_t g_districtCompletionRobots[QGM_LEVEL_COUNT];
extern const QGM_PerRoom<int> g_robotLocations;

// What the player must still be taught, and what has been explained.
enum QGM_EStoryFlag : uint32_t {
    QGM_STORY_DARNOBEATEN = 0x1,
    QGM_STORY_CRATEMOVED = 0x2,  // from the door of Halden's lounge
    QGM_STORY_BATTERYPIECEEXPLAINED = 0x4,
    QGM_STORY_LIFEEXPLAINED = 0x8,
    QGM_STORY_EXPLAINEXPERIENCE = 0x10,
    QGM_STORY_TEAMSEXPLAINED = 0x20,
    QGM_STORY_EXPLAINBATTERY = 0x40,
    QGM_STORY_ROBOTPARTEXPLAINED = 0x80,
    QGM_STORY_BATTERYEXPLAINED = 0x100,
    QGM_STORY_EXPERIENCEEXPLAINED = 0x200
};

// What was done on the second scaffold and in Vossa's control room, in m_puzzleState[0].
enum QGM_EPuzzleState : int32_t {
    QGM_PUZZLE_FIRSTPIPE = 0x1,
    QGM_PUZZLE_VENT1 = 0x2,
    QGM_PUZZLE_VENT2 = 0x4,
    QGM_PUZZLE_VENT3 = 0x8,
    QGM_PUZZLE_VENTS = 0xe,
    QGM_PUZZLE_LASER1 = 0x10,
    QGM_PUZZLE_LASER2 = 0x20
};

// In that room, or -1. Vastor is left out once the way up to him is open.
int GetRobotToWin(int district, int room);

class QGM_GameSlotData {
  public:
    void Reset();  // a new story game
    // But for the last dialogs of its rooms, and no district is to be entered next.
    void CopyFrom(const QGM_GameSlotData& source);

    void SetFlag(uint32_t bits, int on) { m_flags = on ? m_flags | bits : m_flags & ~bits; }
    uint32_t CheckFlagStatus(uint32_t bits) const { return m_flags & bits; }

    // -1 stands for the current district or room. Rooms may be counted through all districts.
    int GetCutsceneNumber(int district, int room) const;
    void SetCutsceneNumber(int number, int district, int room);

    // Finish a district, or undo that, with the robots to be won there.
    void CompleteDistrict(QGM_ELevel district) { SetDistrictComplete(district, 1); }
    void ResetDistrict(QGM_ELevel district) { SetDistrictComplete(district, 0); }

    _TBClock m_saveTime = {};
    int32_t m_empty = 1;  // no game was started in this slot
    float m_playTime = 0;
    int32_t m_lives = 4;
    QGM_PerRoom<std::array<int32_t, 4>> m_helpDialogs = {};
    QGM_PerRoom<int8_t> m_cutsceneNumbers = {{{2}, {0, 0, 1}, {0, 0, 1}, {}, {1}}};
    QGM_PerRoom<int8_t> m_roomFinished = {};
    uint8_t m_districtOpen[QGM_LEVEL_COUNT] = {1};
    QGM_PerRoom<uint32_t> m_collectibles = {};        // a bit for each that was taken
    uint32_t m_robotParts[QGM_LEVEL_COUNT] = {};      // the same
    uint8_t m_batteryPowerUps[QGM_LEVEL_COUNT] = {};  // a bit for each room
    int32_t m_character = QGM_CHAR_HALDEN;            // or QGM_CHAR_LORNA
    int32_t m_district = 0;
    int32_t m_rebuildExplore = 0;
    int32_t m_room = 0;  // -1 between two districts
    int32_t m_entryPoint = 99;
    int32_t m_nextDistrict = -1;
    int32_t m_previousRoom = -1;
    int32_t m_previousDistrict = -1;
    int32_t m_enteredFrom = 0;  // the room, or -1 from another district
    int32_t m_respawn = -1;
    int32_t m_cameraChoice = 0;
    int32_t m_cameraZoom = 0;
    QGM_PerRoom<int32_t> m_roomState = {};
    int32_t m_puzzleState[2] = {};
    QGM_PerRoom<uint32_t> m_spentBlocks = {};
    uint32_t m_flags = 0;  // QGM_EStoryFlag
    QGM_GarageData m_garage{QGM_GARAGE_STORY};

  private:
    int RoomKey(int district, int room) const;  // district x 8 + room; -1 between two districts
    void SetDistrictComplete(QGM_ELevel district, int complete);
};

struct QGM_GameOptionsData {
    int32_t m_screenOffsetX = 0;
    int32_t m_screenOffsetY = 0;
    int32_t m_sfxVolume = 180;  // 0 to 255
    int32_t m_speechVolume = 180;
    int32_t m_musicVolume = 140;
    int32_t m_rumble = 1;
};

enum QGM_ESavePart : int {
    QGM_SAVEPART_SLOTS = 1,
    QGM_SAVEPART_TOURNAMENTS = 2,
    QGM_SAVEPART_OPTIONS = 4,
    QGM_SAVEPART_COLLECTION = 8  // robots and unlocks are joined, so that none is lost
};

constexpr int kSaveSlots = 3;
constexpr int kGameSaveBytes = 9056;

class QGM_GameSaveData {
  public:
    void Reset();  // all but the identity and the unlocks
    void GenerateUniqueID();
    void CopyFrom(const QGM_GameSaveData& source, int parts);  // and always the identity

    // As the memory card holds it. Values that make no sense are read as those of a new game.
    void Encode(std::span<uint8_t, kGameSaveBytes> image) const;
    void Decode(std::span<const uint8_t, kGameSaveBytes> image);

    uint32_t m_saveID = 0;  // 0: never saved
    QGM_GameSlotData m_slots[kSaveSlots];
    QGM_GarageData m_garage{QGM_GARAGE_GLOBAL};  // stands before the tournaments, which begin with copies of it
    QGM_TournamentData m_tournaments[kSaveSlots];
    QGM_GameOptionsData m_options;
    QGM_BonusData m_bonus;
};

inline QGM_GameSlotData g_gameData;
inline QGM_GameSaveData g_gameSave;
inline uint32_t g_lastKnownID = 0;  // the last identity that g_gameSave had
