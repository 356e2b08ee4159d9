// An engine with an open display, whose pictures a test can look at.
#pragma once

#include <algorithm>
#include <cstdio>
#include <ostream>

#include "bDisplay/display.h"
#include "bDisplay/primitive.h"
#include "bDisplay/renderState.h"
#include "bDisplay/renderTarget.h"
#include "bDisplay/view.h"
#include "discTest.h"

struct Rgb {
    int r = 0, g = 0, b = 0;
    friend std::ostream& operator<<(std::ostream& out, const Rgb& c) {
        return out << '(' << c.r << ' ' << c.g << ' ' << c.b << ')';
    }
};

inline testing::AssertionResult Near(const Rgb& actual, const Rgb& expected, int tolerance = 2) {
    const int difference = std::max(
        {std::abs(actual.r - expected.r), std::abs(actual.g - expected.g), std::abs(actual.b - expected.b)});
    if (difference <= tolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "expected " << expected << ", got " << actual;
}

class DisplayTest : public DiscTest {
  protected:
    static constexpr int kWidth = 512, kHeight = 448;

    void StartDisplay(const char* pads = "") {
        Start(pads);
        LogOf([] { ASSERT_TRUE(bdOpenDisplay(kWidth, kHeight, 24, 24, BDISPLAY_NTSC)); });
        bdSetupView();
        bdBeginScene();
    }

    ~DisplayTest() override {
        if (bDisplayInfo.flags & BDISPLAY_OPEN) bdCloseDisplay();
    }

    // Ends the frame and begins the next one, which starts black.
    void Show() {
        bdEndScene();
        bdFlip(0, 0, 0, 128, 0);
        m_picture = HostShownPicture();
        bdBeginScene();
    }

    // What a scene may leave behind it. A tool's picture shows all the same.
    static void LeaveSceneStates() {
        bdSetFogRange(0, 0.1f);
        bdSetFogColour(0, 255, 0);
        for (const EBRenderState state : {BRENDERSTATE_FOG, BRENDERSTATE_LIGHTING}) bdSetRenderState(state, 1);
        bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    }

    // Of the picture shown last, from its top-left corner.
    Rgb Pixel(int x, int y) const {
        const uint8_t* pixel = &m_picture.rgb.at((size_t(y) * m_picture.width + x) * 3);
        return {pixel[0], pixel[1], pixel[2]};
    }

  private:
    HostPicture m_picture;
};

// A rectangle of the screen in display pixels from the top-left corner, in strip order.
inline void DrawRectangle(int x, int y, int width, int height, Rgb colour, int alpha = 255, float z = 0.5f) {
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        corners[i] = {.x = float(x - bDisplayInfo.halfWidth + (i & 2 ? width : 0)),
                      .y = float(bDisplayInfo.halfHeight - y - (i & 1 ? height : 0)),
                      .z = z,
                      .r = uint8_t(colour.r),
                      .g = uint8_t(colour.g),
                      .b = uint8_t(colour.b),
                      .a = uint8_t(alpha),
                      .u = float(i >> 1),
                      .v = float(i & 1)};
    }
    bdPushProjectionMode(BPROJECTION_SCREEN);
    bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
    bdPopProjectionMode();
}
