/*
 * Draws through the GX calls and checks the pixels that arrive in gx::g_buffer. Renderer sets up a
 * corner of 64 x 64 pixels; a test then sets state, calls Draw or DrawSquare and reads back with
 * ColorAt or Middle. Workers may still be drawing when a call returns, so the buffer is touched
 * after GXDrawDone, which ColorAt and Fill call themselves. The last test draws one random scene
 * with every painter and demands equal bits.
 */
#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <random>
#include <vector>

#include "console/gx.h"
#include "gx/frequent.h"
#include "gx/paint.h"
#include "gx/texels.h"
#include "gx/workers.h"

// Lets a failed comparison show both colours.
static bool operator==(GXColor a, GXColor b) { return !std::memcmp(&a, &b, sizeof a); }
// The plus signs turn the bytes into numbers, which would otherwise print as characters. Both
// operators stand outside of the unnamed namespace since gtest finds them through the namespace of
// GXColor, the global one.
static std::ostream& operator<<(std::ostream& out, GXColor c) {
    return out << '(' << +c.r << ", " << +c.g << ", " << +c.b << ", " << +c.a << ')';
}

namespace {

constexpr int kSize = 64;
constexpr GXColor kWhite = {255, 255, 255, 255}, kClear = {0, 0, 0, 0};

struct Vertex {
    float x, y, depth = 0;
    GXColor color = kWhite;
    float s = 0, t = 0;
};

// Sends position, colour and texture coordinate of each vertex in the fixed order in which GX
// expects them. The count has 16 bits, so 65535 vertices are the limit. Incomplete and empty lists
// are passed on as they are, which SurvivesBrokenInput uses.
void Draw(GXPrimitive primitive, const std::vector<Vertex>& vertices) {
    GXClearVtxDesc();
    for (GXAttr attribute : {GX_VA_POS, GX_VA_CLR0, GX_VA_TEX0}) GXSetVtxDesc(attribute, GX_DIRECT);
    GXBegin(primitive, GX_VTXFMT0, uint16_t(vertices.size()));
    for (const Vertex& v : vertices) {
        GXPosition3f32(v.x, v.y, v.depth);
        GXColor4u8(v.color.r, v.color.g, v.color.b, v.color.a);
        GXTexCoord2f32(v.s, v.t);
    }
    GXEnd();
}

void DrawSquare(GXColor color, float depth = 0.5f) {
    Draw(GX_QUADS, {{0, 0, depth, color, 0, 0},
                    {kSize, 0, depth, color, 1, 0},
                    {kSize, kSize, depth, color, 1, 1},
                    {0, kSize, depth, color, 0, 1}});
}

// Waits for the draws under way, then copies the pixel's four bytes, which lie in memory as r, g,
// b, a.
GXColor ColorAt(int x, int y) {
    GXDrawDone();
    GXColor color;
    std::memcpy(&color.r, &gx::g_buffer.color[y][x], sizeof color);
    return color;
}
GXColor Middle() { return ColorAt(kSize / 2, kSize / 2); }

// Writes past GX straight into the buffer, so earlier draws have to be finished or they would land
// on top. Takes depth as the stored integer, not as the 0 to 1 of a vertex.
void Fill(GXColor color, uint32_t depth) {
    GXDrawDone();
    uint32_t pixel;
    std::memcpy(&pixel, &color, sizeof pixel);
    for (int y = 0; y < kSize; y++) {
        std::fill_n(gx::g_buffer.color[y], kSize, pixel);
        std::fill_n(gx::g_buffer.depth[y], kSize, depth);
    }
}

// The inputs are a, b, c and d of the combiner: it mixes from a to b by c and adds d. With the
// first three at zero, d passes unchanged. Operation, bias and scale keep what was set before.
void SetStage(int stage, std::array<_GXTevColorArg, 4> color, std::array<_GXTevAlphaArg, 4> alpha) {
    GXSetTevColorIn(stage, color[0], color[1], color[2], color[3]);
    GXSetTevAlphaIn(stage, alpha[0], alpha[1], alpha[2], alpha[3]);
}

// Coordinates are pixels and depths from 0 to 1. Colours pass as they are.
class Renderer : public testing::Test {
  protected:
    Renderer() {
        GXInit(nullptr, 0);
        // Maps x from 0..64 to -1..1 and y to 1..-1, so that y grows downwards. Depth d becomes d
        // - 1, as the clip space of GX runs from -1 at the near plane to 0 at the far one; the
        // viewport turns it back into d.
        const float pixels[4][4] = {
            {2.0f / kSize, 0, 0, -1}, {0, -2.0f / kSize, 0, 1}, {0, 0, 1, -1}, {0, 0, 0, 1}};
        GXSetProjection(pixels, GX_ORTHOGRAPHIC);
        GXSetViewport(0, 0, kSize, kSize, 0, 1);
        GXSetScissor(0, 0, kSize, kSize);
        GXSetCullMode(GX_CULL_NONE);
        GXSetZCompLoc(false);
        // The buffer is global and still holds the picture of the test before.
        Fill(kClear, gx::kFarDepth);
    }

    // An RGBA8 texture, bound with clamping and without filter.
    void Bind(int width, int height, std::function<GXColor(int x, int y)> texel) {
        // RGBA8 is stored in tiles of 4 x 4 texels and 64 bytes, so both sides round up to whole
        // tiles: a texture of 1 x 1 takes 64 bytes.
        m_texels.assign((width + 3) / 4 * ((height + 3) / 4) * 64, 0);
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                // The first 32 bytes of a tile hold alpha and red in pairs, the next 32 green and
                // blue. In a texture 8 wide, texel (5, 2) lies in tile 1 at place 9: alpha at 64 +
                // 18 = 82, red at 83, green at 114, blue at 115.
                uint8_t* at = &m_texels[(y / 4 * ((width + 3) / 4) + x / 4) * 64 + (y % 4 * 4 + x % 4) * 2];
                GXColor color = texel(x, y);
                at[0] = color.a, at[1] = color.r, at[32] = color.g, at[33] = color.b;
            }
        GXInitTexObj(&m_texture, m_texels.data(), uint16_t(width), uint16_t(height), GX_TF_RGBA8, GX_CLAMP,
                     GX_CLAMP, false);
        GXInitTexObjLOD(&m_texture, GX_NEAR, GX_NEAR, 0, 0, 0, false, false, GX_ANISO_1);
        // On a second call m_texels may have the same address with other texels, so what was
        // decoded from it before must be dropped.
        GXInvalidateTexAll();
        GXLoadTexObj(&m_texture, GX_TEXMAP0);
        GXSetTevOrder(0, GX_TEXCOORD0, GX_TEXMAP0, GX_COLOR0A0);
        // The texture comes out unchanged. A test that wants other inputs has to call SetStage
        // after Bind.
        SetStage(0, {GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC},
                 {GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_TEXA});
    }

    std::vector<uint8_t> m_texels;
    GXTexObj m_texture;
};

