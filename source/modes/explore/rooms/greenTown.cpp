// Green Town, where the story begins: walking, pushing, jumping, sliding and rolling are learned, and three
// battles.
#include <utility>

#include "blocks/characterBlocks.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "rooms/haldenLounge.h"

namespace {

constexpr float kLateSeconds = 30;
// Both are room numbers, used as indices into m_roomFinished, and kLounge is compared with
// m_enteredFrom as well. They must match the places of the rows in g_greenTown, where the lounge
// is row 1 and Lorna's Garden row 3.
constexpr int kLounge = 1, kLornaGarden = 3;

// ---- Halden's garden

class QGM_HaldenGarden : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override {
        if (!QGM_StoryRoom::Init()) return 0;
        Know("DoorBlockingCrate", m_crate);
        // This has to come before the test below, so that coming out of the lounge moves the crate
        // in the same call.
        if (g_gameData.m_enteredFrom == kLounge) g_gameData.SetFlag(QGM_STORY_CRATEMOVED, 1);  // or he stands in it
        // The result of Know isn't checked above, so the room opens without the crate too and
        // m_crate may be null here.
        if (m_crate && g_gameData.CheckFlagStatus(QGM_STORY_CRATEMOVED))
            m_crate->SetPosition(9, 1, 13, QGM_POS_CURRENT);
        if (g_gameData.m_roomFinished[size_t(m_district)][kLounge]) OpenTheWay();
        return 1;
    }

    void Update() override {
        QGM_StoryRoom::Update();
        if (!Runs()) return;
        constexpr float kAsideX = 2375, kAsideZ = 3375, kNear = 10;
        const _TBVector3 foot = m_crate ? m_crate->GetPosition() : _TBVector3();
        // The crate counts as moved within 10 units of the spot on both axes: x 2380 and z 3370
        // are 5 off each and will do, while x 2385 is exactly 10 off and won't. The height isn't
        // compared.
        if (std::abs(foot.x - kAsideX) < kNear && std::abs(foot.z - kAsideZ) < kNear)
            g_gameData.SetFlag(QGM_STORY_CRATEMOVED, 1);
        // m_late is null unless OpenTheWay made it, and null again once it was armed, so the
        // reminder is given once at most, after more than 30 seconds in the room.
        if (!m_late || m_timeInRoom <= kLateSeconds) return;
        std::exchange(m_late, nullptr)->m_armed = 1;
    }

  private:
    // The van has left with the boxes of the lounge.
    void OpenTheWay() {
        // Each object is looked up on its own, and one that isn't found doesn't keep the others
        // from being changed.
        if (QGM_CollisionBlock* van = FindBlock("Car;A")) van->SetPosition(22, 0, 25, QGM_POS_CURRENT);
        const QGM_CollisionBlock* gate = FindBlock("Gate;A");
        if (gate && gate->m_actor) gate->m_actor->PlayAnim("closed", 0, 1, 1);
        // The cast is unchecked, so the block of this name has to be an NPC block.
        if (QGM_CollisionBlock* ebbert = FindBlock("Ebbert"))
            static_cast<QGM_NPCBlock*>(ebbert)->SayOnly("STR_EBBERT_GARDEN4");
        if (QGM_HelpMarker* lounge = HelpMarkerFinder("pushing")) lounge->SilenceForGood();
        QGM_HelpMarker* hint = AddSilentMarker({"STR_HALDEN_GARDEN_TEXT6"}, 1000, {2250, 175, 3100});
        if (hint) {
            // This marker is armed at once, whereas the late one below stays unarmed until Update
            // has counted its time.
            hint->m_armed = 1;
            hint->MakeThisPrevDialog();  // instead of the lounge
        }
        // Once Lorna's garden is finished there is nothing to remind the player of: m_late stays
        // null and Update returns early.
        const bool strunnWaits = !g_gameData.m_roomFinished[size_t(m_district)][kLornaGarden];
        if (strunnWaits) m_late = AddSilentMarker({"STR_HALDEN_LOUNGE_TEXT8"}, 20000);
    }

    QGM_CollisionBlock* m_crate = nullptr;
    QGM_HelpMarker* m_late = nullptr;
};

// ---- Lorna's garden

// Halden is at home here as well as Lorna: whoever isn't played waits for the other.
class QGM_LornaGarden : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override {
        if (!QGM_StoryRoom::Init()) return 0;
        // The kind is tested first, because the cast to an NPC block is itself unchecked.
        if (m_lesson.Robot() && m_lesson.Robot()->m_kind == QGM_BLOCK_NPC)
            static_cast<QGM_NPCBlock*>(m_lesson.Robot())->m_talkOnApproach = 1;
        if (QGM_CollisionBlock* other = FindBlock("NonSpecificNPC"))
            DressFriend(static_cast<QGM_NPCBlock&>(*other));
        return 1;
    }

    int Activate() override {
        QGM_StoryRoom::Activate();
        // Either hero may be the one who waits here, and DressFriend takes the actor from that
        // hero's package, so both packages are marked as needed, whoever is played.
        for (QGM_ECharacter hero : {QGM_CHAR_LORNA, QGM_CHAR_HALDEN})
            g_packageManager->SetCharPackagePriority(hero, QGM_PRIORITY_NEEDED);
        return 1;
    }

  private:
    // Picks the hero who isn't played: if m_character is Lorna it is Halden, with halden.obe and
    // idle1, and in any other case Lorna, with lorna.obe and idle. Package, model and default
    // animation belong together and must change together.
    static void DressFriend(QGM_NPCBlock& person) {
        const bool isHalden = g_gameData.m_character == QGM_CHAR_LORNA;
        constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
        // Both angles get the same value, so that no turn is left between them.
        person.m_facing = person.m_targetFacing = 0;
        person.SetActor(g_resourceManager->AddResource(
            new QGM_ActorResource(PackageCRC(CharPackageName(isHalden ? QGM_CHAR_HALDEN : QGM_CHAR_LORNA)),
                                  isHalden ? "halden.obe" : "lorna.obe", "breathe", kFlags)));
        person.SetDefaultAnim(isHalden ? "idle1" : "idle");
    }
};

