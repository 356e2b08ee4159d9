// Covers the picture while packages arrive that the active state needs.
#pragma once

#include <memory>

#include "core/gameObject.h"

class QGM_FontResource;
class QGM_Overlay;
class QGM_OverlayManager;
class QGM_OverlaySet;

enum QGM_ELoadingScreenState { QGM_LOADING_HIDDEN, QGM_LOADING_SHOWN, QGM_LOADING_LEAVING };

class QGM_LoadingScreen : public QGM_Object {
  public:
    QGM_LoadingScreen();
    ~QGM_LoadingScreen();

    void Update();
    void Draw();

    void ShowLoading(int showGraphics);  // 0: black only
    void HideLoading();                  // until the next ShowLoading, however much is loading
    int IsActive() const { return m_state; }

  private:
    void CreateGraphics();
    void FadeOn();
    void FadeOff();

    std::unique_ptr<QGM_OverlayManager> m_overlayManager;
    QGM_OverlaySet* m_graphicsSet;
    QGM_OverlaySet* m_backdropSet;
    QGM_Overlay* m_progressBar;
    QGM_ELoadingScreenState m_state = QGM_LOADING_SHOWN;
    bool m_enabled = true;
    bool m_showGraphics = true;
};

inline QGM_LoadingScreen* g_loadingScreen = nullptr;

// For all texts of the game. Both exist as soon as the loading screen does.
