/*
 * Checks how a team of robots picks its animations and carries health to and from the garage. Meet
 * writes small packages, starts the game, replaces its states with one bare stage and sets up the
 * team there. After that the tests give orders such as intro, attack or recoil, let frames run
 * until the team reports the end, and ask which animation plays. The models hold little more than
 * names and frame ranges, so a test sees which move was chosen, not how it looks.
 */
#include "modes/battle/teams/battleTeam.h"

#include "gameTest.h"
#include "models/actorImage.h"
#include "progress/battleInfo.h"
#include "resources/packageManager.h"

namespace {

// Two robots with most moves, one that only breathes, and a boss.
class Stage : public QGM_ResourceGameState, public QGM_RobotAudience {
  public:
    // Puts its own data in place of the game's and gives all robots the same 100 health and 40
    // damage, so the expected figures don't depend on a real script.
    Stage() : QGM_ResourceGameState("Stage") {
        g_robotData = &m_script;
        for (auto& robot : m_script.m_robots) robot = {.maxHealth = 100, .maxDamage = 40};
    }
    // The data is a member of the stage, so the global is cleared before it goes.
    ~Stage() override { g_robotData = nullptr; }

    // The team isn't a state on the stack, so its host has to pass each update on to it.
    void Update() override {
        m_team.Update();
        QGM_ResourceGameState::Update();
    }
    // Counts the calls, so that a test can tell when a recoil was reported as over.
    void ReturnToAttackCamAfterRecoil() override { ++m_recoveries; }

    QGM_BattleScriptResource m_script{NameCRC{}, "battlescript.txt"};
    QGM_BattleTeam m_team;
    int m_recoveries = 0;
};

std::vector<uint8_t> Model(const std::vector<const char*>& anims) {
    ActorSource robot = {.nodes = {{.name = "root"}}};
    // Each animation gets ten frames of its own: the third one runs from 20 to 29. As the ranges
    // don't overlap, the time of the root node also tells which animation is shown.
    for (int i = 0; i < int(anims.size()); ++i) robot.segments.push_back({anims[size_t(i)], i * 10, i * 10 + 9});
    return StoreActor(robot);
}

}  // namespace

class BattleTeams : public GameTest {
  protected:
    // Sets up a team from nothing. With writeBack left at 0 the robots are only borrowed from the
    // garage; the test of the charge passes 1.
    void Meet(std::vector<QGM_ERobot> robots, int writeBack = 0) {
        const std::vector<const char*> moves = {"breathe",
                                                "breathehurt",
                                                "attack1",
                                                "attack2",
                                                "attack3",
                                                "attack4",
                                                "attack1b",
                                                "recoilweak",
                                                "recoilweak2",
                                                "recoilstrong",
                                                "entrance",
                                                "outofbattle",
                                                "knockedout",
                                                "statedead",
                                                "statechangea",
                                                "statechangeb",
                                                "explode",
                                                "reform",
                                                "powerup",
                                                "powerdown",
                                                "idle1",
                                                "resultshappy",
                                                "recoilintoloopstrong",
                                                "recoilloopstrong",
                                                "recoiloutofloopstrong"};
        // The packages have to be on the disc before the game starts. Hoplin gets a single move,
        // and Calamor one package for all three forms.
        PutPackages({{"robots\\garno", {{"garno.obe", "ACTR", Model(moves)}}},
                     {"robots\\garnoplus", {{"garnoplus.obe", "ACTR", Model(moves)}}},
                     {"robots\\mowlet", {{"mowlet.obe", "ACTR", Model(moves)}}},
                     {"robots\\calamor", {{"calamor.obe", "ACTR", Model(moves)}}},
                     {"robots\\hoplin", {{"hoplin.obe", "ACTR", Model({"breathe"})}}}});
        Start();
        // Clears away the states that the game began with, so that the stage is alone on the
        // stack.
        g_gameStateStack->DeleteAll();
        m_stage = g_gameStateStack->PushState<Stage>();
        constexpr uint8_t kVariants[3] = {};
        Team().SetupTeam(robots, kVariants, &g_gameData.m_garage, writeBack, 0);
        Team().SetAllPackagePriorities();
        // The tests ask for animations at once, so the models have to be there before Meet
        // returns.
        RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); });
    }
    QGM_BattleTeam& Team() { return m_stage->m_team; }
    bool Plays(QGM_ERobotAnimations anim) { return Team().GetCurrentRobotResource()->IsPlaying(anim); }
    void Finish() {
        // Animations here are ten frames long, so a limit of 100 is reached only if the team fails
        // to report an end.
        EXPECT_TRUE(RunUntil([&] { return Team().AnimEnded() != 0; }, 100));
    }
    // The order matters: m_selected is a wish, SwitchToSelectedRobot makes it the current robot,
    // and AnimIntro then plays for that one. AnimOutro belongs before this, while the old robot is
    // still current.
    void SendIn(int robot) {
        Team().m_selected = robot;
        Team().SwitchToSelectedRobot();
        Team().AnimIntro();
    }

    Stage* m_stage = nullptr;
};

