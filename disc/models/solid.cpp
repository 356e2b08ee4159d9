/*
 * Builds solids from rows of points with normals. The makers lay rows of equal length from the
 * bottom, the back or the start onwards, and JoinRows turns neighbouring rows into strips; a
 * slab's faces are cut by Triangulate instead. Where an edge is sharp, points share a place but
 * not their normal. The empty gap between them is left out, by JoinRows for whole rows and by
 * AllTriangles for single triangles. AddRing serves what is round, AddCorner the outlines of
 * lathes and slabs. The sense in which points run decides which side of a face is outside.
 */
#include "models/solid.h"

#include <algorithm>
#include <cmath>

#include "bMaths/pi.h"
#include "models/triangulate.h"

// ---- Fineness

// Flattening looks the same at every size.
static int PiecesAround(float radius) { return 2 * std::clamp(int(0.5f + 1.02f * std::sqrt(radius)), 3, 12); }
// A radius of 20 gives 2 pieces, one of 60 or more gives 4. The least is 1, since callers divide
// by the result.
static int PiecesOfCorner(float radius) { return std::clamp(int(1 + radius / 20), 1, 4); }

// ---- Rows of points

static bool Coincide(const Solid& solid, int a, int b) {
    // The cosine of a right angle comes out just beside 0, so the points of a ring that closes to
    // a tip differ slightly; hence the tolerance.
    return bLength(solid.points[a].position - solid.points[b].position) < 1e-3f;
}

// Of a round face from side to side.
static std::vector<int> FaceStrip(int first, int count, bool upwards) {
    // Zigzags across the ring: 6 points from 0 on give 0, 1, 5, 2, 4, 3 when upwards and 0, 5, 1,
    // 4, 2, 3 otherwise, which faces the other way.
    std::vector<int> strip = {first};
    for (int low = 1, high = count - 1; low <= high; ++low, --high) {
        strip.push_back(first + (upwards ? low : high));
        if (low < high) strip.push_back(first + (upwards ? high : low));
    }
    return strip;
}

// Joins rows that have the same number of points, seen from outside from the left to the right and upwards. The
// last point of a row is the first one again.
static void JoinRows(Solid& solid, size_t first, int columns) {
    // The tip is a row shrunk to one point. The side of a sharp cone is level with the tip's
    // normal in its own column, so the rim point opposite is tested too. PiecesAround gives even
    // numbers so that columns / 2 is exactly opposite.
    const auto isFlatEnd = [&](int tip, int rim) {
        const auto isLevel = [&](int point) {
            const Vector out = solid.points[point].position - solid.points[tip].position;
            return std::abs(bDot(out, solid.points[tip].normal)) < 1e-3f;
        };
        return Coincide(solid, tip, tip + columns / 2) && isLevel(rim) && isLevel(rim + columns / 2);
    };
    // This runs to the end of the points, so rows must be joined before any other points are
    // added.
    for (int row = int(first); row + columns < int(solid.points.size()); row += columns) {
        const int next = row + columns;
        std::vector<int> strip;
        bool apart = false;
        for (int i = 0; i < columns; ++i) {
            // The upper point comes first, which makes the first triangle run counter-clockwise.
            strip.insert(strip.end(), {next + i, row + i});
            apart |= !Coincide(solid, row + i, next + i);
        }
        if (!apart) continue;
        // Joined as usual, a flat end would be a fan with every second triangle empty. A zigzag
        // over the rim alone does with fewer; it leaves out the rim's repeated last point.
        if (isFlatEnd(row, next)) strip = FaceStrip(next, columns - 1, false);
        if (isFlatEnd(next, row)) strip = FaceStrip(row, columns - 1, true);
        solid.strips.push_back(strip);
    }
}

std::vector<std::array<int, 3>> AllTriangles(const Solid& solid) {
    std::vector<std::array<int, 3>> triangles = solid.triangles;
    for (const std::vector<int>& strip : solid.strips) {
        for (size_t i = 0; i + 2 < strip.size(); ++i) {
            // Odd triangles swap their last two points to face the same way as the even ones: i =
            // 1 takes points 1, 3 and 2.
            const int a = strip[i], b = strip[i + 1 + i % 2], c = strip[i + 2 - i % 2];
            if (!Coincide(solid, a, b) && !Coincide(solid, b, c) && !Coincide(solid, c, a))
                triangles.push_back({a, b, c});
        }
    }
    return triangles;
}

// Where a ring of points stands. Seen from ahead it runs counter-clockwise from a to b.
struct RingFrame {
    // a and b are unit vectors at right angles, so Ahead has length 1 too: {0, 0, 1} and {1, 0, 0}
    // give {0, 1, 0}.
    Vector centre, a, b;
    Vector Ahead() const { return bCross(a, b); }
};

