/*
 * Shows the state of the rules with actors and lights, and changes nothing in the game. The
 * constructor loads columns and robots once; each Step then takes positions from the rules, and
 * place i in m_pieces belongs to place i there. Models of falling pieces are loaded when one
 * appears and removed when its place is free. DrawGlows uses the actors that Step has set up, so
 * Step must come between the rules and the drawing.
 */
#include "garbageYard.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "characters.h"
#include "effects/fxDrawing.h"
#include "garbageKinds.h"
#include "minigameFile.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"

namespace {

using Point = std::array<float, 4>;

constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
constexpr float kSeatWidth = 500, kFirstMiddle = -2018, kDepth = 100;

// From the middle of a seat.
Point PointOf(int seat, float x, float y) { return {kFirstMiddle + kSeatWidth * float(seat) + x, y, kDepth, 1}; }

Point PointOf(const QGM_GarbagePiece& piece) {
    constexpr float kChuteWidth = 170, kTop = 2100, kEnd = -800;
    // The way runs from 2100 down to -800, so the mouth at 630 lies at a height of 273.
    return PointOf(piece.seat, kChuteWidth * float(piece.chute - 1), std::lerp(kTop, kEnd, piece.fallen / 1000));
}

// Sets the current and the next position alike, so that no old target remains.
void Place(QGM_ActorResource* actor, const Point& point) {
    std::ranges::copy(point, actor->m_position);
    std::ranges::copy(point, actor->m_nextPosition);
}

QGM_ActorResource* Load(const char* model, const char* anim, uint32_t flags, float size) {
    auto* actor = LoadMinigameFile<QGM_ActorResource>(QGM_MINIGAME_MGAMES4, model, anim, flags);
    std::fill_n(actor->m_scale, 3, size);
    return actor;
}

int RandomStepsToFlash() { return 5 + bmRand() % 10; }

}  // namespace

QGM_GarbageYard::QGM_GarbageYard(const QGM_GarbageRules& rules, const QGM_Seats& seats) : m_rules(rules) {
    constexpr float kColumnWidth = 497, kEaterSize = 2, kGround = 30;
    for (int seat = 0; seat < kSeats; ++seat) {
        const int character = seats[seat].character;
        const std::string column = ForCharacter("{colour}_column.obe", character);
        Place(Load(column.c_str(), nullptr, kFlags | QGM_ACTOR_LIT, 1), {kColumnWidth * float(seat), 0, 0, 1});
        m_eaters[seat] = Load("grubbet.obe", "breathe", kFlags | QGM_ACTOR_LIT, kEaterSize);
        Place(m_eaters[seat], PointOf(seat, 0, kGround));
        // Hidden, not left out, so MoveEater needs no check for null.
        if (!seats[seat].plays) m_eaters[seat]->HideMe();
        if (!rules.HasOmrahs()) continue;
        constexpr const char* kGlows[] = {"gbg_omrahy_effect.bmp", "gbg_omrah_effect.bmp", "gbg_omrahg_effect.bmp",
                                          "gbg_omrahr_effect.bmp"};  // by character
        // The index is the character, not the seat, so it must be 0 to 3.
        m_glows[seat] = LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES4, kGlows[character]);
    }
    // Without Omrahs the glows and the lightning stay null, which DrawGlows avoids by returning
    // early.
    if (!rules.HasOmrahs()) return;
    m_lightning = {LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES4, "gbg_omr_lightening1.bmp"),
                   LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES4, "gbg_omr_lightening2.bmp")};
}

void QGM_GarbageYard::Step() {
    for (int seat = 0; seat < kSeats; ++seat) MoveEater(seat);
    for (size_t i = 0; i < m_pieces.size(); ++i) Follow(m_rules.m_pieces[i], m_pieces[i]);
}

void QGM_GarbageYard::MoveEater(int seat) const {
    constexpr float kReach = 140, kShare = 0.5f;  // of the way that is left, in each step
    constexpr float kGulpSpeed = 4;               // its 60 frames take as long as the rules say
    const QGM_GarbageEater& eater = m_rules.m_eaters[seat];
    QGM_ActorResource* actor = m_eaters[seat];
    // It moves by wanted, because chute is -1 during a turn. A way of 140 goes 70, 105, 122.5 and
    // so on. The height stays as the constructor placed it.
    Point point = PointOf(seat, kReach * float(eater.wanted - 1), actor->m_position[1]);
    point[0] = std::lerp(actor->m_position[0], point[0], kShare);
    Place(actor, point);
    bmQuatYRotation(actor->m_orientation, eater.facing);
    if (!eater.now.gulped) return;
    actor->FlushAnims(0);
    actor->PlayAnim("gulp", 0, 0, kGulpSpeed);
}