// Once the player has seen what Marit plans.
bool SceneIsOver(const QGM_StoryRoom&, const QGM_CollisionBlock&) {
    // A result of -1 means that no scene is left to show. The row of Lorna's Garden passes this
    // function on as the condition of its lesson.
    return g_gameData.GetCutsceneNumber(-1, -1) == -1;
}

// ---- Lorna's yard

class QGM_LornaYard : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override {
        if (!QGM_StoryRoom::Init()) return 0;
        // The state is cleared only while the lesson still has its robot; after that, what was
        // reached here is kept.
        if (m_lesson.Robot()) g_gameData.m_roomState[size_t(m_district)][size_t(m_room)] = 0;  // all is said again
        return 1;
    }

    void Update() override {
        QGM_StoryRoom::Update();
        if (!Runs()) return;
        // This stands before the test for the robot, which ends the method when there is none. The
        // second condition keeps DistrictFinished from being called once no scene is left.
        if (m_bossTrigger.AllRobotsDefeated() && g_gameData.GetCutsceneNumber(-1, -1) != -1)
            return m_bossTrigger.DistrictFinished();
        QGM_CollisionBlock* robot = m_lesson.Robot();
        if (!robot) return;
        const QGM_HelpMarker* speech = HelpMarkerFinder(kSpeech);
        robot->m_kind = QGM_BLOCK_NORMAL;  // nobody talks to it, or fights it by running into it
        // The robot can be walked through until its speech is activated, and stays so if the
        // marker isn't found.
        robot->m_collisionType = speech && speech->m_activated ? QGM_COLLIDE_FULL : QGM_COLLIDE_NONE;
    }

    static bool HasSpoken(const QGM_StoryRoom& room, const QGM_CollisionBlock&) {
        const QGM_HelpMarker* speech = room.HelpMarkerFinder(kSpeech);
        // A marker that is no longer armed has had its say. Without a marker the answer is false,
        // and the lesson's condition isn't met.
        return speech && !speech->m_armed;
    }

  private:
    // Update and HasSpoken share this name, so that the robot's solidity and the start of the
    // lesson depend on the same marker.
    static constexpr char kSpeech[] = "DIALOG AREA-20";
};

// ---- Lorna's garage

bool PlayerIsNear(const QGM_StoryRoom& room, const QGM_CollisionBlock& robot) {
    constexpr float kNear = 400;
    // The distance runs over all three axes and must be below 400: offsets of 240, 0 and 320 give
    // exactly 400, which isn't near.
    return bLength(room.m_player->GetPosition() - robot.GetPosition()) < kNear;
}

}  // namespace

// The place of a row is its room number, so the empty row for the garage must stay: without it
// Lorna's Garden would move from 3 to 2. The digits in nearby are such numbers too: room 0 names 1
// and 3, and both of these name 0.
const QGM_RoomRow g_greenTown[] = {
    {.name = "Halden's Garden", .nearby = "13", .open = OpenRoom<QGM_HaldenGarden>, .canBeReset = false},
    {.name = "Halden's Lounge",
     .nearby = "0",
     .open = OpenRoom<QGM_HaldenLounge>,
     .barred = {{{4875, 375, 3875}, XMIN},
                {{4875, 375, 4125}, XMIN},
                {{4875, 375, 4375}, XMIN},
                {{4875, 625, 3875}, XMIN},
                {{4875, 625, 4125}, XMIN},
                {{4875, 625, 4375}, XMIN}},
     .textures = {{"textures\\tv_verrinad.gif"}}},
    {},  // Halden's garage: a trial room
    {.name = "Lorna's Garden",
     .nearby = "04",
     .open = OpenRoom<QGM_LornaGarden>,
     .lesson = {"STRUNN_PICKUP", QGM_ROBOT_STRUNN, 1, SceneIsOver, true, 1, 1}},
    {.name = "Lorna's Yard",
     .nearby = "35",
     .open = OpenRoom<QGM_LornaYard>,
     .lesson = {"MOWLET_PICKUP", QGM_ROBOT_MOWLET, 2, QGM_LornaYard::HasSpoken, true, 1},
     .hopeless = {{"trolley"}, {{1125, 2125}}}},
    {.name = "Lorna's Garage",
     .nearby = "4",
     .lesson = {"OSSARY_PICKUP", QGM_ROBOT_OSSARY, 3, PlayerIsNear},
     .hopeless = {{"cube"},
                  ReadPoints(6, 15,
                             ".xx....xx\n"
                             "x\n"
                             "x\n"
                             "x...........x\n"
                             "x..............x\n"
                             "x..............x\n"
                             "x..............x\n"
                             "x..............x\n"
                             ".....x")}},
    {},
    {},
};