// The normal points out by one part and ahead by the other.
static void AddRing(Solid& solid, const RingFrame& frame, float radius, Point normal, float v, int pieces) {
    // One point more than there are pieces: the last stands on the first but has u = 1, so that
    // the texture doesn't run backwards in the last piece.
    for (int i = 0; i <= pieces; ++i) {
        const float turn = float(i) / float(pieces), angle = 2 * kPi * turn;
        const Vector out = frame.a * std::cos(angle) + frame.b * std::sin(angle);
        solid.points.push_back({frame.centre + out * radius, out * normal.x + frame.Ahead() * normal.y, turn, v});
    }
}

// ---- Outlines with normals

struct EdgePoint {
    Point position, normal;
    Point inset;  // how far the point moves when the outline shrinks by 1
};

static Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
static Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
static Point operator*(Point a, float s) { return {a.x * s, a.y * s}; }
static float Dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }
static float Length(Point a) { return std::hypot(a.x, a.y); }
// A vector of length 0 stays 0 instead of dividing by it.
static Point Unit(Point a) { return a * (1 / std::max(Length(a), 1e-6f)); }

// Bends slight corners smoothly and gives others an arc, or two normals when they stay sharp.
static void AddCorner(std::vector<EdgePoint>& edge, Point before, Point corner, Point after, float round) {
    // The normal lies to the right of the way: an edge going up, (0, 1), gets (1, 0). It points
    // out of the material only if outer contours run counter-clockwise, holes clockwise and the
    // outlines of lathes upwards.
    const auto normal = [](Point from, Point to) {
        const Point along = Unit(to - from);
        return Point{along.y, -along.x};
    };
    constexpr float kSlight = 0.7f;  // cosine
    const Point n1 = normal(before, corner), n2 = normal(corner, after);
    const float cosine = Dot(n1, n2);
    // Moves both edges by 1: normals (1, 0) and (0, 1) give (-1, -1). The floor of 0.2 keeps a
    // very sharp corner from shooting far away.
    const Point inset = (n1 + n2) * (-1 / std::max(1 + cosine, 0.2f));
    if (cosine > kSlight) {
        edge.push_back({corner, Unit(n1 + n2), inset});
        return;
    }
    const float tangent = std::sqrt((1 - cosine) / std::max(1 + cosine, 1e-3f));  // of half the angle
    // An arc uses up at most half of the shorter edge, so it can't run into the arc at the next
    // corner. Edges of 10 and 4 at a right angle allow a radius of 2.
    const float room = 0.5f * std::min(Length(corner - before), Length(after - corner));
    const float radius = std::min(round, room / tangent);
    if (radius <= 0) {
        edge.push_back({corner, n1, inset});
        edge.push_back({corner, n2, inset});
        return;
    }
    const float side = n1.x * n2.y - n1.y * n2.x > 0 ? 1 : -1;  // -1 in a hollow
    // From (0, 0) by (10, 0) to (10, 10) with radius 2, the centre is (8, 2) and the arc goes from
    // (8, 0) to (10, 2). In a hollow the centre lies outside the material and the normals point
    // towards it.
    const Point centre = corner + inset * (radius * side);
    const int pieces = PiecesOfCorner(radius);
    for (int i = 0; i <= pieces; ++i) {
        const float angle = std::acos(std::clamp(cosine, -1.f, 1.f)) * side * float(i) / float(pieces);
        const float c = std::cos(angle), s = std::sin(angle);
        const Point n = {n1.x * c - n1.y * s, n1.x * s + n1.y * c};
        edge.push_back({centre + n * (radius * side), n, n * -1});
    }
}

// ---- Solids

Solid MakeBox(const Vector& size, float round) {
    const float half[3] = {size.x / 2, size.y / 2, size.z / 2};
    const float radius = std::min({round, half[0], half[1], half[2]});
    // Each quarter has pieces + 1 columns around its own corner, and the first column comes again
    // at the end. The flat walls are the gaps between quarters. With radius 0 there is still one
    // piece: its points coincide and only their normals differ.
    const int pieces = PiecesOfCorner(radius), columns = 4 * (pieces + 1) + 1;
    const auto angle = [&](int step) { return kPi / 2 * float(step) / float(pieces); };
    Solid box;
    for (int row = 0; row < 2 * (pieces + 1); ++row) {
        const bool upper = row > pieces;
        const float height = upper ? angle(row - pieces - 1) : angle(row) - kPi / 2;
        for (int column = 0; column < columns; ++column) {
            const int quarter = column / (pieces + 1) % 4;
            const float turn = float(quarter) * kPi / 2 + angle(column % (pieces + 1));
            const Vector normal = {std::sin(turn) * std::cos(height), std::sin(height),
                                   std::cos(turn) * std::cos(height)};
            // The quarters go round from the corner at +x, +z by +x, -z and -x, -z to -x, +z.
            const Vector centre = {(quarter < 2 ? 1 : -1) * (half[0] - radius),
                                   (upper ? 1 : -1) * (half[1] - radius),
                                   (quarter % 3 == 0 ? 1 : -1) * (half[2] - radius)};
            const Vector position = centre + normal * radius;
            box.points.push_back({position, normal, turn / (2 * kPi), 0.5f - position.y / size.y});
        }
    }
    JoinRows(box, 0, columns);
    // In the outermost rows the points of a quarter meet, so one of each is enough for the flat
    // top and bottom. The lower strip goes round the other way to face down.
    const int top = int(box.points.size()) - columns, step = pieces + 1;
    box.strips.push_back({top, top + step, top + 3 * step, top + 2 * step});
    box.strips.push_back({0, 3 * step, step, 2 * step});
    return box;
}

