/*
 * Drives a menu from a controller's buttons. Activate fills the bindings and opens the menu, and
 * Update then handles one frame: UpdateFocus moves between items and pages until a modifiable item
 * is selected, and UpdateModifying changes that item's value until select is pressed again. How
 * items look and what a choice does is left to the virtual hooks. Deactivate stores the result,
 * which Update returns if the menu was closed during that call.
 */
#include "overlays/overlayMenu.h"

#include <algorithm>

#include "bKernel/text.h"
#include "core/controller.h"
#include "overlays/overlaySet.h"
#include "overlays/textOverlay.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

// ---- Items

QGM_IntegerStringMenuItem::QGM_IntegerStringMenuItem(int min, int max, int value, int id, QGM_StringOverlay* text,
                                                     QGM_Overlay* second)
    : QGM_IntegerMenuItem(min, max, value, id, text, second), m_text(text) {}

void QGM_IntegerStringMenuItem::ResetOverlay() {
    // Room enough for the longest int, 11 characters with its sign, and the terminator.
    char16_t text[16];
    bkStringSprintf16(text, std::size(text), "%d", GetValue());
    m_text->SetString(text);
}

void QGM_IntegerStringEnumMenuItem::ResetOverlay() {
    m_text->SetString(g_strings->String(m_stringBase + GetValue()));
}

// ---- Pages

static void ShowSet(QGM_OverlaySet* set, int on) {
    set->SetActive(on);
    set->SetVisible(on);
}

// The place of the object that lies so many steps further, going round.
template <class Owners, class T>
static size_t PlaceFrom(const Owners& owners, const T* object, int steps) {
    const auto place = std::ranges::find(owners, object, [](const auto& owner) { return owner.get(); });
    const int count = int(owners.size());
    // Adding count keeps the remainder from going negative: one step back from place 0 of 4 gives
    // (0 - 1 + 4) % 4 = 3. The list must not be empty, and steps must not go below -count.
    return size_t((int(place - owners.begin()) + steps + count) % count);
}

QGM_OverlayMenuSet::QGM_OverlayMenuSet(QGM_OverlaySet* set) : m_set(set) { ShowSet(set, 0); }

void QGM_OverlayMenuSet::AddMenuItem(QGM_OverlayMenuItem* item) {
    m_items.emplace(m_items.begin(), item);
    item->ResetOverlay();
}

QGM_OverlayMenuItem* QGM_OverlayMenuSet::GetFirstItem() const {
    const auto item = std::ranges::find_if(m_items, [](const auto& item) { return item->m_enabled; });
    return item == m_items.end() ? nullptr : item->get();
}

QGM_OverlayMenuItem* QGM_OverlayMenuSet::Neighbour(const QGM_OverlayMenuItem* item, int step) const {
    const int count = int(m_items.size());
    // Stops before a full round, so the item itself is never returned. From the first of three
    // with the second disabled, a step of 1 tries place 1, then returns place 2.
    for (int i = 1; i < count; ++i) {
        QGM_OverlayMenuItem* other = m_items[PlaceFrom(m_items, item, i * step)].get();
        if (other->m_enabled) return other;
    }
    return nullptr;
}

// ---- Menus

QGM_OverlayMenu::QGM_OverlayMenu(QGM_OverlayManager* manager, int controller)
    : m_overlayManager(manager), m_controller(controller) {
    m_bindings.fill(-1);
}

QGM_OverlayMenu::~QGM_OverlayMenu() = default;

void QGM_OverlayMenu::AddMenuSet(QGM_OverlayMenuSet* set) { m_sets.emplace(m_sets.begin(), set); }

QGM_OverlayMenuSet* QGM_OverlayMenu::Neighbour(const QGM_OverlayMenuSet* set, int step) const {
    return m_sets[PlaceFrom(m_sets, set, step)].get();
}

void QGM_OverlayMenu::Hide(int deactivate) {
    for (const auto& set : m_sets) {
        set->m_set->SetVisible(0);
        if (deactivate) set->m_set->SetActive(0);
    }
}

void QGM_OverlayMenu::Show() {
    for (const auto& set : m_sets) set->m_set->SetVisible(1);
}

