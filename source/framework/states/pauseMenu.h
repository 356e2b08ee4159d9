// The menu of a paused state. What it offers depends on the kind of the state that is the head while it is built.
// Without the game's texts it has no pages: then only the Start button closes it.
#pragma once

#include "overlays/overlayMenu.h"

enum QGM_EPauseItem {
    QGM_PAUSE_EXIT,
    QGM_PAUSE_RESUME,
    QGM_PAUSE_RESTART,  // on no page
    QGM_PAUSE_EXITYES,
    QGM_PAUSE_EXITNO,
    QGM_PAUSE_RESTARTYES,
    QGM_PAUSE_RESTARTNO,
    QGM_PAUSE_SAVE,
    QGM_PAUSE_OPTIONS,
    QGM_PAUSE_QUITBATTLE,
    QGM_PAUSE_PADHELP,
    QGM_PAUSE_CARDHELP,
    QGM_PAUSE_ITEMCOUNT
};

class QGM_PauseMenu : public QGM_OverlayMenu {
  public:
    // Without quit there is no way out of a battle alone.
    QGM_PauseMenu(QGM_OverlayManager* manager, int controller, int withoutQuit);

    int Update();  // QGM_EMenuResult

    void SetupBindings() override;
    void OnOpen() override;
    void OnClose(int result) override;
    void OnItemSelect(QGM_OverlayMenuItem* item) override;
    void OnItemDeselect(QGM_OverlayMenuItem*) override {}
    void OnItemModify(QGM_OverlayMenuItem*) override {}
    void OnItemFocus(QGM_OverlayMenuItem* item) override;
    void OnItemDefocus(QGM_OverlayMenuItem* item) override;
    void SetNormalItem(QGM_OverlayMenuItem* item) override;
    void Show() override;

  private:
    QGM_OverlaySet* MakeSet(const char* name);
    QGM_OverlayMenuSet* MakePage(QGM_OverlaySet* set);
    void AddItem(QGM_OverlayMenuSet* page, int id, float y);
    void MakeMainPage(int withoutQuit);
    void MakeQuestions();
    void MakeControllerMessage();
    void MakeBoxes();

    void ShowControllerMessage(int on);
    void Leave();

    QGM_OverlaySet* m_pauseSet;
    QGM_OverlaySet* m_confirmSet;
    QGM_OverlaySet* m_restartSet;
    QGM_OverlaySet* m_messageSet;
    QGM_OverlaySet* m_boxSet;
    QGM_StringOverlay* m_message = nullptr;
    QGM_OverlayMenuSet* m_mainPage = nullptr;
    QGM_OverlayMenuSet* m_confirmPage = nullptr;
    QGM_OverlayMenuSet* m_restartPage = nullptr;
    bool m_padConnected = true;
    bool m_quitsBattle = false;  // and not the whole mode
};
