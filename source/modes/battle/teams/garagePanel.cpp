/*
 * Builds and runs the lower half of a screen where one team is chosen. The constructor fills three
 * overlay sets that wait aside until Show slides them in: the enemy or the workshop on the left,
 * the charge of one robot on the right, and the battery in a set of its own. Update takes the
 * robot under the cursor in each picture, times how long the cursor rests there and has ShowModel
 * swap the model. The garage is read through a const reference, so charging happens elsewhere and
 * shows here at the next Update.
 */
#include "teams/garagePanel.h"

#include <algorithm>
#include <numbers>

#include "bKernel/text.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "effects/light.h"
#include "overlays/actorOverlay.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "panels/battleTextures.h"
#include "panels/panelFrame.h"
#include "panels/panelLook.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "teams/teamChoice.h"

namespace {

// As seen from the upper half.
constexpr float kLowerHalf = -248;
constexpr float kLeft = -254, kMiddle = 0, kRight = 254;
// A set that waits at 512 has its left box at 258, just past the right edge of 254.
constexpr float kOutside = 512, kSlideSeconds = 0.3f, kSlideDelay = 0.15f;

// A view 156 wide gets a window of 156 / 0.4 = 390.
constexpr float kModelShare = 0.4f;          // of its window, which is a large one so that the view is flat
constexpr float kPitch = 0.1f, kYaw = 0.4f;  // the camera stands a little above and aside
constexpr uint32_t kModelFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT;
constexpr float kTired = 0.5f;  // of a robot's energy
constexpr float kChargeTextWidth = 155;
constexpr float kRestSeconds = 1;  // before the robot under the cursor is loaded

// Three quarters of a full turn, in radians.
constexpr float kUpright = 4.712389f;  // a text runs down
constexpr _QGM_OverlayInfo kDark = {0, 0.15f, 0.4f, 1}, kCalm = {0.2f, 0.5f, 0.9f, 1}, kLit = {0.6f, 1, 1, 1};

// The place in this list is the bit number in the district's m_robotParts, so the order must not
// change.
constexpr const char* kPartModels[] = {"transform_yellow.obe", "transform_red.obe", "transform_purple.obe",
                                       "transform_green.obe", "transform_blue.obe"};

// The variant chooses the package alone; the file in it has the same name for all variants.
QGM_ActorResource* AddRobot(int robot, int variant) {
    return g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC(RobotPackageName(QGM_ERobot(robot), variant)),
                              (std::string(g_robotNames[robot]) + ".obe").c_str(), "breathe", kModelFlags));
}

void Light(QGM_ActorOverlay* model) {
    constexpr float kAmbient[4] = {50, 55, 58, 1}, kDirection[4] = {-0.3f, 0.5f, -0.8f, 0};
    model->SetupAmbientLight(kAmbient, 1);
    auto* light = new QGM_LightSource(0);
    light->SetAsDirectional(kDirection);
    light->SetColour(85, 88, 82);
    model->SetupLight(light, 1);
}

// Keeps kNoEnemy and other numbers outside the robots away from the tables that are indexed by
// robot.
bool IsRobot(int robot) { return robot >= 0 && robot < QGM_ROBOT_COUNT; }

}  // namespace

// ---- What it is made of

QGM_BattleGaragePanel::QGM_BattleGaragePanel(QGM_OverlayManager* manager, const QGM_BattleTextures& textures,
                                             const QGM_GarageData& garage, int enemy)
    : m_manager(manager), m_textures(textures), m_garage(garage), m_enemy(enemy) {
    // The overlay pointers have no initial values in the class, so all of them must be set here
    // before Show or Update may run.
    m_batterySet = AddSet("Battery");
    m_batterySet->SetDrawReverse(1);
    m_left = AddSet("Enemy");
    enemy == kNoEnemy ? MakeWorkshop() : MakeEnemy();
    m_right = AddSet("Recharge");
    MakeRecharge();
}