TEST_F(Renderer, CombinerFormula) {
    auto grey = [](uint8_t value) { return GXColor{value, value, value, value}; };
    // c = 255 takes b in full: 210 + 5 = 215. Scaling comes before fractions are cut, so about
    // half of 201, doubled, is 201 and not 200. Clamping comes last: (255 + 101) / 2 = 178, and
    // (100 - 128) * 2 gives 0. In the R8 rows red alone decides for all four components whether c
    // is added to d; the A8 rows compare each component with its counterpart.
    const struct {
        GXTevOp op;
        GXTevBias bias;
        GXTevScale scale;
        GXColor a, b, c, d, result;
    } cases[] = {
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, grey(10), grey(210), grey(0), grey(5), grey(15)},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, grey(10), grey(210), grey(255), grey(5), grey(215)},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, grey(10), grey(210), grey(128), grey(5), grey(115)},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, grey(0), {201, 77, 1, 255}, grey(128), grey(0), {201, 77, 1, 255}},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, grey(0), grey(200), grey(255), grey(0), grey(255)},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_4, grey(0), grey(20), grey(255), grey(10), grey(120)},
        {GX_TEV_ADD, GX_TB_ZERO, GX_CS_DIVIDE_2, grey(0), grey(255), grey(255), grey(101), grey(178)},
        {GX_TEV_ADD, GX_TB_ADDHALF, GX_CS_SCALE_1, grey(0), grey(0), grey(0), grey(10), grey(138)},
        {GX_TEV_ADD,
         GX_TB_SUBHALF,
         GX_CS_SCALE_2,
         grey(0),
         grey(0),
         grey(0),
         {100, 138, 200, 255},
         {0, 20, 144, 254}},
        {GX_TEV_SUB, GX_TB_ZERO, GX_CS_SCALE_1, grey(0), grey(60), grey(255), {200, 50, 60, 61}, {140, 0, 0, 1}},
        {GX_TEV_COMP_R8_GT,
         GX_TB_ZERO,
         GX_CS_SCALE_1,
         {9, 0, 0, 0},
         {8, 9, 9, 9},
         {1, 2, 3, 4},
         grey(5),
         {6, 7, 8, 9}},
        {GX_TEV_COMP_R8_GT, GX_TB_ZERO, GX_CS_SCALE_1, {8, 9, 9, 9}, {8, 0, 0, 0}, {1, 2, 3, 4}, grey(5), grey(5)},
        {GX_TEV_COMP_R8_EQ,
         GX_TB_ZERO,
         GX_CS_SCALE_1,
         {8, 9, 9, 9},
         {8, 0, 0, 0},
         {1, 2, 3, 4},
         grey(5),
         {6, 7, 8, 9}},
        {GX_TEV_COMP_A8_GT,
         GX_TB_ZERO,
         GX_CS_SCALE_1,
         {9, 8, 7, 255},
         grey(8),
         grey(250),
         grey(10),
         {255, 10, 10, 255}},
        {GX_TEV_COMP_A8_EQ,
         GX_TB_ZERO,
         GX_CS_SCALE_1,
         {9, 8, 7, 0},
         {8, 8, 8, 0},
         grey(250),
         grey(2),
         {2, 252, 2, 252}},
    };
    SetStage(0, {GX_CC_C0, GX_CC_C1, GX_CC_C2, GX_CC_CPREV}, {GX_CA_A0, GX_CA_A1, GX_CA_A2, GX_CA_APREV});
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        GXSetTevColorOp(0, each.op, each.bias, each.scale, GX_TEVPREV);
        GXSetTevAlphaOp(0, each.op, each.bias, each.scale, GX_TEVPREV);
        GXSetTevColor(GX_TEVREG0, each.a);
        GXSetTevColor(GX_TEVREG1, each.b);
        GXSetTevColor(GX_TEVREG2, each.c);
        GXSetTevColor(GX_TEVPREV, each.d);
        DrawSquare(kWhite);
        EXPECT_EQ(Middle(), each.result);
    }
}

// Stage 0 adds the texture's alpha 40 to its colour: 50, 60, 70, with the vertex alpha 90. Stage 1
// puts 1, 2, 3 into register 0 and a full alpha into register 1; the missing texture and vertex
// colour must count as 0. Stage 2 adds register 0, giving 51, 62, 73, and takes 90/255 of the full
// alpha.
TEST_F(Renderer, StagesReadWhatTheyName) {
    Bind(1, 1, [](int, int) { return GXColor{10, 20, 30, 40}; });
    GXSetNumTevStages(3);
    GXSetTevKColor(GX_KCOLOR1, {1, 2, 3, 4});
    GXSetTevKColorSel(1, GX_TEV_KCSEL_K1);
    GXSetTevKAlphaSel(1, GX_TEV_KASEL_1);
    // Texture, texture alpha and vertex colour; then a constant and a texture that isn't there; then all together.
    SetStage(0, {GX_CC_TEXA, GX_CC_ZERO, GX_CC_ZERO, GX_CC_TEXC}, {GX_CA_ZERO, GX_CA_ZERO, GX_CA_ZERO, GX_CA_RASA});
    GXSetTevOrder(1, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, GX_COLOR_NULL);
    SetStage(1, {GX_CC_TEXC, GX_CC_ZERO, GX_CC_ZERO, GX_CC_KONST},
             {GX_CA_RASA, GX_CA_ZERO, GX_CA_ZERO, GX_CA_KONST});
    GXSetTevColorOp(1, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVREG0);
    GXSetTevAlphaOp(1, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_1, GX_TEVREG1);
    SetStage(2, {GX_CC_C0, GX_CC_ZERO, GX_CC_ZERO, GX_CC_CPREV}, {GX_CA_ZERO, GX_CA_A1, GX_CA_APREV, GX_CA_ZERO});
    DrawSquare({0, 0, 0, 90});
    EXPECT_EQ(Middle(), (GXColor{51, 62, 73, 90}));
}

TEST_F(Renderer, DepthAndAlphaTests) {
    // The integer division drops a fraction, while depth 0.5 is rounded up when stored; hence half
    // + 1 is the depth that counts as the same.
    const uint32_t half = gx::kFarDepth / 2;
    const struct {
        GXCompare function;
        bool nearer, same, farther;
    } cases[] = {{GX_NEVER, false, false, false}, {GX_LESS, true, false, false},    {GX_EQUAL, false, true, false},
                 {GX_LEQUAL, true, true, false},  {GX_GREATER, false, false, true}, {GX_NEQUAL, true, false, true},
                 {GX_GEQUAL, false, true, true},  {GX_ALWAYS, true, true, true}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.function);
        for (auto [depth, passes] : {std::pair{0.25f, each.nearer}, {0.5f, each.same}, {0.75f, each.farther}}) {
            Fill(kClear, half + 1);
            GXSetZMode(true, each.function, true);
            DrawSquare(kWhite, depth);
            EXPECT_EQ(Middle(), passes ? kWhite : kClear) << depth;
            // Depth is written just when the test passes. For 0.5 the new value equals the old
            // one, so no change can be seen.
            EXPECT_EQ(gx::g_buffer.depth[9][9] != half + 1, passes && depth != 0.5f) << depth;
        }
        // Depth passes and isn't written from here on, which leaves the decision to the alpha
        // test. The same table serves: 99, 100 and 101 are less than, equal to and greater than
        // the reference 100.
        GXSetZMode(true, GX_ALWAYS, false);
        for (auto [alpha, passes] : {std::pair{99, each.nearer}, {100, each.same}, {101, each.farther}}) {
            GXColor color = {1, 1, 1, uint8_t(alpha)};
            Fill(kClear, 0);
            GXSetAlphaCompare(each.function, 100, GX_AOP_AND, GX_ALWAYS, 0);
            DrawSquare(color);
            EXPECT_EQ(Middle(), passes ? color : kClear) << alpha;
        }
        GXSetAlphaCompare(GX_ALWAYS, 0, GX_AOP_AND, GX_ALWAYS, 0);
    }

    // What the alpha test takes away leaves no depth, unless depth comes first.
    for (bool first : {false, true}) {
        Fill(kClear, half);
        GXSetZMode(true, GX_LEQUAL, true);
        GXSetZCompLoc(first);
        // Alpha 8 fails both comparisons; alpha 9 passes by the second, as OR needs one. In the
        // round with depth first, the dropped pixel has already stored 0, and the next draw at
        // depth 0 still passes GX_LEQUAL.
        GXSetAlphaCompare(GX_EQUAL, 7, GX_AOP_OR, GX_EQUAL, 9);
        DrawSquare({1, 1, 1, 8}, 0);
        EXPECT_EQ(Middle(), kClear);
        EXPECT_EQ(gx::g_buffer.depth[9][9], first ? 0 : half);
        DrawSquare({1, 1, 1, 9}, 0);
        EXPECT_EQ(Middle(), (GXColor{1, 1, 1, 9}));
    }
}

