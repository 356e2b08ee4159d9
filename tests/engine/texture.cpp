/*
 * Draws textures, splashes and render targets through the engine and checks pixels of the picture
 * shown. Sources described in words become stored textures, which are packed, loaded and put on
 * rectangles. Packages are written before StartDisplay, and pixels are read after Show. A bound
 * texture stays bound, so tests unbind it before they draw plain rectangles. Tolerances allow for
 * what the formats round away.
 */
#include "bDisplay/texture.h"

#include "bDisplay/renderTarget.h"
#include "bDisplay/splash.h"
#include "displayTest.h"
#include "packing/bytes.h"
#include "pictures/textures.h"

static std::vector<uint8_t> TextureOf(const std::vector<std::string>& words) {
    return MakeTexture({{}, words}).bytes;
}

class Textures : public DisplayTest {
  protected:
    // A package held whole, so that textures share its texels.
    void StartWith(const std::vector<std::vector<std::string>>& sources) {
        std::vector<DiscFile> files;
        for (size_t i = 0; i < sources.size(); ++i)
            files.push_back({"t" + std::to_string(i), "TEXR", TextureOf(sources[i])});
        Put("textures.gcp", WritePackage(2, files));
        StartDisplay();
        m_package = bkLoadPackage(nullptr, "textures", nullptr);
    }
    ~Textures() override {
        // AreMadeInMemory loads no package, so there may be nothing to close.
        if (m_package) bkClosePackage(m_package);
    }
    _TBTexture* Load(int i) {
        return static_cast<_TBTexture*>(
            bLoadResource(m_package, ("t" + std::to_string(i)).c_str(), BRES_TEXTURE, kDefaultResourceGroup));
    }
    void Draw(_TBTexture* texture, Rgb colour = {128, 128, 128}, int alpha = 128) {
        bdSetTexture(0, texture);
        DrawRectangle(0, 0, 64, 64, colour, alpha);
        Show();
    }

    _TBPackageIndex* m_package = nullptr;
};

// Half red, half blue, with a clear hole where the format has alpha.
TEST_F(Textures, AreDrawnInEveryFormat) {
    // The boxes fill the upper left and right quarters; the lower half stays empty. i4 turns
    // colours to grey: red gives 0.299 * 255, about 76, and blue 0.114 * 255, about 29. Its levels
    // are 255 / 15 = 17 apart, so rounding can be off by 8.5, which the tolerance of 10 takes in.
    const struct {
        const char* format;
        Rgb left, right;
        bool clear;
    } formats[] = {
        {"rgba8", {255, 0, 0}, {0, 0, 255}, true},   {"rgb5a3", {255, 0, 0}, {0, 0, 255}, true},
        {"c8", {255, 0, 0}, {0, 0, 255}, false},     {"c8a", {255, 0, 0}, {0, 0, 255}, true},
        {"c4", {255, 0, 0}, {0, 0, 255}, false},     {"c4a", {255, 0, 0}, {0, 0, 255}, true},
        {"cmpr", {255, 0, 0}, {0, 0, 255}, true},    {"i4", {76, 76, 76}, {28, 28, 28}, true},
        {"rgb565", {255, 0, 0}, {0, 0, 255}, false},
    };
    std::vector<std::vector<std::string>> sources;
    for (const auto& f : formats)
        sources.push_back({f.format, "32x32", "box:ff0000:flat:corner=0:size=1:w=0.5:h=0.5:x=-0.5:y=-0.5",
                           "box:0000ff:flat:corner=0:size=1:w=0.5:h=0.5:x=0.5:y=-0.5"});
    StartWith(sources);
    int i = 0;
    for (const auto& f : formats) {
        _TBTexture* texture = Load(i++);
        ASSERT_NE(texture, nullptr) << f.format;
        // Draw left the texture of the turn before bound, and the backdrop has to be plain green.
        bdSetTexture(0, nullptr);
        DrawRectangle(0, 0, 64, 64, {0, 99, 0}, 255, 0.9f);
        Draw(texture);
        EXPECT_TRUE(Near(Pixel(16, 16), f.left, 10)) << f.format;
        EXPECT_TRUE(Near(Pixel(48, 16), f.right, 10)) << f.format;
        // This pixel is in the empty half: with alpha the backdrop shows through, without it the
        // hole is black.
        EXPECT_TRUE(Near(Pixel(32, 50), f.clear ? Rgb{0, 99, 0} : Rgb{}, 3)) << f.format;
    }
}

