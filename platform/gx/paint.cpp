#include "gx/paint.h"

#include <utility>

#include "gx/workers.h"

namespace gx {

EmbeddedBuffer g_buffer;

namespace {

constexpr size_t kLargeBatch = 4096;  // primitives

Batch s_batches[2];
int s_current = 0;  // the other one is being painted, or empty

PaintTile FastestPainter() {
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512dq")) return PaintTileAvx512;
    if (__builtin_cpu_supports("avx2")) return PaintTileAvx2;
#endif
    return PaintTileBaseline;
}
PaintTile s_paint = FastestPainter();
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

Batch& CurrentBatch() { return s_batches[s_current]; }

void PaintIfLarge() {
    if (CurrentBatch().primitives.size() >= kLargeBatch) StartPainting();
}

void FinishPainting() {
    if (!CurrentBatch().primitives.empty()) StartPainting();
    FinishParallel();
}

void SetPainter(PaintTile painter, bool ownPainters) {
    FinishPainting();
    s_ownPainters = ownPainters;
    s_paint = painter ? painter : FastestPainter();
}

}  // namespace gx
