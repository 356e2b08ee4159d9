// A room of the story: explore with what the room's row asks for.
// All that is said of a room outside its script stands in its row, in the file of its district. What several rooms
// do lies in rooms/shared, and a field of the row asks for it. What only one does is a class of its own, in the
// same file or beside it: derive from QGM_StoryRoom, call the base's Init, Update, Activate first, and do nothing
// in Update unless the room Runs().
#pragma once

#include <string>

#include "room/explore.h"
#include "rooms/shared/hopelessBlocks.h"
#include "rooms/shared/lesson.h"
#include "rooms/shared/movingTextures.h"
#include "rooms/shared/nearDoor.h"
#include "rooms/shared/placedBlocks.h"
#include "rooms/shared/robotLift.h"
#include "states/gameStateStack.h"

class QGM_StoryRoom : public QGM_Explore {
  public:
    explicit QGM_StoryRoom(const char* name);

    int Init() override;
    void Update() override;
    int Activate() override;
    void LetGo(const QGM_CollisionBlock* block) override;

    bool Runs() const;  // it isn't paused, left, or behind a battle

    // NULL, with a line on the log, when there is none.
    QGM_CollisionBlock* FindBlock(const char* name);
    // Also keeps it up to date: the pointer, a member of the room, becomes NULL when the block goes.
    bool Know(const char* name, QGM_CollisionBlock*& block);
    struct NamedBlock {
        const char* name;
        QGM_CollisionBlock*& block;
    };
    bool Know(std::initializer_list<NamedBlock> blocks);  // false at the first that is missing

    static bool LiesOn(const QGM_CollisionBlock* above, const QGM_CollisionBlock* below);
    bool IsPlayerOn(const QGM_CollisionBlock* block) const { return block && LiesOn(m_player, block); }  // NULL: no
    static void Fix(QGM_CollisionBlock* block);   // nobody rolls it any further
    QGM_SfxResource* AddSound(const char* file);  // of the district

    // A help marker that keeps silent until it is armed.
    QGM_HelpMarker* AddSilentMarker(const std::vector<const char*>& lines, float radius, _TBVector3 place = {});
    static void Say(QGM_HelpMarker& marker, const std::vector<const char*>& lines);
    // Once a puzzle is done, nobody needs its hints. What is said without X goes on.
    void LetOnlySpeak(const char* marker);

    NameCRC PackageOfRoom() const { return PackageCRC(RoomPackageName(QGM_ELevel(m_district), m_room)); }

  protected:
    QGM_Lesson m_lesson;

  private:
    std::vector<QGM_CollisionBlock**> m_known;
    QGM_HopelessBlocks m_hopeless;
    QGM_PlacedBlocks m_placed;
    QGM_NearDoor m_door;
    QGM_MovingTextures m_textures;
    QGM_RobotLift m_lift;
};

template <class Room>
QGM_Explore* OpenRoom(const char* name) {
    return g_gameStateStack->PushState<Room>(name);
}

struct QGM_RoomRow {
    const char* name = "Explore";  // of its state
    const char* nearby = "";       // each digit is a room of the same district that a door leads to
    QGM_Explore* (*open)(const char* name) = OpenRoom<QGM_StoryRoom>;
    bool canBeReset = true;
    bool isDry = false;                       // whoever falls into something small doesn't drown
    float fadeDelay = 0.2f;                   // seconds until the room is seen
    std::vector<QGM_BarredPush> barred = {};  // pushes that would spoil its puzzle for good
    QGM_LessonRow lesson = {};
    QGM_HopelessRow hopeless = {};
    QGM_PlacedRow placed = {};
    QGM_NearDoorRow door = {};
    std::vector<QGM_MovingTextureRow> textures = {};
    QGM_RobotLiftRow lift = {};
};

// In the order of their packages.
extern const QGM_RoomRow g_greenTown[kRoomsPerLevel];
extern const QGM_RoomRow g_plumbrook[kRoomsPerLevel];
extern const QGM_RoomRow g_nightTown[kRoomsPerLevel];
extern const QGM_RoomRow g_works[kRoomsPerLevel];
extern const QGM_RoomRow g_vossasBase[kRoomsPerLevel];

const QGM_RoomRow& FindRoomRow(int district, int room);
