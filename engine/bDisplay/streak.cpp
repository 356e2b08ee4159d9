/*
 * Turns lines between world points into textured triangle strips in screen space. A streak
 * projects both ends and builds four cross-sections, the outer two being its tails; the
 * world-sized form converts the sizes first, and the clipped form first cuts the line in front of
 * the viewer. Ribbons pass their points to the Ribbon class, which gives each inner point one
 * cross-section along the mean of the two directions that meet there. PutRung writes the vertices
 * for both. The clipped ribbon uses a fresh Ribbon for each visible run and joins the runs in one
 * vertex array.
 */
#include "bDisplay/streak.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "bDisplay/sprite.h"
#include "bDisplay/view.h"
#include "bMaths/matrix.h"
#include "bMaths/vector.h"

constexpr uint32_t kNoFog = 0xFF000000;
constexpr float kNearMargin = 3;  // in front of the near plane, so that what is cut there can still be projected

namespace {

struct Vector2 {
    float x = 0, y = 0;
};

using Colour = std::array<uint8_t, 4>;

// A cross-section of a band.
struct Rung {
    BScreenPoint at;
    Colour colour = {};
    float width = 0;
    float halfSpan = 0.5f;  // of the texture
    // A streak stores the reciprocal w of its projected end here; a ribbon keeps 1.
    float w = 1;
};

}  // namespace

static Colour ColourOf(const int* c) { return {uint8_t(c[0]), uint8_t(c[1]), uint8_t(c[2]), uint8_t(c[3])}; }

static Vector2 DirectionTo(const BScreenPoint& from, const BScreenPoint& to) {
    const Vector2 way = {to.x - from.x, to.y - from.y};
    const float length = std::hypot(way.x, way.y);
    // Points that coincide give a zero direction and no division by zero. PutRung then puts both
    // vertices on the point itself.
    return length > 0 ? Vector2{way.x / length, way.y / length} : Vector2{};
}

// Two vertices across the direction, moved along it.
static void PutRung(_TBPrimVertex2D* pair, const Rung& rung, Vector2 direction, float along, float v, float bias) {
    for (int side : {-1, 1}) {
        // (y, -x) is the direction turned by a right angle. For direction (1, 0) and width 5 the
        // first vertex lies 5 pixels below the point and the second 5 above. Keeping this order in
        // each rung stops the strip from twisting.
        const float across = side * rung.width;
        *pair++ = {.x = rung.at.x + across * direction.y + along * direction.x,
                   .y = rung.at.y - across * direction.x + along * direction.y,
                   .z = rung.at.depth + bias,
                   .w = rung.w,
                   .r = rung.colour[0],
                   .g = rung.colour[1],
                   .b = rung.colour[2],
                   .a = rung.colour[3],
                   .fog = kNoFog,
                   .u = 0.5f + side * rung.halfSpan,
                   .v = v};
    }
}

// ---- Streaks

static bool IsBeside(const BScreenPoint& a, const BScreenPoint& b, float margin) {
    const _TBViewInfo& v = bViewInfo;
    return std::max(a.x, b.x) + margin < v.x || std::min(a.x, b.x) - margin > v.x + v.width ||
           std::max(a.y, b.y) + margin < v.y || std::min(a.y, b.y) - margin > v.y + v.height;
}

int bdDrawFixedStreak(const float* start, float startWidth, float startTail, const int* startColour, float* end,
                      float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                      _TBPrimVertex2D* vertices, float depthBias) {
    BScreenPoint from, to;
    if (!bProjectToScreen(start, &from)) return 0;
    end[3] = 1;
    if (!bProjectToScreen(end, &to)) return 0;

    startWidth *= bViewInfo.widthRatio, endWidth *= bViewInfo.widthRatio;
    startTail *= bViewInfo.heightRatio, endTail *= bViewInfo.heightRatio;
    if (IsBeside(from, to, std::max({startWidth, startTail, endWidth, endTail}))) return 0;

    const Vector2 direction = DirectionTo(from, to);
    const float widest = std::max(startWidth, endWidth);
    // The wider end spans the whole texture and the other a share in proportion, so the pattern is
    // not squeezed by the taper. Widths 10 and 5 give half spans 0.5 and 0.25, thus u from 0 to 1
    // and from 0.25 to 0.75.
    const auto halfSpan = [widest](float width) { return widest > 0 ? 0.5f * width / widest : 0.5f; };
    const Rung first = {from, ColourOf(startColour), startWidth, halfSpan(startWidth), from.reciprocalW};
    const Rung last = {to, ColourOf(endColour), endWidth, halfSpan(endWidth), to.reciprocalW};
    _TBPrimVertex2D own[8];
    _TBPrimVertex2D* const band = vertices ? vertices : own;
    // The tails use v from 0 to 0.5 and from 0.5 to 1. Between the ends v stays at 0.5, so the
    // texture's middle line fills the body whatever its length.
    PutRung(band, first, direction, -startTail, 0, depthBias);
    PutRung(band + 2, first, direction, 0, 0.5f, depthBias);
    PutRung(band + 4, last, direction, 0, 0.5f, depthBias);
    PutRung(band + 6, last, direction, endTail, 1, depthBias);
    if (!vertices) bDrawScreenStrip(texture, band, 8);
    return 1;
}

