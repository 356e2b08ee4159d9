/*
 * Loads actors from packages, deletes them and finds their animation segments. bLoadActorByCRC
 * hands the file to an ActorImage, which reads the head, the segments, the tree of nodes, each
 * node's contents and at last the soft skin. What it copies goes into the actor's own arena,
 * because the file is freed before the actor is returned. If a step fails, the half-read actor is
 * deleted and the caller gets NULL. Deleting releases the animation first, then meshes and skin,
 * then the actor with its arena.
 */
#include "bActor/actor.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>
#include <vector>

#include "bActor/geometry.h"
#include "bActor/instance.h"
#include "bActor/morph.h"
#include "bKernel/log.h"
#include "bKernel/nodeTree.h"

namespace {

constexpr size_t kPayload = 112, kMeshGeometry = 224, kAsyncGeometry = 128, kNodeLinks = 256;  // within a node
constexpr int32_t kMaxTime = 0x10000 * kTimePerFrame;  // frames of keys have 16 bits

// Lives only while one actor is loaded. Offsets in the file count from its start, except those of
// event texts, which count from m_strings.
class ActorImage {
  public:
    ActorImage(Reader image, _TBActor* actor) : m_image(image), m_actor(actor), m_arena(actor->arena) {}

    // The order matters: the head has the offsets and the palette size that later steps need, and
    // all nodes are made and linked in one array before any is filled. False can mean a damaged
    // file or a full arena; the caller tells them apart.
    bool Read() {
        ReadHead();
        if (m_image.Failed() || !m_firstNode || !ReadSegments()) return false;
        const std::vector<_TBNodePlace> places = bReadNodeTree(m_image, m_firstNode, kNodeLinks);
        if (places.empty()) return false;
        m_actor->nodes = m_arena.Make<_TBActorNode>(places.size());
        if (m_arena.Failed()) return false;
        bLinkNodes(m_actor->nodes, places);
        for (size_t i = 0; i < places.size(); ++i) {
            if (!ReadNode(places[i].offset, &m_actor->nodes[i])) return false;
        }
        return !(m_actor->flags & BACTOR_SOFTSKIN) || bFixupSoftSkin(m_actor, m_image);
    }

  private:
    void ReadHead() {
        constexpr size_t kHeadBytes = 32 + 96;  // the soft skin reads itself
        m_image.Skip(kHeadBytes);
        m_firstNode = m_image.U32();
        // Other flags of the file are dropped, so that code which tests the actor's flags meets
        // only those it knows.
        m_actor->flags = m_image.U32() & BACTOR_SOFTSKIN;
        m_image.Skip(12);
        m_segments = m_image.U32();
        m_segmentCount = m_image.U32();
        m_image.Skip(4);
        for (float* bound :
             {&m_actor->minX, &m_actor->maxX, &m_actor->minY, &m_actor->maxY, &m_actor->minZ, &m_actor->maxZ}) {
            *bound = m_image.F32();
        }
        m_actor->paletteEntries = m_image.U8();
        m_actor->vertexFormat = m_image.U8();
        m_image.Skip(2);
        m_strings = m_image.U32();
        m_segmentsHaveNames = m_image.U32() != 0;
    }

    bool ReadSegments() {
        constexpr size_t kSegmentBytes = 32;
        if (m_segments == 0) return true;
        Reader in = m_image.At(m_segments);
        // Checked before memory is asked for, so a damaged count can't claim more segments than
        // the file holds.
        if (!in.Fits(m_segmentCount, kSegmentBytes)) return false;
        const auto segments = m_arena.Make<_TBActorAnimSegment>(m_segmentCount);
        for (_TBActorAnimSegment& segment : segments) {
            // Braces evaluate their values from left to right, so the reads follow the order in
            // the file. As arguments of a plain function call they might not.
            segment = {in.CRC(), in.I32(), in.I32(), in.I32()};
            in.Skip(4);
            const uint32_t name = in.U32();
            in.Skip(8);
            if (name && m_segmentsHaveNames) segment.text = CopyText(name);
            // Keeps 0 <= start <= end <= kMaxTime. The length of the actor is its latest end:
            // segments that end at 4096 and 10240 make it 10240, which is frame 10.
            if (segment.start < 0 || segment.end < segment.start || segment.end > kMaxTime) return false;
            m_actor->animLength = std::max(m_actor->animLength, segment.end);
        }
        m_actor->segments = segments;
        return true;
    }

