/*
 * Turns a model's text into the bytes of an actor. MakeActor reads the model, drops the animations
 * that are not wanted and lights it; StoreModel then copies the nodes, fills the primitives and
 * adds the moves. The points of a solid become vertices once, and its strips and triangles pick
 * from these into primitives shared by what is drawn alike. A model with a soft piece goes into
 * the skin as a whole, with points in the model's space; otherwise pieces stay in the batches of
 * their nodes. Light must be there before vertices are made, and a skin also needs its ties.
 */
#include "models/modelActor.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <stdexcept>
#include <string_view>

#include "models/actorImage.h"
#include "models/model.h"
#include "models/moves.h"

// What lies in shadow keeps some light, and turns a little blue.
static Colour Lit(const Colour& colour, float light) {
    constexpr float kDarkest[3] = {0.40f, 0.36f, 0.48f};
    // Light from about 0.74 upwards leaves the colour as it is, since 0.74 * 1.35 is almost 1. At
    // 0, white keeps 0.40, 0.36 and 0.48 of its parts. Alpha is not darkened.
    const float bright = std::clamp(light * 1.35f, 0.f, 1.f);
    return {colour.r * std::lerp(kDarkest[0], 1.f, bright), colour.g * std::lerp(kDarkest[1], 1.f, bright),
            colour.b * std::lerp(kDarkest[2], 1.f, bright), colour.a};
}

static ActorOffset Offset(const SolidPoint& from, const SolidPoint& to) {
    const Vector way = to.position - from.position, turn = to.normal - from.normal;
    return {{way.x, way.y, way.z}, {turn.x, turn.y, turn.z}};
}

static std::vector<SolidPoint> Put(std::vector<SolidPoint> points, const Placement& place) {
    for (SolidPoint& point : points) {
        point.position = place.Put(point.position);
        // A normal is a direction: it turns with the place, but must not take on its position.
        point.normal = Turn(place.turn, point.normal);
    }
    return points;
}

Vertices MakeVertices(const ModelPiece& piece, const Placement& node) {
    // The engine doubles what it multiplies: colours with a picture, and alpha always.
    constexpr float kFull = 255, kFullDoubled = 128;
    // A part of 0.5 is stored as 64 with a picture and as 128 without one.
    const float full = piece.picture.empty() ? kFull : kFullDoubled;
    const auto byte = [full](float part) { return uint8_t(part * full + 0.5f); };
    const std::vector<SolidPoint> points = Put(piece.solid.points, node);
    Vertices vertices;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector p = points[i].position, n = points[i].normal;
        const Colour colour = Lit(piece.colour, piece.light[i]);
        vertices.push_back({{p.x, p.y, p.z, n.x, n.y, n.z, byte(colour.r), byte(colour.g), byte(colour.b),
                             uint8_t(colour.a * kFullDoubled + 0.5f), points[i].u, points[i].v}});
    }
    // Points and their targets pair up by number, and both are placed before the offset is taken.
    // A skipped target still adds an offset of zero to each vertex, so that later ones keep their
    // numbers.
    for (const std::vector<SolidPoint>& target : piece.targets) {
        const std::vector<SolidPoint> shape = Put(target, node);
        for (size_t i = 0; i < points.size(); ++i)
            vertices[i].targets.push_back(shape.empty() ? ActorOffset() : Offset(points[i], shape[i]));
    }
    // Pieces that are not tied have no pulls, and HasRoom then skips its count of bones.
    for (size_t i = 0; i < piece.pulls.size(); ++i) {
        for (const ModelPull& pull : piece.pulls[i]) vertices[i].pulls.push_back({pull.node, pull.weight});
    }
    return vertices;
}

// A primitive has a limit, and one of a skin reaches few bones.
static bool HasRoom(const ActorPrim& prim, const Vertices& next) {
    constexpr size_t kJoint = 3;  // vertices between two strips
    // The joint is counted for triangles too, though only strips get one.
    if (prim.vertices.size() + kJoint + next.size() > UINT16_MAX) return false;
    if (next[0].pulls.empty()) return true;
    std::set<int> bones;
    for (const Vertices* vertices : {&prim.vertices, &next}) {
        for (const ActorVertex& vertex : *vertices) {
            // Bones that both sides use count once: 1 and 2 together with 2 and 3 make three.
            for (const ActorPull& pull : vertex.pulls) bones.insert(pull.bone);
        }
    }
    return bones.size() <= kSkinPrimBones;
}

// What is drawn alike shares a primitive.
static Vertices& FindPrim(std::vector<ActorBatch>& batches, const ModelPiece& piece, EBPrimKind kind,
                          const Vertices& next) {
    constexpr int kRepeats = 3;
    // Alpha decides before thin: a piece with both gets pass 4.
    const int pass = piece.colour.a < 1 ? 4 : piece.thin ? 2 : 1, flags = piece.repeats ? kRepeats : 0;
    for (ActorBatch& batch : batches) {
        if (batch.pass != pass || batch.texture != piece.picture) continue;
        for (ActorPrim& prim : batch.prims) {
            if (prim.kind == kind && prim.flags == flags && HasRoom(prim, next)) return prim.vertices;
        }
        // The batch matches but none of its primitives has room, so it gets another one rather
        // than a second batch with the same pass and picture.
        return batch.prims.emplace_back(ActorPrim{kind, flags}).vertices;
    }
    batches.push_back({.texture = piece.picture, .prims = {{kind, flags}}, .pass = pass});
    return batches.back().prims[0].vertices;
}