TEST_F(Renderer, BlendingAndWriteMasks) {
    const GXColor source = {200, 100, 0, 64}, below = {40, 80, 120, 192};
    // With GX_BL_SRCALPHA and its inverse, red is 200 * 64/255 + 40 * 191/255, about 80.
    // GX_BM_NONE ignores its factors, or ZERO and ZERO would give black. So does GX_BM_SUBTRACT,
    // which takes the source from what is there: 40 - 200 gives 0 and alpha 192 - 64 gives 128.
    const struct {
        GXBlendMode mode;
        GXBlendFactor source, destination;
        GXColor result;
    } cases[] = {
        {GX_BM_NONE, GX_BL_ZERO, GX_BL_ZERO, source},
        {GX_BM_BLEND, GX_BL_ONE, GX_BL_ONE, {240, 180, 120, 255}},
        {GX_BM_BLEND, GX_BL_SRCALPHA, GX_BL_INVSRCALPHA, {80, 85, 90, 160}},
        {GX_BM_BLEND, GX_BL_SRCALPHA, GX_BL_ONE, {90, 105, 120, 208}},
        {GX_BM_BLEND, GX_BL_DSTALPHA, GX_BL_INVDSTALPHA, {161, 95, 30, 96}},
        {GX_BM_BLEND, GX_BL_DSTALPHA, GX_BL_ONE, {191, 155, 120, 240}},
        {GX_BM_BLEND, GX_BL_DSTCLR, GX_BL_ZERO, {31, 31, 0, 48}},
        {GX_BM_BLEND, GX_BL_DSTCLR, GX_BL_SRCCLR, {63, 63, 0, 97}},
        {GX_BM_BLEND, GX_BL_INVDSTCLR, GX_BL_INVSRCCLR, {177, 117, 120, 160}},
        {GX_BM_SUBTRACT, GX_BL_SRCALPHA, GX_BL_ONE, {0, 0, 120, 128}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        Fill(below, gx::kFarDepth);
        GXSetBlendMode(each.mode, each.source, each.destination, GX_LO_NOOP);
        DrawSquare(source);
        GXColor result = Middle();
        for (auto component : {&GXColor::r, &GXColor::g, &GXColor::b, &GXColor::a})
            EXPECT_NEAR(result.*component, each.result.*component, 1) << result;
    }

    GXSetBlendMode(GX_BM_NONE, GX_BL_ONE, GX_BL_ZERO, GX_LO_NOOP);
    for (auto [color, alpha] : {std::pair{true, false}, {false, true}, {false, false}}) {
        Fill(below, gx::kFarDepth);
        GXSetColorUpdate(color);
        GXSetAlphaUpdate(alpha);
        DrawSquare(source);
        GXColor from = color ? source : below;
        EXPECT_EQ(Middle(), (GXColor{from.r, from.g, from.b, alpha ? source.a : below.a}));
    }
}

// Whatever the triangles, neighbours share no pixel and leave none out.
TEST_F(Renderer, TrianglesMeetWithoutGapOrOverlap) {
    std::mt19937 random(1);
    // Small enough that no triangle of the 8-pixel cells can turn over: a side keeps at least 4.2
    // pixels along the grid and strays at most 3.8 across it.
    std::uniform_real_distribution<float> shift(-1.9f, 1.9f);
    constexpr int kCells = 8, kCell = kSize / kCells;
    Vertex grid[kCells + 1][kCells + 1];
    for (int y = 0; y <= kCells; y++)
        for (int x = 0; x <= kCells; x++) {
            // Corners on the border stay in place, so that the mesh fills the area exactly.
            bool inner = x > 0 && x < kCells && y > 0 && y < kCells;
            grid[y][x] = {float(x * kCell) + (inner ? shift(random) : 0),
                          float(y * kCell) + (inner ? shift(random) : 0)};
            grid[y][x].color = {1, 1, 1, 1};
        }
    std::vector<Vertex> triangles;
    for (int y = 0; y < kCells; y++)
        for (int x = 0; x < kCells; x++)
            for (auto [dx, dy] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}, {0, 1}, {1, 0}})
                triangles.push_back(grid[y + dy][x + dx]);
    // Colours add up, so a pixel drawn twice would hold 2 and one left out 0.
    GXSetBlendMode(GX_BM_BLEND, GX_BL_ONE, GX_BL_ONE, GX_LO_NOOP);
    Draw(GX_TRIANGLES, triangles);
    for (int y = 0; y < kSize; y++)
        for (int x = 0; x < kSize; x++) ASSERT_EQ(ColorAt(x, y), (GXColor{1, 1, 1, 1})) << x << ", " << y;
}