TEST_F(BattleTeams, HealthComesFromTheGarageAndGoesBack) {
    Meet({QGM_ROBOT_GARNO, QGM_ROBOT_MOWLET}, 1);
    // Garno enters with the charge from the garage and not with the 100 that the script allows
    // him.
    EXPECT_EQ(Team().m_robots[0].health, 25) << "what a new game starts with";
    EXPECT_EQ(Team().m_robots[1].health, 100);
    Team().m_robots[0].health = 7;
    Team().StoreCharge();
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_GARNO], 7);
    EXPECT_EQ(g_gameData.m_garage.m_charge[QGM_ROBOT_MOWLET], 100);

    constexpr QGM_ERobot kOther[] = {QGM_ROBOT_HOPLIN};
    constexpr uint8_t kVariants[3] = {};
    // A second setup is ignored as a whole: Garno stays, although Hoplin and no garage are passed.
    Team().SetupTeam(kOther, kVariants, nullptr, 0, 0);
    EXPECT_EQ(Team().m_robots[0].robot, QGM_ROBOT_GARNO) << "set up once";
}

TEST_F(BattleTeams, RobotsLeaveAndComeInTheirOwnWay) {
    Meet({QGM_ROBOT_GARNO, QGM_ROBOT_GARNOPLUS, QGM_ROBOT_MOWLET});
    Team().AnimIntro();
    EXPECT_TRUE(Plays(QGM_RANIM_INTOBATTLE)) << "by its other name";
    // The selected robot is already the current one, so nobody has to leave.
    EXPECT_FALSE(Team().AnimOutro());
    // The moves depend on the pair. Garno turns into his plus form by powering up and comes back
    // by powering down, after which he just breathes. Any change with Mowlet, in either direction,
    // uses the common exit and entrance.
    const struct {
        int next;
        QGM_ERobotAnimations out, in;
    } changes[] = {{1, QGM_RANIM_POWERUP, QGM_RANIM_REFORM},
                   {0, QGM_RANIM_POWERDOWN, QGM_RANIM_BREATHE},
                   {2, QGM_RANIM_OUTOFBATTLE, QGM_RANIM_INTOBATTLE},
                   {1, QGM_RANIM_OUTOFBATTLE, QGM_RANIM_INTOBATTLE}};
    for (const auto& change : changes) {
        // Kept because SendIn changes the current robot, and the one that left still has to be
        // checked.
        const QGM_BattleRobotResource* before = Team().GetCurrentRobotResource();
        // Set before the outro, since the way out depends on who comes next.
        Team().m_selected = change.next;
        EXPECT_TRUE(Team().AnimOutro());
        EXPECT_TRUE(Plays(change.out)) << change.next;
        Finish();
        SendIn(change.next);
        EXPECT_EQ(Plays(change.in), change.in != QGM_RANIM_BREATHE) << "which doesn't keep anyone waiting";
        Finish();
        // The drawn flags are checked one frame after the change, when the stage has been updated
        // again.
        Frames(1);
        EXPECT_FALSE(before->m_flags & QGM_ACTOR_DRAWN);
        EXPECT_TRUE(Team().GetCurrentRobotResource()->m_flags & QGM_ACTOR_DRAWN);
    }
    Team().m_selected = 0;
    EXPECT_TRUE(Team().AnimOutro());
    SendIn(0);
    // No outro is played before this change, and still Mowlet has to use the common entrance,
    // whatever the change before it looked like.
    SendIn(2);
    EXPECT_TRUE(Plays(QGM_RANIM_INTOBATTLE)) << "after a knock-out nobody leaves first";
}

TEST_F(BattleTeams, AttacksShowTheirStrengthAndVary) {
    Meet({QGM_ROBOT_MOWLET});
    // Strength picks the move and the last one is avoided. A full 40 gives move 0, then 1, then 0
    // again; 30 gives 1, then 2; a weak 1 gives 2 because 3 was just shown. A killing blow gets
    // move 0 even with a damage of 1.
    const struct {
        int damage, kills, attack;
    } attacks[] = {{40, 0, 0}, {40, 0, 1}, {40, 0, 0}, {30, 0, 1}, {30, 0, 2}, {15, 0, 3}, {1, 0, 2}, {1, 1, 0}};
    for (const auto& a : attacks) {
        // The result numbers the attacks of all robots in one row, four to each: robot times 4
        // plus the move.
        EXPECT_EQ(Team().AnimAttack(a.damage, a.kills), 4 * QGM_ROBOT_MOWLET + a.attack) << &a - attacks;
        EXPECT_TRUE(Plays(QGM_ERobotAnimations(QGM_RANIM_ATTACK1 + a.attack)));
    }
}

