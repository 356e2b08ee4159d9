// The tool that goes through battles and rooms, with a judge: all must load, live and end without a mistake, and
// leave nothing behind.
#include <climits>
#include <sstream>

#include "core/frameInfo.h"
#include "debug/debugDisplay.h"
#include "gameTest.h"
#include "memoryUse.h"
#include "modes/minigames/minigameTable.h"
#include "modes/tools/autoTest.h"
#include "progress/minigames.h"
#include "resources/packageManager.h"
#include "resources/stringTable.h"
#include "states/screens.h"

namespace {

// Put into g_gameData before the tool starts and compared at the end, so that a tool that leaves
// its own room number behind is noticed.
constexpr int kPlayedRoom = 5;

// Battles, or a district in both forms of its rooms.
struct Part {
    const char* name;
    // A part with battles = 0 is a district: the test asks only this number which of the two it
    // has to watch. The last battle is firstBattle + battles - 1, so 8 and 8 mean rows 8 to 15.
    int firstBattle = 0, battles = 0;
    int district = 0;
};
constexpr Part kParts[] = {
    {.name = "FirstBattles", .firstBattle = 0, .battles = 8},
    {.name = "LastBattles", .firstBattle = 8, .battles = 8},
    {.name = "GreenTown", .district = QGM_LEVEL_RESIDENTIAL},
    {.name = "Plumbrook", .district = QGM_LEVEL_PLUMBROOKDAY},
    {.name = "NightTown", .district = QGM_LEVEL_PLUMBROOKNIGHT},
    {.name = "TheWorks", .district = QGM_LEVEL_CONSTRUCTION},
    {.name = "VossasBase", .district = QGM_LEVEL_VOSSABASE},
};

// Looks at the whole stack, since a state that isn't on top may only be covered by one that it
// opened. It compares addresses and never reads the state, which may be gone by then.
bool IsOnStack(const QGM_GameState* state) { return std::ranges::count(g_gameStateStack->m_states, state); }

}  // namespace

class WalkThrough : public GameTest, public testing::WithParamInterface<int> {
  protected:
    void StartTest() {
        Start({.disc = SAMPLE_DISC, .blind = true});
        ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
        // Has to be set before the tool is pushed, so that the tool finds a story that it could
        // spoil.
        g_gameData.m_room = kPlayedRoom;
        m_test = g_gameStateStack->PushState<QGM_AutoTest>("Auto Test");
        GoOn(QGM_AUTOTEST_BATTLES);  // now the game has what it keeps from then on, such as room for music
    }

    // Lets the tool open one thing and waits until that, and all that it opened, has gone.
    void GoOn(int phase) {
        // The phase says what the tool opens next. As soon as something else is on top it is set
        // to DONE, or the tool would open the next thing when it comes back. A complaint ends the
        // watching, as a state that hangs would never give way.
        m_test->m_phase = phase;
        RunUntil([&] { return g_gameStateStack->m_head != m_test; }, 100);
        m_test->m_phase = QGM_AUTOTEST_DONE;
        while (g_gameStateStack->m_head != m_test && m_complaints.empty()) WatchHead();
        const MemoryUse now = MeasureFlushed();
        // Compared with the step just before, not with the start, so the trace names the battle or
        // room that kept the memory. A single byte is enough.
        if (now.heap > m_before.heap) Complain("memory was lost: %d bytes", now.heap - m_before.heap);
        if (now.sound > m_before.sound) Complain("memory of sounds was lost: %d bytes", now.sound - m_before.sound);
        m_before = now;
        // Comes before the assertion, which leaves the method: otherwise the complaints that
        // explain it would stay unsaid.
        Judge();
        ASSERT_EQ(g_gameStateStack->m_head, m_test);
    }

    void WatchBattles(int first, int end) {
        // Nothing here counts up: the tool itself moves m_battleRow on. Lost memory alone doesn't
        // stop the loop, only a fatal failure does, such as a tool that isn't on top again.
        for (m_test->m_battleRow = first; m_test->m_battleRow < end && !HasFatalFailure();) {
            SCOPED_TRACE("battle " + std::to_string(m_test->m_battleRow));
            GoOn(QGM_AUTOTEST_BATTLES);
        }
    }

    void WatchRooms(int district) {
        for (const int phase : {QGM_AUTOTEST_FINISHEDROOMS, QGM_AUTOTEST_UNFINISHEDROOMS}) {
            m_test->m_room = 0;
            for (m_test->m_district = district; m_test->m_district == district && !HasFatalFailure();) {
                // The name is made before GoOn, because the tool moves m_room on while it works,
                // and m_district after the last room.
                SCOPED_TRACE(RoomPackageName(QGM_ELevel(district), m_test->m_room) +
                             (phase == QGM_AUTOTEST_FINISHEDROOMS ? ", finished" : ", unfinished"));
                GoOn(phase);
            }
            // Only behind the last district are there no rooms left. There one more frame has to
            // take the tool to the next phase, whose number is one higher.
            if (m_test->m_district < QGM_LEVEL_COUNT) continue;
            m_test->m_phase = phase;
            Frames(1);
            EXPECT_EQ(m_test->m_phase, phase + 1) << "there are no more rooms";
        }
    }