TEST_F(Renderer, PrimitivesCoverTheirPixels) {
    // Counts the pixels that aren't 0, which works because the vertices are white and the ground
    // is kClear, then clears the area for the next draw.
    auto drawn = [&] {
        GXDrawDone();
        int count = 0;
        for (int y = 0; y < kSize; y++)
            count += int(kSize - std::count(gx::g_buffer.color[y], gx::g_buffer.color[y] + kSize, 0u));
        Fill(kClear, gx::kFarDepth);
        return count;
    };
    const std::vector<Vertex> square = {{8, 8}, {16, 8}, {16, 16}, {8, 16}},
                              strip = {{8, 8}, {16, 8}, {8, 16}, {16, 16}};
    std::vector<Vertex> longStrip;  // several threads share it
    // 4001 corners alternate between the lower and the upper edge while x goes from 8 to 8 + 2000
    // / 250 = 16, so each triangle is far thinner than a pixel, yet together they fill the square.
    for (int i = 0; i <= 4000; i++) longStrip.push_back({8 + float(i / 2) / 250, i % 2 ? 8.f : 16.f});
    // The point at x = 70 lies outside of the area. Lines include both ends: 8.5 to 15.5 is 8
    // pixels, 4.5 to 20.5 is 17, and the line strip counts its shared corner once, 8 + 8 - 1.
    // Culling removes the quad sent counter-clockwise and leaves points and lines alone.
    const struct {
        GXPrimitive primitive;
        std::vector<Vertex> vertices;
        int pixels, clockwise;
    } cases[] = {
        {GX_POINTS, {{8.2f, 8.2f}, {9.5f, 8.5f}, {70, 8}}, 2, 2},
        {GX_LINES, {{8.5f, 8.5f}, {15.5f, 10.5f}, {3.5f, 20.5f}, {3.5f, 4.5f}}, 8 + 17, 8 + 17},
        {GX_LINESTRIP, {{8.5f, 8.5f}, {15.5f, 8.5f}, {15.5f, 15.5f}}, 15, 15},
        {GX_TRIANGLES, {square[0], square[1], square[2], square[0], square[2], square[3]}, 64, 64},
        {GX_TRIANGLESTRIP, strip, 64, 64},
        {GX_TRIANGLESTRIP, longStrip, 64, 64},
        {GX_TRIANGLEFAN, square, 64, 64},
        {GX_QUADS, square, 64, 64},
        {GX_QUADS, {square[3], square[2], square[1], square[0]}, 64, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        GXSetCullMode(GX_CULL_NONE);
        Draw(each.primitive, each.vertices);
        EXPECT_EQ(drawn(), each.pixels);
        GXSetCullMode(GX_CULL_BACK);
        Draw(each.primitive, each.vertices);
        EXPECT_EQ(drawn(), each.clockwise);
    }
}

// A floor that runs on behind the viewer: each pixel shows the texel that its own ray meets.
TEST_F(Renderer, ClippingKeepsPerspective) {
    constexpr float kNear = 1, kFar = 100, kEye = 2;
    const float projection[4][4] = {
        {1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -kNear / (kFar - kNear), -kFar * kNear / (kFar - kNear)}, {0, 0, -1, 0}};
    GXSetProjection(projection, GX_PERSPECTIVE);
    Bind(256, 256, [](int x, int y) { return GXColor{uint8_t(x), uint8_t(y), 0, 255}; });
    constexpr float kEdge = 50;
    // Two corners lie 50 behind the viewer, where w is negative. The floor has to be cut at the
    // near plane before the division by w, or they would turn up on the wrong side of the picture.
    Draw(GX_QUADS, {{-kEdge, -kEye, kEdge, kWhite, 0, 0},
                    {kEdge, -kEye, kEdge, kWhite, 1, 0},
                    {kEdge, -kEye, -kEdge, kWhite, 1, 1},
                    {-kEdge, -kEye, -kEdge, kWhite, 0, 1}});
    for (int y = 0; y < kSize; y++) {
        // The ray through the centre of a row falls by down for each unit ahead and meets the
        // floor at kEye / down. Row 33 gives 1.5 / 32, a distance of 42.7; row 32 gives 128,
        // beyond the edge, so it and the rows above stay clear.
        float down = (float(y) + 0.5f) / (kSize / 2) - 1, distance = kEye / down;
        for (int x = 0; x < kSize; x++) {
            GXColor color = ColorAt(x, y);
            if (down < 0 || distance > kEdge) {
                ASSERT_EQ(color, kClear) << x << ", " << y;
                continue;
            }
            float right = ((float(x) + 0.5f) / (kSize / 2) - 1) * distance;
            if (std::abs(right) > kEdge) continue;
            ASSERT_NEAR(color.r, (right + kEdge) / (2 * kEdge) * 256 - 0.5f, 0.6) << x << ", " << y;
            ASSERT_NEAR(color.g, (distance + kEdge) / (2 * kEdge) * 256 - 0.5f, 0.6) << x << ", " << y;
            float depth = kFar / (kFar - kNear) * (1 - kNear / distance);
            ASSERT_NEAR(float(gx::g_buffer.depth[y][x]) / gx::kFarDepth, depth, 5e-5f) << x << ", " << y;
        }
    }
}

TEST_F(Renderer, FogFollowsTheDistance) {
    constexpr float kNear = 1, kFar = 100;
    // Fog starts at 10 and is full at 30: at 20 half of its red 200 shows, at 25 three quarters.
    // Its green is 0, so the square's 100 falls by half of the red gained.
    GXSetFog(GX_FOG_PERSP_LIN, 10, 30, kNear, kFar, {200, 0, 0, 0});
    for (auto [distance, red] : {std::pair{5.0f, 0}, {10.0f, 0}, {20.0f, 100}, {25.0f, 150}, {90.0f, 200}}) {
        Fill(kClear, gx::kFarDepth);
        // The projection is flat here, so the depth is worked out as a perspective one would give
        // it; the fog turns it back into a distance.
        DrawSquare({0, 100, 0, 255}, kFar / (kFar - kNear) * (1 - kNear / distance));
        EXPECT_NEAR(Middle().r, red, 1) << distance;
        EXPECT_NEAR(Middle().g, 100 - red / 2, 1) << distance;
        EXPECT_EQ(Middle().a, 255);
    }
}

// The normal needn't have length 1: LightsShineOnVertices passes one of length 5. Green is about
// half and alpha 77, to show what the material does.
void DrawNormal(float x, float y, float z) {
    GXClearVtxDesc();
    GXSetVtxDesc(GX_VA_POS, GX_DIRECT);
    GXSetVtxDesc(GX_VA_NRM, GX_DIRECT);
    GXSetVtxDesc(GX_VA_CLR0, GX_DIRECT);
    GXBegin(GX_POINTS, GX_VTXFMT0, 1);
    GXPosition3f32(kSize / 2, kSize / 2, 0);
    GXNormal3f32(x, y, z);
    GXColor4u8(255, 128, 255, 77);
    GXEnd();
}

TEST_F(Renderer, LightsShineOnVertices) {
    const float at[3] = {kSize / 2, kSize / 2, 0};
    // The first three factors form a polynomial of the cosine to the cone's axis, the last three
    // one of the distance, which divides. So {-1, 2, 0} gives 2 * 0.8 - 1 = 0.6 off the axis, 120
    // of 200, and a 1 in the last place gives 1 / (2 * 2), or 50. At 45 degrees 0.71 * 200 = 141
    // remain; from behind, GX_DF_SIGN makes that negative where GX_DF_CLAMP gives 0.
    const struct {
        GXDiffuseFn diffuse;
        GXAttnFn attenuation;
        float towards[3], direction[3];  // of the light, from the vertex and of its cone
        float factors[6];
        int light;  // on a component of 200
    } cases[] = {
        {GX_DF_NONE, GX_AF_NONE, {0, 0, -1}, {}, {1, 0, 0, 1, 0, 0}, 200},
        {GX_DF_CLAMP, GX_AF_NONE, {0, 0, 9}, {}, {1, 0, 0, 1, 0, 0}, 200},
        {GX_DF_CLAMP, GX_AF_NONE, {3, 0, 3}, {}, {1, 0, 0, 1, 0, 0}, 141},
        {GX_DF_CLAMP, GX_AF_NONE, {0, 0, -1}, {}, {1, 0, 0, 1, 0, 0}, 0},
        {GX_DF_SIGN, GX_AF_NONE, {3, 0, -3}, {}, {1, 0, 0, 1, 0, 0}, -141},
        {GX_DF_CLAMP, GX_AF_SPOT, {0, 0, 2}, {}, {1, 0, 0, 0, 0, 1}, 50},            // fades with the distance
        {GX_DF_CLAMP, GX_AF_SPOT, {0, 0, 2}, {0, 0, -1}, {-1, 2, 0, 1, 0, 0}, 200},  // in the middle of its cone
        {GX_DF_CLAMP, GX_AF_SPOT, {0, 0, 2}, {0.6f, 0, -0.8f}, {-1, 2, 0, 1, 0, 0}, 120},  // off its axis
        {GX_DF_CLAMP, GX_AF_SPOT, {0, 0, 2}, {0, 0, 1}, {0, 1, 0, 1, 0, 0}, 0},            // turned away
    };
    // Blue is full, so light from the front changes nothing there, but negative light shows: 255 -
    // 141 = 114. In red the same light ends at 0.
    GXSetChanAmbColor(GX_COLOR0A0, {20, 20, 255, 0});
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        GXLightObj light;
        GXInitLightColor(&light, {200, 200, 200, 200});
        GXInitLightPos(&light, at[0] + each.towards[0], at[1] + each.towards[1], at[2] + each.towards[2]);
        GXInitLightDir(&light, each.direction[0], each.direction[1], each.direction[2]);
        const float* f = each.factors;
        GXInitLightAttn(&light, f[0], f[1], f[2], f[3], f[4], f[5]);
        GXLoadLightObjImm(&light, GX_LIGHT3);
        GXSetChanCtrl(GX_COLOR0A0, true, GX_SRC_REG, GX_SRC_VTX, GX_LIGHT3, each.diffuse, each.attenuation);
        // Has to follow the call above, which sets alpha along with colour. Without light, the
        // vertex's 77 passes.
        GXSetChanCtrl(GX_ALPHA0, false, GX_SRC_REG, GX_SRC_VTX, 0, GX_DF_NONE, GX_AF_NONE);
        DrawNormal(0, 0, 5);
        int sum = std::clamp(each.light + 20, 0, 255);
        GXColor color = Middle();
        EXPECT_NEAR(color.r, sum, 1);
        EXPECT_NEAR(color.g, sum * 128 / 255, 1);  // the vertex colour is the material
        EXPECT_EQ(color.b, std::clamp(each.light + 255, 0, 255));
        EXPECT_EQ(color.a, 77);
    }

    // A mirror's light: full where the normal lies between the ways to light and viewer.
    GXLightObj light;
    GXInitLightColor(&light, {200, 200, 200, 200});
    // The light travels towards -x, so it is seen in direction (1, 0, 0), with the viewer at (0,
    // 0, 1). For the cosine c between the normal and the middle of both, the factors give c * c /
    // (0.5 + 0.5 * c * c): 1 for the normal (1, 0, 1), and 0.5 / 0.75 for (1, 0, 0), which is 133
    // of 200.
    GXInitSpecularDir(&light, -1, 0, 0);
    GXInitLightAttn(&light, 0, 0, 1, 0.5f, 0, 0.5f);
    GXLoadLightObjImm(&light, GX_LIGHT0);
    GXSetChanAmbColor(GX_COLOR0A0, kClear);
    GXSetChanMatColor(GX_COLOR0A0, kWhite);
    GXSetChanCtrl(GX_COLOR0A0, true, GX_SRC_REG, GX_SRC_REG, GX_LIGHT0, GX_DF_NONE, GX_AF_SPEC);
    DrawNormal(1, 0, 1);
    EXPECT_NEAR(Middle().r, 200, 1);
    DrawNormal(1, 0, 0);
    EXPECT_NEAR(Middle().r, 133, 1);
    DrawNormal(-1, 0, 1);
    EXPECT_EQ(Middle().r, 0);
}

