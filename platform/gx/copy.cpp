// Order, and copies out of the embedded frame buffer.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "frameBuffer.h"
#include "gx/paint.h"
#include "gx/texture.h"
#include "gx/workers.h"
#include "service.h"

namespace gx {
namespace {

// The settings that the GXSet functions leave for GXCopyDisp and GXCopyTex, which read them only
// when a copy is made. GXInit puts these defaults back. Once set by a call, both source rectangles
// are already cut to the buffer, so the copies index it without further checks.
struct Copies {
    uint32_t clearColor = 0, clearDepth = kFarDepth;
    Rectangle displaySource = {0, 0, 640, 480}, textureSource = {0, 0, 640, 480};
    int displayWidth = 640;
    float displayScale = 1;
    int textureWidth = 0, textureHeight = 0;
    GXTexFmt textureFormat = GX_TF_RGBA8;
} s_copies;
uint16_t s_token = 0;

// Right and bottom are exclusive: left 16 and width 32 give right 48. What lies beyond the buffer
// is cut off here, and a rectangle wholly outside comes out empty, which both copies test for.
Rectangle RectangleOf(uint16_t left, uint16_t top, uint16_t width, uint16_t height) {
    return Rectangle{left, top, left + width, top + height}.And({0, 0, kBufferWidth, kBufferHeight});
}

// Rounds up, so a part of a line counts as a whole one: 3 source lines at a scale of 1.5 make 5.
// An empty source gives 0.
int DisplayLines() {
    const Rectangle& source = s_copies.displaySource;
    return static_cast<int>(std::ceil(static_cast<float>(source.bottom - source.top) * s_copies.displayScale));
}

bool IsDepth(GXTexFmt format) { return format == GX_TF_Z8 || format == GX_TF_Z16 || format == GX_TF_Z24X8; }

// Rows from and to count from the top of the area, so bands can clear their own rows at the same
// time. Colour bits outside the write mask keep their old value, and depth is touched only while
// depth writes are on.
void Clear(const Rectangle& area, int from, int to) {
    uint32_t mask = g_state.WriteMask();
    int width = area.right - area.left;
    for (int y = area.top + from; y < area.top + to; y++) {
        uint32_t *colors = &g_buffer.color[y][area.left], *depths = &g_buffer.depth[y][area.left];
        for (int x = 0; x < width; x++) colors[x] = (colors[x] & ~mask) | (s_copies.clearColor & mask);
        if (g_state.depthWrite) std::fill_n(depths, width, s_copies.clearDepth);
    }
}

void Start() {
    // Goes first because it finishes the pending painting, which would otherwise land in the
    // buffer after it is zeroed.
    GXInit(nullptr, 0);
    std::memset(&g_buffer, 0, sizeof g_buffer);
}

const Device s_device{{.start = Start}};

}  // namespace
}  // namespace gx

using namespace gx;

GXFifoObj* GXInit(void* base, uint32_t size) {
    static GXFifoObj fifo;
    fifo = {base, size};
    FinishPainting();
    g_state = {};
    // Without this the next draw could go on using the record captured before the reset, as
    // StateIndex compares no settings.
    g_pixelStateChanged = true;
    s_copies = {};
    s_token = 0;
    return &fifo;
}

void GXDrawDone() { FinishPainting(); }
void GXFlush() {}
void GXPixModeSync() {}
void GXInvalidateVtxCache() {}

void GXSetDrawSync(uint16_t token) { s_token = token; }

uint16_t GXReadDrawSync() {
    // GXSetDrawSync stores its token at once, without waiting for the draws before it. Finishing
    // them here keeps the order: whoever sees the token also finds those draws done.
    FinishPainting();
    ServicePoint();
    return s_token;
}

// The buffer keeps its full depth of colour, and the picture is neither filtered nor split into fields.
void GXSetPixelFmt(GXPixelFmt, GXZFmt16) {}
void GXSetFieldMode(bool, bool) {}
void GXSetCopyFilter(bool, const uint8_t (*)[2], bool, const uint8_t*) {}
void GXSetDispCopyGamma(GXGamma) {}

void GXSetCopyClear(GXColor color, uint32_t depth) {
    s_copies.clearColor = Pack(color);
    s_copies.clearDepth = std::min(depth, kFarDepth);
}

void GXSetDispCopySrc(uint16_t left, uint16_t top, uint16_t width, uint16_t height) {
    s_copies.displaySource = RectangleOf(left, top, width, height);
}

void GXSetDispCopyDst(uint16_t width, uint16_t) { s_copies.displayWidth = width; }

uint32_t GXSetDispCopyYScale(float scale) {
    // Zero, negative and NaN scales all fail the comparison and become 1; anything above 2 becomes
    // 2.
    s_copies.displayScale = scale > 0 ? std::min(scale, 2.0f) : 1;
    // The result depends on the display source, so that has to be set before for the count to
    // match the copy.
    return static_cast<uint32_t>(DisplayLines());
}

void GXCopyDisp(void* frameBuffer, bool clear) {
    FinishPainting();
    const Rectangle& source = s_copies.displaySource;
    int lines = DisplayLines(), width = s_copies.displayWidth;
    // Leaves before any clearing too: with nothing to copy to, the buffer keeps its contents even
    // if clear is set.
    if (!frameBuffer || source.Empty() || !width || !lines || Options().blind) return;
    Picture& picture = BeginFrameBuffer(frameBuffer, width, lines);
    int copied = std::min(width, source.right - source.left), height = source.bottom - source.top;
    auto firstLine = [&](int row) { return (row * lines + height - 1) / height; };
    RunInBands(height, source.right - source.left, [&](int from, int to) {
        int line = firstLine(from), end = firstLine(to);
        for (int y = line; y < end; y++) {
            const uint32_t* row = &g_buffer.color[source.top + y * height / lines][source.left];
            auto out = picture.pixels.begin() + static_cast<ptrdiff_t>(y) * width;
            // A source narrower than the display leaves the rest of each line filled with one
            // constant.
            std::fill(std::copy_n(row, copied, out), out + width, 0xFF000000);
        }
        StoreLines(picture, line, end, frameBuffer);
        // Each band clears only the rows that its own lines were read from, and only after storing
        // them, so no other band loses its source.
        if (clear) Clear(source, from, to);
    });
}

void GXSetTexCopySrc(uint16_t left, uint16_t top, uint16_t width, uint16_t height) {
    s_copies.textureSource = RectangleOf(left, top, width, height);
}

void GXSetTexCopyDst(uint16_t width, uint16_t height, GXTexFmt format) {
    s_copies.textureWidth = width;
    s_copies.textureHeight = height;
    s_copies.textureFormat = format;
}

void GXCopyTex(void* texels, bool clear) {
    FinishPainting();
    const Rectangle& source = s_copies.textureSource;
    if (!texels || source.Empty() || Options().blind) return;
    // The format chosen for the texture decides which plane is read. Clearing afterwards treats
    // both planes, whichever was copied.
    auto& buffer = IsDepth(s_copies.textureFormat) ? g_buffer.depth : g_buffer.color;
    StoreTexture(
        texels, s_copies.textureWidth, s_copies.textureHeight, s_copies.textureFormat,
        {&buffer[source.top][source.left], source.right - source.left, source.bottom - source.top, kBufferWidth});
    if (!clear) return;
    // Only once the whole texture is stored, since the clearing overwrites the texels' source.
    RunInBands(source.bottom - source.top, source.right - source.left,
               [&](int from, int to) { Clear(source, from, to); });
}
