/*
 * Builds the pause menu and turns its items into results for the paused state. The constructor
 * makes five overlay sets, of which three become pages with items; the other two hold the
 * controller message and the boxes behind the texts. Each frame Update looks at the pad and the B
 * button, then lets the base class handle the rest. OnItemSelect changes the page, opens another
 * screen or closes the menu with a result, on which QGM_GameState resumes, restarts or leaves.
 */
#include "states/pauseMenu.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "bInput/pad.h"
#include "core/controller.h"
#include "overlays/loadingScreen.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "states/gameStateStack.h"
#include "states/screens.h"

namespace {

constexpr float kTitleScale = 1.2f;
constexpr float kTitleY = 150;
constexpr float kItemStep = 30;
constexpr float kDisabledAlpha = 0.35f;

// Indexed by QGM_EPauseItem, so both must keep the same order; the assertion below notices only a
// different count. The entry without a key is QGM_PAUSE_RESTART, which AddItem must not be given.
constexpr const char* kItemKeys[] = {"STR_EXIT",    "STR_RESUME",     nullptr,        "STR_YES",
                                     "STR_NO",      "STR_YES",        "STR_NO",       "STR_PAUSELOADSAVE",
                                     "STR_OPTIONS", "STR_QUITBATTLE", "STR_PAD_HELP", "STR_ROBOTCARD_HELP"};
static_assert(std::size(kItemKeys) == QGM_PAUSE_ITEMCOUNT);

// The main page's items from the top, below "resume" and above "exit".
struct MainPage {
    int kind;  // of the state
    float top;
    int items[3];
    int count;
};
// Kept out of the table, where a search by kind would find just the first of two battle rows.
constexpr MainPage kOwnBattle = {
    QGM_STATE_BATTLE, 40, {QGM_PAUSE_CARDHELP, QGM_PAUSE_OPTIONS, QGM_PAUSE_QUITBATTLE}, 3};
constexpr MainPage kMainPages[] = {
    {QGM_STATE_BATTLE, 30, {QGM_PAUSE_CARDHELP, QGM_PAUSE_OPTIONS}, 2},
    {QGM_STATE_TEAMSELECT, 30, {QGM_PAUSE_CARDHELP, QGM_PAUSE_OPTIONS}, 2},
    {QGM_STATE_EXPLORE, 40, {QGM_PAUSE_SAVE, QGM_PAUSE_OPTIONS, QGM_PAUSE_PADHELP}, 3},
    {QGM_STATE_MINIGAME, 10, {QGM_PAUSE_OPTIONS}, 1},
    {QGM_STATE_CHALLENGE, 10, {QGM_PAUSE_OPTIONS}, 1},
    {QGM_STATE_TOURNAMENT, 10, {QGM_PAUSE_SAVE, QGM_PAUSE_OPTIONS}, 2},
};
constexpr MainPage kOtherPage = {QGM_STATE_PLAIN, 40, {QGM_PAUSE_SAVE, QGM_PAUSE_OPTIONS}, 2};

// Quitting the battle alone is offered in a battle or its team selection, if the caller allows it
// and the garage of g_gameData is the current one. A kind without a row gets kOtherPage.
const MainPage& FindMainPage(int kind, int withoutQuit) {
    const bool battle = kind == QGM_STATE_BATTLE || kind == QGM_STATE_TEAMSELECT;
    if (battle && !withoutQuit && g_gameData.m_garage.IsCurrent()) return kOwnBattle;
    const auto page = std::ranges::find(kMainPages, kind, &MainPage::kind);
    return page == std::end(kMainPages) ? kOtherPage : *page;
}

void AddTitle(QGM_OverlaySet* set, const char* key) {
    constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK | QGM_TEXT_UPPER;
    AddText(set, {0, kTitleY, kLook, kUntinted, kTitleScale, kTitleScale}, key);
}

void AddHelp(QGM_OverlaySet* set) { AddHelpLine(set, 90, -120, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK); }

// Whoever leaves a tournament's match has lost it.
bool IsMatch() {
    const std::span below(g_gameStateStack->m_states, size_t(g_gameStateStack->GetHead() - 1));
    return std::ranges::count(below, int(QGM_STATE_TOURNAMENT), &QGM_GameState::m_kind) > 0;
}

// So that the press that opens a screen doesn't reach it, and no other button pressed with it closes the menu
// below.
void ClearInputMaps() {
    for (QGM_Controller& controller : g_controller) controller.ClearInputMap();
}

}  // namespace

