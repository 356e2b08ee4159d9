/*
 * Turns a stored description of vertex or triangle records into one the CPU can use directly. The
 * descriptor is read first and the widths of its values are derived from its offsets. Only when
 * these lie within the stride are the elements behind it copied to the arena and put into the
 * processor's byte order. A failure on the way yields NULL.
 */
#include <algorithm>
#include <vector>

#include "bActor/geometry.h"

static void Read(Reader* in, std::span<uint8_t> bytes) {
    for (uint8_t& byte : bytes) byte = in->U8();
}

// The reads follow the stored layout byte for byte, skipped bytes included, and leave the reader
// at the first element, where bReadGeometryStream goes on.
static void ReadDescriptor(Reader* in, _TBGeometryStream* stream) {
    stream->fieldCount = in->U8();
    stream->perTriangle = in->U8();
    stream->stride = in->U16();
    Read(in, stream->field);
    Read(in, stream->fieldOffset);
    in->Skip(1);
    Read(in, stream->position);
    Read(in, stream->normal);
    in->Skip(3);
    Read(in, stream->faceNormal);
    for (auto& corner : stream->cornerPosition) Read(in, corner);
    for (auto& corner : stream->cornerNormal) Read(in, corner);
    Read(in, stream->word);
    in->Skip(2);
}

// The width of the value that begins at each byte of an element; 0 where none does.
static std::vector<uint8_t> ValueWidths(const _TBGeometryStream& stream) {
    // An offset is one byte, so 256 entries take any of them without a check.
    std::vector<uint8_t> widths(256);
    const auto mark = [&](std::span<const uint8_t> offsets) {
        for (const uint8_t offset : offsets) widths[offset] = 4;
    };
    if (stream.perTriangle) {
        mark(stream.faceNormal);
        for (const auto& corner : stream.cornerPosition) mark(corner);
        for (const auto& corner : stream.cornerNormal) mark(corner);
        mark(stream.word);
    } else {
        mark(stream.position);
        mark(stream.normal);
    }
    for (int i = 0; i < stream.fieldCount; ++i) {
        const bool index = stream.field[i] >= BGEOM_INDEX && stream.field[i] < BGEOM_FACENORMAL;
        widths[stream.fieldOffset[i]] = index ? 2 : 4;
    }
    // Absent values have marked this entry too. Cleared, it neither fails FitsStride nor gets
    // reversed.
    widths[kNoField] = 0;
    return widths;
}

static bool FitsStride(const std::vector<uint8_t>& widths, size_t stride) {
    for (size_t i = 0; i < widths.size(); ++i) {
        // A value of 4 bytes at 28 needs a stride of 32 or more.
        if (widths[i] && i + widths[i] > stride) return false;
    }
    return true;
}

const _TBGeometryStream* bReadGeometryStream(const Reader& image, uint32_t offset, int32_t vertexCount,
                                             int32_t triangleCount, HeapArena* arena) {
    Reader in = image.At(offset);
    _TBGeometryStream stream;
    ReadDescriptor(&in, &stream);
    if (in.Failed() || stream.fieldCount > kGeometryFields || stream.stride == 0) return nullptr;
    const std::vector<uint8_t> widths = ValueWidths(stream);
    const int32_t count = stream.perTriangle ? triangleCount : vertexCount;
    if (!FitsStride(widths, stream.stride) || !in.Fits(count, stream.stride)) return nullptr;

    const std::span<const uint8_t> stored = in.Bytes(size_t(count) * stream.stride);
    // Whole words give the elements the alignment of 32 bit values: 10 bytes take 3 words.
    const std::span<uint32_t> words = arena->Make<uint32_t>((stored.size() + 3) / 4);
    // A stream without elements is valid, so the arena is asked and not the span.
    if (arena->Failed()) return nullptr;
    const std::span elements(reinterpret_cast<uint8_t*>(words.data()), stored.size());
    std::copy(stored.begin(), stored.end(), elements.begin());
    for (size_t element = 0; element < elements.size(); element += stream.stride) {
        for (size_t i = 0; i < widths.size(); ++i) {
            uint8_t* const value = elements.data() + element + i;
            std::reverse(value, value + widths[i]);
        }
    }
    stream.elements = elements;

    const std::span<_TBGeometryStream> made = arena->Make<_TBGeometryStream>(1);
    if (made.empty()) return nullptr;
    made[0] = stream;
    return made.data();
}
