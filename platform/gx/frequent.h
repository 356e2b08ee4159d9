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

constexpr StageOp kTimesRaster = Op({kZero, kTexel, kRaster, kZero});
constexpr StageOp kTwiceTimesRaster = Op({kZero, kTexel, kRaster, kZero}, GX_CS_SCALE_2);
constexpr StageOp kSolid = Op({kTexel, kZero, kConstant, kZero}, GX_CS_SCALE_1, GX_TEV_COMP_A8_GT);

constexpr StageOp Only(Input input, GXTevScale scale = GX_CS_SCALE_1) {
    return Op({kZero, kZero, kZero, input}, scale);
}

constexpr StageSetup Textured(StageOp color, StageOp alpha) { return {color, alpha, 0, true}; }
constexpr StageSetup Untextured(StageOp color, StageOp alpha) { return {color, alpha, 0, false}; }
constexpr StageSetup Unlit(StageOp color, StageOp alpha, bool textured = true) {
    return {color, alpha, -1, textured};
}

constexpr StageSetup kSee = Textured(kTwiceTimesRaster, kTwiceTimesRaster),
                     kCutOut = Textured(kTwiceTimesRaster, kSolid);
constexpr StageSetup kColored = Untextured(Only(kRaster), Only(kRaster, GX_CS_SCALE_2));
// The alpha so far says how much of it shows.
constexpr StageSetup kReflection =
    Unlit(Op({kZero, kPrevious | kAlphaOf, kTexel, kPrevious}),
          Op({kPrevious, kZero, kConstant, kPrevious}, GX_CS_SCALE_1, GX_TEV_COMP_A8_EQ));
constexpr StageSetup kShadow = Unlit(Only(kTexel), Only(kConstant)),
                     kNextShadow = Unlit(Op({kZero, kPrevious, kTexel, kZero}), Only(kPrevious));
constexpr StageSetup kGlobalAlpha = {Only(kPrevious), Op({kZero, kRegister1, kPrevious, kZero}), -1, false};

constexpr Combiner kFrequentCombiners[] = {
    {1, {kSee}},                                        // textures, blended
    {1, {kCutOut}},                                     // and not
    {1, {kColored}},                                    // colours, blended
    {1, {Untextured(Only(kRaster), Only(kConstant))}},  // and not
    {1, {Untextured(Only(kRaster), Only(kRaster))}},    // clearing
    {1, {Textured(kTimesRaster, kTimesRaster)}},        // the built-in font
    {2, {kSee, kGlobalAlpha}},
    {2, {kCutOut, kGlobalAlpha}},
    {2, {kSee, kReflection}},
    {2, {kColored, kReflection}},
    {1, {Unlit(Only(kRegister0), Only(kRegister0), false)}},  // outlines, and what casts a shadow
    {1, {kShadow}},
    {2, {kShadow, kNextShadow}},
    {3, {kShadow, kNextShadow, kNextShadow}},
};

#ifdef __SANITIZE_ADDRESS__
constexpr int kOwnPainters = 0;  // they would take such a build many minutes, and run the same code
#else
constexpr int kOwnPainters = std::size(kFrequentCombiners);
#endif

// The number of a combiner's own painter, or -1.
constexpr int FindFrequent(const Combiner& combiner) {
    auto found = std::find(kFrequentCombiners, kFrequentCombiners + kOwnPainters, combiner) - kFrequentCombiners;
    return found == kOwnPainters ? -1 : static_cast<int>(found);
}

}  // namespace gx
