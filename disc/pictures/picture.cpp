/*
 * Draws pictures from layers that are given as words, such as "heart:ff0000:size=0.5". DrawPicture
 * takes the words in order: ReadLayer splits each into a Layer, and DrawText, DrawModel, DrawShape
 * or DrawPattern then blends it over what is there. Text and symbols are outlines, drawn by their
 * distance from each pixel; patterns are functions of a point. All work on one Canvas, whose frame
 * an "in=" word changes for the layers after it. At the end the wanted area is cut out.
 */
#include "pictures/picture.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "bMaths/pi.h"
#include "models/modelPicture.h"
#include "packing/words.h"
#include "pictures/outline.h"

// ---- Words

struct Layer {
    std::string what;
    std::vector<Colour> colours;
    bool flat = false;
    // These two maps also list the keys that a word may set; ReadLayer refuses others. x and y
    // count in halves of the frame from its middle, size in halves of its shorter side, turn in
    // degrees, and corner and rim in parts of the shape's smaller half.
    std::map<std::string, std::string> names = {{"node", ""}, {"pose", ""}};  // of models
    std::map<std::string, float> numbers = {{"x", 0},       {"y", 0},     {"size", 0.85f}, {"w", 1},
                                            {"h", 1},       {"turn", 0},  {"alpha", 1},    {"corner", 0.1f},
                                            {"rim", 0.07f}, {"count", 8}, {"time", 0}};

    // Throws for a name that isn't among the defaults above.
    float operator[](const char* name) const { return numbers.at(name); }
};

static float ReadNumber(const std::string& text, float time) {
    const size_t range = text.find("..");
    const float from = ToNumber(text.substr(0, range));
    // A range runs with time: "0..360" at a time of 0.25 is 90.
    return range == std::string::npos ? from : from + (ToNumber(text.substr(range + 2)) - from) * time;
}

static bool IsModel(const std::string& what) { return what.starts_with("model="); }

static Layer ReadLayer(const std::string& word, float time) {
    Layer layer;
    const std::vector<std::string> parts = Split(word, ':');
    layer.what = parts[0];
    for (size_t i = 1; i < parts.size(); ++i) {
        const size_t equals = parts[i].find('=');
        // Looked at before colours, so no colour can be called flat.
        if (parts[i] == "flat") {
            layer.flat = true;
        } else if (equals == std::string::npos) {
            layer.colours.push_back(FindColour(parts[i]));
        } else if (const auto name = layer.names.find(parts[i].substr(0, equals)); name != layer.names.end()) {
            name->second = parts[i].substr(equals + 1);
        } else {
            const auto number = layer.numbers.find(parts[i].substr(0, equals));
            if (number == layer.numbers.end()) throw std::runtime_error("'" + parts[i] + "' means nothing");
            // The time used here is that of the picture. The layer's own "time" is a number like
            // the rest and stays 0 unless the word sets it.
            number->second = ReadNumber(parts[i].substr(equals + 1), time);
        }
    }
    // ColourAt and DrawPattern take the first colour without asking, so a layer other than a model
    // must have one.
    if (IsModel(layer.what) ? !layer.colours.empty() : layer.colours.empty() || layer.colours.size() > 2)
        throw std::runtime_error("'" + word + "' needs " + (IsModel(layer.what) ? "no colour" : "a colour or two"));
    return layer;
}

// ---- Colours

