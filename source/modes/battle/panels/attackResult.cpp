/*
 * Shows what an attack did, from numbers that the battle has already worked out, and the banners
 * that follow. Show opens both teams' panels and Update leads through the stages, by time or by
 * button A: panels, clash of types, counted damage, draining batteries, end. As the robots' health
 * is already that after the attack, the batteries are set back first and then run down to it. The
 * constructor makes the overlays once and hidden; later calls only change their textures, texts
 * and places, and Hide puts them away.
 */
#include "panels/attackResult.h"

#include <algorithm>

#include "bKernel/text.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "fight/battle.h"
#include "overlays/overlayManager.h"
#include "overlays/shapeOverlay.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "progress/gameData.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kPanelTop[2] = {200, -42};
constexpr float kOutside[2] = {200, -200};  // where a team's panel slides to
constexpr float kSlideSeconds = 0.2f;

constexpr float kStageSeconds = 2.5f, kShortStage = 0.75f, kDrainStage = 1.75f;
// Frames for each point: 30 points take about 60 frames, however long a frame is.
constexpr int kFramesForOne = 2;  // that is counted

constexpr QGM_TextRow kEffect = {-20, -115, QGM_TEXT_SHADOW, kUntinted, 1.1f, 1.1f};
constexpr QGM_TextRow kDamageLabel = {-20, 78, QGM_TEXT_SHADOW | QGM_TEXT_UPPER, {0.9f, 0.7f, 0.3f, 1}, 1.75f, 2};
constexpr QGM_TextRow kDamageNumber = {-20, -7, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f};
constexpr uint32_t kButtonText = QGM_TEXT_SHADOW | QGM_TEXT_COLOURBUTTONS;
constexpr uint32_t kBoxText = QGM_TEXT_INK | QGM_TEXT_COLOURBUTTONS;
constexpr float kBannerWidth = 360, kCaptureWidth = 380, kMargins = 30, kBannerScale = 1.4f;
constexpr QGM_TextRow kPrompt = {-20, -194, kButtonText};

constexpr int kFramePieces = 6;

// Both teams' frames: its pieces are numbered in this order.
constexpr struct {
    // The pieces join without gaps: 96 + 128 = 224 is where the second column begins, and for the
    // lower team, measured from the bottom, -226 + 8 = -218 and -218 + 64 = -154 are where the
    // next rows begin.
    float x, y[2], width, height;
} kFrame[kFramePieces] = {{96, {224, -154}, 128, 128}, {224, {224, -154}, 32, 128}, {96, {96, -218}, 128, 64},
                          {224, {96, -218}, 32, 64},   {96, {34, -226}, 128, 8},    {224, {34, -226}, 32, 8}};

constexpr uint32_t kFromBottomLeft = kFromLeft | QGM_STYLE_BOTTOM;
constexpr uint32_t kFrameStyle[2] = {kFromTopLeft, kFromBottomLeft};

QGM_TextureResource* AddBootTexture(const char* file) {
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, file);
}

const char16_t* RobotName(int robot) { return g_strings->String("STR_ROBOTNAME_FIRST", robot); }

}  // namespace

// ---- Construction

QGM_BattleDisplayAttackResult::QGM_BattleDisplayAttackResult(QGM_Battle* battle) : m_battle(battle) {
    // The builders ask m_battle for its overlay manager and textures, so both must exist by now.
    CreateMain();
    CreateClash();
    for (int team : {0, 1}) CreatePanel(team);
    for (int team : {0, 1}) CreateFrame(team);
    CreateBanners();
}

QGM_OverlaySet* QGM_BattleDisplayAttackResult::AddSet(const char* name, float dim) {
    return AddHiddenSet(*m_battle->m_overlayManager, name, dim);
}

