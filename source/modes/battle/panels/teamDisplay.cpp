/*
 * Runs one team's half of the choosing screen as a chain of pages. Show resets the choice and
 * begins with loading; Update then gives the current page its frame time, and that page's function
 * picks the next one. Between pages that offer a choice the doors shut for a moment and the
 * contents are swapped behind them. Both displays wait for each other in CLOSING before they open
 * the view again. A passive display reads no buttons and moves on by time or by the progress of
 * the other.
 */
#include "panels/teamDisplay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/controller.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "effects/transformInfo.h"
#include "fight/battle.h"
#include "fight/wheel.h"
#include "overlays/loadingScreen.h"
#include "panels/panelLook.h"
#include "panels/playerPanel.h"
#include "panels/robotPanel.h"
#include "resources/packageManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"

namespace {

// The card list sets off 0.25 s into the 0.5 s turn, so it is in place when the page of cards
// begins.
constexpr float kTurnSeconds = 0.5f, kListAfter = 0.25f;  // doors are closed for so long between two pages
constexpr float kReadySeconds = 0.17f, kOpenSeconds = 1.3f;
constexpr float kDoorSeconds = 0.12f;
constexpr float kRobotSeconds = 5, kStanceSeconds = 3, kCardSeconds = 8;  // for which a follower shows a page
constexpr float kChargeSeconds = 1;
constexpr float kAside = 300, kSlideSeconds = 0.2f;
// By side. Y grows upwards, so the first team's half leaves over the top edge and the second's at
// the bottom.
constexpr float kOutside[2] = {240, -240};

// The index is the robot or the stance that is chosen, so the order has to match that of the
// pictured buttons. In the card list Z takes the place of A, which there means playing no card.
constexpr QGM_EButton kButtons[] = {QGM_BUTTON_A, QGM_BUTTON_Y, QGM_BUTTON_X};
constexpr QGM_EButton kCardButtons[] = {QGM_BUTTON_Z, QGM_BUTTON_Y, QGM_BUTTON_X};

// Comes and goes, so that one sees what can be pressed.
void Pulse(QGM_Overlay* glyph, float delay) {
    // Sets alpha to 1 as well, so this also brings up a glyph that was faded out.
    glyph->SetInfo(QGM_INFO_COLOUR, 1.25f, 1.25f, 1.25f, 1);
    glyph->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 1, 1, delay, 0, QGM_TASK_PINGPONG | QGM_TASK_EASEIN);
}

}  // namespace

std::span<const QGM_StepRow<QGM_BattleTeamDisplay>> QGM_BattleTeamDisplay::Pages() {
    using D = QGM_BattleTeamDisplay;
    // Each row is a page with what runs on entering it, in each frame and on leaving it. The order
    // of the enum matters beyond this table: Follow, IsReady and IsActive compare pages by their
    // number.
    static constexpr QGM_StepRow<D> kRows[] = {
        {HIDDEN},
        {LOADING, nullptr, &D::AwaitLoading},
        {SLIDEIN, &D::CloseShutter, &D::AwaitShutter},
        {TURNING, &D::BeginTurning, &D::Turn, &D::EndTurning},
        {ROBOTS, &D::ShowRobots, &D::ChooseRobot},
        {STANCES, &D::ShowStances, &D::ChooseStance},
        {CARDS, &D::ShowCards, &D::ChooseCard, &D::LeaveCards},
        {STATISTICS, &D::ShowStatistics, &D::AwaitReader, &D::LeaveStatistics},
        {CLOSING, &D::Close, &D::AwaitOther},
        {OPENING, &D::Open, &D::AwaitOpen},
        {READY}};
    return kRows;
}

void QGM_BattleTeamDisplay::Show(int active, int statistics) {
    m_isPassive = !active;
    m_isStatistics = statistics;
    m_robot = 0;
    m_stance = QGM_STANCE_AGGRESSIVE;
    m_card = -1;
    // Reads m_isStatistics, so it has to come after that is set.
    ShowStreak();
    for (int i = 0; i < m_team->m_robotCount; ++i) {
        // The bonus belongs to one robot, the selected one of the attacking side. With robot 1
        // selected and a bonus of 2, the cards get 0, 2 and 0.
        const bool attacks = m_battle->m_attacker == m_side && m_team->m_selected == i;
        m_robots[i]->SetupPanel(m_team->m_robots[size_t(i)], attacks ? m_battle->m_consecutiveBonus : 0);
    }
    m_pages.Begin(LOADING);
}

