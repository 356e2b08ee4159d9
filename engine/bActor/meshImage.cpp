/*
 * Builds a mesh from its stored record and checks it against the image before anything is drawn.
 * bFixupMesh reads the record, then batches, primitives, vertices and the shadow volume, in that
 * order because the number of primitives comes from the batches. bPassesFit finally compares the
 * passes with what was read. The arrays live in the actor's arena, so the vertex buffer is the one
 * thing that bDeleteMesh has to destroy.
 */
#include "bActor/meshImage.h"

#include "bActor/actor.h"
#include "bDisplay/texture.h"
#include "bKernel/log.h"

// By the vertex format of an actor. Only the first type is drawn.
constexpr EBVertexType meshVertTypeLUT[] = {BVERTTYPE_SINGLE, BVERTTYPE_DUAL,   BVERTTYPE_TRI,    BVERTTYPE_QUAD,
                                            BVERTTYPE_DLSKIN, BVERTTYPE_DLSKIN, BVERTTYPE_DLSKIN, BVERTTYPE_DLSKIN,
                                            BVERTTYPE_SINGLE, BVERTTYPE_DUAL,   BVERTTYPE_TRI,    BVERTTYPE_QUAD};

// The reads must keep the order of the stored words. The first pass starts at primitive and vertex
// 0, so the record holds starts for the later two only.
_TBStoredMesh bReadStoredMesh(Reader* in) {
    _TBStoredMesh stored;
    stored.vertexCount = in->I32();
    stored.vertices = in->U32();
    stored.batchCount = in->I32();
    stored.batches = in->U32();
    stored.prims = in->U32();
    for (_TBMeshPass& pass : stored.pass) pass.batchCount = in->I32();
    for (int i = 1; i < kMeshPasses; ++i) stored.pass[i].firstPrim = in->I32();
    for (int i = 1; i < kMeshPasses; ++i) stored.pass[i].firstVertex = in->I32();
    for (int i = 1; i < kMeshPasses; ++i) {
        // First batches aren't stored but summed up: counts of 3, 2 and 4 give 0, 3 and 5. The sum
        // is 64 bits wide and clamped, so that broken counts can't overflow; bPassesFit turns them
        // down later.
        const int64_t first = int64_t(stored.pass[i - 1].firstBatch) + stored.pass[i - 1].batchCount;
        stored.pass[i].firstBatch = int32_t(std::clamp<int64_t>(first, 0, INT32_MAX));
    }
    return stored;
}

// An empty name means no texture. The caller gets NULL for that and for a name that isn't found,
// and can't tell the two apart.
_TBTexture* bFindTexture(const _TBResourceInfo& owner, NameCRC name) {
    if (name == NameCRC{}) return nullptr;
    return static_cast<_TBTexture*>(bkFindResourceByCRC(BRES_TEXTURE, name, owner.packageId, owner.group, 0));
}

bool bReadBatches(const Reader& image, const _TBStoredMesh& stored, std::span<_TBMeshBatch>* batches,
                  _TBActor* actor) {
    // The primitive count, two texture names and 4 skipped bytes.
    constexpr size_t kBatchBytes = 16;
    // Offset 0 stands for no batches, whatever the stored count says.
    const int32_t count = stored.batches ? stored.batchCount : 0;
    Reader in = image.At(stored.batches);
    if (!in.Fits(count, kBatchBytes)) return false;
    *batches = actor->arena.Make<_TBMeshBatch>(count);
    for (_TBMeshBatch& batch : *batches) {
        batch.primCount = in.I32();
        for (_TBTexture*& texture : batch.texture) texture = bFindTexture(*actor, in.CRC());
        in.Skip(4);
    }
    return true;
}

static bool ReadPrims(Reader in, _TBMesh* mesh, HeapArena* arena) {
    constexpr size_t kPrimBytes = 8;
    // Needs the batches to be read already. Negative counts add nothing here and are left for
    // bPassesFit to refuse.
    const int64_t count = bCountPrims(mesh->batches);
    if (!in.Fits(count, kPrimBytes)) return false;
    const std::span<_TBMeshPrim> prims = arena->Make<_TBMeshPrim>(count);
    for (_TBMeshPrim& prim : prims) {
        prim.kind = bReadPrimKind(&in);
        prim.flags = in.U8();
        prim.vertexCount = in.U16();
        in.Skip(4);
        // One repeating primitive is enough to make the whole mesh complex; BMESHPRIM_MARKED alone
        // doesn't.
        if (prim.flags & (BMESHPRIM_REPEATS | BMESHPRIM_REPEATT)) mesh->flags |= BMESH_COMPLEX;
    }
    mesh->prims = prims;
    return true;
}

// Goes by the textures that were found, not by the stored names, so a mesh whose textures are all
// missing counts as untextured. A texture in stage 1 of any batch gives 0, which leaves the choice
// to the stages enabled at drawing time.
static uint32_t TextureFlags(const _TBMesh& mesh) {
    const auto has = [&](int stage) {
        return std::ranges::any_of(mesh.batches, [&](const _TBMeshBatch& batch) { return batch.texture[stage]; });
    };
    if (has(1)) return 0;
    return has(0) ? BMESH_SINGLETEXTURE : BMESH_UNTEXTURED;
}

// The caller must have checked that the vertices fit. The braces matter: they make the reads run
// from left to right, in stored order.
std::span<_TBPrimVertex> bReadVertices(Reader* in, int32_t count, HeapArena* arena) {
    const std::span<_TBPrimVertex> vertices = arena->Make<_TBPrimVertex>(count);
    for (_TBPrimVertex& v : vertices) {
        v = {in->F32(), in->F32(), in->F32(), in->F32(), in->F32(), in->F32(),
             in->U8(),  in->U8(),  in->U8(),  in->U8(),  in->F32(), in->F32()};
    }
    return vertices;
}

