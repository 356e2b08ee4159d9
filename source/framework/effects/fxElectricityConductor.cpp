/*
 * Throws arcs from its place to other conductors or into the air, and draws them as jittering
 * streaks. Update gives an arc a new form and target when its timer has run out, and bends its
 * curve between the current places of both ends at every step. Draw samples those curves into one
 * sprite batch and adds a glow at the middle. Arcs point at other conductors without owning them,
 * so each conductor wipes itself from all arcs when it goes.
 */
#include "effects/fxElectricityConductor.h"

#include "bDisplay/streak.h"
#include "bDisplay/texture.h"
#include "core/utilities.h"
#include "effects/fxManager.h"
#include "effects/fxValues.h"
#include "states/resourceGameState.h"

// kMostSegments is also the size of the arrays in DrawArc.
constexpr int kMostArcs = 64, kMostSegments = 32;
constexpr int kUnsteadyArcs = 5;  // so many flicker, and half of them are dark at a time
constexpr float kFadeSeconds = 0.2f;

// Without m_where there are no arcs, and then Draw shows nothing at all. QGM_FX_SHUTSDOWN makes
// the end of the lifetime lead to the shutdown state, which leaves time to fade.
QGM_FxElectricityConductor::QGM_FxElectricityConductor(QGM_FxStart& start)
    : QGM_FxInstance(start, QGM_FX_SHUTSDOWN),
      m_arcs(size_t(m_where ? Count(0, 0, kMostArcs) : 0)),
      m_arcTexture(Name(23)),
      m_glowTexture(Name(36)) {}

// Slots can be empty, and the comparison of types is what makes the cast valid.
QGM_FxElectricityConductor::~QGM_FxElectricityConductor() {
    for (const auto& effect : m_manager->m_effects) {
        if (!effect || effect->m_type != m_type) continue;
        for (Arc& arc : static_cast<QGM_FxElectricityConductor&>(*effect).m_arcs) {
            if (arc.target == this) arc.target = nullptr;
        }
    }
}

// ---- Arcs