static Colour Mix(const Colour& a, const Colour& b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

static Colour Shade(const Colour& c, float light) {
    // Light above 0 goes towards white, below 0 towards a black with a little blue. The alpha
    // stays as it was.
    const Colour to = light > 0 ? Colour{1, 1, 1, c.a} : Colour{0, 0, 0.05f, c.a};
    return Mix(c, to, std::abs(light));
}

// What stays clear takes the colour too, since a filter mixes it into its neighbours.
static void Blend(Colour& under, const Colour& over, float cover) {
    // The parts are not multiplied by alpha, so each is weighted by its share and divided by the
    // sum. Half cover over an opaque pixel gives the mean of both; over a clear one it gives the
    // new colour unmixed, with alpha 0.5.
    const float alpha = over.a * cover, kept = under.a * (1 - alpha), sum = alpha + kept;
    if (sum <= 0) return void(under = {over.r, over.g, over.b, 0});
    under = {(over.r * alpha + under.r * kept) / sum, (over.g * alpha + under.g * kept) / sum,
             (over.b * alpha + under.b * kept) / sum, sum};
}

// Down the layer, from 0 to 1. One colour becomes a light and a dark shade of itself.
static Colour ColourAt(const Layer& layer, float down) {
    const Colour& first = layer.colours.front();
    // With two colours "flat" doesn't change the run from one to the other; it only turns off the
    // shading of a single one.
    if (layer.colours.size() > 1) return Mix(first, layer.colours[1], down);
    return layer.flat ? first : Mix(Shade(first, 0.28f), Shade(first, -0.18f), down);
}

// ---- Shapes

// Where layers are drawn: only the area of the picture is wanted, and their places count in the frame.
struct Canvas {
    Picture& picture;
    PictureArea area, frame;
};

static PictureArea Shared(const PictureArea& a, const PictureArea& b) {
    // Areas that don't meet give a width or height of 0 or less. Loops over it then do nothing,
    // but other users have to check.
    const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x, std::min(a.y + a.height, b.y + b.height) - y};
}

struct Place {
    float x, y, halfWidth, halfHeight, sine, cosine;

    Point Put(Point p, float inset) const {
        // Scales first and then turns, clockwise for a positive angle as y points down. The inset
        // makes the shape smaller by that many pixels on each side, to leave space for round
        // corners.
        const float px = p.x * (halfWidth - inset), py = p.y * (halfHeight - inset);
        return {x + px * cosine - py * sine, y + px * sine + py * cosine};
    }
};

static Place PlaceOf(const Layer& layer, const PictureArea& frame) {
    // Places follow both sides of the frame, but the size only the shorter one, so that shapes
    // aren't stretched. In a frame of 256 by 128, x = 0.5 lies at 128 * 1.5 = 192, and the size
    // 0.85 gives half a width of 64 * 0.85 = 54.4.
    const float half = float(std::min(frame.width, frame.height)) / 2, angle = layer["turn"] * kPi / 180;
    return {float(frame.x) + float(frame.width) / 2 * (1 + layer["x"]),
            float(frame.y) + float(frame.height) / 2 * (1 + layer["y"]),
            half * layer["size"] * layer["w"],
            half * layer["size"] * layer["h"],
            std::sin(angle),
            std::cos(angle)};
}

// To the nearest edge in pixels, negative inside.
static float Distance(const Outline& outline, float x, float y) {
    // Squared until the end, which saves a root for each edge.
    float nearest = 1e12f;
    int winding = 0;
    for (const auto& contour : outline) {
        for (size_t i = 0; i < contour.size(); ++i) {
            // The last point joins the first, so contours needn't repeat it.
            const Point a = contour[i], b = contour[(i + 1) % contour.size()];
            const float dx = b.x - a.x, dy = b.y - a.y, px = x - a.x, py = y - a.y;
            const float length = dx * dx + dy * dy;
            // The nearest point of the edge, held between its ends. Two equal points make an edge
            // without length, which would divide by 0.
            const float t = length > 0 ? std::clamp((px * dx + py * dy) / length, 0.f, 1.f) : 0;
            const float ex = px - dx * t, ey = py - dy * t;
            nearest = std::min(nearest, ex * ex + ey * ey);
            // One end is included and the other not, so a corner exactly at this height counts for
            // one of its two edges when the outline passes through it.
            if ((a.y <= y) != (b.y <= y)) {
                // Counts the edges to the right of the point, down as 1 and up as -1. Inside a
                // ring's hole the outer and inner circle add up to 0, which is outside; any other
                // sum is inside.
                const bool left = (dx * py - dy * px) * (b.y > a.y ? 1.f : -1.f) > 0;
                if (left) winding += b.y > a.y ? 1 : -1;
            }
        }
    }
    return winding ? -std::sqrt(nearest) : std::sqrt(nearest);
}

