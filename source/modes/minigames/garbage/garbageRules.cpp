/*
 * Runs the game in fixed steps, without drawing anything. Step clears the last results, releases
 * and moves pieces, settles what was eaten, then turns the robots and counts time, so a button
 * pressed now matters for eating from the next step on. Pieces live in a fixed array where seat -1
 * marks a free place. Play alternates with short breathers as speed rises, then END lets the
 * remaining pieces land before OVER.
 */
#include "garbageRules.h"

#include <algorithm>
#include <cmath>

#include "bMaths/random.h"

constexpr int kStepsPerSecond = 60;
// The window for eating is 15 wide and the fastest piece moves 10 a step, so none can skip it.
constexpr float kMouth = 630, kBelowMouth = 645,
                kGround = 690;  // where something can be eaten, and where it bounces

QGM_GarbageRules::QGM_GarbageRules(const QGM_Seats& seats, int variant)
    : m_seats(seats), m_variant(variant), m_lastKind(bmRand() % QGM_GARBAGE_OMRAH) {
    if (HasOmrahs()) MixColours();
}

void QGM_GarbageRules::Enter(Phase phase) {
    m_phase = phase;
    m_steps = 0;
}

void QGM_GarbageRules::Step(const QGM_SeatPads& pads) {
    m_now = {};
    for (QGM_GarbageEater& eater : m_eaters) eater.now = {};
    if (m_phase == PLAY) ReleaseSome();
    Fall();
    // This relies on the order of the enum. If an own Omrah has just won the game in Fall, nobody
    // is paid any more.
    if (m_phase < END) PayOwners();
    for (int seat = 0; seat < kSeats; ++seat) {
        if (m_seats[seat].isAI) Think(seat);
        Steer(m_eaters[seat], m_seats[seat].isAI ? m_eaters[seat].ai.pad : pads[seat]);
    }
    CountTime();
}

void QGM_GarbageRules::CountTime() {
    constexpr int kJunkSteps = 30 * kStepsPerSecond, kWarningSteps = 20 * kStepsPerSecond;
    constexpr int kStepsPerLevel = 10 * kStepsPerSecond, kBreather = kStepsPerSecond / 2;
    constexpr int kEndSteps = 3 * kStepsPerSecond, kLastLevel = 4;
    ++m_steps;
    ++m_allSteps;
    if (m_phase == END) {
        const bool falls = std::ranges::any_of(m_pieces, [](const auto& piece) { return piece.seat >= 0; });
        // The three seconds start anew while a piece falls or bounces, so they count from an empty
        // yard.
        if (falls) m_steps = 0;
        if (m_steps > kEndSteps) Enter(OVER);
        return;
    }
    if (m_phase == OVER) return;
    m_now.tenSecondsLeft = !HasOmrahs() && m_allSteps == kWarningSteps;
    m_now.timeIsUp = !HasOmrahs() && m_allSteps >= kJunkSteps;
    if (m_now.timeIsUp) return Enter(END);
    if (m_phase == BREATHER && m_steps > kBreather) return Enter(PLAY);
    // Play lasts 601 steps per level and a breather 31. Junk ends at step 1800, after rises at 601
    // and 1233, so it gets no further than level 2. Level 4 is the last index of kSpeeds.
    if (m_phase == BREATHER || m_steps <= kStepsPerLevel || m_level == kLastLevel) return;
    ++m_level;
    m_now.getsFaster = true;
    Enter(BREATHER);
}

// ---- What falls

void QGM_GarbageRules::ReleaseSome() {
    constexpr int kStepsApart = 30;
    if (--m_stepsToRelease > 0) return;
    m_stepsToRelease = kStepsApart;
    const bool isAlone = bmRand() % 10 < 6;
    const int chute = bmRand() % kGarbageChutes;
    Release(chute);
    // Adding 1 or 2 before the modulo never gives the same chute: from 2 come 0 or 1.
    if (!isAlone) Release((chute + 1 + bmRand() % (kGarbageChutes - 1)) % kGarbageChutes);
}

