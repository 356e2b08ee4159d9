// Actors from models: model.h explains their text.
#pragma once

#include "models/actorImage.h"
#include "models/model.h"
#include "packing/kinds.h"

DiscData MakeActor(const DiscSource& source);
std::vector<uint8_t> StoreModel(Model& model);  // that has its light

using Vertices = std::vector<ActorVertex>;

// The points of a piece, in the space that its node stands in.
Vertices MakeVertices(const ModelPiece& piece, const Placement& node);
// Adds triangles, or a strip, to a primitive that is drawn like the piece.
void AddToPrim(std::vector<ActorBatch>& batches, const ModelPiece& piece, EBPrimKind kind, const Vertices& next);
