// The first state. It holds what the whole game shares, shows the logos and starts the first mode on top of itself.
#pragma once

#include "app/commandLine.h"
#include "states/resourceGameState.h"

class QGM_BattleScriptResource;
class QGM_FadeManager;
class QGM_SplashResource;

class QGM_BootGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_BootGameState(const char* name);
    ~QGM_BootGameState() override;

    int Activate() override;
    void Update() override;
    void Draw() override;
    int ReadyToShutdown() override;

  private:
    static constexpr int kLogos = 3;

    void UpdateLogos();
    void StartNextLogo();
    void StartMode();

    bool m_firstPass = true;  // no mode was started yet
    QGM_StartRequest m_request;
    bool m_wasCardRead = false;
    int m_stage = 0;  // from 1 on: the logo that is shown
    QGM_SplashResource* m_logos[kLogos];
    std::unique_ptr<QGM_FadeManager> m_fadeIn;
    std::unique_ptr<QGM_FadeManager> m_fadeOut;
};
