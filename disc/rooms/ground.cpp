/*
 * Turns a tile map into faces, one for each side of a tile with nothing in front of it, and later
 * into larger areas of faces that look alike. AddTo puts the faces into a node in small pieces,
 * and once the model is lit, Join reads the light back, drops those pieces and adds the joined
 * ones. Light finds its face by position alone, so the faces must keep their order between these
 * two calls. MakeRims and MakeOutside work from the tile map alone and give their points full
 * light.
 */
#include "rooms/ground.h"

#include <algorithm>
#include <set>

// The way that a face looks, and the ways that it spreads: seen from outside, `up` lies to the left of `across`.
struct Ground::Side {
    // The cross product of across and up is the normal, as z and x give y for the top, so corners
    // run the same way round on every side. Both point along positive axes and so start from the
    // lowest corner of the face.
    Vector normal, across, up;

    // True for the underside too, which therefore takes the picture of the top.
    bool IsLevel() const { return normal.y != 0; }
};

// Faces and the keys of Joiner point into this table, so a side is known by its address.
const Ground::Side Ground::kSides[] = {
    {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}},  // the top is the first
    {{0, 0, -1}, {0, 1, 0}, {1, 0, 0}}, {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
    {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
};

static Tile Step(const Tile& tile, const Vector& way, int count = 1) {
    return {tile.x + int(way.x) * count, tile.y + int(way.y) * count, tile.z + int(way.z) * count};
}

// The lowest corner of a face. Only a positive normal moves it on by a tile: for tile {2, 0, 3}
// the face towards +x starts at {3, 0, 3} and the one towards -x at {2, 0, 3}, both times
// kTileSize.
static Vector CornerOf(const Tile& tile, const Vector& normal) {
    const Vector outwards = {std::max(normal.x, 0.f), std::max(normal.y, 0.f), std::max(normal.z, 0.f)};
    return (Vector{float(tile.x), float(tile.y), float(tile.z)} + outwards) * kTileSize;
}

// ---- Faces

template <class Use>
static void ForEachTile(const TileMap& tiles, const Use& use) {
    // The layer below zero counts as well, so y starts at -1.
    for (int x = 0; x < kRoomTiles; ++x)
        for (int y = -1; y < kRoomTiles; ++y)
            for (int z = 0; z < kRoomTiles; ++z)
                if (const TileKind* const kind = tiles.At({x, y, z})) use(Tile{x, y, z}, *kind);
}

// The faces keep pointers to the kinds, so the tile map must outlive them.
Ground::Ground(const TileMap& tiles) {
    ForEachTile(tiles, [&](const Tile& tile, const TileKind& kind) {
        for (const Side& side : kSides) {
            const Tile beside = Step(tile, side.normal);
            // The land around the map lies as high as the ground.
            const bool hidden = beside.y < tiles.Ground() && !tiles.IsInMap(beside.x, beside.z);
            // With the ground at 2, a side that looks out of the map at height 1 is left out and
            // one at height 2 stays.
            if (!tiles.At(beside) && !hidden) m_faces.push_back({tile, &side, &kind});
        }
    });
}

Ground Ground::ForShadows(const TileMap& tiles) {
    // Static because the faces still point to it after the return.
    static const TileKind kPlain;
    Ground ground;
    ForEachTile(tiles, [&](const Tile& tile, const TileKind&) {
        const Tile above = Step(tile, kSides[0].normal);
        if (!tiles.At(above) && !tiles.IsSolid(above)) ground.m_faces.push_back({tile, kSides, &kPlain});
    });
    return ground;
}

// Takes the place in the picture from the place in the room, so a picture runs on over
// neighbouring tiles without a seam and repeats after each `size`: with size 200, x = 300 gives
// 1.5.
static SolidPoint PointAt(const Vector& position, const Vector& normal, float size) {
    const float across = normal.x == 0 ? position.x : position.z, down = normal.y == 0 ? position.y : position.z;
    return {position, normal, across / size, -down / size};
}

const std::string& Ground::Face::Picture() const { return side->IsLevel() ? kind->top : kind->side; }

// TakeLight and Area::Light count on this order: start, along across, along both, along up.
std::array<SolidPoint, 4> Ground::Face::Corners() const {
    const Vector corner = CornerOf(tile, side->normal), across = side->across * kTileSize,
                 up = side->up * kTileSize;
    const auto at = [&](const Vector& point) { return PointAt(point, side->normal, kind->size); };
    return {at(corner), at(corner + across), at(corner + across + up), at(corner + up)};
}

// Light is found faster with small pieces, of which most are out of reach.
void Ground::AddTo(ModelNode& node) {
    constexpr int kRegion = 4;  // tiles
    const auto region = [](const Face& face) { return std::pair(face.tile.x / kRegion, face.tile.z / kRegion); };
    // Afterwards each region is one unbroken run of faces, so a piece needs only the number of its
    // first face.
    std::ranges::stable_sort(m_faces, {}, region);
    for (size_t i = 0; i < m_faces.size(); ++i) {
        if (i == 0 || region(m_faces[i]) != region(m_faces[i - 1])) {
            m_pieces.push_back({node.pieces.size(), i});
            node.pieces.push_back({{}, {1, 1, 1, 1}});
        }
        Solid& solid = node.pieces.back().solid;
        // Each face has four points of its own, even where neighbours meet. TakeLight relies on
        // it: point 9 of a piece is corner 1 of its third face.
        const int first = int(solid.points.size());
        for (const SolidPoint& corner : m_faces[i].Corners()) solid.points.push_back(corner);
        solid.triangles.insert(solid.triangles.end(),
                               {{first, first + 1, first + 2}, {first, first + 2, first + 3}});
    }
}

// ---- Joining

// Shade under open sky is soft. What is lighter than full looks the same: see how actors are lit.
static float SoftLight(float light) {
    // Light 0 becomes 0.3375 + 0.04 = 0.3775 and 0.5 becomes 0.6525; from about 0.68 on it stays
    // at 0.75.
    constexpr float kFull = 0.75f, kShade = 0.55f;
    return std::min(std::lerp(kFull, light, kShade) + 0.04f, kFull);
}

void Ground::TakeLight(ModelNode& node) {
    for (const auto& [piece, first] : m_pieces) {
        const std::vector<float>& light = node.pieces[piece].light;
        for (size_t i = 0; i < light.size(); ++i) m_faces[first + i / 4].light[i % 4] = SoftLight(light[i]);
    }
    // Cuts the node off at the first piece from AddTo, so anything that was put behind it since
    // then goes too.
    if (!m_pieces.empty()) node.pieces.resize(m_pieces[0].first);
}

class Ground::Joiner {
  public:
    Joiner(const std::vector<Face>& faces, ModelNode& node) : m_faces(faces), m_node(node) {
        for (const Face& face : faces) m_open[{face.side, face.tile}] = &face;
    }

    void Join() {
        // All areas must be known before the first is added, since Add needs the corners of all of
        // them. A face that an earlier area took is no longer in m_open and is passed over.
        for (const Face& face : m_faces)
            if (m_open.contains({face.side, face.tile})) m_areas.push_back(Spread(face));
        for (const Area& area : m_areas)
            for (const auto& [a, b] : {std::pair(0, 0), {area.across, 0}, {area.across, area.up}, {0, area.up}})
                m_corners.insert(area.Corner(a, b));
        for (const Area& area : m_areas) Add(area);
    }

  private:
    struct Area {
        const Face* face;  // the first
        int across = 1, up = 1;

        // In whole tiles, so that corners of different areas compare equal without rounding.
        Tile Corner(int a, int b) const {
            const Vector& normal = face->side->normal;
            const Vector outwards = {std::max(normal.x, 0.f), std::max(normal.y, 0.f), std::max(normal.z, 0.f)};
            return Step(Step(Step(face->tile, outwards), face->side->across, a), face->side->up, b);
        }
        // The light of the first face, stretched over the whole area. This holds because Spread
        // goes only in ways along which the light stays the same.
        float Light(float a, float b) const {
            const auto& [first, second, third, fourth] = face->light;
            return std::lerp(std::lerp(first, second, a / float(across)),
                             std::lerp(fourth, third, a / float(across)), b / float(up));
        }
    };

    static bool IsLike(float light, float other) { return std::abs(light - other) < 0.015f; }

    // Faces whose light doesn't change on the way go on as one.
    Area Spread(const Face& face) {
        const Side& side = *face.side;
        const auto& light = face.light;
        Area area = {&face};
        const auto tile = [&](int a, int b) { return Step(Step(face.tile, side.across, a), side.up, b); };
        const auto fits = [&](int a, int b) {
            const auto other = m_open.find({&side, tile(a, b)});
            // Compared with the first face and not with the nearest one, so small differences
            // can't add up along a large area.
            return other != m_open.end() && other->second->kind == face.kind &&
                   std::ranges::equal(other->second->light, light, IsLike);
        };
        // A row is taken whole or not at all, or the area would be no rectangle.
        const auto rowFits = [&] {
            for (int i = 0; i < area.across; ++i)
                if (!fits(i, area.up)) return false;
            return true;
        };
        // Light of {0.4, 0.4, 0.7, 0.7} is equal along across but not along up, so such a face
        // spreads across only.
        if (IsLike(light[0], light[1]) && IsLike(light[3], light[2]))
            while (fits(area.across, 0)) ++area.across;
        if (IsLike(light[0], light[3]) && IsLike(light[1], light[2]))
            while (rowFits()) ++area.up;
        for (int a = 0; a < area.across; ++a)
            for (int b = 0; b < area.up; ++b) m_open.erase({&side, tile(a, b)});
        return area;
    }

    // With the corners of the areas around it, or gaps would flicker between it and smaller neighbours.
    void Add(const Area& area) {
        const Face& face = *area.face;
        // The map keeps numbers and not references, since push_back may move the pieces.
        const auto [number, isNew] = m_joined.try_emplace(face.Picture(), m_node.pieces.size());
        if (isNew) m_node.pieces.push_back({{}, {1, 1, 1, 1}, face.Picture(), !face.Picture().empty()});
        ModelPiece& piece = m_node.pieces[number->second];
        const int first = int(piece.solid.points.size());
        const Vector corner = CornerOf(face.tile, face.side->normal);
        const auto add = [&](float a, float b) {
            const Vector point = corner + (face.side->across * a + face.side->up * b) * kTileSize;
            piece.solid.points.push_back(PointAt(point, face.side->normal, face.kind->size));
            piece.light.push_back(area.Light(a, b));
        };
        const auto addCorner = [&](int a, int b) {
            if (m_corners.contains(area.Corner(a, b))) add(float(a), float(b));
        };
        // Once round the edge, each loop stopping short of the corner where the next begins. An
        // area 2 across and 1 up asks for (0,0), (1,0), (2,0), (2,1), (1,1) and (0,1); the second
        // and the fifth are added only if some area has a corner there.
        for (int i = 0; i < area.across; ++i) addCorner(i, 0);
        for (int i = 0; i < area.up; ++i) addCorner(area.across, i);
        for (int i = area.across; i > 0; --i) addCorner(i, area.up);
        for (int i = area.up; i > 0; --i) addCorner(0, i);

        std::vector<std::array<int, 3>>& triangles = piece.solid.triangles;
        const int count = int(piece.solid.points.size()) - first;
        // Points in a row on one side would give triangles without any surface if all were cut
        // from one corner, so they fan out from the middle. That point comes after count is taken
        // and has the number first + count.
        if (count > 4) {
            add(float(area.across) / 2, float(area.up) / 2);
            for (int i = 0; i < count; ++i)
                triangles.push_back({first + count, first + i, first + (i + 1) % count});
        } else {
            // Cut so that the darker corners have a side in common: shade then follows the walls.
            const bool other = face.light[0] + face.light[2] > face.light[1] + face.light[3];
            // With light {0.75, 0.4, 0.75, 0.75} the sums are 1.5 and 1.15, so the cut runs
            // between the second and the fourth corner.
            const int a = first + other, b = a + 1, c = a + 2, d = other ? first : first + 3;
            triangles.insert(triangles.end(), {{a, b, c}, {a, c, d}});
        }
    }

    const std::vector<Face>& m_faces;
    ModelNode& m_node;
    std::map<std::pair<const Side*, Tile>, const Face*> m_open;
    std::vector<Area> m_areas;
    // From faces of all sides, so that the corners of walls divide the edges of floors too.
    std::set<Tile> m_corners;
    std::map<std::string, size_t> m_joined;  // pieces by picture
};

void Ground::Join(ModelNode& node) {
    TakeLight(node);
    Joiner(m_faces, node).Join();
}

// ---- Rims and land

static void AddQuad(ModelPiece& piece, const std::array<Vector, 4>& corners, const Vector& normal, float size) {
    const int first = int(piece.solid.points.size());
    for (const Vector& corner : corners) {
        piece.solid.points.push_back(PointAt(corner, normal, size));
        piece.light.push_back(1);
    }
    piece.solid.triangles.insert(piece.solid.triangles.end(),
                                 {{first, first + 1, first + 2}, {first, first + 2, first + 3}});
}

std::vector<ModelPiece> MakeRims(const TileMap& tiles) {
    // Rims stand off from the tiles by kAbove, as surfaces in the same plane would flicker.
    constexpr float kWidth = 26, kAbove = 1.5f;
    std::map<std::string, ModelPiece> rims;  // by colour
    // What a run has covered has no rim for hasRim any more, so its later tiles don't begin runs
    // of their own.
    std::set<std::pair<Tile, int>> done;
    const Vector ways[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}}, up = {0, 1, 0};
    ForEachTile(tiles, [&](const Tile& first, const TileKind& kind) {
        for (int i = 0; i < 4; ++i) {
            const Vector out = ways[i], along = ways[(i + 1) % 4];
            const auto hasRim = [&](const Tile& tile) {
                return tiles.At(tile) == &kind && !tiles.At(Step(tile, up)) && !tiles.At(Step(tile, out)) &&
                       !done.contains({tile, i});
            };
            // From the run's first tile on.
            if (kind.edge.empty() || !hasRim(first) || hasRim(Step(first, along, -1))) continue;
            int length = 0;
            for (Tile tile = first; hasRim(tile); tile = Step(tile, along), ++length) done.insert({tile, i});
            ModelPiece& piece = rims.try_emplace(kind.edge, ModelPiece{{}, FindColour(kind.edge)}).first->second;
            const Vector middle =
                Vector{float(first.x) + 0.5f, float(first.y) + 1, float(first.z) + 0.5f} * kTileSize;
            // The outer upper corner where the run begins. One strip goes inwards from the edge
            // over the top, the other down the side.
            const Vector a = middle + (out - along) * (kTileSize / 2.f) + (out + up) * kAbove;
            const Vector b = a + along * float(length * kTileSize);
            AddQuad(piece, {a, b, b - out * kWidth, a - out * kWidth}, up, 1);
            AddQuad(piece, {b, a, a - up * kWidth, b - up * kWidth}, out, 1);
        }
    });
    std::vector<ModelPiece> pieces;
    for (auto& [colour, piece] : rims) pieces.push_back(std::move(piece));
    return pieces;
}

