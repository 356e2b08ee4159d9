// The rules of the garbage games without pictures: how fair they are, how long they last, and what is worth how
// much.
#include <gtest/gtest.h>

#include <cmath>

#include "minigameMatches.h"
#include "modes/minigames/garbage/garbageRules.h"

namespace {

// The middle chute is reached by holding nothing.
constexpr uint32_t kHolds[] = {1u << QGM_BUTTON_LEFT, 0, 1u << QGM_BUTTON_RIGHT};  // by chute

// Chooses five times a second what is worth most; what arrives soon counts far more than what comes later.
class Person {
  public:
    // Between two choices the last pad is returned unchanged, so a direction stays held for 12
    // steps.
    QGM_SeatPad Play(const QGM_GarbageRules& rules, int step) {
        constexpr int kStepsPerChoice = 12;
        // Pieces beyond 620 are skipped, so the divisor below is at least 25 squared and never
        // zero. A piece worth 1 with 50 to go counts 1 / 2500, more than one worth 2 with 100 to
        // go, 2 / 10000.
        constexpr float kTooLate = 620, kArrived = 645;
        if (step % kStepsPerChoice) return m_pad;
        std::array<float, kGarbageChutes> worth = {};
        for (const QGM_GarbagePiece& piece : rules.m_pieces) {
            if (piece.seat != 0 || piece.fallen > kTooLate) continue;
            worth[piece.chute] += float(Worth(rules, piece)) / std::pow(kArrived - piece.fallen, 2.f);
        }
        // On a tie the first chute wins, so with nothing falling the person holds left.
        m_pad.held = kHolds[std::ranges::max_element(worth) - worth.begin()];
        return m_pad;
    }

  private:
    // An omrah of another seat counts against its chute, which makes an empty one the better
    // choice. Other junk is worth more in a row: a second meat straight after the first gives 2 *
    // 2 = 4.
    static int Worth(const QGM_GarbageRules& rules, const QGM_GarbagePiece& piece) {
        if (rules.HasOmrahs()) return piece.owner == 0 ? 1 : -1;
        const QGM_GarbageEater& eater = rules.m_eaters[0];
        return (piece.kind + 1) * (piece.kind == eater.lastKind ? eater.sameInARow + 1 : 1);
    }

    QGM_SeatPad m_pad;
};

enum Player { COMPUTER, PERSON, SLEEPER };

// Only the first seat changes between person, computer and sleeper; a sleeper's pad stays empty
// for the whole match. Each match gets new rules and a new person, so no held button is carried
// over.
MatchWins Play(int variant, Player first) {
    return PlayMatches(("garbage " + std::to_string(variant)).c_str(), [&](QGM_Seats seats) {
        seats[0].isAI = first == COMPUTER;
        QGM_GarbageRules rules(seats, variant);
        Person person;
        int step = 0;
        for (; !rules.IsOver(); ++step) rules.Step({first == PERSON ? person.Play(rules, step) : QGM_SeatPad{}});
        return MatchEnd{rules.GetPoints(), {}, step};
    });
}

}  // namespace

TEST(Garbage, ComputersAreEquallyGoodInEverySeat) {
    for (const int variant : {1, 2}) {
        const MatchWins wins = Play(variant, COMPUTER);
        // Four seats, so a fair share is a quarter.
        for (const double share : wins.bySeat) EXPECT_NEAR(share, 0.25, 0.03);
    }
}

TEST(Garbage, WhoChoosesWellIsAheadAndWhoSleepsIsNot) {
    for (const int variant : {1, 2}) {
        EXPECT_GT(Play(variant, PERSON).bySeat[0], 0.5);
        EXPECT_LT(Play(variant, SLEEPER).bySeat[0], 0.05);
    }
}

// Puts a piece right in front of the eater, in the chute where it stands, so that a single step
// has it eaten. Chute, height and speed of the argument are overwritten; only seat, kind and owner
// count.
static void Feed(QGM_GarbageRules& rules, const QGM_GarbagePiece& piece) {
    QGM_GarbagePiece& place = rules.m_pieces.back();
    place = piece;
    place.chute = rules.m_eaters[piece.seat].chute;
    place.fallen = 625;
    place.speed = 6;
    rules.Step({});
}

TEST(Garbage, TheSameJunkAgainIsWorthMore) {
    const auto feed = [](std::initializer_list<QGM_EGarbageKind> junk) {
        // New rules for each list, or the row of the last one would go on.
        QGM_GarbageRules rules({}, 1);
        std::vector<int> gains;
        for (const int kind : junk) {
            Feed(rules, {.seat = 0, .kind = kind});
            gains.push_back(rules.m_eaters[0].now.gain);
        }
        return gains;
    };
    constexpr auto apple = QGM_GARBAGE_APPLE, meat = QGM_GARBAGE_MEAT, tin = QGM_GARBAGE_TIN;
    EXPECT_EQ(feed({apple, apple, apple, meat, meat}), (std::vector{1, 2, 3, 2, 4}));
    // The factor stops at 5: the fifth tin gives 3 * 5 = 15 and the sixth no more.
    EXPECT_EQ(feed({tin, tin, tin, tin, tin, tin}), (std::vector{3, 6, 9, 12, 15, 15}));
}

TEST(Garbage, WhoEatsAnothersOmrahPaysAQuarter) {
    // A quarter of 100 is 25, which goes to the rival; a quarter of 3 rounds down to nothing. Of
    // 150 it would be 37, but the rival at 190 needs just 10 to reach 200 and win. One's own omrah
    // brings 5, and 198 stops at 200. A winner of -1 means that the match goes on.
    const struct {
        int owner, had, rivalHad;  // the first seat eats, the second one is the rival
        int has, rivalHas, winner;
    } cases[] = {{1, 100, 20, 75, 45, -1},
                 {1, 3, 0, 3, 0, -1},
                 {1, 150, 190, 140, 200, 1},  // no more than the other needs
                 {0, 100, 20, 105, 20, -1},
                 {0, 198, 20, 200, 20, 0}};
    for (const auto& c : cases) {
        QGM_GarbageRules rules({}, 2);
        rules.m_eaters[0].points = c.had;
        rules.m_eaters[1].points = c.rivalHad;
        Feed(rules, {.seat = 0, .kind = QGM_GARBAGE_OMRAH, .owner = c.owner});
        EXPECT_EQ(rules.GetPoints(), (QGM_PerSeat<int>{c.has, c.rivalHas}));
        EXPECT_EQ(rules.GetWinner(), c.winner);
    }
}
