/*
 * Cuts the triangles of a model into a grid of cells and stores them as a set. SetCutter gathers
 * the triangles of all nodes in the model's space, measures the box around them and sizes the grid
 * from it. Cut then sends each one through Sort, which slices it along x, y and z in turn and
 * hands what is left to the batches of its cell. Cut moves the result out, so a cutter serves for
 * one call. The light has to be on the vertices before, since new corners get their colour by
 * blending.
 */
#include "models/modelSet.h"

#include <algorithm>
#include <stdexcept>

#include "models/modelActor.h"
#include "models/setImage.h"

namespace {

ActorVertex Between(const ActorVertex& a, const ActorVertex& b, float t) {
    const auto byte = [t](uint8_t from, uint8_t to) {
        // The half rounds to the nearest, where the cast alone would cut off: 10 and 13 at t =
        // 0.25 give 10.75, which becomes 11.
        return uint8_t(std::lerp(float(from), float(to), t) + 0.5f);
    };
    return {{std::lerp(a.x, b.x, t), std::lerp(a.y, b.y, t), std::lerp(a.z, b.z, t), std::lerp(a.nx, b.nx, t),
             std::lerp(a.ny, b.ny, t), std::lerp(a.nz, b.nz, t), byte(a.r, b.r), byte(a.g, b.g), byte(a.b, b.b),
             byte(a.a, b.a), std::lerp(a.u, b.u, t), std::lerp(a.v, b.v, t)}};
}

float Along(const ActorVertex& vertex, int axis) { return axis == 0 ? vertex.x : axis == 1 ? vertex.y : vertex.z; }

// The part of a convex face on one side of a plane across the axis.
Vertices PartOf(const Vertices& face, int axis, float place, bool below) {
    Vertices part;
    for (size_t i = 0; i < face.size(); ++i) {
        const ActorVertex &a = face[i], &b = face[(i + 1) % face.size()];
        const float from = Along(a, axis) - place, to = Along(b, axis) - place;
        // A corner on the plane itself belongs to both sides, so the two parts meet without a gap.
        if (below ? from <= 0 : from >= 0) part.push_back(a);
        // The signs differ just when the edge truly crosses, so a corner on the plane isn't added
        // twice. With from = -1 and to = 3 the crossing lies at t = 0.25.
        if (from * to < 0) part.push_back(Between(a, b, from / (from - to)));
    }
    return part;
}

class SetCutter {
  public:
    SetCutter(const Model& model, float cellSize) {
        for (size_t i = 0; i < model.nodes.size(); ++i) {
            for (const ModelPiece& piece : model.nodes[i].pieces) {
                const Vertices vertices = MakeVertices(piece, InModel(model, int(i)));
                for (const auto& [a, b, c] : AllTriangles(piece.solid))
                    m_faces.push_back({&piece, {vertices[a], vertices[b], vertices[c]}});
            }
        }
        if (m_faces.empty()) throw std::runtime_error("a set needs a solid");
        for (int axis = 0; axis < 3; ++axis) Measure(axis, cellSize);
        // The cells lie with z running fastest: (x * county + y) * countz + z. In a grid of 2 by 3
        // by 4, cell (1, 2, 3) has the index 23, the last one.
        m_set.cells.resize(size_t(m_set.cellCount[0]) * m_set.cellCount[1] * m_set.cellCount[2]);
    }

    SetSource Cut() {
        for (const Face& face : m_faces) Sort(*face.piece, face.corners, 0, 0);
        return std::move(m_set);
    }

  private:
    struct Face {
        // Points into the model given to the constructor, which must live until Cut is done.
        const ModelPiece* piece;
        Vertices corners;
    };

    void Measure(int axis, float cellSize) {
        float low = std::numeric_limits<float>::max(), high = -low;
        for (const Face& face : m_faces) {
            for (const ActorVertex& corner : face.corners) {
                low = std::min(low, Along(corner, axis));
                high = std::max(high, Along(corner, axis));
            }
        }
        m_set.box[2 * axis] = low;
        m_set.box[2 * axis + 1] = high;
        // Rounded up, and Sort spreads the cells evenly over the box, so they may be smaller than
        // asked: 25 units at a size of 10 make three cells of 8.33. A flat axis still gets one.
        m_set.cellCount[axis] = std::max(1, int(std::ceil((high - low) / cellSize)));
    }

    // Cuts a face along the cells of one axis after the other. `row` counts the cells before those that it is in.
    void Sort(const ModelPiece& piece, const Vertices& face, int axis, size_t row) {
        if (axis == 3) return Add(piece, face, m_set.cells[row]);
        const int count = m_set.cellCount[axis];
        const float start = m_set.box[2 * axis], size = (m_set.box[2 * axis + 1] - start) / float(count);
        const auto [low, high] =
            std::ranges::minmax(face, {}, [&](const ActorVertex& v) { return Along(v, axis); });
        const auto cellOf = [&](float place) { return size > 0 ? (place - start) / size : 0; };
        const int first = std::clamp(int(cellOf(Along(low, axis))), 0, count - 1);
        // A face that ends right on a border stays out of the cell behind it: from 3 to 20 with
        // cells of 10, the last is ceil(2) - 1 = 1. The lower bound `first` is for a face lying
        // flat on a border, which would otherwise get no cell.
        const int last = std::clamp(int(std::ceil(cellOf(Along(high, axis)))) - 1, first, count - 1);
        for (int cell = first; cell <= last; ++cell) {
            Vertices part = face;
            if (cell > first) part = PartOf(part, axis, start + size * float(cell), false);
            if (cell < last) part = PartOf(part, axis, start + size * float(cell + 1), true);
            // Fewer than three corners enclose nothing, as when a part merely touches the border.
            if (part.size() > 2) Sort(piece, part, axis + 1, row * count + cell);
        }
    }

    static void Add(const ModelPiece& piece, const Vertices& face, std::vector<ActorBatch>& batches) {
        Vertices triangles;
        // A fan from the first corner, which works because cutting a convex face leaves it convex.
        // Five corners make three triangles.
        for (size_t i = 2; i < face.size(); ++i) triangles.insert(triangles.end(), {face[0], face[i - 1], face[i]});
        AddToPrim(batches, piece, BPRIMKIND_TRIANGLES, triangles);
    }

    std::vector<Face> m_faces;
    SetSource m_set;
};

}  // namespace

SetSource CutIntoCells(const Model& model, float cellSize) {
    if (cellSize <= 0) throw std::runtime_error("a cell needs a size above 0");
    return SetCutter(model, cellSize).Cut();
}

DiscData MakeSet(const DiscSource& source) {
    Model model = ReadModel(source.File());
    LightModel(model);
    return {StoreSet(CutIntoCells(model, ReadNumbers(source.words.at(1)).at(0)))};
}