void QGM_BattleDisplayAttackResult::CreateMain() {
    m_titleSet = AddSet("Winner");
    m_title = AddTextBox(m_titleSet, {-20, 158, 128, 48, kButtonText, kUntinted, 0, -5});
    m_title->SetInfo(QGM_INFO_SCALE, 1.25f, 1.25f, 0, 0);

    m_mainSet = AddSet("Main");
    m_effectText = AddText(m_mainSet, kEffect);
    m_damageLabel = AddText(m_mainSet, kDamageLabel, "STR_ATTACKRESULT_DAMAGE");
    m_damageNumber = AddText(m_mainSet, kDamageNumber);
    // In one set with the numbers, so Open holds it back by its alpha until ShowPrompt.
    m_prompt = AddText(m_mainSet, kPrompt, "STR_HELP_TEXT_CONTINUE");
}

void QGM_BattleDisplayAttackResult::CreateClash() {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    m_clashSet = AddSet("type clash");
    // Place 0 is the attacker's and 1 the defender's, unlike m_sides, which goes by team.
    m_clashTypes[0] =
        AddPicture(m_clashSet, textures, {-60, -148, 40, 40, QGM_BT_TYPES, kUntinted, QGM_STYLE_BLENDED});
    AddPicture(m_clashSet, textures, {-20, -148, 32, 32, QGM_BT_VERSUS, kUntinted, QGM_STYLE_BLENDED});
    m_clashTypes[1] =
        AddPicture(m_clashSet, textures, {20, -148, 40, 40, QGM_BT_TYPES, kUntinted, QGM_STYLE_BLENDED});
}

void QGM_BattleDisplayAttackResult::CreatePanel(int team) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const float y = kPanelTop[team];
    Side& side = m_sides[team];

    side.cardSet = AddSet("Wildcard");
    side.card = AddPicture(side.cardSet, textures, {180, y - 114, 44, 44, QGM_BT_CARDS});
    AddPicture(side.cardSet, textures,
               {178,
                y - 112,
                48,
                48,
                QGM_BT_CARDSHADOW,
                {0.3f, 0.3f, 0.3f, 0.3f},
                QGM_STYLE_SUBTRACTIVE | QGM_STYLE_LEFT | QGM_STYLE_TOP});
    side.stanceSet = AddSet("Attack");
    side.stance = AddPicture(side.stanceSet, textures, {126, y - 114, 44, 44, QGM_BT_STANCEICONS});

    side.batterySet = AddSet("Battery");
    side.batterySet->SetDrawReverse(1);
    AddPicture(side.batterySet, AddBootTexture("battery-back.bmp"),
               {119, y - 78, 120, 28, kUntinted, kFromTopLeft});
    // Same place and size as the picture behind it; move both together.
    side.battery =
        AddBattery(side.batterySet,
                   {textures.BattleTexture(QGM_BT_BATTERY), textures.BattleTexture(QGM_BT_BATTERY + 1), nullptr,
                    AddBootTexture(team == 0 ? "battery-fill_blue.bmp" : "battery-fill_red.bmp")},
                   {119, y - 78, 120, 28, kUntinted, kFromTopLeft});
}

void QGM_BattleDisplayAttackResult::CreateFrame(int team) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const float y = kPanelTop[team];
    Side& side = m_sides[team];
    side.panel = AddSet("Attack Panel");
    side.type = AddPicture(side.panel, textures, {202, y - 2, 36, 36, QGM_BT_TYPES});
    side.robot = AddPicture(side.panel, textures, {120, y, 64, 64, QGM_BT_WHITE});
    AddPicture(side.panel, textures, {120, y, 64, 64, QGM_BT_WHITE, {0, 0, 0, 1}});
    for (int i = 0; i < kFramePieces; ++i) {
        const auto& [x, tops, width, height] = kFrame[i];
        // Team 1's pieces follow the six of team 0: its piece 2 is 6 + 2 = 8 places after the
        // first texture.
        AddPicture(side.panel, textures,
                   {x, tops[team], width, height, QGM_BT_RESULTFRAMES + kFramePieces * team + i, kUntinted,
                    kFrameStyle[team]});
    }
    AddPicture(side.panel, textures,
               {104, team == 0 ? 224.0f : -96.0f, 144, 64, QGM_BT_WHITE, {0, 0, 0, 1}, kFrameStyle[team]});
    AddPicture(side.panel, textures,
               {104,
                team == 0 ? 96.0f : -204.0f,
                144,
                56,
                QGM_BT_GRIDS + team,
                {0.3f, 0.3f, 0.3f, 0.6f},
                kFrameStyle[team] | QGM_STYLE_TILED})
        ->SetTile(5.75f, 5.75f);
    side.panel->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kOutside[team]);
}

