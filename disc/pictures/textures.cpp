/*
 * Makes a texture of the disc from the words that describe it. ReadSource sorts the words into
 * storage settings, the piece to draw and layers, and checks them; DrawFrames draws the frames and
 * their smaller levels; StoreTexture encodes these and writes a header with the data behind it.
 * StoreTexture relies on the order of DrawFrames: frame by frame, largest level first, with
 * equally many levels in each frame.
 */
#include "pictures/textures.h"

#include <algorithm>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/words.h"
#include "pictures/texels.h"

// Extends what StoreTexture needs by what only the drawing needs, so one object serves both.
struct TextureSource : TextureStorage {
    int width = 0, height = 0;  // of the whole picture
    // The piece that becomes the texture; its place counts within the whole picture.
    PictureArea area;
    bool mips = false;
    std::vector<std::string> layers;
};

static EBTextureFormat FindFormat(const std::string& name) {
    static constexpr struct {
        const char* name;
        EBTextureFormat format;
    } kFormats[] = {
        {"rgba8", BTEXFORMAT_RGBA8},   {"rgb5a3", BTEXFORMAT_RGB5A3}, {"c8", BTEXFORMAT_C8_RGB565},
        {"c8a", BTEXFORMAT_C8_RGB5A3}, {"c4", BTEXFORMAT_C4_RGB565},  {"c4a", BTEXFORMAT_C4_RGB5A3},
        {"cmpr", BTEXFORMAT_CMPR},     {"i4", BTEXFORMAT_I4},         {"rgb565", BTEXFORMAT_RGB565},
    };
    for (const auto& row : kFormats)
        if (row.name == name) return row.format;
    throw std::runtime_error("there is no texture format '" + name + "'");
}

static void ReadOption(TextureSource& source, const std::string& name, const std::string& value) {
    if (name == "of") {
        // With a size of 128x64, "of=256x64,128,0" gives the right half of a picture of 256 by 64.
        const PictureArea whole = ReadArea(value);
        source.area.x = whole.x, source.area.y = whole.y;
        source.width = whole.width, source.height = whole.height;
    } else if (name == "frames") {
        const std::vector<std::string> numbers = Split(value, ',');
        source.frames = ToWholeNumber(numbers[0]);
        // "frames=4,100" is four frames of 100 milliseconds. Without the second number the time is
        // 0, and StoreTexture writes no durations.
        source.frameMilliseconds = numbers.size() > 1 ? ToWholeNumber(numbers[1]) : 0;
    } else {
        source.blendMode = ToWholeNumber(value);
    }
}

static TextureSource ReadSource(const std::vector<std::string>& words) {
    TextureSource source;
    source.format = FindFormat(words.at(0));
    source.area = ReadArea(words.at(1));
    source.width = source.area.width, source.height = source.area.height;
    for (size_t i = 2; i < words.size(); ++i) {
        const size_t equals = words[i].find('=');
        const std::string name = words[i].substr(0, equals);
        // What is no option counts as a layer, "in=" included. Their order is kept, as it decides
        // what lies on top.
        if (name == "mips")
            source.mips = true;
        else if (name == "of" || name == "frames" || name == "blend")
            ReadOption(source, name, equals == std::string::npos ? "" : words[i].substr(equals + 1));
        else
            source.layers.push_back(words[i]);
    }
    // The header has a single byte for the number of frames.
    if (source.frames < 1 || source.frames > 255) throw std::runtime_error("a texture has 1 to 255 frames");
    const PictureArea& area = source.area;
    if (area.x < 0 || area.y < 0 || area.x + area.width > source.width || area.y + area.height > source.height)
        throw std::runtime_error("the piece lies outside its picture");
    if (source.layers.empty()) throw std::runtime_error("a picture needs a layer");
    return source;
}

// All frames, each with its levels from the whole picture down to one pixel.
static std::vector<Picture> DrawFrames(const TextureSource& source) {
    std::vector<Picture> pictures;
    for (int frame = 0; frame < source.frames; ++frame) {
        // Four frames are drawn at 0, 0.25, 0.5 and 0.75; time 1 is not reached.
        pictures.push_back(DrawPicture(source.width, source.height, source.area, source.layers,
                                       float(frame) / float(source.frames)));
        while (source.mips && (pictures.back().width > 1 || pictures.back().height > 1))
            pictures.push_back(HalfSize(pictures.back()));
    }
    return pictures;
}

DiscData MakeTexture(const DiscSource& source) {
    const TextureSource texture = ReadSource(source.words);
    return {StoreTexture(DrawFrames(texture), texture)};
}

std::vector<uint8_t> StoreTexture(const std::vector<Picture>& pictures, const TextureStorage& texture) {
    constexpr size_t kAlignment = 32;
    std::vector<uint8_t> palette;
    const std::vector<uint8_t> texels = EncodeTexels(pictures, texture.format, &palette);

    Bytes out;
    out.Zeros(32);
    out.U32(uint32_t(pictures[0].width));
    out.U32(uint32_t(pictures[0].height));
    out.U32(texture.format);
    out.U16(0);  // flags
    // Levels per frame: 12 pictures in 3 frames are 4 levels.
    out.U8(uint32_t(pictures.size()) / uint32_t(texture.frames));
    out.U8(uint32_t(texture.frames));
    out.U32(uint32_t(texture.frames * texture.frameMilliseconds));
    out.U8(uint32_t(texture.blendMode));
    out.Zeros(3);
    // Pixels of one frame over all its levels, counted in whole tiles. CMPR at 8 by 8 with four
    // levels takes four tiles of 32 bytes, so 128 * 8 / 4 = 256.
    out.U32(uint32_t(texels.size() * 8 / size_t(BitsPerPixel(texture.format)) / size_t(texture.frames)));
    out.Zeros(4 + 32 + 12);
    const size_t offsets = out.Size();  // of palette, texels and durations
    // Brings the header to 160 bytes, a multiple of the alignment. The three offsets come first
    // and stay 0 until append sets them.
    out.Zeros(12 + 16 + 8 + 1 + 15);

    const auto append = [&](size_t offset, const std::vector<uint8_t>& data) {
        // The offset stays 0 for data that is absent, such as the palette of a format without one.
        if (data.empty()) return;
        // Padding has to come before the size is read, so that the offset points at the data and
        // not at the gap.
        out.PadTo(kAlignment);
        out.SetU32(offsets + offset, uint32_t(out.Size()));
        out.Data(data);
    };
    append(0, palette);
    append(4, texels);
    if (texture.frameMilliseconds) {
        Bytes durations;
        for (int frame = 0; frame < texture.frames; ++frame) durations.U32(uint32_t(texture.frameMilliseconds));
        append(8, durations.Take());
    }
    return out.Take();
}