void AddToPrim(std::vector<ActorBatch>& batches, const ModelPiece& piece, EBPrimKind kind, const Vertices& next) {
    // The reference holds only until a batch or primitive is added, so it is filled at once.
    Vertices& prim = FindPrim(batches, piece, kind, next);
    if (kind == BPRIMKIND_TRISTRIP && !prim.empty()) {
        // Strips go on behind triangles without area. Each begins at an even place, where none is turned round.
        const ActorVertex last = prim.back();
        // After 4 vertices the last is repeated once and the next strip's first is added, so that
        // strip begins at 6. After 5 the last is repeated twice, and it begins at 8.
        prim.insert(prim.end(), prim.size() % 2 ? 2 : 1, last);
        prim.push_back(next.front());
    }
    prim.insert(prim.end(), next.begin(), next.end());
}

static void AddPiece(std::vector<ActorBatch>& batches, const ModelPiece& piece, const Placement& node) {
    const Vertices vertices = MakeVertices(piece, node);
    const auto corners = [&](const auto& numbers) {
        Vertices chosen;
        for (const int i : numbers) chosen.push_back(vertices[i]);
        return chosen;
    };
    // A strip goes in whole, while triangles go in one by one, so a full primitive can end between
    // any two of them.
    for (const auto& strip : piece.solid.strips) AddToPrim(batches, piece, BPRIMKIND_TRISTRIP, corners(strip));
    for (const auto& triangle : piece.solid.triangles)
        AddToPrim(batches, piece, BPRIMKIND_TRIANGLES, corners(triangle));
}

// ---- Skins

static bool IsSoft(const Model& model) {
    return std::ranges::any_of(
        model.nodes, [](const ModelNode& node) { return std::ranges::any_of(node.pieces, &ModelPiece::soft); });
}

// From the model's space to the node's.
static std::array<std::array<float, 4>, 4> Bind(const Placement& node) {
    // The first three rows are where the axes end up, without the shift, and the fourth is the
    // shift. For an unturned node of size 1 at 0,50,0 it is 0,-50,0,1.
    const Vector origin = node.Take({}), axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    std::array<std::array<float, 4>, 4> bind;
    for (int i = 0; i < 3; ++i) {
        const Vector axis = node.Take(axes[i]) - origin;
        bind[i] = {axis.x, axis.y, axis.z, 0};
    }
    bind[3] = {origin.x, origin.y, origin.z, 1};
    return bind;
}

static void AddSkin(Model& model, ActorSource& actor) {
    // Must come first, as MakeVertices copies the pulls.
    TieModel(model);
    if (model.nodes.size() > UINT8_MAX) throw std::runtime_error("a soft model has 255 nodes at most");
    for (size_t i = 0; i < model.nodes.size(); ++i) {
        const Placement place = InModel(model, int(i));
        // Palette and node numbers are the same, so a pull's node serves as its bone.
        actor.nodes[i].palette = int(i);
        actor.nodes[i].bind = Bind(place);
        for (const ModelPiece& piece : model.nodes[i].pieces) AddPiece(actor.skin, piece, place);
    }
}

DiscData MakeActor(const DiscSource& source) {
    constexpr std::string_view kOnly = "only=";
    bool alternative = false;
    std::string only;
    for (const std::string& word : source.words | std::views::drop(1)) {
        if (word == "alt")
            alternative = true;
        else if (word.starts_with(kOnly))
            only = word.substr(kOnly.size());
        else
            throw std::runtime_error("'" + word + "' means nothing here");
    }
    Model model = ReadModel(source.File(), alternative);
    if (!only.empty())
        std::erase_if(model.animations, [&](const TextLine& line) { return line.words.at(1) != only; });
    // StoreModel needs this done, because MakeVertices reads a light for each point.
    LightModel(model);
    return {StoreModel(model)};
}

std::vector<uint8_t> StoreModel(Model& model) {
    ActorSource actor;
    // Nodes keep their order, so parents, pulls and the loops below can use the model's numbers.
    for (const ModelNode& node : model.nodes) actor.nodes.push_back({.name = node.name, .parent = node.parent});
    if (IsSoft(model)) {
        AddSkin(model, actor);
    } else {
        for (size_t i = 0; i < model.nodes.size(); ++i) {
            for (const ModelPiece& piece : model.nodes[i].pieces) AddPiece(actor.nodes[i].batches, piece, {});
        }
    }
    AddMoves(model, actor);
    return StoreActor(actor);
}
