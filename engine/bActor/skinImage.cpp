/*
 * Reads the soft skin of an actor image into batches, primitives and one buffer of blended
 * vertices. Vertices are stored either as a plain array or split between an array and display
 * lists, and both forms end up in the same vector. Primitives come first, because their vertex
 * counts and palettes are needed to read the vertices and to turn stored matrix ids into entries
 * of the actor's palette. The buffer is made only once all of that has been checked, and the
 * morph, which refers to it, comes last.
 */
#include <algorithm>
#include <utility>
#include <vector>

#include "bActor/actor.h"
#include "bActor/meshImage.h"
#include "bActor/morph.h"
#include "bKernel/log.h"

namespace {

constexpr size_t kSkin = 32;  // within the image

// Bits of the skin's flags that matter only while it is read.
enum StoredFlag : uint32_t { DISPLAYLIST = 2, SECONDCOLOUR = 4 };

constexpr int kMatrices = 10;   // that a primitive can use
// GX numbers its position matrices by rows, three to a matrix, so id 6 is the third matrix.
constexpr int kMatrixStep = 3;  // between their ids in the vertices

// Leads from the matrix slots of one primitive to entries of the actor's palette.
struct Palette {
    uint8_t matrixCount = 0;
    uint8_t entry[kMatrices] = {};
};

void ReadPosition(Reader* in, _TBBlendedPrimVertex* v) { v->x = in->F32(), v->y = in->F32(), v->z = in->F32(); }
void ReadNormal(Reader* in, _TBBlendedPrimVertex* v) { v->nx = in->F32(), v->ny = in->F32(), v->nz = in->F32(); }
void ReadTexturePoint(Reader* in, _TBBlendedPrimVertex* v) { v->u = in->F32(), v->v = in->F32(); }
void ReadColour(Reader* in, _TBBlendedPrimVertex* v) {
    v->r = in->U8(), v->g = in->U8(), v->b = in->U8(), v->a = in->U8();
}
void ReadWeights(Reader* in, _TBBlendedPrimVertex* v) {
    for (float& weight : v->weight) weight = in->F32();
}
void ReadMatrices(Reader* in, _TBBlendedPrimVertex* v) {
    for (uint8_t& matrix : v->matrix) matrix = in->U8();
    // Pads the three ids to four bytes.
    in->Skip(1);
}

class SkinImage {
  public:
    SkinImage(const Reader& image, _TBActor* actor) : m_image(image), m_actor(actor), m_skin(actor->skin) {}

    bool Read() {
        Reader in = m_image.At(kSkin);
        m_stored = bReadStoredMesh(&in);
        m_skin.bones = in.U8();
        in.Skip(3);
        m_skin.flags = in.U32();
        m_segments = in.U32();
        m_lists = in.U32();
        in.Skip(28);
        const uint32_t morph = in.U32();
        std::ranges::copy(m_stored.pass, m_skin.pass);
        // Blend and Matrices go through as many influences as bones says, and a vertex has room
        // for three.
        if (in.Failed() || m_skin.flags & BSKIN_INDEXED || m_skin.bones < 1 || m_skin.bones > 3) return false;
        if (!bReadBatches(m_image, m_stored, &m_skin.batches, m_actor) || !ReadPrims() || !ReadVertices() ||
            !NamePaletteEntries()) {
            return false;
        }
        // A missing buffer doesn't fail the load. The skin is then not drawn, as SkinnedVertices
        // returns NULL.
        MakeBuffer();
        return ReadMorph(morph);
    }

  private:
    bool ReadPrims() {
        constexpr size_t kPrimBytes = 18;
        Reader in = m_image.At(m_stored.prims);
        const int64_t count = bCountPrims(m_skin.batches);
        if (!in.Fits(count, kPrimBytes)) return false;
        const std::span<_TBSoftSkinPrim> prims = m_actor->arena.Make<_TBSoftSkinPrim>(count);
        for (_TBSoftSkinPrim& prim : prims) {
            // Braces are evaluated from left to right, which keeps the reads in stored order.
            prim = {bReadPrimKind(&in), in.U8(), in.U16()};
            Palette& palette = m_palettes.emplace_back(Palette{in.U8()});
            in.Skip(3);
            // All ten entries are stored, however many the primitive uses.
            for (uint8_t& entry : palette.entry) entry = in.U8();
        }
        m_skin.prims = prims;
        return true;
    }

