// The player, people to talk to and wild robots.
#include <numbers>

#include "blocks/characterBlocks.h"
#include "progress/gameData.h"
#include "progress/robotData.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "script/parserExplore.h"
#include "script/speechField.h"
#include "sound/sfxResource.h"

namespace {

// ---- PLAYER

struct Player {
    // The tile is in whole tile steps; PlacePlayer turns it into the floats that SetPosition
    // takes.
    int tile[3] = {};
    float facing = 0;  // degrees
    int camera = 0;    // 1 to 4: it looks north, east, south, west
};

// CAMERA accepts only 1 to 4, so the 0 that a fresh Player holds can only mean that the section
// said nothing of it. AddPlayer relies on that to leave the camera alone.
constexpr QGM_ScriptField<Player> kPlayerFields[] = {
    {RoomWord("BLOCKSIZE"), SkipField<3, Player>}, {RoomWord("CAMERA"), &Player::camera, 1, 4},
    {RoomWord("WAYPOINTS"), ReadPlace<Player>},    {RoomWord("WAYPOINTS2"), ReadPlace2<Player>},
    {RoomWord("FACEANGLE"), &Player::facing},
};

// ---- NPC

struct Person : QGM_ScriptMesh {
    int tile[3] = {};
    float facing = 0;
    QGM_Speech speech;
};

constexpr QGM_ScriptField<Person> kPersonFields[] = {
    {RoomWord("MESH"), &Person::mesh},
    {RoomWord("SPEECH"), [](QGM_Parser& parser, Person& person) { return ReadSpeech(parser, person.speech); }},
    {RoomWord("ROTATION"), &Person::facing},
    {RoomWord("SCALE"), &Person::scale},
    {RoomWord("WAYPOINTS"), ReadPlace<Person>},
    {RoomWord("WAYPOINTS2"), ReadPlace2<Person>},
    {RoomWord("ENVMAP"), &Person::hasEnvironmentMap},
    {RoomWord("RECIEVELIGHT"), &Person::receivesLight},
};

// NULL: a plain bubble.
const char* BubbleOf(const std::string& name) {
    // The whole section name has to match, case included. NonSpecificNPC is the one name whose
    // bubble depends on the character being played.
    if (name == "GARNO_PICKUP") return "speech_garno.tga";
    if (name == "MOWLET_PICKUP") return "speech_mowlet.tga";
    if (name == "STRUNN_PICKUP") return "speech_strunn.tga";
    if (name == "NonSpecificNPC") return g_gameData.m_character == 1 ? "speech_lorna.tga" : "speech_halden.tga";
    return nullptr;
}

// ---- ROBOT

struct Robot : QGM_ScriptMesh {
    int tile[3] = {};
    float facing = 0;
    // Stays at -1 until ROBOTNAME or ROBOTNUMBER is read. Both write this field, so the later of
    // the two in a section wins.
    int robot = -1;
};

// Looks the word up in the RobotWords table and stores its value. A name that isn't in the table
// is reported and fails the section, so a misspelt robot can't pass as another one.
int ReadRobotName(QGM_Parser& parser, Robot& robot) {
    std::string name;
    if (!ReadScriptValue(parser, name)) return 0;
    for (const _QGM_EnumDef& row : RobotWords())
        if (name == row.name) return robot.robot = row.value, 1;
    return parser.ReportUnexpected("the name of a robot");
}

// ROBOTNUMBER is held below QGM_ROBOT_COUNT because AddRobot uses it as an index into the garage.
constexpr QGM_ScriptField<Robot> kRobotFields[] = {
    {RoomWord("MESH"), &Robot::mesh},
    {RoomWord("SCALE"), &Robot::scale},
    {RoomWord("ROBOTNAME"), ReadRobotName},
    {RoomWord("ROBOTNUMBER"), &Robot::robot, 0, QGM_ROBOT_COUNT - 1},
    {RoomWord("ROTATION"), &Robot::facing},
    {RoomWord("WAYPOINTS"), ReadPlace<Robot>},
    {RoomWord("WAYPOINTS2"), ReadPlace2<Robot>},
    {RoomWord("ENVMAP"), &Robot::hasEnvironmentMap},
    {RoomWord("RECIEVELIGHT"), &Robot::receivesLight},
};

}  // namespace