// The y of kLowerHalf stays for good, since Show changes x alone; that is why positions inside a
// set are written as for the upper half.
QGM_OverlaySet* QGM_BattleGaragePanel::AddSet(const char* name) {
    QGM_OverlaySet* set = AddHiddenSet(*m_manager, name);
    set->SetInfo(QGM_INFO_POSITION, kOutside, kLowerHalf, 0, 0);
    return set;
}

// The window starts without an actor; the caller sets one, at once for the enemy and from
// ShowModel for the robot under the cursor.
QGM_ActorOverlay* QGM_BattleGaragePanel::AddModel(QGM_OverlaySet* set, float x, float y, float width,
                                                  float height) {
    constexpr float kPivot[4] = {0, 0, 0, 1};
    auto* model = set->AddOverlay(new QGM_ActorOverlay(x, y, width / kModelShare, height / kModelShare, nullptr,
                                                       kPivot, 1, 1, 1, 1, 1, QGM_STYLE_BLENDED, 0));
    model->SetInfo(QGM_INFO_ROTATION, kPitch, kYaw, 0, 0);
    model->FitActor(kModelShare);
    Light(model);
    return model;
}

// A boss with all its forms.
void QGM_BattleGaragePanel::MakeEnemy() {
    // A number that is neither a robot nor kNoEnemy still gets the frame below, but an empty one.
    if (IsRobot(m_enemy)) {
        constexpr float kStats = -66, kName = -24;
        char16_t name[kLongestText + 1];
        // Upper-casing gets this local copy, not the text in the string table.
        bkStringSprintf16(name, std::size(name), "%S", g_strings->String("STR_ROBOTNAME_FIRST", m_enemy));
        QGM_StringOverlay* text = AddText(m_left, {kName, 120, QGM_TEXT_SHADOW, kTeamTextColours[1], 1.1f, 1.3f});
        text->SetString(utilStringUpper16(name));
        text->FitInto(150);
        text->SetInfo(QGM_INFO_ROTATION, 0, 0, kUpright, 0);

        AddText(m_left, {kStats, 188, QGM_TEXT_SHADOW, kTeamTextColours[1], 0.8f, 0.9f}, "STR_BATTLE_ENEMY");
        QGM_ERobot forms[kTeamSize] = {QGM_ERobot(m_enemy)};
        const int count = IsBoss(m_enemy) ? kTeamSize : 1;
        if (count > 1) FillBossTeam(forms, m_enemy);
        // Centres the rows on y = 112: one row stands at 112, three would stand at 156, 112 and
        // 68.
        const float step = 44, top = 112 + step / 2 * float(count - 1);
        for (int i = 0; i < count; ++i) {
            const float y = top - step * float(i);
            SetNumber(AddText(m_left, {kStats + 16, y, QGM_TEXT_SHADOW, kUntinted, 1.3f, 1.4f}), "%d",
                      g_robotData->GetMaxDamage(forms[i]));
            AddPicture(m_left, m_textures,
                       {kStats - 16, y, 30, 30, QGM_BT_TYPES + g_robotData->GetType(forms[i]), kUntinted,
                        QGM_STYLE_BLENDED});
        }
        // Only the first form gets a model. Its variant must be the one that SetPackagePriorities
        // asks for, or the wrong package would be hurried along.
        AddModel(m_left, -168, 121, 156, 156)->SetActor(AddRobot(m_enemy, GetEnemyVariant(m_enemy)));
    }
    AddBoxFrame(m_left, m_textures, kLeft, kMiddle, 1);
}

void QGM_BattleGaragePanel::MakeWorkshop() {
    constexpr int kPieces[] = {0, 1, 3, 4};
    constexpr float kX = (kLeft + kMiddle) / 2, kY = 121, kWidth = 124, kHeight = 86;
    // Two by two, the upper row first: i = 0 goes to (-251, 207) and i = 3 to (-127, 121). The
    // picture numbers skip 2, hence the list.
    for (int i = 0; i < 4; ++i)
        AddPicture(
            m_left, m_textures,
            {i % 2 ? kX : kX - kWidth, i / 2 ? kY : kY + kHeight, kWidth, kHeight, QGM_BT_WORKSHOP + kPieces[i]});
    AddBoxFrame(m_left, m_textures, kLeft, kMiddle, 1);
}

