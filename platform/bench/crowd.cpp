// The light of a crowd: 25 round figures of 3,900 vertices under six lights, 512 x 448, on one thread. For each
// kind of painter that works here, milliseconds of processor time with each vertex lit by itself and with the
// painter's own way, the least of 40 pictures each, and whether the pictures are the same.
//
//   bench_crowd
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <numbers>
#include <span>
#include <vector>

#include "console/gx.h"
#include "gx/paint.h"
#include "gx/workers.h"

namespace {

// ---- each vertex by itself ----

using Vector = std::array<float, 3>;
using Color = std::array<float, 4>;  // red, green, blue and alpha from 0 to 255

Color ToColor(GXColor c) { return {float(c.r), float(c.g), float(c.b), float(c.a)}; }
float Dot(const Vector& a, const Vector& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
// A vector without length stays zero instead of turning into NaN.
Vector Normalised(const Vector& v) {
    const float length = std::sqrt(Dot(v, v));
    return length > 0 ? Vector{v[0] / length, v[1] / length, v[2] / length} : Vector{};
}
// The last factor is 1 for a position, which the matrix then moves, and 0 for a normal, which it
// only turns.
Vector Multiply(const gx::Matrix& m, const float* v, float last) {
    auto row = [&](int i) { return m[i][0] * v[0] + m[i][1] * v[1] + m[i][2] * v[2] + m[i][3] * last; };
    return {row(0), row(1), row(2)};
}

// Of a light that shines as the game's diffuse ones do: GX_DF_CLAMP and GX_AF_SPOT.
float Amount(const GXLightObj& light, const Vector& position, const Vector& normal) {
    const Vector way = {light.position[0] - position[0], light.position[1] - position[1],
                        light.position[2] - position[2]};
    const Vector toLight = Normalised(way),
                 direction = {light.direction[0], light.direction[1], light.direction[2]};
    // A point behind the light counts as angle 0, which leaves only the constant term of the
    // strength.
    const float angle = std::max(Dot(direction, toLight), 0.0f), distance = std::sqrt(Dot(way, way));
    const float strength = light.angle[0] + angle * (light.angle[1] + angle * light.angle[2]);
    const float weakness = light.distance[0] + distance * (light.distance[1] + distance * light.distance[2]);
    // With angle {1, 0, 0} and distance {0, 0, 0.2}, a point 2 away has strength 1 and weakness
    // 0.8, so attenuation 1.25. The lower bound prevents a division by zero right at the light.
    const float attenuation = strength > 0 ? strength / std::max(weakness, 1e-9f) : 0;
    return std::max(Dot(toLight, normal), 0.0f) * attenuation;
}

// Takes the place of a painter's own lighting in main, so it has to fill the same layout: each
// vertex takes 2 + layout.values floats, of which only the four of the first raster colour are
// written here.
void LightOneByOne(const gx::TransformState& state, const gx::Layout& layout, const gx::SentVertex* vertices,
                   int count, float* corners) {
    const gx::Channel& channel = state.channels[0];
    for (const gx::SentVertex& vertex : std::span(vertices, count)) {
        const Vector position = Multiply(state.positionMatrices[vertex.matrix], vertex.position, 1);
        const Vector normal = Normalised(Multiply(state.normalMatrices[vertex.matrix], vertex.normal, 0));
        const Color material = ToColor(vertex.colors[0]);
        Color sum = ToColor(channel.ambient);
        for (int i = 0; i < 8; i++) {
            // Bit i of the mask switches light i on; the 63 from SetUp means lights 0 to 5.
            if (!(channel.color.lights >> i & 1)) continue;
            const float amount = Amount(state.lights[i], position, normal);
            const Color color = ToColor(state.lights[i].color);
            for (int shade = 0; shade < 4; shade++) sum[shade] += color[shade] * amount;
        }
        // The sum is limited once, after all lights, not light by light. Material 250 under a sum
        // of 102 gives 100; under a sum of 300 it stays 250.
        for (int shade = 0; shade < 4; shade++)
            corners[2 + layout.raster[0] + shade] = material[shade] * std::clamp(sum[shade], 0.0f, 255.0f) / 255;
        corners += 2 + layout.values;
    }
}

// ---- the crowd ----

constexpr int kWidth = 512, kHeight = 448, kFigures = 25, kBands = 13, kAround = 50;

void SetUp() {
    GXInit(nullptr, 0);
    GXClearVtxDesc();
    for (GXAttr attribute : {GX_VA_POS, GX_VA_NRM, GX_VA_CLR0}) GXSetVtxDesc(attribute, GX_DIRECT);
    // The last row makes w = -z. Depth then runs from -1 at z = -1 to 0 at z = -101, so the
    // figures at -8 to -10 lie well inside.
    const float projection[4][4] = {{1, 0, 0, 0}, {0, 1.14f, 0, 0}, {0, 0, -0.01f, -1.01f}, {0, 0, -1, 0}};
    GXSetProjection(projection, GX_PERSPECTIVE);
    GXSetViewport(0, 0, kWidth, kHeight, 0, 1);
    GXSetScissor(0, 0, kWidth, kHeight);
    GXSetZMode(true, GX_LEQUAL, true);
    GXSetTevOrder(0, GX_TEXCOORD_NULL, GX_TEXMAP_NULL, GX_COLOR0A0);
    GXSetChanAmbColor(GX_COLOR0A0, {40, 40, 40, 255});
    // The ambient colour comes from the register set above, the material from each vertex.
    GXSetChanCtrl(GX_COLOR0A0, true, GX_SRC_REG, GX_SRC_VTX, 63, GX_DF_CLAMP, GX_AF_SPOT);
    for (int i = 0; i < 6; i++) {  // three from far away, then three among the figures
        const float side = static_cast<float>(i % 3 - 1), away = i < 3 ? 1 << 20 : 3;
        GXLightObj light;
        GXInitLightColor(&light, {static_cast<uint8_t>(40 + 20 * i), 70, static_cast<uint8_t>(140 - 20 * i), 255});
        GXInitLightPos(&light, side * away, away, i < 3 ? away : -8);
        // The far lights keep their strength at every distance; the near ones weaken with 0.2
        // times its square.
        GXInitLightAttn(&light, 1, 0, 0, i < 3, 0, i < 3 ? 0 : 0.2f);
        GXLoadLightObjImm(&light, GX_LIGHT0 << i);
    }
}

// The point of a ball is its own normal.
void SendPoint(int band, int around) {
    constexpr float kPi = std::numbers::pi_v<float>;
    // Band 0 is the top pole and band 13 the bottom one, where all points around fall together.
    const float down = kPi * static_cast<float>(band) / kBands,
                turn = 2 * kPi * static_cast<float>(around) / kAround;
    const float x = std::sin(down) * std::cos(turn), y = std::cos(down), z = std::sin(down) * std::sin(turn);
    GXPosition3f32(x, y, z);
    GXNormal3f32(x, y, z);
    // The highest band, 13, gives 247 and the highest step around, 50, gives 250, so both still
    // fit a byte.
    GXColor4u8(250, static_cast<uint8_t>(band * 19), static_cast<uint8_t>(around * 5), 255);
}

void DrawFigure(float x, float y, float z) {
    const float place[3][4] = {{1, 0, 0, x}, {0, 1, 0, y}, {0, 0, 1, z}};
    GXLoadPosMtxImm(place, GX_PNMTX0);
    // The same matrix serves the normals: its turning part is the identity, and the shift doesn't
    // touch them.
    GXLoadNrmMtxImm(place, GX_PNMTX0);
    for (int band = 0; band < kBands; band++) {
        // 50 quads of two triangles make 300 vertices a band, and 13 bands make the 3,900 of a
        // figure.
        GXBegin(GX_TRIANGLES, GX_VTXFMT0, kAround * 6);
        for (int i = 0; i < kAround; i++)
            for (const auto& [down, on] : {std::pair{0, 0}, {0, 1}, {1, 0}, {1, 0}, {0, 1}, {1, 1}})
                SendPoint(band + down, i + on);
        GXEnd();
    }
}

using Picture = std::vector<uint32_t>;

double Milliseconds(const gx::Painter& painter, Picture* picture) {
    gx::SetPainter(painter, true);
    // The buffers are emptied before the clock starts, so only drawing is measured and no picture
    // shows through from the last one.
    std::memset(&gx::g_buffer.color, 0, sizeof gx::g_buffer.color);
    std::ranges::fill(std::span(gx::g_buffer.depth[0], gx::kBufferWidth * gx::kBufferHeight), gx::kFarDepth);
    const std::clock_t start = std::clock();
    // Five by five figures, 2 apart across and 1.8 apart upwards, at depths of 8, 9 and 10 in
    // turn.
    for (int i = 0; i < kFigures; i++)
        DrawFigure(static_cast<float>(i % 5 - 2) * 2, static_cast<float>(i / 5 - 2) * 1.8f, -8.0f - i % 3);
    // Must come before the clock is read and the picture copied, since drawing may not be finished
    // until then.
    GXDrawDone();
    const std::clock_t time = std::clock() - start;
    // Copies the first 448 rows at the full width of the buffer.
    picture->assign(gx::g_buffer.color[0], gx::g_buffer.color[kHeight]);
    return 1000.0 * static_cast<double>(time) / CLOCKS_PER_SEC;
}

}  // namespace

int main() {
    gx::SetWorkerCount(1);
    SetUp();
    int number = 0;
    for (const gx::Painter& painter : gx::Painters()) {
        double alone = 1e9, together = 1e9;
        bool same = true;
        for (int i = 0; i < 40; i++) {
            Picture expected, picture;
            // Both pictures use the same paintTile, so a difference between them comes from the
            // lighting alone.
            alone = std::min(alone, Milliseconds({painter.paintTile, LightOneByOne}, &expected));
            together = std::min(together, Milliseconds(painter, &picture));
            // One differing round is enough to report another picture at the end.
            same &= picture == expected;
        }
        std::printf("painter %d: one by one %6.2f ms, together %6.2f ms (%.2f), %s\n", ++number, alone, together,
                    together / alone, same ? "the same picture" : "ANOTHER PICTURE");
    }
}
