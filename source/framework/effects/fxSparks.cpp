/*
 * Keeps a fixed pool of sparks, throws them out in bursts, moves them and draws each as a streak
 * with a dimmer tail. Update counts down to the next burst, fills free slots through the two Emit
 * methods and then moves what is live, new sparks included. A slot is free as soon as its life has
 * fallen to its end, which also holds for a fresh Spark with both at 0. On shutdown the bursts
 * stop and the effect lives on until the pool is empty.
 */
#include "effects/fxSparks.h"

#include "bDisplay/streak.h"
#include "bDisplay/texture.h"
#include "bMaths/vector.h"
#include "effects/fxDrawing.h"
#include "effects/fxValues.h"

constexpr int kMostSparks = 256;
constexpr float kTrailSeconds = 1 / 60.f;  // of the way behind a spark, also in slow motion

QGM_FxSparks::QGM_FxSparks(QGM_FxStart& start)
    : QGM_FxInstance(start, QGM_FX_SHUTSDOWN), m_sparks(size_t(Count(0, 0, kMostSparks))), m_texture(Name(1)) {}

// ---- Emitting

int QGM_FxSparks::Update(float seconds) {
    m_timer -= seconds;
    if (m_timer <= 0 && m_state == QGM_FXSTATE_ALIVE) {
        // What the timer overran is taken off the next wait: with an interval of 0.1, a timer at
        // -0.02 restarts at 0.08. After a longer frame it restarts at 0, so there is one burst in
        // an update at most.
        m_timer = std::max(m_timer + Number(5), 0.f);
        if (const QGM_Place* place = Place()) Emit(*place);
    }
    bool anyLive = false;
    for (Spark& spark : m_sparks) {
        if (!spark.IsLive()) continue;
        anyLive = true;
        Move(spark, seconds);
    }
    // A spark that runs out in this update still counted as live above, so death comes one update
    // later.
    if (m_state == QGM_FXSTATE_SHUTDOWN && !anyLive) m_state = QGM_FXSTATE_DEATH;
    return QGM_FxInstance::Update(seconds);
}

void QGM_FxSparks::Emit(const QGM_Place& place) {
    // The first burst has no way behind it, so all of its sparks start from the present position.
    if (!m_hasLastPosition) std::ranges::copy(place.position, m_lastPosition);
    const int count = Count(6, 0, int(m_sparks.size()));
    int born = 0;
    for (Spark& spark : m_sparks) {
        if (born == count) break;
        // Only sparks that were really born count, so the part goes evenly from 0 up to just below
        // 1.
        if (!spark.IsLive()) born += Emit(spark, place, float(born) / float(count));
    }
    std::ranges::copy(place.position, m_lastPosition);
    m_hasLastPosition = true;
}

int QGM_FxSparks::Emit(Spark& spark, const QGM_Place& place, float part) {
    // Full brightness lasts while life is above 0, then the spark fades down to the negative end.
    // Without a bright time it isn't born and the slot stays free.
    const float life = fxVary(Number(2), Number(4));
    if (life <= 0) return 0;
    const auto colour = [this](int parameter) { return fxVary(Number(parameter), 0.1f); };
    spark = {.colour = MakeColour(colour(16), colour(17), colour(18), colour(19)),
             .size = fxVary(Number(10), Number(11)) * kFxUnit,
             .life = life,
             .end = -fxVary(Number(3), Number(4)),
             .gravity = Number(9) * kFxUnit};

    const bool isEven = Integer(14) != 0;
    // Spreads about the middle: for an even burst of 4 over a whole turn the angles are -180, -90,
    // 0 and 90 degrees. Both angles use the same part then, so they change together.
    const auto angle = [&](int parameter) {
        return Number(parameter) * kFullTurn * ((isEven ? part : fxRandom()) - 0.5f);
    };
    float direction[4];
    fxDirectionAhead(direction, angle(12), angle(13), place.orientation);
    // A random point on the way since the last burst, so that a fast emitter leaves no clumps.
    bmVectorLerp4(spark.position, m_lastPosition, place.position, fxRandom());
    bmVectorCombine(spark.position, spark.position, 1, direction, Number(15) * kFxUnit * (isEven ? 1 : fxRandom()));
    const float speed = fxVary(Number(7), Number(8)) * kFxUnit;
    for (int i = 0; i < 3; ++i) spark.velocity[i] = direction[i] * speed;
    return 1;
}

void QGM_FxSparks::Move(Spark& spark, float seconds) const {
    spark.velocity[1] -= spark.gravity * seconds;
    for (int i = 0; i < 3; ++i) spark.position[i] += spark.velocity[i] * seconds;
    // The ground is at height 0. A bounce of 0.5 turns a fall of 100 into a rise of 50.
    if (spark.position[1] < 0) {
        spark.position[1] = 0;
        spark.velocity[1] *= -Number(21);
    }
    spark.life -= seconds;
}

// ---- Drawing

void QGM_FxSparks::Draw() {
    const EBBlendMode mode = BlendMode(20);
    const QGM_FxBlending states(mode);
    bdSetTexture(0, m_texture);
    bdPushProjectionMode(BPROJECTION_SPRITE);
    {
        QGM_FxSpriteBatch batch;
        for (const Spark& spark : m_sparks) {
            if (!spark.IsLive()) continue;
            // With an end of -1, a life of -0.25 gives 0.75. The end can't be 0 here, as a live
            // spark below 0 has an end lower still. Alpha is not faded.
            const float bright = spark.life < 0 ? 1 - spark.life / spark.end : 1;
            const auto faded = [&](uint8_t channel) { return uint8_t(float(channel) * bright); };
            const auto [r, g, b, a] = fxBlendedColour(
                {faded(spark.colour.r), faded(spark.colour.g), faded(spark.colour.b), spark.colour.a}, mode);
            const int head[4] = {r, g, b, a}, tail[4] = {r / 2, g / 2, b / 2, a / 2};
            float back[4] = {0, 0, 0, 1};
            // The tail lies where the spark was a sixtieth of a second ago at its present speed:
            // 600 a second gives 10 units. It is then kept above the ground, which a bounce would
            // otherwise let it pierce.
            bmVectorCombine(back, spark.position, 1, spark.velocity, -kTrailSeconds);
            back[1] = std::max(back[1], 0.f);
            _TBPrimVertex2D streak[8];
            if (bdDrawStreakClipped(spark.position, spark.size, spark.size, head, back, spark.size / 2,
                                    spark.size / 2, tail, m_texture, streak, 0))
                batch.AddStrip(streak, 8);
        }
    }
    bdPopProjectionMode();
}