void QGM_BattleTeamDisplay::Hide() {
    m_chargeSound->StopSample();
    m_readySet->AlphaFade(0, 0.75f, 0);
    m_hud->AlterToIdx(QGM_INFO_POSITION, QGM_Y, m_top + kOutside[m_side], kSlideSeconds);
    m_pages.Begin(HIDDEN);
}

int QGM_BattleTeamDisplay::Update() {
    if (!g_packageManager->FinishedLoading()) return 0;
    m_background->Update(2 * g_frame.m_frameTime);  // faster than it was made for
    // The page gets no frame time while its help is open, so its clock stands still and nothing
    // can be chosen.
    if (m_isHelpShown) return TurnHelpPages(), CheckHelp(), 0;
    EndChargeSound();
    // Cleared before the page runs, so that a choice is reported in a single frame.
    m_isChosen = false;
    m_pages.Update(g_frame.m_frameTime);
    return m_isChosen;
}

QGM_BattleTeamDisplay* QGM_BattleTeamDisplay::GetOther() const {
    return m_battle->m_teamDisplays[1 - m_side].get();
}

// ---- From page to page

void QGM_BattleTeamDisplay::AwaitLoading() {
    if (!g_loadingScreen->IsActive()) m_pages.Begin(SLIDEIN);
}

void QGM_BattleTeamDisplay::CloseShutter() {
    m_hud->SetVisible(1);
    // Placed outside first, because the slide starts from where the HUD is.
    m_hud->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, m_top + kOutside[m_side]);
    m_hud->AlterToIdx(QGM_INFO_POSITION, QGM_Y, m_top, kSlideSeconds);
    SetHelp(nullptr, m_isStatistics ? nullptr : "STR_TYPEHELP");
    m_background->SetState(QGM_BACKGROUND_CLOSE);
}

// The view changes behind it.
void QGM_BattleTeamDisplay::AwaitShutter() {
    if (m_pages.GetTime() < kSlideSeconds) return;
    m_battle->SetCamType(QGM_CAM_TEAMDISPLAY);
    if (!m_isStatistics) ShowCharge();
    // A lesson with one robot skips the first page, and m_robot keeps the 0 that Show gave it.
    TurnTo(m_isStatistics ? STATISTICS : m_battle->IsRestricted(QGM_TUTORIAL_ONEROBOT) ? STANCES : ROBOTS);
}

void QGM_BattleTeamDisplay::TurnTo(Page page) {
    // Set before the page changes, since LeaveCards looks at it while the old page is being left.
    m_nextPage = page;
    m_pages.Begin(TURNING);
}

void QGM_BattleTeamDisplay::TurnBackTo(Page page) {
    PlayPresetSfx(QGM_SFX_BACK);
    if (m_battle->m_teacher) m_battle->m_teacher->JumpToPreviousState();
    TurnTo(page);
}

void QGM_BattleTeamDisplay::BeginTurning() {
    CloseDoors();
    for (QGM_TextureOverlay* glyph : m_glyphs) SetAlpha(glyph, 0, 0.25f);
}

void QGM_BattleTeamDisplay::Turn() {
    // Without the check of m_isListIn the slide would start again in each frame of the remaining
    // turn.
    if (m_nextPage == CARDS && !m_isListIn && m_pages.GetTime() > kListAfter) SlideCardList(true);
    if (m_pages.GetTime() > kTurnSeconds) m_pages.Begin(m_nextPage);
}

void QGM_BattleTeamDisplay::EndTurning() {
    // The old contents stay visible until the doors have shut over them. This has to happen before
    // the next page shows its own set.
    for (QGM_OverlaySet* set : m_choiceSets) set->SetVisible(0);
}

