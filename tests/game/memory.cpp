// The rules of Wimbo's cards without pictures: how fair they are, how long they last, and who may turn what.
#include <gtest/gtest.h>

#include <algorithm>
#include <deque>

#include "minigameMatches.h"
#include "modes/minigames/memory/memoryRules.h"

namespace {

constexpr uint32_t kA = 1u << QGM_BUTTON_A;

// Of a pad that steers the marker there; 0 when it has arrived.
uint32_t WayTo(int card, int cursor) {
    // Cards are numbered row by row. Only one direction comes back per call, the column first and
    // the row once the column is right, so callers ask again after each step.
    const int x = card % kMemoryColumns - cursor % kMemoryColumns;
    const int y = card / kMemoryColumns - cursor / kMemoryColumns;
    if (x) return 1u << (x > 0 ? QGM_BUTTON_RIGHT : QGM_BUTTON_LEFT);
    return y ? 1u << (y > 0 ? QGM_BUTTON_DOWN : QGM_BUTTON_UP) : 0;
}

// Keeps the cards in mind that it saw last, and turns one in about a second.
class Person {
  public:
    explicit Person(size_t memory) : m_memory(memory) {}

    QGM_SeatPad Play(const QGM_MemoryRules& rules) {
        constexpr int kThought = 15, kRest = 10;  // steps
        const QGM_MemoryPlayer& me = rules.m_players[0];
        // Looks in every step, even while it waits or has no turn, or it would miss cards. What
        // others turn counts only in the variant with turns.
        for (int seat = 0; seat < kSeats; ++seat)
            if (seat == 0 || rules.TakesTurns()) See(rules.m_players[seat].now);
        // The wait runs down only in steps in which it could act, since the earlier conditions end
        // the test first. A wait of 15 gives 15 empty pads, and the 16th call goes on.
        if (!rules.HasTurn(0) || me.openSteps || m_wait-- > 0) return {};
        // Another player may have taken the goal while the marker was on its way; then it thinks
        // again.
        if (m_goal == kNoCard || rules.GetCard(m_goal) == QGM_CARD_TAKEN) {
            m_goal = Choose(rules, me.first);
            m_wait = kThought;
            return {};
        }
        if (const uint32_t way = WayTo(m_goal, me.cursor)) return {.held = way};
        // The button is down for this one step. Dropping the goal and resting releases it, and a
        // new press is needed for the next card.
        m_goal = kNoCard;
        m_wait = kRest;
        return {.held = kA};
    }

  private:
    template <class Events>
    void See(const Events& now) {
        for (const int card : {now.turned, now.missed}) {
            if (card == kNoCard) continue;
            // A card seen again moves to the back instead of standing there twice. With a memory
            // of 3, the cards 1, 2, 3 and then 1 leave 2, 3, 1; card 4 then pushes out 2.
            std::erase(m_seen, card);
            m_seen.push_back(card);
            if (m_seen.size() > m_memory) m_seen.pop_front();
        }
    }

    int Choose(const QGM_MemoryRules& rules, int first) const {
        const auto isFree = [&](int card) { return card != first && rules.GetCard(card) != QGM_CARD_TAKEN; };
        const auto isTwin = [&](int a, int b) { return a != b && rules.GetFace(a) == rules.GetFace(b); };
        // With a card open, it looks for a remembered twin of that card. With none open, it begins
        // with a remembered card whose twin it remembers too.
        for (const int card : m_seen) {
            if (!isFree(card)) continue;
            if (first != kNoCard && isTwin(card, first)) return card;
            if (first == kNoCard && std::ranges::any_of(m_seen, [&](int other) { return isTwin(card, other); }))
                return card;
        }
        int card;
        // A remembered card is turned down 19 times out of 20, so that mostly unknown ones come
        // up. The one time left lets the loop end when it remembers every free card. At least one
        // card has to be free.
        do card = bmRand() % kMemoryCards;
        while (!isFree(card) || (std::ranges::count(m_seen, card) && bmRand() % 20));
        return card;
    }

    const size_t m_memory;
    std::deque<int> m_seen;
    int m_goal = kNoCard;
    int m_wait = 0;
};

// Without a memory a computer sits there, too.
struct Figures {
    MatchWins wins;
    // Without the tenth of the matches at either end.
    double shortest = 1e9, longest = 0;  // seconds
};
Figures Measure(int variant, size_t memory) {
    Figures figures;
    std::vector<double> seconds;
    const std::string title = "memory " + std::to_string(variant);
    figures.wins = PlayMatches(
        title.c_str(),
        [&](QGM_Seats seats) {
            // A memory of 0 leaves the first seat to a computer, and its pad stays empty.
            seats[0].isAI = !memory;
            QGM_MemoryRules rules(seats, variant, SG_AI_EASY);
            Person person(memory);
            int steps = 0;
            // The limit ends a match that would never be over; it then counts with the points it
            // has.
            for (; !rules.IsOver() && steps < 100000; ++steps)
                rules.Step({memory ? person.Play(rules) : QGM_SeatPad{}});
            seconds.push_back(steps * kStepSeconds);
            return MatchEnd{rules.GetPoints()};
        },
        memory ? 300 : 1000);
    // Of 300 matches these are the ones at index 30 and 270 by length, so a few odd matches don't
    // move the limits.
    std::ranges::sort(seconds);
    figures.shortest = seconds[seconds.size() / 10];
    figures.longest = seconds[seconds.size() * 9 / 10];
    fprintf(stderr, "          memory of %zu cards; most matches last %.0f to %.0f s\n", memory, figures.shortest,
            figures.longest);
    return figures;
}

}  // namespace

