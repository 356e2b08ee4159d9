/*
 * Checks that picking up a battery piece sets the current room's bit in its district's mask, and
 * that the maximum charge follows from the pieces of two districts together.
 */
#include "room/exploreHud.h"

#include "gameTest.h"
#include "progress/gameData.h"
#include "room/explore.h"

class ExploreHud : public GameTest {};

TEST_F(ExploreHud, TheBatteryGrowsWithEveryThirdPiece) {
    Start({.disc = SAMPLE_DISC, .blind = true}, {"mode", "explore", "district", "3", "room", "5"});
    ASSERT_TRUE(PressUntil([] { return HeadIsRoom(); }));
    QGM_BatteryMeter& meter = *static_cast<QGM_Explore*>(g_gameStateStack->m_head)->m_hud.battery;
    // The new piece of district 3 adds to these: 0b11 holds two, so it is the third and takes the
    // maximum from 100 to 125; with 0b11111 it is the sixth and gives 150.
    const struct {
        uint8_t found;  // rooms of the first district
        int grows, max;
    } cases[] = {{0, 0, 100}, {0b1, 0, 100}, {0b11, 1, 125}, {0b111, 0, 125}, {0b11111, 1, 150}};
    for (const auto& [found, grows, max] : cases) {
        g_gameData.m_batteryPowerUps[0] = found;
        // The previous pass left bit 5 set here.
        g_gameData.m_batteryPowerUps[3] = 0;
        EXPECT_EQ(meter.PowerUp(), grows) << int(found);
        EXPECT_EQ(g_gameData.m_batteryPowerUps[3], 1 << 5);
        EXPECT_EQ(g_gameData.m_garage.m_batteryMax, max) << int(found);
    }
}
