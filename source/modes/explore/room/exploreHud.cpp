/*
 * Builds the overlay sets for the lives, the district's robots and the battery, and animates them
 * when the game data changes. Each meter keeps a copy of the number it shows and compares it with
 * g_gameData in its Update, so a caller changes the game data and leaves the meter alone. The
 * constructors put the overlays at hidden positions and then start the move that brings them in.
 * The robots go away by their own clock, while lives and battery stay until someone calls Hide.
 */
#include "room/exploreHud.h"

#include <algorithm>
#include <bit>

#include "core/frameInfo.h"
#include "overlays/pieces.h"
#include "overlays/shapeOverlay.h"
#include "progress/gameData.h"
#include "progress/robotData.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "room/explore.h"

namespace {

constexpr float kShownY = -180, kHiddenY = -280;  // beyond the screen's edge
constexpr float kMoveSeconds = 2;

// The slide takes kMoveSeconds whatever the caller asks for; fadeSeconds sets the length of the
// fade alone. With a fade of 0 the set vanishes at once and still slides on unseen.
void MoveSet(QGM_OverlaySet* set, bool shown, float fadeSeconds) {
    set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, shown ? kShownY : kHiddenY, kMoveSeconds, 0, 0, QGM_TASK_EASEINOUT);
    set->AlphaFade(shown, fadeSeconds, 0);
}

QGM_TextureResource* AddTexture(QGM_EMiscPackage package, const char* file) {
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(package, file);
}

// ---- Lives

constexpr _QGM_OverlayInfo kLost = {1, 1, 1, 0.3f};

}  // namespace

// Icon i stands for a life as long as i is below m_lives: with 3 lives, icons 0 to 2 are untinted
// and 3 and 4 have an alpha of 0.3. More than five lives look like five.
QGM_LifeCounter::QGM_LifeCounter(QGM_Explore* explore)
    : m_set(AddSet(*explore->m_overlayManager, "Lives")), m_lives(g_gameData.m_lives) {
    constexpr float kLeft = -215, kDistance = 25;
    QGM_TextureResource* texture = AddTexture(QGM_MISC_EXPLORE, "donutic2.bmp");
    for (int i = 0; i < int(m_icons.size()); ++i)
        m_icons[size_t(i)] =
            AddPicture(m_set, texture, {kDistance * float(i), 0, 0, 0, m_lives > i ? kUntinted : kLost});
    m_set->SetInfo(QGM_INFO_POSITION, kLeft, kHiddenY, 0, 1);
    Show();
}

void QGM_LifeCounter::Update() {
    constexpr float kFade = 0.5f;
    // Without this test the fades below would be started anew in every picture.
    if (m_lives == g_gameData.m_lives) return;
    m_lives = g_gameData.m_lives;
    for (int i = 0; i < int(m_icons.size()); ++i)
        SetAlpha(m_icons[size_t(i)], (m_lives > i ? kUntinted : kLost)[QGM_ALPHA], kFade);
}

void QGM_LifeCounter::Show() { MoveSet(m_set, true, kMoveSeconds); }
void QGM_LifeCounter::Hide() { MoveSet(m_set, false, kMoveSeconds); }

// ---- Robots

namespace {

constexpr float kNameX = -220, kHiddenNameX = -600, kNameY = 175;
constexpr float kStay = 5, kLeave = 2;                        // seconds
constexpr float kTick = 20, kTickAside = 10, kTickBelow = 9;  // at the corner: the robot can still be seen

}  // namespace

QGM_RobotCounter::QGM_RobotCounter(QGM_Explore* explore) : m_set(AddSet(*explore->m_overlayManager, "Robots")) {
    const int district = explore->m_district;
    // A room without a robot gives a negative number and gets no slot, so the index of a slot is
    // not the number of its room.
    for (int room = 0; room < kRoomsPerLevel; ++room)
        if (const int robot = GetRobotToWin(district, room); robot >= 0) AddSlot(robot);

    // Rooms are counted on through the districts, kRoomsPerLevel to each. District 0 and room 1
    // make key 1, which passes 0 along with the string's name.
    const int roomKey = district * kRoomsPerLevel + explore->m_room;
    m_roomName = AddText(m_set, {kHiddenNameX, kNameY, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f, kFromLeft},
                         g_strings->String("STR_HALDEN_LOUNGE", roomKey - 1));
    m_roomName->AlterToIdx(QGM_INFO_POSITION, QGM_X, kNameX, 1, 0.5f, 0, QGM_TASK_OVERSHOOT);
    // m_won is still -1, which no count can equal, so this first call sets the alphas and brings
    // the slots in.
    Update();
}

