/*
 * Spins the wheel, lets a person or the computer stop it and reads the winner off it. Show sets up
 * a spin, and Update, called each frame, takes it from spinning over stopping to stopped and
 * returns 1 when the result has stood for a moment. ShowRes belongs after that, as the last change
 * of status wipes the text. Between spins, PrepareForNextRound turns the last two winners into a
 * streak, a bias and a faster wheel.
 */
#include "fight/wheel.h"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "fight/battle.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "panels/battleTextures.h"
#include "panels/wheelOverlay.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kSpeedGain = 1.15f;
constexpr float kShownAfter = 0.5f;  // seconds, from which on a player may stop it
constexpr float kComputerSeconds = 2, kResultSeconds = 0.2f;
constexpr float kWheelFov = std::numbers::pi_v<float> / 5;

constexpr _QGM_OverlayInfo kTeamColours[] = {{0, 0.1f, 0.8f, 0.5f}, {0.8f, 0.1f, 0, 0.5f}};

float RandomPart() { return float(std::rand() % 100) / 100; }

}  // namespace

QGM_BattleWheelOfFortune::QGM_BattleWheelOfFortune(QGM_Battle* battle) : m_battle(battle) {
    // Comes first, for it makes m_wheel. The battle must have its textures, overlay manager and
    // tutorial by now.
    CreateOverlays();
    m_wheel->m_markerEnabled = battle->m_tutorial != 0;
}

void QGM_BattleWheelOfFortune::CreateOverlays() {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    QGM_OverlayManager& manager = *m_battle->m_overlayManager;
    m_infoSet = AddHiddenSet(manager, "WoF Info");
    auto addText = [&](float y) {
        return AddText(m_infoSet, {0, y, QGM_TEXT_SHADOW | QGM_TEXT_COLOURBUTTONS, {1, 1, 1, 0.8f}, 1.25f, 1.25f});
    };
    m_statusText = addText(-188);
    m_targetText = addText(-110);

    m_set = AddHiddenSet(manager, "WoF");
    m_wheel = m_set->AddOverlay(new QGM_WoFOverlay(0, 0, 150, 150, textures, QGM_STYLE_BLENDED));
    auto addPicture = [&](float x, float y, float width, float height, int texture, uint32_t style) {
        return AddPicture(m_set, textures.BattleTexture(texture),
                          {x, y, width, height, {0, 0.1f, 0.8f, 1}, QGM_STYLE_ADDITIVE | style});
    };
    // A quarter of a circle, mirrored to all sides.
    for (int side : {-1, 1}) {
        // The sign goes into place and size alike: side -1 puts the piece at -32 with a width of
        // -64, which turns it over.
        for (int up : {-1, 1})
            addPicture(float(32 * side), float(32 * up), float(64 * side), float(64 * up), QGM_BT_SCREENCIRCLE, 0);
    }
    for (int i = 0; i < kLevels; ++i) {
        m_levels[i] = addPicture(float(10 * i - 210), 0, 8, 48, QGM_BT_WHITE, 0);
        m_levels[i]->SetInfo(QGM_INFO_SCALE, 1, 0, 0, 0);
        m_spinners[i] = addPicture(160, 120, 64, 64, QGM_BT_SPINNERS + i, 0);
    }
}

// ---- Rounds

void QGM_BattleWheelOfFortune::ResetStreak() {
    m_wheel->ResetBias();
    m_speedFactor = 1;
    m_streak = 0;
}

void QGM_BattleWheelOfFortune::PrepareForFirstRound(int team) {
    SetWinner(team);
    ResetStreak();
}

// After PrepareForFirstRound(0), a win by team 0 makes the streak 1 and the factor 1.15, the next
// one 2 and 1.3225; a win by team 1 then puts them back to 0 and 1. A winner below 0 means that
// none is known yet and counts as team 0, without a streak.
void QGM_BattleWheelOfFortune::PrepareForNextRound() {
    if (m_winner < 0) {
        m_streak = m_winner = 0;
    } else if (m_winner == m_previousWinner) {
        m_wheel->ChangeBias(float(m_winner));
        ++m_streak;
        m_speedFactor *= kSpeedGain;
    } else {
        ResetStreak();
    }
    m_previousWinner = m_winner;
}

