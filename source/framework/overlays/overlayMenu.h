// Menus of overlays, driven by a controller. A menu has pages, each over an overlay set, and a page has items, each
// shown by an overlay. Add items and pages from the last to the first.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/gameObject.h"

class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;

class QGM_OverlayMenuItem : public QGM_Object {
  public:
    QGM_OverlayMenuItem(int id, QGM_Overlay* overlay, QGM_Overlay* second = nullptr)
        : m_id(id), m_overlay(overlay), m_second(second) {}
    QGM_OverlayMenuItem(const QGM_OverlayMenuItem&) = delete;
    virtual ~QGM_OverlayMenuItem() = default;

    virtual void ModifyUp() {}
    virtual void ModifyDown() {}
    virtual void ResetOverlay() {}  // shows the value

    int m_id;
    int m_modifiable = 0;  // selecting it begins to change its value
    int m_enabled = 1;     // the focus passes over the others
    QGM_Overlay* m_overlay;
    QGM_Overlay* m_second;  // or NULL
};

// A number that goes round between its limits.
class QGM_IntegerMenuItem : public QGM_OverlayMenuItem {
  public:
    QGM_IntegerMenuItem(int min, int max, int value, int id, QGM_Overlay* overlay, QGM_Overlay* second = nullptr)
        : QGM_OverlayMenuItem(id, overlay, second), m_min(min), m_max(max), m_value(value) {
        m_modifiable = 1;
    }

    void ModifyUp() override { m_value = m_value < m_max ? m_value + 1 : m_min; }
    void ModifyDown() override { m_value = m_value > m_min ? m_value - 1 : m_max; }
    int GetValue() const { return m_value; }

  private:
    int m_min, m_max, m_value;
};

class QGM_IntegerStringMenuItem : public QGM_IntegerMenuItem {
  public:
    QGM_IntegerStringMenuItem(int min, int max, int value, int id, QGM_StringOverlay* text,
                              QGM_Overlay* second = nullptr);

    void ResetOverlay() override;

  protected:
    QGM_StringOverlay* m_text;
};

// Shows one of the game's texts for each value.
class QGM_IntegerStringEnumMenuItem : public QGM_IntegerStringMenuItem {
  public:
    QGM_IntegerStringEnumMenuItem(int min, int max, int value, int stringBase, int id, QGM_StringOverlay* text,
                                  QGM_Overlay* second = nullptr)
        : QGM_IntegerStringMenuItem(min, max, value, id, text, second), m_stringBase(stringBase) {}

    void ResetOverlay() override;

  private:
    int m_stringBase;  // index of the text for 0
};

// A page. It owns its items.
class QGM_OverlayMenuSet : public QGM_Object {
  public:
    explicit QGM_OverlayMenuSet(QGM_OverlaySet* set);  // hides it

    void AddMenuItem(QGM_OverlayMenuItem* item);  // becomes the first one
    QGM_OverlayMenuItem* GetFirstItem() const;
    // The nearest other one that is enabled, going round; NULL when there is none.
    QGM_OverlayMenuItem* GetNextItem(const QGM_OverlayMenuItem* item) const { return Neighbour(item, 1); }
    QGM_OverlayMenuItem* GetPreviousItem(const QGM_OverlayMenuItem* item) const { return Neighbour(item, -1); }

    std::vector<std::unique_ptr<QGM_OverlayMenuItem>> m_items;
    QGM_OverlayMenuItem* m_currentItem = nullptr;
    QGM_OverlaySet* m_set;

  private:
    QGM_OverlayMenuItem* Neighbour(const QGM_OverlayMenuItem* item, int step) const;
};

enum QGM_EMenuAction {
    QGM_MENU_NEXTITEM,
    QGM_MENU_PREVIOUSITEM,
    QGM_MENU_NEXTSET,
    QGM_MENU_PREVIOUSSET,
    QGM_MENU_SELECT,
    QGM_MENU_MODIFYUP,
    QGM_MENU_MODIFYDOWN,
    QGM_MENU_CLOSE,
    QGM_MENU_BACK,
    QGM_MENU_ACTIONCOUNT
};

enum QGM_EMenuResult {
    QGM_MENURESULT_OPEN = 0,
    QGM_MENURESULT_CLOSED = 1,
    QGM_MENURESULT_BACK = 2,
    QGM_MENURESULT_RESUME = 4,  // from here on results of the pause menu
    QGM_MENURESULT_RESTART = 5,
    QGM_MENURESULT_LEAVE = 6,
};

// It owns its pages; the overlay sets stay the manager's.
class QGM_OverlayMenu : public QGM_Object {
  public:
    QGM_OverlayMenu(QGM_OverlayManager* manager, int controller);
    QGM_OverlayMenu(const QGM_OverlayMenu&) = delete;
    virtual ~QGM_OverlayMenu();

    virtual void SetupBindings() = 0;  // fills m_bindings
    virtual void OnOpen() = 0;
    virtual void OnClose(int result) = 0;
    virtual void OnItemSelect(QGM_OverlayMenuItem* item) = 0;
    virtual void OnItemDeselect(QGM_OverlayMenuItem* item) = 0;
    virtual void OnItemModify(QGM_OverlayMenuItem* item) = 0;
    virtual void OnItemFocus(QGM_OverlayMenuItem* item) = 0;
    virtual void OnItemDefocus(QGM_OverlayMenuItem* item) = 0;
    virtual void SetNormalItem(QGM_OverlayMenuItem* item) = 0;  // how it looks without the focus
    virtual void Hide(int deactivate);
    virtual void Show();

    void Activate();
    void Deactivate(int result);
    int IsActive() const { return m_active; }
    int Update();  // 0 while it is open, then once the result

    void AddMenuSet(QGM_OverlayMenuSet* set);  // becomes the first one
    QGM_OverlayMenuSet* GetNextSet(const QGM_OverlayMenuSet* set) const { return Neighbour(set, 1); }
    QGM_OverlayMenuSet* GetPreviousSet(const QGM_OverlayMenuSet* set) const { return Neighbour(set, -1); }
    void SetCurrentSet(QGM_OverlayMenuSet* set);
    void SetCurrentItem(QGM_OverlayMenuItem* item);

  protected:
    int ButtonClicked(QGM_EMenuAction action) const;

    QGM_OverlayManager* m_overlayManager;
    QGM_OverlayMenuSet* m_currentSet = nullptr;
    std::array<int, QGM_MENU_ACTIONCOUNT> m_bindings;  // buttons, -1 for none
    int m_controller;

  private:
    QGM_OverlayMenuSet* Neighbour(const QGM_OverlayMenuSet* set, int step) const;
    void UpdateFocus();
    void UpdateModifying(QGM_OverlayMenuItem* item);

    std::vector<std::unique_ptr<QGM_OverlayMenuSet>> m_sets;
    int m_active = 0;
    int m_result = 0;
    int m_modifying = 0;
};
