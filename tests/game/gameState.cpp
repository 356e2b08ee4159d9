/*
 * Pushes states onto the game's stack, asks them to leave and runs frames, while the states write
 * down each construction, activation, deactivation and destruction. Requests take effect in
 * mainFrame, so the tests compare the notes after a frame. Calls() empties the notes, which makes
 * every comparison cover only what happened since the last one. Other tests look at memory running
 * out, at who owns a new resource, and at pausing by scripted pads.
 */
#include "states/gameState.h"

#include "core/controller.h"
#include "core/frameInfo.h"
#include "gameTest.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"

namespace {

// Lies outside the states, because their destructors write here too.
std::string g_calls;

// Notes what happens to it under its letter.
class Noted : public QGM_ResourceGameState {
  public:
    // Keeps the pointer, not a copy, so the letter has to outlive the state; the tests pass string
    // literals.
    explicit Noted(const char* letter) : QGM_ResourceGameState(letter), m_letter(letter) { Note('+'); }
    ~Noted() override { Note('-'); }
    int Activate() override {
        Note('a');
        return QGM_ResourceGameState::Activate();
    }
    int Deactivate() override {
        Note('d');
        return QGM_ResourceGameState::Deactivate();
    }

  private:
    void Note(char what) { g_calls = g_calls + m_letter + what + ' '; }
    const char* m_letter;
};

Noted* Push(const char* letter) { return g_gameStateStack->PushState<Noted>(letter); }

std::string Calls() { return std::exchange(g_calls, ""); }

}  // namespace

// Its constructor makes a resource while another state lies above.
struct Nested : QGM_ResourceGameState {
    // Pushes B while it is itself still being constructed, so B is at the top when the script is
    // made.
    Nested() : QGM_ResourceGameState("Nested") {
        above = Push("B");
        script = g_resourceManager->AddMiscResource<QGM_ScriptResource>(QGM_MISC_BOOT, "own");
    }
    Noted* above;
    QGM_ScriptResource* script;
};

struct Plain : QGM_GameState {
    Plain() : QGM_GameState("Plain") {}
};

class GameStates : public GameTest {
  protected:
    // Nothing but test states on the stack.
    void StartEmpty() {
        // The game starts with states of its own, which would otherwise be mixed into the order
        // and the numbers in the names.
        Start();
        g_gameStateStack->DeleteAll();
    }
};

TEST_F(GameStates, LeaveTogetherAndWakeOnlyTheOneBelow) {
    StartEmpty();
    Push("A");
    Noted* b = Push("B");
    Noted* c = Push("C");
    // The old head is put to sleep before the new state is even constructed.
    EXPECT_EQ(Calls(), "A+ Aa Ad B+ Ba Bd C+ Ca ");
    EXPECT_EQ(c->m_name, "C [3]");

    b->RequestShutdown();
    mainFrame();
    EXPECT_EQ(Calls(), "");  // not the head
    c->RequestShutdown();
    mainFrame();
    // B asked earlier but had to wait until C above it left. It goes in the same frame without
    // being woken, so its Deactivate runs a second time with no Activate between.
    EXPECT_EQ(Calls(), "Cd C- Bd B- Aa ");
}

TEST_F(GameStates, NextStateTakesThePlaceOfOneThatLeaves) {
    StartEmpty();
    Push("A");
    Noted* b = Push("B");
    Calls();
    b->RequestShutdown();
    // Is taken up in the frame in which B leaves. A is not woken for it, only deactivated once
    // more, and the new state gets the number 2 that B had.
    g_gameStateStack->m_nextState = QGM_NEXT_DEATH;
    mainFrame();
    EXPECT_EQ(Calls(), "Bd B- Ad ");
    EXPECT_TRUE(HeadIs("Death [2]"));
    EXPECT_EQ(g_gameStateStack->m_nextState, QGM_NEXT_NONE);
}

TEST_F(GameStates, NinthIsNeverMade) {
    StartEmpty();
    for (int i = 0; i < kMaxGameStates; ++i) ASSERT_TRUE(Push("S"));
    Calls();
    // Turned down before anything happens: no constructor runs and the head is not put to sleep.
    EXPECT_EQ(Push("X"), nullptr);
    EXPECT_EQ(Calls(), "");
    mainFrame();
    EXPECT_NE(End().find("No room for a state above 'S [8]'"), std::string::npos);
    // Only the head is deactivated at the end, then all eight are destroyed. End() has to run
    // before Calls(), or the destructors would be missing.
    std::string end;
    for (int i = 0; i < kMaxGameStates; ++i) end += "S- ";
    EXPECT_EQ(Calls(), "Sd " + end);  // the end wakes nobody
}

