/*
 * Keeps the collections of robots and the sets of things unlocked across all games. A garage with
 * m_mirrorToGlobal set passes new robots and bonus damage on to the garage in g_gameSave, which
 * never loses by it. Unlocks are bit sets that grow through Unlock, and finished districts and
 * medals lead to further unlocks from the tables in the middle. Merging two records keeps the
 * better or the union of both. Robot limits come from g_robotData, which GainBonusDamage needs in
 * place.
 */
#include "progress/garage.h"

#include <algorithm>
#include <bit>

#include "bMaths/random.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "progress/robotData.h"

namespace {

constexpr uint8_t kFirstCharge = 25;
constexpr int kFirstBattery = 20;
constexpr int kGlobalRobots[] = {QGM_ROBOT_GARNO, QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY};

constexpr int kOrdinaryRobots = QGM_ROBOT_BOSSFORMS;

bool IsRobot(int robot) { return robot >= 0 && robot < QGM_ROBOT_COUNT; }

// Both arguments must have the same type, which is why a medal is cast to int8_t before it is
// passed.
template <class T>
void KeepGreater(T& value, T other) {
    value = std::max(value, other);
}

}  // namespace

QGM_GarageData::QGM_GarageData(QGM_EGarageKind kind) {
    // m_charge has no start value in the class, so it must be filled for either kind before single
    // robots are changed.
    std::ranges::fill(m_charge, kFullCharge);
    if (kind == QGM_GARAGE_GLOBAL) {
        for (int robot : kGlobalRobots) m_collected[robot] = 1;
        m_robotCount = std::size(kGlobalRobots);
        return;
    }
    m_collected[QGM_ROBOT_GARNO] = 1;
    m_charge[QGM_ROBOT_GARNO] = kFirstCharge;
    m_robotCount = 1;
    m_battery = kFirstBattery;
    m_mirrorToGlobal = 1;
}

void QGM_GarageData::CollectRobot(int robot, int setCharge) {
    // A robot that is already there keeps its charge and isn't counted twice, so m_robotCount
    // stays equal to the number of flags set.
    if (!IsRobot(robot) || m_collected[robot]) return;
    m_collected[robot] = 1;
    // Until the robot data is loaded, kFullCharge takes the place of the robot's own maximum
    // health.
    const uint8_t full = g_robotData->m_loaded ? uint8_t(g_robotData->GetMaxHealth(robot)) : kFullCharge;
    m_charge[robot] = setCharge ? full : 0;
    ++m_robotCount;
    // The global garage gets the robot charged, even if it starts empty here.
    if (m_mirrorToGlobal) g_gameSave.m_garage.CollectRobot(robot, 1);
}

void QGM_GarageData::GainBonusDamage(int robot) {
    if (!IsRobot(robot)) return;
    const int most = g_robotData->GetMaxBonus(robot);
    // The chance shrinks as the bonus grows. With a maximum of 10 and a bonus of 3, the remainders
    // 4 to 9 raise it; at 9 no remainder is greater and it stays. The test for 0 comes first
    // because the remainder would divide by it.
    if (most > 0 && bmRand() % most > m_bonusDamage[robot]) ++m_bonusDamage[robot];
    // This runs without a gain too, and a higher bonus from another story game is kept.
    if (m_mirrorToGlobal) KeepGreater(g_gameSave.m_garage.m_bonusDamage[robot], m_bonusDamage[robot]);
}

// The count is one of draws, not of new robots: a robot drawn twice is ignored by CollectRobot, so
// fewer may be added.
void QGM_GarageData::GenerateRandomRobotCollection(int count) {
    while (count-- > 0) {
        int robot;
        do {
            robot = bmRand() % kOrdinaryRobots;
        } while (!CanFight(robot));
        CollectRobot(robot, 1);
    }
}

void QGM_GarageData::MergeFrom(const QGM_GarageData& other) {
    for (int robot = 0; robot < QGM_ROBOT_COUNT; ++robot) {
        KeepGreater(m_collected[robot], other.m_collected[robot]);
        KeepGreater(m_charge[robot], other.m_charge[robot]);
        KeepGreater(m_bonusDamage[robot], other.m_bonusDamage[robot]);
    }
    KeepGreater(m_battery, other.m_battery);
    KeepGreater(m_batteryMax, other.m_batteryMax);
    // The count can't be merged like the rest. Two garages with one different robot each hold two
    // together, so the flags are counted again: 46 robots less 44 zeros.
    m_robotCount = uint8_t(QGM_ROBOT_COUNT - std::ranges::count(m_collected, 0));
}

// Compares addresses, so a copy of the fighting garage isn't current.
int QGM_GarageData::IsCurrent() const { return g_battleInfo->m_garageA == this; }

// ---- Unlocks

