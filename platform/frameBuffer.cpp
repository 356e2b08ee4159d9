/*
 * Keeps a full-colour picture for each frame buffer address and converts between it and the YUYV
 * bytes in memory. BeginFrameBuffer hands out the picture to fill and clears writtenDirectly, and
 * MarkWritten sets that again when a store touches the buffer. ReadFrameBuffer decodes the memory
 * only when it is set.
 */
#include "frameBuffer.h"

#include <algorithm>
#include <atomic>
#include <map>

#include "service.h"

namespace {

struct FrameBuffer {
    std::shared_ptr<Picture> picture = std::make_shared<Picture>();
    // True at first, so a buffer that the display copy never filled is decoded from memory.
    bool writtenDirectly = true;
};
std::map<const uint8_t*, FrameBuffer> g_frameBuffers;

// Lines are rounded up to 16 pixels of 2 bytes: a width of 630 takes 640 pixels, or 1280 bytes.
int RowBytes(int width) { return (width + 15) / 16 * 16 * 2; }

// The window may still show the picture that was filled last.
Picture& PictureToFill(FrameBuffer& buffer, int width, int height) {
    if (buffer.picture.use_count() > 1) buffer.picture = std::make_shared<Picture>();
    // use_count gives no ordering between threads by itself, hence the fence.
    std::atomic_thread_fence(std::memory_order_acquire);  // after the window's last look at it
    buffer.picture->width = width;
    buffer.picture->height = height;
    buffer.picture->pixels.resize(size_t(width) * height);
    return *buffer.picture;
}

// Studio range: 16 to 235 for Y, 16 to 240 for U and V, which a pair of pixels shares.
[[gnu::optimize("O3")]] void RowToYuyv(const uint32_t* pixels, uint32_t* pairs, int count) {
    for (int i = 0; i < count; i++) {
        const uint32_t left = pixels[i * 2], right = pixels[i * 2 + 1];
        const int r0 = left & 255, g0 = left >> 8 & 255, b0 = left >> 16 & 255;
        const int r1 = right & 255, g1 = right >> 8 & 255, b1 = right >> 16 & 255;
        const int r = r0 + r1, g = g0 + g1, b = b0 + b1;
        const int y0 = (66 * r0 + 129 * g0 + 25 * b0 + (16 << 8) + 128) >> 8;
        const int y1 = (66 * r1 + 129 * g1 + 25 * b1 + (16 << 8) + 128) >> 8;
        // The colours are sums of two pixels, so shifting by 9 instead of 8 also halves them. For
        // two white pixels the weights cancel out and U is 65792 >> 9 = 128, while Y is 60324 >> 8
        // = 235.
        const int u = (-38 * r - 74 * g + 112 * b + (128 << 9) + 256) >> 9;
        const int v = (112 * r - 94 * g - 18 * b + (128 << 9) + 256) >> 9;
        pairs[i] = uint32_t(y0 | u << 8 | y1 << 16 | v << 24);
    }
}

uint32_t ToRgba(int y, int u, int v) {
    const int c = 298 * (y - 16) + 128, d = u - 128, e = v - 128;
    // Some mixes of Y, U and V lie outside RGB and would spill into the neighbouring byte.
    const auto clamp = [](int value) { return uint32_t(std::clamp(value >> 8, 0, 255)); };
    return clamp(c + 409 * e) | clamp(c - 100 * d - 208 * e) << 8 | clamp(c + 516 * d) << 16 | 255u << 24;
}

void RowFromYuyv(const uint8_t* pairs, uint32_t* pixels, int width) {
    for (int x = 0; x < width; x++) {
        // Pixel 5 is in the pair at byte 8, with its Y at byte 10.
        const uint8_t* pair = pairs + x / 2 * 4;
        pixels[x] = ToRgba(pair[x % 2 * 2], pair[1], pair[3]);
    }
}

void MarkWritten(const void* start, uint32_t bytes) {
    const auto* first = static_cast<const uint8_t*>(start);
    for (auto& [memory, buffer] : g_frameBuffers) {
        const Picture& picture = *buffer.picture;
        // Two ranges overlap when each begins before the other ends; the buffer's length comes
        // from its last picture.
        if (first < memory + size_t(RowBytes(picture.width)) * picture.height && memory < first + bytes)
            buffer.writtenDirectly = true;
    }
}

const Device g_device{{.start = [] { g_frameBuffers.clear(); }, .stored = MarkWritten}};

}  // namespace

Picture& BeginFrameBuffer(void* frameBuffer, int width, int height) {
    FrameBuffer& buffer = g_frameBuffers[static_cast<uint8_t*>(frameBuffer)];
    buffer.writtenDirectly = false;
    return PictureToFill(buffer, width, height);
}

void StoreLines(const Picture& picture, int from, int to, void* frameBuffer) {
    auto* const memory = static_cast<uint8_t*>(frameBuffer);
    // `to` itself is left out, so threads with separate ranges write separate lines.
    for (int y = from; y < to; y++)
        RowToYuyv(&picture.pixels[size_t(y) * picture.width],
                  reinterpret_cast<uint32_t*>(memory + size_t(y) * RowBytes(picture.width)), picture.width / 2);
}

std::shared_ptr<const Picture> ReadFrameBuffer(void* frameBuffer, int width, int height) {
    if (!frameBuffer) return std::make_shared<Picture>();
    const auto* const memory = static_cast<const uint8_t*>(frameBuffer);
    FrameBuffer& buffer = g_frameBuffers[memory];
    if (!buffer.writtenDirectly) return buffer.picture;
    Picture& picture = PictureToFill(buffer, width, height);
    for (int y = 0; y < height; y++)
        RowFromYuyv(memory + size_t(y) * RowBytes(width), &picture.pixels[size_t(y) * width], width);
    buffer.writtenDirectly = false;
    return buffer.picture;
}
