/*
 * Reads the battle statistics of the robots from a text script into m_robots, and writes them out
 * again in the same form. Load fetches the text through the base class and hands it to Parse,
 * which takes one section for each heading and lets the field table direct every keyword to its
 * member. The word list serves both ways: it turns names into numbers for the parser and numbers
 * into names for Write. The order of its groups therefore matters.
 */
#include "progress/robotData.h"

#include "bKernel/log.h"
#include "core/scriptSection.h"

// Names aren't unique: the five robots with forms 2 and 3 share one name with them, so calamor
// stands here three times. A name alone can't tell which form is meant.
const char* const g_robotNames[] = {
    "garno",   "garnojet", "garnohovertank", "garnoexcavator", "garnoplus", "strunn",  "sparrel",  "mowlet",
    "nulkin",  "ossary",   "grubbet",        "pimbly",         "wadell",    "hoplin",  "mrtully",  "bramble",
    "rivvet",  "lindel",   "parrow",         "hemmet",         "coinley",   "orlick",  "blighter", "tembry",
    "zindle",  "gorrak",   "savoro",         "dousey",         "fennet",    "tolvar",  "calamor",  "grappen",
    "gizmoth", "vastor",   "chiefly",        "calamor",        "calamor",   "grappen", "grappen",  "gizmoth",
    "gizmoth", "vastor",   "vastor",         "chiefly",        "chiefly",   "darno"};
static_assert(std::size(g_robotNames) == QGM_ROBOT_COUNT);

// The groups must stay in the order robots, types, cards, because Write finds the types and cards
// by counting from the start. Types and cards must also lie in the order of their values, as Write
// uses the value as an index. Robots carry their value along and may stand in any order.
const _QGM_EnumDef g_battleEnumerations[] = {
    // clang-format off
    {"GARNO", QGM_ROBOT_GARNO}, {"GARNO_EXCAVATOR", QGM_ROBOT_GARNOEXC}, {"GARNO_HOVERTANK", QGM_ROBOT_GARNOHOV},
    {"GARNO_JET", QGM_ROBOT_GARNOJET}, {"GARNO_PLUS", QGM_ROBOT_GARNOPLUS}, {"STRUNN", QGM_ROBOT_STRUNN},
    {"SPARREL", QGM_ROBOT_SPARREL}, {"MOWLET", QGM_ROBOT_MOWLET}, {"NULKIN", QGM_ROBOT_NULKIN},
    {"OSSARY", QGM_ROBOT_OSSARY}, {"GRUBBET", QGM_ROBOT_GRUBBET}, {"PIMBLY", QGM_ROBOT_PIMBLY},
    {"WADELL", QGM_ROBOT_WADELL}, {"HOPLIN", QGM_ROBOT_HOPLIN}, {"MRTULLY", QGM_ROBOT_MRTULLY},
    {"BRAMBLE", QGM_ROBOT_BRAMBLE}, {"RIVVET", QGM_ROBOT_RIVVET}, {"LINDEL", QGM_ROBOT_LINDEL},
    {"PARROW", QGM_ROBOT_PARROW}, {"HEMMET", QGM_ROBOT_HEMMET}, {"COINLEY", QGM_ROBOT_COINLEY},
    {"SAVORO", QGM_ROBOT_SAVORO}, {"BLIGHTER", QGM_ROBOT_BLIGHTER}, {"TEMBRY", QGM_ROBOT_TEMBRY},
    {"ZINDLE", QGM_ROBOT_ZINDLE}, {"GORRAK", QGM_ROBOT_GORRAK}, {"ORLICK", QGM_ROBOT_ORLICK},
    {"DOUSEY", QGM_ROBOT_DOUSEY}, {"FENNET", QGM_ROBOT_FENNET}, {"TOLVAR", QGM_ROBOT_TOLVAR},
    {"CALAMOR", QGM_ROBOT_CALAMOR}, {"GRAPPEN", QGM_ROBOT_GRAPPEN}, {"GIZMOTH", QGM_ROBOT_GIZMOTH},
    {"VASTOR", QGM_ROBOT_VASTOR}, {"CHIEFLY", QGM_ROBOT_CHIEFLY}, {"CALAMOR_2", QGM_ROBOT_CALAMOR2},
    {"CALAMOR_3", QGM_ROBOT_CALAMOR3}, {"GRAPPEN_2", QGM_ROBOT_GRAPPEN2}, {"GRAPPEN_3", QGM_ROBOT_GRAPPEN3},
    {"GIZMOTH_2", QGM_ROBOT_GIZMOTH2}, {"GIZMOTH_3", QGM_ROBOT_GIZMOTH3}, {"VASTOR_2", QGM_ROBOT_VASTOR2},
    {"VASTOR_3", QGM_ROBOT_VASTOR3}, {"CHIEFLY_2", QGM_ROBOT_CHIEFLY2}, {"CHIEFLY_3", QGM_ROBOT_CHIEFLY3},
    {"DARNO", QGM_ROBOT_DARNO},
    {"POWER", QGM_TYPE_POWER}, {"FIRE", QGM_TYPE_FIRE}, {"WATER", QGM_TYPE_WATER},
    {"ELECTRIC", QGM_TYPE_ELECTRIC}, {"RADIATION", QGM_TYPE_RADIATION},
    {"CARD_DOUBLEDAMAGE", QGM_CARD_DOUBLEDAMAGE}, {"CARD_INVERTWHEEL", QGM_CARD_INVERTWHEEL},
    {"CARD_STEALHEALTH", QGM_CARD_STEALHEALTH}, {"CARD_HEALTH", QGM_CARD_HEALTH},
    {"CARD_SHIELD", QGM_CARD_SHIELD}, {"CARD_VIRUS", QGM_CARD_VIRUS},
    {"CARD_UNBLOCKABLE", QGM_CARD_UNBLOCKABLE},
    // clang-format on
};
// Catches a missing or surplus word, but not two that are swapped.
static_assert(std::size(g_battleEnumerations) == QGM_ROBOT_COUNT + QGM_TYPE_COUNT + QGM_CARD_COUNT);

