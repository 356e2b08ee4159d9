// A game state with nothing but effects, of a script that the test writes.
#pragma once

#include <algorithm>

#include "effects/fxManager.h"
#include "gameTest.h"

class Effects : public GameTest {
  protected:
    // The script has to define "puff", as that is the sign that it has been read. If the wait
    // fails, the assertion leaves only this method, and m_effects is still null.
    void StartWith(const std::string& script) {
        const DiscFile file = {"scripts\\main.fxs", "", {script.begin(), script.end()}};
        PutPackages({{"general\\effects", {file}}});
        Start();
        ASSERT_TRUE(RunUntil([] { return g_fxData->FindEffect("puff") != nullptr; }));
        m_state = g_gameStateStack->PushState<QGM_ResourceGameState>("Effects");
        m_effects = m_state->m_fxManager.get();
    }
    QGM_FxInstance* StartAt(const char* name, const float* position, float lifetime, int value = 0) {
        return m_effects->StartEffect(name, std::make_unique<QGM_VectorTransformInfo>(position), lifetime, value);
    }
    // Of the middle of the screen, in any of the next pictures.
    bool Shines() {
        return RunUntil(
            [] {
                const HostPicture picture = HostShownPicture();
                // Three bytes a pixel: in a picture of 640 by 480 this is (240 * 640 + 320) * 3 =
                // 461760, the first colour byte of the middle pixel.
                const size_t middle = (size_t(picture.height / 2) * picture.width + picture.width / 2) * 3;
                return picture.rgb[middle] > 40;
            },
            20);
    }
    int Running() const {
        return int(
            std::ranges::count_if(m_effects->m_effects, [](const auto& effect) { return effect != nullptr; }));
    }

    // Neither pointer owns anything. The state belongs to the stack and the manager to the state,
    // so both are good only while that state lives.
    QGM_ResourceGameState* m_state = nullptr;
    QGM_FxManager* m_effects = nullptr;
};
