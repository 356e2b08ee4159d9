/*
 * Checks the display's render states in two ways: by reading values back after pushes, pops and
 * locks, and by drawing rectangles and comparing a pixel of the shown picture. Each test starts
 * the display itself before it touches a state. States persist from one drawing to the next, so
 * the loops set what they depend on in every round, before the drawing that needs it.
 */
#include "bDisplay/renderState.h"

#include "bDisplay/renderTarget.h"
#include "displayTest.h"

using RenderStates = DisplayTest;

TEST_F(RenderStates, AreCountedBeyondTheirStack) {
    StartDisplay();
    // The state takes all 17 values, 100 to 116, but only 15 earlier ones are kept: the initial 0
    // and 100 to 113.
    for (uint32_t i = 0; i < 17; ++i) bdPushRenderState(BRENDERSTATE_NONE, 100 + i);
    // The two pushes that found no room are still counted, so their pops leave 116 as it is. The
    // third pop is the first to restore something, 113.
    for (uint32_t restored : {116, 116}) {
        bdPopRenderState(BRENDERSTATE_NONE);
        EXPECT_EQ(bdGetRenderState(BRENDERSTATE_NONE), restored);
    }
    for (uint32_t restored = 113; restored >= 100; --restored) {
        bdPopRenderState(BRENDERSTATE_NONE);
        EXPECT_EQ(bdGetRenderState(BRENDERSTATE_NONE), restored);
    }
    bdPopRenderState(BRENDERSTATE_NONE);
    EXPECT_EQ(bdGetRenderState(BRENDERSTATE_NONE), 0u);
    bdPopRenderState(BRENDERSTATE_NONE);  // one too many
    // A depth of 1 after this push shows that the surplus pop did not take the count below 0.
    bdPushRenderState(BRENDERSTATE_NONE, 7);
    EXPECT_EQ(bRenderState.depth[BRENDERSTATE_NONE], 1);
}

TEST_F(RenderStates, LocksNest) {
    StartDisplay();
    EXPECT_EQ(bdLockRenderState(BRENDERSTATE_CULL), 1);
    EXPECT_EQ(bdLockRenderState(BRENDERSTATE_CULL), 2);
    bdUnlockRenderState(BRENDERSTATE_CULL);
    // One of the two locks still holds, so this call is ignored and the initial value stays.
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    EXPECT_EQ(bdGetRenderState(BRENDERSTATE_CULL), uint32_t(BCULL_NONE));
    bdUnlockRenderState(BRENDERSTATE_CULL);
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    EXPECT_EQ(bdGetRenderState(BRENDERSTATE_CULL), uint32_t(BCULL_BACK));
}

TEST_F(RenderStates, SaveAndRestore) {
    StartDisplay();
    _TBSavedRenderStates saved;
    bdSaveRenderStates(&saved);
    // Either of these two settings alone would keep the rectangle from showing, so its colour
    // proves that both were restored.
    bdSetRenderState(BRENDERSTATE_DEPTHCOMPARE, BDEPTH_NEVER);
    bdSetRenderState(BRENDERSTATE_WRITEMASK, BWRITE_NONE);
    bdRestoreRenderStates(&saved);
    DrawRectangle(0, 0, 20, 20, {90, 90, 90});
    Show();
    EXPECT_TRUE(Near(Pixel(10, 10), {90, 90, 90}));
}

// One rectangle over another, which has alpha 64.
TEST_F(RenderStates, Blend) {
    StartDisplay();
    const struct {
        // Alpha 128 counts as one, so the upper 64 is a half and the lower 32 a quarter. For red,
        // ALPHA gives 100 / 2 + 50 / 2 = 75, DESTALPHA 100 / 4 + 50 * 3 / 4 = 62, and MULTIPLY 2 *
        // 100 * 50 / 255 = 39.
        uint32_t blending, mode;
        Rgb result;
    } cases[] = {
        {0, BBLEND_ADD, {100, 40, 0}},       {1, BBLEND_ALPHA, {75, 70, 50}},
        {1, BBLEND_ADD, {100, 120, 100}},    {1, BBLEND_MULTIPLY, {39, 31, 0}},
        {1, BBLEND_SUBTRACT, {0, 60, 100}},  {1, BBLEND_OPAQUE, {100, 40, 0}},
        {1, BBLEND_DESTALPHA, {62, 85, 75}}, {1, BBLEND_DESTALPHAADD, {75, 110, 100}},
    };
    for (const auto& c : cases) {
        bdSetRenderState(BRENDERSTATE_BLENDING, 1);
        // The lower rectangle must land unmixed, whatever the last round set, and leave its alpha
        // 32 in the picture for the two DESTALPHA modes.
        bdSetRenderState(BRENDERSTATE_BLENDMODE, BBLEND_OPAQUE);
        DrawRectangle(0, 0, 20, 20, {50, 100, 100}, 32);
        bdSetRenderState(BRENDERSTATE_BLENDMODE, c.mode);
        bdSetRenderState(BRENDERSTATE_BLENDING, c.blending);
        DrawRectangle(0, 0, 20, 20, {100, 40, 0}, 64, 0.4f);
        Show();
        EXPECT_TRUE(Near(Pixel(10, 10), c.result, 3)) << c.blending << ' ' << c.mode;
    }
}

TEST_F(RenderStates, MaskColour) {
    StartDisplay();
    const struct {
        uint32_t mask;
        bool drawn;
    } cases[] = {{BWRITE_ALL, true}, {BWRITE_NONE, false}, {BWRITE_COLOUR, true}, {BWRITE_ALPHA, false}};
    for (const auto& [mask, drawn] : cases) {
        bdSetRenderState(BRENDERSTATE_WRITEMASK, mask);
        DrawRectangle(0, 0, 20, 20, {90, 90, 90});
        Show();
        EXPECT_TRUE(Near(Pixel(10, 10), drawn ? Rgb{90, 90, 90} : Rgb{})) << mask;
    }
}

// Fog follows the distance, also when its range changes while it is on.
TEST_F(RenderStates, FogGrowsWithDistance) {
    StartDisplay();
    bdSetFogColour(0, 0, 200);
    // A range far beyond the shapes comes first; if the later one were not taken up while fog is
    // on, all three would stay red.
    bdSetFogRange(5000, 6000);
    bdSetRenderState(BRENDERSTATE_FOG, 1);
    bdSetFogRange(100, 300);
    for (const auto& [z, colour] :
         {std::pair{50.f, Rgb{200, 0, 0}}, {200.f, {100, 0, 100}}, {400.f, {0, 0, 200}}}) {
        // The corners grow with z, so the square fills the same part of the view at every
        // distance. At 200, halfway from 100 to 300, red and fog mix evenly to {100, 0, 100}.
        _TBPrimVertex corners[4];
        for (int i = 0; i < 4; ++i)
            corners[i] = {.x = i & 2 ? z : -z, .y = i & 1 ? -z : z, .z = z, .r = 200, .a = 255};
        bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
        Show();
        EXPECT_TRUE(Near(Pixel(256, 224), colour, 6)) << z;
    }
}