TEST_F(Textures, ShowTheirFrames) {
    StartWith({{"rgb565", "8x8", "frames=3,100", "fill:ff0000:x=0"}, {"rgb565", "8x8", "fill:00ff00"}});
    _TBTexture *texture = Load(0), *still = Load(1);
    // Frames wrap both ways in a set of three: 4 becomes 1 and -1 becomes 2.
    const struct { int asked, selected; } frames[] = {{4, 1}, {-1, 2}, {3, 0}};
    for (const auto& [asked, selected] : frames) EXPECT_EQ(bdSetTextureFrame(texture, asked), selected);
    // Each frame lasts 100 ms. 299 is still in frame 2, 300 starts over, and -50 belongs to the
    // frame before 0, which is 2; a division that rounds towards zero would give 0.
    const struct { int milliseconds, frame; } times[] = {{0, 0}, {99, 0}, {100, 1}, {299, 2}, {300, 0}, {-50, 2}};
    for (const auto& [milliseconds, frame] : times)
        EXPECT_EQ(bdGetTextureFrameByTime(texture, milliseconds), frame) << milliseconds;
    EXPECT_EQ(bdSetTextureFrameByTime(still, 12345), 0);
}

// A texture of a package gets its own texels at the first lock; the package keeps what it had.
TEST_F(Textures, AreWrittenWithoutTouchingThePackage) {
    StartWith({{"rgb565", "8x8", "frames=2,100", "fill:ff0000"}});
    // Two loads of one stored texture: the first is written to, the second shows later whether the
    // package's texels changed.
    _TBTexture *texture = Load(0), *again = Load(0);
    bdSetTextureFrame(texture, 1);
    // Drawn once while still red, so the green further down also proves that texels used earlier
    // don't linger after a write.
    Draw(texture);
    int pitch = 0;
    EXPECT_EQ(bdLockTexture(texture, 2, nullptr, nullptr, nullptr, nullptr, nullptr), nullptr);
    uint8_t* pixels = bdLockTexture(texture, 1, nullptr, nullptr, &pitch, nullptr, nullptr);
    EXPECT_EQ(pitch, 16);
    // 0x07E0, high byte first, is pure green in RGB565. The texels are all alike, so their order
    // in memory doesn't matter.
    for (int i = 0; i < 64; ++i) pixels[2 * i] = 0x07, pixels[2 * i + 1] = 0xE0;
    bdUnlockTexture(texture, 1, BUNLOCK_PIXELS);
    Draw(texture);
    EXPECT_TRUE(Near(Pixel(30, 30), {0, 255, 0}));
    // Frame 0 was not written and must have kept its red.
    bdSetTextureFrame(texture, 0);
    Draw(texture);
    EXPECT_TRUE(Near(Pixel(30, 30), {255, 0, 0}));
    bdSetTextureFrame(again, 1);
    Draw(again);
    EXPECT_TRUE(Near(Pixel(30, 30), {255, 0, 0}));
}

TEST_F(Textures, AreMadeInMemory) {
    StartDisplay();
    _TBTexture* texture = bdCreateTexture(64, 64, 2, 1, 0);
    // Two levels, the second half as wide and high: 4096 + 1024 texels.
    EXPECT_EQ(texture->pixelsPerFrame, 64 * 64 + 32 * 32);
    uint8_t* pixels = bdLockTexture(texture, 0, nullptr, nullptr, nullptr, nullptr, nullptr);
    std::fill_n(pixels, 64 * 64 * 4, 200);
    bdUnlockTexture(texture, 0, BUNLOCK_PIXELS);
    Draw(texture);
    EXPECT_TRUE(Near(Pixel(30, 30), {200, 200, 200}));
    bdSetTexture(3, texture);
    bdSetRenderState(BRENDERSTATE_STAGE, 3, 0);  // such a stage ignores binds
    bDeleteTexture(texture);
    // The texture was bound to stages 0 and 3, and deleting it must clear both. Stage 3 no longer
    // takes binds, so unbinding through bdSetTexture would leave a dangling pointer there.
    for (const _TBTextureStage& stage : bRenderState.stage) EXPECT_EQ(stage.texture, nullptr);

    _TBTexture* flat = bdCreateTexture(8, 8, 0, 0, 0);
    EXPECT_EQ(bdSetTextureFrame(flat, 5), 0);
    bDeleteTexture(flat);
    EXPECT_EQ(bdCreateTexture(0, 8, 1, 1, 0), nullptr);
}

