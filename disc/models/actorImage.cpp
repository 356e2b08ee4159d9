/*
 * Packs an actor's nodes, segments, meshes and skin into one run of bytes whose parts find each
 * other by offset. The header and the node records are set aside as zeros first; whatever varies
 * in length is appended behind them, and its offset is then set in the space kept for it. A field
 * that nothing sets stays 0. Texts of events gather in a second buffer while the nodes are
 * written, so that buffer goes in after the last node, and offsets to those texts count from its
 * own start.
 */
#include "models/actorImage.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "bKernel/crc.h"
#include "models/nodeLinks.h"
#include "packing/bytes.h"

namespace {

enum NodeType { NODE_PLAIN = 0, NODE_BONE = 1, NODE_MESH = 2 };

// An empty name gives 0 without being hashed, so a batch with no second texture stores 0.
uint32_t CRC(const std::string& name) { return name.empty() ? 0 : uint32_t(bkStringCRC(name.c_str())); }

class ActorWriter {
  public:
    explicit ActorWriter(const ActorSource& actor) : m_actor(actor) {}

    std::vector<uint8_t> Write() {
        // Set only changes bytes that are there already, so this has to come before everything
        // else. With two nodes it keeps 224 + 2 * 296 = 816 bytes.
        m_out.Zeros(ActorNodeOffset(m_actor.nodes.size()));
        if (!m_actor.skin.empty()) WriteSkin();
        WriteSegments();
        for (size_t i = 0; i < m_actor.nodes.size(); ++i) WriteNode(i);
        WriteStrings();
        WriteHead();
        return m_out.Take();
    }

  private:
    void WriteHead() {
        int bones = 0;
        // Counts up to the highest palette entry, not the bones themselves: entries 0 and 4 give
        // 5. A node that is no bone has -1 and adds nothing.
        for (const ActorNode& node : m_actor.nodes) bones = std::max(bones, node.palette + 1);
        Set(128, ActorNodeOffset(0));
        for (int i = 0; i < 6; ++i) SetFloat(160 + 4 * i, m_actor.box[i]);
        Set(184, uint32_t(bones) << 24);
    }

    // Each segment takes 32 bytes: four words, then 16 zeros in which the offset of its name is
    // filled in below. The names follow the whole table, so that the records stay evenly spaced.
    void WriteSegments() {
        const size_t first = m_out.Size();
        Set(148, first);
        Set(152, m_actor.segments.size());
        for (const ActorSegment& segment : m_actor.segments) {
            // Times are stored in 1024ths of a frame, so a start of 5 becomes 5120. The speed
            // already has that scale and goes in as it is.
            for (const uint32_t word : {CRC(segment.name), uint32_t(segment.start * 1024),
                                        uint32_t(segment.end * 1024), uint32_t(segment.speed)}) {
                m_out.U32(word);
            }
            m_out.Zeros(16);
        }
        Set(192, first);  // says that the segments have names
        for (size_t i = 0; i < m_actor.segments.size(); ++i) {
            Set(first + 32 * i + 20, m_out.Size());
            m_out.Text(m_actor.segments[i].name);
        }
        m_out.PadTo(4);
    }

    // ---- Nodes