// ---- Building

QGM_PauseMenu::QGM_PauseMenu(QGM_OverlayManager* manager, int controller, int withoutQuit)
    : QGM_OverlayMenu(manager, controller),
      m_pauseSet(MakeSet("Pause Set")),
      m_confirmSet(MakeSet("Confirm Set")),
      m_restartSet(MakeSet("Restart Set")),
      m_messageSet(MakeSet("Controller Message")),
      m_boxSet(MakeSet("Paused Box")) {
    m_boxSet->SetScreenFxTerminator(1);
    // Without texts the page pointers and m_message stay NULL, which OnOpen, Update and
    // ShowControllerMessage allow for. The sets exist by now, so showing and hiding them still
    // works.
    if (!g_strings || !g_strings->m_loaded) return;
    MakeControllerMessage();
    MakeQuestions();
    MakeMainPage(withoutQuit);
    MakeBoxes();
}

QGM_OverlaySet* QGM_PauseMenu::MakeSet(const char* name) {
    QGM_OverlaySet* set = AddSet(*m_overlayManager, name);
    set->SetVisible(0);
    return set;
}

void QGM_PauseMenu::MakeControllerMessage() {
    AddTitle(m_messageSet, "STR_PAUSE");
    m_message = AddTextBox(m_messageSet, {0, -20, 300, 200, QGM_TEXT_INK, kUntinted, 0, 3});
}

QGM_OverlayMenuSet* QGM_PauseMenu::MakePage(QGM_OverlaySet* set) {
    auto* page = new QGM_OverlayMenuSet(set);
    AddMenuSet(page);
    return page;
}

// The id serves twice: it picks the text here and tells OnItemSelect what was chosen.
void QGM_PauseMenu::AddItem(QGM_OverlayMenuSet* page, int id, float y) {
    page->AddMenuItem(new QGM_OverlayMenuItem(id, AddText(page->m_set, {0, y, 0, kMenuRed}, kItemKeys[id])));
}

void QGM_PauseMenu::MakeQuestions() {
    m_restartPage = MakePage(m_restartSet);
    AddTitle(m_restartSet, "STR_PAUSE");
    AddText(m_restartSet, {0, 45, QGM_TEXT_INK}, "STR_CONFIRM_RESTART");
    // Items are added from the bottom up, as on the main page: "no" comes last and lies above
    // "yes".
    AddItem(m_restartPage, QGM_PAUSE_RESTARTYES, -40);
    AddItem(m_restartPage, QGM_PAUSE_RESTARTNO, -10);
    AddHelp(m_restartSet);

    m_confirmPage = MakePage(m_confirmSet);
    AddTitle(m_confirmSet, "STR_PAUSE");
    // Decided once, while the menu is built, so the tournament must already be on the stack by
    // then.
    AddText(m_confirmSet, {0, 45, QGM_TEXT_INK}, IsMatch() ? "STR_CONFIRMFORFEIT" : "STR_CONFIRMEXT");
    AddItem(m_confirmPage, QGM_PAUSE_EXITYES, -50);
    AddItem(m_confirmPage, QGM_PAUSE_EXITNO, -20);
    AddHelp(m_confirmSet);
}

void QGM_PauseMenu::MakeMainPage(int withoutQuit) {
    m_mainPage = MakePage(m_pauseSet);
    AddTitle(m_pauseSet, "STR_PAUSE");
    AddHelp(m_pauseSet);

    // The menu is built for the head, whose m_kind must be set before; otherwise it gets the page
    // of a plain state.
    const MainPage& page = FindMainPage(g_gameStateStack->m_head->m_kind, withoutQuit);
    // Rows are 30 apart, downwards from the top. With top 40 and three items, "resume" is at 40,
    // the items at 10, -20 and -50, and "exit", in row 4, at -80.
    const auto addItem = [&](int id, int row) { AddItem(m_mainPage, id, page.top - kItemStep * float(row)); };
    addItem(QGM_PAUSE_EXIT, page.count + 1);
    for (int i = page.count; i > 0; --i) addItem(page.items[i - 1], i);
    addItem(QGM_PAUSE_RESUME, 0);
}

