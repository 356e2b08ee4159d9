#include "debug/gui.h"

#include "bGui/gui.h"
#include "core/controller.h"
#include "debug/debugDisplay.h"
#include "progress/cheats.h"
#include "resources/packageManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kIgnoredAfterwards = 0.5f;  // seconds; the press that chose an item isn't the game's

void SetFlag(_TBGuiMenuItem* item, uint32_t flag, bool on) {
    if (item) bgSetMenuItem(item, nullptr, 0, nullptr, on ? flag : 0, flag);
}

}  // namespace

void _QGM_GuiItem::SetTicked(int on) const { SetFlag(item, BGUI_ITEM_TICKED, on); }
void _QGM_GuiItem::SetEnabled(int on) const { SetFlag(item, BGUI_ITEM_DISABLED, !on); }

void QGM_Gui::Init() {
    m_initialised = true;
    bgInitGui();
    m_mainMenu = bgCreateMenu(0);
    bgSetMainMenu(m_mainMenu);
}

void QGM_Gui::Shutdown() {
    if (!m_initialised) return;
    m_initialised = false;
    bgExitGui();
    g_controller[0].IgnoreButton(QGM_BUTTON_A, kIgnoredAfterwards);
    bgDeleteElement(m_mainMenu);
    bgShutdownGui();
    m_mainMenu = nullptr;
}

void QGM_Gui::Update() {
    if (m_resetRequested) {
        m_resetRequested = false;
        Shutdown();
        if (QGM_GameState* head = g_gameStateStack->m_head) {
            Init();
            head->CreateGUI();
            g_debug.CreateGUI();
            g_cheat.CreateGUI();
            g_packageManager->CreateGUI();
        }
    }
    if (m_initialised) bgPoll();
}
