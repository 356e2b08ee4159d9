// Combiners that much of the game is drawn with. The painter is compiled for each of them apart, with the same
// result.
#pragma once

#include <algorithm>
#include <iterator>

#include "gx/paint.h"

namespace gx {

constexpr StageOp Op(std::initializer_list<int> inputs, GXTevScale scale = GX_CS_SCALE_1, GXTevOp op = GX_TEV_ADD) {
    StageOp result;
    std::copy(inputs.begin(), inputs.end(), result.in);
    result.scale = scale;
    result.op = op;
    return result;
}

constexpr StageSetup kTextured = {{}, {}, 0, true};
constexpr StageSetup With(StageSetup stage, StageOp color, StageOp alpha) {
    stage.color = color;
    stage.alpha = alpha;
    return stage;
}

constexpr StageOp kProduct = Op({kZero, kTexel, kRaster, kZero}),
                  kDoubleProduct = Op({kZero, kTexel, kRaster, kZero}, GX_CS_SCALE_2);
constexpr StageOp kOpaque = Op({kTexel, kZero, kConstant, kZero}, GX_CS_SCALE_1, GX_TEV_COMP_A8_GT);

constexpr Combiner kFrequentCombiners[] = {
    {1, {With(kTextured, kDoubleProduct, kDoubleProduct)}},
    {1, {With(kTextured, kDoubleProduct, kOpaque)}},
};
constexpr int kFrequentCount = std::size(kFrequentCombiners);

constexpr int FindFrequent(const Combiner& combiner) {
    auto found = std::ranges::find(kFrequentCombiners, combiner);
    return found == std::end(kFrequentCombiners) ? -1 : static_cast<int>(found - kFrequentCombiners);
}

}  // namespace gx
