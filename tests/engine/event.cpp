/*
 * Follows a named event from raising to receipt: the fixture starts the event system with one
 * event, and the tests attach callbacks or queues to it, raise it and compare what arrived.
 * Callbacks report into shared or static variables, while queues are drained with bkPopEvent. The
 * last test checks the parsing of hexadecimal text and needs no events.
 */
#include "bKernel/event.h"

#include <gtest/gtest.h>

#include <string>

#include "logOf.h"

namespace {

class Events : public testing::Test {
  protected:
    Events() {
        bInitEvents();
        bkCreateEvent("Door");
    }
    ~Events() { bShutdownEvents(); }
};

std::string g_calls;

// Joins name, text, fourth word and context: "open", 7 and "a" give "Door:open7a ". A null text
// becomes "-", null data 0.
void Note(const char* event, const char* text, const _TBEventData* data, void* context) {
    g_calls += std::string(event) + ":" + (text ? text : "-") + std::to_string(data ? data->words[3] : 0) +
               static_cast<const char*>(context) + " ";
}

TEST_F(Events, ReachTheirClientsInOrder) {
    EXPECT_TRUE(bkCreateEvent("Door"));
    char first[] = "a", second[] = "b";
    bkTrapEventCallback("Door", Note, first);
    bkTrapEventCallback("Door", Note, second);
    _TBEventData data{{0, 0, 0, 7}};
    EXPECT_TRUE(bkGenerateEvent("Door", "open", &data, 1));
    EXPECT_EQ(g_calls, "Door:open7a Door:open7b ");

    bkDeleteEventTraps("Door");
    // Deleting the traps leaves the event itself, so raising it succeeds with nobody listening.
    EXPECT_TRUE(bkGenerateEvent("Door", nullptr, nullptr, 0));
    EXPECT_EQ(g_calls, "Door:open7a Door:open7b ");
    EXPECT_FALSE(bkGenerateEvent("Window", nullptr, nullptr, 1));
    EXPECT_EQ(bkTrapEventCallback("Window", Note, first), nullptr);
}

TEST_F(Events, QueuesKeepWhatTheirFlagsSay) {
    struct {
        uint32_t flags;
        const char* popped;
        bool loses;
    } cases[] = {
        {0, "12", true},
        {BQUEUE_NEWEST_FIRST, "21", true},
        {BQUEUE_DROP_OLDEST, "23", false},
        {BQUEUE_DROP_OLDEST | BQUEUE_NEWEST_FIRST, "32", false},
    };
    // Three events meet a queue of two. Without BQUEUE_DROP_OLDEST the newcomer "3" is refused and
    // logged; with it "1" gives way silently. BQUEUE_NEWEST_FIRST just turns the popping order: 2
    // and 3 come out as "32".
    for (const auto& c : cases) {
        _TBEventClient* queue = bkTrapEventQueue("Door", 2, c.flags);
        std::string log = LogOf([] {
            _TBEventData data{{0x1F, 2, 3, 4}};
            for (const char* text : {"1", "2", "3"}) bkGenerateEvent("Door", text, &data, 1);
        });
        const char* loss = "Event 'Door' lost parameters '3' '0000001f 00000002 00000003 00000004'";
        EXPECT_EQ(Contains(log, loss), c.loses) << log;

        std::string popped;
        char text[256];
        _TBEventData data;
        while (bkPopEvent(queue, text, &data)) popped += text;
        EXPECT_EQ(popped, c.popped);
        EXPECT_EQ(data.words[3], 4);

        bkGenerateEvent("Door", nullptr, nullptr, 1);
        ASSERT_TRUE(bkPopEvent(queue, text, &data));
        EXPECT_STREQ(text, "");
        EXPECT_EQ(data.words[3], 0);
        bkDeleteEventClient(queue);
    }
}

TEST_F(Events, CallbacksMayRaiseAndDelete) {
    // Static, because lambdas without captures are needed to convert to plain function pointers.
    static _TBEventClient* next;
    static int calls;
    bkCreateEvent("Bell");
    bkTrapEventCallback(
        "Bell", [](auto...) { calls++; }, nullptr);
    bkTrapEventCallback(
        "Door",
        [](auto...) {
            bkGenerateEvent("Bell", nullptr, nullptr, 1);
            // The nested event is over here, but the outer callback still runs, so a flag cleared
            // by the inner one would fail.
            EXPECT_TRUE(bInsideEventCallback());
            // Deletes a client that is still waiting for its turn in this delivery; its callback
            // must not run.
            bkDeleteEventClient(next);
        },
        nullptr);
    next = bkTrapEventCallback(
        "Door", [](auto...) { FAIL(); }, nullptr);
    bkTrapEventCallback(
        "Door", [](auto...) { bkDeleteEvent("Door"); }, nullptr);
    EXPECT_TRUE(bkGenerateEvent("Door", nullptr, nullptr, 1));
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(bInsideEventCallback());
    EXPECT_FALSE(bkGenerateEvent("Door", nullptr, nullptr, 1));
}

TEST(EventText, ReadsHexadecimal) {
    EXPECT_EQ(bkHexToInt32("0000001f and more"), 31u);
    // The G still takes the eighth place but adds nothing: 1 * 16 + 0 = 16.
    EXPECT_EQ(bkHexToInt32("0000001G"), 16u);
    EXPECT_EQ(bkHexToInt32("DeadBeef"), 0xDEADBEEFu);
}

}  // namespace
