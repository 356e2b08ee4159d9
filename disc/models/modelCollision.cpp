/*
 * Writes a model's triangles, node by node, as a collision mesh: a head, a table with one record
 * for each node, then the corners and triangles of all nodes. Records go to one buffer and their
 * data to another, which is appended last, so places in the data are known while the table is
 * still growing.
 */
#include "models/modelCollision.h"

#include <stdexcept>

#include "bKernel/crc.h"
#include "models/model.h"
#include "models/nodeLinks.h"
#include "packing/bytes.h"

DiscData MakeMovingCollisionMesh(const DiscSource& source) {
    constexpr size_t kHeadBytes = 36, kNodeBytes = 64;
    const Model model = ReadModel(source.File());
    const auto place = [](size_t node) { return kHeadBytes + kNodeBytes * node; };
    Bytes out, data;
    const size_t dataStart = place(model.nodes.size());
    out.Zeros(32);
    out.U32(kHeadBytes);
    for (size_t i = 0; i < model.nodes.size(); ++i) {
        Bytes points, triangles;
        size_t pointCount = 0;
        for (const ModelPiece& piece : model.nodes[i].pieces) {
            for (const auto& triangle : AllTriangles(piece.solid)) {
                // Pieces of a node share one list of points: behind a piece with 8, corner 0
                // becomes 8.
                for (const int corner : triangle) triangles.U16(uint32_t(pointCount + corner));
            }
            for (const SolidPoint& point : piece.solid.points) {
                for (const float part : {point.position.x, point.position.y, point.position.z}) points.F32(part);
            }
            pointCount += piece.solid.points.size();
        }
        if (pointCount > UINT16_MAX) throw std::runtime_error("'" + model.nodes[i].name + "' has too many corners");
        for (const uint32_t link : NodeLinks(model.nodes, i, place)) out.U32(link);
        out.U32(uint32_t(bkStringCRC(model.nodes[i].name.c_str())));
        // Beside its links a record takes 48 bytes here; together they must fill kNodeBytes, or
        // the places are wrong.
        out.Zeros(32);
        out.U32(uint32_t(dataStart + data.Size()));
        data.Data(points.Take());
        // A triangle is three numbers of 2 bytes.
        out.U32(uint32_t(triangles.Size() / 6));
        out.U32(uint32_t(dataStart + data.Size()));
        data.Data(triangles.Take());
        // One triangle ends after 6 bytes; padding lets the next node's floats begin at a multiple
        // of 4.
        data.PadTo(4);
    }
    out.Data(data.Take());
    return {out.Take()};
}
