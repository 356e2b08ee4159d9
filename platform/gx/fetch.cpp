/*
 * Works out how a vertex is laid out, and reads vertices by that layout. The VertexStream
 * constructor turns the current descriptor into a list of attributes with byte offsets, so formats
 * and arrays have to be set before. Gather copies vertices into a layout of its own with all
 * indices resolved, and the stream it returns describes that copy. Fetch decodes either kind into
 * SentVertex. Both go through ForValues, which alone follows the indices.
 */
#include "gx/fetch.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <span>
#include <type_traits>

namespace gx {
namespace {

bool IsMatrixIndex(GXAttr attribute) { return attribute <= GX_VA_TEX7MTXIDX; }
bool IsColor(GXAttr attribute) { return attribute == GX_VA_CLR0 || attribute == GX_VA_CLR1; }

// Relies on the order of the types: the two of one byte come first, then the two of two bytes,
// then float.
int ComponentBytes(GXCompType type) { return type <= GX_S8 ? 1 : type <= GX_S16 ? 2 : 4; }

// The size of a value itself, whether it is sent inline or stands in an array. Three components of
// GX_S16 take 6 bytes; a colour takes one byte for each component.
int DirectBytes(GXAttr attribute, const AttributeFormat& format) {
    return IsMatrixIndex(attribute) ? 1 : format.count * (IsColor(attribute) ? 1 : ComponentBytes(format.type));
}

// Calls use(i, data) for each vertex, with data where the attribute's value stands.
template <class Attribute, class Use>
void ForValues(const Attribute& from, const uint8_t* sent, int bytes, int count, Use use) {
    for (int i = 0; i < count; i++, sent += bytes) {
        const uint8_t* data = sent + from.offset;
        // Index 5 with a stride of 12 reads 60 bytes into the array.
        if (from.type == GX_INDEX8) data = from.array + *data * from.stride;
        if (from.type == GX_INDEX16) {
            uint16_t index;
            // Copied, because attributes are packed without padding and the index may stand at an
            // odd address.
            std::memcpy(&index, data, sizeof index);
            data = from.array + index * from.stride;
        }
        use(i, data);
    }
}

// The bytes are copied out first for the same reason: data needn't be aligned for Component.
template <class Component, int kCount>
void Read(const uint8_t* data, float scale, float* out) {
    Component values[kCount];
    std::memcpy(values, data, sizeof values);
    for (int i = 0; i < kCount; i++) out[i] = static_cast<float>(values[i]) * scale;
}

using Reader = void (*)(const uint8_t* data, float scale, float* out);
// Type and count are settled once for each attribute, so the loop over the vertices has no switch
// in it.
template <int kCount>
Reader ReaderOf(GXCompType type) {
    switch (type) {
        case GX_U8: return Read<uint8_t, kCount>;
        case GX_S8: return Read<int8_t, kCount>;
        case GX_U16: return Read<uint16_t, kCount>;
        case GX_S16: return Read<int16_t, kCount>;
        default: return Read<float, kCount>;
    }
}
Reader ReaderOf(const AttributeFormat& format) {
    if (format.count >= 3) return ReaderOf<3>(format.type);
    return format.count == 2 ? ReaderOf<2>(format.type) : ReaderOf<1>(format.type);
}

// Takes anything but position and normal for a texture coordinate, so matrix indices and colours
// must be handled before.
float* Target(SentVertex* vertex, GXAttr attribute) {
    if (attribute == GX_VA_POS) return vertex->position;
    if (attribute == GX_VA_NRM) return vertex->normal;
    return vertex->coordinates[attribute - GX_VA_TEX0];
}

}  // namespace

VertexStream::VertexStream(GXVtxFmt format) {
    // A format number out of range takes the nearest valid one instead of reading past the table.
    auto& formats = g_state.formats[std::clamp(static_cast<int>(format), 0, GX_VTXFMT_COUNT - 1)];
    for (int i = 0; i < GX_VA_COUNT; i++) {
        auto attribute = static_cast<GXAttr>(i);
        GXAttrType type = g_state.descriptor[i];
        if (type == GX_NONE) continue;
        m_has |= 1u << i;
        const AttributeArray& array = g_state.arrays[i];
        // The offset is the size so far. An inline position of three floats, a GX_INDEX16 normal
        // and a GX_INDEX8 coordinate stand at 0, 12 and 14, and the vertex has 15 bytes.
        m_attributes[m_count++] = {attribute, type, formats[i], array.start, array.stride, m_bytes};
        // GXEnd drops a draw with such a stream, so that ForValues never follows an index without
        // an array.
        if (type != GX_DIRECT && !array.start) m_complete = false;
        m_bytes += type == GX_DIRECT ? DirectBytes(attribute, formats[i]) : type == GX_INDEX8 ? 1 : 2;
    }
}

VertexStream VertexStream::Gather(const uint8_t* sent, int count, GatheredBytes* out) const {
    VertexStream gathered = *this;
    gathered.m_bytes = 0;
    // Offsets are counted anew, as indices give way to full values: a normal of three floats grows
    // from a 2-byte index to 12 bytes.
    for (Attribute& to : std::span(gathered.m_attributes, m_count)) {
        to.type = GX_DIRECT;
        to.offset = gathered.m_bytes;
        gathered.m_bytes += DirectBytes(to.attribute, to.format);
    }
    size_t start = out->size();
    // Must come before out->data() is taken, since growing may move the bytes. Sent must not lie
    // in out for the same reason.
    out->resize(start + static_cast<size_t>(count) * gathered.m_bytes);
    for (int i = 0; i < m_count; i++) {
        uint8_t* to = out->data() + start + gathered.m_attributes[i].offset;
        // Goes through the vertices once for each attribute. The size may be a compile-time
        // constant or a plain int.
        auto copy = [&](auto size) {
            ForValues(m_attributes[i], sent, m_bytes, count, [&](int vertex, const uint8_t* data) {
                std::memcpy(to + static_cast<size_t>(vertex) * gathered.m_bytes, data, size);
            });
        };
        switch (int size = DirectBytes(m_attributes[i].attribute, m_attributes[i].format)) {
            case 4: copy(std::integral_constant<int, 4>()); break;  // known sizes need no call
            case 8: copy(std::integral_constant<int, 8>()); break;
            case 12: copy(std::integral_constant<int, 12>()); break;
            default: copy(size);
        }
    }
    return gathered;
}

void VertexStream::Fetch(const uint8_t* sent, int count, SentVertex* vertices) const {
    for (const Attribute& from : std::span(m_attributes, m_count)) {
        auto each = [&](auto use) {
            ForValues(from, sent, m_bytes, count, [&](int i, const uint8_t* data) { use(vertices[i], data); });
        };
        if (from.attribute == GX_VA_PNMTXIDX) {
            each([](SentVertex& vertex, const uint8_t* data) {
                // The program sends the number of a matrix's first row, three rows to each: 6
                // means matrix 2. Numbers too large take the last matrix.
                vertex.matrix = std::min(*data / 3, GX_PNMTX_COUNT - 1);
            });
        } else if (IsMatrixIndex(from.attribute)) {
            int coordinate = from.attribute - GX_VA_TEX0MTXIDX;
            each([=](SentVertex& vertex, const uint8_t* data) {
                vertex.textureMatrices[coordinate] = static_cast<uint8_t>((*data - GX_TEXMTX0) / 3);
            });
        } else if (IsColor(from.attribute)) {
            int channel = from.attribute - GX_VA_CLR0;
            each([=, count = from.format.count](SentVertex& vertex, const uint8_t* data) {
                // At most the four bytes of a GXColor. A colour of three components leaves alpha
                // as it stood in vertices.
                std::memcpy(&vertex.colors[channel], data, std::min<size_t>(count, sizeof(GXColor)));
            });
        } else if (from.format.type == GX_F32 && from.format.count == GX_POS_XYZ) {
            // Three floats need neither conversion nor scale, so they are copied as they are.
            each([&](SentVertex& vertex, const uint8_t* data) {
                std::memcpy(Target(&vertex, from.attribute), data, 3 * sizeof(float));
            });
        } else {
            Reader read = ReaderOf(from.format);
            // Fixed point: with 8 fraction bits the scale is 1 / 256, and a stored 384 becomes
            // 1.5. Floats ignore the fraction.
            float scale = from.format.type == GX_F32 ? 1 : 1.0f / static_cast<float>(1u << from.format.fraction);
            each([&](SentVertex& vertex, const uint8_t* data) {
                read(data, scale, Target(&vertex, from.attribute));
            });
        }
    }
}

}  // namespace gx
