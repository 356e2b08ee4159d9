/*
 * Pushes and pops the states and passes activity between them. A push checks for room, then the
 * state's base constructor calls PushStateProper, and Activate follows once the whole state is
 * built. Update pops finished heads before it opens the state that m_nextState asks for.
 */
#include "states/gameStateStack.h"

#include "bKernel/log.h"
#include "debug/gui.h"
#include "resources/packageManager.h"

constexpr int kStateBytes = 768 << 10;  // of the heap, for the largest state that there is: a battle

// Packages make way: those that the states below need come back with them.
static bool HasMemory() {
    const auto isShort = [] { return bkHeapFreeSpace() < kStateBytes; };
    while (isShort() && g_packageManager->UnloadLowPriorityPackage(QGM_PRIORITY_NEEDED)) {
    }
    if (isShort()) g_packageManager->Flush(0);
    return !isShort();
}

bool QGM_GameStateStack::HasRoom() const {
    // The count is tested first, so that a full stack unloads no packages.
    const char* const missing = m_count == kMaxGameStates ? "room" : !HasMemory() ? "memory" : nullptr;
    if (!missing) return true;
    bkPrintf("QGM_GameStateStack::PushState: *** No %s for a state above '%s' ***\n", missing,
             m_head ? m_head->m_name.c_str() : "nothing");
    return false;
}

void QGM_GameStateStack::PushStateProper(QGM_GameState* state) {
    if (m_head) {
        m_head->Deactivate();
        state->m_timeoutEnabled = m_head->m_openedTimeout > 0;
        // With 5 in the head's m_openedTimeout the new state ends after 5 seconds and hands the
        // same 5 to what it opens.
        state->m_timeoutSeconds = state->m_openedTimeout = m_head->m_openedTimeout;
    }
    m_states[m_count++] = m_head = m_beingPushed = state;
}

void QGM_GameStateStack::Activate(QGM_GameState* state) {
    // A state whose constructor pushed another isn't the head now; it is activated when it becomes
    // the head again.
    if (state && state == m_head) state->Activate();
    g_gui->RequestReset();
}

int QGM_GameStateStack::PopState() {
    if (!m_head) return 0;
    m_head->Deactivate();
    DeleteHead();
    if (m_head && m_head->ReadyToShutdown()) return 1;  // it goes next and needn't wake up before
    if (PushNextState()) return 1;
    if (m_head) m_head->Activate();
    g_gui->RequestReset();
    return 1;
}

void QGM_GameStateStack::DeleteHead() {
    QGM_GameState* state = m_head;
    m_states[--m_count] = nullptr;
    m_head = m_count ? m_states[m_count - 1] : nullptr;
    delete state;
}

void QGM_GameStateStack::DeleteAll() {
    // Those below were deactivated when they were covered.
    if (m_head) m_head->Deactivate();
    while (m_head) DeleteHead();
}

int QGM_GameStateStack::Update() {
    while (m_head && m_head->ReadyToShutdown()) PopState();
    return PushNextState();
}

// A request waits while the stack is full.
int QGM_GameStateStack::PushNextState() {
    const bool known = m_nextState > QGM_NEXT_NONE && m_nextState < QGM_NEXT_COUNT;
    if (!m_head || !known || m_count == kMaxGameStates) return 0;
    // The request is cleared before the state is built, so nothing can open it a second time
    // meanwhile, and a failed opening isn't repeated.
    return OpenNextState(QGM_ENextState(std::exchange(m_nextState, QGM_NEXT_NONE))) != nullptr;
}

void QGM_GameStateStack::RequestShutdownAll() {
    for (int i = 0; i < m_count; ++i) m_states[i]->RequestShutdown();
}