void QGM_BattleTeamDisplay::Follow(float seconds, Page next) {
    // Also turns early when the other display is further on: if that one is on STANCES and this
    // one still on ROBOTS, it need not wait. TURNING comes before ROBOTS in the enum, so the
    // other's turning alone does not trigger it.
    if (m_pages.GetTime() > seconds || GetOther()->GetPage() > GetPage()) TurnTo(next);
}

int QGM_BattleTeamDisplay::DoorsOf(int page) const {
    switch (page) {
        case ROBOTS: return m_team->m_robotCount;
        case STANCES: return QGM_STANCE_COUNT;
        // The one door is for playing no card; the cards themselves are in the list that slides
        // in.
        case CARDS: return 1;
        default: return 0;
    }
}

void QGM_BattleTeamDisplay::OpenDoors() {
    // Goes by the current page, so it has to be called once that page has begun.
    for (int i = 0; i < DoorsOf(GetPage()); ++i) m_background->OpenDoor(i);
}
void QGM_BattleTeamDisplay::CloseDoors() {
    // Shuts all doors and not just those of the page: when BeginTurning calls this, the page is
    // already TURNING, for which DoorsOf gives 0.
    for (int i = 0; i < QGM_BattleDisplayBackgroundPanel::kDoors; ++i) m_background->CloseDoor(i);
}

// ---- Robots

void QGM_BattleTeamDisplay::ShowRobots() {
    m_battle->SetAllActorsVisible(0);  // nothing can be seen of them
    m_choiceSets[0]->SetVisible(1);
    OpenDoors();
    SetHelp(nullptr, "STR_TYPEHELP");
    if (m_isPassive) return;
    for (int i = 0; i < m_team->m_robotCount; ++i) {
        // The glyphs start one after the other, at 0.2, 0.25 and 0.3 s. That of a destroyed robot
        // stays dim, and ChooseRobot ignores its button.
        if (m_team->m_robots[size_t(i)].health > 0)
            Pulse(m_glyphs[i], 0.2f + 0.05f * float(i));
        else
            m_glyphs[i]->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0.25f);
    }
    if (m_battle->m_round == 0) m_battle->Teach(QGM_TUTORIAL_ROBOTS);
    if (m_battle->m_round == 1) m_battle->Teach(QGM_TUTORIAL_SECONDROUND);
}

void QGM_BattleTeamDisplay::ChooseRobot() {
    if (m_isPassive) return Follow(kRobotSeconds, STANCES);
    for (int i = 0; i < m_team->m_robotCount; ++i) {
        if (!IsPressed(kButtons[i], m_pad) || m_team->m_robots[size_t(i)].health <= 0) continue;
        m_robot = i;
        PlayPresetSfx(QGM_SFX_SELECT);
        return TurnTo(STANCES);
    }
    // Reached only if nothing was chosen, so the help cannot open on a page that is just being
    // left.
    CheckHelp();
}

// ---- Stances

void QGM_BattleTeamDisplay::ShowStances() {
    m_battle->SetAllActorsVisible(0);
    m_choiceSets[1]->SetVisible(1);
    OpenDoors();
    if (CanGoBack())
        SetHelp("STR_HELP_TEXT_SELBACK", "STR_TYPEHELP");
    else
        SetHelp(nullptr, nullptr);
    if (m_isPassive) return;
    for (QGM_TextureOverlay* glyph : m_glyphs) Pulse(glyph, 0);
    m_battle->Teach(QGM_TUTORIAL_STANCES);
}

bool QGM_BattleTeamDisplay::CanGoBack() const { return !m_battle->IsRestricted(QGM_TUTORIAL_ONEROBOT); }

void QGM_BattleTeamDisplay::ChooseStance() {
    // Without a card to play, the stance is the last choice. Then it is reported at once, and the
    // display turns to CLOSING.
    const Page next = CanPlayCard() ? CARDS : CLOSING;
    if (m_isPassive) return Follow(kStanceSeconds, next);
    for (int i = 0; i < QGM_STANCE_COUNT; ++i) {
        if (!IsPressed(kButtons[i], m_pad)) continue;
        m_stance = i;
        m_isChosen = next == CLOSING;
        PlaySfx("attackselect.wav");
        // The more aggressive the stance, the fuller the bar: in a team of three, stances 0, 1 and
        // 2 fill it to 1, 2/3 and 1/3.
        Charge(float(kTeamSize - i) / kTeamSize, 2);
        return TurnTo(next);
    }
    if (CanGoBack() && IsPressed(QGM_BUTTON_B, m_pad)) return TurnBackTo(ROBOTS);
    CheckHelp();
}

