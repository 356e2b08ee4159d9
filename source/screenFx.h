// Captures the scene for effects on the whole picture.
#pragma once

#include "gameObject.h"

class QGM_ScreenFx : public QGM_Object {
  public:
    void DrawStart() {}
    void DrawEnd() {}
};

inline QGM_ScreenFx* g_screenFx = nullptr;
