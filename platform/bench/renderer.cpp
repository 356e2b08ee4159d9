// The picture work of a busy frame, 512 x 448: milliseconds a frame, the median of 9 runs of 60 frames.
//
//   bench_renderer [THREADS [FILE.png]]
//
//   layers   10 quads over the whole picture, a 256 x 256 texture repeated twice each way, linear filter,
//            alpha blending at one half, no depth test
//   mesh     20,000 triangles (a 100 x 100 grid of quads over the whole picture), the same texture, its own
//            colour at each corner, texture x colour x 2 clamped, depth test less, depth written
//   capture  the finished picture copied into a texture and drawn back over the whole picture
//   frame    all of them
#include <png.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "console/gx.h"
#include "gx/paint.h"
#include "gx/workers.h"

namespace {

constexpr int kWidth = 512, kHeight = 448, kGrid = 100, kLayers = 10;
enum Loads { kLayersLoad = 1, kMeshLoad = 2, kCaptureLoad = 4 };

struct Vertex {
    float x, y, z;
    GXColor color;
    float u, v;
};

void AddQuad(std::vector<Vertex>* out, float x0, float y0, float x1, float y1, float z, float alpha) {
    auto corner = [&](float x, float y) {
        float u = x + 1, v = y + 1;
        auto byte = [](float value) { return static_cast<uint8_t>(value * 255 + 0.5f); };
        return Vertex{x, y, z, {byte(0.3f + 0.1f * u), 128, byte(0.3f + 0.1f * v), byte(alpha)}, u, v};
    };
    for (auto [x, y] : {std::pair{x0, y0}, {x1, y0}, {x0, y1}, {x1, y0}, {x1, y1}, {x0, y1}})
        out->push_back(corner(x, y));
}

void Draw(const std::vector<Vertex>& vertices) {
    GXBegin(GX_TRIANGLES, GX_VTXFMT0, static_cast<uint16_t>(vertices.size()));
    for (const Vertex& v : vertices) {
        GXPosition3f32(v.x, v.y, v.z);
        GXColor4u8(v.color.r, v.color.g, v.color.b, v.color.a);
        GXTexCoord2f32(v.u, v.v);
    }
    GXEnd();
}

void SetUp() {
    GXInit(nullptr, 0);
    GXClearVtxDesc();
    for (GXAttr attribute : {GX_VA_POS, GX_VA_CLR0, GX_VA_TEX0}) GXSetVtxDesc(attribute, GX_DIRECT);
    // The loads count depth from -1 to 1 and upwards; the console counts it from -1 to 0.
    const float projection[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0.5f, -0.5f}, {0, 0, 0, 1}};
    GXSetProjection(projection, GX_ORTHOGRAPHIC);
    GXSetViewport(0, 0, kWidth, kHeight, 0, 1);
    GXSetScissor(0, 0, kWidth, kHeight);
    GXSetCullMode(GX_CULL_NONE);
    GXSetZCompLoc(false);
    GXSetAlphaCompare(GX_GREATER, 0, GX_AOP_OR, GX_GREATER, 0);
    GXSetTevOrder(0, GX_TEXCOORD0, GX_TEXMAP0, GX_COLOR0A0);
    GXSetTevColorIn(0, GX_CC_ZERO, GX_CC_TEXC, GX_CC_RASC, GX_CC_ZERO);
    GXSetTevAlphaIn(0, GX_CA_ZERO, GX_CA_TEXA, GX_CA_RASA, GX_CA_ZERO);
    GXSetTevColorOp(0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, GX_TEVPREV);
    GXSetTevAlphaOp(0, GX_TEV_ADD, GX_TB_ZERO, GX_CS_SCALE_2, GX_TEVPREV);
    GXSetTexCopySrc(0, 0, kWidth, kHeight);
    GXSetTexCopyDst(kWidth, kHeight, GX_TF_RGBA8);
}

// An RGBA8 texture: tiles of 4 x 4, first all alphas and reds, then all greens and blues.
std::vector<uint8_t> MakeTexels() {
    std::vector<uint8_t> texels(256 * 256 * 4);
    for (int i = 0; i < 256 * 256; i++) {
        int x = i % 256, y = i / 256;
        uint8_t* tile = &texels[(y / 4 * 64 + x / 4) * 64 + (y % 4 * 4 + x % 4) * 2];
        auto component = [&](int c) { return static_cast<uint8_t>((i >> (c * 3)) ^ y); };
        tile[0] = 255, tile[1] = component(0), tile[32] = component(1), tile[33] = component(2);
    }
    return texels;
}