void QGM_BattleDisplayAttackResult::CreateBanners() {
    auto addBox = [](QGM_OverlaySet* set, float y, float width, float height) {
        AddBox(set, {0, y, width, height});
    };
    m_bannerSet = AddSet("Results");
    m_banner[0] = AddText(m_bannerSet, {0, -114, QGM_TEXT_INK});
    m_banner[1] = AddText(m_bannerSet, {0, -150, kBoxText});
    addBox(m_bannerSet, -128, kBannerWidth, 100);

    m_captureSet = AddSet("Results2");
    m_captureText = AddText(m_captureSet, {0, 0, QGM_TEXT_INK});
    m_returnText = AddText(m_captureSet, {0, -110, kBoxText});
    AddText(m_captureSet, {0, -80, kBoxText}, "STR_WINROUND_RUDDOCK");
    addBox(m_captureSet, -30, kCaptureWidth, 200);

    // A set of its own, as it is wanted behind the attack and behind ShowCapture's boxes alike.
    m_dimSet = AddSet("Results");
    AddPicture(m_dimSet, *m_battle->m_textures, {0, 0, 512, 448, QGM_BT_WHITE, {0, 0, 0, 0.5f}, QGM_STYLE_BLENDED});
}

// ---- An attack

void QGM_BattleDisplayAttackResult::Show() {
    // OPENING is only the way into the first stage; GotoNextStage leaves it at once.
    m_stage = OPENING;
    m_frame = 0;
    GotoNextStage();
}

// Each case names the stage that ends, and sets up the one that begins. Returns 1 once no further
// stage is left: on leaving DRAIN, and on each call in FINISHED.
int QGM_BattleDisplayAttackResult::GotoNextStage() {
    m_timer = 0;
    m_duration = kStageSeconds;
    switch (m_stage) {
        case OPENING:
            m_stage = VERSUS;
            m_duration = kShortStage;
            Open();
            return 0;
        case VERSUS:
            m_stage = COUNT;
            m_duration = kShortStage;
            ShowClash();
            return 0;
        case COUNT:
            m_stage = DRAIN;
            m_duration = kDrainStage;
            // A press may have cut the counting short, so the number jumps to the full damage. The
            // counters then go back to 0 for Drain, without another ShowCount, and the full number
            // stays on show.
            m_count = m_battle->m_damage;
            ShowCount();
            m_count = m_stolen = 0;
            ShowPrompt();
            return 0;
        case DRAIN:
            m_stage = FINISHED;
            m_duration = kDrainStage;
            ShowPrompt();
            return 1;
        default: return 1;
    }
}

bool QGM_BattleDisplayAttackResult::StealsHealth() const {
    return m_battle->GetWinningTeam().m_card == QGM_CARD_STEALHEALTH;
}

void QGM_BattleDisplayAttackResult::Open() {
    m_dimSet->AlphaFade(1, 1, 0);
    m_count = m_stolen = 0;
    for (int team : {0, 1}) OpenPanel(team);

    m_mainSet->SetVisible(1);
    // They share the visible set with the label, and wait for their stages at alpha 0.
    for (QGM_Overlay* text : {m_effectText, m_damageNumber, m_prompt}) SetAlpha(text, 0);
    ShowCount();
    ShowTitle();
}

