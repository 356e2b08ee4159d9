/*
 * Makes closed outlines from points, either from the letters of a typeface or from formulas and
 * tables for symbols. For text, TextOutline has FreeType walk through each glyph and call MoveTo,
 * LineTo, ConicTo and CubicTo, which add points to the outline through a shared GlyphPen; the
 * result is then centred and scaled. FindSymbol builds its table once and hands out pointers into
 * it. Curves become short straight lines, so users of an outline need to handle polygons only.
 */
#include "pictures/outline.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>
#include <map>
#include <mutex>
#include <numbers>
#include <stdexcept>

#include "packing/sources.h"

// Angles below are fractions of a turn times this.
constexpr float kTurn = 2 * std::numbers::pi_v<float>;

// ---- Text

constexpr char kTypeface[] = TYPEFACES "/opentype/league-spartan/LeagueSpartan-ExtraBold.otf";

// TextOutline calls this once and keeps the face until the program ends, so neither the face nor
// the library is released. No size is set, since the letters are loaded unscaled.
static FT_Face OpenTypeface() {
    FT_Library library;
    FT_Face face;
    if (FT_Init_FreeType(&library) || FT_New_Face(library, kTypeface, 0, &face))
        throw std::runtime_error("could not open the typeface");
    return face;
}

// The state that FreeType passes back to the callbacks as their user pointer. Between glyphs
// TextOutline moves x on by the advance.
struct GlyphPen {
    Outline* outline;
    float x;  // where the glyph begins, in font units

    // The typeface counts y upwards, outlines downwards. Turning y over reverses the direction of
    // every contour alike, so holes still run against their surroundings.
    Point At(const FT_Vector* v) const { return {x + float(v->x), -float(v->y)}; }
    void Add(Point p) { outline->back().push_back(p); }
};

// Begins a contour, so it has to come before any line or curve; these add to the last contour. The
// 0 that the callbacks return tells FreeType to go on.
static int MoveTo(const FT_Vector* to, void* user) {
    auto* pen = static_cast<GlyphPen*>(user);
    pen->outline->emplace_back();
    pen->Add(pen->At(to));
    return 0;
}

static int LineTo(const FT_Vector* to, void* user) {
    auto* pen = static_cast<GlyphPen*>(user);
    pen->Add(pen->At(to));
    return 0;
}

// Adds a cubic curve from the last point to d as six lines. The start is there already, so i
// begins at 1; at i = 6 the weights are 0, 0, 0 and 1, which ends the curve exactly at d.
static int CurveTo(GlyphPen* pen, Point b, Point c, Point d) {
    constexpr int kSteps = 6;
    const Point a = pen->outline->back().back();
    for (int i = 1; i <= kSteps; ++i) {
        const float t = float(i) / kSteps, s = 1 - t;
        const float wa = s * s * s, wb = 3 * s * s * t, wc = 3 * s * t * t, wd = t * t * t;
        pen->Add({wa * a.x + wb * b.x + wc * c.x + wd * d.x, wa * a.y + wb * b.y + wc * c.y + wd * d.y});
    }
    return 0;
}

static int ConicTo(const FT_Vector* control, const FT_Vector* to, void* user) {
    auto* pen = static_cast<GlyphPen*>(user);
    const Point a = pen->outline->back().back(), b = pen->At(control), c = pen->At(to);
    // Raises the curve with one control point to a cubic one, whose control points lie two thirds
    // of the way from each end to b. For 0, 3 and 6 on one axis they are 2 and 4.
    const auto towards = [&](Point end) { return Point{(end.x + 2 * b.x) / 3, (end.y + 2 * b.y) / 3}; };
    return CurveTo(pen, towards(a), towards(c), c);
}

static int CubicTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
    auto* pen = static_cast<GlyphPen*>(user);
    return CurveTo(pen, pen->At(first), pen->At(second), pen->At(to));
}