    void WriteNode(size_t number) {
        const ActorNode& node = m_actor.nodes[number];
        const size_t at = ActorNodeOffset(number);
        WriteTrack<3>(at, node.translation);
        WriteTrack<3>(at + 32, node.scale);
        WriteTrack<4>(at + 64, node.rotation);
        // The links are worked out from the numbers of nodes alone, which is possible because
        // every record has a fixed size and a known place.
        const std::array<uint32_t, 4> links = NodeLinks(m_actor.nodes, number, ActorNodeOffset);
        for (size_t i = 0; i < links.size(); ++i) Set(at + 256 + 4 * i, links[i]);
        // Batches decide first: a node that has both batches and a palette entry is stored as a
        // mesh.
        const int type = !node.batches.empty() ? NODE_MESH : node.palette >= 0 ? NODE_BONE : NODE_PLAIN;
        const int channels =
            (node.translation.empty() ? 0 : 1) | (node.rotation.empty() ? 0 : 2) | (node.scale.empty() ? 0 : 4);
        // The type is in the top byte and the animated channels are bits in the next. A bone with
        // translation and rotation keys gives 1 << 24 | 3 << 16.
        Set(at + 272, type << 24 | channels << 16);
        Set(at + 276, CRC(node.name));
        WriteEvents(at + 280, node.events);
        if (type == NODE_MESH) Set(at + 288, WriteMesh(at + 112, node.batches, false));
        if (type != NODE_BONE) return;
        // A bone's matrix and palette entry use the same bytes of the record, from 112 on, as a
        // mesh's counts and offsets do. So a node can have only one of the two.
        for (int i = 0; i < 16; ++i) SetFloat(at + 112 + 4 * i, node.bind[i / 4][i % 4]);
        Set(at + 176, node.palette);
    }

    // Values are stored as 16 bits between the smallest and the largest of their component.
    template <int components>
    void WriteTrack(size_t at, const std::vector<ActorKey>& keys) {
        if (keys.empty()) return;
        // Three components keep the count at 0, the offset at 4 and the range from 8; four keep
        // them at 4, 8 and 16. The range is all the lows, then all the steps. Without keys the
        // whole record stays 0.
        Set(at + 4 * (components - 3), keys.size());
        const size_t bias = at + (components == 3 ? 8 : 16);
        Set(at + (components == 3 ? 4 : 8), m_out.Size());

        float low[components], step[components];
        for (int i = 0; i < components; ++i) {
            const auto [min, max] =
                std::ranges::minmax(keys, {}, [i](const ActorKey& key) { return key.value[i]; });
            low[i] = min.value[i];
            // A value reads back as low + number * step. From 10 to 20 the step is 10 / 65535, so
            // 10 is stored as 0 and 20 as 65535.
            step[i] = (max.value[i] - low[i]) / 65535;
            SetFloat(bias + 4 * i, low[i]);
            SetFloat(bias + 4 * (components + i), step[i]);
        }
        for (const ActorKey& key : keys) {
            m_out.U16(key.frame);
            for (int i = 0; i < components; ++i) {
                // A component that doesn't change has a step of 0, which can't be divided by; its
                // low alone gives the value. Adding 0.5 rounds to the nearest number.
                m_out.U16(step[i] == 0 ? 0 : uint32_t((key.value[i] - low[i]) / step[i] + 0.5f));
            }
        }
        // A rotation key takes 10 bytes, so an odd number of them would leave what follows off a
        // multiple of four.
        m_out.PadTo(4);
    }

    void WriteEvents(size_t at, const std::vector<ActorEvent>& events) {
        if (events.empty()) return;
        Set(at, m_out.Size());
        Set(at + 4, events.size());
        for (const ActorEvent& event : events) {
            m_out.U32(event.frame);
            m_out.U32(AddString(event.name));
            m_out.U32(AddString(event.text));
            m_out.U32(0);
        }
    }

    // Equal texts aren't shared; each call adds another copy.
    uint32_t AddString(const std::string& text) {
        const size_t offset = m_strings.Size();
        m_strings.Text(text);
        return uint32_t(offset);
    }

    void WriteStrings() {
        const std::vector<uint8_t> strings = m_strings.Take();
        Set(188, m_out.Size());
        m_out.Data(strings);
        m_out.PadTo(4);
    }

    // ---- Meshes and skins

