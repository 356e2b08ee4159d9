// Render states for a piece of drawing. What was set before comes back at the end of the block.
#pragma once

#include <initializer_list>

#include "bDisplay/renderState.h"

class QGM_RenderStates {
  public:
    QGM_RenderStates(std::initializer_list<_TBRenderStateSetting> settings) {
        for (const auto& [state, value] : settings) {
            bdPushRenderState(state, value);
            m_states[m_count++] = state;
        }
    }
    QGM_RenderStates(const QGM_RenderStates&) = delete;
    ~QGM_RenderStates() {
        while (m_count) bdPopRenderState(m_states[--m_count]);
    }

  private:
    EBRenderState m_states[BRENDERSTATE_COUNT];
    int m_count = 0;
};
