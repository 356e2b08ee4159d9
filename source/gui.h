// Debug menus. None is built.
#pragma once

#include "gameObject.h"

class QGM_Gui : public QGM_Object {
  public:
    void RequestReset() {}
    void Update() {}
};

inline QGM_Gui* g_gui = nullptr;
