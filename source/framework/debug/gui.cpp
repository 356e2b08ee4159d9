/*
 * Builds the debug menus from what the game describes and passes the choices made in them back.
 * Update drives everything: it rebuilds on request, opens the menus and polls the engine. Build
 * throws the old menus away and lets the head of the state stack and three managers describe
 * theirs anew; a choice then comes in through GuiCallback and goes on to Choose. Both halves meet
 * in m_items, where an item's number in the engine's menus is its index plus 1, so the list only
 * grows until Shutdown empties it.
 */
#include "debug/gui.h"

#include <algorithm>
#include <cstdio>

#include "bGui/gui.h"
#include "core/controller.h"
#include "debug/debugDisplay.h"
#include "progress/cheats.h"
#include "resources/packageManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kIgnoredAfterwards = 0.5f;  // seconds; the press that chose an item isn't the game's
constexpr float kHeldDown = 0.5f;           // of the C-stick
constexpr int kItemsBeforeMore = 26;

// The last argument names the bits to change and the one before it their new values, so ticking an
// item leaves its disabled flag alone.
void SetFlag(_TBGuiMenuItem* item, uint32_t flag, bool on) {
    if (item) bgSetMenuItem(item, nullptr, 0, nullptr, on ? flag : 0, flag);
}

}  // namespace

void _QGM_GuiItem::SetTicked(int on) const { SetFlag(item, BGUI_ITEM_TICKED, on); }
void _QGM_GuiItem::SetEnabled(int on) const { SetFlag(item, BGUI_ITEM_DISABLED, !on); }

// ---- Building and showing

void QGM_Gui::SwitchOn() {
    m_switchedOn = true;
    // AddMenu drops everything while the menus are off, so what was described before has to be
    // described again.
    RequestReset();
}

void QGM_Gui::Init() {
    m_initialised = true;
    bgInitGui();
    m_mainMenu = bgCreateMenu(0);
    bgSetMainMenu(m_mainMenu);
}

// Callbacks go along with the menus, so they have to be registered again in each CreateGUI. A
// _QGM_GuiItem kept from before belongs to the old menus. The destructor comes here too, hence the
// check for a display that was never set up.
void QGM_Gui::Shutdown() {
    if (!m_initialised) return;
    m_initialised = false;
    bgExitGui();
    g_controller[0].IgnoreButton(QGM_BUTTON_A, kIgnoredAfterwards);
    bgDeleteElement(m_mainMenu);
    bgShutdownGui();
    m_mainMenu = nullptr;
    m_callbacks.clear();
    m_menus.clear();
    m_items.clear();
}

void QGM_Gui::Build() {
    // Cleared first: a reset that is requested during a CreateGUI below then stays pending for the
    // next Update.
    m_resetRequested = false;
    Shutdown();
    QGM_GameState* head = g_gameStateStack->m_head;
    if (!head) return;
    Init();
    head->CreateGUI();
    g_debug.CreateGUI();
    g_cheat.CreateGUI();
    g_packageManager->CreateGUI();
}

void QGM_Gui::Open() {
    Build();  // ticks and values as they are now
    g_controller[0].ClearInputMap();
    bgEnterGui(GuiCallback);
}

void QGM_Gui::Update() {
    // Read before Build, which closes the menus through Shutdown.
    const bool isOpen = bgIsEntered();
    if (m_resetRequested) Build();
    if (m_switchedOn && !isOpen && g_controller[0].m_sticks[1].y > kHeldDown && IsPressed(QGM_BUTTON_START)) Open();
    // Renewed in each update while the menus are open, so the Start that closes them is still kept
    // from the game for half a second.
    if (isOpen) g_controller[0].IgnoreButton(QGM_BUTTON_START, kIgnoredAfterwards);
    if (m_initialised) bgPoll();
}

// ---- Choosing

int QGM_Gui::GuiCallback(_TBGuiEventInfo* event) {
    // Menu titles, "More..." and separators have the number 0 and lead to no item.
    return event->id ? g_gui->Choose(g_gui->m_items[size_t(event->id) - 1]) : 0;
}

// Takes a copy of the item. The value changes first, then the ticks, then the callback runs and so
// sees the new state. An unknown callback name, such as the empty one of a switch without a
// callback, ends it quietly.
int QGM_Gui::Choose(Item chosen) {
    if (chosen.change) chosen.change();
    if (chosen.group) {
        // The callback counts as well as the group: group 1 of one callback doesn't touch group 1
        // of another.
        for (const Item& other : m_items)
            if (other.group == chosen.group && other.callback == chosen.callback)
                other.item.SetTicked(other.item.item == chosen.item.item);
    }
    const auto callback = std::ranges::find(m_callbacks, chosen.callback, &Callback::name);
    if (callback == m_callbacks.end()) return 0;
    const int closes = callback->function(chosen.item, callback->context);
    // An item with a value keeps the menus open whatever its callback returns.
    return chosen.change ? 0 : closes;
}

// ---- Describing

void QGM_Gui::RegisterCallback(const char* name, QGM_GuiCallback function, void* context) {
    m_callbacks.push_back({name, function, context});
}