Outline TextOutline(const std::string& text) {
    static std::mutex guard;  // the typeface has one pen for all
    // Taken before the face is opened or used, because loading a letter replaces the one held in
    // the face, and threads would mix up their letters.
    const std::lock_guard lock(guard);
    static const FT_Face face = OpenTypeface();
    NoteFile(kTypeface);
    static const FT_Outline_Funcs functions = {MoveTo, LineTo, ConicTo, CubicTo, 0, 0};
    Outline outline;
    GlyphPen pen = {&outline, 0};
    // Each byte is one character code. It is unsigned, so that codes above 127 don't turn
    // negative.
    for (const unsigned char character : text) {
        if (FT_Load_Char(face, character == '_' ? ' ' : character, FT_LOAD_NO_SCALE))
            throw std::runtime_error("the typeface lacks a letter");
        FT_Outline_Decompose(&face->glyph->outline, &functions, &pen);
        pen.x += float(face->glyph->advance.x);
    }
    // With 1000 units to the em this is 365. The base line then goes to y = 1 and the top of a
    // capital 730 units high to -730 / 365 + 1 = -1.
    const float half = face->units_per_EM * 0.365f;  // of a capital's height
    for (auto& contour : outline) {
        // By now pen.x is the advance of the whole text, so taking off half of it centres the
        // line. Both axes share one scale: two letters of 600 units each reach from -1.64 to 1.64
        // in width.
        for (Point& p : contour) p = {(p.x - pen.x / 2) / half, p.y / half + 1};
    }
    return outline;
}

// ---- Symbols

// Points on rays from the centre, whose lengths repeat.
static std::vector<Point> Rays(int count, const std::vector<float>& lengths, float start = 0) {
    std::vector<Point> contour;
    for (int i = 0; i < count; ++i) {
        // The first ray points up and the others follow clockwise, as y grows downwards. With 10
        // rays and the lengths 1 and 0.45, tips and notches take turns and make a star of five
        // points. The count should be a multiple of the number of lengths, or the pattern breaks
        // where the contour closes.
        const float angle = kTurn * (start + float(i) / float(count)), length = lengths[i % lengths.size()];
        contour.push_back({length * std::sin(angle), -length * std::cos(angle)});
    }
    return contour;
}

static Outline Ring(float inner) {
    // The hole is turned round, so that its winding cancels that of the outer circle and the
    // middle counts as outside.
    std::vector<Point> hole = Rays(48, {inner});
    return {Rays(48, {1}), {hole.rbegin(), hole.rend()}};
}

static std::vector<Point> Heart() {
    std::vector<Point> contour;
    for (int i = 0; i < 48; ++i) {
        // At a = 0 the point is (0, -0.5), the notch; at half a turn it is (0, 0.97), the tip
        // below. The 2.5 shifts the heart to sit about the centre.
        const float a = kTurn * float(i) / 48, s = std::sin(a);
        contour.push_back(
            {s * s * s,
             -(13 * std::cos(a) - 5 * std::cos(2 * a) - 2 * std::cos(3 * a) - std::cos(4 * a) + 2.5f) / 15});
    }
    return contour;
}

static std::vector<Point> Drop() {
    std::vector<Point> contour = {{0, -1}};
    for (int i = 0; i <= 32; ++i) {
        // An arc of radius 0.62 about (0, 0.38), which reaches down to y = 1 and leaves out the
        // top. A line from the tip touches that circle at 0.176 of a turn, so beginning at 0.18
        // joins the straight sides almost without a corner.
        const float a = kTurn * (0.18f + 0.64f * float(i) / 32);
        contour.push_back({0.62f * std::sin(a), 0.38f - 0.62f * std::cos(a)});
    }
    return contour;
}

static std::vector<Point> Moon() {
    std::vector<Point> contour;
    for (int i = 0; i <= 32; ++i) {
        const float a = kTurn * (0.05f + 0.65f * float(i) / 32);
        contour.push_back({-std::sin(a), -std::cos(a)});
    }
    // The inner arc, about a centre moved to the right and up, runs backwards from near the end of
    // the outer one. So a single contour bounds the moon and no hole is needed.
    for (int i = 32; i >= 0; --i) {
        const float a = kTurn * (0.02f + 0.60f * float(i) / 32);
        contour.push_back({0.42f - 0.78f * std::sin(a), -0.2f - 0.78f * std::cos(a)});
    }
    return contour;
}