// The place follows from the slots made so far: the third one stands at -75 + 36 * 2 = -3. The
// braces are evaluated from left to right, which fixes the order in which tick, icon and frame
// join the set.
void QGM_RobotCounter::AddSlot(int robot) {
    constexpr float kLeft = -75, kDistance = 36;
    const float x = kLeft + kDistance * float(m_count);
    const std::string icon = std::string("robots\\") + g_robotNames[robot] + "_icon.bmp";
    m_slots[m_count++] = {
        robot,
        AddPicture(m_set, AddTexture(QGM_MISC_BOOT, "tick.bmp"), {x + kTickAside, kHiddenY, kTick, kTick, kUnseen}),
        AddPicture(m_set, AddTexture(QGM_MISC_EXPLORE, icon.c_str()), {x, kHiddenY, 32, 32}),
        AddPicture(m_set, AddTexture(QGM_MISC_EXPLORE, "robot_explore_overlay.bmp"), {x, kHiddenY, 36, 36})};
}

static bool IsWon(int robot) { return g_gameData.m_garage.m_collected[robot]; }

int QGM_RobotCounter::CountWon() const {
    // The search ends at m_count because the slots beyond it are never filled in.
    return int(std::count_if(m_slots.begin(), m_slots.begin() + m_count,
                             [](const Slot& slot) { return IsWon(slot.robot); }));
}

void QGM_RobotCounter::Update() {
    constexpr float kFade = 0.7f;
    const int won = CountWon();
    if (won != m_won) {
        m_won = won;
        // This has to come before Show, which does nothing once the set has left by itself.
        m_hasLeft = false;
        for (size_t i = 0; i < m_count; ++i)
            for (QGM_Overlay* part : {m_slots[i].tick, m_slots[i].icon})
                SetAlpha(part, IsWon(m_slots[i].robot), kFade);
        Show(kLeave);
    }
    if (m_hasLeft) return;
    // MoveTo sets the time back to 0, so each Show grants the full five seconds again. A Hide from
    // outside does so too but leaves m_hasLeft alone, and a later Show can still bring the set
    // back.
    m_time += g_frame.m_gameFrameTime;
    if (m_time <= kStay) return;
    Hide(kLeave);
    m_hasLeft = true;
}

void QGM_RobotCounter::Show(float seconds) {
    if (!m_hasLeft) MoveTo(kNameX, kShownY, 1, seconds);
}

void QGM_RobotCounter::Hide(float seconds) { MoveTo(kHiddenNameX, kHiddenY, 0, seconds); }

void QGM_RobotCounter::MoveTo(float nameX, float slotsY, float alpha, float seconds) {
    m_time = 0;
    m_roomName->AlterToIdx(QGM_INFO_POSITION, QGM_X, nameX, seconds, 0, 0, QGM_TASK_OVERSHOOT);
    const auto move = [=](QGM_Overlay* part, float y) {
        part->AlterToIdx(QGM_INFO_POSITION, QGM_Y, y, seconds, 0, 0, QGM_TASK_EASEINOUT);
    };
    for (size_t i = 0; i < m_count; ++i) {
        move(m_slots[i].tick, slotsY - kTickBelow);
        move(m_slots[i].icon, slotsY);
        move(m_slots[i].frame, slotsY);
    }
    m_set->AlphaFade(alpha, seconds, 0);
}

// ---- Battery

namespace {

constexpr int kPiecesForMore = 3, kCharge = 100, kMoreCharge = 25;
constexpr float kGrow = 2, kEmpty = 0.5f;  // seconds

int CountPieces() {
    int pieces = 0;
    // Each byte is a set of bits, one for each room whose piece has been found: 0b101 counts as
    // two pieces.
    for (uint8_t rooms : g_gameData.m_batteryPowerUps) pieces += std::popcount(rooms);
    return pieces;
}

}  // namespace

