/*
 * Joins each outer contour with its holes into a single ring and then clips ears off it, which are
 * corners whose triangle holds no other point. The sign of Area decides everything: it tells outer
 * contours from holes, bends from hollows and the two sides of a line. Holes must be cut in before
 * the clipping starts, because IsEar looks at the one ring only.
 */
#include "models/triangulate.h"

#include <algorithm>

// Positive when a, b, c run counter-clockwise.
static float Area(Point a, Point b, Point c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

float Area(const std::vector<Point>& contour) {
    float sum = 0;
    for (size_t i = 0; i < contour.size(); ++i) sum += Area({}, contour[i], contour[(i + 1) % contour.size()]);
    return sum / 2;
}

static bool IsInside(Point p, Point a, Point b, Point c) {
    return Area(a, b, p) >= 0 && Area(b, c, p) >= 0 && Area(c, a, p) >= 0;
}

static bool Contains(const std::vector<Point>& contour, Point p) {
    bool inside = false;
    for (size_t i = 0; i < contour.size(); ++i) {
        const Point a = contour[i], b = contour[(i + 1) % contour.size()];
        // Counts the edges to the right of p; an odd number means inside. A corner at the height
        // of p counts as not above it, so a line passing through the corner isn't counted twice.
        if ((a.y > p.y) != (b.y > p.y) && (Area(a, b, p) > 0) == (b.y > a.y)) inside = !inside;
    }
    return inside;
}

static bool Equal(Point a, Point b) { return a.x == b.x && a.y == b.y; }

static bool IsEar(const std::vector<Point>& contour, size_t i) {
    const size_t count = contour.size();
    const Point a = contour[(i + count - 1) % count], b = contour[i], c = contour[(i + 1) % count];
    if (Area(a, b, c) <= 0) return false;
    return std::none_of(contour.begin(), contour.end(), [&](Point p) {
        // Points are compared by value because CutIn puts the same point into the ring twice.
        // Others block the ear even when they lie on its border.
        return !Equal(p, a) && !Equal(p, b) && !Equal(p, c) && IsInside(p, a, b, c);
    });
}

// Joins the hole to the contour by a cut to the nearest point that sees it.
static void CutIn(std::vector<Point>& contour, const std::vector<Point>& hole) {
    const auto crosses = [](Point a, Point b, const std::vector<Point>& edges) {
        for (size_t i = 0; i < edges.size(); ++i) {
            const Point c = edges[i], d = edges[(i + 1) % edges.size()];
            // Strictly below 0, so edges that merely touch the cut, as those at its own ends do,
            // don't count.
            if (Area(a, b, c) * Area(a, b, d) < 0 && Area(c, d, a) * Area(c, d, b) < 0) return true;
        }
        return false;
    };
    float nearest = 1e12f;
    size_t from = 0, to = 0;
    for (size_t i = 0; i < contour.size(); ++i) {
        for (size_t j = 0; j < hole.size(); ++j) {
            const float dx = contour[i].x - hole[j].x, dy = contour[i].y - hole[j].y, distance = dx * dx + dy * dy;
            if (distance >= nearest || crosses(contour[i], hole[j], contour) || crosses(contour[i], hole[j], hole))
                continue;
            nearest = distance, from = i, to = j;
        }
    }
    // Along the cut, once round the hole and back: 4 points and a hole of 3 become 9. The hole
    // stays clockwise, which keeps the material on the left.
    std::vector<Point> cut(hole.begin() + to, hole.end());
    cut.insert(cut.end(), hole.begin(), hole.begin() + to + 1);
    cut.push_back(contour[from]);
    contour.insert(contour.begin() + from + 1, cut.begin(), cut.end());
}

std::vector<std::array<Point, 3>> Triangulate(const Outline& outline) {
    std::vector<std::array<Point, 3>> triangles;
    for (const std::vector<Point>& outer : outline) {
        if (Area(outer) <= 0) continue;
        std::vector<Point> contour = outer;
        for (const std::vector<Point>& hole : outline) {
            if (Area(hole) < 0 && Contains(outer, hole[0])) CutIn(contour, hole);
        }
        while (contour.size() > 2) {
            // Without an ear the last corner goes all the same, so each round removes a point and
            // the loop ends. 9 points give 7 triangles.
            size_t ear = 0;
            while (ear + 1 < contour.size() && !IsEar(contour, ear)) ++ear;
            const size_t count = contour.size();
            triangles.push_back({contour[(ear + count - 1) % count], contour[ear], contour[(ear + 1) % count]});
            contour.erase(contour.begin() + ear);
        }
    }
    return triangles;
}
