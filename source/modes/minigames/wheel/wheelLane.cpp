/*
 * Shows one seat's wheel with its runner and what lies on the road. The runner stays at the bottom
 * while the wheel turns, and gates or cheese are placed by how far they are from the runner's
 * position. Step reads the runner from the rules, so it has to come after theirs. AddShadows works
 * from where the actors were last placed, and the wheel calls back before it is drawn to have its
 * pictures chosen.
 */
#include "wheelLane.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "bMaths/pi.h"
#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "effects/fxDrawing.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "wheelFile.h"

namespace {

constexpr float kAxisX = -350, kRoad = 73;  // the wheels turn about a line along z; the road's radius
constexpr float kBottom = kPi / 2;          // angles run from behind the runner over the bottom to the front
// Distances from the axis, so the smaller is the higher: 8 and 33 above the road at the bottom.
constexpr float kLowCheese = 65, kHighCheese = 40;
constexpr QGM_PerSeat<float> kWheelZ = {89, 54, 20, -15}, kRunnerZ = {82, 54, 20, -10};

// Light falls from above: on a road that rises, things would turn their dark side to the players.
QGM_ActorResource* LoadActor(const char* file, const char* anim = nullptr, uint32_t flags = 0) {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    return LoadWheelFile<QGM_ActorResource>(file, anim, kFlags | flags);
}

QGM_ActorResource* LoadHidden(const char* file, const char* anim = nullptr) {
    QGM_ActorResource* actor = LoadActor(file, anim);
    actor->HideMe();
    return actor;
}

bool IsSeen(const QGM_ActorResource* actor) { return actor->m_flags & QGM_ACTOR_DRAWN; }

std::array<float, 2> PointOnWheel(float angle, float radius) {
    // Angle 0 gives a point behind at the height of the axis, a quarter turn the bottom, at (-350,
    // -73) on the road, and half a turn the front.
    return {kAxisX - radius * std::cos(angle), -radius * std::sin(angle)};
}

// Its feet point away from the axis.
void Place(QGM_ActorResource* actor, float angle, float radius, float z) {
    const auto [x, y] = PointOnWheel(angle, radius);
    for (float* position : {actor->m_position, actor->m_nextPosition}) {
        position[0] = x;
        position[1] = y;
        position[2] = z;
    }
    // Turns things against the runner's direction. The runner and the wheel need another
    // orientation, so they set theirs after calling Place.
    float facingTheRunner[4], onTheRoad[4];
    bmQuatYRotation(facingTheRunner, -kPi / 2);
    bmQuatZRotation(onTheRoad, kBottom - angle);
    bmQuatMultiply(actor->m_orientation, facingTheRunner, onTheRoad);
}

// How often a runner has passed a place of the track that comes again in each lap.
int CountPasses(float turns, float first) {
    constexpr float kTurnsOfLap = 3;
    // With first at 3.5, 3.4 turns give 0, 3.5 give 1 and 6.5 give 2. Rounding down matters: a
    // plain cast would turn the slightly negative share at 3.4 into 0 and count a pass too early.
    return std::clamp(int(std::floor((turns - first) / kTurnsOfLap)) + 1, 0, kWheelLaps);
}

}  // namespace

QGM_WheelLane::QGM_WheelLane(const QGM_WheelRules& rules, int seat, const QGM_Seat& player,
                             const QGM_WheelPictures& pictures)
    : m_rules(rules),
      m_runner(rules.m_runners[seat]),
      m_seat(seat),
      m_character(player.character),
      m_pictures(pictures),
      m_wheel(LoadActor("models\\wheel3.obe")),
      m_brisko(LoadActor("models\\brisko.obe", "breathe", QGM_ACTOR_LIT | QGM_ACTOR_ENVIRONMENT)) {
    m_wheel->RegisterPreDrawCallback(ChoosePictures, this);
    Place(m_brisko, kBottom, kRoad, kRunnerZ[seat]);
    bmQuatYRotation(m_brisko->m_orientation, kPi / 2);
    m_brisko->SetDefaultAnim("breathe", 0, bmRandShare());
    if (!player.plays) m_brisko->HideMe();
    // Only the actors of the variant being played are loaded; the others stay null, and Step
    // chooses by the same question.
    if (rules.IsRace()) {
        m_finish = LoadHidden("models\\start_finish.obe");
        for (QGM_ActorResource*& gate : m_gates) gate = LoadHidden("models\\jump.obe", "breathe");
    } else {
        constexpr const char* kModels[] = {"models\\cheese.obe", "models\\cheese_bad2.obe"};
        for (size_t type = 0; type < m_cheese.size(); ++type) {
            for (QGM_ActorResource*& cheese : m_cheese[type]) {
                cheese = LoadHidden(kModels[type], "breathe");
                std::fill_n(cheese->m_scale, 3, 0.5f);
            }
        }
    }
    // There is no Step during the flight and the countdown, so the wheel is put in place here.
    TurnWheel();
}

