// Walks by pads alone, as the texts in walks/ tell: see walkText.h.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>

#include "exploreTest.h"
#include "progress/cheats.h"
#include "progress/gameData.h"
#include "rooms/storyRoom.h"
#include "walkText.h"

namespace {

using RoomAndHero = std::tuple<std::string, int>;

std::string NameOf(const testing::TestParamInfo<RoomAndHero>& test) {
    const auto& [file, character] = test.param;
    return file.substr(file.find('/') + 1) + (character == QGM_CHAR_HALDEN ? "_halden" : "_lorna");
}

const auto kHeroes = testing::Values(int(QGM_CHAR_LORNA), int(QGM_CHAR_HALDEN));

class Walks : public ExploreTest, public testing::WithParamInterface<RoomAndHero> {
  protected:
    void OpenMenu(const std::string& cards = "") {
        const char* folder = std::getenv("WALK_PICTURES");  // to look at: one a second
        HostOptions options = {.disc = SAMPLE_DISC, .cards = cards, .blind = !folder};
        for (int i = 0; folder && i < 999; ++i)
            options.shots.push_back({60 * i + 1, std::string(folder) + "/" + std::to_string(1000 + i) + ".png"});
        Start(options);
        ASSERT_TRUE(PressUntil([] { return HeadIs("Front End"); }));
        g_gameData.m_character = std::get<int>(GetParam());
    }
    std::vector<Walk> GetWalks() const { return ReadWalks(std::get<std::string>(GetParam())); }

    // What goes wrong, or nothing.
    std::string Try(const std::function<void()>& play) const {
        try {
            play();
        } catch (const std::exception& error) {
            return std::string(error.what());
        }
        return "";
    }

    static void ExpectScenesSeen(int district) {
        constexpr int kScenes[QGM_LEVEL_COUNT] = {5, 4, 3, 4, 4};
        for (int scene = 1; scene <= kScenes[district]; ++scene)
            EXPECT_TRUE(g_gameSave.m_bonus.IsCutsceneViewed(district, scene)) << district << ", scene " << scene;
    }

    Walker m_player;
};

TEST_P(Walks, Succeeds) {
    OpenMenu();
    EXPECT_EQ("", Try([&] {
                  for (const Walk& walk : GetWalks())
                      for (const WalkStep& step : walk.steps) Take(m_player, walk, step);
              }));
}

INSTANTIATE_TEST_SUITE_P(, Walks, testing::Combine(testing::ValuesIn(ListWalks("")), kHeroes), NameOf);

// ---- Whole districts

class DistrictWalks : public Walks {
  protected:
    // One visit of a room. A new process shows that nothing but the card keeps the game.
    void PlayInNewProcess(const Walk& walk, size_t& next) {
        const size_t first = next;
        while (next < walk.steps.size() && walk.steps[next++].words[0] != "leave") {
        }
        const pid_t game = fork();
        if (!game) {
            OpenMenu(m_disc / "card");
            const std::string error = Try([&] {
                if (first) m_player.LoadGame();
                TakeWithRetries(m_player, walk, first, next);
                if (next < walk.steps.size()) m_player.SaveGame();
            });
            EXPECT_EQ(error, "");
            End();
            std::fflush(stdout);
            std::_Exit(HasFailure());
        }
        int status = 0;
        waitpid(game, &status, 0);
        ASSERT_EQ(status, 0) << "line " << walk.steps[first].line;
    }
};

TEST_P(DistrictWalks, SucceedInOneGoWithAllScenes) {
    OpenMenu();
    const Walk walk = GetWalks().at(0);
    int district = 0;
    EXPECT_EQ("", Try([&] {
                  Take(m_player, walk, walk.steps[0]);
                  district = g_gameData.m_district;
                  TakeWithRetries(m_player, walk, 1, walk.steps.size());
              }));
    ExpectScenesSeen(district);
}

TEST_P(DistrictWalks, SucceedWithTheGameLoadedInEachRoom) {
    const Walk walk = GetWalks().at(0);
    for (size_t next = 0; next < walk.steps.size() && !HasFailure();) PlayInNewProcess(walk, next);
}

INSTANTIATE_TEST_SUITE_P(, DistrictWalks, testing::Combine(testing::ValuesIn(ListWalks("districts/")), kHeroes),
                         NameOf);

// ---- The whole story

class StoryWalk : public Walks {};

// Each district goes on where the one before has ended. With WALK_FIGHTS=1 it is the game as people play it.
TEST_P(StoryWalk, LeadsFromTheTitleToTheCredits) {
    OpenMenu();
    for (const char* name : {"green_town", "plumbrook", "the_works", "night_town", "vossas_base"}) {
        const Walk walk = ReadWalks(std::string("districts/") + name).at(0);
        const size_t first = walk.steps[0].words[1] == "title" ? 0 : 1;
        ASSERT_EQ("", Try([&] { TakeWithRetries(m_player, walk, first, walk.steps.size()); })) << name;
    }
    for (int district = 0; district < QGM_LEVEL_COUNT; ++district) ExpectScenesSeen(district);
}

INSTANTIATE_TEST_SUITE_P(, StoryWalk, testing::Combine(testing::Values("story"), kHeroes), NameOf);

// ---- Dead ends

// Whatever a player has done in a room, it can still be solved: after he has played about at random, and begun anew
// where that is possible, the walk that fits what he has achieved must succeed. WALK_SEARCH_SECONDS=300 lets him
// play longer, and also begin at the places where one goes on after a lost life.
class DeadEnds : public Walks {
  protected:
    void SetUp() override {
        const char* seconds = std::getenv("WALK_SEARCH_SECONDS");
        if (!seconds) return;
        m_seconds = std::stof(seconds);
        m_everywhere = true;
    }