// AddDoor calls this too, so an entrance that is read after the PLAYER section overrides the place
// given there.
void QGM_ParserExplore::PlacePlayer(const int (&tile)[3]) {
    m_explore->m_player->SetPosition(float(tile[0]), float(tile[1]), float(tile[2]), QGM_POS_CURRENT);
}

// Sets up the player who exists already rather than making one. Nothing of him changes until the
// whole body has been read.
int QGM_ParserExplore::AddPlayer(const std::string& name) {
    constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;
    Player section;
    if (!ReadBody(kPlayerFields, section)) return 0;
    QGM_PlayerBlock& player = *m_explore->m_player;
    player.m_name = name;
    player.SetSize(0.5f, 1.4f, 0.5f);
    PlacePlayer(section.tile);
    player.m_speed = 2;
    player.m_direction = QGM_DIRECTION_FORWARD;
    player.m_collisionType = QGM_COLLIDE_FULL;
    player.m_controlsLocked = 1;
    // Degrees to radians: 180 * (pi / 2) / 90 gives pi.
    player.m_facing = section.facing * kQuarterTurn / 90;
    if (section.camera) {
        QGM_CameraSettings& camera = m_explore->m_camera.m_settings;
        // The script counts from 1, the settings from 0. The yaw starts from that of fresh
        // settings, not from the present one, so turns can't add up: CAMERA 3 gives facing 2, the
        // default yaw plus pi.
        camera.facing = section.camera - 1;
        camera.yaw = QGM_CameraSettings().yaw + float(camera.facing) * kQuarterTurn;
    }
    return 1;
}

int QGM_ParserExplore::AddNPC(const std::string& name) {
    Person section;
    if (!ReadBody(kPersonFields, section)) return 0;
    // Made only once the body is read, so a faulty section leaves no half-built person in the
    // room.
    auto* person = new QGM_NPCBlock(&m_explore->m_collision, QGM_BLOCK_NPC, BubbleOf(name));
    person->m_name = name;
    person->SetSize(1, 1.6f, 1);
    person->AddWaypoint(section.tile[0], section.tile[1], section.tile[2], 0, 0);
    // Both get the same value, so the person starts with no turn left to make.
    person->m_facing = person->m_targetFacing = section.facing;
    person->m_simpleShadow = 1;
    // Adds nothing when there was no SPEECH field, as the count is then still -1.
    AddSpeech(*person, section.speech);
    GiveMesh(person, section, "breathe");
    return 1;
}

int QGM_ParserExplore::AddRobot(const std::string& name) {
    Robot section;
    if (!ReadBody(kRobotFields, section)) return 0;
    // Has to come before the garage is asked: -1 would index in front of the array.
    if (section.robot < 0) return ReportUnexpected("a ROBOTNAME");
    // A robot that is in the garage already is left out, which counts as success. It gets no
    // block, no sound and no expected battle.
    if (g_gameData.m_garage.m_collected[section.robot]) return 1;

    const auto kind = QGM_ERobot(section.robot);
    auto* robot = new QGM_RobotBlock(&m_explore->m_collision, QGM_BLOCK_ROBOT);
    robot->m_name = name;
    robot->m_robot = kind;
    robot->AddWaypoint(section.tile[0], section.tile[1], section.tile[2], 0, 0);
    robot->m_facing = section.facing;
    robot->m_simpleShadow = 1;
    GiveMesh(robot, section, "breathevirus");
    const _ExpSound sound = {.volume = 230,
                             .loop = 1,
                             .tracked = 1,
                             .package = MiscPackageName(QGM_MISC_SFX),
                             .sample = "explore\\omrahinfection.wav"};
    constexpr float kHeardFrom = 13;  // tiles
    // Without the last argument MakeSound would use its default range of 40.
    robot->m_movingSound = MakeSound(robot, sound, kHeardFrom);
    robot->m_movingSound->PlayLoadedSfx();
    // Reached only for a robot that really stands in the room.
    m_explore->ExpectBattle(kind);
    return 1;
}