// The texture tells where it was read: column in red, row in green.
TEST_F(Renderer, TextureCoordinateGeneration) {
    Bind(64, 64, [](int x, int y) { return GXColor{uint8_t(x), uint8_t(y), 0, 255}; });
    const float scale = 1.0f / 64;
    const float move[3][4] = {{1, 0, 0, 5 * scale}, {0, 1, 0, 6 * scale}, {0, 0, 1, 0}};
    const float project[3][4] = {{scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 0, 2}};  // divides by 2
    const float sphere[3][4] = {{0.5f, 0, 0, 0.5f}, {0, -0.5f, 0, 0.5f}, {0, 0, 0, 1}};
    // move shifts column 10 to 15 and row 20 to 26. With project, 32.5 / 64 divided by 2 lands in
    // texel 16; GX_TG_MTX2x4 leaves the third row out and stays in 32. The normal of length 5
    // becomes 0.6, 0.6, which sphere takes to 0.8 and 0.2, texels 51 and 12. GX_TG_SRTG reads red
    // and green: 255 is clamped to 63, 128 falls in 32.
    const struct {
        const float (*matrix)[4];
        GXTexGenType type;
        GXTexGenSrc source;
        bool normalise;
        const float (*post)[4];
        int column, row;
    } cases[] = {
        {nullptr, GX_TG_MTX2x4, GX_TG_TEX0, false, nullptr, 10, 20},
        {move, GX_TG_MTX3x4, GX_TG_TEX0, false, nullptr, 15, 26},
        {project, GX_TG_MTX3x4, GX_TG_POS, false, nullptr, 16, 16},
        {project, GX_TG_MTX2x4, GX_TG_POS, false, nullptr, 32, 32},
        {nullptr, GX_TG_MTX3x4, GX_TG_NRM, true, sphere, 51, 12},
        {nullptr, GX_TG_SRTG, GX_TG_COLOR0, false, nullptr, 63, 32},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        if (each.matrix) GXLoadTexMtxImm(each.matrix, GX_TEXMTX1, GX_MTX3x4);
        if (each.post) GXLoadTexMtxImm(each.post, GX_PTTEXMTX1, GX_MTX3x4);
        GXSetTexCoordGen2(GX_TEXCOORD0, each.type, each.source, each.matrix ? GX_TEXMTX1 : GX_IDENTITY,
                          each.normalise, each.post ? GX_PTTEXMTX1 : GX_PTIDENTITY);
        GXClearVtxDesc();
        for (GXAttr attribute : {GX_VA_POS, GX_VA_NRM, GX_VA_CLR0, GX_VA_TEX0}) GXSetVtxDesc(attribute, GX_DIRECT);
        GXBegin(GX_POINTS, GX_VTXFMT0, 1);
        GXPosition3f32(kSize / 2 + 0.5f, kSize / 2 + 0.5f, 0);
        GXNormal3f32(3, 3, 2.6458f);
        GXColor4u8(255, 128, 0, 0);
        GXTexCoord2f32(10.5f * scale, 20.5f * scale);
        GXEnd();
        EXPECT_EQ(Middle(), (GXColor{uint8_t(each.column), uint8_t(each.row), 0, 255}));
    }
}