    QGM_AutoTest* m_test = nullptr;

  private:
    template <class... T>
    void Complain(const char* format, T... arguments) {
        m_complaints.push_back(FormatText(format, arguments...));
    }

    void WatchHead() {
        constexpr float kLongestLoading = 30, kGrace = 1;  // seconds
        QGM_GameState* const state = g_gameStateStack->m_head;
        // Copied, because the state may be deleted by the time that a complaint needs its name.
        const std::string name = state->m_name;
        // Two clocks, so that slow loading isn't taken for a state that hangs. With
        // m_timeoutSeconds = 3 it may live for 4 seconds, not counting up to 30 of loading.
        float loading = 0, alive = 0;
        bool isLoaded = false;
        while (g_gameStateStack->m_head == state) {
            isLoaded = g_packageManager->FinishedLoadingNeeded();
            (isLoaded ? alive : loading) += g_frame.m_frameTime;
            if (loading > kLongestLoading) return Complain("%s isn't loaded", name.c_str());
            if (alive > state->m_timeoutSeconds + kGrace) return Complain("%s doesn't end", name.c_str());
            Frames(1);
        }
        // A state that opened another one while it was loading is still on the stack, and that is
        // no mistake.
        if (!isLoaded && !IsOnStack(state)) Complain("%s has ended before it was there", name.c_str());
    }

    MemoryUse MeasureFlushed() {
        // The order matters: what is still loading or sounding can't be given back yet, and what
        // the package manager keeps would look like lost memory.
        RunUntil([] { return g_packageManager->FinishedLoading(); });
        Frames(60);  // what still sounds fades away
        g_packageManager->Flush(0);
        return MeasureMemory();
    }

    // While the log is captured a failure would be lost in it.
    void Judge() {
        // This ends the running capture, so the failures below reach the real output. A new
        // capture has to begin at the end, or the next call would have none to fetch.
        const std::string log = testing::internal::GetCapturedStdout();
        std::istringstream lines(log);
        for (std::string line; std::getline(lines, line);)
            for (const char* fault : {"***", "Could not", "Unknown"})
                if (line.find(fault) != line.npos) m_complaints.push_back(line);
        for (const std::string& complaint : m_complaints) ADD_FAILURE() << complaint;
        if (!m_complaints.empty()) std::fputs(log.c_str(), stdout);
        m_complaints.clear();
        testing::internal::CaptureStdout();
    }

    // So high that the first measurement can't complain. It becomes the measure for the second.
    MemoryUse m_before = {INT_MAX, INT_MAX};
    std::vector<std::string> m_complaints;
};

TEST_P(WalkThrough, FindsNothing) {
    const Part& part = kParts[GetParam()];
    StartTest();
    if (part.battles)
        WatchBattles(part.firstBattle, part.firstBattle + part.battles);
    else
        WatchRooms(part.district);
    // The tool gets two frames to go and to put back what it changed, before the room is compared.
    m_test->RequestShutdown();
    Frames(2);
    EXPECT_EQ(g_gameData.m_room, kPlayedRoom) << "the story that was played goes on as before";
}

// The parameter is an index into kParts, and the name there becomes the end of the test's name, so
// it may have only letters and digits.
INSTANTIATE_TEST_SUITE_P(, WalkThrough, testing::Range(0, int(std::size(kParts))),
                         [](const auto& test) { return kParts[test.param].name; });

// All of it in one sitting, with minigames between battles and rooms, in half of the heap: what was there before
// goes when something new needs its place.
class WalkInOneSitting : public GameTest {
  protected:
    void PlayMinigames(QGM_GameState* test) {
        test->m_openedTimeout = 3;
        for (int game = 0; game < kMinigameVariants; ++game) {
            // All four players are computers and there is one round, so each game ends without
            // anybody at a pad.
            SG_Player_States computers = {.isAI = {1, 1, 1, 1}, .numRounds = 1};
            OpenMinigames(&computers, game);
            ASSERT_TRUE(RunUntil([&] { return g_gameStateStack->m_head == test; })) << "game " << game;
        }
    }
};

TEST_F(WalkInOneSitting, FindsPlaceForEverything) {
    constexpr int kHeap = 30 << 20, kMostFrames = 100'000;
    Start({.disc = SAMPLE_DISC, .blind = true});
    ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
    {
        // The memory is held until the end of this block, so the game is shut down with its whole
        // heap again. 30 << 20 are 31,457,280 bytes.
        HeldMemory held;
        held.Leave(kHeap);
        auto* test = g_gameStateStack->PushState<QGM_AutoTest>("Auto Test");
        // Nobody sets the phase here: the tool goes on by itself, and the minigames come in while
        // it pauses. These are expectations, not assertions, so that the log is still read after a
        // failure.
        EXPECT_TRUE(RunUntil([&] { return test->m_phase == QGM_AUTOTEST_PAUSE; }, kMostFrames));
        PlayMinigames(test);
        EXPECT_TRUE(RunUntil([&] { return test->m_phase == QGM_AUTOTEST_DONE; }, kMostFrames));
    }
    const std::string log = End();
    EXPECT_EQ(log.find("***"), log.npos) << log;
}
