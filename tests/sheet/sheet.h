// Pictures of the game side by side in one PNG file.
#pragma once

#include <png.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "console/host.h"

// Collects pictures row by row in one RGB buffer that grows downwards, and writes it out as a PNG.
// All pictures must have the same size, as each place is worked out from the size of the one being
// added.
class Sheet {
  public:
    explicit Sheet(int columns) : m_columns(columns) {}

    void Add(const HostPicture& picture) {
        m_width = picture.width * m_columns;
        const int left = m_count % m_columns * picture.width, top = m_count / m_columns * picture.height;
        // The width stays the same, so earlier pixels keep their places. Places not yet filled are
        // black.
        m_rgb.resize(size_t(m_width) * (top + picture.height) * 3);
        for (int y = 0; y < picture.height; ++y)
            std::copy_n(&picture.rgb[size_t(y) * picture.width * 3], picture.width * 3,
                        &m_rgb[(size_t(top + y) * m_width + left) * 3]);
        ++m_count;
    }

    void Save(const std::string& file) const {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = png_uint_32(m_width);
        image.height = png_uint_32(m_rgb.size() / 3 / m_width);
        image.format = PNG_FORMAT_RGB;
        // A failure is only reported; the caller goes on.
        if (!png_image_write_to_file(&image, file.c_str(), 0, m_rgb.data(), 0, nullptr))
            std::fprintf(stderr, "%s can't be written\n", file.c_str());
    }

  private:
    std::vector<uint8_t> m_rgb;
    int m_columns, m_width = 0, m_count = 0;
};
