// The stack of game states; it owns them. The boot state lies at the bottom, and the program ends with the last
// state.
#pragma once

#include <utility>

#include "states/gameState.h"
#include "states/screens.h"

constexpr int kMaxGameStates = 8;

class QGM_GameStateStack : public QGM_Object {
  public:
    // Creates a state, makes it the head and activates it. NULL, with a line on the log, when the stack is full or
    // the heap is.
    template <class State, class... Arguments>
    State* PushState(Arguments&&... arguments) {
        if (!HasRoom()) return nullptr;
        QGM_GameState* const outer = m_beingPushed;
        State* state = new State(std::forward<Arguments>(arguments)...);
        Activate(state);
        m_beingPushed = outer;
        return state;
    }

    int PopState();  // 0 when the stack is empty
    int Update();    // pops what is ready to shut down, then builds the state that m_nextState asks for
    void RequestShutdownAll();
    void DeleteAll();  // from the top, without asking or activating any
    int GetHead() const { return m_count; }
    // To whom new resources belong: the head, but what a constructor creates belongs to its own state.
    QGM_GameState* GetOwner() const { return m_beingPushed ? m_beingPushed : m_head; }

    int m_count = 0;
    int m_nextState = QGM_NEXT_NONE;  // a QGM_ENextState
    QGM_GameState* m_head = nullptr;
    QGM_GameState* m_states[kMaxGameStates] = {};  // bottom first

  private:
    friend class QGM_GameState;
    void PushStateProper(QGM_GameState* state);

    bool HasRoom() const;
    void Activate(QGM_GameState* state);
    int PushNextState();
    void DeleteHead();

    QGM_GameState* m_beingPushed = nullptr;
};

inline QGM_GameStateStack* g_gameStateStack = nullptr;
