// Vossa's Base, below the town. Its lifts ask who is in the player's team.
#include <array>
#include <cmath>

#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "rooms/controlRoom.h"
#include "rooms/omrahChamber.h"
#include "rooms/storyRoom.h"

namespace {

// A fan blows through its upper end: the wind is made of conveyors, and a crate keeps it off all that stands
// behind. At the lower end is a gate as wide as eight doors. It opens once the lift has come down.
class QGM_Shaft1 : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override {
        if (!QGM_StoryRoom::Init() || !Know("crate", m_crate) || !Know("lift 2", m_lift)) return 0;
        for (size_t i = 0; i < std::size(kGate); ++i)
            if (!Know(kGate[i], m_gate[i])) return 0;
        if (g_gameData.m_enteredFrom == kControlRoom) {  // there it has taken him down
            m_lift->m_currentWaypoint = int(m_lift->m_waypoints.size()) - 1;
            m_lift->SetPosition(m_lift->m_waypoints.back().position, QGM_POS_CURRENT);
        }
        for (const auto& block : m_collision.m_blocks)
            if (block->m_conveyor) m_wind.push_back({block.get(), block->m_speed});
        return 1;
    }
    void Update() override {
        QGM_StoryRoom::Update();
        if (!Runs()) return;
        if (m_lift->m_at[QGM_POS_CURRENT].boxMin.y < kLowerEnd)
            for (QGM_CollisionBlock* door : m_gate) door->m_locked = 0;
        for (const auto& [wind, speed] : m_wind) {
            const float now = IsRoomFinished() || IsShelteredByCrate(*wind) ? 0 : speed;
            if (wind->m_speed == now) continue;
            wind->m_speed = now;
            wind->m_actor->FlushAnims(0);
            wind->m_actor->PlayAnim(now > 0 ? "blow" : "calm", 1, 0, 1);
        }
    }

  private:
    static constexpr int kControlRoom = 7;
    static constexpr float kLowerEnd = 4125;
    static constexpr const char* kGate[] = {"DOOR-41;W", "DOOR-41;Y", "DOOR-41;R",  "DOOR-41;Z", "DOOR-41;X",
                                            "DOOR-41;[", "DOOR-41;]", "DOOR-41;\\", "switch"};

    struct Wind {
        QGM_CollisionBlock* block;
        float speed;
    };

    bool IsShelteredByCrate(const QGM_CollisionBlock& wind) const {
        const _TBVector3 way = m_crate->m_at[QGM_POS_CURRENT].position - wind.m_at[QGM_POS_CURRENT].position;
        const bool blowsSouth = wind.m_conveyor == QGM_CONVEYOR_SOUTH;  // or west
        const float upwind = blowsSouth ? way.z : way.x, aside = blowsSouth ? way.x : way.z;
        constexpr float kEdge = kTile - 1;  // a corner of it is enough
        return std::abs(aside) < kEdge && upwind > -kEdge;
    }

    QGM_CollisionBlock *m_crate = nullptr, *m_lift = nullptr;
    std::array<QGM_CollisionBlock*, std::size(kGate)> m_gate = {};
    std::vector<Wind> m_wind;
};

}  // namespace

const QGM_RoomRow g_vossasBase[] = {
    {.nearby = "1",
     .barred = {{{2625, 500, 4625}, ZMAX}},  // nobody climbs over it in the way out
     .hopeless = {{"fridge"},
                  ReadPoints(7, 18,
                             "xxxxxxxx\n"
                             "x\n"
                             "x\n"
                             "x\n"
                             "\n"
                             ".x.........x\n"
                             "\n"
                             "x..............xxxx\n"
                             "...............xxx\n"
                             "x..............xx\n"
                             "...xxxxxxxxxxxxx")}},
    {.nearby = "2"},
    {.name = "Laboratory",
     .nearby = "31",
     .isDry = true,
     .barred = {{{2125, 1875, 3125}, XMIN}},  // there nobody gets behind the high crate
     // At the counter, where only the high one finds its place, along the southern wall, or upon another one.
     .hopeless = {.blocks = {"crate", "far crate"},
                  .points = ReadPoints(7, 12,
                                       "...x\n"
                                       "...x\n"
                                       "...x\n"
                                       "xxxxxxxxxx"),
                  .heights = {1750.25f},
                  .stacked = {{3125, 1500.25f, 3125}}},
     .lift = {"lift ",
              {QGM_ROBOT_FENNET, QGM_ROBOT_TOLVAR, QGM_ROBOT_DOUSEY},
              {{"STR_CONTROL_ROOM_TEXT3", "STR_LABORATORY_TEXT3"},
               {"STR_CONTROL_ROOM_TEXT4", "STR_LABORATORY_TEXT3"},
               {"STR_LABORATORY_TEXT2", "STR_LABORATORY_TEXT3"}}}},
    {.name = "Shaft 1",
     .nearby = "257",
     .open = OpenRoom<QGM_Shaft1>,
     .isDry = true,
     .barred = {{{4125, 4625, 3125}, ZMIN}},  // the lift goes only for who stands on it himself
     .hopeless = {{"crate"},
                  ReadPoints(7, 18,
                             ".......xxxxxxxxxxxx\n"
                             "x.................x\n"
                             "x.................x\n"
                             "x.................x")},
     .lift = {"lift 2",
              {QGM_ROBOT_SAVORO, QGM_ROBOT_GORRAK},
              {{"STR_CONTROL_ROOM_TEXT3"}, {"STR_CONTROL_ROOM_TEXT4"}}}},
    {.isDry = true},  // a trial room
    {.name = "Omrah Chamber",
     .nearby = "3",
     .open = OpenRoom<QGM_OmrahChamber>,
     .isDry = true,
     .textures = {{"textures\\omrahscreen1.gif"}}},
    {.isDry = true},
    {.name = "Control Room",
     .nearby = "3",
     .open = OpenRoom<QGM_ControlRoom>,
     .isDry = true,
     .fadeDelay = 1.3f,
     .barred = {{{5875, 1125, 3375}, ZMIN}, {{5875, 1125, 3125}, ZMIN}},  // it would wall him in behind the bridge
     // Along walls, and in the corner beside the high button. Also on top of a laser, or of another cube, unless
     // the third one is a step from which he pushes it down.
     .hopeless = {.blocks = {"section 3 block ", "section_1_block", "section_2_block", "section_2_block;A",
                             "section_2_block;B"},
                  .points = ReadPoints(6, 16,
                                       "xx....xxxxxxxx\n"
                                       "x............x\n"
                                       "x............x\n"
                                       "x............x\n"
                                       "x............x\n"
                                       ".............x.x...x\n"
                                       ".............x.x...x\n"
                                       "....x.........xx...x\n"
                                       "..x..........x.xxxxx\n"
                                       ".............x\n"
                                       ".............x\n"
                                       "...xxxxxxxxxxx\n"
                                       ".........x"),
                  .heights = {1500.25f},
                  .stacked = {{2125, 1500.25f, 1625},
                              {5625, 1500.25f, 2375},
                              {5625, 1500.25f, 2875},
                              {5875, 1500.25f, 3125},
                              {6125, 1500.25f, 2375},
                              {6125, 1500.25f, 2875}},
                  .pit = 1000.25f}},
};