void QGM_BattleWheelOfFortune::ForceWheelReset() {
    ResetStreak();
    m_previousWinner = m_winner;
}

// Changes m_winner alone, so PrepareForNextRound compares the new winner with the one of the spin
// before.
int QGM_BattleWheelOfFortune::InvertBias() { return m_winner = m_wheel->InvertBias(); }
void QGM_BattleWheelOfFortune::VirusWheel() { m_wheel->StartSpinBackwards(); }

void QGM_BattleWheelOfFortune::Flash(int on) { m_wheel->m_flash = on; }
void QGM_BattleWheelOfFortune::SetWinner(int team) { m_winner = m_previousWinner = team; }

// ---- A spin

void QGM_BattleWheelOfFortune::Show(int pad, int robot) {
    m_pad = pad;
    // Pad 0 plays for team 0. Pad 1 and the computer's -1 both give team 1.
    m_spinner = pad != 0;
    m_wheel->Reset(m_speedFactor, m_spinner);
    if (pad < 0) Aim(robot);

    const auto [r, g, b, a] = kTeamColours[m_spinner];
    for (int i = 0; i < kLevels; ++i) {
        m_levels[i]->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
        m_spinners[i]->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
        m_spinners[i]->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, m_spinner == 0 ? 120 : 104);
    }
    m_set->AlphaFade(0, 0, 0);
    m_set->AlphaFade(1, 1, kShownAfter);
    m_infoSet->AlphaFade(1, 0, kShownAfter);
    g_displaySettings.SetFovTarget(kWheelFov);
    SetStatus(SPINNING);
}

// The middle of its slice, more or less.
void QGM_BattleWheelOfFortune::Aim(int robot) {
    const float aside = float(bmRand()) * 2 / 32767 - 1, mishap = float(bmRand()) / 32767;
    float error = g_robotData->GetAccuracy(robot);
    if (g_robotData->GetLuck(robot) < mishap) error /= 2;
    const float bias = m_wheel->GetBias();
    // Pulls further to the side already drawn as the wheel gets faster, and is 0 at a factor of 1.
    const float haste = (aside < 0 ? -0.25f : 0.25f) * (m_speedFactor - 1);
    // Without bias, haste or a shift to the side this is 0.5 / 6 + 0.025, about 0.108 of a turn; a
    // bias of 0.2 moves the middle from 0.5 to 0.6 and the target to 0.125.
    const float target = (haste + bias + (1 - bias) / 2 + aside * m_speedFactor * error) / 6 + 0.025f;
    // Wraps into the range from 0 to 1, so -0.02 becomes 0.98.
    m_target = target - std::floor(target);
}

void QGM_BattleWheelOfFortune::SetStatus(Status status) {
    m_status = status;
    m_timer = 0;
    switch (status) {
        case SPINNING:
            ShowWhoTurns();
            m_battle->Teach(QGM_TUTORIAL_WHEEL);
            break;
        case STOPPING: m_statusText->SetString(g_strings->String("STR_WOF_STOPPING")); break;
        default: m_statusText->SetString(nullptr); break;
    }
}

void QGM_BattleWheelOfFortune::ShowWhoTurns() {
    char16_t text[kLongestText + 1];
    const int enemy = m_battle->m_teams[1 - m_spinner].Selected().robot;
    bkStringSprintf16(text, std::size(text), "%S %S", g_strings->String("STR_WOF_TARGETTING"),
                      g_strings->String("STR_ROBOTNAME_FIRST", enemy));
    m_targetText->SetString(text);
    if (m_pad < 0)
        bkStringCopy16(text, std::size(text), g_strings->String("STR_WOF_CPUTARGET"));
    else
        bkStringSprintf16(text, std::size(text), g_strings->String("STR_WOF_PLAYERTARGET"), m_pad + 1);
    m_statusText->SetString(text);
    // ShowRes may have left the text enlarged.
    m_statusText->SetInfo(QGM_INFO_SCALE, 1.25f, 1.25f, 0, 0);
    m_statusText->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, m_winner == 0 ? -188 : 188);
}