void QGM_BattleGaragePanel::MakeRecharge() {
    const auto picture = [&](int number) { return m_textures.BattleTexture(number); };
    m_battery = AddBattery(
        m_batterySet,
        {picture(QGM_BT_BATTERY), picture(QGM_BT_BATTERY + 1), picture(QGM_BT_BATTERY + 2), picture(QGM_BT_WHITE)},
        {90, 56, 150, 30, {0.3f, 0.9f, 0.4f, 1}}, m_garage.m_battery, m_garage.m_batteryMax);
    m_chargeText = AddText(m_right, {98, 194, QGM_TEXT_SHADOW | QGM_TEXT_COLOURBUTTONS});
    // The bar and its dark backing share place and size. Both stand on their lower edge, so the y
    // scale that Update sets lets the bar grow upwards.
    constexpr float kBarX = 184, kBarBottom = 72, kBarWidth = 12, kBarHeight = 102;
    constexpr uint32_t kFromBottom = QGM_STYLE_BLENDED | QGM_STYLE_BOTTOM;
    m_chargeBar = AddPicture(m_right, m_textures,
                             {kBarX, kBarBottom, kBarWidth, kBarHeight, QGM_BT_WHITE, kCalm, kFromBottom});
    AddPicture(m_right, m_textures, {kBarX, kBarBottom, kBarWidth, kBarHeight, QGM_BT_WHITE, kDark, kFromBottom});
    MakeParts();
    m_model = AddModel(m_right, 88, 126, 150, 114);
    AddBoxFrame(m_right, m_textures, kMiddle, kRight, 0);
}

void QGM_BattleGaragePanel::MakeParts() {
    constexpr float kSize = 80, kDistance = 260, kStep = 32, kX = 222, kFirstY = 180;
    constexpr float kPivot[4] = {0, 0, 0, 1}, kTurn = 2 * std::numbers::pi_v<float>;
    const uint32_t found = g_gameData.m_robotParts[g_gameData.m_district];
    // Counts the parts found, not the bits, so that the column has no gaps: with bits 1 and 4 set,
    // they stand at y = 180 and 148.
    int count = 0;
    for (int i = 0; i < int(std::size(kPartModels)); ++i) {
        if (!(found & 1u << i)) continue;
        auto* actor = g_resourceManager->AddResource(new QGM_ActorResource(
            PackageCRC(MiscPackageName(QGM_MISC_BATTLERES)), kPartModels[i], "default", kModelFlags));
        auto* part =
            m_right->AddOverlay(new QGM_ActorOverlay(kX, kFirstY - kStep * float(count++), kSize, kSize, actor,
                                                     kPivot, kDistance, 1, 1, 1, 1, QGM_STYLE_BLENDED, 0));
        Light(part);
        // Each part starts a little further round than the one before, so that they don't turn in
        // step.
        const float start = 0.25f * float(i);
        part->SetInfo(QGM_INFO_ROTATION, 0, start, 0, 0);
        // A whole turn ends where it began, so the loop shows no jump. It takes as many seconds as
        // it has radians, about 6.3.
        part->AlterToIdx(QGM_INFO_ROTATION, QGM_Y, start + kTurn, kTurn, 0, 0, QGM_TASK_LOOP);
    }
}

// ---- What it shows

void QGM_BattleGaragePanel::SetPackagePriorities() const {
    // The enemy comes last so that its higher priority stands when both are the same robot in the
    // same package.
    if (m_shownRobot >= 0)
        g_packageManager->SetRobotPackagePriority(QGM_ERobot(m_shownRobot), 0, QGM_PRIORITY_MEDIUM);
    if (IsRobot(m_enemy))
        g_packageManager->SetRobotPackagePriority(QGM_ERobot(m_enemy), GetEnemyVariant(m_enemy),
                                                  QGM_PRIORITY_NEEDED);
}

