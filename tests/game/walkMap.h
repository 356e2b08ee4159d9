// Where the player can get to in a room as it stands now: from tile to tile, up a step and over a gap with a jump,
// and down as far as he likes. Moving lifts count where they are.
#pragma once

#include <functional>
#include <vector>

#include "room/explore.h"

struct WalkTile {
    int x = 0, y = 0, z = 0;  // his feet are in it
    bool operator==(const WalkTile&) const = default;
};

class WalkMap {
  public:
    // What hurts, where that will be in a moment, and every other door are kept clear of.
    explicit WalkMap(QGM_Explore& room, const QGM_CollisionBlock* door = nullptr);

    struct Way {
        bool exists = false;
        WalkTile next;      // the first one on the way
        bool jump = false;  // to get there
    };
    // There is none to where he stands already.
    Way Find(WalkTile from, const std::function<bool(WalkTile)>& isGoal) const;

    bool CanStand(WalkTile tile) const { return IsFree(tile) && IsSolid({tile.x, tile.y - 1, tile.z}); }

  private:
    enum Content : uint8_t { FREE, SOLID, DANGER };

    static size_t IndexOf(WalkTile tile) { return size_t((tile.x * kRoomTiles + tile.y) * kRoomTiles + tile.z); }
    bool Is(WalkTile tile, Content content) const;
    bool IsSolid(WalkTile tile) const { return Is(tile, SOLID); }
    bool IsFree(WalkTile tile) const;  // for the whole player
    bool IsGap(WalkTile tile) const {
        return IsFree(tile) && IsFree({tile.x, tile.y + 1, tile.z}) && !CanStand(tile);
    }
    void Put(const QGM_BlockPlace& place, Content content);
    void PutWayAhead(const QGM_CollisionBlock& danger);

    struct Move {
        WalkTile to;
        bool jump;
        int effort;
    };
    std::vector<Move> FindMoves(WalkTile from) const;
    bool FallFrom(WalkTile& tile) const;  // false: into something bad

    std::vector<Content> m_tiles;
};