namespace {

// Bits(4, 5) gives 0x30, and the final 0u lets an empty list give 0.
constexpr uint32_t Bits(auto... numbers) { return ((1u << numbers) | ... | 0u); }

// What a finished district unlocks, at once and when both characters have finished it.
constexpr struct {
    uint32_t challenges, minigames, videos;
    uint32_t cheatsOfBoth, minigamesOfBoth, videosOfBoth;
} g_districtUnlocks[] = {{Bits(0), Bits(4), 0, 0, Bits(10), 0},
                         {Bits(1), Bits(5), 0, Bits(4), Bits(11), 0},
                         {Bits(2), Bits(7), 0, Bits(6), Bits(13), 0},
                         {Bits(3), Bits(6), 0, Bits(5), Bits(12), 0},
                         {Bits(4, 5), Bits(8, 9), Bits(2, 3), Bits(7), Bits(14, 15), Bits(4, 5)}};
static_assert(std::size(g_districtUnlocks) == QGM_LEVEL_COUNT);

constexpr uint32_t g_medalCheats[] = {0, Bits(8, 12), Bits(9, 11),
                                      Bits(10, 13)};            // for that medal in all challenges
constexpr uint32_t g_characterCheats[] = {Bits(16), Bits(15)};  // for the last district
constexpr int kCutscenes = 6;

}  // namespace

void QGM_BonusData::Unlock(uint32_t& set, uint32_t bits) {
    // Bits that are all in the set already raise no news. With 0b1111 held, 0b1000 changes
    // nothing, while 0b10000 makes it 0b11111 and sets m_newUnlock.
    if (!(bits & ~set)) return;
    set |= bits;
    m_newUnlock = 1;
}

void QGM_BonusData::UnlockCheats(uint32_t bits) {
    // This must precede Unlock, which adds the bits to m_cheats; after that none would look new.
    m_cheatsNew |= bits & ~m_cheats;
    Unlock(m_cheats, bits);
}

int QGM_BonusData::UnlockCheat(int n) {
    const int known = IsCheatUnlocked(n);
    UnlockCheats(Bit(n));
    return known;
}

int QGM_BonusData::AreThereSomeNewCheats() { return std::exchange(m_newUnlock, int8_t(0)); }

int QGM_BonusData::MedalsCollected(int level) const {
    return int(std::ranges::count_if(m_medals, [=](int medal) { return medal >= level; }));
}

void QGM_BonusData::AwardChallengeMedal(int challenge, int medal) {
    KeepGreater(m_medals[challenge], int8_t(medal));
    // Medals 1, 2, 2, 2, 3 and 3 give six of level 1 but only five of level 2, so just the cheats
    // of level 1 are unlocked.
    for (int level = 1; level < int(std::size(g_medalCheats)); ++level) {
        if (MedalsCollected(level) == kChallenges) UnlockCheats(g_medalCheats[level]);
    }
}

void QGM_BonusData::CompleteDistrict(int district, int character) {
    if (district < 0 || district >= QGM_LEVEL_COUNT) return;
    m_districtComplete[district] |= uint8_t(Bit(character));
    // Sets the lowest six bits, 0x3f, so all cutscenes of the district count as viewed.
    m_cutscenesViewed[district] |= (1u << kCutscenes) - 1;

    const auto& unlocks = g_districtUnlocks[district];
    Unlock(m_challenges, unlocks.challenges);
    Unlock(m_minigames, unlocks.minigames);
    Unlock(m_videos, unlocks.videos);
    if (IsDistrictComplete(district, -1) == 2) {
        UnlockCheats(unlocks.cheatsOfBoth);
        Unlock(m_minigames, unlocks.minigamesOfBoth);
        Unlock(m_videos, unlocks.videosOfBoth);
    }
    if (district != QGM_LEVEL_VOSSABASE) return;
    // Both characters are looked at, not just the one who finished now. Cheats already held are
    // left as they are.
    for (int who = 0; who < int(std::size(g_characterCheats)); ++who) {
        if (IsDistrictComplete(district, who)) UnlockCheats(g_characterCheats[who]);
    }
}

int QGM_BonusData::IsDistrictComplete(int district, int character) const {
    const uint32_t who = m_districtComplete[district];
    return character < 0 ? std::popcount(who & 3) : Has(who, character);
}

void QGM_BonusData::MergeFrom(const QGM_BonusData& other) {
    for (int i = 0; i < QGM_LEVEL_COUNT; ++i) {
        m_districtComplete[i] |= other.m_districtComplete[i];
        m_cutscenesViewed[i] |= other.m_cutscenesViewed[i];
    }
    for (int i = 0; i < kChallenges; ++i) KeepGreater(m_medals[i], other.m_medals[i]);
    m_minigames |= other.m_minigames;
    m_challenges |= other.m_challenges;
    // A cheat seen in either record counts as seen in both. This must be worked out before
    // m_cheats grows. With cheats 0b011 and new 0b010 here, and 0b110 and 0b100 there, 0b011 is
    // seen and only 0b100 stays new.
    const uint32_t seen = (m_cheats & ~m_cheatsNew) | (other.m_cheats & ~other.m_cheatsNew);
    m_cheats |= other.m_cheats;
    m_cheatsNew = m_cheats & ~seen;
    m_videos |= other.m_videos;
    KeepGreater(m_bestValue, other.m_bestValue);
    KeepGreater(m_mascotFootball, other.m_mascotFootball);
}