struct Bench {
    std::vector<uint8_t> texels = MakeTexels(), capture = std::vector<uint8_t>(kWidth * kHeight * 4);
    GXTexObj texture, captured;
    std::vector<Vertex> clear, layer, mesh;

    Bench() {
        GXInitTexObj(&texture, texels.data(), 256, 256, GX_TF_RGBA8, GX_REPEAT, GX_REPEAT, false);
        GXInitTexObj(&captured, capture.data(), kWidth, kHeight, GX_TF_RGBA8, GX_CLAMP, GX_CLAMP, false);
        AddQuad(&clear, -1, -1, 1, 1, 1, 0);
        AddQuad(&layer, -1, -1, 1, 1, 0, 0.25f);
        for (int y = 0; y < kGrid; y++)
            for (int x = 0; x < kGrid; x++)
                AddQuad(&mesh, x * 2.0f / kGrid - 1, y * 2.0f / kGrid - 1, (x + 1) * 2.0f / kGrid - 1,
                        (y + 1) * 2.0f / kGrid - 1, ((x * 7 + y * 13) % 50) / 100.0f, 0.5f);
    }

    void Clear() const {
        GXSetZMode(true, GX_ALWAYS, true);
        GXSetAlphaCompare(GX_ALWAYS, 0, GX_AOP_OR, GX_ALWAYS, 0);
        GXSetBlendMode(GX_BM_BLEND, GX_BL_ZERO, GX_BL_ZERO, GX_LO_NOOP);
        Draw(clear);
        GXSetAlphaCompare(GX_GREATER, 0, GX_AOP_OR, GX_GREATER, 0);
    }

    void Frame(int loads) {
        GXLoadTexObj(&texture, GX_TEXMAP0);
        Clear();
        GXSetBlendMode(GX_BM_NONE, GX_BL_ONE, GX_BL_ZERO, GX_LO_NOOP);
        if (loads & kMeshLoad) {
            GXSetZMode(true, GX_LESS, true);
            Draw(mesh);
        }
        GXSetZMode(true, GX_ALWAYS, false);
        if (loads & kLayersLoad) {
            GXSetBlendMode(GX_BM_BLEND, GX_BL_SRCALPHA, GX_BL_INVSRCALPHA, GX_LO_NOOP);
            for (int i = 0; i < kLayers; i++) Draw(layer);
            GXSetBlendMode(GX_BM_NONE, GX_BL_ONE, GX_BL_ZERO, GX_LO_NOOP);
        }
        if (loads & kCaptureLoad) {
            GXLoadTexObj(&captured, GX_TEXMAP0);
            GXCopyTex(capture.data(), false);
            Draw(layer);
        }
        GXDrawDone();
    }

    double Milliseconds(int loads) {
        std::vector<double> runs;
        for (int i = 0; i < 5; i++) Frame(loads);
        for (int run = 0; run < 9; run++) {
            auto start = std::chrono::steady_clock::now();
            for (int i = 0; i < 60; i++) Frame(loads);
            std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            runs.push_back(time.count() / 60);
        }
        std::nth_element(runs.begin(), runs.begin() + 4, runs.end());
        return runs[4];
    }
};

void WritePicture(const char* file) {
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = kWidth;
    image.height = kHeight;
    image.format = PNG_FORMAT_RGBA;
    std::vector<uint32_t> pixels;
    for (int y = 0; y < kHeight; y++)
        for (int x = 0; x < kWidth; x++) pixels.push_back(gx::g_buffer.color[y][x] | 0xFF000000);
    png_image_write_to_file(&image, file, 0, pixels.data(), 0, nullptr);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc > 1 && std::atoi(argv[1]) > 0) gx::SetWorkerCount(std::atoi(argv[1]));
    std::printf("%d threads\n", gx::WorkerCount());
    SetUp();
    Bench bench;
    for (auto [name, loads] : {std::pair{"layers", 1}, {"mesh", 2}, {"capture", 4}, {"frame", 7}}) {
        std::printf("%-8s %7.3f ms\n", name, bench.Milliseconds(loads));
        if (argc > 2) WritePicture((argv[2] + std::string(".") + name + ".png").c_str());
    }
}