static void DrawShape(const Canvas& canvas, const Layer& layer, const Outline& shape) {
    const auto& [picture, area, frame] = canvas;
    const Place place = PlaceOf(layer, frame);
    const float extent = std::min(std::abs(place.halfWidth), std::abs(place.halfHeight));
    // The limit of 0.95 leaves something of the shape once Put has taken the corner off.
    const float corner = extent * std::clamp(layer["corner"], 0.f, 0.95f);
    // A single colour that is fully clear cuts the shape out of the layers below instead of
    // painting it.
    const bool cuts = layer.colours.size() == 1 && layer.colours[0].a == 0;
    // At least 0.75 pixels, so that the rim still shows on small pictures.
    const float rim = layer.flat ? 0 : std::max(extent * layer["rim"], 0.75f);
    // A copy, since the symbols are shared and the points are changed below.
    Outline outline = shape;
    float left = 1e9f, right = -1e9f, top = 1e9f, bottom = -1e9f;
    for (auto& contour : outline) {
        for (Point& p : contour) {
            p = place.Put(p, corner);
            left = std::min(left, p.x), right = std::max(right, p.x);
            top = std::min(top, p.y), bottom = std::max(bottom, p.y);
        }
    }
    // The box of the shrunken points, widened by the corner and a pixel for the soft edge, bounds
    // the pixels worth testing.
    const float margin = corner + 1;
    const int x1 = std::min(int(right + margin) + 1, area.x + area.width),
              y1 = std::min(int(bottom + margin) + 1, area.y + area.height);
    for (int y = std::max(int(top - margin), area.y); y < y1; ++y) {
        for (int x = std::max(int(left - margin), area.x); x < x1; ++x) {
            // Measured from the middle of the pixel. Taking off the corner moves the edge out
            // again by as much as Put drew it in, and the points at that distance from a corner
            // form an arc, which rounds it.
            const float distance = Distance(outline, float(x) + 0.5f, float(y) + 0.5f) - corner;
            // The edge is one pixel soft: cover is 1 from half a pixel inside, 0.5 on the edge and
            // 0 from half a pixel outside.
            const float cover = std::clamp(0.5f - distance, 0.f, 1.f);
            if (cover == 0) continue;
            if (cuts) {
                // Only the alpha falls; the colour stays for the filter.
                picture.At(x, y).a *= 1 - cover * layer["alpha"];
                continue;
            }
            // Runs over the height of the shape itself, corners included, not over that of the
            // frame.
            const float down = std::clamp((float(y) - top + corner) / (bottom - top + 2 * corner), 0.f, 1.f);
            Colour colour = ColourAt(layer, down);
            if (rim > 0)
                colour =
                    Mix(colour, Shade(layer.colours.back(), -0.65f), std::clamp(distance + rim + 0.5f, 0.f, 1.f));
            Blend(picture.At(x, y), colour, cover * layer["alpha"]);
        }
    }
}

// ---- Patterns: how much of the colour there is at a point of the square from 0 to 1. All join up with themselves.

static float Lattice(int x, int y, int period) {
    // Both coordinates are wrapped into the period first, also when negative, so the far edge gets
    // the same values as the near one. The arithmetic is unsigned, where overflow simply wraps,
    // and so the same point yields the same value from 0 to 1 each time.
    uint32_t h = uint32_t((x % period + period) % period) * 374761393u +
                 uint32_t((y % period + period) % period) * 668265263u;
    h = (h ^ h >> 13) * 1274126177u;
    return float((h ^ h >> 16) & 0xFFFF) / 65535;
}