// Cancels in advance the ratios that bdDrawFixedStreak applies. Called once per end, so each gets
// the size for its own depth.
static bool ToScreenUnits(const float* point, float* width, float* tail) {
    if (bdWorldToScreenSizeXY(point, *width, *tail, width, tail) == 0) return false;
    *width *= bViewInfo.inverseWidthRatio;
    *tail *= bViewInfo.inverseHeightRatio;
    return true;
}

int bdDrawStreak(const float* start, float startWidth, float startTail, const int* startColour, float* end,
                 float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                 _TBPrimVertex2D* vertices, float depthBias) {
    if (!ToScreenUnits(start, &startWidth, &startTail) || !ToScreenUnits(end, &endWidth, &endTail)) return 0;
    return bdDrawFixedStreak(start, startWidth, startTail, startColour, end, endWidth, endTail, endColour, texture,
                             vertices, depthBias);
}

// ---- Cutting at the viewer

static _TBClipVert ClipVertOf(const float* point, const int* colour, float width) {
    _TBClipVert vertex = {.width = width};
    std::copy_n(point, 4, vertex.position);
    std::copy_n(colour, 4, vertex.colour);
    return vertex;
}

static std::array<int, 4> ToInts(const _TBClipVert& vertex) {
    std::array<int, 4> colour;
    std::ranges::transform(vertex.colour, colour.begin(), bmFloatToInt<>);
    return colour;
}

// Above 0 in front of the viewer.
static float Clearance(_TBClipVert* vertex) {
    bmMatMultiplyVector2(vertex->clip, bViewInfo.objectToClip, vertex->position);
    // In clip space the near plane is where z + w = 0, which is depth -1 after the division by w.
    return vertex->clip[2] + vertex->clip[3] - kNearMargin;
}

// As bClipLine, and says how far from the front end towards the other the cut is.
static int ClipLine(_TBClipVert* a, _TBClipVert* b, float* cut) {
    const float clearA = Clearance(a), clearB = Clearance(b);
    if (clearA > 0 && clearB > 0) return 3;
    if (!(clearA > 0 || clearB > 0)) return 0;
    // Clearance changes linearly along the line, and the cut is where it reaches 0: clearances of
    // 6 and -2 give 6 / 8 = 0.75 of the way from the front end. One is above 0 and the other is
    // not, so the divisor can't be 0.
    _TBClipVert &front = clearA > 0 ? *a : *b, &behind = clearA > 0 ? *b : *a;
    *cut = std::max(clearA, clearB) / std::abs(clearA - clearB);
    bmVectorLerp4(behind.position, front.position, behind.position, *cut);
    bmVectorLerp4(behind.colour, front.colour, behind.colour, *cut);
    behind.width = std::lerp(front.width, behind.width, *cut);
    return &behind == a ? 1 : 2;
}

int bClipLine(_TBClipVert* a, _TBClipVert* b) {
    float cut;
    return ClipLine(a, b, &cut);
}

int bdDrawStreakClipped(const float* start, float startWidth, float startTail, const int* startColour,
                        const float* end, float endWidth, float endTail, const int* endColour, _TBTexture* texture,
                        _TBPrimVertex2D* vertices, float depthBias) {
    _TBClipVert from = ClipVertOf(start, startColour, startWidth), to = ClipVertOf(end, endColour, endWidth);
    float cut;
    const int result = ClipLine(&from, &to, &cut);
    if (result == 0) return 0;
    // The cut is measured from the end that stayed, so the lerp starts at that end's tail. With
    // result 3 the cut is not set and must not be read.
    if (result == 1) startTail = std::lerp(endTail, startTail, cut);
    if (result == 2) endTail = std::lerp(startTail, endTail, cut);
    // bdDrawStreak writes to its end point, which is a local copy here.
    return bdDrawStreak(from.position, from.width, startTail, ToInts(from).data(), to.position, to.width, endTail,
                        ToInts(to).data(), texture, vertices, depthBias);
}

// ---- Ribbons

namespace {

// Points come one by one. A point is drawn once the next one shows where the ribbon turns.
class Ribbon {
  public:
    Ribbon(std::span<_TBPrimVertex2D> room, float depthBias) : m_room(room), m_depthBias(depthBias) {}