namespace {

// The numbers are positions in g_battleKeywords, where the two braces come first. Ten keywords
// after them make twelve words, which the assertion below checks. A new keyword needs the same
// place in both lists.
enum Keyword {
    TYPE = QGM_KEYWORD_CLOSE + 1,
    PERSONALITY,
    INTELLIGENCE,
    ACCURACY,
    LUCK,
    WILDCARD,
    HEALTH,
    MAXDAMAGE,
    MAXBONUS,
    EXITANIM,
    KEYWORD_COUNT
};

// The spelling INTELLEGENCE is part of the script format: Write puts out the same word, so
// changing it in one place would make written scripts unreadable.
constexpr const char* g_battleKeywords[] = {"{",        "}",       "TYPE",     "PERSONALITY", "INTELLEGENCE",
                                            "ACCURACY", "LUCK",    "WILDCARD", "HEALTH",      "MAXDAMAGE",
                                            "MAXBONUS", "EXITANIM"};
static_assert(std::size(g_battleKeywords) == KEYWORD_COUNT);

using Robot = _QGM_RobotStatistics;

// A value out of its range becomes the nearest one that fits.
template <int Robot::*kMember, QGM_Limits kLimits>
int ReadWithin(QGM_Parser& parser, Robot& robot) {
    int value = 0;
    // Without a readable value the member is left as it was and the caller learns of the failure.
    // A value out of range is no failure: a TYPE of -3 is stored as 0, logged, and reading goes
    // on.
    if (!ReadScriptValue(parser, value)) return 0;
    robot.*kMember = kLimits.Keep(value);
    if (robot.*kMember != value)
        bkPrintf("QGM_BattleScriptResource: *** line %d: %d becomes %d ***\n", parser.GetCurrLine(), value,
                 robot.*kMember);
    return 1;
}

int ReadExitAnim(QGM_Parser& parser, Robot& robot) {
    std::string name;
    if (!ReadScriptValue(parser, name)) return 0;
    // Only the number made from the name is kept, so the name can't be recovered from the
    // statistics.
    robot.exitAnim = bkStringLwrCRC(name.c_str());
    return 1;
}

// A member pointer stores the value as it is read, while a function can limit or convert it first.
// Type and wild card need their limits because Write uses them as indexes.
constexpr QGM_ScriptField<Robot> kFields[] = {
    {TYPE, ReadWithin<&Robot::type, {0, QGM_TYPE_COUNT - 1}>},
    {PERSONALITY, &Robot::personality},
    {INTELLIGENCE, &Robot::intelligence},
    {ACCURACY, &Robot::accuracy},
    {LUCK, &Robot::luck},
    {WILDCARD, ReadWithin<&Robot::wildCard, {0, QGM_CARD_COUNT - 1}>},
    {HEALTH, ReadWithin<&Robot::maxHealth, kHealthLimits>},
    {MAXDAMAGE, ReadWithin<&Robot::maxDamage, kDamageLimits>},
    {MAXBONUS, ReadWithin<&Robot::maxBonus, kBonusLimits>},
    {EXITANIM, ReadExitAnim},
};

}  // namespace