TEST_F(BattleTeams, HitsAreFeltAndKnockDown) {
    Meet({QGM_ROBOT_MOWLET});
    Team().AnimIntro();
    // Weak recoils take turns, so two hits in a row don't look alike, and afterwards the robot
    // breathes again without a further order.
    for (QGM_ERobotAnimations anim : {QGM_RANIM_RECOILWEAK2, QGM_RANIM_RECOILWEAK, QGM_RANIM_RECOILWEAK2}) {
        EXPECT_FALSE(Team().AnimRecoil(0, 0));
        EXPECT_TRUE(Plays(anim));
        Finish();
        EXPECT_TRUE(Team().GetCurrentRobotResource()->IsBreathing());
    }
    // The count stands at 1 after all three recoils, not at 3.
    EXPECT_EQ(m_stage->m_recoveries, 1);

    Team().AnimRecoilLoop(1);
    // A loop also counts as ended for those who wait, though the robot is still held in it. It
    // gets out only through FinishUpRecoil, and that exit is what raises the count.
    Finish();
    EXPECT_FALSE(Team().GetCurrentRobotResource()->IsBreathing());
    Team().FinishUpRecoil();
    EXPECT_TRUE(Plays(QGM_RANIM_RECOILOUTOFLOOPSTRONG));
    Finish();
    EXPECT_EQ(m_stage->m_recoveries, 2);

    // An attack that showed no hit, then one whose end was skipped.
    Team().m_robots[0].health = 0;
    // The root node's time stands for the pose, which makes it possible to check that a robot lies
    // still.
    auto frame = [&] { return Team().GetCurrentRobotResource()->m_rootNode->time; };
    // With no health left this goes straight to the lying pose and skips the fall.
    Team().AttackSkippedRecoil();
    const int lying = frame();
    // An order to breathe must not raise a robot that is knocked out.
    Team().AnimBreathe(1);
    Frames(5);
    EXPECT_EQ(frame(), lying) << "it lies there";
    // The fall is played from its start, so the frame differs until the skip puts the robot back
    // into the same pose.
    EXPECT_TRUE(Team().AnimRecoil(1, 0));
    Frames(2);
    EXPECT_NE(frame(), lying);
    Team().AttackSkippedRecoil();
    EXPECT_EQ(frame(), lying);
}

TEST_F(BattleTeams, ABossChangesItsForm) {
    Meet({QGM_ROBOT_CALAMOR, QGM_ROBOT_CALAMOR2, QGM_ROBOT_CALAMOR3});
    EXPECT_TRUE(Team().AnimStateChanged());
    EXPECT_TRUE(Plays(QGM_RANIM_STATECHANGEA));
    // The change is shown once for a form; a second request reports that there is nothing to play.
    EXPECT_FALSE(Team().AnimStateChanged());
    Team().m_robots[0].health = 0;
    // A boss that loses a form doesn't fall like other robots but plays the end of that form, and
    // the next one is then sent in.
    EXPECT_TRUE(Team().AnimRecoil(1, 0));
    EXPECT_TRUE(Plays(QGM_RANIM_STATEDEAD));
    SendIn(1);
    EXPECT_TRUE(Team().AnimStateChanged());
    EXPECT_TRUE(Plays(QGM_RANIM_STATECHANGEB));
    // In the second form even a full hit uses the move made for it, and its number starts at 4 *
    // 35.
    EXPECT_EQ(Team().AnimAttack(40, 0), 4 * 35);
    EXPECT_TRUE(Plays(QGM_RANIM_ATTACK1B));
}

// Hoplin only breathes, and Dousey's package is missing.
TEST_F(BattleTeams, NobodyWaitsForMissingMoves) {
    Meet({QGM_ROBOT_HOPLIN, QGM_ROBOT_DOUSEY});
    // Each order is followed by Finish, because a missing move has to count as ended; otherwise
    // the battle would wait for it. The last pass returns to Hoplin after the robot without a
    // model.
    for (int robot : {0, 1, 0}) {
        SendIn(robot);
        Finish();
        Team().AnimBreathe(1);
        Team().AllowIdle(1);
        Frames(2);
        // Idling is allowed, but neither robot has such a move, so both have to report that they
        // breathe.
        EXPECT_EQ(Team().GetCurrentRobotResource()->IsBreathing(), 1);
        Team().AnimAttack(10, 0);
        Finish();
        Team().AnimRecoilLoop(0);
        Finish();
        Team().FinishUpRecoil();
        Team().AnimAfterAttack(1);
        Finish();
        // Turns 0 into 1 and 1 into 0, so the outro has somebody to make room for.
        Team().m_selected = !robot;
        Team().AnimOutro();
        Finish();
    }
    // The skipped fall has to end as well when there is no lying pose to jump to.
    Team().Selected().health = 0;
    Team().AttackSkippedRecoil();
    Finish();
}
