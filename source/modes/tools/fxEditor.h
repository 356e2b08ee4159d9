// Changes the definitions of effects while the game runs. There are none yet, so it has nothing to show.
#pragma once

#include "core/gameObject.h"

class QGM_ResourceGameState;

class QGM_FxEditor : public QGM_Object {
  public:
    QGM_FxEditor(QGM_ResourceGameState*, int /*startEffect*/, int /*restartEffect*/) {}

    void Update() {}
    void Draw() {}
    void CreateGUI() {}
    int IsEditing() const { return 0; }
};
