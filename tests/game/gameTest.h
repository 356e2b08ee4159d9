// The whole game without a window, on a disc that the test fills. Whatever a test does, the game must end without
// leaving anything behind.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "app/mainLoop.h"
#include "bKernel/kernel.h"
#include "console/host.h"
#include "core/controller.h"
#include "packing/package.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"
#include "temporaryFolder.h"

class GameTest : public testing::Test {
  protected:
    void TearDown() override {
        if (m_started) End();
    }

    // One inner package for each list of files.
    void PutPackages(const std::vector<std::pair<std::string, std::vector<DiscFile>>>& packages) {
        std::vector<DiscFile> all;
        uint32_t id = 2;
        for (const auto& [name, files] : packages) all.push_back({name + ".gcp", "", WritePackage(id += 2, files)});
        const std::vector<uint8_t> bytes = WritePackage(2, all);
        m_disc.Write("allpaks.gcp", {bytes.begin(), bytes.end()});
    }

    void Start(HostOptions options = {}, std::vector<std::string> arguments = {}) {
        m_arguments = std::move(arguments);
        m_arguments.insert(m_arguments.begin(), "garnovantle");
        m_argv.clear();
        for (std::string& argument : m_arguments) m_argv.push_back(argument.data());
        if (options.disc.empty()) options.disc = m_disc.Path();
        if (options.cards.empty()) options.cards = PutSavedCard(options.disc);
        HostStart(options);
        bInitCommandLine(int(m_argv.size()), m_argv.data());
        testing::internal::CaptureStdout();
        ASSERT_TRUE(mainInitialise());
        m_started = true;
    }

    void Frames(int count) {
        for (int i = 0; i < count && g_gameStateStack->m_head; ++i) mainFrame();
    }

    // Runs until something is so; false when it takes too long.
    bool RunUntil(const std::function<bool()>& isSo, int mostFrames = 3000) {
        return PressUntil(isSo, mostFrames, {});
    }
    // The same with a player in a hurry, who presses these buttons together now and then.
    bool PressUntil(const std::function<bool()>& isSo, int mostFrames = 3000,
                    std::initializer_list<int> buttons = {QGM_BUTTON_A}) {
        constexpr int kFramesBetween = 12;
        for (int i = 0; i < mostFrames && g_gameStateStack->m_head && !isSo(); ++i) {
            for (const int button : buttons)
                if (i % kFramesBetween == 0) g_controller[0].m_buttons[button].edge = 1;
            mainFrame();
        }
        return isSo();
    }

    // For a frame, in which the state at the top sees it.
    void Press(int button, int pad = 0) {
        g_controller[pad].m_buttons[button].edge = 1;
        Frames(1);
    }
    void Press(std::initializer_list<int> buttons, int pad = 0) {
        for (const int button : buttons) Press(button, pad);
    }
    // A letter for each press: a, b, and the first ones of start, left, right, up and down.
    void Press(std::string_view letters, int pad = 0) {
        constexpr std::pair<char, int> kButtons[] = {
            {'a', QGM_BUTTON_A},     {'b', QGM_BUTTON_B},  {'s', QGM_BUTTON_START}, {'l', QGM_BUTTON_LEFT},
            {'r', QGM_BUTTON_RIGHT}, {'u', QGM_BUTTON_UP}, {'d', QGM_BUTTON_DOWN}};
        for (const char letter : letters)
            Press(std::ranges::find(kButtons, letter, &std::pair<char, int>::first)->second, pad);
    }

    // Holds sticks and buttons for some pictures: Hold("stick=1,0 a", 60). To steer several pads at once, or until
    // something happens, call HostHoldPad for each and let go with "".
    void Hold(const std::string& inputs, int frames, int pad = 0) {
        HostHoldPad(pad, inputs);
        Frames(frames);
        HostHoldPad(pad, "");
        Frames(1);  // pads are read at the end of a frame
    }

    // Returns the log of the whole run.
    std::string End() {
        m_started = false;
        mainShutdown();
        HostStop();
        const std::string log = testing::internal::GetCapturedStdout();
        if (HasFailure()) std::fputs(log.c_str(), stdout);  // the failure stands there too
        EXPECT_NE(log.find("Resource list is clean\n"), std::string::npos) << log;
        EXPECT_EQ(log.find("Memory leaks detected"), std::string::npos) << log;
        return log;
    }

    TemporaryFolder m_disc;

  private:
    // With the sample disc every test has a card with a game of its own, so that nothing asks for one.
    std::string PutSavedCard(const std::filesystem::path& disc) {
        const std::filesystem::path card = disc.parent_path() / "savedcard/slot-a.card";
        if (!std::filesystem::exists(card)) return "";
        std::filesystem::create_directories(m_disc / "cards");
        std::filesystem::copy_file(card, m_disc / "cards/slot-a.card",
                                   std::filesystem::copy_options::overwrite_existing);
        return m_disc / "cards";
    }

    std::vector<std::string> m_arguments;
    std::vector<char*> m_argv;
    bool m_started = false;
};

inline bool HeadIs(const std::string& name) {
    const QGM_GameState* head = g_gameStateStack->m_head;
    return head && head->m_name.starts_with(name);
}
inline bool HeadIsRoom() {
    return g_gameStateStack->m_head && g_gameStateStack->m_head->m_kind == QGM_STATE_EXPLORE;
}
