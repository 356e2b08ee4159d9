// Debug menus; the player's are in overlays/overlayMenu.h. "debug menu" on the command line switches them on, and
// so does every tool. Then the C-stick held down and Start open them, Start closes them, and the game goes on
// behind. States and managers describe theirs in CreateGUI, again after every change of the game-state stack and
// whenever the menus open. Menus and callbacks are known by their names.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/gameObject.h"

struct _TBGuiElement;
struct _TBGuiEventInfo;
struct _TBGuiMenuItem;

// An item of a debug menu, or none: then its operations do nothing.
struct _QGM_GuiItem {
    _TBGuiMenuItem* item = nullptr;
    int id = 0;

    void SetTicked(int on) const;
    void SetEnabled(int on) const;
};

using QGM_GuiCallback = int (*)(_QGM_GuiItem item, void* context);  // not 0: the menus close

class QGM_Gui : public QGM_Object {
  public:
    QGM_Gui() = default;
    QGM_Gui(const QGM_Gui&) = delete;
    ~QGM_Gui() { Shutdown(); }

    void SwitchOn();
    void RequestReset() { m_resetRequested = true; }
    void Update();

    void RegisterCallback(const char* name, QGM_GuiCallback function, void* context);
    void AddMenu(const char* name, const char* parent);  // NULL: on the menu bar
    void AddSeparator(const char* menu);
    // Of a callback's items with the same group, and 0 is none, one is ticked.
    _QGM_GuiItem AddItem(const char* label, int id, const char* callback, const char* menu, int ticked = 0,
                         int enabled = 1, int group = 0);
    // Items that change a value. Their callback, which may be NULL, comes afterwards, and the menus stay open.
    void AddBooleanRefItem(const char* label, int id, const char* callback, const char* menu, bool* value);
    void AddBooleanRefItem(const char* label, int id, const char* callback, const char* menu, int* value);
    void AddIntRefItem(const char* label, int id, const char* callback, const char* menu, int* value, int step);
    void AddFloatRefItem(const char* label, int id, const char* callback, const char* menu, float* value,
                         float step);
    _QGM_GuiItem FindItem(const char* label) const;

  private:
    struct Callback {
        std::string name;
        QGM_GuiCallback function;
        void* context;
    };
    struct Menu {
        std::string name;
        _TBGuiElement* element;  // the last one, when "More..." leads on
    };
    struct Item {
        _QGM_GuiItem item;
        std::string callback;
        int group = 0;
        std::function<void()> change;  // of its value
    };

    void Init();
    void Shutdown();
    void Build();
    void Open();

    _TBGuiElement* FindMenu(const char* name);
    void CheckForMore(Menu& menu);
    _QGM_GuiItem Add(_TBGuiElement* menu, const char* label, uint32_t flags, Item item);
    template <class T>
    void AddSwitch(const char* label, int id, const char* callback, const char* menu, T* value);
    template <class T>
    void AddNumber(const char* label, int id, const char* callback, const char* menu, T* value, T step);
    static int GuiCallback(_TBGuiEventInfo* event);
    int Choose(Item chosen);

    std::vector<Callback> m_callbacks;
    std::vector<Menu> m_menus;
    std::vector<Item> m_items;  // numbered from 1 in the engine's menus
    _TBGuiElement* m_mainMenu = nullptr;
    bool m_switchedOn = false;
    bool m_initialised = false;
    bool m_resetRequested = false;
};

inline QGM_Gui* g_gui = nullptr;