void QGM_GarbageRules::Release(int chute) {
    constexpr float kSpeeds[] = {6, 7, 8, 9, 10};  // by level
    const int kind = HasOmrahs() ? QGM_GARBAGE_OMRAH : ChooseKind();
    for (int seat = 0; seat < kSeats; ++seat) {
        // Searched anew for each seat, since the last one may have taken the place. When the array
        // is full, the piece is dropped.
        const auto place = std::ranges::find(m_pieces, -1, &QGM_GarbagePiece::seat);
        if (!m_seats[seat].plays || place == m_pieces.end()) continue;
        const auto& owners = m_owners[seat];
        *place = {.seat = seat,
                  .chute = chute,
                  .kind = kind,
                  .owner = owners[m_released % owners.size()],
                  .speed = kSpeeds[m_level]};
    }
    ++m_released;
}

int QGM_GarbageRules::ChooseKind() {
    const bool isAnother = bmRand() % 10 > 2;
    // In 7 of 10 cases one of the two other kinds; otherwise the last one again.
    if (isAnother) m_lastKind = (m_lastKind + 1 + bmRand() % (QGM_GARBAGE_OMRAH - 1)) % QGM_GARBAGE_OMRAH;
    return m_lastKind;
}

// Two of three have one's own colour; the others share the rest evenly.
void QGM_GarbageRules::MixColours() {
    for (int seat = 0; seat < kSeats; ++seat) {
        std::array<int, 90>& owners = m_owners[seat];
        owners.fill(seat);
        int rest = int(owners.size()) / 3;
        // 30 of the 90 go to the others: 10 each for three, 15 for two. The inner loop doesn't
        // check rest, so it must divide evenly by their number. With nobody else playing it would
        // never fall, hence the count.
        while (rest > 0 && CountPlaying(m_seats) > 1)
            for (int other = 0; other < kSeats; ++other)
                if (other != seat && m_seats[other].plays) owners[--rest] = other;
        bmShuffle(owners);
    }
}

void QGM_GarbageRules::Fall() {
    for (QGM_GarbagePiece& piece : m_pieces) {
        if (piece.seat < 0) continue;
        if (piece.bounces) {
            if (++piece.bounces > kGarbageBounceSteps) piece = {};
            continue;
        }
        piece.fallen += piece.speed;
        // While a robot turns, its chute is -1, so pieces pass the mouth and drop on to kGround.
        const bool isBelow = m_eaters[piece.seat].chute == piece.chute;
        const bool isEaten = isBelow && piece.fallen >= kMouth && piece.fallen < kBelowMouth;
        if (isEaten && GetWinner() < 0) {
            Eat(piece);
        } else if (piece.fallen >= (isBelow ? kBelowMouth : kGround)) {
            piece.bounces = 1;
            m_now.missed[piece.kind] = true;
        }
    }
}

// ---- Who eats

void QGM_GarbageRules::Eat(QGM_GarbagePiece& piece) {
    constexpr int kGulpSteps = 15, kMostInARow = 5, kOwnOmrah = 5;
    QGM_GarbageEater& eater = m_eaters[piece.seat];
    eater.gulpSteps = kGulpSteps;
    eater.now.gulped = true;
    m_now.eaten[piece.kind] = true;
    if (!HasOmrahs()) {
        // Tins in a row give 3, 6, 9, 12, 15 and then 15 each; another kind starts at 1 again.
        // Misses don't break the row.
        eater.sameInARow = piece.kind == eater.lastKind ? std::min(eater.sameInARow + 1, kMostInARow) : 1;
        eater.lastKind = piece.kind;
        eater.now.gain = kJunkPoints[piece.kind] * eater.sameInARow;
        eater.points += eater.now.gain;
    } else if (piece.owner != piece.seat) {
        // Only noted here; PayOwners settles it once all pieces have moved.
        eater.now.robber = piece.owner;
    } else {
        eater.points = std::min(eater.points + kOwnOmrah, kGarbageGoal);
        if (eater.points == kGarbageGoal) Enter(END);
    }
    piece = {};
}