// Two of a kind are told apart by the colours of their teams.
void QGM_BattleDisplayAttackResult::ShowTitle() {
    char16_t names[2][kLongestText + 1], title[kLongestText + 1];
    const auto robot = [&](int team) { return m_battle->m_teams[team].Selected().robot; };
    for (int team : {0, 1}) {
        const char16_t* format =
            robot(0) != robot(1) ? u"%S" : g_strings->String(team ? "STR_ROBOT_OFPLAYER2" : "STR_ROBOT_OFPLAYER1");
        bkStringSprintf16(names[team], std::size(names[team]), format, RobotName(robot(team)));
    }
    const int attacker = m_battle->m_attacker;
    bkStringSprintf16(title, std::size(title), g_strings->String("STR_X_ATTACKED_Y"), names[attacker],
                      names[1 - attacker]);
    m_title->SetString(title);
    m_titleSet->SetVisible(1);
}

// The batteries begin with the health that the robots had before the attack.
void QGM_BattleDisplayAttackResult::OpenPanel(int team) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const QGM_BattleTeam& data = m_battle->m_teams[team];
    const _QGM_BattleRobotCombatData& robot = data.Selected();
    const int type = QGM_BT_TYPES + g_robotData->GetType(robot.robot);
    const bool attacks = team == m_battle->m_attacker;
    const Side& side = m_sides[team];

    // A defender left with 30 after 20 dealt starts at 50. The limit matters when the damage dealt
    // is more than the robot had: 0 left after 60 with a maximum of 50 starts at 50, not 60. An
    // attacker who steals starts from m_healthBefore; any other one shows its health unchanged.
    const int health = !attacks         ? std::min(robot.health + m_battle->m_damageDealt, robot.maxHealth)
                       : StealsHealth() ? data.m_healthBefore
                                        : robot.health;
    side.battery->SetMaxValue(robot.maxHealth);
    side.battery->SetCurrentValue(health);
    side.robot->SetTexture(textures.RobotTexture(robot.robot), 0);
    side.type->SetTexture(textures.BattleTexture(type), 0);
    side.stance->SetTexture(textures.BattleTexture(QGM_BT_STANCEICONS + data.m_stance), 0);
    m_clashTypes[attacks ? 0 : 1]->SetTexture(textures.BattleTexture(type), 0);
    const bool hasCard = data.m_card != QGM_CARD_NONE;
    if (hasCard) side.card->SetTexture(textures.BattleTexture(QGM_BT_CARDS + int{data.m_card}), 0);

    for (QGM_OverlaySet* set : {side.panel, side.batterySet, side.stanceSet, side.cardSet}) {
        // Without a card the set isn't brought in, and its old texture stays out of sight.
        if (set == side.cardSet && !hasCard) continue;
        // 0 is the resting place, since the pieces carry their own coordinates; the sets only hold
        // the shift.
        set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kOutside[team]);
        set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, 0, kSlideSeconds);
        set->AlphaFade(1, 0, 0);
    }
}

void QGM_BattleDisplayAttackResult::ShowClash() {
    SetAlpha(m_damageNumber, 1);
    const char* effect = nullptr;
    if (m_battle->m_enemyDoesNoDamage && m_battle->m_attacker == 1) {
        m_effectText->SetString(g_strings->String("STR_ATTACKRESULT_PRACTICE"));
        return SetAlpha(m_effectText, 1, 0.5f);
    }
    // A strong type goes before a weak one. A weak hit that still knocked the robot out isn't
    // called ineffective.
    if (m_battle->m_damageFlags & QGM_DAMAGE_STRONGTYPE)
        effect = "STR_ATTACKRESULT_EFFECTIVE";
    else if (m_battle->m_damageFlags & QGM_DAMAGE_WEAKTYPE && m_battle->GetLosingTeam().Selected().health > 0)
        effect = "STR_ATTACKRESULT_INEFFECTIVE";
    m_effectText->SetString(effect ? g_strings->String(effect) : nullptr);
    SetAlpha(m_effectText, 1, 0.5f, 1);
    if (effect) m_clashSet->AlphaFade(1, 0.5f, 1);
}

