// Places where something begins when the player is there.
#include <cmath>

#include "progress/gameData.h"
#include "room/explore.h"
#include "script/parserExplore.h"
#include "script/speechField.h"

namespace {

// The defaults hold for fields that the script leaves out: such an area is armed, doesn't start by
// itself and may speak repeatedly.
struct HelpArea {
    float position[3] = {};
    float radius = 0;
    int sayOnce = 0, isAutomatic = 0, isArmed = 1;
    std::string cameraCase;
    QGM_Speech speech;
};

constexpr QGM_ScriptField<HelpArea> kHelpFields[] = {
    {RoomWord("POSITION"), &HelpArea::position},
    {RoomWord("RADIUS"), &HelpArea::radius},
    {RoomWord("SAYONCE"), &HelpArea::sayOnce},
    {RoomWord("AUTOMATIC"), &HelpArea::isAutomatic},
    {RoomWord("ACTIVATED"), &HelpArea::isArmed},
    {RoomWord("HELPERCAMERA"), &HelpArea::cameraCase},
    {RoomWord("SPEECH"), [](QGM_Parser& parser, HelpArea& area) { return ReadSpeech(parser, area.speech); }},
};

struct Respawn {
    float size[3] = {};
    float position[3] = {};  // the middle of its first tile
    int number = 0;
};

constexpr QGM_ScriptField<Respawn> kRespawnFields[] = {
    {RoomWord("BLOCKSIZE"), &Respawn::size},
    {RoomWord("POSITION"), &Respawn::position},
    {RoomWord("RESPAWNNO"), &Respawn::number},
};

struct FadeArea {
    float position[3] = {};
    float radius = 0;
};

constexpr QGM_ScriptField<FadeArea> kFadeFields[] = {
    {RoomWord("POSITION"), &FadeArea::position},
    {RoomWord("RADIUS"), &FadeArea::radius},
};

}  // namespace

// The marker is taken before the body is read, so a room with too many is reported at once.
int QGM_ParserExplore::AddHelpMarker(const std::string& name) {
    QGM_HelpMarker* marker = m_explore->AddHelpMarker();
    if (!marker) return ReportTooMany();
    HelpArea section;
    if (!ReadBody(kHelpFields, section)) return 0;
    marker->m_name = name;
    marker->m_position = _TBVector3(section.position);
    marker->m_radius = section.radius;
    marker->m_sayOnce = section.sayOnce;
    // An automatic marker counts as started from the outset.
    marker->m_started = section.isAutomatic;
    marker->m_armed = section.isArmed;
    marker->m_cameraCase = section.cameraCase;
    AddSpeech(*marker, section.speech);
    return 1;
}

// Records the area, and also puts the player there if it is the one the saved game names. An area
// without RESPAWNNO has number 0.
int QGM_ParserExplore::AddRespawn(const std::string& name) {
    QGM_RespawnArea* area = m_explore->AddRespawnArea();
    if (!area) return ReportTooMany();
    Respawn section;
    if (!ReadBody(kRespawnFields, section)) return 0;
    area->name = name;
    area->corner = _TBVector3(section.position);
    // The script gives the size in tiles, the area keeps it in world units.
    area->size = _TBVector3(section.size) * kTile;
    area->number = section.number;
    if (g_gameData.m_respawn != section.number) return 1;

    int middle[3];
    for (int axis = 0; axis < 3; ++axis) {
        // Goes from the middle of the first tile to the middle of the area, but stays on the
        // lowest tile in height. If the first middle lies at 14.5 tiles, a size of 3 adds 1 and
        // gives tile 15; a size of 4 adds 1.5 and gives 16, the farther of the two middle ones.
        const float aside = axis == 1 ? 0 : (section.size[axis] - 1) / 2;
        middle[axis] = int(std::floor(section.position[axis] / kTile + aside));
    }
    PlacePlayer(middle);
    return 1;
}

// Like the help marker, the area is taken first and filled only when its whole body could be read.
int QGM_ParserExplore::AddFadeArea(const std::string& name) {
    QGM_FadeArea* area = m_explore->AddFadeArea();
    if (!area) return ReportTooMany();
    FadeArea section;
    if (!ReadBody(kFadeFields, section)) return 0;
    area->name = name;
    area->centre = _TBVector3(section.position);
    area->radius = section.radius;
    return 1;
}
