// A screen or mode of the game. Only the state at the head of the stack is updated and drawn.
// States with content derive from QGM_ResourceGameState: a plain one has neither resources nor a pause menu.
// States are created by QGM_GameStateStack::PushState alone. The base constructor already makes the state the head.
// What the derived constructors create belongs to it, even when they push another state first.
#pragma once

#include <memory>
#include <string>

#include "core/gameObject.h"

class QGM_OverlayManager;
class QGM_PauseMenu;

// The pause menu offers its items by the kind of the head.
enum QGM_EGameStateKind {
    QGM_STATE_PLAIN = 0,
    QGM_STATE_BATTLE = 1,
    QGM_STATE_EXPLORE = 8,
    QGM_STATE_LOADSAVE = 9,
    QGM_STATE_MINIGAME = 10,
    QGM_STATE_TEAMSELECT = 15,
    QGM_STATE_FRONTEND = 20,
    QGM_STATE_TOURNAMENT = 28,
    QGM_STATE_NEXTDISTRICT = 29,
    QGM_STATE_CHALLENGE = 30,
};

struct _QGM_PadHelpText {
    char16_t text[10][64] = {};
};

class QGM_GameState : public QGM_Object {
  public:
    explicit QGM_GameState(const char* name);
    QGM_GameState(const QGM_GameState&) = delete;
    virtual ~QGM_GameState();

    virtual void DrawAll();
    virtual void Draw() {}
    virtual void Update();
    virtual void CreateGUI();  // describes its debug menus
    virtual int Activate();
    virtual int Deactivate();
    virtual void RespondToPackageChanges() {}  // a package arrived or left
    virtual int ReadyToShutdown() { return m_shutdownRequested; }
    virtual void Restart() {}

    void RequestShutdown() { m_shutdownRequested = true; }
    void EnablePause(int on);

    // Destroyed last: everything below may hold overlays.
    std::unique_ptr<QGM_OverlayManager> m_overlayManager;
    std::unique_ptr<QGM_PauseMenu> m_pauseMenu;  // NULL in a plain state, which can't be paused

    std::string m_name;
    int m_kind = QGM_STATE_PLAIN;
    float m_timer = 0;  // seconds in which the state wasn't paused
    bool m_shutdownRequested = false;
    bool m_restartRequested = false;
    bool m_paused = false;
    bool m_pauseEnabled = true;
    bool m_timeoutEnabled = false;
    float m_timeoutSeconds = 3;
    float m_openedTimeout = 0;  // what this opens, and what that opens, ends after so many seconds; 0: by itself
    float m_clearColour[4] = {0, 0, 0, 128};
    std::unique_ptr<_QGM_PadHelpText> m_padHelp;

  private:
    void RecoverFromDiscError();
    void UpdatePauseMenu();
    void OpenPauseMenu();
    void ClosePauseMenu();
};