    void WriteSkin() {
        constexpr size_t kSkin = 32;
        // The skin's mesh record lies inside the header, which ends at 224, and not in a node.
        Set(132, 1);
        Set(kSkin + 92, WriteMesh(kSkin, m_actor.skin, true));
        constexpr uint32_t kTakesEnvironment = 8;
        size_t bones = 0;
        uint32_t flags = kTakesEnvironment;
        for (const ActorBatch& batch : m_actor.skin) {
            if (!batch.secondTexture.empty()) flags = 0;
            for (const ActorPrim& prim : batch.prims) {
                // This is the most pulls on a single vertex, not the number of bones that the skin
                // uses.
                for (const ActorVertex& vertex : prim.vertices) bones = std::max(bones, vertex.pulls.size());
            }
        }
        Set(kSkin + 48, bones << 24);
        Set(kSkin + 52, flags);
    }

    // Batches, primitives and vertices follow one another pass by pass. Returns where the morph targets are.
    size_t WriteMesh(size_t at, std::vector<ActorBatch> batches, bool isSkin) {
        // Sorts its own copy, stably, so batches of one pass keep the order they were given in. A
        // pass must be 1, 2 or 4, or the batch is written but missing from the counts below.
        std::ranges::stable_sort(batches, {}, &ActorBatch::pass);
        const int passes[] = {1, 2, 4};
        size_t vertexCount = 0, primCount = 0;
        for (int i = 0; i < 3; ++i) {
            // Where a pass begins is what the earlier ones hold: if pass 1 has 3 primitives, pass
            // 2 begins at primitive 3. The first begins at 0, so nothing is set for it.
            if (i > 0) Set(at + 28 + 4 * i, primCount), Set(at + 36 + 4 * i, vertexCount);
            Set(at + 20 + 4 * i, std::ranges::count(batches, passes[i], &ActorBatch::pass));
            for (const ActorBatch& batch : batches) {
                if (batch.pass != passes[i]) continue;
                primCount += batch.prims.size();
                for (const ActorPrim& prim : batch.prims) vertexCount += prim.vertices.size();
            }
        }
        Set(at, vertexCount);
        Set(at + 8, batches.size());

        Set(at + 12, m_out.Size());
        for (const ActorBatch& batch : batches) {
            m_out.U32(batch.prims.size());
            m_out.U32(CRC(batch.texture));
            m_out.U32(CRC(batch.secondTexture));
            m_out.U32(0);
        }
        std::vector<const ActorPrim*> prims;
        for (const ActorBatch& batch : batches) {
            for (const ActorPrim& prim : batch.prims) prims.push_back(&prim);
        }
        Set(at + 16, m_out.Size());
        for (const ActorPrim* prim : prims) {
            m_out.U8(prim->kind + 1);
            m_out.U8(prim->flags);
            m_out.U16(prim->vertices.size());
            if (isSkin)
                WritePalette(BonesOf(*prim));
            else
                m_out.U32(0);
        }
        // A skin's primitive takes 18 bytes with its palette, others 8, so only a skin can need
        // padding here.
        m_out.PadTo(4);
        Set(at + 4, m_out.Size());
        for (const ActorPrim* prim : prims) {
            // Gives the same order as the palette written above, which the vertices' numbers rely
            // on.
            const std::vector<int> bones = BonesOf(*prim);
            for (const ActorVertex& vertex : prim->vertices)
                isSkin ? WriteSkinVertex(vertex, bones) : WriteVertex(m_out, vertex);
        }
        return WriteTargets(prims);
    }

    // Bones in the order in which the vertices first name them, each once.
    static std::vector<int> BonesOf(const ActorPrim& prim) {
        std::vector<int> bones;
        for (const ActorVertex& vertex : prim.vertices) {
            for (const ActorPull& pull : vertex.pulls) {
                if (std::ranges::find(bones, pull.bone) == bones.end()) bones.push_back(pull.bone);
            }
        }
        return bones;
    }

    void WritePalette(std::vector<int> bones) {
        if (bones.size() > kSkinPrimBones) throw std::runtime_error("a soft solid bends over too many nodes");
        m_out.U8(bones.size());
        m_out.Zeros(3);
        // Unused entries are filled with 0; the count before them tells how many are real.
        bones.resize(kSkinPrimBones);
        for (const int bone : bones) m_out.U8(bone);
    }