std::vector<ModelPiece> MakeOutside(const TileMap& tiles) {
    constexpr float kFar = 12000;
    const TileKind* const kind = tiles.Outside();
    if (!kind) return {};
    ModelPiece piece = {{}, {1, 1, 1, 1}, kind->top, true};
    const float level = float(tiles.Ground() * kTileSize);
    const auto add = [&](float west, float south, float east, float north) {
        AddQuad(piece, {{{west, level, south}, {west, level, north}, {east, level, north}, {east, level, south}}},
                {0, 1, 0}, kind->size);
    };
    const auto bounds = tiles.Bounds();
    const float west = float(bounds[0] * kTileSize), south = float(bounds[1] * kTileSize),
                east = float(bounds[2] * kTileSize), north = float(bounds[3] * kTileSize);
    // The first two strips take in the corners of the land, so the other two only fill what lies
    // between them and nothing overlaps.
    add(west - kFar, south - kFar, east + kFar, south);
    add(west - kFar, north, east + kFar, north + kFar);
    add(west - kFar, south, west, north);
    add(east, south, east + kFar, north);
    // A map needn't fill its bounds: the gaps are covered tile by tile.
    for (int x = bounds[0]; x < bounds[2]; ++x)
        for (int z = bounds[1]; z < bounds[3]; ++z)
            if (!tiles.IsInMap(x, z))
                add(float(x * kTileSize), float(z * kTileSize), float((x + 1) * kTileSize),
                    float((z + 1) * kTileSize));
    return {piece};
}