static bool ReadVertices(const Reader& image, const _TBStoredMesh& stored, _TBMesh* mesh, _TBActor* actor) {
    // A mesh without vertices is valid and just isn't drawn.
    if (stored.vertices == 0) return true;
    Reader in = image.At(stored.vertices);
    // Must come before the lookup, which has entries for formats 0 to 11. Of these, 0 and 8 give
    // the single type and load; the rest are refused below.
    if (actor->vertexFormat >= std::size(meshVertTypeLUT)) return false;
    const EBVertexType type = meshVertTypeLUT[actor->vertexFormat];
    if (type != BVERTTYPE_SINGLE || !in.Fits(stored.vertexCount, sizeof(_TBPrimVertex))) return false;
    const std::span<_TBPrimVertex> vertices = bReadVertices(&in, stored.vertexCount, &actor->arena);
    if (vertices.empty()) return true;
    if (!bVertexBufferCreateCopy(&mesh->vertices, stored.vertexCount, type, 16, vertices.data())) {
        // Only logged: the actor still loads, and bDrawMesh skips a mesh that has no buffer.
        bkPrintf("bFixupMesh: *** ERROR  Could not create vertex buffer ***\n");
    }
    return true;
}

struct StoredVolume {
    uint32_t positions, faces, edges;
    int32_t faceCount, edgeCount;
};

// The record doesn't say how many positions there are: faces and edges name them.
static bool ReadVolume(const Reader& image, const StoredVolume& stored, _TBMesh* mesh, HeapArena* arena) {
    constexpr size_t kFaceBytes = 24, kEdgeBytes = 8, kPositionBytes = 12;
    // The volume is optional, and one missing part drops it without failing the mesh.
    if (stored.positions == 0 || stored.faces == 0 || stored.edges == 0) return true;
    Reader in = image.At(stored.faces);
    if (!in.Fits(stored.faceCount, kFaceBytes)) return false;
    const std::span<_TBVolumeFace> faces = arena->Make<_TBVolumeFace>(stored.faceCount);
    int positionCount = 0;
    for (_TBVolumeFace& face : faces) {
        face = {{in.F32(), in.F32(), in.F32()}, in.U16()};
        in.Skip(10);
        // The highest vertex named so far, plus one: if faces name 0 to 7, there must be 8
        // positions. Edges can raise it further, so the positions are read last.
        positionCount = std::max(positionCount, face.vertex + 1);
    }
    in.Seek(stored.edges);
    if (!in.Fits(stored.edgeCount, kEdgeBytes)) return false;
    const std::span<_TBVolumeEdge> edges = arena->Make<_TBVolumeEdge>(stored.edgeCount);
    for (_TBVolumeEdge& edge : edges) {
        edge = {{in.U16(), in.U16()}, {in.U16(), in.U16()}};
        // Faces are read before edges so that both face numbers can be checked here.
        if (std::max(edge.face[0], edge.face[1]) >= faces.size()) return false;
        positionCount = std::max({positionCount, edge.vertex[0] + 1, edge.vertex[1] + 1});
    }
    in.Seek(stored.positions);
    if (!in.Fits(positionCount, kPositionBytes)) return false;
    const std::span<std::array<float, 3>> positions = arena->Make<std::array<float, 3>>(positionCount);
    for (std::array<float, 3>& position : positions) position = {in.F32(), in.F32(), in.F32()};
    // Stored once everything has passed, so a failed read leaves no half volume in the mesh.
    mesh->volumePositions = positions;
    mesh->volumeFaces = faces;
    mesh->volumeEdges = edges;
    return true;
}

int bFixupMesh(const Reader& image, uint32_t offset, _TBActorNode* node, _TBActor* actor) {
    const std::span<_TBMesh> made = actor->arena.Make<_TBMesh>(1);
    if (made.empty()) return 0;
    // The node gets the mesh before any check, so bDeleteMesh can still find the vertex buffer
    // when a later step returns 0.
    _TBMesh* const mesh = node->mesh = made.data();

    Reader in = image.At(offset);
    const _TBStoredMesh stored = bReadStoredMesh(&in);
    const uint32_t positions = in.U32(), faces = in.U32(), edges = in.U32();
    const int32_t faceCount = in.I32();
    in.Skip(4);
    const int32_t edgeCount = in.I32();
    in.Skip(4);
    // The display list bit is the only one taken from the image; the others are worked out from
    // the contents.
    mesh->flags = in.U32() & BMESH_DISPLAYLIST;
    std::copy_n(stored.pass, kMeshPasses, mesh->pass);
    if (in.Failed() || mesh->flags & BMESH_DISPLAYLIST) return 0;

    if (!bReadBatches(image, stored, &mesh->batches, actor) ||
        !ReadPrims(image.At(stored.prims), mesh, &actor->arena) || !ReadVertices(image, stored, mesh, actor) ||
        !ReadVolume(image, {positions, faces, edges, faceCount, edgeCount}, mesh, &actor->arena)) {
        return 0;
    }
    mesh->flags |= TextureFlags(*mesh);
    // Without vertices there is no vertex limit to keep, but batches and primitives must still
    // fit.
    return bPassesFit(*mesh, stored.vertices ? stored.vertexCount : INT32_MAX);
}

// Clearing the pointer makes a second call harmless. The mesh itself stays with the arena.
void bDeleteMesh(_TBActorNode* node) {
    if (!node->mesh || !node->mesh->vertices) return;
    bdVertexBufferDestroy(node->mesh->vertices);
    node->mesh->vertices = nullptr;
}
