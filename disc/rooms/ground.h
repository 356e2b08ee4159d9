// What can be seen of a room's tiles: a face for each of them while the room is lit, and then large faces for those
// that look alike.
#pragma once

#include "models/model.h"
#include "rooms/tiles.h"

class Ground {
  public:
    explicit Ground(const TileMap& tiles);
    static Ground ForShadows(const TileMap& tiles);  // only what they fall on

    void AddTo(ModelNode& node);  // before the model is lit
    void Join(ModelNode& node) const;

  private:
    struct Side;
    struct Face {
        Tile tile;
        const Side* side;
        const TileKind* kind;
    };
    class Joiner;
    static const Side kSides[];

    Ground() = default;
    void Add(const Face& face);

    std::map<std::string, std::vector<Face>> m_faces;  // by picture
    size_t m_first = 0;                                // its pieces in the node
};

// Rims of raised tiles, and the land around the map. They take no light.
std::vector<ModelPiece> MakeRims(const TileMap& tiles);
std::vector<ModelPiece> MakeOutside(const TileMap& tiles);