void QGM_BattleGaragePanel::Show() {
    for (QGM_OverlaySet* set : {m_left, m_right, m_batterySet}) {
        set->SetVisible(1);
        set->AlterToIdx(QGM_INFO_POSITION, QGM_X, 0, kSlideSeconds, kSlideDelay, 0, QGM_TASK_EASEOUT);
    }
}

// Exactly half is not tired: with a maximum of 40, a charge of 19 is and 20 isn't. The robot must
// be a valid index.
int QGM_BattleGaragePanel::IsTired(int robot) const {
    return m_garage.m_charge[robot] < kTired * float(g_robotData->GetMaxHealth(robot));
}

void QGM_BattleGaragePanel::ShowChargeText(int canCharge) {
    const char* key = nullptr;
    // Being tired goes first: such a robot gets a text even when it can't be charged here, one
    // that sends the player back. With a maximum of 40, charges of 20 to 39 get the title if
    // charging is possible, and 40 gets no text.
    const bool isTired = m_robot >= 0 && IsTired(m_robot);
    if (isTired)
        key = canCharge ? "STR_RECHARGE_TIRED" : "STR_RECHARGE_GOBACK";
    else if (canCharge && m_garage.m_charge[m_robot] < g_robotData->GetMaxHealth(m_robot))
        key = "STR_RECHARGE_TITLE";
    m_chargeText->SetString(key ? g_strings->String(key) : nullptr);
    m_chargeText->FitInto(kChargeTextWidth);
    const auto [r, g, b, a] = isTired ? kTeamTextColours[1] : kUntinted;
    m_chargeText->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
}

void QGM_BattleGaragePanel::Update(int robot, int canCharge, int isCharging) {
    // Has to compare with m_robot before the next line overwrites it; a new robot starts the time
    // again.
    m_restSeconds = robot == m_robot ? m_restSeconds + g_frame.m_frameTime : 0;
    m_robot = robot;
    // An empty choice clears the model at once, while a robot must rest for more than a second, so
    // running over the grid doesn't load every robot on the way.
    if (m_robot != m_shownRobot && (m_robot < 0 || m_restSeconds > kRestSeconds)) ShowModel(m_robot);
    ShowChargeText(canCharge);
    SetAlpha(m_model, m_robot == m_shownRobot);  // never another one beside the charge

    // Without a robot this gives 0 / 1, an empty bar, and no division by zero. A charge of 30 out
    // of 40 scales the bar to 0.75.
    const float most = robot < 0 ? 1 : float(g_robotData->GetMaxHealth(robot));
    const float charge = robot < 0 ? 0 : std::min<float>(m_garage.m_charge[robot], most);
    m_chargeBar->SetInfoIdx(QGM_INFO_SCALE, QGM_Y, charge / most);
    if (isCharging) m_battery->SetCurrentValue(m_garage.m_battery);
    // The colour is changed only when charging starts or stops; doing it in each picture would
    // start the blinking over and over.
    if (m_isCharging == bool(isCharging)) return;
    m_isCharging = isCharging;
    const auto [r, g, b, a] = isCharging ? kLit : kCalm;
    // Goes back and forth between the two colours while charging; afterwards it fades once to the
    // calm one.
    m_chargeBar->AlterTo(QGM_INFO_COLOUR, r, g, b, a, 0.15f, 0, 0, isCharging ? uint32_t{QGM_TASK_PINGPONG} : 0);
}

void QGM_BattleGaragePanel::ShowModel(int robot) {
    // The overlay has to let go of the actor before the resource is removed, or it would hold a
    // pointer to something gone.
    QGM_ActorResource* old = m_model->GetActor();
    m_model->SetActor(nullptr);
    if (old) g_resourceManager->RemoveResource(old);
    // Must come before m_shownRobot changes. If the old robot shares the enemy's package, the call
    // at the end raises that one again.
    if (m_shownRobot >= 0) g_packageManager->SetRobotPackagePriority(QGM_ERobot(m_shownRobot), 0, QGM_PRIORITY_LOW);
    m_shownRobot = robot;
    if (robot >= 0) m_model->SetActor(AddRobot(robot, 0));
    SetPackagePriorities();
}