static float Noise(float x, float y, float count) {
    float sum = 0, weight = 0.5f;
    // Four layers, each twice as fine and half as strong. A count of 8 gives 8, 16, 32 and 64
    // cells. Since the weights add up to 0.9375, the sum stays below 1. The period is a whole
    // number of at least 1, as Lattice divides by it.
    for (int period = std::max(int(count), 1), octave = 0; octave < 4; ++octave, period *= 2, weight /= 2) {
        const float px = x * float(period), py = y * float(period);
        const int ix = int(std::floor(px)), iy = int(std::floor(py));
        float fx = px - float(ix), fy = py - float(iy);
        // Eases the way between lattice points, so that no creases show at the cells' borders:
        // 0.25 becomes 0.0625 * 2.5 = 0.156.
        fx *= fx * (3 - 2 * fx), fy *= fy * (3 - 2 * fy);
        const float above = std::lerp(Lattice(ix, iy, period), Lattice(ix + 1, iy, period), fx);
        const float below = std::lerp(Lattice(ix, iy + 1, period), Lattice(ix + 1, iy + 1, period), fx);
        sum += std::lerp(above, below, fy) * weight;
    }
    return sum;
}

static float Fraction(float x) { return x - std::floor(x); }
// How far x, from 0 to 1, lies on a line along either end of its cell. For a width of 0.05 it is 1
// up to 0.025, 0.5 at 0.05 and 0 from 0.075 on.
static float EdgeOf(float x, float width) { return std::clamp((width - std::min(x, 1 - x)) * 20 + 0.5f, 0.f, 1.f); }

