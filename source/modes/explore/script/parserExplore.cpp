/*
 * Turns the script of a room into its blocks, areas, cameras and sounds. Parse reads one heading
 * after another and hands the name to the member that kSections gives for the keyword; that member
 * reads the body and fills what it takes from m_explore. A 0 from any of them ends the parse, and
 * what was added before stays. GiveMesh and MakeSound, at the end, serve the sections that need an
 * actor or a sound, and leave both with the resource manager.
 */
#include "script/parserExplore.h"

#include <algorithm>

#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "room/explore.h"
#include "sound/sfxResource.h"

namespace {

struct Section {
    int keyword;
    int (QGM_ParserExplore::*add)(const std::string& name);
};
constexpr Section kSections[] = {
    {RoomWord("BLOCK"), &QGM_ParserExplore::AddBlock},
    {RoomWord("PLAYER"), &QGM_ParserExplore::AddPlayer},
    {RoomWord("ACTOR"), &QGM_ParserExplore::AddActor},
    {RoomWord("EFFECT"), &QGM_ParserExplore::AddEffect},
    {RoomWord("DOOR"), &QGM_ParserExplore::AddDoor},
    {RoomWord("NPC"), &QGM_ParserExplore::AddNPC},
    {RoomWord("ROBOT"), &QGM_ParserExplore::AddRobot},
    {RoomWord("COLLECTIBLE"), &QGM_ParserExplore::AddCollectible},
    {RoomWord("CAMERACASE"), &QGM_ParserExplore::AddCameraCase},
    {RoomWord("RESPAWN"), &QGM_ParserExplore::AddRespawn},
    {RoomWord("EXPLORECAMERA"), &QGM_ParserExplore::AddCamera},
    {RoomWord("FENCECOLLISION"), &QGM_ParserExplore::AddFence},
    {RoomWord("DIALOGAREA"), &QGM_ParserExplore::AddHelpMarker},
    {RoomWord("SHADOWPROJECTOR"), &QGM_ParserExplore::AddShadowProjector},
    {RoomWord("FADEAREA"), &QGM_ParserExplore::AddFadeArea},
    {RoomWord("FLOOR"), &QGM_ParserExplore::AddFloorMaterial},
    {RoomWord("SUN"), &QGM_ParserExplore::AddSun},
};
// Compares only the counts. That the keywords are the same ones has to be kept by hand.
static_assert(std::size(kSections) == std::size(g_exploreSections));

}  // namespace

int QGM_ParserExplore::Parse(std::string_view text, const std::string& fileName) {
    Open(text, RoomPackageName(QGM_ELevel(m_explore->m_district), m_explore->m_room) + '\\' + fileName);
    while (!AtEnd()) {
        int keyword = 0;
        std::string name;
        if (!ReadHeading(keyword, name)) return 0;
        // The result is used without asking for the end, so every keyword that ReadHeading lets
        // through needs its row in kSections.
        const auto section = std::ranges::find(kSections, keyword, &Section::keyword);
        if (!(this->*section->add)(name)) return 0;
    }
    // Waits for the end, since the camera's sections may stand anywhere in the script.
    m_explore->m_camera.ResetOrientation(1);
    return 1;
}

NameCRC QGM_ParserExplore::RoomPackage() const {
    return PackageCRC(RoomPackageName(QGM_ELevel(m_explore->m_district), m_explore->m_room));
}

int QGM_ParserExplore::ReportTooMany() const { return ReportUnexpected("nothing more of this kind"); }

// Number 1 is bit 0, so number 3 looks at bit 2. A number of 0 means the block isn't counted; it
// is tested first, which also avoids a shift by -1.
int QGM_ParserExplore::IsCollected(int number) const {
    const uint32_t collected = g_gameData.m_collectibles[size_t(m_explore->m_district)][size_t(m_explore->m_room)];
    return number > 0 && collected >> (number - 1) & 1;
}

// ---- What blocks are given

QGM_ActorResource* QGM_ParserExplore::GiveMesh(QGM_CollisionBlock* block, const QGM_ScriptMesh& mesh,
                                               const char* defaultAnim) {
    // Without a mesh the block gets no actor, and callers must bear the NULL.
    if (mesh.mesh.empty()) return nullptr;
    uint32_t flags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_FOGGED;
    if (mesh.hasEnvironmentMap) flags |= QGM_ACTOR_ENVIRONMENT;
    if (mesh.receivesLight) flags |= QGM_ACTOR_LIT;
    auto* actor =
        g_resourceManager->AddResource(new QGM_ActorResource(RoomPackage(), mesh.mesh.c_str(), defaultAnim, flags));
    std::ranges::copy(mesh.scale, actor->m_scale);
    block->SetActor(actor);
    return actor;
}

// The script's volume of 0 to 255 becomes 0 to 1: 51 gives 0.2. A tracked sound gets a pointer to
// the block's position, not a copy, so it can follow the block.
QGM_SfxResource* QGM_ParserExplore::MakeSound(QGM_CollisionBlock* block, const _ExpSound& sound, float range) {
    return g_resourceManager->AddResource(new QGM_SfxResource(
        PackageCRC(sound.package), sound.sample.c_str(), float(sound.volume) / 255, sound.frequency,
        float(sound.pan), sound.loop, sound.tracked ? block->m_soundPosition : nullptr, range));
}