    // The entrance at which the walk begins, and the numbers of respawn areas.
    std::vector<int> FindStarts() const {
        std::vector<int> starts = {-1};
        for (const auto& area : RoomNow()->m_respawnAreas)
            if (m_everywhere && area) starts.push_back(area->number);
        return starts;
    }
    void BeginAt(const Walk& walk, int respawn) {
        Take(m_player, walk, walk.steps[0]);
        if (respawn == -1) return;
        g_gameData.m_respawn = respawn;
        RoomNow()->Restart();
        m_player.Wait(0.1f);
        m_player.AwaitWalk();
    }

    // In a place behind a closed gate, from where he gets neither on nor back: no such visit leads there.
    bool IsCutOff(const WalkStep& next) const {
        return std::ranges::none_of(RoomNow()->m_collision.m_blocks, [&](const auto& block) {
            const bool isWayBack =
                block->m_kind == QGM_BLOCK_EXIT && block->m_doorNumber == g_gameData.m_enteredFrom;
            const bool isGoal = next.words.size() > 1 && block->m_name == next.words[1];
            return (isWayBack || isGoal) && m_player.CanReach(block->m_name);
        });
    }

    // false when that ended the district. Whoever leaves the room comes back by the door where he began.
    bool PlayAbout(int room) {
        const int district = g_gameData.m_district, door = g_gameData.m_enteredFrom;
        g_cheat.m_livesHeld = 1;
        m_player.PlayAbout(m_random, m_seconds);
        g_cheat.m_livesHeld = 0;
        if (!RoomNow() || g_gameData.m_district != district) return false;
        m_player.AwaitWalk();  // he may just be leaving
        if (g_gameData.m_room != room) {
            g_gameData.m_respawn = -1;  // it is an area of the other room
            RoomNow()->ChangeArea(room, district, g_gameData.m_room);
            m_player.Wait(0.1f);
            g_gameData.m_enteredFrom = door;
            RoomNow()->Restart();
            m_player.Wait(0.1f);
            m_player.AwaitWalk();
        } else if (CanBeReset()) {
            m_player.BeginAnew();
        }
        return true;
    }

    void Solve(const std::vector<Walk>& walks) {
        const Walk& fitting = FindFittingWalk(walks);
        bool isGone = false;
        for (const WalkStep& step : fitting.steps) {
            const std::string& what = step.words[0];
            if (what == "go") isGone = IsGone(step.words[1]);
            if (what == "from" || (isGone && (what == "go" || what == "fight" || what == "lose"))) continue;
            const std::string error = Try([&] { Take(m_player, fitting, step); });
            if (!error.empty() && (what != "push" || CanBeReset())) throw std::runtime_error(error);
        }
    }
    static bool CanBeReset() { return FindRoomRow(g_gameData.m_district, g_gameData.m_room).canBeReset; }

    std::mt19937 m_random{1};
    float m_seconds = 10;
    bool m_everywhere = false;
};

TEST_P(DeadEnds, AreNone) {
    OpenMenu();
    const std::vector<Walk> walks = GetWalks();
    for (const Walk& walk : walks) {
        std::vector<int> starts = {-1};
        for (size_t i = 0; i < starts.size(); ++i) {
            const std::string error = Try([&] {
                BeginAt(walk, starts[i]);
                if (!RoomNow()) return;  // the district ends here
                if (i == 0) starts = FindStarts();
                if (starts[i] != -1 && IsCutOff(walk.steps.at(1))) return;
                if (PlayAbout(g_gameData.m_room)) Solve(walks);
            });
            ASSERT_EQ(error, "") << "after a visit as in line " << walk.steps[0].line << ", respawn " << starts[i];
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, DeadEnds, testing::Combine(testing::ValuesIn(ListWalks("")), testing::Values(0)),
                         NameOf);

}  // namespace