using Pattern = float (*)(float x, float y, float count);
static const std::map<std::string, Pattern> g_patterns = {
    {"fill", [](float, float, float) { return 1.f; }},
    {"glow",
     [](float x, float y, float) {
         // Full in the middle and nothing from the circle that touches the square's sides; the
         // next line eases both ends.
         const float fade = std::clamp(1 - std::hypot(x * 2 - 1, y * 2 - 1), 0.f, 1.f);
         return fade * fade * (3 - 2 * fade);
     }},
    {"puff",
     [](float x, float y, float n) {
         // The noise eats at the border only. In the middle 1.8 less at most 0.8 * 0.9375 = 0.75
         // is still above 1.
         const float fade = 1.8f * (1 - std::hypot(x * 2 - 1, y * 2 - 1));
         return std::clamp(fade - 0.8f * Noise(x, y, n), 0.f, 1.f);
     }},
    {"vignette",
     [](float x, float y, float) {
         // Begins at 0.6 from the middle and is full at 1.4, just short of the corners at 1.414.
         // The middle of a side, at 1, gets 0.5.
         const float rim = std::clamp((std::hypot(x * 2 - 1, y * 2 - 1) - 0.6f) / 0.8f, 0.f, 1.f);
         return rim * rim * (3 - 2 * rim);
     }},
    {"flare",  // a hot spot with rays
     [](float x, float y, float n) {
         const float dx = x * 2 - 1, dy = y * 2 - 1, fade = std::clamp(1 - std::hypot(dx, dy), 0.f, 1.f);
         // A whole n gives n rays, and the high power makes them thin. The angle jumps from one
         // half turn to the other on the left, but the cosine is the same for both, so no seam
         // shows there.
         const float ray = std::pow(std::abs(std::cos(std::atan2(dy, dx) * n / 2)), 24.f);
         return std::clamp(1.6f * fade * fade * fade * fade + ray * fade * fade, 0.f, 1.f);
     }},
    {"bubble",
     [](float x, float y, float) {
         const float dx = x * 2 - 1, dy = y * 2 - 1, radius = std::hypot(dx, dy);
         // A ring about the radius 0.8 makes the skin; the next line adds a highlight at the upper
         // left.
         const float skin = std::clamp(1 - std::abs(radius - 0.8f) / 0.14f, 0.f, 1.f);
         const float shine = std::clamp(1 - std::hypot(dx + 0.35f, dy + 0.35f) / 0.22f, 0.f, 1.f);
         return std::clamp(skin * skin + shine + (radius < 0.8f ? 0.12f : 0), 0.f, 1.f);
     }},
    {"streak",  // runs out to a point at both ends
     [](float x, float y, float) {
         // The sine is half the height of the streak, 0 at both ends and 1 in the middle; at x =
         // 0.25 it is 0.71.
         const float across = std::clamp(1 - std::abs(y * 2 - 1) / std::sin(x * kPi), 0.f, 1.f);
         return across * across * (3 - 2 * across);
     }},
    {"ray",  // a wedge from the bottom-left corner to the whole top edge
     [](float x, float y, float) { return y < 1 && x < 1 - y ? std::sin(x / (1 - y) * kPi) : 0.f; }},
    {"cloud",  // flat below
     [](float x, float y, float n) {
         // The middle lies at y = 0.55. Below it distances count 2.2 times, which flattens the
         // underside.
         const float dx = x * 2 - 1, dy = (y * 2 - 1.1f) * (y > 0.55f ? 2.2f : 1.f);
         return std::clamp(2.6f * (1 - std::hypot(dx, dy)) - 1.5f * Noise(x, y, n) + 0.1f, 0.f, 1.f);
     }},
    {"flames",  // run up and down without a seam
     [](float x, float y, float n) {
         const float inside = 1 - std::abs(x * 2 - 1);
         return std::clamp(inside * (2.2f - 2.4f * Noise(x, y, n)), 0.f, 1.f) * std::min(inside * 4, 1.f);
     }},
    {"tongue",  // of fire, round below
     [](float x, float y, float n) {
         // Two half ellipses that meet at y = 0.7, one reaching 0.7 up and the other 0.3 down, so
         // they fill the height. The next line narrows the upper one towards its tip.
         const float dy = y - 0.7f, half = 0.42f * std::sqrt(std::max(1 - dy * dy / (dy < 0 ? 0.49f : 0.09f), 0.f));
         const float narrow = dy < 0 ? 1 + dy / 1.2f : 1;
         const float inside = std::clamp(1 - std::abs(x - 0.5f) / (half * narrow + 0.001f), 0.f, 1.f);
         return inside * (1.2f - 0.9f * Noise(x, y, n));
     }},
    {"caustics",  // bright lines where the noise turns over
     [](float x, float y, float n) {
         // Brightest where the noise is 0.475, about the middle of its range, and dark from 0.125
         // away on either side.
         const float line = 1 - std::abs(Noise(x, y, n) * 2 - 0.95f) * 4;
         return line > 0 ? line * line : 0;
     }},
    {"honeycomb",  // cells with soft walls
     [](float x, float y, float n) {
         float nearest = 9, second = 9;
         const float px = x * n, py = y * n;
         // Looks at the centres around the point, where every other row is moved by half a cell,
         // for the nearest and the second nearest.
         for (int row = int(py) - 1; row <= int(py) + 2; ++row) {
             for (int column = int(px) - 1; column <= int(px) + 2; ++column) {
                 const float centre = float(column) + (row % 2 ? 0.5f : 0.f);
                 const float distance = std::hypot(px - centre, py - float(row));
                 // Must come before nearest is updated: a new nearest centre passes the old one on
                 // to second.
                 second = std::min(second, std::max(nearest, distance));
                 nearest = std::min(nearest, distance);
             }
         }
         // On a wall both centres are equally far. The wall fades out where the distances differ
         // by 1 / 3.5 = 0.29 of a cell.
         const float wall = std::clamp(1 - (second - nearest) * 3.5f, 0.f, 1.f);
         return 0.12f + 0.88f * wall * wall;
     }},
    {"tread",  // a tyre's track, from end to end
     [](float x, float y, float n) {
         const float rim = std::clamp((0.5f - std::abs(y - 0.5f)) * 8, 0.f, 1.f);
         // The distance from the middle line shifts the bars, so they bend into a V.
         const float slant = Fraction(x * n + std::abs(y - 0.5f));
         return rim * (0.35f + 0.65f * std::clamp(std::sin(slant * 2 * kPi) * 2 + 0.5f, 0.f, 1.f));
     }},
    {"stripes",
     [](float x, float, float n) {
         // Each of the n stripes fills half of its cell, with slightly soft edges.
         return std::clamp((std::abs(Fraction(x * n) - 0.5f) - 0.25f) * 30 + 0.5f, 0.f, 1.f);
     }},
    {"checker", [](float x, float y, float n) { return (int(x * n) + int(y * n)) % 2 ? 1.f : 0.f; }},
    {"grid", [](float x, float y,
                float n) { return std::max(EdgeOf(Fraction(x * n), 0.05f), EdgeOf(Fraction(y * n), 0.05f)); }},
    {"bricks",
     [](float x, float y, float n) {
         const float row = std::floor(y * n);
         // A brick is twice as long as high, and each row is moved by half a brick. As the joints
         // are measured in parts of the brick, 0.04 of the length is as wide as 0.08 of the
         // height.
         return std::max(EdgeOf(Fraction(x * n / 2 + row / 2), 0.04f), EdgeOf(Fraction(y * n), 0.08f));
     }},
    {"noise", Noise},
    {"rays", [](float x, float y,
                float n) { return std::clamp(std::sin(std::atan2(y - 0.5f, x - 0.5f) * n) * 8 + 0.5f, 0.f, 1.f); }},
};

