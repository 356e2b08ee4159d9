/*
 * Keeps two batches of draws, one being filled while worker threads paint the other. StartPainting
 * waits for the earlier batch, swaps the two, empties the one to be filled next and starts a job
 * for each part and each touched tile. The jobs share s_tiles, s_partsLeft and s_painter, so
 * StartPainting and SetPainter replace these only after FinishParallel.
 */
#include "gx/paint.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "gx/workers.h"

namespace gx {

EmbeddedBuffer g_buffer;

namespace {

constexpr size_t kPartBytes = 8 << 10;  // of vertices, after which the next part begins
constexpr size_t kManyParts = 64;

Batch s_batches[2];
int s_current = 0;                 // the other one is being painted, or empty
std::vector<int> s_tiles;          // to be painted
std::atomic<int> s_partsLeft = 0;  // to be made into primitives, before that

Painter s_painter = Painters().back();
bool s_ownPainters = true;

void ListTiles(const Batch& batch) {
    s_tiles.clear();
    for (int i = 0; i < kTilesAcross * kTilesDown; i++) {
        // Tiles are numbered row by row: with 10 across, tile 11 starts at pixel (64, 32).
        int left = i % kTilesAcross * kTileWidth, top = i / kTilesAcross * kTileHeight;
        Rectangle tile = {left, top, left + kTileWidth, top + kTileHeight};
        if (std::ranges::any_of(batch.states,
                                [&](const PixelState& state) { return !tile.And(state.bounds).Empty(); }))
            s_tiles.push_back(i);
    }
}

// First the parts, then the tiles, which wait for the last part.
void Work(Batch* batch, size_t job) {
    if (job < batch->partCount) {
        MakePrimitives(*batch, s_painter, &batch->parts[job]);
        if (s_partsLeft.fetch_sub(1) == 1) s_partsLeft.notify_all();
        return;
    }
    // The wait ends when the value is no longer the one just read, so the loop reads again until
    // it is 0.
    for (int left; (left = s_partsLeft) > 0;) s_partsLeft.wait(left);
    s_painter.paintTile(*batch, s_tiles[job - batch->partCount]);
}

void StartPainting() {
    FinishParallel();
    Batch& batch = s_batches[s_current];
    s_current ^= 1;
    s_batches[s_current].states.clear();
    s_batches[s_current].partCount = 0;
    if (!batch.partCount) return;
    if (!s_ownPainters)
        for (PixelState& state : batch.states) state.frequent = -1;
    ListTiles(batch);
    // Set before the jobs start: a tile job that read 0 too early would paint from unfinished
    // parts.
    s_partsLeft = static_cast<int>(batch.partCount);
    StartParallel(static_cast<int>(batch.partCount + s_tiles.size()), [&batch](int job) { Work(&batch, job); });
}

}  // namespace

void Part::Clear() {
    draws.clear();
    vertices.clear();
    corners.clear();
    primitives.clear();
    for (auto& tile : tiles) tile.clear();
}

Part& Batch::PartToFill() {
    // The size is tested before more is added, so a part can end up larger than kPartBytes.
    if (partCount && parts[partCount - 1].vertices.size() < kPartBytes) return parts[partCount - 1];
    // Growing the vector can move the parts, so a reference from an earlier call must not be kept.
    if (partCount == parts.size()) parts.emplace_back();
    parts[partCount].Clear();
    return parts[partCount++];
}

std::vector<Painter> Painters() {
    std::vector<Painter> painters = {kBaselinePainter};
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx2")) painters.push_back(kAvx2Painter);
    if (__builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512dq"))
        painters.push_back(kAvx512Painter);
#endif
    return painters;
}

Batch& CurrentBatch() { return s_batches[s_current]; }

void PaintIfLarge() {
    if (CurrentBatch().partCount > kManyParts) StartPainting();
}

void FinishPainting() {
    // This waits for the batch before; the second wait is for the one just started.
    StartPainting();
    FinishParallel();
}

void SetPainter(const Painter& painter, bool ownPainters) {
    FinishPainting();
    s_ownPainters = ownPainters;
    s_painter = painter;
}

}  // namespace gx
