/*
 * Shows a texture as a flat picture on the screen, with loading and deleting passed on to the
 * texture code. bdDrawSplash opens a scene if none is running, sets the states and projection it
 * needs, draws one quad through DrawPicture, and then puts everything back.
 */
#include "bDisplay/splash.h"

#include "bDisplay/display.h"
#include "bDisplay/primitive.h"
#include "bDisplay/view.h"
#include "bKernel/log.h"

_TBSplash* bLoadSplashByCRC(_TBPackageIndex* package, NameCRC nameCRC) {
    bkPrintf("bLoadSplashByCRC -> %d\n", int32_t(nameCRC));
    return bLoadTextureByCRC(package, nameCRC);
}

void bDeleteSplash(_TBSplash* splash) { bDeleteTexture(splash); }

NameCRC bdFixSplashCRC(NameCRC nameCRC) { return nameCRC; }

static void DrawPicture(_TBSplash* splash, int x, int y) {
    // The origin is the middle of the screen, with y upwards. An x of -1 centres the picture both
    // ways and ignores y; otherwise x and y count from the top left corner. On a display 640 wide,
    // x = 0 gives -320.
    const float left = x == -1 ? -(splash->width >> 1) : x - bDisplayInfo.halfWidth;
    const float top = x == -1 ? splash->height >> 1 : bDisplayInfo.halfHeight - y;
    _TBPrimVertex vertices[4];
    for (int corner = 0; corner < 4; ++corner) {
        // The two bits of the corner number give top left, bottom left, top right, bottom right,
        // the order a strip needs.
        const int right = corner >> 1, bottom = corner & 1;
        vertices[corner] = {.x = left + right * splash->width,
                            .y = top - bottom * splash->height,
                            .z = 1,
                            .r = 127,
                            .g = 127,
                            .b = 127,
                            .a = 127,
                            .u = float(right),
                            .v = float(bottom)};
    }
    bdSetTexture(0, splash);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, vertices, 4);
}

void bdDrawSplash(_TBSplash* splash, int x, int y, uint32_t) {
    const bool ownScene = !bDisplayInfo.inScene;
    // Only a scene begun here is ended here. If it cannot begin, nothing has been pushed yet and
    // nothing is drawn.
    if (ownScene && !bdBeginScene()) return;

    // Clamping keeps filtering from mixing in the opposite edge, and the depth test lets the
    // picture cover whatever was drawn before.
    constexpr _TBRenderStateSetting kStates[] = {{BRENDERSTATE_WRAP, BWRAP_CLAMP},
                                                 {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                                                 {BRENDERSTATE_LIGHTING, 0},
                                                 {BRENDERSTATE_CULL, BCULL_NONE}};
    for (const auto& [state, value] : kStates) bdPushRenderState(state, value);
    bdPushProjectionMode(BPROJECTION_SCREEN);
    bdSetIdentityObjectMatrix();
    DrawPicture(splash, x, y);
    bdPopProjectionMode();
    for (const auto& [state, value] : kStates) bdPopRenderState(state);

    if (ownScene) bdEndScene();
}
