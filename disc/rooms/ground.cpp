#include "rooms/ground.h"

#include <functional>
#include <set>

namespace {

// A side of a tile: the way that it faces and the two axes that it spreads along. Seen from outside, `across` x
// `down` points at the viewer.
struct Side {
    Vector normal, across, up;
};
const Side kSides[] = {
    {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, {{0, 0, -1}, {0, 1, 0}, {1, 0, 0}}, {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
    {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
};

Tile Step(const Tile& tile, const Vector& way, int count = 1) {
    return {tile.x + int(way.x) * count, tile.y + int(way.y) * count, tile.z + int(way.z) * count};
}

// Joins equal faces to large ones.
class GroundMaker {
  public:
    using Look = std::function<const TileKind*(const Tile& tile, const Side& side)>;  // null when it isn't seen

    explicit GroundMaker(const Look& look) : m_look(look) {}

    std::vector<ModelPiece> Make(int sides) {
        for (int i = 0; i < sides; ++i) {
            m_done.clear();
            for (int y = -1; y < kRoomTiles; ++y)
                for (int z = 0; z < kRoomTiles; ++z)
                    for (int x = 0; x < kRoomTiles; ++x) Spread({x, y, z}, kSides[i]);
        }
        return std::move(m_pieces);
    }

  private:
    bool IsFree(const Tile& tile, const Side& side, const TileKind* kind) const {
        return !m_done.contains(tile) && m_look(tile, side) == kind;
    }

    void Spread(const Tile& first, const Side& side) {
        const TileKind* const kind = m_look(first, side);
        if (!kind || m_done.contains(first)) return;
        int across = 1, up = 1;
        while (IsFree(Step(first, side.across, across), side, kind)) ++across;
        const auto rowIsFree = [&] {
            for (int i = 0; i < across; ++i)
                if (!IsFree(Step(Step(first, side.up, up), side.across, i), side, kind)) return false;
            return true;
        };
        while (rowIsFree()) ++up;
        for (int i = 0; i < across; ++i)
            for (int j = 0; j < up; ++j) m_done.insert(Step(Step(first, side.up, j), side.across, i));
        AddFace(first, side, across, up, *kind);
    }

    void AddFace(const Tile& first, const Side& side, int across, int up, const TileKind& kind) {
        const Vector tile = {float(first.x), float(first.y), float(first.z)};
        const Vector outwards = {std::max(side.normal.x, 0.f), std::max(side.normal.y, 0.f),
                                 std::max(side.normal.z, 0.f)};
        const Vector corner = (tile + outwards) * kTileSize;
        const Vector a = side.across * float(across * kTileSize), b = side.up * float(up * kTileSize);
        const bool level = side.normal.y != 0;
        Solid& solid = FindPiece(level ? kind.top : kind.side).solid;
        const int start = int(solid.points.size());
        for (const Vector& p : {corner, corner + a, corner + a + b, corner + b}) {
            const float u = side.normal.x == 0 ? p.x : p.z, v = level ? p.z : p.y;
            solid.points.push_back({p, side.normal, u / kind.size, -v / kind.size});
        }
        solid.triangles.push_back({start, start + 1, start + 2});
        solid.triangles.push_back({start, start + 2, start + 3});
    }

    ModelPiece& FindPiece(const std::string& picture) {
        for (ModelPiece& piece : m_pieces)
            if (piece.picture == picture) return piece;
        m_pieces.push_back({{}, {1, 1, 1, 1}, picture, true});
        return m_pieces.back();
    }

    const Look& m_look;
    std::set<Tile> m_done;
    std::vector<ModelPiece> m_pieces;
};

}  // namespace

std::vector<ModelPiece> MakeGround(const TileMap& tiles) {
    const GroundMaker::Look look = [&](const Tile& tile, const Side& side) -> const TileKind* {
        const TileKind* const kind = tiles.At(tile);
        const Tile beside = Step(tile, side.normal);
        if (!kind || tiles.At(beside)) return nullptr;
        // The world around lies as high as the ground.
        const bool outside = beside.x < 0 || beside.x >= kRoomTiles || beside.z < 0 || beside.z >= kRoomTiles ||
                             !tiles.IsInMap(beside.x, beside.z);
        return outside && beside.y < tiles.Ground() ? nullptr : kind;
    };
    return GroundMaker(look).Make(6);
}

std::vector<ModelPiece> MakeShadowFloor(const TileMap& tiles) {
    static const TileKind kPlain = {"floor", 0, false, "", ""};
    const GroundMaker::Look look = [&](const Tile& tile, const Side& side) -> const TileKind* {
        const Tile above = Step(tile, side.normal);
        return tiles.At(tile) && !tiles.At(above) && !tiles.IsSolid(above) ? &kPlain : nullptr;
    };
    std::vector<ModelPiece> pieces = GroundMaker(look).Make(1);
    for (ModelPiece& piece : pieces) piece.repeats = false;
    return pieces;
}
