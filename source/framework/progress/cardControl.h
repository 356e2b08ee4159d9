// The game's way to the memory card. A state that sets m_watchCard has the progress loaded again after a card
// change.
#pragma once

#include "core/gameObject.h"

class QGM_MemoryCardControl : public QGM_Object {
  public:
    int Update() { return 1; }

    bool m_watchCard = false;
    bool m_cardPresent = true;  // a reload is due
    bool m_started = false;     // some operation was
};

inline QGM_MemoryCardControl* g_cardControl = nullptr;
