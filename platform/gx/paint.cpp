#include "gx/paint.h"

#include <utility>

#include "gx/workers.h"

namespace gx {

EmbeddedBuffer g_buffer;

namespace {

constexpr size_t kManyPrimitives = 8192, kManyCorners = 1 << 20;  // the latter in floats

Batch s_batches[2];
int s_current = 0;  // the other one is being painted, or empty

PaintTile s_paint = Painters().back();
bool s_ownPainters = true;

void StartPainting() {
    FinishParallel();
    s_current ^= 1;
    s_batches[s_current].Clear();
    Batch& batch = s_batches[s_current ^ 1];
    if (batch.primitives.empty()) return;
    if (!s_ownPainters)
        for (PixelState& state : batch.states) state.frequent = -1;
    StartParallel(kTilesAcross * kTilesDown, [&batch](int tile) { s_paint(batch, tile); });
}

}  // namespace

void Batch::Clear() {
    states.clear();
    corners.clear();
    primitives.clear();
    for (auto& tile : tiles) tile.clear();
}

std::vector<PaintTile> Painters() {
    std::vector<PaintTile> painters = {PaintTileBaseline};
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2")) painters.push_back(PaintTileAvx2);
    if (__builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512dq"))
        painters.push_back(PaintTileAvx512);
#endif
    return painters;
}

Batch& CurrentBatch() { return s_batches[s_current]; }

void PaintIfLarge() {
    const Batch& batch = CurrentBatch();
    if (batch.primitives.size() >= kManyPrimitives || batch.corners.size() >= kManyCorners) StartPainting();
}

void FinishPainting() {
    StartPainting();
    FinishParallel();
}

void SetPainter(PaintTile painter, bool ownPainters) {
    FinishPainting();
    s_ownPainters = ownPainters;
    s_paint = painter;
}

}  // namespace gx
