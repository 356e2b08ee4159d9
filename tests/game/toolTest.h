// A development tool on top of the game.
#pragma once

#include "gameTest.h"
#include "progress/robotData.h"
#include "resources/stringTable.h"

class Tools : public GameTest {
  protected:
    template <class State>
    State* StartTool(const HostOptions& options = {.disc = SAMPLE_DISC}) {
        Start(options);
        // Checked with EXPECT, as ASSERT cannot be used in a method that returns a value; after a
        // timeout the tool is still pushed.
        EXPECT_TRUE(RunUntil([] { return g_robotData->m_loaded && g_strings->m_loaded; }));
        auto* state = g_gameStateStack->PushState<State>("Tool");
        Frames(2);
        return state;
    }
};