void QGM_WheelLane::Step() {
    ShowGait();
    TurnWheel();
    m_rules.IsRace() ? PlaceGates() : PlaceCheese();
}

void QGM_WheelLane::TurnWheel() {
    const float angle = GetTurns() * 2 * kPi;
    Place(m_wheel, kBottom, 0, kWheelZ[m_seat]);
    // Replaces the orientation from Place. Only the part within one turn is kept, however far the
    // runner has come.
    bmQuatZRotation(m_wheel->m_orientation, std::fmod(angle, 2 * kPi));
}

// ---- The runner

void QGM_WheelLane::Play(const char* anim, const char* loop) {
    m_brisko->FlushAnims(0);
    m_brisko->PlayAnim(anim, 0, 1, 1);
    // ShowGait may have slowed or quickened the run; a jump or fall would otherwise inherit that
    // speed.
    m_brisko->SetAnimSpeed(1);
    Loop(loop);
}

void QGM_WheelLane::Loop(const char* anim) {
    // Compares the pointers, not the letters, so names are passed as literals. A loop that is
    // already set isn't set again in each step.
    if (std::exchange(m_loop, anim) != anim) m_brisko->SetDefaultAnim(anim, 1, 0);
}

void QGM_WheelLane::ShowGait() {
    constexpr float kAnimSpeed = 0.033f, kSlowest = 0.3f;
    if (m_runner.now.jumped) Play("jump", "run");
    if (m_runner.now.gate >= 0) {
        Play(m_runner.gait == QGM_GAIT_TRIP ? "hitfence" : "stumble", "run");
        m_gates[m_runner.now.gate]->PlayAnim("twang", 0, 0, 1);
    }
    if (m_runner.now.placed) Play("stop", "breathe");
    // HasStopped stays true, so m_isSeenOff lets the ending begin only once. It comes after
    // "stop", which it replaces if both fall into one step.
    if (m_runner.HasStopped() && !std::exchange(m_isSeenOff, true))
        m_runner.place == 1 ? Play("winstart", "winloop") : Play("losestart", "loseloop");
    // What follows would overwrite the speed and loop that Play has just set.
    if (!m_runner.IsOnFoot()) return;
    const bool stands = m_runner.gait == QGM_GAIT_STAND;
    Loop(stands ? "breathe" : "run");
    // Legs move with the speed, at 20 with 0.66, but below about 9 no slower than 0.3.
    m_brisko->SetAnimSpeed(stands ? 1 : std::max(m_runner.speed * kAnimSpeed, kSlowest));
}

// ---- What lies on the road

float QGM_WheelLane::GetTurns() const { return float(m_runner.position) / kWheelTurn; }

// From where it passes out of sight behind the runner to where it comes into sight above.
void QGM_WheelLane::PlaceOnRoad(QGM_ActorResource* actor, int position, float radius) const {
    constexpr float kFirst = kPi / 4;
    const float angle = float(position - m_runner.position + kWheelStart) / kWheelTurn * 2 * kPi;
    // Seven eighths of a turn are in sight, less than a whole one, so no two laps of the wheel
    // show at the same spot.
    const bool isInSight = angle > kFirst && angle < 2 * kPi;
    isInSight ? actor->ShowMe() : actor->HideMe();
    if (isInSight) Place(actor, angle, radius, kWheelZ[m_seat]);
}

void QGM_WheelLane::PlaceGates() {
    constexpr int kOutOfSight = kWheelStart / 2;
    PlaceOnRoad(m_finish, m_rules.GetTrack(), kRoad);
    for (size_t i = 0; i < m_gates.size(); ++i) {
        const int behind = m_runner.position - kOutOfSight;
        // Finds the next position from behind onwards at which this gate comes round. Were a turn
        // 100 long and the gate at 30, then from 250 on it would be 250 + (30 - 50 + 100) % 100 =
        // 330. Adding a turn keeps the remainder from being negative.
        const int gate = behind + (kWheelGates[i] - behind % kWheelTurn + kWheelTurn) % kWheelTurn;
        // The first and the last turn of the track stay free of gates.
        const bool isThere = gate > kWheelTurn && gate < m_rules.GetTrack() - kWheelTurn;
        isThere ? PlaceOnRoad(m_gates[i], gate, kRoad) : m_gates[i]->HideMe();
    }
}

