// The picture work of a busy frame, 512 x 448, in milliseconds: the median of 9 runs of 60 frames.
//
//   layers   10 quads over the whole picture, a 256 x 256 texture repeated twice each way, blended at one half
//   mesh     20,000 triangles with the same texture and a colour at each corner, depth tested and written
//   capture  the finished picture copied into a texture and drawn back over the whole picture
//   frame    all three
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <utility>
#include <vector>

#include "console/gx.h"
#include "gx/workers.h"

namespace {

constexpr int kWidth = 512, kHeight = 448, kGrid = 100, kLayers = 10, kTextureSize = 256;

enum Load { LAYERS = 1, MESH = 2, CAPTURE = 4 };

struct Vertex {
    float x, y, z, u, v;
    GXColor color;
};

void AddQuad(std::vector<Vertex>* out, float x0, float y0, float x1, float y1, float z, uint8_t alpha) {
    auto corner = [&](float x, float y) {
        float u = x + 1, v = y + 1;
        auto shade = [](float share) { return static_cast<uint8_t>(255 * (0.3f + 0.1f * share)); };
        out->push_back({x, y, z, u, v, {shade(u), 128, shade(v), alpha}});
    };
    for (auto [x, y] : {std::pair{x0, y0}, {x1, y0}, {x0, y1}, {x1, y0}, {x1, y1}, {x0, y1}}) corner(x, y);
}

std::vector<Vertex> MakeLayer(float z) {
    std::vector<Vertex> layer;
    AddQuad(&layer, -1, -1, 1, 1, z, 64);
    return layer;
}

std::vector<Vertex> MakeMesh() {
    std::vector<Vertex> mesh;
    auto at = [](int line) { return 2.0f * static_cast<float>(line) / kGrid - 1; };
    for (int y = 0; y < kGrid; y++)
        for (int x = 0; x < kGrid; x++)
            AddQuad(&mesh, at(x), at(y), at(x + 1), at(y + 1), static_cast<float>((x * 7 + y * 13) % 50) / 100,
                    128);
    return mesh;
}

void Draw(const std::vector<Vertex>& vertices) {
    GXBegin(GX_TRIANGLES, GX_VTXFMT0, static_cast<uint16_t>(vertices.size()));
    for (const Vertex& vertex : vertices) {
        GXPosition3f32(vertex.x, vertex.y, vertex.z);
        GXColor4u8(vertex.color.r, vertex.color.g, vertex.color.b, vertex.color.a);
        GXTexCoord2f32(vertex.u, vertex.v);
    }
    GXEnd();
}

void SetUpTransform() {
    const float place[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    const float projection[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, -1}, {0, 0, 0, 1}};
    GXLoadPosMtxImm(place, GX_PNMTX0);
    GXSetCurrentMtx(GX_PNMTX0);
    GXSetProjection(projection, GX_ORTHOGRAPHIC);
    GXSetViewport(0, 0, kWidth, kHeight, 0, 1);
    GXSetScissor(0, 0, kWidth, kHeight);
    GXSetCullMode(GX_CULL_NONE);
}

// Twice the texture times the vertex colour.
void SetUpPixels() {
    GXClearVtxDesc();
    GXSetVtxDesc(GX_VA_POS, GX_DIRECT);
    GXSetVtxDesc(GX_VA_CLR0, GX_DIRECT);
    GXSetVtxDesc(GX_VA_TEX0, GX_DIRECT);
    GXSetVtxAttrFmt(GX_VTXFMT0, GX_VA_POS, GX_POS_XYZ, GX_F32, 0);
    GXSetVtxAttrFmt(GX_VTXFMT0, GX_VA_CLR0, GX_CLR_RGBA, GX_RGBA8, 0);
    GXSetVtxAttrFmt(GX_VTXFMT0, GX_VA_TEX0, GX_TEX_ST, GX_F32, 0);
    GXSetNumChans(1);
    GXSetChanCtrl(GX_COLOR0A0, false, GX_SRC_REG, GX_SRC_VTX, GX_LIGHT_NULL, GX_DF_NONE, GX_AF_NONE);
    GXSetNumTexGens(1);
    GXSetTexCoordGen(GX_TEXCOORD0, GX_TG_MTX2x4, GX_TG_TEX0, GX_IDENTITY);
    GXSetNumTevStages(1);
    GXSetTevOrder(GX_TEVSTAGE0, GX_TEXCOORD0, GX_TEXMAP0, GX_COLOR0A0);
    GXSetTevColorIn(GX_TEVSTAGE0, GX_CC_ZERO, GX_CC_TEXC, GX_CC_RASC, GX_CC_ZERO);
    GXSetTevAlphaIn(GX_TEVSTAGE0, GX_CA_ZERO, GX_CA_TEXA, GX_CA_RASA, GX_CA_ZERO);
    GXSetTevColorOp(GX_TEVSTAGE0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, GX_TEVPREV);
    GXSetTevAlphaOp(GX_TEVSTAGE0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, GX_TEVPREV);
    GXSetAlphaCompare(GX_ALWAYS, 0, GX_AOP_AND, GX_ALWAYS, 0);
    GXSetCopyClear({}, 0xFFFFFF);
}

class Frame {
  public:
    Frame() : texels(kTextureSize * kTextureSize * 4), captured(kWidth * kHeight * 4) {
        for (size_t i = 0; i < texels.size(); i++)
            texels[i] = i % 64 < 32 && i % 2 == 0 ? 255 : uint8_t(i >> 5 ^ i / 997);
        GXInitTexObj(&picture, texels.data(), kTextureSize, kTextureSize, GX_TF_RGBA8, GX_REPEAT, GX_REPEAT, false);
        GXInitTexObj(&capture, captured.data(), kWidth, kHeight, GX_TF_RGBA8, GX_CLAMP, GX_CLAMP, false);
        GXSetTexCopySrc(0, 0, kWidth, kHeight);
        GXSetTexCopyDst(kWidth, kHeight, GX_TF_RGBA8);
    }

