// What can be seen of a room's tiles: a face for each of them while the room is lit, and then large faces for those
// that look alike.
#pragma once

#include "models/model.h"
#include "rooms/tiles.h"

class Ground {
  public:
    explicit Ground(const TileMap& tiles);
    static Ground ForShadows(const TileMap& tiles);  // only what they fall on

    void AddTo(ModelNode& node);  // behind its pieces, before the model is lit
    void Join(ModelNode& node);

  private:
    struct Side;
    struct Face {
        Tile tile;
        const Side* side;
        const TileKind* kind;
        std::array<float, 4> light = {1, 1, 1, 1};

        const std::string& Picture() const;
        std::array<SolidPoint, 4> Corners() const;
    };
    class Joiner;
    static const Side kSides[];

    Ground() = default;
    void TakeLight(ModelNode& node);

    std::vector<Face> m_faces;                        // of one region after the other
    std::vector<std::pair<size_t, size_t>> m_pieces;  // in the node, and their first faces
};

// Rims of raised tiles, and the land around the map. They take no light.
std::vector<ModelPiece> MakeRims(const TileMap& tiles);
std::vector<ModelPiece> MakeOutside(const TileMap& tiles);