void QGM_WheelLane::PlaceCheese() {
    std::array<size_t, 2> used = {};
    for (const QGM_WheelCheese& cheese : m_runner.cheese) {
        // Once the runner has a place, all cheese disappears. If more is in sight than there are
        // actors of its type, the later pieces are left out.
        if (m_runner.place || cheese.isEaten || used[cheese.isBad] == kCheeseInSight) continue;
        QGM_ActorResource* actor = m_cheese[cheese.isBad][used[cheese.isBad]];
        PlaceOnRoad(actor, cheese.position, cheese.isHigh ? kHighCheese : kLowCheese);
        // An actor counts as used only if its cheese was in sight; otherwise the next piece of the
        // same type tries it again.
        used[cheese.isBad] += IsSeen(actor);
    }
    for (size_t type = 0; type < m_cheese.size(); ++type)
        for (size_t i = used[type]; i < kCheeseInSight; ++i) m_cheese[type][i]->HideMe();
}

std::array<float, 4> QGM_WheelLane::GetBite() const {
    const bool isHigh = m_runner.gait == QGM_GAIT_JUMP;
    // The gait tells which cheese it was, so this is to be asked in the step of the bite, before
    // the runner lands.
    const auto [x, y] = PointOnWheel(kBottom, isHigh ? kHighCheese : kLowCheese);
    return {x, y, kRunnerZ[m_seat], 1};
}

void QGM_WheelLane::AddShadow(QGM_FxQuadBatch& batch, const QGM_ActorResource* actor, float size) const {
    constexpr float kAboveRoad = 0.5f;
    if (!IsSeen(actor)) return;
    // Undoes PointOnWheel: the actor keeps only its position, from which this gets the angle back
    // at any radius.
    const float angle = std::atan2(-actor->m_position[1], kAxisX - actor->m_position[0]);
    const auto corner = [&](float along, float across) {
        // Dividing by the radius turns a length along the road into an angle, 10 units into about
        // 0.14. The corners thus follow the curve, slightly above the road so as not to coincide
        // with it.
        const auto [x, y] = PointOnWheel(angle + along * size / kRoad, kRoad - kAboveRoad);
        return fxVertex(x, y, actor->m_position[2] + across * size, kFullColour, (1 + along) / 2, (1 + across) / 2);
    };
    const _TBPrimVertex corners[] = {corner(-1, -1), corner(-1, 1), corner(1, -1), corner(1, 1)};
    batch.Add(corners);
}

void QGM_WheelLane::AddShadows(QGM_FxQuadBatch& batch) const {
    constexpr float kRunner = 10, kCheese = 7;
    AddShadow(batch, m_brisko, kRunner);
    // In a race these are null. Gates throw no shadow.
    for (const auto& type : m_cheese)
        for (const QGM_ActorResource* cheese : type)
            if (cheese) AddShadow(batch, cheese, kCheese);
}

// ---- Laps
// The first has three and a half turns, the others three. Where a new one begins, half of the road shows the way
// from one to the next, for a turn.

constexpr float kNewLap = 3.5f;

// A lap counts as done one turn after the new one has begun: at 4.5 turns, 7.5 and so on.
int QGM_WheelLane::GetLapsDone() const { return CountPasses(GetTurns(), kNewLap + 1); }

int QGM_WheelLane::ChoosePictures(void* lane, void*) {
    // All lanes share the two pictures, so the frames have to be set just before each wheel is
    // drawn; set any earlier, the last lane's would show on all.
    static_cast<const QGM_WheelLane*>(lane)->ChoosePictures();
    return 1;
}

void QGM_WheelLane::ChoosePictures() const {
    constexpr int kChanges = kWheelLaps, kFramesOfLap = kWheelLaps + 1;
    const float turns = GetTurns();
    const int changes = CountPasses(turns, kNewLap), changed = GetLapsDone();
    // At 3.7 turns, changes is 1 and changed 0, which gives frame 0, the first change. From 4.5 on
    // both are 1, and the frame is kChanges + 1, the plain second lap. Each character has a block
    // of such frames, first the changes, then the laps.
    const int newLap = changes > changed ? changed : kChanges + changed;
    m_pictures.newLap->SetFrame(m_character * (kChanges + kFramesOfLap) + newLap);
    // The other picture moves on in the middle of that turn, at 4 turns for the first change.
    m_pictures.lap->SetFrame(m_character * kFramesOfLap + CountPasses(turns, kNewLap + 0.5f));
}