// ---- Cards

bool QGM_BattleTeamDisplay::IsPlayable(int slot) const {
    // A slot is also the place of a robot in the team. The count is checked first, so that a slot
    // beyond it is not looked up.
    return slot < m_team->m_cardSlots && !m_team->m_robots[size_t(slot)].cardUsed;
}
bool QGM_BattleTeamDisplay::CanPlayCard() const {
    return !m_battle->IsRestricted(QGM_TUTORIAL_NOCARDS) && (IsPlayable(0) || IsPlayable(1) || IsPlayable(2));
}

void QGM_BattleTeamDisplay::SlideCardList(bool in) {
    // Has to come before the pulses, as filling the list sets the alpha of its glyphs to 0.
    if (in) FillCardList();
    for (int i = 0; i < kTeamSize; ++i) {
        if (in && !m_isPassive && IsPlayable(i)) Pulse(m_cardSlots[i].glyph, 0);
    }
    m_isListIn = in;
    m_cardList->AlterToIdx(QGM_INFO_POSITION, QGM_X, in ? 0 : kAside, 0.25f, 0, 0, QGM_TASK_EASEIN);
    // Visible at once on the way in; on the way out it vanishes after 0.25 s, when the slide has
    // ended.
    m_cardList->AlphaFade(in, 0, in ? 0 : 0.25f);
    SetAlpha(m_noCardGlyph, in && !m_isPassive, 0.15f);
}

void QGM_BattleTeamDisplay::ShowCards() {
    m_choiceSets[2]->SetVisible(1);
    OpenDoors();
    SetHelp("STR_HELP_TEXT_SELBACK", "STR_TYPEHELP");
    if (!m_isPassive) m_battle->Teach(QGM_TUTORIAL_CARDS);
}

void QGM_BattleTeamDisplay::ChooseCard() {
    if (m_isPassive) return Follow(kCardSeconds, CLOSING);
    for (int i = 0; i < kTeamSize; ++i) {
        if (!IsPressed(kCardButtons[i], m_pad) || !IsPlayable(i)) continue;
        m_card = i;
        m_isChosen = true;
        PlaySfx("wildcardselect.wav");
        return ForceShutdown();
    }
    // Plays no card: m_card is still -1 from Show.
    if (IsPressed(QGM_BUTTON_A, m_pad)) {
        m_isChosen = true;
        PlayPresetSfx(QGM_SFX_SELECT);
        return ForceShutdown();
    }
    if (IsPressed(QGM_BUTTON_B, m_pad)) {
        // Empties the attack bar again, because the stance is about to be chosen anew.
        Charge(0, kChargeSeconds);
        return TurnBackTo(STANCES);
    }
    CheckHelp();
}

void QGM_BattleTeamDisplay::LeaveCards() {
    // The card bar comes back unless the player returns to the stances. If a choice closes the
    // page directly, m_nextPage is still CARDS, which counts as going on.
    if (m_nextPage != STANCES) m_battle->m_playerPanels[m_side]->Show(QGM_PANEL_CARDBAR);
    SlideCardList(false);
    PlaySfx("screenslide.wav");
}

// ---- Statistics

void QGM_BattleTeamDisplay::ShowStatistics() {
    FillStatistics();
    m_statsSet->AlphaFade(1, 0, 0);
    m_statsSet->AlterToIdx(QGM_INFO_POSITION, QGM_X, 0, kSlideSeconds);
    // The title exists for the first team only; the second has a null pointer here.
    if (m_statsTitle) m_statsTitle->AlphaFade(1, kSlideSeconds, 0);
}

void QGM_BattleTeamDisplay::LeaveStatistics() {
    m_statsSet->AlterToIdx(QGM_INFO_POSITION, QGM_X, 400, kSlideSeconds);
    if (m_statsTitle) m_statsTitle->AlphaFade(0, kSlideSeconds, 0);
}

