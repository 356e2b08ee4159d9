/*
 * Turns a model's text into an actor for the disc. The model is lit first, since each corner's
 * colour is darkened by the light of its point. Then the pieces of each node are sorted into
 * batches by pass and texture, and within these into primitives by kind and flags. The moves are
 * added last, and StoreActor writes it all out.
 */
#include "modelActor.h"

#include <algorithm>
#include <stdexcept>

#include "actorImage.h"
#include "model.h"
#include "moves.h"

// What lies in shadow keeps some light, and turns a little blue.
static Colour Lit(const Colour& colour, float light) {
    constexpr float kDarkest[3] = {0.40f, 0.36f, 0.48f};
    // Light of about 0.83 or more already counts as full, and only less than that darkens the
    // colour.
    const float bright = std::clamp(light * 1.2f, 0.f, 1.f);
    return {colour.r * std::lerp(kDarkest[0], 1.f, bright), colour.g * std::lerp(kDarkest[1], 1.f, bright),
            colour.b * std::lerp(kDarkest[2], 1.f, bright), colour.a};
}

static _TBPrimVertex MakeVertex(const SolidPoint& point, const Colour& colour) {
    // Rounds to the nearest, so 0.5 becomes 128. The part must lie between 0 and 1 to fit the
    // byte.
    const auto byte = [](float part) { return uint8_t(part * 255 + 0.5f); };
    const Vector p = point.position, n = point.normal;
    return {p.x,     p.y,    p.z, n.x, n.y, n.z, byte(colour.r), byte(colour.g), byte(colour.b), byte(colour.a),
            point.u, point.v};
}

using Vertices = std::vector<_TBPrimVertex>;

// What is drawn alike shares a primitive.
static Vertices& FindPrim(std::vector<ActorBatch>& batches, const ModelPiece& piece, EBPrimKind kind) {
    constexpr int kRepeats = 3;
    // See-through pieces go to pass 4 even when they are thin.
    const int pass = piece.colour.a < 1 ? 4 : piece.thin ? 2 : 1, flags = piece.repeats ? kRepeats : 0;
    for (ActorBatch& batch : batches) {
        if (batch.pass != pass || batch.texture != piece.picture) continue;
        for (ActorPrim& prim : batch.prims) {
            if (prim.kind == kind && prim.flags == flags) return prim.vertices;
        }
        return batch.prims.emplace_back(ActorPrim{kind, flags}).vertices;
    }
    batches.push_back({.texture = piece.picture, .prims = {{kind, flags}}, .pass = pass});
    // The reference holds only until batches or prims grow, so callers use it at once and ask
    // again for the next corner.
    return batches.back().prims[0].vertices;
}

// Strips go on behind triangles without area. Each begins at an even place, where none is turned round.
static void AddStrip(Vertices& strip, const Vertices& next) {
    if (!strip.empty()) {
        const _TBPrimVertex last = strip.back();
        // Every second triangle of a strip is turned round, so a new one must begin at an even
        // index. After 5 corners two copies of the last and one of the next make 8, and after 4 a
        // single copy and the next make 6.
        strip.insert(strip.end(), strip.size() % 2 ? 2 : 1, last);
        strip.push_back(next.front());
    }
    strip.insert(strip.end(), next.begin(), next.end());
}

static void AddPiece(std::vector<ActorBatch>& batches, const ModelPiece& piece) {
    // Needs one light value for each point, which LightModel has put there in the same order.
    const auto corner = [&](int i) { return MakeVertex(piece.solid.points[i], Lit(piece.colour, piece.light[i])); };
    for (const std::vector<int>& strip : piece.solid.strips) {
        Vertices vertices;
        for (const int i : strip) vertices.push_back(corner(i));
        AddStrip(FindPrim(batches, piece, BPRIMKIND_TRISTRIP), vertices);
    }
    for (const auto& triangle : piece.solid.triangles) {
        for (const int i : triangle) FindPrim(batches, piece, BPRIMKIND_TRIANGLES).push_back(corner(i));
    }
}

static void Check(const ActorNode& node) {
    for (const ActorBatch& batch : node.batches) {
        for (const ActorPrim& prim : batch.prims) {
            // A primitive may have at most 65535 corners.
            if (prim.vertices.size() > UINT16_MAX)
                throw std::runtime_error("the node '" + node.name + "' has too many corners");
        }
    }
}

DiscData MakeActor(const DiscSource& source) {
    Model model = ReadModel(source.File());
    LightModel(model);
    ActorSource actor;
    for (const ModelNode& node : model.nodes) {
        ActorNode& made = actor.nodes.emplace_back(ActorNode{.name = node.name, .parent = node.parent});
        for (const ModelPiece& piece : node.pieces) AddPiece(made.batches, piece);
        // Tested after the last piece, because pieces of a node share primitives.
        Check(made);
    }
    AddMoves(model, actor);
    return {StoreActor(actor)};
}
