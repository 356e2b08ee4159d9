/*
 * Builds the shared painting and lighting code with AVX2 enabled; other processors than x86-64 get
 * null pointers instead.
 */
#include "gx/paintIncludes.h"

#ifdef __x86_64__
#define LANES_AVX2
#pragma GCC push_options
#pragma GCC target("avx2")
namespace gx {
namespace {
#include "gx/lanes.inl"
#include "gx/light.inl"
#include "gx/paint.inl"
}  // namespace
const Painter kAvx2Painter = {PaintOneTile, LightVertices};
}  // namespace gx
#pragma GCC pop_options
#else
namespace gx {
const Painter kAvx2Painter = {};
}
#endif