    // The width in pixels of the viewport.
    void Add(const float* point, float width, const int* colour) {
        Rung rung = {{}, ColourOf(colour), width};
        m_failed |= !bProjectToScreen(point, &rung.at);
        if (m_points > 0) {
            const Vector2 next = DirectionTo(m_last.at, rung.at);
            if (m_points == 1) {
                m_direction = next;
                Put(-m_last.width, 0);
            }
            // The mean is not brought back to length 1, so a rung narrows at a turn: at a right
            // angle to about 0.71 of its width. For the first point both directions are equal and
            // nothing changes.
            m_direction = {(m_direction.x + next.x) / 2, (m_direction.y + next.y) / 2};
            Put(0, 0.5f);
            m_direction = next;
        }
        m_last = rung;
        ++m_points;
    }

    void Fail() { m_failed = true; }

    // Returns the number of records, or 0.
    int Finish() {
        // The last point keeps the direction of the final segment and gets a body rung and a tail
        // as long as its width. In all, n points make n + 2 rungs, or 2 n + 4 records.
        if (m_points < 2) return 0;
        Put(0, 0.5f);
        Put(m_last.width, 1);
        return m_failed ? 0 : m_count;
    }

  private:
    void Put(float along, float v) {
        // Failure sticks: later points write nothing and Finish returns 0, though records written
        // before stay in the array.
        m_failed |= m_room.size() < size_t(m_count) + 2;
        if (m_failed) return;
        PutRung(&m_room[m_count], m_last, m_direction, along, v, m_depthBias);
        m_count += 2;
    }

    std::span<_TBPrimVertex2D> m_room;
    float m_depthBias;
    Rung m_last;
    Vector2 m_direction;
    int m_points = 0, m_count = 0;
    bool m_failed = false;
};

}  // namespace

int bdDrawFixedMultiStreak(int n, const float* points, float* widths, const int* colours,
                           std::span<_TBPrimVertex2D> vertices, float depthBias) {
    Ribbon ribbon(vertices, depthBias);
    for (int i = 0; i < n; ++i) ribbon.Add(points + 4 * i, widths[i] *= bViewInfo.widthRatio, colours + 4 * i);
    return ribbon.Finish();
}

int bdDrawMultiStreak(int n, const float* points, const float* worldWidths, float* screenWidths, const int* colours,
                      std::span<_TBPrimVertex2D> vertices, float depthBias) {
    for (int i = 0; i < n; ++i) {
        if (bdWorldToScreenSizeX(points + 4 * i, worldWidths[i], &screenWidths[i]) == 0) return 0;
        screenWidths[i] *= bViewInfo.inverseWidthRatio;
    }
    return bdDrawFixedMultiStreak(n, points, screenWidths, colours, vertices, depthBias);
}

// A run's first and last record stand twice, so that all runs can be drawn as one strip.
static std::span<_TBPrimVertex2D> RoomOfRun(std::span<_TBPrimVertex2D> room) {
    return room.size() < 2 ? std::span<_TBPrimVertex2D>() : room.subspan(1, room.size() - 2);
}

static int RepeatEnds(std::span<_TBPrimVertex2D> room, int count) {
    if (count == 0) return 0;
    // The repeated records make triangles without area between one run and the next. A run of 8
    // records becomes 10; the count stays even, so the strip's alternation is kept.
    room[0] = room[1];
    room[count + 1] = room[count];
    return count + 2;
}

int bdDrawMultiStreakClipped(int n, const float* points, const float* worldWidths, float* screenWidths,
                             const int* colours, std::span<_TBPrimVertex2D> vertices, float depthBias) {
    std::optional<Ribbon> run;  // while the ribbon is in front of the viewer
    int runPoints = 0, total = 0;
    const auto add = [&](const _TBClipVert& point) {
        float width = 0;
        if (bdWorldToScreenSizeX(point.position, point.width, &width) == 0) run->Fail();
        run->Add(point.position, width, ToInts(point).data());
        // Each run starts again at index 0.
        screenWidths[runPoints++] = width;
    };

    _TBClipVert last;
    for (int i = 0; i < n; ++i) {
        const _TBClipVert point = ClipVertOf(points + 4 * i, colours + 4 * i, worldWidths[i]);
        // The uncut point is kept in last, because the next segment must be cut from its true
        // start.
        _TBClipVert from = std::exchange(last, point), to = point;
        const int visible = i == 0 ? 0 : bClipLine(&from, &to);
        if (visible == 0) continue;
        if (!run) {
            run.emplace(RoomOfRun(vertices.subspan(total)), depthBias);
            runPoints = 0;
            add(from);
        }
        add(to);
        // A segment cut at its far end closes the run. The next visible one is then cut at its
        // near end, finds no run and starts one. A failed run adds 0 to the total, so the next run
        // reuses its room.
        if (visible == 2 || i == n - 1) {
            total += RepeatEnds(vertices.subspan(total), run->Finish());
            run.reset();
        }
    }
    return total;
}