    // Its pulls stand between a vertex's position and its normal.
    void WriteSkinVertex(const ActorVertex& vertex, const std::vector<int>& bones) {
        Bytes plain;
        WriteVertex(plain, vertex);
        const std::vector<uint8_t> bytes = plain.Take();
        // The first 12 bytes are the position's three floats. The 16 bytes of pulls make a vertex
        // 52 bytes long instead of 36.
        m_out.Data(std::span(bytes).first(12));
        WritePulls(vertex.pulls, bones);
        m_out.Data(std::span(bytes).subspan(12));
    }

    // Vertices name the matrices of their primitive, whose ids lie three apart.
    void WritePulls(std::vector<ActorPull> pulls, const std::vector<int>& bones) {
        // A vertex with fewer than three pulls is filled up with pulls of weight 0. They name the
        // primitive's first bone, so that the search below finds them too. Pulls after the third
        // are dropped.
        pulls.resize(3, {bones.at(0), 0});
        for (const ActorPull& pull : pulls) m_out.F32(pull.weight);
        // The third bone of the palette, at place 2, is written as 6.
        for (const ActorPull& pull : pulls) m_out.U8(3 * (std::ranges::find(bones, pull.bone) - bones.begin()));
        m_out.U8(0);
    }

    // The vertices that a target changes: as they are, then what each target adds to them.
    size_t WriteTargets(const std::vector<const ActorPrim*>& prims) {
        std::vector<std::pair<uint32_t, const ActorVertex*>> changed;
        uint32_t number = 0;
        size_t targets = 0;
        for (const ActorPrim* prim : prims) {
            for (const ActorVertex& vertex : prim->vertices) {
                if (!vertex.targets.empty()) changed.push_back({number, &vertex});
                targets = std::max(targets, vertex.targets.size());
                // Counts through all primitives in the order in which WriteMesh wrote their
                // vertices, so the number is a vertex's place in the mesh.
                ++number;
            }
        }
        // Returns 0 for no targets, which can't be a real offset because the header is there.
        if (changed.empty()) return 0;
        const size_t at = m_out.Size();
        for (const size_t word : {size_t(0), changed.size(), size_t(1), size_t(0), size_t(0), size_t(number)}) {
            m_out.U32(uint32_t(word));
        }
        m_out.Zeros(56);
        for (size_t shape = 0; shape <= targets; ++shape) {
            for (const auto& [place, vertex] : changed) {
                ActorOffset offset = {{vertex->x, vertex->y, vertex->z}, {vertex->nx, vertex->ny, vertex->nz}};
                if (shape > 0)
                    offset = shape <= vertex->targets.size() ? vertex->targets[shape - 1] : ActorOffset();
                for (const float part : offset.position) m_out.F32(part);
                m_out.U32(place);
                for (const float part : offset.normal) m_out.F32(part);
                m_out.U32(0);
            }
        }
        return at;
    }

    void Set(size_t at, size_t value) { m_out.SetU32(at, uint32_t(value)); }
    void SetFloat(size_t at, float value) { Set(at, std::bit_cast<uint32_t>(value)); }

    const ActorSource& m_actor;
    Bytes m_out, m_strings;
};

}  // namespace

std::vector<uint8_t> StoreActor(const ActorSource& actor) { return ActorWriter(actor).Write(); }

// Writes 36 bytes. WriteSkinVertex splits them after the position, so the position has to stay
// first.
void WriteVertex(Bytes& out, const _TBPrimVertex& v) {
    for (const float value : {v.x, v.y, v.z, v.nx, v.ny, v.nz}) out.F32(value);
    for (const uint8_t value : {v.r, v.g, v.b, v.a}) out.U8(value);
    out.F32(v.u);
    out.F32(v.v);
}
