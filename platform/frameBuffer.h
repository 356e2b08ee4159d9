// Frame buffers hold pairs of pixels as the bytes Y U Y V. Beside each one that the display copy wrote stands its
// picture in full colour, which is what the screen shows until the memory is written directly.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

struct Picture {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;  // rows without gaps; bytes in the order red, green, blue, alpha
};

// For the display copy: fill every pixel of the picture, and have StoreLines write the memory from it. Several
// threads may store lines at the same time.
Picture& BeginFrameBuffer(void* frameBuffer, int width, int height);
void StoreLines(const Picture& picture, int from, int to, void* frameBuffer);

// What the buffer shows now. The size is that of memory written directly; the display copy has told its own.
std::shared_ptr<const Picture> ReadFrameBuffer(void* frameBuffer, int width, int height);
