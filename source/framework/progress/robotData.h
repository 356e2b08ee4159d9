// What the robots can do in battles, from the script "battlescript.txt", and the names by which scripts and files
// know them. A robot that the script doesn't describe has the values below.
#pragma once

#include <array>
#include <span>

#include "core/parser.h"
#include "resources/fileResources.h"
#include "resources/packageNames.h"

struct _TBDebugStream;

enum QGM_ERobotType {
    QGM_TYPE_POWER,
    QGM_TYPE_FIRE,
    QGM_TYPE_WATER,
    QGM_TYPE_ELECTRIC,
    QGM_TYPE_RADIATION,
    QGM_TYPE_COUNT
};

enum QGM_EBattleWildCard {
    QGM_CARD_NONE = -1,
    QGM_CARD_DOUBLEDAMAGE,
    QGM_CARD_INVERTWHEEL,
    QGM_CARD_STEALHEALTH,
    QGM_CARD_HEALTH,
    QGM_CARD_SHIELD,
    QGM_CARD_VIRUS,
    QGM_CARD_UNBLOCKABLE,
    QGM_CARD_COUNT
};

struct QGM_Limits {
    int least, most;
    constexpr int Keep(int value) const { return value < least ? least : value > most ? most : value; }
};
constexpr QGM_Limits kHealthLimits = {1, 254};  // garages keep it in a byte, where 255 means something else
constexpr QGM_Limits kDamageLimits = {1, 255}, kBonusLimits = {0, 255};

struct _QGM_RobotStatistics {
    int type = QGM_TYPE_POWER;
    int wildCard = QGM_CARD_DOUBLEDAMAGE;
    float personality = 0.5f;
    float intelligence = 0.5f;  // how far the computer strays from its best choice
    float accuracy = 0.5f;      // how far it misses its aim at the wheel
    float luck = 0.5f;          // the chance that it misses by all of that
    int maxHealth = 1;
    int maxDamage = 1;  // of its hardest hit
    int maxBonus = 0;   // that won battles can add to it
    NameCRC exitAnim{};
};

class QGM_BattleScriptResource : public QGM_ScriptResource {
  public:
    using QGM_ScriptResource::QGM_ScriptResource;

    int Load(_TBPackageIndex* package) override;

    int GetType(int robot) const { return m_robots[robot].type; }
    int GetWildCard(int robot) const { return m_robots[robot].wildCard; }
    float GetPersonality(int robot) const { return m_robots[robot].personality; }
    float GetIntelligence(int robot) const { return m_robots[robot].intelligence; }
    float GetAccuracy(int robot) const { return m_robots[robot].accuracy; }
    float GetLuck(int robot) const { return m_robots[robot].luck; }
    int GetMaxHealth(int robot) const { return m_robots[robot].maxHealth; }
    int GetMaxDamage(int robot) const { return m_robots[robot].maxDamage; }
    int GetMaxBonus(int robot) const { return m_robots[robot].maxBonus; }
    NameCRC GetExitAnim(int robot) const { return m_robots[robot].exitAnim; }

    void Parse(std::string_view text);
    int Write(_TBDebugStream* stream) const;  // all robots, as Parse reads them; 0 when that fails

    std::array<_QGM_RobotStatistics, QGM_ROBOT_COUNT> m_robots;
};

inline QGM_BattleScriptResource* g_robotData = nullptr;

// Their definitions count the rows: a size that stood here, too, would fill up what is missing.
extern const char* const g_robotNames[];           // of their models, without ".obe"
extern const _QGM_EnumDef g_battleEnumerations[];  // robots, their types and cards

inline std::span<const _QGM_EnumDef> RobotWords() { return {g_battleEnumerations, QGM_ROBOT_COUNT}; }