static void DrawPattern(const Canvas& canvas, const Layer& layer, Pattern pattern) {
    const auto& [picture, drawn, frame] = canvas;
    // A pattern ends at the frame, unlike shapes, which may reach beyond it.
    const PictureArea area = Shared(drawn, frame);
    const float angle = layer["turn"] * kPi / 180, sine = std::sin(angle), cosine = std::cos(angle);
    for (int y = area.y; y < area.y + area.height; ++y) {
        for (int x = area.x; x < area.x + area.width; ++x) {
            const float u = (float(x - frame.x) + 0.5f) / float(frame.width);
            const float v = (float(y - frame.y) + 0.5f) / float(frame.height);
            // A layer's x and y count in halves of the frame, u and v in the whole of it, hence
            // the division by 2.
            const float px = u - 0.5f - layer["x"] / 2, py = v - 0.5f - layer["y"] / 2;
            // The pattern appears turned by the angle because the point is turned back by it
            // before the pattern is asked.
            const float cover =
                pattern(px * cosine + py * sine + 0.5f, py * cosine - px * sine + 0.5f, layer["count"]);
            // Two colours run down the frame, whatever the turn. A single one is used as it is,
            // without the shading that shapes get.
            const Colour colour = layer.colours.size() > 1 ? ColourAt(layer, v) : layer.colours[0];
            Blend(picture.At(x, y), colour, cover * layer["alpha"]);
        }
    }
}

// Letters fit into the frame's width, and their holes stay open.
static void DrawText(const Canvas& canvas, Layer layer, const std::string& text) {
    const Outline outline = TextOutline(text);
    // Text of blanks has no contours; the least width avoids a division by 0 below.
    float halfWidth = 0.1f;
    for (const auto& contour : outline) {
        for (const Point& p : contour) halfWidth = std::max(halfWidth, std::abs(p.x));
    }
    // The size at which the text takes up 95% of the frame's width. In a frame of 256 by 64 it is
    // 0.95 * 256 / 64 = 3.8, so text with half a width of 5 gets at most 0.76. Shorter text keeps
    // the size it was given.
    const float width = float(canvas.frame.width),
                most = 0.95f * width / std::min(width, float(canvas.frame.height));
    layer.numbers["size"] = std::min(layer["size"], most / halfWidth / layer["w"]);
    layer.numbers["corner"] *= 0.3f;
    DrawShape(canvas, layer, outline);
}

static void DrawModel(const Canvas& canvas, const Layer& layer) {
    const auto& [picture, drawn, frame] = canvas;
    const PictureArea area = Shared(drawn, frame);
    // Spares drawing a model of which nothing would be seen.
    if (area.width <= 0 || area.height <= 0) return;
    // Drawn for the whole frame, so that its place doesn't depend on the area wanted; the loop
    // below then takes the shared part. This calls the function from modelPicture.h, not the one
    // it stands in.
    const Picture model = DrawModel(frame.width, frame.height,
                                    {.model = layer.what.substr(layer.what.find('=') + 1),
                                     .node = layer.names.at("node"),
                                     .pose = layer.names.at("pose"),
                                     .time = layer["time"],
                                     .turn = layer["turn"],
                                     .x = layer["x"],
                                     .y = layer["y"],
                                     .halfWidth = layer["size"] * layer["w"],
                                     .halfHeight = layer["size"] * layer["h"]});
    for (int y = area.y; y < area.y + area.height; ++y) {
        for (int x = area.x; x < area.x + area.width; ++x)
            Blend(picture.At(x, y), model.At(x - frame.x, y - frame.y), layer["alpha"]);
    }
}

