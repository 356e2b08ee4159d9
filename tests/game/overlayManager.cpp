/*
 * Draws plain shapes through the overlay manager and reads single pixels back, to check order,
 * blending, placing, grouping and turning. StartOverlays has to come first in a test, as it makes
 * the display, the manager and the set that most shapes go into. At then draws everything as it is
 * at that moment, so a test can change an overlay and look again without an update. Only tasks and
 * fades that take time need the manager's Update.
 */
#include "overlays/overlayManager.h"

#include <numbers>

#include "core/frameInfo.h"
#include "engine/displayTest.h"
#include "overlays/shapeOverlay.h"
#include "overlays/textureOverlay.h"

namespace {

// What full red and full green look like when read back. Rectangle divides by the same 117 and
// 127, so these colours become 1 there.
constexpr Rgb kRed = {117, 0, 0}, kGreen = {0, 127, 0}, kBlack = {};

}  // namespace

class OverlayManager : public DisplayTest {
  protected:
    void StartOverlays() {
        StartDisplay();
        m_manager = std::make_unique<QGM_OverlayManager>();
        m_set = AddSet();
    }
    ~OverlayManager() override { m_manager.reset(); }

    // Sets are made with new, as a test may delete one while the manager goes on drawing.
    QGM_OverlaySet* AddSet(float dimAlpha = 0) {
        return m_manager->AddOverlaySet(new QGM_OverlaySet(dimAlpha, "Set", QGM_SET_VISIBLE | QGM_SET_ACTIVE));
    }
    // Has no texture. The colour is given as the pixel should read and is turned into parts of
    // full strength.
    static QGM_TextureOverlay* Rectangle(float x, float y, float width, float height, Rgb colour, float alpha = 1,
                                         uint32_t style = 0) {
        return new QGM_TextureOverlay(x, y, width, height, nullptr, float(colour.r) / 117, float(colour.g) / 127,
                                      float(colour.b) / 127, alpha, style, 0);
    }
    // Of the screen's own axes.
    Rgb At(int x, int y) {
        // Draws afresh on each call. The origin is the middle of the screen and y grows upwards,
        // while rows of pixels count downwards: y = 100 reads a row 100 above the middle.
        m_manager->Draw();
        Show();
        return Pixel(kWidth / 2 + x, kHeight / 2 - y);
    }

    std::unique_ptr<QGM_OverlayManager> m_manager;
    QGM_OverlaySet* m_set = nullptr;
};

TEST_F(OverlayManager, OnlyThePauseMenuMovesWhilePaused) {
    StartOverlays();
    const auto addMoving = [](QGM_OverlaySet* set) {
        QGM_Overlay* overlay = set->AddOverlay(Rectangle(0, 0, 20, 20, kRed));
        overlay->AlterToIdx(QGM_INFO_POSITION, QGM_X, 100, 1);
        return overlay;
    };
    QGM_OverlaySet* menu = AddSet();
    menu->SetScreenFxTerminator(1);
    // The menu has to be in front, because newer sets otherwise lie behind older ones. During the
    // pause it moves on and the set behind it stands still.
    m_manager->ForceSetToFront(menu);
    const QGM_Overlay *below = addMoving(m_set), *above = addMoving(menu);
    m_manager->SetPaused(1);
    m_manager->Update();
    EXPECT_EQ(below->GetInfoIdx(QGM_INFO_POSITION, QGM_X), 0);
    EXPECT_GT(above->GetInfoIdx(QGM_INFO_POSITION, QGM_X), 0);
    m_manager->SetPaused(0);
    m_manager->Update();
    EXPECT_GT(below->GetInfoIdx(QGM_INFO_POSITION, QGM_X), 0);
}

TEST_F(OverlayManager, DrawsTheOldestOnTop) {
    StartOverlays();
    m_set->AddOverlay(Rectangle(0, 0, 20, 20, kRed));
    // Added later, so it lies under the red one until the order is reversed or it is forced to the
    // front.
    QGM_Overlay* green = m_set->AddOverlay(Rectangle(0, 0, 20, 20, kGreen));
    EXPECT_TRUE(Near(At(0, 0), kRed));
    m_set->SetDrawReverse(1);
    EXPECT_TRUE(Near(At(0, 0), kGreen));
    m_set->SetDrawReverse(0);
    m_set->ForceOverlayToFront(green);
    EXPECT_TRUE(Near(At(0, 0), kGreen));

    QGM_OverlaySet* newer = AddSet();
    newer->AddOverlay(Rectangle(0, 0, 20, 20, kRed));
    EXPECT_TRUE(Near(At(0, 0), kGreen));
    m_manager->ForceSetToFront(newer);
    EXPECT_TRUE(Near(At(0, 0), kRed));
    // Deleting the set is enough to take it out of the drawing, and the older set shows again.
    delete newer;
    EXPECT_TRUE(Near(At(0, 0), kGreen));
}

