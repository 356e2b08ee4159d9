// Changes the definitions of effects while they run, for a game state that shows them. Choose one in the menu
// "Effects" and switch "Edit Mode" on: up and down choose a value, left and right change it, and B cuts off its
// fraction. L takes large steps and R small ones. A starts the effect again. While X is held, the pad is free for
// the state's camera.
// Changes last until the scripts are read again.
#pragma once

#include "core/gameObject.h"
#include "fxParameters.h"
#include "fxSaver.h"

class QGM_ResourceGameState;
struct _QGM_GuiItem;

class QGM_FxEditor : public QGM_Object {
  public:
    QGM_FxEditor(QGM_ResourceGameState* state, int startOnSelect, int restartOnChange)
        : m_state(state), m_startOnSelect(startOnSelect), m_restartOnChange(restartOnChange) {}
    QGM_FxEditor(const QGM_FxEditor&) = delete;

    void Update();
    void Draw();        // the ground
    void DrawParams();  // over the picture, which effects may distort
    void CreateGUI();
    int TakesPad() const;

    void Select(const _QGM_Fx& fx);
    const _QGM_Fx* NewEffect(int type);  // selected, too; NULL when the table is full
    int SaveEffect() { return m_saver.Save(Selected()); }

    bool m_editMode = false;
    bool m_tracking = false;  // the position circles, for effects that only show when they move

  private:
    static int GuiCallback_FxEditor(_QGM_GuiItem item, void* context);

    _QGM_Fx* Selected() const { return g_fxData->FindEffect(m_selected); }  // NULL: none
    void Start();
    void Stop();
    void SelectParam();
    bool ChangeParam(_QGM_Fx& fx, const QGM_FxParameter& row) const;
    void DrawParam(int row, float y) const;

    QGM_ResourceGameState* const m_state;
    const int m_startOnSelect, m_restartOnChange;  // whether it starts effects, at its position
    NameCRC m_selected{};
    int m_param = 0;
    float m_clock = 0;
    float m_upRepeat = -1, m_downRepeat = -1;  // seconds until the button repeats; -1 while it is released
    float m_position[4] = {0, 0, 0, 1};
    QGM_FxSaver m_saver;
};