void QGM_BattleDisplayAttackResult::ShowPrompt() { SetAlpha(m_prompt, 1, 1, 0.5f); }

void QGM_BattleDisplayAttackResult::ShowCount() {
    char16_t text[16];
    bkStringSprintf16(text, std::size(text), "%d", m_count);
    m_damageNumber->SetString(text, g_bigNumberFont);
}

int QGM_BattleDisplayAttackResult::Update() {
    ++m_frame;
    m_timer += g_frame.m_frameTime;
    // A press skips the rest of the stage, and in DRAIN or FINISHED it ends the display.
    if (IsPressed(QGM_BUTTON_A, 0) || IsPressed(QGM_BUTTON_A, 1)) {
        // Comes before GotoNextStage, which starts new fades on this set's texts.
        m_mainSet->ClearAllTasks();
        if (!GotoNextStage()) return 0;
        PlayPresetSfx(QGM_SFX_SELECT);
        return 1;
    }
    if (m_timer > m_duration) {
        // The result is left unused: time alone leads to FINISHED but never past it.
        GotoNextStage();
        return 0;
    }
    if (m_stage == COUNT) CountUp();
    if (m_stage == DRAIN) Drain();
    // Once finished, a button that is still held will do, with no fresh press.
    return m_stage == FINISHED && (IsHeld(QGM_BUTTON_A, 0) || IsHeld(QGM_BUTTON_A, 1));
}

void QGM_BattleDisplayAttackResult::CountUp() {
    // m_count rises by one from 0 and is compared for equality, so the damage must not be
    // negative.
    if (m_count == m_battle->m_damage) return;
    // Holds the stage's time at 0 until the count is complete; its 0.75 seconds start only then.
    m_timer = 0;
    if (m_frame % kFramesForOne) return;
    ++m_count;
    ShowCount();
    PlaySfx("energygain.wav");
}

void QGM_BattleDisplayAttackResult::Drain() {
    // Two counts run side by side and may end apart. With 12 dealt out of a damage of 20, the
    // loser's battery stops after 12 points, while a thief's goes on to 20 or its maximum; the
    // stage's time stands still until both are through.
    const bool drains = m_count < m_battle->m_damageDealt;
    const bool steals = StealsHealth() && m_stolen < m_battle->m_damage;
    if (!drains && !steals) return;
    m_timer = 0;
    if (m_frame % kFramesForOne) return;
    const int attacker = m_battle->m_attacker;
    if (drains) {
        ++m_count;
        const _QGM_BattleRobotCombatData& robot = m_battle->GetLosingTeam().Selected();
        // Counts back from the same sum as OpenPanel. Where that was above the maximum, the
        // battery stays full until the surplus is used up: with 0 left, 60 dealt and a maximum of
        // 50, it first drops at count 11.
        m_sides[1 - attacker].battery->SetCurrentValue(
            std::min(robot.health + m_battle->m_damageDealt - m_count, robot.maxHealth));
    }
    if (steals) {
        ++m_stolen;
        const QGM_BattleTeam& team = m_battle->GetWinningTeam();
        m_sides[attacker].battery->SetCurrentValue(
            std::min(team.m_healthBefore + m_stolen, team.Selected().maxHealth));
    }
    PlaySfx("energydrain.wav", 0.85f);
}

void QGM_BattleDisplayAttackResult::Hide() {
    m_dimSet->AlphaFade(0, 1, 0);
    for (QGM_OverlaySet* banner : {m_bannerSet, m_captureSet}) banner->AlphaFade(0, 0.5f, 0);
    m_battle->HideHud();
    m_mainSet->AlphaFade(0, 0.25f, 0);
    m_titleSet->SetVisible(0);
    m_clashSet->AlphaFade(0, 0.5f, 0);
    for (int team : {0, 1}) {
        const Side& side = m_sides[team];
        for (QGM_OverlaySet* set : {side.panel, side.batterySet, side.stanceSet, side.cardSet}) {
            set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, kOutside[team], kSlideSeconds);
            set->AlphaFade(0, 0, kSlideSeconds);
        }
    }
}