TEST_F(Renderer, TextureFiltersAndWraps) {
    Bind(4, 4, [](int x, int y) { return GXColor{uint8_t(x * 60), uint8_t(y * 60), 0, 255}; });
    // Texel n has its centre at n + 0.5, so GX_LINEAR at 2.25 takes a quarter of column 1 and
    // three quarters of column 2: 15 + 90 = 105. At 4 with GX_REPEAT the last and the first column
    // meet, (180 + 0) / 2 = 90.
    const struct {
        GXTexWrapMode wrap;
        GXTexFilter filter;
        float s;  // in texels
        int red;
    } cases[] = {{GX_CLAMP, GX_NEAR, 1.99f, 60},    {GX_CLAMP, GX_NEAR, 7, 180},
                 {GX_CLAMP, GX_NEAR, -7, 0},        {GX_REPEAT, GX_NEAR, 5.5f, 60},
                 {GX_REPEAT, GX_NEAR, -1.5f, 120},  {GX_CLAMP, GX_LINEAR, 2.5f, 120},
                 {GX_CLAMP, GX_LINEAR, 2.25f, 105}, {GX_CLAMP, GX_LINEAR, 3.9f, 180},
                 {GX_REPEAT, GX_LINEAR, 4, 90},     {GX_REPEAT, GX_LINEAR, 0.25f, 45}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        m_texture.wrapS = each.wrap;
        GXInitTexObjLOD(&m_texture, each.filter, each.filter, 0, 0, 0, false, false, GX_ANISO_1);
        GXLoadTexObj(&m_texture, GX_TEXMAP0);
        Draw(GX_POINTS, {{9, 9, 0, kWhite, each.s / 4, 0.375f}});
        EXPECT_NEAR(ColorAt(9, 9).r, each.red, 1);
        EXPECT_EQ(ColorAt(9, 9).g, 60);
    }
}

// Each level has its own shade.
TEST_F(Renderer, MipLevelsFollowTheSize) {
    constexpr int kTexels = 64;
    std::vector<uint8_t> texels;
    // The seven levels from 64 x 64 to 1 x 1 follow each other in memory. I4 packs two texels in a
    // byte, and level * 0x11 puts the level in both halves; read back, it is a grey of level * 17.
    for (int level = 0; level < 7; level++)
        texels.insert(texels.end(), gx::TexelBytes(GX_TF_I4, kTexels >> level, kTexels >> level),
                      uint8_t(level * 0x11));
    GXTexObj texture;
    GXInitTexObj(&texture, texels.data(), kTexels, kTexels, GX_TF_I4, GX_REPEAT, GX_REPEAT, true);
    Bind(1, 1, [](int, int) { return kWhite; });
    // The level is the binary logarithm of the texels per pixel plus the bias, kept between least
    // and most: 8 gives 3, or 2 when most is 2. GX_LIN_MIP_LIN mixes neighbours, hence 2.5.
    // GX_LINEAR stays at level 0.
    const struct {
        GXTexFilter filter;
        float texelsPerPixel, least, most, bias;
        float level;
    } cases[] = {{GX_LIN_MIP_NEAR, 0.25f, 0, 6, 0, 0},  {GX_LIN_MIP_NEAR, 1, 0, 6, 0, 0},
                 {GX_LIN_MIP_NEAR, 2, 0, 6, 0, 1},      {GX_LIN_MIP_NEAR, 8, 0, 6, 0, 3},
                 {GX_LIN_MIP_NEAR, 8, 0, 2, 0, 2},      {GX_LIN_MIP_NEAR, 1, 3, 6, 0, 3},
                 {GX_LIN_MIP_NEAR, 4, 0, 6, -1, 1},     {GX_LIN_MIP_LIN, 4, 0, 6, 0, 2},
                 {GX_LIN_MIP_LIN, 4, 0, 6, 0.5f, 2.5f}, {GX_LINEAR, 8, 0, 6, 0, 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        GXInitTexObjLOD(&texture, each.filter, GX_LINEAR, each.least, each.most, each.bias, false, false,
                        GX_ANISO_1);
        GXLoadTexObj(&texture, GX_TEXMAP0);
        float s = each.texelsPerPixel * kSize / kTexels;
        Draw(GX_TRIANGLESTRIP, {{0, 0, 0, kWhite, 0, 0},
                                {kSize, 0, 0, kWhite, s, 0},
                                {0, kSize, 0, kWhite, 0, s},
                                {kSize, kSize, 0, kWhite, s, s}});
        EXPECT_NEAR(Middle().r, each.level * 0x11, 1);
    }
}

// A draw keeps what it was given: the texels change right after it.
TEST_F(Renderer, DrawsAndCopiesKeepTheirOrder) {
    Bind(4, 4, [](int, int) { return GXColor{1, 2, 3, 4}; });
    std::vector<uint8_t> copy(kSize * kSize * 4), depths(kSize * kSize * 4);
    DrawSquare(kWhite, 0.25f);
    // Nothing waits here: the draw above may still be under way and must not depend on this memory
    // any more, or its picture would show 9.
    std::ranges::fill(m_texels, 9);
    GXInvalidateTexAll();
    GXSetTexCopySrc(0, 0, kSize, kSize);
    GXSetTexCopyDst(kSize, kSize, GX_TF_Z24X8);
    // Comes before the copy that clears, since it has to keep the depth 0.25 of the first draw for
    // the end of the test.
    GXCopyTex(depths.data(), false);
    GXSetTexCopyDst(kSize, kSize, GX_TF_RGBA8);
    GXSetCopyClear({7, 7, 7, 7}, 1234);
    GXSetAlphaUpdate(false);
    GXSetZMode(false, GX_NEVER, true);  // a clear compares nothing
    GXCopyTex(copy.data(), true);
    EXPECT_EQ(Middle(), (GXColor{7, 7, 7, 4})) << "cleared, but for its alpha";
    EXPECT_EQ(gx::g_buffer.depth[9][9], 1234u);
    GXSetAlphaUpdate(true);
    GXSetZMode(true, GX_LEQUAL, true);

    DrawSquare(kWhite);
    EXPECT_EQ(Middle(), (GXColor{7, 7, 7, 4})) << "behind the depth that the copy left";
    GXSetZMode(true, GX_ALWAYS, true);
    DrawSquare(kWhite);
    EXPECT_EQ(Middle(), (GXColor{9, 9, 9, 9}));
    GXTexObj copied;
    GXInitTexObj(&copied, copy.data(), kSize, kSize, GX_TF_RGBA8, GX_REPEAT, GX_REPEAT, false);
    GXLoadTexObj(&copied, GX_TEXMAP0);
    DrawSquare(kWhite);
    EXPECT_EQ(Middle(), (GXColor{1, 2, 3, 4}));

    GXTexObj depthTexture;
    GXInitTexObj(&depthTexture, depths.data(), kSize, kSize, GX_TF_Z24X8, GX_CLAMP, GX_CLAMP, false);
    GXLoadTexObj(&depthTexture, GX_TEXMAP0);
    // The square's own 0.75 gives way to the depth read from the texture, the copied 0.25. Stored,
    // that is kFarDepth / 4 rounded up, hence the + 1.
    GXSetZTexture(GX_ZT_REPLACE, GX_TF_Z24X8, 0);
    DrawSquare(kWhite, 0.75f);
    GXDrawDone();
    EXPECT_EQ(gx::g_buffer.depth[9][9], gx::kFarDepth / 4 + 1);
}

TEST_F(Renderer, VertexFormatsGiveTheSamePicture) {
    const float positions[] = {8, 8, 0, 40, 8, 0, 8, 40, 0};
    const GXColor colors[] = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}};
    // Colour and position lie side by side, so both arrays have the same stride. Positions have 4
    // fractional bits in GX_VTXFMT1: 128 / 16 = 8 and 640 / 16 = 40, the corners of positions.
    const struct {
        GXColor color;
        int16_t position[3];
    } mixed[] = {{colors[0], {128, 128, 0}}, {colors[1], {640, 128, 0}}, {colors[2], {128, 640, 0}}};
    const std::function<void()> senders[] = {
        [&] {
            for (int i = 0; i < 3; i++) {
                GXPosition3f32(positions[i * 3], positions[i * 3 + 1], 0);
                GXColor4u8(colors[i].r, colors[i].g, colors[i].b, colors[i].a);
            }
        },
        [&] {
            for (uint16_t i = 0; i < 3; i++) GXPosition1x16(i), GXColor1x8(uint8_t(i));
        },
        [&] {
            for (uint16_t i = 0; i < 3; i++) GXPosition1x8(uint8_t(i)), GXColor1x16(i);
        },
        [&] {
            for (int i = 0; i < 3; i++) {
                GXMatrixIndex1x8(uint8_t(i == 1 ? 6 : 27));  // the first of them moves by 8 pixels
                // The second corner is sent 8 pixels too far left and matrix 6 brings it back. The
                // others name 27, which has to leave them in place.
                GXPosition3f32(positions[i * 3] - (i == 1 ? 8 : 0), positions[i * 3 + 1], 0);
                GXColor4u8(colors[i].r, colors[i].g, colors[i].b, colors[i].a);
            }
        },
    };
    const GXAttrType types[][3] = {{GX_NONE, GX_DIRECT, GX_DIRECT},
                                   {GX_NONE, GX_INDEX16, GX_INDEX8},
                                   {GX_NONE, GX_INDEX8, GX_INDEX16},
                                   {GX_DIRECT, GX_DIRECT, GX_DIRECT}};
    const float move[3][4] = {{1, 0, 0, 8}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    GXLoadPosMtxImm(move, 6);
    GXSetVtxAttrFmt(GX_VTXFMT1, GX_VA_POS, GX_POS_XYZ, GX_S16, 4);
    std::vector<uint32_t> expected;
    for (size_t i = 0; i < std::size(senders); i++) {
        SCOPED_TRACE(i);
        bool packed = i == 2;
        GXSetArray(GX_VA_POS, packed ? static_cast<const void*>(mixed[0].position) : positions,
                   packed ? sizeof mixed[0] : 12);
        GXSetArray(GX_VA_CLR0, packed ? &mixed[0].color : colors, packed ? sizeof mixed[0] : 4);
        GXClearVtxDesc();
        GXSetVtxDesc(GX_VA_PNMTXIDX, types[i][0]);
        GXSetVtxDesc(GX_VA_POS, types[i][1]);
        GXSetVtxDesc(GX_VA_CLR0, types[i][2]);
        Fill(kClear, gx::kFarDepth);
        GXBegin(GX_TRIANGLES, packed ? GX_VTXFMT1 : GX_VTXFMT0, 3);
        senders[i]();
        GXEnd();
        GXDrawDone();
        // Takes whole rows of the buffer, so a pixel's index is y * kBufferWidth + x. The one at
        // (12, 20) lies inside the triangle and is checked because empty pictures would be equal
        // too.
        std::vector<uint32_t> picture(gx::g_buffer.color[0], gx::g_buffer.color[kSize]);
        if (expected.empty()) expected = picture;
        EXPECT_NE(picture[20 * gx::kBufferWidth + 12], 0u);
        EXPECT_TRUE(picture == expected);
    }
}