// Colours and alphas of 128 are full; with blending off any alpha is solid and none is cut out.
TEST_F(Textures, MultiplyWithTheVertexColour) {
    StartWith({{"rgba8", "8x8", "fill:c8640080"}});
    _TBTexture* texture = Load(0);
    // The texel is 200, 100, 0 with an alpha of 128 out of 255. Without blending a vertex alpha of
    // 10 changes nothing, and a colour of 64 halves the result. With blending, vertex alpha 128
    // keeps the texel's half, which gives 100 over black; 255 raises it to 128 * 255 / 128 = 255,
    // which is solid.
    const struct {
        uint32_t blending;
        int colour, alpha;
        Rgb result;
    } cases[] = {{0, 128, 10, {200, 100, 0}},
                 {0, 64, 128, {100, 50, 0}},
                 {1, 128, 128, {100, 50, 0}},
                 {1, 128, 255, {200, 100, 0}}};
    for (const auto& c : cases) {
        bdSetRenderState(BRENDERSTATE_BLENDING, c.blending);
        Draw(texture, {c.colour, c.colour, c.colour}, c.alpha);
        EXPECT_TRUE(Near(Pixel(30, 30), c.result, 3)) << c.blending << ' ' << c.colour << ' ' << c.alpha;
    }
}

TEST_F(Textures, Scroll) {
    StartWith({{"rgb565", "16x16", "fill:ff0000", "box:0000ff:flat:corner=0:size=1:w=0.5:x=0.5"}});
    _TBTexture* texture = Load(0);
    // Pixel 16 of 64 reads the texture at 0.25, in the red half; scrolled by 0.5 it reads 0.75, in
    // the blue. The last turn shows that an offset replaces the one before instead of adding to
    // it.
    for (const bool scrolled : {false, true, false}) {
        bdScrollTexture(texture, texture, scrolled ? 0.5f : 0, 0);
        Draw(texture);
        EXPECT_TRUE(Near(Pixel(16, 30), scrolled ? Rgb{0, 0, 255} : Rgb{255, 0, 0})) << scrolled;
    }
}

TEST_F(Textures, DamagedOnesAreRefused) {
    const std::vector<uint8_t> sound = TextureOf({"c4", "16x16", "mips", "frames=2,100", "fill:ff0000"});
    const struct {
        size_t at;
        uint8_t value;
    } damages[] = {{0x20, 1},    {0x23, 0}, {0x2E, 200},  {0x2F, 0},   {0x2F, 9},
                   {0x38, 0x7F}, {0x6C, 1}, {0x70, 0xFF}, {0x74, 0x80}};
    std::vector<DiscFile> files = {{"sound", "TEXR", sound}};
    for (const auto& [at, value] : damages) {
        // The list already holds the sound file, so the names start at d1 and don't repeat.
        files.push_back({"d" + std::to_string(files.size()), "TEXR", sound});
        files.back().bytes[at] = value;
    }
    files.push_back({"short", "TEXR", {sound.begin(), sound.begin() + 100}});
    Put("damaged.gcp", WritePackage(2, files));
    StartDisplay();
    _TBPackageIndex* package = bkOpenPackage("damaged");
    // Of the eleven textures just the undamaged one counts as loaded.
    LogOf([&] { EXPECT_EQ(bLoadPackageResources(package, 1 << BRES_TEXTURE, kDefaultResourceGroup, 0), 1); });
    bkClosePackage(package);
}

class Splashes : public DisplayTest {};

