/*
 * Draws small shapes through the different drawing calls, shows the picture and reads single
 * pixels to see what was covered. The shapes share the corners of one square, given in picture
 * coordinates and converted for the screen projection. Vertex buffers are held against the direct
 * calls: they have to give the same picture for the same vertices, and refuse ranges that they do
 * not hold. Pixels are read after Show, which presents what was drawn.
 */
#include "bDisplay/primitive.h"

#include <cmath>

#include "bDisplay/vertexBuffer.h"
#include "displayTest.h"

using Primitives = DisplayTest;

// Takes picture coordinates, with y downwards from the top left, to those of the screen
// projection, whose origin is at (256, 224) with y upwards. So (10.5, 10.5) becomes (-245.5,
// 213.5). The half puts a vertex in the middle of its pixel.
static _TBPrimVertex At(float x, float y, Rgb colour = {200, 100, 50}) {
    return {.x = x - 256,
            .y = 224 - y,
            .z = 0.5f,
            .nz = 1,
            .r = uint8_t(colour.r),
            .g = uint8_t(colour.g),
            .b = uint8_t(colour.b),
            .a = 255};
}

// Corners of a square from (10.5, 10.5) to (30.5, 30.5) in strip order, and a fifth point to its right.
static std::vector<_TBPrimVertex> Corners() {
    return {At(10.5f, 10.5f), At(10.5f, 30.5f), At(30.5f, 10.5f), At(30.5f, 30.5f), At(50.5f, 10.5f)};
}

TEST_F(Primitives, CoverTheirPixels) {
    StartDisplay();
    // The pixels tell the kinds apart. Two lines are the left and right sides, so (20, 20) stays
    // empty, while a strip of three points crosses it on its way from (10, 30) to (30, 10). A quad
    // takes its corners in strip order and so fills the whole square; the fifth point, too few for
    // another quad, draws nothing.
    const struct {
        EBPrimKind kind;
        int count;
        std::vector<std::pair<int, int>> drawn, empty;
    } cases[] = {
        {BPRIMKIND_POINTS, 2, {{10, 10}, {10, 30}}, {{10, 20}}},
        {BPRIMKIND_LINES, 4, {{10, 20}, {30, 20}}, {{20, 20}}},
        {BPRIMKIND_LINESTRIP, 3, {{10, 20}, {20, 20}}, {{30, 20}}},
        {BPRIMKIND_TRIANGLES, 3, {{12, 15}}, {{28, 26}}},
        {BPRIMKIND_TRISTRIP, 5, {{12, 15}, {28, 26}, {35, 15}}, {{48, 28}}},
        {BPRIMKIND_TRIFAN, 4, {{12, 22}, {22, 12}}, {}},
        {BPRIMKIND_QUADS, 5, {{12, 12}, {12, 28}, {28, 12}, {28, 28}}, {{40, 12}}},
    };
    for (const auto& c : cases) {
        bdSetProjectionMode(BPROJECTION_SCREEN, 0);
        bdDrawPrimitive(c.kind, Corners().data(), c.count);
        Show();
        for (const auto& [x, y] : c.drawn)
            EXPECT_TRUE(Near(Pixel(x, y), {200, 100, 50})) << c.kind << ' ' << x << ' ' << y;
        for (const auto& [x, y] : c.empty) EXPECT_TRUE(Near(Pixel(x, y), {})) << c.kind << ' ' << x << ' ' << y;
    }
}

TEST_F(Primitives, RefuseOtherVertexTypes) {
    StartDisplay();
    const _TBPrimVertex vertex;
    const float scale[3] = {};
    // Each call has its own set of types: bDrawDLPrimitiveScaled refuses type 0, which
    // bdDrawPrimitive takes without a word. A refusal is one line of log with the number and name
    // of the type, or UNKNOWN for a number without a name.
    const struct {
        std::function<void()> draw;
        const char* log;
    } cases[] = {
        {[&] { bdDrawPrimitive(0, &vertex, 1, 2); },
         "bdDrawPrimitive: Vertex type 2 [BVERTTYPE_DUAL] not yet supported\n"},
        {[&] { bdDrawPrimitive(0, &vertex, 1, 20); },
         "bdDrawPrimitive: Vertex type 20 [UNKNOWN] not yet supported\n"},
        {[&] { bDrawPrimitiveScaled(0, &vertex, 1, 1, scale); },
         "bDrawPrimitiveScaled: Vertex type 1 [BVERTTYPE_SINGLE2D] not yet supported\n"},
        {[&] { bDrawDLPrimitiveScaled(0, &vertex, 1, 0, scale); },
         "bDrawDLPrimitiveScaled: Vertex type 0 [BVERTTYPE_SINGLE] not yet supported\n"},
        {[&] { bdDrawPrimitive(0, &vertex, 1, 0); }, ""},
    };
    for (const auto& [draw, log] : cases) EXPECT_EQ(LogOf(draw), log);
}

