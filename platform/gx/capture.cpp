/*
 * Gathers what g_state says about drawing into one PixelState. Capture goes through the stages
 * first, because they find out which colours and coordinates are read and give them places in the
 * layout; fog, blending, depth and bounds follow. It expects a PixelState with its initial values,
 * as the functions here leave fields alone that don't apply.
 */
#include "gx/capture.h"

#include <algorithm>
#include <cmath>

#include "gx/frequent.h"

namespace gx {
namespace {

uint8_t ColorInput(uint8_t argument) {
    switch (argument) {
        case GX_CC_ONE: return kOne;
        case GX_CC_HALF: return kHalf;
        case GX_CC_KONST: return kConstant;
        case GX_CC_ZERO: return kZero;
        default:
            // Arguments 8 and 9 both become source 4, the second with kAlphaOf.
            return static_cast<uint8_t>(argument / 2 | (argument % 2 ? kAlphaOf : 0));  // colour, alpha in turn
    }
}

bool Reads(const StageOp& op, Input input) {
    // The mask makes reading only the alpha of a source count as reading it.
    return std::ranges::any_of(op.in, [&](uint8_t in) { return (in & ~kAlphaOf) == input; });
}
bool Reads(const StageSetup& stage, Input input) { return Reads(stage.color, input) || Reads(stage.alpha, input); }

uint32_t ConstantOf(const Stage& stage) {
    auto pick = [](uint8_t selection) {  // both selections begin with 1 and go on with the four constants
        // Selection 3 gives constants[2].
        return selection == GX_TEV_KCSEL_1 ? GXColor{255, 255, 255, 255} : g_state.constants[(selection - 1) & 3];
    };
    GXColor color = pick(stage.constantColor);
    return Pack({color.r, color.g, color.b, pick(stage.constantAlpha).a});
}

// ---- what the vertices have to bring ----

// Whether the third result of a generator can be other than 1.
bool IsProjected(int coordinate) {
    const CoordinateGenerator& generator = g_state.generators[coordinate];
    if (generator.type == GX_TG_SRTG) return false;
    auto& post = g_state.postMatrices[generator.postMatrix][2];
    // The third row makes the third result: with no weight on the first three inputs it is just
    // the constant, which must then be 1.
    if (generator.postMatrix != GX_PTTEXMTX_COUNT && (post[0] != 0 || post[1] != 0 || post[2] != 0)) return true;
    if (generator.postMatrix != GX_PTTEXMTX_COUNT) return post[3] != 1;
    if (generator.normalise) return true;
    if (generator.type == GX_TG_MTX2x4) return false;
    // Each vertex picks its own matrix, so the row can't be judged here and the coordinate counts
    // as projected.
    if (g_state.descriptor[GX_VA_TEX0MTXIDX + coordinate] != GX_NONE) return true;
    auto& row = g_state.textureMatrices[generator.matrix][2];
    bool flat = generator.source >= GX_TG_TEX0 && generator.source <= GX_TG_TEX7;  // its third component is 1
    // With a third component of 1, row[2] and row[3] simply add up, so 0, 0, 1, 0 gives 1 and
    // needs no division. For other sources that component varies, so its weight has to be 0.
    return row[0] != 0 || row[1] != 0 || (flat ? row[2] + row[3] != 1 : row[2] != 0 || row[3] != 1);
}

int AddRaster(Layout* layout, int channel) {
    // A negative place means not yet added, so stages that read the same channel share its four
    // values.
    if (layout->raster[channel] < 0) {
        layout->raster[channel] = static_cast<int8_t>(layout->values);
        layout->values += 4;
    }
    return channel;
}

int AddCoordinate(Layout* layout, int coordinate) {
    int8_t& place = layout->coordinates[coordinate];
    if (place >= 0) return place;
    const CoordinateGenerator& generator = g_state.generators[coordinate];
    // This generator takes its coordinate from a lit colour, so that colour must be in the layout
    // as well. It goes first because it moves `values`: in an empty layout the colour takes 0 to 3
    // and the coordinate starts at 4.
    if (generator.type == GX_TG_SRTG) AddRaster(layout, generator.source == GX_TG_COLOR1);
    layout->projected[coordinate] = IsProjected(coordinate);
    place = static_cast<int8_t>(layout->values);
    layout->values += layout->projected[coordinate] ? 3 : 2;
    return place;
}

int ChannelIndex(uint8_t channel) {
    if (channel == GX_COLOR0 || channel == GX_ALPHA0 || channel == GX_COLOR0A0) return 0;
    if (channel == GX_COLOR1 || channel == GX_ALPHA1 || channel == GX_COLOR1A1) return 1;
    return -1;
}

// ---- stages ----

void CaptureSampler(PixelState* out, int stage, bool depth) {
    const Stage& from = g_state.stages[stage];
    StageSetup& setup = out->combiner.stages[stage];
    if (from.map == GX_TEXMAP_NULL || from.coordinate == GX_TEXCOORD_NULL) return;
    const GXTexObj& texture = g_state.textures[from.map];
    Sampler& sampler = out->samplers[stage];
    sampler.image = FetchTexture(texture);
    // Without an image the stage stays untextured, and in the last stage that also turns the depth
    // texture off in Capture.
    if (!sampler.image) return;
    sampler.coordinate = AddCoordinate(&out->layout, from.coordinate);
    sampler.projected = out->layout.projected[from.coordinate];
    sampler.repeatS = texture.wrapS == GX_REPEAT;
    sampler.repeatT = texture.wrapT == GX_REPEAT;
    setup.textured = true;
    // A depth texture keeps the initial filter and level settings.
    if (depth) return;

    sampler.linear = texture.magFilter != GX_NEAR;
    sampler.mipmapped = texture.minFilter > GX_LINEAR && sampler.image->levelCount > 1;
    sampler.blendLevels = sampler.mipmapped && texture.minFilter >= GX_NEAR_MIP_LIN;
    float last = static_cast<float>(sampler.image->levelCount - 1);
    sampler.minLod = std::clamp(texture.minLod, 0.0f, last);
    // The lower bound is minLod, so the range is never reversed: with three levels, a minimum of 1
    // and a maximum of 0 both become 1.
    sampler.maxLod = std::clamp(texture.maxLod, sampler.minLod, last);
    sampler.bias = texture.lodBias;
}

void CaptureStage(PixelState* out, int index, bool depthTexture) {
    const Stage& from = g_state.stages[index];
    StageSetup& setup = out->combiner.stages[index];
    setup.color = from.color;
    setup.alpha = from.alpha;
    // Only colour arguments need translating; the alpha ones already use the numbering that Reads
    // compares with.
    for (uint8_t& in : setup.color.in) in = ColorInput(in);
    if (Reads(setup, kRaster)) {
        int channel = ChannelIndex(from.channel);
        if (channel >= 0) setup.raster = static_cast<int8_t>(AddRaster(&out->layout, channel));
    }
    // A depth texture is sampled even if no input of the stage reads the texel.
    if (depthTexture || Reads(setup, kTexel)) CaptureSampler(out, index, depthTexture);
    out->constants[index] = ConstantOf(from);
}

// ---- pixels ----

void CaptureFog(PixelState* out) {
    const Fog& fog = g_state.fog;
    float range = fog.end - fog.start, depths = fog.farZ - fog.nearZ;
    if (fog.type == GX_FOG_NONE || range == 0 || depths == 0) return;
    out->fogged = true;
    out->fogColor = Pack(fog.color);
    // A pixel of depth s from 0 to 1 lies far x near / (far - s (far - near)) before the eye.
    out->fog[0] = fog.farZ * fog.nearZ / range;
    out->fog[1] = fog.farZ;
    // Takes the depth in steps up to kFarDepth, so that fog[0] / (fog[1] - depth * fog[2]) -
    // fog[3] is the share of the way from start to end. With near 1, far 3, start 1 and end 3 that
    // is 1.5 / 3 - 0.5 = 0 at the front and 1.5 / 1 - 0.5 = 1 at the back.
    out->fog[2] = depths / kFarDepth;
    out->fog[3] = fog.start / range;
}

void CaptureBlend(PixelState* out) {
    if (g_state.blend == GX_BM_NONE) return;
    if (g_state.blend == GX_BM_BLEND) {
        // The source times one plus nothing of the destination is the same as not blending.
        if (g_state.sourceFactor == GX_BL_ONE && g_state.destinationFactor == GX_BL_ZERO) return;
        out->sourceFactor = g_state.sourceFactor;
        out->destinationFactor = g_state.destinationFactor;
    }
    out->blend = g_state.blend;
}

void CaptureDepthTest(PixelState* out) {
    out->depthCompare = g_state.depthTest ? g_state.depthCompare : GX_ALWAYS;
    out->depthWrite = g_state.WritesDepth();
    out->depthFirst = g_state.depthFirst;
    out->addDepthTexture = g_state.depthTextureOp == GX_ZT_ADD;
    out->depthTextureBias = g_state.depthTextureBias;
    // Needs `fogged` and `depthTexture`, so Capture has to settle both before this.
    out->depthUsed = out->depthCompare != GX_ALWAYS || out->depthWrite || out->fogged || out->depthTexture;
}

Rectangle Bounds() {
    const Viewport& viewport = g_state.viewport;
    // A pixel belongs to the side on which its centre lies: an edge at 10.5 gives 10, one at 10.6
    // gives 11. Clamping first keeps huge viewports within what an int can hold.
    auto pixel = [](float edge) { return static_cast<int>(std::ceil(std::clamp(edge, 0.0f, 4096.0f) - 0.5f)); };
    Rectangle visible = {pixel(viewport.left), pixel(viewport.top), pixel(viewport.left + viewport.width),
                         pixel(viewport.top + viewport.height)};
    return visible.And(g_state.scissor).And({0, 0, kBufferWidth, kBufferHeight});
}

}  // namespace

void Capture(PixelState* out) {
    out->combiner.stageCount = g_state.stageCount;
    bool depthTexture = g_state.depthTextureOp != GX_ZT_DISABLE;
    for (int i = 0; i < g_state.stageCount; i++) CaptureStage(out, i, depthTexture && i == g_state.stageCount - 1);
    out->depthTexture = depthTexture && out->combiner.stages[g_state.stageCount - 1].textured;
    // Rounds up to a multiple of kValuesTogether, which must be a power of two for the mask to
    // work; with 4, six values would become eight.
    out->layout.values = (out->layout.values + kValuesTogether - 1) & -kValuesTogether;
    out->frequent = FindFrequent(out->combiner);
    for (int i = 0; i < GX_TEVREG_COUNT; i++) out->registers[i] = Pack(g_state.registers[i]);
    CaptureFog(out);
    CaptureBlend(out);
    out->alphaTest = g_state.alphaTest;
    CaptureDepthTest(out);
    out->writeMask = g_state.WriteMask();
    out->bounds = Bounds();
    out->pointSize = g_state.pointSize;
}

}  // namespace gx