TEST_F(Renderer, SurvivesBrokenInput) {
    const float broken[] = {NAN, INFINITY, -INFINITY, 1e38f, -1e38f, 1e-38f, 0};
    for (float value : broken)
        for (GXPrimitive primitive : {GX_POINTS, GX_LINES, GX_TRIANGLES, GX_QUADS, GX_TRIANGLESTRIP})
            for (int i = 0; i < 5; i++) {
                std::vector<Vertex> vertices = {{8, 8}, {kSize, 8}, {kSize, kSize}, {8, kSize}};
                // Spoils one value per draw: an x, a y, a depth or a texture coordinate. With
                // GX_TRIANGLES the fourth corner is left over as well.
                float* targets[] = {&vertices[1].x, &vertices[2].y, &vertices[0].depth, &vertices[3].s,
                                    &vertices[0].t};
                *targets[i] = value;
                Bind(4, 4, [](int, int) { return kWhite; });
                Draw(primitive, vertices);
            }
    GXDrawDone();
    // From here on the middle has to stay clear, which the last line checks.
    Fill(kClear, gx::kFarDepth);
    Draw(GX_TRIANGLES, {{NAN, 8}, {kSize, 8}, {kSize, kSize}});
    Draw(GX_TRIANGLES, {});
    Draw(GX_TRIANGLES, {{8, 8}, {kSize, 8}});

    GXSetVtxDesc(GX_VA_CLR0, GX_INDEX16);  // without an array
    GXBegin(GX_POINTS, GX_VTXFMT0, 1);
    GXPosition3f32(9, 9, 0), GXColor1x16(7), GXTexCoord2f32(0, 0);
    GXEnd();
    GXEnd();
    GXPosition3f32(9, 9, 0);  // outside of a primitive

    const float nothing[4][4] = {};
    GXSetScissor(9, 9, 0, 5);
    DrawSquare(kWhite);
    GXSetScissor(0, 0, ~0u, ~0u);
    GXSetViewport(NAN, 0, INFINITY, -5, 0, 1);
    DrawSquare(kWhite);
    GXSetProjection(nothing, GX_PERSPECTIVE);
    DrawSquare(kWhite);
    GXSetTexCopyDst(0, 0, GX_TF_RGBA8);
    // Reaches over the edge of the buffer, while the size to copy to is 0 x 0. The null pointer
    // below comes with a clear.
    GXSetTexCopySrc(600, 500, 1000, 1000);
    GXCopyTex(m_texels.data(), false);
    GXCopyTex(nullptr, true);
    EXPECT_EQ(Middle(), kClear);
}

// ---- painters ----

void SetCombiner(const gx::Combiner& combiner) {
    auto color = [](int input) {
        if (input >= gx::kConstant)
            return input == gx::kConstant ? GX_CC_KONST : input == gx::kZero ? GX_CC_ZERO : GX_CC_ONE;
        // GX numbers its colour inputs in pairs, the register's colour and then its alpha.
        // Register 1 with the alpha flag thus gives 1 * 2 + 1 = 3, GX_CC_A0.
        return static_cast<_GXTevColorArg>((input & ~gx::kAlphaOf) * 2 + (input >= gx::kAlphaOf));
    };
    GXSetNumTevStages(combiner.stageCount);
    for (int i = 0; i < combiner.stageCount; i++) {
        const gx::StageSetup& stage = combiner.stages[i];
        GXSetTevOrder(i, stage.textured ? i : +GX_TEXCOORD_NULL, stage.textured ? i : +GX_TEXMAP_NULL, GX_COLOR0A0);
        const uint8_t *c = stage.color.in, *a = stage.alpha.in;
        SetStage(i, {color(c[0]), color(c[1]), color(c[2]), color(c[3])},
                 {_GXTevAlphaArg(a[0]), _GXTevAlphaArg(a[1]), _GXTevAlphaArg(a[2]), _GXTevAlphaArg(a[3])});
        auto set = [&](auto setter, const gx::StageOp& op) {
            setter(i, GXTevOp(op.op), GXTevBias(op.bias), GXTevScale(op.scale), GXTevRegID(op.out));
        };
        set(GXSetTevColorOp, stage.color);
        set(GXSetTevAlphaOp, stage.alpha);
    }
}

