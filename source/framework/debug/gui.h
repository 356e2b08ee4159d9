// Debug menus; the player's are in overlays/overlayMenu.h. States and managers describe theirs in CreateGUI, again
// after every change of the game-state stack, but no menu is built from that: the game has only an empty menu bar.
#pragma once

#include "core/gameObject.h"

struct _TBGuiElement;
struct _TBGuiMenuItem;

// An item of a debug menu, or none: then its operations do nothing.
struct _QGM_GuiItem {
    _TBGuiMenuItem* item = nullptr;
    int id = 0;

    void SetTicked(int on) const;
    void SetEnabled(int on) const;
};

using QGM_GuiCallback = int (*)(_QGM_GuiItem item, void* context);

class QGM_Gui : public QGM_Object {
  public:
    QGM_Gui() = default;
    QGM_Gui(const QGM_Gui&) = delete;
    ~QGM_Gui() { Shutdown(); }

    void RequestReset() { m_resetRequested = true; }
    void Update();

    // Of the items of a group, and its number is 0 for none, one is ticked. A callback is known by its name.
    void RegisterCallback(const char*, QGM_GuiCallback, void* /*context*/) {}
    void AddMenu(const char* /*name*/, const char* /*parent*/) {}
    _QGM_GuiItem AddItem(const char* /*label*/, int /*id*/, const char* /*callback*/, const char* /*menu*/,
                         int /*ticked*/ = 0, int /*enabled*/ = 1, int /*group*/ = 0) {
        return {};
    }
    void AddBooleanRefItem(const char* /*label*/, int /*id*/, const char* /*callback*/, const char* /*menu*/,
                           void*) {}
    void AddIntRefItem(const char* /*label*/, int /*id*/, const char* /*callback*/, const char* /*menu*/, int*,
                       int /*step*/) {}
    void AddFloatRefItem(const char* /*label*/, int /*id*/, const char* /*callback*/, const char* /*menu*/, float*,
                         float /*step*/) {}
    void AddSeparator(const char* /*menu*/) {}
    _QGM_GuiItem FindItem(const char*) { return {}; }

  private:
    void Init();
    void Shutdown();

    _TBGuiElement* m_mainMenu = nullptr;
    bool m_initialised = false;
    bool m_resetRequested = false;
};

inline QGM_Gui* g_gui = nullptr;
