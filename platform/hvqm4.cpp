/*
 * Decodes the pictures and the sound of a video. ReadPicture takes the steps from the first byte
 * and then reads three planes from one run of bits. In each plane ReadPlane alternates between
 * blocks copied from other pictures and coded ones, which ReadBlock adds up as waves.
 * HVQM4InitSeqObj, HVQM4BuffSize and HVQM4SetBuffer must come first, in that order. Sound goes its
 * own way into a ring, with state kept between calls.
 */
#include "console/hvqm4.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <span>

#include "audio.h"
#include "console/hvqm4Format.h"

namespace {

constexpr int kLargestSide = 1024;
constexpr int32_t kLargestValue = 1 << 17;  // of a level times its step; all 64 of them stay within 32 bits
constexpr int kMiddle = 128;

// Behind the end there are zeros, which are no number.
class BitReader {
  public:
    explicit BitReader(std::span<const uint8_t> data) : m_data(data) {}

    // Reads some zeros, a one and as many further bits as there were zeros; the value is all of
    // that less 1. 00101 has two zeros, so five bits are taken, and 5 - 1 gives 4. With more than
    // kMostZeros it fails, returns 0 and stays where it is.
    uint32_t Number() {
        const uint64_t bits = Peek();
        const int zeros = std::countl_zero(bits);
        if (zeros > kMostZeros) {
            m_failed = true;
            return 0;
        }
        m_position += 2 * zeros + 1;
        return uint32_t(bits >> (63 - 2 * zeros)) - 1;
    }
    // Odd numbers are positive and even ones negative or 0: 0, 1, 2, 3, 4 give 0, 1, -1, 2, -2.
    int32_t Signed() {
        const uint32_t number = Number();
        return number & 1 ? int32_t(number / 2 + 1) : -int32_t(number / 2);
    }
    bool Bit() {
        const bool bit = Peek() >> 63;
        m_position++;
        return bit;
    }
    bool Failed() const { return m_failed; }

  private:
    static constexpr int kMostZeros = 20;

    // At least 57 bits from here on.
    uint64_t Peek() const {
        // The first byte must end up highest, hence the swap. Bytes behind the end stay 0, which
        // makes Number fail there.
        const size_t byte = m_position / 8;
        uint64_t bits = 0;
        if (byte < m_data.size()) std::memcpy(&bits, &m_data[byte], std::min(sizeof bits, m_data.size() - byte));
        return __builtin_bswap64(bits) << (m_position % 8);
    }

    std::span<const uint8_t> m_data;
    size_t m_position = 0;  // in bits
    bool m_failed = false;
};

// One plane of the picture that is decoded, and the same plane of those that it may be copied from.
struct Plane {
    uint8_t* out;
    const uint8_t* past;
    const uint8_t* future;
    int width, height;
};

using Steps = int32_t[kHVQM4Levels];

// What a coded block holds, as far as it isn't 0.
class Block {
  public:
    // Does the horizontal half of the transform at once: the level's wave is spread over the
    // columns of its row. Write does the vertical half. The product is made in 64 bits because it
    // is clamped only afterwards.
    void Add(int place, int level, const Steps& steps) {
        const int32_t value =
            int32_t(std::clamp<int64_t>(int64_t{level} * steps[place], -kLargestValue, kLargestValue));
        const int row = place / kHVQM4Block;
        for (int x = 0; x < kHVQM4Block; x++) m_rows[row][x] += value * kHVQM4Waves[place % kHVQM4Block][x];
        m_lastRow = std::max(m_lastRow, row);
    }

