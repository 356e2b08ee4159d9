/*
 * Saves and loads games on a card kept in a temporary folder, and breaks the work off by closing,
 * resetting or killing the game. A Player is called at every picture and drives the saves, noting
 * in a Progress how far they came. Afterwards SavedGame starts another game and reads the card
 * back. Since a save is filled with a single number, that number tells which save survived.
 */
#include "progress/cardControl.h"

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <random>
#include <thread>

#include "bKernel/reset.h"
#include "cardAnswers.h"
#include "gameTest.h"
#include "progress/gameData.h"

namespace {

namespace fs = std::filesystem;

// What a player's saves have come to; the processes of a test share it.
struct Progress {
    // The numbers of the save last started and of the one last completed. They differ while a save
    // is under way.
    int begun = 0, finished = 0;
    int savingFrom = 0, savingUntil = 0;  // pictures of the first save
};

// Saves game after game, each full of its number from 1 to 255, and says yes to everything.
class Player {
  public:
    explicit Player(Progress* progress) : m_progress(progress) {}

    void AtPicture(int picture) {
        // Takes one step for each picture: an idle card control gets the next save, and a
        // completed one is noted and its process ended, so that a later picture finds it idle
        // again.
        if (HostClosing() || !CanSave()) return;
        const int status = SayYes();
        if (status == BSTATUS_SAVING && m_progress->finished == 0) {
            if (!m_progress->savingFrom) m_progress->savingFrom = picture;
            m_progress->savingUntil = picture;
        }
        if (status == BSTATUS_IDLE) {
            // Counts 1 to 255 and then 1 again, as 255 % 255 + 1 = 1. Zero is left out because
            // SavedGame returns it when nothing could be loaded.
            m_progress->begun = m_progress->begun % 255 + 1;
            m_data.assign(kGameSaveBytes, uint8_t(m_progress->begun));
            g_cardControl->StartSave(m_data.data(), kGameSaveBytes);
        }
        if (status == BSTATUS_SAVED) {
            m_progress->finished = m_progress->begun;
            g_cardControl->EndProcess();
        }
    }

  private:
    Progress* m_progress;
    std::vector<uint8_t> m_data;
};

}  // namespace

class CardControl : public GameTest {
  protected:
    void StartWithCards() { Start({.disc = SAMPLE_DISC, .cards = m_cards.Path()}, {"mode", "modelview"}); }

    bool IsAt(int status) {
        return RunUntil([=] { return g_cardControl->GetStatus() == status; }, 200);
    }

    // The number of the game on the card; 0 when none can be loaded.
    int SavedGame() {
        StartWithCards();
        std::vector<uint8_t> data(kGameSaveBytes);
        g_cardControl->StartLoad(data.data(), kGameSaveBytes);
        const bool loaded = RunUntil([] { return SayYes() == BSTATUS_LOADED; }, 200);
        // A mixture of two saves would show up here as differing bytes. If nothing was loaded, the
        // buffer is still all zeros and passes too.
        EXPECT_EQ(std::count(data.begin(), data.end(), data[0]), kGameSaveBytes);
        End();
        return loaded ? data[0] : 0;
    }

    void PlayUntil(int pictures, Progress* progress) {
        Player player(progress);
        char name[] = "garnovantle";
        char* arguments[] = {name, nullptr};
        HostStart({.disc = SAMPLE_DISC, .cards = m_cards.Path(), .frames = pictures, .onPicture = [&](int picture) {
                       player.AtPicture(picture);
                   }});
        testing::internal::CaptureStdout();
        EXPECT_EQ(GameMain(1, arguments), 0);
        HostStop();
        testing::internal::GetCapturedStdout();
    }

    const TemporaryFolder m_cards;
};

TEST_F(CardControl, TheTestsOwnCardHoldsAGame) {
    Start({.disc = SAMPLE_DISC});
    std::vector<uint8_t> data(kGameSaveBytes);
    g_cardControl->StartLoad(data.data(), kGameSaveBytes);
    ASSERT_TRUE(RunUntil([] { return SayYes() == BSTATUS_LOADED; }, 200));
    QGM_GameSaveData save;
    save.Decode(std::span<const uint8_t, kGameSaveBytes>(data));
    EXPECT_NE(save.m_saveID, 0u);
}