int QGM_BattleWheelOfFortune::Update() {
    m_timer += g_frame.m_frameTime;
    Flicker();
    switch (m_status) {
        case SPINNING:
        case STOPPING: Spin(); return 0;
        case STOPPED:
            if (m_timer <= kResultSeconds) return 0;
            SetStatus(IDLE);
            return 1;
        // Idle counts as done, so an Update without a Show before it doesn't wait.
        default: return 1;
    }
}

void QGM_BattleWheelOfFortune::Spin() {
    const int stands = m_wheel->IncrSpin();
    // Standing still counts only once a stop was asked for.
    if (m_status == STOPPING && stands) {
        m_winner = m_wheel->GetWinner();
        PlaySfx(m_winner == m_spinner ? "hittarget.wav" : "misstarget.wav");
        return SetStatus(STOPPED);
    }
    // A press in the first half second is lost. The computer waits for two seconds of spinning and
    // then for its target to pass, while a person may let the wheel turn without limit.
    if (m_status == SPINNING && m_timer > kShownAfter) {
        if (m_pad >= 0 && IsPressed(QGM_BUTTON_A, m_pad)) {
            PlaySfx("pressstart.wav");
            SetStatus(STOPPING);
            m_wheel->StopSpin(0);
        } else if (m_pad < 0 && m_wheel->GetSpinTime() > kComputerSeconds && m_wheel->HasPassed(m_target)) {
            SetStatus(STOPPING);
            m_wheel->StopAt(m_target);
        }
    }
    Tick();
}

void QGM_BattleWheelOfFortune::Tick() {
    const int team = m_wheel->GetWinner();
    // One sound for each change of team under the pointer, not for each frame.
    if (team != m_tickingTeam) PlaySfx("wheelspin.wav", 0.4f, m_wheel->GetSpinSpeed());
    m_tickingTeam = team;
}

// Busy instruments. They draw no numbers that count for the battle.
void QGM_BattleWheelOfFortune::Flicker() {
    for (int i = 0; i < kLevels; ++i) {
        if (std::rand() % 10 == 0) m_levels[i]->AlterToIdx(QGM_INFO_SCALE, QGM_Y, RandomPart(), 0.2f);
        // A spinner that is still turning gets no new angle; a part of 0.25 means a quarter turn.
        if (std::rand() % 30 == 0 && !m_spinners[i]->IsActive(QGM_INFO_ANY))
            m_spinners[i]->AlterToIdx(QGM_INFO_ROTATION, QGM_Z, RandomPart() * 2 * std::numbers::pi_v<float>, 0.4f);
    }
}

void QGM_BattleWheelOfFortune::ShowRes() {
    if (m_winner == m_spinner) {
        m_statusText->SetString(g_strings->String("STR_WOF_HIT"));
        m_statusText->AlterTo(QGM_INFO_SCALE, 2.5f, 2.5f, 0, 0, 1.5f);
    } else {
        m_statusText->SetString(g_strings->String("STR_WOF_MISS"));
        m_battle->m_playerPanels[m_spinner]->Hide();
        m_battle->m_playerPanels[1 - m_spinner]->Show(QGM_PANEL_FACE);
    }
    // Undoes the view set in Show. Hide doesn't, so a spin needs both calls.
    g_displaySettings.RestoreDefaultFovTarget();
}

void QGM_BattleWheelOfFortune::Hide() {
    m_set->SetVisible(0);
    m_infoSet->SetVisible(0);
}
