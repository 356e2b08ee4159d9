// One spoken line at a time.
#pragma once

#include "gameObject.h"

class QGM_SpeechManager : public QGM_Object {
  public:
    void Update() {}
    void StopSpeech() {}
    void RestartCurrentStream() {}
};

inline QGM_SpeechManager* g_speechManager = nullptr;