// The edges of a quad run around it, and not across.
TEST_F(Primitives, LineModeDrawsEdges) {
    StartDisplay();
    const uint8_t colour[4] = {0, 200, 0, 255};
    // Line mode takes its colour from this global and not from the vertices, which are still (200,
    // 100, 50).
    std::copy_n(colour, 4, bLineColour);
    for (EBPrimKind kind : {BPRIMKIND_QUADS, BPRIMKIND_TRISTRIP}) {
        bdSetProjectionMode(BPROJECTION_SCREEN, 0);
        bDrawPrimitiveLineMode(kind, Corners().data(), 4, BVERTTYPE_SINGLE);
        bDrawPrimitiveLineMode(BPRIMKIND_TRIFAN, Corners().data(), 5, BVERTTYPE_SINGLE);
        Show();
        for (const auto& [x, y] : {std::pair{10, 20}, {20, 10}, {30, 20}, {20, 30}})
            EXPECT_TRUE(Near(Pixel(x, y), {0, 200, 0})) << kind << ' ' << x << ' ' << y;
        // In a strip the edge from the second to the third corner passes through the middle. The
        // fan has such edges too, so the empty middle in the quad's turn also shows that the fan
        // draws no lines there.
        EXPECT_TRUE(Near(Pixel(20, 20), kind == BPRIMKIND_QUADS ? Rgb{} : Rgb{0, 200, 0}));
    }
}

TEST_F(Primitives, MoveAlongTheirNormals) {
    StartDisplay();
    bdSetProjectionMode(BPROJECTION_SCREEN, 0);
    std::vector<_TBPrimVertex> corners = Corners();
    // With normals along x and a scale of 100 the square moves 100 pixels to the right, from 20 to
    // 120, and nothing stays at its old place.
    for (_TBPrimVertex& corner : corners) corner.nx = 1, corner.nz = 0;
    const float scale[3] = {100, 0, 0};
    bDrawPrimitiveScaled(BPRIMKIND_QUADS, corners.data(), 4, BVERTTYPE_SINGLE, scale);
    // A count of 1 draws the normal of the first corner only, from (10, 10) to the right.
    bDrawPrimitiveNormalVector(BPRIMKIND_QUADS, corners.data(), 1, BVERTTYPE_SINGLE);
    Show();
    EXPECT_TRUE(Near(Pixel(120, 20), {200, 100, 50}));
    EXPECT_TRUE(Near(Pixel(20, 20), {}));
    EXPECT_TRUE(Near(Pixel(20, 10), {200, 100, 50}));  // one line of the normals' length
    EXPECT_TRUE(Near(Pixel(35, 10), {}));
}