// Compares the text, not the pointer, and the first of two menus with the same name wins. The name
// must not be NULL. What comes back has room for another item, unless no further menu could be
// created.
_TBGuiElement* QGM_Gui::FindMenu(const char* name) {
    const auto menu = std::ranges::find(m_menus, name, &Menu::name);
    if (menu == m_menus.end()) return nullptr;
    CheckForMore(*menu);
    return menu->element;
}

// Moves on to a submenu once 26 items are in. With 60 items that makes 26 and "More...", again 26
// and "More...", then 8. As menu.element is replaced, later lookups by name go straight to the
// last part.
void QGM_Gui::CheckForMore(Menu& menu) {
    if (bgCountMenuItems(menu.element) < kItemsBeforeMore) return;
    _TBGuiElement* more = bgCreateMenu(BGUI_POPUP);
    if (!more) return;
    bgAddMenuItem(menu.element, "More...", 0, more, 0);
    menu.element = more;
}

void QGM_Gui::AddMenu(const char* name, const char* parent) {
    if (!m_switchedOn) return;  // no menu, no items
    _TBGuiElement* above = parent ? FindMenu(parent) : m_mainMenu;
    _TBGuiElement* menu = above ? bgCreateMenu(BGUI_POPUP) : nullptr;
    if (!menu) return;
    bgAddMenuItem(above, name, 0, menu, 0);
    m_menus.push_back({name, menu});
}

void QGM_Gui::AddSeparator(const char* menu) { bgAddMenuItem(FindMenu(menu), "", 0, nullptr, BGUI_ITEM_SEPARATOR); }

_QGM_GuiItem QGM_Gui::Add(_TBGuiElement* menu, const char* label, uint32_t flags, Item item) {
    // The number is taken before the item is stored. If the engine refuses the item nothing is
    // stored, and the next one gets the same number, so numbers and indices stay in step.
    item.item.item = bgAddMenuItem(menu, label, int(m_items.size()) + 1, nullptr, flags);
    if (!item.item.item) return {};
    m_items.push_back(std::move(item));
    return m_items.back().item;
}

_QGM_GuiItem QGM_Gui::AddItem(const char* label, int id, const char* callback, const char* menu, int ticked,
                              int enabled, int group) {
    const uint32_t flags = (ticked ? BGUI_ITEM_TICKED : 0) | (enabled ? 0 : BGUI_ITEM_DISABLED);
    return Add(FindMenu(menu), label, flags, {{.id = id}, callback, group, nullptr});
}

// The value's address is kept until the menus are rebuilt, so it has to live that long. An int
// ends up as 0 or 1: 5 becomes 0, then 1.
template <class T>
void QGM_Gui::AddSwitch(const char* label, int id, const char* callback, const char* menu, T* value) {
    const _QGM_GuiItem item = AddItem(label, id, callback ? callback : "", menu, *value);
    if (!item.item) return;
    m_items.back().change = [item, value] {
        *value = !*value;
        item.SetTicked(*value);
    };
}

void QGM_Gui::AddBooleanRefItem(const char* label, int id, const char* callback, const char* menu, bool* value) {
    AddSwitch(label, id, callback, menu, value);
}
void QGM_Gui::AddBooleanRefItem(const char* label, int id, const char* callback, const char* menu, int* value) {
    AddSwitch(label, id, callback, menu, value);
}

// Makes a submenu with "more" and "less" whose title shows the value. The title isn't in m_items,
// so FindItem doesn't find it by the label.
template <class T>
void QGM_Gui::AddNumber(const char* label, int id, const char* callback, const char* menu, T* value, T step) {
    _TBGuiElement* owner = FindMenu(menu);
    _TBGuiElement* steps = owner ? bgCreateMenu(BGUI_POPUP) : nullptr;
    if (!steps) return;
    _TBGuiMenuItem* row = bgAddMenuItem(owner, label, 0, steps, 0);
    // Holds its own copy of the label, because it runs again long after this call. Text that is
    // too long for the engine's name field is cut off.
    const auto show = [row, value, name = std::string(label)] {
        char text[sizeof row->name];
        std::snprintf(text, sizeof text, "%s  %g", name.c_str(), double(*value));
        bgSetMenuItem(row, text, 0, nullptr, 0, 0);
    };
    show();
    for (const auto& [name, change] : {std::pair{"more", step}, {"less", T(-step)}}) {
        const auto take = [=] {
            *value += change;
            show();
        };
        Add(steps, name, 0, {{.id = id}, callback ? callback : "", 0, take});
    }
}

void QGM_Gui::AddIntRefItem(const char* label, int id, const char* callback, const char* menu, int* value,
                            int step) {
    AddNumber(label, id, callback, menu, value, step);
}
void QGM_Gui::AddFloatRefItem(const char* label, int id, const char* callback, const char* menu, float* value,
                              float step) {
    AddNumber(label, id, callback, menu, value, step);
}

_QGM_GuiItem QGM_Gui::FindItem(const char* label) const {
    // Add stores no item without an engine item, so the pointer can be followed here.
    const auto found = std::ranges::find_if(
        m_items, [&](const Item& item) { return std::string_view(item.item.item->name) == label; });
    return found == m_items.end() ? _QGM_GuiItem{} : found->item;
}
