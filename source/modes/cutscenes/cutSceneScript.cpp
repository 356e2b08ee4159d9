/*
 * Turns the text of a cutscene script into a list of sections with their values filled in.
 * ReadCutSceneScript takes a keyword and opens its section, ReadFields fills the members through a
 * table, and FindPackage then checks the package number and turns it into a name. Fields act in
 * the order they are written, on top of the defaults in the struct, so a later one can override an
 * earlier one. A section whose package can't be found is reported and left out, and reading goes
 * on with the next.
 */
#include "cutSceneScript.h"

#include <algorithm>

#include "core/scriptSection.h"
#include "resources/packageNames.h"
#include "resources/robotShadows.h"
#include "scene/roomCamera.h"

namespace {

using Section = QGM_CutSceneSection;
using Lighting = _QGM_CutSceneLighting;

// ---- Fields

template <auto kMember, int kFactor, int kDivisor = 1>
int Scaled(QGM_Parser& parser, Section& section) {
    if (!ReadScriptValue(parser, section.*kMember)) return 0;
    // The cast has to come before the division, or the 1 / 3 of SHADOWFOV would be 0. Only values
    // from the script are scaled; the defaults in the struct are used as they stand.
    section.*kMember *= float(kFactor) / kDivisor;
    return 1;
}

template <auto kMember>
int Light(QGM_Parser& parser, Section& section) {
    return ReadScriptValue(parser, section.lighting.*kMember);
}

// A robot's light stands as its size wants it, unless the script goes on to say otherwise.
int ReadShadow(QGM_Parser& parser, Section& section) {
    // PACKAGE has to be written before SHADOW, as the robot's number is still -1 otherwise and the
    // defaults stay. In the same way SHADOWOFFSET and SHADOWFOV hold for a robot only when they
    // follow SHADOW.
    if (!ReadScriptValue(parser, section.shadowKind, 0, QGM_SHADOW_COUNT - 1)) return 0;
    const int robot = section.packageId;
    // FindPackage checks the number only after all fields are read, so it must be checked here
    // before it indexes the table.
    if (section.keyword != CutsceneWord("ROBOT") || robot < 0 || robot >= QGM_ROBOT_COUNT) return 1;
    section.shadowOffset = g_robotShadowInfo[robot].distance;
    section.shadowFov = g_robotShadowInfo[robot].viewAngle;
    return 1;
}

constexpr int kTileUnits = int(kWorldTile);
// A row gives either a member to fill, in one case with its lowest and highest value, or a
// function where a plain read isn't enough. A SHADOWOFFSET of 2 becomes six tiles, a SHADOWFOV of
// 1.2 becomes 0.4.
constexpr QGM_ScriptField<Section> kFields[] = {
    {CutsceneWord("PACKAGE"), &Section::packageId},
    {CutsceneWord("MESH"), &Section::mesh},
    {CutsceneWord("NODE"), &Section::node},
    {CutsceneWord("DEFAULTANIM"), &Section::defaultAnim},
    {CutsceneWord("INITIALANIM"), &Section::initialAnim},
    {CutsceneWord("GROUP"), &Section::group},
    {CutsceneWord("VISIBLE"), &Section::visible},
    {CutsceneWord("HEADNODE"), &Section::headNode},
    {CutsceneWord("FOCUSNODE"), &Section::focusNode},
    {CutsceneWord("SHADOW"), ReadShadow},
    {CutsceneWord("SHADOWWIDTH"), Scaled<&Section::shadowWidth, kTileUnits>},
    {CutsceneWord("SHADOWLENGTH"), Scaled<&Section::shadowLength, kTileUnits>},
    {CutsceneWord("SHADOWOFFSET"), Scaled<&Section::shadowOffset, 3 * kTileUnits>},
    {CutsceneWord("SHADOWFOV"), Scaled<&Section::shadowFov, 1, 3>},
    {CutsceneWord("SCRIPTTYPE"), &Section::scriptType, 0, QGM_SCENERY_COUNT - 1},
    {CutsceneWord("AMBIENTCOL"), Light<&Lighting::ambient>},
    {CutsceneWord("SUNCOL"), Light<&Lighting::sun>},
    {CutsceneWord("SHADOWDIR"), Light<&Lighting::shadowDirection>},
    {CutsceneWord("SUNDIR"), Light<&Lighting::sunDirection>},
};

// A keyword that is no field is passed over. Anything else ends the section.
void ReadFields(QGM_Parser& parser, Section& section) {
    const auto isStray = [](std::string_view word) {
        return word != "}" && std::ranges::find(g_cutsceneKeywords, word) != std::end(g_cutsceneKeywords);
    };
    // When ReadSection gives up on a known keyword that has no row, the loop carries on behind it.
    // A closing brace or a word that is no keyword ends the loop.
    while (!ReadSection(parser, kFields, section) && isStray(parser.GetLastToken())) {
    }
    SkipSection(parser);
}

// ---- Sections

constexpr struct {
    // Valid numbers run from 0 to packages - 1. A row without a package function, such as
    // LIGHTING, ignores whatever PACKAGE says.
    int keyword;
    int packages = 0;
    std::string (*package)(int id) = nullptr;
} kSections[] = {
    {CutsceneWord("CHARACTER"), QGM_CHAR_COUNT, [](int id) { return CharPackageName(QGM_ECharacter(id)); }},
    {CutsceneWord("ROBOT"), QGM_ROBOT_COUNT, [](int id) { return RobotPackageName(QGM_ERobot(id), 0); }},
    {CutsceneWord("ROOM"), QGM_LEVEL_COUNT* kRoomsPerLevel, RoomPackageNameDirect},
    {CutsceneWord("ARENA"), QGM_LEVEL_COUNT, [](int id) { return ArenaPackageName(QGM_ELevel(id), 0); }},
    {CutsceneWord("ARENA2"), QGM_LEVEL_COUNT, [](int id) { return ArenaPackageName(QGM_ELevel(id), 1); }},
    {CutsceneWord("LIGHTING")},
};

// 0 when the section means nothing.
int FindPackage(const QGM_Parser& parser, Section& section) {
    // The type of the rows has no name, so it is taken from the array itself.
    const auto row = std::ranges::find(kSections, section.keyword, &std::decay_t<decltype(kSections[0])>::keyword);
    if (row == std::end(kSections)) return parser.ReportUnexpected("the end of a section that the game knows");
    // -1 is the default and means that no PACKAGE was given. That is allowed and leaves the name
    // empty.
    if (section.packageId == -1 || !row->package) return 1;
    if (section.packageId < 0 || section.packageId >= row->packages)
        return parser.ReportUnexpected("the end of a section whose PACKAGE exists");
    section.package = row->package(section.packageId);
    return 1;
}

}  // namespace

std::vector<QGM_CutSceneSection> ReadCutSceneScript(std::string_view text, const char* fileName) {
    QGM_Parser parser;
    parser.Init(g_cutsceneKeywords, g_cutsceneEnumerations, text, fileName);
    std::vector<Section> sections;
    while (parser.GetLookAheadToken() != QGM_TOKEN_EOF) {
        Section section;
        // Without a keyword there is no telling where the next section starts, so reading stops
        // here and the sections found so far are returned.
        if (parser.GetNextToken(QGM_TOKEN_KEYWORD, section.keyword) != QGM_TOKEN_KEYWORD) {
            parser.ReportUnexpected("a section");
            break;
        }
        // The keyword is already used up, so going on can't loop on the same spot.
        if (!OpenSection(parser)) continue;
        ReadFields(parser, section);
        if (FindPackage(parser, section)) sections.push_back(section);
    }
    return sections;
}