void QGM_GarbageRules::PayOwners() {
    constexpr int kShare = 4;
    for (QGM_GarbageEater& eater : m_eaters) {
        if (eater.now.robber < 0) continue;
        QGM_GarbageEater& robber = m_eaters[eater.now.robber];
        // The cap makes the robber land exactly on the goal, which GetWinner looks for. With 90
        // points against a robber's 190, a quarter is 22 but only 10 change hands.
        eater.now.lost = std::min(eater.points / kShare, kGarbageGoal - robber.points);
        eater.points -= eater.now.lost;
        robber.points += eater.now.lost;
        if (robber.points == kGarbageGoal) return Enter(END);
    }
}

// Left to itself it looks straight ahead, under the chute in the middle.
void QGM_GarbageRules::Steer(QGM_GarbageEater& eater, const QGM_SeatPad& pad) const {
    constexpr float kQuarter = 3.14159265f / 2, kTurn = 0.5f, kNearly = 0.0007f;
    const bool left = pad.Held(QGM_BUTTON_LEFT) || pad.Held(QGM_BUTTON_L);
    const bool right = pad.Held(QGM_BUTTON_RIGHT) || pad.Held(QGM_BUTTON_R);
    // Neither button means the middle; both together keep the last choice, and so does a gulp.
    if (eater.gulpSteps > 0)
        --eater.gulpSteps;
    else if (!left || !right)
        eater.wanted = 1 - left + right;

    if (eater.wanted != eater.chute) eater.chute = -1;
    const float angle = float(eater.wanted - 1) * kQuarter - eater.facing;
    // Tested before the turn below: a quarter turn takes four steps, and the fifth finds it facing
    // the chute. The tolerance absorbs rounding.
    if (std::abs(angle) < kNearly) eater.chute = eater.wanted;
    eater.facing += std::clamp(angle, -kTurn, kTurn);
}

int QGM_GarbageRules::GetWinner() const {
    const auto winner = std::ranges::find(m_eaters, kGarbageGoal, &QGM_GarbageEater::points);
    return HasOmrahs() && winner != m_eaters.end() ? int(winner - m_eaters.begin()) : -1;
}

QGM_PerSeat<int> QGM_GarbageRules::GetPoints() const { return OfEach(m_eaters, &QGM_GarbageEater::points); }

// ---- Computers

// They weigh what hangs above each chute, the more the nearer it is, and stay with their choice for a while. One
// that stands where it wants to be goes back to the middle: so they aren't too good.
void QGM_GarbageRules::Think(int seat) {
    constexpr int kLeastSteps = 25, kMoreSteps = 20, kOmrahWorth = 2;
    QGM_GarbageEater& eater = m_eaters[seat];
    if (--eater.ai.steps > 0) return;
    eater.ai.steps = kLeastSteps + bmRand() % kMoreSteps;
    std::array<int, kGarbageChutes> worth = {};
    for (const QGM_GarbagePiece& piece : m_pieces) {
        if (piece.seat != seat || piece.fallen >= kBelowMouth) continue;
        const int omrah = piece.owner == seat ? kOmrahWorth : -kOmrahWorth;
        // A tin at 200 counts 600, an apple at 500 only 500. Others' Omrahs count against their
        // chute.
        worth[piece.chute] += int(piece.fallen) * (HasOmrahs() ? omrah : kJunkPoints[piece.kind]);
    }
    int best = 0;
    // Ties go to the right, so with nothing in sight it picks chute 2.
    for (int chute = 1; chute < kGarbageChutes; ++chute)
        if (worth[chute] >= worth[best]) best = chute;
    const bool stays = best == eater.chute;
    eater.ai.pad.held = stays || best == 1 ? 0 : 1u << (best ? QGM_BUTTON_RIGHT : QGM_BUTTON_LEFT);
}
