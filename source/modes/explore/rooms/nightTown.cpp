// Plumbrook by night, without light.
#include "rooms/batteryTanks.h"
#include "rooms/chargeStation.h"
#include "rooms/cinemaInt.h"
#include "rooms/storyRoom.h"
#include "sound/sfxResource.h"

namespace {

// The escalator texture in the table below has this as its condition, which ties it to the room
// being unfinished.
bool IsUnfinished(const QGM_StoryRoom& room) { return !room.IsRoomFinished(); }

// Its lasers hum until they are out: the first one has a switch, and Gizmoth's go with the fifth robot.
class QGM_CinemaExt : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    // The results of Know aren't checked, so the room opens even if a laser isn't found, and
    // Silence accepts the null.
    int Init() override {
        if (!QGM_StoryRoom::Init()) return 0;
        Know("Laser_Switch;A", m_switch);
        Know("Laser-Sound1", m_laser);
        Know("Laser-Sound2", m_bossLaser);
        return 1;
    }
    void Update() override {
        QGM_StoryRoom::Update();
        if (!Runs()) return;
        if (IsPlayerOn(m_switch)) Silence(m_laser);
        if (m_bossTrigger.AllRobotsDefeated()) Silence(m_bossLaser);
    }

  private:
    // The pointer comes by reference, so clearing it here clears the member. The sound is stopped
    // once, although the conditions in Update may hold for many pictures more.
    static void Silence(QGM_CollisionBlock*& laser) {
        if (laser && laser->m_movingSound) laser->m_movingSound->StopSample();
        laser = nullptr;
    }

    QGM_CollisionBlock* m_switch = nullptr;
    QGM_CollisionBlock* m_laser = nullptr;
    QGM_CollisionBlock* m_bossLaser = nullptr;
};

}  // namespace

// The place of a row is its room number, and the digits in nearby refer to it: Cinema Ext is row 2
// and names 1, 3 and 4, and each of these names 2. A row put in between would shift those behind
// it, and the digits would have to follow.
const QGM_RoomRow g_nightTown[] = {
    {.nearby = "1",  // behind the mall
     .hopeless = {.blocks = {"trolley", "other trolley"},
                  .points = {{4125, 3125}, {4375, 3375}},
                  .gate = "barrier 3"}},  // its bay alone needs both
    {.name = "Shopping Interior",
     .nearby = "2",
     .textures = {{.file = "textures\\runningwater.bmp", .v = -5}, {"textures\\escalator.gif", IsUnfinished}}},
    {.name = "Cinema Ext", .nearby = "134", .open = OpenRoom<QGM_CinemaExt>},
    {.name = "Cinema Interior",
     .nearby = "2",
     .open = OpenRoom<QGM_CinemaInt>,
     .textures = {{"textures\\ci_sparkledust.gif"}}},
    {.name = "Charge Station", .nearby = "25", .open = OpenRoom<QGM_ChargeStation>},
    {.name = "Battery Tanks",
     .nearby = "4",
     .open = OpenRoom<QGM_BatteryTanks>,
     .hopeless = {{"crate"},
                  ReadPoints(7, 11,
                             "xxxxxxxxxx\n"
                             "x\n"
                             "x\n"
                             "x")}},
    {.nearby = "27"},  // Gleewick's yard and hall
    {.nearby = "6"},
};
