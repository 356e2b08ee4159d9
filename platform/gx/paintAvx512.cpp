/*
 * Builds the same shared code for AVX-512 with its F, BW, DQ and VL extensions; without x86-64
 * both pointers are null.
 */
#include "gx/paintIncludes.h"

#ifdef __x86_64__
#define LANES_AVX512
#pragma GCC push_options
#pragma GCC target("avx512f,avx512bw,avx512dq,avx512vl")
namespace gx {
namespace {
#include "gx/lanes.inl"
#include "gx/light.inl"
#include "gx/paint.inl"
}  // namespace
const Painter kAvx512Painter = {PaintOneTile, LightVertices};
}  // namespace gx
#pragma GCC pop_options
#else
namespace gx {
const Painter kAvx512Painter = {};
}
#endif