Solid MakeBall(const Vector& size) {
    const float radius = (size.x + size.y + size.z) / 6;
    // Half as many rows as pieces around makes the pieces about as high as they are wide. A ball
    // of size 60 has radius 30, 12 pieces and 6 rows.
    const int around = PiecesAround(radius), rows = around / 2;
    Solid ball;
    for (int i = 0; i <= rows; ++i) {
        const float height = kPi * (float(i) / float(rows) - 0.5f), out = std::cos(height), up = std::sin(height);
        AddRing(ball, {{0, up, 0}, {0, 0, 1}, {1, 0, 0}}, out, {out, up}, 1 - float(i) / float(rows), around);
    }
    for (SolidPoint& point : ball.points) {
        const Vector p = point.position, n = point.normal;
        point.position = {p.x * size.x / 2, p.y * size.y / 2, p.z * size.z / 2};
        // Normals are divided by the size where positions are multiplied with it, or they would
        // lean off the stretched surface. No size may be 0.
        point.normal = bUnit({n.x / size.x, n.y / size.y, n.z / size.z});
    }
    JoinRows(ball, 0, around + 1);
    return ball;
}

Solid MakeLathe(const std::vector<Point>& outline, float round) {
    std::vector<Point> line = outline;
    // An end that stops short of the axis is closed by a flat disc.
    if (line.front().x > 0) line.insert(line.begin(), {0, line.front().y});
    if (line.back().x > 0) line.push_back({0, line.back().y});
    const Point start = line.front(), end = line.back();

    // Mirrored beyond the axis, the ends are corners too: a cone keeps its tip and a dome is smooth.
    std::vector<EdgePoint> edge;
    AddCorner(edge, {-line[1].x, line[1].y}, start, line[1], 0);
    // A sharp tip gave two points. Only the one with the normal of the outline's own side stays:
    // the second here, the first at the other end.
    if (edge.size() > 1) edge.erase(edge.begin());
    for (size_t i = 1; i + 1 < line.size(); ++i) AddCorner(edge, line[i - 1], line[i], line[i + 1], round);
    const size_t body = edge.size();
    const Point last = line[line.size() - 2];
    AddCorner(edge, last, end, {-last.x, last.y}, 0);
    edge.resize(body + 1);

    float radius = 0;
    for (const Point& point : line) radius = std::max(radius, point.x);
    const int around = PiecesAround(radius);
    Solid solid;
    for (const EdgePoint& point : edge) {
        const float v = end.y == start.y ? 0 : 1 - (point.position.y - start.y) / (end.y - start.y);
        AddRing(solid, {{0, point.position.y, 0}, {0, 0, 1}, {1, 0, 0}}, point.position.x, point.normal, v, around);
    }
    JoinRows(solid, 0, around + 1);
    return solid;
}

// The rim of a slab, rounded towards both faces, whose own outline is returned.
static std::vector<Point> AddRim(Solid& slab, const std::vector<Point>& contour, float depth, float bevel) {
    std::vector<EdgePoint> edge;
    const size_t count = contour.size();
    for (size_t i = 0; i < count; ++i)
        AddCorner(edge, contour[(i + count - 1) % count], contour[i], contour[(i + 1) % count], 0);
    // The repeated first point closes the rim and is the repeated column that JoinRows expects.
    edge.push_back(edge.front());

    const size_t first = slab.points.size();
    const int pieces = bevel > 0 ? PiecesOfCorner(bevel) : 0;
    // From the back to the front: with depth 10 and bevel 2 the rows start at z = -5, shrunk by 2,
    // have the full outline from -3 to 3 and are shrunk by 2 again at 5. When the bevel is half
    // the depth, the two middle rows coincide and JoinRows skips them.
    for (int row = 0; row < 2 * (pieces + 1); ++row) {
        const bool front = row > pieces;
        const int step = front ? row - pieces - 1 : row - pieces;
        const float angle = pieces ? kPi / 2 * float(step) / float(pieces) : 0;
        const float out = std::cos(angle), ahead = std::sin(angle);
        for (size_t i = 0; i < edge.size(); ++i) {
            const Point p = edge[i].position + edge[i].inset * (bevel * (1 - out)), n = edge[i].normal * out;
            const float z = (front ? 1 : -1) * (depth / 2 - bevel) + bevel * ahead;
            slab.points.push_back({{p.x, p.y, z}, {n.x, n.y, ahead}, float(i) / float(edge.size() - 1), 0});
        }
    }
    JoinRows(slab, first, int(edge.size()));

    std::vector<Point> face;
    for (size_t i = 0; i + 1 < edge.size(); ++i) {
        const Point p = edge[i].position + edge[i].inset * bevel;
        // A sharp corner has two points in one place, of which the face needs one.
        if (face.empty() || Length(p - face.back()) > 1e-3f) face.push_back(p);
    }
    return face;
}