// A failed load leaves the statistics untouched. Faults inside the script don't count as failure,
// since Parse skips bad sections and returns nothing.
int QGM_BattleScriptResource::Load(_TBPackageIndex* package) {
    if (!QGM_ScriptResource::Load(package)) return 0;
    Parse(m_text);
    return 1;
}

// Sections with a robot's name or number as their heading. The last one of a robot counts.
void QGM_BattleScriptResource::Parse(std::string_view text) {
    QGM_Parser parser;
    parser.Init(g_battleKeywords, g_battleEnumerations, text, m_name.c_str());
    while (parser.GetLookAheadToken() != QGM_TOKEN_EOF) {
        int robot = 0;
        const bool isRobot = ReadScriptValue(parser, robot) &&
                             ((robot >= 0 && robot < QGM_ROBOT_COUNT) || parser.ReportUnexpected("a robot"));
        if (isRobot && OpenSection(parser)) {
            // The robot is reset before its fields are read, so a keyword left out gets the start
            // value and not that of an earlier section. Robots without a section keep what they
            // had.
            _QGM_RobotStatistics& statistics = m_robots[size_t(robot)] = {};
            // Fields are stored straight into m_robots, so those read before a failure stay.
            if (ReadSection(parser, kFields, statistics)) continue;
        }
        // Reached after a bad heading, a missing brace or a bad field, so that one faulty section
        // doesn't cost the ones after it.
        SkipSection(parser);
    }
}

int QGM_BattleScriptResource::Write(_TBDebugStream* stream) const {
    // The types start behind the 46 robots, and the cards behind the types.
    const _QGM_EnumDef *const types = g_battleEnumerations + QGM_ROBOT_COUNT, *const cards = types + QGM_TYPE_COUNT;
    for (const _QGM_EnumDef& robot : RobotWords()) {
        const Robot& r = m_robots[size_t(robot.value)];
        // The statistics hold no name for the exit animation, so the text is supplied here, for
        // GARNOPLUS alone.
        const char* const exitAnim = robot.value == QGM_ROBOT_GARNOPLUS ? "\tEXITANIM\t\"POWERUP\"\n" : "";
        // Fractions are rounded to two places, so 0.333 is read back as 0.33.
        const int written = bkStreamPrintf(
            stream,
            "%s {\n\tTYPE\t\t%s\n\tPERSONALITY\t%.2f\n\tINTELLEGENCE\t%.2f\n\tACCURACY\t%.2f\n\tLUCK\t%.2f\n"
            "\tWILDCARD\t%s\n\tHEALTH\t\t%d\n\tMAXDAMAGE\t%d\n\tMAXBONUS\t%d\n%s}\n\n",
            robot.name, types[r.type].name, double(r.personality), double(r.intelligence), double(r.accuracy),
            double(r.luck), cards[r.wildCard].name, r.maxHealth, r.maxDamage, r.maxBonus, exitAnim);
        // Stops at the first failed write; the sections before it have already gone to the stream.
        if (!written) return 0;
    }
    return 1;
}