const Outline* FindSymbol(const std::string& name) {
    // Built at the first call, which C++ guards against other threads, and constant from then on.
    // The pointers returned therefore stay valid until the program ends.
    static const std::map<std::string, Outline> symbols = {
        {"arrow", {{{-1, -0.4f}, {0.1f, -0.4f}, {0.1f, -0.9f}, {1, 0}, {0.1f, 0.9f}, {0.1f, 0.4f}, {-1, 0.4f}}}},
        {"bolt", {{{0.2f, -1}, {-0.6f, 0.15f}, {-0.05f, 0.15f}, {-0.25f, 1}, {0.6f, -0.25f}, {0.05f, -0.25f}}}},
        {"box", {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}}},
        {"chevron", {{{-0.6f, -1}, {0, -1}, {0.7f, 0}, {0, 1}, {-0.6f, 1}, {0.1f, 0}}}},
        {"cross", {Rays(12, {0.42f, 1, 1})}},
        {"cup",
         {{{-0.55f, -1},
           {0.55f, -1},
           {0.5f, -0.3f},
           {0.32f, 0.08f},
           {0.12f, 0.24f},
           {0.12f, 0.62f},
           {0.46f, 0.76f},
           {0.46f, 1},
           {-0.46f, 1},
           {-0.46f, 0.76f},
           {-0.12f, 0.62f},
           {-0.12f, 0.24f},
           {-0.32f, 0.08f},
           {-0.5f, -0.3f}}}},
        {"diamond", {Rays(4, {1})}},
        {"disc", {Rays(48, {1})}},
        {"drop", {Drop()}},
        {"flame",
         {{{0.1f, -1},
           {0.25f, -0.55f},
           {0.58f, -0.2f},
           {0.7f, 0.25f},
           {0.55f, 0.7f},
           {0.2f, 1},
           {-0.2f, 1},
           {-0.55f, 0.7f},
           {-0.7f, 0.25f},
           {-0.55f, -0.5f},
           {-0.25f, -0.15f}}}},
        {"gear", {Rays(40, {1, 1, 0.78f, 0.78f})}},
        {"heart", {Heart()}},
        {"hexagon", {Rays(6, {1})}},
        {"house",
         {{{0, -1},
           {1, -0.05f},
           {0.68f, -0.05f},
           {0.68f, 1},
           {0.24f, 1},
           {0.24f, 0.36f},
           {-0.24f, 0.36f},
           {-0.24f, 1},
           {-0.68f, 1},
           {-0.68f, -0.05f},
           {-1, -0.05f}}}},
        {"moon", {Moon()}},
        {"plus",
         {{{-0.35f, -1},
           {0.35f, -1},
           {0.35f, -0.35f},
           {1, -0.35f},
           {1, 0.35f},
           {0.35f, 0.35f},
           {0.35f, 1},
           {-0.35f, 1},
           {-0.35f, 0.35f},
           {-1, 0.35f},
           {-1, -0.35f},
           {-0.35f, -0.35f}}}},
        {"ring", Ring(0.68f)},
        {"shield",
         {{{0, -1},
           {0.8f, -0.75f},
           {0.8f, 0.1f},
           {0.66f, 0.48f},
           {0.4f, 0.78f},
           {0, 1},
           {-0.4f, 0.78f},
           {-0.66f, 0.48f},
           {-0.8f, 0.1f},
           {-0.8f, -0.75f}}}},
        {"star", {Rays(10, {1, 0.45f})}},
        {"sun", {Rays(24, {1, 0.7f})}},
        {"sword",
         {{{0, -1},
           {0.17f, -0.78f},
           {0.17f, 0.3f},
           {0.5f, 0.3f},
           {0.5f, 0.5f},
           {0.12f, 0.5f},
           {0.12f, 1},
           {-0.12f, 1},
           {-0.12f, 0.5f},
           {-0.5f, 0.5f},
           {-0.5f, 0.3f},
           {-0.17f, 0.3f},
           {-0.17f, -0.78f}}}},
        {"triangle", {Rays(3, {1})}},
    };
    const auto found = symbols.find(name);
    return found == symbols.end() ? nullptr : &found->second;
}