TEST_F(Splashes, AreDrawnWithoutAScene) {
    Put("splash.gcp", WritePackage(2, {{"splash", "SPLA", TextureOf({"rgb565", "100x50", "fill:c86432"})}}));
    StartDisplay();
    bdEndScene();
    _TBPackageIndex* package = bkOpenPackage("splash");
    _TBResourceInfo* splash = nullptr;
    LogOf([&] { splash = bLoadResource(package, "splash", BRES_SPLASH, kDefaultResourceGroup); });
    // -1 centres the splash: (512 - 100) / 2 = 206 and (448 - 50) / 2 = 199.
    const struct { int x, y, left, top; } cases[] = {{-1, -1, 206, 199}, {0, 0, 0, 0}, {300, 20, 300, 20}};
    for (const auto& c : cases) {
        bdDrawSplash(static_cast<_TBSplash*>(splash), c.x, c.y, 0);
        EXPECT_FALSE(bDisplayInfo.inScene);
        Show();
        // Ended again, so that the next splash is drawn outside a scene as well.
        bdEndScene();
        EXPECT_TRUE(Near(Pixel(c.left, c.top), {200, 100, 50}, 9));
        EXPECT_TRUE(Near(Pixel(c.left + 99, c.top + 49), {200, 100, 50}, 9));
        EXPECT_TRUE(Near(Pixel(c.left + 100, c.top + 50), {}));
    }
    bDeleteResource(splash);
    bkClosePackage(package);
}

class RenderTargets : public DisplayTest {};

// What is drawn into a target shows on the screen where it is drawn as a texture, and nowhere else.
TEST_F(RenderTargets, BecomeTextures) {
    StartDisplay();
    for (const int bits : {32, 16, 4}) {
        _TBRenderTarget* target = bdCreateRenderTarget(128, 64, bits, 0, BTARGET_OWNBITS | BTARGET_NOFILTER);
        ASSERT_NE(target, nullptr);
        bdSetRenderTarget(target, 0, 0, 0, 255, 1, BCLEAR_COLOUR | BCLEAR_DEPTH);
        DrawRectangle(0, 0, 256, 448, {200, 100, 48});  // the left half of its viewport
        bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, 0);
        bdSetRenderTargetAsTexture(target, 0);
        // At one pixel per texel the coloured half covers x from 300 to 363, so 360 is inside it
        // and 370 outside.
        DrawRectangle(300, 200, 128, 64, {128, 128, 128});
        bdSetTexture(0, nullptr);
        Show();
        // Four bits keep one channel, the red, so 200 comes back as grey. Brightness would give
        // about 124, far outside the tolerance.
        const Rgb drawn = bits == 4 ? Rgb{200, 200, 200} : Rgb{200, 100, 48};
        EXPECT_TRUE(Near(Pixel(302, 202), drawn, 10)) << bits;
        EXPECT_TRUE(Near(Pixel(360, 260), drawn, 10)) << bits;
        EXPECT_TRUE(Near(Pixel(370, 260), {})) << bits;
        EXPECT_TRUE(Near(Pixel(10, 10), {})) << bits;
        bdDeleteRenderTarget(target);
    }
}

TEST_F(RenderTargets, BeginClear) {
    StartDisplay();
    const auto draw = [](int x, _TBRenderTarget* target) {
        bdSetTexture(0, target);
        DrawRectangle(x, 0, 64, 64, {128, 128, 128});
        bdSetTexture(0, nullptr);
    };
    _TBRenderTarget* drawn = bdCreateRenderTarget(64, 64, 32, 0, BTARGET_OWNBITS);
    bdSetRenderTarget(drawn, 200, 100, 48, 255, 1, BCLEAR_COLOUR);
    bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, BCLEAR_COLOUR);
    draw(0, drawn);
    const void* place = drawn->image;
    bdDeleteRenderTarget(drawn);
    _TBRenderTarget* next = bdCreateRenderTarget(64, 64, 32, 0, BTARGET_OWNBITS);
    // The new target has to lie where the old one was, or black pixels would prove nothing about
    // clearing.
    ASSERT_EQ(next->image, place);
    draw(100, next);
    // Both rectangles are in one picture. The first must keep its colour although its target was
    // deleted, and the memory given to the next one, before the picture was shown.
    Show();
    EXPECT_TRUE(Near(Pixel(32, 32), {200, 100, 48}, 5));
    EXPECT_TRUE(Near(Pixel(132, 32), {}));
    bdDeleteRenderTarget(next);
}