    bool ReadVertices() {
        // In this form firstVertex still numbers a segment, so there is no vertex count to hold it
        // against yet.
        if (m_skin.flags & DISPLAYLIST) return bPassesFit(m_skin, INT32_MAX) && ReadInlineVertices();
        constexpr EBVertexType skinVertTypeLUT[] = {
            BVERTTYPE_BLENDEDSINGLE, BVERTTYPE_BLENDEDDUAL, BVERTTYPE_BLENDEDTRI, BVERTTYPE_BLENDEDQUAD,
            BVERTTYPE_DLSKIN,        BVERTTYPE_DLSKIN,      BVERTTYPE_DLSKIN,     BVERTTYPE_DLSKIN,
            BVERTTYPE_BLENDEDSINGLE, BVERTTYPE_BLENDEDDUAL, BVERTTYPE_BLENDEDTRI, BVERTTYPE_BLENDEDQUAD};
        const uint8_t format = m_actor->vertexFormat;
        // Only formats 0 and 8 pass. The others have vertices of another layout.
        if (format >= std::size(skinVertTypeLUT) || skinVertTypeLUT[format] != BVERTTYPE_BLENDEDSINGLE)
            return false;
        Reader in = m_image.At(m_stored.vertices);
        // Without an offset there are no vertices, whatever the stored count says.
        const int32_t count = m_stored.vertices ? m_stored.vertexCount : 0;
        if (!in.Fits(count, sizeof(_TBBlendedPrimVertex))) return false;
        for (int32_t i = 0; i < count; ++i) {
            _TBBlendedPrimVertex& v = m_vertices.emplace_back();
            ReadPosition(&in, &v);
            // Weights stand before matrices here, but after them in the split form.
            ReadWeights(&in, &v);
            ReadMatrices(&in, &v);
            ReadNormal(&in, &v);
            ReadColour(&in, &v);
            ReadTexturePoint(&in, &v);
        }
        return bPassesFit(m_skin, count);
    }

    // Positions, weights and normals follow one another in drawing order; colours and texture coordinates stand in
    // the display lists, one for each primitive.
    bool ReadInlineVertices() {
        // One reader for all passes: the array runs on from pass to pass.
        Reader source = m_image.At(m_stored.vertices);
        for (_TBMeshPass& pass : m_skin.pass) {
            // Swaps the number of the pass's first segment for the index of its first vertex. If
            // the pass names segment 3 and 40 vertices have been read, firstVertex becomes 40 and
            // segments 3, 4 and so on follow.
            int segment = std::exchange(pass.firstVertex, int(m_vertices.size()));
            for (const _TBSoftSkinPrim& prim : PrimsOf(pass)) {
                if (!ReadSegment(segment++, prim.vertexCount, &source)) return false;
            }
        }
        return true;
    }

    bool ReadSegment(int segment, int vertexCount, Reader* source) {
        constexpr size_t kSegmentBytes = 8, kCommandBytes = 56, kSourceBytes = 40;
        // Two points of 12 bytes make 24. With the 12 bytes of colour and texture coordinates, a
        // vertex takes 36 bytes in the list, 37 with a single bone, and 4 more with a second
        // colour.
        const size_t movedBytes = m_skin.bones == 1 ? 25 : 24;  // position, normal, and the matrix of a single bone
        const size_t secondColourBytes = m_skin.flags & SECONDCOLOUR ? 4 : 0;
        // The segment table gives the offset of each list from m_lists; its vertices begin behind
        // the commands.
        Reader entry = m_image.At(m_segments + segment * kSegmentBytes);
        Reader in = m_image.At(m_lists + size_t(entry.U32()) + kCommandBytes);
        if (entry.Failed() || !in.Fits(vertexCount, movedBytes + 12 + secondColourBytes)) return false;
        if (!source->Fits(vertexCount, kSourceBytes)) return false;
        for (int i = 0; i < vertexCount; ++i) {
            // Taken before anything of the vertex is read, so it names its start. bFixupMorph gets
            // these places, one for each vertex in the order of the buffer.
            m_places.push_back(uint32_t(in.Position() - m_lists));
            _TBBlendedPrimVertex& v = m_vertices.emplace_back();
            ReadPosition(source, &v);
            ReadMatrices(source, &v);
            ReadWeights(source, &v);
            ReadNormal(source, &v);
            // Position and normal have already come from the source array.
            in.Skip(movedBytes);
            ReadColour(&in, &v);
            in.Skip(secondColourBytes);
            ReadTexturePoint(&in, &v);
        }
        return true;
    }

