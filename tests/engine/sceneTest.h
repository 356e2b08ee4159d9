// A lit place whose boxes tell where one looks: red ahead of the start, green to its right, blue behind, yellow to
// its left, on a chequered floor.
#pragma once

#include "bActor/light.h"
#include "bDisplay/texture.h"
#include "bMaths/vector.h"
#include "displayTest.h"
#include "pictures/textures.h"

// StartScene goes before DrawScene: it makes the floor's texture and switches on the lighting that
// the normals from DrawFace are for. The lights themselves are left to the test, as none is
// created here.
class SceneTest : public DisplayTest {
  protected:
    static constexpr Rgb kRed = {100, 0, 0}, kGreen = {0, 100, 0}, kBlue = {0, 0, 100}, kYellow = {100, 100, 0};

    void StartScene(const char* pads = "") {
        StartDisplay(pads);
        m_floorImage = MakeTexture({{},
                                    {"rgb565", "64x64", "fill:606060",
                                     "box:c0c0c0:flat:corner=0:size=1:w=0.5:h=0.5:x=-0.5:y=-0.5",
                                     "box:c0c0c0:flat:corner=0:size=1:w=0.5:h=0.5:x=0.5:y=0.5"}})
                           .bytes;
        // A failed ASSERT leaves only StartScene, so the calling test would run on with lighting
        // still off.
        ASSERT_TRUE(bReadTextureImage(&m_floor, m_floorImage));
        bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
    }
    ~SceneTest() override { bReleaseTexture(&m_floor); }

    void DrawScene() {
        const float ground = -20;
        bdSetTexture(0, &m_floor);
        // Eight by eight tiles of 100 cover -400 to 400 both ways. Their height of -20 is also
        // where DrawBox puts the underside of its boxes.
        for (float x = -400; x < 400; x += 100) {
            for (float z = -400; z < 400; z += 100)
                DrawFace({x, ground, z}, {0, 0, 100}, {100, 0, 0}, {128, 128, 128});
        }
        bdSetTexture(0, nullptr);
        DrawBox(0, 100, kRed);
        DrawBox(100, 0, kGreen);
        DrawBox(0, -100, kBlue);
        DrawBox(-100, 0, kYellow);
    }

    struct Vector {
        float x, y, z;
    };

    // The normal is across from the first side to the second.
    static void DrawFace(Vector corner, Vector a, Vector b, Rgb colour) {
        // For a floor tile, (0, 0, 100) across (100, 0, 0) gives (0, 10000, 0), which is shortened
        // to (0, 1, 0), straight up. Swapping the sides would turn the normal down.
        float normal[3] = {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
        bmVectorNorm(normal, normal);
        _TBPrimVertex corners[4];
        for (int i = 0; i < 4; ++i) {
            // The high bit of i steps along a and the low bit along b, so the order is corner,
            // corner + b, corner + a, then the opposite one. The same steps serve as texture
            // coordinates.
            const float s = float(i >> 1), t = float(i & 1);
            corners[i] = {corner.x + s * a.x + t * b.x,
                          corner.y + s * a.y + t * b.y,
                          corner.z + s * a.z + t * b.z,
                          normal[0],
                          normal[1],
                          normal[2],
                          uint8_t(colour.r),
                          uint8_t(colour.g),
                          uint8_t(colour.b),
                          255,
                          s,
                          t};
        }
        bdDrawPrimitive(BPRIMKIND_QUADS, corners, 4);
    }

    // 40 wide, standing on the floor.
    static void DrawBox(float x, float z, Rgb colour) {
        // Three faces start at the low corner and three at the opposite one with reversed sides.
        // The order of each pair makes the normal point outwards: up across right gives -z for the
        // face at z - 20.
        const Vector low = {x - 20, -20, z - 20}, high = {x + 20, 20, z + 20};
        const Vector right = {40, 0, 0}, up = {0, 40, 0}, ahead = {0, 0, 40};
        const Vector left = {-40, 0, 0}, down = {0, -40, 0}, back = {0, 0, -40};
        DrawFace(low, up, right, colour);
        DrawFace(low, right, ahead, colour);
        DrawFace(low, ahead, up, colour);
        DrawFace(high, left, down, colour);
        DrawFace(high, back, left, colour);
        DrawFace(high, down, back, colour);
    }

  private:
    std::vector<uint8_t> m_floorImage;
    _TBTexture m_floor;
};