TEST_F(RenderTargets, TakeSoundSizes) {
    StartDisplay();
    // Widths stop at the screen's, and depth bits other than 0 become 16 or 24. Without
    // BTARGET_OWNBITS the 32 and 0 bits asked for are set aside: the target gets RGB565 and 24
    // bits of depth.
    const struct {
        int width, zBits;
        uint32_t flags;
        int actualWidth, actualZBits;
        EBTextureFormat format;
    } cases[] = {
        {1024, 0, BTARGET_OWNBITS, kWidth, 0, BTEXFORMAT_RGBA8},
        {64, 12, BTARGET_OWNBITS, 64, 16, BTEXFORMAT_RGBA8},
        {64, 32, BTARGET_OWNBITS, 64, 24, BTEXFORMAT_RGBA8},
        {64, 0, 0, 64, 24, BTEXFORMAT_RGB565},
    };
    for (const auto& c : cases) {
        LogOf([&] {
            const _TBRenderTarget* target = bdCreateRenderTarget(c.width, 64, 32, c.zBits, c.flags);
            EXPECT_EQ(target->width, c.actualWidth);
            EXPECT_EQ(target->zBits, c.actualZBits);
            EXPECT_EQ(target->format, c.format);
        });
    }
    // The loop's targets are still in the list. One is made current, so that deleting them all
    // with nullptr must also reset bCurrentRenderTarget. A list whose head points to itself is
    // empty.
    bdSetRenderTarget(bRenderTargetList.nextTarget, 0, 0, 0, 0, 1, 0);
    bdDeleteRenderTarget(nullptr);
    EXPECT_EQ(bCurrentRenderTarget, nullptr);
    EXPECT_EQ(bRenderTargetList.nextTarget, &bRenderTargetList);
}

TEST_F(RenderTargets, GlobalAlphaFadesWhatIsDrawn) {
    StartDisplay();
    bdSetRenderState(BRENDERSTATE_BLENDING, 1);
    // A global alpha of 256 is full, so 128 gives 200 * 128 / 256 = 100. Values below 0 count as
    // 0.
    for (const auto& [alpha, red] : {std::pair{128, 100}, {256, 200}, {0, 0}, {-9, 0}}) {
        bSetGlobalAlpha(alpha);
        DrawRectangle(0, 0, 20, 20, {200, 0, 0}, 128);
        Show();
        EXPECT_TRUE(Near(Pixel(10, 10), {red, 0, 0}, 3)) << alpha;
    }
}

// The depth of an earlier picture decides pixel by pixel what is in front.
TEST_F(RenderTargets, GiveTheirDepthToLaterDrawing) {
    StartDisplay();
    for (const int bits : {16, 24}) {
        _TBRenderTarget* target = bdCreateRenderTarget(kWidth, kHeight, 32, bits, BTARGET_OWNBITS);
        bdSetRenderTarget(target, 0, 0, 0, 255, 1, BCLEAR_COLOUR | BCLEAR_DEPTH);
        // The target's depth becomes 0.2 in the left half and stays at the cleared 1 in the right.
        DrawRectangle(0, 0, 256, kHeight, {9, 9, 9}, 255, 0.2f);
        bdSetRenderTarget(nullptr, 0, 0, 0, 255, 1, BCLEAR_COLOUR | BCLEAR_DEPTH);
        DrawRectangle(0, 0, kWidth, kHeight, {0, 0, 200}, 255, 0.5f);
        bdEnableTextureMatrix(0, BTEXMATRIX_IDENTITY);
        ASSERT_TRUE(bSetRenderTargetAsZTexture(target, -1));
        bRenderState.stage[1].coordinate = 0;
        // By its own depth of 0.9 the red would be behind the blue everywhere. The target's depth
        // counts instead: 0.2 on the left is in front of 0.5, 1 on the right is behind it.
        DrawRectangle(0, 0, kWidth, kHeight, {200, 0, 0}, 255, 0.9f);
        Show();
        EXPECT_TRUE(Near(Pixel(100, 200), {200, 0, 0})) << bits;
        EXPECT_TRUE(Near(Pixel(400, 200), {0, 0, 200})) << bits;
        // No call here takes the target's depth off again; Show has to do it.
        DrawRectangle(0, 0, kWidth, kHeight, {0, 200, 0}, 255, 0.9f);
        Show();
        EXPECT_TRUE(Near(Pixel(400, 200), {0, 200, 0})) << "the flip ends it";
        bdDeleteRenderTarget(target);
    }
}