Solid MakeSlab(const Outline& outline, float depth, float round) {
    Solid slab;
    Outline face;
    for (const std::vector<Point>& contour : outline)
        face.push_back(AddRim(slab, contour, depth, std::min(round, depth / 2)));
    for (const auto& triangle : Triangulate(face)) {
        const int first = int(slab.points.size());
        for (const float side : {1.f, -1.f}) {
            // The faces have points of their own because at a sharp edge the rim's normals point
            // sideways.
            for (const Point& p : triangle) slab.points.push_back({{p.x, p.y, side * depth / 2}, {0, 0, side}});
        }
        slab.triangles.push_back({first, first + 1, first + 2});
        // Points 3 to 5 are those of the back, taken in reverse to face away from the viewer.
        slab.triangles.push_back({first + 5, first + 4, first + 3});
    }
    return slab;
}

// Between b and c, with their neighbours a and d.
static Vector Spline(const Vector& a, const Vector& b, const Vector& c, const Vector& d, float t) {
    const float t2 = t * t, t3 = t2 * t;
    // A Catmull-Rom spline: t = 0 gives b, t = 1 gives c, and the slope at b is half of c - a, so
    // that spans meet without a kink.
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * t2 + (b * 3 - a - c * 3 + d) * t3) * 0.5f;
}

static std::vector<Vector> SmoothLine(std::span<const Vector> points) {
    constexpr int kPiecesOfSpan = 3;
    // Three points make 2 spans of 3 pieces, 7 points in all; two points stay a straight line.
    const int spans = int(points.size()) - 1, pieces = spans > 1 ? kPiecesOfSpan : 1;
    std::vector<Vector> line;
    for (int i = 0; i < spans; ++i) {
        const Vector b = points[i], c = points[i + 1];
        // The ends lack a neighbour and get one by going straight on.
        const Vector a = i > 0 ? points[i - 1] : b * 2 - c, d = i + 2 <= spans ? points[i + 2] : c * 2 - b;
        for (int j = 0; j < pieces; ++j) line.push_back(Spline(a, b, c, d, float(j) / float(pieces)));
    }
    line.push_back(points.back());
    return line;
}

Solid MakeHose(std::span<const Vector> points, float startRadius, float endRadius) {
    const std::vector<Vector> line = SmoothLine(points);
    const int around = PiecesAround(std::max(startRadius, endRadius)), cap = around > 8 ? 2 : 1;
    Solid hose;
    Vector side = {};  // follows the bends, so that the hose doesn't twist
    for (size_t i = 0; i < line.size(); ++i) {
        const bool isStart = i == 0, isEnd = i + 1 == line.size();
        const Vector ahead = bUnit(line[isEnd ? i : i + 1] - line[isStart ? i : i - 1]);
        // The first side mustn't be nearly parallel to the hose, or the cross product below would
        // vanish.
        if (isStart) side = std::abs(ahead.y) < 0.9f ? Vector{0, 1, 0} : Vector{0, 0, 1};
        const Vector b = bUnit(bCross(ahead, side));
        // This is the previous side made square to the new direction, which turns it no more than
        // the bend demands.
        side = bCross(b, ahead);
        const float t = float(i) / float(line.size() - 1), radius = std::lerp(startRadius, endRadius, t);
        // Half balls close the ends: with cap = 2 the start has rings at -90, -45 and 0 degrees
        // and the end at 0, 45 and 90, while points between have a single ring. At an end of
        // radius 0 these rings coincide and JoinRows skips them.
        for (int step = isStart ? -cap : 0; step <= (isEnd ? cap : 0); ++step) {
            const float angle = kPi / 2 * float(step) / float(cap), out = std::cos(angle), up = std::sin(angle);
            AddRing(hose, {line[i] + ahead * (up * radius), side, b}, out * radius, {out, up}, t, around);
        }
    }
    JoinRows(hose, 0, around + 1);
    return hose;
}