TEST_F(GameStates, PackagesMakeWayForThem) {
    PutPackages({{"large", {{"data", "", std::vector<uint8_t>(1 << 20)}}}});
    StartEmpty();
    std::vector<void*> blocks;
    // Halves the size whenever no block of it fits any more, from 16 MiB down to 32 bytes, so that
    // hardly a scrap of the heap remains.
    const auto fillHeap = [&] {
        for (uint32_t bytes = 16 << 20; bytes >= 32; bytes /= 2)
            while (void* block = bkHeapAlloc(bytes, BHEAP_DATA)) blocks.push_back(block);
    };
    Push("A");
    g_packageManager->SetPackagePriority("large", QGM_PRIORITY_NEEDED);
    ASSERT_TRUE(RunUntil([] { return g_packageManager->IsPackageLoaded("large"); }));
    fillHeap();
    // With the heap full, this succeeds only because the loaded package is thrown out.
    Noted* b = Push("B");
    ASSERT_TRUE(b);
    EXPECT_FALSE(g_packageManager->IsPackageLoaded("large"));
    // Takes what the package gave back; now there is nothing left to unload, and both a state and
    // a resource fail with a null pointer.
    fillHeap();
    EXPECT_EQ(Push("C"), nullptr);
    EXPECT_EQ(g_resourceManager->AddMiscResource<QGM_ScriptResource>(QGM_MISC_BOOT, "script"), nullptr);
    Calls();
    b->RequestShutdown();
    g_gameStateStack->m_nextState = QGM_NEXT_DEATH;
    mainFrame();
    EXPECT_EQ(Calls(), "Bd B- Aa ");  // nobody came in its place
    // Has to happen before End(), which fails the test if memory is left over. The failed state is
    // not tried again once there is room, so A stays the head.
    for (void* block : blocks) bkHeapFree(block);
    Frames(5);
    EXPECT_TRUE(HeadIs("A"));
    const std::string log = End();
    EXPECT_NE(log.find("No memory for a state above 'B [2]'"), std::string::npos);
    EXPECT_NE(log.find("no memory for a resource"), std::string::npos);
}

TEST_F(GameStates, OwnWhatTheirConstructorsCreate) {
    StartEmpty();
    // The game has scripts of its own, so the test counts from here.
    const int scripts = g_resourceManager->GetCount(QGM_RESOURCE_SCRIPT);
    const auto add = [] { return g_resourceManager->AddMiscResource<QGM_ScriptResource>(QGM_MISC_BOOT, "later"); };
    Nested* state = g_gameStateStack->PushState<Nested>();
    EXPECT_EQ(state->script->m_owner, state);
    EXPECT_EQ(add()->m_owner, state->above);
    state->above->RequestShutdown();
    mainFrame();
    // B took the later script with it; the one that Nested made in its constructor remains.
    EXPECT_EQ(g_resourceManager->GetCount(QGM_RESOURCE_SCRIPT), scripts + 1);
    EXPECT_EQ(add()->m_owner, state);
}

TEST_F(GameStates, PlainOnesRunWithoutAPauseMenu) {
    Start({.pads = "5-6 1 start\n"});
    g_gameStateStack->DeleteAll();
    Plain* state = g_gameStateStack->PushState<Plain>();
    // A state that is no QGM_ResourceGameState does not become the owner of what is made while it
    // is the head.
    EXPECT_FALSE(g_resourceManager->AddMiscResource<QGM_ScriptResource>(QGM_MISC_BOOT, "script")->m_owner);
    Frames(30);
    EXPECT_GT(state->m_timer, 0);
    EXPECT_FALSE(state->m_paused);
    state->RequestShutdown();
    mainFrame();
    EXPECT_FALSE(g_gameStateStack->m_head);
}

TEST_F(GameStates, StartPausesAndBackGoesOn) {
    // Two presses of start on the first pad: the one at 30 pauses, the one at 60 goes on.
    Start({.pads = "30-31 1 start\n60-61 1 start\n"});
    g_gameStateStack->DeleteAll();
    Noted* state = Push("A");
    ASSERT_TRUE(RunUntil([&] { return state->m_paused; }, 60));
    const float timer = state->m_timer;
    Frames(5);
    // Exactly equal, since the timer stands still during a pause.
    EXPECT_EQ(state->m_timer, timer);
    EXPECT_TRUE(RunUntil([&] { return !state->m_paused; }, 60));
    Frames(1);
    EXPECT_GT(state->m_timer, timer);
}

TEST_F(GameStates, PadThatIsPulledOutPauses) {
    Start({.pads = "30-40 1 off\n"});
    g_gameStateStack->DeleteAll();
    Noted* state = Push("A");
    EXPECT_TRUE(RunUntil([&] { return state->m_paused; }, 60));
}
