// What he collects.
#include <algorithm>
#include <bit>
#include <iterator>
#include <memory>

#include "effects/fxManager.h"
#include "player/playerBlock.h"
#include "progress/gameData.h"
#include "resources/stringTable.h"
#include "room/explore.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kEffectSize = 3;
constexpr float kEffectSeconds = 3;
constexpr int kMostLives = 5;
constexpr int kPartsOfARobot = 5;
constexpr float kEverywhere = 1e8f;
constexpr char kPickupMarker[] = "Pickup";
constexpr char kBatteryMarker[] = "BatteryHelp";  // also when it has spoken: it does so once

// Rows are read by m_collectibleType, so their order has to follow the enum; the assertion below
// checks the number of rows but not their order. A null effect is allowed for the types that have
// a case of their own in HitCollectible.
constexpr struct {
    const char* sound;
    int charge = 0;
    const char* effect = nullptr;
} kPickups[] = {{"explore\\healthpickup01.wav"},
                {"explore\\omrahedrobotlp.wav", 5, "Battery5"},
                {"explore\\omrahedrobotlp.wav", 10, "Battery10"},
                {"explore\\omrahedrobotlp.wav", 25, "Battery25"},
                {"explore\\pickup05.wav"},
                {"explore\\pickup05.wav"},
                {"explore\\omrahedrobotlp.wav", 50, "Battery50"}};
static_assert(std::size(kPickups) == QGM_COLLECT_COUNT);

void StartEffectAt(QGM_Explore& room, const char* effect, const QGM_CollisionBlock& item) {
    float place[4] = {0, 0, 0, 1};
    item.m_at[QGM_POS_CURRENT].position.Store(place);
    const float size[4] = {kEffectSize, kEffectSize, kEffectSize, 1};
    room.m_fxManager->StartEffect(effect, std::make_unique<QGM_VectorTransformInfo>(place, nullptr, size),
                                  kEffectSeconds, 0);
}

// A free marker, or one that has said what it had to say about an earlier pickup.
QGM_HelpMarker* FindMarker(QGM_Explore& room) {
    // An armed or talking marker is passed over, because Say would wipe a line that the player is
    // still to hear.
    for (const auto& marker : room.m_helpMarkers)
        if (marker && marker->m_name == kPickupMarker && !marker->m_armed && !marker->m_dialogRunning)
            return marker.get();
    return room.AddHelpMarker();
}

// At once, wherever he is. NULL when the room has no marker left.
QGM_HelpMarker* Say(QGM_Explore& room, const char* dialog) {
    QGM_HelpMarker* marker = FindMarker(room);
    if (!marker) return nullptr;
    marker->RemoveDialogList();
    marker->m_name = kPickupMarker;
    marker->m_radius = kEverywhere;
    marker->m_armed = marker->m_started = 1;
    marker->m_rememberAsRoomDialog = 0;  // X keeps to the hint about the room
    marker->AddDialog(g_strings->StringNameToIndex(dialog));
    marker->SetFinalDialog();
    return marker;
}

// The flag is set when Say has found a marker. With none left it stays clear, so the next pickup
// of that kind tries again and the explanation isn't lost.
void SayOnce(QGM_Explore& room, uint32_t storyFlag, const char* dialog) {
    if (!g_gameData.CheckFlagStatus(storyFlag) && Say(room, dialog)) g_gameData.SetFlag(storyFlag, 1);
}

void AddCharge(int charge) {
    QGM_GarageData& garage = g_gameData.m_garage;
    // What exceeds the maximum is lost: with 90 of 100, a charge of 25 gives 100.
    garage.m_battery = std::min(garage.m_battery + charge, garage.m_batteryMax);
}

void TakeLife(QGM_Explore& room, const QGM_CollisionBlock& item) {
    // Numbers count from 1 here, and number 3 sets bit 2, the value 4. With 0 the life still
    // counts but nothing is recorded.
    if (item.m_collectibleNumber > 0)
        g_gameData.m_collectibles[room.m_district][room.m_room] |= 1u << (item.m_collectibleNumber - 1);
    if (g_gameData.m_lives < kMostLives) ++g_gameData.m_lives;
    SayOnce(room, QGM_STORY_LIFEEXPLAINED, "STR_HALDEN_LOUNGE_TEXT4");
}

void TakeCharge(QGM_Explore& room, const QGM_CollisionBlock& item, int charge, const char* effect) {
    AddCharge(charge);
    StartEffectAt(room, effect, item);
    if (room.m_hud.battery) room.m_hud.battery->Poing();
    // The flag isn't set here. Until it is, the named marker tells that the explanation has begun,
    // so a second battery doesn't start it again.
    if (g_gameData.CheckFlagStatus(QGM_STORY_BATTERYEXPLAINED) || room.HelpMarkerFinder(kBatteryMarker)) return;
    if (QGM_HelpMarker* marker = Say(room, "STR_TUTORIAL_BATTERY1")) {
        // The new name also keeps FindMarker from giving this marker to a later pickup.
        marker->m_name = kBatteryMarker;
        marker->m_opensTeamSelection = 1;
    }
}

// The meter adds it to the battery.
void TakeBatteryPiece(QGM_Explore& room, const QGM_CollisionBlock& item) {
    SayOnce(room, QGM_STORY_BATTERYPIECEEXPLAINED, "STR_DONUT_EXT_TEXT2");
    // Without a meter, or while PowerUp returns 0, the piece adds no charge yet.
    if (!room.m_hud.battery || !room.m_hud.battery->PowerUp()) return;
    PlaySfx("explore\\powerfull.wav");
    AddCharge(25);
    StartEffectAt(room, "Battery25", item);
}

void TakeRobotPart(QGM_Explore& room, const QGM_CollisionBlock& item) {
    uint32_t& parts = g_gameData.m_robotParts[room.m_district];
    parts |= 1u << item.m_collectibleNumber;
    const int robot = g_awardedRobot[room.m_district];
    // Bits are counted, so a part found twice counts once: parts 0 to 4 give the mask 31 and a
    // count of 5. The second test keeps a further part from awarding the robot again.
    if (std::popcount(parts) >= kPartsOfARobot && !g_gameData.m_garage.m_collected[robot]) {
        g_gameData.m_garage.CollectRobot(robot, 1);
        Say(room, "STR_EXPLORE_NEW_ROBOT");
    }
    SayOnce(room, QGM_STORY_ROBOTPARTEXPLAINED, "STR_MARIT_TRANSFORM_TUTORIAL");
}

}  // namespace

void QGM_PlayerBlock::HitCollectible(QGM_CollisionBlock* item) {
    const auto& pickup = kPickups[item->m_collectibleType];
    StartEffectAt(*m_explore, "collectible", *item);
    PlaySfx(pickup.sound);
    switch (item->m_collectibleType) {
        case QGM_COLLECT_LIFE: TakeLife(*m_explore, *item); break;
        case QGM_COLLECT_ROBOTPART: TakeRobotPart(*m_explore, *item); break;
        case QGM_COLLECT_BATTERY: TakeBatteryPiece(*m_explore, *item); break;
        // A type without a case lands here, so its row needs a charge and an effect's name.
        default: TakeCharge(*m_explore, *item, pickup.charge, pickup.effect); break;
    }
    // Last, since the steps above still read the item's place and number.
    item->Remove();
}
