// Vertices as the program sends them: attributes in the descriptor's order, each inline or as an index into an
// array.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "gx/state.h"

namespace gx {

// For what is written before it is read: new values aren't cleared.
template <class Value>
struct Uncleared : std::allocator<Value> {
    template <class Other>
    struct rebind {
        using other = Uncleared<Other>;
    };
    template <class Other, class... Arguments>
    void construct(Other* at, Arguments&&... arguments) {
        if constexpr (sizeof...(arguments) == 0)
            ::new (at) Other;
        else
            ::new (at) Other(std::forward<Arguments>(arguments)...);
    }
};
using GatheredBytes = std::vector<uint8_t, Uncleared<uint8_t>>;

struct SentVertex {
    float position[3] = {};
    float normal[3] = {};
    GXColor colors[2] = {{255, 255, 255, 255}, {255, 255, 255, 255}};
    float coordinates[GX_TEXCOORD_COUNT][2] = {};
    uint8_t matrix = 0;  // as numbers of matrices, not of their rows
    uint8_t textureMatrices[GX_TEXCOORD_COUNT] = {};
};

class VertexStream {
  public:
    VertexStream() = default;
    explicit VertexStream(GXVtxFmt format);  // as it is set now, and as long as it is

    int Bytes() const { return m_bytes; }
    bool Has(GXAttr attribute) const { return m_has >> attribute & 1; }
    bool Complete() const { return m_complete; }  // every index has its array

    // Appends the vertices to out with every attribute inline, and says how they stand there.
    VertexStream Gather(const uint8_t* sent, int count, GatheredBytes* out) const;

    // What no attribute brings keeps the value that it has in vertices.
    void Fetch(const uint8_t* sent, int count, SentVertex* vertices) const;

  private:
    struct Attribute {
        GXAttr attribute;
        GXAttrType type;
        AttributeFormat format;
        const uint8_t* array;
        int stride;
        int offset;  // into a vertex
    };
    Attribute m_attributes[GX_VA_COUNT];
    int m_count = 0, m_bytes = 0;
    uint32_t m_has = 0;  // a bit for each attribute
    bool m_complete = true;
};

}  // namespace gx
