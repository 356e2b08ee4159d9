// The rules of the shooting gallery without pictures: how fair they are, how long they last, and whether what is
// seen under a cursor is hit.
#include <gtest/gtest.h>

#include <cmath>

#include "gameTest.h"
#include "minigameMatches.h"
#include "modes/minigames/target/vossaRules.h"
#include "resources/actorResource.h"

namespace {

constexpr int kDifficulty = 1;
constexpr uint32_t kFires = 1u << QGM_BUTTON_A;

// Needs a moment to see the nearest board, turns the cursor to it and fires.
class Person {
  public:
    // Whole steps, rounded down. Choose copies them into m_wait whenever it looks for a target.
    explicit Person(float seconds) : m_steps(int(seconds / kStepSeconds)) {}

    // One step of play. The board chosen earlier is kept while it is up; after the wait he steers
    // towards it, and fires on the first step that finds the cursor less than kHit pixels from its
    // middle.
    QGM_SeatPad Play(const QGM_VossaRules& rules) {
        constexpr float kHit = 8, kFullPush = 60;  // pixels
        const QGM_VossaCursor& cursor = rules.m_cursors[0];
        if (m_target < 0 || !rules.m_targets[m_target].IsUp()) Choose(rules, cursor);
        // With m_wait at 3 two calls give an empty pad and the third one acts; 0 and 1 act at
        // once. Without a target the wait isn't counted down.
        if (m_target < 0 || --m_wait > 0) return {};
        const auto [x, y] = WayTo(rules.m_targets[m_target], cursor);
        const bool fires = std::hypot(x, y) < kHit;
        if (fires) m_target = -1;
        // 30 pixels away give half a push, 60 or more a full one. y changes sign between cursor
        // and stick.
        return {.x = std::clamp(x / kFullPush, -1.f, 1.f),
                .y = std::clamp(-y / kFullPush, -1.f, 1.f),
                .pressed = fires ? kFires : 0};
    }

  private:
    static std::array<float, 2> WayTo(const QGM_VossaTarget& target, const QGM_VossaCursor& cursor) {
        const auto [x, y] = target.GetMiddle();
        return {x - cursor.x, y - cursor.y};
    }

    void Choose(const QGM_VossaRules& rules, const QGM_VossaCursor& cursor) {
        float nearest = 1000;
        m_target = -1;
        // Set even if no board is found, so the full wait begins on the step that first finds one.
        m_wait = m_steps;
        for (int i = 0; i < kVossaStanding; ++i) {
            const QGM_VossaTarget& target = rules.m_targets[i];
            const auto [x, y] = WayTo(target, cursor);
            if (!target.IsUp() || !IsToBeHit(target.GetKind()) || std::hypot(x, y) >= nearest) continue;
            nearest = std::hypot(x, y);
            m_target = i;
        }
    }

    const int m_steps;
    int m_target = -1, m_wait = 0;
};

MatchWins Play(int variant, float personsSeconds = 0) {
    return PlayMatches(("target " + std::to_string(variant)).c_str(), [&](QGM_Seats seats) {
        // 0 seconds stands for no person: the computer plays seat 0 as well.
        seats[0].isAI = personsSeconds == 0;
        QGM_VossaRules rules(seats, variant, kDifficulty);
        Person person(personsSeconds);
        int step = 0;
        for (; !rules.IsOver(); ++step) rules.Step({personsSeconds ? person.Play(rules) : QGM_SeatPad{}});
        return MatchEnd{rules.GetPoints(), {}, step};
    });
}

}  // namespace

TEST(Vossa, ComputersAreEquallyGoodInEverySeat) {
    for (const int variant : {1, 2}) {
        const MatchWins wins = Play(variant);
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.03);
    }
}

TEST(Vossa, WhoIsQuickWinsAndWhoIsSlowDoesNot) {
    EXPECT_GT(Play(1, 0.5f).bySeat[0], 0.9);
    EXPECT_GT(Play(2, 0.75f).bySeat[0], 0.8);
    // The same match as above, but with half a second more to react, turns more than 0.8 into less
    // than 0.2.
    EXPECT_LT(Play(2, 1.25f).bySeat[0], 0.2);
}

// From every seat, near the edges too, and whatever other boards are up.
TEST(Vossa, WhatIsUnderTheCursorIsHit) {
    constexpr float kEdge = 4;
    QGM_Seats seats;
    for (int robot = 0; robot < kVossaStanding; ++robot) {
        for (int corner = 0; corner < 4; ++corner) {
            QGM_VossaRules rules(seats, 1, kDifficulty);
            // Every board goes up, so that a neighbour could take the shot, and is stepped until
            // its first corner is within 1 of its full height.
            for (QGM_VossaTarget& target : rules.m_targets) {
                target.Raise(false, false);
                while (target.GetCorners()[0][1] < target.GetPlace()[1] + kVossaBoardSize - 1) target.Step();
            }
            const auto [x, y] = kVossaView.PixelOf(rules.m_targets[robot].GetCorners()[corner]);
            const auto middle = rules.m_targets[robot].GetMiddle();
            for (int seat = 0; seat < kSeats; ++seat) {
                // A copy for each seat, so that one shot doesn't change the boards for the next.
                QGM_VossaRules shot = rules;
                // Moves from the corner towards the middle: corner 100 and middle 130 give 104,
                // corner 160 gives 156.
                shot.m_cursors[seat].x = x + (x < middle[0] ? kEdge : -kEdge);
                shot.m_cursors[seat].y = y + (y < middle[1] ? kEdge : -kEdge);
                QGM_SeatPads pads;
                pads[seat].pressed = kFires;
                std::vector<int> hits;
                for (int step = 0; step < 40; ++step) {
                    shot.Step(pads);
                    // The button is down for one step; the other 39 leave the shot time to land.
                    pads = {};
                    for (const auto& hit : shot.m_now.hits) hits.push_back(hit.target);
                }
                // Exactly one hit, on this board: none, two or a neighbour's fails.
                EXPECT_EQ(hits, std::vector{robot}) << "seat " << seat << ", corner " << corner;
            }
        }
    }
}

// A board whose model is missing stands where it would have stood with it.
TEST_F(GameTest, VossasRobotsStandWhereTheRulesExpectThem) {
    Start({.disc = SAMPLE_DISC}, {"mode", "minigames", "game", "target"});
    const auto actors = [] {
        std::map<std::string, QGM_ActorResource*> actors;
        // The cast below needs this state; until it is there the map is empty and PressUntil goes
        // on.
        if (!HeadIs("VossaGame")) return actors;
        auto* state = static_cast<QGM_ResourceGameState*>(g_gameStateStack->m_head);
        for (QGM_Resource* resource : state->m_resourceLists[QGM_RESOURCE_ACTOR])
            if (resource->m_loaded) actors[resource->m_name] = static_cast<QGM_ActorResource*>(resource);
        return actors;
    };
    ASSERT_TRUE(PressUntil([&] { return actors().size() > kVossaRobots; }));
    for (const QGM_VossaRobot& robot : kVossaGallery) {
        float place[4] = {};
        // A model that isn't loaded gives null here, which the next line catches.
        QGM_ActorResource* actor = actors()[robot.model];
        ASSERT_TRUE(actor && actor->GetNodePosition(actor->m_rootNode, place)) << robot.model;
        for (int axis = 0; axis < 3; ++axis) EXPECT_NEAR(place[axis], robot.place[axis], 1) << robot.model;
    }
}