TEST(Memory, ComputersAreEquallyGoodInEverySeatAndPeopleWithAGoodMemoryWin) {
    constexpr struct {
        int variant;
        double shortest, longest;
        size_t poor, good;  // memories
        double least;       // share of the matches that the good one wins
    } kCases[] = {{1, 45, 95, 3, 6, 0.6}, {2, 200, 400, 5, 8, 0.4}};
    for (const auto& c : kCases) {
        const Figures computers = Measure(c.variant, 0);
        for (const double share : computers.wins.bySeat) EXPECT_NEAR(share, 0.25, 0.04);
        EXPECT_GT(computers.shortest, c.shortest);
        EXPECT_LT(computers.longest, c.longest);
        // PlayMatches sets the same random seed each time, so both memories begin with the same
        // numbers.
        const double poor = Measure(c.variant, c.poor).wins.bySeat[0];
        const double good = Measure(c.variant, c.good).wins.bySeat[0];
        EXPECT_GT(good, c.least);
        EXPECT_LT(poor, good);
    }
}

// Two people, no computers.
class MemoryPeople : public testing::Test {
  protected:
    // Seats 2 and 3 are out, so that nothing but the test turns cards.
    static QGM_MemoryRules Begin(int variant) {
        QGM_Seats seats;
        for (int seat = 2; seat < kSeats; ++seat) seats[seat] = {.isAI = true, .plays = false};
        return {seats, variant, SG_AI_EASY};
    }
    // The other seats have empty pads in these steps, so two players can't act at once through
    // this.
    static void Hold(QGM_MemoryRules& rules, int seat, uint32_t buttons, int steps = 1) {
        QGM_SeatPads pads;
        pads[seat].held = buttons;
        for (int i = 0; i < steps; ++i) rules.Step(pads);
    }
    static void Turn(QGM_MemoryRules& rules, int seat, int card) {
        while (const uint32_t way = WayTo(card, rules.m_players[seat].cursor)) Hold(rules, seat, way);
        Hold(rules, seat, kA);
        // Released for a step, since a button that stays down wouldn't turn the next card.
        Hold(rules, seat, 0);
    }
    // Another card with the same face, or with another one.
    static int Find(const QGM_MemoryRules& rules, int card, bool isTwin) {
        // Cards that are taken don't count, so a pair found earlier isn't offered again.
        const auto fits = [&](int other) {
            return other != card && rules.GetCard(other) != QGM_CARD_TAKEN &&
                   (rules.GetFace(other) == rules.GetFace(card)) == isTwin;
        };
        // Has no end if nothing fits; the caller has to know that such a card is left.
        int other = 0;
        while (!fits(other)) ++other;
        return other;
    }
};

TEST_F(MemoryPeople, AHeldButtonTurnsOneCardWhileTheMarkerMovesOn) {
    QGM_MemoryRules rules = Begin(1);
    Hold(rules, 0, kA | 1u << QGM_BUTTON_RIGHT, 60);
    EXPECT_EQ(rules.m_players[0].first, 0);
    EXPECT_EQ(rules.m_players[0].second, kNoCard);
    EXPECT_EQ(rules.m_players[0].cursor, 5);
}

TEST_F(MemoryPeople, ACardThatTwoHaveTurnedBelongsToWhoFindsItsTwin) {
    QGM_MemoryRules rules = Begin(1);
    Turn(rules, 0, 0);
    Turn(rules, 1, 0);
    // A miss for the second player, while the first one still has card 0 open. The 60 steps that
    // follow are there for the missed cards to turn back.
    Turn(rules, 1, Find(rules, 0, false));
    Hold(rules, 0, 0, 60);
    EXPECT_EQ(rules.GetCard(0), QGM_CARD_TURNED) << "the first player still needs it";
    // Both have card 0 open again. The first player's pair then has to take it from the second
    // one's hand, too.
    Turn(rules, 1, 0);
    Turn(rules, 0, Find(rules, 0, true));
    EXPECT_EQ(rules.GetPoints(), (QGM_PerSeat<int>{1}));
    EXPECT_EQ(rules.m_players[1].first, kNoCard);
}

TEST_F(MemoryPeople, APairKeepsTheTurnAndAMissOrALongWaitPassesIt) {
    QGM_MemoryRules rules = Begin(2);
    // Only seats 0 and 1 play, so 1 minus one of them is the other.
    const int player = rules.GetTurn(), other = 1 - player;
    Turn(rules, player, 0);
    Turn(rules, player, Find(rules, 0, true));
    EXPECT_EQ(rules.GetTurn(), player);
    // The pair is gone, so the miss needs a card that is still there.
    int card = 0;
    while (rules.GetCard(card) == QGM_CARD_TAKEN) ++card;
    Turn(rules, player, card);
    Turn(rules, player, Find(rules, card, false));
    EXPECT_EQ(rules.GetTurn(), other);
    // Lets the missed cards turn back before one of them is turned again.
    Hold(rules, other, 0, 60);
    Turn(rules, other, card);
    // Twenty seconds without a move, with one card open: the turn passes and the card goes back
    // down.
    Hold(rules, other, 0, 20 * 60);
    EXPECT_EQ(rules.GetTurn(), player);
    EXPECT_EQ(rules.GetCard(card), QGM_CARD_DOWN);
}