TEST_F(CardControl, AsksForAReloadWhenACardComes) {
    const fs::path card = m_cards / "slot-a.card", drawer = m_cards / "drawer";
    StartWithCards();
    Frames(2);
    EXPECT_TRUE(g_cardControl->m_cardPresent) << "nothing was loaded yet";
    // Moving the file out of its slot's name takes the card out; moving it back puts it in again.
    fs::rename(card, drawer);
    Frames(2);
    EXPECT_FALSE(g_cardControl->m_cardPresent);

    std::vector<uint8_t> data(kGameSaveBytes);
    g_cardControl->StartLoad(data.data(), kGameSaveBytes);
    ASSERT_TRUE(IsAt(BSTATUS_NO_CARD));
    g_cardControl->EndProcess();
    EXPECT_EQ(g_cardControl->m_activeSlot, -1);
    Frames(2);
    EXPECT_FALSE(g_cardControl->m_cardPresent);
    fs::rename(drawer, card);
    Frames(1);
    EXPECT_TRUE(g_cardControl->m_cardPresent);

    g_cardControl->StartLoad(data.data(), kGameSaveBytes);
    // Twenty frames are shorter than this half second, so the load must still be idle after them.
    g_cardControl->m_pollDelay = 0.5f;
    Frames(20);
    EXPECT_EQ(g_cardControl->GetStatus(), BSTATUS_IDLE) << "it waits";
    ASSERT_TRUE(IsAt(BSTATUS_CARD_READY));
    g_cardControl->AbandonProcess();
    EXPECT_EQ(g_cardControl->m_activeSlot, 0);
    EXPECT_TRUE(g_cardControl->m_cardPresent) << "the load is still due";
}

TEST_F(CardControl, ClosingFinishesTheSave) {
    Progress whole;
    // The first run only measures at which pictures the first save was under way. The runs below
    // then close the game at the first, the middle and the last of these.
    PlayUntil(200, &whole);
    ASSERT_GT(whole.finished, 0);
    for (const int picture : {whole.savingFrom, (whole.savingFrom + whole.savingUntil) / 2, whole.savingUntil}) {
        // Without this, a 1 left by the run before could pass for the save of this one.
        fs::remove(m_cards / "slot-a.card");
        Progress progress;
        PlayUntil(picture, &progress);
        EXPECT_EQ(SavedGame(), 1) << picture;
    }
}

TEST_F(CardControl, AResetWaitsForTheSave) {
    StartWithCards();
    ASSERT_TRUE(RunUntil([] { return HeadIs("Model Viewer"); }));
    std::vector<uint8_t> data(kGameSaveBytes, 1);
    g_cardControl->StartSave(data.data(), kGameSaveBytes);
    ASSERT_TRUE(RunUntil([] { return SayYes() == BSTATUS_SAVING; }));
    // The reset isn't granted while the save runs. Once the viewer has gone, the status must
    // already be that of a finished save.
    EXPECT_FALSE(bResetCheck(BRESET_SOFT));
    ASSERT_TRUE(RunUntil([] { return !HeadIs("Model Viewer"); }));
    EXPECT_EQ(g_cardControl->GetStatus(), BSTATUS_SAVED);
}

// Named so that it runs first: a process that has run a game can't fork another.
using CardControlDeathTest = CardControl;

TEST_F(CardControlDeathTest, AGameIsThereWheneverTheProcessIsKilled) {
    constexpr int kKills = 4, kMostMicroseconds = 100'000;
    // The mapping is shared, so the parent sees what a killed child had counted. Its memory starts
    // as zeros, which are also the initial values of Progress.
    auto* progress = static_cast<Progress*>(
        mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    // Runs the program in a child and returns its wait status. _exit keeps the child from running
    // the exit handlers it inherited from the test.
    const auto run = [](const std::function<int()>& program) {
        const pid_t child = fork();
        if (child == 0) _exit(program());
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    };
    std::mt19937 random(718);
    int unfinished = 0;
    for (int i = 0; i < kKills; ++i) {
        const std::chrono::microseconds moment(random() % kMostMicroseconds);
        const int before = progress->begun;
        const int killed = run([&] {
            // Waits until a new save has begun, then up to a tenth of a second more. SIGKILL ends
            // the whole child, not just this thread, and leaves it no chance to tidy up.
            std::thread([=] {
                while (progress->begun == before) std::this_thread::sleep_for(std::chrono::microseconds(50));
                std::this_thread::sleep_for(moment);
                raise(SIGKILL);
            }).detach();
            PlayUntil(0, progress);
            return 0;
        });
        ASSERT_TRUE(WIFSIGNALED(killed));
        // Loading runs a game too, so it also needs a child, or the parent couldn't fork again.
        // The number comes back as an exit status, which holds only eight bits.
        const int game = WEXITSTATUS(run([&] { return SavedGame(); }));
        EXPECT_TRUE(game == progress->finished || game == progress->begun) << game;
        // Has to be counted before the next line changes finished. At least one kill must hit a
        // running save, or the test would prove nothing.
        unfinished += progress->begun != progress->finished;
        // The save may be complete on the card before the player could note it. With 7 begun, 6
        // finished and 7 found, the next round has to expect 7 or 8.
        progress->finished = game;
    }
    EXPECT_GT(unfinished, 0);
    munmap(progress, sizeof(Progress));
}
