// One track of music at a time, faded from one to the next.
#pragma once

#include "gameObject.h"

class QGM_MusicManager : public QGM_Object {
  public:
    void Update() {}
    void SetCurrentTrack(const char*, float /*fadeOutSeconds*/, float /*fadeInSeconds*/, int /*volume*/) {}
    void SetCurrentTrackVolume(float) {}
    void RestartCurrentTrack() {}
};

inline QGM_MusicManager* g_musicManager = nullptr;