// Either player closes both.
void QGM_BattleTeamDisplay::AwaitReader() {
    // A display without a pad has no reader and is closed by the other one.
    if (m_pad < 0 || !IsPressed(QGM_BUTTON_A, m_pad)) return;
    PlayPresetSfx(QGM_SFX_SELECT);
    m_isChosen = true;
    // Only if the other has got as far as its statistics. Its own m_isChosen stays as it is, so
    // the display whose button was pressed reports the choice.
    if (GetOther()->GetPage() == STATISTICS) GetOther()->ForceShutdown();
    ForceShutdown();
}

// ---- The end of a choice

void QGM_BattleTeamDisplay::Close() {
    CloseDoors();
    if (m_isListIn) SlideCardList(false);  // the page of cards was only about to open
    for (QGM_TextureOverlay* glyph : m_glyphs) SetAlpha(glyph, 0, 0.25f);
    // Vanish after 0.12 s, so that the doors hide it.
    for (QGM_OverlaySet* set : m_choiceSets) set->AlphaFade(0, 0, kDoorSeconds);
    if (!m_isStatistics) m_readySet->AlphaFade(1, 0.5f, 0.3f);
}

// Both have chosen, and had a moment to see it.
bool QGM_BattleTeamDisplay::IsReady() const {
    // Later pages count too. The first display to see both ready goes on to OPENING, and the other
    // must still find it ready afterwards.
    return GetPage() > CLOSING || (GetPage() == CLOSING && m_pages.GetTime() > kReadySeconds);
}

void QGM_BattleTeamDisplay::AwaitOther() {
    if (IsReady() && GetOther()->IsReady()) m_pages.Begin(OPENING);
}

void QGM_BattleTeamDisplay::Open() {
    m_readySet->AlphaFade(0, 0.3f, 0);
    m_battle->SetCamType(QGM_CAM_OVERVIEW);
    // The camera and the actors are put back while the shutter still covers them.
    m_battle->SetAllActorsVisible(1);
    m_background->SetState(QGM_BACKGROUND_RETRACTBARS);
    // Waits 0.9 s and slides for 0.2 s, so it is gone before the page ends after 1.3 s.
    m_hud->AlterToIdx(QGM_INFO_POSITION, QGM_Y, m_top + kOutside[m_side], kSlideSeconds, 0.9f);
}

void QGM_BattleTeamDisplay::AwaitOpen() {
    if (m_pages.GetTime() > kOpenSeconds) m_pages.Begin(READY);
}

// ---- Help

void QGM_BattleTeamDisplay::CheckHelp(int force) {
    const bool isHeld = force || IsHeld(QGM_BUTTON_R, m_pad);
    // Acts only when the state changes; otherwise the slides and the sound would start again in
    // each frame.
    if (isHeld == m_isHelpShown) return;
    m_isHelpShown = isHeld;

    // Gives 0 to 2 for ROBOTS, STANCES and CARDS. On another page the index would lie outside
    // m_helpSets, so the help may be opened on these three only.
    const int page = GetPage() - ROBOTS;
    QGM_OverlaySet* help = m_helpSets[page];
    help->AlterToIdx(QGM_INFO_POSITION, QGM_X, isHeld ? 0 : kAside, kSlideSeconds);
    help->AlphaFade(isHeld, 0, isHeld ? 0 : kSlideSeconds);
    m_hud->AlphaFade(!isHeld, 0.15f, 0);
    if (isHeld) {
        CloseDoors();
        m_typeHelp->InitTable(*m_team, *GetOther()->m_team);
        m_background->RetractBars();
    } else {
        OpenDoors();
        m_background->ExtendBars();
    }
    // The list makes room for the help and comes back when R is let go.
    if (GetPage() == CARDS) SlideCardList(!isHeld);
    PlaySfx("screenslide.wav");
}

void QGM_BattleTeamDisplay::TurnHelpPages() {
    if (GetPage() != CARDS) return;
    // Left adds the count less one, which is a step back without a negative remainder: from card 0
    // it leads to the last card, and right leads from the last to 0.
    const int step = IsPressed(QGM_BUTTON_LEFT, m_pad) ? QGM_CARD_COUNT - 1 : IsPressed(QGM_BUTTON_RIGHT, m_pad);
    m_helpCard = (m_helpCard + step) % QGM_CARD_COUNT;
    if (step) FillCardHelp();
}