// ---- Pictures

PictureArea ReadArea(const std::string& text) {
    constexpr int kMaxSize = 2048;
    std::vector<std::string> parts = Split(text, ',');
    const std::vector<std::string> size = Split(parts[0], 'x');
    // Either "256x128" or, with a place, "256x128,32,16" for x = 32 and y = 16. Without a place
    // both are 0.
    if (size.size() != 2 || (parts.size() != 1 && parts.size() != 3))
        throw std::runtime_error("'" + text + "' is no size");
    parts.resize(3, "0");
    const PictureArea area = {ToWholeNumber(parts[1]), ToWholeNumber(parts[2]), ToWholeNumber(size[0]),
                              ToWholeNumber(size[1])};
    if (std::min(area.width, area.height) < 1 || std::max(area.width, area.height) > kMaxSize)
        throw std::runtime_error("a picture is 1 to 2048 pixels wide and high");
    return area;
}

static Picture Cut(const Picture& picture, const PictureArea& area) {
    Picture part(area.width, area.height);
    // Copies whole rows, so the area must lie within the picture.
    for (int y = 0; y < area.height; ++y) std::copy_n(&picture.At(area.x, area.y + y), area.width, &part.At(0, y));
    return part;
}

Picture DrawPicture(int width, int height, const PictureArea& area, std::span<const std::string> layers,
                    float time) {
    Picture picture(width, height);
    // Until an "in=" comes, the frame is the whole picture. The area stays the same throughout.
    Canvas canvas = {picture, area, {0, 0, width, height}};
    for (const std::string& word : layers) {
        if (word.starts_with("in=")) {
            canvas.frame = ReadArea(word.substr(3));
            continue;
        }
        const Layer layer = ReadLayer(word, time);
        if (layer.what.starts_with("text=")) {
            DrawText(canvas, layer, layer.what.substr(5));
        } else if (IsModel(layer.what)) {
            DrawModel(canvas, layer);
        } else if (const Outline* symbol = FindSymbol(layer.what)) {
            DrawShape(canvas, layer, *symbol);
        } else if (const auto pattern = g_patterns.find(layer.what); pattern != g_patterns.end()) {
            DrawPattern(canvas, layer, pattern->second);
        } else {
            throw std::runtime_error("there is no shape '" + layer.what + "'");
        }
    }
    return Cut(picture, area);
}

// Makes each pixel from a square of four. Sides are halved, rounding down, but stay at least 1, so
// 5 by 1 becomes 2 by 1.
Picture HalfSize(const Picture& picture) {
    Picture half(std::max(picture.width / 2, 1), std::max(picture.height / 2, 1));
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x) {
            Colour sum;
            for (int corner = 0; corner < 4; ++corner) {
                // Bit 0 of the corner is the column, bit 1 the row. The limits repeat the last
                // pixel where a side is 1 long.
                const Colour& c = picture.At(std::min(x * 2 + (corner & 1), picture.width - 1),
                                             std::min(y * 2 + (corner >> 1), picture.height - 1));
                // Weighted by alpha, so that clear pixels don't tint the result: one opaque red
                // pixel and three clear ones give pure red with alpha 0.25.
                sum.r += c.r * c.a, sum.g += c.g * c.a, sum.b += c.b * c.a, sum.a += c.a;
            }
            // Four clear pixels have no weight to divide by. The colour of the first is kept, as a
            // filter may still mix it in.
            const Colour& clear = picture.At(x * 2, y * 2);
            half.At(x, y) = sum.a > 0 ? Colour{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / 4} : clear;
        }
    }
    return half;
}