// The matrix of a blended vertex is its own, however it is drawn.
TEST_F(Primitives, UseTheMatrixOfTheVertex) {
    StartDisplay();
    bdSetProjectionMode(BPROJECTION_SCREEN, 0);
    // The last number of each row is the translation, so this matrix moves by 100 in x. A draw
    // that used another matrix than the vertex names would light (20, 20) instead of (120, 20).
    float moved[3][4] = {{1, 0, 0, 100}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    GXLoadPosMtxImm(moved, GX_PNMTX1);
    std::vector<_TBBlendedPrimVertex> vertices;
    for (const _TBPrimVertex& v : Corners())
        vertices.push_back(
            {.x = v.x, .y = v.y, .z = v.z, .matrix = {GX_PNMTX1}, .nz = 1, .r = 200, .g = 100, .b = 50, .a = 255});
    for (auto draw :
         {static_cast<void (*)(uint32_t, const void*, int, uint32_t)>(bdDrawPrimitive), bdDrawPrimitiveIndex}) {
        draw(BPRIMKIND_QUADS, vertices.data(), 4, BVERTTYPE_BLENDEDSINGLE);
        Show();
        EXPECT_TRUE(Near(Pixel(120, 20), {200, 100, 50}));
        EXPECT_TRUE(Near(Pixel(20, 20), {}));
    }
}

using VertexBuffers = DisplayTest;

TEST_F(VertexBuffers, DrawRangesThatTheyHold) {
    StartDisplay();
    _TBVertexBuffer* vb = nullptr;
    ASSERT_TRUE(bdVertexBufferCreate(&vb, 5, BVERTTYPE_SINGLE, 0));
    const std::vector<_TBPrimVertex> corners = Corners();
    std::copy_n(corners.data(), 5, static_cast<_TBPrimVertex*>(bdVertexBufferLock(vb)));
    bdVertexBufferUnlock(vb);
    bdSetProjectionMode(BPROJECTION_SCREEN, 0);
    // The buffer holds five vertices. Four from number 2 would need a sixth, and -1 is before the
    // first, so both are refused without drawing or stamping. Of the accepted draws only the
    // indexed one sets the stamp to the present flip count.
    const struct {
        _TBVertexBufferDraw draw;
        int first, count;
        bool drawn;
        uint32_t stampBehind;  // the flip count
    } cases[] = {
        {bdDrawPrimitiveVB, 2, 4, false, 1},       {bdDrawPrimitiveVB, 0, 4, true, 1},
        {bDrawPrimitiveVBIndexed, 2, 4, false, 1}, {bDrawPrimitiveVBIndexed, 0, 4, true, 0},
        {bdDrawPrimitiveVB, -1, 4, false, 1},
    };
    for (const auto& c : cases) {
        // Set back by one before each draw, so that a new stamp can be told from one left alone.
        vb->flipStamp = bFlipCount - 1;
        c.draw(BPRIMKIND_QUADS, vb, c.first, c.count);
        EXPECT_EQ(bFlipCount - vb->flipStamp, c.stampBehind);
        Show();
        EXPECT_EQ(Pixel(20, 20).r > 0, c.drawn);
    }
    // A direct draw after an indexed one must not take the stamp back.
    bDrawPrimitiveVBIndexed(BPRIMKIND_QUADS, vb, 0, 4);
    bdDrawPrimitiveVB(BPRIMKIND_QUADS, vb, 0, 4);
    EXPECT_EQ(vb->flipStamp, bFlipCount);
    bdVertexBufferDestroy(vb);
}

// All around the viewer, as a room stands, so that most of it is behind him or aside.
TEST_F(VertexBuffers, ShowAllThatIsInSightOfWhatStaysInPlace) {
    constexpr int kCount = 5000, kFirst = 101;
    StartDisplay();
    bdSetViewClipPlanes(1, 100);
    bdSetupView();
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    std::vector<_TBPrimVertex> ring;
    for (int i = 0; i < kCount; ++i) {
        // The angles add up to 20 radians, over three turns, at distances from 20 to 42. That is
        // well within the clip planes, so what is out of sight is behind or aside and not too far
        // away.
        const float angle = 0.004f * float(i), distance = float(20 + i * 37 % 23);
        ring.push_back({.x = std::sin(angle) * distance,
                        .y = float(i * 53 % 31 - 15),
                        .z = std::cos(angle) * distance,
                        .r = uint8_t(i),
                        .g = uint8_t(i / 16),
                        .b = 200,
                        .a = 255});
    }
    _TBVertexBuffer* vb = nullptr;
    ASSERT_TRUE(bVertexBufferCreateCopy(&vb, kCount, BVERTTYPE_SINGLE, 0, ring.data()));
    for (const EBPrimKind kind : {BPRIMKIND_TRISTRIP, BPRIMKIND_TRIANGLES}) {
        // The ranges start at 101, which is odd and no multiple of three, so triangles must be
        // counted from there and not from the buffer's start. The second length, 3899, leaves two
        // vertices over when drawn as triangles, and the last is a single triangle.
        for (const int end : {kCount, kCount - 1000, kFirst + 3}) {
            bdDrawPrimitive(kind, &ring[kFirst], end - kFirst);
            Show();
            const std::vector<uint8_t> whole = HostShownPicture().rgb;
            // Two empty pictures would be equal as well, so the longest range must leave less than
            // three quarters of the bytes at zero.
            EXPECT_TRUE(end < kCount || std::ranges::count(whole, 0) < std::ssize(whole) * 3 / 4)
                << "hardly anything";
            bDrawPrimitiveVBIndexed(kind, vb, kFirst, end - kFirst);
            Show();
            EXPECT_TRUE(HostShownPicture().rgb == whole) << kind << ' ' << end;
        }
    }
    bdVertexBufferDestroy(vb);
}

TEST_F(VertexBuffers, StandInOrderOfTheirCreation) {
    Start();
    _TBVertexBuffer *first = nullptr, *second = nullptr;
    // No buffer can be made before the display is open.
    EXPECT_FALSE(bdVertexBufferCreate(&first, 1, BVERTTYPE_SINGLE, 0));
    LogOf([] { bdOpenDisplay(kWidth, kHeight, 24, 24, 0); });
    _TBPrimVertex own[3];
    // The list runs in a ring, so the one before its head is the newest buffer.
    const _TBVertexBuffer* const last = bVertexBufferList.prev;
    ASSERT_TRUE(bdVertexBufferCreate(&first, 0, BVERTTYPE_SINGLE, 0));
    ASSERT_TRUE(bVertexBufferCreateCopy(&second, 3, BVERTTYPE_SINGLE, 0, own));
    EXPECT_EQ(bdVertexBufferGetSize(first), 1);
    // Despite its name the call keeps the caller's array itself, which therefore has to live as
    // long as the buffer is used.
    EXPECT_EQ(bdVertexBufferLock(second), own);
    EXPECT_EQ(first->next, second);
    bdVertexBufferDestroy(first);
    EXPECT_EQ(second->prev, last);
}