    void Write(uint8_t* out, int pitch) const {
        // Middle grey plus half a unit, so that the shift below rounds to nearest. A block whose
        // levels are all 0 comes out as 128.
        constexpr int32_t kStart = (kMiddle << kHVQM4OneBits) + (1 << (kHVQM4OneBits - 1));
        for (int y = 0; y < kHVQM4Block; y++) {
            int32_t sums[kHVQM4Block];
            std::ranges::fill(sums, kStart);
            // Rows behind the last one used hold only zeros and are skipped.
            for (int row = 0; row <= m_lastRow; row++)
                for (int x = 0; x < kHVQM4Block; x++) sums[x] += m_rows[row][x] * kHVQM4Waves[row][y];
            for (int x = 0; x < kHVQM4Block; x++)
                out[y * pitch + x] = uint8_t(std::clamp(sums[x] >> kHVQM4OneBits, 0, 255));
        }
    }

  private:
    int32_t m_rows[kHVQM4Block][kHVQM4Block] = {};
    int m_lastRow = 0;
};

// The first level is coded as the difference from that of the coded block before it. The others
// come as a gap, a size less 1 and a sign bit. From place 0 a gap of 2 leads to place 3 in
// kHVQM4Order, so place 0 isn't reached again.
void ReadBlock(BitReader& bits, const Steps& steps, int* firstLevel, uint8_t* out, int pitch) {
    Block block;
    *firstLevel = std::clamp(*firstLevel + bits.Signed(), -kLargestValue, kLargestValue);
    block.Add(0, *firstLevel, steps);
    int at = 0;
    for (uint32_t left = std::min(bits.Number(), uint32_t(kHVQM4Levels)); left > 0; left--) {
        at += int(bits.Number()) + 1;
        // Ends the block, not the picture; what was added so far is written.
        if (at >= kHVQM4Levels) break;
        const int size = int(bits.Number()) + 1;
        block.Add(kHVQM4Order[at], bits.Bit() ? -size : size, steps);
    }
    block.Write(out, pitch);
}

// One pitch and one place for both, so a block can't move. The pictures must not overlap, as
// memcpy requires.
void CopyBlock(const uint8_t* from, uint8_t* out, int pitch) {
    for (int y = 0; y < kHVQM4Block; y++) std::memcpy(out + y * pitch, from + y * pitch, kHVQM4Block);
}

bool ReadPlane(BitReader& bits, const Steps& steps, const Plane& plane) {
    uint32_t copied = 0;  // blocks that are still to be copied before the next coded one
    const uint8_t* source = nullptr;
    // Without a past picture nothing is read and all blocks are coded. The bit that chooses the
    // future one is there only if the run isn't empty and a future picture was given.
    const auto readRun = [&] {
        if (!plane.past) return;
        copied = bits.Number();
        source = copied && plane.future && bits.Bit() ? plane.future : plane.past;
    };
    readRun();
    for (int y = 0; y < plane.height; y += kHVQM4Block) {
        // Each row of blocks starts again from 0. Copied blocks leave the value alone.
        int firstLevel = 0;
        for (int x = 0; x < plane.width; x += kHVQM4Block) {
            const int place = y * plane.width + x;
            // A run may go on into the next row of blocks. With a run of 3, three blocks are
            // copied, the fourth is coded, and then the next run is read.
            if (copied > 0) {
                CopyBlock(source + place, plane.out + place, plane.width);
                copied--;
                continue;
            }
            ReadBlock(bits, steps, &firstLevel, plane.out + place, plane.width);
            // Read after the plane's last coded block too, so the data must hold a number there.
            readRun();
            if (bits.Failed()) return false;
        }
    }
    return !bits.Failed();
}

// On false the picture may already be partly overwritten.
bool ReadPicture(const HVQM4SeqObj* sequence, std::span<const uint8_t> data, uint8_t* picture, const uint8_t* past,
                 const uint8_t* future) {
    if (data.empty()) return false;
    Steps& steps = *static_cast<Steps*>(sequence->work);
    std::ranges::copy(HVQM4Steps(data[0]), steps);
    BitReader bits(data.subspan(1));
    size_t start = 0;
    // One full plane and two of half the width and height, packed without gaps. At 640 by 480 they
    // start at 0, 307200 and 384000.
    for (int shrink : {1, 2, 2}) {
        const Plane plane = {picture + start, past ? past + start : nullptr, future ? future + start : nullptr,
                             sequence->width / shrink, sequence->height / shrink};
        if (!ReadPlane(bits, steps, plane)) return false;
        start += size_t(plane.width) * plane.height;
    }
    return true;
}

}  // namespace