// Triangles under eight lights, with every way in which lights shine. Each corner has one of two matrices.
void DrawLit(std::mt19937& random, const std::vector<Vertex>& vertices) {
    auto number = [&] { return float(random() & 0xFFFF) / 0x4000 - 2; };
    auto byte = [&] { return uint8_t(random() >> 8); };
    for (int i = 0; i < 8; i++) {
        GXLightObj light;
        GXInitLightColor(&light, {byte(), byte(), byte(), byte()});
        GXInitLightPos(&light, number(), number(), number());
        GXInitLightDir(&light, number(), number(), number());
        GXInitLightAttn(&light, number(), number(), number(), number(), number(), number());
        GXLoadLightObjImm(&light, GX_LIGHT0 << i);
    }
    for (uint32_t channel : {GX_COLOR0, GX_ALPHA0})
        GXSetChanCtrl(channel, random() % 4, GXColorSrc(random() % 2), GXColorSrc(random() % 2), byte(),
                      GXDiffuseFn(random() % 3), GXAttnFn(random() % 3));
    const float turned[3][4] = {{0, 1, 0, 1}, {1, 0, 0, 0}, {0, 0, 1, 0.5f}};
    GXLoadPosMtxImm(turned, GX_PNMTX1);
    GXLoadNrmMtxImm(turned, GX_PNMTX1);
    GXClearVtxDesc();
    for (GXAttr attribute : {GX_VA_PNMTXIDX, GX_VA_POS, GX_VA_NRM, GX_VA_CLR0}) GXSetVtxDesc(attribute, GX_DIRECT);
    GXBegin(GX_TRIANGLES, GX_VTXFMT0, uint16_t(vertices.size()));
    for (const Vertex& v : vertices) {
        GXMatrixIndex1x8(random() % 4 ? GX_PNMTX0 : GX_PNMTX1);
        GXPosition3f32(v.x, v.y, v.depth);
        GXNormal3f32(number(), number(), number());
        GXColor4u8(v.color.r, v.color.g, v.color.b, v.color.a);
    }
    GXEnd();
    // The next draws of DrawScene expect vertex colours to pass without light.
    GXSetChanCtrl(GX_COLOR0A0, false, GX_SRC_REG, GX_SRC_VTX, 0, GX_DF_NONE, GX_AF_NONE);
}

// Triangles of every size and slope, in perspective and flat, with every frequent combiner.
void DrawScene(const GXTexObj& texture) {
    // The seed is fixed, so each call draws the same scene, which the comparison of painters rests
    // on.
    std::mt19937 random(7);
    auto number = [&](float least, float most) {
        return least + (most - least) * float(random() & 0xFFFF) / 0xFFFF;
    };
    auto byte = [&] { return uint8_t(random() >> 8); };
    GXTexObj bound = texture;
    const float perspective[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -0.01f, -1.01f}, {0, 0, -1, 0}};
    GXSetViewport(0, 0, gx::kBufferWidth, gx::kBufferHeight, 0, 1);
    GXSetScissor(3, 5, gx::kBufferWidth - 10, gx::kBufferHeight - 10);
    GXSetProjection(perspective, GX_PERSPECTIVE);
    for (int i = 0; i < 400; i++) {
        SetCombiner(gx::kFrequentCombiners[i % std::size(gx::kFrequentCombiners)]);
        for (int map = 0; map < 2; map++) {
            bound.wrapS = GXTexWrapMode(random() % 2);
            GXTexFilter filter = GXTexFilter(random() % 6);
            GXInitTexObjLOD(&bound, filter, GXTexFilter(random() % 2), 0, 5, number(-1, 1), false, false,
                            GX_ANISO_1);
            GXLoadTexObj(&bound, map);
        }
        GXSetTevColor(GX_TEVREG0, {byte(), byte(), byte(), byte()});
        GXSetTevColor(GX_TEVREG1, {byte(), byte(), byte(), byte()});
        GXSetBlendMode(GXBlendMode(random() % 3), GXBlendFactor(random() % 8), GXBlendFactor(random() % 8),
                       GX_LO_NOOP);
        // Setting the two low bits leaves just GX_LEQUAL and GX_ALWAYS, 3 and 7, so that many
        // pixels pass.
        GXSetZMode(true, GXCompare(random() % 8 | 3), random() % 2);
        GXSetAlphaCompare(GXCompare(random() % 8), byte(), GX_AOP_OR, GX_GREATER, 0);
        GXSetFog(GXFogType(random() % 2), 2, 9, 1, 100, {byte(), byte(), byte(), byte()});
        // With z up to -2 and corners up to 4 away from it, triangles can reach behind the viewer
        // and get clipped. The flat ones have one depth for all corners.
        float size = number(0.02f, 4), x = number(-6, 6), y = number(-6, 6), z = number(-9, -2);
        bool flat = random() % 2;
        std::vector<Vertex> vertices;
        for (int corner = 0; corner < 9; corner++)
            vertices.push_back({x + number(-size, size),
                                y + number(-size, size),
                                flat ? z : z + number(-size, size),
                                {byte(), byte(), byte(), byte()},
                                number(-3, 3),
                                number(-3, 3)});
        Draw(random() % 8 ? GX_TRIANGLES : GX_LINES, vertices);
        if (i % 4 == 0) DrawLit(random, vertices);
    }
    GXDrawDone();
}

TEST_F(Renderer, EveryPainterGivesTheSamePicture) {
    // The smaller levels together take about a third of the first, so twice its size holds them
    // all.
    std::vector<uint8_t> texels(gx::TexelBytes(GX_TF_RGB5A3, 64, 64) * 2);
    std::mt19937 random(3);
    for (uint8_t& byte : texels) byte = uint8_t(random());
    GXTexObj texture;
    GXInitTexObj(&texture, texels.data(), 64, 64, GX_TF_RGB5A3, GX_REPEAT, GX_REPEAT, true);
    std::vector<uint32_t> expected;
    int threads = 0;
    for (const gx::Painter& painter : gx::Painters())
        for (bool own : {false, true}) {
            SCOPED_TRACE(threads);
            gx::SetPainter(painter, own);
            // The number of workers grows with each run, so the picture must not depend on it
            // either.
            gx::SetWorkerCount(++threads);
            // Gives each run the same start, in colour and depth. A value that isn't drawn keeps
            // the pattern, which the last check counts.
            std::memset(&gx::g_buffer, 0x77, sizeof gx::g_buffer);
            DrawScene(texture);
            // Twice the size of the colour plane: the values that follow it in g_buffer are
            // compared as well.
            std::vector<uint32_t> picture(gx::g_buffer.color[0],
                                          gx::g_buffer.color[0] + 2 * gx::kBufferWidth * gx::kBufferHeight);
            if (expected.empty()) expected = picture;
            EXPECT_TRUE(picture == expected);
        }
    // Guards against a scene that draws next to nothing, in which the painters would agree for no
    // reason.
    EXPECT_GT(std::ranges::count_if(expected, [](uint32_t pixel) { return pixel != 0x77777777; }), 100000);
}

}  // namespace
