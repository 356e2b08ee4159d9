#include <algorithm>

#include "core/controller.h"
#include "gameTest.h"
#include "resources/stringTable.h"
#include "states/screens.h"

class NameEntry : public GameTest {};

// The presses are the first letters of left, right, up and down, and the buttons a and b. The cursor begins on the
// arrow, in the last row and column.
TEST_F(NameEntry, ChangesANameOnlyWhenItIsAccepted) {
    const struct {
        std::string name, presses, result;
    } cases[] = {
        {"P1    ", "a", "P1    "},     // at once
        {"P1    ", "daua", "P1H   "},  // past the lower edge
        {"P1    ", "rala", "P13   "},  // and past the right one
        {"P1    ", "lara", "P19   "},
        {"P1    ", "dabbbua", "P1    "},  // emptied, then accepted
        {"P1    ", "bbb", "P1    "},      // left
        {"GARNO ", "bbdaua", std::string("GARH\0 ", 6)},
        {"      ", "daaaaaaa", "HHHHHH"},  // the cursor goes to the arrow by itself
    };
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded; }));
    g_gameStateStack->PushState<QGM_ResourceGameState>("Below");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.presses);
        char name[6];
        std::ranges::copy(c.name, name);
        OpenNameEntry(name);
        for (const char press : c.presses) {
            ASSERT_TRUE(HeadIs("Name Entry"));
            Press({&press, 1});
        }
        Frames(1);
        EXPECT_TRUE(HeadIs("Below"));
        EXPECT_EQ(std::string(name, 6), c.result);
    }
}