int QGM_FxElectricityConductor::Update(float seconds) {
    if (const QGM_Place* place = Place()) {
        for (Arc& arc : m_arcs) {
            // A new arc starts at -1 and so gets its form at the first update that knows a place.
            // The countdown stops at 0, because Draw takes a timer below 0 for an arc without
            // form.
            if (arc.timer <= 0)
                Reform(arc);
            else
                arc.timer = std::max(arc.timer - seconds, 0.f);
            // Four arcs or fewer never go dark. From five on, each arc is drawn by lot again at
            // every update.
            arc.isDark = m_arcs.size() >= kUnsteadyArcs && fxRandom() > 0.5f;
            // Bent at every update and not just when it is formed, so that the arc follows both
            // ends as they move.
            Bend(arc, *place);
        }
    }
    m_scale += Number(20) * seconds;
    // An update of 0.05 seconds takes about a quarter off. The clamp lands on exactly 0, which the
    // next line compares with, and the base class then reports the death in the same update.
    if (m_state == QGM_FXSTATE_SHUTDOWN) m_fade = std::max(m_fade - seconds / kFadeSeconds, 0.f);
    if (m_fade == 0) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxElectricityConductor::Reform(Arc& arc) {
    arc.timer = fxVary(Number(1), Number(2));
    arc.target = CheckForNearbyInfluence();
    // All four points stand off near one common angle, so the arc bows to one side instead of
    // winding about the straight way.
    const float angle = fxRandom() * kFullTurn;
    const float radii[4] = {Number(11), Number(12), Number(12), Number(13)};
    const bool isExact = Integer(22) != 0;
    for (int i = 0; i < 4; ++i) {
        arc.angles[i] = angle + fxRandomSigned() * kFullTurn / 16;
        arc.radii[i] = radii[i] * kFxUnit * (isExact ? 1 : fxRandom());
    }
    // With fxRandom from 0 to 1 the inner points lie at 0.3 to 0.37 and 0.6 to 0.73 of the way, so
    // they keep their order. The first fraction stays 0, the start of the arc.
    arc.fractions[1] = 0.3f + fxRandom() / 15;
    arc.fractions[2] = 0.6f + fxRandom() * 2 / 15;
    arc.fractions[3] = 1;
    arc.spreadX = fxRandom() - 0.5f;
    arc.spreadY = fxRandom() - 0.5f;
}

// The nearer one is, the likelier it is chosen.
QGM_FxElectricityConductor* QGM_FxElectricityConductor::CheckForNearbyInfluence() {
    const float range = Number(7) * Number(38) * m_scale * kFxUnit;
    const QGM_Place* const place = Place();
    if (range <= 0 || !place) return nullptr;
    const auto& effects = m_manager->m_effects;
    // A random start keeps the order of the slots from favouring anyone, since the first to pass
    // the draw below is taken.
    const size_t start = size_t(bmRand()) % effects.size();
    for (size_t i = 1; i < effects.size(); ++i) {
        QGM_FxInstance* const other = effects[(start + i) % effects.size()].get();
        if (!other || other == this || other->m_type != m_type || other->m_value != m_value) continue;
        // Place() also answers for an effect without m_where, so that is checked first.
        const QGM_Place* const there = other->m_where ? other->Place() : nullptr;
        if (!there) continue;
        // Squared on both sides: at half the range the share is 0.25, which passes three times out
        // of four, and at 0.9 of the range it is 0.81, which passes about one time in five.
        const float share = bmVectorSquaredDistance(place->position, there->position) / (range * range);
        if (share <= 1 && fxRandom() > share) return static_cast<QGM_FxElectricityConductor*>(other);
    }
    return nullptr;
}

void QGM_FxElectricityConductor::Bend(Arc& arc, const QGM_Place& place) const {
    float end[4] = {0, 0, 0, 1};
    // A target that has no place yet is treated like a free arc here, with a direction from the
    // spreads and the orientation of the place.
    if (const QGM_Place* there = arc.target ? arc.target->Place() : nullptr) {
        std::ranges::copy(there->position, end);
    } else {
        float direction[4];
        fxDirectionAhead(direction, arc.spreadX * Number(9) * kFullTurn, arc.spreadY * Number(10) * kFullTurn,
                         place.orientation);
        bmVectorCombine(end, place.position, 1, direction, fxVary(Number(7), Number(8)) * m_scale * kFxUnit);
    }
    // The offsets have no z part, so once turned by this matrix they stand across the way and
    // don't shift a point along it.
    float way[4], facing[4][4], points[4][4];
    bmVectorCombine(way, place.position, 1, end, -1);
    utilDirectionToMatrix(facing, way, 0);
    for (int i = 0; i < 4; ++i) {
        bmVectorLerp4(points[i], place.position, end, arc.fractions[i]);
        // An arc with a target ends exactly on it. The end of a free arc is set off like the other
        // points.
        if (i == 3 && arc.target) break;
        const float radius = arc.radii[i] * m_scale;
        float offset[4] = {std::sin(arc.angles[i]) * radius, std::cos(arc.angles[i]) * radius, 0, 0};
        bmMatMultiplyVector(facing, offset);
        bmVectorCombine(points[i], points[i], 1, offset, 1);
    }
    arc.curve.SetPoints(points[0], points[1], points[2], points[3]);
}

// ---- Drawing

void QGM_FxElectricityConductor::Draw() {
    const QGM_Place* const place = Place();
    if (!place || m_arcs.empty()) return;
    // Read before anything is changed, so that without the switch the comparison stays as it was.
    const uint32_t compare = bdGetRenderState(BRENDERSTATE_DEPTHCOMPARE);
    const QGM_FxBlending states(BBLEND_ADD);
    const QGM_RenderStates onTop(
        {{BRENDERSTATE_DEPTHCOMPARE, m_flags & QGM_FX_KINDSWITCH ? uint32_t(BDEPTH_ALWAYS) : compare}});
    bdSetTexture(0, m_arcTexture);
    bdPushProjectionMode(BPROJECTION_SPRITE);
    {
        // The block ends the batch, and so draws it, before the projection mode that its vertices
        // need is popped.
        QGM_FxSpriteBatch batch;
        for (const Arc& arc : m_arcs) {
            if (arc.timer >= 0 && !arc.isDark) DrawArc(arc, batch);
        }
    }
    bdPopProjectionMode();

    fxDrawGlow(place->position, Number(7) * Number(37) * m_scale * kFxUnit, m_glowTexture,
               Colour(28, Number(31) * m_fade));
}

QGM_FxElectricityConductor::Look QGM_FxElectricityConductor::LookOf(int part) const {
    const auto flickering = [&](int parameter, int variation) {
        return m_manager->m_state->m_paused ? Number(parameter) : fxVary(Number(parameter), Number(variation));
    };
    // Four parameters a part: 24 to 27 for the start, 28 to 31 for the middle, 32 to 35 for the
    // free end. The glow in Draw uses the middle's.
    const int colour = 24 + 4 * part;
    return {flickering(3 + part, 6),
            flickering(14 + part, 17),
            {Number(colour), Number(colour + 1), Number(colour + 2), Number(colour + 3)}};
}

void QGM_FxElectricityConductor::DrawArc(const Arc& arc, QGM_FxSpriteBatch& batch) const {
    // A count out of range draws no arc; it is not clamped.
    const int count = Integer(19);
    if (count < 1 || count > kMostSegments) return;
    // At a target the arc takes on the look of the target's own start, so both ends match the
    // conductors they touch.
    const Look start = LookOf(0), middle = LookOf(1), end = arc.target ? arc.target->LookOf(0) : LookOf(2);
    const float unit = m_scale * kFxUnit;
    const bool isStill = m_manager->m_state->m_paused, isCurved = Integer(21) != 0;

    float points[kMostSegments][4], widths[kMostSegments];
    int colours[kMostSegments][4];
    for (int i = 0; i < count; ++i) {
        const float t = count > 1 ? float(i) / float(count - 1) : 0;
        float(&point)[4] = points[i];
        isCurved ? arc.curve.FindPoint(t, point) : arc.curve.FindPointStraight(t, point);
        point[3] = 1;
        const float jitter = fxCurve(start.jitter, middle.jitter, end.jitter, t) * unit;
        // Paused, the points alternate between -0.5 and 0.5 of the jitter: the arc stays jagged
        // but holds still.
        for (int axis = 0; axis < 3; ++axis)
            point[axis] += jitter * (isStill ? float(i % 2) - 0.5f : fxRandomSigned());
        widths[i] = fxCurve(start.width, middle.width, end.width, t) * unit;

        // Each half of the arc blends between two looks: t = 0.25 is midway from start to middle,
        // t = 0.75 midway from middle to end.
        const Look &from = t < 0.5f ? start : middle, &to = t < 0.5f ? middle : end;
        float blend[4];
        bmVectorLerp4(blend, from.colour, to.colour, t < 0.5f ? 2 * t : 2 * t - 1);
        const auto [r, g, b, a] = MakeColour(blend[0], blend[1], blend[2], blend[3] * m_fade);
        std::copy_n(std::begin({int(r), int(g), int(b), int(a)}), 4, colours[i]);
    }
    _TBPrimVertex2D strip[6 * kMostSegments + 2];
    batch.AddStrip(strip, m_flags & QGM_FX_KINDSWITCH
                              ? bdDrawFixedMultiStreak(count, points[0], widths, colours[0], strip, 0)
                              : bdDrawMultiStreakClipped(count, points[0], widths, widths, colours[0], strip, 0));
}
