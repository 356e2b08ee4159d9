// Plays a film full screen, once the music has faded out, and ends.
#pragma once

#include "states/resourceGameState.h"

class QGM_VideoGameState : public QGM_ResourceGameState {
  public:
    QGM_VideoGameState(const char* file, const char* name);

    void Update() override;
    int Activate() override;

  private:
    void PlayVideo();

    std::string m_file;
};
