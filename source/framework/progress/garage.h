// Collections of robots, and what the player has unlocked in all games together. Copy records by assignment.
#pragma once

#include <cstdint>

#include "core/cast.h"

enum QGM_EGarageKind {
    QGM_GARAGE_STORY,  // starts with one weak robot and hands all that it gains to the global garage
    QGM_GARAGE_GLOBAL
};

constexpr uint8_t kFullCharge = 255;  // a battle starts the robot with all its health

class QGM_GarageData {
  public:
    explicit QGM_GarageData(QGM_EGarageKind kind = QGM_GARAGE_STORY);

    void Reset(QGM_EGarageKind kind) { *this = QGM_GarageData(kind); }
    void CollectRobot(int robot, int setCharge);  // without the charge it starts empty
    void GainBonusDamage(int robot);              // with some luck
    void GenerateRandomRobotCollection(int count);
    void MergeFrom(const QGM_GarageData& other);  // keeps the best of both
    int IsCurrent() const;                        // whether it fights the next battle

    uint8_t m_collected[QGM_ROBOT_COUNT] = {};
    uint8_t m_robotCount = 0;
    uint8_t m_charge[QGM_ROBOT_COUNT];
    uint8_t m_bonusDamage[QGM_ROBOT_COUNT] = {};
    int32_t m_battery = 100;
    int32_t m_batteryMax = 100;
    int32_t m_mirrorToGlobal = 0;
};

constexpr int kChallenges = 6;

// Bit n of a set stands for the thing with number n.
class QGM_BonusData {
  public:
    int IsMinigameUnlocked(int n) const { return Has(m_minigames, n); }
    int IsChallengeUnlocked(int n) const { return Has(m_challenges, n); }
    int IsVideoUnlocked(int n) const { return Has(m_videos, n); }
    int IsCheatUnlocked(int n) const { return Has(m_cheats, n); }
    int IsCheatNew(int n) const { return Has(m_cheatsNew, n); }
    void UnlockMinigame(int n) { Unlock(m_minigames, Bit(n)); }
    void UnlockChallenge(int n) { Unlock(m_challenges, Bit(n)); }
    void UnlockVideo(int n) { Unlock(m_videos, Bit(n)); }
    int UnlockCheat(int n);  // not 0 when it was already

    int AreThereSomeNewCheats();  // whether anything was unlocked since the last call
    void IveSeenTheNewCheatsNowThanks() { m_cheatsNew = 0; }

    int IsCutsceneViewed(int district, int n) const { return Has(m_cutscenesViewed[district], n); }
    void SetCutsceneViewed(int district, int n) { m_cutscenesViewed[district] |= Bit(n); }

    // Medals run from 1 to 3; 0 is none.
    void AwardChallengeMedal(int challenge, int medal);
    int WhichChallengeMedalAwarded(int challenge) const { return m_medals[challenge]; }
    int MedalsCollected(int level) const;  // challenges with that medal or a better one

    void CompleteDistrict(int district, int character);
    int IsDistrictComplete(int district, int character) const;  // -1: by how many of the two characters

    void MergeFrom(const QGM_BonusData& other);  // keeps what either has

    uint8_t m_districtComplete[QGM_LEVEL_COUNT] = {};  // a bit for each character
    uint32_t m_minigames = 0b1111;
    uint32_t m_challenges = 0;
    uint32_t m_cheats = 0;
    uint32_t m_cheatsNew = 0;  // not seen on the page of cheats yet
    uint32_t m_videos = 0b11;
    int8_t m_newUnlock = 0;
    int8_t m_medals[kChallenges] = {};
    uint32_t m_cutscenesViewed[QGM_LEVEL_COUNT] = {};
    float m_bestValue = 0;
    int32_t m_mascotFootball = 0;

  private:
    static uint32_t Bit(int n) { return n >= 0 && n < 32 ? 1u << n : 0; }
    static int Has(uint32_t set, int n) { return (set & Bit(n)) != 0; }
    void Unlock(uint32_t& set, uint32_t bits);
    void UnlockCheats(uint32_t bits);
};
