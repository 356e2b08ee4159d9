// Walks by pads alone, as the texts in walks/ tell: see walkText.h.
#include "exploreTest.h"
#include "progress/gameData.h"
#include "walkText.h"

namespace {

class Walks : public ExploreTest, public testing::WithParamInterface<std::tuple<std::string, int>> {
  protected:
    void OpenMenu() {
        Start({.disc = SAMPLE_DISC, .blind = true});
        ASSERT_TRUE(PressUntil([] { return HeadIs("Front End"); }));
    }

    Walker m_player;
};

TEST_P(Walks, Succeeds) {
    OpenMenu();
    const auto& [file, character] = GetParam();
    g_gameData.m_character = character;
    try {
        for (const Walk& walk : ReadWalks(file))
            for (const WalkStep& step : walk.steps) Take(m_player, walk, step);
    } catch (const std::exception& error) {
        FAIL() << error.what() << " (" << m_player.Where() << ")";
    }
}

std::string NameOf(const testing::TestParamInfo<std::tuple<std::string, int>>& test) {
    const auto& [file, character] = test.param;
    return file + (character == QGM_CHAR_HALDEN ? "_halden" : "_lorna");
}

INSTANTIATE_TEST_SUITE_P(, Walks,
                         testing::Combine(testing::ValuesIn(ListWalks()),
                                          testing::Values(int(QGM_CHAR_LORNA), int(QGM_CHAR_HALDEN))),
                         NameOf);

}  // namespace
