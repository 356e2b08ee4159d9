#include "app/nextStates.h"

#include "bKernel/log.h"

void QGM_AbsentGameState::Update() {
    bkPrintf("'%s' isn't part of the game yet\n", m_name.c_str());
    RequestShutdown();
}
