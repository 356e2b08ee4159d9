// A sequence of steps: what their actions see and in which order they run.
#include "core/steps.h"

#include <string>

namespace {

// Each action adds its word to the log and each change of step a '|', so the log shows the order
// in which QGM_Steps calls them.
struct Race {
    enum { READY, SET, GO, HOME };

    void Changed() { log += '|'; }
    void Ready() { log += "ready "; }
    void Wait() {
        if (steps.GetTime() >= 0.5f) steps.Begin(SET);
        log += '.';
    }
    void Leave() { log += "leaves "; }
    void Set() {  // passes on at once, and still ends what it does
        // The later call wins: HOME is never entered, and the log goes straight on to GO.
        steps.Begin(HOME);
        steps.Begin(GO);
        log += "set ";
    }
    void Go() { log += "go "; }

    static std::span<const QGM_StepRow<Race>> Rows() {
        static constexpr QGM_StepRow<Race> kRows[] = {{READY, &Race::Ready, &Race::Wait, &Race::Leave},
                                                      {SET, &Race::Set, nullptr, &Race::Leave},
                                                      {GO, &Race::Go},
                                                      {HOME}};
        return kRows;
    }

    std::string log;
    // The steps call their actions on the object given here, so a Race has to stay where it was
    // made.
    QGM_Steps<Race> steps{this, Rows(), &Race::Changed};
};

}  // namespace

TEST(Steps, NeedARowEach) {
    Race race;
    EXPECT_DEATH(race.steps.Begin(-2), "core/steps.h:.*assert");
}

TEST(Steps, FollowEachOtherWhenTheirActionsHaveReturned) {
    Race race;
    // Before the first Begin there is no step, which GetStep reports as -1, and an update runs no
    // action.
    race.steps.Update(1);
    EXPECT_EQ(race.steps.GetStep(), -1);
    race.steps.Begin(Race::READY);
    for (int frame = 0; frame < 4; ++frame) race.steps.Update(0.25f);
    // Wait sees the times 0, 0.25 and 0.5, hence three dots. The third update asks for SET, yet
    // its dot still comes before "leaves", and SET passes on to GO within the same update. That
    // update's quarter second and the fourth's then make up GO's time of 0.5.
    EXPECT_EQ(race.log, "|ready ...leaves |set leaves |go ");
    EXPECT_EQ(race.steps.GetStep(), Race::GO);
    EXPECT_FLOAT_EQ(race.steps.GetTime(), 0.5f);
}
