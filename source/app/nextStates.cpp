#include "app/nextStates.h"

#include "bKernel/log.h"
#include "states/gameStateStack.h"

void QGM_AbsentGameState::Update() {
    bkPrintf("'%s' isn't part of the game yet\n", m_name.c_str());
    RequestShutdown();
}

QGM_GameState* CreateExplore() { return g_gameStateStack->PushState<QGM_Explore>("Explore"); }