    bool ReadNode(uint32_t offset, _TBActorNode* node) {
        Reader in = m_image.At(offset);
        if (!bReadAnimTrack(&in, &node->translation, &m_arena) || !bReadAnimTrack(&in, &node->scale, &m_arena) ||
            !bReadAnimTrack(&in, &node->rotation, &m_arena)) {
            return false;
        }
        // Jumps over the links, which bReadNodeTree has followed already.
        in.Seek(offset + kNodeLinks + 16);
        node->type = EBActorNodeType(in.U8());
        node->channels = in.U8() & (BNODE_TRANSLATES | BNODE_ROTATES | BNODE_SCALES);
        in.Skip(2);
        node->name = in.CRC();
        const uint32_t events = in.U32();
        const int32_t eventCount = in.I32();
        const uint32_t morph = in.U32();
        // The payload has to come before the morph, which needs the vertices of the node's mesh. A
        // morph on a node without a mesh is ignored.
        if (in.Failed() || !ReadEvents(events, eventCount, node) || !ReadPayload(offset, node)) return false;
        if (!morph || !node->mesh) return true;
        node->morph = bFixupMorph(m_image, morph, node->mesh->vertices, &m_arena);
        return node->morph;
    }

    bool ReadEvents(uint32_t offset, int32_t count, _TBActorNode* node) {
        constexpr size_t kEventBytes = 16;
        if (offset == 0) return true;
        Reader in = m_image.At(offset);
        if (!in.Fits(count, kEventBytes)) return false;
        const auto events = m_arena.Make<_TBAnimEvent>(count);
        for (_TBAnimEvent& event : events) {
            event = {in.I32(), Text(in.U32()), Text(in.U32())};
            in.Skip(4);
            // A text that can't be copied fails the whole actor, so users of events needn't test
            // for NULL.
            if (!event.name || !event.text) return false;
        }
        node->events = events;
        return true;
    }

    // Many events share their texts.
    const char* Text(uint32_t offset) {
        // The reference stays good, as CopyText doesn't touch the map. A copy that failed leaves
        // NULL there and is tried again the next time.
        const char*& copy = m_texts[offset];
        if (!copy) copy = CopyText(size_t(m_strings) + offset);
        return copy;
    }

    const char* CopyText(size_t offset) {
        const char* const stored = m_image.TextAt(offset);
        if (!stored) return nullptr;
        // One more for the closing zero, which is copied along with the text.
        const std::span<char> text = m_arena.Make<char>(std::strlen(stored) + 1);
        std::copy_n(stored, text.size(), text.begin());
        return text.data();
    }

    bool ReadPayload(uint32_t offset, _TBActorNode* node) {
        // A node of another type has no payload to read and is accepted as it is.
        switch (node->type) {
            case BNODETYPE_BONE: return ReadBone(m_image.At(offset + kPayload), node);
            case BNODETYPE_MESH:
                return bFixupMesh(m_image, uint32_t(offset + kPayload), node, m_actor) &&
                       ReadGeometry(m_image.At(offset + kMeshGeometry), node);
            case BNODETYPE_ASYNCMESH: return ReadGeometry(m_image.At(offset + kAsyncGeometry), node);
        }
        return true;
    }

    bool ReadBone(Reader in, _TBActorNode* node) {
        for (auto& row : node->bindMatrix) {
            for (float& value : row) value = in.F32();
        }
        node->paletteIndex = in.U32();
        // Palette entries count from 0, so with 20 of them 19 is the last that passes.
        return node->paletteIndex < m_actor->paletteEntries;
    }

    bool ReadGeometry(Reader in, _TBActorNode* node) {
        const std::span<_TBGeometryBlock> made = m_arena.Make<_TBGeometryBlock>(1);
        if (made.empty()) return false;
        _TBGeometryBlock* const block = node->geometry = made.data();
        block->vertexCount = in.I32();
        block->triangleCount = in.I32();
        in.Skip(8);
        for (const _TBGeometryStream*& stream : block->stream) {
            const uint32_t offset = in.U32();
            // A stream that the file leaves out stays NULL and is no error, so whoever uses the
            // block has to test for it. One that is there but can't be read fails the actor.
            if (offset == 0) continue;
            stream = bReadGeometryStream(m_image, offset, block->vertexCount, block->triangleCount, &m_arena);
            if (!stream) return false;
        }
        return true;
    }

