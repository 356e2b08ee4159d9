#include "gx/paintIncludes.h"

namespace gx {
namespace {
#include "gx/lanes.inl"
#include "gx/paint.inl"
}  // namespace
const PaintTile PaintTileBaseline = PaintOneTile;
}  // namespace gx
