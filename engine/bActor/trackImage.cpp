/*
 * Reads stored tracks: a header with key count, key offset, bias and scale, then the keys from
 * their own place into arena memory. The header is consumed from the caller's reader, while the
 * keys are read through a copy, so the caller's position ends up just behind the header.
 */
#include <algorithm>

#include "bActor/track.h"
#include "bKernel/arena.h"

static void Read(Reader* in, std::span<float> values) {
    for (float& value : values) value = in->F32();
}

static _TBAnimKey3 ReadKey(Reader* in, const _TBAnimTrack3&) {
    // Braces guarantee that the reads run from left to right, which the stored order depends on.
    return {in->U16(), {in->U16(), in->U16(), in->U16()}};
}
static _TBAnimKey4 ReadKey(Reader* in, const _TBAnimTrack4&) {
    return {in->U16(), {in->U16(), in->U16(), in->U16(), in->U16()}};
}
static _TBAnimKeyTarget3 ReadKey(Reader* in, const _TBAnimTrackTarget3&) {
    _TBAnimKeyTarget3 key = {in->U16(), {in->U16(), in->U16(), in->U16()}, {in->U8(), in->U8(), in->U8()}};
    // Skips a byte to complete the 12 of a stored key: 2 for the frame, 6 for weights, 3 for
    // targets.
    in->Skip(1);
    return key;
}

// Offset 0 means that there is no track.
template <typename Track>
static bool ReadKeys(Reader in, uint32_t offset, uint32_t count, size_t keyBytes, Track* track, HeapArena* arena) {
    if (offset == 0) return true;
    in.Seek(offset);
    // Checked before allocating, so that a count beyond the data fails early.
    if (!in.Fits(count, keyBytes)) return false;
    const auto keys = arena->Make<std::remove_cvref_t<decltype(track->keys[0])>>(count);
    for (auto& key : keys) key = ReadKey(&in, *track);
    track->keys = keys;
    // FindKeys searches by bisection and needs this order; equal frames pass. The keys are already
    // set when this fails, so a false result means the track must not be used.
    return std::ranges::is_sorted(keys, {}, [](const auto& key) { return key.frame; });
}

bool bReadAnimTrack(Reader* in, _TBAnimTrack3* track, HeapArena* arena) {
    in->Skip(2);
    const uint16_t count = in->U16();
    const uint32_t keys = in->U32();
    Read(in, track->bias);
    Read(in, track->scale);
    return ReadKeys(*in, keys, count, 8, track, arena);
}

// Tracks with more to a key than three numbers.
template <typename Track>
static bool ReadWideTrack(Reader* in, size_t keyBytes, Track* track, HeapArena* arena) {
    in->Skip(4);
    const uint32_t count = in->U32();
    const uint32_t keys = in->U32();
    in->Skip(4);
    Read(in, track->bias);
    Read(in, track->scale);
    return ReadKeys(*in, keys, count, keyBytes, track, arena);
}

bool bReadAnimTrack(Reader* in, _TBAnimTrack4* track, HeapArena* arena) {
    // Stored bytes per key, not sizeof: 2 for the frame and 4 times 2 for the values.
    return ReadWideTrack(in, 10, track, arena);
}
bool bReadAnimTrack(Reader* in, _TBAnimTrackTarget3* track, HeapArena* arena) {
    return ReadWideTrack(in, 12, track, arena);
}