// ---- Banners

int QGM_BattleDisplayAttackResult::IsVisible() const { return m_bannerSet->IsVisible(); }

void QGM_BattleDisplayAttackResult::ShowBanner(const char16_t* text, const char* secondLine) {
    m_banner[0]->SetString(text);
    m_banner[0]->FitInto(kBannerWidth - kMargins, kBannerScale);
    // A single line stands in the middle of the box, at its -128; two lines share it at -114 and
    // -150.
    m_banner[0]->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, secondLine ? -114 : -128);
    // Cleared when there is none, or the prompt from an earlier ShowCapture would stay.
    m_banner[1]->SetString(secondLine ? g_strings->String(secondLine) : nullptr);
    m_bannerSet->AlphaFade(1, 0.5f, 0);
}

void QGM_BattleDisplayAttackResult::ShowDeath() {
    char16_t text[kLongestText + 1];
    // Names the selected robot of the losing side, so it must be called before another one takes
    // its place.
    bkStringSprintf16(text, std::size(text), g_strings->String("STR_ATTACKRESULT_KNOCKOUT"),
                      RobotName(m_battle->GetLosingTeam().Selected().robot));
    ShowBanner(text);
}

void QGM_BattleDisplayAttackResult::ShowWinner() {
    const std::string& entrant = m_battle->GetEntrant(m_battle->m_attacker);
    char16_t text[kLongestText + 1];
    // An entrant without a name gets the plain words. The name is a string of bytes, while robots'
    // names are 16-bit, so the tournament string needs a fitting place for it.
    if (entrant.empty())
        bkStringCopy16(text, std::size(text), g_strings->String("STR_ATTACKRESULT_WINNER"));
    else
        bkStringSprintf16(text, std::size(text), g_strings->String("STR_ATTACKRESULT_TOURNAMENTWINNER"),
                          entrant.c_str());
    ShowBanner(text);
    PlaySfx("winbattle.wav");
}

void QGM_BattleDisplayAttackResult::ShowLoser() { ShowBanner(g_strings->String("STR_ATTACKRESULT_LOSER")); }

void QGM_BattleDisplayAttackResult::ShowCapture(const char* key, int robot) {
    m_dimSet->AlphaFade(1, 1, 0);
    // Below 0 there is no robot to name: the banner and a prompt will do, and no way back is told.
    // Each branch hides the other's box, because both lie over the same part of the screen.
    if (robot < 0) {
        m_captureSet->SetVisible(0);
        ShowBanner(g_strings->String(key), "STR_HELP_TEXT_CONTINUE");
        PlaySfx("collectnewrobot.wav");
        return;
    }
    char16_t text[kLongestText + 1];
    bkStringSprintf16(text, std::size(text), g_strings->String(key), RobotName(robot));
    m_captureText->SetString(text);
    m_captureText->FitInto(kCaptureWidth - kMargins, kBannerScale);
    // Rooms are numbered through all districts. A negative m_room counts as the district's first.
    const int room = kRoomsPerLevel * g_gameData.m_district + std::max(g_gameData.m_room, 0);
    bkStringSprintf16(text, std::size(text), g_strings->String("STR_WINROUND_RETURN"),
                      g_strings->String("STR_HALDEN_GARDEN", room));
    m_returnText->SetString(text);
    m_bannerSet->SetVisible(0);
    m_captureSet->AlphaFade(1, 0.5f, 0);
    // Goes by the order of the robot numbers: those above QGM_ROBOT_CALAMOR get the boss's music.
    g_musicManager->SetCurrentTrack(robot > QGM_ROBOT_CALAMOR ? "boss_victory.wav" : "robot_victory.wav", 0, 0.15f,
                                    255);
}