// Sizes are stored high byte first. The assignment resets the other members, so HVQM4SetBuffer has
// to follow it.
void HVQM4InitSeqObj(HVQM4SeqObj* sequence, const uint8_t* sizes) {
    *sequence = {.width = uint16_t(sizes[0] << 8 | sizes[1]),
                 .height = uint16_t(sizes[2] << 8 | sizes[3]),
                 .h_sampling_rate = sizes[4],
                 .v_sampling_rate = sizes[5]};
}

// 0 means that the sequence can't be decoded. Sides must be multiples of two blocks, so that the
// half-size planes hold whole blocks too. The decoding functions don't check this again.
uint32_t HVQM4BuffSize(const HVQM4SeqObj* sequence) {
    for (int side : {sequence->width, sequence->height})
        if (side == 0 || side % (2 * kHVQM4Block) || side > kLargestSide) return 0;
    return sequence->h_sampling_rate == 2 && sequence->v_sampling_rate == 2 ? sizeof(Steps) : 0;
}

void HVQM4SetBuffer(HVQM4SeqObj* sequence, void* work) { sequence->work = work; }

bool HVQM4DecodeIpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture) {
    return ReadPicture(sequence, {data, length}, picture, nullptr, nullptr);
}

bool HVQM4DecodePpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture,
                     const uint8_t* past) {
    return ReadPicture(sequence, {data, length}, picture, past, nullptr);
}

bool HVQM4DecodeBpic(const HVQM4SeqObj* sequence, const uint8_t* data, uint32_t length, uint8_t* picture,
                     const uint8_t* past, const uint8_t* future) {
    return ReadPicture(sequence, {data, length}, picture, past, future);
}

// The channels lie one after another in the data but are interleaved in the ring. Each has its
// coefficients first, then blocks of a header byte and 14 nibbles. 15 samples need two blocks, so
// 32 + 16 = 48 bytes a channel.
bool HVQM4ADPCMDecode(const uint8_t* data, uint32_t length, int16_t* position, int channels, int format,
                      uint32_t samples, HVQM4AudioState* states) {
    constexpr uint32_t kPredictorBytes = sizeof(AXVoiceAdpcm::coefficients);
    constexpr uint32_t kBlockBytes = 8, kBlockSamples = 14;
    const uint64_t blocks = (uint64_t{samples} + kBlockSamples - 1) / kBlockSamples;
    // Checked before anything is written, so false leaves the ring and the states as they were.
    if (format != 0 || (kPredictorBytes + blocks * kBlockBytes) * channels > length) return false;

    for (int channel = 0; channel < channels; channel++) {
        HVQM4AudioState& state = states[channel];
        AXVoiceAdpcm adpcm;
        for (auto& pair : adpcm.coefficients)
            for (int16_t& value : pair) value = int16_t(data[0] << 8 | data[1]), data += 2;
        std::ranges::copy(state.history, adpcm.history);
        int16_t* out = position + channel;
        for (uint32_t at = 0; at < blocks * kBlockSamples; at++) {
            if (at % kBlockSamples == 0) adpcm.predictorScale = *data++;
            // The high nibble comes first; the low one moves on to the next byte.
            const int nibble = at % 2 ? *data++ & 15 : *data >> 4;
            const int16_t sample = DecodeAdpcm(&adpcm, nibble);
            // The rest of the last block is decoded but not stored, so that data arrives at the
            // next channel.
            if (at >= samples) continue;
            *out = sample;
            out += channels;
            // Going back by the ring's whole length keeps the channel's place, if that length is a
            // multiple of channels.
            if (out >= state.ringEnd) out -= state.ringEnd - state.ring;
        }
        std::ranges::copy(adpcm.history, state.history);
        state.position = out;
    }
    return true;
}