TEST_F(OverlayManager, BlendsAndDims) {
    const Rgb grey = {60, 60, 60};
    // Half red over grey gives (117 + 60) / 2 = 88 and 60 / 2 = 30. An overlay's alpha counts only
    // with the blended style, but the set's alpha counts without it. Adding gives 117 + 60 = 177;
    // subtracting stops at 0 for red and leaves the other 60s.
    const struct {
        uint32_t style;
        float alpha, setAlpha;
        Rgb colour;
    } cases[] = {
        {0, 0.5f, 1, kRed},
        {QGM_STYLE_BLENDED, 0.5f, 1, {88, 30, 30}},
        {0, 1, 0.5f, {88, 30, 30}},
        {QGM_STYLE_ADDITIVE, 1, 1, {177, 60, 60}},
        {QGM_STYLE_SUBTRACTIVE, 1, 1, {0, 60, 60}},
    };
    StartOverlays();
    // In a newer set, and so behind everything in m_set.
    AddSet()->AddOverlay(Rectangle(0, 0, 40, 40, grey));
    for (const auto& c : cases) {
        QGM_Overlay* overlay = m_set->AddOverlay(Rectangle(0, 0, 20, 20, kRed, c.alpha, c.style));
        // A fade without duration or delay takes effect at once, so no update is needed before
        // drawing.
        m_set->AlphaFade(c.setAlpha, 0, 0);
        EXPECT_TRUE(Near(At(0, 0), c.colour)) << c.style << ' ' << c.setAlpha;
        delete overlay;
    }
    // The overlays of the cases are gone and only the grey one is left. An empty set in front with
    // a dimming of 0.5 halves its 60 to 30.
    m_manager->ForceSetToFront(AddSet(0.5f));
    EXPECT_TRUE(Near(At(0, 0), {30, 30, 30}));
}

TEST_F(OverlayManager, PlacesOverlaysByTheirEdges) {
    // Each covers the point (100, 50), where its edge or middle lies, towards one side only.
    const struct {
        uint32_t style;
        int x, y;  // a point inside
    } cases[] = {{QGM_STYLE_LEFT, 155, 50},
                 {QGM_STYLE_RIGHT, 45, 50},
                 {QGM_STYLE_BOTTOM, 100, 65},
                 {QGM_STYLE_TOP, 100, 35}};
    StartOverlays();
    for (const auto& c : cases) {
        QGM_Overlay* overlay = m_set->AddOverlay(Rectangle(100, 50, 30, 20, kRed, 1, c.style));
        // Doubles the width from 30 to 60 while the chosen edge stays put: from the left edge at
        // 100 it reaches 160, so 155 is inside. Its mirror point 45 stays black. The height
        // remains 20.
        overlay->SetInfo(QGM_INFO_SCALE, 2, 1, 0, 0);
        EXPECT_TRUE(Near(At(c.x, c.y), kRed)) << c.style;
        EXPECT_TRUE(Near(At(200 - c.x, 100 - c.y), kBlack)) << c.style;
        delete overlay;
    }
}

TEST_F(OverlayManager, GroupsMoveTogether) {
    StartOverlays();
    auto* parent = new QGM_Overlay(50, 0);
    QGM_Overlay* child = m_set->AddOverlay(Rectangle(10, 0, 10, 10, kRed));
    m_set->AddOverlay(parent);
    child->SetParent(parent);
    // The offset of the whole set is added to the parent's 50 and the child's 10, which gives (60,
    // 100).
    m_set->SetInfo(QGM_INFO_POSITION, 0, 100, 0, 0);
    EXPECT_TRUE(Near(At(60, 100), kRed));
    // The scale works on the child's distance and size: its middle goes to 50 + 3 * 10 = 80 and
    // its width to 30. It now covers 65 to 95 across and 85 to 115 upwards.
    parent->SetInfo(QGM_INFO_SCALE, 3, 3, 0, 0);
    EXPECT_TRUE(Near(At(90, 110), kRed));
    parent->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
    EXPECT_TRUE(Near(At(90, 110), kBlack));
    EXPECT_TRUE(Near(At(10, 0), kBlack));

    delete parent;  // its place is taken by the root
    child->SetInfo(QGM_INFO_POSITION, 10, 0, 0, 0);
    EXPECT_TRUE(Near(At(10, 100), kRed));
    child->SetInfoIdx(QGM_INFO_COLOUR, 3, 0);
    EXPECT_TRUE(Near(At(10, 100), kBlack));
}

