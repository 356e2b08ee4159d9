/*
 * Draws a robot's card as a parent overlay with its texts and pictures as children, so that they
 * are placed from its middle and tinted together. The constructor adds them front to back to the
 * set it is given. SetupPanel writes a robot's numbers into them and works out m_damage, and
 * Update uses that share to decide whether noise hides the picture. The flashers change colours
 * but leave alpha alone, as alpha tells which bonus segments are lit.
 */
#include "panels/robotPanel.h"

#include <algorithm>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "core/utilities.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "resources/stringTable.h"

namespace {

constexpr float kWeak = 0.85f;       // that has lost more shows its robot through noise
constexpr float kLeastLost = 0.06f;  // of the bar, so that the smallest scratch can be seen
constexpr int kNoisyUpdates = 10;

// Three quarters of a full turn, in radians.
constexpr float kUpright = 4.712389f;  // a text runs down
constexpr _QGM_OverlayInfo kBlack = {0, 0, 0, 1};

// Places count from the middle of the card.
constexpr QGM_TextRow kName = {30, 24, 0, kBlack};
constexpr float kNameLength = 100;
constexpr QGM_TextRow kAttack = {-11, 62, QGM_TEXT_SHADOW};
constexpr QGM_TextRow kWonAttack = {7, 62, QGM_TEXT_SHADOW, {0.5f, 1, 0.5f, 1}, 0.8f, 0.8f};
constexpr QGM_TextRow kHealth = {-25, -60, 0, kUntinted, 0.75f, 0.75f};
constexpr QGM_PanelPicture kType = {13, -38, 32, 32, QGM_BT_TYPES};
constexpr QGM_PanelPicture kCard[] = {{-64, 80, 128, 128, QGM_BT_ROBOTCARD},
                                      {-64, -48, 128, 32, QGM_BT_ROBOTCARD + 1}};
constexpr QGM_PanelPicture kBonus = {3, 13, 10, 21, QGM_BT_WHITE, {0.53f, 0.2f, 0.76f, 1}};
constexpr QGM_PanelPicture kBonusFrame = {0, 72, 16, 120, QGM_BT_BONUSFRAME};
// Covers the same 68 units as the health bar, from -60 to 8, but is anchored at the right, so that
// the loss grows leftwards over the bar.
constexpr QGM_PanelPicture kLostHealth = {
    8, -48, 68, 24, QGM_BT_WHITE, {0.17f, 0, 0.36f, 1}, kFromRight | QGM_STYLE_TOP};
constexpr QGM_PanelPicture kHealthBar = {-60, -48, 68, 24, QGM_BT_WHITE, {0.21f, 0.4f, 0.59f, 1}};
constexpr QGM_PanelPicture kPicture = {-60, 80, 64, 128, QGM_BT_WHITE};
constexpr QGM_PanelPicture kGround = {-64, 80, 128, 128, QGM_BT_WHITE, kBlack};

}  // namespace

QGM_RobotPanelOverlay::QGM_RobotPanelOverlay(QGM_OverlaySet* set, float x, float y,
                                             const QGM_BattleTextures& textures)
    : QGM_Overlay(x, y), m_textures(textures) {
    const auto addText = [&](const QGM_TextRow& row) {
        QGM_StringOverlay* text = AddText(set, row);
        text->SetParent(this);
        return text;
    };
    const auto addPicture = [&](const QGM_PanelPicture& row) {
        QGM_TextureOverlay* picture = AddPicture(set, textures, row);
        picture->SetParent(this);
        return picture;
    };
    m_name = addText(kName);
    m_name->SetInfo(QGM_INFO_ROTATION, 0, 0, kUpright, 0);
    m_attack = addText(kAttack);
    m_wonAttack = addText(kWonAttack);
    m_health = addText(kHealth);
    m_type = addPicture(kType);
    for (const QGM_PanelPicture& piece : kCard) addPicture(piece);
    for (int i = 0; i < kMostBonus; ++i) {
        QGM_PanelPicture segment = kBonus;
        // The segments stand on one another, the first with its top at 13, the next at 34.
        segment.y += float(i) * segment.height;
        m_bonus[i] = addPicture(segment);
    }
    addPicture(kBonusFrame);
    m_lostHealth = addPicture(kLostHealth);
    addPicture(kHealthBar);
    // Lies over the robot's picture, as it is added before it, and is unseen until Update gives it
    // a texture and an alpha.
    m_noise = set->AddOverlay(new QGM_TextureOverlaySubset(kPicture.x, kPicture.y, kPicture.width, kPicture.height,
                                                           nullptr, 1, 1, 1, 0, kFromTopLeft, 0, 1, 0, 1));
    m_noise->SetParent(this);
    m_picture = addPicture(kPicture);
    addPicture(kGround);
}

