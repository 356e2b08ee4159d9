#include "bKernel/kernel.h"
#include "console/card.h"
#include "console/host.h"
#include "logOf.h"
#include "temporaryFolder.h"

TEST(GameSave, APlayerStartsWithAnEmptyCardInTheFirstSlot) {
    const TemporaryFolder cards;
    HostStart({.cards = cards.Path()});
    LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA)); });
    EXPECT_EQ(CARDProbeEx(0, nullptr, nullptr), CARD_RESULT_READY);
    EXPECT_EQ(CARDProbeEx(1, nullptr, nullptr), CARD_RESULT_NOCARD);
    LogOf(bkShutdown);
    HostStop();
}
