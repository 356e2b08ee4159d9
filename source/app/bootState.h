// The first state. It holds what the whole game shares, shows the logos and starts the first mode on top of itself.
#pragma once

#include <string>
#include <vector>

#include "states/resourceGameState.h"

class QGM_BattleScriptResource;
class QGM_FadeManager;
class QGM_SplashResource;

struct HostSetting;
std::vector<HostSetting> GameSettings();  // what the command line may hold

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

    void ReadCommandLine();
    void UpdateLogos();
    void StartNextLogo();
    void StartMode();

    bool m_firstPass = true;  // no mode was started yet
    int m_mode = 0;           // a row of the table
    bool m_wasCardRead = false;
    std::string m_film;  // shown before the mode
    int m_stage = 0;     // from 1 on: the logo that is shown
    QGM_SplashResource* m_logos[kLogos];
    std::unique_ptr<QGM_FadeManager> m_fadeIn;
    std::unique_ptr<QGM_FadeManager> m_fadeOut;
};
