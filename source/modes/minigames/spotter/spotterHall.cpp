/*
 * Turns the state of the rules into models, with one Way for each route under the same index.
 * Follow runs after each step and handles events: it loads a robot that sets out, removes one that
 * has left and notes the turn. Show runs for each picture and only places what Follow has loaded.
 * Lifts and belts stay loaded throughout.
 */
#include "spotterHall.h"

#include <algorithm>
#include <utility>

#include "minigameFile.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"

namespace {

constexpr uint32_t kSceneryFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;

QGM_ActorResource* LoadScenery(const char* model) {
    return LoadMinigameFile<QGM_ActorResource>(QGM_MINIGAME_MGAMES6, model, nullptr, kSceneryFlags);
}

void MoveTo(QGM_ActorResource* actor, const std::array<float, 4>& point) {
    std::ranges::copy(point, actor->m_nextPosition);
}

void RideLift(QGM_ActorResource* lift, const QGM_SpotterRoute& route, std::array<float, 4> robot) {
    // The robot stands liftFloor above the lift's origin, so the lift goes that much lower: a
    // robot at 920 on a floor of 920 puts the lift at 0. The point is a copy, so the caller's
    // stays as it was.
    robot[1] -= route.liftFloor;
    MoveTo(lift, robot);
}

}  // namespace

QGM_SpotterHall::QGM_SpotterHall() {
    LoadScenery("qsp_nolifts.obe");
    for (int i = 0; i < kSpotterRoutes; ++i) {
        const QGM_SpotterRoute& route = g_spotterRoutes[i];
        if (route.belt) m_ways[i].belt = LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES6, route.belt);
        if (!route.lift) continue;
        m_ways[i].lift = LoadScenery(route.lift);
        // Each lift waits at the start of its route until its first robot comes.
        RideLift(m_ways[i].lift, route, route.points[0]);
    }
}

void QGM_SpotterHall::Follow(const QGM_SpotterRules& rules) {
    for (int i = 0; i < kSpotterRoutes; ++i) {
        const QGM_SpotterTraveller& traveller = rules.m_travellers[i];
        const QGM_SpotterRoute& route = g_spotterRoutes[i];
        Way& way = m_ways[i];
        const bool isThere = traveller.robot != kNoSpotterRobot, setsOut = isThere && traveller.steps == 0;
        // A route can be freed and taken again within one step of the rules, so it is never seen
        // empty here. The old robot therefore has to go also when a new one sets out.
        if (way.robot && (!isThere || setsOut))
            g_resourceManager->RemoveResource(std::exchange(way.robot, nullptr));
        if (setsOut) SetOut(route, way, traveller.robot);
        if (!isThere || route.Flies() || traveller.GetSeconds() < route.GetTurn()) continue;
        // The exchange makes the turn happen once for each trip, so the sound is not repeated at
        // every step of the way back.
        if (!std::exchange(way.comesBack, true) && route.lift) PlaySfx("soundfx\\liftdown.wav");
    }
}

// It keeps looking that way when it comes back. Who is in a lift looks at the viewers.
void QGM_SpotterHall::SetOut(const QGM_SpotterRoute& route, Way& way, int robot) {
    way.comesBack = false;
    way.robot = LoadMinigameFile<QGM_ActorResource>(QGM_MINIGAME_MGAMES6, g_spotterRobots[robot].model, "breathe",
                                                    kSceneryFlags | QGM_ACTOR_LIT);
    MoveTo(way.robot, route.points[0]);
    // The present position is set as well as the next one, so the robot already stands at its
    // start when it is turned to face its goal.
    std::ranges::copy(route.points[0], way.robot->m_position);
    way.robot->YRotateToFace(route.lift ? kSpotterEye : route.GetGoal().data());
    way.robot->Update();
    if (route.startSound) PlaySfx(route.startSound);
}

void QGM_SpotterHall::Show(const QGM_SpotterRules& rules, float time) {
    for (int i = 0; i < kSpotterRoutes; ++i) {
        const Way& way = m_ways[i];
        if (!way.robot) continue;
        const QGM_SpotterRoute& route = g_spotterRoutes[i];
        const std::array<float, 4> point = route.FindPoint(rules.m_travellers[i].GetSeconds());
        MoveTo(way.robot, point);
        if (way.lift) RideLift(way.lift, route, point);
        // A belt moves only while a robot is on its route, and its direction flips at the turn.
        // One that runs backwards gets -time on the way out and time on the way back, the others
        // the reverse.
        if (way.belt) way.belt->SetFrameByTime(way.comesBack == route.beltRunsBackwards ? time : -time);
    }
}