void QGM_PauseMenu::MakeBoxes() {
    const auto addBox = [this](float y, float width, float height) { AddBox(m_boxSet, {0, y, width, height}); };
    addBox(-30, 300, 200);
    addBox(kTitleY, 150, 40);
}

// ---- Opening and closing

void QGM_PauseMenu::SetupBindings() {
    m_bindings[QGM_MENU_NEXTITEM] = QGM_BUTTON_DOWN;
    m_bindings[QGM_MENU_PREVIOUSITEM] = QGM_BUTTON_UP;
    m_bindings[QGM_MENU_SELECT] = QGM_BUTTON_A;
    // Start goes back through the base class. B has no binding because Update handles it,
    // differently on the confirm page.
    m_bindings[QGM_MENU_BACK] = QGM_BUTTON_START;
}

void QGM_PauseMenu::Show() {
    m_boxSet->AlphaFade(1, 0, 0);
    // The order matters: each set goes in front of those before it, so the boxes, which come
    // first, end up behind the texts.
    for (QGM_OverlaySet* set : {m_boxSet, m_messageSet, m_restartSet, m_confirmSet, m_pauseSet}) {
        m_overlayManager->ForceSetToFront(set);
    }
}

// A tournament can be saved once it has begun.
void QGM_PauseMenu::OnOpen() {
    // Worked out at each opening, since m_settingUp can change while the menu exists. g_tournament
    // is read only if a tournament is the head.
    const bool canSave = g_gameStateStack->m_head->m_kind != QGM_STATE_TOURNAMENT || !g_tournament->m_settingUp;
    if (m_mainPage) {
        for (const auto& item : m_mainPage->m_items) item->m_enabled = canSave || item->m_id != QGM_PAUSE_SAVE;
    }
    SetCurrentSet(m_mainPage);
}

void QGM_PauseMenu::OnClose(int) {
    Hide(1);
    m_boxSet->SetVisible(0);
}

// ---- Items

void QGM_PauseMenu::OnItemFocus(QGM_OverlayMenuItem* item) {
    // The sound needs a press of up or down, so that focus set by the code, as when a page opens,
    // stays silent.
    if (IsPressed(QGM_BUTTON_UP) || IsPressed(QGM_BUTTON_DOWN)) PlayPresetSfx(QGM_SFX_MOVE);
    FocusText(static_cast<QGM_StringOverlay*>(item->m_overlay));
}

void QGM_PauseMenu::OnItemDefocus(QGM_OverlayMenuItem* item) { DefocusText(item->m_overlay, 0.25f); }

void QGM_PauseMenu::SetNormalItem(QGM_OverlayMenuItem* item) {
    const auto [r, g, b, a] = kMenuRed;
    // A disabled item keeps its place and colour but is drawn with an alpha of 0.35.
    item->m_overlay->SetInfo(QGM_INFO_COLOUR, r, g, b, item->m_enabled ? a : kDisabledAlpha);
    item->m_overlay->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
}