// ---- What falls

void QGM_GarbageYard::Follow(const QGM_GarbagePiece& piece, Piece& shown) const {
    const bool isThere = piece.seat >= 0;
    // A new piece may be of another kind than the last one in this place, so a model that is still
    // there goes first. Clearing the pointer makes Release load another.
    if (shown.actor && (!isThere || piece.IsNew()))
        g_resourceManager->RemoveResource(std::exchange(shown.actor, nullptr));
    if (!isThere) return;
    if (!shown.actor) Release(piece, shown);
    // A count of 5 flips the lightning on the sixth step, then a new count is drawn.
    if (--shown.stepsToFlash < 0) {
        shown.flashes = !shown.flashes;
        shown.stepsToFlash = RandomStepsToFlash();
    }
    bmQuatMultiply(shown.actor->m_orientation, shown.actor->m_orientation, shown.spin);
    piece.bounces ? Bounce(piece, shown) : Place(shown.actor, PointOf(piece));
}

void QGM_GarbageYard::Release(const QGM_GarbagePiece& piece, Piece& shown) {
    constexpr float kFastest = 0.3f;  // radians
    const QGM_GarbageKind& kind = kGarbageKinds[piece.kind];
    shown.actor = Load(kind.model, nullptr, kFlags, kind.size);
    shown.stepsToFlash = RandomStepsToFlash();
    // Turns a share from 0 to 1 into -0.3 to 0.3: 0.25 gives -0.15.
    const auto turn = [] { return (2 * bmRandShare() - 1) * kFastest; };
    const float x = turn(), y = turn(), z = turn();
    bmEulerToQuatXYZ(shown.spin, x, y, z);
}

// Up and away to any side, while it fades.
void QGM_GarbageYard::Bounce(const QGM_GarbagePiece& piece, Piece& shown) {
    constexpr float kHighest = 150, kFarthest = 200, kEndRise = 30;
    constexpr int kOpaque = 255;
    const float way = float(piece.bounces) / kGarbageBounceSteps;
    // The curve is laid once, at the first step of the bounce; fallen no longer changes then, and
    // later steps only read the curve.
    if (piece.bounces == 1) {
        const Point from = PointOf(piece);
        const float rise = kHighest * bmRandShare(), spread = kFarthest * bmRandShare(),
                    angle = 2 * 3.14159265f * bmRandShare();
        const auto point = [&](float share, float y) {
            return Point{from[0] + std::sin(angle) * spread * share, y, from[2] + std::cos(angle) * spread * share,
                         1};
        };
        // The middle points are control points that pull the curve up, so the piece itself stays
        // below top. Sideways they lie at a third and two thirds, which keeps the speed outwards
        // even.
        const float top = 2 * from[1] + rise;
        shown.bounce.SetPoints(from.data(), point(1 / 3.f, top).data(), point(2 / 3.f, top).data(),
                               point(1, from[1] + kEndRise).data());
        shown.actor->m_faded = true;
    }
    Point point = {0, 0, 0, 1};
    shown.bounce.FindPoint(way, point.data());
    Place(shown.actor, point);
    // Halfway, at bounce 10, alpha is 127; at 20 it is 0, and the next step of the rules frees the
    // place.
    shown.actor->m_alpha = int((1 - way) * kOpaque);
}

// ---- Light

Point QGM_GarbageYard::GetCrown(int seat) { return PointOf(seat, 248, 1200); }

void QGM_GarbageYard::DrawGlows() const {
    // Glow and lightning are added at the same point, so each gets half: 127 + 127 stays below
    // 255.
    constexpr float kSize = 100, kHalfLight = 127;
    if (!m_rules.HasOmrahs()) return;
    const QGM_FxBlending blending(BBLEND_ADD);
    const auto draw = [](const float* point, const QGM_TextureResource* texture, float strength = 1) {
        const auto light = uint8_t(kHalfLight * strength);
        fxDrawGlow(point, kSize, texture->m_texture, {light, light, light, light});
    };
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        const QGM_GarbagePiece& piece = m_rules.m_pieces[i];
        if (piece.seat < 0) continue;
        // The names bind by position and must follow the order of the members of Piece.
        const auto& [actor, spin, bounce, flashes, stepsToFlash] = m_pieces[i];
        const float strength = 1 - float(piece.bounces) / kGarbageBounceSteps;
        draw(actor->m_position, m_glows[piece.owner], strength);
        draw(actor->m_position, m_lightning[flashes], strength);
    }
    if (const int winner = m_rules.GetWinner(); winner >= 0) draw(GetCrown(winner).data(), m_glows[winner]);
}