TEST_F(OverlayManager, TurnedOverlaysNarrow) {
    StartOverlays();
    QGM_Overlay* overlay = m_set->AddOverlay(Rectangle(0, 0, 100, 100, kRed));
    for (const int axis : {0, 1}) {
        const int x = axis == 1, y = axis == 0;  // along which it narrows
        overlay->SetInfo(QGM_INFO_ROTATION, 0, 0, 0, 0);
        // The cosine of 60 degrees is 0.5, so the half width of 50 shrinks to 25: 22 is inside and
        // 28 outside. Along the axis itself nothing shrinks, and 45 is still covered.
        overlay->SetInfoIdx(QGM_INFO_ROTATION, axis, std::numbers::pi_v<float> / 3);  // to half its size
        EXPECT_TRUE(Near(At(22 * x, 22 * y), kRed)) << axis;
        EXPECT_TRUE(Near(At(-22 * x, -22 * y), kRed)) << axis;
        EXPECT_TRUE(Near(At(28 * x, 28 * y), kBlack)) << axis;
        EXPECT_TRUE(Near(At(45 * y, 45 * x), kRed)) << axis;
    }
}

TEST_F(OverlayManager, DepthCountsInPerspective) {
    StartOverlays();
    m_manager->SetProjectionMode(BPROJECTION_PERSPECTIVE);
    QGM_Overlay* overlay = m_set->AddOverlay(Rectangle(0, 0, 100, 100, kRed));
    // A greater depth makes it smaller. Here the half width of 50 still reaches 40; at 800 it no
    // longer does, but the middle is covered.
    overlay->SetInfo(QGM_INFO_POSITION, 0, 0, 400, 0);
    EXPECT_TRUE(Near(At(40, 0), kRed));
    overlay->SetInfo(QGM_INFO_POSITION, 0, 0, 800, 0);
    EXPECT_TRUE(Near(At(40, 0), kBlack));
    EXPECT_TRUE(Near(At(10, 0), kRed));
}

TEST_F(OverlayManager, FillsRingsClockwise) {
    StartOverlays();
    auto* ring = new QGM_CircleOverlay(0, 40, 30, 4, 1, 1, 0, 0, 1, 0);
    m_set->AddOverlay(ring);
    // Shows less than 2 does: the upper right is filled and the lower right is not, so a number
    // this high is not simply taken as full. With 2 the filling has gone from the top down the
    // right side, but not on to the left.
    ring->SetNoOfSegmentsFilled(5);
    EXPECT_TRUE(Near(At(8, 88), kRed));  // its centre lies at (0, 80)
    EXPECT_TRUE(Near(At(8, 72), kBlack));
    ring->SetNoOfSegmentsFilled(2);
    EXPECT_TRUE(Near(At(8, 72), kRed));
    EXPECT_TRUE(Near(At(-8, 72), kBlack));
}

TEST_F(OverlayManager, FillsBatteries) {
    // Nine of ten leaves the right end empty. A maximum of 0 counts as full instead of being
    // divided by.
    const struct {
        int value, max;
        Rgb left, right;  // beside the middle part, where only the bar can be
    } cases[] = {{0, 10, kBlack, kBlack}, {9, 10, kRed, kBlack}, {10, 10, kRed, kRed}, {1, 0, kRed, kRed}};
    StartOverlays();
    auto* battery =
        new QGM_BatteryOverlay(m_set, nullptr, nullptr, nullptr, nullptr, 0, 50, 100, 20, 0, 10, 1, 0, 0, 1, 0);
    m_set->AddOverlay(battery);
    g_frame.m_frameTime = 1;  // its parts have faded in
    m_manager->Update();
    // Time is cleared again, as g_frame is shared with other tests.
    g_frame = {};
    for (const auto& c : cases) {
        battery->SetCurrentValue(c.value);
        battery->SetMaxValue(c.max);
        EXPECT_TRUE(Near(At(-42, 50), c.left)) << &c - cases;
        EXPECT_TRUE(Near(At(37, 50), c.right)) << &c - cases;
    }
}