// Screens that it opens lie over the paused state, which finds the first item in focus again.
void QGM_PauseMenu::OnItemSelect(QGM_OverlayMenuItem* item) {
    PlayPresetSfx(QGM_SFX_SELECT);
    // Done before the switch, while m_currentSet is still the page of the chosen item.
    SetCurrentItem(m_currentSet->GetFirstItem());
    const QGM_GameState* head = g_gameStateStack->m_head;
    switch (item->m_id) {
        case QGM_PAUSE_EXIT:
        case QGM_PAUSE_QUITBATTLE:
            // Both items lead to the same question, and Leave reads this to tell them apart. It is
            // written on each choice, so a "quit battle" answered with "no" doesn't affect a later
            // "exit".
            m_quitsBattle = item->m_id == QGM_PAUSE_QUITBATTLE;
            SetCurrentSet(m_confirmPage);
            break;
        case QGM_PAUSE_RESUME: Deactivate(QGM_MENURESULT_RESUME); break;
        case QGM_PAUSE_RESTART: SetCurrentSet(m_restartPage); break;
        case QGM_PAUSE_EXITYES: Leave(); break;
        case QGM_PAUSE_EXITNO:
        case QGM_PAUSE_RESTARTNO: SetCurrentSet(m_mainPage); break;
        case QGM_PAUSE_RESTARTYES: Deactivate(QGM_MENURESULT_RESTART); break;
        case QGM_PAUSE_SAVE:
            ClearInputMaps();
            if (head->m_kind == QGM_STATE_TOURNAMENT)
                OpenLoadSave(QGM_SAVE_TOURNAMENT, "Tournament Save");
            else
                OpenLoadSave(QGM_SAVE_STORY, "Explore Save");
            break;
        case QGM_PAUSE_OPTIONS:
            ClearInputMaps();
            OpenOptions();
            break;
        case QGM_PAUSE_PADHELP:
            ClearInputMaps();
            OpenPadHelp(head->m_padHelp.get());
            break;
        case QGM_PAUSE_CARDHELP:
            ClearInputMaps();
            OpenRobotCardHelp();
            break;
    }
}

// Leaving a story game ends its states and leads to the front end's main page.
void QGM_PauseMenu::Leave() {
    // This result alone makes the paused state shut down, which is enough for quitting a battle.
    Deactivate(QGM_MENURESULT_LEAVE);
    if (m_quitsBattle) return;
    bool leavesStory = false;
    const std::span states(g_gameStateStack->m_states, size_t(g_gameStateStack->GetHead()));
    // The requests only set flags, so the stack doesn't change during the loop. With a front end,
    // an exploring state and a battle on it, the battle ends by the result above, the exploring
    // state by this loop, and the front end is sent to its main page.
    for (QGM_GameState* state : states) {
        if (state->m_kind != QGM_STATE_EXPLORE && state->m_kind != QGM_STATE_LOADSAVE) continue;
        state->RequestShutdown();
        leavesStory = true;
    }
    if (!leavesStory) return;
    for (QGM_GameState* state : states) {
        if (state->m_kind == QGM_STATE_FRONTEND) ShowFrontEndMainPage(state);
    }
}

// ---- Every frame

int QGM_PauseMenu::Update() {
    const bool connected = g_controller[0].IsConnected();
    // Acts only on a change. m_padConnected starts as true, so a menu opened because the pad was
    // lost shows the message in its first update.
    if (connected != m_padConnected) ShowControllerMessage(!connected);
    m_padConnected = connected;

    if (connected && IsPressed(QGM_BUTTON_B)) {
        PlayPresetSfx(QGM_SFX_BACK);
        // On the confirm page B returns to the main page; elsewhere it closes the menu. The test
        // for NULL matters without texts: the current set and the confirm page could then both be
        // NULL and pass for equal, and B would not close the menu.
        if (!m_currentSet || m_currentSet != m_confirmPage) {
            Deactivate(QGM_MENURESULT_BACK);
            return QGM_MENURESULT_BACK;
        }
        SetCurrentSet(m_mainPage);
    }
    return QGM_OverlayMenu::Update();
}

// The message takes the place of the pages, inside the same boxes.
void QGM_PauseMenu::ShowControllerMessage(int on) {
    for (QGM_OverlaySet* set : {m_pauseSet, m_confirmSet, m_restartSet}) {
        // The pages turn transparent instead of invisible, so the current one needn't be
        // remembered and reappears when the pad is back.
        set->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, on ? 0 : 1);
    }
    m_messageSet->SetVisible(on);
    // m_message exists only if the texts were loaded, so this test also guards the use of
    // g_strings.
    if (m_message)
        m_message->SetString(g_strings->String(biIsKeyboard(1) ? "STR_KEYBOARDMOVED" : "STR_CONTROLLEROUT"));
}