    Reader m_image;
    _TBActor* m_actor;
    HeapArena& m_arena;
    uint32_t m_firstNode = 0, m_segments = 0, m_segmentCount = 0, m_strings = 0;
    bool m_segmentsHaveNames = false;
    std::unordered_map<uint32_t, const char*> m_texts;
};

// Only chooses the words of the message after loading has failed. It has to cope with an actor
// read in part: nodes not reached yet have no mesh.
bool IsOfDisplayLists(const _TBActor& actor) {
    return actor.skin.flags & BSKIN_INDEXED || std::ranges::any_of(actor.nodes, [](auto& node) {
               return node.mesh && node.mesh->flags & BMESH_DISPLAYLIST;
           });
}

}  // namespace

_TBActor* bLoadActorByCRC(_TBPackageIndex* package, NameCRC name) {
    int length = 0;
    const uint8_t* const file = bkLoadFileByCRC(package, name, nullptr, &length);
    if (!file) return nullptr;
    auto* actor = bkHeapNew<_TBActor>(BHEAP_ACTOR);
    if (actor) {
        actor->packageId = bkGetPackageID(package);  // where its textures are looked for first
        const bool sound = ActorImage(Reader(file, length), actor).Read();
        // The arena is asked once more because some steps, such as ReadEvents, don't check what
        // they got from it and still return true.
        if (!sound || actor->arena.Failed()) {
            bkPrintf("bLoadActorByCRC: *** Actor 0x%08x %s ***\n", uint32_t(name),
                     actor->arena.Failed()      ? "does not fit into memory"
                     : IsOfDisplayLists(*actor) ? "is made of display lists"
                                                : "is damaged");
            bDeleteActor(actor);
            actor = nullptr;
        }
    }
    // Reached after success and failure alike, so the file is freed once whatever became of the
    // actor.
    bkFreeFile(bkGetPackageID(package), file);
    return actor;
}

// Leaves the actor and its nodes in place, so that shutdown can use it on actors that others still
// hold.
static void DeleteVertices(_TBActor* actor) {
    for (_TBActorNode& node : actor->nodes) bDeleteMesh(&node);
    if (actor->flags & BACTOR_SOFTSKIN) bDeleteSoftSkin(actor);
}

void bDeleteActor(_TBActor* actor) {
    bReleaseActorAnimation(actor);
    // The nodes lie in the actor's arena, so their meshes must go while the actor is still there.
    DeleteVertices(actor);
    bkHeapDelete(actor, "actor");
}

void bShutdownActorPlatformSpecific() {
    // Actors that are still loaded go after the display, which takes all vertex buffers with it.
    for (_TBResourceInfo* r = nullptr; (r = bkWalkResourceList(BRES_ACTOR, r));) {
        // The actor stays in the list, and the walk goes on from it.
        DeleteVertices(static_cast<_TBActor*>(r));
    }
}

// Gives a pointer into the segments themselves, which is good only as long as the actor that owns
// them.
static const _TBActorAnimSegment* Find(std::span<const _TBActorAnimSegment> segments, NameCRC name) {
    const auto found = std::ranges::find(segments, name, &_TBActorAnimSegment::name);
    return found == segments.end() ? nullptr : &*found;
}

const _TBActorAnimSegment* baFindAnimSegmentByCRC(const _TBActor* actor, NameCRC name) {
    return Find(actor->segments, name);
}
const _TBActorAnimSegment* baFindAnimSegment(const _TBActor* actor, const char* name) {
    // Only the CRC is compared, so two names with the same CRC count as one.
    return Find(actor->segments, bkStringCRC(name));
}
const _TBActorAnimSegment* baFindAnimSegmentByCRC(const _TBActorInstance* instance, NameCRC name) {
    // Searches the segments the instance plays, which may belong to another actor than its own.
    return Find(instance->segments, name);
}
const _TBActorAnimSegment* baFindAnimSegment(const _TBActorInstance* instance, const char* name) {
    return Find(instance->segments, bkStringCRC(name));
}