void QGM_RobotPanelOverlay::SetupPanel(const _QGM_BattleRobotCombatData& robot, int bonusDamage, int wonDamage) {
    char16_t text[kLongestText + 1];
    // The name is copied first, so that utilStringUpper16 gets this buffer and not the string
    // table's text.
    bkStringSprintf16(text, std::size(text), "%S", g_strings->String("STR_ROBOTNAME_FIRST", robot.robot));
    m_name->SetString(utilStringUpper16(text));
    m_name->FitInto(kNameLength);
    // Won damage is kept apart: 30 with a bonus of 2 and 5 won is shown as 32 and +5.
    bkStringSprintf16(text, std::size(text), "%d", robot.maxDamage + bonusDamage);
    m_attack->SetString(text);
    bkStringSprintf16(text, std::size(text), "+%d", wonDamage);
    m_wonAttack->SetString(wonDamage > 0 ? text : nullptr);
    bkStringSprintf16(text, std::size(text), "%d/%d", robot.health, robot.maxHealth);
    m_health->SetString(text);

    m_type->SetTexture(m_textures.BattleTexture(QGM_BT_TYPES + g_robotData->GetType(robot.robot)), 0);
    m_picture->SetTexture(m_textures.RobotTextureBig(robot.robot), 0);
    // A bonus of 2 lights segments 0 and 1.
    for (int i = 0; i < kMostBonus; ++i) SetAlpha(m_bonus[i], i < bonusDamage);

    // The share that is lost: 30 left of 40 gives 0.25. The check keeps a maximum of 0 from being
    // divided by.
    m_damage = robot.maxHealth > 0 ? 1 - float(robot.health) / float(robot.maxHealth) : 0;
    // A loss of 0.25 is drawn as 0.31 of the bar. An unhurt robot gets 0 without the extra, and
    // the sum stops at 1 so that it can't run past the bar.
    m_lostHealth->SetInfo(QGM_INFO_SCALE, m_damage > 0 ? std::min(m_damage + kLeastLost, 1.0f) : 0, 1, 0, 0);
    const float light = robot.health > 0 ? 1 : 0.5f;
    SetInfo(QGM_INFO_COLOUR, light, light, light, 1);
}

// Between its colour and a bright one, once a second.
static void Flash(QGM_TextureOverlay* picture, int on, const _QGM_OverlayInfo& colour) {
    // Kept as it is, or unlit bonus segments would appear. It is read here, so SetupPanel has to
    // come first.
    const float alpha = picture->GetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA);
    const auto [r, g, b, a] = colour;
    picture->SetInfo(QGM_INFO_COLOUR, r, g, b, alpha);
    if (on) picture->AlterTo(QGM_INFO_COLOUR, 2 * r, 2 * g, 2 * b, alpha, 0.5f, 0, 0, QGM_TASK_PINGPONG);
}

void QGM_RobotPanelOverlay::SetPurpleBarFlasher(int on) {
    for (QGM_TextureOverlay* segment : m_bonus) Flash(segment, on, kBonus.colour);
}
void QGM_RobotPanelOverlay::SetTypeFlasher(int on) { Flash(m_type, on, kUntinted); }

// A knocked-out robot can't be seen at all, a weak one now and then not.
bool QGM_RobotPanelOverlay::IsNoisy() {
    if (m_damage >= 1) return true;
    if (m_damage <= kWeak) return false;
    // One countdown holds a clear spell and then a noisy one. A draw of 50 gives 41 clear updates,
    // from 50 down to 10; below 10 it falls by 0 to 4 at a time, so the length of the noise varies
    // too.
    if (m_clearUpdates <= 0) m_clearUpdates = bmRand() % 200;
    const bool isNoisy = m_clearUpdates < kNoisyUpdates;
    m_clearUpdates -= isNoisy ? bmRand() % 5 : 1;
    return isNoisy;
}

void QGM_RobotPanelOverlay::Update() {
    QGM_Overlay::Update();
    // Asked once per update and kept, since IsNoisy moves its own countdown.
    const bool isNoisy = IsNoisy();
    SetAlpha(m_noise, isNoisy);
    if (!isNoisy) return;
    const float row = float(bmRand()) / 32767;
    m_noise->SetTexture(m_textures.BattleTexture(QGM_BT_STATIC + (bmRand() & 1)), 0);
    // Shows half of the picture's height from a random row: 0.6 gives 0.3 to 0.8, so the window
    // stays inside the picture.
    m_noise->SetTextCoords(0, row / 2, 1, row / 2 + 0.5f);
}