void QGM_OverlayMenu::Activate() {
    if (m_active) return;
    for (const auto& set : m_sets) set->m_set->SetActive(1);
    Show();
    SetupBindings();
    // OnOpen finds the bindings ready but m_active still 0, so a Deactivate called from it does
    // nothing.
    OnOpen();
    m_modifying = 0;
    m_active = 1;
    m_result = 0;
}

void QGM_OverlayMenu::Deactivate(int result) {
    if (!m_active) return;
    m_result = result;
    // m_active is still 1 here, so OnClose must not call Deactivate, which would call it again
    // without end.
    OnClose(result);
    m_active = 0;
    g_controller[0].ClearInputMap();  // the game doesn't see the press that closed it
}

void QGM_OverlayMenu::SetCurrentSet(QGM_OverlayMenuSet* set) {
    if (m_currentSet) ShowSet(m_currentSet->m_set, 0);
    m_currentSet = set;
    if (!set) return;
    for (const auto& item : set->m_items) {
        item->m_overlay->ClearAllTasks();
        if (item->m_second) item->m_second->ClearAllTasks();
        SetNormalItem(item.get());
    }
    ShowSet(set->m_set, 1);
    // A page that was shown before still remembers the item it was left on, so SetCurrentItem
    // calls OnItemDefocus for that one before it focuses the first.
    SetCurrentItem(set->GetFirstItem());
}

void QGM_OverlayMenu::SetCurrentItem(QGM_OverlayMenuItem* item) {
    if (!m_currentSet) return;
    if (m_currentSet->m_currentItem) OnItemDefocus(m_currentSet->m_currentItem);
    m_currentSet->m_currentItem = item;
    if (item) OnItemFocus(item);
}

// ---- Every frame

int QGM_OverlayMenu::ButtonClicked(QGM_EMenuAction action) const {
    const int button = m_bindings[action];
    return button >= 0 && IsPressed(button, m_controller);
}

int QGM_OverlayMenu::Update() {
    if (!m_active) return 0;
    if (m_currentSet && m_currentSet->m_currentItem) {
        // One branch a frame, so the press that begins a change isn't also taken as its end.
        if (m_modifying)
            UpdateModifying(m_currentSet->m_currentItem);
        else
            UpdateFocus();
    }
    if (ButtonClicked(QGM_MENU_CLOSE)) Deactivate(QGM_MENURESULT_CLOSED);
    // With both buttons pressed the result stays CLOSED, since the second Deactivate finds the
    // menu inactive.
    if (ButtonClicked(QGM_MENU_BACK)) {
        PlayPresetSfx(QGM_SFX_BACK);
        Deactivate(QGM_MENURESULT_BACK);
    }
    return m_active ? QGM_MENURESULT_OPEN : m_result;
}

void QGM_OverlayMenu::UpdateFocus() {
    // Read afresh each time, as the step before may have moved the focus or left it on nothing.
    const auto item = [this] { return m_currentSet->m_currentItem; };
    if (ButtonClicked(QGM_MENU_NEXTITEM)) SetCurrentItem(m_currentSet->GetNextItem(item()));
    if (ButtonClicked(QGM_MENU_PREVIOUSITEM) && item()) SetCurrentItem(m_currentSet->GetPreviousItem(item()));
    if (ButtonClicked(QGM_MENU_SELECT) && item()) {
        m_modifying = item()->m_modifiable;
        OnItemDefocus(item());
        OnItemSelect(item());
    }
    if (ButtonClicked(QGM_MENU_NEXTSET)) SetCurrentSet(GetNextSet(m_currentSet));
    if (ButtonClicked(QGM_MENU_PREVIOUSSET)) SetCurrentSet(GetPreviousSet(m_currentSet));
}

void QGM_OverlayMenu::UpdateModifying(QGM_OverlayMenuItem* item) {
    const auto modify = [&](void (QGM_OverlayMenuItem::*change)()) {
        (item->*change)();
        // In this order the hook finds both the value and its overlay up to date.
        item->ResetOverlay();
        OnItemModify(item);
    };
    if (ButtonClicked(QGM_MENU_MODIFYUP)) modify(&QGM_OverlayMenuItem::ModifyUp);
    if (ButtonClicked(QGM_MENU_MODIFYDOWN)) modify(&QGM_OverlayMenuItem::ModifyDown);
    if (ButtonClicked(QGM_MENU_SELECT)) {
        OnItemDeselect(item);
        OnItemFocus(item);
        m_modifying = 0;
    }
}