QGM_BatteryMeter::QGM_BatteryMeter(QGM_Explore* explore)
    : m_explore(explore),
      m_set(AddSet(*explore->m_overlayManager, "Battery")),
      m_charge(float(g_gameData.m_garage.m_battery)) {
    constexpr QGM_PictureRow kBattery = {10, 10, 100, 38}, kStrip = {10, -18, 100, 12, {0.1f, 0.1f, 0.15f, 0.6f}};
    constexpr QGM_PictureRow kCap = {-40, -18, 100, 12, kUntinted, kFromLeft | QGM_STYLE_TILED};
    const auto texture = [](const char* file) { return AddTexture(QGM_MISC_BOOT, file); };
    m_set->SetDrawReverse(1);
    AddPicture(m_set, nullptr, kStrip);
    m_cap = AddPicture(m_set, texture("battery-cap.tga"), kCap);
    AddPicture(m_set, texture("battery-back.bmp"), kBattery);
    m_battery = AddBattery(
        m_set,
        {texture("battery-l.tga"), texture("battery-m.tga"), texture("battery-r.tga"), texture("battery-fill.bmp")},
        kBattery, g_gameData.m_garage.m_battery, g_gameData.m_garage.m_batteryMax);
    // The cap shows what has been collected since the battery last grew: with 4 pieces, 4 % 3 = 1
    // fills a third of it.
    GrowCap(CountPieces() % kPiecesForMore, 0);
    m_set->SetInfo(QGM_INFO_POSITION, 180, kHiddenY, 0, 1);
    Show(kMoveSeconds);
}

void QGM_BatteryMeter::GrowCap(int pieces, float seconds) {
    const float part = float(pieces) / kPiecesForMore;
    m_cap->AlterTo(QGM_INFO_SCALE, part, 1, 1, 1, seconds, 0, 0, QGM_TASK_EASEINOUT);
}

// The charge counts up or down to what the garage has.
void QGM_BatteryMeter::Update() {
    constexpr float kChargePerSecond = 30;
    const auto battery = float(g_gameData.m_garage.m_battery);
    const float step = kChargePerSecond * g_frame.m_gameFrameTime;
    if (m_charge != battery) {
        // Clamping the gap to one step lets the last step land on the target instead of swinging
        // around it, which the comparisons here rely on. In a picture of 1/50 second the charge
        // moves by at most 0.6.
        m_charge += std::clamp(battery - m_charge, -step, step);
        m_battery->SetCurrentValue(int(m_charge));
        if (m_charge == battery) m_set->AlterTo(QGM_INFO_SCALE, 1, 1, 1, 1, 0.15f, 0, 0, QGM_TASK_EASEINOUT);
    }
    // A time of 0 means that nothing is due. The countdown runs while it is above 0, so the cap is
    // emptied once for each full one.
    if (m_fullCapTime > 0 && (m_fullCapTime -= g_frame.m_gameFrameTime) <= 0) GrowCap(0, kEmpty);
}

void QGM_BatteryMeter::Show(float seconds) { MoveSet(m_set, true, seconds); }
void QGM_BatteryMeter::Hide(float seconds) { MoveSet(m_set, false, seconds); }

void QGM_BatteryMeter::Poing() {
    m_set->AlterTo(QGM_INFO_SCALE, 1.2f, 1, 1, 1, 0.2f, 0, 0, QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
}

int QGM_BatteryMeter::PowerUp() {
    // Setting a bit makes the same room count once, however often this is called. The set is a
    // byte, so the room's number has to be below 8.
    g_gameData.m_batteryPowerUps[m_explore->m_district] |= uint8_t(1 << m_explore->m_room);
    const int pieces = CountPieces();
    if (pieces % kPiecesForMore) {
        GrowCap(pieces % kPiecesForMore, kGrow);
        return 0;
    }
    GrowCap(kPiecesForMore, kGrow);
    // The wait is as long as the growth just started, so the cap is seen full before Update
    // empties it.
    m_fullCapTime = kGrow;
    m_cap->AlterTo(QGM_INFO_COLOUR, 0.5f, 0.5f, 0.5f, 0.5f, 0.3f, 0, 0, QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
    // The maximum is worked out from all pieces instead of being raised: 6 pieces give 100 + 25 *
    // (6 / 3) = 150.
    g_gameData.m_garage.m_batteryMax = kCharge + kMoreCharge * (pieces / kPiecesForMore);
    m_battery->SetMaxValue(g_gameData.m_garage.m_batteryMax);
    Poing();
    return 1;
}