    std::span<const _TBSoftSkinPrim> PrimsOf(const _TBMeshPass& pass) const {
        // The indices of an empty pass aren't used, so they needn't be valid.
        if (pass.batchCount == 0) return {};
        return m_skin.prims.subspan(pass.firstPrim,
                                    bCountPrims(m_skin.batches.subspan(pass.firstBatch, pass.batchCount)));
    }

    // A stored vertex names matrices of its primitive, and those are entries of the palette.
    bool NamePaletteEntries() {
        for (const _TBMeshPass& pass : m_skin.pass) {
            int first = pass.firstVertex;
            for (const _TBSoftSkinPrim& prim : PrimsOf(pass)) {
                // m_palettes runs parallel to the primitives, so the index of one serves for the
                // other.
                const Palette& palette = m_palettes[&prim - m_skin.prims.data()];
                for (_TBBlendedPrimVertex& vertex : std::span(m_vertices).subspan(first, prim.vertexCount)) {
                    // Whatever weight was stored, a single bone has to count in full in Blend.
                    if (m_skin.bones == 1) vertex.weight[0] = 1;
                    for (uint8_t& matrix : Matrices(vertex)) {
                        // Id 6 gives slot 2. If the primitive has three matrices or more, entry[2]
                        // replaces the id; with two, the skin is refused.
                        const int slot = matrix / kMatrixStep;
                        if (slot >= std::min<int>(palette.matrixCount, kMatrices)) return false;
                        matrix = palette.entry[slot];
                    }
                }
                first += prim.vertexCount;
            }
        }
        // Goes through all vertices, also those no primitive uses, because SkinnedVertices blends
        // the whole buffer and would read past the palette otherwise.
        return std::ranges::all_of(m_vertices, [&](_TBBlendedPrimVertex& vertex) {
            return std::ranges::max(Matrices(vertex)) < m_actor->paletteEntries;
        });
    }

    // Only the ids that count. Those behind them may hold anything and are neither renamed nor
    // checked.
    std::span<uint8_t> Matrices(_TBBlendedPrimVertex& vertex) const { return {vertex.matrix, m_skin.bones}; }

    void MakeBuffer() {
        if (m_vertices.empty()) return;
        if (bdVertexBufferCreate(&m_skin.vertices, int(m_vertices.size()), BVERTTYPE_BLENDEDSINGLE, 0))
            std::ranges::copy(m_vertices, static_cast<_TBBlendedPrimVertex*>(m_skin.vertices->data));
        else
            bkPrintf("bFixupSoftSkin: *** ERROR  Could not create vertex buffer for soft skin vertices ***\n");
    }

    // The root node stands for the skin where targets are set.
    bool ReadMorph(uint32_t offset) {
        _TBMorphHeader*& morph = m_actor->nodes[0].morph;
        morph = nullptr;
        if (offset) morph = bFixupMorph(m_image, offset, m_skin.vertices, &m_actor->arena, m_places);
        // A skin without a morph is fine; one whose morph can't be read fails.
        return !offset || morph;
    }

    const Reader& m_image;
    _TBActor* m_actor;
    _TBSoftSkin& m_skin;
    _TBStoredMesh m_stored;
    uint32_t m_segments = 0, m_lists = 0;
    std::vector<Palette> m_palettes;  // of the primitives
    std::vector<_TBBlendedPrimVertex> m_vertices;
    std::vector<uint32_t> m_places;  // of each vertex in the display lists
};

}  // namespace

int bFixupSoftSkin(_TBActor* actor, const Reader& image) { return SkinImage(image, actor).Read(); }

// Only the buffer is destroyed here. The primitives lie in the actor's arena.
void bDeleteSoftSkin(_TBActor* actor) {
    if (!actor->skin.vertices) return;
    bdVertexBufferDestroy(actor->skin.vertices);
    actor->skin.vertices = nullptr;
}
