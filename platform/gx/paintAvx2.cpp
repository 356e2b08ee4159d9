#include "gx/paintIncludes.h"

#ifdef __x86_64__
#define LANES_AVX2
#pragma GCC push_options
#pragma GCC target("avx2")
namespace gx {
namespace {
#include "gx/lanes.inl"
#include "gx/paint.inl"
}  // namespace
const PaintTile PaintTileAvx2 = PaintOneTile;
}  // namespace gx
#pragma GCC pop_options
#else
namespace gx {
const PaintTile PaintTileAvx2 = nullptr;
}
#endif
