/*
 * Builds the room for the current district and number from its table row, and drives the six
 * helpers that read that row. CreateExplore picks the row, whose open function makes the room; the
 * constructor and Init set the helpers up, Update runs them after QGM_Explore, and Activate lets
 * the lesson take the result of its battle. Blocks found through Know are registered, so that
 * LetGo can clear the pointers to one that goes.
 */
#include "rooms/storyRoom.h"

#include <algorithm>

#include "bKernel/log.h"
#include "progress/gameData.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/sfxResource.h"

// Doesn't check its arguments; CreateExplore does so for the current room before it calls this.
const QGM_RoomRow& FindRoomRow(int district, int room) {
    constexpr const QGM_RoomRow* kDistricts[QGM_LEVEL_COUNT] = {g_greenTown, g_plumbrook, g_nightTown, g_works,
                                                                g_vossasBase};
    return kDistricts[district][room];
}

QGM_GameState* CreateExplore() {
    const int district = g_gameData.m_district, room = g_gameData.m_room;
    if (district >= 0 && district < QGM_LEVEL_COUNT && room >= 0 && room < kRoomsPerLevel) {
        const QGM_RoomRow& row = FindRoomRow(district, room);
        return row.open(row.name);
    }
    bkPrintf("CreateExplore: *** There is no room %d in district %d ***\n", room, district);
    return nullptr;
}

QGM_StoryRoom::QGM_StoryRoom(const char* name)
    : QGM_Explore(name),
      m_lesson(this, m_row.lesson),
      m_hopeless(this, m_row.hopeless),
      m_placed(this, m_row.placed),
      m_door(this, m_row.door),
      m_textures(this, m_row.textures),
      m_lift(this, m_row.lift) {}

int QGM_StoryRoom::Init() {
    if (!QGM_Explore::Init()) return 0;
    m_lesson.Init();
    m_hopeless.Init();
    m_placed.Init();
    m_door.Init();
    m_lift.Init();
    return 1;
}

void QGM_StoryRoom::Update() {
    QGM_Explore::Update();
    // Checked after QGM_Explore::Update, so that a pause or a battle that begins in there holds
    // the helpers back in the same frame.
    if (!Runs()) return;
    m_textures.Update();
    m_door.Update();
    m_lift.Update();
    // Before m_hopeless, which does nothing in a finished room: blocks that have just reached
    // their places must not count as used up.
    m_placed.Update();
    m_hopeless.Update();
    m_lesson.Update();
}

int QGM_StoryRoom::Activate() {
    QGM_Explore::Activate();
    m_lesson.TakeResult();
    return 1;
}

bool QGM_StoryRoom::Runs() const {
    return m_initialised && !m_paused && !m_shutdownRequested && !IsBattleStarting() &&
           g_gameStateStack->m_head == this;
}

// ---- What rooms need

QGM_CollisionBlock* QGM_StoryRoom::FindBlock(const char* name) {
    QGM_CollisionBlock* block = m_collision.BlockFinder(name);
    if (!block) bkPrintf("%s: *** There is no block '%s': what it does is left out ***\n", m_name.c_str(), name);
    return block;
}

// What is kept is the address of the caller's pointer, so that pointer has to stay where it is as
// long as the room lives: a member, not a local variable.
bool QGM_StoryRoom::Know(const char* name, QGM_CollisionBlock*& block) {
    block = FindBlock(name);
    if (block) m_known.push_back(&block);
    return block;
}

bool QGM_StoryRoom::Know(std::initializer_list<NamedBlock> blocks) {
    // Stops at the first missing block; those after it aren't looked up and keep the value they
    // had.
    return std::ranges::all_of(blocks, [this](const NamedBlock& row) { return Know(row.name, row.block); });
}

void QGM_StoryRoom::LetGo(const QGM_CollisionBlock* block) {
    QGM_Explore::LetGo(block);
    for (QGM_CollisionBlock** known : m_known)
        if (*known == block) *known = nullptr;
}

bool QGM_StoryRoom::LiesOn(const QGM_CollisionBlock* above, const QGM_CollisionBlock* below) {
    return std::ranges::find(above->m_touching[YMIN], below) != above->m_touching[YMIN].end();
}

void QGM_StoryRoom::Fix(QGM_CollisionBlock* block) {
    block->m_rollable = 0;
    block->m_pusher = 1;
}

QGM_SfxResource* QGM_StoryRoom::AddSound(const char* file) {
    const auto package = QGM_EMiscPackage(QGM_MISC_SFXRESIDENTIAL + m_district);
    return g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC(MiscPackageName(package)), file));
}

QGM_HelpMarker* QGM_StoryRoom::AddSilentMarker(const std::vector<const char*>& lines, float radius,
                                               _TBVector3 place) {
    QGM_HelpMarker* marker = AddHelpMarker();
    if (!marker) return nullptr;
    marker->m_passing = false;
    marker->m_armed = 0;
    marker->m_radius = radius;
    marker->m_position = place;
    Say(*marker, lines);
    return marker;
}

void QGM_StoryRoom::Say(QGM_HelpMarker& marker, const std::vector<const char*>& lines) {
    for (const char* line : lines) marker.AddDialog(g_strings->StringNameToIndex(line));
    if (!lines.empty()) marker.SetFinalDialog();
}

void QGM_StoryRoom::LetOnlySpeak(const char* name) {
    for (const auto& marker : m_helpMarkers) {
        // The first marker, passing ones and those that have started are left alone. The others
        // fall silent, all of them if none bears the name.
        if (!marker || marker == m_helpMarkers[0] || marker->m_passing || marker->m_started) continue;
        marker->m_armed = marker->m_name == name;
        if (!marker->m_armed) marker->SilenceForGood();
    }
}