    void Show(int loads) {
        GXLoadTexObj(&picture, GX_TEXMAP0);
        Clear();
        if (loads & MESH) {
            GXSetZMode(true, GX_LESS, true);
            Draw(mesh);
            GXSetZMode(false, GX_ALWAYS, false);
        }
        if (loads & LAYERS) {
            GXSetBlendMode(GX_BM_BLEND, GX_BL_SRCALPHA, GX_BL_INVSRCALPHA, GX_LO_NOOP);
            for (int i = 0; i < kLayers; i++) Draw(layer);
            GXSetBlendMode(GX_BM_NONE, GX_BL_ONE, GX_BL_ZERO, GX_LO_NOOP);
        }
        if (loads & CAPTURE) {
            GXCopyTex(captured.data(), false);
            GXLoadTexObj(&capture, GX_TEXMAP0);
            Draw(layer);
        }
        GXDrawDone();
    }

  private:
    // A quad behind everything, as the engine clears.
    void Clear() {
        GXSetTevColorIn(GX_TEVSTAGE0, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO, GX_CC_ZERO);
        GXSetZMode(true, GX_ALWAYS, true);
        Draw(back);
        GXSetZMode(false, GX_ALWAYS, false);
        GXSetTevColorIn(GX_TEVSTAGE0, GX_CC_ZERO, GX_CC_TEXC, GX_CC_RASC, GX_CC_ZERO);
    }

    std::vector<uint8_t> texels, captured;
    GXTexObj picture, capture;
    std::vector<Vertex> layer = MakeLayer(0), back = MakeLayer(1), mesh = MakeMesh();
};

double Milliseconds(Frame* frame, int loads) {
    constexpr int kRuns = 9, kFrames = 60;
    std::vector<double> runs;
    for (int i = 0; i < 5; i++) frame->Show(loads);
    for (int run = 0; run < kRuns; run++) {
        auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < kFrames; i++) frame->Show(loads);
        std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        runs.push_back(time.count() / kFrames);
    }
    std::nth_element(runs.begin(), runs.begin() + kRuns / 2, runs.end());
    return runs[kRuns / 2];
}

}  // namespace

int main() {
    GXInit(nullptr, 0);
    SetUpTransform();
    SetUpPixels();
    Frame frame;
    std::printf("%d threads\n", gx::WorkerCount());
    for (auto [name, loads] : {std::pair{"layers", int(LAYERS)},
                               {"mesh", int(MESH)},
                               {"capture", int(CAPTURE)},
                               {"frame", LAYERS | MESH | CAPTURE}})
        std::printf("%-8s %7.3f ms\n", name, Milliseconds(&frame, loads));
}
