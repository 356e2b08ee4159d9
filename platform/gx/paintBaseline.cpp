/*
 * Builds the shared painting and lighting code without extra instruction sets.
 */
#include "gx/paintIncludes.h"

namespace gx {
namespace {
#include "gx/lanes.inl"
#include "gx/light.inl"
#include "gx/paint.inl"
}  // namespace
const Painter kBaselinePainter = {PaintOneTile, LightVertices};
}  // namespace gx
