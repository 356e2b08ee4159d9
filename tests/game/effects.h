// A game state with nothing but effects, of a script that the test writes.
#pragma once

#include <algorithm>

#include "effects/fxManager.h"
#include "gameTest.h"

class Effects : public GameTest {
  protected:
    void StartWith(const std::string& script) {
        const DiscFile file = {"scripts\\main.fxs", "", {script.begin(), script.end()}};
        PutPackages({{"general\\effects", {file}}});
        Start();
        ASSERT_TRUE(RunUntil([] { return g_fxData->FindEffect("puff") != nullptr; }));
        m_state = g_gameStateStack->PushState<QGM_ResourceGameState>("Effects");
        m_effects = m_state->m_fxManager.get();
    }
    int Running() const {
        return int(
            std::ranges::count_if(m_effects->m_effects, [](const auto& effect) { return effect != nullptr; }));
    }

    QGM_ResourceGameState* m_state = nullptr;
    QGM_FxManager* m_effects = nullptr;
};