// ---- Lessons

void QGM_BattleTeamDisplay::HighlightStance(int stance) {
    for (int i = 0; i < QGM_STANCE_COUNT; ++i) {
        const auto [picture, name] = m_stances[i];
        // A negative stance means all of them, which brings every picture and name back to full
        // strength.
        const bool isMeant = stance < 0 || stance == i;
        if (stance == i)
            Pulse(picture, 0.2f);
        else
            picture->AlterTo(QGM_INFO_COLOUR, isMeant ? 1 : 0.5f, isMeant ? 1 : 0.5f, isMeant ? 1 : 0.5f, 1, 0.25f);
        SetAlpha(name, isMeant ? 1 : 0.4f, 0.25f);
    }
}

void QGM_BattleTeamDisplay::HideChoice() {
    for (QGM_TextureOverlay* glyph : m_glyphs) SetAlpha(glyph, 0, 0.2f);
    SetHelp(nullptr, nullptr);
}

void QGM_BattleTeamDisplay::OfferChoice() {
    for (int i = 0; i < DoorsOf(GetPage()); ++i) Pulse(m_glyphs[i], 0.2f + 0.05f * float(i));
    SetHelp(nullptr, "STR_TYPEHELP");
}

void QGM_BattleTeamDisplay::FlashBonus(int on) {
    for (int i = 0; i < m_team->m_robotCount; ++i) m_robots[i]->SetPurpleBarFlasher(on);
}
void QGM_BattleTeamDisplay::FlashTypes(int on) {
    for (int i = 0; i < m_team->m_robotCount; ++i) m_robots[i]->SetTypeFlasher(on);
}

// ---- The player panel's bars

void QGM_BattleTeamDisplay::EndChargeSound() {
    // The charging sound is a loop, so it has to be stopped from here, in the first frame in which
    // the attack bar no longer moves.
    if (!m_battle->m_playerPanels[m_side]->m_attackFill->IsActive(QGM_INFO_SCALE)) m_chargeSound->StopSample();
}

void QGM_BattleTeamDisplay::Charge(float attack, float seconds) {
    m_battle->m_playerPanels[m_side]->m_attackFill->AlterToIdx(QGM_INFO_SCALE, QGM_X, attack, seconds);
    m_chargeSound->PlaySfx(1, 1, 0, 0, nullptr, 40);
}

void QGM_BattleTeamDisplay::ShowCharge() {
    // The meter may exceed a full bar: 1.3 is shown as 1.
    const float meter = std::min(m_team->m_cardMeter, 1.0f);
    QGM_BattleDisplayPlayerPanel& panel = *m_battle->m_playerPanels[m_side];
    panel.m_cardFill->AlterToIdx(QGM_INFO_SCALE, QGM_X, meter, kChargeSeconds);
    // Besides emptying the bar, this movement times the sound below, as EndChargeSound watches the
    // attack bar and not that of the cards.
    panel.m_attackFill->AlterToIdx(QGM_INFO_SCALE, QGM_X, 0, kChargeSeconds);
    if (meter <= 0) return;
    m_chargeSound->PlaySfx(1, 1, 0, 0, nullptr, 40);
    // The sparks appear at the height of the team's own bar, 163 for the first and -113 for the
    // second.
    const float position[4] = {-208, 163 + (m_side == 0 ? 0 : -276.0f), 220, 1};
    // A quaternion for a quarter turn: the sine and cosine of half the angle, 45 degrees, are both
    // about 0.707.
    constexpr float kHalf = std::numbers::sqrt2_v<float> / 2, kLying[4] = {-kHalf, 0, 0, kHalf};
    QGM_FxInstance* sparks = m_battle->m_fxManager->StartEffect(
        m_side == 0 ? "BattleRechargeBlue" : "BattleRechargeRed",
        std::make_unique<QGM_VectorTransformInfo>(position, kLying), kChargeSeconds, 0);
    if (sparks) sparks->m_flags |= QGM_FX_KINDSWITCH | QGM_FX_OVEROVERLAYS;
}
